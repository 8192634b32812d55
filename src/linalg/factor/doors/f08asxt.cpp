// f08asx: forms the triangular factor of a block of complex reflectors.
#include "linalg/factor/stored_blocks.hpp"
#include "xel/internal/f08.h"

void f08asx(const char* direct, const char* storev, Integer n, Integer k, const Complex v[], Integer ldv,
            const Complex tau[], Complex t[], Integer ldt)
{
    xel::form_stored_factor<Complex>({direct, storev}, n, k, {v, ldv}, tau, {t, ldt});
}
