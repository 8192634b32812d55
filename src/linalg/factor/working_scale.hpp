// Powers of two, which change no digits.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/complex.hpp"

namespace xel {

inline double times_power_of_two(double x, int power) { return std::ldexp(x, power); }
inline Complex times_power_of_two(Complex z, int power) { return {std::ldexp(z.re, power), std::ldexp(z.im, power)}; }

// The one that takes a matrix with this largest element to where the squares and the rounding errors of its elements
// are in range as well. 1 if it is there already, and for a zero, an infinity or a NaN. Its reciprocal is exact.
inline double working_scale(double largest_element)
{
    if (largest_element > 0x1p-300 && largest_element < 0x1p400) return 1.0;
    if (!(largest_element > 0.0 && std::isfinite(largest_element))) return 1.0;
    return std::ldexp(1.0, std::clamp(-std::ilogb(largest_element), -1000, 1000));
}

}  // namespace xel
