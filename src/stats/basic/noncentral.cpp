#include "stats/basic/noncentral.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// The central distributions' lower tails T(0) > T(1) > ... : one of them with its difference from the next, and the
// ratio of two successive differences, which falls with j.
struct CentralTail {
    double tail, drop;
};

struct ChiSquareTails {
    double a, h;

    CentralTail at(double j) const
    {
        const double shape = a + j;  // 0 means a variable that is always 0
        return {shape == 0.0 ? 1.0 : special::incomplete_gamma(shape, h).p, special::leading_factor(shape, h)};
    }
    double ratio(double j) const { return h / (a + j + 1.0); }
};

struct BetaLowerTails {
    double a, b;
    BetaPoint point;

    CentralTail at(double j) const
    {
        const BetaTails tails = beta_tails(a + j, b, {point.x, point.y, point.excess - j * point.y});
        return {tails.lower, tails.height / (a + j)};
    }
    double ratio(double j) const { return point.x * (a + b + j) / (a + j + 1.0); }
};

// The sum of w(j) T(j) with the weights w(j) = e^-mu mu^(j + shift) / Gamma(j + shift + 1). From its upper end
// downwards everything is positive, and the tails follow from each other by addition.
template <class Tails>
SeriesSum poisson_average(double mu, double shift, const Tails& tails, const SeriesLimits& limits)
{
    // Two successive terms have at most this ratio; it falls with j.
    const auto growth = [&](double j) { return mu * std::min(1.0, tails.ratio(j)) / (j + shift + 1.0); };

    double largest = 0.0, above = std::floor(mu) + 1.0;
    for (;;) {
        const double middle = std::floor(0.5 * (largest + above));
        if (!(middle > largest && middle < above)) break;
        (growth(middle) > 1.0 ? largest : above) = middle;
    }

    // The steps are counted: a very large j doesn't change by 1.
    double top = largest, size = 1.0;
    Integer steps = 0;
    for (double g = growth(top); size * g > limits.tolerance * (1.0 - g) && steps < limits.most_terms; ++steps) {
        size *= g;
        top += 1.0;
        g = growth(top);
    }
    const bool converged = steps < limits.most_terms;

    double weight = special::leading_factor(top + shift, mu);
    auto [tail, drop] = tails.at(top);
    double sum = weight * tail, before = sum;
    for (double j = top; j > 0.0; j -= 1.0) {
        if (--steps < -limits.most_terms) return {sum, false};
        weight *= (j + shift) / mu;
        drop /= tails.ratio(j - 1.0);
        tail += drop;
        const double term = weight * tail, ratio = term / before;
        sum += term;
        before = term;
        if (!(ratio >= 1.0 || term * ratio > limits.tolerance * sum * (1.0 - ratio))) break;
    }
    return {std::min(sum, 1.0), converged};
}

// The limit is for a sum in which last is the highest index: one that ends there within the tolerance is allowed, even
// if it takes other terms to find it.
template <class Tails>
SeriesSum limited_average(double mu, double last, bool relative, const Tails& tails, const SeriesLimits& limits)
{
    constexpr Integer enough = 1000000;
    const SeriesSum sum = poisson_average(mu, 0.0, tails, limits);
    if (sum.converged) return sum;
    const double rest = special::incomplete_gamma(last + 1.0, mu).p * tails.at(last + 1.0).tail;
    if (!(rest <= limits.tolerance)) return sum;
    const SeriesSum whole = poisson_average(mu, 0.0, tails, {limits.tolerance, enough});
    return whole.converged && rest <= limits.tolerance * (relative ? whole.value : 1.0) ? whole : sum;
}

// So many degrees of freedom act as an infinite number.
constexpr double endless = 1e30;

// P(T <= -size) for a variable of mean delta, from what it is for each estimate s of the standard deviation,
//     the integral over the density of s, of P(X <= -s size - delta) for a normal X
// by the trapezoidal rule in u = ln s: the logarithm of the integrand is concave, and the rule exact for so smooth a
// function that vanishes at both ends.
double student_tail_by_integration(double size, double df, double delta)
{
    const double a = 0.5 * std::min(df, 1e15);
    const auto place = [&](double s) { return -s * size - delta; };
    const auto integrand = [&](double u) {
        return 2.0 * a * special::leading_factor(a, a * std::exp(2.0 * u)) * normal_tail(-place(std::exp(u)));
    };
    // The density of X over its probability.
    const auto hazard = [](double x) { return x < -30.0 ? 1.0 / x - x : normal_density(x) / normal_tail(-x); };

    double low = -750.0, high = 0.0;
    for (int k = 0; k < 60; ++k) {
        const double u = 0.5 * (low + high), s = std::exp(u);
        (2.0 * a * (1.0 - s * s) > size * s * hazard(place(s)) ? low : high) = u;
    }
    const double s = std::exp(high), x = place(s), h = hazard(x);
    const double curvature = 4.0 * a * s * s + size * s * h + size * s * size * s * h * (x + h);
    const double step = std::min(0.125, 0.4 / std::sqrt(curvature));

    double sum = integrand(high);
    for (const double direction : {-step, step}) {
        double before = 0.0, term = 0.0;
        for (Integer k = 1; k == 1 || term > before || term > 1e-18 * sum; ++k) {
            before = term;
            term = integrand(high + k * direction);
            sum += term;
        }
    }
    return step * sum;
}

}  // namespace

SeriesLimits series_limits(double tolerance, Integer most_terms)
{
    const double least = 10.0 * precision;
    return {tolerance > least && tolerance < 1.0 ? tolerance : least, most_terms};
}

SeriesSum noncentral_chi_square(double x, double df, double lambda, const SeriesLimits& limits)
{
    const double mu = 0.5 * lambda, last = std::floor(mu) + limits.most_terms + 1.0;
    return limited_average(mu, last, true, ChiSquareTails{0.5 * df, 0.5 * std::min(x, largest_double)}, limits);
}

SeriesSum noncentral_beta(double a, double b, const BetaPoint& at, double lambda, const SeriesLimits& limits)
{
    if (at.y == 0.0) return {1.0, true};
    return limited_average(0.5 * lambda, limits.most_terms, false, BetaLowerTails{a, b, at}, limits);
}

SeriesSum noncentral_f(double f, double df1, double df2, double lambda, const SeriesLimits& limits)
{
    const double a = 0.5 * df1, b = 0.5 * std::min(df2, endless);
    return noncentral_beta(a, b, beta_point_of_f(a, b, f), lambda, limits);
}

SeriesSum noncentral_student(double t, double df, double delta, const SeriesLimits& limits)
{
    if (t == -HUGE_VAL) return {0.0, true};
    if (t < 0.0) {
        const SeriesSum above = noncentral_student(-t, df, -delta, limits);
        const double rest = 1.0 - above.value;
        return {rest < 0.01 ? student_tail_by_integration(-t, df, delta) : rest, above.converged};
    }
    // t^2 has a non-central F distribution; the terms with whole and with half indices tell both signs of t apart.
    const double mu = 0.5 * delta * delta, b = 0.5 * std::min(df, endless), odds = t / (2.0 * b) * t;
    const SeriesSum whole = poisson_average(mu, 0.0, BetaLowerTails{0.5, b, beta_point_of_odds(0.5, b, odds)}, limits);
    const SeriesSum half = poisson_average(mu, 0.5, BetaLowerTails{1.0, b, beta_point_of_odds(1.0, b, odds)}, limits);
    const double between = 0.5 * (delta < 0.0 ? whole.value - half.value : whole.value + half.value);
    return {std::clamp(normal_tail(delta) + between, 0.0, 1.0), whole.converged && half.converged};
}

}  // namespace xel::stats
