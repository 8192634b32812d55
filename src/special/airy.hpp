// The Airy functions above 4 and below -8, where they grow, decay and oscillate with zeta = (2/3) |x|^(3/2).
#pragma once

#include <cmath>

#include "special/airy_tables.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {

// zeta with its rounding error; zeta reaches 10^16.
inline Split airy_zeta(double x)
{
    const double root = std::sqrt(x);
    const Split square = exact_square(root);
    const double root_rest = ((x - square.value) - square.rest) / (2.0 * root);
    Split twice = exact_product(2.0 * x, root);
    twice.rest += 2.0 * x * root_rest;

    const double third = twice.value / 3.0;
    const Split back = exact_product(3.0, third);
    return {third, ((twice.value - back.value) - back.rest + twice.rest) / 3.0};
}

inline double fourth_root(double x) { return std::sqrt(std::sqrt(x)); }

// e^-zeta and e^zeta times the value of a table in 5/zeta.
template <const auto& table>
double airy_decaying(double x)
{
    const Split zeta = airy_zeta(x);
    return exponential(-zeta) * table(5.0 / zeta.value);
}
template <const auto& table>
double airy_growing(double x)
{
    const Split zeta = airy_zeta(x);
    return exponential(zeta) * table(5.0 / zeta.value);
}

// p sin(theta) - q cos(theta) and p cos(theta) + q sin(theta), where theta = zeta + pi/4 and x is the distance from 0.
template <const auto& p, const auto& q>
double airy_sine(double x)
{
    const Split zeta = airy_zeta(x);
    const Waves w = waves(zeta);
    const double v = 15.0 / zeta.value;
    return (p(v * v) * (w.sin + w.cos) - v * q(v * v) * (w.cos - w.sin)) * std::sqrt(0.5);
}
template <const auto& p, const auto& q>
double airy_cosine(double x)
{
    const Split zeta = airy_zeta(x);
    const Waves w = waves(zeta);
    const double v = 15.0 / zeta.value;
    return (p(v * v) * (w.cos - w.sin) + v * q(v * v) * (w.sin + w.cos)) * std::sqrt(0.5);
}

}  // namespace xel::special
