// The control of a Runge-Kutta integration: one successful step per call. What it decides, in this order, for each
// attempt:
//
//   fit_to_range         the last step ends at tend, and so does the last but one if it comes near
//   |h| < smallest_step  tiny_step: the stages could not be told apart
//   stops_too_often      many_stops: steps cut short by points of output make up much of the cost
//   look_at_cost         at the first attempt: many_evaluations; stiff (rk_stiffness.hpp)
//   try_once             a step whose error is beyond tol, or whose solution isn't finite, is tried again, shorter
//   accept               chooses the next step; a first step that proves far too short is tried again, longer
//   has_slopes           if f is no number at the new point the step is taken back and tried again, shorter
//   assess               no_assessment: the true error can't be told (rk_assessment.hpp)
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
    Integer evaluations = 0;  // with many_evaluations: their number
    double cost_ratio = 0.0;  // with stiff: the cost of the rest of the range, in terms of the cost so far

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
