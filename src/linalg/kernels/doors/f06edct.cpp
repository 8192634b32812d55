// f06edc: x *= alpha for a real vector.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06edc(Integer n, double alpha, double x[], Integer incx)
{
    xel::by_length(n, [=] { xel::scale(n, alpha, {x, incx}); });
}
