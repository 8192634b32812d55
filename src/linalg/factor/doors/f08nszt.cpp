// f08nsz: reduces a general complex matrix to upper Hessenberg form, with less work.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

void f08nsz(Integer n, Integer ilo, Integer ihi, Complex a[], Integer lda, Complex tau[], Complex work[], Integer* info)
{
    const Integer bad = xel::check_range(xel::Check().sizes(1, n), 2, ilo, ihi, n).stride(5, lda, n);
    if (xel::refuses("F08NSZ/ZGEHD2", bad, info)) return;

    xel::reduce_to_hessenberg<Complex>(n, {ilo - 1, ihi}, {a, lda}, tau, work, n);
}
