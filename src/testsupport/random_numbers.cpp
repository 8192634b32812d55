/*
 * Turns the caller's four seeds into one 48-bit state, steps it by multiplication and writes it
 * back, so the seed array is the sole state and repeats a sequence exactly. The real and complex
 * draws are formulas on top of that step. They use up one or two numbers depending on the
 * distribution, which decides where the next draw continues.
 */
#include "testsupport/random_numbers.hpp"

#include <cmath>
#include <cstdint>

#include "frame/complex.hpp"
#include "frame/machine.hpp"

namespace xel::testsupport {

double next_uniform(Integer seed[])
{
    constexpr std::uint64_t multiplier = 34522712143931, limb = 0xfff;
    std::uint64_t x = 0;
    for (int i = 0; i < 4; ++i) x = (x << 12) + static_cast<std::uint32_t>(seed[i]);
    // The product may wrap at 64 bits: 2^48 divides 2^64, so the lower 48 bits are right all the
    // same.
    x *= multiplier;
    for (int i = 0; i < 4; ++i) seed[i] = static_cast<Integer>(x >> (36 - 12 * i) & limb);
    return static_cast<double>(x & 0xffffffffffff) * 0x1p-48;
}

double next_real(Integer distribution, Integer seed[])
{
    if (distribution == 1) return next_uniform(seed);
    if (distribution == 2) return 2.0 * next_uniform(seed) - 1.0;
    if (distribution != 3) return largest_double;
    // An odd last seed stays odd under the odd multiplier, so the number never becomes 0 and its
    // logarithm stays finite.
    const double radius = std::sqrt(-2.0 * std::log(next_uniform(seed)));
    return radius * std::cos(2.0 * pi * next_uniform(seed));
}

Complex next_complex(Integer distribution, Integer seed[])
{
    const double u = next_uniform(seed);
    if (distribution == 5) return {std::cos(2.0 * pi * u), std::sin(2.0 * pi * u)};
    const double v = next_uniform(seed);
    if (distribution == 1) return {u, v};
    if (distribution == 4) {
        const double radius = std::sqrt(-2.0 * std::log(u)), angle = 2.0 * pi * v;
        return {radius * std::cos(angle), radius * std::sin(angle)};
    }
    const Complex z{2.0 * u - 1.0, 2.0 * v - 1.0};
    const double size = modulus(z);
    return distribution == 3 && size > 1.0 ? Complex{z.re / size, z.im / size} : z;
}

}  // namespace xel::testsupport
