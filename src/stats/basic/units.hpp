// Units in which the squares of data are in range. They are powers of two, which change no digits.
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

// NaNs don't count.
inline double largest_size(std::ptrdiff_t n, const double x[])
{
    double largest = 0.0;
    for (std::ptrdiff_t i = 0; i < n; ++i) largest = std::fabs(x[i]) > largest ? std::fabs(x[i]) : largest;
    return largest;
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
