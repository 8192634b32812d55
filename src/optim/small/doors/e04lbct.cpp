// e04lbc: a minimum of a function of variables with simple bounds, from its first and second derivatives.
#include "optim/options/solvers.hpp"
#include "optim/small/doors/bounded_call.hpp"
#include "optim/small/modified_newton.hpp"

// Minimises a function within simple bounds from its values, gradient and Hessian. The optional
// checks run first, on the caller's own x and the completed bounds. ScaledProblem,
// GradientFunction and ModifiedNewton then build on one another, hessfun going straight to the
// solver, and conclude reports the result of the run.
void e04lbc(Integer n, Xel_Objective objfun, Xel_SecondDerivatives hessfun, Xel_BoundKind bound, double bl[],
            double bu[], double x[], double* objf, double g[], Xel_Optim_Options* options, Xel_Comm* comm,
            XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04lbc", fail);
    if (!bounds_are_right(n, bound, Xel_NoBounds, bl, bu, report)) return;
    SolverCall call(bound_constrained_with_hessian, {.n = n}, options, comm, report);
    if (!call.take_options() || !call.begin()) return;

    Xel_Optim_Options& in_force = call.options;
    complete_bounds(bound, n, bl, bu);
    if (in_force.deriv_check) {
        const TestedPoint at{n, x, bl, bu};
        Integer code = check_gradient(objfun, at, objf, g, call.comm);
        // The Hessian is checked only once the gradient has passed, so the code that reaches
        // passes is that of the first check to fail.
        if (code == XE_NOERROR) code = check_hessian(objfun, hessfun, at, g, in_force.hesl, in_force.hesd, call.comm);
        if (!passes(report, code, *call.comm)) return;
    }
    const Monitor monitor{&call.output, in_force.print_level, in_force.print_fun, call.comm, report};
    ScaledProblem problem({objfun, n, call.comm}, {x, objf, g}, {bound, bl, bu});
    if (!problem) return report.out_of_memory();
    problem.longest_step = in_force.step_max;
    problem.longest_is_callers = call.sets(&Xel_Optim_Options::step_max);
    GradientFunction function(problem, true);
    ModifiedNewton solver(function, problem, hessfun, in_force, monitor);
    // Both objects are tested before the run, since either may have failed to get its memory.
    if (!function || !solver) return report.out_of_memory();
    conclude(call, solver.run(), report);
}
