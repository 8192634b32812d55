// e04gbc: a minimum of a sum of squares from its residuals and their Jacobian.
#include "optim/options/solvers.hpp"
#include "optim/small/squares_call.hpp"
#include "xel/e04.h"

void e04gbc(Integer m, Integer n, Xel_Residuals lsqfun, double x[], double* fsumsq, double fvec[], double fjac[],
            Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04gbc", fail);
    if (!squares_suit(m, n, tdfjac, report)) return;
    SolverCall call(sum_of_squares_with_derivatives, {.n = n, .m = m}, options, comm, report);
    if (!begin_squares(call, m, n, report)) return;

    const SquaresPoint at{x, fvec, {fjac, tdfjac}};
    const bool checked = call.options.deriv_check;
    if (checked && !passes(report, check_jacobian(lsqfun, m, {n, x}, fvec, at.jacobian, call.comm), *call.comm)) return;
    DifferentiableResiduals residuals(lsqfun, m, n, call.comm);
    minimise_squares(residuals, at,
                     {checked, call.options.minlin == Xel_Lin_Deriv, call.sets(&Xel_Optim_Options::step_max)}, fsumsq,
                     call, report);
}
