// Location and scale of a sample in spite of outliers: M-estimates and trimmed means.
#pragma once

#include "stats/basic/robust_functions.hpp"

namespace xel::stats {

struct LocationProblem {
    Integer n;
    const double* x;
    Psi psi;
    double chi_bound;
    bool scale_too;
    double tolerance;
    Integer most_steps;
};
struct LocationEstimates {
    double location, scale;  // where to start, and what was found
    double* residuals;
    Integer steps = 0;
};
// XE_NOERROR, XE_TOO_MANY, XE_ESTIM_SIGMA_ZERO or XE_WINS_RES_ZERO; the estimates are those of the last step. A NaN
// among the values makes all of them NaN.
Integer estimate_location(const LocationProblem& problem, LocationEstimates& estimates);

// Means without the k smallest and the k largest of the sorted values, and with these moved to their nearest
// neighbours.
struct TrimmedMeans {
    double trimmed, winsorized, trimmed_variance, winsorized_variance;
};
TrimmedMeans trimmed_means(Integer n, const double sorted[], Integer k);

}  // namespace xel::stats
