// g13abc: mean, variance and autocorrelations of a series.
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/autocorrelations.hpp"
#include "xel/g13.h"

// Finds the moments of the series first, then from them the autocorrelations at nk lags and a
// statistic built on their squares.
void g13abc(const double x[], Integer nx, Integer nk, double* mean, double* var, double r[], double* stat,
            XelError* fail)
{
    const xel::Report report("g13abc", fail);
    if (!report.above("nx", nx, 1) || !report.above("nk", nk, 0)) return;
    if (nx <= nk) return report.error<XE_2_INT_ARG_LE>("nx", nx, "nk", nk, "nx", "nk");
    if (!xel::stats::data_usable(report, "x", nx, x)) return;

    const xel::stats::SeriesMoments moments = xel::stats::moments_of_series(nx, x);
    *mean = moments.mean_value();
    *var = moments.variance(nx);
    *stat = 0.0;
    // A constant series is refused with the mean, the variance and a zero statistic already set,
    // but r unwritten.
    if (xel::stats::is_constant(nx, moments)) return report.error<XE_TIME_SERIES_IDEN>("x");

    xel::stats::autocorrelations(nx, x, moments, nk, r);
    // With nx = 100 and r = {0.1, 0.2}, this adds 1 and 4.
    for (Integer k = 0; k < nk; ++k) *stat += nx * (r[k] * r[k]);
    report.success();
}
