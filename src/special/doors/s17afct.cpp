// s17afc: the Bessel function J1(x).
#include "special/bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s17.h"

using namespace xel::special;

// Computes the odd function J1 from |x| and puts the sign of x back, by the factor x up to 8 and
// by copysign beyond.
double s17afc(double x, XelError* fail)
{
    const RealReport report("s17afc", fail);
    const double a = std::fabs(x);
    if (a > bessel_limit) return report.refuse<XE_REAL_ARG_GT>("x", "  1e+16", x, hankel_amplitude(a));

    if (a <= 8.0) return report.success(x * j1_over_x(a));
    return report.success(std::copysign(1.0, x) * hankel_sine<hankel_p1, hankel_q1>(a));
}
