// Elementary (Householder) reflections: their generation and their use on vectors.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <type_traits>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/strided.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// ---- P = I - u u', u = (zeta, z) ----

// A vector with this largest element is multiplied by that power of two before its reflection is found: where its norm
// has not all its digits, P would be no reflection.
inline double lift_of(double largest_element) { return largest_element < 0x1p-900 ? 0x1p100 : 1.0; }

// The reflection that takes (alpha, x) to (beta, 0): z is x times the lift divided by the divisor. A scalar of zero
// stands for P = I, which leaves x alone.
template <class T>
struct FoundReflection {
    T scalar, divisor;
    double lift = 1.0;
};

// Finds it from the sum of the squares of x, and stores beta in alpha. P = I serves when no |x_k| exceeds tolerance or
// the rounding errors of alpha.
inline FoundReflection<double> find_reflection(double& alpha, const ScaledSum& squares, double tolerance)
{
    if (squares.negligible(std::max(tolerance, precision * std::fabs(alpha)))) return {0.0, 1.0};

    const double lift = lift_of(std::max(std::fabs(alpha), squares.scale));
    const double size = lift * std::fabs(alpha), scale = lift * squares.scale, sumsq = squares.sumsq;
    const double smaller = size <= scale ? size / scale : scale / size;
    const double norm = size <= scale ? scale * std::sqrt(smaller * smaller + sumsq)
                                      : size * std::sqrt(1.0 + smaller * smaller * sumsq);
    const double zeta = std::sqrt((size + norm) / norm), beta = alpha > 0.0 ? -norm : norm;
    alpha = beta / lift;
    return {zeta, -(zeta * beta), lift};
}

// The complex scalar is theta = zeta + i w, for P = I - (1 + i w) u u^H. With a real part of at most zero, theta (if
// not zero) is of modulus 1, multiplies alpha alone and makes it real. beta is always real.
inline FoundReflection<Complex> find_reflection(Complex& alpha, ScaledSum squares, double tolerance)
{
    constexpr Complex unit{1.0, 0.0};
    const double size = std::max(std::fabs(alpha.re), std::fabs(alpha.im));
    const bool negligible = squares.negligible(std::max(tolerance, precision * size));
    if (negligible && alpha.im == 0.0) return {{0.0, 0.0}, unit};

    const double lift = lift_of(std::max(size, squares.scale));
    alpha *= lift;
    if (negligible) {
        const double beta = alpha.re > 0.0 ? -modulus(alpha) : modulus(alpha);
        const Complex theta{alpha.re / beta, -alpha.im / beta};
        alpha = {beta / lift, 0.0};
        return {theta, unit};
    }

    squares.scale *= lift;
    squares.add(alpha);
    const double norm = squares.scale * std::sqrt(squares.sumsq);
    const double zeta = std::sqrt((norm + std::fabs(alpha.re)) / norm);
    const double beta = alpha.re > 0.0 ? -norm : norm;
    const double w = alpha.im == 0.0 ? 0.0 : alpha.im / (beta - alpha.re);
    alpha = {beta / lift, 0.0};
    return {{zeta, w}, {-(beta * zeta), w * beta * zeta}, lift};
}

// Puts z in the place of x, or of a part of it.
inline void scale_vector(const FoundReflection<double>& reflection, std::ptrdiff_t n, Strided<double> x)
{
    scale(n, reflection.lift, x);
    // One rounding for a single element, which makes it exactly 1 or -1 when alpha was zero.
    if (n == 1) x[0] /= reflection.divisor;
    else divide(n, reflection.divisor, x);
}
inline void scale_vector(const FoundReflection<Complex>& reflection, std::ptrdiff_t n, Strided<Complex> x)
{
    scale(n, reflection.lift, x);
    if (reflection.divisor.im == 0.0) divide(n, reflection.divisor.re, x);
    else divide(n, reflection.divisor, x);
}

// Makes a whole reflection, with x divided by its divisor. Returns the scalar.
template <class T>
T make_reflection(std::ptrdiff_t n, T& alpha, Strided<T> x, double tolerance)
{
    ScaledSum squares;
    add_squares(n, x, squares);
    // A single real element over a zero is always reflected.
    if (std::is_same_v<T, double> && n == 1 && alpha == T{}) tolerance = 0.0;
    const FoundReflection<T> reflection = find_reflection(alpha, squares, tolerance);
    scale_vector(reflection, n, x);
    return reflection.scalar;
}

// Applies a real one to (delta, y).
inline void reflect(std::ptrdiff_t n, double zeta, Strided<const double> z, double& delta, Strided<double> y)
{
    if (zeta == 0.0) return;
    const double w = dot(n, z, y) + zeta * delta;
    axpy(n, -w, z, y);
    delta -= zeta * w;
}

// ---- P = I - u u' / zeta, u = (zeta, z) ----

// Makes a reflection as make_reflection does, with a tolerance relative to delta, which counts only when 0 < tolerance
// <= 1.
inline double make_scaled_reflection(std::ptrdiff_t n, double& delta, Strided<double> y, double tolerance)
{
    ScaledSum sum;
    add_squares(n, y, sum);
    const double threshold = tolerance > 0.0 && tolerance <= 1.0 ? tolerance * std::fabs(delta) : 0.0;
    const bool negligible = sum.scale == 0.0 || sum.scale < threshold;
    if (negligible && !std::isnan(sum.sumsq)) return 0.0;

    const double lift = lift_of(std::max(std::fabs(delta), sum.scale));
    delta *= lift;
    sum.scale *= lift;
    sum.add(delta);
    const double beta = delta < 0.0 ? sum.norm() : -sum.norm();
    const double zeta = (beta - delta) / beta;
    scale(n, lift, y);
    divide(n, -beta, y);
    delta = beta / lift;
    return zeta;
}

inline void reflect_scaled(std::ptrdiff_t n, double zeta, Strided<const double> z, double& delta, Strided<double> y)
{
    if (zeta == 0.0) return;
    const double w = dot(n, z, y) + zeta * delta;
    delta -= w;
    axpy(n, -w / zeta, z, y);
}

}  // namespace xel
