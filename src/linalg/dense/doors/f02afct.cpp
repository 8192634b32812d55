// f02afc: all eigenvalues of a real general matrix.
#include "frame/report.hpp"
#include "linalg/dense/nonsymmetric_eigenproblem.hpp"
#include "xel/f02.h"

// Checks n and tda, then runs the shared solver on a itself. r is passed twice, as the eigenvalues
// and as plain doubles, so nothing is allocated here.
void f02afc(Integer n, double a[], Integer tda, Complex r[], Integer iter[], XelError* fail)
{
    const xel::Report report("f02afc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    if (!xel::find_general_eigenvalues(n, {a, tda}, xel::Eigenvalues(r), iter, &r->re))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_sweeps(n));
    report.success();
}
