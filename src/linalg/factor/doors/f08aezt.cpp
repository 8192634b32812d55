// f08aez: A = Q R for a real matrix, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08aez(Integer m, Integer n, double a[], Integer lda, double tau[], double[], Integer* info)
{
    const Integer bad = xel::Check().sizes(1, m, n).stride(4, lda, std::max(m, n));
    if (xel::refuses("F08AEZ/DGEQR2", bad, info)) return;

    xel::factorise_qr<double>(m, n, {a, lda}, tau);
}
