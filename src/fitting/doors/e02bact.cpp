// e02bac: least-squares cubic spline with given knots.
#include <algorithm>

#include "fitting/least_squares_spline.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "xel/e02.h"

namespace {

// Fits a cubic spline by weighted least squares, with interior knots chosen by the caller. e02bac
// first sets the four knots at either end from the first and last x, because the knot checks read
// them. Then come the points, and whether they determine the spline, before coefficients are
// allocated and fitted.
bool accept_knots(const xel::Report& report, Integer n, const double lamda[], Integer m, const double x[])
{
    // With n = 8 there are no interior knots: lamda[4] is then the right end and lamda[n - 5] the
    // left one, and the test becomes x[0] < x[m-1].
    if (!(x[0] < lamda[4] && x[m - 1] > lamda[n - 5]))
        return report.refuse<XE_KNOTS_OUTSIDE_DATA_INTVL>("spline.lamda[4]", "x[0]", "spline.lamda[spline.n-5]",
                                                          "x[m-1]", "spline.lamda[4]", lamda[4], "x[0]", x[0],
                                                          "spline.lamda", n - 5, lamda[n - 5], "x", m - 1, x[m - 1]);
    // Equal neighbours pass, so interior knots may coincide.
    for (Integer k = 3; k < n - 4; ++k) {
        if (lamda[k + 1] >= lamda[k]) continue;
        return report.refuse<XE_NOT_INCREASING>("spline.lamda", "spline.lamda", k, lamda[k], "spline.lamda", k + 1,
                                                lamda[k + 1]);
    }
    return true;
}

bool accept_points(const xel::Report& report, Integer m, const double x[], xel::fitting::Weights weights, Integer n)
{
    for (Integer i = 0; i < m; ++i) {
        if (weights[i] > 0.0) continue;
        return report.refuse<XE_WEIGHTS_NOT_POSITIVE>(i, weights[i]);
    }
    // Equal abscissae count once: 1, 1, 2, 3, 5 make 4, just enough for the n - 4 = 4 coefficients
    // of a spline with n = 8.
    Integer distinct = 1;
    for (Integer i = 1; i < m; ++i) {
        if (!(x[i] >= x[i - 1])) return report.refuse<XE_NOT_INCREASING>("x", "x", i - 1, x[i - 1], "x", i, x[i]);
        distinct += x[i] > x[i - 1];
    }
    if (distinct >= n - 4) return true;
    return report.refuse<XE_KNOTS_DISTINCT_ABSCI_CONS>("spline.n", n, distinct);
}

}  // namespace

void e02bac(Integer m, const double x[], const double y[], const double weights[], double* ss, Xel_Spline* spline,
            XelError* fail)
{
    const xel::Report report("e02bac", fail);
    const Integer n = spline->n;
    if (!report.at_least("spline.n", n, 8) || !report.at_least("m", m, 1)) return;

    // c is set again after a successful fit, so the other returns below leave it null.
    spline->c = nullptr;
    std::fill_n(spline->lamda, 4, x[0]);
    std::fill_n(spline->lamda + n - 4, 4, x[m - 1]);
    if (!accept_knots(report, n, spline->lamda, m, x) || !accept_points(report, m, x, {weights}, n)) return;
    // A sufficient count isn't enough: the points may be bunched in a few pieces and leave a
    // coefficient elsewhere undetermined.
    if (!xel::fitting::points_determine_spline(m, x, n, spline->lamda)) return report.error<XE_SW_COND_FAIL>();

    xel::Workspace<double> c(n - 4);
    if (!c) return report.out_of_memory();
    const Integer code = xel::fitting::fit_spline(m, x, y, {weights}, n, spline->lamda, c, *ss);
    if (code == XE_NOERROR) spline->c = c.release();
    report.conclude(code);
}
