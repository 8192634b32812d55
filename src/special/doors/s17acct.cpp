// s17acc: the Bessel function Y0(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Refuses arguments above bessel_limit or not positive, then chooses a formula by range, with the
// borders at 2 and 8.
double s17acc(double x, XelError* fail)
{
    const RealReport report("s17acc", fail);
    if (x > bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, hankel_amplitude(x));
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);

    // The logarithm that makes the function infinite at 0 is added apart, leaving a regular part
    // to fit.
    if (x <= 2.0) return report.success(y0_regular(x) + two_over_pi * std::log(x) * j0_middle(x));
    return report.success(x <= 8.0 ? y0_middle(x) : hankel_sine<hankel_p0, hankel_q0>(x));
}
