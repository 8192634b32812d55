// g01gec: the lower tail of the non-central beta distribution.
#include "frame/report.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Computes the lower tail at x from the series in noncentral_beta, which takes x as the point
// beta_point prepares from a, b and x. Failed sums are still returned with their error.
double g01gec(double x, double a, double b, double lambda, double tol, Integer max_iter, XelError* fail)
{
    const xel::Report report("g01gec", fail);
    if (!(a > 0.0 && a <= 1e6)) return report.error<XE_REAL_ARG_CONS>("a", a, "0.0 < a <= 1.0e6"), 0.0;
    if (!(b > 0.0 && b <= 1e6)) return report.error<XE_REAL_ARG_CONS>("b", b, "0.0 < b <= 1.0e6"), 0.0;
    if (!(lambda >= 0.0 && lambda <= largest_lambda))
        return report.error<XE_REAL_ARG_CONS>("lambda", lambda, "0.0 <= lambda <= -2.0*log(X02AMC)"), 0.0;
    // Both ends of [0, 1] are allowed.
    if (!(x >= 0.0 && x <= 1.0)) return report.error<XE_REAL_ARG_CONS>("x", x, "0.0 <= x <= 1.0"), 0.0;
    if (!report.at_least("max_iter", max_iter, 1)) return 0.0;

    const SeriesSum sum = noncentral_beta(a, b, beta_point(a, b, x), lambda, series_limits(tol, max_iter));
    if (!sum.converged) report.error<XE_CONV>(max_iter, "max_iter or tol");
    else if (!(sum.value >= xel::smallest) && x > 0.0) report.error<XE_PROB_LIMIT>();
    else report.success();
    return sum.value;
}
