// f06hgc: changes the sign of a complex vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06hgc(Integer n, Complex x[], Integer incx) { xel::negate(n, {x, incx}); }
