// g02hlc: robust covariances with the caller's weights.
#include "frame/report.hpp"
#include "stats/regression/robust_covariance.hpp"
#include "xel/g02.h"

using namespace xel::stats;

namespace {

// errnum tells what kind of failure a code means.
enum CovarianceStatus : Integer { sizes = 1, values = 2, constant = 3, weights = 4, iterations = 5, sums = 6 };

}  // namespace

// Checks the arguments and leaves the iteration to estimate_robustly, which works in the caller's
// own arrays. a and theta must hold starting values on entry, whereas g02hkc finds its own.
void g02hlc(Xel_RobustWeights ucv, double ucv_param[], Integer uform, Integer n, Integer m, const double x[],
            Integer tdx, double cov[], double a[], double wt[], double theta[], double bl, double bd, Integer maxit,
            Integer print_iter, double tol, Integer* niter, double wk[], Xel_OutFile* outrec, XelError* fail)
{
    const xel::Report report("g02hlc", fail);
    // errnum is set before each group of tests, so that a failure in the group carries its kind.
    report.errnum(sizes);
    if (!report.at_least("m", m, 1) || !report.at_least("n", n, 2) || !report.spans("n", n, "m", m) ||
        !report.spans("tdx", tdx, "m", m))
        return;
    report.errnum(values);
    // a is a packed triangle with its diagonal at i * (i + 3) / 2: a[0], a[2] and a[5] for m = 3.
    // A zero there would make the triangle singular.
    for (std::ptrdiff_t i = 0; i < m; ++i)
        if (a[i * (i + 3) / 2] == 0.0) return report.error<XE_DIAG_ELEM_ZERO>(xel::Text("a[%ld]", i * (i + 3) / 2));
    if (!report.above("tol", tol, 0.0, "0.0e0") || !report.above("maxit", maxit, 0) ||
        !report.above("bl", bl, 0.0, "0.0e0") || !report.above("bd", bd, 0.0, "0.0e0"))
        return;
    if (const Integer column = constant_column(n, m, {x, tdx}); column > 0)
        return report.errnum(constant).error<XE_CONST_COL>(column, "x");

    // Only a uform of 1 sets the flag. Without outrec the printing interval becomes 0, so
    // print_iter doesn't matter then.
    const RobustEnd end = estimate_robustly({ucv,
                                             ucv_param,
                                             uform == 1,
                                             n,
                                             m,
                                             {x, tdx},
                                             cov,
                                             a,
                                             wt,
                                             theta,
                                             bl,
                                             bd,
                                             tol,
                                             maxit,
                                             outrec == nullptr ? 0 : print_iter,
                                             outrec,
                                             wk},
                                            *niter);
    // Replaces the number left by the tests before the outcome is reported: 4 for a bad weight, 5
    // for too many iterations, 6 for a zero sum and 0 for success.
    report.errnum(end.code == XE_UCV        ? weights
                  : end.code == XE_TOO_MANY ? iterations
                  : end.code == XE_SUM_ZERO ? sums
                                            : 0);
    if (end.code == XE_UCV) report.error<XE_UCV>(end.name, end.t, end.weight);
    else if (end.code == XE_SUM_ZERO) report.error<XE_SUM_ZERO>(end.name);
    else if (end.code == XE_TOO_MANY) report.error<XE_TOO_MANY>(maxit);
    else report.success();
}
