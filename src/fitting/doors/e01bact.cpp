// e01bac: the cubic spline through given points.
#include <algorithm>
#include <limits>

#include "fitting/argument_checks.hpp"
#include "fitting/least_squares_spline.hpp"
#include "frame/workspace.hpp"
#include "xel/e01.h"

void e01bac(Integer m, const double x[], const double y[], Xel_Spline* spline, XelError* fail)
{
    const xel::Report report("e01bac", fail);
    if (!report.at_least("m", m, 4) || !xel::fitting::strictly_increasing(report, "x", m, x)) return;

    spline->lamda = spline->c = nullptr;
    const std::ptrdiff_t n = std::ptrdiff_t{m} + 4;
    xel::Workspace<double> knots(n), c(m);
    if (!knots || !c || n > std::numeric_limits<Integer>::max()) return report.out_of_memory();

    // Without knots at the second abscissa from either end there are as many coefficients as points.
    std::fill_n(knots.data(), 4, x[0]);
    std::copy(x + 2, x + m - 2, knots.data() + 4);
    std::fill_n(knots.data() + m, 4, x[m - 1]);
    double squares = 0.0;
    const Integer code = xel::fitting::fit_spline(m, x, y, {nullptr}, n, knots, c, squares);
    if (code != XE_NOERROR) return report.error(code);
    *spline = {static_cast<Integer>(n), knots.release(), c.release(), spline->init1, spline->init2};
    report.success();
}
