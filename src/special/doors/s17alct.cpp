// s17alc: the zeros of a Bessel function or of its derivative.
#include "frame/report.hpp"
#include "special/bessel_zeros.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the arguments in order, reports the first that fails and leaves x untouched then;
// otherwise find_bessel_zeros fills x.
void s17alc(double a, Integer n, Integer mode, double rel, double x[], XelError* fail)
{
    const xel::Report report("s17alc", fail);
    // The number 1 stands for all the refusals below and is put back to 0 just before success.
    report.errnum(1);
    // Written as a negation so that NaN is refused too, as a < 0.0 would be false for it.
    if (!(a >= 0.0)) return report.error<XE_REAL>("a", a, "a >= 0.0");
    if (a > 100000.0) return report.error<XE_REAL>("a", a, "a <= 100000.0");
    if (n <= 0) return report.error<XE_INT>("n", n, "n >= 1");
    if (mode < 1 || mode > 4) return report.error<XE_INT>("mode", mode, "1 <= mode <= 4");
    if (!(rel > 0.0)) return report.error<XE_REAL>("rel", rel, "rel > 0");

    find_bessel_zeros(ZerosOf{mode}, a, n, rel, x);
    report.errnum(0).success();
}
