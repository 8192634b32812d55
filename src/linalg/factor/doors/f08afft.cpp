// f08aff, f08aff_f: form the orthogonal factor Q of A = Q R.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

// Turns k reflectors, held in a and tau, into the columns of Q, written over a. The reflectors are
// lost by this, so whatever else needs them has to come first.
void f08aff(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[], Integer lwork,
            Integer* info)
{
    if (xel::refuses("F08AFF/DORGQR", xel::check_factor(m, n, k, lda).stride(8, lwork, n), info)) return;

    xel::form_orthogonal_factor<double>(m, n, k, {a, lda}, tau);
    work[0] = n == 0 ? 1.0 : xel::block_size("F08AFF").room(n, k, n);
}

void f08aff_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
              Integer lwork, Integer* info)
{
    if (xel::worker_refuses("F08AFF/DORGQR", xel::check_factor(m, n, k, lda).stride(8, lwork, n), info)) return;

    xel::form_orthogonal_factor<double>(m, n, k, {a, 1, lda}, tau);
    // The size comes from worker_block_size here, so it can differ from the one f08aff reports for
    // the same matrix.
    work[0] = n == 0 ? 1.0 : xel::worker_block_size("F08AFF").room(n, k, n);
}
