// f04ahc: solves A X = B with the factors of f03afc and iterative refinement.
#include "frame/report.hpp"
#include "linalg/dense/refinement.hpp"
#include "linalg/factor/lu.hpp"
#include "xel/f04.h"

void f04ahc(Integer n, Integer nrhs, const double a[], Integer tda, const double lu[], Integer tdlu,
            const Integer pivot[], const double b[], Integer tdb, double x[], Integer tdx, double r[], Integer tdr,
            Integer* its, XelError* fail)
{
    const xel::Report report("f04ahc", fail);
    const auto solve = [&](Integer columns, const xel::MatrixView<double>& right) {
        xel::solve_lu<double, Integer>(NoTranspose, n, columns, {lu, tdlu}, pivot, right);
    };
    const Integer outcome = xel::refine({n, nrhs, {{a, tda}}, {b, tdb}, {x, tdx}, {r, tdr}}, solve, *its);
    if (outcome != XE_NOERROR) return report.error(outcome);
    report.success();
}
