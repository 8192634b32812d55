/*
 * Factorises, inverts and multiplies lower triangles in place, by recursion down to order 16. The
 * matrix is split into a leading triangle, a rectangle below it and a last triangle; the triangles
 * go to the next level and the rectangle to the kernels for products and solves. The steps
 * overwrite what others read, so their order matters in each function. To invert L L',
 * invert_from_cholesky runs invert_lower_triangle and then multiply_by_own_transpose on the same
 * storage.
 */
#include "linalg/factor/cholesky.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_triangular.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Up to this order a matrix is worked on column by column; all other work is done in products of matrices.
constexpr Integer small_order = 16;

// Where a matrix is divided in two, so that small parts are all of the same order.
Integer half_of(Integer n) { return (n / 2 + small_order - 1) / small_order * small_order; }

// Each column is brought up to date by the finished ones to its left only when its turn comes, so
// columns after a failed pivot still hold their elements of A.
template <class T>
Integer factorise_columns(Integer n, const MatrixView<T>& a, ScaledDeterminant<double>* determinant)
{
    for (Integer j = 0; j < n; ++j) {
        double pivot = real_part(a(j, j));
        for (Integer k = 0; k < j; ++k) pivot -= real_part(a(j, k) * conjugate(a(j, k)));
        if (determinant != nullptr) determinant->multiply(pivot);
        // Put as a negation so that a NaN fails as well; the upper limit turns infinity away.
        if (!(pivot > 0.0 && pivot <= largest_double)) {
            a(j, j) = one<T> * pivot;
            return j + 1;
        }
        const double diagonal = std::sqrt(pivot), reciprocal = 1.0 / diagonal;
        a(j, j) = one<T> * diagonal;
        for (Integer i = j + 1; i < n; ++i) {
            T sum = a(i, j);
            for (Integer k = 0; k < j; ++k) sum -= a(i, k) * conjugate(a(j, k));
            a(i, j) = sum * reciprocal;
        }
    }
    return 0;
}

// Needs a diagonal without zeros, which invert_lower_triangle makes sure of. With rows (2) and (1,
// 4), column 1 becomes 0.25, then column 0 becomes 0.5 and -0.5 * (0.25 * 1) = -0.125.
void invert_regular_triangle(Integer n, const MatrixView<double>& a, DiagonalOption diag)
{
    if (n <= small_order) {
        for (Integer j = n - 1; j >= 0; --j) {
            const double reciprocal = diag == UnitTriangular ? 1.0 : 1.0 / a(j, j);
            if (diag != UnitTriangular) a(j, j) = reciprocal;
            // The triangle behind column j is inverted already, and multiplies it from its last row up.
            for (Integer i = n - 1; i > j; --i) {
                double sum = (diag == UnitTriangular ? 1.0 : a(i, i)) * a(i, j);
                // Rows above i in column j still hold elements of L here, which is why i runs
                // downwards.
                for (Integer k = j + 1; k < i; ++k) sum += a(i, k) * a(k, j);
                a(i, j) = -reciprocal * sum;
            }
        }
        return;
    }

    const Integer half = half_of(n), rest = n - half;
    const MatrixView<double> below = a.from(half, 0), last = a.from(half, half);
    // The product needs the last triangle inverted, while the solve needs the leading one as it
    // was. So the leading one is inverted at the end.
    invert_regular_triangle(rest, last, diag);
    triangular_matrix_product<double>(LeftSide, {last, LowerTriangle, NoTranspose, diag}, rest, half, 1.0, below);
    triangular_matrix_solve<double>(RightSide, {a, LowerTriangle, NoTranspose, diag}, rest, half, -1.0, below);
    invert_regular_triangle(half, a, diag);
}

}  // namespace

template <class T>
Integer factorise_cholesky(Integer n, const MatrixView<T>& a, ScaledDeterminant<double>* determinant)
{
    if (n <= small_order) return factorise_columns(n, a, determinant);

    // For n = 40 half is 32 and rest 8; for n = 17 they are 16 and 1, so neither part is ever
    // empty.
    const Integer half = half_of(n), rest = n - half;
    const MatrixView<T> below = a.from(half, 0), last = a.from(half, half);
    // After a failure the rows below are still solved for the columns before it: with half = 32
    // and failed = 5, for 4 columns.
    const Integer failed = factorise_cholesky(half, a, determinant), complete = failed == 0 ? half : failed - 1;
    triangular_matrix_solve<T>(RightSide, {a, LowerTriangle, ConjugateTranspose, NotUnitTriangular}, rest, complete,
                               one<T>, below);
    if (failed != 0) return failed;

    subtract_products<T>({last, rest, rest, half, {below}, {below.transposed(), true}, lower_triangle});
    const Integer failed_later = factorise_cholesky(rest, last, determinant);
    // The second part counts from its own first row, so half is added.
    return failed_later == 0 ? 0 : half + failed_later;
}

bool factorise_determined(Integer n, const MatrixView<double>& a)
{
    constexpr double least = 1e-7;  // of a row's length; squared, some ninety rounding errors of its diagonal element
    if (factorise_cholesky(n, a) != 0) return false;
    // A row of L is as long as the square root of A's diagonal element. If that element was 1 and
    // 1e-16 is left of it, 1e-8 is below 1e-7 and the row counts as dependent. NaNs fail too.
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (!(a(i, i) >= least * norm(i + 1, row(a, i, 0)))) return false;
    return true;
}

Integer invert_lower_triangle(Integer n, const MatrixView<double>& a, DiagonalOption diag)
{
    // The whole diagonal is searched before anything is overwritten.
    for (Integer i = 0; diag != UnitTriangular && i < n; ++i)
        if (a(i, i) == 0.0) return i + 1;
    invert_regular_triangle(n, a, diag);
    return 0;
}

void multiply_by_own_transpose(Integer n, const MatrixView<double>& a)
{
    if (n <= small_order) {
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j <= i; ++j) {
                double sum = 0.0;
                // Only rows from i down are read, and these are not yet replaced; a(i, i), a
                // factor in the whole row, is overwritten last.
                for (Integer k = i; k < n; ++k) sum += a(k, i) * a(k, j);
                a(i, j) = sum;
            }
        return;
    }

    const Integer half = half_of(n), rest = n - half;
    const MatrixView<double> below = a.from(half, 0), last = a.from(half, half);
    multiply_by_own_transpose(half, a);
    // This has to read the rectangle before the next step multiplies it, and that step needs the
    // last triangle still as L.
    add_products<double>({a, half, half, rest, {below.transposed()}, {below}, lower_triangle});
    triangular_matrix_product<double>(LeftSide, {last, LowerTriangle, Transpose, NotUnitTriangular}, rest, half, 1.0,
                                      below);
    multiply_by_own_transpose(rest, last);
}

Integer invert_from_cholesky(Integer n, const MatrixView<double>& a)
{
    const Integer zero = invert_lower_triangle(n, a);
    if (zero == 0) multiply_by_own_transpose(n, a);
    return zero;
}

template Integer factorise_cholesky(Integer, const MatrixView<double>&, ScaledDeterminant<double>*);
template Integer factorise_cholesky(Integer, const MatrixView<Complex>&, ScaledDeterminant<double>*);

}  // namespace xel
