// s17acc: the Bessel function Y0(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

double s17acc(double x, XelError* fail)
{
    const xel::RealReport report("s17acc", fail);
    if (x > xel::bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, xel::hankel_amplitude(x));
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);

    if (x <= 2.0) return report.success(xel::y0_regular(x) + xel::two_over_pi * std::log(x) * xel::j0_middle(x));
    return report.success(x <= 8.0 ? xel::y0_middle(x) : xel::hankel_sine<xel::hankel_p0, xel::hankel_q0>(x));
}
