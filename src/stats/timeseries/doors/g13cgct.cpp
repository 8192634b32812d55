// g13cgc: the noise spectrum of a series that follows another one, and the impulse response.
#include "stats/timeseries/bivariate_spectra.hpp"
#include "stats/timeseries/spectra.hpp"
#include "xel/internal/g13.h"

using namespace xel::stats;

// Passes the two spectra and the cross spectrum to find_response, which yields the noise spectrum
// with its limits and the impulse response with its standard error. This door checks and reports;
// g13cgz takes the cross spectrum in two real arrays and stores a code.
void g13cgc(const double spec_x[], const double spec_y[], const Complex cross_spec[], Integer ng, const double stats[],
            Integer l, Integer n, double noise[], double* noise_lower, double* noise_upper, double impulse[],
            double* impulse_se, XelError* fail)
{
    const xel::Report report("g13cgc", fail);
    if (!report.at_least("ng", ng, 1) || !accepts_statistics(report, stats) || !report.at_least("n", n, 1)) return;
    // ng must be the number of frequencies from 0 to l/2. The division drops the remainder, so l =
    // 8 and l = 9 both need ng = 5.
    if (l < 1 || ng != l / 2 + 1) return report.error<XE_2_INT_ARG_CONS>("l", l, "ng", ng, "l/2 + 1 == ng", "ng>0");
    if (!spectra_usable(report, spec_x, spec_y, cross_spec, ng)) return;
    const Integer fault = find_response({spec_x, spec_y, cross_spec, ng}, stats, l, n,
                                        {noise, noise_lower, noise_upper, impulse, impulse_se});
    // A fault of the transform length is reported against l; whatever tell_length does not
    // recognise, success included, goes to conclude.
    if (!tell_length(fault, report, "l")) report.conclude(fault);
}

void g13cgz(const double spec_x[], const double spec_y[], const double re[], const double im[], Integer ng,
            const double stats[], Integer l, Integer n, double noise[], double* noise_lower, double* noise_upper,
            double impulse[], double* impulse_se, Integer* code)
{
    store_code(find_response({spec_x, spec_y, re, im, ng}, stats, l, n,
                             {noise, noise_lower, noise_upper, impulse, impulse_se}),
               9, code);
}
