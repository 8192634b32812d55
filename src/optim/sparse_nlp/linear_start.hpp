// Where a nonlinear program begins: on the linear rows, as near as can be to the caller's point.
#pragma once

#include "optim/sparse_nlp/nonlinear_functions.hpp"
#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

// Moves x, within the bounds, onto the linear rows: to the nearest point if that has no more superbasic variables than
// allowed. Where there is none the ending is infeasible, and the result tells what is left.
SolverResult approach_linear_rows(const NonlinearProgram& program, const SolverRules& rules, double x[],
                                  Monitor& monitor);

}  // namespace xel::optim::sparse
