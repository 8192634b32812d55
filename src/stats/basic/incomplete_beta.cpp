#include "stats/basic/incomplete_beta.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "special/exact_arguments.hpp"
#include "special/gamma.hpp"
#include "special/incomplete_gamma.hpp"

namespace xel::stats {
namespace {

// P(X <= x) is wanted; mirrored, it is P(X > x) of the distribution with a and b exchanged.
struct Side {
    double a, b, x, y;
    double below;  // a - (a + b) x: positive below the mean

    Side mirrored() const { return {b, a, y, x, -below}; }
};

// Gamma(x) e^x / x^(x - 1/2)
double stirling_factor(double x)
{
    if (x >= 8.0) return special::stirling_factor(x);
    return special::gamma_function(x) * std::exp(x - (x - 0.5) * std::log(x));
}

// ln of the largest value of x^a y^b over its value here.
double depth(const Side& s)
{
    // t - ln(1 + t); where t is far from 0, 1 + t itself is given.
    const auto remainder = [](double t, double ratio) {
        return std::fabs(t) <= 0.5 ? special::log_remainder(t) : t - std::log(ratio);
    };
    const double sum = s.a + s.b;
    return s.a * remainder(-s.below / s.a, s.x * (sum / s.a)) + s.b * remainder(s.below / s.b, s.y * (sum / s.b));
}

// x^a y^b / B(a, b)
double height(const Side& s, double depth)
{
    const double sum = s.a + s.b;
    return std::sqrt(s.a * (s.b / sum)) * std::exp(-depth) * stirling_factor(sum) /
           (stirling_factor(s.a) * stirling_factor(s.b));
}

// P(X <= x) over the height, below the mean: the continued fraction of Didonato and Morris (ACM TOMS 18, 1992). Near
// the mean it takes some sqrt(min(a, b)) steps, elsewhere a dozen.
double continued_fraction(const Side& s)
{
    double inverse = 1.0 / (s.a + 1.0);
    double beta = s.a * (s.below + 1.0) * inverse;
    const double first = beta;

    // Convergents of 1/(1 + c1/(1 + c2/(1 + ...))); two neighbours differ by the product of the c.
    double p_before = 0.0, p = 1.0, q_before = 1.0, q = 1.0, product = 1.0;
    for (double n = 1.0;; n += 1.0) {
        const double part = n * (s.b - n) * s.x * inverse;
        const double factor = (s.a + n - 1.0) * (s.a + s.b + n - 1.0) * s.x * inverse;
        inverse = 1.0 / (s.a + 2.0 * n + 1.0);
        const double next = n + part + (s.a + n) * (s.below + 1.0 + n * (1.0 + s.y)) * inverse;
        const double c = factor * part / (beta * next);
        beta = next;

        const double p_next = p + c * p_before, q_next = q + c * q_before;
        product *= c;
        if (!(std::fabs(product) > precision * std::fabs(p_next * q))) return p_next / (q_next * first);
        p_before = p, p = p_next;
        q_before = q, q = q_next;
    }
}

// P(X <= x) for large a and b: the integral of t^-a (1 - t)^-b / (t - x) along the vertical line through the saddle
// point t = a / (a + b), by the trapezoidal rule, which is as good as exact for such an integrand.
double saddle_point_integral(const Side& s, double depth)
{
    constexpr double step = 0.7;
    const double sum = s.a + s.b, width = std::sqrt(s.a * (s.b / sum));
    const double z = s.below / width;  // in standard deviations below the mean
    const double u_to_v = width / s.a, u_to_w = width / s.b;

    // ln(1 + iv) less the terms of degree 1 and 2, which make up the bell curve.
    struct Rest {
        double re, im;
    };
    const auto rest = [](double v) -> Rest {
        const double q = v * v;
        return {q * q * (1.0 / 4 - q * (1.0 / 6 - q * (1.0 / 8 - q * (1.0 / 10 - q * (1.0 / 12))))),
                q * v * (1.0 / 3 - q * (1.0 / 5 - q * (1.0 / 7 - q * (1.0 / 9 - q * (1.0 / 11)))))};
    };
    double total = 0.0;
    for (double u = 0.5 * step; u < 9.0; u += step) {
        const Rest v = rest(u * u_to_v), w = rest(u * u_to_w);
        const double size = std::exp(s.a * v.re + s.b * w.re - 0.5 * u * u), phase = s.a * v.im - s.b * w.im;
        total += size * (z * std::cos(phase) + u * std::sin(phase)) / (z * z + u * u);
    }
    // What the rule makes of the pole at t = x.
    const double pole = z < 2.0 * pi / step ? 1.0 / (1.0 + std::exp(2.0 * pi / step * z)) : 0.0;
    return pole + std::exp(-depth) * total * step / pi;
}

// The mean of psi(b + t) - psi(1 + t) for t from 0 to a < 0.1: ln(Gamma(a + b) / (Gamma(b) Gamma(1 + a))) / a without
// the cancellation. By Gauss's rule.
double mean_log_gamma_slope(double a, double b)
{
    constexpr double node[] = {0.046910077030668003601, 0.23076534494715845448, 0.5, 0.76923465505284154552,
                               0.95308992296933199640};
    constexpr double weight[] = {0.11846344252809454376, 0.23931433524968323402, 0.28444444444444444444,
                                 0.23931433524968323402, 0.11846344252809454376};
    double sum = b < 1.0 ? -std::log1p(a / b) / a : 0.0;  // psi(b) = psi(b + 1) - 1/b
    const double start = b < 1.0 ? b + 1.0 : b;
    for (int i = 0; i < 5; ++i)
        sum += weight[i] * (special::psi(start + a * node[i]) - special::psi(1.0 + a * node[i]));
    return sum;
}

// With a smaller a nearly everything lies near 0, and 1 less the lower tail would not be the upper one.
constexpr double heavy_end = 0.1;

bool is_near_heavy_end(const Side& s) { return s.a < heavy_end && s.x < 0.1 && (s.a + s.b) * s.x < 1.0; }

// P(X <= x) = x^a / (a B(a, b)) (1 + rest) for an a below heavy_end.
Tails near_heavy_end(double a, double b, double log_x, double rest)
{
    const double log_first = a * (log_x + mean_log_gamma_slope(a, b)), first = std::exp(log_first);
    const double lower = first + first * rest, upper = -std::expm1(log_first) - first * rest;
    return lower < upper ? tails_of_level(lower) : tails_of_level(upper).swapped();
}

// a times the sum of (1-b)(2-b)...(n-b) x^n / (n! (a + n)) over n >= 1.
double rest_near_heavy_end(const Side& s)
{
    double sum = 0.0, power = 1.0;
    for (double n = 1.0;; n += 1.0) {
        power *= (n - s.b) * s.x / n;
        const double term = s.a * power / (s.a + n);
        sum += term;
        if (!(std::fabs(term) > 0.1 * precision * std::fabs(sum))) return sum;
    }
}

Tails tails(const Side& s, double depth, double height)
{
    if (is_near_heavy_end(s)) return near_heavy_end(s.a, s.b, std::log(s.x), rest_near_heavy_end(s));
    if (s.below < 0.0 || is_near_heavy_end(s.mirrored())) return tails(s.mirrored(), depth, height).swapped();
    const double lower = std::min(s.a, s.b) > 1e4 ? saddle_point_integral(s, depth) : height * continued_fraction(s);
    return {lower, 1.0 - lower};
}

// ln B(a, b), without the difference of two large logarithms of gamma functions.
double log_beta(double a, double b)
{
    if (a > b) return log_beta(b, a);
    if (!(b >= 8.0)) return special::log_gamma(a) + special::log_gamma(b) - special::log_gamma(a + b);
    const double rest = std::log(special::stirling_factor(a + b) / special::stirling_factor(b));
    return special::log_gamma(a) - (a + b - 0.5) * std::log1p(a / b) - a * (std::log(b) - 1.0) - rest;
}

}  // namespace

BetaPoint beta_point(double a, double b, double x)
{
    // b x - a y, with all digits of a difference of large numbers.
    const special::Split first = special::exact_product(a, x), second = special::exact_product(b, x);
    const special::Split difference = special::exact_sum(first.value, -a);
    const special::Split total = special::exact_sum(difference.value, second.value);
    return {x, 1.0 - x, total.value + (total.rest + difference.rest + first.rest + second.rest)};
}

BetaPoint beta_point_of_odds(double a, double b, double odds)
{
    const double y = 1.0 / (1.0 + odds), x = odds < 1.0 ? odds * y : 1.0 / (1.0 + 1.0 / odds);
    return {x, y, b * x - a * y};
}

BetaPoint beta_point_of_f(double a, double b, double f)
{
    BetaPoint point = beta_point_of_odds(a, b, a / b * f);
    point.excess = a * ((f - 1.0) * point.y);  // with all digits of f
    return point;
}

BetaTails beta_tails(double a, double b, const BetaPoint& at)
{
    if (at.x == 0.0) return {{0.0, 1.0}, 0.0};
    if (at.y == 0.0) return {{1.0, 0.0}, 0.0};
    const Side side{a, b, at.x, at.y, -at.excess};
    const double deep = depth(side), high = height(side, deep);
    return {tails(side, deep, high), high};
}

Tails beta_tails_near_0(double a, double b, double log_x)
{
    if (a < heavy_end) return near_heavy_end(a, b, log_x, 0.0);
    return tails_of_level(std::exp(a * log_x - log_beta(a, b)) / a);
}

double beta_log_x(double a, double b, double p) { return (std::log(p * a) + log_beta(a, b)) / a; }

}  // namespace xel::stats
