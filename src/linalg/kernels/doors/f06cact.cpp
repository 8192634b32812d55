// f06cac: generates a complex plane rotation, kept as its tangent.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06cac(Complex* a, Complex* b, double* c, Complex* s)
{
    const xel::Rotation<Complex> rotation = xel::annihilate(*a, *b);
    *c = rotation.c;
    *s = rotation.s;
}
