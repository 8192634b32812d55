// What the dense solvers take for nothing but rounding errors. Each number is a part of a size, which stands beside it.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "optim/options/precision_powers.hpp"

namespace xel::optim {

// The error of a sum of some ten terms, relative to their size. Even one of hundreds seldom has a larger one.
inline constexpr double error_of_sum = 8.0 * precision;

// Relative to the terms' size: a sum is nothing but rounding errors, those of the direction that it belongs to
// included, where its terms cancel to this.
inline constexpr double cancelled = 1e-10;

// How fast a function with these slopes changes along p, whose length is pnorm, and how large the terms of that sum are
// together. An element of p that ought to be 0 is a rounding error of the others, and doesn't count.
struct SlopeAlong {
    double sum = 0.0, terms = 0.0;
};
inline SlopeAlong slope_along(std::ptrdiff_t n, const double slopes[], const double p[], double pnorm)
{
    SlopeAlong slope;
    for (std::ptrdiff_t j = 0; j < n; ++j) {
        if (std::fabs(p[j]) <= cancelled * pnorm) continue;
        slope.sum += slopes[j] * p[j];
        slope.terms += std::fabs(slopes[j] * p[j]);
    }
    return slope;
}

// The unit of numbers the largest of which has this size: 1, unless they are all far below it.
inline double unit_for(double size)
{
    constexpr double ordinary = 1e-2;
    return size > 0.0 && size < ordinary ? size : 1.0;
}

// Whether a tolerance is the solvers' own choice, which fits numbers near 1 and adapts to others. One that the caller
// sets is meant as it is.
inline bool is_default_tolerance(double tolerance) { return tolerance == std::sqrt(precision); }

// What a gradient is judged beside, whose terms have the given size: the objective and the working set's factor T,
// whose largest element is dtmax. Far from the origin or in other units these outgrow the terms, and would make any
// slope look small; rounding errors are proportional to the terms, and this allows for many of them.
inline double size_beside_gradient(double value, double dtmax, double terms)
{
    constexpr double allowance = 1e3;
    const double size = std::max(1.0 + std::fabs(value), dtmax), most = allowance * terms;
    return size > most && most > 0.0 ? most : size;
}

}  // namespace xel::optim
