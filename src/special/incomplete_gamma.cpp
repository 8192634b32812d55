#include "special/incomplete_gamma.hpp"

#include <cmath>

#include "special/error_function.hpp"
#include "special/exact_arguments.hpp"
#include "special/gamma_tables.hpp"

double xel::log_remainder(double t)
{
    return std::fabs(t) <= 0.5 ? t * t * log_remainder_over_square(t) : t - std::log1p(t);
}

double xel::peak_fraction(double a, double x)
{
    const double exponent = a * log_remainder((x - a) / a);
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

double xel::uniform_series(double eta, double a, double tolerance)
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

double xel::uniform_tail(double a, double x, double tolerance, double log_safe)
{
    const double sign = x < a ? -1.0 : 1.0;
    const double exponent = a * log_remainder((x - a) / a);
    if (-exponent < log_safe) return 0.0;
    const double eta = sign * std::sqrt(2.0 * exponent / a);
    const double normal = 0.5 * scaled_error_function(std::sqrt(exponent));
    return peak_fraction(a, x) * (normal + sign * uniform_series(eta, a, tolerance) / std::sqrt(2.0 * pi * a));
}
