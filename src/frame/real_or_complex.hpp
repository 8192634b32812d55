// What lets one text serve real and complex numbers: the functions that a template calls on either.
#pragma once

#include <cmath>
#include <type_traits>

#include "frame/complex.hpp"

namespace xel {

template <class T>
inline constexpr T one = 1.0;
template <>
inline constexpr Complex one<Complex>{1.0, 0.0};

inline double conjugate(double x) { return x; }
inline double real_part(double x) { return x; }
inline double real_part(Complex z) { return z.re; }
inline double imaginary_part(double) { return 0.0; }
inline double imaginary_part(Complex z) { return z.im; }
inline bool is_zero(double x) { return x == 0.0; }
inline bool is_zero(Complex z) { return z.re == 0.0 && z.im == 0.0; }

inline double modulus(double x) { return std::fabs(x); }
inline double square_root(double x) { return std::sqrt(x); }
inline double logarithm(double x) { return std::log(x); }

// The square of the modulus.
inline double squared_size(double x) { return x * x; }
inline double squared_size(Complex z) { return z.re * z.re + z.im * z.im; }

// The larger of the absolute values of the parts; a NaN comes through.
inline double largest_part(double x) { return std::fabs(x); }
inline double largest_part(Complex z)
{
    const double a = std::fabs(z.re), b = std::fabs(z.im);
    return a >= b || std::isnan(a) ? a : b;
}

// A size that costs less than the modulus: the sum of the absolute values of the parts.
inline double rough_size(double x) { return std::fabs(x); }
inline double rough_size(Complex z) { return std::fabs(z.re) + std::fabs(z.im); }

inline double times_power_of_two(double x, int power) { return std::ldexp(x, power); }
inline Complex times_power_of_two(Complex z, int power) { return {std::ldexp(z.re, power), std::ldexp(z.im, power)}; }

inline Complex as_complex(double x) { return {x, 0.0}; }
inline Complex as_complex(Complex z) { return z; }
template <class T>
constexpr T from_real(double x)
{
    if constexpr (std::is_same_v<T, Complex>) return {x, 0.0};
    else return x;
}

}  // namespace xel
