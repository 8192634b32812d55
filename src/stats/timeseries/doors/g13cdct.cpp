// g13cdc: the smoothed cross spectrum of two series.
#include <algorithm>
#include <cstdlib>

#include "linalg/kernels/vectors.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/spectra.hpp"
#include "xel/g13.h"

// Prepares two series alike, transforms them and smooths their product over frequencies, with the
// window shifted by is. The results are complex numbers in an array that passes to the caller
// through *g. Refused arguments and a lack of memory leave *g null, whereas a refused transform
// length leaves it pointing to zeros.
void g13cdc(Integer nxy, Xel_TrendCorrection mt_correction, double pxy, Integer mw, Integer is, double pw, Integer l,
            Integer kc, const double x[], const double y[], Complex** g, Integer* ng, XelError* fail)
{
    using namespace xel;
    const Report report("g13cdc", fail);
    *g = nullptr;
    const stats::SpectrumPlan plan{nxy, mt_correction, pxy, mw, pw, l, kc};
    if (!report.at_least("nxy", nxy, 1) || !stats::accepts_correction_and_taper(report, plan, "pxy") ||
        !stats::accepts_width(report, plan, "nxy") || !report.at_least("l", l, 1))
        return;
    // The shift must be smaller than l in size: with l = 10, is may run from -9 to 9. The
    // preceding test has already made l positive.
    if (std::llabs(is) >= l) return report.error<XE_2_INT_ARG_CONS>("l", l, "is", is, "|is|<l", "l>0");
    if (!stats::accepts_transform(report, plan, "nxy") || !stats::data_usable(report, "x", nxy, x) ||
        !stats::data_usable(report, "y", nxy, y))
        return;

    *ng = plan.estimates();
    Workspace<Complex> estimates(*ng);
    const Workspace<double> first(kc), second(kc);
    if (!estimates || !first || !second) return report.out_of_memory();
    stats::Smoothing smoothing(plan, true, is);
    if (!smoothing) return report.out_of_memory();
    // These zeros are what the caller receives if the length kc is refused.
    std::fill_n(estimates.data(), *ng, Complex{});

    const stats::SpectrumLength length(kc);
    if (!length) {
        *g = estimates.release();
        // A fault that tell_length does not recognise as one of the length is reported as an
        // internal error.
        if (!stats::tell_length(length.fault(), report, "kc")) report.error<XE_INTERNAL_ERROR>();
        return;
    }
    // Each series has its own unit, so a large one doesn't drown a small one.
    const double x_unit = stats::unit_for_squares(largest_size(nxy, x)),
                 y_unit = stats::unit_for_squares(largest_size(nxy, y));
    for (Integer t = 0; t < nxy; ++t) {
        first[t] = x[t] / x_unit;
        second[t] = y[t] / y_unit;
    }
    stats::transform_series(plan, length, first);
    stats::transform_series(plan, length, second);
    smoothing.take(first, second);
    // An estimate is linear in each series, so both units come back once. They are multiplied in
    // one after the other, which avoids forming the product of the units by itself.
    for (Integer k = 0; k < *ng; ++k)
        estimates[k] = {smoothing.real_estimate(k) * x_unit * y_unit,
                        smoothing.imaginary_estimate(k) * x_unit * y_unit};
    *g = estimates.release();
    report.success();
}
