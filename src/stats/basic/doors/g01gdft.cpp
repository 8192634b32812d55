// g01gdf_f: the lower tail of the non-central F distribution.
#include "frame/ifail.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Sums the non-central F series up to f and reports through ifail. All argument errors share code
// 1 and return 0.0; codes 2 and 3 come with the sum as it stands.
double g01gdf_f(double f, double df1, double df2, double rlamda, double tol, Integer maxit, Integer* ifail)
{
    const xel::IfailReport report("G01GDF", ifail);
    if (!(df1 > 0.0 && df2 > 0.0)) {
        report.error(1, " ** On entry, DF1.le.0.0 or DF2.le.0.0: DF1 = %13.5e DF2 = %13.5e", df1, df2);
        return 0.0;
    }
    if (df1 > 1e6) return report.error(1, " ** On entry, DF1 is too large: DF1 = %13.5e", df1), 0.0;
    if (!(f > 0.0)) return report.error(1, " ** On entry, F.le.0.0: F = %13.5e", f), 0.0;
    if (!(rlamda >= 0.0)) return report.error(1, " ** On entry, RLAMDA.lt.0.0: RLAMDA = %13.5e", rlamda), 0.0;
    if (maxit < 1) return report.error(1, " ** On entry, MAXIT.lt.1 : MAXIT = %16ld", maxit), 0.0;
    // The limit on rlamda applies up to df2 = 1e6. With df2 = 2e6 any rlamda from 0 up goes on to
    // noncentral_f.
    if (rlamda > largest_lambda && df2 <= 1e6)
        return report.error(1, " ** On entry, RLAMDA is too large : RLAMDA =%13.5e", rlamda), 0.0;

    const SeriesSum sum = noncentral_f(f, df1, df2, rlamda, series_limits(tol, maxit));
    // Convergence is judged before size, so a small unfinished sum gets code 2 and not 3.
    if (!sum.converged) report.error(2, " ** Solution has failed to converge in %16ld iterations", maxit);
    else if (!(sum.value >= xel::smallest)) report.error(3, " ** Accurate calculation of probability not possible");
    else report.success();
    return sum.value;
}
