// g13cfc: gain and phase of two series, with their limits.
#include "stats/timeseries/bivariate_spectra.hpp"
#include "xel/internal/g13.h"

using namespace xel::stats;

// Checks the spectra and the statistics, then lets find_gains write gain, phase and their limits
// into the caller's arrays. g13cfz does the same calculation from separate real and imaginary
// parts, without the checks, and answers with a code in place of a report.
void g13cfc(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng, const double stats[],
            double gain[], double gain_lower[], double gain_upper[], double phase[], double phase_lower[],
            double phase_upper[], XelError* fail)
{
    const xel::Report report("g13cfc", fail);
    // The test of ng must precede the test of the spectra, which runs over ng elements.
    if (!report.at_least("ng", ng, 1) || !accepts_freedom(report, stats) ||
        !spectra_usable(report, spec_x, spec_y, cross_spec, ng))
        return;
    // Gain and phase each come as value, lower limit, upper limit; swapping two would compile and
    // mix up the results.
    report.conclude(find_gains({spec_x, spec_y, cross_spec, ng}, stats,
                               {gain, gain_lower, gain_upper, phase, phase_lower, phase_upper}));
}

void g13cfz(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
            const double stats[], double gain[], double gain_lower[], double gain_upper[], double phase[],
            double phase_lower[], double phase_upper[], Integer* code)
{
    store_code(find_gains({spec_x, spec_y, re, im, ng}, stats,
                          {gain, gain_lower, gain_upper, phase, phase_lower, phase_upper}),
               6, code);
}
