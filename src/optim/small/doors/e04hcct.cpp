// e04hcc: checks the gradient of a function.
#include "optim/small/callers_derivatives.hpp"
#include "xel/e04.h"

// Checks at x that objfun's gradient agrees with its values, by way of check_gradient, and reports
// success only if passes accepts the code.
void e04hcc(Integer n, Xel_Objective objfun, const double x[], double* objf, double g[], Xel_Comm* comm, XelError* fail)
{
    using namespace xel::optim;
    const xel::Report report("e04hcc", fail);
    if (!report.at_least("n", n, 1)) return;
    Xel_Comm own{};
    // check_gradient and passes both use the record, so a null comm is replaced by a local one.
    if (comm == nullptr) comm = &own;
    if (passes(report, check_gradient(objfun, {n, x}, objf, g, comm), *comm)) report.success();
}
