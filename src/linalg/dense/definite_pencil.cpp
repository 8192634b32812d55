/*
 * Turns a symmetric-definite eigenproblem into a standard one and carries eigenvectors back. The
 * reduction factorises B within b and transforms A with the result, while the diagonals of B and L
 * take turns in the one place that b has for them. Restoring needs b and l_diagonal just as the
 * reduction left them.
 */
#include "linalg/dense/definite_pencil.hpp"

#include <cstddef>

#include "linalg/factor/cholesky.hpp"
#include "linalg/kernels/matrix_product.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/matrix_updates.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// a := L^-1 A L^-T, element by element.
void transform_small(Integer n, const MatrixView<double>& a, const MatrixView<const double>& l)
{
    // First a := A L^-T, each row from left to right, since x(i, j) needs the x(i, k) before it.
    // With A = 8 and L = 2 this pass leaves 4, the next one 2.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j <= i; ++j) {
            double x = a(i, j);
            for (Integer k = 0; k < j; ++k) x -= a(i, k) * l(j, k);
            a(i, j) = x / l(j, j);
        }
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j <= i; ++j) {
            // The matrix that results is symmetric, and all of its rows above this one are there.
            double x = a(i, j);
            // For k < j the element wanted lies above the diagonal, so its mirror image is read.
            // When j = i that is in the row under way, so j must ascend.
            for (Integer k = 0; k < i; ++k) x -= l(i, k) * (k < j ? a(j, k) : a(k, j));
            a(i, j) = x / l(i, i);
        }
}

// a := L^-1 A L^-T by halves, so that nearly all of it is matrix products. Only lower triangles are touched.
void transform(Integer n, const MatrixView<double>& a, const MatrixView<const double>& l)
{
    if (n <= 16) return transform_small(n, a, l);
    const Integer k = n / 2, rest = n - k;
    const MatrixView<double> a21 = a.from(k, 0), a22 = a.from(k, k);
    const MatrixView<const double> l21 = l.from(k, 0), l22 = l.from(k, k);

    transform(k, a, l);
    // Half of L21 A11 is taken off before the rank-2k update and half after it. With W = A21 - L21
    // A11 / 2, the products W L21' + L21 W' include the term in A11 that A22 needs. A11 must be
    // transformed by then.
    const auto subtract_half = [&] {
        symmetric_matrix_product<double>(RightSide, rest, k, -0.5, {a, LowerTriangle}, l21, 1.0, a21);
    };
    triangular_matrix_solve<double>(RightSide, {l, LowerTriangle, Transpose, NotUnitTriangular}, rest, k, 1.0, a21);
    subtract_half();
    rank_2k_update<double>({LowerTriangle, false, false, rest, k, -1.0, 1.0, a22}, a21, l21);
    subtract_half();
    triangular_matrix_solve<double>(LeftSide, {l22, LowerTriangle, NoTranspose, NotUnitTriangular}, rest, k, 1.0, a21);
    transform(rest, a22, l22);
}

void fill_lower_triangle(Integer n, const MatrixView<double>& a)
{
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < i; ++j) a(i, j) = a(j, i);
}

Strided<double> diagonal_of(double b[], Integer tdb) { return {b, std::ptrdiff_t{tdb} + 1}; }

}  // namespace

bool reduce_to_standard_problem(Integer n, double a[], Integer tda, double b[], Integer tdb, double l_diagonal[])
{
    fill_lower_triangle(n, {a, tda});
    fill_lower_triangle(n, {b, tdb});
    copy(n, diagonal_of(b, tdb), l_diagonal);
    const bool definite = factorise_cholesky<double>(n, {b, tdb}) == 0;
    if (definite) transform(n, {a, tda}, {b, tdb});
    // Waits until transform has read the true diagonal of L from b, and also runs after a failure,
    // so that b gets its own diagonal back.
    exchange(n, l_diagonal, diagonal_of(b, tdb));
    return definite;
}

void restore_eigenvectors(Integer n, Integer columns, double b[], Integer tdb, double l_diagonal[], double z[],
                          Integer tdz)
{
    // The solver expects the diagonal of L within b; the same exchange afterwards undoes this one.
    exchange(n, l_diagonal, diagonal_of(b, tdb));
    triangular_matrix_solve<double>(LeftSide, {{b, tdb}, LowerTriangle, Transpose, NotUnitTriangular}, n, columns, 1.0,
                                    {z, tdz});
    exchange(n, l_diagonal, diagonal_of(b, tdb));
}

}  // namespace xel
