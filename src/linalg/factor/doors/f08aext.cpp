// f08aex, f08aex_f: form the triangular factor of a block of reflectors.
#include "linalg/factor/stored_blocks.hpp"
#include "xel/internal/f08.h"

// Pairs direct and storev to tell how the reflectors are stored, and builds t from v and tau; no
// argument is checked at this level.
void f08aex(const char* direct, const char* storev, Integer n, Integer k, const double v[], Integer ldv,
            const double tau[], double t[], Integer ldt)
{
    xel::form_stored_factor<double>({direct, storev}, n, k, {v, ldv}, tau, {t, ldt});
}

void f08aex_f(const char* direct, const char* storev, Integer n, Integer k, const double v[], Integer ldv,
              const double tau[], double t[], Integer ldt, Integer, Integer)
{
    // Here element (i, j) stands at v[i + j * ldv], and t is laid out likewise.
    xel::form_stored_factor<double>({direct, storev}, n, k, {v, 1, ldv}, tau, {t, 1, ldt});
}
