// Smoothed spectra of one series and of two.
#pragma once

#include "fourier/one_sequence.hpp"
#include "frame/report.hpp"
#include "frame/workspace.hpp"
#include "xel/types.h"

namespace xel::stats {

// What the estimates are made with. They belong to the frequencies 2 pi k / division, k = 0, ..., division / 2.
struct SpectrumPlan {
    Integer length;                  // of the series
    Xel_TrendCorrection correction;  // what is subtracted first
    double tapered;                  // the share of the series that a cosine bell tapers at its ends
    Integer width;                   // of the window; with that of the series there is no smoothing
    double shape;                    // of the window: 0 for a triangle to 1 for a rectangle
    Integer division,
        transform;  // the transform is a multiple of the division, and at least twice as long as the series

    bool smooths() const { return width != length; }
    Integer estimates() const { return division / 2 + 1; }
    // On either side of the middle, how many neighbours the window takes in.
    Integer reach() const { return smooths() ? transform / (2 * static_cast<long long>(width)) : 0; }
    double weight(Integer r) const;
};

// The checks that one series and two have in common.
bool accepts_correction_and_taper(const Report& report, const SpectrumPlan& plan, const char* taper_name);
bool accepts_width(const Report& report, const SpectrumPlan& plan, const char* length_name);
bool accepts_transform(const Report& report, const SpectrumPlan& plan, const char* length_name);

// A length that the transforms refuse, and how a public function says so.
class SpectrumLength {
public:
    explicit SpectrumLength(Integer n) : length_(Report("", &fault_), n) {}
    explicit operator bool() const { return static_cast<bool>(length_); }
    const fourier::SequenceLength& length() const { return length_; }
    Integer fault() const { return fault_.code; }

private:
    SilentError fault_;
    fourier::SequenceLength length_;
};

// Reports under the argument's name what is wrong with a length, if that is what the fault is about.
bool tell_length(Integer fault, const Report& report, const char* name);

void subtract(Xel_TrendCorrection correction, Integer n, double x[]);
void taper_ends(Integer n, Integer count, double x[]);  // as many values at either end

// The variance of the window's weights, beside that of equal ones up to the width; 0 without smoothing.
double window_constant(const SpectrumPlan& plan);
// Degrees of freedom, factors to the 95 % limits (or their logarithms) and bandwidth. False if there are no limits.
bool describe_estimates(const SpectrumPlan& plan, double window_constant, bool logged, double stats[4]);
double logarithm(double estimate);  // of 0 as of the smallest number

// Subtracts mean or trend, tapers, pads with zeros and transforms: x has the length of the transform.
void transform_series(const SpectrumPlan& plan, const SpectrumLength& length, double x[]);

// The (cross) periodogram around which the window moves: its values from -reach to transform / 2 + reach. The imaginary
// parts are null for one series alone.
class Smoothing {
public:
    // Memory for the window and the ordinates; with two series the window is centred on their alignment shift.
    Smoothing(const SpectrumPlan& plan, bool two_series, Integer shift);
    explicit operator bool() const { return static_cast<bool>(memory_); }

    // From the transforms of the series, in half-complex storage.
    void take(const double x[]);
    void take(const double x[], const double y[]);

    double real_estimate(Integer k) const;
    double imaginary_estimate(Integer k) const;

private:
    void mirror();
    void turn(Integer shift);
    void sum_up(double p[]);

    const SpectrumPlan& plan_;
    Integer reach_, shift_;
    std::ptrdiff_t ordinates_;
    bool sums_everywhere_;  // those over a long window take the place of the ordinates
    // The weights, turned by the alignment shift. For a long window cosine_ holds the plain ones, and sine_ isn't needed.
    double *cosine_, *sine_;
    double *re_, *im_;
    double *sums_, *boxes_;  // working space for a long window
    WorkArrays memory_;
    double scale_;
};

}  // namespace xel::stats
