// f06jlc: the position of the largest absolute value in a real vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

Integer f06jlc(Integer n, const double x[], Integer incx)
{
    if (n <= 1) return n == 1;
    return static_cast<Integer>(xel::index_of_largest(n, {x, incx})) + 1;
}
