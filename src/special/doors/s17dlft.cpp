// s17dlf_f: a sequence of Hankel functions of complex argument.
#include "special/hankel_report.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the arguments, computes n members of the Hankel function of kind m from order fnu upwards
// and reports the outcome. On a refusal or failure nzero stays 0.
void s17dlf_f(Integer m, double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero,
              Integer* ifail, Integer)
{
    const HankelReport report("S17DLF", ifail);
    const double highest = fnu + (n - 1.0);
    *nzero = 0;
    if (!report.accepts_nonzero(z) || !report.accepts(fnu, scale, n)) return;
    // Tested after z, fnu, scale and n, so a fault in those is reported first.
    if (m != 1 && m != 2) return report.error(1, " ** On entry, M has illegal value: M = %16ld", m);
    if (!report.in_range(z, highest)) return;

    const Integer zeros = hankel(m, z, fnu, is_scaled(scale), {y, static_cast<std::size_t>(n)});
    // zeros may be a failure status, so it is copied to nzero only after this test.
    if (report.failed(zeros, highest)) return;
    *nzero = zeros;
    report.finish(z, highest);
}
