// g01gbz_f: Gamma(x + 1/2) / Gamma(x).
#include <cmath>

#include "special/gamma.hpp"
#include "xel/internal/g01.h"

using namespace xel::special;

// Divides gamma functions below 8; from there it uses Stirling forms with the large powers
// cancelled, which keeps both from overflowing.
double g01gbz_f(double x)
{
    if (x < 0.5) return 0.0;
    if (x < 8.0) return gamma_function(x + 0.5) / gamma_function(x);
    return std::sqrt(x) * std::exp(x * std::log1p(0.5 / x) - 0.5) * stirling_factor(x + 0.5) / stirling_factor(x);
}
