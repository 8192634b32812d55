// The gamma function and its logarithmic derivative.
#pragma once

namespace xel::special {

double gamma_function(double x);  // x not a pole
double factorial(double x);       // Gamma(x + 1) for x >= 0, without the rounding error of x + 1
double log_gamma(double x);       // x > 0
double psi(double x);             // x > 0
double log_minus_psi(double x);   // ln x - psi(x), x > 0, without the cancellation

// Gamma(x) e^x / x^(x - 1/2) for x >= 8; tends to sqrt(2 pi).
double stirling_factor(double x);

}  // namespace xel::special
