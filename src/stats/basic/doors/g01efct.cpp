// g01efc: the tails of the gamma distribution.
#include "frame/report.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Reduces the gamma distribution to unit scale and returns one tail, or 0 on a fault.
double g01efc(Xel_TailProbability tail, double g, double a, double b, XelError* fail)
{
    const xel::Report report("g01efc", fail);
    if (!accepts_one_tail(report, tail) || !report.at_least("g", g, 0.0, "0.0") || !report.above("a", a, 0.0, "0.0") ||
        !report.above("b", b, 0.0, "0.0"))
        return 0.0;
    // Dividing by b removes the scale: g = 6 with b = 2 is looked up at 3.
    const double result = gamma_tails(g / b, a).of(tail);
    // A NaN means that the series ran out of terms.
    if (std::isnan(result)) return report.error<XE_ALG_NOT_CONV>(Integer{xel::special::most_gamma_terms}), 0.0;
    report.success();
    return result;
}
