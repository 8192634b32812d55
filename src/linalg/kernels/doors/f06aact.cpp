// f06aac: generates a plane rotation, kept as one number.
#include <cmath>

#include "linalg/kernels/rotations.hpp"
#include "xel/f06.h"

void f06aac(double* a, double* b, double* c, double* s)
{
    if (*b == 0.0) {
        *c = 1.0;
        *s = 0.0;
        *b = 0.0;
        return;
    }
    // The larger element gives r its sign and decides what b keeps: a = 3, b = 4 gives r = 5, c =
    // 0.6 and b = 1 / 0.6.
    const bool a_leads = std::fabs(*b) < std::fabs(*a);
    const double r = std::copysign(xel::modulus(*a, *b), a_leads ? *a : *b);
    *c = *a / r;
    *s = *b / r;
    *a = r;
    *b = a_leads ? *s : *c != 0.0 ? 1.0 / *c : 1.0;
}
