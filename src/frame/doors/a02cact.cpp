// a02cac: a + b.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02cac(Complex a, Complex b) { return xel::in_registers(a) + xel::in_registers(b); }
