// Where a nonlinear program begins: on the linear rows, as near as can be to the caller's point.
#pragma once

#include "optim/sparse_nlp/nonlinear_functions.hpp"
#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

struct LinearStart : SolverResult {
    double moved = 0.0;  // the sum over the nonlinear variables
};

// Moves x, within the bounds, onto the linear rows: to the nearest point if that has no more superbasic variables than
// allowed. Where there is none the ending is infeasible, the result tells what is left,
// and the arrays, unless they are nullptr, take the states of all variables and rows and the multipliers of that sum.
LinearStart approach_linear_rows(const NonlinearProgram& program, const SolverRules& rules, double x[],
                                 Monitor& monitor, Integer states[] = nullptr, double multipliers[] = nullptr);

}  // namespace xel::optim::sparse
