// g01eef_f: the tails and the density of the beta distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Stores both beta tails and the density after checking x and the parameters. The unnamed fourth
// argument has no effect.
void g01eef_f(double x, double a, double b, double, double* lower, double* upper, double* density, Integer* ifail)
{
    const xel::IfailReport report("G01EEF", ifail);
    if (!(x >= 0.0 && x <= 1.0)) return report.error(1, " ** On entry X.lt.0.0 or X.gt.1.0: X = %13.5e", x);
    if (!(a > 0.0 && b > 0.0)) return report.error(2, " ** On entry A.le.0.0 or B.le.0.0: A = %13.5e B = %13.5e", a, b);
    // Shares fault 2 with the test above; only the message tells too large from not positive.
    if (a > 1e6 || b > 1e6) return report.error(2, " ** On entry A or B is too large: A = %13.5e B = %13.5e", a, b);
    const BetaValues values = beta_values(x, a, b);
    *lower = values.lower;
    *upper = values.upper;
    *density = values.density;
    // The three results are already in place when this is reported.
    if (values.underflow) report.error(4, " ** Probability too close to 0.0 or 1.0.");
    else report.success();
}
