// g13cec: amplitude and squared coherency of two series, with their limits.
#include "stats/timeseries/bivariate_spectra.hpp"
#include "xel/internal/g13.h"

using namespace xel::stats;

// Two doors lead to find_amplitudes, which fills the amplitudes, the coherencies and their limits
// in the caller's arrays. This one takes a complex cross spectrum, checks the arguments and
// reports through fail; g13cez takes separate real and imaginary parts and gives back a code.
void g13cec(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng, const double stats[],
            double amplitude[], double amplitude_lower[], double amplitude_upper[], double* coh_test,
            double coherency[], double coherency_lower[], double coherency_upper[], XelError* fail)
{
    const xel::Report report("g13cec", fail);
    // ng is tested first because the check of the spectra reads that many elements.
    if (!report.at_least("ng", ng, 1) || !accepts_statistics(report, stats) ||
        !spectra_usable(report, spec_x, spec_y, cross_spec, ng))
        return;
    // The result arrays are matched by position, so their order must follow the fields of the type
    // they initialise.
    report.conclude(find_amplitudes(
        {spec_x, spec_y, cross_spec, ng}, stats,
        {amplitude, amplitude_lower, amplitude_upper, coh_test, coherency, coherency_lower, coherency_upper}));
}

// Makes no checks of its own before the calculation, so the caller must pass valid arrays and a
// valid ng.
void g13cez(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
            const double stats[], double amplitude[], double amplitude_lower[], double amplitude_upper[],
            double* coh_test, double coherency[], double coherency_lower[], double coherency_upper[], Integer* code)
{
    store_code(find_amplitudes({spec_x, spec_y, re, im, ng}, stats,
                               {amplitude, amplitude_lower, amplitude_upper, coh_test, coherency, coherency_lower,
                                coherency_upper}),
               6, code);
}
