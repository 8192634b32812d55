/*
 * Measures the largest distance between the distribution function of a sample and that of a given
 * distribution or of a second sample, and finds its probability. test_distribution and
 * test_two_samples are the ways in: they copy and sort the data, take the distances above and
 * below, pick the wanted one and turn it into a probability. The one-sample path can estimate the
 * parameters first and writes them back to par. The two-sample path chooses between an exact count
 * on a lattice, the one-sample formula and a limit for large samples. The distance functions need
 * sorted input with NaNs at the end.
 */
#include "stats/basic/empirical_distance.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/number_sort.hpp"

namespace xel::stats {
namespace {

// Two samples are two kinds of steps on a lattice from (0, 0) to (m, n), where every path is as likely. This is the
// chance to come to a point with |i / m - j / n| >= d, summed along the way from positive terms, so that small ones are
// right too. m n <= 10000 and n <= 2500.
double lattice_probability(Integer m, Integer n, double d)
{
    // One row of the lattice, updated in place: at column j it still holds the row before, while j
    // - 1 is already of this row. The size is the limit of 2500 for n plus one.
    double strayed[2501];
    const double allowed = d * m * n - 0.5;  // halfway between two possible distances
    const auto is_outside = [&](Integer i, Integer j) { return std::abs(i * n - j * m) > allowed; };
    for (Integer i = 0; i <= m; ++i)
        for (Integer j = 0; j <= n; ++j) {
            // Of the paths to (i, j), the share i / (i + j) comes by a step in i. The tests for
            // zero keep the first row from reading elements not yet set and the first column from
            // reading before the array.
            const double from_above = i > 0 ? i * strayed[j] : 0.0, from_left = j > 0 ? j * strayed[j - 1] : 0.0;
            // For m = 1, n = 2, d = 1 the limit is 1.5: (0, 2) and (1, 0) are outside, (1, 1) gets
            // 1 / 2, and (1, 2) gets (1 * 1 + 2 * 0.5) / 3 = 2 / 3.
            strayed[j] = is_outside(i, j) ? 1.0 : i + j == 0 ? 0.0 : (from_above + from_left) / (i + j);
        }
    return strayed[n];
}

// Kolmogorov's limit for large samples, with a correction for their size.
SmirnovProbability kolmogorov_probability(double m, double n, double d)
{
    const double z = std::sqrt(m / (m + n) * n) * d + 0.5 / std::sqrt(n), x = -2.0 * z * z;
    // For z near zero the terms hardly shrink, and x would be a divisor too small for the next
    // line; the probability is 1 there.
    if (-x < smallest) return {1.0, true};
    // From this k on, exp(x * k * k) would fall below smallest, so further terms add nothing.
    const double last = std::sqrt(std::log(smallest) / x);
    double sum = 0.0, sign = 2.0;
    // An alternating sum: for z = 1 it takes 0.27067 - 0.00067 and stops at the third term, near
    // 3e-8, with 0.27000. More than 500 terms count as no convergence, and 1.0 is returned.
    for (double k = 1.0; k < last; k += 1.0, sign = -sign) {
        if (k > 500.0) return {1.0, false};
        const double term = sign * std::exp(x * k * k);
        sum += term;
        if (std::fabs(term) < 5e-6 * sum) break;
    }
    return {std::min(sum, 1.0), true};
}

// A value outside the distribution's range.
bool is_impossible(const NullDistribution& distribution, double x)
{
    // The negated comparisons make a NaN impossible for the kinds with a bounded range too.
    switch (distribution.kind) {
        case Xel_Normal:
            return x != x;
        case Xel_Uniform:
            return !(x >= distribution.a && x <= distribution.b);
        case Xel_Beta:
            return !(x >= 0.0 && x <= 1.0);
        case Xel_Binomial:
            return !(x >= 0.0 && x <= distribution.a);
        default:
            return !(x >= 0.0);
    }
}

}  // namespace

double EmpiricalDistances::of(Xel_TestStatistics wanted) const
{
    return wanted == Xel_TestStatisticsDAbs ? larger(above, below) : wanted == Xel_TestStatisticsDPos ? above : below;
}

// Needs n >= 1 values in ascending order. Equal values form one step, from first / n to end / n,
// and both ends of the step are compared with the distribution.
EmpiricalDistances distances_from(const NullDistribution& distribution, Integer n, const double sorted[])
{
    const bool discrete = distribution.is_discrete();
    const auto value_at = [&](Integer i) { return discrete ? whole_count(sorted[i]) : sorted[i]; };
    EmpiricalDistances d{0.0, 0.0};
    for (Integer first = 0, end = 0; first < n; first = end) {
        const double value = value_at(first), at = distribution.at_most(value);
        for (end = first + 1; end < n && value_at(end) == value;) ++end;
        // Just before a possible value the sample's function is still lower, and that of a discrete distribution too.
        const double before = discrete ? distribution.at_most(value - 1.0) : at;
        // For 0.1, 0.5, 0.5, 0.9 and the uniform distribution on 0 to 1, the step at 0.5 goes from
        // 0.25 to 0.75, so above and below both become 0.25.
        d.above = larger(d.above, static_cast<double>(end) / n - at);
        d.below = larger(d.below, before - static_cast<double>(first) / n);
    }
    return d;
}

EmpiricalDistances distances_between(Integer n1, const double sorted1[], Integer n2, const double sorted2[])
{
    const double last = sorted1[n1 - 1] + sorted2[n2 - 1];
    // A NaN sorts to the end, so the last elements tell. It must be caught here, because a NaN
    // equals nothing and the loop below could then stand still.
    if (std::isnan(sorted1[n1 - 1]) || std::isnan(sorted2[n2 - 1])) return {last, last};
    EmpiricalDistances d{0.0, 0.0};
    // It may stop when one sample is used up: that function is at 1 by then, and the other can
    // only come closer to it.
    for (Integer i = 0, j = 0; i < n1 && j < n2;) {
        const double value = std::min(sorted1[i], sorted2[j]);
        while (i < n1 && sorted1[i] == value) ++i;
        while (j < n2 && sorted2[j] == value) ++j;
        // Taken after both samples have passed the value, so ties between them make one step. For
        // {1, 3} and {2, 3} the excess is 0.5, 0, 0.
        const double excess = static_cast<double>(i) / n1 - static_cast<double>(j) / n2;
        d.above = std::max(d.above, excess);
        d.below = std::max(d.below, -excess);
    }
    return d;
}

// Chance that a sample of n strays by at least d to one given side. The exact sum is used up to n
// = 100 and an exponential approximation beyond.
double one_sided_probability(Integer n, double d)
{
    if (d != d) return d;
    const double rest = 1.0 - d, size = n;
    if (d < smallest) return 1.0;
    if (rest < smallest) return 0.0;
    if (n == 1) return rest;
    if (n > 100) return std::exp(-2.0 * (size + 2.0) * d * d);

    // The sum of Birnbaum and Tingey, Ann. Math. Statist. 22, 1951.
    double sum = 0.0, choices = 1.0;
    // Stops short of size * rest, so that rest - j / size stays positive. The factor keeps
    // rounding from letting in a term at the very end.
    const double last = std::floor((1.0 - precision) * size * rest);
    for (double j = 1.0; j <= last; j += 1.0) {
        choices *= (size - j + 1.0) / j;
        // choices is the number of ways to choose j of n. For n = 2 and d = 0.4 the sum is 2 * 1 *
        // 0.1 = 0.2, and the result 0.36 + 0.4 * 0.2 = 0.44.
        sum += choices * std::pow(d + j / size, j - 1.0) * std::pow(rest - j / size, size - j);
    }
    return std::min(std::pow(rest, size) + d * sum, 1.0);
}

// Two-sided probability for either order of the samples. The exact count is taken while its table
// stays small; the product is formed in double so that it cannot overflow.
SmirnovProbability two_sample_probability(Integer n1, Integer n2, double d)
{
    const Integer m = std::min(n1, n2), n = std::max(n1, n2);
    if (d != d) return {d, true};
    if (d < smallest) return {1.0, true};
    if (static_cast<double>(m) * n <= 10000.0 && n <= 2500) return {lattice_probability(m, n, d), true};
    // A much larger sample is as good as the distribution itself.
    if (m < n / 10 && m <= 79) {
        // Lowers d by half a step of the larger sample: for m = 10, n = 5000 and d = 0.3 it
        // becomes 0.2999.
        const double reduced = m == 1 ? d : std::max(d - 0.5 / n, 0.0);
        return {std::min(2.0 * one_sided_probability(m, reduced), 1.0), true};
    }
    return kolmogorov_probability(m, n, d);
}

// Returns a code and fills test on success alone. sorted needs room for n values. With estimate
// set, par is overwritten, and this happens before the last checks, so an error can leave new
// values in it.
Integer test_distribution(Integer n, const double x[], Xel_Distributions kind, double par[2], bool estimate,
                          Xel_TestStatistics wanted, double sorted[], DistanceTest& test)
{
    NullDistribution distribution{kind, par[0], par[1]};
    if (!estimate && !distribution.has_valid_parameters()) return XE_G08CB_PARAM;
    if (!estimate && kind == Xel_Beta && !(par[0] <= 1e6 && par[1] <= 1e6)) return XE_G08CB_PARAM;
    // Needed with estimate as well: the number of trials is input and bounds the data.
    if (kind == Xel_Binomial && !are_trials(par[0])) return XE_G08CB_PARAM;

    std::copy_n(x, n, sorted);
    sort_doubles(sorted, sorted + n);
    const double least = sorted[0], largest = sorted[n - 1];
    const bool open = estimate && kind == Xel_Uniform;  // its ends will follow the sample
    // The data are sorted, so the two ends stand for the whole sample.
    if (std::isnan(largest) || (!open && (is_impossible(distribution, least) || is_impossible(distribution, largest))))
        return XE_G08CB_DATA;
    if (estimate) {
        const bool needs_mean = distribution.is_discrete() || kind == Xel_Exponential;
        // Values below zero were refused above, so this means a sample of zeros, whose mean fits
        // no such distribution.
        if (needs_mean && largest <= 0.0) return XE_G08CB_DATA;
        if (!needs_mean && least == largest) return XE_G08CB_SAMPLE;
        distribution = estimate_parameters(kind, par[0], n, sorted);
        par[0] = distribution.a;
        // Exponential and Poisson have a single parameter, so par[1] is left alone for them.
        if (kind != Xel_Exponential && kind != Xel_Poisson) par[1] = distribution.b;
        if (!distribution.has_valid_parameters()) return XE_G08CB_PARAM;
    }
    if (kind == Xel_Binomial && distribution.a * distribution.b * (1.0 - distribution.b) > 1e6)
        return XE_G08CB_VARIANCE;

    const double d = distances_from(distribution, n, sorted).of(wanted);
    if (std::isnan(d)) return XE_G08CB_INCOMP_GAMMA;
    const double p = one_sided_probability(n, d);
    // The one-sided chance is doubled for the two-sided test, which can pass 1 for small d and is
    // capped.
    test = {d, std::sqrt(static_cast<double>(n)) * d, wanted == Xel_TestStatisticsDAbs ? std::min(2.0 * p, 1.0) : p};
    return XE_NOERROR;
}

Integer test_two_samples(Integer n1, const double x[], Integer n2, const double y[], Xel_TestStatistics wanted,
                         double sorted1[], double sorted2[], DistanceTest& test)
{
    std::copy_n(x, n1, sorted1);
    std::copy_n(y, n2, sorted2);
    sort_doubles(sorted1, sorted1 + n1);
    sort_doubles(sorted2, sorted2 + n2);
    const double d = distances_between(n1, sorted1, n2, sorted2).of(wanted);
    const SmirnovProbability p = two_sample_probability(n1, n2, d);
    const double m = n1, n = n2;
    // two_sample_probability is two-sided, so one side gets half of it, the reverse of the
    // one-sample case. test is filled even if the series did not converge.
    test = {d, std::sqrt(m / (m + n) * n) * d, wanted == Xel_TestStatisticsDAbs ? p.value : 0.5 * p.value};
    return p.converged ? XE_NOERROR : XE_G08CD_CONV;
}

}  // namespace xel::stats
