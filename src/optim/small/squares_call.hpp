// What the public functions for sums of squares share.
#pragma once

#include "optim/small/callers_derivatives.hpp"
#include "optim/small/squares_solver.hpp"

namespace xel::optim {

inline bool squares_suit(Integer m, Integer n, Integer tdfjac, const Report& report)
{
    return report.at_least("n", n, 1) && report.spans("m", m, "n", n) && report.spans("tdj", tdfjac, "n", n);
}

// Checks the arguments, takes the options and begins the call. The trailing dimension of a v of the caller's own is
// looked at when the output file has been found usable. False: a fault was reported.
bool begin_squares(SolverCall<Xel_Optim_Options>& call, const Sizes& sizes, Integer tdfjac, const Report& report);

// Solves the problem and tells how that ended.
void minimise_squares(ResidualModel& residuals, const SquaresPoint& at, double* fsumsq,
                      SolverCall<Xel_Optim_Options>& call, const Report& report);

}  // namespace xel::optim
