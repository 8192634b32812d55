// e04jbc: a minimum of a function of variables with simple bounds, from its values.
#include "frame/finite.hpp"
#include "optim/options/solvers.hpp"
#include "optim/small/bounded_quasi_newton.hpp"
#include "optim/small/doors/bounded_call.hpp"
#include "optim/small/starting_intervals.hpp"

// Minimises a function within simple bounds from its values alone. The options are taken and the
// bounds completed before a ScaledProblem is built over the caller's x, objf and g. With neither a
// starting state nor intervals from the caller, find_starting_estimates supplies them.
// DifferencedFunction then feeds BoundedQuasiNewton, and conclude reports the outcome.
void e04jbc(Integer n, Xel_Objective objfun, Xel_BoundKind bound, double bl[], double bu[], double x[], double* objf,
            double g[], Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04jbc", fail);
    if (!bounds_are_right(n, bound, Xel_NoBounds_One_Call, bl, bu, report)) return;
    SolverCall call(bound_constrained, {.n = n}, options, comm, report);
    if (!call.take_options() || !call.begin()) return;

    Xel_Optim_Options& in_force = call.options;
    // A copy, since it may change below while the option itself stays as the caller set it.
    Xel_InitialState known = in_force.init_state;
    complete_bounds(bound, n, bl, bu);
    ScaledProblem problem({objfun, n, call.comm}, {x, objf, g}, {bound, bl, bu});
    if (!problem) return report.out_of_memory();
    // The pointers are compared, not the contents: an array other than the options' own shadow is
    // the caller's.
    const bool has_own_intervals = in_force.delta != in_force.delta_shadow;
    if (known == Xel_Init_None && !has_own_intervals) {
        const Integer code = find_starting_estimates(problem, in_force.delta, in_force.hesd);
        // Where the gradient vanishes x may be the solution, as far as the function has values.
        const bool goes_on = code == XE_CANCEL_ERR && xel::is_finite(*objf) && xel::all_finite(n, in_force.delta);
        // When goes_on holds, passes isn't called, and the search starts in spite of the code.
        if (!goes_on && !passes(report, code, *call.comm)) return;
        // Only the diagonal hesd was estimated, so the n (n - 1) / 2 elements below it start from
        // zero: 6 of them for n = 4. The product is formed in ptrdiff_t, so that it can't overflow
        // a narrower Integer.
        std::fill_n(in_force.hesl, std::ptrdiff_t{n} * (n - 1) / 2, 0.0);
        known = Xel_Init_F_G_H;
    }
    const Monitor monitor{&call.output, in_force.print_level, in_force.print_fun, call.comm, report};
    problem.longest_step = in_force.step_max;
    problem.longest_is_callers = call.sets(&Xel_Optim_Options::step_max);
    DifferencedFunction function(problem, in_force.delta, bound == Xel_NoBounds_One_Call, has_own_intervals);
    BoundedQuasiNewton solver(function, problem, in_force, monitor);
    if (!function || !solver) return report.out_of_memory();
    // k counts from 1, and 0 means that no interval is bad; k = 3 stands for delta[2], hence k - 1
    // in the message.
    if (const Integer k = function.find_bad_interval(problem.x); k > 0) return report.error<XE_FD_INT>(k, k - 1);
    solver.has_values = known == Xel_Init_F_G_H || known == Xel_Init_All;
    if (solver.has_values) function.use_central_differences();
    conclude(call, solver.run(known), report);
}
