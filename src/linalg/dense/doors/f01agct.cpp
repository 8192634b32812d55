// f01agc: reduces a real symmetric matrix to tridiagonal form.
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/internal/f01.h"

void f01agc(Integer n, double a[], Integer tda, double d[], double e[], double e2[])
{
    if (n < 1) return;
    xel::reduce_to_tridiagonal_form(n, a, tda, d, e);
    if (e2 != e) std::transform(e, e + n, e2, [](double x) { return x * x; });
}
