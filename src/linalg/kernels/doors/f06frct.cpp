// f06frc: generates the reflection I - u u'.
#include "linalg/kernels/reflections.hpp"
#include "xel/f06.h"

void f06frc(Integer n, double* alpha, double x[], Integer incx, double tol, double* zeta)
{
    *zeta = xel::make_reflection(n, *alpha, {x, incx}, tol);
}
