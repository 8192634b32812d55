// The value of a polynomial a_0 z^n + ... + a_n at a point, with its derivatives and a bound on its rounding error.
#pragma once

#include <cmath>

#include "roots/quadratic.hpp"

namespace xel::roots {

template <class V>
struct PolynomialValue {
    V p, slope, half_curvature;  // p, p', p''/2
    double error;                // a bound on the rounding error of p

    // Whether the value and its derivatives may be trusted: an overflow shows in one of them, though perhaps not in p.
    bool in_range() const
    {
        return largest_part(p) < out_of_range && largest_part(slope) < out_of_range &&
               largest_part(half_curvature) < out_of_range && error < out_of_range;
    }
};

// Each sum of moduli takes this factor into its terms, since the sum itself may be out of range.
inline constexpr double rounding_unit = 16.0 * precision;

// A bound on the modulus: at least |z|, and at most a twelfth more.
inline double modulus_bound(double x) { return std::fabs(x); }
inline double modulus_bound(Complex z)
{
    const double a = std::fabs(z.re), b = std::fabs(z.im);
    return std::max(a, b) + 0.41421356237309505 * std::min(a, b);
}

// The polynomial at z by Horner's rule, for n >= 1. b receives the coefficients of the quotient by (t - z), then p(z).
template <class T>
PolynomialValue<T> evaluate(T z, Integer n, const T a[], T b[])
{
    T slope{}, half_curvature{};
    b[0] = a[0];
    for (Integer i = 1; i <= n; ++i) {
        half_curvature = half_curvature * z + slope;
        slope = slope * z + b[i - 1];
        b[i] = z * b[i - 1] + a[i];
    }

    const double radius = modulus(z);
    double error = 2.0 / 3.0 * rounding_unit * modulus_bound(a[0]);
    for (Integer i = 1; i < n; ++i) error = rounding_unit * modulus_bound(b[i]) + radius * error;
    return {b[n], slope, half_curvature, rounding_unit * modulus_bound(b[n]) + 3.0 * radius * error};
}

// A real polynomial at a complex point z, in real arithmetic, for n >= 1. b receives the coefficients of the quotient
// by t^2 - 2 Re(z) t + |z|^2, whose zeros are z and its conjugate.
inline PolynomialValue<Complex> evaluate(Complex z, Integer n, const double a[], double b[])
{
    const auto [x, y] = z;
    // Division of a polynomial whose coefficients come one by one. The last step leaves the value at z: last + i y
    // before.
    struct Division {
        double last = 0.0, before = 0.0;
    };
    Division quotient, quotient_again;
    const auto divide_all = [&, x = x](auto times_square) {
        const auto divide = [&](Division& by, double r, double coefficient) {
            const double next = r * by.last - times_square(by.before) + coefficient;
            by.before = by.last;
            by.last = next;
        };
        b[0] = a[0];
        b[1] = (n == 1 ? x : 2.0 * x) * a[0] + a[1];
        for (Integer i = 2; i <= n; ++i) {
            const double r = i == n ? x : 2.0 * x;
            divide(quotient_again, r, quotient.before);
            divide(quotient, r, b[i - 2]);
            b[i] = r * b[i - 1] - times_square(b[i - 2]) + a[i];
        }
    };
    const double size = std::fabs(x) + std::fabs(y);
    const double square = x * x + y * y;
    if (size >= 0x1p-511 && size < 0x1p511) divide_all([=](double v) { return square * v; });
    else divide_all([=, x = x, y = y](double v) { return v * x * x + v * y * y; });

    const double radius = modulus(z);
    double error = rounding_unit * std::fabs(a[0]);
    for (Integer i = 1; i <= n - 2; ++i) error = rounding_unit * std::fabs(b[i]) + radius * error;
    error =
        rounding_unit * std::fabs(b[n]) + radius * (3.0 * rounding_unit * std::fabs(b[n - 1]) + 9.0 * radius * error);

    const auto [c, c_before] = quotient;
    const auto [d, d_before] = quotient_again;
    return {{b[n], y * b[n - 1]},
            {b[n - 1] - 2.0 * y * (y * c_before), 2.0 * y * c},
            {c - 4.0 * y * (y * d), y * (3.0 * c_before - 4.0 * y * (y * d_before))},
            error};
}

}  // namespace xel::roots
