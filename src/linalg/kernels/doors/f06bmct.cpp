// f06bmc: the norm that a scaled sum of squares stands for.
#include "linalg/kernels/safe_arithmetic.hpp"
#include "xel/f06.h"

double f06bmc(double scale, double sumsq) { return xel::bounded_norm(scale, sumsq); }
