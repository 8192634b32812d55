// f04afc: solves A X = B with the factor of f03aec and iterative refinement.
#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/dense/refinement.hpp"
#include "xel/f04.h"

void f04afc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
            Integer tdb, double x[], Integer tdx, double r[], Integer tdr, Integer* its, XelError* fail)
{
    const xel::Report report("f04afc", fail);
    const auto solve = [&](Integer columns, const xel::MatrixView<double>& right) {
        xel::solve_beside<double>(LowerTriangle, {a, tda}, diag_inv, n, columns, right);
    };
    const Integer outcome = xel::refine({n, nrhs, {{a, tda}, true}, {b, tdb}, {x, tdx}, {r, tdr}}, solve, *its);
    if (outcome != XE_NOERROR) return report.error(outcome);
    report.success();
}
