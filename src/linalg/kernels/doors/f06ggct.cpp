// f06ggc: exchanges two complex vectors.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06ggc(Integer n, Complex x[], Integer incx, Complex y[], Integer incy)
{
    xel::exchange(n, {x, n, incx}, {y, n, incy});
}
