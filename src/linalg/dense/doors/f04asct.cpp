// f04asc: solves A x = b for a real symmetric positive-definite matrix, with iterative refinement.
#include "frame/report.hpp"
#include "linalg/dense/cholesky_beside.hpp"
#include "linalg/dense/linear_equations.hpp"
#include "xel/f04.h"

void f04asc(double a[], Integer tda, const double b[], Integer n, double x[], double diag_inv[], double r[],
            XelError* fail)
{
    const xel::Report report("f04asc", fail);
    // Sizes that can't be are told as a failure of the factorisation.
    if (n < 1 || tda < n || xel::factorise_beside(n, {a, tda}, diag_inv) != 0) return report.error<XE_NOT_POS_DEF>();
    Integer passes;
    report.conclude(xel::refine_definite({n, 1, {{a, tda}, true}, {b, 1}, {x, 1}, {r, 1}}, diag_inv, passes));
}
