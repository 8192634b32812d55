// f02wex: the elementary reflection for a vector in two parts.
#include "linalg/dense/reflection_in_parts.hpp"
#include "xel/internal/f02.h"

void f02wex(Integer nx1, Integer nx2, double* alpha, double x1[], Integer incx1, double x2[], Integer incx2, double tol,
            double* zeta)
{
    *zeta = xel::make_reflection<double>(nx1, nx2, *alpha, {x1, incx1}, {x2, incx2}, tol);
}
