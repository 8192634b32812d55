// g01gbf_f: the lower tail of the non-central Student's t distribution.
#include "frame/ifail.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Checks df and maxit, sums the series with noncentral_student and reports through ifail. All four
// error codes return 0.0, so a partial sum is not handed out.
double g01gbf_f(double t, double df, double delta, double tol, Integer maxit, Integer* ifail)
{
    const xel::IfailReport report("G01GBF", ifail);
    if (!(df >= 1.0)) return report.error(1, " ** On entry, DF.lt.1.0: DF = %12.5e", df), 0.0;
    if (maxit < 1) return report.error(2, " ** On entry, MAXIT.lt.1 : MAXIT = %16ld", maxit), 0.0;
    const SeriesSum sum = noncentral_student(t, df, delta, series_limits(tol, maxit));
    if (!sum.converged) return report.error(3, " ** Series failed to converge in %16ld iterations.", maxit), 0.0;
    // A converged sum below xel::smallest, zero included, counts as too small and not as an
    // answer.
    if (sum.value < xel::smallest) return report.error(4, " ** Probability too small to calculate."), 0.0;
    report.success();
    return sum.value;
}
