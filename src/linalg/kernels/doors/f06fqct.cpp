// f06fqc: generates the plane rotations that reduce a real vector to one element.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06fqc(PivotOption pivot, SequenceOption direct, Integer n, double* alpha, double x[], Integer incx, double c[],
            double s[])
{
    xel::annihilate<double>(pivot, direct, n, *alpha, {x, incx}, c, s);
}
