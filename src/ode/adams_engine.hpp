// The Adams engine: takes steps towards a point of output, lets the search for events look at each, and returns to its
// caller for every value of f and of the event functions.
//
// A call begins with f, where the integration is new, and with the event functions, where they are: one that is zero is
// an event at once. Then, before each step:
//
//   the search for events    singular_event, event: t goes back to it
//   has_reached_tout         at_tout, within_step: interpolated
//   owes_a_step              single_step
//   is_next_to_tcrit         the rest is too short for a step: extrapolated, and the event functions are read there
//   has_tried_too_often      many_steps, or stiff where 50 steps in succession had low orders
//   set_weights              zero_weight
//   the step (adams_step)    accuracy: the step or the tolerance would have to be too small
#pragma once

#include "ode/event_search.hpp"

namespace xel::ode {

// How a call ended, in the codes that callers keep.
enum class AdamsEnding : Integer {
    under_way = 0,
    single_step = 1,
    at_tout = 2,      // by a step,
    within_step = 3,  // or by interpolation
    event = 4,
    event_at_tout = 5,
    event_within_step_at_tout = 6,
    many_steps = -1,
    accuracy = -2,  // out of reach
    zero_weight = -3,
    stiff = -4,
    singular_event = -8,
};

namespace start_code {
enum : Integer { anew = 0, again = -1, going_on = 1, failed = -13 };
}

// The arguments of one call. What they refer to lives on between the calls.
struct AdamsCall {
    double& t;    // the point reached
    double* y;    // the solution there
    double tout;  // the point of output
    const double *rtol, *atol;
    double tcrit, hmax;  // not to be passed, if method.crit; the longest step, or 0
    Integer max_step;
    AdamsVectors at;
    EventArrays events;
    double &hnext, &tolfac, &tcurr;  // the next step; what would do as a tolerance; the end of the last step
    Integer &nsucc, &nfail;          // successful and failed steps
    Integer &root_index, &root_kind;
    Integer& zero_wt_index;   // the component whose weight vanished
    Xel_Adams_State& record;  // its further blocks
    Xel_Adams_Step& method;
    Xel_Adams_Events& info;
};
// The arguments of a call, all taken from a record but the caller's t and y.
AdamsCall adams_call(Xel_Adams_State& record, double& t, double y[], double tout);

// What the engine asks its caller for: at t; for event, the value of function number k, from 1 on.
struct AdamsQuestion {
    AdamsRequest request = AdamsRequest::none;
    double t = 0.0;
    Integer k = 0;
};

// Takes the answer to the last request (value: that of an event function) and goes on to the next one. After none,
// ending says how the call ended.
AdamsQuestion advance(const AdamsCall& call, AdamsRequest answered, double value, AdamsEnding& ending);

// Answers a request for a value of f.
void evaluate(System& f, const AdamsQuestion& question, const AdamsCall& call);

}  // namespace xel::ode
