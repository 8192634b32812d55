// What a rule says of an integral, and what the caller asks of it.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/machine.hpp"

namespace xel::quadrature {

struct Estimate {
    double integral;
    double error;
    double magnitude;  // the integral of |f|
    double deviation;  // the integral of |f - its mean|

    // The error is as large as the variation of f itself, so the rule has learnt nothing. A rule that cannot tell sets
    // its deviation so.
    bool saturated() const { return error == deviation; }
};

// The deviation of several subintervals together isn't known; this value never equals their error.
constexpr double no_deviation = -1.0;

// An estimate that is infinite or not a number has the largest of all errors.
inline Estimate with_known_error(Estimate e)
{
    if (!std::isfinite(e.integral) || std::isnan(e.error)) e.error = std::numeric_limits<double>::infinity();
    return e;
}

struct Tolerance {
    double absolute, relative;

    double bound(double integral) const { return std::max(absolute, relative * std::abs(integral)); }
    // Nothing is accurate enough to make up for an infinity or a NaN.
    bool met_by(double integral, double error) const
    {
        return error <= bound(integral) && std::isfinite(integral) && std::isfinite(error);
    }
};

}  // namespace xel::quadrature
