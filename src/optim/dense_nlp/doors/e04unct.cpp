// e04unc: a least sum of squares of smooth functions under bounds, linear and nonlinear constraints.
#include "optim/dense_nlp/nonlinear_solver.hpp"
#include "optim/options/solvers.hpp"
#include "xel/e04.h"

// Checks the sizes, callbacks and options in turn and returns at the first that doesn't suit. It
// then wraps the residuals and constraints in two function groups, which solve() works on
// together. The results for objf and f are read back from the objective group once solve()
// returns.
void e04unc(Integer m, Integer n, Integer nclin, Integer ncnlin, const double a[], Integer tda, const double bl[],
            const double bu[], const double y[], Xel_Residuals objfun, Xel_Constraints confun, double x[], double* objf,
            double f[], double fjac[], Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04unc", fail);
    const NonlinearArguments given{n, nclin, ncnlin, a, tda, bl, bu, x};
    if (!report.at_least("m", m, 1) || !sizes_suit(given, report) || !report.spans("tdfjac", tdfjac, "n", n)) return;
    if (objfun == nullptr) return report.error<XE_NULL_ARGUMENT>("objfun", "Xel_Residuals");
    // Without nonlinear constraints confun may be NULL: a group with no rows returns before it
    // calls its function.
    if (ncnlin > 0 && confun == nullptr) return report.error<XE_NULL_ARGUMENT>("confun", "Xel_Constraints");
    SolverCall call(nonlinear_least_squares, {.n = n, .m = m, .nclin = nclin, .ncnlin = ncnlin}, options, comm, report);
    if (!call.take_options() || !call.begin() || !bounds_and_states_suit(given, call, report)) return;

    SumOfSquares objective(objfun, m, n, y, fjac, tdfjac, call.options.h_reset_freq, call.comm);
    NonlinearConstraints constraints(confun, ncnlin, n, call.options.conjac, call.comm);
    if (!objective) return report.out_of_memory();
    solve(given, objective, constraints, call, report, fail);
    // If no residuals were ever evaluated there is nothing to report, so objf and f stay as the
    // caller left them.
    if (objective.calls == 0) return;
    *objf = objective.value(objective.values);
    std::copy_n(objective.values, m, f);
}
