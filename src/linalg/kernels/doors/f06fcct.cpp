// f06fcc: multiplies a real vector by a diagonal matrix.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06fcc(Integer n, const double d[], Integer incd, double x[], Integer incx)
{
    if (n <= 0) return;
    if (incd == 0) xel::scale(n, d[0], {x, n, incx});
    else xel::scale_each(n, {d, n, incd}, {x, n, incx});
}
