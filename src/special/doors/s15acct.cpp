// s15acc: the normal distribution P(X > x).
#include "special/error_function.hpp"
#include "xel/s15.h"

using namespace xel::special;

double s15acc(double x) { return normal_tail(x); }
