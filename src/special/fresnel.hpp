// The Fresnel integrals beyond 3.
#pragma once

#include <cmath>

#include "special/exact_arguments.hpp"
#include "special/fresnel_tables.hpp"

namespace xel::special {

// pi x^2 / 2 less whole turns, for x up to 1e16. x^2, in quarter turns, is kept exact until the turns are gone.
inline double fresnel_phase(double x)
{
    const auto within_turn = [](double quarters) { return quarters - 4.0 * std::nearbyint(0.25 * quarters); };
    const Split square = exact_square(x);
    return 0.5 * pi * (within_turn(square.value) + within_turn(square.rest));
}

// S(x) = 1/2 - f cos - g sin and C(x) = 1/2 + f sin - g cos, of the phase.
struct FresnelWaves {
    double f, g;
    Waves phase;
};
inline FresnelWaves fresnel_waves(double x)
{
    const double v = 9.0 / (x * x), w = v * v;
    return {fresnel_f(w) / x, fresnel_g(w) / (x * x * x), waves(fresnel_phase(x))};
}

inline constexpr double fresnel_constant_from = 1e16;  // from here on the integrals are 1/2

}  // namespace xel::special
