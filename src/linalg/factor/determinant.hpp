// A determinant as it is collected from the pivots of a factorisation, beyond the range of a double.
#pragma once

#include <cmath>

#include "frame/real_or_complex.hpp"
#include "linalg/factor/working_scale.hpp"

namespace xel {

// mantissa * 2^exponent
template <class T>
struct ScaledDeterminant {
    T mantissa;
    Integer exponent = 0;

    // The exponent stays a multiple of 4, and the mantissa, or its larger part, between 1/16 and 1 (exclusive), but for
    // a pivot that is zero or not finite.
    void multiply(T pivot)
    {
        mantissa = mantissa * pivot;
        const double size = largest_part(mantissa);
        if (size == 0.0 || !std::isfinite(size)) return;
        const int digits = std::ilogb(size) + 1, power = 4 * (digits > 0 ? (digits + 3) / 4 : digits / 4);
        mantissa = times_power_of_two(mantissa, -power);
        exponent += power;
    }
};

}  // namespace xel
