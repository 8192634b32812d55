/*
 * Searches for the coefficients of a noise model and of inputs by damped steps, with the linear
 * unknowns fitted again at each trial. The caller's values are copied into unknowns_, a step is
 * built in trial_, and it is swapped in if its objective is lower; evaluate then writes the
 * parameters back. The residuals in series_ are shared: fit_linear leaves those of its unknowns
 * there and the objective is taken from them, so that the two must follow each other for the same
 * point. The results are read from unknowns_ after the search.
 */
#include "stats/timeseries/transfer_fit.hpp"

#include <algorithm>
#include <cmath>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "stats/timeseries/stable_steps.hpp"

namespace xel::stats {

// model, rules and parameters are held by reference or pointer and must outlive the fit. Under
// Xel_Marginal the determinant covers the constant and the weights of simple inputs besides the
// earlier noise, otherwise the earlier noise alone.
TransferFit::TransferFit(const TransferModel& model, const FitRules& rules, double parameters[])
    : model_(model),
      rules_(rules),
      parameters_(parameters),
      layout_(model),
      series_(model, layout_, parameters[model.parameters() - 1]),
      linear_(rules.criterion == Xel_Marginal ? layout_.past : layout_.constant),
      stepped_(layout_.count - layout_.transfers),
      steps_(stepped_, rules.damping, rules.damping_factor),
      equations_(model, layout_, series_, is_likelihood(), linear_, steps_),
      memory_(array(unknowns_, layout_.count), array(trial_, layout_.count), array(change_, layout_.count),
              array(noise_, model.count), array(work_, model.parameters()), array(kinds_, model.parameters()),
              array(inputs_, model.parameters()), array(places_, model.parameters()))
{
    if (!memory_) return;
    std::fill_n(unknowns_, layout_.count, 0.0);
    name_parameters();
    for (std::ptrdiff_t j = 0; j < model.parameters(); ++j)
        if (places_[j] >= 0) unknowns_[places_[j]] = parameters_[j];
    // Where the data don't tell what an input was before its first value, it was the same.
    layout_.for_each_input(model, [&](Integer i, std::ptrdiff_t, std::ptrdiff_t past_at) {
        std::fill_n(unknowns_ + past_at, model.inputs[i].past(), model.observation(0, i));
    });
}

// Walks the parameters in the caller's order, which is noise, inputs, constant, and notes where
// each stands among the unknowns. The order there differs: the constant and the simple weights
// come before the other coefficients.
void TransferFit::name_parameters()
{
    std::ptrdiff_t j = 0;
    const auto name = [&](std::ptrdiff_t place, Integer kind, Integer input) {
        places_[j] = place;
        kinds_[j] = kind;
        inputs_[j++] = input;
    };
    std::ptrdiff_t place = layout_.noise;
    Integer kind = 0;
    for (const Integer order : {model_.noise.p, model_.noise.q, model_.noise.bigp, model_.noise.bigq}) {
        // Counted for an empty polynomial too: with p = 0 and q = 1 the only theta is still of
        // kind 2.
        ++kind;
        for (Integer k = 0; k < order; ++k) name(place++, kind, 0);
    }
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const InputOrders& input = model_.inputs[i];
        for (std::ptrdiff_t k = 0; k < input.parameters(); ++k)
            name(at + k, input.kind == InputOrders::simple ? 5 : k < input.weights() ? 6 : 7, i + 1);
    });
    name(model_.estimates_constant ? layout_.constant : -1, 8, 0);
}

void TransferFit::copy_parameters()
{
    for (std::ptrdiff_t j = 0; j < model_.parameters(); ++j)
        if (places_[j] >= 0) parameters_[j] = unknowns_[places_[j]];
}

// ---- Stages ----

Integer TransferFit::start()
{
    if (const Integer fault = keep_stable(unknowns_); fault != XE_NOERROR) return fault;
    // With no iterations allowed, the given coefficients stay as they are.
    if (rules_.max_iter > 0) take_off_edge(unknowns_);
    if (!equations_.fit_linear(unknowns_, linear_, log_determinant_)) return XE_SOLUTION_FAIL_CONV;
    // What else is linear is fitted in a first pass of its own.
    progress.iteration = linear_ == layout_.transfers ? 0 : -1;
    return XE_NOERROR;
}

Integer TransferFit::evaluate()
{
    const SeasonalFilter f = series_.filter(unknowns_);
    series_.find_residuals(f, unknowns_);
    progress.squares = f.product(series_.residuals(), series_.residuals());
    progress.objective = equations_.objective(f, log_determinant_);
    copy_parameters();
    return squares_are_in_range(f) ? XE_NOERROR : XE_SOLUTION_FAIL_CONV;
}

// The squares of a perfect fit are 0, as are those of tiny residuals, which tell nothing.
bool TransferFit::squares_are_in_range(const SeasonalFilter& f) const
{
    // Residuals of 1e-200 have squares of 1e-400, which a double rounds to 0. Such a sum is
    // refused, while one from residuals that are all exactly 0 passes.
    const double* const a = series_.residuals().a;
    return is_finite(progress.squares) && (std::fabs(progress.squares) >= smallest ||
                                           std::all_of(a, a + f.length(), [](double x) { return x == 0.0; }));
}

Integer TransferFit::advance()
{
    // The pass from -1 to 0 takes no step: it fits the rest of the linear unknowns at the same
    // coefficients.
    if (progress.iteration < 0) {
        ++progress.iteration;
        return equations_.fit_linear(unknowns_, layout_.transfers, log_determinant_) ? XE_NOERROR
                                                                                     : XE_SOLUTION_FAIL_CONV;
    }
    if (converged_ && leaves_edge()) return XE_NOERROR;
    // Asked before the iterations are counted, so that a search that converged on its last step
    // isn't reported as a failure.
    ended_ = has_ended();
    if (ended_) return XE_NOERROR;
    if (progress.iteration > rules_.max_iter) {
        progress.iteration = rules_.max_iter;
        return XE_ITER_FAIL_NIT;
    }
    if (!equations_.form(unknowns_, progress.squares)) return XE_SOLUTION_FAIL_CONV;

    Integer fault = XE_NOERROR;  // of the last trial; none if it merely wasn't lower
    while (!steps_.is_exhausted()) {
        double log_determinant = 0.0;
        fault = find_step() ? keep_stable(trial_) : XE_SOLUTION_FAIL_CONV;
        // keep_stable has already restrained the coefficients at fault, so the others keep their
        // damping.
        if (fault == XE_ARIMA_TEST_FAILED || fault == XE_DELTA_TEST_FAILED) continue;
        if (fault == XE_NOERROR && !equations_.fit_linear(trial_, layout_.transfers, log_determinant))
            fault = XE_SOLUTION_FAIL_CONV;
        if (fault == XE_NOERROR) {
            const double found = equations_.objective(series_.filter(trial_), log_determinant);
            if (found < progress.objective) {
                // Before take_step, which lowers the damping that this verdict looks at.
                converged_ = has_converged(found);
                take_step(log_determinant);
                return XE_NOERROR;
            }
        }
        steps_.damp_more();
    }
    ended_ = !leaves_edge();  // where no step leads any lower
    return ended_ ? fault : XE_NOERROR;
}

Integer TransferFit::fit_linear_part()
{
    Integer fault = start();
    if (fault == XE_NOERROR && progress.iteration < 0) fault = advance();
    return fault == XE_NOERROR ? evaluate() : fault;
}

// ---- Verdicts ----

bool TransferFit::has_ended() const { return converged_ || rules_.max_iter == 0 || stepped_ == 0; }

bool TransferFit::take_off_edge(double unknowns[])
{
    bool was_near = false;
    if (is_likelihood())
        layout_.for_each_noise_polynomial(model_, [&](std::ptrdiff_t place, Integer order) {
            // The call stands first, so that || can't skip it once an earlier polynomial was near
            // the edge.
            was_near = stats::take_off_edge(order, unknowns + place, work_) || was_near;
        });
    return was_near;
}

// The likelihood has no slope across the edge of a moving average, so that a search may end there on a saddle.
bool TransferFit::leaves_edge()
{
    std::copy_n(unknowns_, layout_.count, trial_);
    double log_determinant = 0.0;
    if (!take_off_edge(trial_) || !equations_.fit_linear(trial_, layout_.transfers, log_determinant) ||
        !(equations_.objective(series_.filter(trial_), log_determinant) < progress.objective))
        return false;
    take_step(log_determinant);
    // Otherwise has_ended would stop the search at the new point.
    converged_ = false;
    return true;
}

// The trial, of which the linear unknowns are still to be fitted.
bool TransferFit::find_step()
{
    if (!steps_.find()) return false;
    // steps_ knows nothing of the linear unknowns, so their change is 0 when join gets it;
    // fit_linear settles them afterwards.
    std::fill_n(change_, layout_.transfers, 0.0);
    std::copy_n(steps_.step(), stepped_, change_ + layout_.transfers);
    equations_.join(layout_.count, Strided<double>(change_ + layout_.constant));
    for (std::ptrdiff_t j = 0; j < layout_.count; ++j) trial_[j] = unknowns_[j] + change_[j];
    step_is_whole_ = true;
    // take_stable_step sets the trial's noise coefficients in place of the plain sums above. If
    // one of these steps isn't whole, the trial can't count as convergence.
    if (is_likelihood())
        layout_.for_each_noise_polynomial(model_, [&](std::ptrdiff_t place, Integer order) {
            if (!take_stable_step(order, unknowns_ + place, change_ + place, trial_ + place)) step_is_whole_ = false;
        });
    return true;
}

// The first fault. The next steps of coefficients that are at fault are shorter, while others go on.
Integer TransferFit::keep_stable(const double unknowns[])
{
    Integer first_fault = XE_NOERROR;
    const auto check = [&](std::ptrdiff_t place, Integer order, bool may_touch_edge, Integer fault) {
        std::copy_n(unknowns + place, order, work_);
        const Stability found = find_stability(order, rules_.margin, work_);
        if (found == Stability::inside || (found == Stability::on_boundary && may_touch_edge)) return;
        if (first_fault == XE_NOERROR) first_fault = fault;
        // steps_ counts from the first stepped unknown: with transfers = 10, a polynomial at 14 is
        // at 4 there.
        steps_.restrain(place - layout_.transfers, order);
    };
    bool is_regressive = true;
    layout_.for_each_noise_polynomial(model_, [&](std::ptrdiff_t place, Integer order) {
        check(place, order, is_regressive, XE_ARIMA_TEST_FAILED);
        is_regressive = !is_regressive;
    });
    layout_.for_each_input(model_, [&](Integer i, std::ptrdiff_t at, std::ptrdiff_t) {
        const InputOrders& input = model_.inputs[i];
        if (input.kind != InputOrders::simple) check(at + input.weights(), input.p, true, XE_DELTA_TEST_FAILED);
    });
    return first_fault;
}

// A step that was cut short, at the edge or by damping as strong as the equations, gains little anywhere.
bool TransferFit::has_converged(double objective) const
{
    // progress.objective is still that from before the step. From 200 to 199 the gain is 1 - 0.995
    // = 0.005, which ends the search if convergence is 0.01 but not if it is 0.001.
    return step_is_whole_ && steps_.strongest_damping() < 1.0 &&
           1.0 - objective / progress.objective < rules_.convergence;
}

void TransferFit::take_step(double log_determinant)
{
    // Only the pointers change places; parameters_ and progress.objective lag behind until the
    // next evaluate.
    std::swap(unknowns_, trial_);
    log_determinant_ = log_determinant;
    steps_.damp_less();
    ++progress.iteration;
}

// ---- Results ----

// A coefficient of the season shows only where values are that many seasons apart.
bool TransferFit::seasons_are_told() const
{
    // With s = 12, bigp = 1 and bigq = 1 there must be more than 24 differenced values, so 25 will
    // do. The products are formed as ptrdiff_t, lest they overflow a narrower Integer.
    const Xel_ArimaOrders& o = model_.noise;
    return model_.differenced() > std::ptrdiff_t{o.s} * (std::ptrdiff_t{o.bigp} + o.bigq);
}

bool TransferFit::find_errors(double sd[], const MatrixView<double>& correlations)
{
    // At iteration -1 some linear unknowns haven't been fitted yet. The negated comparison turns
    // away a NaN as well as 0.
    if (progress.iteration < 0 || !(model_.freedom() > 0.0) || !seasons_are_told()) return false;
    const MatrixView<const double> inverse = equations_.invert(unknowns_);
    if (inverse.first == nullptr) return false;

    const std::ptrdiff_t first = layout_.constant;
    const double variance = progress.squares / model_.freedom();
    for (std::ptrdiff_t i = 0; i < model_.parameters(); ++i) {
        const std::ptrdiff_t at = places_[i] - first;
        sd[i] = places_[i] < 0 ? 0.0 : std::sqrt(inverse(at, at) * variance);
        for (std::ptrdiff_t j = 0; j < model_.parameters(); ++j) {
            const std::ptrdiff_t other = places_[j] - first;
            // Tested first, since a fixed constant's index into the inverse is negative.
            if (places_[i] < 0 || places_[j] < 0) correlations(i, j) = 0.0;
            else if (i == j) correlations(i, j) = 1.0;
            else correlations(i, j) = inverse(at, other) / std::sqrt(inverse(at, at) * inverse(other, other));
        }
    }
    return true;
}

void TransferFit::copy_residuals(double to[]) const
{
    // Found anew, since a trial that wasn't taken may have left its own residuals in series_.
    series_.find_residuals(series_.filter(unknowns_), unknowns_);
    std::copy_n(series_.residuals().a + model_.earlier(), model_.differenced(), to);
}

void TransferFit::finish(const MatrixView<double>& responses, double noise[], double state[])
{
    const Xel_ArimaOrders& o = model_.noise;
    const std::ptrdiff_t n = model_.count, season = o.s;
    series_.find_noise(unknowns_, noise, &responses);
    for (Integer i = 0; i < model_.input_count; ++i) {
        const InputOrders& input = model_.inputs[i];
        if (input.kind == InputOrders::simple) continue;
        const std::ptrdiff_t lag = std::ptrdiff_t{input.b} + input.q;
        // With 3 values and a lag of 5, t starts at -2, and the two places before the series get
        // 0.
        for (std::ptrdiff_t t = n - lag; t < n; ++t) *state++ = t < 0 ? 0.0 : model_.observation(t, i);
        for (std::ptrdiff_t t = n - input.p; t < n; ++t) *state++ = t < 0 ? 0.0 : responses(t, i);
    }
    std::copy_n(noise, n, noise_);
    model_.take_differences(noise_);
    // A short series has its estimated past before it.
    const std::ptrdiff_t w = model_.differenced();
    const double constant = series_.constant(unknowns_);
    // The earlier noise is held without the constant, which is added here to match noise_. With w
    // = 10, a season of 12 and bigp = 1, t starts at -2 and takes the last two of the earlier
    // values.
    for (std::ptrdiff_t t = w - season * o.bigp; t < w; ++t)
        *state++ = t < 0 ? unknowns_[model_.earlier() + t] + constant : noise_[t];
    state = std::copy_n(noise_ + w, n - w, state);

    // The noise after its seasonal polynomials, and the residuals.
    const SeasonalFilter f = series_.filter(unknowns_);
    series_.find_residuals(f, unknowns_);
    double* const u = series_.scratch(0).y;
    // The earlier noise and the series form one run, so that the polynomials reach back across the
    // start.
    double* const rest = std::copy_n(unknowns_, model_.earlier(), u);
    for (std::ptrdiff_t t = 0; t < w; ++t) rest[t] = noise_[t] - constant;
    const double* const seasonal = unknowns_ + layout_.noise + o.p + o.q;
    Polynomial{seasonal, o.bigp, season}.multiply(f.length(), u);
    Polynomial{seasonal + o.bigp, o.bigq, season}.divide(f.length(), u);
    // Long enough for the p lags and for those of the seasonal moving average alike: with p = 2, a
    // season of 12 and bigq = 1, the last 12 values are kept.
    const std::ptrdiff_t kept = std::max(std::ptrdiff_t{o.p}, season * o.bigq);
    state = std::copy_n(u + f.length() - kept, kept, state);
    std::copy_n(series_.residuals().a + f.length() - o.q, o.q, state);
}

}  // namespace xel::stats
