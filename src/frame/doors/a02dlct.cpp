// a02dlc: tangent.
#include "frame/complex.hpp"
#include "xel/a02.h"

// Beyond 20 from the real axis, the imaginary part is exactly 1 or -1.
Complex a02dlc(Complex z) { return xel::tangent(z); }
