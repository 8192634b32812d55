// f04agc: solves A X = B with the factor of f03aec.
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f04.h"

void f04agc(Integer n, Integer nrhs, const double a[], Integer tda, const double diag_inv[], const double b[],
            Integer tdb, double x[], Integer tdx, XelError* fail)
{
    const xel::Report report("f04agc", fail);
    // A rejected argument returns before x is touched.
    if (!xel::accepts_system(report, n, nrhs, tda, tdb) || !report.spans("tdx", tdx, "nrhs", nrhs)) return;

    // The solver replaces the right-hand sides in x by the solution. It takes the factor from the
    // lower triangle of a, with diag_inv passed separately.
    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, x, tdx);
    xel::solve_beside<double>(LowerTriangle, {a, tda}, diag_inv, n, nrhs, {x, tdx});
    report.success();
}
