// s17def_f: a sequence of Bessel functions J of complex argument.
#include "special/sequence_report.hpp"
#include "xel/internal/s17.h"

using namespace xel::special;

// Checks the arguments, computes n members of J from order fnu upwards and reports the outcome
// through one SequenceReport. On a refusal or failure nzero stays 0.
void s17def_f(double fnu, Complex z, Integer n, const char* scale, Complex y[], Integer* nzero, Integer* ifail, Integer)
{
    static constexpr SequenceFailures failures{
        .overflow = 2,
        .imprecise_size = " ** Results lack precision because abs(Z) = %13.5e .GT. %13.5e",
        .imprecise_order = " ** Results lack precision because FNU+N-1 = %13.5e .GT. %13.5e",
        .size_beyond = " ** No computation because abs(Z) =%13.5e .GT. %13.5e",
        .order_beyond = " ** No computation because FNU+N-1 =%13.5e .GT. %13.5e"};
    const SequenceReport report("S17DEF", ifail, failures);
    // Order of the last member, needed by the range test and again by finish. Taken in double, so
    // it can be formed before n has been checked.
    const double highest = fnu + (n - 1.0);
    *nzero = 0;
    if (!report.accepts(fnu, scale, n) || !report.in_range(z, highest)) return;

    const Integer zeros = bessel_j(z, fnu, is_scaled(scale), {y, static_cast<std::size_t>(n)});
    // Unscaled J grows like e^|Im z|, so an overflow is explained by the imaginary part and the
    // default exponent limit.
    if (report.failed(zeros, " ** No computation because imag(Z) =%13.5e .GT. %12.5e, SCALE = 'U'.", z.im,
                      BesselLimits{}.exponent))
        return;
    *nzero = zeros;
    report.finish(z, highest);
}
