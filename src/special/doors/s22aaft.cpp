// s22aaf_f: the associated Legendre functions of one order.
#include <cmath>
#include <cstdlib>

#include "frame/ifail.hpp"
#include "special/legendre.hpp"
#include "xel/internal/s22.h"

using namespace xel::special;

// Tests nl and m first, then mode, then x, and leaves p untouched on a refusal. All faults share
// number 1 and differ only in their message.
void s22aaf_f(Integer mode, double x, Integer m, Integer nl, double p[], Integer* ifail)
{
    const xel::IfailReport report("S22AAF", ifail);
    const long long wide = std::llabs(m);
    // Of two faults the one of m and nl is reported.
    if (m == 0 && nl < 0) return report.error(1, "\n ** On entry, NL .lt. 0 when abs(M) .eq. 0: NL = %16ld", nl);
    if (m == 0 && nl > 100) return report.error(1, "\n ** On entry, NL .gt. 100 when abs(M) .eq. 0: NL = %16ld", nl);
    // The case m = 0 was dealt with above, so this message can speak of a nonzero m.
    if (nl < 0) return report.error(1, "\n ** On entry, NL .lt. 0 when abs(M) .ne. 0: NL = %16ld", nl);
    if (wide > 27) return report.error(1, "\n ** On entry, abs(M) .gt. 27: abs(M) = %16ld", wide);
    // The sum must not exceed 55: m = -20 allows nl up to 35.
    if (m != 0 && nl + wide > 55)
        return report.error(1, "\n ** On entry, NL + abs(M) .gt. 55:\n    NL = %16ld abs(M) = %16ld", nl, wide);
    if (mode < 1) return report.error(1, "\n ** On entry, MODE .lt. 1: MODE = %16ld", mode);
    if (mode > 2) return report.error(1, "\n ** On entry, MODE .gt. 2: MODE = %16ld", mode);
    // The negation also catches a NaN x.
    if (!(std::fabs(x) <= 1.0))
        return report.error(1, "\n ** On entry, abs(X) .gt. 1.0: abs(X) = %13.5e", std::fabs(x));

    legendre_functions(mode == 2, x, m, nl, p);
    report.success();
}
