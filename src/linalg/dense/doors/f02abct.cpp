// f02abc: all eigenvalues and eigenvectors of a real symmetric matrix.
#include "frame/report.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

// Copies the matrix into v and solves there, so that v is first the input and then the
// eigenvectors, while a is only read.
void f02abc(Integer n, const double a[], Integer tda, double r[], double v[], Integer tdv, XelError* fail)
{
    const xel::Report report("f02abc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdv", tdv, "n", n)) return;

    // Just the lower triangle of a is taken, so its elements above the diagonal don't matter.
    xel::copy_lower_triangle(n, a, tda, v, tdv);
    xel::report_eigenproblem(report, n, xel::find_symmetric_eigensystem<double>(n, {v, tdv}, r));
}
