// The units in which a program is solved.
#pragma once

#include "optim/sparse_nlp/program_copy.hpp"
#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

struct ScalingRules {
    bool all;  // or only what is linear
    double tolerance;
    double feasibility;  // of the scaled variables
};

// scale: of the variables, then of the rows, as find_scales has them. Elements that stand for derivatives must be known.
// False: there is no memory.
bool choose_scales(const ProgramCopy& copy, const NonlinearProgram& program, const ScalingRules& rules, double scale[],
                   Monitor& monitor);

// Gives nonlinear variables that begin far from 0 larger units, in which they begin near a thousand: powers of 2, which change
// no digits. gradient, x: the objective's, and the start, in the caller's units; the copy is in those that scale says. False:
// there is no memory.
bool bring_near(ProgramCopy& copy, const NonlinearProgram& program, const double gradient[], const double x[],
                double scale[]);

}  // namespace xel::optim::sparse
