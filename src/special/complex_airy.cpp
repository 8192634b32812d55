/*
 * Computes the Airy function Ai or its derivative at a complex point, plain or multiplied by
 * e^zeta with zeta = 2/3 z^(3/2). Up to |z| = 1 a power series gives the value directly. Further
 * out zeta is found first, together with its rounding error, and its size picks Hankel's expansion
 * or the Bessel function K. Both yield the scaled value, so the plain one is reached last, by
 * multiplying with e^-zeta.
 */
#include "special/complex_airy.hpp"

#include "special/bessel_engines.hpp"

namespace xel::special {
namespace {

// The defaults put the change to the expansion at |zeta| = 1.2 * 15.65 + 3 = 21.8, which is |z| of
// about 10.2.
constexpr BesselLimits limits;

// a b with the error of its rounding, nearly.
struct WideProduct {
    Split re, im;
};
WideProduct exact_complex_product(Complex a, Complex b)
{
    const Split rr = exact_product(a.re, b.re), ii = exact_product(a.im, b.im);
    const Split ri = exact_product(a.re, b.im), ir = exact_product(a.im, b.re);
    const Split re = exact_sum(rr.value, -ii.value), im = exact_sum(ri.value, ir.value);
    return {{re.value, re.rest + (rr.rest - ii.rest)}, {im.value, im.rest + (ri.rest + ir.rest)}};
}

Complex by_expansion(Complex z, AiryExponent exponent, AiryKind kind)
{
    const bool derivative = kind == AiryKind::derivative;
    const HankelSums sums = hankel_sums(exponent.zeta, derivative ? 2.0 / 3.0 : 1.0 / 3.0, limits);
    Complex sum = sums.plain;
    // Beyond the angle 2/3 pi the growing exponential has taken its place beside the decaying one; further on they are
    // waves.
    if (z.re < 0.0 && std::fabs(z.im) < 1.7320508075688773 * -z.re) {
        // The second term carries i for Ai on and above the real axis and -i below it; the
        // derivative takes the opposite signs. Where it sets in, e^(2 zeta) is at most about
        // e^-43.6 = 1e-19, so the sum does not jump.
        const double sign = (z.im < 0.0) == derivative ? 1.0 : -1.0;
        sum +=
            narrow(wide_exponential(2.0 * exponent.zeta, 2.0 * exponent.rest)) * Complex{0.0, sign} * sums.alternating;
    }
    const Complex fourth_root = square_root(square_root(z));
    const Complex factor = derivative ? -fourth_root : Complex{1.0, 0.0} / fourth_root;
    return factor * sum * (0.5 / std::sqrt(pi));
}

// Ai is sqrt(z) K(zeta) / (pi sqrt 3) with K of order 1/3, Ai' is -z K(zeta) / (pi sqrt 3) with K of order 2/3.
Complex by_bessel_functions(Complex z, Complex zeta, AiryKind kind)
{
    constexpr double constant = 0.18377629847393068317;  // 1 / (pi sqrt 3)
    const bool derivative = kind == AiryKind::derivative;
    const double order = derivative ? 2.0 / 3.0 : 1.0 / 3.0;
    Complex k;
    if (z.re > 0.0 && zeta.re >= 0.0) {
        right_k(zeta, order, zeta, {&k, 1}, limits);
    } else {
        // Here zeta lies in the left half plane, so K is continued from -zeta. For z = -4, zeta is
        // -5.33i, mirrored is 5.33i and the turn +1.
        const Complex mirrored{std::fabs(zeta.re), -zeta.im};
        continued_k(mirrored, z.im < 0.0 ? -1 : 1, order, zeta, {&k, 1}, limits);
    }
    return (derivative ? -z : square_root(z)) * k * constant;
}

}  // namespace

Complex airy_series(Complex z, AiryKind kind)
{
    constexpr double value_at_0 = 0.35502805388781723926, minus_slope_at_0 = 0.25881940379280679841;
    const bool derivative = kind == AiryKind::derivative;

    // Ai = value f - slope g with f = 1 + z^3/(2 3) + z^6/(2 3 5 6) + ..., g = z (1 + z^3/(3 4) + z^6/(3 4 6 7) + ...).
    const Complex cube = z * z * z;
    const double size = modulus(cube);
    Complex f{1.0, 0.0}, g = f, f_term = f, g_term = f;
    double bound = 1.0;
    for (double n = 3.0; bound > precision; n += 3.0) {
        // The derivatives' terms lose a factor: f' = z^2/2 (1 + z^3/(3 5) + ...), g' = 1 + z^3/3 + ...
        const double f_divisor = derivative ? n * (n + 2.0) : n * (n - 1.0);
        const double g_divisor = derivative ? n * (n - 2.0) : n * (n + 1.0);
        f_term = f_term * cube * (1.0 / f_divisor);
        g_term = g_term * cube * (1.0 / g_divisor);
        f += f_term;
        g += g_term;
        // n (n - 2) is the smallest of the four divisors, so bound covers both series: at |z| = 1
        // it runs 1/3, 1/72, 1/4536.
        bound *= size / (n * (n - 2.0));
    }
    if (derivative) return 0.5 * value_at_0 * z * z * f - minus_slope_at_0 * g;
    return value_at_0 * f - minus_slope_at_0 * z * g;
}

AiryExponent airy_exponent(Complex z)
{
    const Complex root = square_root(z);
    const WideProduct square = exact_complex_product(root, root);
    // One Newton step: what the squared root misses of z, over twice the root.
    const Complex rest_of_root =
        Complex{(z.re - square.re.value) - square.re.rest, (z.im - square.im.value) - square.im.rest} / (2.0 * root);
    const WideProduct cube = exact_complex_product(z, root);
    const Complex rest_of_cube = Complex{cube.re.rest, cube.im.rest} + z * rest_of_root;

    // An absolute error in zeta becomes a relative one in e^zeta. Near |zeta| = 700 doubles are
    // 1e-13 apart, hence the rest, which also includes what 2/3 loses as a double.
    constexpr double two_thirds = 2.0 / 3.0, two_thirds_rest = 0x1.5555555555555p-55;
    const Split re = exact_product(two_thirds, cube.re.value), im = exact_product(two_thirds, cube.im.value);
    AiryExponent e{{re.value, im.value},
                   two_thirds * rest_of_cube +
                       Complex{re.rest + two_thirds_rest * cube.re.value, im.rest + two_thirds_rest * cube.im.value}};
    if (z.re < 0.0) e.zeta.re = -std::fabs(e.zeta.re);
    // On the negative axis zeta is purely imaginary, so e^zeta must only turn the phase.
    if (z.re <= 0.0 && z.im == 0.0) e.zeta.re = e.rest.re = 0.0;
    return e;
}

// The exponent has to be that of the same z.
Complex scaled_airy(Complex z, AiryExponent exponent, AiryKind kind)
{
    const Complex zeta = exponent.zeta;
    if (modulus(z) <= 1.0) return airy_series(z, kind) * exponential(zeta);
    return modulus(zeta) >= limits.asymptotic ? by_expansion(z, exponent, kind) : by_bessel_functions(z, zeta, kind);
}

Integer airy(Complex z, AiryKind kind, bool scaled, Complex& value)
{
    if (modulus(z) <= 1.0) {
        value = airy_series(z, kind);
        if (scaled) value *= exponential(2.0 / 3.0 * z * square_root(z));
        return 0;
    }
    const AiryExponent exponent = airy_exponent(z);
    value = scaled_airy(z, exponent, kind);
    // The exponential stays wide until the product is formed, so only the final value decides
    // between underflow and overflow. Scaled results always return 0.
    return scaled ? 0 : store(wide_exponential(-exponent.zeta, -exponent.rest) * value, value, limits);
}

}  // namespace xel::special
