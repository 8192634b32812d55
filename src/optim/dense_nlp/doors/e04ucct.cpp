// e04ucc: a minimum of a smooth function under bounds, linear and nonlinear constraints.
#include "optim/dense_nlp/nonlinear_solver.hpp"
#include "optim/options/solvers.hpp"
#include "xel/e04.h"

// Each check returns at the first error, before the solver starts. The sizes come first and the
// bounds last, as that check needs the options which call has taken.
void e04ucc(Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda, const double bl[],
            const double bu[], Xel_Objective objfun, Xel_Constraints confun, double x[], double* objf, double g[],
            Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04ucc", fail);
    const NonlinearArguments given{n, nclin, ncnlin, a, tda, bl, bu, x};
    if (!sizes_suit(given, report)) return;
    if (objfun == nullptr) return report.error<XE_NULL_ARGUMENT>("objfun", "Xel_Objective");
    // Without nonlinear constraints confun may be NULL.
    if (ncnlin > 0 && confun == nullptr) return report.error<XE_NULL_ARGUMENT>("confun", "Xel_Constraints");
    SolverCall call(nonlinear_program, {.n = n, .nclin = nclin, .ncnlin = ncnlin}, options, comm, report);
    if (!call.take_options() || !call.begin() || !bounds_and_states_suit(given, call, report)) return;

    SmoothFunction objective(objfun, n, g, call.comm);
    // conjac comes from the options, so this has to wait until call has prepared them.
    NonlinearConstraints constraints(confun, ncnlin, n, call.options.conjac, call.comm);
    solve(given, objective, constraints, call, report, fail);
    // If the solver ended before it ever called objfun, there is no value to hand over and objf
    // stays as it was.
    if (objective.calls > 0) *objf = objective.values[0];
}
