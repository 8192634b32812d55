// g01fef_f: the deviate of the beta distribution.
#include "frame/ifail.hpp"
#include "stats/basic/distributions.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Computes the beta deviate with beta_deviate and reports through ifail; the unnamed argument has
// no effect. Codes 1 and 2 return 0.0, while codes 3 and 4 return the value that was reached.
double g01fef_f(double p, double a, double b, double, Integer* ifail)
{
    const xel::IfailReport report("G01FEF", ifail);
    if (!(p >= 0.0 && p <= 1.0)) return report.error(1, " ** On entry P.lt.0.0 .or. P.gt.1.0: P = %13.5e", p), 0.0;
    if (!(a > 0.0 && b > 0.0))
        return report.error(2, " ** On entry either A or B .le. 0.0: A = %13.5e B = %13.5e", a, b), 0.0;
    // A NaN was already refused above, so a plain comparison is enough here. It shares code 2 with
    // the sign check.
    if (a > 1e6 || b > 1e6)
        return report.error(2, " ** On entry A and/or B is too large: A = %13.5e B = %13.5e", a, b), 0.0;
    if (p == 0.0 || p == 1.0) return report.success(), p;

    const Deviate x = beta_deviate(p, a, b);
    if (x.outcome == Deviate::out_of_range) report.error(4, " ** Requested accuracy not achieved");
    else if (x.outcome == Deviate::not_converged) report.error(3, " ** The solution failed to converge.");
    else report.success();
    return x.value;
}
