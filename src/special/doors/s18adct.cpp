// s18adc: the modified Bessel function K1(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

// Evaluates K1 for positive x, with small_k1 up to 1 and e^-x times a scaled function beyond.
double s18adc(double x, XelError* fail)
{
    const RealReport report("s18adc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);
    // K1 behaves like 1/x near 0, so the refusal returns that value at the bound.
    if (x <= k1_overflow) return report.refuse<XE_REAL_ARG_TOO_SMALL>("x", " 2e-308", x, 1.0 / k1_overflow);

    if (x >= k_underflow) return report.success(0.0);
    return report.success(x <= 1.0 ? small_k1(x) : std::exp(-x) * scaled_bessel<k1_scaled>(x));
}
