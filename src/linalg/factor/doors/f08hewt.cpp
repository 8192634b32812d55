// f08hew, f08hew_f: find a plane rotation.
#include "linalg/factor/small_symmetric.hpp"
#include "xel/internal/f08.h"

// Computes the rotation from copies of f and g, so r may point at the caller's own f or g.
void f08hew(double f, double g, double* cs, double* sn, double* r)
{
    const auto [c, s] = xel::rotation_onto(f, g, *r);
    *cs = c;
    *sn = s;
}

void f08hew_f(double f, double g, double* cs, double* sn, double* r) { f08hew(f, g, cs, sn, r); }
