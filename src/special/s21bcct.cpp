// s21bcc: Carlson's elliptic integral RD.
#include <algorithm>
#include <cmath>

#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

namespace {

// Between these no step overflows or underflows.
constexpr double lower = 1.5784619150726845e-205, upper = 5.1613839834545678e202;

// Carlson's duplication: RD(x, y, z) is 1/4 RD at the new arguments plus 3 / (root_z (z + shift)),
// repeated until a series about the mean will do. Needs z > 0 and x or y above 0: with both 0,
// shift stays 0 and the arguments never draw together.
double carlson_rd(double x, double y, double z)
{
    double sum = 0.0, weight = 1.0;
    for (;;) {
        const double mean = (x + y + 3.0 * z) / 5.0;
        const double dx = (mean - x) / mean, dy = (mean - y) / mean, dz = (mean - z) / mean;
        // Negated so that a NaN, which reaches all three through mean, ends the loop.
        if (!(std::max({std::fabs(dx), std::fabs(dy), std::fabs(dz)}) >= xel::carlson_tolerance))
            return 3.0 * sum + weight * xel::carlson_rj_series(dx, dy, dz, dz) / (mean * std::sqrt(mean));

        const double root_x = std::sqrt(x), root_y = std::sqrt(y), root_z = std::sqrt(z);
        const double shift = root_x * root_y + root_y * root_z + root_x * root_z;
        sum += weight / (root_z * (z + shift));
        weight *= 0.25;
        // Differences shrink to a quarter: 0, 2, 1 have shift 1.414 and become 0.354, 0.854,
        // 0.604.
        x = 0.25 * (x + shift);
        y = 0.25 * (y + shift);
        z = 0.25 * (z + shift);
    }
}

}  // namespace

double s21bcc(double x, double y, double z, XelError* fail)
{
    const xel::RealReport report("s21bcc", fail);
    // The first refusal ends the chain, and the order counts: x + y = 0 means that both are 0 only
    // once negative values are out.
    if (xel::refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}, {"y", "y", y}}, "0", xel::is_negative) ||
        xel::refused<XE_REAL_ARG_EQ>(report, {{"x and y", "x+y", x + y}}, "0", xel::is_zero) ||
        xel::refused<XE_REAL_ARG_LE>(report, {{"z", "z", z}}, "0", [](double v) { return v <= 0.0; }) ||
        xel::refused<XE_REAL_ARG_LT>(report, {{"z", "z", z}, {"x and y", "x+y", x + y}}, "1.6e-205",
                                     [](double v) { return v < lower; }) ||
        xel::refused<XE_REAL_ARG_GE>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}}, "5.2e+202",
                                     [](double v) { return v >= upper; }))
        return 0.0;
    return report.success(carlson_rd(x, y, z));
}
