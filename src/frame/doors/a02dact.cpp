// a02dac: argument, from -pi to pi.
#include "frame/complex.hpp"
#include "xel/a02.h"

double a02dac(Complex z) { return xel::argument(z); }
