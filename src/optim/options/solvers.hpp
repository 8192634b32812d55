// The solvers that take options.
#pragma once

#include "optim/options/solver.hpp"

namespace xel::optim {

#define XEL_E04_SOLVER(solver, ...) extern const Solver solver;
#define XEL_H02_SOLVER(solver, ...) extern const Solver solver;
#include "optim/options/solvers.def"
#undef XEL_E04_SOLVER
#undef XEL_H02_SOLVER

}  // namespace xel::optim
