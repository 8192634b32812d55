// f06egc: exchanges two real vectors.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06egc(Integer n, double x[], Integer incx, double y[], Integer incy)
{
    xel::exchange(n, {x, n, incx}, {y, n, incy});
}
