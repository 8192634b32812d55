// f06dfc: copies an integer vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06dfc(Integer n, const Integer x[], Integer incx, Integer y[], Integer incy)
{
    xel::copy(n, {x, n, incx}, {y, n, incy});
}
