// s10acc: the hyperbolic cosine.
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s10.h"

using namespace xel::special;

// The function is even, so one fallback, cosh(708), serves both signs of an argument larger than
// 708 in size.
double s10acc(double x, XelError* fail)
{
    const RealReport report("s10acc", fail);
    if (std::fabs(x) > 708.0) return report.refuse<XE_REAL_ARG_GT>("|x|", " 708", x, std::cosh(708.0));
    return report.success(std::cosh(x));
}
