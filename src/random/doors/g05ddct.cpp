// g05ddc: a normal variate with a given mean and standard deviation.
#include "random/standard_normal.hpp"
#include "xel/g05.h"

double g05ddc(double a, double b) { return a + b * xel::standard_normal(xel::this_thread_generator()); }
