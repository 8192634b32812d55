// f01lef: factorises a shifted tridiagonal matrix.
#include "linalg/factor/tridiagonal_lu.hpp"
#include "xel/internal/f01.h"

// For n below 1 ifail becomes 1 and no array is touched; otherwise it is 0 and the factors go
// straight into the caller's arrays.
void f01lef(Integer n, double a[], double lambda, double b[], double c[], double tol, double d[], Integer in[],
            Integer* ifail)
{
    *ifail = n < 1;
    if (n >= 1)
        xel::TridiagonalLu{.n = n, .diagonal = a, .above = b, .multiplier = c, .second_above = d, .exchanged = in}
            .factorise(lambda, tol);
}
