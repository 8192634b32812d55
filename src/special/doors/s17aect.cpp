// s17aec: the Bessel function J0(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

double s17aec(double x, XelError* fail)
{
    const xel::RealReport report("s17aec", fail);
    const double a = std::fabs(x);
    if (a > xel::bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, xel::hankel_amplitude(a));

    if (a <= 3.2e-8) return report.success(1.0);
    return report.success(a <= 8.0 ? xel::j0_middle(a) : xel::hankel_cosine<xel::hankel_p0, xel::hankel_q0>(a));
}
