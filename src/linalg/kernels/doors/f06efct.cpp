// f06efc: copies a real vector.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06efc(Integer n, const double x[], Integer incx, double y[], Integer incy)
{
    // The lambda captures the pointers by value, so the elements go straight into y.
    xel::by_length(n, [=] { xel::copy(n, {x, n, incx}, {y, n, incy}); });
}
