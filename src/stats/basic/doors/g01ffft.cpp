// g01fff_f: the deviate of the gamma distribution.
#include "frame/ifail.hpp"
#include "stats/basic/deviates.hpp"
#include "xel/internal/g01.h"

using namespace xel::stats;

// Gives the gamma deviate for shape a and scale b, reporting through ifail. The unnamed argument
// is ignored, and b enters as a factor after gamma_deviate has solved for a.
double g01fff_f(double p, double a, double b, double, Integer* ifail)
{
    const xel::IfailReport report("G01FFF", ifail);
    if (!(p >= 0.0 && p < 1.0)) return report.error(1, " ** On entry, P.lt.0.0 .OR. P.ge.1.0: P = %13.5e", p), 0.0;
    if (!(a > 0.0)) return report.error(2, " ** On entry, A.le.0.0 : A = %13.5e", a), 0.0;
    // Both limits on a and the one on b share code 2, so the message tells them apart.
    if (a > 1e6) return report.error(2, " ** On entry, A is too large: A = %13.5e", a), 0.0;
    if (!(b > 0.0)) return report.error(2, " ** On entry, B .le. 0.0 : B = %13.5e", b), 0.0;
    if (p == 0.0) return report.success(), 0.0;

    // p is above 0 and below 1 by now, so neither tail passed on is empty by request.
    const Deviate x = gamma_deviate(a, tails_of_level(p)).times(b);
    if (x.outcome == Deviate::out_of_range) return report.error(3, " ** P is too close to 0.0 or 1.0"), 0.0;
    if (x.outcome == Deviate::not_converged) report.error(4, " ** Solution fails to converge.");
    else report.success();
    return x.value;
}
