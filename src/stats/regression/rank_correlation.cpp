#include "stats/regression/rank_correlation.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/number_sort.hpp"

namespace xel::stats {
namespace {

double pairs_of(double n) { return 0.5 * n * (n - 1.0); }

// The end of the elements from first on that equal it.
template <class Same>
Integer end_of_run(Integer first, Integer n, Same same)
{
    Integer end = first + 1;
    while (end < n && same(first, end)) ++end;
    return end;
}

// Sorts the elements and returns how many pairs were in the wrong order. other has room for as many.
std::int64_t sort_and_count(std::ptrdiff_t n, std::uint32_t* elements, std::uint32_t* other)
{
    constexpr std::ptrdiff_t by_insertion = 8;
    std::int64_t exchanges = 0;
    for (std::ptrdiff_t first = 0; first < n; first += by_insertion)
        for (std::ptrdiff_t next = first + 1; next < std::min(first + by_insertion, n); ++next) {
            const std::uint32_t value = elements[next];
            std::ptrdiff_t hole = next;
            for (; hole > first && elements[hole - 1] > value; --hole) elements[hole] = elements[hole - 1];
            elements[hole] = value;
            exchanges += next - hole;
        }
    for (std::ptrdiff_t width = by_insertion; width < n; width *= 2) {
        for (std::ptrdiff_t first = 0; first < n; first += 2 * width) {
            const std::ptrdiff_t middle = std::min(first + width, n), end = std::min(first + 2 * width, n);
            std::ptrdiff_t left = first, right = middle, to = first;
            // The merge has no branch on the comparison, which can't be foreseen.
            while (left < middle && right < end) {
                const std::uint32_t a = elements[left], b = elements[right];
                const bool from_right = b < a;
                other[to++] = from_right ? b : a;
                exchanges += from_right ? middle - left : 0;
                right += from_right;
                left += !from_right;
            }
            std::copy(elements + left, elements + middle, other + to);
            std::copy(elements + right, elements + end, other + to + (middle - left));
        }
        std::swap(elements, other);
    }
    return exchanges;
}

}  // namespace

RankedVariable rank_variable(Integer n, const double values[], std::uint32_t twice_rank[], Integer order[])
{
    sort_number_indices(order, n, values);
    RankedVariable ranked{twice_rank, order, pairs_of(n), pairs_of(n) * (n + 1.0)};
    for (Integer first = 0; first < n;) {
        const Integer end =
            end_of_run(first, n, [&](Integer i, Integer j) { return values[order[i]] == values[order[j]]; });
        const double ties = end - first;
        ranked.pairs -= pairs_of(ties);
        ranked.cubes -= pairs_of(ties) * (ties + 1.0);
        for (Integer k = first; k < end; ++k)
            twice_rank[order[k]] = static_cast<std::uint32_t>(first) + static_cast<std::uint32_t>(end - 1);
        first = end;
    }
    // NaNs were sorted to the end.
    if (std::isnan(values[order[n - 1]])) ranked.pairs = ranked.cubes = NAN;
    return ranked;
}

RankCorrelations correlate_ranks(Integer n, const RankedVariable& a, const RankedVariable& b, std::uint32_t work[])
{
    // The ranks of b in the order of a. Among those that are tied in a they ascend, so that these pairs are not counted
    // as being in the wrong order.
    double tied_in_both = 0.0;
    for (Integer k = 0; k < n; ++k) work[k] = b.twice_rank[a.order[k]];
    for (Integer first = 0; first < n;) {
        const Integer end = end_of_run(
            first, n, [&](Integer i, Integer j) { return a.twice_rank[a.order[i]] == a.twice_rank[a.order[j]]; });
        if (end - first > 1) {
            sort_numbers(work + first, work + end);
            for (Integer k = first; k < end;) {
                const Integer same = end_of_run(k, end, [&](Integer i, Integer j) { return work[i] == work[j]; });
                tied_in_both += pairs_of(same - k);
                k = same;
            }
        }
        first = end;
    }
    const double discordant = static_cast<double>(sort_and_count(n, work, work + n));
    // All pairs without those that are tied in either variable: the ones tied in both were taken off twice.
    const double untied = a.pairs + b.pairs - pairs_of(n) + tied_in_both;

    double squares = 0.0;
    for (Integer i = 0; i < n; ++i) {
        const double difference = 0.5 * (static_cast<double>(a.twice_rank[i]) - static_cast<double>(b.twice_rank[i]));
        squares += difference * difference;
    }
    const auto quotient = [](double numerator, double x, double y) {
        return x == 0.0 || y == 0.0 ? 0.0 : numerator / std::sqrt(x * y);
    };
    return {quotient(untied - 2.0 * discordant, a.pairs, b.pairs),
            quotient(0.5 * (a.cubes + b.cubes - 6.0 * squares), a.cubes, b.cubes)};
}

}  // namespace xel::stats
