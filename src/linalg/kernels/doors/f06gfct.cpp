// f06gfc: copies a complex vector.
#include "linalg/kernels/long_vectors.hpp"
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

// Passes the copy to by_length as a closure that holds the pointers and strides by value.
void f06gfc(Integer n, const Complex x[], Integer incx, Complex y[], Integer incy)
{
    xel::by_length(n, [=] { xel::copy(n, {x, n, incx}, {y, n, incy}); });
}
