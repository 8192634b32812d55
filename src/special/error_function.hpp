// The error function and its relatives.
#pragma once

#include <cmath>

#include "special/error_function_tables.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {

// e^(x^2) erfc x for x >= 0.
inline double scaled_error_function(double x)
{
    if (x <= 8.0) return erfc_scaled(x);
    const double v = 8.0 / x;
    return erfc_scaled_tail(v * v) / x;
}

// erfc x where it is far from 1, with its square as exactly as it is known. It ends at 0, and at 2 where it rounds to
// it.
inline double error_tail(double x, Split square)
{
    if (x >= 26.6) return 0.0;
    if (x <= -6.25) return 2.0;
    const double tail = exponential(-square) * scaled_error_function(std::fabs(x));
    return x < 0.0 ? 2.0 - tail : tail;
}

inline double error_function(double x)
{
    const double a = std::fabs(x);
    if (a <= 1.0) return x * erf_over_x(x * x);
    return std::copysign(1.0 - error_tail(a, exact_square(a)), x);
}

inline double complementary_error_function(double x)
{
    if (x >= -1.0 && x <= 0.5) return 1.0 - x * erf_over_x(x * x);
    if (x > 0.5 && x <= 2.0) return erfc_middle(x);
    return error_tail(x, exact_square(x));
}

// P(X > x), X a standard normal variable.
inline double normal_tail(double x)
{
    const double y = x * std::sqrt(0.5);
    if (std::fabs(y) < 0.5) return 0.5 - 0.5 * y * erf_over_x(y * y);
    // x^2 / 2, not y^2: the rounding error of y would show x^2 times.
    const Split square = exact_square(x);
    return 0.5 * error_tail(y, {0.5 * square.value, 0.5 * square.rest});
}

}  // namespace xel::special
