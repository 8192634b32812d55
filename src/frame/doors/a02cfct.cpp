// a02cfc: conjugate.
#include "frame/complex.hpp"
#include "xel/a02.h"

// Only the imaginary part changes sign; a 0 there becomes -0.
Complex a02cfc(Complex z) { return xel::conjugate(xel::in_registers(z)); }
