// f08nef: reduces a general real matrix to upper Hessenberg form.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Checks the arguments, clears the scalars that the reduction leaves unused, reduces the active
// range and reports a workspace size in work[0].
void f08nef(Integer n, Integer ilo, Integer ihi, double a[], Integer lda, double tau[], double work[], Integer lwork,
            Integer* info)
{
    const Integer bad =
        xel::check_range(xel::Check().sizes(1, n), 2, ilo, ihi, n).stride(5, lda, n).stride(8, lwork, n);
    if (xel::refuses("F08NEF/DGEHRD", bad, info)) return;

    // One-based inclusive bounds become a zero-based range with an open end: 2 and 5 give 1 and 5.
    const xel::ActiveRange active{ilo - 1, ihi};
    xel::clear_unused_scalars(n, active, tau);
    xel::reduce_to_hessenberg<double>(n, active, {a, lda}, tau, work, lwork);
    work[0] = xel::block_size("F08NEF", 64).room(n, ihi - ilo + 1, 1);
}
