// Vector operations. A vector is a plain pointer, {first, step} or {x, n, increment}, as strided.hpp explains.
// Sums run from the first element to the last.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "frame/complex.hpp"
#include "frame/finite.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// ---- Sums ----

inline double dot(std::ptrdiff_t n, Strided<const double> x, Strided<const double> y)
{
    double sum = 0.0;
    walk(n, x, y, [&](double a, double b) { sum += a * b; });
    return sum;
}
inline Complex dot(std::ptrdiff_t n, Strided<const Complex> x, Strided<const Complex> y)
{
    Complex sum{0.0, 0.0};
    walk(n, x, y, [&](Complex a, Complex b) { sum += a * b; });
    return sum;
}
// The sum of conj(x_k) y_k.
inline Complex conjugate_dot(std::ptrdiff_t n, Strided<const Complex> x, Strided<const Complex> y)
{
    Complex sum{0.0, 0.0};
    walk(n, x, y, [&](Complex a, Complex b) { sum += conjugate(a) * b; });
    return sum;
}

// In another order than dot: several sums side by side, which need not wait for each other.
inline double dot_in_parts(std::ptrdiff_t n, const double x[], const double y[])
{
    constexpr std::ptrdiff_t lanes = 8;
    double sum[lanes] = {};
    std::ptrdiff_t i = 0;
    for (; i + lanes <= n; i += lanes)
        for (std::ptrdiff_t lane = 0; lane < lanes; ++lane) sum[lane] += x[i + lane] * y[i + lane];
    for (; i < n; ++i) sum[0] += x[i] * y[i];
    return ((sum[0] + sum[4]) + (sum[1] + sum[5])) + ((sum[2] + sum[6]) + (sum[3] + sum[7]));
}

inline double absolute_sum(std::ptrdiff_t n, Strided<const double> x)
{
    double sum = 0.0;
    walk(n, x, [&](double a) { sum += std::fabs(a); });
    return sum;
}
// The sum of the magnitudes of all real and imaginary parts.
inline double absolute_sum(std::ptrdiff_t n, Strided<const Complex> x)
{
    double sum = 0.0;
    walk(n, x, [&](Complex a) { sum += std::fabs(a.re) + std::fabs(a.im); });
    return sum;
}

// The sum of squares of the elements joins sum.
inline void add_squares(std::ptrdiff_t n, Strided<const double> x, ScaledSum& sum)
{
    walk(n, x, [&](double a) { sum.add(a); });
}
inline void add_squares(std::ptrdiff_t n, Strided<const Complex> x, ScaledSum& sum)
{
    walk(n, x, [&](Complex a) { sum.add(a); });
}

// Euclidean norms; one beyond the range comes out as out_of_range.
inline double norm(std::ptrdiff_t n, Strided<const double> x)
{
    if (n == 1) return std::fabs(x[0]);
    ScaledSum sum;
    add_squares(n, x, sum);
    return sum.norm();
}
inline double norm(std::ptrdiff_t n, Strided<const Complex> x)
{
    ScaledSum sum;
    add_squares(n, x, sum);
    return sum.norm();
}

// ---- Updates ----

// y += alpha x; y is left alone, whatever x holds, when alpha is zero.
inline void axpy(std::ptrdiff_t n, double alpha, Strided<const double> x, Strided<double> y)
{
    if (alpha == 0.0) return;
    walk(n, x, y, [=](double a, double& b) { b += alpha * a; });
}
inline void axpy(std::ptrdiff_t n, Complex alpha, Strided<const Complex> x, Strided<Complex> y)
{
    if (alpha == Complex{0.0, 0.0}) return;
    walk(n, x, y, [=](Complex a, Complex& b) { b += alpha * a; });
}

inline void fill(std::ptrdiff_t n, double value, Strided<double> x)
{
    walk(n, x, [=](double& a) { a = value; });
}
inline void fill(std::ptrdiff_t n, Complex value, Strided<Complex> x)
{
    walk(n, x, [=](Complex& a) { a = value; });
}
inline void fill(std::ptrdiff_t n, Integer value, Strided<Integer> x)
{
    walk(n, x, [=](Integer& a) { a = value; });
}

// x *= alpha; zero clears x, whatever it holds.
inline void scale(std::ptrdiff_t n, double alpha, Strided<double> x)
{
    if (alpha == 0.0) return fill(n, 0.0, x);
    if (alpha == 1.0) return;
    walk(n, x, [=](double& a) { a *= alpha; });
}
inline void scale(std::ptrdiff_t n, double alpha, Strided<Complex> x)
{
    if (alpha == 0.0) return fill(n, Complex{0.0, 0.0}, x);
    if (alpha == 1.0) return;
    walk(n, x, [=](Complex& a) { a *= alpha; });
}
inline void scale(std::ptrdiff_t n, Complex alpha, Strided<Complex> x)
{
    if (alpha == Complex{0.0, 0.0}) return fill(n, Complex{0.0, 0.0}, x);
    walk(n, x, [=](Complex& a) { a *= alpha; });
}

// x_k *= d_k
inline void scale_each(std::ptrdiff_t n, Strided<const double> d, Strided<double> x)
{
    walk(n, d, x, [](double factor, double& a) { a *= factor; });
}
// x_k /= d_k
inline void divide_each(std::ptrdiff_t n, Strided<const double> d, Strided<double> x)
{
    walk(n, d, x, [](double divisor, double& a) { a /= divisor; });
}

// x /= divisor, by one reciprocal unless that is out of range.
inline void divide(std::ptrdiff_t n, double divisor, Strided<double> x)
{
    const double reciprocal = 1.0 / divisor;
    if (std::isfinite(reciprocal)) return scale(n, reciprocal, x);
    walk(n, x, [=](double& a) { a /= divisor; });
}
inline void divide(std::ptrdiff_t n, double divisor, Strided<Complex> x)
{
    const double reciprocal = 1.0 / divisor;
    if (std::isfinite(reciprocal)) return scale(n, reciprocal, x);
    walk(n, x, [=](Complex& a) { a = {a.re / divisor, a.im / divisor}; });
}
inline void divide(std::ptrdiff_t n, Complex divisor, Strided<Complex> x)
{
    const Complex reciprocal = Complex{1.0, 0.0} / divisor;
    if (is_finite(reciprocal)) return scale(n, reciprocal, x);
    walk(n, x, [=](Complex& a) { a /= divisor; });
}

inline void negate(std::ptrdiff_t n, Strided<double> x)
{
    walk(n, x, [](double& a) { a = -a; });
}
inline void negate(std::ptrdiff_t n, Strided<Complex> x)
{
    walk(n, x, [](Complex& a) { a = -a; });
}

// ---- Moves ----

inline void copy(std::ptrdiff_t n, Strided<const double> x, Strided<double> y)
{
    walk(n, x, y, [](double a, double& b) { b = a; });
}
inline void copy(std::ptrdiff_t n, Strided<const Complex> x, Strided<Complex> y)
{
    walk(n, x, y, [](Complex a, Complex& b) { b = a; });
}
inline void copy(std::ptrdiff_t n, Strided<const double> x, Strided<Complex> y)
{
    walk(n, x, y, [](double a, Complex& b) { b = {a, 0.0}; });
}
inline void copy(std::ptrdiff_t n, Strided<const Integer> x, Strided<Integer> y)
{
    walk(n, x, y, [](Integer a, Integer& b) { b = a; });
}

// y := alpha x; zero clears y, whatever x holds.
inline void copy_scaled(std::ptrdiff_t n, double alpha, Strided<const double> x, Strided<double> y)
{
    if (alpha == 0.0) return fill(n, 0.0, y);
    walk(n, x, y, [=](double a, double& b) { b = alpha * a; });
}

inline void exchange(std::ptrdiff_t n, Strided<double> x, Strided<double> y)
{
    walk(n, x, y, [](double& a, double& b) { std::swap(a, b); });
}
inline void exchange(std::ptrdiff_t n, Strided<Complex> x, Strided<Complex> y)
{
    walk(n, x, y, [](Complex& a, Complex& b) { std::swap(a, b); });
}

// ---- Searches ----

// The largest absolute value, 0 when there is no element; NaNs don't count.
inline double largest_size(std::ptrdiff_t n, Strided<const double> x)
{
    double largest = 0.0;
    walk(n, x, [&](double a) { largest = std::max(largest, std::fabs(a)); });
    return largest;
}
// Measures a complex number by the sum of the absolute values of its parts.
inline double largest_size(std::ptrdiff_t n, Strided<const Complex> x)
{
    double largest = 0.0;
    walk(n, x, [&](Complex a) { largest = std::max(largest, std::fabs(a.re) + std::fabs(a.im)); });
    return largest;
}

struct Extremes {
    double largest, smallest;
};

// The largest and the smallest absolute value, both zero when there is no element; a NaN comes through.
inline Extremes extremes(std::ptrdiff_t n, Strided<const double> x)
{
    if (n <= 0) return {0.0, 0.0};
    Extremes found{std::fabs(x[0]), std::fabs(x[0])};
    walk(n, x, [&](double value) {
        const double a = std::fabs(value);
        if (a > found.largest || std::isnan(a)) found.largest = a;
        if (a < found.smallest || std::isnan(a)) found.smallest = a;
    });
    return found;
}

// How many elements lead the first one that is at most tolerance times the largest before it, in absolute value.
inline Integer count_significant(Integer n, Strided<const double> x, double tolerance)
{
    double largest = n > 0 ? std::fabs(x[0]) : 0.0;
    for (Integer k = 0; k < n; ++k) {
        const double a = std::fabs(x[k]);
        if (a <= tolerance * largest) return k;
        if (a > largest) largest = a;
    }
    return std::max<Integer>(n, 0);
}

// The first index with the largest measure(x_k), which a NaN never is unless it comes first.
template <class T, class Measure>
std::ptrdiff_t index_of_largest(std::ptrdiff_t n, Strided<const T> x, Measure measure)
{
    std::ptrdiff_t index = 0;
    double best = measure(x[0]);
    for (std::ptrdiff_t k = 1; k < n; ++k) {
        const double a = measure(x[k]);
        if (a > best) {
            best = a;
            index = k;
        }
    }
    return index;
}
inline std::ptrdiff_t index_of_largest(std::ptrdiff_t n, Strided<const double> x)
{
    return index_of_largest(n, x, [](double a) { return std::fabs(a); });
}
// Measures a complex number by the sum of the absolute values of its parts.
inline std::ptrdiff_t index_of_largest(std::ptrdiff_t n, Strided<const Complex> x)
{
    return index_of_largest(n, x, [](Complex a) { return std::fabs(a.im) + std::fabs(a.re); });
}

}  // namespace xel
