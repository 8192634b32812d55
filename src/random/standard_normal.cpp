#include "random/standard_normal.hpp"

#include <iterator>

#include "random/normal_quantiles.hpp"

namespace xel::random {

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
