// f06bac: generates a plane rotation, kept as its tangent.
#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06bac(double* a, double* b, double* c, double* s)
{
    const xel::Rotation<double> rotation = xel::annihilate(*a, *b);
    *c = rotation.c;
    *s = rotation.s;
}
