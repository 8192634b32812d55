#include "stats/basic/distributions.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/incomplete_beta.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// A number of degrees of freedom that is so much larger than the other one acts as an infinite one.
double bounded(double df, double other) { return std::min(df, 1e20 * std::max(other, 1.0)); }

// Where the odds x / y of a beta variable come near the end of the range of numbers, only their logarithm is used.
bool are_extreme(double odds) { return !(odds > 1e-280 && odds < 1e280); }

Tails tails_at_extreme(double a, double b, double log_odds)
{
    return log_odds < 0.0 ? beta_tails_near_0(a, b, log_odds) : beta_tails_near_0(b, a, -log_odds).swapped();
}

// Hill's approximation (CACM 13, 1970, algorithm 396) to t / sqrt(df).
double hill_quotient(const SymmetricTails& at, double df, double constant)
{
    const double a = 1.0 / (df - 0.5), b = 48.0 / (a * a);
    double c = ((20700.0 * a / b - 98.0) * a - 16.0) * a + 96.36;
    const double d = ((94.5 / (b + c) - 3.0) / b + 1.0) * std::sqrt(0.5 * pi * a) * df;
    const double y = std::pow(2.0 * at.beyond * d, 2.0 / df);
    if (y <= 0.05 + a) {
        const double inner = (df + 6.0) / (df * y) - 0.089 * d - constant;
        return std::sqrt(((1.0 / (inner * (df + 2.0) * 3.0) + 0.5 / (df + 4.0)) * y - 1.0) * (df + 1.0) / (df + 2.0) +
                         1.0 / y);
    }

    const double z = -normal_deviate(at), s = z * z;
    if (df < 5.0) c += 0.3 * (df - 4.5) * (z + 0.6);
    c = (((0.5 * d * z - 5.0) * z - 7.0) * z - 2.0) * z + b + c;
    const double w = (((((0.4 * s + 6.3) * s + 36.0) * s + 94.5) / c - s - 3.0) / b + 1.0) * z;
    const double root = std::sqrt(a) * std::fabs(w);
    return root < 1e-8 ? root : std::sqrt(std::expm1(root * root));
}

// t as a result, where the largest number stands for all that is beyond it.
Deviate as_number(double t)
{
    if (t > largest_double) return {largest_double, Deviate::not_converged};
    return {t};
}

}  // namespace

Tails gamma_tails(double x, double a)
{
    const special::GammaRatios ratios = special::incomplete_gamma(a, x);
    if (!ratios.converged) return {std::nan(""), std::nan("")};
    return {ratios.p, ratios.q};
}

Tails chi_square_tails(double x, double df) { return gamma_tails(0.5 * x, 0.5 * df); }

Tails f_tails(double f, double df1, double df2)
{
    if (f == 0.0 || f > largest_double) return tails_of_level(f == 0.0 ? 0.0 : 1.0);
    const double a = 0.5 * bounded(df1, df2), b = 0.5 * bounded(df2, df1);
    if (are_extreme(a / b * f)) return tails_at_extreme(a, b, std::log(a / b) + std::log(f));
    return beta_tails(a, b, beta_point_of_f(a, b, f));
}

SymmetricTails student_tails(double t, double df)
{
    // The square of t has an F distribution.
    const double bound = bounded(df, 1.0), a = 0.5, b = 0.5 * bound, size = std::fabs(t), odds = size / bound * size;
    const Tails of_square = are_extreme(odds) ? tails_at_extreme(a, b, 2.0 * std::log(size) - std::log(bound))
                                              : beta_tails(a, b, beta_point_of_odds(a, b, odds));
    return {of_square.lower, 0.5 * of_square.upper};
}

BetaValues beta_values(double x, double a, double b)
{
    if (x == 0.0 || x == 1.0) return {{x, 1.0 - x}, 0.0, false};
    const BetaPoint at = beta_point(a, b, x);
    const BetaTails tails = beta_tails(a, b, at);
    if (tails.underflow()) return {tails_of_level(at.excess < 0.0 ? 0.0 : 1.0), 0.0, true};
    return {tails, tails.height / at.x / at.y, false};
}

Deviate chi_square_deviate(double p, double df) { return gamma_deviate(0.5 * df, tails_of_level(p)).times(2.0); }

Deviate f_deviate(double p, double df1, double df2)
{
    const double a = 0.5 * bounded(df1, df2), b = 0.5 * bounded(df2, df1);
    return beta_deviate_odds(a, b, tails_of_level(p)).times(b / a);
}

Deviate beta_deviate(double p, double a, double b)
{
    const Deviate odds = beta_deviate_odds(a, b, tails_of_level(p));
    if (odds.value > 1.0)
        return {1.0 / (1.0 + 1.0 / odds.value), std::isinf(odds.value) ? Deviate::found : odds.outcome};
    return {odds.value / (1.0 + odds.value), odds.outcome};
}

Deviate student_deviate(const SymmetricTails& at, double df, double hill_constant)
{
    if (at.within == 0.0) return {0.0};
    if (df >= 3.0) {
        const double bound = bounded(df, 1.0);
        return {std::sqrt(bound) * hill_quotient(at, bound, hill_constant)};
    }
    if (df == 2.0) return {at.within / std::sqrt(2.0 * at.beyond * (1.0 - at.beyond))};
    if (df == 1.0) {
        if (at.within <= 1e-14) return {0.0, Deviate::out_of_range};
        return as_number(at.within < 0.5 ? std::tan(0.5 * pi * at.within) : 1.0 / std::tan(pi * at.beyond));
    }

    // t^2 / df = y / x for a beta variable x. The squares of a very small or large t leave the range of numbers.
    const double a = 0.5 * df, b = 0.5;
    const double log_x = beta_log_x(a, b, 2.0 * at.beyond), log_y = beta_log_x(b, a, at.within);
    if (std::min(log_x, log_y) < -100.0)
        return as_number(std::sqrt(df) * std::exp(0.5 * (log_x < log_y ? -log_x : log_y)));
    const Deviate odds = beta_deviate_odds(a, b, {2.0 * at.beyond, at.within});
    return {std::sqrt(df / odds.value), odds.outcome};
}

}  // namespace xel::stats
