// a02djc: sine.
#include "frame/complex.hpp"
#include "xel/a02.h"

// Combines sine and cosine of z.re with hyperbolic ones of z.im.
Complex a02djc(Complex z) { return xel::sine(z); }
