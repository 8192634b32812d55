// s17alc: the zeros of a Bessel function or of its derivative.
#include "frame/ifail.hpp"
#include "frame/report.hpp"
#include "xel/internal/s17.h"

void s17alc(double a, Integer n, Integer mode, double rel, double x[], XelError* fail)
{
    const xel::Report report("s17alc", fail);
    Integer ifail = xel::silent_soft;
    s17alf_f(a, n, mode, rel, x, &ifail);
    report.errnum(ifail);
    if (ifail == 0) return report.success();

    if (!(a >= 0.0)) return report.error<XE_REAL>("a", a, "a >= 0.0");
    if (a > 100000.0) return report.error<XE_REAL>("a", a, "a <= 100000.0");
    if (n <= 0) return report.error<XE_INT>("n", n, "n >= 1");
    if (mode < 1 || mode > 4) return report.error<XE_INT>("mode", mode, "1 <= mode <= 4");
    report.error<XE_REAL>("rel", rel, "rel > 0");
}
