// Carlson's symmetric elliptic integrals (B. C. Carlson, Numerical Algorithms 10, 1995): the duplication theorem brings
// the arguments together, and a series in their distances from the mean, exact to the seventh order, ends it.
#pragma once

#include <algorithm>
#include <initializer_list>

#include "frame/real_or_complex.hpp"
#include "frame/report.hpp"

namespace xel::special {

// RC(x, y) for x >= 0 and y != 0; the principal value for y < 0.
double carlson_rc(double x, double y);

// RF(x, y, z) for arguments >= 0, at most one of them 0.
double carlson_rf(double x, double y, double z);

// Once the arguments are this close to their mean, relative to it, the final series has all digits.
inline constexpr double carlson_tolerance = 0.008;

// The final series for RJ, from the arguments' distances from the mean over the mean: x + y + z + 2 r = 0.
template <class T>
T carlson_rj_series(T x, T y, T z, T r)
{
    const auto c = from_real<T>;
    const T xyz = x * y * z, r2 = r * r;
    const T e2 = x * y + y * z + z * x - 3.0 * r2, e3 = xyz + 2.0 * r * (e2 + 2.0 * r2);
    const T e4 = (2.0 * xyz + r * (e2 + 3.0 * r2)) * r, e5 = xyz * r2;
    return c(1.0) + (e2 * (c(-3.0 / 14) + 9.0 / 88 * e2 - 1.0 / 16 * e2 * e2 - 9.0 / 52 * e3 + 45.0 / 272 * e2 * e3) +
                     e3 * (c(1.0 / 6) + 3.0 / 40 * e3) + e4 * (c(-3.0 / 22) + 3.0 / 20 * e2 - 9.0 / 68 * e3) +
                     e5 * (c(3.0 / 26) - 9.0 / 68 * e2));
}

// RD(x, y, z) for real x, y >= 0 and z > 0, or for complex arguments, where the roots are the principal ones.
template <class T>
T carlson_rd(T x, T y, T z)
{
    T sum = from_real<T>(0.0);
    double weight = 1.0;
    for (;;) {
        const T mean = (x + y + 3.0 * z) / from_real<T>(5.0);
        const T dx = (mean - x) / mean, dy = (mean - y) / mean, dz = (mean - z) / mean;
        if (!(std::max({modulus(dx), modulus(dy), modulus(dz)}) >= carlson_tolerance))
            return 3.0 * sum + weight * carlson_rj_series(dx, dy, dz, dz) / (mean * square_root(mean));

        const T root_x = square_root(x), root_y = square_root(y), root_z = square_root(z);
        const T shift = root_x * root_y + root_y * root_z + root_x * root_z;
        sum += from_real<T>(weight) / (root_z * (z + shift));
        weight *= 0.25;
        x = 0.25 * (x + shift);
        y = 0.25 * (y + shift);
        z = 0.25 * (z + shift);
    }
}

// An argument or a sum of two: what a message calls it, how it shows it, and its value.
struct Quantity {
    const char *name, *shown;
    double value;
};

// Whether one of the quantities is bad; the first is reported. bound: what the message shows.
template <Integer Code, class Bad>
bool refused(const Report& report, std::initializer_list<Quantity> quantities, const char* bound, Bad bad)
{
    for (const Quantity& q : quantities) {
        if (!bad(q.value)) continue;
        report.error<Code>(q.name, bound, q.shown, q.value);
        return true;
    }
    return false;
}
inline bool is_negative(double x) { return x < 0.0; }
inline bool vanishes(double x) { return x == 0.0; }

}  // namespace xel::special
