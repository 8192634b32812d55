// g01fdc: the deviate of the F distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Finds the F point with lower tail p for df1 and df2 degrees of freedom. Once the arguments pass,
// f_deviate computes the point and its outcome selects the report.
double g01fdc(double p, double df1, double df2, XelError* fail)
{
    const xel::Report report("g01fdc", fail);
    if (!report.at_least("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") ||
        !report.above("df1", df1, 0.0, "0.0") || !report.above("df2", df2, 0.0, "0.0"))
        return 0.0;
    if (p == 0.0) return report.success(), 0.0;

    const Deviate f = f_deviate(p, df1, df2);
    if (f.outcome == Deviate::out_of_range) return report.error<XE_PROBAB_CLOSE_TO_TAIL>(), 0.0;
    // No return here: the unconverged value still reaches the caller.
    if (f.outcome == Deviate::not_converged) report.error<XE_SOL_NOT_CONV>();
    else report.success();
    return f.value;
}
