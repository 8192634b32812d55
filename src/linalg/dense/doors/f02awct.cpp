// f02awc: all eigenvalues of a Hermitian matrix.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

void f02awc(Integer n, Complex a[], Integer tda, double r[], XelError* fail)
{
    const xel::Report report("f02awc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n)) return;

    const xel::Workspace<double> e(n);
    const xel::Workspace<Complex> work(n, 2);
    if (!e || !work) return report.out_of_memory();

    xel::reduce_to_tridiagonal_form<Complex>(n, a, tda, r, e, work, work + n);
    if (!xel::find_eigenvalues(n, xel::precision, r, e))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
