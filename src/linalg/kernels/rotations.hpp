// Plane rotations: their generation, one by one and in sequences, and their use on vectors.
#pragma once

#include <cmath>
#include <cstddef>
#include <utility>

#include "frame/complex.hpp"
#include "frame/machine.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// Takes (a, b) to (c a + conj(s) b, c b - s a).
template <class T>
struct Rotation {
    double c;
    T s;
};

// Turns a and b by the rotation's formulas alone, whatever c and s are.
inline void turn(Rotation<double> rotation, double& a, double& b)
{
    const double old = a;
    a = rotation.c * a + rotation.s * b;
    b = rotation.c * b - rotation.s * old;
}
inline void turn(Rotation<double> rotation, Complex& a, Complex& b)
{
    turn(rotation, a.re, b.re);
    turn(rotation, a.im, b.im);
}
inline void turn(Rotation<Complex> rotation, Complex& a, Complex& b)
{
    const Complex old = a;
    a = rotation.c * a + conjugate(rotation.s) * b;
    b = rotation.c * b - rotation.s * old;
}

// The rotation whose s/c is the tangent. Near its ends the formula's square would be lost or overflow.
inline Rotation<double> rotation_of(double tangent)
{
    const double size = std::fabs(tangent);
    if (size < std::sqrt(precision)) return {1.0, tangent};
    if (size > 1.0 / std::sqrt(precision)) return {1.0 / size, std::copysign(1.0, tangent)};
    const double c = 1.0 / std::sqrt(1.0 + tangent * tangent);
    return {c, c * tangent};
}
inline Rotation<Complex> rotation_of(Complex tangent)
{
    const double size = modulus(tangent);
    if (size < std::sqrt(precision)) return {1.0, tangent};
    if (size > 1.0 / std::sqrt(precision)) return {1.0 / size, {tangent.re / size, tangent.im / size}};
    const double c = 1.0 / std::sqrt(1.0 + size * size);
    return {c, c * tangent};
}

// Takes every pair (x_k, y_k) to (c x_k + s y_k, c y_k - s x_k). Exchanges and sign changes are exact, whatever the
// elements hold.
inline void rotate(std::ptrdiff_t n, Rotation<double> rotation, Strided<double> x, Strided<double> y)
{
    const auto [c, s] = rotation;
    if (s == 0.0 && c == 1.0) return;
    if (c == 0.0 && std::fabs(s) == 1.0)
        return walk(n, x, y, [s = s](double& a, double& b) { a = std::exchange(b, -s * a) * s; });
    walk(n, x, y, [=](double& a, double& b) { turn(rotation, a, b); });
}

// Applies the symmetric matrix (c s; s -c) in place of the rotation's; s = 0 stands for no change at all.
inline void rotate_symmetric(std::ptrdiff_t n, Rotation<double> rotation, Strided<double> x, Strided<double> y)
{
    const auto [c, s] = rotation;
    if (s == 0.0) return;
    if (c == 0.0 && std::fabs(s) == 1.0)
        return walk(n, x, y, [s = s](double& a, double& b) { a = std::exchange(b, s * a) * s; });
    walk(n, x, y, [c = c, s = s](double& a, double& b) {
        const double old = a;
        a = c * a + s * b;
        b = s * old - c * b;
    });
}

// b/a as a tangent: where it is out of range it keeps the quotient's phase (b's phase when a is zero).
inline double tangent_of(double a, double b) { return safe_quotient(b, a).value; }
inline Complex tangent_of(Complex a, Complex b)
{
    const auto [tangent, failed] = safe_quotient(b, a);
    if (!failed) return tangent;
    const auto phase = [](Complex z) {
        // Away from both ends of the range the modulus has all its digits.
        z *= std::fabs(z.re) + std::fabs(z.im) > 1.0 ? 0.25 : 0x1p200;
        const double size = modulus(z);
        return Complex{z.re / size, z.im / size};
    };
    return out_of_range * (a == Complex{0.0, 0.0} ? phase(b) : phase(b) * conjugate(phase(a)));
}

// Turns (a, b) into (r, 0) and returns the rotation. b receives the tangent, from which rotation_of brings the same
// rotation back; a zero b is left alone and so is a then.
inline Rotation<double> annihilate(double& a, double& b)
{
    if (b == 0.0) return {1.0, 0.0};
    const double tangent = tangent_of(a, b);
    const Rotation<double> rotation = rotation_of(tangent);
    a = rotation.c * a + rotation.s * b;
    b = tangent;
    return rotation;
}
inline Rotation<Complex> annihilate(Complex& a, Complex& b)
{
    if (b == Complex{0.0, 0.0}) return {1.0, {0.0, 0.0}};
    const Complex tangent = tangent_of(a, b);
    const Rotation<Complex> rotation = rotation_of(tangent);
    const bool real = a.im == 0.0;
    a = rotation.c * a + conjugate(rotation.s) * b;
    if (real) a.im = 0.0;
    b = tangent;
    return rotation;
}

// The squares of numbers whose sum is in this range lose nothing that counts.
inline bool is_safe(double square) { return square > 0x1p-900 && square < 0x1p900; }

// Turns (a, b) into (r, 0) as annihilate() does, without its way round through the tangent when the squares are in
// range. The root and the quotient are found side by side.
inline Rotation<double> turn_onto(double& a, double b)
{
    const double square = a * a + b * b;
    if (b == 0.0 || !is_safe(square)) [[unlikely]]
        return annihilate(a, b);
    const double r = std::copysign(std::sqrt(square), a), reciprocal = r * (1.0 / square);
    const Rotation<double> rotation{a * reciprocal, b * reciprocal};
    a = r;
    return rotation;
}

// The sine of the same rotation when its plane is written with the axes in the other order; so for a tangent.
inline double mirrored(double s) { return -s; }
inline Complex mirrored(Complex s) { return -conjugate(s); }

// The rotations that take v = (alpha, x_0, ..., x_(n-1)) to (r, 0, ..., 0): x receives their tangents. With a variable
// pivot they combine neighbours in v, with a fixed one alpha and an element. Other options than these do nothing.
template <class T>
void annihilate(PivotOption pivot, SequenceOption direction, std::ptrdiff_t n, T& alpha, Strided<T> x, double c[],
                T s[])
{
    if (n <= 0) return;
    const auto onto = [&](T& a, std::ptrdiff_t k) {
        const Rotation<T> rotation = annihilate(a, x[k]);
        c[k] = rotation.c;
        s[k] = rotation.s;
    };
    const auto onto_mirrored = [&](T& a, std::ptrdiff_t k) {
        onto(a, k);
        s[k] = mirrored(s[k]);
        x[k] = mirrored(x[k]);
    };
    if (pivot == VariablePivot && direction == BackwardSequence) {
        for (std::ptrdiff_t k = n - 1; k > 0; --k) onto(x[k - 1], k);
        onto(alpha, 0);
    } else if (pivot == FixedPivot && direction == BackwardSequence) {
        for (std::ptrdiff_t k = n - 1; k >= 0; --k) onto_mirrored(alpha, k);
    } else if (pivot == VariablePivot && direction == ForwardSequence) {
        for (std::ptrdiff_t k = 0; k < n - 1; ++k) onto_mirrored(x[k + 1], k);
        onto_mirrored(alpha, n - 1);
    } else if (pivot == FixedPivot && direction == ForwardSequence) {
        for (std::ptrdiff_t k = 0; k < n; ++k) onto(alpha, k);
    }
}

}  // namespace xel
