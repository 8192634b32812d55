// g13ccz: the cross spectrum of two series in place, smoothed by any window.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "stats/timeseries/lag_windows.hpp"
#include "xel/internal/g13.h"

namespace {

using namespace xel::stats;

// The covariances of the prepared series from their transforms x and y; x is lost.
void find_covariances(const SpectrumPlan& plan, const SpectrumLength& length, Integer nc, double x[], const double y[],
                      double cxy[], double cyx[])
{
    const Integer kc = plan.transform;
    x[0] *= y[0];
    for (Integer k = 1; k < kc - k; ++k) {
        // Both parts are copied first because the next line overwrites x[k], which the imaginary
        // part still needs. The product is x times the conjugate of y.
        const double re = x[k], im = x[kc - k];
        x[k] = re * y[k] + im * y[kc - k];
        x[kc - k] = im * y[k] - re * y[kc - k];
    }
    if (kc % 2 == 0) x[kc / 2] *= y[kc / 2];
    // Unlike a squared modulus, this product can have an imaginary part, so the way back is from
    // Hermitian to real and the result need not be symmetric in the lag.
    xel::fourier::OneSequence(xel::fourier::Values::real, length.length()).hermitian_to_real(x, 1.0 / plan.length);
    cxy[0] = cyx[0] = x[0];
    // Negative lags wrap round to the end. With kc = 8 and nc = 3, cxy takes places 0, 1, 2 and
    // cyx takes places 0, 7, 6.
    for (Integer k = 1; k < nc; ++k) {
        cxy[k] = x[k];
        cyx[k] = x[kc - k];
    }
}

// A large factor of 22 gives 22 or 23, and 32 gives 32 or 33; other faults become 3.
Integer cross_code(const SpectrumLength& length, Integer large_factor)
{
    if (length.fault() == XE_C06_FACTOR_GT) return large_factor;
    return length.fault() == XE_C06_TOO_MANY_FACTORS ? large_factor + 1 : 3;
}

}  // namespace

// Takes the two series in xg and yg and leaves the real parts of the cross spectrum in xg and the
// imaginary parts in yg, both padded with zeros up to nxyg. With a lag window and a nonzero ic the
// covariances are input and the series are not read.
void g13ccz(Integer nxy, Integer correction, double pxy, Integer window, Integer mw, Integer is, Integer ic, Integer nc,
            double cxy[], double cyx[], Integer kc, Integer l, Integer nxyg, double xg[], double yg[], Integer* ng,
            Integer* code)
{
    const SpectrumPlan plan = plan_of_worker(nxy, correction, pxy, window, mw, cxy, l, kc);
    *ng = plan.estimates();
    if (window == frequency_window || ic == 0) {
        const SpectrumLength length(kc);
        if (!length) return void(*code = cross_code(length, 22));
        transform_series(plan, length, xg);
        transform_series(plan, length, yg);
        if (window != frequency_window) find_covariances(plan, length, nc, xg, yg, cxy, cyx);
    }
    if (window == frequency_window) {
        Smoothing smoothing(plan, true, is);
        if (!smoothing) return void(*code = 3);
        smoothing.take(xg, yg);
        for (Integer k = 0; k < *ng; ++k) {
            xg[k] = smoothing.real_estimate(k);
            yg[k] = smoothing.imaginary_estimate(k);
        }
    } else {
        const SpectrumLength length(l);
        if (!length) return void(*code = cross_code(length, 32));
        // The window's middle lies at the lag by which y follows x.
        const auto weight = [&](Integer lag) {
            return lag_weight(window, std::abs(lag - is) / static_cast<double>(mw), xel::pi);
        };
        std::fill_n(xg, l, 0.0);
        // The shift makes the two ranges unequal. With mw = 4 and is = 1 the lags run from -2 to
        // 4, and both ends lie 3/4 of the way from the window's middle. So cxy must hold mw + is
        // elements and cyx mw - is.
        for (Integer k = 0; k < mw + is; ++k) xg[k] = weight(k) * cxy[k];
        for (Integer k = 1; k < mw - is; ++k) xg[l - k] = weight(-k) * cyx[k];
        transform_covariances(plan, length, xg);
        // The imaginary parts are read from the back of the transform, with their sign turned.
        // This must come before the tail of xg is cleared, since that is where they stand.
        // Frequency 0 and, for even l, the middle one have none.
        for (Integer k = 0; k < *ng; ++k) yg[k] = k == 0 || 2 * k == l ? 0.0 : -xg[l - k];
    }
    std::fill(xg + *ng, xg + nxyg, 0.0);
    std::fill(yg + *ng, yg + nxyg, 0.0);
}
