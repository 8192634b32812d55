// The incomplete gamma ratios where a is large and x near it.
#pragma once

namespace xel {

// t - ln(1 + t) for t > -1, without the cancellation near 0.
double log_remainder(double t);

// x^a e^-x over its largest value, a^a e^-a, for a >= 8.
double peak_fraction(double a, double x);

// The smaller of P(a, x) and Q(a, x) by Temme's uniform expansion: P for x < a, Q otherwise. 0 where the logarithm of
// its exponential is below log_safe.
double uniform_tail(double a, double x, double tolerance, double log_safe);

// The correction series of that expansion.
double uniform_series(double eta, double a, double tolerance);

}  // namespace xel
