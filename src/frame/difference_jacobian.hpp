// The Jacobian of a system of functions that gives no derivatives.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>

#include "frame/machine.hpp"

namespace xel {

// How it is approximated: the diagonals that may hold nonzeros below and above the main one, and the relative error of
// the functions' values. unit, if given, has the size of each variable that is 0; otherwise it is 1.
struct Differences {
    Integer below, above;
    double function_error;
    const double* unit = nullptr;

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
    const double relative_step = std::sqrt(std::max(differences.function_error, precision));
    const auto step = [&](std::ptrdiff_t j) {
        const double h = relative_step * std::fabs(x[j]);
        if (h != 0.0) return h;
        return differences.unit == nullptr ? relative_step : relative_step * differences.unit[j];
    };

    const std::ptrdiff_t groups = differences.evaluations(n);
    const bool full = groups == n;
    for (std::ptrdiff_t group = 0; group < groups; ++group) {
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            kept_x[j] = x[j];
            x[j] += step(j);
        }
        if (!evaluate(x, displaced_f)) return false;
        for (std::ptrdiff_t j = group; j < n; j += groups) {
            x[j] = kept_x[j];
            for (std::ptrdiff_t i = 0; i < n; ++i) {
                const bool in_band = full || (i >= j - differences.above && i <= j + differences.below);
                jacobian[i * stride + j] = in_band ? (displaced_f[i] - f[i]) / step(j) : 0.0;
            }
        }
    }
    return true;
}

}  // namespace xel
