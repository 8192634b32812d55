// g10abf_f, g10acf_f, g10zaf_f: smoothing splines, and observations made ready for them.
#include <algorithm>

#include "frame/finite.hpp"
#include "frame/ifail.hpp"
#include "frame/machine.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/merged_ties.hpp"
#include "stats/regression/smoothing_choice.hpp"
#include "xel/internal/g10.h"

using namespace xel::stats;

namespace {

// Offers the spline fits, and the merging of tied observations, to callers that choose by letter
// and read ifail. This shared check writes the error itself and returns false, so its callers just
// return. Weights are looked at before the order of x, which decides the code when both are bad: 2
// before 3. The weight message is passed in because the two callers word it differently.
bool accepts_spline_data(const xel::IfailReport& report, const SplineData& data, const char* bad_weight)
{
    const auto& [n, x, y, weights] = data;
    // Asking whether w > 0.0 holds, and negating the answer, rejects a NaN as well as zero and
    // negative weights.
    const auto unusable = [](double w) { return !(w > 0.0 && xel::is_finite(w)); };
    // The search looks for neighbours that are not in rising order and returns the end if there
    // are none. For 1, 3, 3 it stops at the first 3.
    if (weights != nullptr && std::any_of(weights, weights + n, unusable)) report.error(2, bad_weight);
    else if (std::adjacent_find(x, x + n, [](double a, double b) { return !(a < b); }) != x + n)
        report.error(3, " ** On entry, X is not a strictly ordered array");
    else return true;
    return false;
}

}  // namespace

// Fits at the given rho, using the caller's wk as workspace. The array wk must therefore be as
// long as SmoothingSpline needs, and its length cannot be tested here.
void g10abf_f(const char* mode, const char* weight, Integer n, const double x[], const double y[], const double wt[],
              double rho, double yhat[], double c[], Integer ldc, double* rss, double* df, double res[], double h[],
              double wk[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("G10ABF", ifail);
    if (n < 3) return report.error(1, " ** On entry, N.lt.3: N = %16ld", n);
    if (ldc < n - 1) return report.error(1, " ** On entry, LDC.lt.N-1: LDC = %16ld N = %16ld", ldc, n);
    if (!(rho >= 0.0)) return report.error(1, " ** On entry, RHO.lt.0.0: RHO = %13.5e", rho);
    if (!is_letter(weight, "wu")) return report.error(1, " ** On entry, WEIGHT is not valid: WEIGHT = %1.1s", weight);
    if (!is_letter(mode, "qpf")) return report.error(1, " ** On entry, MODE is not valid: MODE = %1.1s", mode);
    // For an unweighted fit wt is replaced by a null pointer, so its contents are neither checked
    // nor used.
    const SplineData data{n, x, y, is_letter(weight, "w") ? wt : nullptr};
    if (!accepts_spline_data(report, data, " ** On entry, at least one element of WT.lt.0.0")) return;
    SmoothingSpline spline(data, wk);
    // The letters q and p lead to the same call; f alone asks for the full fit. Columns of c are
    // ldc apart, which may be more than the n - 1 rows in use.
    spline.fit(rho, is_letter(mode, "f"), {yhat, {c, 1, ldc}, rss, df, res, h});
    report.success();
}

// Chooses rho by the criterion that method names and fits there. The workspace is allocated
// inside, sized by work_length, so the array the caller passes for it has no name and is not used.
void g10acf_f(const char* method, const char* weight, Integer n, const double x[], const double y[], const double wt[],
              double yhat[], double c[], Integer ldc, double* rss, double* df, double res[], double h[], double* crit,
              double* rho, double u, double tol, Integer* maxcal, double[], Integer* ifail, Integer, Integer)
{
    const xel::IfailReport report("G10ACF", ifail);
    const bool by_freedom = is_letter(method, "d");
    if (n < 3) return report.error(1, " ** On entry, N.lt.3: N = %16ld", n);
    if (ldc < n - 1) return report.error(1, " ** On entry, LDC.lt.N-1: LDC = %16ld N = %16ld", ldc, n);
    if (!is_letter(method, "dcg")) return report.error(1, " ** On entry, METHOD is not valid: METHOD = %1.1s", method);
    if (!is_letter(weight, "wu")) return report.error(1, " ** On entry, WEIGHT is not valid: WEIGHT = %1.1s", weight);
    // The bounds on crit apply to letter d alone; for the other two criteria its value on entry is
    // not tested.
    if (by_freedom && !(*crit > 2.0))
        return report.error(1, " ** On entry, METHOD = D and CRIT.le.2.0: CRIT = %13.5e", *crit);
    if (by_freedom && *crit > n) return report.error(1, " ** On entry, METHOD = D and CRIT.gt.N: CRIT = %13.5e", *crit);
    if (!(tol >= xel::precision)) return report.error(1, " ** On entry, TOL.lt.machine precision: TOL = %13.5e", tol);
    if (!(u > tol)) return report.error(1, " ** On entry, U.le.TOL: U = %13.5e TOL = %13.5e", u, tol);
    if (!xel::is_finite(u)) return report.error(1, " ** On entry, U is not finite.");
    if (*maxcal < 3) return report.error(1, " ** On entry, MAXCAL.lt.3: MAXCAL = %16ld", *maxcal);
    const SplineData data{n, x, y, is_letter(weight, "w") ? wt : nullptr};
    if (!accepts_spline_data(report, data, " ** On entry, at least one element of WT.le.0.0")) return;
    // Taken after the checks, so a refused call allocates nothing.
    const xel::Workspace<double> work(SmoothingSpline::work_length(n));
    if (!work) return report.error(8);

    SmoothingSpline spline(data, work);
    // The letter was checked above, so whatever is neither d nor c must be g.
    const Integer outcome = choose_smoothing(spline,
                                             by_freedom               ? SplineCriterion::degrees_of_freedom
                                             : is_letter(method, "c") ? SplineCriterion::cross_validation
                                                                      : SplineCriterion::generalised_cross_validation,
                                             {u, tol}, *crit, *rho, *maxcal);
    // Returned ahead of the fit, so with ifail 4 the arrays of fitted values are not filled.
    if (outcome == XE_G10AC_DF_RHO)
        return report.error(4, " ** For the specified degrees of freedom, RHO.gt.U: U = %13.5e", u);
    // Placed before the switch so that codes 5, 6 and 7 act as warnings: the fit at the rho
    // reached is there for the caller to judge.
    spline.fit(*rho, true, {yhat, {c, 1, ldc}, rss, df, res, h});
    switch (outcome) {
        case XE_G10AC_DF_TOL:
            return report.error(5, " ** Accuracy of TOL cannot be achieved: TOL = %13.5e", tol);
        case XE_G10AC_ACC:
            return report.error(6, " ** MAXCAL iterations have been performed");
        case XE_G10AC_CG_RHO:
            return report.error(7, " ** Optimum value of RHO lies above U: U = %13.5e", u);
        default:
            return report.success();
    }
}

// Merges observations with tied x into nu points, with their means and weights in xu, yu and wu.
// The count nu is set to zero before the checks, so a refused call reports no points.
void g10zaf_f(const char* weight, Integer n, const double x[], const double y[], const double wt[], Integer* nu,
              double xu[], double yu[], double wu[], double* rss, Integer iwrk[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G10ZAF", ifail);
    *nu = 0;
    if (n < 1) return report.error(1, " ** On entry, N.le.0: N = %16ld", n);
    if (!is_letter(weight, "wu")) return report.error(1, " ** On entry, WEIGHT is not valid: WEIGHT = %1.1s", weight);
    const double* const weights = is_letter(weight, "w") ? wt : nullptr;
    // A return of n means no negative weight was found. Zero weights are let through here,
    // although accepts_spline_data refuses them.
    if (first_negative(n, weights) < n) return report.error(2, " ** On entry, at least one weight is negative.");
    *nu = merge_ties({n, x, y, weights}, iwrk, xu, yu, wu, *rss);
    // Since n is at least 1 by now, no points left means that no observation carried any weight.
    if (*nu == 0) return report.error(2, " ** On entry, all weights are zero.");
    report.success();
}
