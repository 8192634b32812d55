// e04ccc: a minimum of a function from its values, by the simplex method.
#include "optim/options/solvers.hpp"
#include "optim/small/conclusion.hpp"
#include "optim/small/simplex.hpp"

// Runs the simplex solver on the caller's x once the options are taken and the call has begun.
// objf is set from the solver whatever code run returns, but stays untouched if the call ends
// earlier.
void e04ccc(Integer n, Xel_ObjectiveValue objfun, double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm,
            XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04ccc", fail);
    if (!report.at_least("n", n, 1)) return;
    SolverCall call(simplex, {.n = n}, options, comm, report);
    if (!call.take_options() || !call.begin()) return;

    const Monitor monitor{&call.output, call.options.print_level, call.options.print_fun, call.comm, report};
    SimplexMethod solver(objfun, n, x, call.options, monitor);
    if (!solver) return report.out_of_memory();
    const Integer code = solver.run();
    *objf = solver.f;
    // This warning takes max_iter as an argument, so it is given here, and finish is called
    // directly in place of conclude.
    if (code == XW_TOO_MANY_ITER) {
        report.warning<XW_TOO_MANY_ITER>(call.options.max_iter);
        return call.finish();
    }
    conclude(call, code, report);
}
