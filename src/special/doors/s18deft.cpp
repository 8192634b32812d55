// s18def_f: a sequence of modified Bessel functions I of complex argument.
#include "special/sequence_report.hpp"
#include "xel/internal/s18.h"

using namespace xel::special;

void s18def_f(double fnu, Complex z, Integer n, const char* scale, Complex cy[], Integer* nz, Integer* ifail, Integer)
{
    static constexpr SequenceFailures failures{
        .overflow = 2,
        .imprecise_size = " ** Results lack precision because ABS(Z) =%13.5e .GT.%13.5e",
        .imprecise_order = " ** Results lack precision because FNU+N-1 =%13.5e .GT.%13.5e",
        .size_beyond = " ** No computation because ABS(Z) =%13.5e .GT.%13.5e",
        .order_beyond = " ** No computation because FNU+N-1 =%13.5e .GT.%13.5e"};
    const SequenceReport report("S18DEF", ifail, failures);
    // Order of the last member: fnu = 1.5 and n = 4 give 4.5. The range test and finish both need
    // it.
    const double highest = fnu + (n - 1.0);
    *nz = 0;
    if (!report.accepts(fnu, scale, n) || !report.in_range(z, highest)) return;

    const Integer zeros = bessel_i(z, fnu, is_scaled(scale), {cy, static_cast<std::size_t>(n)});
    if (report.failed(zeros, " ** No computation because real(Z) =%13.5e .GT.%12.5e, SCALE = 'U'.", z.re,
                      BesselLimits{}.exponent))
        return;
    *nz = zeros;
    report.finish(z, highest);
}
