// g02bxc: means, standard deviations, covariances and correlations.
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/sums_of_squares.hpp"
#include "xel/g02.h"

using namespace xel::stats;

void g02bxc(Integer n, Integer m, const double x[], Integer tdx, const Integer sx[], const double wt[], double* sw,
            double wmean[], double std[], double r[], Integer tdr, double v[], Integer tdv, XelError* fail)
{
    const xel::Report report("g02bxc", fail);
    if (!report.above("n", n, 1) || !report.at_least("m", m, 1) || !report.spans("tdx", tdx, "m", m) ||
        !report.spans("tdv", tdv, "m", m) || !report.spans("tdr", tdr, "m", m))
        return;
    const Observations data{n, m, {x, tdx}, wt, sx};
    if (first_negative(n, wt) < n) return report.error<XE_NEG_WEIGHT>();
    if (first_negative(m, sx) < m) return report.error<XE_NEG_SX>();
    const Integer k = data.variables();
    if (k == 0) return report.error<XE_POS_SX>();
    if (!data_usable(report, "x", data)) return;
    double *sums, *units;
    const xel::WorkArrays memory(xel::array(sums, k, (std::ptrdiff_t{k} + 1) / 2 + 1), xel::array(units, k));
    if (!memory) return report.out_of_memory();

    *sw = sums_of_squares(data, Xel_MeanInclude, wmean, sums, units);
    const double freedom = freedom_left(*sw, 1.0, n);
    if (freedom == 0.0) return report.error<XE_SW_LT_ONE>();
    if (correlate(k, freedom, sums, units, {std, {v, tdv}, {r, tdr}})) report.success();
    else report.error<XE_VAR_EQ_ZERO>();
}
