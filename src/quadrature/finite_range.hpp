// Adaptive Gauss-Kronrod integration over a finite range.
#pragma once

#include "quadrature/adaptive_call.hpp"

namespace xel::quadrature {

// Integrates with extrapolation, for singular integrands.
Outcome integrate_singular(Integrand& f, double a, double b, Tolerance tolerance, Subintervals& list);
void integrate_singular(const AdaptiveCall& call, Integrand f, double a, double b);

// Integrates with many points and no extrapolation, for oscillating integrands. key, from 1 to 6, widens what counts as
// too short to be bisected.
Outcome integrate_smooth(Integrand& f, double a, double b, Integer key, Tolerance tolerance, Subintervals& list);
void integrate_smooth(const AdaptiveCall& call, Integrand f, double a, double b);

// Integrates with extrapolation between points where the integrand is singular, given in any order.
Outcome integrate_between(Integrand& f, double a, double b, const double points[], Integer count, double ends[],
                          Tolerance tolerance, Subintervals& list);
void integrate_between(const AdaptiveCall& call, Integrand f, double a, double b, Integer nbrkpts,
                       const double brkpts[]);

}  // namespace xel::quadrature
