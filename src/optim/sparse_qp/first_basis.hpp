// A first basis for a program whose variables mostly stand between their bounds, as they do where a nonlinear one
// begins.
#pragma once

#include "optim/sparse_qp/basis_factors.hpp"
#include "optim/sparse_qp/monitor.hpp"

namespace xel::optim::sparse {

// Gives the rows without freedom of their own a basic column each, chosen for a well-conditioned basis among those that
// are basic or between their bounds. Where these don't do, and in all other rows, the slacks are basic.
Halt choose_first_basis(Program& program, const LuSettings& settings, SimplexMonitor& monitor);

}  // namespace xel::optim::sparse
