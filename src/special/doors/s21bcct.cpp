// s21bcc: Carlson's elliptic integral RD.
#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

using namespace xel::special;

namespace {

// Between these limits no step overflows or underflows.
constexpr double lower = 1.5784619150726845e-205, upper = 5.1613839834545678e202;

}  // namespace

double s21bcc(double x, double y, double z, XelError* fail)
{
    const RealReport report("s21bcc", fail);
    if (refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}, {"y", "y", y}}, "0", is_negative) ||
        refused<XE_REAL_ARG_EQ>(report, {{"x and y", "x+y", x + y}}, "0", vanishes) ||
        refused<XE_REAL_ARG_LE>(report, {{"z", "z", z}}, "0", [](double v) { return v <= 0.0; }) ||
        refused<XE_REAL_ARG_LT>(report, {{"z", "z", z}, {"x and y", "x+y", x + y}}, "1.6e-205",
                                [](double v) { return v < lower; }) ||
        refused<XE_REAL_ARG_GE>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}}, "5.2e+202",
                                [](double v) { return v >= upper; }))
        return 0.0;
    return report.success(carlson_rd(x, y, z));
}
