#include "special/theta.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {
namespace {

// Up to this nome, e^-pi, the series in powers of q ends soonest; beyond it, Jacobi's transformed one. Each then takes
// few terms, and none cancels.
constexpr double self_dual_nome = 0.043213918263772249774;

// sqrt(pi / L) e^-exponent, L = -ln q. The exponential comes in two halves, since it underflows before the product
// does.
double transformed_factor(double log_q, double exponent)
{
    const double half = std::exp(-0.5 * exponent);
    return half * std::sqrt(pi / log_q) * half;
}

// theta_3, which is even, for 0 <= x <= 1/2 and q < 1.
double even_theta(double x, double q)
{
    if (q <= self_dual_nome) {
        const double c1 = waves_of_pi_times(2.0 * x).cos, c2 = 2.0 * c1 * c1 - 1.0, c3 = (2.0 * c2 - 1.0) * c1;
        const double q2 = q * q, q4 = q2 * q2;
        return 1.0 + 2.0 * q * (c1 + q * q2 * (c2 + q * q4 * c3));
    }
    // The sum of e^(-a (n + x)^2) over all n, a = pi^2 / L, divided by the term of n = 0: those of n = -1 and 1 are
    // left and right, and the others are powers of these.
    const double log_q = -std::log(q), a = pi * pi / log_q;
    const double left = std::exp(-a * (1.0 - 2.0 * x)), right = std::exp(-a * (1.0 + 2.0 * x));
    const double left2 = left * left, right2 = right * right, both = left * right;
    const double rest = left + right + both * (left2 + right2 + both * both * (left2 * left + right2 * right));
    return transformed_factor(log_q, a * x * x) * (1.0 + rest);
}

// How far x is from the nearest point where the function is largest in modulus, and from the nearest one half-way
// between these, where theta_1 and theta_2 are 0. Each is exact where it is small.
struct Place {
    double from_maximum, from_zero;
    bool negative;
};
Place locate(Integer k, double x)
{
    const double reduced = std::remainder(x, 2.0), distance = std::fabs(reduced);
    const double from_integer = distance > 0.5 ? 1.0 - distance : distance, from_half = 0.5 - from_integer;
    if (k == 2 || k == 3) return {from_integer, from_half, k == 2 && distance > 0.5};
    return {from_half, from_integer, k == 1 && std::signbit(reduced)};
}

// theta_1 between 0 and 1, or theta_2 between -1/2 and 1/2, for q < 1.
double odd_theta(const Place& at, double q)
{
    const double x = at.from_zero;
    if (q <= self_dual_nome) {
        const double s1 = waves_of_pi_times(x).sin, t = 2.0 - 4.0 * s1 * s1;
        const double s3 = t + 1.0, s5 = t * s3 - 1.0, s7 = t * s5 - s3;  // sin 3 pi x, ..., over sin pi x
        const double q2 = q * q, q4 = q2 * q2;
        return 2.0 * std::sqrt(std::sqrt(q)) * s1 * (1.0 - q2 * (s3 - q4 * (s5 - q2 * q4 * s7)));
    }
    // The sum of (-1)^n e^(-a (n + 1/2 - x)^2), divided by the term of n = 0: those of n = -1 and 1 are left and right.
    // The terms of n and -1 - n nearly cancel for small x; 1 - left is taken out of all these pairs.
    const double log_q = -std::log(q), a = pi * pi / log_q;
    const double left = std::exp(-2.0 * a * x), right = std::exp(-2.0 * a * (1.0 - x));
    const double left2 = left * left, right2 = right * right, both = left * right;
    const double p3 = 1.0 + left + left2, p5 = p3 + left2 * (left + left2), p7 = p5 + left2 * left2 * (left + left2);
    const double sum = 1.0 - right * p3 + right2 * both * (p5 - right * both * both * p7);
    return transformed_factor(log_q, a * at.from_maximum * at.from_maximum) * -std::expm1(-2.0 * a * x) * sum;
}

}  // namespace

Theta theta(Integer k, double x, double q)
{
    if (!std::isfinite(x) || std::isnan(q)) return {x - x + q};

    const bool odd = k == 1 || k == 2;
    const Place at = locate(k, x);
    if (q == 1.0) {
        if (at.from_maximum != 0.0) return {0.0};
        if (odd) return {0.0, Theta::undefined};
        return {largest_double, Theta::infinite};
    }
    if (!odd) return {even_theta(at.from_maximum, q)};
    return {at.negative ? -odd_theta(at, q) : odd_theta(at, q)};
}

}  // namespace xel::special
