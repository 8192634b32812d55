// f06hqc: generates the plane rotations that reduce a complex vector to one element.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06hqc(PivotOption pivot, SequenceOption direct, Integer n, Complex* alpha, Complex x[], Integer incx, double c[],
            Complex s[])
{
    xel::annihilate<Complex>(pivot, direct, n, *alpha, {x, incx}, c, s);
}
