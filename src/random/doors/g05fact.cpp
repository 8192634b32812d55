// g05fac: a vector of uniform variates between two bounds.
#include "random/generator.hpp"
#include "random/uniform_interval.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05fac(double a, double b, Integer n, double x[])
{
    Generator& generator = this_thread_generator();
    const UniformInterval interval(a, b);
    // A stretch ends with the batch, so a long vector takes several: with 63 uniforms left, n =
    // 100 is filled as 63 and then 37.
    while (n > 0) {
        const auto uniforms = generator.next_stretch(n);
        for (const double u : uniforms) *x++ = interval.at(u);
        n -= static_cast<Integer>(uniforms.size());
    }
}
