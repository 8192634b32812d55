// f02aec: all eigenvalues and eigenvectors of a symmetric-definite eigenproblem.
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "linalg/dense/definite_pencil.hpp"
#include "linalg/dense/symmetric_eigenproblem.hpp"
#include "linalg/dense/tridiagonal_form.hpp"
#include "xel/f02.h"

// Reduces the definite problem to a standard one, solves that in v and turns its eigenvectors back
// into those of the original pair. The eigenvalues in r hold for both problems.
void f02aec(Integer n, double a[], Integer tda, double b[], Integer tdb, double r[], double v[], Integer tdv,
            XelError* fail)
{
    const xel::Report report("f02aec", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tda", tda, "n", n) || !report.spans("tdb", tdb, "n", n) ||
        !report.spans("tdv", tdv, "n", n))
        return;

    const xel::Workspace<double> l_diagonal(n);
    if (!l_diagonal) return report.out_of_memory();
    if (!xel::reduce_to_standard_problem(n, a, tda, b, tdb, l_diagonal)) return report.error<XE_NOT_POS_DEF>();
    // Has to follow the reduction, since it is the reduced matrix in a that is to be solved.
    xel::copy_lower_triangle(n, a, tda, v, tdv);
    const Integer outcome = xel::find_symmetric_eigensystem<double>(n, {v, tdv}, r);
    // Needs the factor that the reduction has left in b and l_diagonal, and runs only when the
    // eigensystem was found.
    if (outcome == XE_NOERROR) xel::restore_eigenvectors(n, n, b, tdb, l_diagonal, v, tdv);
    xel::report_eigenproblem(report, n, outcome);
}
