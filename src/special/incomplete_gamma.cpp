#include "special/incomplete_gamma.hpp"

#include <cmath>

#include "frame/machine.hpp"
#include "special/error_function.hpp"
#include "special/exact_arguments.hpp"
#include "special/gamma.hpp"
#include "special/gamma_tables.hpp"

namespace xel::special {
namespace {

constexpr double failed = -1.0;

double flushed(double ratio) { return ratio < smallest ? 0.0 : ratio; }

// P by its power series, for x not much above a.
double power_series(double a, double x, double tolerance)
{
    double sum = 1.0, term = 1.0;
    for (int n = 1; n <= most_gamma_terms; ++n) {
        term *= x / (a + n);
        sum += term;
        if (!(std::fabs(term) > tolerance * sum)) return flushed(leading_factor(a, x) * sum);
    }
    return failed;
}

// Q by Legendre's continued fraction, summed as a series, for larger x.
double continued_fraction(double a, double x, double tolerance)
{
    const double first = x + 1.0 - a;
    double sum = 1.0, term = 1.0, ratio = 0.0;
    double numerator = 0.0, numerator_step = 1.0 - a;
    double denominator = (x - 1.0 - a) * first, denominator_step = 4.0 * first;
    for (int k = 2; k <= most_gamma_terms; ++k) {
        numerator += numerator_step;
        numerator_step += 2.0;
        denominator += denominator_step;
        denominator_step += 8.0;
        const double scaled = (ratio + 1.0) * numerator;
        ratio = scaled / (denominator - scaled);
        term *= ratio;
        sum += term;
        if (!(std::fabs(term) > tolerance * sum)) return flushed(leading_factor(a, x) * a * sum / first);
    }
    return failed;
}

// Q for small x and a, from Gamma(a, x) = Gamma(a) - x^a/a + x^(a+1)/(a+1) - ... .
double small_argument_series(double a, double x, double tolerance)
{
    double sum = 1.0, term = 1.0;
    for (int j = 1; j <= most_gamma_terms; ++j) {
        term *= -(a + j) * x / ((j + 1.0) * (a + j + 1.0));
        sum += term;
        if (!(std::fabs(term) > tolerance * std::fabs(sum))) {
            // 1/a is taken out of the first two terms.
            const double difference = gamma_slope(a) - std::expm1(a * std::log(x)) / a;
            return a * (difference + std::pow(x, a + 1.0) * sum / (a + 1.0)) / factorial(a);
        }
    }
    return failed;
}

// One of P and Q; the other is 1 less value.
struct Ratio {
    double value;
    bool is_p;
};

Ratio directly_found(double a, double x, double tolerance)
{
    if (x == 0.0 && a > 0.0) return {0.0, true};
    if (a >= 20.0 && 0.7 * a <= x && x / 1.4 <= a) return {uniform_tail(a, x, tolerance, std::log(smallest)), x < a};
    if (a >= 2.55e305) return {0.0, x < a};

    const double series_from = x >= 0.25 ? x + 0.25 : std::log(0.5) / std::log(x);
    if (a > series_from) return {power_series(a, x, tolerance), true};
    if (x > 1.0) return {x + 1.0 - a > 0x1p511 ? 0.0 : continued_fraction(a, x, tolerance), false};
    return {small_argument_series(a, x, 0.01 * tolerance), false};
}

}  // namespace

double leading_factor(double a, double x)
{
    if (a >= 8.0) return peak_fraction(a, x) / (std::sqrt(a) * stirling_factor(a));
    const double root = std::exp(-0.5 * x);  // e^-x may leave the range of numbers that the product keeps
    return root == 0.0 ? 0.0 : root * std::pow(x, a) / factorial(a) * root;
}

GammaRatios incomplete_gamma(double a, double x, double tolerance)
{
    const Ratio found = directly_found(a, x, tolerance);
    const double other = 1.0 - found.value;
    return {found.is_p ? found.value : other, found.is_p ? other : found.value, found.value != failed};
}

double log_remainder(double t)
{
    return std::fabs(t) <= 0.5 ? t * t * log_remainder_over_square(t) : t - std::log1p(t);
}

double peak_fraction(double a, double x)
{
    // 1 + t would lose the digits of a small x.
    const double t = (x - a) / a, exponent = a * (t < -0.5 ? t - std::log(x / a) : log_remainder(t));
    if (!(exponent < 800.0)) return std::exp(-exponent);

    // (x/a)^a e^(a-x) has no large number whose rounding the exponential magnifies, but each factor may leave the range
    // that the product keeps: both are cut into equal parts.
    const double difference = a - x;
    double parts = 1.0;
    while (std::fabs(difference) + exponent > 600.0 * parts) parts *= 2.0;
    if (exponent <= 2.0 * parts) return std::exp(-exponent);

    const double ratio = x / a;
    const Split back = exact_product(ratio, a);
    const double ratio_rest = ((x - back.value) - back.rest) / x;
    const double difference_rest = x < a ? (a - difference) - x : a - (x + difference);
    double result =
        std::pow(ratio, a / parts) * exponential({difference / parts, (a * ratio_rest + difference_rest) / parts});
    for (; parts > 1.0; parts *= 0.5) result *= result;
    return result;
}

double uniform_series(double eta, double a, double tolerance)
{
    // The power series in eta of the expansion's first coefficient function, from its term of degree 1 on.
    constexpr int last = 25;
    constexpr double d[last + 1] = {
        -0.3333333333333333,     0.08333333333333333,    -0.014814814814814815,   0.0011574074074074073,
        0.0003527336860670194,   -0.0001787551440329218, 3.919263178522438e-05,   -2.185448510679992e-06,
        -1.85406221071516e-06,   8.296711340953087e-07,  -1.7665952736826078e-07, 6.707853543401498e-09,
        1.0261809784240309e-08,  -4.382036018453353e-09, 9.14769958223679e-10,    -2.5514193994946248e-11,
        -5.830772132550426e-11,  2.4361948020667415e-11, -5.0276692801141755e-12, 1.1004392031956135e-13,
        3.371763262400985e-13,   -1.392388722418162e-13, 2.8534893807047445e-14,  -5.139111834242572e-16,
        -1.9752288294349442e-15, 8.099521156704561e-16};

    // b[k] = d[k] + (k + 2) b[k + 2] / a: all higher coefficient functions folded into one series.
    double b[last + 1];
    b[last] = d[last];
    b[last - 1] = d[last - 1];
    const double inverse = 1.0 / a;
    for (int k = last - 2; k >= 0; --k) b[k] = d[k] + (k + 2) * inverse * b[k + 2];

    double sum = b[0], power = 1.0;
    for (int k = 1; k <= last; ++k) {
        power *= eta;
        const double term = b[k] * power;
        sum += term;
        if (std::fabs(term) < tolerance * std::fabs(sum)) break;
    }
    return sum / (1.0 + b[1] / a);
}

double uniform_tail(double a, double x, double tolerance, double log_safe)
{
    const double sign = x < a ? -1.0 : 1.0;
    const double exponent = a * log_remainder((x - a) / a);
    if (-exponent < log_safe) return 0.0;
    const double eta = sign * std::sqrt(2.0 * exponent / a);
    const double normal = 0.5 * scaled_error_function(std::sqrt(exponent));
    return peak_fraction(a, x) * (normal + sign * uniform_series(eta, a, tolerance) / std::sqrt(2.0 * pi * a));
}

}  // namespace xel::special
