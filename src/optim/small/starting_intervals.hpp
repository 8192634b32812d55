// What a minimiser that has only values should know at its start: intervals for differences, and estimates of the
// gradient and of the Hessian's diagonal.
//
// A difference over h on both sides of x shows how the function curves along a variable. An h that is far too long or too
// short for that, as the variable's unit is unknown, gets a correction, over and over. From the curvature follows the
// interval at which the errors of a forward difference are least. Where errors make up more than is_tolerable of the
// gradient, its elements that are hardly known are found once more, over wider intervals.
#pragma once

#include "optim/small/callers_objective.hpp"

namespace xel::optim {

struct StartingEstimates {
    double *intervals, *curvatures, *g;  // n each
    double* f;
};

// Returns XE_NOERROR; XE_CANCEL_ERR when rounding errors make up a tenth of the gradient or of the step that it
// suggests; XE_USER_STOP or XE_ALLOC_FAIL.
Integer find_starting_estimates(const CallersObjective& objective, double x[], const StartingEstimates& found);

}  // namespace xel::optim
