// g13ccy: an element of a Hermitian sequence in half-complex storage.
#include <cstdlib>

#include "xel/internal/g13.h"

void g13ccy(const double z[], Integer n, Integer p, double* re, double* im)
{
    const Integer size = std::abs(p) == n ? 0 : std::abs(p);
    const bool mirrored = size > n - size, negative = p < 0;
    const Integer place = mirrored ? n - size : size;
    *re = z[place];
    *im = place == 0 || 2 * place == n ? 0.0 : z[n - place];
    if (mirrored != negative) *im = -*im;
}
