// s21bac: Carlson's elliptic integral RC.
#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

double s21bac(double x, double y, XelError* fail)
{
    const xel::RealReport report("s21bac", fail);
    if (xel::refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}}, "0", xel::is_negative) ||
        xel::refused<XE_REAL_ARG_EQ>(report, {{"y", "y", y}}, "0", xel::vanishes))
        return 0.0;
    return report.success(xel::carlson_rc(x, y));
}
