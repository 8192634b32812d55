// e04mfc: dense linear programs, and feasible points of linear constraints.
#include "optim/dense_qp/program_call.hpp"
#include "optim/options/solvers.hpp"

void e04mfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
            const double cvec[], double x[], double* objf, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04mfc", fail);
    SolverCall call(linear_program, {.n = n, .nclin = nclin}, options, comm, report);
    if (!report.at_least("n", n, 1) || !report.at_least("nclin", nclin, 0) ||
        (nclin > 0 && !report.spans("tda", tda, "n", n)) || !call.take_options())
        return;
    const bool has_objective = call.options.prob == Xel_LP;
    if (has_objective && cvec == nullptr) return report.error<XE_CVEC_NULL>("Xel_LP");

    const DenseProgram program{has_objective ? "LP" : "FP",    n,       nclin, a, tda, bl, bu,
                               has_objective ? cvec : nullptr, nullptr, x};
    if (!begin(call, program, report)) return;
    call.options.fmax_iter = call.options.max_iter;  // one limit for all iterations
    solve_and_report(call, program, "e04mfc", objf, report, fail);
}
