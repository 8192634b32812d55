// f06gaf: the dot product of two complex vectors, without conjugation.
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f06.h"

Complex f06gaf(Integer n, const Complex x[], Integer incx, const Complex y[], Integer incy)
{
    return xel::dot(n, {x, n, incx}, {y, n, incy});
}
