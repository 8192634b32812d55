// f08cfy, f08cfy_f: form the orthogonal factor of a factorisation that began with the last column.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

// Makes the same checks as f08aff, but the reflectors are taken in the reversed order that a
// factorisation from the last column leaves. Q replaces them in a.
void f08cfy(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[], Integer lwork,
            Integer* info)
{
    if (xel::refuses("F08CFY/DORGQL", xel::check_factor(m, n, k, lda).stride(8, lwork, n), info)) return;

    xel::form_reversed_factor<double>(m, n, k, {a, lda}, tau);
    work[0] = n == 0 ? 1.0 : xel::block_size("F08CFY").room(n, k, n);
}

void f08cfy_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double work[],
              Integer lwork, Integer* info)
{
    if (xel::worker_refuses("F08CFY/DORGQL", xel::check_factor(m, n, k, lda).stride(8, lwork, n), info)) return;

    xel::form_reversed_factor<double>(m, n, k, {a, 1, lda}, tau);
    // Without columns there is nothing to form and the size is 1; otherwise it follows the block
    // size of the column-major workers.
    work[0] = n == 0 ? 1.0 : xel::worker_block_size("F08CFY").room(n, k, n);
}
