// e04ncc: linearly constrained linear least squares, and convex quadratic and linear programs.
#include "frame/permutation.hpp"
#include "optim/dense_qp/constrained_least_squares.hpp"
#include "optim/dense_qp/early_warning.hpp"
#include "optim/dense_qp/program_call.hpp"
#include "optim/options/bounds.hpp"
#include "optim/options/solvers.hpp"
#include "xel/e04.h"

namespace {

using namespace xel::optim;

bool has_arrays(const xel::Report& report, const ObjectiveKind& kind, const double cvec[], const double b[],
                const double h[])
{
    if (kind.has_linear_term && cvec == nullptr) report.error<XE_CVEC_NULL>(kind.option);
    else if (kind.is_least_squares() && b == nullptr) report.error<XE_B_NULL>(kind.option);
    else if (kind.has_matrix() && h == nullptr) report.error<XE_H_NULL_QP>(kind.option);
    else return true;
    return false;
}

bool is_order(const xel::Report& report, Integer kx[], Integer n)
{
    if (xel::is_permutation(kx, n, 1)) return true;
    return report.refuse<XE_ARRAY_CONS>("kx", xel::Text("kx must contain a permutation of integers 1,2,...,%1ld", n));
}

void print_outcome(const Monitor& monitor, const ObjectiveKind& kind, const LeastSquaresOutcome& outcome)
{
    const Xel_PrintLevel level = monitor.print_level;
    if (monitor.print_fun != nullptr || level == Xel_NoPrint || level == Xel_Iter || level == Xel_Iter_Long) return;
    monitor.print<XM_EXIT_ITER>(outcome.iterations);
    const bool has_objective = kind.has_linear_term || kind.has_matrix();
    if (outcome.ending == Ending::optimal && has_objective) monitor.print<XM_OPT_SOLN>(kind.name);
    else if (outcome.ending == Ending::optimal) monitor.print<XM_FEASIBLE>();
    if (outcome.numinf > 0) monitor.print<XM_FINAL_SUMINF>(outcome.objf);
    else if (has_objective) monitor.print<XM_FINAL_OBJ>(kind.name, outcome.objf);
}

}  // namespace

void e04ncc(Integer m, Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
            const double cvec[], double b[], double h[], Integer tdh, Integer kx[], double x[], double* objf,
            Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("e04ncc", fail);
    SolverCall call(linear_least_squares, {.n = n, .m = m, .nclin = nclin}, options, comm, report);
    if (!call.take_options(&option::prob)) return;
    const ObjectiveKind kind = kind_of(call.options.prob);
    if (!kind.has_matrix()) m = 0;
    else if (!report.at_least("m", m, 1)) return;
    if (!report.at_least("n", n, 1) || !report.at_least("nclin", nclin, 0) ||
        (nclin > 0 && !report.spans("tda", tda, "n", n)) || !call.take_options() ||
        !has_arrays(report, kind, cvec, b, h) || (kind.has_matrix() && !report.spans("tdh", tdh, "n", n)))
        return;
    // A square or triangular matrix has no more rows than there are variables.
    if (m > n && !kind.takes_any_rows()) return report.error<XE_2_INT_ARG_GT>("m", m, "n", n, "m", "n");
    if (!call.begin() || !bounds_suit<XE_BOUND>(report, bl, bu, 0, n) ||
        !bounds_suit<XE_BOUND_LCON>(report, bl, bu, n, std::ptrdiff_t{n} + nclin, n) ||
        (kind.is_factored && !is_order(report, kx, n)) ||
        (call.options.start == Xel_Warm &&
         !call.states_within(state::below, state::temporary, std::ptrdiff_t{n} + nclin)))
        return;

    EarlyWarning warning(fail);
    const xel::Report warnings("e04ncc", &warning);
    const Monitor monitor{&call.output, call.options.print_level, call.options.print_fun, call.comm, warnings};

    const LeastSquaresOutcome outcome =
        solve({m, n, nclin, a, tda, bl, bu, cvec, b, h, tdh, kx, x}, call.options, monitor);
    call.options.iter = outcome.iterations;
    if (outcome.ending == Ending::out_of_memory) return report.out_of_memory();
    *objf = outcome.objf;
    call.comm->solution_report = TRUE;
    print_outcome(monitor, kind, outcome);
    warning.repeat_in(fail);
    report_end({.endstate = end_state(outcome.ending, false), .iterations = outcome.iterations}, false, 0, report);
    call.finish();
}
