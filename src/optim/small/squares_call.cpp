/*
 * Surrounds a least-squares run: one function checks the arguments and opens the call, the other
 * solves, stores the sum and passes the code to conclude().
 */
#include "optim/small/squares_call.hpp"

#include "optim/small/conclusion.hpp"

namespace xel::optim {

bool begin_squares(SolverCall<Xel_Optim_Options>& call, const Sizes& sizes, Integer tdfjac, const Report& report)
{
    const Integer n = sizes.n;
    if (!squares_suit(sizes.m, n, tdfjac, report) || !call.take_options() || !call.begin()) return false;
    const Integer width = call.options.tdv;
    if (width < n) return report.error<XE_2_INT_ARG_LT>("options.tdv", width, "n", n, "tdv", "n"), false;
    call.list(sizes);
    return true;
}

void minimise_squares(ResidualModel& residuals, const SquaresPoint& at, double* fsumsq,
                      SolverCall<Xel_Optim_Options>& call, const Report& report)
{
    Xel_Optim_Options& options = call.options;
    const Monitor monitor{&call.output, options.print_level, options.print_fun, call.comm, report};
    SquaresSolver solver(residuals, at, options, call.sets(&Xel_Optim_Options::step_max), monitor);
    // Both objects are tested before run(), which works in their arrays.
    if (!residuals || !solver) return report.out_of_memory();

    const Integer code = solver.run();
    // A stop by the caller leaves *fsumsq as it was; other codes, failures too, store the sum
    // reached.
    if (code != XE_USER_STOP) *fsumsq = solver.sum;
    conclude(call, code, report);
}

}  // namespace xel::optim
