// e01dac: the bicubic spline through values on a grid.
#include <limits>

#include "fitting/argument_checks.hpp"
#include "fitting/grid_fit.hpp"
#include "xel/e01.h"

// Checks the grid, allocates knots and coefficients, and lets a GridFit work on these arrays,
// first by interpolate() in each direction and then by fit(). The arrays pass to the caller's
// record after a successful fit.
void e01dac(Integer mx, Integer my, const double x[], const double y[], const double f[], Xel_2dSpline* spline,
            XelError* fail)
{
    const xel::Report report("e01dac", fail);
    if (!report.at_least("mx", mx, 4) || !report.at_least("my", my, 4) ||
        !xel::fitting::strictly_increasing(report, "x", mx, x) ||
        !xel::fitting::strictly_increasing(report, "y", my, y))
        return;

    // Refused arguments have returned by now with the record untouched; a failure from here on
    // leaves its three pointers null.
    spline->lamda = spline->mu = spline->c = nullptr;
    const std::ptrdiff_t nx = xel::fitting::interpolating_knots(mx), ny = xel::fitting::interpolating_knots(my);
    xel::Workspace<double> lamda(nx), mu(ny), c(mx, my);
    // The record holds the knot counts as Integer, so counts beyond that range are reported as
    // lack of memory.
    if (!lamda || !mu || !c || std::max(nx, ny) > std::numeric_limits<Integer>::max()) return report.out_of_memory();
    xel::fitting::GridFit fit(mx, x, lamda, nx, my, y, mu, ny, f, c);
    if (!fit) return report.out_of_memory();
    fit.x.interpolate();
    fit.y.interpolate();
    if (!fit.fit(-1.0)) return report.error<XE_DATA_ILL_CONDITIONED>();
    *spline = {static_cast<Integer>(nx),
               lamda.release(),
               static_cast<Integer>(ny),
               mu.release(),
               c.release(),
               spline->init1,
               spline->init2};
    report.success();
}
