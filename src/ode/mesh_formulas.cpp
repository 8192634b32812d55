/*
 * A formula starts as a list of moments, which say what it must yield for each power of the scaled
 * distance from a point, and is turned into weights in the same array. The moments are therefore
 * used up and must be set again for every new group of points.
 */
#include "ode/mesh_formulas.hpp"

#include <algorithm>
#include <cmath>

namespace xel::ode {

// Solves the transposed Vandermonde system by the method of Björck and Pereyra, whose results are far more accurate
// than its condition would suggest.
void find_weights(std::ptrdiff_t count, const double x[], double point, double scale, double d[], double weights[])
{
    for (std::ptrdiff_t r = 0; r < count; ++r) d[r] = (x[r] - point) / scale;
    // Descending t makes each step use the neighbour's value from before this pass.
    for (std::ptrdiff_t s = 1; s < count; ++s)
        for (std::ptrdiff_t t = count - 1; t >= s; --t) weights[t] -= d[s - 1] * weights[t - 1];
    // The points must be distinct, as their differences divide. For d = -0.5, 0.5 and moments 1, 0
    // the first pass gives 1, 0.5 and this one 0.5, 0.5.
    for (std::ptrdiff_t s = count - 1; s >= 1; --s)
        for (std::ptrdiff_t t = s; t < count; ++t) {
            weights[t] /= d[t] - d[t - s];
            weights[t - 1] -= weights[t];
        }
}

void apply_at_midpoints(std::ptrdiff_t count, const double moments[], std::ptrdiff_t points, const double x[],
                        std::ptrdiff_t n, const double values[], double result[], double d[], double weights[])
{
    for (std::ptrdiff_t k = 0; k < points - 1; ++k) {
        // With count 4 and k = 3 the group is points 2 to 5, around the interval from 3 to 4;
        // clamping needs points >= count.
        const std::ptrdiff_t first = std::clamp<std::ptrdiff_t>(k + 1 - count / 2, 0, points - count);
        std::copy_n(moments, count, weights);
        find_weights(count, x + first, 0.5 * (x[k] + x[k + 1]), x[k + 1] - x[k], d, weights);
        for (std::ptrdiff_t i = 0; i < n; ++i)
            result[k * n + i] = MeshFormula::apply(count, weights, n, i, values + first * n);
    }
}

MeshFormula MeshFormula::interpolation(std::ptrdiff_t count, const double x[], double point, double scale)
{
    MeshFormula formula{count, {1.0}};
    double d[most_points];
    find_weights(count, x, point, scale, d, formula.weights);
    return formula;
}

MeshFormula MeshFormula::truncation_moments(std::ptrdiff_t order)
{
    MeshFormula formula{2 * order + 2, {}};
    for (std::ptrdiff_t m = 1; m <= order; ++m) {
        const auto term = static_cast<double>(m);
        // This is the integral of s^2m over -1/2 to 1/2 less its trapezoidal value: for m = 1,
        // 1/12 - 1/4 = -1/6. Odd powers give 0 by symmetry.
        formula.weights[2 * m] = -term / (2.0 * term + 1.0) * std::ldexp(1.0, static_cast<int>(1 - 2 * m));
    }
    return formula;
}

MeshFormula MeshFormula::truncation_error(std::ptrdiff_t order, const double x[], double midpoint, double length)
{
    MeshFormula formula = truncation_moments(order);
    double d[most_points];
    find_weights(formula.count, x, midpoint, length, d, formula.weights);
    return formula;
}

}  // namespace xel::ode
