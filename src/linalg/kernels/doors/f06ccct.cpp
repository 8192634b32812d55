// f06ccc: the real cosine and complex sine that belong to a complex tangent.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06ccc(Complex t, double* c, Complex* s)
{
    const xel::Rotation<Complex> rotation = xel::rotation_of(t);
    *c = rotation.c;
    *s = rotation.s;
}
