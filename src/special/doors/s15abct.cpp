// s15abc: the normal distribution P(X <= x).
#include "special/error_function.hpp"
#include "xel/s15.h"

double s15abc(double x) { return xel::normal_tail(-x); }
