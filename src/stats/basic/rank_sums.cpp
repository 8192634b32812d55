// Exact distributions of sums of ranks.
#include "stats/basic/rank_sums.hpp"

#include <algorithm>
#include <limits>
#include <numeric>

#include "frame/workspace.hpp"

namespace xel::stats {
namespace {

constexpr double no_memory = std::numeric_limits<double>::quiet_NaN();

// The sums of k scores drawn from the first j, and how likely each is. A table holds one line for each k, of offsets above
// the smallest sum of k scores. Sums that the remaining scores can only carry beyond the limit are left out.
class DrawnSums {
public:
    // lowest[j] is the sum of the j smallest scores.
    DrawnSums(Integer draws, Integer count, const std::ptrdiff_t lowest[], std::ptrdiff_t limit)
        : draws_(draws), count_(count), lowest_(lowest), limit_(limit)
    {
    }
    Integer fewest(Integer j) const { return std::max(0, draws_ - (count_ - j)); }
    Integer most(Integer j) const { return std::min(draws_, j); }
    // The largest offset of k scores among the first j that matters; negative where there is none.
    std::ptrdiff_t largest(Integer k, Integer j) const
    {
        const std::ptrdiff_t reached = lowest_[j] - lowest_[j - k] - lowest_[k];
        const std::ptrdiff_t to_come = lowest_[j + draws_ - k] - lowest_[j];
        return std::min(reached, limit_ - lowest_[k] - to_come);
    }

private:
    Integer draws_, count_;
    const std::ptrdiff_t* lowest_;
    std::ptrdiff_t limit_;
};

}  // namespace

double signed_sum_probability(Integer count, const std::ptrdiff_t scores[], std::ptrdiff_t v)
{
    const Workspace<double> at_most(v + 1);
    if (!at_most) return no_memory;
    std::fill_n(at_most.data(), v + 1, 1.0);
    std::ptrdiff_t largest = 0;
    for (Integer k = 0; k < count; ++k) {
        const std::ptrdiff_t score = scores[k];
        if (score > v) return std::ldexp(at_most[v], k - count);  // none of the others may have a plus
        largest = std::min(largest + score, v);
        for (std::ptrdiff_t s = largest; s >= score; --s) at_most[s] = 0.5 * (at_most[s] + at_most[s - score]);
        for (std::ptrdiff_t s = score - 1; s >= 0; --s) at_most[s] *= 0.5;
    }
    return at_most[v];
}

// The coefficients of the product of (1 - q^(n + i)) / (1 - q^i), i = 1 to m, count the ways to each U. Dividing by
// (n + i) / i at once keeps them probabilities, where the counts would overflow.
double untied_rank_probability(Integer n1, Integer n2, std::ptrdiff_t u, double work[])
{
    const std::ptrdiff_t m = std::min(n1, n2), n = std::max(n1, n2);
    std::fill_n(work, u + 1, 0.0);
    work[0] = 1.0;
    for (std::ptrdiff_t i = 1; i <= m; ++i) {
        const std::ptrdiff_t degree = std::min(i * n, u);
        const double share = static_cast<double>(i) / static_cast<double>(n + i);
        for (std::ptrdiff_t s = degree; s >= n + i; --s) work[s] -= work[s - n - i];
        for (std::ptrdiff_t s = i; s <= degree; ++s) work[s] += work[s - i];
        for (std::ptrdiff_t s = 0; s <= degree; ++s) work[s] *= share;
    }
    return std::clamp(std::accumulate(work, work + u + 1, 0.0), 0.0, 1.0);
}

double tied_rank_probability(Integer n1, Integer n2, const std::ptrdiff_t twice_ranks[], std::ptrdiff_t twice_u)
{
    const Integer m = std::min(n1, n2), count = n1 + n2;
    std::ptrdiff_t *scores, *lowest, *start;
    const WorkArrays memory(array(scores, count), array(lowest, count + 1), array(start, m + 2));
    if (!memory) return no_memory;

    // The smaller sample is followed. Is that the second one, then its U is large where the first one's is small, and
    // ranks counted from the other end put that right.
    for (Integer j = 0; j < count; ++j)
        scores[j] = n1 <= n2 ? twice_ranks[j] : 2 * (std::ptrdiff_t{count} + 1) - twice_ranks[count - 1 - j];
    lowest[0] = 0;
    std::partial_sum(scores, scores + count, lowest + 1);
    const std::ptrdiff_t limit = twice_u + std::ptrdiff_t{m} * (m + 1);
    if (limit < lowest[m]) return 0.0;

    const DrawnSums sums(m, count, lowest, limit);
    start[0] = 0;
    for (Integer k = 0; k <= m; ++k) {
        std::ptrdiff_t largest = 0;
        for (Integer j = k; j <= count - (m - k); ++j) largest = std::max(largest, sums.largest(k, j));
        start[k + 1] = start[k] + largest + 1;
    }
    const Workspace<double> table(allocate_zeros<double>(start[m + 1]));
    if (!table) return no_memory;

    // Of k scores drawn from the first j, the last one is among them with probability k / j.
    table[0] = 1.0;
    for (Integer j = 1; j <= count; ++j) {
        for (Integer k = sums.most(j); k >= std::max(1, sums.fewest(j)); --k) {
            const std::ptrdiff_t length = sums.largest(k, j) + 1, step = scores[j - 1] - scores[k - 1];
            const double with = static_cast<double>(k) / j, without = static_cast<double>(j - k) / j;
            double* const line = table + start[k];
            const double* const fewer = table + start[k - 1];
            for (std::ptrdiff_t s = 0; s < std::min(step, length); ++s) line[s] *= without;
            for (std::ptrdiff_t s = step; s < length; ++s) line[s] = without * line[s] + with * fewer[s - step];
        }
    }
    const double* const last = table + start[m];
    return std::min(std::accumulate(last, last + sums.largest(m, count) + 1, 0.0), 1.0);
}

}  // namespace xel::stats
