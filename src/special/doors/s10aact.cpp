// s10aac: the hyperbolic tangent.
#include <cmath>

#include "xel/s10.h"

double s10aac(double x) { return std::fabs(x) >= 18.5 ? std::copysign(1.0, x) : std::tanh(x); }
