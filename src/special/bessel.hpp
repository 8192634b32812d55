// The Bessel functions of orders 0 and 1 beyond 8, in Hankel's form.
#pragma once

#include <cmath>

#include "special/bessel_tables.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {

inline constexpr double bessel_limit = 1e16;  // beyond it neighbouring numbers lie a wave apart
inline constexpr double two_over_pi = 2.0 / pi;

inline double hankel_amplitude(double x) { return std::sqrt(two_over_pi / x); }

// (P in_phase + Q quadrature) / sqrt(pi x), with the tables P and Q.
template <const auto& P, const auto& Q>
double hankel_sum(double x, double in_phase, double quadrature)
{
    const double v = 8.0 / x, u = v * v;
    return (P(u) * in_phase + v * Q(u) * quadrature) * (1.0 / std::sqrt(pi * x));
}

// sqrt(2/(pi x)) (P cos(x - pi/4) - Q sin(x - pi/4)), and the same with P sin + Q cos. The phase is expanded, since
// x - pi/4 itself would lose the last digits of x.
template <const auto& P, const auto& Q>
double hankel_cosine(double x)
{
    const Waves w = waves(x);
    return hankel_sum<P, Q>(x, w.cos + w.sin, w.cos - w.sin);
}
template <const auto& P, const auto& Q>
double hankel_sine(double x)
{
    const Waves w = waves(x);
    return hankel_sum<P, Q>(x, w.sin - w.cos, w.cos + w.sin);
}

}  // namespace xel::special
