// Units in which the squares of data are in range, and origins near which data lie. Neither changes any digits: units
// are powers of two, and differences from an origin are exact.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "linalg/kernels/strided.hpp"

namespace xel::stats {

// The power of two next below a size; 1 for 0, infinities and NaNs. Its reciprocal is in range as well.
inline double power_of_two_below(double size)
{
    if (!(size > 0.0 && std::isfinite(size))) return 1.0;
    return std::ldexp(1.0, std::clamp(std::ilogb(size), -1022, 1022));
}

// The unit for data of which this is the largest absolute value: 1 where the squares of their differences are in range
// as it is.
inline double unit_for_squares(double largest)
{
    return largest > 0x1p-200 && largest < 0x1p200 ? 1.0 : power_of_two_below(largest);
}

// The least and the largest of some data. NaNs don't count.
struct Extent {
    double least = HUGE_VAL, largest = -HUGE_VAL;

    void add(double x)
    {
        least = x < least ? x : least;
        largest = x > largest ? x : largest;
    }
    // From where to see the data when they are summed: 0, but the least of them if they are far from 0 beside their
    // spread, such as times since 1970. The rounding errors of their sums would be as large as their differences.
    // far: the spread beside which they are; up to 2^-10, sums lose three digits at the most.
    double origin(double far = 0x1p-10) const
    {
        const double spread = largest - least;
        return spread >= 0.0 && !is_wide(far) ? least : 0.0;
    }
    // Whether the origin is 0, and stays so whatever comes: most data show that at once.
    bool is_wide(double far = 0x1p-10) const { return !(largest - least < far * std::fabs(least)); }
};

// Values that differ by no more than this part of the spread of the data, or of the width of a class, are meant to be
// equal: end - start and 0.1 + 0.2 carry rounding errors.
inline constexpr double relative_blur = 1e-10;
// For waits: minutes between two days of a spreadsheet, such as 45000.351, have errors of that size, and to merge
// events that are really so close changes next to nothing.
inline constexpr double blur_of_waits = 1.5e-8;

// How far apart rounding errors may have moved equal values of some data; whole numbers have none. The distances to 0
// or the nearer end tell the spread, by the mean of their exponents: a far value, such as 1e30 for "never", hardly
// changes it.
inline double blur_of(std::ptrdiff_t n, const double x[], double part = relative_blur)
{
    if (std::all_of(x, x + n, [](double value) { return value == std::floor(value); })) return 0.0;
    Extent extent;
    for (std::ptrdiff_t i = 0; i < n; ++i)
        if (std::isfinite(x[i])) extent.add(x[i]);
    // If only rounding errors tell them all apart, the spread is that from 0.
    constexpr double errors = 4e-13;  // of their size: milliseconds are 6e-13 of the seconds since 1970
    if (!(extent.largest - extent.least > errors * std::fabs(extent.least))) extent.add(0.0);
    double exponents = 0.0, count = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) {
        const double distance = std::min({std::fabs(x[i]), x[i] - extent.least, extent.largest - x[i]});
        if (!(distance > part * std::fabs(x[i]))) continue;  // it equals that end
        exponents += std::ilogb(distance);
        count += 1.0;
    }
    if (count > 0.0) return part * std::exp2(exponents / count);
    return part * extent.largest - part * extent.least;
}

// Where data are seen from, and in which unit.
struct Gauge {
    double origin = 0.0, unit = 1.0;

    double operator()(double value) const { return (value - origin) / unit; }
    double back(double seen) const { return seen * unit + origin; }
};
// A gauge that suits sums and squares.
inline Gauge gauge_for(std::ptrdiff_t n, const double x[])
{
    Extent extent;
    for (std::ptrdiff_t i = 0; i < n; ++i) extent.add(x[i]);
    const double origin = extent.origin();
    return {origin, unit_for_squares(std::max(std::fabs(extent.least - origin), std::fabs(extent.largest - origin)))};
}

// Moves the mean of some values by a share of the distance to another value, which it returns. The mean counts from an
// origin near the values: far from 0 its rounding errors would add up, or it would stand still.
inline double approach(double value, double share, double origin, double& mean)
{
    const double distance = (value - origin) - mean;
    mean += distance * share;
    return distance;
}

// A sum of squares, in the square of a unit.
struct SquaresInUnit {
    double sum, unit;

    double total() const { return sum * unit * unit; }  // 0 or infinite where that is out of range
};
inline SquaresInUnit squares_in_unit(std::ptrdiff_t n, Strided<const double> x)
{
    double largest = 0.0, sum = 0.0;
    walk(n, x, [&](double a) { largest = std::fmax(largest, std::fabs(a)); });
    const double unit = unit_for_squares(largest);
    walk(n, x, [&](double a) { sum += a / unit * (a / unit); });
    return {sum, unit};
}

}  // namespace xel::stats
