// The cubic spline with given knots that fits given points best in the sense of least squares.
#pragma once

#include <cstddef>

#include "fitting/weights.hpp"
#include "xel/types.h"

namespace xel::fitting {

// Whether m points x determine the spline with the n knots t, all in order. Points and knots that only rounding errors
// tell apart count as equal.
bool points_determine_spline(std::ptrdiff_t m, const double* x, std::ptrdiff_t n, const double* t);

// All n knots t are set and in order, as is x, and the points determine the spline. c receives n-4 coefficients, and
// squares the weighted sum of the squared residuals. Returns XE_NOERROR, XE_ALLOC_FAIL, or XE_SW_COND_FAIL where a
// B-spline underflows at its points.
Integer fit_spline(std::ptrdiff_t m, const double* x, const double* y, Weights weights, std::ptrdiff_t n,
                   const double* t, double* c, double& squares);

}  // namespace xel::fitting
