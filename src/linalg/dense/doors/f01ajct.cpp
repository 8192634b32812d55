// f01ajc: reduces a real symmetric matrix to tridiagonal form and finds the orthogonal transformation.
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/internal/f01.h"

void f01ajc(Integer n, const double a[], Integer tda, double d[], double e[], double z[], Integer tdz)
{
    xel::copy_lower_triangle(n, a, tda, z, tdz);
    xel::reduce_to_tridiagonal_form(n, z, tdz, d, e, d, e);
}
