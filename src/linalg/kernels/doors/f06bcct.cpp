// f06bcc: the cosine and sine that belong to a tangent.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06bcc(double t, double* c, double* s)
{
    const xel::Rotation<double> rotation = xel::rotation_of(t);
    *c = rotation.c;
    *s = rotation.s;
}
