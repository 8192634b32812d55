// Bicubic smoothing splines for scattered points.
#pragma once

#include "fitting/smoothing_knots.hpp"
#include "fitting/weights.hpp"
#include "xel/e02.h"

namespace xel::fitting {

struct ScatteredData {
    std::ptrdiff_t m;
    const double *x, *y, *f;  // the points, and the values there
    Weights weights;
};

// Finds the spline whose weighted squares of residuals add up to s, to 1 part in 1000. The record has room for most_x
// and most_y knots, and at least 8 knots, the outer ones of which tell the range. They are the knots to go on from if
// s < polynomial_squares, which a fit without interior knots sets. squares receives the sum.
Smoothing fit_smoothing_surface(const ScatteredData& data, double s, std::ptrdiff_t most_x, std::ptrdiff_t most_y,
                                Xel_2dSpline& spline, double& polynomial_squares, double& squares, Integer& rank);

}  // namespace xel::fitting
