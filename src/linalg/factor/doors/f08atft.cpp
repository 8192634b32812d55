// f08atf: forms the unitary factor Q of A = Q R.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08atf(Integer m, Integer n, Integer k, Complex a[], Integer lda, const Complex tau[], Complex work[],
            Integer lwork, Integer* info)
{
    if (xel::refuses("F08ATF/ZUNGQR", xel::check_factor(m, n, k, lda).stride(8, lwork, n), info)) return;

    xel::form_orthogonal_factor<Complex>(m, n, k, {a, lda}, tau);
    work[0] = {n == 0 ? 1.0 : xel::block_size("F08ATF").room(n, k, n), 0.0};
}
