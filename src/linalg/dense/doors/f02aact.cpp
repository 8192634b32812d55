// f02aac: all eigenvalues of a real symmetric matrix.
#include "frame/report.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "xel/f02.h"

// Looks for the eigenvalues in a itself, without a copy, and leaves it to report_eigenproblem to
// turn the outcome into the caller's report.
void f02aac(Integer n, double a[], Integer tda, double r[], XelError* fail)
{
    const xel::Report report("f02aac", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    xel::report_eigenproblem(report, n, xel::find_symmetric_eigenvalues<double>(n, {a, tda}, r));
}
