// g01fcf_f: the deviate of the chi-square distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Validates p and df, asks chi_square_deviate for the point and maps its outcome to an ifail code.
// Codes 1 to 3 come with 0.0, but code 4 comes with the last value reached.
double g01fcf_f(double p, double df, Integer* ifail)
{
    const xel::IfailReport report("G01FCF", ifail);
    // The negated range also refuses a NaN, which fails both comparisons.
    if (!(p >= 0.0 && p < 1.0)) return report.error(1, " ** On entry, P.lt.0 .OR. P.gt.1: P = %13.5e", p), 0.0;
    if (!(df > 0.0)) return report.error(2, " ** On entry, DF.le.0.0 : DF = %13.5e", df), 0.0;
    if (p == 0.0) return report.success(), 0.0;

    const Deviate x = chi_square_deviate(p, df);
    if (x.outcome == Deviate::out_of_range) return report.error(3, " ** P is too close to 0.0 or 1.0 "), 0.0;
    if (x.outcome == Deviate::not_converged) report.error(4, " ** Solution has failed to converge");
    else report.success();
    return x.value;
}
