// g13caz and its parts: the spectrum of a series in place, smoothed by any window.
#include <algorithm>

#include "stats/timeseries/lag_windows.hpp"
#include "xel/internal/g13.h"

namespace {

using namespace xel::stats;

// The autocovariances of the prepared series, from its transform.
void find_autocovariances(const SpectrumPlan& plan, const SpectrumLength& length, Integer nc, double x[], double c[])
{
    const Integer kc = plan.transform;
    // Element 0 has no imaginary partner, so its squared modulus is a plain square.
    x[0] *= x[0];
    // The real part stands at k and the imaginary part at kc - k. Both places get the squared
    // modulus, which makes the sequence symmetric. For kc = 8 the pairs are (1,7), (2,6) and
    // (3,5), leaving 0 and 4 alone.
    for (Integer k = 1; k < kc - k; ++k) x[k] = x[kc - k] = x[k] * x[k] + x[kc - k] * x[kc - k];
    if (kc % 2 == 0) x[kc / 2] *= x[kc / 2];
    xel::fourier::OneSequence(xel::fourier::Values::real, length.length()).real_to_hermitian(x, 1.0 / plan.length);
    std::copy_n(x, nc, c);
}

// A large factor of 2 gives code 2 for a prime factor that is too great and 20 for too many
// factors; a large factor of 3 gives 3 and 30. Other faults become 6.
Integer code_of(const SpectrumLength& length, Integer large_factor)
{
    if (length.fault() == XE_C06_FACTOR_GT) return large_factor;
    return length.fault() == XE_C06_TOO_MANY_FACTORS ? 10 * large_factor : 6;
}

}  // namespace

double g13caw(Integer window, double x, double pi) { return lag_weight(window, x, pi); }

void g13cax(double x[], Integer n, Integer nt, double) { taper_ends(n, nt, x); }

void g13cay(double x[], Integer n, Integer correction)
{
    // Any value other than 0 and 1 counts as a trend correction.
    subtract(correction == 0 ? Xel_NoCorrection : correction == 1 ? Xel_Mean : Xel_Trend, n, x);
}

// Works in xg: the series goes in, and the ng estimates come out with zeros up to nxg. A lag
// window goes through the covariances c, whereas the frequency window smooths the transform
// directly and leaves c alone.
void g13caz(Integer nx, Integer correction, double px, Integer window, Integer mw, Integer ic, Integer nc, double c[],
            Integer kc, Integer l, Integer logged, Integer nxg, double xg[], Integer* ng, double stats[], Integer* code)
{
    const SpectrumPlan plan = plan_of_worker(nx, correction, px, window, mw, c, l, kc);
    *code = 0;
    *ng = plan.estimates();
    // With a lag window and a nonzero ic, c is input and the series in xg is not read.
    if (window == frequency_window || ic == 0) {
        const SpectrumLength length(kc);
        if (!length) return void(*code = code_of(length, 2));
        transform_series(plan, length, xg);
        if (window != frequency_window) find_autocovariances(plan, length, nc, xg, c);
    }
    if (window == frequency_window) {
        Smoothing smoothing(plan, false, 0);
        if (!smoothing) return void(*code = 6);
        smoothing.take(xg);
        for (Integer k = 0; k < *ng; ++k) xg[k] = smoothing.real_estimate(k);
    } else {
        const SpectrumLength length(l);
        if (!length) return void(*code = code_of(length, 3));
        std::fill_n(xg, l, 0.0);
        xg[0] = c[0];
        // Lag k goes to both k and l - k, so the covariances are symmetric. With mw = 3 and l = 8,
        // places 1 and 7 get the weight at 1/3, and places 2 and 6 the weight at 2/3. Here c needs
        // at least mw elements.
        for (Integer k = 1; k < mw; ++k)
            xg[k] = xg[l - k] = lag_weight(window, static_cast<double>(k) / mw, xel::pi) * c[k];
        transform_covariances(plan, length, xg);
    }
    std::fill(xg + *ng, xg + nxg, 0.0);

    constexpr double constants[] = {1.0, 1.0 / 3.0, 0.375, 151.0 / 560.0};
    const double constant = window == frequency_window ? window_constant(plan)
                          : window >= 1 && window <= 4 ? constants[window - 1]
                                                       : 1.0;
    // One negative estimate is enough to rule out logarithms for the whole spectrum, even if they
    // were asked for.
    if (std::any_of(xg, xg + *ng, [](double estimate) { return estimate < 0.0; })) *code = 4;
    const bool logs = logged != 0 && *code != 4;
    // The call stands first in the condition so that it runs even when the code is already 4; that
    // code is then kept in preference to 5.
    if (!describe_estimates(plan, constant, logs, stats) && *code == 0) *code = 5;
    if (logs) std::transform(xg, xg + *ng, xg, xel::stats::logarithm);
}
