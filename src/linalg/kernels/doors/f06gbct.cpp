// f06gbc: the dot product of two complex vectors, the first one conjugated.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

Complex f06gbc(Integer n, const Complex x[], Integer incx, const Complex y[], Integer incy)
{
    return xel::conjugate_dot(n, {x, n, incx}, {y, n, incy});
}
