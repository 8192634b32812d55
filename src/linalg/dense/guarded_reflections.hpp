// Reflections P = I - u u'/zeta, u = (zeta, z), with 1 <= zeta <= 2, whose making neither overflows nor underflows.
// They are always made: a zero vector has P = I - 2 e e', e = (1, 0, ...).
#pragma once

#include <cmath>
#include <cstddef>

#include "linalg/dense/guarded_arithmetic.hpp"
#include "linalg/kernels/reflections.hpp"
#include "linalg/kernels/strided.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// Takes (alpha, x) of the given norm to (beta, 0), |beta| = norm: stores beta in alpha and z in x, and returns zeta.
// Where the norm exceeds 1, elements of less than norm * tolerance count as zeros.
inline double make_guarded_reflection(std::ptrdiff_t n, double& alpha, Strided<double> x, double tolerance, double norm)
{
    if (norm == 0.0) return 2.0;
    const double threshold = norm > 1.0 ? norm * tolerance : 0.0, divisor = alpha < 0.0 ? -norm : norm;
    const auto divided = [=](double a) { return std::fabs(a) < threshold ? 0.0 : a / divisor; };
    walk(n, x, [=](double& a) { a = divided(a); });
    const double first = divided(alpha);
    alpha = -divisor;
    return 1.0 + first;
}

// Makes the reflection for n elements x where the norm isn't known; zeta is 0 for n = 0.
inline double make_guarded_reflection(std::ptrdiff_t n, double& alpha, Strided<double> x, double tolerance)
{
    if (n <= 0) return 0.0;
    const auto norm = [&] {
        ScaledSum squares;
        squares.add(alpha);
        add_squares(n, x, squares);
        return guarded_norm(squares);
    };
    // The bound isn't the norm, and a norm that is no normalised number hasn't all its digits.
    const double whole = norm(), factor = whole == out_of_range ? 0x1p-64 : lift_of(whole);
    if (factor == 1.0 || whole == 0.0) return make_guarded_reflection(n, alpha, x, tolerance, whole);

    alpha *= factor;
    scale(n, factor, x);
    const double zeta = make_guarded_reflection(n, alpha, x, tolerance, norm());
    alpha /= factor;
    return zeta;
}

// y := P y for y = (delta, ...).
inline void reflect_guarded(std::ptrdiff_t n, double zeta, const double* z, double& delta, double* y)
{
    const double sum = zeta * delta + dot(n, z, y);
    delta -= sum;
    axpy(n, -(sum / zeta), z, y);
}

}  // namespace xel
