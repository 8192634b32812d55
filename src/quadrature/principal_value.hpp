// Cauchy principal values: integrals with the weight 1 / (x - c).
#pragma once

#include "quadrature/adaptive_call.hpp"

namespace xel::quadrature {

// The rule for a < b. Where c is inside or near, its estimate counts as saturated.
Estimate apply_principal_value_rule(Integrand& f, double a, double b, double c);

Outcome integrate_principal_value(Integrand& f, double a, double b, double c, Tolerance tolerance, Subintervals& list);
void integrate_principal_value(const AdaptiveCall& call, Integrand f, double a, double b, double c);

}  // namespace xel::quadrature
