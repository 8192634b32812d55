// f06bnc: sqrt(a^2 + b^2) without overflow of the squares.
#include "frame/complex.hpp"
#include "xel/f06.h"

double f06bnc(double a, double b) { return xel::modulus(a, b); }
