// f06qxc: applies a sequence of plane rotations to a real matrix.
#include "linalg/kernels/rotation_sequences.hpp"
#include "xel/f06.h"

void f06qxc(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer n, Integer k1, Integer k2,
            const double c[], const double s[], double a[], Integer tda)
{
    xel::rotate_matrix(side, pivot, direct, m, n, k1, k2, c, s, a, tda);
}
