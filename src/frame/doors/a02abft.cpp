// a02abf_f: the modulus of a pair of reals.
#include "frame/complex.hpp"
#include "xel/internal/a02.h"

double a02abf_f(double x, double y) { return xel::modulus(x, y); }
