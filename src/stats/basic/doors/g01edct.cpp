// g01edc: the tails of the F distribution.
#include "frame/report.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Computes both tails of the F distribution at once and returns the one asked for.
double g01edc(Xel_TailProbability tail, double f, double df1, double df2, XelError* fail)
{
    const xel::Report report("g01edc", fail);
    if (!report.above("df1", df1, 0.0, "0.0") || !report.above("df2", df2, 0.0, "0.0") ||
        !report.at_least("f", f, 0.0, "0.0") || !accepts_one_tail(report, tail))
        return 0.0;
    const Tails tails = f_tails(f, df1, df2);
    // Unlike an argument fault, which returns 0, this report still lets the computed tail through.
    if (is_f_out_of_reach(tails, f, df1, df2)) report.error<XE_PROBAB_CLOSE_TO_TAIL>();
    else report.success();
    return tails.of(tail);
}
