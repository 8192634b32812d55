// f08pey, f08pey_f: bring a real 2 by 2 matrix into the standard form of a Schur form's blocks.
#include "linalg/factor/standard_block.hpp"
#include "xel/internal/f08.h"

void f08pey(double* a, double* b, double* c, double* d, double* rt1r, double* rt1i, double* rt2r, double* rt2i,
            double* cs, double* sn)
{
    const xel::Rotation<double> rotation = xel::standardise(*a, *b, *c, *d);
    *cs = rotation.c;
    *sn = rotation.s;
    *rt1r = *a;
    *rt2r = *d;
    *rt1i = *c == 0.0 ? 0.0 : xel::imaginary_part_of_pair(*b, *c);
    *rt2i = *c == 0.0 ? 0.0 : -*rt1i;
}

void f08pey_f(double* a, double* b, double* c, double* d, double* rt1r, double* rt1i, double* rt2r, double* rt2i,
              double* cs, double* sn)
{
    f08pey(a, b, c, d, rt1r, rt1i, rt2r, rt2i, cs, sn);
}
