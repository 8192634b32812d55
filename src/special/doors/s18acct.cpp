// s18acc: the modified Bessel function K0(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

// Evaluates K0 for positive x, with small_k0 up to 1 and e^-x times a scaled function beyond.
double s18acc(double x, XelError* fail)
{
    const RealReport report("s18acc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);

    // K0 falls like e^-x, so underflow is a plain 0 and a success.
    if (x >= k_underflow) return report.success(0.0);
    return report.success(x <= 1.0 ? small_k0(x) : std::exp(-x) * scaled_bessel<k0_scaled>(x));
}
