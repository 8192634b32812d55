// A Runge-Kutta integration from one point of output to the next.
#pragma once

#include "ode/rk_control.hpp"

namespace xel::ode {

// Call this before the first point of output: it fits the first step to it, and begins to keep the largest |y| in
// sizes.
void start_range(Xel_RK_State& s, double t_want, double sizes[]);

// Steps until t_want is reached or a step fails. t, y and yp return the point reached. Where there is no interpolant
// the outcome is refused, and fault says why.
RkOutcome integrate_to(System f, Xel_RK_State& s, double t_want, double* t, double y[], double yp[], double sizes[],
                       Integer& fault);

}  // namespace xel::ode
