// g01eec: the tails and the density of the beta distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Stores both beta tails and the density for x from 0 to 1 and parameters up to 1e6. The unnamed
// fourth argument is ignored.
void g01eec(double x, double a, double b, double, double* lower, double* upper, double* density, XelError* fail)
{
    const xel::Report report("g01eec", fail);
    if (!report.at_least("x", x, 0.0, "0.0") || !report.at_most("x", x, 1.0, "1.0") ||
        !report.above("a", a, 0.0, "0.0") || !report.above("b", b, 0.0, "0.0") ||
        !report.at_most("a", a, 1e6, "1.0e6") || !report.at_most("b", b, 1e6, "1.0e6"))
        return;
    const BetaValues values = beta_values(x, a, b);
    *lower = values.lower;
    *upper = values.upper;
    *density = values.density;
    // Underflow is reported after the values are stored, so the caller receives them with the
    // error.
    if (values.underflow) report.error<XE_PROBAB_CLOSE_TO_TAIL>();
    else report.success();
}
