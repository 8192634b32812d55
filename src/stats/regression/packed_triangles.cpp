/*
 * Inverts and multiplies packed triangles in place, without a second matrix. The order in which
 * columns are replaced matters, because later products still read the original elements.
 */
#include "stats/regression/packed_triangles.hpp"

#include <algorithm>
#include <cmath>

#include "linalg/factor/packed_cholesky.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel::stats {

void invert_packed(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[])
{
    if (invert_packed_triangle(uplo, diag, n, ap) != 0) std::fill_n(ap, std::ptrdiff_t{n} * (n + 1) / 2, NAN);
    if (diag != UnitTriangular) return;
    const Triangle<double> columns = packed_columns(uplo, n, ap);
    for (Integer j = 0; j < n; ++j) *columns.diagonal(j) = 1.0;
}

// For the upper triangle 2, 1, 3, column 1 comes first: its diagonal becomes 9 + 1 = 10 and the
// element above it 2 * 1 = 2. Column 0 then gives 4, so ap is 4, 2, 10.
void square_packed(TriangleOption uplo, DiagonalOption diag, Integer n, double ap[])
{
    const Triangle<double> columns = packed_columns(uplo, n, ap);
    const bool upper = uplo == UpperTriangle;
    for (Integer step = 0; step < n; ++step) {
        // The triangle beside column j is still that of A.
        const Integer j = upper ? n - 1 - step : step, rest = n - 1 - step;
        double *const diagonal = columns.diagonal(j), *const beside = upper ? diagonal - j : diagonal + 1;
        const double own = diag == UnitTriangular ? 1.0 : *diagonal * *diagonal;
        *diagonal = own + dot(rest, beside, beside);
        // Overwrites beside, so the diagonal, which needs its old values, had to be done before.
        if (rest > 0)
            triangular_product_by_columns<double>(
                Transpose, diag, packed_columns<const double>(uplo, rest, upper ? ap : columns.diagonal(j + 1)),
                beside);
    }
}

// The inverse of R' R is the inverse of R times its own transpose, hence the inversion first.
void invert_square_packed(Integer n, double r[])
{
    invert_packed(UpperTriangle, NotUnitTriangular, n, r);
    multiply_packed_by_own_transpose(UpperTriangle, n, r);
}

}  // namespace xel::stats
