// s18cdc: the scaled modified Bessel function e^x K1(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

// Evaluates e^x K1 for positive x. The factor cancels the decay of K1, so unlike s18adc it needs
// no cut to 0 for large x.
double s18cdc(double x, XelError* fail)
{
    const RealReport report("s18cdc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0.0", x, 0.0);
    if (x <= k1_overflow) return report.refuse<XE_REAL_ARG_TOO_SMALL>("x", "   2.23e-308", x, 1.0 / k1_overflow);

    return report.success(x <= 1.0 ? std::exp(x) * small_k1(x) : scaled_bessel<k1_scaled>(x));
}
