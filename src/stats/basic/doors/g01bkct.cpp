// g01bkc: the Poisson distribution.
#include "frame/report.hpp"
#include "stats/basic/counts.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Bounds the mean to above 0 and at most 1e6 and the count to 0 or more, then gets both tails and
// the point probability from one poisson_tails call.
void g01bkc(double rlamda, Integer k, double* prob_le, double* prob_gt, double* prob_eq, XelError* fail)
{
    const xel::Report report("g01bkc", fail);
    if (!report.above("rlamda", rlamda, 0.0, "0.0") || !report.at_least("k", k, 0) ||
        !report.at_most("rlamda", rlamda, 1e6, "1.0e6"))
        return;
    const CountTails tails = poisson_tails(rlamda, static_cast<double>(k));
    *prob_le = tails.lower;
    *prob_gt = tails.upper;
    *prob_eq = tails.at;
    report.success();
}
