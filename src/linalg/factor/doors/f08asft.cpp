// f08asf: A = Q R for a complex matrix.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

// Follows the same path as f08aef: check, factorise a in place, then report a size in work[0].
void f08asf(Integer m, Integer n, Complex a[], Integer lda, Complex tau[], Complex work[], Integer lwork, Integer* info)
{
    const Integer bad = xel::Check().sizes(1, m, n).stride(4, lda, std::max(m, n)).stride(7, lwork, n);
    if (xel::refuses("F08ASF/ZGEQRF", bad, info)) return;

    xel::factorise_qr<Complex>(m, n, {a, lda}, tau);
    const Integer k = std::min(m, n);
    // The work array is complex, so the size goes in the real part, with a zero imaginary part.
    work[0] = {k == 0 ? 1.0 : xel::block_size("F08ASF").room(n, k, n), 0.0};
}
