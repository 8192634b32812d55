// s22aac: the associated Legendre functions of one order.
#include <cmath>
#include <cstdlib>

#include "frame/report.hpp"
#include "special/legendre.hpp"
#include "xel/internal/s22.h"

using namespace xel::special;

// Checks the arguments one by one, the first fault deciding the report, and fills p only when all
// pass. Mode 2 becomes the flag true for legendre_functions.
void s22aac(Integer mode, double x, Integer m, Integer nl, double p[], XelError* fail)
{
    const xel::Report report("s22aac", fail);
    report.errnum(1);
    const long long order = std::llabs(m);
    // Written as a negation so that a NaN x is refused too.
    if (!(std::fabs(x) <= 1.0)) return report.error<XE_REAL>("x", x, "abs(x) <= 1.0");
    if (mode != 1 && mode != 2) return report.error<XE_INT>("mode", mode, "mode = 1 or 2");
    if (nl < 0) return report.error<XE_INT>("nl", nl, "nl >= 0");
    if (order > 27) return report.error<XE_INT>("m", m, "abs(m) <= 27");
    if (m == 0 && nl > 100) return report.error<XE_INT_2>("m", m, "nl", nl, "nl <= 100 when m = 0");
    // For m = -27, nl = 28 gives 55 and passes; nl = 29 is refused.
    if (m != 0 && nl + order > 55) return report.error<XE_INT_2>("m", m, "nl", nl, "nl <= 55 - ABS(m) when m != 0");

    legendre_functions(mode == 2, x, m, nl, p);
    report.errnum(0).success();
}
