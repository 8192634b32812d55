// The control of a Runge-Kutta integration: one successful step per call.
#pragma once

#include "ode/rk_record.hpp"

namespace xel::ode {

// How a call ended. After the first three failures the integration can go on; after the next two only the assessment of
// the true error can be read.
enum class RkEnding : Integer {
    success,
    refused,  // tend has been reached
    many_stops,
    many_evaluations,
    stiff,
    tiny_step,
    no_assessment,
};

struct RkOutcome {
    RkEnding ending = RkEnding::success;
    Integer evaluations = 0;  // many_evaluations: those it counted
    double cost_ratio = 0.0;  // stiff: what the rest of the range would cost, in terms of what the integration has cost

    bool failed() const { return ending != RkEnding::success; }
    Integer severity() const { return static_cast<Integer>(ending); }
};
inline bool ended_for_good(Integer severity)
{
    return severity == static_cast<Integer>(RkEnding::tiny_step) ||
           severity == static_cast<Integer>(RkEnding::no_assessment);
}

// Takes one step and records the call. Unless it is refused, t, y and yp return the point reached.
RkOutcome take_step(System f, Xel_RK_State& s, double* t, double y[], double yp[]);

}  // namespace xel::ode
