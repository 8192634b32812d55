// f07fry: conjugates a vector.
#include "linalg/kernels/vectors.hpp"
#include "xel/internal/f07.h"

// Overwrites n elements, incx apart, with their conjugates, in place.
void f07fry(Integer n, Complex x[], Integer incx)
{
    xel::walk(n, xel::Strided<Complex>(x, n, incx), [](Complex& z) { z = xel::conjugate(z); });
}
