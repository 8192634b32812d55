// a02ddc: z to an integer power; 1 for n = 0.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02ddc(Complex z, Integer n) { return xel::power(z, n); }
