// s21bac: Carlson's elliptic integral RC.
#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

using namespace xel::special;

// Refuses a negative x, then a zero y, and returns 0.0 for either; a negative y goes on to the
// evaluation.
double s21bac(double x, double y, XelError* fail)
{
    const RealReport report("s21bac", fail);
    if (refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}}, "0", is_negative) ||
        refused<XE_REAL_ARG_EQ>(report, {{"y", "y", y}}, "0", vanishes))
        return 0.0;
    return report.success(carlson_rc(x, y));
}
