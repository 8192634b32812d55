// f06fdc: y := alpha x for real vectors.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06fdc(Integer n, double alpha, const double x[], Integer incx, double y[], Integer incy)
{
    xel::copy_scaled(n, alpha, {x, n, incx}, {y, n, incy});
}
