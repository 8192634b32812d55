// s10abc: the hyperbolic sine.
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s10.h"

using namespace xel::special;

// Beyond 708 in size the value handed to refuse is sinh(708) with the sign of x, so it stays
// finite.
double s10abc(double x, XelError* fail)
{
    const RealReport report("s10abc", fail);
    if (std::fabs(x) > 708.0)
        return report.refuse<XE_REAL_ARG_GT>("|x|", " 708", x, std::copysign(std::sinh(708.0), x));
    return report.success(std::sinh(x));
}
