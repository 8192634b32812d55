// s15abc: the normal distribution P(X <= x).
#include "special/error_function.hpp"
#include "xel/s15.h"

using namespace xel::special;

double s15abc(double x) { return normal_tail(-x); }
