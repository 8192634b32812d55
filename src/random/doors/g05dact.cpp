// g05dac: a uniform variate between two bounds.
#include "random/generator.hpp"
#include "random/uniform_interval.hpp"
#include "xel/g05.h"

double g05dac(double a, double b) { return xel::UniformInterval(a, b).at(xel::this_thread_generator().next()); }
