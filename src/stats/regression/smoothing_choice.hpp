// The smoothing parameter that the data ask for.
#pragma once

#include "stats/regression/smoothing_spline.hpp"

namespace xel::stats {

struct SmoothingSearch {
    double u, tol;  // rho is looked for from 0 to u
    Integer most_fits;
};

// Minimises the criterion, which value receives, or finds the rho with as many degrees of freedom as value says. Returns
// how it ended, in the codes of g10acc.
Integer choose_smoothing(SmoothingSpline& spline, SplineCriterion criterion, const SmoothingSearch& search,
                         double& value, double& rho);

}  // namespace xel::stats
