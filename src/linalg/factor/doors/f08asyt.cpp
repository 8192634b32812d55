// f08asy: applies a block of complex reflectors to a matrix.
#include "linalg/factor/stored_blocks.hpp"
#include "xel/internal/f08.h"

void f08asy(const char* side, const char* trans, const char* direct, const char* storev, Integer m, Integer n,
            Integer k, const Complex v[], Integer ldv, const Complex t[], Integer ldt, Complex c[], Integer ldc,
            Complex[], Integer)
{
    xel::apply_stored_block<Complex>(side, trans, {direct, storev}, m, n, k, {v, ldv}, {t, ldt}, {c, ldc});
}
