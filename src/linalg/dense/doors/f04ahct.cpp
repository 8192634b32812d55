// f04ahc: solves A X = B with the factors of f03afc and iterative refinement.
#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "xel/f04.h"

void f04ahc(Integer n, Integer nrhs, const double a[], Integer tda, const double lu[], Integer tdlu,
            const Integer pivot[], const double b[], Integer tdb, double x[], Integer tdx, double r[], Integer tdr,
            Integer* its, XelError* fail)
{
    const xel::Report report("f04ahc", fail);
    if (!xel::accepts_pivots(report, n, pivot)) return;
    report.conclude(xel::refine_general({n, nrhs, {{a, tda}}, {b, tdb}, {x, tdx}, {r, tdr}}, {lu, tdlu}, pivot, *its));
}
