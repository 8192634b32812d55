// Formulas on neighbouring points of a mesh that need not be even: interpolation, and what the trapezoidal rule neglects.
#pragma once

#include <cstddef>

namespace xel::ode {

inline constexpr std::ptrdiff_t most_corrections = 20;

// Weights of a formula on points x[0], ..., x[count-1].
struct MeshFormula {
    static constexpr std::ptrdiff_t most_points = 2 * most_corrections + 3;
    std::ptrdiff_t count;
    double weights[most_points];

    // The value at the point of the polynomial through all values.
    static MeshFormula interpolation(std::ptrdiff_t count, const double x[], double point, double scale);
    // What the trapezoidal rule on an interval neglects, divided by its length: the first `order` terms of the series in
    // the derivatives of the slope at its midpoint.
    static MeshFormula truncation_error(std::ptrdiff_t order, const double x[], double midpoint, double length);

    // The formula for component i of vectors with n elements.
    double apply(std::ptrdiff_t n, std::ptrdiff_t i, const double values[]) const
    {
        double sum = 0.0;
        for (std::ptrdiff_t l = 0; l < count; ++l) sum += weights[l] * values[l * n + i];
        return sum;
    }

private:
    void find_weights(const double x[], double point, double scale);
};

}  // namespace xel::ode
