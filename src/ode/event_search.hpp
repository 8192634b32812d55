// The search for events in a step of the Adams methods: zeros of functions of the solution. It returns to its caller
// for each value of an event function.
//
// Each function has been examined up to its left end, t_left. A search looks from the earliest one to the end of the
// step or tout, whichever comes first:
//
//   pass_last_root    left ends where the last event was move past it. A function that is still zero there stays at
//                     zero, which is told once more, as a doubtful event
//   scan              all functions at the end of the interval. A zero or another sign than at the left end: an event
//                     is there. DipSearch looks for what two equal signs hide; it may shorten the interval
//   next_candidate    where to locate: first where a function may touch zero, the earliest one first; then the whole
//                     interval if it holds an event; else there is none
//   locate            a step of the zero finder (event_zero.hpp) for the function whose zero lies farthest back. As
//                     long as its interval is_wide, all functions are read at the new point: another may have an
//                     earlier zero
//   found             what the zero finder says: a singularity, nothing, or a zero. Then all functions are read there
//   confirm           just after the event |g| must have grown, with the new sign; just before it g must have the old
//                     one. The event is doubtful otherwise
//   record            leaves the event with the caller, unless is_told_again. After a restart a function that
//                     stays_at_event counts as zero; its next event is the old one if |g| hasn't grown since, which
//                     half of the way back shows
#pragma once

#include "ode/event_dips.hpp"
#include "ode/event_zero.hpp"

namespace xel::ode {

class EventSearch {
public:
    EventSearch(const EventArrays& events, const EventStep& step, double tout, const EventResults& results,
                Xel_Adams_Events& info, Xel_Adams_Zero& zero, Xel_Adams_Scan& scan)
        : context_{events, step, results, info, scan},
          e_(events),
          step_(step),
          out_(results),
          i_(info),
          s_(scan),
          tout_(tout),
          zero_(zero),
          dips_(context_)
    {
    }

    // Looks at the interval from t to the end of the step or tout. Returns what is needed next: event, for the value of
    // function wanted() at t_wanted(); all_events_ahead, for all of them; or none.
    AdamsRequest begin();
    AdamsRequest take(double value);
    AdamsRequest take_all();

    double t_wanted() const { return s_.t_held; }
    Integer wanted() const { return s_.k + 1; }

private:
    // Intervals
    bool stays_at_event(Integer k) const;
    AdamsRequest examine();
    AdamsRequest pass_last_root();
    AdamsRequest pass_next();
    AdamsRequest step_past();
    void include(Integer k);
    AdamsRequest take_past_value(double value);
    bool has_room_for_pairs() const;
    AdamsRequest scan();
    AdamsRequest judge_scan();
    AdamsRequest judge_dips(AdamsRequest request);
    AdamsRequest end_without_root();

    // Location
    AdamsRequest locate_between(double left, double right);
    AdamsRequest locate();
    AdamsRequest judge_location();
    Integer farthest_back();
    bool is_wide() const;
    AdamsRequest narrow();
    AdamsRequest take_narrowed(double value);
    void pass_singularity();
    AdamsRequest found_at_sample();
    AdamsRequest next_candidate();
    AdamsRequest give_up_candidate();
    AdamsRequest found(EventZero how);

    // The event
    AdamsRequest judge_completion();
    AdamsRequest confirm(EventStage pass);
    AdamsRequest judge_confirmation();
    void classify();
    AdamsRequest record();
    AdamsRequest pass_again();
    AdamsRequest tell();
    bool is_told_again() const;

    // Values
    bool is_wanted(Integer k) const;
    AdamsRequest ask(Integer k, double t, EventStage stage) const { return context_.ask(k, t, stage); }
    AdamsRequest ask_each(double t, EventStage stage);
    AdamsRequest ask_next();
    AdamsRequest have_all();
    void look_at(double t) const { context_.look_at(t); }
    bool is_before(double p, double q) const { return context_.is_before(p, q); }
    double nudge(double t, double factor) const;
    double just_past(double t) const { return t + nudge(t, i_.eps_78); }
    void measure_gap(Integer k, double t) const;
    void forget_old_gap(Integer k) const;

    const EventContext context_;
    const EventArrays& e_;  // each function's values
    const EventStep& step_;
    const EventResults& out_;
    Xel_Adams_Events& i_;  // kept from step to step
    Xel_Adams_Scan& s_;    // of the search in this step
    const double tout_;
    Xel_Adams_Zero& zero_;
    DipSearch dips_;
};

// Begins the bookkeeping at t, where the values of all functions are in g_left.
void start_events(const EventArrays& events, double t, Integer& index, Integer& kind, Xel_Adams_Events& info);

// Takes the value of function k, from 0 on, at a point that the interpolant doesn't reach: the end of the integration.
// flagged: the last function so far that has an event there.
void check_event_at_end(const EventArrays& events, Integer k, double value, double t, Integer& flagged,
                        Xel_Adams_Events& info);
void report_event_at_end(double t, Integer flagged, Integer& index, Integer& kind, Xel_Adams_Events& info);

}  // namespace xel::ode
