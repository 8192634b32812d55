#include "roots/hybrid_kernels.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>

#include "frame/machine.hpp"
#include "linalg/kernels/matrix_vector.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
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

// ---- The Jacobian ----

Integer Differences::evaluations(Integer n) const
{
    return static_cast<Integer>(std::min<std::int64_t>(std::int64_t{below} + above + 1, n));
}

void difference_jacobian(CallersSystem system, const Differences& differences, Integer n, double x[], const double f[],
                         double jacobian[], Integer stride, Integer* flag, double displaced_f[], double kept_x[])
{
    const double relative_step = std::sqrt(std::max(differences.function_error, precision));
    const auto step = [=](double x_j) {
        const double h = relative_step * std::fabs(x_j);
        return h == 0.0 ? relative_step : h;
    };

    const std::ptrdiff_t groups = differences.evaluations(n);
    const bool full = groups == n;
    for (std::ptrdiff_t group = 0; group < groups; ++group) {
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            kept_x[j] = x[j];
            x[j] += step(x[j]);
        }
        system(n, x, displaced_f, nullptr, 0, flag);
        if (*flag < 0) return;
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            x[j] = kept_x[j];
            for (std::ptrdiff_t i = 0; i < n; ++i) {
                const bool in_band = full || (i >= j - differences.above && i <= j + differences.below);
                jacobian[i * stride + j] = in_band ? (displaced_f[i] - f[i]) / step(x[j]) : 0.0;
            }
        }
    }
}

// ---- J = Q R ----

namespace {

// Applies the reflection with the vector v, a column of the matrix, to the columns on its right.
void reflect_right_of(double* v, Integer rows, Integer stride, double scratch[])
{
    if (rows < 2) return;
    const Strided<const double> column(v, stride);
    general_product<double>(Transpose, full_matrix<const double>(rows, rows - 1, v + 1, stride), 1.0, column, 0.0,
                            scratch);
    rank_one_update<double>(full_matrix(rows, rows - 1, v + 1, stride), -1.0 / *v, column, scratch);
}

}  // namespace

void factorise(Integer n, double a[], Integer stride, double diagonal[], double column_norms[])
{
    for (std::ptrdiff_t j = 0; j < n; ++j) column_norms[j] = norm(n, {a + j, stride});
    for (Integer j = 0; j < n; ++j) {
        double* const v = a + j * (std::ptrdiff_t{stride} + 1);
        double size = norm(n - j, {v, stride});
        if (size != 0.0) {
            size = std::copysign(size, *v < 0.0 ? -1.0 : 1.0);
            walk(n - j, Strided<double>(v, stride), [=](double& element) { element /= size; });
            *v += 1.0;
            reflect_right_of(v, n - j, stride, diagonal + j + 1);
        }
        diagonal[j] = -size;
    }
}

void form_orthogonal_factor(Integer n, double a[], Integer stride, double scratch[])
{
    for (std::ptrdiff_t i = 0; i < n; ++i) std::fill(a + i * stride + i + 1, a + i * stride + n, 0.0);
    for (Integer k = n - 1; k >= 0; --k) {
        double* const v = a + k * (std::ptrdiff_t{stride} + 1);
        if (*v != 0.0) reflect_right_of(v, n - k, stride, scratch + k + 1);
        negate(n - k, {v, stride});
        *v += 1.0;
    }
}

// ---- The step ----

void dogleg(const PackedTriangle& r, const double scale[], const double qtf[], double radius, double p[],
            double gradient[], double scratch[])
{
    const Integer n = r.n;
    const auto length = [n](const double* v) { return norm(n, v); };

    // The solution of R p = qtf. A zero on the diagonal is taken for a tiny element in its column.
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
            // Where the line from there to the solution leaves the region.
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

// ---- Updates of the factors ----

namespace {

// A rotation in one number: its sine if that is at most 1 in absolute value, else the reciprocal of its cosine.
Rotation<double> decode(double code)
{
    if (std::fabs(code) <= 1.0) return {std::sqrt(1.0 - code * code), code};
    const double c = 1.0 / code;
    return {c, std::sqrt(1.0 - c * c)};
}

struct CodedRotation {
    Rotation<double> rotation;
    double code;
};

// Turns (kept, gone) into (r, 0).
CodedRotation eliminate(double gone, double kept)
{
    const auto from_ratio = [](double ratio) { return 0.5 / std::sqrt(0.25 + 0.25 * (ratio * ratio)); };
    if (std::fabs(kept) >= std::fabs(gone)) {
        const double tangent = gone / kept, c = from_ratio(tangent), s = c * tangent;
        return {{c, s}, s};
    }
    const double cotangent = kept / gone, s = from_ratio(cotangent), c = s * cotangent;
    return {{c, s}, std::fabs(c) * largest > 1.0 ? 1.0 / c : 1.0};
}

}  // namespace

bool update_triangle(Integer m, Integer n, double s[], const double u[], double v[], double w[])
{
    const std::ptrdiff_t last = n - 1;
    // Column j of the trapezoid from its diagonal element on, m - j elements.
    const auto column = [=](std::ptrdiff_t j) { return s + (j * m - j * (j - 1) / 2); };

    // v becomes a multiple of the last unit vector, which moves the columns into w.
    std::copy(column(last), column(last) + (m - last), w + last);
    for (std::ptrdiff_t j = last - 1; j >= 0; --j) {
        w[j] = 0.0;
        if (v[j] == 0.0) continue;
        const auto [rotation, code] = eliminate(v[j], v[last]);
        v[last] = rotation.s * v[j] + rotation.c * v[last];
        v[j] = code;
        rotate(m - j, rotation, w + j, column(j));
    }

    // The update is in w now; take its elements off again.
    axpy(m, v[last], u, w);
    bool singular = false;
    for (std::ptrdiff_t j = 0; j < last; ++j) {
        if (w[j] != 0.0) {
            const auto [rotation, code] = eliminate(w[j], *column(j));
            rotate(m - j, rotation, column(j), w + j);
            w[j] = code;
        }
        singular = singular || *column(j) == 0.0;
    }
    std::copy(w + last, w + m, column(last));
    return singular || *column(last) == 0.0;
}

namespace {

// Combines the last element of a row with the one in the given column.
struct ColumnRotation {
    std::ptrdiff_t column;
    Rotation<double> rotation;
};

// Several rows abreast, since each last element has to wait for its last rotation.
template <int rows>
void turn_rows(const ColumnRotation* rotations, std::ptrdiff_t count, std::ptrdiff_t last, double* a,
               std::ptrdiff_t stride)
{
    double running[rows];
    for (int r = 0; r < rows; ++r) running[r] = a[r * stride + last];
    for (std::ptrdiff_t k = 0; k < count; ++k)
        for (int r = 0; r < rows; ++r) turn(rotations[k].rotation, running[r], a[r * stride + rotations[k].column]);
    for (int r = 0; r < rows; ++r) a[r * stride + last] = running[r];
}

}  // namespace

void apply_rotations(Integer m, Integer n, double a[], Integer stride, const double v[], const double w[])
{
    // Those of v run from the last column down, those of w back up. A part of them at a time goes along each row.
    const std::ptrdiff_t last = n - 1;
    ColumnRotation part[64];
    for (std::ptrdiff_t done = 0; done < 2 * last; done += std::size(part)) {
        const std::ptrdiff_t count = std::min<std::ptrdiff_t>(std::size(part), 2 * last - done);
        for (std::ptrdiff_t k = 0; k < count; ++k) {
            const std::ptrdiff_t step = done + k, back = step - last;
            if (back < 0) {
                part[k] = {-1 - back, decode(v[-1 - back])};
            } else {
                part[k] = {back, decode(w[back])};
                part[k].rotation.s = -part[k].rotation.s;  // here the last column comes second
            }
        }
        constexpr int abreast = 8;
        std::ptrdiff_t i = 0;
        for (; i + abreast <= m; i += abreast) turn_rows<abreast>(part, count, last, a + i * stride, stride);
        for (; i < m; ++i) turn_rows<1>(part, count, last, a + i * stride, stride);
    }
}

}  // namespace xel
