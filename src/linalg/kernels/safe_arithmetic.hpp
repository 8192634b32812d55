// Arithmetic whose squares and quotients stay in range.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/complex.hpp"
#include "frame/machine.hpp"

namespace xel {

// What stands in for a result beyond the range; its reciprocal is a normalised number.
inline constexpr double out_of_range = 1.0 / smallest;

// scale * sqrt(sumsq), bounded by out_of_range. The test is turned so that a NaN comes through.
inline double bounded_norm(double scale, double sumsq)
{
    const double root = std::sqrt(sumsq);
    return scale >= out_of_range / root ? out_of_range : scale * root;
}

// The sum of squares scale^2 * sumsq; scale is the largest absolute value so far.
struct ScaledSum {
    double scale = 0.0, sumsq = 1.0;

    void add(double x)
    {
        const double a = std::fabs(x);
        if (scale < a) {
            const double ratio = scale / a;
            sumsq = 1.0 + sumsq * (ratio * ratio);
            scale = a;
        } else if (a != 0.0) {
            // Two infinities are equal as well, though their quotient is a NaN.
            const double ratio = a == scale ? 1.0 : a / scale;
            sumsq += ratio * ratio;
        }
    }
    void add(Complex z)
    {
        add(z.re);
        add(z.im);
    }
    double norm() const { return bounded_norm(scale, sumsq); }
    // Whether no element exceeds the threshold; a NaN is never negligible.
    bool negligible(double threshold) const { return scale <= threshold && !std::isnan(sumsq); }
};

template <class T>
struct SafeQuotient {
    T value;
    bool failed;  // the true quotient is out of range, or 0/0
};

inline SafeQuotient<double> safe_quotient(double a, double b)
{
    if (a == 0.0) return {0.0, b == 0.0};
    const double divisor = std::fabs(b);
    if (divisor >= 1.0 && std::fabs(a) < divisor * smallest) return {0.0, false};
    if (divisor < 1.0 && std::fabs(a) > divisor * out_of_range)
        return {std::signbit(a) == (b < 0.0) ? out_of_range : -out_of_range, true};
    return {a / b, false};
}

// The value alone: where the true quotient is out of range, that is the end of the range.
inline double bounded_quotient(double a, double b) { return safe_quotient(a, b).value; }

inline SafeQuotient<Complex> safe_quotient(Complex a, Complex b)
{
    constexpr Complex zero{0.0, 0.0};
    if (a == zero) return {zero, b == zero};

    const double largest_part = std::max({std::fabs(a.re), std::fabs(a.im), std::fabs(b.re), std::fabs(b.im)});
    if (largest_part >= out_of_range / 2.0) {
        a *= 0.5;
        b *= 0.5;
    }
    const auto bound = [](bool positive) { return positive ? out_of_range : -out_of_range; };
    if (b == zero) return {{bound(a.re > 0.0), bound(a.im > 0.0)}, true};

    // Smith's method: numerator and divisor are scaled by the divisor's larger part.
    const bool real_leads = std::fabs(b.im) <= std::fabs(b.re);
    const double ratio = real_leads ? b.im / b.re : b.re / b.im;
    const double divisor = real_leads ? b.re + ratio * b.im : b.im + ratio * b.re;
    const Complex top = real_leads ? Complex{a.re + ratio * a.im, a.im - ratio * a.re}
                                   : Complex{ratio * a.re + a.im, ratio * a.im - a.re};
    const double limit = std::fabs(divisor) * out_of_range;
    if (std::fabs(divisor) < 1.0 && (std::fabs(top.re) > limit || std::fabs(top.im) > limit))
        return {{bound((top.re >= 0.0) == (divisor >= 0.0)), bound((top.im >= 0.0) == (divisor >= 0.0))}, true};
    return {{top.re / divisor, top.im / divisor}, false};
}

}  // namespace xel
