// s21bbc: Carlson's elliptic integral RF.
#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

double s21bbc(double x, double y, double z, XelError* fail)
{
    const xel::RealReport report("s21bbc", fail);
    if (xel::refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}}, "0", xel::is_negative) ||
        xel::refused<XE_REAL_ARG_EQ>(report,
                                     {{"x and y", "x+y", x + y}, {"x and z", "x+z", x + z}, {"y and z", "y+z", y + z}},
                                     "0", xel::vanishes))
        return 0.0;
    return report.success(xel::carlson_rf(x, y, z));
}
