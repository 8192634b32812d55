#include "stats/basic/rank_tests.hpp"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>

#include "frame/finite.hpp"
#include "stats/basic/class_frequencies.hpp"
#include "stats/basic/contingency.hpp"
#include "stats/basic/midranks.hpp"

namespace xel::stats {
namespace {

// The probability of a table at least as unequal on the side of the observed one.
double division_probability(Integer below1, Integer below2, Integer n1, Integer n2)
{
    if (below1 + below2 == 0) return 1.0;  // nothing is divided, nothing speaks against the hypothesis
    Integer counts[9] = {below1, n1 - below1, 0, below2, n2 - below2, 0};
    double expected[9], chi_square, exact[21];
    ContingencyTable table(counts, 3, 3, 3);
    if (!table.add_up()) return 1.0;
    if (table.compare(false, expected, 3, chi_square) == ContingencyTable::Outcome::statistic)
        return chi_square_probability(chi_square, 1.0);
    const ContingencyTable::Exact tables = table.exact(exact);
    double* const observed = exact + tables.observed;
    return std::min(std::accumulate(exact, observed + 1, 0.0), std::accumulate(observed, exact + tables.most + 1, 0.0));
}

double both_tails(double one) { return one > 0.5 ? 1.0 : 2.0 * one; }

constexpr Integer exact_signs = 80;

// The chance of a sum of ranks out of largest; with ties they are halves.
double signed_rank_probability(Xel_TailProbability tail, double sum, double largest, Integer count,
                               const double ranks[], bool ties)
{
    const double unit = ties ? 2.0 : 1.0;
    std::ptrdiff_t scores[exact_signs];
    for (Integer i = 0; i < count; ++i) scores[i] = static_cast<std::ptrdiff_t>(unit * ranks[i]);
    std::sort(scores, scores + count);
    const auto v = static_cast<std::ptrdiff_t>(unit * sum), all = static_cast<std::ptrdiff_t>(unit * largest);
    // Pluses and minuses are as likely, so that a sum and what it leaves of all have the same distribution.
    const auto at_most = [&](std::ptrdiff_t u) {
        if (2 * u <= all) return signed_sum_probability(count, scores, u);
        return u >= all ? 1.0 : 1.0 - signed_sum_probability(count, scores, all - u - 1);
    };
    if (tail == Xel_LowerTail) return at_most(v);
    if (tail == Xel_UpperTail) return at_most(all - v);
    return both_tails(at_most(std::min(v, all - v)));
}

// How far numbers are from a median. Decimal ones aren't exact: 37.1 is as far from 36.8 as 36.5, but for rounding
// errors. Differences that the caller has taken bring along errors of numbers that aren't seen here: two that ought to
// be equal may have lost half their digits, and beside the middle distance, what such errors leave of 0 is nothing.
class DecimalDistances {
public:
    // work: n elements.
    DecimalDistances(Integer n, const double x[], double median, double work[])
        : median_(median), rounding_(is_finite(median) ? 0x1p-51 * std::fabs(median) : 0.0)
    {
        std::transform(x, x + n, work, [=](double value) { return std::fabs(value - median); });
        double* const middle = work + n / 2;
        std::nth_element(work, middle, work + n, [](double a, double b) { return compare_doubles(a, b) < 0; });
        nothing_ = rounding_ + (is_finite(*middle) ? beside_the_middle * *middle : 0.0);
    }
    bool is_median(double value) const { return value == median_ || std::fabs(value - median_) <= nothing_; }
    bool are_equal(double less, double more) const
    {
        return more == less || more - less <= rounding_ + half_of_digits * less;
    }

private:
    static constexpr double half_of_digits = 1e-8;
    // Above what is left of 1013.25 - 1013.2 - 0.05 beside hundredths, and below true differences of 1e-9 beside 50.
    static constexpr double beside_the_middle = 1e-11;
    double median_, rounding_, nothing_;
};

}  // namespace

MedianTest compare_medians(Integer n1, Integer n, const double pooled[], Integer order[], double ranks[])
{
    rank_with_ties(n, pooled, order, ranks);
    // For an even number of values the lower one of the two in the middle counts as the median.
    const double median = n / 2 + n % 2;
    const auto is_below = [median](double rank) { return rank < median; };
    const auto below1 = static_cast<Integer>(std::count_if(ranks, ranks + n1, is_below)),
               below2 = static_cast<Integer>(std::count_if(ranks + n1, ranks + n, is_below));
    const double last = pooled[order[n - 1]];  // where NaNs stand
    return {below1, below2, last == last ? division_probability(below1, below2, n1, n - n1) : last};
}

RankAnalysis compare_treatments(Integer treatments, Integer blocks, const MatrixView<const double>& x, double block[],
                                Integer order[], double ranks[], double sums[])
{
    std::fill_n(sums, treatments, 0.0);
    for (Integer j = 0; j < blocks; ++j) {
        for (Integer i = 0; i < treatments; ++i) block[i] = x(i, j);
        rank_with_ties(treatments, block, order, ranks);
        for (Integer i = 0; i < treatments; ++i) sums[i] += ranks[i];
    }
    const double k = treatments, n = blocks, mean = 0.5 * n * (k + 1.0);
    double squares = 0.0;
    for (Integer i = 0; i < treatments; ++i) squares += (sums[i] - mean) * (sums[i] - mean);
    const double statistic = 12.0 * squares / (n * k * (k + 1.0));
    return {statistic, chi_square_probability(statistic, k - 1.0)};
}

RankAnalysis compare_samples(Integer samples, const Integer l[], Integer n, const double x[], Integer order[],
                             double ranks[])
{
    const double lost = rank_with_ties(n, x, order, ranks);
    // Distances from the mean rank, where the squares of the sums themselves would cancel.
    const double total = n, mean = 0.5 * (total + 1.0);
    double between = 0.0;
    const double* next = ranks;
    for (Integer i = 0; i < samples; next += l[i++]) {
        const double size = l[i], distance = std::accumulate(next, next + l[i], 0.0) - size * mean;
        between += distance * distance / size;
    }
    // What the ranks vary in all, less what ties take from it.
    const double squares = squares_lost(total) - lost, statistic = (total - 1.0) * between / squares;
    return {statistic, chi_square_probability(statistic, samples - 1.0)};
}

Integer fault_of_samples(Integer samples, const Integer l[], Integer n, const double x[])
{
    if (std::any_of(l, l + samples, [](Integer size) { return size < 1; })) return XE_ARRAY_CONS;
    if (std::accumulate(l, l + samples, std::ptrdiff_t{0}) != n) return XE_INT;
    return std::all_of(x, x + n, [x](double value) { return value == x[0]; }) ? XE_X_IDEN : XE_NOERROR;
}

Integer test_signed_ranks(Integer n, const double x[], double median, Xel_TailProbability tail, bool rank_zeros,
                          double sizes[], Integer order[], double ranks[], RankSumTest& test, Integer& used)
{
    const DecimalDistances distances(n, x, median, ranks);
    const auto equal = [&](double first, double size) { return distances.are_equal(first, size); };
    // Only differences that aren't 0 are ranked. Zeros with ranks of their own would come first and shift the others.
    Integer count = 0;
    for (Integer i = 0; i < n; ++i)
        if (!distances.is_median(x[i])) sizes[count++] = std::fabs(x[i] - median);
    if (count == 0) return XE_G08AG_SAMP_IDEN;
    used = count;
    const double lost = rank_with_ties(count, sizes, order, ranks, equal), last = sizes[order[count - 1]];
    if (std::isnan(last)) {
        test = {last, last, last};
        return XE_NOERROR;
    }
    const double shift = rank_zeros ? n - count : 0.0;
    double sum = 0.0;
    for (Integer i = 0, k = 0; i < n; ++i) {
        if (distances.is_median(x[i])) continue;
        ranks[k] += shift;
        if (x[i] > median) sum += ranks[k];
        ++k;
    }
    const double m = count, largest = m * (0.5 * (m + 1.0) + shift);
    const double squares = m * (m + 1.0) * (2.0 * m + 1.0) / 6.0 + shift * m * (m + 1.0 + shift) - lost;
    const NormalRankSum normal{2.0 * sum - largest, std::sqrt(squares)};
    test = {sum, normal.score(), 1.0};
    if (count <= exact_signs) test.p = signed_rank_probability(tail, sum, largest, count, ranks, lost > 0.0);
    else if (!(tail == Xel_LowerTail && sum == largest) && !(tail == Xel_UpperTail && sum == 0.0))
        test.p = normal.probability(tail);
    return std::isnan(test.p) ? XE_ALLOC_FAIL : XE_NOERROR;
}

Integer compare_locations(Integer n1, Integer n, const double pooled[], Xel_TailProbability tail, Integer order[],
                          double ranks[], RankSumTest& test, bool& ties)
{
    const double lost = rank_with_ties(n, pooled, order, ranks), last = pooled[order[n - 1]];
    ties = lost > 0.0;
    if (std::isnan(last)) {
        test = {last, last, last};
        return XE_NOERROR;
    }
    const double first = n1, all = n, pairs = first * (all - first);
    test.sum = std::accumulate(ranks, ranks + n1, 0.0) - 0.5 * first * (first + 1.0);
    if (pooled[order[0]] == last) return XE_G08AH_SAMP_IDEN;
    const double variance = pairs * (all + 1.0) / 3.0 - 4.0 * pairs / (all * (all - 1.0)) * lost;
    const NormalRankSum normal{2.0 * test.sum - pairs, std::sqrt(variance)};
    test.score = normal.score();
    test.p = normal.probability(tail);
    return XE_NOERROR;
}

double exact_probability(Integer n1, Integer n2, Xel_TailProbability tail, double u, const Integer twice_ranks[])
{
    if (2.0 * n1 * n2 > static_cast<double>(PTRDIFF_MAX / 2)) return std::nan("");
    const std::ptrdiff_t unit = twice_ranks != nullptr ? 2 : 1, all = unit * n1 * n2;
    const auto sum = static_cast<std::ptrdiff_t>(std::min(static_cast<double>(unit) * u, static_cast<double>(all)));
    // swapped stands for the statistic of the second sample, which has what the first one's leaves of all pairs. The
    // smaller side is the one that is summed.
    const auto summed = [&](std::ptrdiff_t v, bool swapped) {
        if (twice_ranks == nullptr) return untied_rank_probability(n1, n2, v);
        return tied_rank_probability(swapped ? n2 : n1, swapped ? n1 : n2, twice_ranks, v);
    };
    const auto at_most = [&](std::ptrdiff_t v, bool swapped) {
        if (v >= all) return 1.0;
        return 2 * v <= all ? summed(v, swapped) : 1.0 - summed(all - v - 1, !swapped);
    };
    if (tail == Xel_LowerTail) return at_most(sum, false);
    if (tail == Xel_UpperTail) return at_most(all - sum, true);
    return both_tails(2 * sum > all ? at_most(all - sum, true) : at_most(sum, false));
}

}  // namespace xel::stats
