// f04awc: solves A X = B with the factor of f01bnc.
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

void f04awc(Integer n, Integer nrhs, const Complex a[], Integer tda, const double diag_inv[], const Complex b[],
            Integer tdb, Complex x[], Integer tdx, XelError* fail)
{
    xel::solve_with_cholesky(xel::Report("f04awc", fail), UpperTriangle, n, nrhs, a, tda, diag_inv, b, tdb, x, tdx);
}
