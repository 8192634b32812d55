/*
 * Runs the derivative check from dense_nlp on a problem that has one objective and no constraints.
 * verify_gradient() sets up the function, an empty set of constraints and a record, runs the check
 * and turns its outcome into an error code. That code goes into spec, from which report_gradient()
 * prints or informs the user's print_fun.
 */
#include "optim/small/gradient_check.hpp"

#include "optim/dense_nlp/check_report.hpp"
#include "optim/dense_nlp/derivative_check.hpp"
#include "optim/dense_nlp/objective.hpp"

namespace xel::optim {
namespace {

void report_gradient(const Xel_CheckSpec& spec, DerivativeRecord& record, Integer n, double x[], double g[],
                     SolverCall<Xel_Optim_Options>& call)
{
    record.print_deriv = Xel_D_Full;
    if (call.options.print_fun == nullptr)
        return report_check(spec, {n, x, 0, {g, n}, 0, {nullptr, n}}, record, call.output);
    Xel_Search_Report report;
    e04paz(&report);
    record.spec = spec;
    // The report only points to the record, which lives in verify_gradient(), so print_fun must
    // not keep the pointer.
    report.deriv_info = &record;
    report.n = n;
    report.x = x;
    report.g = g;
    // Set only around this call, so that print_fun can tell it from others.
    call.comm->check_report = TRUE;
    call.options.print_fun(&report, call.comm);
    call.comm->check_report = FALSE;
}

}  // namespace

Integer verify_gradient(Xel_Objective objfun, Integer n, double x[], double* objf, double g[],
                        SolverCall<Xel_Optim_Options>& call)
{
    const Xel_Optim_Options& options = call.options;
    SmoothFunction objective(objfun, n, g, call.comm);
    NonlinearConstraints none(nullptr, 0, n, nullptr, call.comm);
    DerivativeRecord record(1, n, 0);
    if (!objective || !none || !record) return XE_ALLOC_FAIL;
    record.level = record.level_before = Xel_AllG_AllJ;
    Differences differences;
    Xel_CheckSpec spec{options.verify_grad, options.obj_check_start, options.obj_check_stop, 1, n, 0};
    DerivativeCheck check{{&none, &objective}, {n, x}, differences, record, call.comm, spec, options.f_prec};
    const DerivativeCheck::Outcome outcome = check.run();
    *objf = objective.values[0];
    if (outcome == DerivativeCheck::Outcome::stopped) return XE_USER_STOP;
    if (outcome == DerivativeCheck::Outcome::out_of_memory) return XE_ALLOC_FAIL;
    // Wrong derivatives don't end the function here: the code has to be in spec before the report,
    // which copies it into the record.
    spec.code = outcome == DerivativeCheck::Outcome::wrong ? XE_DERIV_ERRORS : XE_NOERROR;
    if (options.print_gcheck) report_gradient(spec, record, n, x, g, call);
    return spec.code;
}

}  // namespace xel::optim
