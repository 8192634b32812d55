// The modified Bessel functions of orders 0 and 1.
#pragma once

#include <cmath>

#include "special/modified_bessel_tables.hpp"

namespace xel::special {

inline constexpr double i_overflow = 711.6;       // I0 and I1 are refused beyond
inline constexpr double k_underflow = 705.1;      // K0 and K1 are 0 from here on
inline constexpr double k1_overflow = 2.23e-308;  // K1 is refused up to here

// A function without its exponential factor, from its table: I0 and I1 for x >= 4, K0 and K1 for x >= 1.
template <const auto& table>
double scaled_bessel(double x)
{
    return table(1.0 / x) / std::sqrt(x);
}

// I0(x) and I1(x) for x >= 4. The exponential comes in two halves, since it overflows before they do.
template <const auto& table>
double growing_bessel(double x)
{
    const double half = std::exp(0.5 * x);
    return half * scaled_bessel<table>(x) * half;
}

// K0(x) and K1(x) for 0 < x <= 1.
inline double small_k0(double x) { return k0_regular(x * x) - std::log(x) * i0_of_square(x * x); }
inline double small_k1(double x)
{
    return 1.0 / x + x * (k1_regular(x * x) + std::log(x) * i1_over_x_of_square(x * x));
}

}  // namespace xel::special
