// e04kbc: a minimum of a function of variables with simple bounds, from its first derivatives.
#include "optim/options/solvers.hpp"
#include "optim/small/bounded_quasi_newton.hpp"
#include "optim/small/doors/bounded_call.hpp"

// Minimises a function within simple bounds from its values and gradient. After the options and
// bounds are settled, the gradient may be checked first, and what the check leaves in objf and g
// is used again as the starting values. ScaledProblem, GradientFunction and BoundedQuasiNewton are
// then built in that order, each on the one before, and conclude reports the result of the run.
void e04kbc(Integer n, Xel_Objective objfun, Xel_BoundKind bound, double bl[], double bu[], double x[], double* objf,
            double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04kbc", fail);
    if (!bounds_are_right(n, bound, Xel_NoBounds, bl, bu, report)) return;
    SolverCall call(bound_constrained_with_derivatives, {.n = n}, options, comm, report);
    if (!call.take_options() || !call.begin()) return;

    Xel_Optim_Options& in_force = call.options;
    Xel_InitialState known = in_force.init_state;
    complete_bounds(bound, n, bl, bu);
    if (in_force.deriv_check) {
        if (!passes(report, check_gradient(objfun, {n, x, bl, bu}, objf, g, call.comm), *call.comm)) return;
        // The check has just supplied the function and gradient at x, so a start that brings the
        // rest now has everything.
        if (known == Xel_Init_H_S) known = Xel_Init_All;
    }
    // This start has no elements below the diagonal of the Hessian, so they are set to zero.
    if (known == Xel_Init_F_G_H) std::fill_n(in_force.hesl, std::ptrdiff_t{n} * (n - 1) / 2, 0.0);
    const Monitor monitor{&call.output, in_force.print_level, in_force.print_fun, call.comm, report};
    ScaledProblem problem({objfun, n, call.comm}, {x, objf, g}, {bound, bl, bu});
    if (!problem) return report.out_of_memory();
    problem.longest_step = in_force.step_max;
    problem.longest_is_callers = call.sets(&Xel_Optim_Options::step_max);
    GradientFunction function(problem, in_force.minlin == Xel_Lin_Deriv);
    BoundedQuasiNewton solver(function, problem, in_force, monitor);
    if (!function || !solver) return report.out_of_memory();
    // Tells the solver that objf and g already belong to x, from the check or from the caller.
    solver.has_values = in_force.deriv_check || known == Xel_Init_F_G_H || known == Xel_Init_All;
    conclude(call, solver.run(known), report);
}
