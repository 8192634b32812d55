// f08ney: reduces some columns of a general real matrix to upper Hessenberg form.
#include "linalg/factor/hessenberg_reduction.hpp"
#include "xel/internal/f08.h"

void f08ney(Integer n, Integer k, Integer nb, double a[], Integer lda, double tau[], double t[], Integer ldt,
            double y[], Integer ldy)
{
    if (n > 1) xel::reduce_hessenberg_panel<double>(n, k, nb, {a, lda}, tau, {t, ldt}, {y, ldy});
}
