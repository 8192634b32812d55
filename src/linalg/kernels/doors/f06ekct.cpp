// f06ekc: the sum of the absolute values of a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

double f06ekc(Integer n, const double x[], Integer incx) { return xel::absolute_sum(n, {x, incx}); }
