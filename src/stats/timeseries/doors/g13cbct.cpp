// g13cbc: the smoothed spectrum of a series.
#include <algorithm>
#include <cmath>

#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/spectra.hpp"
#include "xel/g13.h"

// Checks the arguments, scales the series, transforms it and smooths the result over frequencies,
// then undoes the scaling in the estimates. The array is built in a workspace and released into
// *g, so it becomes the caller's. *g is null after a refused argument or a lack of memory, but is
// set when the transform length is refused or the limits can't be found.
void g13cbc(Integer nx, Xel_TrendCorrection mt_correction, double px, Integer mw, double pw, Integer l, Integer kc,
            Xel_SpectrumScale lg_spect, const double x[], double** g, Integer* ng, double stats[], XelError* fail)
{
    using namespace xel;
    const Report report("g13cbc", fail);
    *g = nullptr;
    const stats::SpectrumPlan plan{nx, mt_correction, px, mw, pw, l, kc};
    // The checks stop at the first refusal, and the data come last because reading x relies on a
    // valid nx.
    if (!report.one_of("lg_spect", lg_spect, {Xel_Unlogged, Xel_Logged}) || !report.at_least("nx", nx, 1) ||
        !stats::accepts_correction_and_taper(report, plan, "px") || !stats::accepts_width(report, plan, "nx") ||
        !report.at_least("l", l, 1) || !stats::accepts_transform(report, plan, "nx") ||
        !stats::data_usable(report, "x", nx, x))
        return;

    *ng = plan.estimates();
    Workspace<double> estimates(*ng);
    const Workspace<double> series(kc);
    if (!estimates || !series) return report.out_of_memory();
    stats::Smoothing smoothing(plan, false, 0);
    if (!smoothing) return report.out_of_memory();
    // Zeros give the caller defined values if the transform length is refused below.
    std::fill_n(estimates.data(), *ng, 0.0);

    const stats::SpectrumLength length(kc);
    if (!length) {
        *g = estimates.release();
        if (!stats::tell_length(length.fault(), report, "kc")) report.error<XE_INTERNAL_ERROR>();
        return;
    }
    // Dividing by a unit fitted to the largest element keeps the squares formed later within
    // range.
    const double unit = stats::unit_for_squares(largest_size(nx, x));
    for (Integer t = 0; t < nx; ++t) series[t] = x[t] / unit;
    stats::transform_series(plan, length, series);
    smoothing.take(series);
    for (Integer k = 0; k < *ng; ++k) estimates[k] = smoothing.real_estimate(k);

    const bool limits = stats::describe_estimates(plan, stats::window_constant(plan), lg_spect == Xel_Logged, stats);
    const double log_unit = 2.0 * std::log(unit);
    // The spectrum is quadratic in the series, so the unit returns squared, or as twice its
    // logarithm. With a unit of 10, an estimate of 3 becomes 300, and its logarithm gains 2 log
    // 10.
    for (Integer k = 0; k < *ng; ++k)
        estimates[k] = lg_spect == Xel_Logged ? stats::logarithm(estimates[k]) + log_unit : estimates[k] * unit * unit;
    *g = estimates.release();
    // The estimates have been handed over by now, so this error still leaves the caller a usable
    // *g.
    if (!limits) return report.error<XE_CONFID_LIMIT_FACT>("g", "stats");
    report.success();
}
