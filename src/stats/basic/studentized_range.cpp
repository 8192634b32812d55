#include "stats/basic/studentized_range.hpp"

#include <algorithm>
#include <cmath>

#include "roots/bracketing.hpp"
#include "special/gamma.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// Both integrals are over all numbers, and their integrands are analytic: the trapezoidal rule has no error but that of
// a step which is too wide for the flank of the power. It gets steeper with the number of variables.
double flank(double others) { return 1.0 + 0.2 * std::log(others); }

constexpr double known_deviation = 2000.0;

}  // namespace

StudentizedRange::StudentizedRange(double df, Integer r)
    : df_(df), others_(r - 1.0), step_(std::min(0.15, 0.4 / std::sqrt(df)) / flank(others_))
{
    const double half = 0.5 * df;
    log_density_ = half * (std::log(half) - 1.0) - special::log_gamma(half) + std::log(2.0 * step_);

    const double step = 0.4 / flank(others_);
    for (double z = -7.0; z < 7.0 && count_ < most_nodes; z += step) {
        const Node node{z, step * r * normal_density(z), normal_tail(-z)};
        if (node.weight * std::pow(node.below, others_) > 1e-16) nodes_[count_++] = node;
    }
}

double StudentizedRange::of_range(double w) const
{
    double sum = 0.0;
    for (int i = 0; i < count_; ++i) {
        const Node& node = nodes_[i];
        sum += node.weight * std::pow(node.below - normal_tail(w - node.z), others_);
    }
    return sum;
}

double StudentizedRange::probability(double q) const
{
    if (df_ > known_deviation) return std::clamp(of_range(q), 0.0, 1.0);

    // The integral runs over the logarithm u of the standard deviation. The density falls on both sides of 0, the
    // probability of the range towards small deviations.
    const auto density = [&](double u) { return std::exp(df_ * (u - 0.5 * std::expm1(2.0 * u)) + log_density_); };
    constexpr double negligible = 1e-13;
    double sum = 0.0;
    for (double u = 0.0, d; (d = density(u)) > negligible; u += step_) sum += d * of_range(q * std::exp(u));
    for (double u = -step_, term = 1.0; term > negligible; u -= step_)
        sum += term = density(u) * of_range(q * std::exp(u));
    return std::clamp(sum, 0.0, 1.0);
}

StudentizedRange::Bracket StudentizedRange::bracket(double p) const
{
    // Lund and Lund's starting value (Applied Statistics 32, 1983, algorithm AS 190).
    double t = normal_deviate(0.5 + 0.5 * p), slope = 0.8843 - 0.2368 * t;
    if (df_ < 120.0) {
        const double by_df = t / df_;
        t += 0.25 * by_df * (t * t + 1.0);
        slope += 1.208 * by_df - 1.214 / df_;
    }
    const double start = std::max(t * (slope * std::log(others_) + 1.4142), 1e-3);

    Bracket ends{{start, start}, {probability(start), 0.0}, false};
    const bool upwards = ends.p[0] < p;
    for (double factor = 1.1; factor < 1e100; factor *= factor) {
        ends.q[1] = upwards ? ends.q[0] * factor : ends.q[0] / factor;
        ends.p[1] = probability(ends.q[1]);
        ends.found = upwards != (ends.p[1] < p);
        if (ends.found) break;
        ends.q[0] = ends.q[1];
        ends.p[0] = ends.p[1];
    }
    return ends;
}

double StudentizedRange::deviate(double p) const
{
    using namespace roots;
    const Bracket ends = bracket(p);
    if (!ends.found) return std::nan("");
    double q = ends.q[0], other = ends.q[1], difference = ends.p[0] - p;
    BracketingSearch search{};
    search.c = ends.p[1] - p;
    for (Resume resume = Resume::start_with_values;;) {
        search.advance(resume, {1e-9, ZeroTolerance::relative}, q, other, difference);
        if (resume == Resume::ended) return q;
        difference = probability(q) - p;
    }
}

}  // namespace xel::stats
