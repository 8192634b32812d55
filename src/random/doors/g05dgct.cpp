// g05dgc: a gamma variate whose shape is a multiple of one half.
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "frame/report.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

namespace {

// Half the square of a normal deviate. They come in pairs; the second waits for the next call.
double gamma_half(Generator& generator)
{
    if (generator.carried_gamma >= 0.0) return std::exchange(generator.carried_gamma, Generator::no_gamma);
    double u1, u2, s;
    do {
        u1 = generator.next();
        u2 = generator.next();
        s = u1 * u1 + u2 * u2;
    } while (s >= 1.0);
    const double f = -std::log(s) / s;
    generator.carried_gamma = u2 * u2 * f;
    return u1 * u1 * f;
}

// Adds count exponential variates to x. A product of up to 15 uniforms can't underflow.
double add_exponentials(double x, Integer count, Generator& generator)
{
    while (count > 0) {
        const Integer block = std::min(count, 15);
        double product = 1.0;
        for (Integer i = 0; i < block; ++i) product *= generator.next();
        x -= std::log(product);
        count -= block;
    }
    return x;
}

}  // namespace

double g05dgc(double g, double h, XelError* fail)
{
    const xel::Report report("g05dgc", fail);
    const double twice = std::trunc(2.0 * g + 0.5);
    if (!(twice >= 0.0)) return report.error<XE_REAL_ARG_LT>("g", "0.0", "g", g), 0.0;
    if (!(std::fabs(2.0 * g - twice) <= 1e-6 && twice <= std::numeric_limits<Integer>::max()))
        return report.error<XE_REAL_ARG_NON_INTEGRAL>("2*g"), 0.0;
    if (!report.at_least("h", h, 0.0, "0.0")) return 0.0;

    Generator& generator = this_thread_generator();
    const Integer halves = static_cast<Integer>(twice);
    const double x = add_exponentials(halves % 2 == 1 ? gamma_half(generator) : 0.0, halves / 2, generator);
    report.success();
    return h * x;
}
