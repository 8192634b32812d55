// s15acc: the normal distribution P(X > x).
#include "special/error_function.hpp"
#include "xel/s15.h"

double s15acc(double x) { return xel::normal_tail(x); }
