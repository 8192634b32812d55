#include "special/complex_elliptic.hpp"

#include <cmath>

#include "frame/complex.hpp"
#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "special/carlson.hpp"
#include "special/elliptic.hpp"

namespace xel::special {
namespace {

constexpr Complex one{1.0, 0.0};

// ln(z + sqrt(1 + z^2)), root being that square root. Near 0 the leading 1 stays out of the sum.
Complex inverse_sine(Complex z, Complex root)
{
    const Complex above_one = z + z * z / (one + root);
    const double square_above_one = 2.0 * above_one.re + above_one.re * above_one.re + above_one.im * above_one.im;
    return {0.5 * std::log1p(square_above_one), std::atan2(above_one.im, 1.0 + above_one.re)};
}

// The integral for akp = 0, where it is elementary, and where akp z is so small that akp does not show.
Complex degenerate_integral(Complex z, double a, double b)
{
    const Complex root = square_root(one + z * z);
    return b * inverse_sine(z, root) + (a - b) * z / root;
}

// arctan z for parts >= 0.
Complex arctangent(Complex z)
{
    const double below = (1.0 - z.im) * (1.0 - z.im) + z.re * z.re;
    return {0.5 * std::atan2(2.0 * z.re, (1.0 - z.im) * (1.0 + z.im) - z.re * z.re),
            0.25 * std::log1p(4.0 * z.im / below)};
}

// The integral for a = 0 and b = 1, for z with parts >= 0. Near 0 it is about z^3/3, which the other ways get as the
// difference of two numbers near z.
Complex cubic_integral(Complex z, double k)
{
    const Complex square = z * z;
    return 1.0 / 3 * z * square * carlson_rd(one, one + k * k * square, one + square);
}

// The descending Gauss transformation (Bulirsch, Numerische Mathematik 7, 1965), for z with parts >= 0 and k > 0. Each
// step halves the integral's elliptic part and splits off a term; the rest ends as an arctangent. False when the steps
// do not end.
bool transform(Complex z, double k, double a, double b, Complex& result)
{
    constexpr int most_steps = 12;

    // sqrt((1 + k^2 z^2) / (1 + z^2)), on the side of the cut that parts >= 0 lead to.
    const Complex square = z * z, quotient = (one + k * k * square) / (one + square);
    Complex w = square_root({quotient.re, std::fabs(quotient.im)});
    if (k < 1.0) w.im = -w.im;

    Complex terms[most_steps + 1] = {z / ((one + square) * (one + w))};
    double mean = 1.0, sum = a + b, factor = 1.0, halvings = 4.0;
    // (mean - k) / (mean + k), and from step to step without the cancellation.
    double modulus = (1.0 - k) * (1.0 + k);
    double coefficient = a, other = b;
    for (int step = 1; step <= most_steps; ++step) {
        const double next = 0.5 * (k + mean);
        modulus /= 4.0 * next * next;
        other += coefficient * k;
        coefficient = sum;

        const Complex above = one + w;
        Complex ratio = (mean * w + Complex{k, 0.0}) / (next * above);
        ratio.im = 2.0 * modulus * w.im / (above.re * above.re + above.im * above.im);
        w = square_root(ratio);
        z = w * z;
        z = {std::fabs(z.re), std::fabs(z.im)};

        sum += other / next;
        factor *= 0.5 * modulus;
        terms[step] = factor * z / ((one + w) * (one + next * next * z * z));
        halvings *= 2.0;
        modulus *= modulus;
        if (!(modulus > precision)) {
            Complex split_off{0.0, 0.0};
            for (int i = step; i >= 0; --i) split_off += terms[i];
            result = 2.0 * sum / (next * halvings) * arctangent(next * z) + (a - b) * split_off;
            return true;
        }
        k = std::sqrt(mean * k);
        modulus *= next * next;
        mean = next;
    }
    return false;
}

}  // namespace

ComplexJacobiFunctions jacobi_functions(Complex z, double m)
{
    // Functions of the real part, and of the imaginary one with the parameters exchanged.
    const auto [s, c, d] = jacobi_functions(z.re, m, 1.0 - m);
    if (z.im == 0.0) return {{s, 0.0}, {c, 0.0}, {d, 0.0}};
    if (m == 0.0) {
        // Sine and cosine. A zero stays one where the hyperbolic function overflows.
        const auto times = [](double wave, double growth) { return wave == 0.0 ? 0.0 : wave * growth; };
        const double cosh = std::cosh(z.im), sinh = std::sinh(z.im);
        return {{times(s, cosh), times(c, sinh)}, {times(c, cosh), times(-s, sinh)}, {1.0, 0.0}};
    }
    const auto [s1, c1, d1] = jacobi_functions(z.im, 1.0 - m, m);
    const double scale = 1.0 / (c1 * c1 + m * s * s * s1 * s1);
    return {{s * d1 * scale, c * d * s1 * c1 * scale},
            {c * c1 * scale, -s * d * s1 * d1 * scale},
            {d * c1 * d1 * scale, -m * s * c * s1 * scale}};
}

bool second_kind_integral(Complex z, double akp, double a, double b, Complex& result)
{
    // The value at the conjugate of z is the conjugate.
    const Complex upper{std::fabs(z.re), std::fabs(z.im)};
    const double k = std::fabs(akp), size = modulus(upper);

    // Near 0 what b has beyond a is added apart.
    const bool near_zero = size < 0.75;
    const double common_b = near_zero ? a : b;
    bool found = true;
    if (k * size < 1e-9) result = degenerate_integral(upper, a, common_b);
    else found = transform(upper, k, a, common_b, result);
    if (common_b != b) result += (b - a) * cubic_integral(upper, k);

    // At the poles i and -i nothing finite comes out.
    const bool known = std::isfinite(z.re + z.im + akp + a + b);
    if (!found || (known && !is_finite(result))) return false;
    if (z.im < 0.0) result = conjugate(result);
    return true;
}

}  // namespace xel::special
