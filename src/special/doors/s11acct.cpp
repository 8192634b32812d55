// s11acc: the inverse hyperbolic cosine.
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s11.h"

using namespace xel::special;

// Arguments below 1, which have no real result, are refused with 0; x = 1 itself passes and gives
// 0.
double s11acc(double x, XelError* fail)
{
    const RealReport report("s11acc", fail);
    if (x < 1.0) return report.refuse<XE_REAL_ARG_LT>("x", "1.0", x, 0.0);
    return report.success(std::acosh(x));
}
