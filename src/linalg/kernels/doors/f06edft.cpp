// f06edf_f: x *= alpha for a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f06.h"

void f06edf_f(Integer n, double alpha, double x[], Integer incx) { xel::scale(n, alpha, {x, incx}); }
