// f06fcz: divides a real vector by a diagonal matrix.
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f06.h"

void f06fcz(Integer n, const double d[], Integer incd, double x[], Integer incx)
{
    if (n <= 0) return;
    if (incd == 0) xel::divide(n, d[0], {x, n, incx});
    else xel::divide_each(n, {d, n, incd}, {x, n, incx});
}
