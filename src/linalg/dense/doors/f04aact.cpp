// f04aac: solves A X = B for a real general matrix.
#include "frame/report.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "linalg/kernels/copies.hpp"
#include "xel/f04.h"

void f04aac(double a[], Integer tda, const double b[], Integer tdb, Integer n, Integer m, double c[], Integer tdc,
            XelError* fail)
{
    const xel::Report report("f04aac", fail);
    if (!report.at_least("m", m, 0) || !report.at_least("n", n, 0) || !report.spans("tda", tda, "n", n) ||
        !report.spans("tdb", tdb, "m", m) || !report.spans("tdc", tdc, "m", m))
        return;

    xel::copy_region(xel::whole_matrix, n, m, b, tdb, c, tdc);
    const Integer outcome = xel::solve_general<double>(n, m, {a, tda}, {c, tdc});
    // Callers with a handler rely on its silence after success: it sees only failures.
    if (outcome != XE_NOERROR) report.error(outcome);
}
