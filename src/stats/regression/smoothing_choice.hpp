// The smoothing parameter that the data ask for.
#pragma once

#include "stats/regression/smoothing_spline.hpp"

namespace xel::stats {

struct SmoothingSearch {
    double u, tol;  // rho is looked for from 0 to u
};

// Minimises the criterion, which value receives, or finds the rho with as many degrees of freedom as value says.
// Returns how it ended, in the codes of g10acc. fits is the most that the search may take; the first search receives
// how many it took.
Integer choose_smoothing(SmoothingSpline& spline, SplineCriterion criterion, const SmoothingSearch& search,
                         double& value, double& rho, Integer& fits);

}  // namespace xel::stats
