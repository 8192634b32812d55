// f08nsf: reduces a general complex matrix to upper Hessenberg form.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Follows the steps of the real f08nef with complex elements: check, clear the unused scalars,
// reduce, report.
void f08nsf(Integer n, Integer ilo, Integer ihi, Complex a[], Integer lda, Complex tau[], Complex work[], Integer lwork,
            Integer* info)
{
    const Integer bad =
        xel::check_range(xel::Check().sizes(1, n), 2, ilo, ihi, n).stride(5, lda, n).stride(8, lwork, n);
    if (xel::refuses("F08NSF/ZGEHRD", bad, info)) return;

    const xel::ActiveRange active{ilo - 1, ihi};
    // Covers the elements of tau that belong to no reflector of the active range.
    xel::clear_unused_scalars(n, active, tau);
    xel::reduce_to_hessenberg<Complex>(n, active, {a, lda}, tau, work, lwork);
    // Written last, because work is scratch space during the reduction; the size goes in the real
    // part.
    work[0] = {xel::block_size("F08NSF", 64).room(n, ihi - ilo + 1, 1), 0.0};
}
