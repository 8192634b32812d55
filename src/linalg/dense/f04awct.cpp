// f04awc: solves A X = B with the factor of f01bnc.
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/dense/lu_solve.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f04.h"

// After the checks, copies B into X and solves there with the factor in the upper triangle of a
// and the values in diag_inv; a rejected argument ends the call before X is written.
void f04awc(Integer n, Integer nrhs, const Complex a[], Integer tda, const double diag_inv[], const Complex b[],
            Integer tdb, Complex x[], Integer tdx, XelError* fail)
{
    const xel::Report report("f04awc", fail);
    if (!xel::accepts_system(report, n, nrhs, tda, tdb) || !report.spans("tdx", tdx, "nrhs", nrhs)) return;

    xel::copy_region(xel::whole_matrix, n, nrhs, b, tdb, x, tdx);
    xel::solve_beside<Complex>(UpperTriangle, {a, tda}, diag_inv, n, nrhs, {x, tdx});
    report.success();
}
