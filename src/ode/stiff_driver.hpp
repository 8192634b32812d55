// Backward differentiation over a range in one call.
#pragma once

#include "ode/one_call.hpp"

namespace xel::ode {

// jac: NULL for a Jacobian by differences.
void integrate_stiff(const Report& report, const OneCall& call, System f, Xel_ODE_Jacobian jac, Xel_Comm* comm);

}  // namespace xel::ode
