// s11abc: the inverse hyperbolic sine.
#include <cmath>

#include "xel/s11.h"

double s11abc(double x) { return std::asinh(x); }
