// Where a nonlinear program begins: on the linear rows, as near as can be to the caller's point, and with a basis.
#pragma once

#include "optim/sparse_nlp/nonlinear_functions.hpp"
#include "optim/sparse_nlp/nonlinear_monitor.hpp"
#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

struct StartRules {
    SolverRules simplex;
    // The basis is made of slacks (0), or of columns for all linear rows at once (2), or for the equalities first (3).
    Integer crashes = 0;
    bool warm = false;        // from the caller's basis
    bool scales_all = false;  // not only what is linear
};

struct LinearStart : SolverResult {
    double moved = 0.0;  // the sum over the nonlinear variables
};

// x and state, of all variables and rows, are what the caller begins with: the variables' values and, for a crash,
// those of them that are wanted in the basis; for a warm start all. They become a point within the bounds and the
// linear rows, and a basis with the slacks of all nonlinear rows. Where there is no such point the ending is
// infeasible, and the result and the multipliers are those of the least sum of violations.
LinearStart approach_linear_rows(const GivenNonlinearProgram& program, const StartRules& rules, double x[],
                                 Integer state[], double multipliers[], NonlinearMonitor& monitor);

// Brings the nonlinear rows into that start, when the functions are known there.
ProgramEnding include_nonlinear_rows(const GivenNonlinearProgram& program, const FunctionValues& at,
                                     const StartRules& rules, double x[], Integer state[], SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
