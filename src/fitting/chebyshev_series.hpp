// Chebyshev series: a[0]/2 + a[1] T_1(t) + ... + a[n] T_n(t).
#pragma once

#include <cmath>
#include <cstddef>

#include "fitting/weights.hpp"
#include "xel/types.h"

namespace xel::fitting {

// Where series are evaluated. The distance from the nearer end of [-1, 1] may be known to more digits than t tells.
struct ChebyshevPoint {
    double t;
    double twice_distance;

    explicit ChebyshevPoint(double t) : ChebyshevPoint(t, 2.0 * (1.0 - std::fabs(t))) {}
    ChebyshevPoint(double t, double twice_distance) : t(t), twice_distance(twice_distance) {}
};

// The value of the series a[0] .. a[n-1], last. Near the ends the plain recurrence loses digits: there, differences of
// its terms are summed instead (C. W. Clenshaw's method in the form of J. Reinsch).
inline double series_value(const double* a, std::ptrdiff_t n, double last, const ChebyshevPoint& point)
{
    if (n == 0) return 0.5 * last;
    const double t = point.t;
    if (-0.5 <= t && t <= 0.5) {
        double b = last, previous = 0.0;
        for (std::ptrdiff_t j = n - 1; j >= 1; --j) {
            const double next = 2.0 * t * b - previous + a[j];
            previous = b;
            b = next;
        }
        return 0.5 * a[0] + t * b - previous;
    }
    const double sign = t > 0.0 ? 1.0 : -1.0;
    const double c = sign * point.twice_distance;
    double u = last, v = last;
    for (std::ptrdiff_t j = n - 1; j >= 1; --j) {
        u = (a[j] + sign * u) - c * v;
        v = u + sign * v;
    }
    return 0.5 * a[0] + sign * u - 0.5 * c * v;
}

// The polynomials of the degrees 0 .. degrees-1 that fit m points best in the sense of least squares, in a variable
// that runs from -1 to 1 between the first and the last x. Row i of a, with a given stride, receives degrees elements,
// and rms[i] the root mean square of the residuals. Returns XE_NOERROR, XE_ALLOC_FAIL, or XE_ILLCOND where a weight is
// infinite, or nothing is left of the others beside it.
Integer fit_series(std::ptrdiff_t m, std::ptrdiff_t degrees, const double* x, const double* y, Weights weights,
                   double* a, std::ptrdiff_t stride, double* rms);

}  // namespace xel::fitting
