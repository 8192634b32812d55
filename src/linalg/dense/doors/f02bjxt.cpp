// f02bjx: reduces the Hessenberg matrix A to quasi-triangular form and keeps B triangular.
#include "linalg/dense/qz.hpp"
#include "xel/internal/f02.h"

void f02bjx(Integer n, double a[], Integer tda, double b[], Integer tdb, double tol, Boolean wantv, double v[],
            Integer tdv, Integer iter[], Integer* ierr)
{
    *ierr = xel::iterate_qz({n, {a, tda}, {b, tdb}, {v, tdv}, wantv != 0}, tol, iter);
}
