// s01bac: ln(1 + x).
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s01.h"

using namespace xel::special;

// Refuses arguments at or below -1 with 0; log1p keeps the digits of a tiny x, which forming 1 + x
// first would round away.
double s01bac(double x, XelError* fail)
{
    const RealReport report("s01bac", fail);
    if (x <= -1.0) return report.refuse<XE_REAL_ARG_LE>("x", "-1.0", x, 0.0);
    return report.success(std::log1p(x));
}
