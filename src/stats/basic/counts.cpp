#include "stats/basic/counts.hpp"

#include <cmath>

#include "special/gamma.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/incomplete_beta.hpp"

namespace xel::stats {
namespace {

// a d - b c with all its digits.
double determinant(const FourCells& t)
{
    const double product = t.b * t.c, rounding = std::fma(-t.b, t.c, product);
    return std::fma(t.a, t.d, -product) + rounding;
}

}  // namespace

double factorial_factor(double x)
{
    if (x == 0.0) return 1.0;
    if (x >= 8.0) return special::stirling_factor(x) * std::sqrt(x);
    return special::gamma_function(x + 1.0) * std::exp(x - x * std::log(x));
}

double divergence(double observed, double expected, double excess)
{
    if (observed == 0.0) return expected;
    const double t = -excess / observed;
    if (std::fabs(t) <= 0.5) return observed * special::log_remainder(t);
    return observed * std::log(observed / expected) - excess;
}

// Each cell is compared with what its margins let expect, from which all four differ by the same amount; powers of e
// and of the margins cancel.
PointProbability table_probability(const FourCells& t)
{
    const double n = t.total(), excess = determinant(t) / n;
    const double row1 = t.a + t.b, row2 = t.c + t.d, column1 = t.a + t.c, column2 = t.b + t.d;
    const double depth = divergence(t.a, row1 * (column1 / n), excess) +
                         divergence(t.b, row1 * (column2 / n), -excess) +
                         divergence(t.c, row2 * (column1 / n), -excess) + divergence(t.d, row2 * (column2 / n), excess);
    const double factor = factorial_factor(row1) / factorial_factor(t.a) *
                          (factorial_factor(row2) / factorial_factor(t.d)) *
                          (factorial_factor(column1) / factorial_factor(t.c)) *
                          (factorial_factor(column2) / factorial_factor(t.b)) / factorial_factor(n);
    return {factor, depth};
}

double larger_first_cells(const FourCells& t)
{
    return sum_of_products([&](double i) { return (t.b - i + 1.0) / (t.a + i) * ((t.c - i + 1.0) / (t.d + i)); });
}

CountTails binomial_tails(double n, double p, double k)
{
    if (k == n) return {{1.0, 0.0}, std::pow(p, n)};
    if (k == 0.0) {
        const double log_none = n * std::log1p(-p), none = std::exp(log_none);
        return {{none, -std::expm1(log_none)}, none};
    }
    const double a = k + 1.0, b = n - k;
    const BetaTails beta = beta_tails(a, b, beta_point(a, b, p));
    // The height has one more factor p than the probability of k, and may underflow before it.
    if (beta.height > 1e-290) return {beta.swapped(), beta.height / (p * b)};
    return {beta.swapped(), beta_tails(k, b, beta_point(k, b, p)).height / k * (n / b)};
}

CountTails poisson_tails(double mean, double k)
{
    if (k == 0.0) return {{std::exp(-mean), -std::expm1(-mean)}, std::exp(-mean)};
    return {gamma_tails(mean, k + 1.0).swapped(), special::leading_factor(k, mean)};
}

CountTails hypergeometric_tails(const FourCells& t)
{
    const double n = t.total(), row1 = t.a + t.b, column1 = t.a + t.c;
    const double at = table_probability(t).value();
    // Where a is about the median the tail to be summed changes, so that it is always the smaller one.
    const double skew = (1.0 - 2.0 * (row1 / n)) * (1.0 - 2.0 * (column1 / n)) / 6.0;
    if (t.a >= row1 * (column1 / n) - 0.5 - skew) {
        const double upper = at * larger_first_cells(t);
        return {{1.0 - upper, upper}, at};
    }
    const double lower = at + at * larger_first_cells(t.mirrored());
    return {{lower, 1.0 - lower}, at};
}

}  // namespace xel::stats
