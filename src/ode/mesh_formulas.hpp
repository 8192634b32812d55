// Formulas on neighbouring points of a mesh that need not be even: interpolation, and what the trapezoidal rule
// neglects.
#pragma once

#include <cstddef>

namespace xel::ode {

inline constexpr std::ptrdiff_t most_corrections = 20;

// Turns moments into weights: sum of weights[r] ((x[r] - point) / scale)^s = moment s. d receives (x[r] - point) /
// scale.
void find_weights(std::ptrdiff_t count, const double x[], double point, double scale, double d[], double weights[]);

// Applies the formula with these moments to count neighbouring points, at the midpoint of each interval of a mesh and
// in units of its length. The interval lies in the middle of the points, but for the ends of the mesh. There are
// vectors of n elements in values for each point, in result for each interval. d and weights: count elements of work
// space each.
void apply_at_midpoints(std::ptrdiff_t count, const double moments[], std::ptrdiff_t points, const double x[],
                        std::ptrdiff_t n, const double values[], double result[], double d[], double weights[]);

// Weights of a formula on points x[0], ..., x[count-1].
struct MeshFormula {
    static constexpr std::ptrdiff_t most_points = 2 * most_corrections + 3;
    std::ptrdiff_t count;
    double weights[most_points];

    // The value at a point of the polynomial through all values.
    static MeshFormula interpolation(std::ptrdiff_t count, const double x[], double point, double scale);
    // What the trapezoidal rule on an interval neglects, divided by its length: the first `order` terms of the series
    // in the derivatives of the slope at its midpoint.
    static MeshFormula truncation_error(std::ptrdiff_t order, const double x[], double midpoint, double length);
    // The truncation error with its moments in the place of the weights.
    static MeshFormula truncation_moments(std::ptrdiff_t order);

    // The value of the formula for component i of vectors with n elements.
    double apply(std::ptrdiff_t n, std::ptrdiff_t i, const double values[]) const
    {
        return apply(count, weights, n, i, values);
    }
    static double apply(std::ptrdiff_t count, const double weights[], std::ptrdiff_t n, std::ptrdiff_t i,
                        const double values[])
    {
        double sum = 0.0;
        for (std::ptrdiff_t l = 0; l < count; ++l) sum += weights[l] * values[l * n + i];
        return sum;
    }
};

}  // namespace xel::ode
