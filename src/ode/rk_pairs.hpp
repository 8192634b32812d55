// The three pairs of Runge-Kutta formulas.
#pragma once

#include "xel/d02.h"

namespace xel::ode {

// What the layout of the workspace needs to know.
struct StageStorage {
    Integer columns;
    bool outlives_step;  // the interpolant is made of the stages
};

// method_no: 1 for Xel_RK_2_3, 2 for Xel_RK_4_5, 3 for Xel_RK_7_8.
StageStorage choose_pair(Integer method_no, const Xel_RK_Machine& machine, Xel_RK_Pair& pair,
                         Xel_RK_Constants& constants);

Xel_RK_Machine machine_constants();

}  // namespace xel::ode
