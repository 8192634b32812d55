// The Kelvin functions of the second kind beyond 1.
#pragma once

#include <cmath>

#include "special/exact_arguments.hpp"
#include "special/kelvin_tables.hpp"
#include "xel/types.h"

namespace xel::special {

inline constexpr double kelvin_limit = 997.26;  // where ker and kei end; e^(-x/sqrt 2) is about to underflow

// ker x + i kei x = K0(z), where z = u + iu and u = x/sqrt 2.
inline Complex decaying_kelvin(double x)
{
    constexpr double root_half = 0.70710678118654752440, root_half_rest = -4.8336466567264567e-17;
    Split u = exact_product(x, root_half);
    u.rest += x * root_half_rest;

    const Waves w = nudged(waves(u.value), u.rest);
    const double re = kelvin_decay_re(1.0 / x), im = kelvin_decay_im(1.0 / x);
    const double scale = 1.0 / std::sqrt(x), decay = exponential(-u);
    return {scale * (re * w.cos + im * w.sin) * decay, scale * (im * w.cos - re * w.sin) * decay};
}

}  // namespace xel::special
