// The lower tails of the non-central distributions, as averages of central ones with Poisson weights.
#pragma once

#include "stats/basic/incomplete_beta.hpp"
#include "xel/types.h"

namespace xel::stats {

struct SeriesLimits {
    double tolerance;
    Integer most_terms;  // on either side of the largest one, or from the one with the largest weight on
};
// A caller's tolerance counts between 10 units of rounding and 1.
SeriesLimits series_limits(double tolerance, Integer most_terms);

// The largest lambda that the non-central F and beta distributions accept, -2 ln(the smallest number).
inline constexpr double largest_lambda = 1416.7928370645282;

struct SeriesSum {
    double value;
    bool converged;
};

// The lower tail at x of a sum of squares of df normal variables, lambda the sum of their squared means; one of the two
// may be 0.
SeriesSum noncentral_chi_square(double x, double df, double lambda, const SeriesLimits& limits);

// The lower tail of X/(X + Y), X a non-central chi-square variable with 2a degrees of freedom and Y a central one with
// 2b.
SeriesSum noncentral_beta(double a, double b, const BetaPoint& at, double lambda, const SeriesLimits& limits);

// The lower tail at f of (X/df1) / (Y/df2).
SeriesSum noncentral_f(double f, double df1, double df2, double lambda, const SeriesLimits& limits);

// The lower tail at t of a normal variable of mean delta over an independent estimate of its standard deviation.
SeriesSum noncentral_student(double t, double df, double delta, const SeriesLimits& limits);

}  // namespace xel::stats
