// Cubic splines in B-spline form, one polynomial piece at a time. Piece k lies between t[k+3] and t[k+4], and depends
// on the coefficients c[k] .. c[k+3]. The functions of one piece take its knots t + k, and its coefficients c + k.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

namespace xel::fitting {

// The piece of n knots that x belongs to. On an interior knot it is the one on its right, at the end of the range the
// last one that isn't empty.
inline std::ptrdiff_t piece_at(const double* t, std::ptrdiff_t n, double x)
{
    std::ptrdiff_t k = std::upper_bound(t + 4, t + n - 4, x) - (t + 4);
    while (k > 0 && t[k + 3] == t[k + 4]) --k;
    return k;
}

// The piece that x belongs to, found more quickly for points that come in order: hint is the piece of the last one.
inline std::ptrdiff_t piece_near(const double* t, std::ptrdiff_t n, double x, std::ptrdiff_t hint)
{
    return t[hint + 3] <= x && x < t[hint + 4] ? hint : piece_at(t, n, x);
}

// The piece of n knots that x belongs to. On an interior knot it is the one on its left.
inline std::ptrdiff_t piece_left_of(const double* t, std::ptrdiff_t n, double x)
{
    std::ptrdiff_t k = std::lower_bound(t + 4, t + n - 4, x) - (t + 4);
    while (k < n - 8 && t[k + 3] == t[k + 4]) ++k;
    return k;
}

// The four B-splines that aren't zero on the piece (the recurrence of M. G. Cox and C. de Boor).
inline std::array<double, 4> cubic_basis(const double* t, double x)
{
    const double left[] = {x - t[3], x - t[2], x - t[1]};
    const double right[] = {t[4] - x, t[5] - x, t[6] - x};
    const double width = t[4] - t[3];
    const double b0 = right[0] / width / (t[4] - t[2]);
    const double b1 = left[0] / width / (t[5] - t[3]);
    const double q0 = right[0] * b0 / (t[4] - t[1]);
    const double q1 = (left[1] * b0 + right[1] * b1) / (t[5] - t[2]);
    const double q2 = left[0] * b1 / (t[6] - t[3]);
    return {right[0] * q0, left[2] * q0 + right[1] * q1, left[1] * q1 + right[2] * q2, left[0] * q2};
}

// The value at x of the line from a at `from` to b at `to`.
inline double blend(double x, double from, double a, double to, double b)
{
    const double share = (x - from) / (to - from);  // first, since products of lengths and values could underflow
    return (1.0 - share) * a + share * b;
}

inline double quadratic_value(const double* t, const double* c, double x)
{
    return blend(x, t[3], blend(x, t[2], c[0], t[4], c[1]), t[4], blend(x, t[3], c[1], t[5], c[2]));
}
inline double cubic_value(const double* t, const double* c, double x)
{
    const double sums[] = {blend(x, t[1], c[0], t[4], c[1]), blend(x, t[2], c[1], t[5], c[2]),
                           blend(x, t[3], c[2], t[6], c[3])};
    return quadratic_value(t, sums, x);
}

// The value and three derivatives of the spline: the derivatives of a spline are splines with the scaled differences of
// its coefficients.
inline std::array<double, 4> cubic_derivatives(const double* t, const double* c, double x)
{
    double first[3], second[2];
    for (int j = 0; j < 3; ++j) first[j] = 3.0 * (c[j + 1] - c[j]) / (t[j + 4] - t[j + 1]);
    for (int j = 0; j < 2; ++j) second[j] = 2.0 * (first[j + 1] - first[j]) / (t[j + 4] - t[j + 2]);
    return {cubic_value(t, c, x), quadratic_value(t, first, x), blend(x, t[3], second[0], t[4], second[1]),
            (second[1] - second[0]) / (t[4] - t[3])};
}

}  // namespace xel::fitting
