// g01fec: the deviate of the beta distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Finds the beta point with lower tail p through beta_deviate, for a and b up to 1e6. The unnamed
// fourth argument is ignored. Both failing outcomes still return the value found.
double g01fec(double p, double a, double b, double, XelError* fail)
{
    const xel::Report report("g01fec", fail);
    if (!report.at_least("p", p, 0.0, "0.0") || !report.at_most("p", p, 1.0, "1.0") ||
        !report.above("a", a, 0.0, "0.0") || !report.above("b", b, 0.0, "0.0") ||
        !report.at_most("a", a, 1e6, "1.0e6") || !report.at_most("b", b, 1e6, "1.0e6"))
        return 0.0;
    // The distribution lives on [0, 1], so p = 0 and p = 1 are their own deviates.
    if (p == 0.0 || p == 1.0) return report.success(), p;

    const Deviate x = beta_deviate(p, a, b);
    if (x.outcome == Deviate::out_of_range) report.error<XE_RES_NOT_ACC>();
    else if (x.outcome == Deviate::not_converged) report.error<XE_SOL_NOT_CONV>();
    else report.success();
    return x.value;
}
