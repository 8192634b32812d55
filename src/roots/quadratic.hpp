// The zeros of a quadratic, and what the polynomial solvers need to know about exponents.
#pragma once

#include <algorithm>
#include <cmath>

#include "frame/inner_product.hpp"
#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/safe_arithmetic.hpp"

namespace xel::roots {

// The e of x = f 2^e with 1/2 <= |f| < 1; 0 for zero, and the largest for what is not finite.
inline int exponent_of(double x)
{
    if (!std::isfinite(x)) return 1024;
    int exponent;
    std::frexp(x, &exponent);
    return exponent;
}

// ---- Quadratics ----

struct QuadraticZeros {
    Complex smaller, larger;  // in modulus
};

// The zeros of a z^2 - 2 b z + c, whose terms are of moderate size. Nearly equal zeros need the discriminant in more
// than the working precision.
inline QuadraticZeros balanced_quadratic_zeros(double a, double b, double c)
{
    PairSum discriminant(0.0);
    discriminant.add_product(b, b);
    discriminant.add_product(-a, c);
    const double d = discriminant.value(), root = std::sqrt(std::fabs(d));
    if (d <= 0.0) {
        const double re = b / a, im = std::fabs(root / a);
        return {{re, -im}, {re, im}};
    }
    const double q = b > 0.0 ? b + root : b - root, larger = q / a, smaller = c / q;
    // Where the zeros only differ in sign, rounding could exchange them.
    return {{std::copysign(std::min(std::fabs(smaller), std::fabs(larger)), smaller), 0.0}, {larger, 0.0}};
}
inline QuadraticZeros balanced_quadratic_zeros(Complex a, Complex b, Complex c)
{
    PairSum re(0.0), im(0.0);
    re.add_product(b.re, b.re);
    re.add_product(-b.im, b.im);
    re.add_product(-a.re, c.re);
    re.add_product(a.im, c.im);
    im.add_product(2.0 * b.re, b.im);
    im.add_product(-a.re, c.im);
    im.add_product(-a.im, c.re);
    Complex root = square_root({re.value(), im.value()});
    if (root.re * b.re + root.im * b.im <= 0.0) root = -root;
    const Complex q = b + root;
    return {c / q, q / a};
}

// The zeros of a z^2 + b z + c. With a = 0 one of them is at infinity, for which the last argument stands in.
template <class T>
QuadraticZeros quadratic_zeros(T a, T b, T c, Complex infinity = {out_of_range, 0.0})
{
    if (is_zero(a)) return {is_zero(b) ? (is_zero(c) ? infinity : -infinity) : as_complex(-c / b), infinity};
    if (is_zero(c)) return {{0.0, 0.0}, as_complex(-b / a)};

    // A scale between those of a and c keeps b^2 and a c in range, unless b outweighs them and they don't matter.
    constexpr int negligible = 27;  // binary digits
    const int middle = (exponent_of(largest_part(a)) + exponent_of(largest_part(c))) / 2;
    const int weight = exponent_of(largest_part(b)) - middle;
    if (!is_zero(b) && weight > negligible) return {as_complex(-c / b), as_complex(-b / a)};
    const T half_b = is_zero(b) ? T{} : times_power_of_two(b, -middle) * -0.5;
    return balanced_quadratic_zeros(times_power_of_two(a, -middle), half_b, times_power_of_two(c, -middle));
}

}  // namespace xel::roots
