/*
 * Finds the mean of each order statistic of a normal sample, either by integration over a shared
 * table of log probabilities or by a fitted formula. Both ways work out the lower half only, and
 * the upper half follows by symmetry.
 */
#include "stats/basic/normal_scores.hpp"

#include <algorithm>
#include <cmath>

#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

constexpr double reach = 13.0;  // beyond, the density of no order statistic counts

// Where the i-th smallest lies, and roughly its standard deviation.
double centre(double i, double n) { return normal_deviate((i - 0.375) / (n + 0.25)); }
// The large-sample standard deviation: that of a uniform order statistic near p, divided by the
// normal density at its place, which the caller passes in.
double spread(double i, double n, double at)
{
    const double p = (i - 0.375) / (n + 0.25);
    return std::sqrt(p * (1.0 - p) / (n + 2.0)) / normal_density(at);
}

// The middle order statistic has p = 0.5, so the step is 0.1253 / sqrt(n + 2). For n = 2 that is
// 0.0627, and the grid gets 2 * 207 + 1 = 415 nodes.
double grid_step(double n) { return 0.1 * spread(0.5 * (n + 1.0), n, 0.0); }

void mirror(Integer n, double scores[])
{
    if (n % 2 == 1) scores[n / 2] = 0.0;
    for (Integer i = 0; i < n / 2; ++i) scores[n - 1 - i] = -scores[i];
}

}  // namespace

std::ptrdiff_t NormalScores::grid_size(Integer n) { return 2 * static_cast<std::ptrdiff_t>(reach / grid_step(n)) + 1; }

// below_ points at the middle of the caller's grid, so that negative indices are valid.
NormalScores::NormalScores(Integer n, double grid[])
    : size_(n), step_(grid_step(n)), half_(grid_size(n) / 2), below_(grid + half_)
{
    for (std::ptrdiff_t k = 0; k <= half_; ++k) {
        const double tail = normal_tail(static_cast<double>(k) * step_);
        grid[half_ - k] = std::log(tail);
        // log1p keeps the digits of a tiny tail, which 1 - tail would lose.
        grid[half_ + k] = std::log1p(-tail);
    }
}

// By the trapezoidal rule, which is as good as exact for such a density. Two rules that share no node tell the error.
NormalScores::Score NormalScores::smallest(Integer i) const
{
    const double at = centre(i, size_), lower = i - 1.0, upper = size_ - i;
    const auto start = static_cast<std::ptrdiff_t>(at / step_);
    const auto stride = std::max(std::ptrdiff_t{1}, static_cast<std::ptrdiff_t>(0.1 * spread(i, size_, at) / step_));
    const auto log_density = [&](std::ptrdiff_t k) {
        const double x = static_cast<double>(k) * step_;
        // The i-th smallest has density P^(i-1) (1-P)^(n-i) times the normal one, up to a factor
        // that cancels later. By symmetry below_[-k] is the logarithm of 1 - P.
        return lower * below_[k] + upper * below_[-k] - 0.5 * x * x;
    };
    // Densities are taken relative to that at the start, which keeps exp from underflowing for
    // large n.
    const double top = log_density(start);
    double mass[2] = {}, moment[2] = {};
    const auto walk = [&](std::ptrdiff_t first, std::ptrdiff_t direction) {
        for (std::ptrdiff_t k = first;; k += direction) {
            const double density = std::exp(log_density(start + k * stride) - top);
            // Even and odd nodes are summed apart. Each set is a rule of twice the spacing, and
            // their disagreement gives the error.
            mass[k & 1] += density;
            moment[k & 1] += density * static_cast<double>(k);
            if (!(density > 1e-17)) return;
        }
    };
    walk(0, 1);
    // Starts at -1, since the first walk has already counted node 0.
    walk(-1, -1);
    const double unit = static_cast<double>(stride) * step_;
    return {static_cast<double>(start) * step_ + unit * ((moment[0] + moment[1]) / (mass[0] + mass[1])),
            unit * std::fabs(moment[0] / mass[0] - moment[1] / mass[1])};
}

double normal_scores(Integer n, double grid[], double scores[])
{
    double error = 0.0;
    // For n = 1 the grid isn't touched, and mirror sets the only score to 0.
    if (n > 1) {
        const NormalScores exact(n, grid);
        for (Integer i = 1; i <= n / 2; ++i) {
            const NormalScores::Score score = exact.smallest(i);
            scores[i - 1] = score.value;
            error = std::max(error, score.error);
        }
    }
    mirror(n, scores);
    return error;
}

double small_sample_excess(Integer i, Integer n)
{
    constexpr double fits[][3] = {{9.5, -6195.0, 93380.0},    {28.7, -9569.0, 175160.0},  {1.9, -6728.0, 410400.0},
                                  {0.0, -17614.0, 2157000.0}, {-7.0, -8278.0, 2376000.0}, {-6.2, -3570.0, 2065000.0},
                                  {-1.6, 1075.0, 2065000.0}};
    if (i == 1 && n == 4) return 1.9e-5;
    if (i > 7 || n > (i == 4 ? 40 : 20)) return 0.0;
    const double u = 1.0 / (static_cast<double>(n) * n);
    const auto& k = fits[i - 1];
    // For i = 1 and n = 10, u is 0.01 and the result (9.5 - 52.6) * 1e-6, about -4.3e-5.
    return (k[0] + u * (k[1] + u * k[2])) * 1e-6;
}

// The scores by a formula that was fitted to the probabilities that belong to them (Royston, Applied Statistics 31,
// 1982).
void approximate_normal_scores(Integer n, double scores[])
{
    struct Fit {
        double from_i, to_n, exponent, d1, d2;
    };
    constexpr Fit fits[] = {{0.419885, 0.474798, 0.282765, 0.112063, 0.080122},
                            {0.450536, 0.469051, 0.304856, 0.121770, 0.111348},
                            {0.456936, 0.208597, 0.407708, 0.239299, -0.211867},
                            {0.468488, 0.259784, 0.414093, 0.215159, -0.115049}};
    for (Integer i = 1; i <= n / 2; ++i) {
        // The first three order statistics have a row each, and all later ones share the fourth,
        // whose exponent varies with i instead.
        const Fit& fit = fits[std::min(i, 4) - 1];
        const double e1 = (i - fit.from_i) / (n + fit.to_n);
        const double e2 = std::pow(e1, i < 4 ? fit.exponent : fit.exponent - 0.283833 / (i - 0.106136));
        scores[i - 1] = normal_deviate(e1 + e2 * (fit.d1 + e2 * fit.d2) / n - small_sample_excess(i, n));
    }
    // This must precede mirror, which copies it to the other end.
    if (n == 2) scores[0] = -0.5641895835477563;  // -1 / sqrt(pi)
    mirror(n, scores);
}

}  // namespace xel::stats
