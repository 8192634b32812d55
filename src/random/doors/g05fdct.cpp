// g05fdc: a vector of normal variates with a given mean and standard deviation.
#include <cmath>
#include <utility>

#include "frame/machine.hpp"
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

void g05fdc(double a, double b, Integer n, double x[])
{
    if (n <= 0) return;
    Generator& generator = this_thread_generator();

    // Deviates come in pairs (Box and Muller); the second of the last pair waits for the next call.
    Integer i = 0;
    if (generator.carried_normal != Generator::no_normal)
        x[i++] = std::exchange(generator.carried_normal, Generator::no_normal) * b + a;
    while (i < n) {
        const double radius = std::sqrt(-2.0 * std::log(generator.next()));
        const double angle = 2.0 * xel::pi * generator.next();
        const double cosine = std::cos(angle), sine = std::sin(angle);
        x[i++] = b * radius * cosine + a;
        if (i < n) x[i++] = b * radius * sine + a;
        else generator.carried_normal = radius * sine;
    }
}
