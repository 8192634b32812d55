// a02bbc: real part.
#include "frame/complex.hpp"
#include "xel/a02.h"

double a02bbc(Complex z) { return z.re; }
