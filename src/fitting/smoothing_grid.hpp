// Bicubic smoothing splines for values on a grid.
#pragma once

#include "fitting/smoothing_knots.hpp"
#include "xel/e02.h"

namespace xel::fitting {

// What a later fit of the same data goes on from, beside the knots.
struct GridHistory {
    double polynomial_squares;  // of the fit without interior knots, 0 while it is unknown
    double previous_squares;    // before the last knots were added
    struct Direction {
        double reduction;  // of the squares, by the last knots that were added in this direction
        std::ptrdiff_t last_added;
    } x, y;
    int last_direction;  // -1: x, 1: y, 0: none yet
};

struct GridData {
    std::ptrdiff_t mx, my;
    const double *x, *y, *f;  // the lines of the grid, and the values on it
};

// Finds the spline whose squares of residuals add up to s, to 1 part in 1000. The record has room for most_x and most_y
// knots; with a history, it has the knots to go on from, else history is clear. squares receives the sum.
Smoothing fit_smoothing_grid(const GridData& data, double s, std::ptrdiff_t most_x, std::ptrdiff_t most_y,
                             Xel_2dSpline& spline, GridHistory& history, double& squares);

}  // namespace xel::fitting
