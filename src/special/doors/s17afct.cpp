// s17afc: the Bessel function J1(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

double s17afc(double x, XelError* fail)
{
    const xel::RealReport report("s17afc", fail);
    const double a = std::fabs(x);
    if (a > xel::bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, xel::hankel_amplitude(a));

    if (a <= 8.0) return report.success(x * xel::j1_over_x(a));
    return report.success(std::copysign(1.0, x) * xel::hankel_sine<xel::hankel_p1, xel::hankel_q1>(a));
}
