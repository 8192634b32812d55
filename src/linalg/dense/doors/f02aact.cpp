// f02aac: all eigenvalues of a real symmetric matrix.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

void f02aac(Integer n, double a[], Integer tda, double r[], XelError* fail)
{
    const xel::Report report("f02aac", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    const xel::Workspace<double> e(n);
    if (!e) return report.out_of_memory();

    xel::reduce_to_tridiagonal_form(n, a, tda, r, e);
    if (!xel::find_eigenvalues(n, xel::precision, r, e))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
