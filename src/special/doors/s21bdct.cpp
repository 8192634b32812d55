// s21bdc: Carlson's elliptic integral RJ.
#include <algorithm>
#include <cmath>
#include <utility>

#include "special/carlson.hpp"
#include "special/real_report.hpp"
#include "xel/s21.h"

using namespace xel::special;

namespace {

// Between these limits no step overflows or underflows.
constexpr double rj_lower = 2.8192936899649452e-103, rj_upper = 1.4046071234420554e102;

// RJ(x, y, z, r) for r > 0.
double carlson_rj(double x, double y, double z, double r)
{
    double sum = 0.0, weight = 1.0;
    for (;;) {
        const double mean = (x + y + z + 2.0 * r) / 5.0;
        const double dx = (mean - x) / mean, dy = (mean - y) / mean, dz = (mean - z) / mean, dr = (mean - r) / mean;
        // The negated comparison also ends the loop when a NaN argument has made the mean, and so
        // all four deviations, NaN.
        if (!(std::max({std::fabs(dx), std::fabs(dy), std::fabs(dz), std::fabs(dr)}) >= carlson_tolerance))
            return 3.0 * sum + weight * carlson_rj_series(dx, dy, dz, dr) / (mean * std::sqrt(mean));

        const double root_x = std::sqrt(x), root_y = std::sqrt(y), root_z = std::sqrt(z);
        // Adding one shift to all four arguments and quartering them divides their differences by
        // 4: 1 and 5 end up 1 apart. That is what brings the deviations under the tolerance.
        const double shift = root_y * root_z + root_y * root_x + root_z * root_x;
        const double alpha = root_x * root_y * root_z + r * (root_x + root_y + root_z);
        // This term needs r and the roots from before the update below, and the weight before it
        // is quartered.
        sum += weight * carlson_rc(alpha * alpha, r * (r + shift) * (r + shift));
        weight *= 0.25;
        x = 0.25 * (x + shift);
        y = 0.25 * (y + shift);
        z = 0.25 * (z + shift);
        r = 0.25 * (r + shift);
    }
}

// The principal value of RJ(x, y, z, r) for r < 0, from the value at a positive argument.
double principal_value(double x, double y, double z, double r)
{
    // Three swaps leave x <= y <= z, which makes the shift below non-negative. RJ is symmetric in
    // these three, so its value is unaffected.
    if (x > y) std::swap(x, y);
    if (y > z) std::swap(y, z);
    if (x > y) std::swap(x, y);
    // With r < 0 the divisor y - r is positive. For x, y, z, r = 1, 2, 3, -1, a = 1/3, shift = 1/3
    // and positive = 7/3.
    const double a = 1.0 / (y - r), shift = (z - y) * (y - x) * a, positive = y + shift;
    return a * (shift * carlson_rj(x, y, z, positive) +
                3.0 * (carlson_rc(x * z / y, r * positive / y) - carlson_rf(x, y, z)));
}

}  // namespace

// The pair sums rule out two zeros among x, y and z, so the middle value that principal_value
// divides by is above 0. r may have either sign but must not vanish; its size is held to the same
// limits.
double s21bdc(double x, double y, double z, double r, XelError* fail)
{
    const RealReport report("s21bdc", fail);
    const Quantity xy{"x and y", "x+y", x + y}, yz{"y and z", "y+z", y + z}, zx{"z and x", "z+x", z + x};
    const Quantity modulus{"|r|", "|r|", std::fabs(r)};
    if (refused<XE_REAL_ARG_LT>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}}, "0", is_negative) ||
        refused<XE_REAL_ARG_EQ>(report, {xy, yz, zx, {"r", "r", r}}, "0", vanishes) ||
        refused<XE_REAL_ARG_LT>(report, {xy, yz, zx, modulus}, " 3e-103", [](double v) { return v < rj_lower; }) ||
        refused<XE_REAL_ARG_GT>(report, {{"x", "x", x}, {"y", "y", y}, {"z", "z", z}, modulus}, " 1e+102",
                                [](double v) { return v > rj_upper; }))
        return 0.0;
    return report.success(r < 0.0 ? principal_value(x, y, z, r) : carlson_rj(x, y, z, r));
}
