// g04dbc: simultaneous confidence intervals for the differences between treatment means.
#include "frame/report.hpp"
#include "stats/regression/mean_differences.hpp"
#include "xel/g04.h"

using namespace xel::stats;

// Compares treatment means in pairs: a factor is found from the method, the degrees of freedom and
// the confidence level, and find_intervals applies it to the standard errors in c. The checks come
// first, so the interval arrays are not touched when an argument is refused.
void g04dbc(Xel_IntervalMethod type, Integer nt, const double treatmean[], double rdf, const double c[], Integer tdc,
            double clevel, double lower[], double upper[], Integer signif[], XelError* fail)
{
    const xel::Report report("g04dbc", fail);
    if (!report.at_least("nt", nt, 2) || !report.spans("tdc", tdc, "nt", nt) ||
        !report.at_least("rdf", rdf, 1.0, "1.0"))
        return;
    // The negated form also refuses a NaN.
    if (!(clevel > 0.0 && clevel < 1.0)) return report.error<XE_REAL>("clevel", clevel, "0.0 < clevel < 1.0");
    if (!report.one_of(
            "type", type,
            {Xel_TukeyInterval, Xel_BonferroniInterval, Xel_DunnInterval, Xel_FisherInterval, Xel_ScheffeInterval}))
        return;
    // The test reads the part of c below the diagonal, where the standard errors are. For nt = 3
    // that is c[1][0], c[2][0] and c[2][1].
    for (std::ptrdiff_t i = 1; i < nt; ++i)
        for (std::ptrdiff_t j = 0; j < i; ++j)
            if (const double error = c[i * tdc + j]; !(error > 0.0))
                return report.error<XE_2D_REAL_ARRAY_CONS>("c", i, j, error,
                                                           "c[i][j] > 0.0 for i=1,2,...,nt-1;j=0,1,...,i-1");

    const double factor = interval_factor(type, nt, rdf, clevel);
    // Only a NaN differs from itself, and that is how interval_factor signals failure.
    if (factor != factor) {
        if (type == Xel_TukeyInterval) return report.error<XE_STUDENTIZED_STAT>();
        return report.error<XE_INTERNAL_ERROR>();
    }
    find_intervals(nt, treatmean, {c, tdc}, factor, lower, upper, signif);
    report.success();
}
