/*
 * Takes a linear or quadratic program from its checks to the caller's error record. is_stored and
 * begin yield false as soon as they have reported a fault. solve_and_report runs the solver,
 * stores the counts and the objective, and leaves the end state to report_end, which makes a
 * warning, an error or nothing of it.
 */
#include "optim/dense_qp/program_call.hpp"

#include "optim/dense_qp/early_warning.hpp"
#include "optim/dense_qp/working_set.hpp"
#include "optim/options/bounds.hpp"

namespace xel::optim {

void report_end(const ProgramOutcome& outcome, bool is_quadratic, Integer max_df, const Report& report)
{
    switch (outcome.endstate) {
        case Xel_Weakmin:
        case Xel_Deadpoint:
            return is_quadratic ? report.warning<XW_DEAD_POINT>() : report.warning<XW_SOLN_NOT_UNIQUE>();
        case Xel_Unbounded:
            return report.error<XE_UNBOUNDED>();
        case Xel_Infeasible:
            return report.warning<XW_NOT_FEASIBLE>();
        case Xel_Too_Many_Iter:
            return report.warning<XW_TOO_MANY_ITER>(outcome.iterations);
        case Xel_Cycling:
            return report.error<XE_CYCLING>();
        case Xel_Hess_Too_Big:
            return report.error<XE_HESS_TOO_BIG>("options.max_df", max_df);
        default:
            return;
    }
}

bool is_stored(const Report& report, const ObjectiveKind& kind, const StoredHessian& hessian, const char* hrows)
{
    if (hessian.h == nullptr) return report.refuse<XE_H_NULL>(kind.option);
    // The rows of a factor reach to the last variable.
    if (kind.is_factored || hessian.rows == hessian.n) return report.spans("tdh", hessian.tdh, "n", hessian.n);
    // An unfactored Hessian with another number of rows than n is measured by that number: with n
    // = 10 and rows = 4, tdh = 4 passes and tdh = 3 is refused.
    if (hessian.tdh >= hessian.rows) return true;
    return report.refuse<XE_2_INT_ARG_LT>("tdh", hessian.tdh, hrows, hessian.rows, "tdh", "hrows");
}

bool begin(SolverCall<Xel_Optim_Options>& call, const DenseProgram& program, const Report& report)
{
    const std::ptrdiff_t n = program.n, count = n + program.nclin;
    // The chain stops at the first fault, so later checks add no second report to it.
    return call.begin() && bounds_suit<XE_BOUND>(report, program.bl, program.bu, 0, n) &&
           bounds_suit<XE_BOUND_LCON>(report, program.bl, program.bu, n, count, n) &&
           (call.options.start != Xel_Warm || call.states_within(state::below, state::temporary, count));
}

void solve_and_report(SolverCall<Xel_Optim_Options>& call, const DenseProgram& program, const char* routine,
                      double* objf, const Report& report, XelError* fail)
{
    EarlyWarning warning(fail);
    const Report warnings(routine, &warning);
    Xel_Optim_Options& options = call.options;
    const ProgramOutcome outcome = solve(program, options,
                                         {&call.output, options.print_level, options.print_fun, call.comm, warnings,
                                          Trace::from_digits(options.debug, options.debug_iter)});
    options.iter = outcome.iterations;
    options.nf = call.comm->nfun;
    // A run that the user stopped may leave the end state unset as well, hence the second test. On
    // this way out *objf keeps its old value and call.finish() isn't reached, though iter and nf
    // are stored.
    if (outcome.endstate == Xel_EndStateNotSet && !outcome.stopped) return report.out_of_memory();
    *objf = outcome.objf;
    warning.repeat_in(fail);
    if (outcome.stopped) call.stopped_by_user();
    else report_end(outcome, program.hessian != nullptr, options.max_df, report);
    call.finish();
}

}  // namespace xel::optim
