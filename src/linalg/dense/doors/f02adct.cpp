// f02adc: all eigenvalues of a symmetric-definite eigenproblem.
#include "frame/machine.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/definite_pencil.hpp"
#include "linalg/dense/ql_iterations.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

void f02adc(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], XelError* fail)
{
    const xel::Report report("f02adc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n)) return;

    const xel::Workspace<double> e(n);
    if (!e) return report.out_of_memory();

    if (!xel::reduce_to_standard_problem(n, a, tda, b, tdb, e)) return report.error<XE_NOT_POS_DEF>();
    xel::reduce_to_tridiagonal_form(n, a, tda, r, e);
    if (!xel::find_eigenvalues(n, xel::precision, r, e))
        return report.error<XE_TOO_MANY_ITERATIONS>(xel::most_iterations(n));
    report.success();
}
