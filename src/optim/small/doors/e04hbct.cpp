// e04hbc: intervals for the difference gradients of a function, with estimates of its derivatives.
#include "frame/report.hpp"
#include "optim/small/starting_intervals.hpp"

// Estimates delta and hesd by find_starting_estimates, on a ScaledProblem over the caller's x,
// objf and g. A stop by the caller's function is reported with comm->flag, and other codes go to
// report.conclude.
void e04hbc(Integer n, Xel_Objective objfun, double x[], double delta[], double hesd[], double* objf, double g[],
            Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("e04hbc", fail);
    if (!report.at_least("n", n, 1)) return;
    Xel_Comm own{};
    if (comm == nullptr) comm = &own;
    // A new run of evaluations begins here, whatever comm held before.
    comm->first = TRUE;
    comm->nfun = 0;
    xel::optim::ScaledProblem problem({objfun, n, comm}, {x, objf, g});
    if (!problem) return report.out_of_memory();
    const Integer code = xel::optim::find_starting_estimates(problem, delta, hesd);
    if (code == XE_USER_STOP) return report.errnum(comm->flag).error<XE_USER_STOP>(comm->flag);
    report.conclude(code);
}
