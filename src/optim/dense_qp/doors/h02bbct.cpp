// h02bbc: linear and quadratic programs with integer variables, by branch and bound.
#include <cmath>
#include <cstring>

#include "optim/dense_qp/branch_and_bound.hpp"
#include "optim/dense_qp/early_warning.hpp"
#include "optim/dense_qp/program_call.hpp"
#include "optim/options/bounds.hpp"
#include "optim/options/solvers.hpp"

namespace {

using namespace xel::optim;

bool names_fit(const xel::Report& report, char* const names[], std::ptrdiff_t count)
{
    for (std::ptrdiff_t i = 0; names != nullptr && i < count; ++i)
        if (std::strlen(names[i]) > 8) return report.refuse<XE_NAME_TOO_LONG>(i, 8);
    return true;
}

// The integer within the bounds that is nearest to x.
double first_choice(double x, double lower, double upper)
{
    const double least = std::ceil(lower);
    return std::floor(std::max(least, std::min(std::floor(upper), std::max(x, least))) + 0.5);
}

void report_end(const xel::Report& report, const SearchOutcome& outcome, const Xel_IP_Options& options)
{
    if (outcome.failure == SearchFailure::out_of_memory) return report.out_of_memory();
    if (outcome.failure == SearchFailure::unknown_end) return report.error<XE_INTERNAL_ERROR>();
    switch (outcome.endstate) {
        case Xel_MIP_No_ISol:
            return report.warning<XW_MIP_NO_INT_SOL>();
        case Xel_MIP_Root_Unbounded:
            return report.error<XE_MIP_ROOT_UNBOUNDED>();
        case Xel_MIP_Root_Infeasible:
            return report.error<XE_MIP_ROOT_INFEAS>();
        case Xel_MIP_Root_Max_Itn:
            return report.error<XE_MIP_ROOT_MAX_ITER>(options.max_iter);
        case Xel_MIP_Root_Big_Hess:
            return report.error<XE_MIP_ROOT_HESS_TOO_BIG>(options.max_df);
        case Xel_MIP_Max_Itn_ISol:
            return report.warning<XW_MIP_MAX_ITER_INT_SOL>();
        case Xel_MIP_Max_Nodes_ISol:
            return report.warning<XW_MIP_MAX_NODES_INT_SOL>();
        case Xel_MIP_Big_Hess_ISol:
            return report.error<XE_MIP_HESS_TOO_BIG_INT_SOL>(options.max_df);
        case Xel_MIP_Max_Depth_ISol:
            return report.warning<XW_MIP_MAX_DEPTH_INT_SOL>();
        case Xel_MIP_Big_Hess_No_ISol:
            return report.error<XE_MIP_HESS_TOO_BIG_NO_INT_SOL>(options.max_df);
        case Xel_MIP_Max_Itn_No_ISol:
            return report.warning<XW_MIP_MAX_ITER_NO_INT_SOL>();
        case Xel_MIP_Max_Nodes_No_ISol:
            return report.warning<XW_MIP_MAX_NODES_NO_INT_SOL>();
        case Xel_MIP_Max_Depth_No_ISol:
            return report.warning<XW_MIP_MAX_DEPTH_NO_INT_SOL>();
        default:
            return;
    }
}

}  // namespace

void h02bbc(Integer n, Integer m, const double a[], Integer tda, const double bl[], const double bu[],
            const Boolean intvar[], const double cvec[], const double h[], Integer tdh, Xel_HessianProduct qphess,
            double x[], double* objf, Xel_IP_Options* options, Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("h02bbc", fail);
    if (!report.at_least("n", n, 1) || !report.at_least("m", m, 0) || (m > 0 && !report.spans("tda", tda, "n", n)))
        return;
    std::ptrdiff_t nint = 0;
    for (std::ptrdiff_t j = 0; j < n; ++j) nint += intvar[j] != 0;

    SolverCall call(branch_and_bound, {.n = n, .nclin = m, .nint = static_cast<Integer>(nint)}, options, comm, report);
    if (!call.take_options(&ip_option::rank_tol)) return;
    const Integer relaxed = call.options.prob - Xel_MILP + Xel_LP;
    ObjectiveKind kind = kind_of(relaxed);
    const xel::Text option("Xel_MI%s", kind.option + 4);  // Xel_QP1 becomes Xel_MIQP1
    kind.option = option;
    Xel_Comm own_comm{};  // of the relaxations
    const HessianProduct hessian{qphess, {n, call.options.hrows, kind.is_factored, h, tdh}, &own_comm};
    if (kind.has_matrix() && qphess == nullptr && !is_stored(report, kind, hessian.stored, "hrows")) return;
    if (!call.take_options()) return;
    if (kind.has_linear_term && cvec == nullptr) return report.error<XE_CVEC_NULL>(kind.option);
    const std::ptrdiff_t count = std::ptrdiff_t{n} + m;
    if (!call.can_begin() || !names_fit(report, call.options.crnames, count) || !call.begin() ||
        !bounds_suit<XE_BOUND>(report, bl, bu, 0, n) || !bounds_suit<XE_BOUND_LCON>(report, bl, bu, n, count, n))
        return;

    std::ptrdiff_t* integers;
    double* reference;
    const xel::WorkArrays memory(xel::array(integers, nint), xel::array(reference, nint));
    if (!memory) return report.out_of_memory();
    for (std::ptrdiff_t j = 0, k = 0; j < n; ++j) {
        if (!intvar[j]) continue;
        integers[k] = j;
        reference[k++] = first_choice(x[j], bl[j], bu[j]);
    }

    own_comm.first = TRUE;
    own_comm.user_data = call.comm->user_data;
    own_comm.int_data = call.comm->int_data;
    own_comm.real_data = call.comm->real_data;
    Integer form[] = {relaxed, call.options.hrows};
    own_comm.solver_data = form;  // for a caller's function that calls e04nfu
    const bool has_reference = call.options.branch_dir == Xel_Branch_InitX;
    const IntegerProgram program{{kind.name, n, m, a, tda, bl, bu, kind.has_linear_term ? cvec : nullptr,
                                  kind.has_matrix() ? &hessian : nullptr, x},
                                 integers,
                                 nint,
                                 has_reference ? reference : nullptr};
    EarlyWarning warning(fail);
    const xel::Report warnings("h02bbc", &warning);
    const SearchOutcome outcome = solve(program, call.options, *call.comm, call.output, warnings);
    if (outcome.failure != SearchFailure::out_of_memory) *objf = outcome.objf;
    warning.repeat_in(fail);
    // The flag is that of the Hessian's function, which ended the search, or of the print function, which didn't.
    if (!call.stopped_by_user()) report_end(report, outcome, call.options);
    call.finish();
}
