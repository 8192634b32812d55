// e04xac: estimates of a function's gradient and Hessian by differences.
#include <algorithm>

#include "frame/output.hpp"
#include "optim/dense_nlp/derivative_estimate.hpp"
#include "optim/options/shared_tables.hpp"
#include "optim/options/solver_call.hpp"
#include "optim/options/solvers.hpp"
#include "xel/e04.h"

namespace {

using namespace xel::optim;

// What the caller says of the function's precision must be possible.
template <class Call>
double usable_precision(Call& call, bool prints)
{
    // Accepts values from xel::precision up to but not including 1. For anything else the search
    // goes on with eps_09 instead of failing, and a message tells which end of the range was
    // missed, provided that printing is on.
    const double f_prec = call.options.f_prec;
    if (f_prec < 1.0 && f_prec >= xel::precision) return f_prec;
    if (prints && f_prec >= 1.0) xel::print<xel::e04_formats, XM_F_PREC_TOO_LARGE>(&call.output, nullptr);
    if (prints && f_prec < 1.0) xel::print<xel::e04_formats, XM_F_PREC_TOO_SMALL>(&call.output, nullptr);
    return eps_09;
}

}  // namespace

void e04xac(Integer n, double x[], Xel_Objective objfun, double* objf, double g[], double h_forward[],
            double h_central[], double hess[], Integer tdh, Xel_DerivResult deriv_info[], Xel_Optim_Options* options,
            Xel_Comm* comm, XelError* fail)
{
    const xel::Report report("e04xac", fail);
    if (!report.at_least("n", n, 1) || !report.spans("tdh", tdh, "n", n)) return;
    SolverCall call(derivative_estimates, {.n = n}, options, comm, report);
    if (!call.take_options()) return;
    // The intervals to start from are read out of h_forward, so here it can't be left out as it
    // can otherwise.
    if (call.options.use_hfwd_init && h_forward == nullptr) return report.error<XE_H_FORWARD_NULL>();
    if (!call.begin()) return;

    double *forward, *central, *work;
    const xel::WorkArrays memory(xel::array(forward, n), xel::array(central, n),
                                 xel::array(work, std::ptrdiff_t{n} + 1, n));
    if (!memory) return report.out_of_memory();
    // From here on the estimator works directly in the caller's arrays where there are any, so its
    // intervals need no copying back; the work arrays stand in for those left out.
    if (h_forward != nullptr) forward = h_forward;
    if (h_central != nullptr) central = h_central;
    // Negative means that no interval is given. This also overwrites what the caller's own
    // h_forward held, unless use_hfwd_init says that it counts.
    if (!call.options.use_hfwd_init) std::fill_n(forward, n, -1.0);
    // Set before the first evaluation, so that variables which an early stop leaves untouched
    // don't pass for estimated ones below.
    std::fill_n(deriv_info, n, Xel_DInfo_NotSet);

    const Xel_DerivPrint level = call.options.print_deriv;
    const bool prints = level != Xel_D_NoPrint, traces = level == Xel_D_Dbg;
    const double f_prec = usable_precision(call, prints);
    DerivativeEstimator estimator{n, x,       objfun,  call.comm,   f_prec,    call.options.deriv_want, work, 0.0,
                                  g, forward, central, {hess, tdh}, deriv_info};
    const bool has_value = estimator.evaluate();
    *objf = estimator.f;
    if (traces) x04aaz(xel::Text("\ne04xac: f_prec used = %-14.6e  Initial function value = %-14.6e\n", f_prec, *objf));
    // Each stage needs the one before: a failed evaluation skips the estimates, and estimates cut
    // short skip both the completion and the doubts about infinite values.
    if (has_value && estimator.estimate(prints ? &call.output : nullptr, traces) && estimator.complete())
        estimator.doubt_infinite();

    call.options.f_prec_used = f_prec;
    call.options.nf = call.comm->nfun;
    const bool is_sure = std::all_of(deriv_info, deriv_info + n, [](Integer info) { return info == Xel_Deriv_OK; });
    // A stop that the user asked for gets no warning about unfinished estimates on top; finish()
    // runs either way.
    if (!call.stopped_by_user() && !is_sure) report.warning<XW_DERIV_INFO>();
    call.finish();
}
