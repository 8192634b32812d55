// Complex values beyond the range of a double, which Bessel functions pass through on the way to ordinary results. With
// them no method needs to know how near to the ends of the range its values are.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "frame/complex.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {

// The functions with these names below stand beside the shared ones.
using xel::conjugate;
using xel::exponential;

inline constexpr double ln2 = 0.69314718055994530942;

// value 2^power. Most are ordinary numbers and have power 0.
struct WideComplex {
    Complex value;
    std::int64_t power = 0;
};

inline Complex times_power_of_two(Complex z, std::int64_t power)
{
    if (power == 0) return z;
    const int exponent = static_cast<int>(std::clamp<std::int64_t>(power, -5000, 5000));
    return {std::scalbn(z.re, exponent), std::scalbn(z.im, exponent)};
}

// The value as an ordinary number, if it is known to be in range or negligible.
inline Complex narrow(WideComplex w) { return times_power_of_two(w.value, w.power); }

// The same value with its larger part between 1 and 2, so that factors can follow.
inline WideComplex normalised(WideComplex w)
{
    const double size = std::max(std::fabs(w.value.re), std::fabs(w.value.im));
    if (size == 0.0 || !std::isfinite(size)) return w;
    const int exponent = std::ilogb(size);
    return {times_power_of_two(w.value, -exponent), w.power + exponent};
}

inline WideComplex operator*(WideComplex a, WideComplex b) { return {a.value * b.value, a.power + b.power}; }
inline WideComplex operator*(WideComplex a, Complex b) { return {a.value * b, a.power}; }
inline WideComplex operator*(WideComplex a, double b) { return {a.value * b, a.power}; }
inline WideComplex conjugate(WideComplex w) { return {conjugate(w.value), w.power}; }

inline WideComplex operator+(WideComplex a, WideComplex b)
{
    if (a.power == b.power) return {a.value + b.value, a.power};
    a = normalised(a);
    b = normalised(b);
    if (b.value == Complex{0.0, 0.0} || (a.power > b.power && !(a.value == Complex{0.0, 0.0})))
        return {a.value + times_power_of_two(b.value, b.power - a.power), a.power};
    return {b.value + times_power_of_two(a.value, a.power - b.power), b.power};
}

// e^(a + b), without the rounding error of the sum, which would grow with its size.
inline WideComplex wide_exponential(Complex a, Complex b = {0.0, 0.0})
{
    constexpr double ln2_start = 0x1.62e42feep-1, ln2_rest = 0x1.a39ef35793c76p-33;  // power * ln2_start is exact
    constexpr double farthest = 1e17;

    const Split re = exact_sum(a.re, b.re), im = exact_sum(a.im, b.im);
    const Waves w = nudged(waves(im.value), im.rest);
    if (std::fabs(re.value) < 300.0) {
        const double e = exponential(re);
        return {{e * w.cos, e * w.sin}};
    }
    if (!(std::fabs(re.value) < farthest))
        return {{w.cos, w.sin}, static_cast<std::int64_t>(std::copysign(farthest, re.value))};
    const double power = std::nearbyint(re.value / ln2);
    const double e = std::exp(((re.value - power * ln2_start) - power * ln2_rest) + re.rest);
    return {{e * w.cos, e * w.sin}, static_cast<std::int64_t>(power)};
}

// z^a for z != 0 and a >= 0. The error grows with a, but not with the logarithm of z as that of e^(a ln z).
inline WideComplex wide_power(WideComplex z, double a)
{
    const WideComplex base = normalised(z);
    const double whole = std::trunc(a), fraction = a - whole;
    WideComplex result{{1.0, 0.0}}, square = base;
    for (auto n = static_cast<std::uint64_t>(whole); n > 0; n >>= 1) {
        if (n & 1) result = normalised(result * square);
        square = normalised(square * square);
    }
    if (fraction == 0.0) return result;

    const Split power = exact_product(static_cast<double>(base.power), fraction);
    const double nearest = std::nearbyint(power.value);
    const Complex rest = logarithm(base.value) * fraction;
    const double rest_of_power = ((power.value - nearest) + power.rest) * ln2;
    result.power += static_cast<std::int64_t>(nearest);
    return result * exponential(Complex{rest.re + rest_of_power, rest.im});
}

}  // namespace xel::special
