// f06fpc: applies a symmetric plane rotation to two real vectors.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06fpc(Integer n, double x[], Integer incx, double y[], Integer incy, double c, double s)
{
    xel::rotate_symmetric(n, {c, s}, {x, n, incx}, {y, n, incy});
}
