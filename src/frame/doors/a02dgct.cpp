// a02dgc: principal logarithm.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02dgc(Complex z) { return xel::logarithm(z); }
