// g05drc: a Poisson variate with a given mean.
#include <cmath>
#include <cstdio>
#include <limits>

#include "frame/machine.hpp"
#include "frame/text.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

// Small means: the variate is the number of uniforms whose product stays at or above exp(-mean).
struct ProductMethod {
    double mean = -1.0;
    double limit = 0.0;

    void set_up(double new_mean)
    {
        mean = new_mean;
        limit = std::exp(-mean);
    }

    Integer draw(Generator& generator) const
    {
        Integer k = 0;
        for (double product = generator.next(); product >= limit; product *= generator.next()) ++k;
        return k;
    }
};

// The logarithm of sqrt(2 pi mean) times the probability of k.
double log_relative_probability(double k, double mean)
{
    if (k < 10.0) {
        static constexpr double factorial[] = {1, 1, 2, 6, 24, 120, 720, 5040, 40320, 362880};
        const double power = std::pow(mean, k) / factorial[static_cast<int>(k)];
        return std::log(std::sqrt(2.0 * xel::pi * mean) * power) - mean;
    }
    // Stirling's series, good to 1e-12 from k = 10 on.
    const double q = 1.0 / (k * k);
    const double series = (1.0 / 12 - (1.0 / 360 - (1.0 / 1260 - q / 1680) * q) * q) / k;
    return (k - mean) - (k + 0.5) * std::log1p((k - mean) / mean) - series;
}

// Larger means: transformed rejection from a hat with a flat top and cubic tails. That the constants keep the hat and the
// curve above all probabilities, and the lines below, was checked numerically for means up to 1e9.
struct HatMethod {
    double mean = -1.0;
    double centre = 0.0, scale = 0.0, height = 0.0;
    double inner = 0.0, left_slope = 0.0, right_slope = 0.0;  // lines below the probabilities
    double outer = 0.0;                                       // the top of a curve above them

    void set_up(double new_mean)
    {
        mean = new_mean;
        const double r = 1.0 / std::sqrt(mean);
        centre = mean + 0.5;
        scale = 1.051 * std::sqrt(mean) + 0.305 + 0.2 * r;
        height = 1.0 + 0.0435 / mean;
        inner = height * (1.0 - 0.13 / mean);
        left_slope = 0.475 + 0.413 * r + 0.75 / mean;
        right_slope = 0.475 + 0.162 * r + 0.35 / mean;
        outer = height * (1.0 + 0.25 * r);
    }

    Integer draw(Generator& generator) const
    {
        for (;;) {
            const double a = 2.0 * generator.next() - 1.0;
            const double b = 2.0 * generator.next() - 1.0;
            if (a == 0.0 && b == 0.0) continue;
            // The density of t falls off as min(1, |t|^-3).
            const double t = std::fabs(b) >= std::fabs(a) ? a / (b * b) : b / (a * a);
            const double y = centre + scale * t;
            if (y < 0.0 || y >= std::numeric_limits<Integer>::max()) continue;
            const double k = std::floor(y);

            const double distance = std::fabs(t);
            const double v = generator.next() * (distance <= 1.0 ? height : height / (distance * distance * distance));
            const double w = t + 0.5 / scale;
            const double line = w <= 0.0 ? 1.0 + left_slope * w : 1.0 - right_slope * w;
            if (v <= line * inner) return static_cast<Integer>(k);
            const double q = 0.552 * w * w;
            if (v > outer - q + 0.5 * q * q) continue;
            if (std::log(v) <= log_relative_probability(k, mean)) return static_cast<Integer>(k);
        }
    }
};

// Draws a variate. The method is only set up anew when the mean changes.
template <class Method>
Integer draw(Method& method, double mean)
{
    if (method.mean != mean) method.set_up(mean);
    return method.draw(this_thread_generator());
}

constinit thread_local ProductMethod product_method;
constinit thread_local HatMethod hat_method;

}  // namespace

Integer g05drc(double lambda, Integer* flag)
{
    if (!(lambda > 0.0)) {
        const xel::PlainNumbers numbers;
        std::printf(" ** On entry, ALAMDA.le.ZERO : ALAMDA = %13.5e\n", lambda);
        *flag = 1;
        return 0;
    }
    if (lambda > std::numeric_limits<Integer>::max() / 2.0) {
        const xel::PlainNumbers numbers;
        std::printf(" ** On entry, 2*ALAMDA.gt.MAXINT : ALAMDA = %13.5e\n", lambda);
        *flag = 2;
        return 0;
    }
    *flag = 0;
    return lambda < 7.5 ? draw(product_method, lambda) : draw(hat_method, lambda);
}
