// g12aaf_f: the product-limit estimate of a survivor function.
#include "frame/ifail.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/regression/survivor_function.hpp"
#include "xel/internal/g12.h"

using namespace xel::stats;

// Makes the same estimate as g12aac, but works in the caller's iwk, which needs n entries, and so
// has no memory failure to report. The observations are checked before the letter freq, so a bad
// code or time is reported ahead of a bad option.
void g12aaf_f(Integer n, const double t[], const Integer ic[], const char* freq, const Integer ifreq[], Integer* nd,
              double tf[], double surv[], double se[], Integer iwk[], Integer* ifail, Integer)
{
    const xel::IfailReport report("G12AAF", ifail);
    if (n < 2) return report.error(1, " ** On entry, N.lt.2 : N =%16ld", n);
    for (Integer i = 0; i < n; ++i) {
        if (ic[i] != 0 && ic[i] != 1) return report.error(3, " ** On entry, element %16ld of IC .ne. 0 or 1.", i + 1);
        // True only for a NaN, which can't be ordered among the times.
        if (t[i] != t[i]) return report.error(5, " ** On entry, element %16ld of T is not a number.", i + 1);
    }
    if (!is_letter(freq, "fs")) return report.error(2, " ** On entry, FREQ is not valid: FREQ = %1.1s", freq);
    // With the letter s the caller's ifreq is ignored and never read, so it need not hold
    // anything.
    const Integer* const frequencies = is_letter(freq, "f") ? ifreq : nullptr;
    if (const Integer i = first_negative(n, frequencies); i < n)
        return report.error(4, " ** On entry, element %16ld of IFREQ .lt. 0.", i + 1);
    *nd = estimate_survivors({n, t, ic, frequencies}, iwk, tf, surv, se);
    report.success();
}
