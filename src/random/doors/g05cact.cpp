// g05cac: a uniform variate between 0 and 1.
#include "random/generator.hpp"
#include "xel/g05.h"

using namespace xel::random;

double g05cac() { return this_thread_generator().next(); }
