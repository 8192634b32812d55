// s14abc: the logarithm of the gamma function.
#include "special/gamma.hpp"
#include "special/real_report.hpp"
#include "xel/s14.h"

using namespace xel::special;

// Accepts 0 < x <= 2.55e305; at the upper end x (ln x - 1) is about 1.79e308, close to the largest
// double.
double s14abc(double x, XelError* fail)
{
    const RealReport report("s14abc", fail);
    if (x <= 0.0) return report.refuse<XE_REAL_ARG_LE>("x", "0", x, 0.0);
    if (x > 2.55e305) return report.refuse<XE_REAL_ARG_GT>("x", " 2.5e+305", x, 1.79e308);
    return report.success(log_gamma(x));
}
