// Elementary (Householder) reflections: their generation and their use on vectors.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/strided.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// ---- P = I - u u', u = (zeta, z) ----

// Finds the reflection that takes (alpha, x) to (beta, 0), stores beta in alpha and z in x, and returns zeta. Zero
// stands for P = I, which serves when no |x_k| exceeds tolerance or the rounding errors of alpha.
inline double make_reflection(std::ptrdiff_t n, double& alpha, Strided<double> x, double tolerance)
{
    ScaledSum sum;
    add_squares(n, x, sum);
    const double size = std::fabs(alpha);
    // A single element over a zero is always reflected.
    const double threshold = n == 1 && size == 0.0 ? 0.0 : std::max(tolerance, precision * size);
    if (sum.negligible(threshold)) return 0.0;

    const auto [scale, sumsq] = sum;
    const double smaller = size <= scale ? size / scale : scale / size;
    const double norm = size <= scale ? scale * std::sqrt(smaller * smaller + sumsq)
                                      : size * std::sqrt(1.0 + smaller * smaller * sumsq);
    const double zeta = std::sqrt((size + norm) / norm);
    alpha = alpha > 0.0 ? -norm : norm;
    // One rounding for a single element, which makes it exactly 1 or -1 when alpha was zero.
    if (n == 1) x[0] /= -(zeta * alpha);
    else divide(n, -(zeta * alpha), x);
    return zeta;
}

// Applies it to (delta, y).
inline void reflect(std::ptrdiff_t n, double zeta, Strided<const double> z, double& delta, Strided<double> y)
{
    if (zeta == 0.0) return;
    const double w = dot(n, z, y) + zeta * delta;
    axpy(n, -w, z, y);
    delta -= zeta * w;
}

// The complex counterpart returns theta = zeta + i w, for P = I - (1 + i w) u u^H. With a real part of at most zero,
// theta (if not zero) is of modulus 1, multiplies alpha alone and makes it real. beta is always real.
inline Complex make_reflection(std::ptrdiff_t n, Complex& alpha, Strided<Complex> x, double tolerance)
{
    ScaledSum sum;
    add_squares(n, x, sum);
    const double size = std::max(std::fabs(alpha.re), std::fabs(alpha.im));
    if (sum.negligible(std::max(tolerance, precision * size))) {
        if (alpha.im == 0.0) return {0.0, 0.0};
        const double beta = alpha.re > 0.0 ? -modulus(alpha) : modulus(alpha);
        const Complex theta{alpha.re / beta, -alpha.im / beta};
        alpha = {beta, 0.0};
        return theta;
    }

    sum.add(alpha);
    const double norm = sum.scale * std::sqrt(sum.sumsq);
    const double zeta = std::sqrt((norm + std::fabs(alpha.re)) / norm);
    const double beta = alpha.re > 0.0 ? -norm : norm;
    double w = 0.0;
    if (alpha.im == 0.0) {
        divide(n, -(zeta * beta), x);
    } else {
        w = alpha.im / (beta - alpha.re);
        divide(n, Complex{-(beta * zeta), w * beta * zeta}, x);
    }
    alpha = {beta, 0.0};
    return {zeta, w};
}

// ---- P = I - u u' / zeta, u = (zeta, z) ----

// As make_reflection, with a tolerance relative to delta, which counts only when 0 < tolerance <= 1.
inline double make_scaled_reflection(std::ptrdiff_t n, double& delta, Strided<double> y, double tolerance)
{
    ScaledSum sum;
    add_squares(n, y, sum);
    const double threshold = tolerance > 0.0 && tolerance <= 1.0 ? tolerance * std::fabs(delta) : 0.0;
    const bool negligible = sum.scale == 0.0 || sum.scale < threshold;
    if (negligible && !std::isnan(sum.sumsq)) return 0.0;

    sum.add(delta);
    const double beta = delta < 0.0 ? sum.norm() : -sum.norm();
    const double zeta = (beta - delta) / beta;
    divide(n, -beta, y);
    delta = beta;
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
