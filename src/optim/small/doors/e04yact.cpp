// e04yac: checks the Jacobian of a sum of squares.
#include "optim/small/squares_call.hpp"
#include "xel/e04.h"

// Checks at x the Jacobian that lsqfun gives against its residuals, once squares_suit has accepted
// m, n and tdfjac. The residuals go to fvec and the Jacobian to fjac.
void e04yac(Integer m, Integer n, Xel_Residuals lsqfun, const double x[], double fvec[], double fjac[], Integer tdfjac,
            Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04yac", fail);
    if (!squares_suit(m, n, tdfjac, report)) return;
    Xel_Comm own{};
    if (comm == nullptr) comm = &own;
    comm->resid_index = 0;
    if (passes(report, check_jacobian(lsqfun, m, {n, x}, fvec, {fjac, tdfjac}, comm), *comm)) report.success();
}
