// e04nfc: dense quadratic programs, convex or not, linear ones, and feasible points of linear constraints.
#include "optim/dense_qp/program_call.hpp"
#include "optim/options/solvers.hpp"

void e04nfc(Integer n, Integer nclin, const double a[], Integer tda, const double bl[], const double bu[],
            const double cvec[], const double h[], Integer tdh, Xel_HessianProduct qphess, double x[], double* objf,
            Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04nfc", fail);
    SolverCall call(quadratic_program, {.n = n, .nclin = nclin}, options, comm, report);
    if (!report.at_least("n", n, 1) || !report.at_least("nclin", nclin, 0) ||
        (nclin > 0 && !report.spans("tda", tda, "n", n)) || !call.take_options())
        return;
    const ObjectiveKind kind = kind_of(call.options.prob);
    if (kind.has_linear_term && cvec == nullptr) return report.error<XE_CVEC_NULL>(kind.option);
    const HessianProduct hessian{qphess, {n, call.options.hrows, kind.is_factored, h, tdh}, call.comm};
    if (kind.has_matrix() && qphess == nullptr && !is_stored(report, kind, hessian.stored, "options.hrows")) return;

    const DenseProgram program{kind.name,
                               n,
                               nclin,
                               a,
                               tda,
                               bl,
                               bu,
                               kind.has_linear_term ? cvec : nullptr,
                               kind.has_matrix() ? &hessian : nullptr,
                               x};
    if (!begin(call, program, report)) return;
    Integer form[] = {call.options.prob, call.options.hrows};
    call.comm->solver_data = form;  // for a caller's function that calls e04nfu
    solve_and_report(call, program, "e04nfc", objf, report, fail);
    call.comm->solver_data = nullptr;
}
