// g01fcc: the deviate of the chi-square distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Finds the chi-square point with lower tail p. Arguments are checked first, then
// chi_square_deviate does the work and its outcome picks the report. A value that did not converge
// is still returned beside its error, while out_of_range gives 0.0.
double g01fcc(double p, double df, XelError* fail)
{
    const xel::Report report("g01fcc", fail);
    if (!report.at_least("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") ||
        !report.above("df", df, 0.0, "0.0"))
        return 0.0;
    // The comma reports success first and then yields 0.0, the lower end of the distribution.
    if (p == 0.0) return report.success(), 0.0;

    const Deviate x = chi_square_deviate(p, df);
    if (x.outcome == Deviate::out_of_range) return report.error<XE_PROBAB_CLOSE_TO_TAIL>(), 0.0;
    if (x.outcome == Deviate::not_converged) report.error<XE_ALG_NOT_CONV>(Integer{most_evaluations});
    else report.success();
    return x.value;
}
