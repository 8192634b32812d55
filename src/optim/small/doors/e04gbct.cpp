// e04gbc: a minimum of a sum of squares from its residuals and their Jacobian.
#include "optim/options/solvers.hpp"
#include "optim/small/squares_call.hpp"
#include "xel/e04.h"

void e04gbc(Integer m, Integer n, Xel_Residuals lsqfun, double x[], double* fsumsq, double fvec[], double fjac[],
            Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04gbc", fail);
    const Sizes sizes{.n = n, .m = m};
    SolverCall call(sum_of_squares_with_derivatives, sizes, options, comm, report);
    if (!begin_squares(call, sizes, tdfjac, report)) return;

    const SquaresPoint at{x, fvec, {fjac, tdfjac}};
    const bool checked = call.options.deriv_check;
    if (checked && !passes(report, check_jacobian(lsqfun, m, {n, x}, fvec, at.jacobian, call.comm), *call.comm)) return;
    DifferentiableResiduals residuals(lsqfun, m, n, call.comm);
    residuals.evaluations = checked;  // the check has left the values at x
    minimise_squares(residuals, at, fsumsq, call, report);
}
