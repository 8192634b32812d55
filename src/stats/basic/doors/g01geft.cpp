// g01gef_f: the lower tail of the non-central beta distribution.
#include "frame/ifail.hpp"
#include "stats/basic/noncentral.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Sums the non-central beta series up to x and reports through ifail. Arguments outside their
// ranges give code 1 and 0.0; after that the sum is returned with whatever code applies.
double g01gef_f(double x, double a, double b, double rlamda, double tol, Integer maxit, Integer* ifail)
{
    const xel::IfailReport report("G01GEF", ifail);
    if (!(a > 0.0 && b > 0.0))
        return report.error(1, " ** On entry A.le.0.0 or B.le.0.0: A = %13.5e B = %13.5e", a, b), 0.0;
    if (a > 1e6 || b > 1e6) return report.error(1, " ** On entry A or B too big: A = %13.5e B = %13.5e", a, b), 0.0;
    // The negation refuses a NaN along with values outside the range.
    if (!(rlamda >= 0.0 && rlamda <= largest_lambda)) {
        report.error(1, " ** On entry, RLAMDA.lt.0.0 or RLAMDA too large: RLAMDA = %13.5e", rlamda);
        return 0.0;
    }
    if (!(x >= 0.0 && x <= 1.0)) return report.error(1, " ** On entry, X.lt.0.0 OR .X.gt.1.0: X = %13.5e", x), 0.0;
    if (maxit < 1) return report.error(1, " ** On entry, MAXIT.lt.1: MAXIT = %13ld", maxit), 0.0;

    const SeriesSum sum = noncentral_beta(a, b, beta_point(a, b, x), rlamda, series_limits(tol, maxit));
    if (!sum.converged) report.error(2, " ** The solution has failed to converge in %16ld iterations.", maxit);
    else if (!(sum.value >= xel::smallest) && x > 0.0) report.error(3, " ** Probability too close to 0.0 or 1.0.");
    else report.success();
    return sum.value;
}
