// g01gcc: the lower tail of the non-central chi-square distribution.
#include "frame/report.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Sums the non-central chi-square series up to x. Bad arguments give 0.0, but a sum that has not
// converged is returned beside its error.
double g01gcc(double x, double df, double lambda, double tol, Integer max_iter, XelError* fail)
{
    const xel::Report report("g01gcc", fail);
    if (!report.at_least("df", df, 0.0, "0.0") || !report.at_least("lambda", lambda, 0.0, "0.0") ||
        !report.at_least("x", x, 0.0, "0.0"))
        return 0.0;
    // Either parameter may be zero, but not both: df = 0 needs lambda above 0. The single-argument
    // checks come first.
    if (df == 0.0 && lambda == 0.0)
        return report.error<XE_2_REAL_ARG_CONS>("df", df, "lambda", lambda, "lambda > 0.0 if df = 0.0"), 0.0;
    if (!report.at_least("max_iter", max_iter, 1)) return 0.0;

    const SeriesSum sum = noncentral_chi_square(x, df, lambda, series_limits(tol, max_iter));
    if (sum.converged) report.success();
    else report.error<XE_CONV>(max_iter, "max_iter or tol");
    return sum.value;
}
