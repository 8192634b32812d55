// f04ajc: solves A X = B with the factors of f03afc.
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

void f04ajc(Integer n, Integer nrhs, const double a[], Integer tda, const Integer pivot[], double b[], Integer tdb,
            XelError* fail)
{
    xel::solve_with_factors(xel::Report("f04ajc", fail), n, nrhs, a, tda, pivot, b, tdb);
}
