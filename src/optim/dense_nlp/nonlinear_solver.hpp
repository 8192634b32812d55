// One run of a dense nonlinear solver: all that e04ucc and e04unc have in common. They differ by the objective. Its
// stages, each of which may end it:
//
//     check_derivatives     at the start, if that is wanted (derivative_check.hpp)
//     find_feasible_point   for the bounds and linear constraints, which hold from there on (subproblem.hpp)
//     return_to_start       if F is clearly lower there than on the bounds nearby on which x was put
//     leave_corner          if the functions show no way on from there, for another start (inner_start.hpp)
//     check_derivatives     there; this also finds the difference intervals of those that are unset
//     choose_units          of variables whose sizes differ too much; the rest happens in these (variable_units.hpp)
//     start_model           a first Hessian (model_hessian.hpp) and working set
//     iterate               sequential_program.hpp tells how the run ends
//
//     const NonlinearArguments given{n, nclin, ncnlin, a, tda, bl, bu, x};
//     const Report report("e04ucc", fail);
//     if (!sizes_suit(given, report)) return;
//     SolverCall call(nonlinear_program, {.n = n, .nclin = nclin, .ncnlin = ncnlin}, options, comm, report);
//     if (!call.take_options() || !call.begin() || !bounds_and_states_suit(given, call, report)) return;
//     SmoothFunction objective(objfun, n, g, call.comm);
//     NonlinearConstraints constraints(confun, ncnlin, n, call.options.conjac, call.comm);
//     solve(given, objective, constraints, call, report, fail);
#pragma once

#include "optim/dense_nlp/objective.hpp"
#include "optim/options/solver_call.hpp"

namespace xel::optim {

struct NonlinearArguments {
    Integer n, nclin, ncnlin;
    const double* a;
    Integer tda;
    const double *bl, *bu;
    double* x;

    std::ptrdiff_t general() const { return std::ptrdiff_t{nclin} + ncnlin; }
    std::ptrdiff_t count() const { return std::ptrdiff_t{n} + nclin + ncnlin; }
};

bool sizes_suit(const NonlinearArguments& given, const Report& report);
bool bounds_and_states_suit(const NonlinearArguments& given, const SolverCall<Xel_Optim_Options>& call,
                            const Report& report);

// Leaves the last point in x, with the values and derivatives there in the objective and the constraints, and reports
// how the run ended.
void solve(const NonlinearArguments& given, Objective& objective, NonlinearConstraints& constraints,
           SolverCall<Xel_Optim_Options>& call, const Report& report, XelError* fail);

}  // namespace xel::optim
