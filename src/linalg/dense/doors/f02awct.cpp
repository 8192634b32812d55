// f02awc: all eigenvalues of a Hermitian matrix.
#include "frame/report.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "xel/f02.h"

// Checks n and tda, then lets the shared report turn the solver's outcome, good or bad, into the
// caller's fail.
void f02awc(Integer n, Complex a[], Integer tda, double r[], XelError* fail)
{
    const xel::Report report("f02awc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    xel::report_eigenproblem(report, n, xel::find_symmetric_eigenvalues<Complex>(n, {a, tda}, r));
}
