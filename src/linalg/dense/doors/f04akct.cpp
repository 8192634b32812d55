// f04akc: solves A X = B with the factors of f03ahc.
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

void f04akc(Integer n, Integer nrhs, const Complex a[], Integer tda, const Integer pivot[], Complex b[], Integer tdb,
            XelError* fail)
{
    xel::solve_with_factors(xel::Report("f04akc", fail), n, nrhs, a, tda, pivot, b, tdb);
}
