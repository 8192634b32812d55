// f06fbc: sets every element of a real vector to a value.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06fbc(Integer n, double value, double x[], Integer incx)
{
    // A zero is stored without a sign.
    xel::fill(n, value == 0.0 ? 0.0 : value, {x, incx});
}
