// The listing of the options in force, which a solver prints before it starts.
#pragma once

#include "optim/options/solver.hpp"

namespace xel::optim {

template <class Options>
void list_options(const Solver& solver, const Sizes& sizes, Options& in_force, Xel_OutFile& output);

}  // namespace xel::optim
