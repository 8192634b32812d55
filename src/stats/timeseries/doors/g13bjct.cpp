// g13bjc: forecasts from a transfer-function or seasonal model.
#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "frame/output.hpp"
#include "frame/workspace.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/forecasts.hpp"
#include "stats/timeseries/transfer_arguments.hpp"
#include "stats/timeseries/transfer_fit.hpp"
#include "stats/timeseries/transfer_options.hpp"

namespace {

using namespace xel;
using namespace xel::stats;

// The models that forecasts of the inputs came from.
struct InputModels {
    // One for each input; the orders and parameters below likewise have a column for each input.
    const double* variances;
    const Integer* orders;
    Integer tdmrx;
    const double* parameters;
    Integer ldparx, tdparx;

    // A variance of zero or less marks an input whose coming values are taken as known: they add
    // nothing to the forecast variance.
    bool is_forecast(Integer i) const { return !(variances[i] <= 0.0); }  // a NaN is to show in the results
    Xel_ArimaOrders of(std::ptrdiff_t i) const
    {
        // The orders stand in seven rows: with tdmrx = 2, the third order of input 1 is orders[5].
        const auto row = [&](std::ptrdiff_t k) { return orders[k * tdmrx + i]; };
        return {row(0), row(1), row(2), row(3), row(4), row(5), row(6)};
    }
    // Checks only the inputs that are forecasts and finds the row count their parameters need, on
    // which forecast() relies when it copies them to work.
    bool accepts(const Report& report, Integer count) const
    {
        // Starts at 1, so ldparx must be positive even if no input is a forecast.
        std::ptrdiff_t most = 1;
        for (Integer i = 0; i < count; ++i) {
            if (!is_forecast(i)) continue;  // whose orders may be missing
            const Xel_ArimaOrders o = of(i);
            if (!accepts_orders_of_noise(report, o)) return false;
            most = std::max(most, coefficient_count(o));
        }
        if (ldparx < most) return report.refuse<XE_2_INT_ARG_LT>("ldparx", ldparx, "nce", most, "ldparx", "nce");
        return report.spans("tdparx", tdparx, "nseries - 1", count);
    }
};

// Sizes the arrays for the past and the future together: 100 observations and 12 forecasts need
// 112 rows. The rows from model.count on are left for forecast() to fill.
bool provide_forecasts(const TransferModel& model, Integer nfv, Xel_G13_Opt& options)
{
    if (options.arrays_alloc) release_results(options, false);
    options.arrays_alloc = TRUE;
    const std::ptrdiff_t n = std::ptrdiff_t{model.count} + nfv;
    if (options.zt == nullptr) options.tdzt = model.input_count;
    options.lensttf = options.nsttf = static_cast<Integer>(model.kept());
    return provide(options.zt, options.zt_twin, n * model.input_count) &&
           provide(options.noise, options.noise_twin, n) && provide(options.sttf, options.sttf_twin, model.kept());
}

// Adds up the responses to the inputs and the forecast of the noise in fva, and the variances of
// both in fsd. It needs the state that fit.finish left in results.sttf.
void forecast(const TransferModel& model, const InputModels& inputs, const double para[], Integer nfv, double variance,
              const Xel_G13_Opt& results, double fva[], double fsd[], double work[])
{
    const std::ptrdiff_t n = model.count;
    const double* state = results.sttf;
    const double* parameters = para + coefficient_count(model.noise);
    // work holds 2 * nfv elements for forecast_noise, then nfv weights, then the coefficients of
    // one input's model. The coefficients may be as many as ldparx.
    double* const weights = work + 2 * std::ptrdiff_t{nfv};
    std::fill_n(fva, nfv, 0.0);
    std::fill_n(fsd, nfv, 0.0);
    for (Integer i = 0; i < model.input_count; ++i) {
        const InputOrders& input = model.inputs[i];
        double* const responses = results.zt + n * results.tdzt + i;
        // Row n is the first beyond the data, both in xxy, where the caller puts the coming
        // inputs, and in zt.
        forecast_response(input, parameters, state, nfv, {model.xxy + n * model.tdxxy + i, model.tdxxy},
                          {responses, results.tdzt});
        for (std::ptrdiff_t t = 0; t < nfv; ++t) fva[t] += responses[t * results.tdzt];
        if (inputs.is_forecast(i)) {
            const Xel_ArimaOrders orders = inputs.of(i);
            double* const coefficients = weights + nfv;
            for (std::ptrdiff_t k = 0; k < coefficient_count(orders); ++k)
                coefficients[k] = inputs.parameters[k * inputs.tdparx + i];
            // No constant and no state: this run gives the weights of the shocks of the input's
            // own model, not a forecast.
            forecast_noise(orders, coefficients, 0.0, nullptr, nfv, weights, work);
            // Turns the weights of the input into weights of its effect on the output, so it must
            // come before the variances are added.
            model.respond(input, parameters, nfv, weights);
            add_variances(inputs.variances[i], nfv, weights, fsd);
        }
        // Both pointers move on for known inputs too. After the loop state points at the part for
        // the noise and parameters at the constant, which are read below.
        state += input.kept();
        parameters += input.parameters();
    }
    double* const noise = results.noise + n;
    const NoiseState last(model.noise, state);
    forecast_noise(model.noise, para, *parameters, &last, nfv, noise, work);
    // The same weights array is used again, now for the shocks of the noise; those of the inputs
    // are already in fsd.
    forecast_noise(model.noise, para, 0.0, nullptr, nfv, weights, work);
    add_variances(variance, nfv, weights, fsd);
    for (Integer t = 0; t < nfv; ++t) {
        fva[t] += noise[t];
        // The root is taken last, as until here fsd holds sums of variances: 9 from an input and
        // 16 from the noise give 5.
        fsd[t] = std::sqrt(fsd[t]);
    }
}

// As data_usable, of the inputs to come.
bool future_usable(const Report& report, const TransferModel& model, Integer nfv)
{
    // Looks at the nfv rows after the data, and only at the columns of inputs, since forecast()
    // reads no others there.
    const MatrixView<const double> x{model.xxy, model.tdxxy};
    for (std::ptrdiff_t t = model.count, end = t + nfv; t < end; ++t)
        for (Integer i = 0; i < model.input_count; ++i)
            if (!is_finite(x(t, i)))
                return report.error<XE_2D_REAL_ARRAY_CONS>("xxy", t, i, x(t, i), "xxy[i][j] is finite"), false;
    return true;
}

}  // namespace

// Refits only the linear part of the model to the data, with the other parameters as the caller
// gives them, and forecasts from the state at the end. Arguments, result arrays, the parameter
// count and the coming inputs are checked in turn before the fit.
void g13bjc(const Xel_ArimaOrders* arimav, Integer nseries, const Xel_TransfOrders* transfv, double para[],
            Integer npara, Integer nxxy, Integer nfv, const double xxy[], Integer tdxxy, double rmsxy[],
            const Integer mrx[], Integer tdmrx, const double parx[], Integer ldparx, Integer tdparx, double fva[],
            double fsd[], Xel_G13_Opt* options, XelError* fail)
{
    const Report report("g13bjc", fail);
    const InputModels input_models{rmsxy, mrx, tdmrx, parx, ldparx, tdparx};
    if (options != nullptr && !is_initialised(*options)) return report.error<XE_G13_OPTIONS_NOT_INIT>();
    if ((options != nullptr && !report.one_of("options.cfixed", options->cfixed, {FALSE, TRUE})) ||
        !report.above("nfv", nfv, 0) || !report.at_least("nseries", nseries, 1) ||
        !report.spans("tdxxy", tdxxy, "nseries", nseries) || !accepts_noise_model(report, *arimav, nxxy) ||
        (nseries > 1 &&
         (!accepts_transfer_record(report, transfv, nseries) ||
          !report.spans("tdmrx", tdmrx, "nseries - 1", nseries - 1) || !input_models.accepts(report, nseries - 1))))
        return;
    const Workspace<InputOrders> inputs(nseries - 1);
    if (!inputs) return report.out_of_memory();
    if (nseries > 1 && !take_inputs(report, *transfv, nseries - 1, nxxy, inputs)) return;
    if (!data_usable(report, "xxy", {nxxy, nseries, {xxy, tdxxy}})) return;

    // Keeps its defaults except for the three options taken over below, which are all that
    // forecasting uses from the caller.
    FitOptions in_force;
    if (options != nullptr) {
        in_force.fixes_constant = options->cfixed != FALSE;
        in_force.list = options->list != FALSE;
        if (options->outfile[0] != '\0') in_force.outfile = options->outfile;
    }
    const TransferModel model{*arimav, nseries - 1, inputs, nxxy, xxy, tdxxy, false};

    OwnOptions own;
    Xel_G13_Opt& results = options != nullptr ? *options : own;
    results.routine = const_cast<char*>("g13bjc");
    if (!provide_forecasts(model, nfv, results)) return report.out_of_memory();
    // Has to follow provide_forecasts, which sets the stride when it allocates zt itself.
    if (results.tdzt < nseries - 1) return report.error<XE_BAD_PARAM>("options.tdzt");
    FitPrinter printer(in_force);
    if (in_force.list) printer.list_forecast_options(nseries);
    if (nseries == 1 && coefficient_count(*arimav) == 0 && in_force.fixes_constant)
        return report.error<XE_INVALID_NSER>();
    if (npara != model.parameters()) return report.error<XE_NPARA_MR_MT_INCONSIST>();
    if (!future_usable(report, model, nfv)) return;
    // The model was built with its last member false, so an estimated constant is taken off here:
    // 50 degrees of freedom become 49.
    const double freedom = model.freedom() - !in_force.fixes_constant;
    // Also keeps the division for the residual variance below away from zero.
    if (freedom < 1.0) return report.error<XE_MAT_NOT_POS_DEF>();  // as an estimation would end

    // The iteration limit is 0, as run() is not called here.
    const FitRules rules{Xel_LeastSquares,          0, in_force.alpha, in_force.beta, in_force.gamma,
                         in_force.delta * precision};
    TransferFit fit(model, rules, para);
    // Three parts of nfv, and with inputs ldparx more, laid out as forecast() divides them.
    const Workspace<double> work(3 * std::ptrdiff_t{nfv} + (nseries > 1 ? ldparx : 0));
    if (!fit || !work) return report.out_of_memory();
    if (const Integer fault = fit.fit_linear_part(); fault != XE_NOERROR) return report.error(fault);
    // Must come before forecast(), which starts from the state stored here.
    fit.finish({results.zt, results.tdzt}, results.noise, results.sttf);
    // The last element belongs to the output and is overwritten; those before it are the input
    // variances that input_models reads from the same array.
    rmsxy[nseries - 1] = fit.progress.squares / freedom;
    forecast(model, input_models, para, nfv, rmsxy[nseries - 1], results, fva, fsd, work);
    report_output(printer.output, report);
    report.success();
}
