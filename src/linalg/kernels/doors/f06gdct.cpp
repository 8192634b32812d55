// f06gdc: x *= alpha for a complex vector.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06gdc(Integer n, Complex alpha, Complex x[], Integer incx)
{
    xel::by_length(n, [=] { xel::scale(n, alpha, {x, incx}); });
}
