// The incomplete gamma function, and the pieces of its expansion for large a.
#pragma once

#include "frame/machine.hpp"

namespace xel::special {

// P(a, x), the integral of t^(a-1) e^-t from 0 to x divided by Gamma(a), and Q(a, x), the rest of it up to infinity.
// The smaller one has its own digits, which 1 less the other would lose.
struct GammaRatios {
    double p, q;
    bool converged;  // false where most_gamma_terms terms don't reach the tolerance
};
inline constexpr int most_gamma_terms = 600;
GammaRatios incomplete_gamma(double a, double x, double tolerance = precision);  // a > 0, x >= 0

// x^a e^-x / Gamma(a + 1) = P(a, x) - P(a + 1, x); for a whole a the probability of a under Poisson's law of mean x.
double leading_factor(double a, double x);

// t - ln(1 + t) for t > -1, without the cancellation near 0.
double log_remainder(double t);

// x^a e^-x over its largest value, a^a e^-a, for a >= 8.
double peak_fraction(double a, double x);

// The smaller of P(a, x) and Q(a, x) by Temme's uniform expansion: P for x < a, Q otherwise. 0 where the logarithm of
// its exponential is below log_safe.
double uniform_tail(double a, double x, double tolerance, double log_safe);

// The correction series of that expansion.
double uniform_series(double eta, double a, double tolerance);

}  // namespace xel::special
