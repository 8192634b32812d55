#include "linalg/factor/dogleg.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// The kernels see the rows of R as the columns of a lower triangle.
Triangle<const double> as_columns(const PackedTriangle& r)
{
    return packed_triangle<const double>(UpperTriangle, r.n, r.first);
}

}  // namespace

void PackedTriangle::multiply(double x[]) const
{
    triangular_product_by_columns<double>(Transpose, NotUnitTriangular, as_columns(*this), x);
}
void PackedTriangle::multiply_transposed(double x[]) const
{
    triangular_product_by_columns<double>(NoTranspose, NotUnitTriangular, as_columns(*this), x);
}
void PackedTriangle::solve(double x[]) const
{
    triangular_solve_by_columns<double>(Transpose, NotUnitTriangular, as_columns(*this), x);
}

void dogleg(const PackedTriangle& r, const double scale[], const double qtf[], double radius, double p[],
            double gradient[], double scratch[])
{
    const Integer n = r.n;
    const auto length = [n](const double* v) { return norm(n, v); };

    // The solution of R p = qtf. A zero on the diagonal of R is taken for a tiny element in its column.
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        scratch[j] = r(j, j);
        if (scratch[j] != 0.0) continue;
        double largest_above = 0.0;
        for (std::ptrdiff_t i = 0; i < j; ++i) largest_above = std::max(largest_above, std::fabs(r(i, j)));
        r(j, j) = largest_above == 0.0 ? precision : precision * largest_above;
    }
    std::copy_n(qtf, n, p);
    r.solve(p);
    for (std::ptrdiff_t j = 0; j < n; ++j) r(j, j) = scratch[j];

    for (std::ptrdiff_t j = 0; j < n; ++j) scratch[j] = scale[j] * p[j];
    const double newton_length = length(scratch);
    if (newton_length <= radius) return;

    // The minimiser along the scaled gradient.
    std::copy_n(qtf, n, gradient);
    r.multiply_transposed(gradient);
    for (std::ptrdiff_t j = 0; j < n; ++j) gradient[j] /= scale[j];
    const double slope = length(gradient);
    double descent = 0.0, newton_share = radius / newton_length;
    if (slope != 0.0) {
        for (std::ptrdiff_t j = 0; j < n; ++j) gradient[j] = (gradient[j] / slope) / scale[j];
        std::copy_n(gradient, n, scratch);
        r.multiply(scratch);
        const double curvature = length(scratch);
        descent = (slope / curvature) / curvature;
        newton_share = 0.0;
        if (descent < radius) {
            // The share with which the line from the minimiser to the solution leaves the region.
            const double size = length(qtf), s = descent / radius, a = radius / newton_length;
            const double t = (size / slope) * (size / newton_length) * s;
            newton_share =
                a * (1.0 - s * s) / (t - a * (s * s) + std::sqrt((t - a) * (t - a) + (1.0 - a * a) * (1.0 - s * s)));
        }
    }
    const double gradient_share = (1.0 - newton_share) * std::min(descent, radius);
    // A share of zero leaves out a solution that may be infinite.
    for (std::ptrdiff_t j = 0; j < n; ++j)
        p[j] = gradient_share * gradient[j] + (newton_share == 0.0 ? 0.0 : newton_share * p[j]);
}

}  // namespace xel
