// f06eac: the dot product of two real vectors.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

double f06eac(Integer n, const double x[], Integer incx, const double y[], Integer incy)
{
    return xel::dot(n, {x, n, incx}, {y, n, incy});
}
