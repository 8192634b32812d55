// Bicubic splines for values on a grid. Since the equations are products of those along x and along y, two small band
// systems are solved in place of a large one.
#pragma once

#include "fitting/band_factor.hpp"
#include "fitting/smoothing_knots.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {

class GridFit {
public:
    KnotLine x, y;

    // Knots for up to most_x and most_y knots, which may be given already, and coefficients, c, belong to the caller.
    GridFit(std::ptrdiff_t mx, const double* x, double* lamda, std::ptrdiff_t most_x, std::ptrdiff_t my,
            const double* y, double* mu, std::ptrdiff_t most_y, const double* f, double* c);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // The best spline with the present knots; with p > 0 jumps of its derivatives count with the weight 1 / p. Returns
    // false where the data don't determine it.
    bool fit(double p);
    // The sum of the squared residuals of that spline, which is also shared out to the knot intervals.
    double residuals();

private:
    const double* f_;  // the values on the grid
    double* c_;        // the coefficients
    BandFactor along_x_, along_y_;
    double *right_, *row_, *sums_;
    WorkArrays memory_;
};

}  // namespace xel::fitting
