// How two series belong together, frequency by frequency, from their spectra and their cross spectrum.
#pragma once

#include <cstddef>

#include "frame/report.hpp"
#include "linalg/kernels/strided.hpp"
#include "xel/types.h"

namespace xel::stats {

// The spectra of two series and their cross spectrum, seen in a unit in which the squares of the latter are in range,
// as are then the products of the others.
class Spectra {
public:
    Spectra(const double x[], const double y[], const Complex cross[], Integer count)
        : Spectra(x, y, {&cross->re, 2}, {&cross->im, 2}, count)
    {
    }
    Spectra(const double x[], const double y[], const double re[], const double im[], Integer count)
        : Spectra(x, y, {re, 1}, {im, 1}, count)
    {
    }
    double x(std::ptrdiff_t k) const { return x_[k] / unit; }
    double y(std::ptrdiff_t k) const { return y_[k] / unit; }
    Complex cross(std::ptrdiff_t k) const { return {re_[k] / unit, im_[k] / unit}; }

    const Integer count;
    const double unit;

private:
    Spectra(const double x[], const double y[], Strided<const double> re, Strided<const double> im, Integer count)
        : count(count), unit(unit_of(count, re, im)), x_(x), y_(y), re_(re), im_(im)
    {
    }
    static double unit_of(Integer count, Strided<const double> re, Strided<const double> im);

    const double *const x_, *const y_;
    const Strided<const double> re_, im_;
};

// Reports the first number that isn't finite.
bool spectra_usable(const Report& report, const double x[], const double y[], const Complex cross[], Integer count);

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
