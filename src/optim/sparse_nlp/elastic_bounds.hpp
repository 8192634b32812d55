// Linear programs whose variables may pass their bounds as far as others, at a price of one for each unit.
#pragma once

#include "optim/sparse_qp/program_solver.hpp"

namespace xel::optim::sparse {

// Finds, within the outermost bounds and the rows, the point that is least beyond the program's own bounds in all: that
// sum is the objective of the result. Both kinds of bounds are those of the variables, then of the rows; where they are
// the same, they hold. x, state: where to begin, with a basis; and the solution. multipliers: of the sum.
SolverResult minimise_excess(const GivenProgram& program, const double outermost_lower[],
                             const double outermost_upper[], const SolverRules& rules, double x[], Integer state[],
                             double multipliers[], SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
