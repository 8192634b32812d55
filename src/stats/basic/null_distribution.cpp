/*
 * Evaluates the distribution function of the chosen kind and estimates its parameters from sample
 * moments. Estimates can fall outside the permitted range, and at_most doesn't check them, so
 * has_valid_parameters has to be asked first.
 */
#include "stats/basic/null_distribution.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "stats/basic/counts.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/normal.hpp"
#include "stats/basic/summaries.hpp"

namespace xel::stats {

// The comparisons are false for NaN, so a NaN in a parameter that the kind uses is refused.
bool NullDistribution::has_valid_parameters() const
{
    switch (kind) {
        case Xel_Uniform:
            return a < b && is_finite(a) && is_finite(b);
        case Xel_Normal:
            return b > 0.0 && is_finite(a) && is_finite(b);
        case Xel_Gamma:
        case Xel_Beta:
            return a > 0.0 && b > 0.0 && is_finite(a) && is_finite(b);
        case Xel_Binomial:
            return are_trials(a) && b > 0.0 && b < 1.0;
        case Xel_Poisson:
            return a > 0.0 && a <= 1e6;
        default:
            return a > 0.0 && is_finite(a);
    }
}

double NullDistribution::at_most(double x) const
{
    switch (kind) {
        case Xel_Uniform:
            // The halves keep b - a from overflowing when the ends are huge and of opposite sign.
            return std::clamp((0.5 * x - 0.5 * a) / (0.5 * b - 0.5 * a), 0.0, 1.0);
        case Xel_Normal:
            // b is the variance. The upper tail at the mirrored point is the lower tail at x.
            return normal_tail((a - x) / std::sqrt(b));
        case Xel_Gamma:
            return gamma_tails(x / b, a).lower;
        case Xel_Beta:
            return beta_values(x, a, b).lower;
        case Xel_Binomial:
            return x < 0.0 ? 0.0 : binomial_tails(whole_count(a), b, std::min(x, whole_count(a))).lower;
        case Xel_Poisson:
            return x < 0.0 ? 0.0 : poisson_tails(a, std::min(x, 1e9)).lower;
        case Xel_ChiSquare:
            return chi_square_tails(x, a).lower;
        default:
            // expm1 keeps the digits where a * x is small.
            return -std::expm1(-a * x);
    }
}

NullDistribution estimate_parameters(Xel_Distributions kind, double trials, Integer n, const double x[])
{
    const Summary sample = summarise(n, x, nullptr);
    const double mean = sample.mean, deviation = sample.deviation;
    switch (kind) {
        case Xel_Uniform:
            return {kind, sample.least, sample.largest};
        case Xel_Normal:
            return {kind, mean, deviation * deviation};
        case Xel_Gamma:
            // Solves mean = a b and variance = a b^2: mean 6 and deviation 3 give shape 4 and
            // scale 1.5. Dividing first avoids squares that overflow.
            return {kind, mean / deviation * (mean / deviation), deviation * (deviation / mean)};
        case Xel_Beta: {
            // The sum of both parameters, mean (1 - mean) / variance - 1. Mean 0.5 and deviation
            // 0.25 give 3, hence 1.5 and 1.5.
            const double sum = mean / deviation * ((1.0 - mean) / deviation) - 1.0;
            return {kind, mean * sum, (1.0 - mean) * sum};
        }
        case Xel_Binomial:
            return {kind, trials, mean / trials};
        case Xel_Exponential:
            return {kind, 1.0 / mean, 0.0};
        default:
            return {kind, mean, 0.0};
    }
}

}  // namespace xel::stats
