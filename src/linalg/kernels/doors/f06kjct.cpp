// f06kjc: adds a complex vector to a scaled sum of squares.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06kjc(Integer n, const Complex x[], Integer incx, double* scale, double* sumsq)
{
    xel::ScaledSum sum{*scale, *sumsq};
    xel::add_squares(n, {x, incx}, sum);
    *scale = sum.scale;
    *sumsq = sum.sumsq;
}
