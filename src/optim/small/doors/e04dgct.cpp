// e04dgc: a minimum of a function of many variables by conjugate gradients.
#include "optim/options/solvers.hpp"
#include "optim/small/callers_derivatives.hpp"
#include "optim/small/conclusion.hpp"
#include "optim/small/conjugate_gradients.hpp"
#include "optim/small/gradient_check.hpp"

using namespace xel::optim;

// Stages run in a fixed order: options, an optional check of the gradient, the scaled problem,
// then the solver. A stage that fails ends the call before the next.
void e04dgc(Integer n, Xel_Objective objfun, double x[], double* objf, double g[], Xel_Optim_Options* options,
            Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("e04dgc", fail);
    if (!report.at_least("n", n, 1)) return;
    SolverCall call(conjugate_gradients, {.n = n}, options, comm, report);
    if (!call.take_options() || !call.begin()) return;

    if (call.output.status != 0) return call.finish();  // the list of options couldn't be printed

    Xel_Optim_Options& in_force = call.options;
    if (in_force.verify_grad != Xel_NoCheck) {
        const Integer code = verify_gradient(objfun, n, x, objf, g, call);
        if (!passes(report, code, *call.comm)) return;
    }
    const Monitor monitor{&call.output, in_force.print_level, in_force.print_fun, call.comm, report};
    ScaledProblem problem({objfun, n, call.comm}, {x, objf, g});
    if (!problem) return report.out_of_memory();
    // These have to be set before run: the solver treats a step cut by the caller's own limit
    // differently from one cut by a default.
    problem.longest_step = in_force.max_line_step;
    problem.longest_is_callers = call.sets(&Xel_Optim_Options::max_line_step);
    // The solver keeps references to problem, in_force and monitor, so they must outlive it. It
    // counts iterations in in_force, and problem hands back x, objf and g.
    ConjugateGradients solver(problem, in_force, monitor);
    if (!solver) return report.out_of_memory();
    conclude(call, solver.run(), report);
}
