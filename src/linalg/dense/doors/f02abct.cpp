// f02abc: all eigenvalues and eigenvectors of a real symmetric matrix.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

void f02abc(Integer n, const double a[], Integer tda, double r[], double v[], Integer tdv, XelError* fail)
{
    const xel::Report report("f02abc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdv", tdv, "n", n)) return;

    const xel::Workspace<double> e(n);
    if (!e) return report.out_of_memory();

    xel::copy_lower_triangle(n, a, tda, v, tdv);
    xel::reduce_to_tridiagonal_form<double>(n, v, tdv, r, e, r, e);
    if (!xel::find_eigensystem<double>(n, xel::precision, r, e, {v, tdv}))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
