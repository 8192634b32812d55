// f06epc: applies a plane rotation to two real vectors.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06epc(Integer n, double x[], Integer incx, double y[], Integer incy, double c, double s)
{
    xel::by_length(n, [=] { xel::rotate(n, {c, s}, {x, n, incx}, {y, n, incy}); });
}
