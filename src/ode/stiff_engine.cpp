/*
 * Drives the multistep integration as a state machine that never calls the user's functions:
 * advance returns a request, the caller carries it out and calls again with the same request. A
 * StiffEngine lives for one such call, and what has to last is in Xel_Stiff_State, with pending
 * naming the open request. A problem goes from begin_call through ask_for_start and start to
 * next_step. StiffStep then asks for what it needs until finish_step reports the end of the step,
 * and after_step goes on, starts afresh or stops. The calls end in finish, which hands over the
 * statistics.
 */
#include "ode/stiff_engine.hpp"

#include <cstring>

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "ode/stiff_step.hpp"

namespace xel::ode {
namespace {

constexpr Integer most_restarts = 2;  // in succession

// Where f switches to and fro, or the solution ends, iterations and error tests fail on and on while t moves by no more
// than a few hundred of the longest steps so far. A solution that becomes lively after a long rest may move it by less,
// but has little trouble.
constexpr double longest_steps = 300.0, least_longest = 1e-10;
constexpr Integer most_trouble = 10000;

// The values of call_.itask. is_legal tests the range from to_tout to one_step_within_tcrit, so
// these two have to remain the least and the largest.
enum Task : Integer {
    to_tout = 1,
    one_step = 2,
    to_step_beyond_tout = 3,
    to_tout_within_tcrit = 4,
    one_step_within_tcrit = 5
};

// Whether no y is negative, or about to become so.
bool are_amounts(Integer n, const double y[], const double yprime[])
{
    // A zero with a negative slope counts as negative already: y = 0 with yprime = -1 gives false,
    // y = 0 with yprime = 0 doesn't.
    for (Integer i = 0; i < n; ++i)
        if (y[i] < 0.0 || (y[i] == 0.0 && yprime[i] < 0.0)) return false;
    return true;
}

class StiffEngine {
public:
    StiffEngine(const StiffCall& call, Xel_Stiff_State& s, StiffResult& result)
        : call_(call),
          s_(s),
          result_(result),
          at_(call.vectors),
          settings_(call.settings),
          history_(call.yhist, call.neqmax, call.neq)
    {
    }

    StiffRequest begin_call();
    StiffRequest start();
    StiffRequest take(StiffRequest next);  // what the step in progress asks for
    StiffRequest after_step();
    StiffRequest finish(StiffResult result);

private:
    bool is_legal() const;
    bool has_legal_settings() const;
    void load_settings();
    StiffRequest begin_problem();
    StiffRequest ask_for_start(double h);
    StiffRequest next_step();
    StiffRequest ask(StiffRequest request);
    StiffRequest finish_step();
    void begin_place();
    void note_progress();
    StiffRequest go_on();
    bool takes_wish(double& h);
    StiffRequest retry();
    bool has_reached(double t) const;
    bool deliver(StiffResult& result);
    void fit_to_tcrit();

    bool within_tcrit() const { return call_.itask == to_tout_within_tcrit || call_.itask == one_step_within_tcrit; }
    StiffStep step() const { return {call_, s_}; }

    const StiffCall& call_;
    Xel_Stiff_State& s_;  // kept from call to call
    StiffResult& result_;
    const StiffVectors at_;
    StiffSettings& settings_;
    const MultistepHistory history_;
};

// ---- The beginning of a call ----

bool StiffEngine::has_legal_settings() const
{
    const bool is_start = !settings_.continues;
    if (!(call_.neq >= 1 && call_.neq <= call_.neqmax && call_.tolerances.kind >= 1 && call_.tolerances.kind <= 4))
        return false;
    // The conditions here are written as negations, so that a NaN among the settings is refused as
    // well.
    if (!(settings_.mxstep >= 0 && settings_.mxhnil >= 0 && settings_.hmax >= 0.0 && settings_.hmin >= 0.0))
        return false;
    // A first step must point towards tout. An h0 of zero passes and leaves the choice to start.
    if (is_start && !((call_.tout - call_.t) * settings_.h0 >= 0.0)) return false;
    if (call_.ny2dim != settings_.ny2dim || call_.nwkjac != settings_.nwkjac) return false;
    if (!(settings_.has_method && settings_.has_matrix)) return false;
    for (Integer i = 0; i < call_.neq; ++i)
        if (!(call_.tolerances.rtol(i) >= 0.0 && call_.tolerances.atol(i) >= 0.0)) return false;
    return true;
}

bool StiffEngine::is_legal() const
{
    const WeightedNorm norm{settings_.norm};
    if (norm != WeightedNorm::largest && norm != WeightedNorm::mean_square) return false;
    if (call_.itask < to_tout || call_.itask > one_step_within_tcrit) return false;
    const bool is_start = !settings_.continues;
    // A new problem needs a direction, which tout == t doesn't give. A later call needs a state
    // that load_settings has marked with its tag.
    if (is_start ? !(call_.tout != call_.t) : std::strcmp(s_.tag, "D02NMX") != 0) return false;
    if (!has_legal_settings()) return false;
    // tcrit must not lie before tout.
    return !within_tcrit() || (settings_.tcrit - call_.tout) * (call_.tout - (is_start ? call_.t : s_.tcur)) >= 0.0;
}

StiffRequest StiffEngine::begin_call()
{
    if (!settings_.continues) s_.tag[0] = '\0';  // whatever was there before
    if (!is_legal()) return finish(StiffResult::illegal);
    // Counts the steps of this call only; mxstep and the tasks of one step depend on that, while
    // n_steps runs on over the whole problem.
    s_.n_call_steps = 0;
    if (!settings_.continues) return begin_problem();
    begin_place();
    return go_on();
}

void StiffEngine::load_settings()
{
    // Clears the whole state, so the tag and all the settings have to come after it.
    s_ = {};
    std::strcpy(s_.tag, "D02NMX");
    s_.norm = settings_.norm;
    s_.method = settings_.method;
    s_.qmax = settings_.qmax;
    s_.functional = settings_.functional;
    s_.alt_test = settings_.alt_test;
    std::copy_n(settings_.constants, 6, s_.constants);
    s_.hmin = settings_.hmin;
    // A limit of zero means none. The largest double stands for it, so that later comparisons need
    // no special case.
    s_.hmax = settings_.hmax > 0.0 ? settings_.hmax : largest_double;
}

StiffRequest StiffEngine::begin_problem()
{
    load_settings();
    s_.tcur = call_.t;
    begin_place();
    double h0 = settings_.h0;
    // A wished size replaces h0, and the limits below then apply to it as well.
    if (!takes_wish(h0)) return finish(StiffResult::illegal);
    s_.first_bound = std::fabs(call_.tout - call_.t);
    s_.longest = least_longest * s_.first_bound;  // or tiny steps from the start on would seem to lead somewhere
    if (within_tcrit()) {
        const double rest = settings_.tcrit - call_.t;
        s_.hmax = std::min(s_.hmax, std::max(std::fabs(rest), precision));
        // The first steps are measured against this smaller bound when finish_step counts the
        // steps at the limit.
        s_.first_bound = std::min(first_part * std::fabs(rest), s_.hmax);
        if (std::fabs(h0) > std::fabs(rest)) h0 = rest;
    }
    std::copy_n(call_.y, call_.neq, history_.column(0));
    std::fill_n(at_.kinds, call_.neq, 1.0);
    return ask_for_start(h0);
}

StiffRequest StiffEngine::ask_for_start(double h)
{
    s_.h = h;
    // Column 0 of the history holds the solution. After a failed step y may hold something else,
    // and the slopes have to belong to the solution.
    std::copy_n(history_.column(0), call_.neq, call_.y);
    // Weights that can't be formed are bad input before the first step, but later a solution that
    // has reached zero.
    if (set_weights(call_.neq, call_.tolerances, call_.y, at_.weights) != 0)
        return finish(s_.n_steps == 0 ? StiffResult::illegal : StiffResult::zero_weight);
    return ask(StiffRequest::first_slopes);
}

// Begins at order 1 from the solution and its derivative.
StiffRequest StiffEngine::start()
{
    if (call_.ires == 2) return finish(StiffResult::stopped_by_residual);
    const double* const y = history_.column(0);
    // The caller must not alter y while it computes the slopes; a change of a component, times its
    // weight, of precision or more is refused.
    const double changed =
        largest_of(call_.neq, [&](std::ptrdiff_t i) { return (call_.y[i] - y[i]) * at_.weights[i]; });
    if (changed >= precision) return finish(StiffResult::illegal);
    std::copy_n(at_.residual, call_.neq, call_.yprime);
    if (!all_finite(call_.neq, call_.yprime)) return finish(StiffResult::no_convergence);
    if (s_.n_steps == 0) s_.has_amounts = are_amounts(call_.neq, y, call_.yprime);

    double h = s_.h;
    // Zero means that neither the caller nor a wish has given a size.
    if (h == 0.0)
        h = first_step(call_.neq, s_.tcur, call_.tout, call_.y, call_.yprime, at_.weights, call_.tolerances,
                       WeightedNorm{s_.norm});
    if (!(h != 0.0)) return finish(StiffResult::illegal);
    // A start at order 1 has to be short: a hundredth of hmax at most, and at the very beginning
    // also 100 sqrt(precision), about 1e-6 if precision is near 1e-16. A restart after some steps
    // is free of the second bound. The shortest step of StiffStep goes before both.
    double size = std::min(std::fabs(h), 0.01 * s_.hmax);
    if (s_.n_steps == 0) size = std::min(size, 100.0 * std::sqrt(precision));
    step().start(std::copysign(std::max(size, step().shortest()), h));
    return next_step();
}

// ---- Steps ----

StiffRequest StiffEngine::next_step()
{
    // An mxstep of zero sets no limit.
    if (settings_.mxstep > 0 && s_.n_call_steps >= settings_.mxstep) return finish(StiffResult::many_steps);
    if (s_.trouble >= most_trouble) return finish(StiffResult::no_convergence);
    if (set_weights(call_.neq, call_.tolerances, history_.column(0), at_.weights) != 0)
        return finish(StiffResult::zero_weight);
    // The norm measures y in units of the tolerances, so a value above 1 means that rounding alone
    // exceeds them. The doubled value goes back to the caller in settings_.tolsf. A NaN ends here
    // too.
    s_.tolsf = precision * step().norm(history_.column(0));
    if (!(s_.tolsf <= 1.0)) {
        s_.tolsf *= 2.0;
        return finish(s_.n_steps == 0 ? StiffResult::accuracy_at_start : StiffResult::accuracy);
    }
    return take(step().begin());
}

// No request means that the step is over, one way or the other, and s_.step_result says how.
StiffRequest StiffEngine::take(StiffRequest next) { return next != StiffRequest::none ? ask(next) : finish_step(); }

StiffRequest StiffEngine::ask(StiffRequest request)
{
    // advance accepts only this request as the next answer. The time, step and l0 are copied out
    // for the caller, who may need them to form the matrix, and ires is reset so that an old
    // signal doesn't count again.
    s_.pending = static_cast<Integer>(request);
    settings_.t_wanted = s_.tcur;
    settings_.h = s_.h;
    settings_.l0 = s_.l0;
    call_.ires = 1;
    return request;
}

StiffRequest StiffEngine::finish_step()
{
    const StepEnding ending{s_.step_result};
    switch (ending) {
        case StepEnding::success:
            // A proposal that the caller may replace before it answers step_end; after_step acts
            // on what it finds then.
            call_.iact = after_step::go_on;
            note_progress();
            count(s_.n_call_steps);
            // The first two steps are compared with first_bound if that is smaller. If the count
            // equals n_steps at the end, the limit has set the size throughout, and deliver
            // reports success_at_limit.
            if (std::fabs(s_.hu) >= (s_.n_steps > 2 ? s_.hmax : std::min(s_.hmax, s_.first_bound)))
                count(s_.n_at_limit);
            break;
        case StepEnding::error_tests:
        case StepEnding::no_convergence:
            call_.iact = after_step::retry;
            break;
        case StepEnding::stopped:
            return finish(StiffResult::stopped_by_residual);
        case StepEnding::no_residual:
            return finish(StiffResult::no_residual);
        default:
            return finish(StiffResult::singular_matrix);
    }
    // At the end of a step, even a failed one, the caller sees the solution in y and the limits in
    // the settings, where it may change them.
    std::copy_n(history_.column(0), call_.neq, call_.y);
    settings_.last_order = s_.order_last;
    settings_.hu = s_.hu;
    settings_.hmin_now = s_.hmin;
    settings_.hmax_now = s_.hmax;
    return ask(StiffRequest::step_end);
}

// A place is where t stood when the counts of restarts and trouble were last cleared. next_step
// gives up if the trouble grows too large before t has left it.
void StiffEngine::begin_place()
{
    s_.place = s_.tcur;
    s_.restarts = s_.trouble = 0;
}

void StiffEngine::note_progress()
{
    s_.restarts = 0;
    // A success makes up for one trouble, but not below zero, so good steps can't be saved up
    // against later ones.
    s_.trouble = std::max(s_.trouble - 1, 0);
    s_.longest = std::max(s_.longest, std::fabs(s_.hu));
    // If the longest step so far is 0.01, t has to move by more than 3 to begin a new place.
    if (std::fabs(s_.tcur - s_.place) > longest_steps * s_.longest) begin_place();
}

StiffRequest StiffEngine::after_step()
{
    switch (call_.iact) {
        case after_step::stop:
            return finish(StiffResult::stopped);
        case after_step::retry:
            return retry();
        case after_step::restart:
            return ask_for_start(s_.h);
        case after_step::new_step:
        case after_step::new_limits:
            if (!(settings_.hmax_now >= 0.0)) return finish(StiffResult::illegal);
            // The limits come before the new size, so that set_size finds them in force.
            s_.hmin = settings_.hmin_now;
            s_.hmax = settings_.hmax_now > 0.0 ? settings_.hmax_now : largest_double;
            if (call_.iact == after_step::new_step) step().set_size(settings_.h);
            return go_on();
        case after_step::go_on:
            return go_on();
        default:
            return finish(StiffResult::illegal);
    }
}

// A fresh start with a much smaller step may get over the place.
StiffRequest StiffEngine::retry()
{
    const bool error_tests = StepEnding{s_.step_result} == StepEnding::error_tests;
    // With two restarts allowed and s_.h at 1e-3 after the failure, the fresh starts ask for 1e-4
    // and, if s_.h is still that, 1e-5. The third failure in succession ends the call, and its
    // kind decides the result.
    if (s_.restarts == most_restarts)
        return finish(error_tests ? StiffResult::failed_error_tests : StiffResult::no_convergence);
    ++s_.restarts;
    return ask_for_start(0.1 * s_.h);
}

StiffRequest StiffEngine::go_on()
{
    StiffResult result = StiffResult::success;
    // Comes before a further step, since the last one may already have passed tout.
    if (deliver(result)) return finish(result);
    double h = s_.h;
    if (!takes_wish(h)) return finish(StiffResult::illegal);
    if (h != s_.h) step().set_size(h);
    // After the wish, so that a wished size can't carry the step past tcrit.
    if (within_tcrit()) fit_to_tcrit();
    return next_step();
}

// The size that the caller wants for the next step, in the direction of the integration. False if it can't be one.
bool StiffEngine::takes_wish(double& h)
{
    if (settings_.wish != StiffSettings::wish_for_size) return true;
    // Cleared at once, even if the size is refused, so a wish holds for a single step.
    settings_.wish = StiffSettings::no_wish;
    const double size = std::fabs(settings_.wished_size);
    if (!(size > 0.0 && std::isfinite(size))) return false;
    // At a start there is no step yet whose sign could give the direction.
    h = std::copysign(size, !settings_.continues ? call_.tout - call_.t : s_.h);
    return true;
}

// The last step ends at tcrit, and the one before it is no longer than that.
void StiffEngine::fit_to_tcrit()
{
    const double rest = settings_.tcrit - s_.tcur, ahead = std::fabs(call_.tout - s_.tcur);
    // Precision keeps the limit above zero when nothing is left of the range.
    s_.hmax = std::min(s_.hmax, std::max(std::min(std::fabs(rest), ahead), precision));
    // Multiplying by h makes the comparisons hold in both directions. With 1.0 left, h = 1.2
    // becomes 1.0, and h = 0.6 becomes 0.5, which gives two equal steps instead of 0.6 and a short
    // rest of 0.4.
    const bool reaches = (s_.tcur + s_.h - settings_.tcrit) * s_.h >= 0.0;
    const bool nearly_reaches = (s_.tcur + 2.0 * s_.h - settings_.tcrit) * s_.h >= 0.0;
    if (reaches) step().set_size(rest);
    else if (nearly_reaches) step().set_size(0.5 * rest);
    s_.aims_at_tcrit = reaches;
}

// ---- The end of a call ----

bool StiffEngine::has_reached(double t) const
{
    // The sign of hu covers both directions, and the slack is relative to t: for t = 2 a tcur that
    // is short by 20 times precision still counts as there.
    return (s_.tcur - t) * s_.hu >= -10.0 * precision * std::fabs(t * s_.hu);
}

// Whether the task is done; then t and y return what was asked for.
bool StiffEngine::deliver(StiffResult& result)
{
    const bool to_a_step = call_.itask != to_tout && call_.itask != to_tout_within_tcrit;
    const bool one = call_.itask == one_step || call_.itask == one_step_within_tcrit;
    const bool at_tcrit = within_tcrit() && s_.tcur == settings_.tcrit;
    // For the tasks with a tout any earlier step of the problem will do, so a later call may be
    // answered by interpolation without a new step. A task of one step needs one in this call,
    // unless tcrit has been reached.
    const bool is_done = one ? s_.n_call_steps > 0 || at_tcrit : s_.n_steps > 0 && has_reached(call_.tout);
    if (!is_done) return false;

    const StepEnd end{call_.yhist, call_.neqmax, s_.tcur, s_.h, s_.hu, s_.order_last};
    // A tout before the last step can't be interpolated. The function still returns true to end
    // the call, and finish then replaces t and y by the current ones.
    if (!one && !lies_in_step(end, call_.tout)) result = StiffResult::illegal;
    call_.t = to_a_step ? s_.tcur : call_.tout;
    if (to_a_step) std::copy_n(history_.column(0), call_.neq, call_.y);
    else interpolate(end, call_.neq, call_.tout, 0, s_.method, nullptr, call_.y);
    if (!one && result == StiffResult::success && s_.n_at_limit == s_.n_steps) result = StiffResult::success_at_limit;
    return true;
}

StiffRequest StiffEngine::finish(StiffResult result)
{
    result_ = result;
    s_.pending = 0;
    // Without the tag the state was never loaded, so neither the history nor the counters may be
    // copied out.
    if (std::strcmp(s_.tag, "D02NMX") != 0) return StiffRequest::none;

    const bool delivered = result == StiffResult::success || result == StiffResult::success_at_limit;
    if (!delivered) {
        call_.t = s_.tcur;
        std::copy_n(history_.column(0), call_.neq, call_.y);
    }
    settings_.last_step = s_.hu;
    settings_.next_step = s_.h;
    settings_.reached = s_.tcur;
    settings_.tolsf = s_.tolsf;
    // Set after failures as well: the next call goes on from this state unless the caller sets up
    // a new problem.
    settings_.continues = true;
    call_.istat[1] = s_.n_steps;
    call_.istat[2] = s_.n_residuals;
    call_.istat[3] = s_.n_jacobians;
    call_.istat[4] = s_.order_last;
    call_.istat[5] = s_.order;
    call_.istat[6] = s_.n_solves;
    if (!delivered) {
        const auto error = [this](std::ptrdiff_t i) { return std::fabs(at_.correction[i] * at_.weights[i]); };
        // The component with the largest weighted correction, counted from 1; of equal ones the
        // first. Sizes of 0.2, 4 and 1 give 2.
        Integer worst = 0;
        for (Integer i = 1; i < call_.neq; ++i)
            if (error(i) > error(worst)) worst = i;
        call_.istat[8] = worst + 1;
    }
    return StiffRequest::none;
}

}  // namespace

StiffRequest advance(const StiffCall& call, Xel_Stiff_State& s, StiffRequest answered, StiffResult& result)
{
    // Cheap to build anew each time, as it holds references and views but no progress of its own.
    StiffEngine engine(call, s, result);
    if (answered == StiffRequest::none) return engine.begin_call();
    // An answer to another request would make the step read arrays that the caller hasn't filled.
    if (static_cast<Integer>(answered) != s.pending) return engine.finish(StiffResult::illegal);
    switch (answered) {
        case StiffRequest::first_slopes:
            return engine.start();
        case StiffRequest::slopes:
            return engine.take(StiffStep(call, s).take_slopes());
        case StiffRequest::column:
            return engine.take(StiffStep(call, s).take_column());
        case StiffRequest::matrix:
            return engine.take(StiffStep(call, s).take_matrix());
        case StiffRequest::step_end:
            return engine.after_step();
        case StiffRequest::none:
            break;
    }
    return engine.finish(StiffResult::illegal);
}

}  // namespace xel::ode
