// a02bcc: imaginary part.
#include "frame/complex.hpp"
#include "xel/a02.h"

double a02bcc(Complex z) { return z.im; }
