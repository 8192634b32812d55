// Derivatives of psi for real and complex arguments.
#pragma once

#include <cmath>

#include "xel/types.h"

namespace xel::special {

// Whether x is at a pole: at 0, -1, -2, ..., or too near to 0 for a difference to show.
inline bool at_polygamma_pole(double x) { return x <= 0.0 && (x == std::trunc(x) || x + 1.0 == 1.0); }

enum class RangeOutcome { within, underflow, overflow };

// psi^(k), at no pole: for k <= 6 at a real argument, for k <= 4 at a complex one. result isn't set where it may be out
// of range.
RangeOutcome psi_derivative(Integer k, double x, double& result);
RangeOutcome psi_derivative(Integer k, Complex z, Complex& result);

// (-1)^(k+1) psi^(k)(x) / k! for x > 0 and the m orders k = n, n + 1, ...; for k = 0 with ln x added if asked.
RangeOutcome scaled_psi_derivatives(double x, Integer n, bool add_logarithm, Integer m, double results[]);

}  // namespace xel::special
