// f08afz, f08afz_f: form the orthogonal factor Q of A = Q R, with less work.
#include "linalg/factor/info.hpp"
#include "linalg/factor/orthogonal_factor.hpp"
#include "xel/internal/f08.h"

void f08afz(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double[], Integer* info)
{
    if (xel::refuses("F08AFZ/DORG2R", xel::check_factor(m, n, k, lda), info)) return;

    xel::form_orthogonal_factor<double>(m, n, k, {a, lda}, tau);
}

void f08afz_f(Integer m, Integer n, Integer k, double a[], Integer lda, const double tau[], double[], Integer* info)
{
    if (xel::worker_refuses("F08AFZ/DORG2R", xel::check_factor(m, n, k, lda), info)) return;

    xel::form_orthogonal_factor<double>(m, n, k, {a, 1, lda}, tau);
}
