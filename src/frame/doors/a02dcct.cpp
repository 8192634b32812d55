// a02dcc: square root, with a real part >= 0.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02dcc(Complex z) { return xel::square_root(z); }
