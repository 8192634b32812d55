// g10abc, g10acc: smoothing splines for a given smoothing parameter, and for one that is chosen by the data.
#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/smoothing_choice.hpp"
#include "xel/g10.h"

using namespace xel::stats;

namespace {

// Fits smoothing splines, either at a smoothing parameter the caller gives or at one chosen from
// the data. This check of the points guards both routes: weights must be positive and finite, and
// x strictly increasing. A null weights means an unweighted fit and skips the first loop. Both
// functions then build a SmoothingSpline over the data and a workspace and call its fit, the
// second after choose_smoothing has set rho.
bool accepts_points(const xel::Report& report, const SplineData& data)
{
    const auto& [n, x, y, weights] = data;
    for (Integer i = 0; i < n && weights != nullptr; ++i)
        if (!(weights[i] > 0.0 && xel::is_finite(weights[i])))
            return report.refuse<XE_REAL_ARRAY_CONS>("weights", i, weights[i], "weights[i] > 0, for i = 0,1,..n-1");
    // The comparison is negated so that a NaN in x fails along with ties and descents; 1, 2, 2 is
    // refused at i = 1.
    for (Integer i = 0; i < n - 1; ++i)
        if (!(x[i + 1] > x[i]))
            return report.refuse<XE_NOT_STRICTLY_INCREASING>("x", "x", i, x[i], "x", i + 1, x[i + 1]);
    return true;
}

}  // namespace

void g10abc(Xel_SmoothFitMode mode, Integer n, const double x[], const double y[], const double weights[], double rho,
            double yhat[], double c[], double* rss, double* df, double res[], double h[], double work[], XelError* fail)
{
    const xel::Report report("g10abc", fail);
    const SplineData data{n, x, y, weights};
    // The points are examined last, because their loops rely on an n that has passed its own
    // check.
    if (!report.at_least("n", n, 3) || !report.at_least("rho", rho, 0.0, "0.0") ||
        !report.one_of("mode", mode, {Xel_SmoothFitPartial, Xel_SmoothFitQuick, Xel_SmoothFitFull}) ||
        !accepts_points(report, data))
        return;
    SmoothingSpline spline(data, work);
    // Only Xel_SmoothFitFull sets the flag; the other two modes make the same call. The
    // coefficients in c lie by columns, n - 1 to a column.
    spline.fit(rho, mode == Xel_SmoothFitFull, {yhat, {c, 1, n - 1}, rss, df, res, h});
    report.success();
}

// Searches for rho up to the bound u, then fits at the value found. On entry crit matters only
// when degrees of freedom are requested, and it is then the target.
void g10acc(Xel_SmoothParamMethod method, Integer n, const double x[], const double y[], const double weights[],
            double yhat[], double c[], double* rss, double* df, double res[], double h[], double* crit, double* rho,
            double u, double tol, Integer maxcal, XelError* fail)
{
    const xel::Report report("g10acc", fail);
    const SplineData data{n, x, y, weights};
    if (!report.at_least("n", n, 3) || !report.at_least("maxcal", maxcal, 3) ||
        !report.one_of("method", method, {Xel_SmoothParamCV, Xel_SmoothParamGCV, Xel_Smooth_Param_DF}))
        return;
    const bool by_freedom = method == Xel_Smooth_Param_DF;
    if (by_freedom && !(*crit > 2.0))
        return report.error<XE_REAL>("crit", *crit, "crit > 2, if method == Xel_SmoothParamDF");
    // The target must lie above 2 and not above n: with n = 10, a crit of 10 is accepted and 2 is
    // refused.
    if (by_freedom && *crit > n)
        return report.error<XE_REAL_INT_ARG_CONS>("crit", *crit, "n", n, "crit <= n, if method == Xel_SmoothParamDF");
    if (!(tol >= xel::precision))
        return report.error<XE_REAL_MACH_PREC>("tol", tol, xel::precision, "tol >= machine precision");
    if (!(u > tol)) return report.error<XE_2_REAL_ARG_LE>("u", u, "tol", tol, "u", "tol");
    // An infinite u passes the comparison with tol, so it needs a test of its own.
    if (!xel::is_finite(u)) return report.error<XE_REAL>("u", u, "u is finite");
    if (!accepts_points(report, data)) return;
    const xel::Workspace<double> work(SmoothingSpline::work_length(n));
    if (!work) return report.out_of_memory();

    SmoothingSpline spline(data, work);
    const SplineCriterion criterion = method == Xel_SmoothParamCV  ? SplineCriterion::cross_validation
                                    : method == Xel_SmoothParamGCV ? SplineCriterion::generalised_cross_validation
                                                                   : SplineCriterion::degrees_of_freedom;
    const Integer outcome = choose_smoothing(spline, criterion, {u, tol}, *crit, *rho, maxcal);
    // This outcome returns before the fit, so the fitted values and coefficients are not written.
    if (outcome == XE_G10AC_DF_RHO) return report.error<XE_G10AC_DF_RHO>();
    // The fit is made for the remaining outcomes too, so a caller warned about accuracy or the
    // number of iterations still gets results at the rho reached.
    spline.fit(*rho, true, {yhat, {c, 1, n - 1}, rss, df, res, h});
    report.conclude(outcome);
}
