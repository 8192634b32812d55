// f06fjc: adds a real vector to a scaled sum of squares.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06fjc(Integer n, const double x[], Integer incx, double* scale, double* sumsq)
{
    xel::ScaledSum sum{*scale, *sumsq};
    xel::add_squares(n, {x, incx}, sum);
    *scale = sum.scale;
    *sumsq = sum.sumsq;
}
