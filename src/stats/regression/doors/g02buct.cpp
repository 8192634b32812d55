// g02buc: means, sums of squares and cross-products.
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02buc(Xel_IncludeMean mean, Integer n, Integer m, const double x[], Integer tdx, const double wt[], double* sw,
            double wmean[], double c[], XelError* fail)
{
    const xel::Report report("g02buc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, 1) ||
        !report.one_of("mean", mean, {Xel_MeanInclude, Xel_MeanZero}) || !report.spans("tdx", tdx, "m", m) ||
        !weights_usable(report, n, wt, "0.0"))
        return;
    *sw = sums_of_squares({n, m, {x, tdx}, wt}, mean, wmean, c);
    report.success();
}
