// f06hbc: sets every element of a complex vector to a value.
#include "linalg/kernels/vectors.hpp"
#include "xel/f06.h"

void f06hbc(Integer n, Complex value, Complex x[], Integer incx)
{
    // A zero is stored without signs.
    constexpr Complex zero{0.0, 0.0};
    xel::fill(n, value == zero ? zero : value, {x, incx});
}
