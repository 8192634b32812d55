// a02cgc: a == b.
#include "frame/complex.hpp"
#include "xel/a02.h"

Boolean a02cgc(Complex a, Complex b) { return static_cast<Boolean>(a == b); }
