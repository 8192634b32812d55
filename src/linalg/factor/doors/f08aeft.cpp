// f08aef: A = Q R for a real matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

// Factorises a row-major matrix in place, with the reflector scalars going to tau; work isn't
// passed on and just takes the reported size.
void f08aef(Integer m, Integer n, double a[], Integer lda, double tau[], double work[], Integer lwork, Integer* info)
{
    const Integer bad = xel::Check().sizes(1, m, n).stride(4, lda, std::max(m, n)).stride(7, lwork, n);
    if (xel::refuses("F08AEF/DGEQRF", bad, info)) return;

    xel::factorise_qr<double>(m, n, {a, lda}, tau);
    const Integer k = std::min(m, n);
    // An empty matrix has no reflectors, so it reports 1.
    work[0] = k == 0 ? 1.0 : xel::block_size("F08AEF").room(n, k, n);
}
