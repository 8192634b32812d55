// s14bac: the incomplete gamma ratios P(a, x) and Q(a, x).
#include <cmath>
#include <utility>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "special/gamma.hpp"
#include "special/gamma_tables.hpp"
#include "special/incomplete_gamma.hpp"
#include "xel/s14.h"

namespace {

constexpr Integer most_terms = 600;
constexpr double failed = -1.0;

// x^a e^-x / Gamma(a + 1)
double leading_factor(double a, double x)
{
    if (a >= 8.0) return xel::peak_fraction(a, x) / (std::sqrt(a) * xel::stirling_factor(a));
    const double decay = std::exp(-x);
    return decay == 0.0 ? 0.0 : std::pow(x, a) * decay / xel::factorial(a);
}

double flushed(double ratio) { return ratio < xel::smallest ? 0.0 : ratio; }

// P by its power series, for x not much above a.
double power_series(double a, double x, double tolerance)
{
    double sum = 1.0, term = 1.0;
    for (Integer n = 1; n <= most_terms; ++n) {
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
    for (Integer k = 2; k <= most_terms; ++k) {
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
    for (Integer j = 1; j <= most_terms; ++j) {
        term *= -(a + j) * x / ((j + 1.0) * (a + j + 1.0));
        sum += term;
        if (!(std::fabs(term) > tolerance * std::fabs(sum))) {
            // 1/a is taken out of the first two terms.
            const double difference = xel::gamma_slope(a) - std::expm1(a * std::log(x)) / a;
            return a * (difference + std::pow(x, a + 1.0) * sum / (a + 1.0)) / xel::factorial(a);
        }
    }
    return failed;
}

// One of P and Q; the other is 1 less it.
struct Ratio {
    double value;
    bool is_p;
};

Ratio incomplete_gamma(double a, double x, double tolerance)
{
    if (x == 0.0 && a > 0.0) return {0.0, true};
    if (a >= 20.0 && 0.7 * a <= x && x / 1.4 <= a)
        return {xel::uniform_tail(a, x, tolerance, std::log(xel::smallest)), x < a};
    if (a >= 2.55e305) return {0.0, x < a};

    const double series_from = x >= 0.25 ? x + 0.25 : std::log(0.5) / std::log(x);
    if (a > series_from) return {power_series(a, x, tolerance), true};
    if (x > 1.0) return {x + 1.0 - a > 0x1p511 ? 0.0 : continued_fraction(a, x, tolerance), false};
    return {small_argument_series(a, x, 0.01 * tolerance), false};
}

}  // namespace

void s14bac(double a, double x, double tol, double* p, double* q, XelError* fail)
{
    const xel::Report report("s14bac", fail);
    *p = *q = 0.0;
    if (a <= 0.0) return report.error<XE_REAL_ARG_LE>("a", "0.0", "a", a);
    if (x < 0.0) return report.error<XE_REAL_ARG_LT>("x", "0.0", "x", x);

    const double tolerance = tol > xel::precision && tol <= 1.0 ? tol : xel::precision;
    const Ratio ratio = incomplete_gamma(a, x, tolerance);
    if (ratio.value == failed) return report.error<XE_ALG_NOT_CONV>(most_terms);

    *p = ratio.value;
    *q = 1.0 - ratio.value;
    if (!ratio.is_p) std::swap(*p, *q);
    report.success();
}
