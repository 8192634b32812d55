// a02dhc: exponential.
#include "frame/complex.hpp"
#include "xel/a02.h"

// Scales the cosine and sine of z.im by exp(z.re).
Complex a02dhc(Complex z) { return xel::exponential(z); }
