// f06jkc: the sum of the absolute values of all parts of a complex vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

double f06jkc(Integer n, const Complex x[], Integer incx) { return xel::absolute_sum(n, {x, incx}); }
