// f06ecc: y += alpha x for real vectors.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06ecc(Integer n, double alpha, const double x[], Integer incx, double y[], Integer incy)
{
    xel::by_length(n, [=] { xel::axpy(n, alpha, {x, n, incx}, {y, n, incy}); });
}
