// g01bkf_f: the Poisson distribution.
#include "frame/ifail.hpp"
#include "stats/basic/counts.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Returns both Poisson tails and the point probability, or a numbered fault with the results left
// untouched.
void g01bkf_f(double rlamda, Integer k, double* prob_le, double* prob_gt, double* prob_eq, Integer* ifail)
{
    const xel::IfailReport report("G01BKF", ifail);
    // The negated test also catches a NaN, which the later test against 1e6 would let through.
    if (!(rlamda > 0.0)) return report.error(1, " ** On entry, RLAMDA.le.0: RLAMDA =%13.5e", rlamda);
    if (k < 0) return report.error(2, " ** On entry, K.lt.0: K =%16ld", k);
    if (rlamda > 1e6) return report.error(3, " ** On entry, RLAMDA exceeds%10.1e: RLAMDA =%13.6e", 1e6, rlamda);
    const CountTails tails = poisson_tails(rlamda, static_cast<double>(k));
    *prob_le = tails.lower;
    *prob_gt = tails.upper;
    *prob_eq = tails.at;
    report.success();
}
