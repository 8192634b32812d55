// Smoothing splines of one variable, with knots that are placed as the residuals ask for.
#pragma once

#include "fitting/smoothing_knots.hpp"
#include "fitting/weights.hpp"

namespace xel::fitting {

// What a later fit of the same data with another condition goes on from, beside the knots.
struct CurveHistory {
    double polynomial_squares;  // of the fit without interior knots, 0 while it is unknown
    double previous_squares;    // before the last knots were added
    std::ptrdiff_t last_added;
};

struct CurveData {
    std::ptrdiff_t m;
    const double *x, *y;
    Weights weights;
};

// Finds the spline whose weighted squares of residuals add up to s, to 1 part in 1000, with the least jumps of the
// third derivative. t and c have room for most knots; n and t are the knots to go on from, with a history, else history
// is clear. squares receives the sum.
Smoothing fit_smoothing_spline(const CurveData& data, double s, std::ptrdiff_t most, double* t, Integer& n, double* c,
                               CurveHistory& history, double& squares);

}  // namespace xel::fitting
