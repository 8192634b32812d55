// What a minimiser that has only values should know at its start: intervals for differences, and estimates of the
// gradient and of the Hessian's diagonal.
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
