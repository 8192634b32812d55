/*
 * Builds a Cholesky factor in the spare triangle of the array that holds its matrix, and solves
 * systems with it. Both need the one diagonal of the array, so it keeps that of the matrix, and
 * the reciprocals stand in for that of the factor. Solving therefore puts blocks of the factor
 * together from both.
 */
#include "linalg/dense/cholesky_beside.hpp"

#include <utility>

#include "linalg/factor/cholesky.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_triangular.hpp"

namespace xel {

template <class T>
Integer factorise_columns_beside(Integer n, Integer rows, const MatrixView<T>& a, double reciprocals[],
                                 ScaledDeterminant<double>* determinant)
{
    // The factorisation overwrites its input, so it works on a conjugated copy beneath the
    // diagonal.
    for_each_in_tiles(rows, n, true, [&](std::ptrdiff_t i, std::ptrdiff_t j) { a(i, j) = conjugate(a(j, i)); });
    // While the factor needs its place, the diagonal of the matrix waits among the reciprocals.
    for (Integer i = 0; i < n; ++i) reciprocals[i] = real_part(a(i, i));
    const Integer failed = factorise_cholesky(n, a, determinant), complete = failed == 0 ? n : failed - 1;
    // The rows below the square are L21 = A21 L11^-*, found for complete columns only: with failed
    // = 3 these are columns 0 and 1.
    if (n < rows)
        triangular_matrix_solve<T>(RightSide, {a, LowerTriangle, ConjugateTranspose, NotUnitTriangular}, rows - n,
                                   complete, one<T>, a.from(n, 0));
    for (Integer i = 0; i < n; ++i) {
        // Read before the saved diagonal returns to this place. For the rows 4 2 and 2 5 the
        // factor has 2, 2 on its diagonal: the array gets 4 and 5 back, the reciprocals become 0.5
        // and 0.5.
        const double diagonal = real_part(a(i, i));
        a(i, i) = one<T> * std::exchange(reciprocals[i], i < complete ? 1.0 / diagonal : diagonal);
    }
    return failed;
}

Integer factorise_beside(Integer n, const MatrixView<double>& a, double reciprocals[],
                         ScaledDeterminant<double>* determinant)
{
    return factorise_columns_beside(n, n, a, reciprocals, determinant);
}

// Solves op(L) X = B or op(U) X = B.
template <class T>
static void solve_with_triangle(const TriangularMatrix<T>& factor, const double reciprocals[], Integer n,
                                Integer columns, const MatrixView<T>& b)
{
    // The factor is only read, so that several threads may solve with it: blocks on its diagonal are copied.
    constexpr Integer size = 32;
    T block[size * size];
    solve_by_blocks(factor, n, columns, b, size, [&](Integer first, Integer count) {
        copy_region(factor.uplo == LowerTriangle ? below_diagonal : above_diagonal, count, count,
                    &factor.at(first, first), factor.at.down, block, size);
        // The copy brought the diagonal of the matrix along, which that of the factor must
        // replace. Rows of the block stay 32 apart even if count is smaller.
        for (Integer i = 0; i < count; ++i) block[i * (size + 1)] = one<T> * (1.0 / reciprocals[first + i]);
        solve_columns<T>({{block, size}, factor.uplo, factor.trans, NotUnitTriangular}, count, columns,
                         b.from(first, 0));
    });
}

template <class T>
void solve_beside(TriangleOption triangle, const MatrixView<const T>& factor, const double reciprocals[], Integer n,
                  Integer columns, const MatrixView<T>& b)
{
    const bool lower = triangle == LowerTriangle;
    // The order matters: A = L L* is undone by L first and then L*, A = U* U by U* first and then
    // U.
    for (const TransposeOption trans :
         {lower ? NoTranspose : ConjugateTranspose, lower ? ConjugateTranspose : NoTranspose})
        solve_with_triangle<T>({factor, triangle, trans, NotUnitTriangular}, reciprocals, n, columns, b);
}

template Integer factorise_columns_beside(Integer, Integer, const MatrixView<Complex>&, double[],
                                          ScaledDeterminant<double>*);
template void solve_beside(TriangleOption, const MatrixView<const double>&, const double[], Integer, Integer,
                           const MatrixView<double>&);
template void solve_beside(TriangleOption, const MatrixView<const Complex>&, const double[], Integer, Integer,
                           const MatrixView<Complex>&);

}  // namespace xel
