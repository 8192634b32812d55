// a02dfc: z to a complex power.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02dfc(Complex z, Complex w) { return xel::exponential(xel::logarithm(z) * w); }
