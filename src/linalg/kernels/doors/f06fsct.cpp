// f06fsc: generates the reflection I - u u'/zeta.
#include "linalg/kernels/reflections.hpp"
#include "xel/f06.h"

void f06fsc(Integer n, double* delta, double y[], Integer incy, double tol, double* zeta)
{
    *zeta = xel::make_scaled_reflection(n, *delta, {y, incy}, tol);
}
