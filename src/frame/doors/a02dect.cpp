// a02dec: z to a real power.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02dec(Complex z, double r) { return xel::exponential(xel::logarithm(z) * r); }
