// What a template for real and complex numbers lacks on the real side.
#pragma once

#include <cmath>
#include <type_traits>

#include "frame/complex.hpp"

namespace xel {

inline double modulus(double x) { return std::fabs(x); }
inline double square_root(double x) { return std::sqrt(x); }
inline double logarithm(double x) { return std::log(x); }

template <class T>
constexpr T from_real(double x)
{
    if constexpr (std::is_same_v<T, Complex>) return {x, 0.0};
    else return x;
}

}  // namespace xel
