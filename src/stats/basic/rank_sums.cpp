// Exact distributions of sums of ranks.
#include "stats/basic/rank_sums.hpp"

#include <algorithm>
#include <complex>
#include <limits>
#include <numeric>

#include "frame/machine.hpp"
#include "frame/workspace.hpp"

namespace xel::stats {
namespace {

constexpr double no_memory = std::numeric_limits<double>::quiet_NaN();

// The sums of k scores drawn from the first j, and how likely each is. A table holds one line for each k, of offsets
// above the smallest sum of k scores. Sums that the remaining scores can only carry beyond the limit are left out.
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

// The ways to each U are the coefficients of the product of (1 - q^(n + i)) / (1 - q^i), i = 1 to m. Dividing by
// (n + i) / i at once makes them probabilities. For larger m the rounding errors of the differences would grow beyond
// them.
double counted_probability(std::ptrdiff_t m, std::ptrdiff_t n, std::ptrdiff_t u)
{
    const Workspace<double> ways(u + 1);
    if (!ways) return no_memory;
    std::fill_n(ways.data(), u + 1, 0.0);
    ways[0] = 1.0;
    for (std::ptrdiff_t i = 1; i <= m; ++i) {
        const std::ptrdiff_t degree = std::min(i * n, u);
        const double share = static_cast<double>(i) / static_cast<double>(n + i);
        for (std::ptrdiff_t s = degree; s >= n + i; --s) ways[s] -= ways[s - n - i];
        for (std::ptrdiff_t s = i; s <= degree; ++s) ways[s] += ways[s - i];
        for (std::ptrdiff_t s = 0; s <= degree; ++s) ways[s] *= share;
    }
    return std::min(std::accumulate(ways.data(), ways + u + 1, 0.0), 1.0);
}

// The probability for larger samples by Cauchy's integral: P(U <= u) is the coefficient of q^u in the product of
// counted_probability over 1 - q. On a circle through the saddle point the integrand is a narrow bell, and the
// trapezoidal rule as exact as the arithmetic.
class UntiedRankSums {
public:
    UntiedRankSums(double m, double n) : m_(m), n_(n) {}  // m <= n
    double probability(double u) const
    {
        const double decay = saddle_point(u);
        // The rule adds the coefficients of q^(u + points), q^(u + 2 points), ... by e^(-decay points) each time. They
        // are at most 1, and the one wanted isn't less than one way in all.
        double all_ways = 0.0;
        for (double i = 1.0; i <= m_; i += 1.0) all_ways += std::log((n_ + i) / i);
        const double half = std::ceil((20.0 + 0.5 * std::min(all_ways, 0.5 * decay * m_ * n_)) / decay);
        const double points = 2.0 * half + 1.0;

        const double peak = integrand(u, decay, 0.0).log_size;
        double sum = 1.0, size = 1.0;
        for (double k = 1.0; k <= half && size > 1e-18; k += 1.0) {
            const Polar value = integrand(u, decay, 2.0 * pi * k / points);
            size = std::exp(value.log_size - peak);
            sum += 2.0 * size * std::cos(value.angle);
        }
        return std::min(sum / points * std::exp(peak), 1.0);
    }

private:
    struct Polar {
        double log_size, angle;
    };
    using Point = std::complex<double>;
    // 1 - q^i, also where q is close to 1.
    static Point one_less_power(double i, double decay, double angle)
    {
        const double size = std::exp(-i * decay), sine = std::sin(0.5 * i * angle);
        return {2.0 * size * sine * sine - std::expm1(-i * decay), -size * std::sin(i * angle)};
    }
    Polar integrand(double u, double decay, double angle) const
    {
        const Point first = one_less_power(1.0, decay, angle);
        Polar value{u * decay - std::log(std::abs(first)), -u * angle - std::arg(first)};
        Point product = 1.0;
        for (double i = 1.0; i <= m_; i += 1.0) {
            const Point above = one_less_power(n_ + i, decay, angle), below = one_less_power(i, decay, angle);
            product *= above * std::conj(below) * (i / (n_ + i) / std::norm(below));
            // A few factors at a time stay within the range of numbers.
            if (i < m_ && std::norm(product) > 1e-200) continue;
            value.log_size += std::log(std::abs(product));
            value.angle += std::arg(product);
            product = 1.0;
        }
        return value;
    }
    // Where the integrand is least among the real q = e^(-decay); it needn't be found exactly.
    double saddle_point(double u) const
    {
        const auto rises = [&](double decay) {
            double slope = u - 1.0 / std::expm1(decay);
            for (double i = 1.0; i <= m_; i += 1.0)
                slope += (n_ + i) / std::expm1((n_ + i) * decay) - i / std::expm1(i * decay);
            return slope >= 0.0;
        };
        double low = -std::log(1e3 * m_ * n_), high = std::log(40.0);
        for (int k = 0; k < 24; ++k) {
            const double middle = 0.5 * (low + high);
            (rises(std::exp(middle)) ? high : low) = middle;
        }
        return std::exp(low);
    }

    double m_, n_;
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

double untied_rank_probability(Integer n1, Integer n2, std::ptrdiff_t u)
{
    const Integer m = std::min(n1, n2), n = std::max(n1, n2);
    return m <= 50 ? counted_probability(m, n, u) : UntiedRankSums(m, n).probability(static_cast<double>(u));
}

double tied_rank_probability(Integer n1, Integer n2, const Integer twice_ranks[], std::ptrdiff_t twice_u)
{
    const Integer m = std::min(n1, n2), count = n1 + n2;
    std::ptrdiff_t *scores, *lowest, *start;
    const WorkArrays memory(array(scores, count), array(lowest, count + 1), array(start, m + 2));
    if (!memory) return no_memory;

    // The smaller sample is followed. If that is the second one, its U is large where the first one's is small, and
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

    // The table begins with no score drawn. Of k scores drawn from the first j, the last one is among them with
    // probability k / j.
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
