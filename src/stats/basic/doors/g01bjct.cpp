// g01bjc: the binomial distribution.
#include "frame/report.hpp"
#include "stats/basic/counts.hpp"
#include "xel/g01.h"

using namespace xel::stats;

// Checks the arguments, then takes both tails and the point probability from one binomial_tails
// call.
void g01bjc(Integer n, double p, Integer k, double* prob_le, double* prob_gt, double* prob_eq, XelError* fail)
{
    const xel::Report report("g01bjc", fail);
    if (!report.at_least("n", n, 0) || !report.above("p", p, 0.0, "0.0") || !report.below("p", p, 1.0, "1.0") ||
        !report.at_least("k", k, 0))
        return;
    if (k > n) return report.error<XE_2_INT_ARG_GT>("k", k, "n", n, "k", "n");
    const auto trials = static_cast<double>(n);
    // Multiplying as doubles avoids integer overflow. The bound itself is allowed: n = 4000000
    // with p = 0.5 gives exactly 1e6 and passes.
    if (trials * p * (1.0 - p) > 1e6) return report.error<XE_VARIANCE_TOO_LARGE>("n*p*(1.0-p)");
    const CountTails tails = binomial_tails(trials, p, static_cast<double>(k));
    *prob_le = tails.lower;
    *prob_gt = tails.upper;
    *prob_eq = tails.at;
    report.success();
}
