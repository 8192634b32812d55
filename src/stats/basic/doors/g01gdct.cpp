// g01gdc: the lower tail of the non-central F distribution.
#include "frame/report.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Computes the lower tail at f from the series in noncentral_f. Once the arguments pass, the sum
// is returned whatever the report says, so callers must look at fail.
double g01gdc(double f, double df1, double df2, double lambda, double tol, Integer max_iter, XelError* fail)
{
    const xel::Report report("g01gdc", fail);
    if (!(df1 > 0.0 && df1 <= 1e6)) return report.error<XE_REAL_ARG_CONS>("df1", df1, "0.0 < df1 <= 1.0e6"), 0.0;
    if (!report.above("df2", df2, 0.0, "0.0") || !report.above("f", f, 0.0, "0.0")) return 0.0;
    // The upper limit on lambda holds for every df2 here, whereas g01gdf_f lifts it for large df2.
    if (!(lambda >= 0.0 && lambda <= largest_lambda))
        return report.error<XE_REAL_ARG_CONS>("lambda", lambda, "0.0 <= lambda <= -2.0*log(X02AMC)"), 0.0;
    if (!report.at_least("max_iter", max_iter, 1)) return 0.0;

    const SeriesSum sum = noncentral_f(f, df1, df2, lambda, series_limits(tol, max_iter));
    if (!sum.converged) report.error<XE_CONV>(max_iter, "max_iter or tol");
    else if (!(sum.value >= xel::smallest)) report.error<XE_PROB_F>();
    else report.success();
    return sum.value;
}
