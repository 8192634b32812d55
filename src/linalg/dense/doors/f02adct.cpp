// f02adc: all eigenvalues of a symmetric-definite eigenproblem.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/definite_pencil.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "xel/f02.h"

// Turns A x = lambda B x into a standard symmetric problem with the same eigenvalues, then solves
// that in a. As no eigenvectors are asked for, nothing has to be transformed back.
void f02adc(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], XelError* fail)
{
    const xel::Report report("f02adc", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n)) return;

    const xel::Workspace<double> l_diagonal(n);
    // Tested before the reduction, so a and b are still unchanged when memory runs out.
    if (!l_diagonal) return report.out_of_memory();
    if (!xel::reduce_to_standard_problem(n, a, tda, b, tdb, l_diagonal)) return report.error<XE_NOT_POS_DEF>();
    xel::report_eigenproblem(report, n, xel::find_symmetric_eigenvalues<double>(n, {a, tda}, r));
}
