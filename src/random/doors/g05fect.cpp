// g05fec: a vector of beta variates.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

constexpr double log_4 = 1.386294361119890618834464242916353;

// Each method draws x with the density x^(a-1) (1-x)^(b-1). Most work on the smaller and the larger shape, and answer
// for x or for 1 - x.
struct Shapes {
    Shapes(double a, double b) : low(std::min(a, b)), high(std::max(a, b)), swapped(a > b) {}
    double low, high;
    bool swapped;
};

// The method for two shapes below 1/2 (Joehnk).
class PowersOfUniforms {
public:
    PowersOfUniforms(double a, double b) : a_(a), b_(b) {}

    double operator()(Generator& generator) const
    {
        for (;;) {
            const double u1 = generator.next(), u2 = generator.next();
            const double y1 = std::pow(u1, 1.0 / a_), y2 = std::pow(u2, 1.0 / b_);
            if (y1 + y2 > 1.0) continue;
            if (std::min(y1, y2) >= xel::smallest) return y1 / (y1 + y2);

            // With tiny shapes the powers underflow, and their logarithms give the ratio. The division comes last, so
            // that two infinities can't meet.
            const double log_ratio = a_ <= b_ ? (std::log(u2) * (a_ / b_) - std::log(u1)) / a_
                                              : (std::log(u2) - std::log(u1) * (b_ / a_)) / b_;
            return 1.0 / (1.0 + std::exp(log_ratio));
        }
    }

private:
    double a_, b_;
};

// The method for two shapes above 1 (Cheng's algorithm BB, Communications of the ACM 21, 1978).
class ChengBB {
public:
    ChengBB(double a, double b)
        : shape_(a, b),
          sum_(a + b),
          beta_(std::sqrt((sum_ - 2.0) / (2.0 * a * b - sum_))),
          gamma_(shape_.low + 1.0 / beta_)
    {
    }

    double operator()(Generator& generator) const
    {
        const auto [low, high, swapped] = shape_;
        for (;;) {
            const double u1 = generator.next(), u2 = generator.next();
            const double v = beta_ * std::log(u1 / (1.0 - u1));
            const double w = low * std::exp(v);
            const double z = u1 * u1 * u2;
            const double r = gamma_ * v - log_4;
            const double s = low + r - w;
            const double log_5_plus_1 = 2.609437912434100374600759333226188;
            const auto rejected = [&] {
                const double t = std::log(z);
                // The second bound is r + sum log(sum / (high + w)), exact also where high is huge.
                return s < t && r + sum_ * std::log1p((low - w) / (high + w)) < t;
            };
            if (s + log_5_plus_1 >= 5.0 * z || !rejected()) return (swapped ? high : w) / (high + w);
        }
    }

private:
    Shapes shape_;
    double sum_, beta_, gamma_;
};

// The method for no shape above 1 and one at least 1/2 (Cheng's algorithm BC).
class ChengBC {
public:
    ChengBC(double a, double b) : shape_(a, b), sum_(a + b), beta_(1.0 / shape_.low)
    {
        const double delta = shape_.high + 1.0 - shape_.low;
        k1_ = delta * (0.0138889 + 0.0416667 * shape_.low) / (shape_.high * beta_ - 0.777778);
        k2_ = 0.25 + (0.5 + 0.25 / delta) * shape_.low;
    }

    double operator()(Generator& generator) const
    {
        const auto [low, high, swapped] = shape_;
        for (;;) {
            const double u1 = generator.next(), u2 = generator.next();
            const double z = u1 * u1 * u2;
            if (u1 < 0.5 ? 0.25 * u2 + z - u1 * u2 >= k1_ : z >= k2_) continue;

            // Bounded, so that w stays finite; the variate is 0 or 1 by then.
            const double v = std::min(690.0, beta_ * std::log(u1 / (1.0 - u1)));
            const double w = std::min(high * std::exp(v), xel::largest_double);
            const auto accepted = [&] {
                // The logarithm of sum e^v / (low + w), exact also where high is huge.
                const double t = w < low ? std::log(sum_ / (low + w)) + v : std::log1p(low * std::expm1(v) / (low + w));
                return sum_ * t - log_4 >= std::log(z);
            };
            const bool certain = u1 >= 0.5 && z <= 0.25;
            if (certain || accepted()) return (swapped ? w : low) / (low + w);
        }
    }

private:
    Shapes shape_;
    double sum_, beta_, k1_, k2_;
};

// The method for one shape below 1 and one above: a power on each side of a switching point (Atkinson and Whittaker).
class Switching {
public:
    Switching(double a, double b)
        : shape_(a, b),
          t_(std::max((1.0 - shape_.low) / (shape_.high + 1.0 - shape_.low), xel::smallest)),
          log_s_(std::log1p(-t_)),
          p_(shape_.high * t_ / (shape_.high * t_ + shape_.low * std::exp(shape_.high * log_s_)))
    {
    }

    double operator()(Generator& generator) const
    {
        const auto [low, high, swapped] = shape_;
        for (;;) {
            const double u1 = generator.next(), log_u2 = std::log(generator.next());
            double y;
            bool rejected;
            if (u1 <= p_) {
                y = t_ * std::pow(u1 / p_, 1.0 / low);
                rejected = (high - 1.0) * std::log1p(-y) < log_u2;
            } else {
                // 1 - (1 - t) ((1 - u1) / (1 - p))^(1/high), exact also where y is tiny.
                y = -std::expm1(log_s_ + std::log((1.0 - u1) / (1.0 - p_)) / high);
                rejected = (low - 1.0) * std::log(y / t_) < log_u2;
            }
            if (!rejected) return swapped ? 1.0 - y : y;
        }
    }

private:
    Shapes shape_;
    double t_, log_s_, p_;
};

}  // namespace

void g05fec(double a, double b, Integer n, double x[], XelError* fail)
{
    const xel::Report report("g05fec", fail);
    if (!report.above("a", a, 0.0, "0.0") || !report.above("b", b, 0.0, "0.0") || !report.above("n", n, 0)) return;

    Generator& generator = this_thread_generator();
    const auto fill = [=, &generator](auto variate) {
        for (Integer i = 0; i < n; ++i) x[i] = variate(generator);
    };
    const auto [low, high] = std::minmax(a, b);
    if (high < 0.5) fill(PowersOfUniforms(a, b));
    else if (low > 1.0) fill(ChengBB(a, b));
    else if (high <= 1.0 || low == 1.0) fill(ChengBC(a, b));
    else fill(Switching(a, b));
    report.success();
}
