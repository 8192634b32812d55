// f07mdx, f07mdx_f: the eigenvalues and the eigenvectors of a symmetric 2 by 2 matrix.
#include "linalg/factor/small_symmetric.hpp"
#include "xel/internal/f07.h"

void f07mdx(double a, double b, double c, double* rt1, double* rt2, double* cs1, double* sn1)
{
    const auto [larger, smaller] = xel::eigenvalues_of(a, b, c);
    const auto [cs, sn] = xel::eigenvectors_of(a, b, c);
    *rt1 = larger;
    *rt2 = smaller;
    *cs1 = cs;
    *sn1 = sn;
}

void f07mdx_f(double a, double b, double c, double* rt1, double* rt2, double* cs1, double* sn1)
{
    f07mdx(a, b, c, rt1, rt2, cs1, sn1);
}
