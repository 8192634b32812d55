#include "ode/event_dips.hpp"

#include <utility>

namespace xel::ode {
namespace {

// The figures in these comments come from some thousand functions with close pairs and touching zeros.

constexpr Integer most_values = 50;      // of one function in one interval; searches that find something need fewer
constexpr Integer most_refinements = 2;  // of a series, once |g| has been seen to grow again
constexpr Integer cycles_to_settle = 2;  // in succession; a single one may be a coincidence

// Distances ahead that the samples speak for, in terms of d_.reach. Trials up to a third of it miss one pair in twenty;
// farther ones find no more.
constexpr double reach_of_sample = 0.75, horizon = 5.0;

// What the trials were after, where it matters for what comes next.
enum Configuration : Integer { elsewhere, between_zeros, towards_zero, around_vertex };

double sign(double x) { return x > 0.0 ? 1.0 : -1.0; }
double between(double share, double from, double to) { return from + share * (to - from); }

}  // namespace

// ---- The history ----

void DipSearch::put(Integer slot, double t, double g)
{
    e_.hist_t[place(slot)] = t;
    e_.hist_g[place(slot)] = g;
}

void DipSearch::put_next(double t, double g)
{
    Integer& next = e_.hist_next[d_.k];
    put(next, t, g);
    next = (next + 1) % 3;
}

void DipSearch::replace_earliest(double t, double g) { put(by_time().first, t, g); }

template <class Before>
DipSearch::Order DipSearch::sorted(const Before& before) const
{
    Order o{0, 1, 2};
    const auto sort = [&](Integer& p, Integer& q) {
        if (before(sample(q), sample(p))) std::swap(p, q);
    };
    sort(o.first, o.second);
    sort(o.second, o.third);
    sort(o.first, o.second);
    return o;
}

DipSearch::Order DipSearch::by_time() const
{
    return sorted([this](const Sample& a, const Sample& b) { return x_.is_before(a.t, b.t); });
}

DipSearch::Order DipSearch::by_size() const
{
    return sorted([](const Sample& a, const Sample& b) { return std::fabs(a.g) < std::fabs(b.g); });
}

void DipSearch::remember(Integer k)
{
    d_.k = k;
    const double t = e_.t_left[k], g = e_.g_left[k];
    Integer& state = e_.hist_state[k];
    const auto begin_with = [&](Integer slot) {
        put(slot, t, g);
        e_.hist_next[k] = is_last_root(k) ? 0 : (slot + 1) % 3;
    };
    if (state != event_history::usable) return begin_with(0);

    Integer farthest = 0;
    bool is_there = false;
    const auto distance = [&](Integer slot) { return std::fabs(sample(slot).t - t); };
    for (Integer j = 0; j < 3; ++j) {
        is_there = is_there || distance(j) <= smallest;
        if (distance(j) > distance(farthest)) farthest = j;
    }
    if (!is_there) begin_with(farthest);

    if (!samples_crowd(k)) return;
    i_.rescan = TRUE;
    state = event_history::outdated;
    begin_with(0);
}

// Whether two samples are so close that all three tell little more than two would about the rest of the step. Between
// regular events of another function, one pair in ten would be missed for that.
bool DipSearch::samples_crowd(Integer k) const
{
    const double now = x_.out.t;
    double widest = 0.0, narrowest = HUGE_VAL, from_now = 0.0;
    for (const auto& [p, q] : {std::pair{1, 0}, std::pair{2, 0}, std::pair{2, 1}}) {
        const double gap = std::fabs(sample(p).t - sample(q).t);
        widest = std::max(widest, gap);
        if (gap >= narrowest) continue;
        narrowest = gap;
        from_now = std::max(std::fabs(sample(p).t - now), std::fabs(sample(q).t - now));
    }
    // Whether the two closest samples are as good as one point, in this interval or in relation to t.
    if (!(narrowest >= std::min(0.05 * std::fabs(now - s_.tend), 1e-4 * std::fabs(now)))) return true;
    // Two close samples beside the place from which the search goes on are the ones that matter.
    if (from_now <= 0.25 * widest) return false;
    // Three times this least share would cost half as many values again, for new samples. Samples that still lie beside
    // an event which was no simple one are replaced sooner.
    const double least_share = is_root_before(k) && x_.out.kind > event_kind::simple ? 0.2 : 0.1;
    return !(least_share * widest < narrowest);
}

// ---- New samples ----

AdamsRequest DipSearch::analyse()
{
    d_.n_candidates = 0;
    d_.k = -1;
    return next_function();
}

AdamsRequest DipSearch::begin()
{
    if (!i_.rescan) return analyse();

    d_.n_candidates = 0;
    d_.k = -1;
    i_.rescan = FALSE;
    const double length = std::fabs(i_.t_done - s_.tend), t = std::fabs(x_.out.t);
    // The usual step of a difference: half of the digits of t. Near 0 the interval gives the measure.
    d_.base_step = i_.t_dir * std::min(i_.eps_half * t, length);
    if (std::fabs(d_.base_step) <= smallest) d_.base_step = i_.t_dir * i_.eps_half * length;
    d_.min_step = i_.eps_half * std::max(length, t);
    return space_next();
}

AdamsRequest DipSearch::take(double value)
{
    const EventStage stage{s_.stage};
    if (stage == EventStage::probed) return take_probe(value);
    if (stage == EventStage::sampled) return take_sample(value);

    ++d_.n_evals;
    const AdamsRequest next = is_event(s_.t_held, value) ? AdamsRequest::none : go_on(stage, value);
    return next != AdamsRequest::none ? next : next_function();
}

AdamsRequest DipSearch::go_on(EventStage stage, double value)
{
    switch (stage) {
        case EventStage::at_vertex:
            return take_vertex(value);
        case EventStage::tried:
            return take_trial(value);
        case EventStage::ahead:
            replace_earliest(s_.t_held, value);
            return d_.point++ == 1 ? ask(origin() + 2.0 * d_.probe, EventStage::ahead) : refine();
        case EventStage::refined:
            put(d_.slot, s_.t_held, value);
            d_.slot = (d_.slot + 1) % 3;
            return next_refinement();
        default:  // halfway to the end of the interval
            put_next(s_.t_held, value);
            return end_series();
    }
}

bool DipSearch::needs_samples() const { return e_.hist_state[d_.k] != event_history::usable; }

// The spacing of a function's samples, which its last events tell, or else a look at how fast it changes. g_last keeps
// it until the samples are taken.
AdamsRequest DipSearch::space_next()
{
    while (++d_.k < e_.count) {
        const Integer k = d_.k;
        if (!needs_samples()) continue;
        const double gap = std::fabs(e_.root_gap[k]);
        if (gap == i_.t_none) {
            d_.probe = d_.base_step;
            d_.unchanged = 0;
            if (probe() != AdamsRequest::none) return AdamsRequest::event;
            continue;
        }
        // Both samples lie before the place where the next event would be at the same distance.
        const double rest = gap - std::fabs(e_.t_last_root[k] - e_.t_left[k]);
        set_spacing((rest > 0.0 ? rest : gap) / 3.0);
    }
    d_.k = -1;
    d_.pass = 1;
    d_.spacing = 0.0;
    return sample_next();
}

// Asks for the value a little ahead; for none where the interval leaves no room for that.
AdamsRequest DipSearch::probe()
{
    const double t = origin() + d_.probe;
    if (!x_.is_before(s_.tend, t)) return ask(t, EventStage::probed);
    set_spacing(std::fabs(i_.t_done - s_.tend));
    return AdamsRequest::none;
}

AdamsRequest DipSearch::take_probe(double value)
{
    const double g = e_.g_left[d_.k], change = value - g;
    const bool is_lost_in_rounding = std::fabs(change) <= i_.eps_34 * std::fabs(value);
    if (is_lost_in_rounding) {
        if (std::fabs(change) <= smallest) ++d_.unchanged;
        const bool seems_constant = d_.unchanged >= 3;
        if (!seems_constant) {
            d_.probe *= 1000.0;
            return probe() != AdamsRequest::none ? AdamsRequest::event : space_next();
        }
    }
    // Half way to the zero of the tangent. A tangent that leads away from zero has none; then a change by 1 gives the
    // measure, whatever the unit of g: the limits of the spacing keep events from being missed for it.
    const double per_unit = std::min(std::fabs(d_.probe) / std::fabs(change), i_.t_none);
    const bool comes_to_zero = (change > 0.0) != (g > 0.0) && !is_last_root(d_.k);
    set_spacing(comes_to_zero ? 0.5 * std::fabs(g) * per_unit : per_unit);
    return space_next();
}

// Keeps the spacing of new samples so short that both fit into the interval.
void DipSearch::set_spacing(double spacing)
{
    const double most = distance_to_end() / 3.0;
    const double size = spacing > d_.min_step ? std::min(spacing, most) : std::min(d_.min_step, most);
    e_.g_last[d_.k] = i_.t_dir * size;
}

// Two samples ahead of each left end, functions with similar spacings at the same points.
AdamsRequest DipSearch::sample_next()
{
    for (;;) {
        if (++d_.k == e_.count) {
            d_.k = -1;
            d_.spacing = 0.0;
            if (++d_.pass > 2) return next_function();
            continue;
        }
        if (!needs_samples()) continue;
        const double own = std::fabs(e_.g_last[d_.k]), shared = std::fabs(d_.spacing);
        const bool are_similar = own < 4.0 * shared && shared < 4.0 * own;
        if (!are_similar) d_.spacing = e_.g_last[d_.k];
        const double t = origin() + d_.pass * d_.spacing;
        if (!x_.is_before(x_.step.x, t)) return ask(t, EventStage::sampled);
        i_.rescan = TRUE;
    }
}

AdamsRequest DipSearch::take_sample(double value)
{
    const Integer k = d_.k;
    // An event at the first sample ends the interval there; the second sample goes half way to it.
    if (is_event(s_.t_held, value) && d_.pass == 1) e_.g_last[k] = 0.25 * d_.spacing;
    put(d_.pass, s_.t_held, value);
    if (d_.pass == 2) e_.hist_state[k] = event_history::usable;
    return sample_next();
}

// Whether there is a zero or a change of sign at t, which then ends the interval.
bool DipSearch::is_event(double t, double value)
{
    const Integer k = d_.k;
    const bool is_crossing = !is_zero(value) && crosses(e_.g_left[k], value);
    if (x_.is_before(s_.tend, t) || !(is_crossing || reaches_zero(e_.g_left[k], value))) return false;
    if (is_crossing) e_.g_state[k] = crossing_to(value);
    i_.root_found = TRUE;
    s_.tend = t;
    return true;
}

// ---- One function ----

AdamsRequest DipSearch::next_function()
{
    while (++d_.k < e_.count) {
        if (!x_.is_before(e_.t_left[d_.k], s_.tend) || needs_samples()) continue;
        if (is_zero(e_.g_left[d_.k])) continue;  // it stays at zero, and each point would look like an event
        start_function();
        const AdamsRequest request = cycle();
        if (request != AdamsRequest::none) return request;
    }
    return AdamsRequest::none;
}

// In the functions from here on, a request for nothing (none) stands for the end of the search in one function.

void DipSearch::start_function()
{
    const Integer k = d_.k;
    const Order o = by_time();
    const Sample earliest = sample(o.first), middle = sample(o.second), latest = sample(o.third);
    const double change = ahead(middle.t) > 0.0 ? middle.g - earliest.g : latest.g - middle.g;
    d_.trend = change == 0.0 ? 0 : static_cast<Integer>(sign(change) * sign(e_.g_left[k]));

    d_.forward_cap = std::fabs(e_.root_gap[k]);
    if (d_.forward_cap != i_.t_none) {
        const double rest = d_.forward_cap - std::fabs(e_.t_last_root[k] - origin());
        if (rest > 0.0) d_.forward_cap = rest;
    }
    // Where a function has touched zero it is flat, and trials come back more slowly.
    const bool touched = (is_last_root(k) && x_.out.kind == event_kind::touching) ||
                         (is_root_before(k) && i_.prev_kind == event_kind::touching);
    d_.approach_limit = touched ? 4 : 2;
    d_.best_approach = ahead(middle.t);
    d_.least_size = d_.size_second = std::fabs(middle.g);
    d_.reach = 0.0;
    for (Integer j = 0; j < 3; ++j) d_.reach = std::max(d_.reach, reach_of_sample * std::fabs(ahead(sample(j).t)));
    d_.max_size = 0.0;
    d_.prev_vertex = HUGE_VAL;
    d_.dip_mark = origin();
    d_.n_evals = d_.cycles = d_.series = d_.settled = d_.refinements = d_.approaches = 0;
    d_.approaching = d_.refined = d_.in_latest_gap = FALSE;
}

AdamsRequest DipSearch::cycle()
{
    ++d_.cycles;
    d_.n_points = 0;
    d_.tried = d_.went_ahead = FALSE;
    return fit_parabola() ? choose_trials() : end_series();
}

// Fits a parabola through the three samples. False when it can't be told from their rounding errors.
bool DipSearch::fit_parabola()
{
    const Order o = by_size();
    const Sample least = sample(o.first), middle = sample(o.second), most = sample(o.third);
    d_.max_size = std::max(d_.max_size, std::fabs(most.g));
    const double dt1 = middle.t - most.t, dg1 = middle.g - most.g, dt2 = least.t - middle.t, dg2 = least.g - middle.g;
    if (!(std::fabs(dg1) < std::fabs(dt1) * i_.t_none && std::fabs(dg2) < std::fabs(dt2) * i_.t_none)) return false;

    const double s1 = dg1 / dt1, s2 = dg2 / dt2, span = least.t - most.t, a2 = s2 - s1;
    const Parabola p{least.t, span, a2, dt2 * a2 + span * s2, span * least.g};
    if (!find_zeros(p)) return false;
    describe_shape(p);
    count_samples_ahead();
    return true;
}

// Finds the zeros of the parabola; where they aren't real, the two points at which it is twice its extremum: as far
// from the vertex as the complex zeros are from the real axis. False for a constant.
bool DipSearch::find_zeros(const Parabola& p)
{
    const double w = std::sqrt(std::fabs(p.discriminant())), r = p.larger_numerator();
    double first = p.t, second = p.t;
    if (std::fabs(r) <= smallest) {
        if (std::fabs(p.a2) <= smallest) return false;
    } else if (p.discriminant() > smallest) {
        first += 2.0 * p.a0 / r;
        second = is_line(p) ? sign(r) * sign(p.a2) * i_.t_none : second + r / (2.0 * p.a2);
    } else {
        first += (-p.a1 - w) / (2.0 * p.a2);
        second += (-p.a1 + w) / (2.0 * p.a2);
    }
    d_.vertex = 0.5 * first + 0.5 * second;
    if (x_.is_before(second, first)) std::swap(first, second);
    d_.root_lo = first;
    d_.root_hi = second;
    d_.real_zeros = p.discriminant() >= -smallest;
    return true;
}

void DipSearch::describe_shape(const Parabola& p)
{
    // The parabola arches if it stands on zero at both ends, with g at the left end on its side. A straight line does
    // if |g| grows towards its vertex, which lies infinitely far away; backwards this says the opposite, but a line has
    // no second zero to miss.
    const double side = sign(p.span) * sign(e_.g_left[d_.k]);
    const double rise =
        is_line(p) ? side * i_.t_dir * sign(p.a1) * sign(d_.vertex) : -side * sign(p.a2 == 0.0 ? 1.0 : p.a2);
    d_.arches = rise > 0.0;

    // How far the extremum of the parabola is from zero, and how narrow the place. Both limits are generous: what
    // doesn't touch zero costs some values, and what does would be missed.
    const double scale = std::fabs(p.a2 * p.span), size = std::fabs(p.discriminant());
    const double depth = size < scale * i_.t_none ? size / (4.0 * scale) : i_.t_none;
    const bool is_narrow = std::fabs(d_.root_hi - d_.root_lo) < 0.01 * size_of_time();
    d_.shallow = lies_inside(d_.vertex) && is_narrow && 20.0 * depth <= d_.max_size;
}

void DipSearch::count_samples_ahead()
{
    d_.n_ahead = 0;
    d_.sample_ahead = FALSE;
    for (Integer j = 0; j < 3; ++j) {
        d_.n_ahead += (sample(j).t - d_.vertex) * i_.t_dir > smallest;
        const double distance = ahead(sample(j).t);
        if (distance <= smallest) continue;
        d_.sample_ahead = TRUE;
        d_.reach = std::max(d_.reach, reach_of_sample * distance);
    }
}

// ---- Trials ----

double DipSearch::secant(Integer p, Integer q) const
{
    const Sample a = sample(p), b = sample(q);
    const double step = (b.t - a.t) * (a.g / (a.g - b.g));
    return std::isfinite(step) ? a.t + step : i_.t_none;
}

AdamsRequest DipSearch::try_secants() { return try_points(elsewhere, {secant(1, 0), secant(2, 0), secant(2, 1)}); }

AdamsRequest DipSearch::choose_trials()
{
    if (d_.real_zeros && d_.arches) return try_end_of_arch();
    if (d_.n_ahead >= 2) return look_beyond_dip();
    return d_.real_zeros ? try_between_zeros() : try_minimum();
}

// The samples lie between the zeros of the parabola: its next zero ends the arch.
AdamsRequest DipSearch::try_end_of_arch()
{
    const Order time = by_time();
    const double end = just_after(d_.root_hi);
    if (d_.n_ahead >= 2) return try_points(elsewhere, {secant(time.second, time.third), end});
    return try_points(towards_zero, {secant(time.second, time.first), end, just_before(d_.root_lo)});
}

// The parabola dips through zero ahead of most samples.
AdamsRequest DipSearch::try_between_zeros()
{
    if (d_.n_ahead == 1 && ahead(d_.vertex) < 0.0) return try_secants();
    return try_points(between_zeros, {just_after(d_.root_lo), d_.vertex, just_before(d_.root_hi)});
}

// The parabola comes down, but not to zero, ahead of most samples.
AdamsRequest DipSearch::try_minimum()
{
    const double vertex = d_.vertex;
    if (d_.n_ahead == 1) return ahead(vertex) > 0.0 ? ask(vertex, EventStage::at_vertex) : try_secants();
    if (!x_.is_before(vertex, s_.tend)) return try_points(elsewhere, {secant(by_size().second, by_size().first)});
    const double beyond = vertex + (d_.root_hi - d_.root_lo);
    // Next to the end of the interval only the vertex itself is left.
    if (x_.is_before(s_.tend, beyond)) return try_points(elsewhere, {lies_inside(d_.root_hi) ? d_.root_hi : vertex});
    return try_points(elsewhere, {vertex, beyond});
}

// Takes the value at a vertex that one sample lies beyond. Where it is no minimum, the other side of that sample is
// next: as far away as the largest one.
AdamsRequest DipSearch::take_vertex(double value)
{
    const Order size = by_size();
    if (std::fabs(value) < std::fabs(sample(size.first).g)) return try_around_vertex();
    Integer beyond = 2;
    while (beyond > 0 && !x_.is_before(d_.vertex, sample(beyond).t)) --beyond;
    return try_points(elsewhere, {2.0 * sample(beyond).t - sample(size.third).t});
}

// Most samples have passed the dip.
AdamsRequest DipSearch::look_beyond_dip()
{
    const double vertex = d_.vertex;
    // The first samples after an event begin there: the dip is the event itself.
    const bool is_last_event = d_.cycles == 1 && is_last_root(d_.k);
    if (is_last_event) {
        if (d_.n_ahead == 3) return look_farther(sample(by_time().third).t, true);
        if (d_.real_zeros) return try_points(between_zeros, {vertex, just_before(d_.root_hi)});
        return try_points(elsewhere, {vertex});
    }
    if (!d_.sample_ahead) return look_farther(origin(), std::fabs(e_.g_right[d_.k]) < largest_size());
    return try_around_vertex();
}

AdamsRequest DipSearch::try_around_vertex()
{
    const double lo = d_.root_lo, hi = d_.root_hi, vertex = d_.vertex;
    if (!d_.approaching && (d_.real_zeros || d_.n_ahead < 3))
        return try_points(around_vertex, {just_after(lo), vertex, just_before(hi)});
    const double before = d_.refined ? vertex - (hi - lo) : 0.5 * (origin() + vertex);
    return try_points(around_vertex, {before, vertex});
}

AdamsRequest DipSearch::try_points(Integer configuration, std::initializer_list<double> points)
{
    d_.configuration = configuration;
    double shift = 20.0 * i_.eps_78 * i_.t_dir;  // twice the distance that is_taken asks for
    for (const double point : points) {
        accept(point, shift);
        shift = -shift;
    }
    d_.tried = d_.n_points > 0;
    d_.point = -1;
    return next_trial();
}

// Adds a trial, in order, and apart from the other trials and from the samples.
void DipSearch::accept(double point, double shift)
{
    // There are five places at most to move away from; t = 0 can't be moved by a factor.
    for (Integer moved = 0; moved < 7 && is_taken(point); ++moved) point *= 1.0 + shift;
    if (!lies_inside(point) || std::fabs(point - origin()) > horizon * d_.reach || is_beside_last_event(point)) return;
    Integer place = d_.n_points++;
    for (; place > 0 && ahead(d_.points[place - 1]) > ahead(point); --place) d_.points[place] = d_.points[place - 1];
    d_.points[place] = point;
}

bool DipSearch::is_taken(double point) const
{
    const double apart = 10.0 * i_.eps_78 * std::fabs(point);
    for (Integer j = 0; j < 3; ++j)
        if (std::fabs(sample(j).t - point) < apart) return true;
    for (Integer j = 0; j < d_.n_points; ++j)
        if (std::fabs(d_.points[j] - point) < apart) return true;
    return false;
}

// Whether a trial is so close to the last event, in relation to t, that it would only find it once more, while the
// interval has room for other points. This saves a tenth of the values where events come at regular times.
bool DipSearch::is_beside_last_event(double point) const
{
    const double t = std::fabs(origin());
    return had_event_lately() && d_.configuration == towards_zero && std::fabs(point - origin()) <= 1e-4 * t &&
           distance_to_end() >= 1e-3 * t;
}

AdamsRequest DipSearch::next_trial()
{
    return ++d_.point < d_.n_points ? ask(d_.points[d_.point], EventStage::tried) : judge_cycle();
}

AdamsRequest DipSearch::take_trial(double value)
{
    const double size = std::fabs(value);
    if (d_.point == 0) d_.size_first = size;
    const bool is_worse_than_samples = d_.point > 0 && !(size <= largest_size());
    if (is_worse_than_samples) return judge_cycle();
    if (d_.point == 1) d_.size_second = size;
    put_next(s_.t_held, value);
    return next_trial();
}

// ---- Verdicts ----

AdamsRequest DipSearch::judge_cycle()
{
    const double shift = std::exchange(d_.prev_vertex, d_.vertex) - d_.vertex;
    if (has_settled(shift)) {
        if (may_touch_zero()) {
            record_candidate(shift);
            return AdamsRequest::none;
        }
        if (stays_clear_of_zero()) return end_series();
        if (d_.shallow) d_.refinements = 0;  // |g| hasn't been seen to grow again yet: a closer look
    }
    if (!d_.tried) return sample_ahead(false);
    return had_event_lately() && returns_to_event() ? sample_ahead(true) : refine();
}

// Whether the vertex moves by no more than a thousandth of twice the interval, or than half of the digits of t can
// tell: a minimum isn't known more exactly.
bool DipSearch::has_settled(double shift)
{
    const double larger = std::max(std::fabs(origin()), std::fabs(s_.tend));
    const double relative = std::max(1000.0 * i_.eps_half, 2.0 * std::fabs(s_.tend - origin()) / larger);
    const bool stays = std::fabs(shift) <= 0.001 * std::min(1.0, relative) * size_of_time();
    d_.settled = stays ? d_.settled + 1 : 0;
    return d_.settled >= cycles_to_settle;
}

// Keeps the interval around a minimum that may touch zero, for the zero finder. The next shift of the vertex would be
// smaller than the last one.
void DipSearch::record_candidate(double shift)
{
    const double centre = d_.vertex + 0.5 * shift;
    const double size = 4.0 * std::max(i_.eps_34 * std::fabs(centre), std::fabs(shift)) * i_.t_dir;
    const Integer place = d_.n_candidates++;
    e_.cand_fn[place] = d_.k;
    e_.cand_left[place] = lies_inside(centre - size) ? centre - size : origin();
    e_.cand_right[place] = lies_inside(centre + size) ? centre + size : s_.tend;
}

// Whether the trials come ever nearer to the left end, and |g| shrinks there: they converge to the event behind. If |g|
// grows instead, there is a minimum in between. This saves some values where pairs follow each other.
bool DipSearch::returns_to_event()
{
    const double distance = ahead(d_.n_points == 1 ? d_.points[0] : d_.vertex);
    if (!(distance < d_.best_approach)) return false;
    const bool is_around_dip = d_.configuration == between_zeros || d_.configuration == around_vertex;
    if (!is_around_dip || d_.n_ahead < 2) {
        d_.approaches = 0;
        return false;
    }
    d_.best_approach = distance;
    d_.approaching = TRUE;
    const bool shrinks_towards_event = d_.size_first < d_.size_second && d_.size_first <= d_.least_size;
    if (!shrinks_towards_event) {
        d_.approaching = FALSE;
        d_.refined = TRUE;
        return false;
    }
    d_.least_size = d_.size_first;
    if (++d_.approaches < d_.approach_limit) return false;
    // After new samples ahead the approaches are counted anew, and fewer of them are enough.
    d_.approach_limit = d_.approach_limit == 4 ? 2 : 1;
    d_.approaches = 0;
    d_.best_approach = i_.t_none;
    d_.least_size = d_.max_size;
    return true;
}

// ---- Beyond the samples ----

// Looks ahead of all samples, which say nothing about the rest of the interval.
AdamsRequest DipSearch::look_farther(double from, bool may_stop)
{
    if (!may_stop || distance_to_end() > horizon * d_.reach) return sample_ahead(false);
    const double halfway = 0.5 * (from + i_.t_right);
    return lies_inside(halfway) ? ask(halfway, EventStage::halfway) : end_series();
}

// Two samples, half way and all the way to the horizon; the first time no farther than where the next event would be.
AdamsRequest DipSearch::sample_ahead(bool forced)
{
    const double step = forced ? d_.reach : std::min(1.0 / horizon * d_.forward_cap, d_.reach);
    if (!(distance_to_end() > horizon * step)) return refine();
    if (!forced && step < d_.reach) d_.forward_cap = i_.t_none;
    d_.went_ahead = TRUE;
    d_.probe = 0.5 * horizon * step * i_.t_dir;
    d_.point = 1;
    return ask(origin() + d_.probe, EventStage::ahead);
}

// ---- Between the samples ----

// Looks closer where |g| turns: the dip may be deeper there than the samples show. Many zeros that
// are only touched would be missed otherwise.
AdamsRequest DipSearch::refine()
{
    if (d_.trend == 0 || d_.approaching || d_.refinements >= most_refinements) return end_cycle();
    const Order o = by_time();
    const Sample earliest = sample(o.first), middle = sample(o.second), latest = sample(o.third);
    if (ahead(latest.t) <= 0.0) return end_series();

    const bool grew = std::fabs(middle.g) > std::fabs(earliest.g), grows = std::fabs(latest.g) > std::fabs(middle.g);
    const bool grew_before = std::exchange(d_.trend, -1) > 0;
    if (!grew && grows) {  // the middle sample is the least one
        if (grew_before) d_.dip_mark = earliest.t;
        d_.in_latest_gap = FALSE;
        return refine_at(o.second, true, {between(0.5, earliest.t, middle.t), between(0.5, middle.t, latest.t)});
    }
    if (grew_before) {
        if (grew && grows) {  // away from zero all the time
            d_.trend = 1;
            return end_cycle();
        }
        // |g| is on its way back to zero; the dip comes later.
        d_.dip_mark = middle.t;
        d_.in_latest_gap = TRUE;
        return refine_at(o.third, false,
                         {between(1.0 / 3.0, middle.t, latest.t), between(2.0 / 3.0, middle.t, latest.t)});
    }
    if (!grew) d_.in_latest_gap = FALSE;  // towards zero all the time
    if (!grew || d_.in_latest_gap) return end_cycle();
    // |g| shrank before the samples and grows from the first one on: the dip lies there.
    if (d_.dip_mark != earliest.t)
        return refine_at(o.first, true, {between(0.5, d_.dip_mark, earliest.t), between(0.5, earliest.t, middle.t)});
    return refine_at(o.first, true,
                     {between(1.0 / 3.0, earliest.t, middle.t), between(2.0 / 3.0, earliest.t, middle.t)});
}

// Looks at these points; the values take the places of the samples that follow the given one.
AdamsRequest DipSearch::refine_at(Integer slot, bool is_refined, std::initializer_list<double> points)
{
    if (d_.refined) ++d_.refinements;
    d_.refined = d_.refined || is_refined;
    d_.slot = (slot + 1) % 3;
    d_.n_points = 0;
    for (const double point : points)
        if (lies_inside(point)) d_.points[d_.n_points++] = point;
    d_.point = -1;
    return next_refinement();
}

AdamsRequest DipSearch::next_refinement()
{
    if (++d_.point < d_.n_points) return ask(d_.points[d_.point], EventStage::refined);
    e_.hist_next[d_.k] = d_.slot;
    return d_.n_points > 0 && d_.n_evals < most_values ? cycle() : end_cycle();
}

// ---- The end ----

AdamsRequest DipSearch::end_cycle()
{
    const bool has_new_samples = d_.tried || d_.went_ahead;
    return has_new_samples && d_.n_evals < most_values ? cycle() : end_series();
}

// Starts over once, with the end of the interval among the samples.
AdamsRequest DipSearch::end_series()
{
    if (d_.series++ > 0 || d_.n_evals >= most_values) return AdamsRequest::none;
    replace_earliest(i_.t_right, e_.g_right[d_.k]);
    d_.refinements = d_.approaches = 0;
    d_.best_approach = i_.t_none;
    d_.tried = d_.went_ahead = FALSE;
    return d_.trend != 0 ? refine() : cycle();
}

}  // namespace xel::ode
