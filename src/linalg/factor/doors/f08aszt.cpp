// f08asz: A = Q R for a complex matrix, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08asz(Integer m, Integer n, Complex a[], Integer lda, Complex tau[], Complex[], Integer* info)
{
    const Integer bad = xel::Check().sizes(1, m, n).stride(4, lda, std::max(m, n));
    if (xel::refuses("F08ASZ/ZGEQR2", bad, info)) return;

    xel::factorise_qr<Complex>(m, n, {a, lda}, tau);
}
