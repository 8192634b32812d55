// s17dcf_f: a sequence of Bessel functions Y of complex argument.
#include "special/hankel_report.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the arguments, computes n members of Y from order fnu upwards and reports the outcome. On
// a refusal or failure nzero stays 0.
void s17dcf_f(double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero, Complex hwork[],
              Integer* ifail, Integer)
{
    const HankelReport report("S17DCF", ifail);
    // Order of the last member: fnu = 0.5 and n = 3 give 2.5.
    const double highest = fnu + (n - 1.0);
    *nzero = 0;
    if (!report.accepts_nonzero(z) || !report.accepts(fnu, scale, n) || !report.in_range(z, highest)) return;

    // y and hwork are both handed on with this length, so the caller must provide n elements in
    // each.
    const auto members = static_cast<std::size_t>(n);
    const Integer zeros = bessel_y(z, fnu, is_scaled(scale), {y, members}, {hwork, members});
    if (report.failed(zeros, highest)) return;
    *nzero = zeros;
    report.finish(z, highest);
}
