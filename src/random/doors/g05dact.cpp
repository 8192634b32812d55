// g05dac: a uniform variate between two bounds.
#include "random/generator.hpp"
#include "random/uniform_interval.hpp"
#include "xel/g05.h"

using namespace xel::random;

double g05dac(double a, double b) { return UniformInterval(a, b).at(this_thread_generator().next()); }
