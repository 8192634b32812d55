// f06ftc: applies the reflection I - u u' to a vector.
#include "linalg/kernels/reflections.hpp"
#include "xel/f06.h"

void f06ftc(Integer n, double* delta, double y[], Integer incy, double zeta, const double z[], Integer incz)
{
    xel::reflect(n, zeta, {z, n, incz}, *delta, {y, n, incy});
}
