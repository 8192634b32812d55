// g05dbc: an exponential variate with a given mean.
#include <cmath>

#include "random/generator.hpp"
#include "xel/g05.h"

double g05dbc(double a) { return -std::fabs(a) * std::log(xel::this_thread_generator().next()); }
