// How two series belong together, frequency by frequency, from their spectra and their cross spectrum.
#pragma once

#include <cmath>
#include <cstddef>

#include "frame/report.hpp"
#include "xel/types.h"

namespace xel::stats {

struct Spectra {
    const double *x, *y;    // of either series
    const double *re, *im;  // of both, a step apart
    std::ptrdiff_t step;
    Integer count;

    Spectra(const double x[], const double y[], const Complex cross[], Integer count)
        : x(x), y(y), re(&cross->re), im(&cross->im), step(2), count(count)
    {
    }
    Spectra(const double x[], const double y[], const double re[], const double im[], Integer count)
        : x(x), y(y), re(re), im(im), step(1), count(count)
    {
    }
    Complex cross(std::ptrdiff_t k) const { return {re[k * step], im[k * step]}; }
};

inline bool accepts_freedom(const Report& report, const double stats[])
{
    return report.at_least("stats[0]", stats[0], 3.0, "3.0");
}
inline bool accepts_statistics(const Report& report, const double stats[])
{
    return accepts_freedom(report, stats) && report.above("stats[1]", stats[1], 0.0, "0.0") &&
           report.at_most("stats[1]", stats[1], 1.0, "1.0") && report.at_least("stats[2]", stats[2], 1.0, "1.0");
}

// Each returns the first fault, in the order of the frequencies, after it has done all others; or XE_INTERNAL_ERROR at
// once. With limits at 95 %.
struct Amplitudes {
    double *amplitude, *amplitude_lower, *amplitude_upper, *critical, *coherency, *coherency_lower, *coherency_upper;
};
Integer find_amplitudes(const Spectra& spectra, const double stats[], const Amplitudes& to);

struct Gains {
    double *gain, *gain_lower, *gain_upper, *phase, *phase_lower, *phase_upper;
};
Integer find_gains(const Spectra& spectra, const double stats[], const Gains& to);

// l >= 1; also XE_C06_FACTOR_GT and XE_C06_TOO_MANY_FACTORS.
struct Response {
    double *noise, *noise_lower, *noise_upper, *impulse, *impulse_error;
};
Integer find_response(const Spectra& spectra, const double stats[], Integer l, Integer n, const Response& to);

// The workers' code for what these functions return.
void store_code(Integer fault, Integer other_failure, Integer* code);

}  // namespace xel::stats
