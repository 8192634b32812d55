// Carlson's elliptic integrals RC and RF.
#include "special/carlson.hpp"

#include <cmath>
#include <utility>

#include "frame/machine.hpp"

namespace xel::special {

namespace {

// Between these limits a step neither overflows nor loses digits to underflow.
constexpr double lower = 16.0 * smallest, upper = largest_double / 16.0;

}  // namespace

double carlson_rc(double x, double y)
{
    if (std::isinf(x) || std::isinf(y)) return 1.0 / (x + std::fabs(y));  // 0, but NaN beside a NaN

    double factor = 1.0;
    if (y < 0.0) {
        if (std::isinf(x - y)) return 0.25 * carlson_rc(x / 16.0, y / 16.0);
        factor = std::sqrt(x) / std::sqrt(x - y);
        x -= y;
        y = -y;
    }

    // RC(x, y) = 4 RC(16 x, 16 y). Where one argument is too small for its sixteenth, it is dropped from the first step
    // of duplication.
    if (x <= lower && y <= lower) {
        x *= 16.0;
        y *= 16.0;
        factor *= 4.0;
    } else if (x >= upper || y >= upper) {
        factor *= 0.25;
        if (x < lower) {
            x = y / 64.0;
            y = y / 32.0;
        } else if (y < lower) {
            y = std::sqrt(x * y) / 32.0;
            x = x / 64.0;
        } else {
            x /= 16.0;
            y /= 16.0;
        }
    }

    for (;;) {
        const double mean = (x + 2.0 * y) / 3.0, s = (y - mean) / mean;
        if (!(std::fabs(s) >= carlson_tolerance)) {
            const double rest =
                3.0 / 10 + s * (1.0 / 7 + s * (3.0 / 8 + s * (9.0 / 22 + s * (159.0 / 208 + s * (9.0 / 8)))));
            return factor * (1.0 + s * s * rest) / std::sqrt(mean);
        }
        const double shift = 2.0 * std::sqrt(x) * std::sqrt(y) + y;
        x = 0.25 * (x + shift);
        y = 0.25 * (y + shift);
    }
}

double carlson_rf(double x, double y, double z)
{
    if (x > y) std::swap(x, y);
    if (y > z) std::swap(y, z);
    if (x > y) std::swap(x, y);
    if (std::isinf(z)) return 1.0 / (x + y + z);

    // As in carlson_rc, terms that are too small are left out of the first step.
    double factor = 1.0;
    if (z > upper) {
        factor = 0.25;
        const double root_z = 0.25 * std::sqrt(z), root_y = 0.25 * std::sqrt(y), root_x = 0.25 * std::sqrt(x);
        z /= 16.0;
        if (y <= lower) {
            const double shift = root_z * (root_x + root_y);
            x = y = 0.25 * shift;
            z = 0.25 * (z + shift);
        } else if (x <= lower) {
            const double shift = root_y * root_z + root_x * (root_z + root_y);
            x = 0.25 * shift;
            y = 0.25 * (y / 16.0 + shift);
            z = 0.25 * (z + shift);
        } else {
            x /= 16.0;
            y /= 16.0;
        }
    } else if (z <= lower) {
        x *= 16.0;
        y *= 16.0;
        z *= 16.0;
        factor = 4.0;
    }

    for (;;) {
        // The order of x, y and z stays, so that the middle one is never the furthest from the mean.
        const double mean = (x + y + z) / 3.0, dx = (mean - x) / mean, dz = (mean - z) / mean;
        if (!(dx > carlson_tolerance || -dz > carlson_tolerance)) {
            const double dy = -dx - dz, e2 = dx * dy - dz * dz, e3 = dx * dy * dz;
            const double rest = e2 * (-1.0 / 10 + e2 / 24 - 5.0 / 208 * e2 * e2) +
                                e3 * (1.0 / 14 - 3.0 / 44 * e2 + 3.0 / 104 * e3 + e2 * e2 / 16);
            return factor * (1.0 + rest) / std::sqrt(mean);
        }
        const double root_x = std::sqrt(x), root_y = std::sqrt(y), root_z = std::sqrt(z);
        const double shift = (root_x + root_y) * root_z + root_x * root_y;
        x = 0.25 * (x + shift);
        y = 0.25 * (y + shift);
        z = 0.25 * (z + shift);
    }
}

}  // namespace xel::special
