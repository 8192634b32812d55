// f06eaf_f: the dot product of two real vectors.
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f06.h"

double f06eaf_f(Integer n, const double x[], Integer incx, const double y[], Integer incy)
{
    return xel::dot(n, {x, n, incx}, {y, n, incy});
}
