// g05ffc: a vector of gamma variates.
#include <cmath>

#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

// Shapes below 1: rejection from a power below c = 1 - shape and an exponential tail above.
class SmallShape {
public:
    explicit SmallShape(double shape)
        : shape_(shape),
          c_(1.0 - shape),
          power_part_(c_ / (c_ + shape * std::exp(-c_))),
          underflow_(std::pow(xel::smallest / c_, shape) * power_part_)
    {
    }

    double operator()(Generator& generator) const
    {
        for (;;) {
            const double u = generator.next();
            double y, t;
            if (u <= underflow_) {
                y = t = 0.0;
            } else if (u <= power_part_) {
                y = t = c_ * std::pow(u / power_part_, 1.0 / shape_);
            } else {
                y = c_ + std::log((1.0 - power_part_) / (1.0 - u));
                t = c_ * std::log(y / c_);
            }
            // -log v > t, tried first with 1 - v <= -log v <= 1/v - 1.
            const double v = generator.next();
            if (1.0 - v > t || (1.0 / v - 1.0 > t && -std::log(v) > t)) return y;
        }
    }

private:
    double shape_, c_, power_part_, underflow_;
};

// Shapes above 1: rejection from a t distribution with two degrees of freedom (Best).
class LargeShape {
public:
    explicit LargeShape(double shape) : mode_(shape - 1.0), width_(3.0 * shape - 0.75) {}

    double operator()(Generator& generator) const
    {
        for (;;) {
            double w, y, x;
            do {
                const double u = generator.next();
                w = u - u * u;
                y = (u - 0.5) * std::sqrt(width_ / w);
                x = mode_ + y;
            } while (x <= 0.0);
            const double v = generator.next();
            const double z = 64.0 * w * w * w * v * v;
            if (z < 1.0 - 2.0 * y * y / x) return x;
            // An infinite shape ends here, with what it made of x.
            if (!(std::log(z) >= 2.0 * (mode_ * std::log1p(y / mode_) - y))) return x;
        }
    }

private:
    double mode_, width_;
};

}  // namespace

void g05ffc(double a, double b, Integer n, double x[], XelError* fail)
{
    const xel::Report report("g05ffc", fail);
    if (!report.above("a", a, 0.0, "0.0") || !report.above("b", b, 0.0, "0.0") || !report.above("n", n, 0)) return;

    Generator& generator = this_thread_generator();
    const auto fill = [=, &generator](auto variate) {
        for (Integer i = 0; i < n; ++i) x[i] = b * variate(generator);
    };
    if (a < 1.0) fill(SmallShape(a));
    else if (a > 1.0) fill(LargeShape(a));
    else fill([](Generator& uniform) { return -std::log(uniform.next()); });
    report.success();
}
