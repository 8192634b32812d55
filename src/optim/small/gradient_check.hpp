// Whether a function's gradient is right at the start, as far as the option verify_grad wants to know.
#pragma once

#include "optim/options/solver_call.hpp"

namespace xel::optim {

// Reports what it finds, if that is wanted. Returns XE_NOERROR, XE_DERIV_ERRORS, XE_USER_STOP or XE_ALLOC_FAIL.
Integer verify_gradient(Xel_Objective objfun, Integer n, double x[], double* objf, double g[],
                        SolverCall<Xel_Optim_Options>& call);

}  // namespace xel::optim
