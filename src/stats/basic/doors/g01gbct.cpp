// g01gbc: the lower tail of the non-central Student's t distribution.
#include "frame/report.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Sums the series for the lower tail at t, with tol and max_iter bundled by series_limits. Any
// failure returns 0.0, including a sum that ran out of terms.
double g01gbc(double t, double df, double delta, double tol, Integer max_iter, XelError* fail)
{
    const xel::Report report("g01gbc", fail);
    if (!report.at_least("df", df, 1.0, "1.0") || !report.at_least("max_iter", max_iter, 1)) return 0.0;
    const SeriesSum sum = noncentral_student(t, df, delta, series_limits(tol, max_iter));
    if (!sum.converged) return report.error<XE_SERIES>(df, max_iter), 0.0;
    // Convergence is tested first, so this judges finished sums alone.
    if (sum.value < xel::smallest) return report.error<XE_PROBABILITY>(), 0.0;
    report.success();
    return sum.value;
}
