// f06fuc: applies the reflection I - u u'/zeta to a vector.
#include "linalg/kernels/reflections.hpp"
#include "xel/f06.h"

void f06fuc(Integer n, const double z[], Integer incz, double zeta, double* delta, double y[], Integer incy)
{
    xel::reflect_scaled(n, zeta, {z, n, incz}, *delta, {y, n, incy});
}
