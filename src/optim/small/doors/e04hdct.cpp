// e04hdc: checks the second derivatives of a function.
#include "optim/small/callers_derivatives.hpp"
#include "xel/e04.h"

// Checks at x the second derivatives from hessfun against objfun, by way of check_hessian, with g,
// hesl and hesd as the caller's arrays for the results. A null comm is replaced by a local record.
void e04hdc(Integer n, Xel_Objective objfun, Xel_SecondDerivatives hessfun, const double x[], double g[], double hesl[],
            double hesd[], Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04hdc", fail);
    if (!report.at_least("n", n, 1)) return;
    Xel_Comm own{};
    if (comm == nullptr) comm = &own;
    if (passes(report, check_hessian(objfun, hessfun, {n, x}, g, hesl, hesd, comm), *comm)) report.success();
}
