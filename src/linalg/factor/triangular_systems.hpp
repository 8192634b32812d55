// Triangular systems with any number of right-hand sides.
#pragma once

#include <algorithm>

#include "linalg/factor/view_products.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/matrix_triangular.hpp"

namespace xel {

// Solves op(A) X = B into B block by block: solve_block(first, count) solves with those rows and columns of A alone.
// A column-major Complex A must not be conjugated.
template <class T, class SolveBlock>
void solve_by_blocks(const TriangularMatrix<T>& a, Integer n, Integer columns, const MatrixView<T>& b, Integer size,
                     SolveBlock solve_block)
{
    const bool plain = a.trans == NoTranspose, downwards = (a.uplo == LowerTriangle) == plain;
    const Integer blocks = (n + size - 1) / size;
    for (Integer step = 0; step < blocks; ++step) {
        const Integer first = size * (downwards ? step : blocks - 1 - step), count = std::min(size, n - first);
        solve_block(first, count);

        const Integer next = downwards ? first + count : 0, rest = downwards ? n - next : first;
        const MatrixView<const T> beside = plain ? a.at.from(next, first) : a.at.from(first, next);
        const MatrixView<T> solved = b.from(first, 0), unsolved = b.from(next, 0);
        if (columns == 1)
            multiply<T>(a.trans, plain ? rest : count, plain ? count : rest, -one<T>, beside, {solved.first, b.down},
                        one<T>, {unsolved.first, b.down});
        else
            general_matrix_product<T>(a.trans, NoTranspose, rest, columns, count, -one<T>, beside, solved, one<T>,
                                      unsolved);
    }
}

// Solves op(A) X = B into B. A column-major Complex A must not be conjugated.
template <class T>
void solve_columns(const TriangularMatrix<T>& a, Integer n, Integer columns, const MatrixView<T>& b)
{
    if (columns != 1) return triangular_matrix_solve<T>(LeftSide, a, n, columns, one<T>, b);

    // Solving for one column at a time has long sums that wait for each other, unless most of them are a product.
    const bool by_rows = a.at.across == 1;
    solve_by_blocks(a, n, 1, b, 32, [&](Integer first, Integer count) {
        const T* const corner = &a.at(first, first);
        const Strided<T> x(&b(first, 0), b.down);
        if (by_rows)
            triangular_solve<T>(a.trans, a.diag, {corner, a.at.down + 1, 0, 1, count, count, a.uplo == UpperTriangle},
                                x);
        else
            triangular_solve<T>(other_transpose(a.trans), a.diag,
                                {corner, a.at.across + 1, 0, 1, count, count, a.uplo != UpperTriangle}, x);
    });
}

}  // namespace xel
