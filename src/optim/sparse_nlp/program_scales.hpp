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

}  // namespace xel::optim::sparse
