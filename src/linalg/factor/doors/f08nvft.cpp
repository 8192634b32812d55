// f08nvf: balances a general complex matrix.
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Balances a complex matrix in place; the scaling factors are real, so scale is a double array
// here as well.
void f08nvf(const char* job, Integer n, Complex a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
            Integer* info)
{
    const xel::BalancingJob balancing = xel::balancing_letter(job);
    const Integer bad = xel::Check().require(1, balancing.valid).sizes(2, n).stride(4, lda, n);
    if (xel::refuses("F08NVF/ZGEBAL", bad, info)) return;

    // A range with first = 0 and end = n is returned as ilo = 1 and ihi = n, the whole matrix.
    const xel::ActiveRange active = xel::balance<Complex>(balancing, n, {a, lda}, scale);
    *ilo = static_cast<Integer>(active.first) + 1;
    *ihi = static_cast<Integer>(active.end);
}
