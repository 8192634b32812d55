// Values of bicubic splines, and the order of points by the panels between their knots.
#pragma once

#include <cstddef>

#include "fitting/cubic_spline.hpp"
#include "xel/e02.h"

namespace xel::fitting {

// The value of a spline at one point. kx and ky are the pieces that the last point belonged to, as hints, and then
// those of this one.
inline double bicubic_value(const Xel_2dSpline& spline, double x, double y, std::ptrdiff_t& kx, std::ptrdiff_t& ky)
{
    kx = piece_near(spline.lamda, spline.nx, x, kx);
    ky = piece_near(spline.mu, spline.ny, y, ky);
    const auto along_x = cubic_basis(spline.lamda + kx, x), along_y = cubic_basis(spline.mu + ky, y);
    const std::ptrdiff_t stride = spline.ny - 4;
    const double* const c = spline.c + kx * stride + ky;
    double value = 0.0;
    for (int q = 0; q < 4; ++q)
        value += along_y[q] * (along_x[0] * c[q] + along_x[1] * c[stride + q] + along_x[2] * c[2 * stride + q] +
                               along_x[3] * c[3 * stride + q]);
    return value;
}

// The lists of e02zac, which collect the points panel by panel. Points outside the range belong to the panels at its
// edge.
void sort_into_panels(std::ptrdiff_t nx, std::ptrdiff_t ny, const double* lamda, const double* mu, std::ptrdiff_t m,
                      const double* x, const double* y, Integer* point, Integer* tail);

}  // namespace xel::fitting
