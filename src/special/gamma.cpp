// Tables from 1 to 8; Stirling's formula above, the recurrence and the reflection formula below.
#include "special/gamma.hpp"

#include <cmath>

#include "special/exact_arguments.hpp"
#include "special/gamma_tables.hpp"

namespace xel::special {

double stirling_factor(double x) { return gamma_stirling(8.0 / x); }

double gamma_function(double x)
{
    if (x < 0.0) return pi / (waves_of_pi_times(x).sin * factorial(-x));
    if (x < 1.0) return gamma_middle(1.0 + x) / x;
    if (x <= 8.0) return gamma_middle(x);

    // x^(x - 1/2) alone would overflow.
    const double root_of_power = std::pow(x, 0.5 * x - 0.25);
    return stirling_factor(x) * std::exp(-x) * root_of_power * root_of_power;
}

double factorial(double x) { return x < 1.0 ? gamma_middle(1.0 + x) : x * gamma_function(x); }

double log_gamma(double x)
{
    // The zeros at 1 and 2 stand as factors, which keeps the digits near them.
    if (x < 1.0) return x * (x - 1.0) * log_gamma_ratio(1.0 + x) - std::log(x);
    if (x <= 8.0) return (x - 1.0) * (x - 2.0) * log_gamma_ratio(x);

    constexpr double constant = 0.41893853320467274178;  // (ln(2 pi) - 1) / 2
    const double v = 8.0 / x;
    return (x - 0.5) * (std::log(x) - 1.0) + (constant + log_gamma_stirling(v * v) / x);
}

double psi(double x)
{
    if (x < 1.0) return psi(1.0 + x) - 1.0 / x;
    if (x > 8.0) return std::log(x) - log_minus_psi(x);

    constexpr double zero = 0x1.762d86356be3fp0, zero_rest = 0x1.b86a722197829p-54;
    return ((x - zero) - zero_rest) * psi_ratio(x);
}

double log_minus_psi(double x)
{
    // Every term of the recurrence 1/x - ln(1 + 1/x) is positive.
    double sum = 0.0;
    for (; x <= 8.0; x += 1.0) sum += 1.0 / x - std::log1p(1.0 / x);
    const double v = 8.0 / x;
    return sum + (0.5 + psi_rest(v * v) / x) / x;
}

}  // namespace xel::special
