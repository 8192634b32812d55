// f08aey, f08aey_f: apply a block of reflectors to a matrix.
#include "linalg/factor/stored_blocks.hpp"
#include "xel/internal/f08.h"

// Updates c with the reflectors in v and their triangular factor t, which f08aex forms and which
// must therefore be ready first. The work array and its size go unused.
void f08aey(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
            Integer k, const double v[], Integer ldv, const double t[], Integer ldt, double c[], Integer ldc, double[],
            Integer)
{
    xel::apply_stored_block<double>(side, trans, {direct, storev}, m, n, k, {v, ldv}, {t, ldt}, {c, ldc});
}

void f08aey_f(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
              Integer k, const double v[], Integer ldv, const double t[], Integer ldt, double c[], Integer ldc,
              double[], Integer, Integer, Integer, Integer, Integer)
{
    // The three views change to column-major together; one left as {v, ldv} would be read as its
    // transpose.
    xel::apply_stored_block<double>(side, trans, {direct, storev}, m, n, k, {v, 1, ldv}, {t, 1, ldt}, {c, 1, ldc});
}
