// The record of a bicubic spline: its arrays for a smoothing fit, and the checks of those who read it.
#pragma once

#include <algorithm>

#include "fitting/argument_checks.hpp"
#include "frame/workspace.hpp"
#include "xel/e02.h"

namespace xel::fitting {

// Room for given numbers of knots, and the marks of a fit that can be continued.
inline bool allocate_surface(std::ptrdiff_t most_x, std::ptrdiff_t most_y, Xel_2dSpline& spline)
{
    Workspace<double> lamda(most_x), mu(most_y), c(most_x - 4, most_y - 4);
    if (!lamda || !mu || !c) return false;
    spline = {8, lamda.release(), 8, mu.release(), c.release(), warm_mark1, warm_mark2};
    return true;
}

// Gives the arrays of a fit that goes on room for other numbers of knots, but keeps those that are there.
inline bool resize_surface(std::ptrdiff_t most_x, std::ptrdiff_t most_y, Xel_2dSpline& spline)
{
    most_x = std::max<std::ptrdiff_t>(most_x, spline.nx);
    most_y = std::max<std::ptrdiff_t>(most_y, spline.ny);
    return resize(spline.lamda, most_x) && resize(spline.mu, most_y) && resize(spline.c, (most_x - 4) * (most_y - 4));
}

inline bool accept_point(const Report& report, const Xel_2dSpline& spline, Integer i, double x, double y)
{
    const Integer last_x = spline.nx - 4, last_y = spline.ny - 4;
    const double *const lamda = spline.lamda, *const mu = spline.mu;
    if (lamda[3] <= x && x <= lamda[last_x] && mu[3] <= y && y <= mu[last_y]) return true;
    return report.refuse<XE_POINT_OUTSIDE_RECT>("x", i, x, "y", i, y, "spline.lamda[3]", lamda[3], "spline.lamda",
                                                last_x, lamda[last_x], "spline.mu[3]", mu[3], "spline.mu", last_y,
                                                mu[last_y]);
}

}  // namespace xel::fitting
