// f06jmc: the position of the largest element of a complex vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

Integer f06jmc(Integer n, const Complex x[], Integer incx)
{
    if (n <= 1) return n == 1;
    return static_cast<Integer>(xel::index_of_largest(n, {x, incx})) + 1;
}
