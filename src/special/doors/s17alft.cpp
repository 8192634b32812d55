// s17alf_f: the zeros of a Bessel function or of its derivative.
#include "frame/ifail.hpp"
#include "special/bessel_zeros.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the arguments in order and reports the first that fails as error 1, before x is touched;
// otherwise find_bessel_zeros fills x.
void s17alf_f(double a, Integer n, Integer mode, double rel, double x[], Integer* ifail)
{
    const xel::IfailReport report("S17ALF", ifail);
    // The negated test also refuses NaN, which a plain a < 0.0 would let through; rel is tested in
    // the same way.
    if (!(a >= 0.0)) return report.error(1, " ** On entry, A .lt. 0.0: A = %13.5e", a);
    if (a > 100000.0) return report.error(1, " ** On entry, A .gt. 100000.0: A = %13.5e", a);
    if (n <= 0) return report.error(1, " ** On entry, N .le. 0: N = %1ld", n);
    // The two ends of the range are tested apart because their messages differ.
    if (mode <= 0) return report.error(1, " ** On entry, MODE .lt. 1: MODE = %1ld", mode);
    if (mode > 4) return report.error(1, " ** On entry, MODE .gt. 4: MODE = %1ld", mode);
    if (!(rel > 0.0)) return report.error(1, " ** On entry, REL .le. 0.0: REL = %13.5e", rel);

    find_bessel_zeros(ZerosOf{mode}, a, n, rel, x);
    report.success();
}
