// f06jdc: x *= alpha for a complex vector and a real factor.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06jdc(Integer n, double alpha, Complex x[], Integer incx)
{
    xel::by_length(n, [=] { xel::scale(n, alpha, {x, incx}); });
}
