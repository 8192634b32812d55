// f06jjc: the Euclidean norm of a complex vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

double f06jjc(Integer n, const Complex x[], Integer incx) { return xel::norm(n, {x, incx}); }
