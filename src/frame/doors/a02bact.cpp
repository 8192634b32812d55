// a02bac: x + iy.
#include "frame/complex.hpp"
#include "xel/a02.h"

Complex a02bac(double x, double y) { return {x, y}; }
