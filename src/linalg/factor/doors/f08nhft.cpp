// f08nhf, f08nhf_f: balance a general real matrix.
#include "linalg/factor/balancing.hpp"
#include "linalg/factor/info.hpp"
#include "xel/internal/f08.h"

// Balances a matrix in place, records what was done in scale and returns the active range that
// remains. Both entry points read the job letter, check, balance and convert the range; they
// differ in the steps given to the view of a and in the refusal routine.
void f08nhf(const char* job, Integer n, double a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
            Integer* info)
{
    const xel::BalancingJob balancing = xel::balancing_letter(job);
    const Integer bad = xel::Check().require(1, balancing.valid).sizes(2, n).stride(4, lda, n);
    if (xel::refuses("F08NHF/DGEBAL", bad, info)) return;

    // The range is zero-based with an open end, so only its start needs 1 added: first = 1 and end
    // = 5 become ilo = 2 and ihi = 5.
    const xel::ActiveRange active = xel::balance<double>(balancing, n, {a, lda}, scale);
    *ilo = static_cast<Integer>(active.first) + 1;
    *ihi = static_cast<Integer>(active.end);
}

void f08nhf_f(const char* job, Integer n, double a[], Integer lda, Integer* ilo, Integer* ihi, double scale[],
              Integer* info, Integer)
{
    const xel::BalancingJob balancing = xel::balancing_letter(job);
    const Integer bad = xel::Check().require(1, balancing.valid).sizes(2, n).stride(4, lda, n);
    if (xel::worker_refuses("F08NHF/DGEBAL", bad, info)) return;

    const xel::ActiveRange active = xel::balance<double>(balancing, n, {a, 1, lda}, scale);
    *ilo = static_cast<Integer>(active.first) + 1;
    *ihi = static_cast<Integer>(active.end);
}
