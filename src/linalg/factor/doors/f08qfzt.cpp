// f08qfz_f: exchanges two neighbouring blocks of a real Schur form.
#include "linalg/factor/schur_reordering.hpp"
#include "xel/internal/f08.h"

void f08qfz_f(Integer wantq, Integer n, double t[], Integer ldt, double q[], Integer ldq, Integer j1, Integer nb1,
              Integer nb2, double[], Integer* info)
{
    *info = 0;
    if (n == 0 || nb1 == 0 || nb2 == 0 || j1 + nb1 > n) return;
    *info = xel::exchange_blocks({n, {t, 1, ldt}, wantq != 0, {q, 1, ldq}}, j1 - 1, nb1, nb2) ? 0 : 1;
}
