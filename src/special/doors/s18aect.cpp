// s18aec: the modified Bessel function I0(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

// Evaluates the even function I0, from x * x up to |x| = 4 and from |x| beyond; where it would
// overflow it is refused with a large finite value.
double s18aec(double x, XelError* fail)
{
    const RealReport report("s18aec", fail);
    const double a = std::fabs(x);
    if (a > i_overflow) return report.refuse<XE_REAL_ARG_GT>("|x|", " 7e+02", x, 1.7e307);

    return report.success(a <= 4.0 ? i0_of_square(x * x) : growing_bessel<i0_scaled>(a));
}
