// g01gcf_f: the lower tail of the non-central chi-square distribution.
#include "frame/ifail.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Validates the arguments, then lets noncentral_chi_square sum the series within tol and maxit.
// Bad arguments all give code 1 and 0.0.
double g01gcf_f(double x, double df, double rlamda, double tol, Integer maxit, Integer* ifail)
{
    const xel::IfailReport report("G01GCF", ifail);
    if (!(df >= 0.0)) return report.error(1, " ** On entry, DF.lt.0.0 : DF = %13.5e", df), 0.0;
    if (!(rlamda >= 0.0)) return report.error(1, " ** On entry, RLAMDA.lt.0.0 : RLAMDA = %13.5e", rlamda), 0.0;
    if (!(x >= 0.0)) return report.error(1, " ** On entry, X.lt.0.0 : X = %13.5e", x), 0.0;
    // Each may be zero alone, so df = 0 with rlamda = 2 passes.
    if (rlamda == 0.0 && df == 0.0) return report.error(1, " ** On entry, DF.eq.0.0 and RLAMDA.eq.0.0"), 0.0;
    if (maxit < 1) return report.error(1, " ** On entry, MAXIT.lt.1 : MAXIT = %16ld", maxit), 0.0;

    const SeriesSum sum = noncentral_chi_square(x, df, rlamda, series_limits(tol, maxit));
    // Code 3 warns about the sum but does not withhold it: the partial value is returned below.
    if (sum.converged) report.success();
    else report.error(3, " ** Convergence has not been achieved in MAXIT steps: MAXIT = %16ld", maxit);
    return sum.value;
}
