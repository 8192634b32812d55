// g05dfc: a Cauchy variate with a given median and semi-interquartile range.
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

double g05dfc(double a, double b)
{
    Generator& generator = this_thread_generator();
    double x, y;
    do {
        x = 2.0 * generator.next() - 1.0;
        y = generator.next();
    } while (x * x + y * y > 1.0);
    return x * b / y + a;
}
