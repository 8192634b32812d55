/*
 * Runs the integration as a sequence of questions: control goes back to the caller whenever a
 * value of f or of an event function is needed, and returns with the answer. advance() builds a
 * new AdamsEngine for every answer, so whatever must survive a question lies in the caller's
 * record, reached through the references in AdamsCall. take() resumes at the place that the
 * answered request belongs to. Between steps, control runs from the event search through go_on(),
 * which either ends the call or takes a step, and after_step() leads back to the search.
 */
#include "ode/adams_engine.hpp"

#include "frame/machine.hpp"
#include "ode/adams_step.hpp"

namespace xel::ode {
namespace {

constexpr double four_eps = 4.0 * precision;
// Stability keeps the steps short where a problem is stiff, and short steps need no high order: so many steps in
// succession with at most this one.
constexpr Integer stiff_run = 50, stiff_order = 4;

// Lets the event search evaluate the solution anywhere in the last step without asking for f.
void look_inside(double t, double y[], double yp[], Integer neqf, double x, const double yy[], const double p[],
                 const double phi[], const Xel_Adams_Step* method)
{
    interpolate(step_end(x, yy, p, phi, neqf, *method), t, neqf, y, yp);
}

// One object lives for a single answer. Its constructor only ties the record's parts to the search
// and the step; t_wanted_ and k_wanted_ start at 0 each time and carry the question out.
class AdamsEngine {
public:
    AdamsEngine(const AdamsCall& call, AdamsEnding& ending)
        : c_(call),
          m_(call.method),
          i_(call.info),
          at_(call.at),
          ending_(ending),
          inside_{static_cast<Integer>(at_.n), call.tcurr, at_.y, at_.predicted, at_.phi, look_inside, m_},
          found_{call.t, call.y, at_.yp_out, call.root_index, call.root_kind, call.record.zf_flag},
          search_(call.events, inside_, call.tout, found_, i_, call.record.root_zero, call.record.root_scan),
          now_{call.tcurr, call.hnext, call.tolfac, call.nsucc, call.nfail, call.record.crash},
          step_(at_, now_, m_, call.record.step_saved, call.record.start_state)
    {
    }

    AdamsQuestion run(AdamsRequest answered, double value)
    {
        const AdamsRequest request = take(answered, value);
        return {request, t_wanted_, k_wanted_};
    }

private:
    AdamsRequest take(AdamsRequest answered, double value);
    AdamsRequest begin();
    AdamsRequest start();
    AdamsRequest read_events();
    AdamsRequest judge_first_events();
    AdamsRequest begin_pass();
    AdamsRequest search_last_step();
    AdamsRequest after_search(AdamsRequest request);
    AdamsRequest go_on();
    // The factor t_dir makes one test serve both directions. Going down from 0 with tout = -2 and
    // tcurr = -3, (-3 + 2) * -1 = 1, so tout is reached.
    bool has_reached_tout() const { return (c_.tcurr - c_.tout) * i_.t_dir >= 0.0; }
    // took_step stays set until the step has been reported, which keeps a step from being handed
    // out twice.
    bool owes_a_step() const { return m_.single_step && m_.took_step; }
    bool is_next_to_tcrit() const { return m_.crit && std::fabs(c_.tcrit - c_.tcurr) < four_eps * std::fabs(c_.tcurr); }
    bool has_tried_too_often() const { return m_.n_attempts > c_.max_step; }
    AdamsRequest report_many_steps();
    AdamsRequest deliver_tout();
    AdamsRequest extrapolate();
    AdamsRequest ask_event_at_end(Integer k);
    AdamsRequest take_event_at_end(double value);
    void limit_step();
    bool set_weights();
    AdamsRequest after_step(AdamsRequest request);

    AdamsRequest ask(AdamsRequest request, double t)
    {
        t_wanted_ = t;
        return request;
    }
    AdamsRequest end(AdamsEnding ending)
    {
        ending_ = ending;
        m_.told = c_.t;
        // Negative codes are the endings that interrupt the integration. After one of them,
        // start_code must be set again before going on, or begin() starts from scratch.
        if (static_cast<Integer>(ending) < 0) m_.start_code = start_code::failed;
        return AdamsRequest::none;
    }
    // Returns the solution at the end of the last step.
    AdamsRequest end_at_step(AdamsEnding ending)
    {
        std::copy_n(at_.y, at_.n, c_.y);
        std::copy_n(at_.yp, at_.n, at_.yp_out);
        c_.t = c_.tcurr;
        return end(ending);
    }

    const AdamsCall& c_;      // the arguments of the call
    Xel_Adams_Step& m_;       // the method's coefficients and settings
    Xel_Adams_Events& i_;     // what is known of the events
    const AdamsVectors& at_;  // the vectors of the integration
    AdamsEnding& ending_;
    const EventStep inside_;
    const EventResults found_;
    EventSearch search_;
    const AdamsScalars now_;
    AdamsStep step_;
    double t_wanted_ = 0.0;
    Integer k_wanted_ = 0;
};

AdamsRequest AdamsEngine::take(AdamsRequest answered, double value)
{
    switch (answered) {
        case AdamsRequest::none:
            return begin();
        case AdamsRequest::slopes:
            return start();
        case AdamsRequest::all_events:
            return judge_first_events();
        case AdamsRequest::all_events_ahead:
            // The values just read are those of the new functions, so the next call need not ask
            // for them again.
            i_.g_altered = FALSE;
            return after_search(search_.take_all());
        case AdamsRequest::event:
            return after_search(search_.take(value));
        // Follows extrapolate(). The event functions at tout are read one at a time, starting with
        // index 0.
        case AdamsRequest::slopes_beyond:
            return i_.roots_on ? ask_event_at_end(0) : end(AdamsEnding::within_step);
        case AdamsRequest::event_at_end:
            return take_event_at_end(value);
        // The remaining requests come from the step itself, which gets its own answer back.
        default:
            return after_step(step_.go_on(answered, t_wanted_));
    }
}

// ---- The beginning of a call ----

AdamsRequest AdamsEngine::begin()
{
    // A continued integration keeps its coefficients, step size and position; the rest of this
    // method would wipe them out.
    if (m_.start_code == start_code::going_on) return read_events();

    // Three square roots give the eighth root of precision, so the powers 4, 6 and 7 below are
    // precision to the 1/2, 3/4 and 7/8.
    const double root = std::sqrt(std::sqrt(std::sqrt(precision)));
    i_.eps_safe = smallest;
    i_.eps_mach = precision;
    i_.eps_4 = four_eps;
    i_.eps_half = std::pow(root, 4);
    i_.eps_34 = std::pow(root, 6);
    i_.eps_78 = std::pow(root, 7);
    i_.t_none = std::sqrt(1.0 / smallest);
    m_.two_eps = 2.0 * precision;
    // Stays 1 until begin_pass() has chosen a direction and a first step.
    m_.init = 1;
    m_.n_attempts = m_.low_order_run = 0;
    m_.took_step = m_.stiff = FALSE;
    m_.start = m_.start_phase = m_.plain_sum = TRUE;
    m_.told = m_.xold = c_.tcurr = c_.t;
    return ask(AdamsRequest::slopes, c_.t);
}

// The caller's y and the slopes just put into yp_out become the end of a step of length zero. From
// here on the engine works on its own copies.
AdamsRequest AdamsEngine::start()
{
    std::copy_n(c_.y, at_.n, at_.y);
    std::copy_n(at_.yp_out, at_.n, at_.yp);
    i_.root_found = i_.roots_on_prev = i_.close_roots_prev = FALSE;
    // Must be read before start_code is overwritten two lines below.
    i_.step_past = m_.start_code == start_code::again;
    c_.record.zf_flag = 0;
    m_.start_code = start_code::going_on;
    return read_events();
}

// Asks for the event functions where they are new.
AdamsRequest AdamsEngine::read_events()
{
    // Stored values serve again unless the functions changed, were not in use during the last
    // call, or the search for close roots has just been switched on.
    const bool is_new = i_.g_altered || !i_.roots_on_prev || (i_.close_roots && !i_.close_roots_prev);
    if (i_.roots_on && !i_.step_past && is_new) return ask(AdamsRequest::all_events, c_.t);
    return begin_pass();
}

AdamsRequest AdamsEngine::judge_first_events()
{
    i_.g_altered = FALSE;
    start_events(c_.events, c_.t, c_.root_index, c_.root_kind, i_);
    if (!i_.root_found) return begin_pass();
    // This path ends the call without passing through begin_pass(), so the flags are kept here
    // too. Otherwise the next call would take the functions for new ones.
    i_.roots_on_prev = i_.roots_on;
    i_.close_roots_prev = i_.close_roots;
    return end(c_.t == c_.tout ? AdamsEnding::event_at_tout : AdamsEnding::event);
}

AdamsRequest AdamsEngine::begin_pass()
{
    i_.roots_on_prev = i_.roots_on;
    i_.close_roots_prev = i_.close_roots;
    // An empty range has no direction. init stays as it is, so a later call with another tout
    // still chooses one.
    if (c_.t == c_.tout) return end(AdamsEnding::at_tout);
    if (m_.init != 2) {
        m_.init = 2;
        i_.t_dir = c_.tout > c_.t ? 1.0 : -1.0;
        // The first step is a fixed part of the range, but not so short that it would be lost in
        // the rounding of t. Its sign is the direction that limit_step() preserves.
        c_.hnext = i_.t_dir * std::max(four_eps * std::fabs(c_.tcurr), first_part * std::fabs(c_.tout - c_.tcurr));
    }
    return search_last_step();
}

// ---- Between steps ----

AdamsRequest AdamsEngine::search_last_step()
{
    // Where t and tcurr differ, the stretch between them has not been searched to its end. After
    // an event inside a step, the next call thus looks for further events in that step before
    // taking a new one.
    return i_.roots_on && c_.tcurr != c_.t ? after_search(search_.begin()) : go_on();
}

// Passes on the search's question if it has one; otherwise the search is over and its result
// decides between ending the call and going on.
AdamsRequest AdamsEngine::after_search(AdamsRequest request)
{
    if (request != AdamsRequest::none) {
        k_wanted_ = search_.wanted();
        return ask(request, search_.t_wanted());
    }
    if (EventZero{c_.record.zf_flag} == EventZero::singular) return end(AdamsEnding::singular_event);
    if (!i_.root_found) return go_on();
    // The event lies at the end of the step, so reporting it reports the step as well.
    if (c_.tcurr == c_.t) m_.took_step = FALSE;
    if (c_.t != c_.tout) return end(AdamsEnding::event);
    return end(c_.tcurr == c_.t ? AdamsEnding::event_at_tout : AdamsEnding::event_within_step_at_tout);
}

// The order of the tests matters: a tout already passed is served before a single step is
// reported, and both come before the limits that could end the call without progress.
AdamsRequest AdamsEngine::go_on()
{
    if (has_reached_tout()) return deliver_tout();
    if (owes_a_step()) {
        m_.took_step = FALSE;
        return end_at_step(AdamsEnding::single_step);
    }
    if (is_next_to_tcrit()) return extrapolate();
    if (has_tried_too_often()) return report_many_steps();
    limit_step();
    if (!set_weights()) return end_at_step(AdamsEnding::zero_weight);
    // Marks where the new step begins, so that search_last_step() finds the whole step between t
    // and tcurr.
    c_.t = c_.tcurr;
    return after_step(step_.begin(t_wanted_));
}

AdamsRequest AdamsEngine::report_many_steps()
{
    // A caller who continues gets the full allowance of max_step again.
    m_.n_attempts = 0;
    if (!m_.stiff) return end_at_step(AdamsEnding::many_steps);
    m_.stiff = FALSE;
    m_.low_order_run = 0;
    return end_at_step(AdamsEnding::stiff);
}

AdamsRequest AdamsEngine::deliver_tout()
{
    // When tout lies inside the step, tcurr stays ahead of it. With tcurr = 5, calls for 4.2 and
    // then 4.7 are both interpolated without a new step, if no event intervenes.
    if (c_.tout == c_.tcurr) {
        m_.took_step = FALSE;
        return end_at_step(AdamsEnding::at_tout);
    }
    interpolate(step_end(c_.tcurr, at_.y, at_.predicted, at_.phi, at_.n, m_), c_.tout, inside_.neqf, c_.y, at_.yp_out);
    c_.t = c_.tout;
    return end(AdamsEnding::within_step);
}

// The rest of the range is too short for a step.
AdamsRequest AdamsEngine::extrapolate()
{
    const double rest = c_.tout - c_.tcurr;
    // One Euler step with the slopes at tcurr. tcurr itself doesn't move; f at tout is then asked
    // for so that yp_out belongs to the extrapolated point.
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) c_.y[l] = at_.y[l] + rest * at_.yp[l];
    c_.t = c_.tout;
    return ask(AdamsRequest::slopes_beyond, c_.tout);
}

// The index is kept in the record because the engine object is gone when the answer comes. It
// counts from 0, the question from 1.
AdamsRequest AdamsEngine::ask_event_at_end(Integer k)
{
    if (k == 0) i_.root_found = FALSE;
    c_.record.root_scan.k = k;
    k_wanted_ = k + 1;
    return ask(AdamsRequest::event_at_end, c_.tout);
}

// Judges one function's value and asks for the next; the result is reported after the last one,
// when flagged covers them all.
AdamsRequest AdamsEngine::take_event_at_end(double value)
{
    const Integer k = c_.record.root_scan.k;
    Integer& flagged = c_.record.root_scan.selected;
    check_event_at_end(c_.events, k, value, c_.tout, flagged, i_);
    if (k + 1 < c_.events.count) return ask_event_at_end(k + 1);
    report_event_at_end(c_.tout, flagged, c_.root_index, c_.root_kind, i_);
    return end(i_.root_found ? AdamsEnding::event_within_step_at_tout : AdamsEnding::within_step);
}

// ---- Steps ----

void AdamsEngine::limit_step()
{
    // An infinite step could not be halved.
    double h = std::min(std::fabs(c_.hnext), 0.5 * largest_double);
    // Shortens the step so that it ends at tcrit at the latest. An hmax of 0 sets no limit.
    if (m_.crit) h = std::min(h, std::fabs(c_.tcrit - c_.tcurr));
    if (c_.hmax != 0.0) h = std::min(h, std::fabs(c_.hmax));
    c_.hnext = c_.hnext > 0.0 ? h : -h;
}

// The errors that the components may have. False when one of them vanishes.
bool AdamsEngine::set_weights()
{
    c_.tolfac = 1.0;
    for (std::ptrdiff_t l = 0; l < at_.n; ++l) {
        const std::ptrdiff_t tolerance = m_.vectol ? l : 0;
        at_.weights[l] = c_.rtol[tolerance] * std::fabs(at_.y[l]) + c_.atol[tolerance];
        // Weights divide the errors, so none may vanish: a component at 0 with atol = 0 has weight
        // 0 and ends the call. The comparison is also false for a NaN. The index reported counts
        // from 0.
        if (at_.weights[l] > smallest) continue;
        c_.zero_wt_index = static_cast<Integer>(l);
        return false;
    }
    return true;
}

// A request means that the step is unfinished and needs f once more. Only a finished step without
// a crash is counted and searched for events.
AdamsRequest AdamsEngine::after_step(AdamsRequest request)
{
    if (request != AdamsRequest::none) return request;
    if (c_.record.crash) return end_at_step(AdamsEnding::accuracy);
    // One step of order 5 or more resets the count. After 50 in a row of order 4 or less the stiff
    // flag is set, but it is reported only when max_step runs out.
    m_.low_order_run = m_.k_last > stiff_order ? 0 : m_.low_order_run + 1;
    if (m_.low_order_run >= stiff_run) m_.stiff = TRUE;
    m_.took_step = TRUE;
    return search_last_step();
}

}  // namespace

// Builds a view of the record, not a copy: the references point into s and t, so both must outlive
// the result.
AdamsCall adams_call(Xel_Adams_State& s, double& t, double y[], double tout)
{
    const std::ptrdiff_t n = s.neqg;
    // Blocks that were not provided stay null instead of getting an offset. For n = 2, ev_reals5
    // holds g_left at 0, g_right at 2, g_last at 4, t_left at 6 and t_last_root at 8.
    const auto part = [](auto* block, std::ptrdiff_t start) { return block != nullptr ? block + start : nullptr; };
    return {t,
            y,
            tout,
            s.rtol,
            s.atol,
            s.tcrit,
            s.hmax,
            s.max_step,
            {s.work, s.neqf},
            {.count = s.neqg,
             .g_left = part(s.ev_reals5, 0),
             .t_left = part(s.ev_reals5, 3 * n),
             .g_right = part(s.ev_reals5, n),
             .g_last = part(s.ev_reals5, 2 * n),
             .t_last_root = part(s.ev_reals5, 4 * n),
             .g_state = s.ev_ints,
             .root_gap = part(s.ev_reals9, 0),
             .hist_t = part(s.ev_reals9, n),
             .hist_g = part(s.ev_reals9, 4 * n),
             .cand_left = part(s.ev_reals9, 7 * n),
             .cand_right = part(s.ev_reals9, 8 * n),
             .hist_next = part(s.ev_ints3, 0),
             .cand_fn = part(s.ev_ints3, n),
             .hist_state = part(s.ev_ints3, 2 * n)},
            s.hnext,
            s.tolfac,
            s.tcurr,
            s.nsucc,
            s.nfail,
            s.root_index,
            s.root_kind,
            s.zero_wt_index,
            s,
            s.step_state,
            s.root_info};
}

AdamsQuestion advance(const AdamsCall& call, AdamsRequest answered, double value, AdamsEnding& ending)
{
    return AdamsEngine(call, ending).run(answered, value);
}

// Picks the vectors by the request. start_perturbed and start_moved share theirs and differ just
// in question.t; slopes and slopes_beyond fall to the default and use the caller's y.
void evaluate(System& f, const AdamsQuestion& question, const AdamsCall& call)
{
    const AdamsVectors& at = call.at;
    const auto put = [&](const double* y, double* slopes) { f(static_cast<Integer>(at.n), question.t, y, slopes); };
    switch (question.request) {
        case AdamsRequest::start_slopes:
            return put(at.y, at.column(6));
        case AdamsRequest::start_perturbed:
        case AdamsRequest::start_moved:
            return put(at.column(4), at.column(5));
        case AdamsRequest::predicted_slopes:
            return put(at.predicted, at.yp);
        case AdamsRequest::corrected_slopes:
            return put(at.y, at.yp);
        default:
            return put(call.y, at.yp_out);
    }
}

}  // namespace xel::ode
