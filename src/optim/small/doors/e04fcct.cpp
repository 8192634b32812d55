// e04fcc: a minimum of a sum of squares from the values of its residuals.
#include "optim/options/solvers.hpp"
#include "optim/small/squares_call.hpp"
#include "xel/e04.h"

void e04fcc(Integer m, Integer n, Xel_ResidualValues lsqfun, double x[], double* fsumsq, double fvec[], double fjac[],
            Integer tdfjac, Xel_Optim_Options* options, Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04fcc", fail);
    const Sizes sizes{.n = n, .m = m};
    SolverCall call(sum_of_squares, sizes, options, comm, report);
    if (!begin_squares(call, sizes, tdfjac, report)) return;

    DifferencedResiduals residuals(lsqfun, m, n, call.comm);
    minimise_squares(residuals, {x, fvec, {fjac, tdfjac}}, fsumsq, call, report);
}
