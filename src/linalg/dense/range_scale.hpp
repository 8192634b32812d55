// The power of two that brings a matrix into a range in which its eigenvalue computation is safe.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"

namespace xel {

// The power of two that brings a norm between rmin and rmax; 1 for a norm that is there, and for 0 and NaN, which
// nothing helps.
inline double range_scale(double norm, double rmin, double rmax)
{
    // 1 + log2(a / b), rounded down; the reciprocal of the power stays a normalised number.
    const auto steps = [](double a, double b) {
        if (std::isinf(a)) return 1021;
        int a_exponent, b_exponent;
        const double a_digits = std::frexp(a, &a_exponent), b_digits = std::frexp(b, &b_exponent);
        return std::min(1021, a_exponent - b_exponent + (a_digits >= b_digits));
    };
    if (norm > rmax) return std::ldexp(1.0, -steps(norm, rmax));
    if (norm < rmin && norm > 0.0) return std::ldexp(1.0, steps(rmin, norm));
    return 1.0;
}

// The factor that makes the largest element at least 1, but so that its square is far from overflow.
inline double safe_scale(double largest_element)
{
    return range_scale(largest_element, 1.0, std::sqrt(precision / smallest));
}

}  // namespace xel
