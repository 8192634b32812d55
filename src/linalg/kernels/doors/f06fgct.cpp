// f06fgc: changes the sign of a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06fgc(Integer n, double x[], Integer incx) { xel::negate(n, {x, incx}); }
