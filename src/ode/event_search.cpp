#include "ode/event_search.hpp"

#include <utility>

namespace xel::ode {
namespace {

constexpr double not_held = HUGE_VAL;      // no point
constexpr Integer most_restarts = 5;       // of the search in one step, after candidates without an event
constexpr Integer usual_zero_values = 25;  // of the zero finder for a simple event; more make it laborious

bool is_crossing(Integer state) { return std::abs(state) == event_state::crossing; }

}  // namespace

// ---- Values ----

// The values of all functions that this stage wants; judged when they are complete.
AdamsRequest EventSearch::ask_each(double t, EventStage stage)
{
    look_at(t);
    s_.k = -1;
    s_.stage = static_cast<Integer>(stage);
    return ask_next();
}

AdamsRequest EventSearch::ask_next()
{
    while (++s_.k < e_.count)
        if (is_wanted(s_.k)) return AdamsRequest::event;
    return have_all();
}

bool EventSearch::is_wanted(Integer k) const
{
    const bool is_root = k == out_.index - 1;
    switch (EventStage{s_.stage}) {
        case EventStage::scanned:
            return is_before(e_.t_left[k], s_.tend);
        case EventStage::located:
            return !is_before(out_.t, e_.t_left[k]);
        case EventStage::completed:
            return !is_root && is_before(e_.t_left[k], out_.t);
        case EventStage::after_root:
            return is_crossing(e_.g_state[k]) &&
                   (is_root || (is_before(e_.t_left[k], s_.t_held) && !is_zero(e_.g_left[k])));
        default:
            return false;
    }
}

AdamsRequest EventSearch::have_all()
{
    switch (EventStage{s_.stage}) {
        case EventStage::scanned:
            return judge_scan();
        case EventStage::located:
            return judge_location();
        case EventStage::completed:
            return judge_completion();
        default:
            return judge_confirmation();
    }
}

AdamsRequest EventSearch::take(double value)
{
    switch (EventStage{s_.stage}) {
        case EventStage::past_last_root:
            return take_past_value(value);
        case EventStage::scanned:
            e_.g_right[s_.k] = value;
            return ask_next();
        case EventStage::narrowed:
            return take_narrowed(value);
        case EventStage::before_root:
            if (is_zero(value) || (value > 0.0) == (e_.g_state[s_.k] > 0)) out_.kind = event_kind::doubtful;
            return record();
        case EventStage::at_restart:
            s_.fc = value;
            return ask(s_.k, 0.5 * (e_.t_last_root[s_.k] + i_.t_root), EventStage::half_back);
        case EventStage::half_back:
            return std::fabs(value) <= std::fabs(s_.fc) ? pass_again() : tell();
        case EventStage::at_candidate:
            s_.g_candidate = value;
            return locate_between(e_.cand_left[s_.dips.candidate], e_.cand_right[s_.dips.candidate]);
        case EventStage::located:
        case EventStage::completed:
        case EventStage::after_root:
            e_.g_last[s_.k] = value;
            return ask_next();
        default:
            return judge_dips(dips_.take(value));
    }
}

// A distance that tells one side of an event from the other: by eps_78, a hundred times the rounding error of t, or by
// eps_half, half of its digits, where a function is flat. Near t = 0 the step gives the measure.
double EventSearch::nudge(double t, double factor) const
{
    return i_.t_dir * factor * std::max(std::fabs(t), std::fabs(step_.method.hold));
}

// ---- Where to look ----

AdamsRequest EventSearch::begin()
{
    s_.t_held = not_held;
    s_.in_candidate = FALSE;
    s_.dips.restarts = 0;
    if (!i_.step_past) return examine();
    // At a restart the functions may be zero; they are read just after it.
    const double ahead = just_past(out_.t);
    if (!is_before(ahead, step_.x)) return AdamsRequest::none;
    i_.step_past = FALSE;
    out_.t = ahead;
    look_at(ahead);
    s_.stage = static_cast<Integer>(EventStage::restarted);
    return AdamsRequest::all_events_ahead;
}

AdamsRequest EventSearch::take_all()
{
    for (Integer k = 0; k < e_.count; ++k)
        if (stays_at_event(k)) e_.g_left[k] = 0.0;
    start_events(e_, out_.t, out_.index, out_.kind, i_);
    return examine();
}

// Whether function k had an event at the restart and is no farther from zero than it was just past that. Beside its
// value at the end of the step with the event this is a rounding error, unless the function jumps.
bool EventSearch::stays_at_event(Integer k) const
{
    const double near = std::min(std::fabs(e_.g_last[k]), i_.eps_half * std::fabs(e_.g_right[k]));
    return e_.g_state[k] != event_state::nothing && std::fabs(e_.g_left[k]) <= near;
}

AdamsRequest EventSearch::examine()
{
    out_.zero_flag = static_cast<Integer>(EventZero::start);
    s_.tend = is_before(tout_, step_.x) ? tout_ : step_.x;
    i_.root_found = FALSE;
    if (!i_.root_pending && is_before(i_.t_done, out_.t)) i_.t_done = out_.t;
    if (!is_before(i_.t_done, s_.tend)) return AdamsRequest::none;
    return i_.root_pending ? pass_last_root() : scan();
}

// Steps past the event that was reported last, with each function that took part in it.
AdamsRequest EventSearch::pass_last_root()
{
    i_.rescan = TRUE;
    i_.t_done = s_.tend;
    s_.last_root = out_.index - 1;
    s_.k = -1;
    return pass_next();
}

AdamsRequest EventSearch::pass_next()
{
    while (++s_.k < e_.count) {
        const Integer k = s_.k, state = std::exchange(e_.g_state[k], event_state::nothing);
        if (state != event_state::nothing) {
            if (i_.close_roots) e_.hist_state[k] = event_history::none;
            const bool is_root = k == s_.last_root;
            const bool is_simple = !is_root || out_.kind == event_kind::simple;
            // A function that simply crossed zero has a value beyond the event already.
            const bool has_value = state != event_state::zero && is_simple;
            if (has_value) e_.g_left[k] = e_.g_last[k];
            if (!has_value || is_zero(e_.g_left[k])) {
                s_.a_end = state != event_state::zero && is_root ? i_.t_root : e_.t_left[k];
                s_.factor = is_simple ? i_.eps_78 : i_.eps_half;
                return step_past();
            }
        }
        include(k);
    }

    i_.root_pending = FALSE;
    if (is_before(s_.tend, i_.t_done)) return AdamsRequest::none;
    const bool stays_at_zero = i_.root_found && s_.tend == i_.t_done;
    if (!stays_at_zero) return scan();
    i_.root_pending = TRUE;
    out_.kind = event_kind::doubtful;
    i_.prev_index = s_.last_root + 1;
    out_.t = i_.t_root = s_.tend;
    return record();
}

AdamsRequest EventSearch::step_past()
{
    double t = s_.a_end + nudge(s_.a_end, s_.factor);
    if (is_before(step_.x, t)) t = step_.x;
    e_.t_left[s_.k] = t;
    return ask(s_.k, t, EventStage::past_last_root);
}

AdamsRequest EventSearch::take_past_value(double value)
{
    const Integer k = s_.k;
    e_.g_left[k] = e_.g_last[k] = value;
    if (is_zero(value)) {
        // Zero there as well: once more, farther. Where a function touches zero, rounding hides it as far as half of
        // the digits of t, and some more near t = 0.
        const double flat = 10.0 * i_.eps_half;
        if (s_.factor < flat) {
            s_.factor = s_.factor < i_.eps_half ? i_.eps_half : flat;
            return step_past();
        }
        // A function that stays at zero is told once more, as a doubtful event, and not again before it has left.
        const bool is_told = k == s_.last_root && out_.kind == event_kind::doubtful;
        if (!is_told && !is_before(s_.tend, e_.t_left[k])) {
            i_.root_found = TRUE;
            s_.tend = e_.t_left[k];
            out_.index = k + 1;
            e_.g_state[k] = event_state::zero;
        }
    }
    include(k);
    return pass_next();
}

// Lets the interval begin where function k has not been examined, if that is earlier than for the others.
void EventSearch::include(Integer k)
{
    if (std::fabs(e_.t_left[k] - out_.t) < std::fabs(i_.t_done - out_.t)) i_.t_done = e_.t_left[k];
}

AdamsRequest EventSearch::scan()
{
    if (i_.t_right != s_.tend) return ask_each(s_.tend, EventStage::scanned);
    return judge_scan();
}

AdamsRequest EventSearch::judge_scan()
{
    for (Integer k = 0; k < e_.count; ++k) {
        e_.g_state[k] = event_state::nothing;
        if (is_before(e_.t_left[k], s_.tend)) {
            if (is_zero(e_.g_right[k])) {
                i_.root_found = i_.root_found || reaches_zero(e_.g_left[k], e_.g_right[k]);
            } else if (crosses(e_.g_left[k], e_.g_right[k])) {
                i_.root_found = TRUE;
                e_.g_state[k] = crossing_to(e_.g_right[k]);
            }
        }
        if (is_before(e_.t_left[k], out_.t)) e_.t_left[k] = i_.t_done = out_.t;
        if (i_.close_roots) dips_.remember(k);
    }
    i_.t_right = s_.tend;
    s_.t_begin = out_.t;
    s_.dips.n_candidates = 0;
    return judge_dips(i_.close_roots && has_room_for_pairs() ? dips_.begin() : AdamsRequest::none);
}

// A tenth of half the digits of t: what lies closer together is as good as touching.
bool EventSearch::has_room_for_pairs() const
{
    const double size = std::max(std::fabs(i_.t_done), std::fabs(s_.tend));
    return std::fabs(i_.t_done - s_.tend) >= 0.1 * i_.eps_half * size;
}

AdamsRequest EventSearch::judge_dips(AdamsRequest request)
{
    if (request != AdamsRequest::none) return request;
    s_.dips.candidate = -1;
    return next_candidate();
}

// Chooses where to locate an event: where a function may touch zero before any changes its sign; after all such places,
// the whole interval.
AdamsRequest EventSearch::next_candidate()
{
    const Xel_Adams_Dips& d = s_.dips;
    Integer next = -1;
    for (Integer c = 0; c < d.n_candidates; ++c) {
        if (e_.cand_fn[c] < 0 || is_before(s_.tend, e_.cand_right[c])) continue;
        if (next < 0 || is_before(e_.cand_right[c], e_.cand_right[next])) next = c;
    }
    if (next >= 0) {
        s_.dips.candidate = next;
        s_.in_candidate = TRUE;
        return ask(e_.cand_fn[next], e_.cand_left[next], EventStage::at_candidate);
    }
    s_.in_candidate = FALSE;
    if (i_.root_found) return locate_between(i_.t_done, s_.tend);
    if (d.candidate < 0 || s_.dips.restarts++ == most_restarts) return end_without_root();
    // No candidate held an event, but there may be more candidates beyond them.
    i_.rescan = TRUE;
    out_.index = 0;
    out_.t = s_.t_begin;
    return examine();
}

AdamsRequest EventSearch::give_up_candidate()
{
    const Integer c = s_.dips.candidate, k = std::exchange(e_.cand_fn[c], -1);
    e_.t_left[k] = e_.cand_right[c];
    e_.g_left[k] = s_.g_end;
    e_.hist_state[k] = event_history::none;
    return next_candidate();
}

AdamsRequest EventSearch::end_without_root()
{
    for (Integer k = 0; k < e_.count; ++k) {
        if (!is_before(e_.t_left[k], i_.t_right)) continue;
        e_.g_left[k] = e_.g_right[k];
        e_.t_left[k] = i_.t_right;
        forget_old_gap(k);
    }
    i_.root_found = FALSE;
    i_.prev_kind = out_.kind;
    i_.prev_index = out_.index;
    out_.index = 0;
    return AdamsRequest::none;
}

// ---- Location ----

AdamsRequest EventSearch::locate_between(double left, double right)
{
    s_.a_end = left;
    s_.width = right - left;
    s_.abs_tol = 0.0;
    // A zero near t = 0 may have no size to be relative to. One and a half times the digits of t are enough, counted
    // from the nearer end.
    if (left == 0.0 || right == 0.0 || (left > 0.0) != (right > 0.0)) {
        const double nearer = std::min(std::fabs(left), std::fabs(right));
        s_.abs_tol = precision * i_.eps_half * (nearer != 0.0 ? nearer : std::max(std::fabs(left), std::fabs(right)));
    }
    zero_.zf_neval = 0;
    zero_.zf_stalltol = i_.eps_34;
    if (out_.index != 0) {
        i_.prev_kind = out_.kind;
        i_.prev_index = out_.index;
    }
    out_.index = 0;
    out_.t = right;
    return locate();
}

// Asks for all functions at the zero finder's point: another function than the one in question may have its zero
// earlier.
AdamsRequest EventSearch::locate()
{
    i_.root_pending = FALSE;
    return ask_each(out_.t, EventStage::located);
}

// Notes which functions are zero at t, root_pending, or have changed their sign before. Returns the one whose zero lies
// farthest back by the secant through both values, or -1.
Integer EventSearch::farthest_back()
{
    const double t = out_.t;
    Integer selected = -1;
    double farthest = -1.0;
    for (Integer k = 0; k < e_.count; ++k) {
        if (!is_wanted(k)) continue;
        Integer& state = e_.g_state[k];
        if (state == event_state::zero) state = event_state::nothing;
        const double g = e_.g_last[k];
        if (reaches_zero(e_.g_left[k], g)) {
            i_.root_pending = TRUE;
            out_.index = k + 1;
            if (state == event_state::nothing) state = event_state::zero;
        } else if (!is_zero(g) && crosses(e_.g_left[k], g)) {
            state = crossing_to(g);
            const double distance = std::fabs(g * (t - e_.t_left[k]) / (g - e_.g_left[k]));
            if (distance <= farthest) continue;
            farthest = distance;
            selected = k;
        }
    }
    return selected;
}

AdamsRequest EventSearch::judge_location()
{
    const Integer before = out_.index - 1;
    Integer selected = farthest_back();
    const Integer candidate = s_.in_candidate ? e_.cand_fn[s_.dips.candidate] : -1;
    if (s_.in_candidate && before < 0) s_.g_end = e_.g_last[candidate];
    if (selected < 0) {  // no function changes its sign before t
        for (Integer k = 0; k < e_.count && !s_.in_candidate; ++k) {
            if (!is_before(e_.t_left[k], out_.t)) continue;
            e_.t_left[k] = out_.t;
            e_.g_left[k] = e_.g_last[k];
        }
        if (i_.root_pending) return found_at_sample();
        selected = before < 0 ? candidate : before;
        if (selected < 0) return end_without_root();
    }
    if (selected != before) {
        out_.zero_flag = static_cast<Integer>(EventZero::start);
        s_.b = selected == candidate ? s_.a_end : e_.t_left[selected];
        s_.fb = selected == candidate ? s_.g_candidate : e_.g_left[selected];
    }
    out_.index = selected + 1;
    s_.fc = e_.g_last[selected];
    return narrow();
}

AdamsRequest EventSearch::narrow()
{
    const EventZero how =
        advance({s_.b, s_.fb, out_.t, s_.fc}, {i_.eps_4, s_.abs_tol}, EventZero{out_.zero_flag}, zero_);
    out_.zero_flag = static_cast<Integer>(how);
    if (how != EventZero::wanted) return found(how);
    return is_wide() ? locate() : ask(out_.index - 1, out_.t, EventStage::narrowed);
}

// Whether another function may still have an earlier zero between the zero finder's ends. Where close pairs are looked
// for, dips_ has cut the interval down to the first event it met.
bool EventSearch::is_wide() const
{
    const double share = i_.close_roots ? 0.1 : i_.eps_half;
    return std::fabs(s_.b - zero_.zf_a) > share * std::fabs(s_.width);
}

AdamsRequest EventSearch::take_narrowed(double value)
{
    const Integer k = s_.k;
    s_.fc = value;
    if (is_zero(value)) {
        if (!is_crossing(e_.g_state[k])) e_.g_state[k] = event_state::zero;
    } else if (crosses(e_.g_left[k], value)) {
        e_.g_state[k] = crossing_to(value);
    }
    return narrow();
}

AdamsRequest EventSearch::found(EventZero how)
{
    i_.root_pending = FALSE;
    const Integer r = out_.index - 1;
    switch (how) {
        case EventZero::singular:
            pass_singularity();
            return AdamsRequest::none;
        case EventZero::none:
        case EventZero::abandoned:
            return s_.in_candidate ? give_up_candidate() : end_without_root();
        default:
            // The zero finder takes 0 for negative: a function that only comes down to it looks like a crossing there.
            out_.kind =
                how != EventZero::touching && is_crossing(e_.g_state[r]) ? event_kind::simple : event_kind::touching;
    }
    i_.root_found = i_.root_pending = TRUE;
    i_.t_root = out_.t;
    e_.g_left[r] = e_.g_last[r] = s_.fc;
    classify();
    return ask_each(out_.t, EventStage::completed);
}

// Leaves a singularity behind: the function has been examined up to the first point known to lie beyond, so that the
// search won't come upon the place again.
void EventSearch::pass_singularity()
{
    i_.root_found = FALSE;
    const Integer r = out_.index - 1;
    const bool positive = e_.g_state[r] > 0;
    e_.t_left[r] = i_.t_right;
    e_.g_left[r] = e_.g_right[r];
    for (const auto& [t, g] : {std::pair{s_.b, s_.fb}, std::pair{out_.t, s_.fc}, std::pair{zero_.zf_a, zero_.zf_fa}}) {
        if ((g > 0.0) != positive || !is_before(t, e_.t_left[r])) continue;
        e_.t_left[r] = t;
        e_.g_left[r] = g;
    }
    e_.g_state[r] = event_state::nothing;
    out_.t = e_.t_left[r];
    look_at(out_.t);
}

// Reports an event at a point where the values of all functions are known.
AdamsRequest EventSearch::found_at_sample()
{
    i_.root_found = TRUE;
    i_.t_root = out_.t;
    out_.kind = is_crossing(e_.g_state[out_.index - 1]) ? event_kind::simple : event_kind::touching;
    classify();
    return confirm(EventStage::after_root);
}

// ---- The event ----

void EventSearch::classify()
{
    const Integer r = out_.index - 1;
    if (out_.kind == event_kind::simple && zero_.zf_neval > usual_zero_values) out_.kind = event_kind::laborious;
    if (out_.kind == event_kind::touching) e_.g_state[r] = event_state::zero;
    s_.g_at_root = std::fabs(e_.g_last[r]);
}

AdamsRequest EventSearch::judge_completion()
{
    for (Integer k = 0; k < e_.count; ++k) {
        if (!is_wanted(k)) continue;
        Integer& state = e_.g_state[k];
        if (state == event_state::zero) state = event_state::nothing;
        const double g = e_.g_last[k];
        if (reaches_zero(e_.g_left[k], g)) {
            if (!is_crossing(state)) state = event_state::zero;
        } else if (!is_zero(g) && crosses(e_.g_left[k], g)) {
            state = event_state::crossing_beside * crossing_to(g);
        }
        e_.g_left[k] = g;
        e_.t_left[k] = out_.t;
    }
    e_.t_left[out_.index - 1] = out_.t;
    return confirm(EventStage::after_root);
}

// A function that changes its sign at the event has opposite signs just before and just after it.
AdamsRequest EventSearch::confirm(EventStage pass)
{
    const double t = i_.t_root;
    const Integer r = out_.index - 1;
    if (pass == EventStage::after_root) {
        const double after = just_past(t);
        if (!is_before(step_.x, after)) return ask_each(after, pass);
        // The signs of the other functions changed later on, if at all.
        for (Integer k = 0; k < e_.count; ++k)
            if (k != r && is_crossing(e_.g_state[k])) e_.g_state[k] = event_state::nothing;
    }
    const double before = t - nudge(t, i_.eps_78);
    if (!is_crossing(e_.g_state[r]) || is_before(before, i_.t_done)) return record();
    return ask(r, before, EventStage::before_root);
}

AdamsRequest EventSearch::judge_confirmation()
{
    const Integer r = out_.index - 1;
    const double after = s_.t_held;
    for (Integer k = 0; k < e_.count; ++k) {
        if (!is_crossing(e_.g_state[k])) continue;
        if (!is_wanted(k)) {
            if (!is_before(e_.t_left[k], after)) e_.g_state[k] = event_state::nothing;
            continue;
        }
        const double g = e_.g_last[k];
        if (k == r) {
            const bool has_new_sign = !is_zero(g) && (g > 0.0) == (e_.g_state[k] > 0);
            const bool has_grown = std::fabs(g) > (1.0 + i_.eps_4) * s_.g_at_root;
            if (!has_new_sign || !has_grown) out_.kind = event_kind::doubtful;
        } else if (!is_zero(g) && !crosses(e_.g_left[k], g)) {
            e_.g_state[k] = event_state::nothing;
        }
        e_.t_left[k] = after;
    }
    return out_.kind == event_kind::doubtful ? record() : confirm(EventStage::before_root);
}

AdamsRequest EventSearch::record()
{
    const Integer r = out_.index - 1;
    out_.t = i_.t_root;
    if (is_told_again()) return pass_again();
    const double restart = just_past(step_.method.xold);
    return e_.t_last_root[r] == restart ? ask(r, restart, EventStage::at_restart) : tell();
}

AdamsRequest EventSearch::pass_again()
{
    i_.root_pending = TRUE;
    return examine();
}

AdamsRequest EventSearch::tell()
{
    const double t = out_.t;
    for (Integer k = 0; k < e_.count; ++k) {
        Integer& state = e_.g_state[k];
        if (std::abs(state) == event_state::crossing_beside) state /= event_state::crossing_beside;
        if (i_.close_roots) {
            if (state == event_state::nothing) forget_old_gap(k);
            else measure_gap(k, t);
        }
        if (state != event_state::nothing) e_.t_last_root[k] = t;
    }
    i_.root_found = i_.root_pending = TRUE;
    look_at(t);
    return AdamsRequest::none;
}

// An event that is no simple one, in the place where the same function had its last one: three quarters of the digits
// of t agree. The zero finder may go back there from beyond.
bool EventSearch::is_told_again() const
{
    const double t = out_.t;
    return (out_.kind == event_kind::doubtful || out_.kind == event_kind::touching) &&
           std::fabs(t - e_.t_last_root[out_.index - 1]) <= i_.eps_34 * std::fabs(t);
}

// The distance between two events of a function tells where the next one may be, unless it is so short that both are
// one.
void EventSearch::measure_gap(Integer k, double t) const
{
    double& gap = e_.root_gap[k];
    if (e_.t_last_root[k] != i_.t_none) gap = std::fabs(e_.t_last_root[k] - t);
    if (std::fabs(gap) < 2.0 * i_.eps_half * std::fabs(t)) gap = i_.t_none;
    if (k == out_.index - 1 && out_.kind == event_kind::doubtful) gap = -gap;
}

// After twice the distance between the last two events without another one, the distance tells nothing any more.
void EventSearch::forget_old_gap(Integer k) const
{
    if (!i_.close_roots) return;
    double& gap = e_.root_gap[k];
    if (std::fabs(gap) == i_.t_none || std::fabs(e_.t_last_root[k] - out_.t) < 2.0 * std::fabs(gap)) return;
    gap = e_.t_last_root[k] = i_.t_none;
}

// ---- Beginning and end ----

void start_events(const EventArrays& e, double t, Integer& index, Integer& kind, Xel_Adams_Events& i)
{
    i.rescan = TRUE;
    i.root_found = i.root_pending = FALSE;
    i.prev_index = i.prev_kind = index = 0;
    kind = event_kind::simple;
    i.t_done = i.t_right = t;
    for (Integer k = 0; k < e.count; ++k) {
        const bool at_zero = is_zero(e.g_left[k]);
        e.t_left[k] = t;
        e.g_state[k] = at_zero ? event_state::zero : event_state::nothing;
        e.t_last_root[k] = at_zero ? t : i.t_none;
        e.g_last[k] = e.g_left[k];
        if (i.close_roots) {
            e.root_gap[k] = i.t_none;
            e.hist_state[k] = event_history::none;
        }
        if (!at_zero) continue;
        i.root_found = i.root_pending = TRUE;
        i.t_root = t;
        index = k + 1;
    }
}

void check_event_at_end(const EventArrays& e, Integer k, double value, double t, Integer& flagged, Xel_Adams_Events& i)
{
    Integer& state = e.g_state[k];
    // The end of the integration counts as the point of an event that has just been told.
    if (i.root_pending && state != event_state::nothing) return;
    if (is_zero(value)) {
        if (!is_crossing(state)) state = event_state::zero;
    } else if (crosses(e.g_left[k], value)) {
        state = crossing_to(value);
    } else {
        return;
    }
    i.root_found = TRUE;
    flagged = k + 1;
    e.g_left[k] = e.g_last[k] = value;
    if (i.close_roots && e.t_last_root[k] != i.t_none) e.root_gap[k] = std::fabs(e.t_last_root[k] - t);
    e.t_last_root[k] = t;
}

void report_event_at_end(double t, Integer flagged, Integer& index, Integer& kind, Xel_Adams_Events& i)
{
    if (!i.root_found) return;
    i.root_pending = TRUE;
    i.t_root = t;
    i.prev_index = index;
    index = flagged;
    i.prev_kind = kind;
    kind = event_kind::simple;
}

}  // namespace xel::ode
