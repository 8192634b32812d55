// g05dbc: an exponential variate with a given mean.
#include <cmath>

#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

double g05dbc(double a) { return -std::fabs(a) * std::log(this_thread_generator().next()); }
