// a02eic: r z.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02eic(Complex z, double r) { return xel::in_registers(z) * r; }
