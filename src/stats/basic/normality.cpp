// The W test of normality (Shapiro and Wilk, Biometrika 52, 1965), with Royston's significance levels (Applied
// Statistics 31, 1982).
#include <algorithm>
#include <cmath>

#include "stats/basic/normal.hpp"
#include "stats/basic/normal_scores.hpp"
#include "stats/basic/polynomial.hpp"

namespace xel::stats {
namespace {

// The distribution for n = 3, which those for 4 to 6 are mapped to; 3/4 <= w <= 1.
double probability_of_three(double w) { return 1.90985932 * (std::asin(std::sqrt(w)) - 1.04719755); }

// A power of 1 - w is nearly normal.
double probability_from_seven_on(double n, double w)
{
    double power, mean, deviation;
    // Both fits are polynomials in a shifted ln n. Those for mean and deviation give logarithms,
    // hence the exp in the result.
    if (n <= 20.0) {
        const double t = std::log(n) - 3.0;
        power = polynomial({0.118898, 0.133414, 0.327907}, t);
        mean = polynomial({-0.37542, -0.492145, -1.124332, -0.199422}, t);
        deviation = polynomial({-3.15805, 0.729399, 3.01855, 1.558776}, t);
    } else {
        const double t = std::log(n) - 5.0;
        power = polynomial({0.480385, 0.318828, 0.0, -0.0241665, 0.00879701, 0.002989646}, t);
        mean = polynomial({-1.91487, -1.37888, -0.04183209, 0.1066339, -0.03513666, -0.01504614}, t);
        deviation = polynomial({-3.73538, -1.015807, -0.331885, 0.1773538, -0.01638782, -0.03215018, 0.003852646}, t);
    }
    // A small w makes the power of 1 - w large, so the upper tail is the probability of a smaller
    // w.
    return normal_tail((std::pow(1.0 - w, power) - std::exp(mean)) / std::exp(deviation));
}

// Needs least < w < 1, or the logarithm of the odds isn't finite; test_normality returns earlier
// otherwise.
double probability_of_four_to_six(Integer n, double w, double least)
{
    struct Curve {
        double from, to, low[5], high[5];
    };
    constexpr Curve curves[] = {
        {-3.8, 8.6, {-1.26233, 1.87969, 0.0649583, -0.0475604, -0.0139682}, {-0.287696, 1.78953, -0.180114, 0.0, 0.0}},
        {-3.0, 5.8, {-2.28135, 2.26186, 0.0, 0.0, -0.00865763}, {-1.63638, 5.60924, -3.63738, 1.08439, 0.0}},
        {-1.0,
         5.4,
         {-3.30623, 2.76287, -0.83484, 1.20857, -0.50759},
         {-5.991908, 21.04575, -24.58061, 13.78661, -2.835295}}};
    const Curve& curve = curves[n - 4];
    const double odds = std::log((w - least) / (1.0 - w));
    if (odds < curve.from) return 0.0;
    if (odds > curve.to) return 1.0;
    // The upper fit works in ln(odds), so it can only serve positive odds; the lower one also
    // takes negative odds.
    const double y =
        odds < 1.4 ? std::exp(polynomial(curve.low, odds)) : std::exp(std::exp(polynomial(curve.high, std::log(odds))));
    // Inverts y = (w - 0.75) / (1 - w), where 0.75 is the least w for n = 3: y = 0 gives 0.75, and
    // a large y comes near 1.
    return probability_of_three((y + 0.75) / (1.0 + y));
}

}  // namespace

void normality_coefficients(Integer n, double c[])
{
    constexpr double few[][3] = {{0.70710678}, {0.6869, 0.1678}, {0.6647, 0.2412}, {0.6431, 0.2806, 0.0875}};
    if (n <= 6) {
        std::copy_n(few[n - 3], n / 2, c);
        return;
    }
    // This writes all n scores, so c needs room for n although only the first n / 2 become
    // coefficients.
    approximate_normal_scores(n, c);
    double squares = 0.0;
    for (Integer i = 1; i < n / 2; ++i) squares += 8.0 * c[i] * c[i];
    // The share of the first coefficient, from a ratio of gamma functions.
    const double a = n > 20 ? n : n - 1.0;
    // The share is the square of the final c[0]. Logarithms are used because powers such as (a +
    // 1)^(a - 2) would overflow for large n.
    const double share = (6.0 * a + 7.0) / (6.0 * a + 13.0) *
                         std::exp(0.5 * (1.0 + (a - 2.0) * std::log(a + 1.0) - (a - 1.0) * std::log(a + 2.0)));
    const double first = squares / (1.0 / share - 2.0), length = std::sqrt(squares + 2.0 * first);
    c[0] = std::sqrt(first) / length;
    // The lower scores are negative, so the sign makes the coefficients positive. With their
    // opposites at the other end, the squares now add up to 1.
    for (Integer i = 1; i < n / 2; ++i) c[i] = -2.0 * c[i] / length;
}

// It is reached when all values but one extreme are equal. For n = 3 it is 0.5 / (2/3) = 0.75, as
// the sample 0, 0, 1 shows.
double least_statistic(Integer n, const double c[]) { return c[0] * c[0] / (1.0 - 1.0 / n); }

// The sample must be ascending and not all equal, since its range is a divisor.
NormalityTest test_normality(Integer n, const double x[], const double c[])
{
    // The sample is seen in units of its range, so that squares stay in the range of numbers.
    const double range = x[n - 1] - x[0];
    double mean = 0.0, squares = 0.0, contrast = 0.0;
    for (Integer i = 0; i < n; ++i) mean += (x[i] - x[0]) / range / n;
    for (Integer i = 0; i < n; ++i) {
        const double d = (x[i] - x[0]) / range - mean;
        squares += d * d;
    }
    for (Integer i = 0; i < n / 2; ++i) contrast += c[i] * ((x[n - 1 - i] - x[i]) / range);
    const double w = contrast * contrast / squares;
    // Rounding can lift w to 1 or above, where a power or logarithm of 1 - w would fail.
    if (w >= 1.0) return {1.0, 1.0};
    if (n >= 7) return {w, probability_from_seven_on(n, w)};
    const double least = least_statistic(n, c);
    if (w <= least) return {w, 0.0};
    return {w, n == 3 ? probability_of_three(w) : probability_of_four_to_six(n, w, least)};
}

}  // namespace xel::stats
