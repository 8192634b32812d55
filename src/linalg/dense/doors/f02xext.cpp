// f02xex: the elementary reflection for a complex vector in two parts.
#include "linalg/dense/reflection_in_parts.hpp"
#include "xel/internal/f02.h"

void f02xex(Integer nx1, Integer nx2, Complex* alpha, Complex x1[], Integer incx1, Complex x2[], Integer incx2,
            double tol, Complex* theta)
{
    *theta = xel::make_reflection<Complex>(nx1, nx2, *alpha, {x1, incx1}, {x2, incx2}, tol);
}
