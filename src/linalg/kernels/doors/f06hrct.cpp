// f06hrc: generates the complex reflection I - (1 + i Im theta) u u^H.
#include "linalg/kernels/reflections.hpp"
#include "xel/f06.h"

void f06hrc(Integer n, Complex* alpha, Complex x[], Integer incx, double tol, Complex* theta)
{
    *theta = xel::make_reflection(n, *alpha, {x, incx}, tol);
}
