// a02dkc: cosine.
#include "frame/complex.hpp"
#include "xel/a02.h"

// For z = 0 this gives 1 with an imaginary part of -0.
Complex a02dkc(Complex z) { return xel::cosine(z); }
