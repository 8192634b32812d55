// f08atz: forms the unitary factor Q of A = Q R, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08atz(Integer m, Integer n, Integer k, Complex a[], Integer lda, const Complex tau[], Complex[], Integer* info)
{
    if (xel::refuses("F08ATZ/ZUNG2R", xel::check_factor(m, n, k, lda), info)) return;

    xel::form_orthogonal_factor<Complex>(m, n, k, {a, lda}, tau);
}
