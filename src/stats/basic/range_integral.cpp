/*
 * Works out the constants that depend on q, v and ir once, so that the limits and integrands can
 * be evaluated many times from the same record. range_integral() therefore comes first, and the
 * other functions only read what it returns. For v above 2000 the constants stay 0;
 * integrand_for_known_deviation() needs none of them.
 */
#include "stats/basic/range_integral.hpp"

#include <algorithm>
#include <cmath>

#include "special/gamma.hpp"
#include "stats/basic/normal.hpp"

namespace xel::stats {
namespace {

// The distance from the middle beyond which the density no longer counts.
double reach(const Xel_RangeBlock& range, double s)
{
    constexpr double log_of_2_pi = 1.8378770664093456;
    // Solves density(x) = c4 / (q s) for x. The maximum with 0 covers a quotient above the
    // density's peak, where there is no root.
    return std::sqrt(std::max(-2.0 * std::log(range.c4 / (range.q * s)) - log_of_2_pi, 0.0));
}

// The largest standard deviation that matters.
double largest_deviation(double v)
{
    if (v <= 5.0) return 2.61 + std::exp(1.64 - 0.485 * v);
    if (v <= 25.0) return 1.6 + std::exp(0.7 - 0.0778 * v);
    if (v <= 200.0) return 1.25 + std::exp(-0.15 - 0.013 * v);
    return 1.08 + std::exp(-1.2 - 0.0015 * v);
}

double density_at_range(const Xel_RangeBlock& range, double z, double w)
{
    // The other variables must lie between z - w and z.
    const double between = normal_tail(-z) - normal_tail(w - z);
    return between == 0.0 ? 0.0 : range.ir * normal_density(z) * std::pow(between, range.others);
}

}  // namespace

Xel_RangeBlock range_integral(double q, double v, Integer ir)
{
    Xel_RangeBlock range{q, static_cast<double>(ir), 0.0, 0.0, 0.0, 0.0, ir - 1};
    if (v > 2000.0) return range;
    range.v = v;
    range.c3 = 0.5 * v * std::log(v) - special::log_gamma(0.5 * v) - (0.5 * v - 1.0) * std::log(2.0);
    const double within = 1.0 - 2.0 * normal_tail(0.5 * q * largest_deviation(v));
    range.c4 = std::pow(1e-7 * within, 1.0 / range.others);
    range.log_safe = std::log(smallest);
    return range;
}

double lower_limit(const Xel_RangeBlock& range, double s) { return std::max(-reach(range, s), -4.0); }

double upper_limit(const Xel_RangeBlock& range, double s) { return std::min(range.q * s + reach(range, s), 7.0); }

double integrand(const Xel_RangeBlock& range, double z, double s)
{
    // For v = 1 and s = 0 this is a NaN, 0 times minus infinity, which would pass the comparison
    // below; hence the separate test of s.
    const double log_density = range.c3 + (range.v - 1.0) * std::log(s) - 0.5 * range.v * s * s;
    if (s == 0.0 || log_density <= range.log_safe) return 0.0;
    return std::exp(log_density) * density_at_range(range, z, range.q * s);
}

double integrand_for_known_deviation(const Xel_RangeBlock& range, double z)
{
    return density_at_range(range, z, range.q);
}

}  // namespace xel::stats
