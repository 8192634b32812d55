/*
 * Factorises, inverts and multiplies out packed triangles in place, and solves with them. The
 * first j columns of an upper triangle are a packed triangle themselves, and so are the columns of
 * a lower one from any diagonal element on. The routines that change a triangle hand such a part
 * to a kernel without copying, and their loops run in the direction that leaves it in the state
 * the step needs.
 */
#include "linalg/factor/packed_cholesky.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

Integer zero_on_packed_diagonal(TriangleOption uplo, DiagonalOption diag, Integer n, const double ap[])
{
    const Triangle<const double> columns = packed_columns(uplo, n, ap);
    for (Integer j = 0; diag != UnitTriangular && j < n; ++j)
        if (*columns.diagonal(j) == 0.0) return j + 1;
    return 0;
}

Integer factorise_packed(TriangleOption uplo, Integer n, double ap[])
{
    const Triangle<double> columns = packed_columns(uplo, n, ap);
    const bool upper = uplo == UpperTriangle;
    for (Integer j = 0; j < n; ++j) {
        double* const diagonal = columns.diagonal(j);
        if (upper) {
            // Column j of U, from the columns before it.
            double* const above = diagonal - j;
            // The columns of U serve as the rows of U', so this solves with U' although it says
            // NoTranspose. For 4, 2, 5 packed, the 2 becomes 2 / 2 = 1 and the diagonal sqrt(5 -
            // 1) = 2.
            triangular_solve<double>(NoTranspose, NotUnitTriangular, packed_columns<const double>(uplo, j, ap), above);
            *diagonal -= dot(j, above, above);
        }
        // The negated test also stops at NaN, and the upper bound at infinity.
        if (!(*diagonal > 0.0 && *diagonal <= largest_double)) return j + 1;
        *diagonal = std::sqrt(*diagonal);
        if (!upper && j + 1 < n) {
            // Column j of L leaves its products with the columns after it.
            double* const below = diagonal + 1;
            scale(n - j - 1, 1.0 / *diagonal, below);
            symmetric_rank_one_update<double>(packed_columns(uplo, n - j - 1, columns.diagonal(j + 1)), -1.0, below);
        }
    }
    return 0;
}

void solve_packed_triangle(TriangleOption uplo, TransposeOption trans, DiagonalOption diag, Integer n, Integer columns,
                           const double ap[], double b[], Integer ldb)
{
    for (Integer j = 0; j < columns; ++j)
        triangular_solve_by_columns<double>(trans, diag, packed_columns(uplo, n, ap), b + std::ptrdiff_t{j} * ldb);
}

Integer invert_packed_triangle(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[])
{
    // Looked for before anything is written, so that a singular triangle stays as it was.
    const Integer zero = zero_on_packed_diagonal(uplo, diag, n, ap);
    if (zero != 0) return zero;

    const Triangle<double> columns = packed_columns(uplo, n, ap);
    const bool upper = uplo == UpperTriangle;
    for (Integer step = 0; step < n; ++step) {
        // The triangle beside column j is inverted already.
        const Integer j = upper ? step : n - 1 - step;
        double *const diagonal = columns.diagonal(j), *const beside = upper ? diagonal - j : diagonal + 1;
        if (diag != UnitTriangular) *diagonal = 1.0 / *diagonal;
        // In the first step of a lower triangle there is no column j + 1 to point to.
        const double* const inverted = upper ? ap : step > 0 ? columns.diagonal(j + 1) : nullptr;
        triangular_product_by_columns<double>(NoTranspose, diag, packed_columns(uplo, step, inverted), beside);
        scale(step, diag == UnitTriangular ? -1.0 : -*diagonal, beside);
    }
    return 0;
}

void multiply_packed_by_own_transpose(TriangleOption uplo, Integer n, double ap[])
{
    const Triangle<double> columns = packed_columns(uplo, n, ap);
    for (Integer j = 0; j < n; ++j) {
        double* const diagonal = columns.diagonal(j);
        if (uplo == UpperTriangle) {
            // The update needs column j before it is scaled. For U packed as 1, 2, 3, the 1
            // becomes 1 + 2 * 2 = 5, then 2, 3 become 6, 9.
            symmetric_rank_one_update<double>(packed_columns(uplo, j, ap), 1.0, diagonal - j);
            scale(j + 1, *diagonal, diagonal - j);
        } else {
            const Integer rest = n - j - 1;
            *diagonal = dot(rest + 1, diagonal, diagonal);
            // The later columns must still be those of L, hence the ascending order.
            if (rest > 0)
                triangular_product_by_columns<double>(Transpose, NotUnitTriangular,
                                                      packed_columns<const double>(uplo, rest, columns.diagonal(j + 1)),
                                                      diagonal + 1);
        }
    }
}

}  // namespace xel
