// f08nez: reduces a general real matrix to upper Hessenberg form, with less work.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

void f08nez(Integer n, Integer ilo, Integer ihi, double a[], Integer lda, double tau[], double work[], Integer* info)
{
    const Integer bad = xel::check_range(xel::Check().sizes(1, n), 2, ilo, ihi, n).stride(5, lda, n);
    if (xel::refuses("F08NEZ/DGEHD2", bad, info)) return;

    xel::reduce_to_hessenberg<double>(n, {ilo - 1, ihi}, {a, lda}, tau, work, n);
}
