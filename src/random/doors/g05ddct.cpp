// g05ddc: a normal variate with a given mean and standard deviation.
#include "random/standard_normal.hpp"
#include "xel/g05.h"

using namespace xel::random;

double g05ddc(double a, double b) { return a + b * standard_normal(this_thread_generator()); }
