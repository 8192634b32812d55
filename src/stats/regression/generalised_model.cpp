/*
 * Takes a call for a generalised linear model from its arguments to its stored results. The
 * accepts functions report a fault and answer false, and fit_model relies on what they check, such
 * as the room in v. fit_model starts the working arrays through the error family, lets
 * ReweightedFit iterate on them, copies them to the first columns of v and passes them to
 * find_results for the leverages, residuals, scale and covariances. Three of the failing outcomes
 * return before that last step.
 */
#include "stats/regression/generalised_model.hpp"

#include <cmath>
#include <optional>

#include "frame/workspace.hpp"
#include "linalg/kernels/vectors.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/monitoring.hpp"
#include "stats/regression/pass_reports.hpp"
#include "stats/regression/rank_of_design.hpp"

namespace xel::stats {

Integer find_results(const Design& design, const ReweightedFit& fit, ErrorFamily& errors,
                     const GeneralisedResults& results)
{
    const Responses& responses = errors.responses();
    const DesignFactor factor = fit.factor();
    *results.df = responses.effective_n - fit.rank;
    if (*results.df == 0.0) return XE_ZERO_DOF_ERROR;
    if (!factor.find_leverages(design, results.row_factors, results.leverages)) return XE_ALLOC_FAIL;
    // The root of the weight goes into the residual, so 1.5 with a weight of 4 gives 3. An
    // observation that takes no part gets 0 without the family being asked.
    for (Integer i = 0; i < responses.n; ++i)
        results.residuals[i] =
            design.data.takes_part(i) ? errors.residual(i, results.fv[i]) * std::sqrt(design.data.weight(i)) : 0.0;
    double variance = 1.0, unit = 1.0;
    // A null scale leaves the variance at 1, a positive one is used as given, and 0 is overwritten
    // by the estimate. A caller who passes the same variable again therefore fixes the scale at
    // the earlier estimate.
    if (results.scale != nullptr && *results.scale == 0.0) {
        variance = errors.estimate_scale(results.fv, fit.deviance, *results.df);
        unit = errors.unit();
        *results.scale = variance * unit * unit;
    } else if (results.scale != nullptr) variance = *results.scale;
    // variance counts in squares of unit, so the two go together: 2.5 in a unit of 10 is a scale
    // of 250.
    factor.find_covariances(variance, unit, results.cov, results.se);
    return XE_NOERROR;
}

void ModelCall::take_defaults()
{
    if (max_iter == 0) max_iter = 10;
    // fabs leaves a clearly negative tol or eps as it is, for accepts_call to refuse; only what is
    // smaller in size than precision is replaced.
    if (std::fabs(tol) < precision) tol = 10.0 * precision;
    if (std::fabs(eps) < precision) eps = default_rank_tolerance(n);
}

bool accepts_call(const Report& report, const ModelCall& call, Xel_Link first_link, Xel_Link last_link,
                  Xel_OutFile& monitor)
{
    if (!report.at_least("n", call.n, 2) || !report.at_least("m", call.m, 1) || !report.at_least("ip", call.ip, 1) ||
        !report.at_least("max_iter", call.max_iter, 0) || !report.spans("tdx", call.tdx, "m", call.m))
        return false;
    // Six columns of v are for values of each observation, and the fit has those from column 6 on,
    // so ip = 3 needs a tdv of at least 9. The sum is taken in 64 bits because ip + 6 could
    // overflow.
    if (call.tdv < std::int64_t{call.ip} + 6)
        return report.error<XE_2_INT_ARG_LT>("tdv", call.tdv, "ip", call.ip, "tdv", "ip+6"), false;
    if (call.scale != nullptr && !report.at_least("scale", *call.scale, 0.0, "0.0")) return false;
    if (call.link == Xel_Expo && !(call.ex_power != 0.0 && is_finite(call.ex_power)))
        return report.error<XE_REAL_ENUM_ARG_CONS>("ex_power", call.ex_power, "link", "Xel_Expo",
                                                   "link == Xel_Expo && ex_power != 0.0"),
               false;
    if (!report.at_least("tol", call.tol, 0.0, "0.0") || !report.at_least("eps", call.eps, 0.0, "0.0")) return false;
    if (call.link < first_link || call.link > last_link) return report.error<XE_BAD_PARAM>("link"), false;
    // The file is opened last, so a call refused for another argument doesn't touch it.
    return report.one_of("mean", call.mean, {Xel_MeanInclude, Xel_MeanZero}) &&
           open_monitoring(report, call.outfile, monitor);
}

bool accepts_variables(const Report& report, const ModelCall& call, Integer effective_n)
{
    if (!selection_usable(report, call.m, call.sx, "sx[%ld]")) return false;
    const bool matches = call.ip == call.design().parameters();
    if (!matches) report.error<XE_IP_INCOMP_SX>();
    else if (call.ip > effective_n) report.error<XE_IP_GT_OBSERV>();
    return matches && call.ip <= effective_n;
}

bool accepts_responses(const Report& report, const ModelCall& call)
{
    // The negated comparison also picks out a NaN, which y < 0.0 would miss.
    for (Integer i = 0; i < call.n; ++i)
        if (!(call.y[i] >= 0.0) && call.design().data.takes_part(i))
            return report.at_least(Text("y[%ld]", i), call.y[i], 0.0, "0.0");
    return true;
}

void fit_model(const Report& report, const ModelCall& call, ErrorFamily& errors, Integer boundary_code,
               Xel_OutFile& monitor)
{
    const Integer n = call.n, p = call.ip;
    double *fv, *eta, *variance_factors, *row_factors, *residuals, *leverages, *work;
    const WorkArrays memory(array(fv, n), array(eta, n), array(variance_factors, n), array(row_factors, n),
                            array(residuals, n), array(leverages, n), array(work, p, std::ptrdiff_t{p} + 2));
    if (!memory) return report.out_of_memory();
    const MatrixView<double> v{call.v, call.tdv};
    const auto store = [&](const double values[], Integer j) { copy(n, values, column(v, 0, j)); };

    const Design design = call.design();
    // Optional, because a second run replaces the first attempt in place; fit is bound only after
    // the last one.
    std::optional<ReweightedFit> attempt;
    const auto run = [&] {
        attempt.emplace(design, call.y, call.offset, errors,
                        ReweightedArrays{call.b, fv, eta, variance_factors, row_factors, v.from(0, 6), work},
                        ReweightedLimits{call.tol, call.max_iter, call.eps});
        while (attempt->pass())
            if (is_due(*attempt, call.print_iter)) print_pass(monitor, *attempt, p, call.b);
    };
    errors.start(fv, eta);
    run();
    // There is one fresh start at most. If the second run ends at the boundary too, boundary_code
    // is reported below.
    if (attempt->outcome == ReweightedFit::at_boundary && errors.start_again(fv, eta)) run();
    const ReweightedFit& fit = *attempt;
    *call.dev = fit.deviance_in_full();
    *call.rank = fit.rank;
    // These columns are filled before the outcome is examined, so a failed fit still shows the
    // caller where it stopped.
    store(eta, 0);
    store(fv, 1);
    store(variance_factors, 2);
    store(row_factors, 3);
    if (fit.outcome == ReweightedFit::at_boundary) return report.error(boundary_code);
    if (fit.outcome == ReweightedFit::no_singular_values) return report.error<XE_SVD_NOT_CONV>();
    if (fit.outcome == ReweightedFit::no_memory) return report.out_of_memory();
    // After the failures below the results are complete, and for the caller to judge.
    if (fit.outcome == ReweightedFit::not_converged) report.error<XE_LSQ_ITER_NOT_CONV>(call.max_iter);
    if (fit.outcome == ReweightedFit::rank_changed) report.error<XE_RANK_CHANGED>();

    const Integer code = find_results(design, fit, errors,
                                      {fv, row_factors, residuals, leverages, call.df, call.scale, call.se, call.cov});
    // Otherwise columns 4 and 5 of v stay as they were, since residuals and leverages may not have
    // been set.
    if (code == XE_NOERROR) {
        store(residuals, 4);
        store(leverages, 5);
    }
    report.conclude(code);
}

}  // namespace xel::stats
