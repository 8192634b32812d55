// f06ejc: the Euclidean norm of a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

double f06ejc(Integer n, const double x[], Integer incx) { return xel::norm(n, {x, incx}); }
