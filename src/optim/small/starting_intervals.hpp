// What a minimiser that has only values should know at its start: intervals for differences, and estimates of the
// gradient and of the Hessian's diagonal.
//
// A difference over h on both sides of x shows how the function curves along a variable. An h over which it curves far
// too much gets a correction, over and over, and so does one over which a variable shows nothing. From the
// curvature follows the interval at which the errors of a forward difference are least. Where errors make up more than
// is_tolerable of the gradient, its elements that are hardly known are found once more, over wider intervals. A tiny
// value tells the function's first unit. Where the estimates tell that x or the function come in other units, or that
// the function has fewer digits (shows_noise), they are made anew with these.
#pragma once

#include "optim/small/scaled_problem.hpp"

namespace xel::optim {

// Intervals and curvatures, n each, are in the caller's units; f and g are those of the problem, and handed back as
// well. Returns XE_NOERROR; XE_CANCEL_ERR when rounding errors make up a tenth of the gradient or of the step that it
// suggests; XE_USER_STOP or XE_ALLOC_FAIL.
Integer find_starting_estimates(ScaledProblem& problem, double intervals[], double curvatures[]);

}  // namespace xel::optim
