// f06flc: the largest and the smallest absolute value in a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06flc(Integer n, const double x[], Integer incx, double* xmax, double* xmin)
{
    const xel::Extremes found = xel::extremes(n, {x, incx});
    *xmax = found.largest;
    *xmin = found.smallest;
}
