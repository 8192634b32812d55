// Distribution functions that samples are held against.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

namespace xel::test {

// P(X <= x) for a gamma variate of scale 1.
inline double gamma_cdf(double shape, double x)
{
    if (x <= 0.0) return 0.0;
    const double front = std::exp(shape * std::log(x) - x - std::lgamma(shape));
    if (x < shape + 1.0) {
        double term = 1.0 / shape, sum = term;
        for (double k = shape + 1.0; term > sum * 1e-16; ++k) sum += term *= x / k;
        return front * sum;
    }
    // The continued fraction of the upper tail, evaluated from a far term back.
    double fraction = 0.0;
    for (double k = std::ceil(200.0 + 10.0 * std::sqrt(x)); k >= 1.0; --k)
        fraction = k * (k - shape) / (x + 2.0 * k + 1.0 - shape - fraction);
    return 1.0 - front / (x + 1.0 - shape - fraction);
}

// P(X <= x) for a beta variate.
inline double beta_cdf(double a, double b, double x)
{
    if (x <= 0.0) return 0.0;
    if (x >= 1.0) return 1.0;
    if (x > (a + 1.0) / (a + b + 2.0)) return 1.0 - beta_cdf(b, a, 1.0 - x);
    double fraction = 1.0;
    for (double k = std::ceil(100.0 + 4.0 * std::sqrt(std::max(a, b))); k >= 0.0; --k) {
        const double odd = -(a + k) * (a + b + k) * x / ((a + 2.0 * k) * (a + 2.0 * k + 1.0));
        const double even = (k + 1.0) * (b - k - 1.0) * x / ((a + 2.0 * k + 1.0) * (a + 2.0 * k + 2.0));
        fraction = 1.0 + odd / (1.0 + even / fraction);
    }
    const double log_front =
        a * std::log(x) + b * std::log1p(-x) + std::lgamma(a + b) - std::lgamma(a) - std::lgamma(b);
    return std::exp(log_front) / (a * fraction);
}

// The largest distance between a sample's distribution and the one it should have, at 100 of its values and times the
// root of its size (Kolmogorov and Smirnov). Chance exceeds 1.95 once in a thousand samples.
template <class Cdf>
double scaled_distance(std::vector<double> sample, Cdf cdf)
{
    std::sort(sample.begin(), sample.end());
    const double n = static_cast<double>(sample.size());
    double distance = 0.0;
    for (std::size_t i = 0; i < sample.size(); i += sample.size() / 100) {
        const auto after = std::upper_bound(sample.begin(), sample.end(), sample[i]);
        distance = std::fmax(distance, std::fabs((after - sample.begin()) / n - cdf(sample[i])));
        if (std::isnan(sample[i])) return sample[i];
    }
    return distance * std::sqrt(n);
}

}  // namespace xel::test
