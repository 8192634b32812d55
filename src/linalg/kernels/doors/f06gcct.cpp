// f06gcc: y += alpha x for complex vectors.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06gcc(Integer n, Complex alpha, const Complex x[], Integer incx, Complex y[], Integer incy)
{
    xel::by_length(n, [=] { xel::axpy(n, alpha, {x, n, incx}, {y, n, incy}); });
}
