// Arithmetic on the library's complex record. Formulas and their order are fixed, since the kernels promise the same
// bits everywhere; the standard complex type multiplies and divides otherwise.
#pragma once

#include <cmath>
#include <cstdint>

#include "frame/machine.hpp"
#include "xel/types.h"

inline Complex operator+(Complex a, Complex b) { return {a.re + b.re, a.im + b.im}; }
inline Complex operator-(Complex a, Complex b) { return {a.re - b.re, a.im - b.im}; }
inline Complex operator-(Complex z) { return {-z.re, -z.im}; }
inline Complex operator*(Complex a, Complex b) { return {a.re * b.re - a.im * b.im, a.im * b.re + a.re * b.im}; }
inline Complex operator*(Complex z, double r) { return {z.re * r, z.im * r}; }
inline Complex operator*(double r, Complex z) { return z * r; }
inline bool operator==(Complex a, Complex b) { return a.re == b.re && a.im == b.im; }
inline Complex& operator+=(Complex& a, Complex b) { return a = a + b; }
inline Complex& operator-=(Complex& a, Complex b) { return a = a - b; }
inline Complex& operator*=(Complex& a, Complex b) { return a = a * b; }
inline Complex& operator*=(Complex& z, double r) { return z = z * r; }

// The divisor's smaller part is scaled by its larger one, which keeps its square from overflowing.
inline Complex operator/(Complex a, Complex b)
{
    const bool real_leads = std::fabs(b.re) > std::fabs(b.im);
    const double ratio = real_leads ? b.im / b.re : b.re / b.im;
    const double divisor = real_leads ? b.re + b.im * ratio : b.im + b.re * ratio;
    const Complex top = real_leads ? Complex{a.re + a.im * ratio, a.im - a.re * ratio}
                                   : Complex{a.re * ratio + a.im, a.im * ratio - a.re};
    const double reciprocal = 1.0 / divisor;
    // Divisors below the range of reciprocals divide directly.
    if (std::isinf(reciprocal) && divisor != 0.0) return {top.re / divisor, top.im / divisor};
    return top * reciprocal;
}
inline Complex& operator/=(Complex& a, Complex b) { return a = a / b; }

namespace xel {

// For functions that get a number by value and do little with it. It comes in two registers; to work on both parts at
// once the compiler would store them one by one and load them together, which stalls the processor for longer than all
// the rest takes.
inline Complex in_registers(Complex z)
{
#if defined(__x86_64__)
    asm("" : "+x"(z.re), "+x"(z.im));
#endif
    return z;
}

inline Complex conjugate(Complex z) { return {z.re, -z.im}; }
inline double argument(Complex z) { return std::atan2(z.im, z.re); }

inline double modulus(double x, double y)
{
    const double a = std::fabs(x), b = std::fabs(y);
    const double big = a >= b ? a : b, small = a >= b ? b : a;
    if (small == 0.0) return big;
    const double ratio = small / big;
    return big * std::sqrt(1.0 + ratio * ratio);
}
inline double modulus(Complex z) { return modulus(z.re, z.im); }

inline Complex square_root(Complex z)
{
    const double a = std::fabs(z.re);
    // Large values are halved, so that the modulus can't overflow.
    const double w =
        a > 1.0 ? std::sqrt(a / 2.0 + modulus(a / 2.0, z.im / 2.0)) : std::sqrt(a + modulus(a, z.im)) * std::sqrt(0.5);
    const double v = z.im != 0.0 ? z.im / (2.0 * w) : z.im;
    if (z.re >= 0.0) return {w, v};
    return z.im < 0.0 ? Complex{-v, -w} : Complex{v, w};  // v may have underflowed
}

inline Complex logarithm(Complex z) { return {std::log(modulus(z)), argument(z)}; }

inline Complex exponential(Complex z)
{
    const double e = std::exp(z.re);
    return {e * std::cos(z.im), e * std::sin(z.im)};
}

inline Complex power(Complex z, Integer n)
{
    Complex result{1.0, 0.0};
    for (std::uint32_t m = n < 0 ? -static_cast<std::uint32_t>(n) : static_cast<std::uint32_t>(n); m > 0; m >>= 1) {
        if (m & 1) result *= z;
        z *= z;
    }
    return n < 0 ? Complex{1.0, 0.0} / result : result;
}

inline double hyperbolic_cosine(double y)
{
    const double e = std::exp(y);
    return (e + 1.0 / e) / 2.0;
}

inline double hyperbolic_sine(double y)
{
    const double e = std::expm1(std::fabs(y));
    const double magnitude = std::isinf(e) ? e : (e + e / (e + 1.0)) / 2.0;
    return y < 0.0 ? -magnitude : magnitude;
}

inline Complex sine(Complex z)
{
    return {std::sin(z.re) * hyperbolic_cosine(z.im), std::cos(z.re) * hyperbolic_sine(z.im)};
}

inline Complex cosine(Complex z)
{
    return {std::cos(z.re) * hyperbolic_cosine(z.im), -std::sin(z.re) * hyperbolic_sine(z.im)};
}

inline Complex tangent(Complex z)
{
    const double s = std::sin(z.re), c = std::cos(z.re);
    // Far from the real axis the tangent is i or -i but for a real part that dies out.
    if (std::fabs(z.im) > 20.0) return {4.0 * s * c * std::exp(-2.0 * std::fabs(z.im)), std::copysign(1.0, z.im)};
    // Half of cos 2x + cosh 2y, without its cancellation near the poles.
    const double sh = hyperbolic_sine(z.im), ch = hyperbolic_cosine(z.im);
    const double d = c * c + sh * sh;
    return {s * c / d, sh * ch / d};
}

}  // namespace xel
