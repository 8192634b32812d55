// g01ecc: the tails of the chi-square distribution.
#include "frame/report.hpp"
#include "special/incomplete_gamma.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Picks one tail of chi-square after checking the arguments, returning 0 on a fault.
double g01ecc(Xel_TailProbability tail, double x, double df, XelError* fail)
{
    const xel::Report report("g01ecc", fail);
    if (!report.at_least("x", x, 0.0, "0.0") || !report.above("df", df, 0.0, "0.0") || !accepts_one_tail(report, tail))
        return 0.0;
    const double result = chi_square_tails(x, df).of(tail);
    // A NaN is the sign that the series did not converge; it is reported with the term limit and
    // not passed on.
    if (std::isnan(result)) return report.error<XE_ALG_NOT_CONV>(Integer{xel::special::most_gamma_terms}), 0.0;
    report.success();
    return result;
}
