// What the searches for events share: what is known of each event function, and the way to one more value.
#pragma once

#include "frame/machine.hpp"
#include "ode/adams_interpolation.hpp"
#include "xel/internal/d02.h"

namespace xel::ode {

// The arrays from root_gap on are only there when close pairs of events are looked for.
struct EventArrays {
    Integer count;
    double *g_left, *t_left;  // g and t up to where the function has been examined
    double* g_right;          // the value at the end of the interval in question
    double* g_last;           // the latest value
    double* t_last_root;      // where the last event was
    Integer* g_state;         // an event_state

    double* root_gap;                           // the distance between the last two events
    double *hist_t, *hist_g;                    // three samples of each function
    double *cand_left, *cand_right;             // intervals in which a function may touch zero
    Integer *hist_next, *cand_fn, *hist_state;  // the sample to replace next; whose interval it is; an event_history
};

// What has become of an event function.
namespace event_state {
enum : Integer {
    nothing = 0,
    crossing = 1,  // or -1: it changed its sign
    zero = 2,
    crossing_beside = 3,  // or -3: it changed its sign, seen where another function has its event
};
}

// Whether the samples of a function tell anything: there are none, they are to be taken afresh, or they do.
namespace event_history {
enum : Integer { none = 0, outdated = 1, usable = -1 };
}

namespace event_kind {
enum : Integer {
    simple = 1,
    touching = 2,   // a zero at which no change of sign has been seen
    laborious = 3,  // as simple, but the zero finder needed many values
    doubtful = 4,   // near it the function doesn't behave as at a zero
};
}

inline bool is_zero(double g) { return std::fabs(g) <= smallest; }
// A function that stays at zero has no event, and neither has one that leaves zero.
inline bool reaches_zero(double from, double to) { return is_zero(to) && !is_zero(from); }
inline bool crosses(double from, double to) { return !is_zero(from) && (from > 0.0) != (to > 0.0); }
inline Integer crossing_to(double g) { return g > 0.0 ? event_state::crossing : -event_state::crossing; }

// The step in question, and how to look inside.
struct EventStep {
    Integer neqf;
    const double& x;  // the end of the step, which moves on with the integration
    const double *y, *y_before, *phi;
    Xel_Adams_Interpolant interpolant;
    const Xel_Adams_Step& method;
};

// What the search leaves with its caller.
struct EventResults {
    double& t;       // moves to the event
    double *y, *yp;  // the solution and its derivative there; also for each value that is asked for
    Integer &index, &kind;
    Integer& zero_flag;
};

// Where the search resumes: what it does with the values it has asked for. The numbers are an interface for the search
// for close pairs.
enum class EventStage : Integer {
    idle = 0,
    past_last_root = 1,  // one function just past the event reported last
    scanned = 2,         // the functions at the end of the interval
    // Close pairs
    probed = 3,         // one function a little ahead, to see how fast it changes
    sampled = 4,        // for its history
    at_vertex = 5,      // where a parabola through the history has its extremum,
    tried = 6,          // or comes near zero
    ahead = 7,          // far ahead of the history
    refined = 8,        // between two samples
    halfway = 9,        // to the end of the interval
    at_candidate = 10,  // at the left end of an interval that may hold an event
    // The event
    located = 11,      // the functions at a point of the zero finder,
    narrowed = 12,     // or only the one whose zero it looks for
    completed = 13,    // the other functions at the event
    after_root = 14,   // just after it
    before_root = 15,  // just before it
    restarted = 16,    // all functions just past a restart
    at_restart = 17,   // one function there once more,
    half_back = 18,    // and half way back from its next event
};

// A search in progress.
struct EventContext {
    const EventArrays& e;  // each function's values
    const EventStep& step;
    const EventResults& out;  // for the caller
    Xel_Adams_Events& i;      // kept from step to step
    Xel_Adams_Scan& s;        // of the search in this step

    bool is_before(double p, double q) const { return (p - q) * i.t_dir < 0.0; }

    // Places the solution at t where the caller's functions will find it.
    void look_at(double t) const
    {
        if (s.t_held == t) return;
        step.interpolant(t, out.y, out.yp, step.neqf, step.x, step.y, step.y_before, step.phi, &step.method);
        s.t_held = t;
    }
    AdamsRequest ask(Integer k, double t, EventStage stage) const
    {
        look_at(t);
        s.k = k;
        s.stage = static_cast<Integer>(stage);
        return AdamsRequest::event;
    }
};

}  // namespace xel::ode
