#include "ode/mesh_formulas.hpp"

#include <cmath>

namespace xel::ode {

// Turns moments into weights: sum of weights[r] ((x[r] - point) / scale)^s = moment s. The transposed Vandermonde system
// by Björck and Pereyra, whose results are far more accurate than its condition would suggest.
void MeshFormula::find_weights(const double x[], double point, double scale)
{
    double d[most_points];
    for (std::ptrdiff_t r = 0; r < count; ++r) d[r] = (x[r] - point) / scale;
    for (std::ptrdiff_t s = 1; s < count; ++s)
        for (std::ptrdiff_t t = count - 1; t >= s; --t) weights[t] -= d[s - 1] * weights[t - 1];
    for (std::ptrdiff_t s = count - 1; s >= 1; --s)
        for (std::ptrdiff_t t = s; t < count; ++t) {
            weights[t] /= d[t] - d[t - s];
            weights[t - 1] -= weights[t];
        }
}

MeshFormula MeshFormula::interpolation(std::ptrdiff_t count, const double x[], double point, double scale)
{
    MeshFormula formula{count, {1.0}};
    formula.find_weights(x, point, scale);
    return formula;
}

MeshFormula MeshFormula::truncation_error(std::ptrdiff_t order, const double x[], double midpoint, double length)
{
    MeshFormula formula{2 * order + 2, {}};
    for (std::ptrdiff_t m = 1; m <= order; ++m) {
        const auto term = static_cast<double>(m);
        formula.weights[2 * m] = -term / (2.0 * term + 1.0) * std::ldexp(1.0, static_cast<int>(1 - 2 * m));
    }
    formula.find_weights(x, midpoint, length);
    return formula;
}

}  // namespace xel::ode
