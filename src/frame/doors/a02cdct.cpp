// a02cdc: a / b, scaled against overflow.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02cdc(Complex a, Complex b) { return xel::in_registers(a) / xel::in_registers(b); }
