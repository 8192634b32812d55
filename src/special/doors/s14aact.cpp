// s14aac: the gamma function.
#include <cmath>

#include "special/gamma.hpp"
#include "special/real_report.hpp"
#include "xel/s14.h"

using namespace xel::special;

// Screens out arguments that are too large, too negative, next to 0 or negative integers, each
// with its own error and value, before gamma_function is called.
double s14aac(double x, XelError* fail)
{
    constexpr double infinite = 4.3e304, smallest_argument = 2.23e-308;

    const RealReport report("s14aac", fail);
    if (x > 170.0) return report.refuse<XE_REAL_ARG_GT>("x", " 2e+02", x, infinite);
    if (x < -170.0) return report.refuse<XE_REAL_ARG_LT>("x", " -2e+02", x, 0.0);
    // So near 0 the function is 1/x to within a relative 2e-15.
    if (std::fabs(x) <= 3e-15) {
        if (std::fabs(x) >= smallest_argument) return report.success(1.0 / x);
        const double edge = 1.0 / smallest_argument;
        // Zero of either sign ends here too and gets the positive edge, about 4.5e307.
        return report.refuse<XE_REAL_ARG_TOO_SMALL>("x", "   2e-308", x, x < 0.0 ? -edge : edge);
    }
    // Zero has been dealt with above, so this catches just the integers from -170 to -1.
    if (x < 0.0 && x == std::trunc(x)) {
        report.error<XE_REAL_ARG_NEG_INT>("x", "x", x);
        return infinite;
    }
    return report.success(gamma_function(x));
}
