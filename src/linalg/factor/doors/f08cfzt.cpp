// f08cfz, f08cfz_f: form the orthogonal factor of a factorisation that began with the last column, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08cfz(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double[], Integer* info)
{
    if (xel::refuses("F08CFZ/DORG2L", xel::check_factor(m, n, k, lda), info)) return;

    xel::form_reversed_factor<double>(m, n, k, {a, lda}, tau);
}

void f08cfz_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double[], Integer* info)
{
    if (xel::worker_refuses("F08CFZ/DORG2L", xel::check_factor(m, n, k, lda), info)) return;

    xel::form_reversed_factor<double>(m, n, k, {a, 1, lda}, tau);
}
