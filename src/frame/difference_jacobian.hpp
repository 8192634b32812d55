// The Jacobian of a system of functions that gives no derivatives.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "frame/machine.hpp"

namespace xel {

// How it is approximated: the diagonals that may hold nonzeros below and above the main one, and the relative error of
// the functions' values.
struct Differences {
    Integer below, above;
    double function_error;
    // Beside much larger numbers, the usual difference doesn't show in f. For a full Jacobian, it may grow until it does.
    bool until_it_shows = false;

    // The evaluations of the functions that one Jacobian takes: columns without a common row are displaced together.
    Integer evaluations(Integer n) const
    {
        return static_cast<Integer>(std::min<std::int64_t>(std::int64_t{below} + above + 1, n));
    }
};

// jacobian := that of n functions of n variables at x, row-major, given their values f there. evaluate(x, values)
// returns false to stop, which ends this with false, and with x as displaced. displaced_f and kept_x have n elements.
template <class Evaluate>
bool difference_jacobian(Evaluate evaluate, const Differences& differences, Integer n, double x[], const double f[],
                         double jacobian[], std::ptrdiff_t stride, double displaced_f[], double kept_x[])
{
    // Changes of f beside f itself: the least that leaves 5 digits of a difference, and the largest that can follow where
    // a smaller one didn't show, unless f rises at a distance, which is no slope at x.
    constexpr double growth = 0x1p13, least_change = 0x1p-34, largest_change = 0x1p-20;
    const auto relative_change = [&] {
        double most = 0.0;
        for (std::ptrdiff_t i = 0; i < n; ++i) {
            const double change = std::fabs(displaced_f[i] - f[i]);
            if (change > 0.0) most = std::max(most, change / std::fabs(f[i]));
        }
        return most;
    };
    const double relative_step = std::sqrt(std::max(differences.function_error, precision));
    double unit = 1.0;
    const auto step = [&](double x_j) {
        const double h = relative_step * std::fabs(x_j);
        return unit * (h == 0.0 ? relative_step : h);
    };

    const std::ptrdiff_t groups = differences.evaluations(n);
    const bool full = groups == n;
    for (std::ptrdiff_t group = 0; group < groups; ++group) {
        bool is_slope = true;
        for (unit = 1.0;; unit *= growth) {
            for (std::ptrdiff_t j = group; j < n; j += groups) {
                kept_x[j] = x[j];
                x[j] += step(x[j]);
            }
            if (!evaluate(x, displaced_f)) return false;
            for (std::ptrdiff_t j = group; j < n; j += groups) x[j] = kept_x[j];
            if (!differences.until_it_shows) break;
            const double change = relative_change();
            is_slope = unit == 1.0 || change < largest_change;
            if (change > least_change || unit > 0x1p50) break;
        }
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            for (std::ptrdiff_t i = 0; i < n; ++i) {
                const bool in_band = full || (i >= j - differences.above && i <= j + differences.below);
                jacobian[i * stride + j] = in_band && is_slope ? (displaced_f[i] - f[i]) / step(x[j]) : 0.0;
            }
        }
    }
    return true;
}

}  // namespace xel
