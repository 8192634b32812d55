// s18afc: the modified Bessel function I1(x).
#include "special/modified_bessel.hpp"
#include "special/real_report.hpp"
#include "xel/s18.h"

using namespace xel::special;

// Evaluates the odd function I1 from x * x or |x| and restores the sign by the factor x or by
// copysign.
double s18afc(double x, XelError* fail)
{
    const RealReport report("s18afc", fail);
    const double a = std::fabs(x);
    // The value returned here is positive for negative x too.
    if (a > i_overflow) return report.refuse<XE_REAL_ARG_GT>("|x|", " 7e+02", x, 1.7e307);

    if (a <= 4.0) return report.success(x * i1_over_x_of_square(x * x));
    return report.success(std::copysign(growing_bessel<i1_scaled>(a), x));
}
