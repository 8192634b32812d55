// f08nsy: reduces some columns of a general complex matrix to upper Hessenberg form.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "xel/internal/f08.h"

void f08nsy(Integer n, Integer k, Integer nb, Complex a[], Integer lda, Complex tau[], Complex t[], Integer ldt,
            Complex y[], Integer ldy)
{
    if (n > 1) xel::reduce_hessenberg_panel<Complex>(n, k, nb, {a, lda}, tau, {t, ldt}, {y, ldy});
}
