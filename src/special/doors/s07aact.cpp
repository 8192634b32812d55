// s07aac: the tangent.
#include <cmath>

#include "special/real_report.hpp"
#include "xel/s07.h"

using namespace xel::special;

double s07aac(double x, XelError* fail)
{
    const RealReport report("s07aac", fail);
    if (std::fabs(x) > 1e10) return report.refuse<XE_REAL_ARG_GT>("x", "fl1", x, 0.0);

    // A pole nearer than 1e-14 |x| can't be told from the argument's own uncertainty.
    const double largest = 1.0 / (1e-14 * std::fabs(x));
    const double tangent = std::tan(x);
    if (std::fabs(tangent) > largest) {
        report.error<XE_FUN_INF>();
        return std::copysign(largest, tangent);
    }
    return report.success(tangent);
}
