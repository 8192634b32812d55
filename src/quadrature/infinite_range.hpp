// Adaptive Gauss-Kronrod integration over infinite and semi-infinite ranges.
#pragma once

#include "quadrature/adaptive_call.hpp"

namespace xel::quadrature {

// The range: from bound to infinity, from minus infinity to bound, or over all numbers.
enum class Range : Integer { upwards = 1, downwards = -1, both_ways = 2 };

// The 15-point rule on the part of a range where t is between a and b: x = bound + (1 - t) / t upwards,
// bound - (1 - t) / t downwards, and +-(1 - t) / t both ways.
Estimate apply_infinite_rule(Integrand& f, Range range, double bound, double a, double b);

Outcome integrate_infinite(Integrand& f, Range range, double bound, Tolerance tolerance, Subintervals& list);
void integrate_infinite(const AdaptiveCall& call, Integrand f, Xel_BoundInfinity boundinf, double bound);

}  // namespace xel::quadrature
