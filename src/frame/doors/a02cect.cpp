// a02cec: -z.
#include "frame/complex.hpp"
#include "xel/a02.h"

// Both parts change sign, zeros included: 0 becomes -0.
Complex a02cec(Complex z) { return -xel::in_registers(z); }
