// Carlson's symmetric elliptic integrals (B. C. Carlson, Numerical Algorithms 10, 1995): the duplication theorem brings
// the arguments together, and a series in their distances from the mean, exact to the seventh order, ends it.
#pragma once

#include <initializer_list>

#include "frame/report.hpp"

namespace xel {

// RC(x, y) for x >= 0 and y != 0; the principal value for y < 0.
double carlson_rc(double x, double y);

// RF(x, y, z) for arguments >= 0, at most one of them 0.
double carlson_rf(double x, double y, double z);

// That series for RJ, from the arguments' distances from the mean over the mean: x + y + z + 2 r = 0.
double carlson_rj_series(double x, double y, double z, double r);

// Below this the series has all digits.
inline constexpr double carlson_tolerance = 0.008;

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
inline bool is_zero(double x) { return x == 0.0; }

}  // namespace xel
