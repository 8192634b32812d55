// a02chc: a != b.
#include "frame/complex.hpp"
#include "xel/a02.h"

Boolean a02chc(Complex a, Complex b) { return !(a == b); }
