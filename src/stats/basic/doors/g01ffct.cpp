// g01ffc: the deviate of the gamma distribution.
#include "frame/report.hpp"
#include "stats/basic/deviates.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Finds the gamma point with lower tail p: gamma_deviate works with a alone, and times(b) then
// applies the scale. The unnamed tolerance-position argument is ignored.
double g01ffc(double p, double a, double b, double, XelError* fail)
{
    const xel::Report report("g01ffc", fail);
    if (!report.at_least("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") ||
        !report.above("a", a, 0.0, "0.0") || !report.at_most("a", a, 1e6, "1.0e6") || !report.above("b", b, 0.0, "0.0"))
        return 0.0;
    if (p == 0.0) return report.success(), 0.0;

    const Deviate x = gamma_deviate(a, tails_of_level(p)).times(b);
    // The outcome is read after scaling. Out of range discards the value, whereas failed
    // convergence below keeps it.
    if (x.outcome == Deviate::out_of_range) return report.error<XE_PROBAB_CLOSE_TO_TAIL>(), 0.0;
    if (x.outcome == Deviate::not_converged) report.error<XE_ALG_NOT_CONV>(Integer{most_evaluations});
    else report.success();
    return x.value;
}
