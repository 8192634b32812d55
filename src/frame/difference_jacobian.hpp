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
    // Beside much larger numbers, or in few digits, the usual difference doesn't show in f. For a full Jacobian, it may
    // grow until it does.
    bool until_it_shows = false;

    // The evaluations of the functions that one Jacobian takes: columns without a common row are displaced together.
    Integer evaluations(Integer n) const
    {
        return static_cast<Integer>(std::min<std::int64_t>(std::int64_t{below} + above + 1, n));
    }
};

// The largest change of a value, beside that value; NaN where one changes to NaN.
inline double relative_change(std::ptrdiff_t n, const double f[], const double changed_f[])
{
    double most = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double change = std::fabs(changed_f[i] - f[i]);
        if (std::isnan(change)) return change;
        if (change > 0.0) most = std::max(most, change / std::fabs(f[i]));
    }
    return most;
}

// jacobian := that of n functions of n variables at x, row-major, given their values f there. evaluate(x, values)
// returns false to stop, which ends this with false, and with x as displaced, unless that was by a longer step.
// displaced_f and kept_x have n elements.
template <class Evaluate>
bool difference_jacobian(Evaluate evaluate, const Differences& differences, Integer n, double x[], const double f[],
                         double jacobian[], std::ptrdiff_t stride, double displaced_f[], double kept_x[])
{
    const double relative_step = std::sqrt(std::max(differences.function_error, precision));
    double lengthening = 1.0, direction = 1.0;  // of the usual steps
    const auto step = [&](double x_j) {
        const double h = relative_step * std::fabs(x_j);
        return direction * lengthening * (h == 0.0 ? relative_step : h);
    };

    const std::ptrdiff_t groups = differences.evaluations(n);
    const bool full = groups == n;
    const auto evaluate_displaced = [&](std::ptrdiff_t group) {
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            kept_x[j] = x[j];
            x[j] += step(x[j]);
        }
        const bool goes_on = evaluate(x, displaced_f);
        if (!goes_on && lengthening == 1.0) return false;
        for (std::ptrdiff_t j = group; j < n; j += groups) x[j] = kept_x[j];
        return goes_on;
    };

    // Steps that don't show grow by this factor, up to some 1e7 times x, or 1e7 where x is less than 1: what an earlier
    // run leaves of a 0 may be tiny. Changes of f beside f itself: the least leaves 5 digits of a difference. The first
    // longer step may show any slope, since f may be computed in single precision; after that, the largest is all that
    // a longer step can make of a slope which didn't show before. More is a rise at a distance, and no slope at x.
    constexpr double growth = 0x1p13, longest = 0x1p26, least_change = 0x1p-34, largest_change = 0x1p-20;
    for (std::ptrdiff_t group = 0; group < groups; ++group) {
        lengthening = direction = 1.0;
        if (!evaluate_displaced(group)) return false;
        // x may lie on the upper edge of where f has a value, such as a fraction of 1.
        if (full && std::isnan(relative_change(n, f, displaced_f))) {
            direction = -1.0;
            if (!evaluate_displaced(group)) return false;
        }
        bool is_slope = true;
        while (differences.until_it_shows && std::fabs(step(x[group])) < longest * std::max(std::fabs(x[group]), 1.0) &&
               relative_change(n, f, displaced_f) <= least_change) {
            lengthening *= growth;
            if (!evaluate_displaced(group)) return false;
            const double change = relative_change(n, f, displaced_f);
            is_slope = lengthening == growth ? !std::isnan(change) : change < largest_change;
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
