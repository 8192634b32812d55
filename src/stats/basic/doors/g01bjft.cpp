// g01bjf_f: the binomial distribution.
#include "frame/ifail.hpp"
#include "stats/basic/counts.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Delivers both binomial tails and the point probability after checking the arguments, with faults
// numbered 1, 2, 3 and 5. A rejected call leaves the three results untouched.
void g01bjf_f(Integer n, double p, Integer k, double* prob_le, double* prob_gt, double* prob_eq, Integer* ifail)
{
    const xel::IfailReport report("G01BJF", ifail);
    if (n < 0) return report.error(1, " ** On entry, N.lt.1: N =%16ld", n);
    // Written as a negation so that a NaN, which fails both comparisons, is rejected too.
    if (!(p > 0.0 && p < 1.0)) return report.error(2, " ** On entry, P.le.0.0 or P.ge.1.0: P =%13.5e", p);
    if (k < 0 || k > n) return report.error(3, " ** On entry, K.lt.0 or K.gt.N: K =%16ld  N =%16ld", k, n);
    const auto trials = static_cast<double>(n);
    const double variance = trials * p * (1.0 - p);
    // Needs valid n and p, hence its place after their checks.
    if (variance > 1e6)
        return report.error(5,
                            " ** On entry, the variance exceeds%10.1e: variance =%13.6e\n"
                            "              N =%16ld  P =%13.5e",
                            1e6, variance, n, p);
    const CountTails tails = binomial_tails(trials, p, static_cast<double>(k));
    *prob_le = tails.lower;
    *prob_gt = tails.upper;
    *prob_eq = tails.at;
    report.success();
}
