// a02dbc: modulus, scaled against overflow.
#include "frame/complex.hpp"
#include "xel/a02.h"

double a02dbc(Complex z) { return xel::modulus(z); }
