// f04agc: solves A X = B with the factor of f03aec.
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

void f04agc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
            Integer tdb, double x[], Integer tdx, XelError* fail)
{
    xel::solve_with_cholesky(xel::Report("f04agc", fail), LowerTriangle, n, nrhs, a, tda, diag_inv, b, tdb, x, tdx);
}
