// f08jkf: eigenvectors of a symmetric tridiagonal matrix by inverse iteration.
#include "linalg/factor/info.hpp"
#include "linalg/factor/inverse_iteration.hpp"
#include "xel/internal/f08.h"

namespace {

// The position of the first argument that is out of order: by blocks, and ascending in each.
Integer check_order(Integer m, const double w[], const Integer iblock[])
{
    for (Integer j = 0; j < m; ++j) {
        // Block numbers start at 1 and may not fall: 1, 1, 2 passes, while 1, 2, 1 returns 6, the
        // position of iblock in f08jkf.
        if (iblock[j] < (j > 0 ? iblock[j - 1] : 1)) return 6;
        // Eigenvalues are compared only within a block, so w may drop where a new block starts;
        // equal neighbours pass.
        if (j > 0 && iblock[j] == iblock[j - 1] && w[j] < w[j - 1]) return 5;
    }
    return 0;
}

}  // namespace

void f08jkf(Integer n, const double d[], const double e[], Integer m, const double w[], const Integer iblock[],
            const Integer isplit[], double z[], Integer ldz, double work[], Integer iwork[], Integer ifail[],
            Integer* info)
{
    // This comes before the checks, so ifail is cleared even if the call is refused.
    for (Integer j = 0; j < m; ++j) ifail[j] = 0;
    Integer bad = xel::Check().sizes(1, n).require(4, m >= 0 && m <= n).stride(9, ldz, n);
    // w and iblock are read only after m has passed its check against n.
    if (bad == 0) bad = check_order(m, w, iblock);
    if (xel::refuses("F08JKF/DSTEIN", bad, info) || m == 0) return;
    if (n == 1) {
        // The only unit eigenvector needed for order 1 is 1 itself; m is 1 here, as 0 has already
        // returned.
        z[0] = 1.0;
        return;
    }
    // work is cut into five sections of n elements, so it must hold 5 n: for n = 100, section(3)
    // starts at work + 300. The offset is computed in ptrdiff_t, not in Integer.
    const auto section = [&](Integer k) { return work + std::ptrdiff_t{k} * n; };
    *info = xel::iterate_inversely(n, d, e, {m, w, iblock, isplit}, {z, ldz}, section(0),
                                   {.n = n,
                                    .diagonal = section(1),
                                    .above = section(2),
                                    .multiplier = section(3),
                                    .second_above = section(4),
                                    .exchanged = iwork},
                                   ifail);
}
