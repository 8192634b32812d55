// f02bjc: all eigenvalues and, on request, all eigenvectors of A x = lambda B x with general real matrices.
#include "frame/report.hpp"
#include "linalg/dense/qz.hpp"
#include "xel/f02.h"

void f02bjc(Integer n, double a[], Integer tda, double b[], Integer tdb, double tol, Complex alfa[], double beta[],
            Boolean wantv, double v[], Integer tdv, Integer iter[], XelError* fail)
{
    const xel::Report report("f02bjc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n) ||
        (wantv && !report.spans("tdv", tdv, "n", n)))
        return;

    const xel::Pencil pencil{n, {a, tda}, {b, tdb}, {v, tdv}, wantv != 0};
    const Integer unreduced = xel::solve_pencil(pencil, tol, alfa, beta, iter);
    if (unreduced > 0) return report.errnum(unreduced).error<XE_ITERATIONS_QZ>(unreduced);
    report.success();
}
