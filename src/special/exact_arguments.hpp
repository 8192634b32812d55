// Exponentials, sines and cosines of arguments whose rounding error would show: an error in the last place of z moves
// e^z by z units in the last place, and the phase of a fast wave altogether.
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

#include "frame/machine.hpp"

namespace xel::special {

// A number kept as the sum of its nearest double and the rest.
struct Split {
    double value, rest;
};

// a b without rounding error, for factors whose product neither overflows nor gets near the smallest numbers.
inline Split exact_product(double a, double b)
{
    const auto leading_half = [](double x) {
        return std::bit_cast<double>(std::bit_cast<std::uint64_t>(x) & ~std::uint64_t{0x7ffffff});
    };
    const double a1 = leading_half(a), a2 = a - a1;
    const double b1 = leading_half(b), b2 = b - b1;
    const double product = a * b;
    return {product, ((a1 * b1 - product) + a1 * b2 + a2 * b1) + a2 * b2};
}
inline Split exact_square(double x) { return exact_product(x, x); }

// a + b without rounding error.
inline Split exact_sum(double a, double b)
{
    const double sum = a + b, part = sum - a;
    return {sum, (a - (sum - part)) + (b - part)};
}

inline double exponential(Split x)
{
    const double e = std::exp(x.value);
    return e + e * x.rest;
}
inline Split operator-(Split x) { return {-x.value, -x.rest}; }

// The sine and cosine of one angle.
struct Waves {
    double sin, cos;
};

// One call to the mathematical library gives sine and cosine. Inlined, the compiler would turn cos |x| into cos x and
// make it two.
[[gnu::noinline]] inline Waves waves(double angle) { return {std::sin(angle), std::cos(angle)}; }

// Sine and cosine of a + b, from those of a and of b.
inline Waves turned(Waves a, Waves b) { return {a.sin * b.cos + a.cos * b.sin, a.cos * b.cos - a.sin * b.sin}; }

// Sine and cosine of an angle moved by a rounding error.
inline Waves nudged(Waves w, double by) { return {w.sin + by * w.cos, w.cos - by * w.sin}; }

inline Waves waves(Split angle) { return turned(waves(angle.value), waves(angle.rest)); }

// Sine and cosine of pi x: x is reduced exactly, before pi comes in with more digits than a double has.
inline Waves waves_of_pi_times(double x)
{
    constexpr double pi_rest = 1.2246467991473531772e-16;

    const double within_turn = x - 2.0 * std::nearbyint(0.5 * x);
    const double quarters = std::nearbyint(2.0 * within_turn);
    const double r = within_turn - 0.5 * quarters;
    Split angle = exact_product(pi, r);
    angle.rest += pi_rest * r;
    const Waves w = nudged(waves(angle.value), angle.rest);
    return quarters == 0.0  ? w
         : quarters == 1.0  ? Waves{w.cos, -w.sin}
         : quarters == -1.0 ? Waves{-w.cos, w.sin}
                            : Waves{-w.sin, -w.cos};
}

}  // namespace xel::special
