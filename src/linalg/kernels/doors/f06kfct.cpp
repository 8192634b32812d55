// f06kfc: copies a real vector into a complex one.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06kfc(Integer n, const double x[], Integer incx, Complex y[], Integer incy)
{
    xel::copy(n, {x, n, incx}, {y, n, incy});
}
