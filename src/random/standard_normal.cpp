#include "random/standard_normal.hpp"

#include <iterator>

namespace xel::random {
namespace {

// A deviate's absolute value lies between the elements k - 1 and k with probability 2^-k.
// From tools/normal_quantiles.py.
// clang-format off
constexpr double quantile[] = {
    0.0, 0.67448975019608174320, 1.1503493803760081783, 1.5341205443525463117, 1.8627318674216514555,
    2.1538746940614562130, 2.4175590162365050618, 2.6600674686174596586, 2.8856349124267571474, 3.0972690781987844624,
    3.2971933456919633418, 3.4871041041144311068, 3.6683292851213230192, 3.8419306855019108708, 4.0087725941685849623,
    4.1695693233491057550, 4.3249190408260462572, 4.4753284246542033545, 4.6212310014992471566, 4.7630010342678139570,
    4.9009642079631930118, 5.0354059694639271537, 5.1665781197287531133, 5.2947040848545980574, 5.4199831749168679884,
    5.5425940578029397674, 5.6626976174594386654, 5.7804393244789342267, 5.8959512167395699217, 6.0093535655307438932,
    6.1207562859719408104, 6.2302601379890431630, 6.3379577545537892525, 6.4439345265385642153, 6.5482693678317307554,
    6.6510353798930105467, 6.7523004314070149646, 6.8521276658960675310, 6.9505759479167499333, 7.0477002566644087254,
    7.1435520343521893331
};
// clang-format on

}  // namespace

double standard_normal(Generator& generator)
{
    double u = generator.next();

    // What the last call left of its uniform chooses the interval: it is below 2^-k with that probability.
    int k = 1;
    for (double c = generator.carried_uniform; c <= 0.5 && k < int{std::size(quantile)} - 1; c *= 2.0) ++k;
    const double start = quantile[k - 1], width = quantile[k] - start;

    // A descending run of uniforms below t has odd length with probability exp(-t), the density's fall from the start
    // of the interval (von Neumann).
    for (;;) {
        const double v = u * width;
        double last = v * (v / 2.0 + start), next = generator.next();
        bool odd = true;
        for (; next < last; odd = !odd) {
            last = next;
            next = generator.next();
        }
        // The end of the run is itself uniform above the element before it.
        const double rest = (next - last) / (1.0 - last);
        if (odd) {
            const bool negative = rest > 0.5;
            generator.carried_uniform = negative ? 2.0 * rest - 1.0 : 2.0 * rest;
            return negative ? -(start + v) : start + v;
        }
        u = rest;
    }
}

}  // namespace xel::random
