// s21bbc: Carlson's elliptic integral RF.
#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

using namespace xel::special;

// No argument may be negative and at most one may be zero: once negatives are refused, a sum of
// two vanishes only if both are zero.
double s21bbc(double x, double y, double z, XelError* fail)
{
    const RealReport report("s21bbc", fail);
    if (refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}}, "0", is_negative) ||
        refused<XE_REAL_ARG_EQ>(
            report, {{"x and y", "x+y", x + y}, {"x and z", "x+z", x + z}, {"y and z", "y+z", y + z}}, "0", vanishes))
        return 0.0;
    return report.success(carlson_rf(x, y, z));
}
