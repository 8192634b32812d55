// The distributions that samples and frequencies are compared with.
#pragma once

#include <cmath>

#include "stats/basic/units.hpp"
#include "xel/types.h"

namespace xel::stats {

struct NullDistribution {
    Xel_Distributions kind;
    // Uniform: both ends. Normal: mean and variance. Gamma: shape and scale. Beta: both exponents + 1. Binomial: trials
    // and probability. Chi-square: degrees of freedom. Exponential: rate. Poisson: mean.
    double a, b;

    bool is_discrete() const { return kind == Xel_Binomial || kind == Xel_Poisson; }
    bool has_valid_parameters() const;
    // Whether the first limit between classes may be x: the distribution mustn't end above it.
    bool accepts_first(double x) const
    {
        return x >= 0.0 || (kind != Xel_Exponential && kind != Xel_ChiSquare && kind != Xel_Gamma);
    }
    // Whether limits between classes may lie from first to last.
    bool spans(double first, double last) const { return kind != Xel_Uniform || (a <= first && last <= b); }
    // P(X <= x), where x is one of its values; NaN where that can't be found.
    double at_most(double x) const;
};

// A count cut to a whole number. One that was computed may fall short of it by rounding errors, as 0.29 * 100 does.
inline double whole_count(double count) { return std::floor(count * (1.0 + relative_blur)); }

// Whether a number of trials can be counted.
inline bool are_trials(double n) { return n >= 1.0 && n < 2147483648.0; }

// What the moments of n values, which aren't all equal, say about the parameters. Those of a binomial distribution need
// its number of trials, which stays as it is.
NullDistribution estimate_parameters(Xel_Distributions kind, double trials, Integer n, const double x[]);

}  // namespace xel::stats
