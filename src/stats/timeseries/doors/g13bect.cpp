// g13bec: estimates a transfer-function or seasonal model.
#include <algorithm>

#include "frame/machine.hpp"
#include "frame/output.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/transfer_arguments.hpp"
#include "stats/timeseries/transfer_fit.hpp"
#include "stats/timeseries/transfer_options.hpp"

namespace {

using namespace xel;
using namespace xel::stats;

// Gives the options arrays for the results, sized by the model. Arrays left from an earlier call
// are released first.
bool provide_results(const TransferModel& model, Xel_G13_Opt& options)
{
    if (options.arrays_alloc) release_results(options);
    // Set before anything is allocated, so that the next call also releases a set that was only
    // partly provided.
    options.arrays_alloc = TRUE;
    const std::ptrdiff_t n = model.count, parameters = model.parameters(), differences = model.differenced();
    // The strides are settled while a null pointer still tells which arrays the caller left out;
    // an array of the caller's keeps the caller's stride.
    if (options.cm == nullptr) options.tdcm = static_cast<Integer>(parameters);
    if (options.res == nullptr) options.lenres = static_cast<Integer>(differences);
    if (options.zt == nullptr && model.input_count > 0) options.tdzt = model.input_count;
    options.lensttf = static_cast<Integer>(model.kept());
    options.nsttf = options.iter = 0;
    return provide(options.cm, options.cm_twin, parameters * parameters) &&
           provide(options.res, options.res_twin, differences) &&
           provide(options.zt, options.zt_twin, n * model.input_count) &&
           provide(options.noise, options.noise_twin, n) && provide(options.sttf, options.sttf_twin, model.kept());
}

// Whether a failure leaves nothing to tell of the parameters.
bool ends_at_start(Integer outcome, const TransferFit& fit)
{
    // An objective still at 0.0 is the sign of an early end. Running out of iterations is
    // excepted, so that errors, residuals and state are still worked out for the parameters
    // reached.
    return outcome != XE_NOERROR && outcome != XE_ITER_FAIL_NIT && fit.progress.objective == 0.0;
}

}  // namespace

// Checks options, orders and data, provides the result arrays, runs the fit from the values in
// para, and then derives errors, residuals and state from it. Once the printer exists, most
// endings go through conclude, which prints as well as reports.
void g13bec(const Xel_ArimaOrders* arimav, Integer nseries, const Xel_TransfOrders* transfv, double para[],
            Integer npara, Integer nxxy, const double xxy[], Integer tdxxy, double sd[], double* rss, double* objf,
            double* df, Xel_G13_Opt* options, XelError* fail)
{
    const Report report("g13bec", fail);
    FitOptions in_force;
    if (!in_force.accepts(report, options) || !report.at_least("nseries", nseries, 1) ||
        !report.spans("tdxxy", tdxxy, "nseries", nseries) || !accepts_noise_model(report, *arimav, nxxy) ||
        (nseries > 1 && !accepts_transfer_record(report, transfv, nseries)))
        return;
    // One series fewer than nseries, as the last is the output. With a single series transfv is
    // not read.
    const Workspace<InputOrders> inputs(nseries - 1);
    if (!inputs) return report.out_of_memory();
    if (nseries > 1 && !take_inputs(report, *transfv, nseries - 1, nxxy, inputs)) return;

    in_force.take(options);
    const TransferModel model{*arimav, nseries - 1, inputs, nxxy, xxy, tdxxy, !in_force.fixes_constant};
    if (nseries == 1 && coefficient_count(*arimav) == 0 && in_force.fixes_constant)
        return report.error<XE_INVALID_NSER>();
    if (!data_usable(report, "xxy", {nxxy, nseries, {xxy, tdxxy}})) return;

    OwnOptions own;
    // Without options the results go to a local set, so the steps below need no second path.
    Xel_G13_Opt& results = options != nullptr ? *options : own;
    results.routine = const_cast<char*>("g13bec");
    if (!provide_results(model, results)) return report.out_of_memory();
    // Only now do the strides have their final values, since provide_results sets those of the
    // arrays it allocates.
    if (results.tdcm < model.parameters() || (nseries > 1 && results.tdzt < nseries - 1))
        return report.error<XE_BAD_PARAM>(results.tdcm < model.parameters() ? "options.tdcm" : "options.tdzt");
    FitPrinter printer(in_force);
    if (in_force.list) printer.list_options(nseries);

    // Where npara is wrong, its elements of sd and para needn't be there.
    const Integer present = std::min<Integer>(npara, model.parameters());
    // If npara is 5 and the model has 3 parameters, 3 elements are cleared; if npara is 2, only 2
    // are.
    std::fill_n(sd, present, 0.0);
    // The result is printed whatever came of it.
    const auto conclude = [&](Integer outcome) {
        if (outcome == XE_ITER_FAIL_NIT) report.error<XE_ITER_FAIL_NIT>(in_force.max_iter);
        else if (outcome != XE_NOERROR) report.error(outcome);
        else report_output(printer.output, report);
        printer.print_result({results.iter, *rss, *objf, para, sd, *df, present, nseries, nullptr, nullptr},
                             results.iter);
        report.success();
    };
    if (npara != model.parameters()) return conclude(XE_NPARA_MR_MT_INCONSIST);
    *rss = *objf = *df = 0.0;

    // delta counts in multiples of the machine precision, so it is scaled here before the fit sees
    // it.
    const FitRules rules{in_force.criterion, in_force.max_iter, in_force.alpha,
                         in_force.beta,      in_force.gamma,    in_force.delta * precision};
    TransferFit fit(model, rules, para);
    if (!fit) return report.out_of_memory();
    *df = model.freedom();
    // The flag counts as 1: with npara = 4 and a fixed constant, 3 parameters are estimated.
    const Integer estimated = npara - in_force.fixes_constant;
    // run() calls this with its progress. The printer gets para itself, not a copy, next to the
    // kind and series of the parameters.
    Integer outcome = fit.run([&](const FitProgress& now) {
        printer.print_iteration({now.iteration, now.squares, now.objective, para, sd, *df, npara, estimated,
                                 const_cast<Integer*>(fit.kinds()), const_cast<Integer*>(fit.series())});
    });
    *rss = fit.progress.squares;
    *objf = fit.progress.objective;
    // The iteration count may still be negative if the fit ended early; the caller then sees 0.
    results.iter = std::max(fit.progress.iteration, 0);
    if (ends_at_start(outcome, fit)) return conclude(outcome);

    // The errors are computed first in the condition, so sd and cm are attempted even after a
    // failure. A failure here does not replace an earlier outcome.
    if (!fit.find_errors(sd, {results.cm, results.tdcm}) && outcome == XE_NOERROR) outcome = XE_MAT_NOT_POS_DEF;
    fit.copy_residuals(results.res);
    fit.finish({results.zt, results.tdzt}, results.noise, results.sttf);
    // Has been 0 since provide_results, so after an early end the caller sees that no state is
    // held.
    results.nsttf = results.lensttf;
    conclude(outcome);
}
