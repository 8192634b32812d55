// The expansions as in DLMF 10.20 and 10.41; tools/complex_bessel_tables.py derives their coefficients.
#include "special/uniform_expansions.hpp"

#include <cmath>

#include "frame/real_or_complex.hpp"
#include "special/complex_airy.hpp"
#include "special/complex_bessel_tables.hpp"

namespace xel::special {
namespace {

constexpr Complex one{1.0, 0.0};

// Horner's scheme from the highest coefficient down. The coefficients are real, so each step adds
// to the real part only. Needs terms >= 1.
Complex polynomial_of(Complex x, const double* c, int terms)
{
    Complex sum{c[terms - 1], 0.0};
    for (int k = terms - 2; k >= 0; --k) {
        sum *= x;
        sum.re += c[k];
    }
    return sum;
}

// u_k(p) / order^k
Complex debye_term(int k, Complex p_square, Complex power_of_p_over_order)
{
    // The polynomials lie one after another, that of u_j with j + 1 coefficients, so that of u_2
    // starts at index 3 and ends at 5. The factor p^k is in the power, which leaves a polynomial
    // in p^2.
    return power_of_p_over_order * polynomial_of(p_square, debye_polynomials + k * (k + 1) / 2, k + 1);
}

double cube_root_square(double x)
{
    const double root = std::cbrt(x);
    return root * root;
}

// zeta^(3/2) has an angle from 0 to 3/2 pi; its 2/3 power is wanted, in the upper half plane.
Complex two_thirds_power(Complex z)
{
    double angle = argument(z);
    // An angle of -pi/2 stands for 3/2 pi and gives pi, a negative real result. The bounds here
    // and on the sine keep rounding from carrying it below the real axis.
    if (angle < 0.0) angle = std::min(angle + 2.0 * pi, 1.5 * pi);
    const double size = cube_root_square(modulus(z));
    return {size * std::cos(2.0 / 3.0 * angle), std::max(0.0, size * std::sin(2.0 / 3.0 * angle))};
}

// The coefficient functions in powers of v = 1 - (z / order)^2, around the turning point.
void sum_around_turning_point(Complex v, double order, double precision, OlverExpansion& e)
{
    // Negative, since |v| <= 0.25 here; for v = 0 it is -infinity, which makes wanted 0 and leaves
    // one term.
    const double log_size = std::log(modulus(v)), step = 1.0 / (order * order);
    double weight = 1.0;
    for (int k = 0; k < 7 && weight >= precision; ++k, weight *= step) {
        // Powers of v that matter at this weight.
        const double wanted = std::log(precision / weight) / log_size;
        // For precision 1e-16 and |v| = 0.25, weight 1 takes 27 terms, and weight 1e-4 (k = 1 at
        // order 100) only 20.
        const int terms = wanted < 29.0 ? static_cast<int>(wanted) + 1 : 30;
        e.ai_factor += weight * polynomial_of(v, airy_a[k], terms);
        e.derivative_factor += weight * polynomial_of(v, airy_b[k], terms);
    }
    // Olver's factor of Ai' is order^(-5/3); the amplitude already holds order^(-1/3), so
    // order^(-4/3) is left.
    e.derivative_factor *= 1.0 / (order * std::cbrt(order));
}

// The coefficient functions from Debye's polynomials and the asymptotic series of the Airy functions. cube: that of the
// square root of zeta.
void sum_by_polynomials(Complex v, Complex w, Complex cube, double order, double precision, OlverExpansion& e)
{
    // Adds from m = 1 on; the caller adds the 1 of m = 0 and the factor that all odd sums share.
    // Even m belong to Ai, odd ones to Ai'.
    constexpr int most_terms = 14;
    const Complex p_square = one / v, p_over_order = one / (order * w), airy_step = one / (order * cube);
    Complex debye[most_terms] = {one}, airy[most_terms] = {one}, power = one;
    double last = 1.0, size = 1.0;
    for (int m = 1; m < most_terms; ++m) {
        power *= p_over_order;
        debye[m] = debye_term(m, p_square, power);
        airy[m] = airy[m - 1] * airy_step;
        const bool even = m % 2 == 0;
        const double* const series = even ? airy_mu : airy_lambda;
        Complex sum = debye[m];
        for (int s = 1; s <= m; ++s) sum += series[s] * airy[s] * debye[m - s];
        (even ? e.ai_factor : e.derivative_factor) += sum;

        size /= order;
        const double now = rough_size(sum);
        // Two sums in a row must be small, because they go to different factors, and order^-m as
        // well, so that a sum that happens to be near 0 doesn't end the series early.
        if (size < precision && now < precision && last < precision) break;
        last = now;
    }
}

}  // namespace

DebyeExpansion debye_expansion(Complex z, double order, double precision, bool with_sums)
{
    const Complex t = z * (1.0 / order), square = one + t * t, root = square_root(square);
    DebyeExpansion e;
    // The division by t needs z != 0. With e.root = sqrt(order^2 + z^2), root - log is the
    // exponent of I, and its negative that of K.
    e.log = order * logarithm((one + root) / t);
    e.root = order * root;
    const Complex p_over_order = one / e.root;
    e.amplitude = square_root(p_over_order);
    e.terms[0] = one;
    e.count = 1;
    if (!with_sums) return e;

    const Complex p_square = one / square;
    Complex power = one;
    double size = 1.0;
    while (e.count < DebyeExpansion::most_terms) {
        power *= p_over_order;
        size /= order;
        const Complex term = debye_term(e.count, p_square, power);
        e.terms[e.count++] = term;
        // The term is stored before the test, so the last one counts too. At order 200 and
        // precision 1e-16 the loop can't end before k = 7.
        if (size < precision && rough_size(term) < precision) break;
    }
    return e;
}

Complex debye_sum(const DebyeExpansion& e, bool alternating)
{
    Complex even{0.0, 0.0}, odd{0.0, 0.0};
    // From the last term to the first, so that small ones are added before large ones.
    for (int k = e.count - 1; k >= 0; --k) (k % 2 == 0 ? even : odd) += e.terms[k];
    return alternating ? even - odd : even + odd;
}

OlverExpansion olver_expansion(Complex z, double order, double precision, bool with_sums)
{
    // The product keeps v accurate near the turning point t = 1, where 1 - t^2 would cancel.
    const Complex t = z * (1.0 / order), v = (one - t) * (one + t);
    const double cube_root = std::cbrt(order);
    OlverExpansion e;
    e.ai_factor = e.derivative_factor = {0.0, 0.0};

    if (modulus(v) <= 0.25) {
        // Around the turning point log and w both go to 0, and the formulas below would divide 0
        // by 0. The series for zeta / v has no such trouble: at z = order, v, zeta and the
        // argument are simply 0.
        const Complex ratio = polynomial_of(v, zeta_over_v, 30), zeta = v * ratio, root = square_root(ratio);
        e.argument = cube_root * cube_root * zeta;
        e.root = order * square_root(v);
        e.log = e.root * (one + 2.0 / 3.0 * zeta * root);
        e.amplitude = square_root(2.0 * root) * (1.0 / cube_root);
        if (with_sums) sum_around_turning_point(v, order, precision, e);
        return e;
    }

    // In the sector where z is, a negative part can only be a rounding error.
    Complex w = square_root(v);
    w = {std::max(0.0, w.re), std::max(0.0, w.im)};
    Complex log = logarithm((one + w) / t);
    log = {std::max(0.0, log.re), std::clamp(log.im, 0.0, 0.5 * pi)};
    e.log = order * log;
    e.root = order * w;
    // For t = 2, w is 1.732i and log 1.047i, so cube is -1.027i and zeta -1.018: beyond the
    // turning point the argument of Ai is negative. Dividing cube by zeta gives the square root on
    // the branch that fits both.
    const Complex cube = 1.5 * (log - w), zeta = two_thirds_power(cube), root_of_zeta = cube / zeta;
    e.argument = cube_root * cube_root * zeta;
    e.amplitude = square_root(2.0 * root_of_zeta / w) * (1.0 / cube_root);
    if (with_sums) {
        sum_by_polynomials(v, w, cube, order, precision, e);
        e.ai_factor += one;
        e.derivative_factor = -e.derivative_factor / (cube_root * root_of_zeta);
    }
    return e;
}

LeadingTerm leading_term(Complex z, double order, double precision)
{
    if (!near_imaginary_axis(z)) {
        // Without the sums precision has no effect. The constant subtracted is the logarithm of
        // the sqrt(2 pi) that divides I.
        const DebyeExpansion e = debye_expansion(z, order, precision, false);
        return {e.root - e.log, logarithm(e.amplitude) - Complex{0.5 * std::log(2.0 * pi), 0.0}};
    }
    // Reflection into the quadrant that Olver's expansion needs changes at most the phase, which
    // the result leaves open.
    const OlverExpansion e = olver_expansion({std::fabs(z.im), -std::fabs(z.re)}, order, precision, false);
    // Ai(x) is e^-xi / (2 sqrt(pi) x^(1/4)) nearly.
    return {e.root - e.log,
            logarithm(e.amplitude) - 0.25 * logarithm(e.argument) - Complex{std::log(2.0 * std::sqrt(pi)), 0.0}};
}

WideComplex large_order_i(Complex z, double order, Complex shift, double precision)
{
    // In both branches root - log is formed as z + (order^2 / (z + root) - log), whose second part stays small.
    const double square = order * order;
    if (!near_imaginary_axis(z)) {
        const DebyeExpansion e = debye_expansion(z, order, precision);
        const Complex factor = e.amplitude * debye_sum(e, false) * (1.0 / std::sqrt(2.0 * pi));
        // z + shift is formed first, so a shift that cancels the large part of z does so before
        // rounding can harm the small remainder.
        return wide_exponential(z + shift, Complex{square, 0.0} / (z + e.root) - e.log) * factor;
    }

    // I(z) = e^(i pi order / 2) J(-i z) in the first quadrant.
    if (z.im < 0.0) return conjugate(large_order_i(conjugate(z), order, conjugate(shift), precision));
    // The argument is -i z, for which sqrt(order^2 - (-i z)^2) is again sqrt(order^2 + z^2); so
    // e.root serves in the same formula as Debye's.
    const OlverExpansion e = olver_expansion({z.im, -z.re}, order, precision);
    const Complex beside_z = Complex{square, 0.0} / (z + e.root) - e.log;
    // xi = log - root = -(z + beside_z), with its rounding error kept in the rests. It must match
    // the exponential below, which e^xi in the Airy values offsets.
    const Split re = exact_sum(-z.re, -beside_z.re), im = exact_sum(-z.im, -beside_z.im);
    const AiryExponent xi{{re.value, im.value}, {re.rest, im.rest}};
    const Complex airy = scaled_airy(e.argument, xi, AiryKind::function) * e.ai_factor +
                         scaled_airy(e.argument, xi, AiryKind::derivative) * e.derivative_factor;
    // The phase i^order; for order 101, 50.5 half-turns give the factor i.
    const Waves phase = waves_of_pi_times(0.5 * order);
    return wide_exponential(z + shift, beside_z) * (e.amplitude * airy * Complex{phase.cos, phase.sin});
}

WideComplex large_order_k(Complex z, double order, Complex shift, double precision)
{
    // K grows like |z|^-order, here past 1e16000 for order 80, and z = 0 would divide by 0 in the
    // expansions. narrow() turns this power into infinity.
    constexpr WideComplex beyond_all_range{{1.0, 0.0}, 1 << 30};
    if (modulus(z) < 1e-200) return beyond_all_range;

    const double square = order * order;
    if (!near_imaginary_axis(z)) {
        const DebyeExpansion e = debye_expansion(z, order, precision);
        const Complex factor = e.amplitude * debye_sum(e, true) * std::sqrt(0.5 * pi);
        return wide_exponential(shift - z, e.log - Complex{square, 0.0} / (z + e.root)) * factor;
    }

    // K(z) = -i pi/2 e^(-i pi order / 2) H2(-i z) in the first quadrant. H2 takes Ai at an argument turned back by a
    // third.
    if (z.im < 0.0) return conjugate(large_order_k(conjugate(z), order, conjugate(shift), precision));
    // The turn is e^(-2/3 pi i). constant is pi e^(-i pi / 6), the product of -i pi / 2 and the
    // factor 2 e^(i pi / 3) of H2.
    constexpr Complex third_turn_back{-0.5, -0.86602540378443864676}, constant{2.7206990463513267759, -0.5 * pi};
    const OlverExpansion e = olver_expansion({z.im, -z.re}, order, precision);
    // The power 3/2 makes a half-turn of the turn back, so xi changes sign against large_order_i:
    // root - log.
    const Complex x = e.argument * third_turn_back, root_less_log = e.root - e.log;
    const AiryExponent xi{root_less_log, {0.0, 0.0}};
    const Complex airy = scaled_airy(x, xi, AiryKind::function) * e.ai_factor +
                         third_turn_back * scaled_airy(x, xi, AiryKind::derivative) * e.derivative_factor;
    const Waves phase = waves_of_pi_times(0.5 * order);
    // The sine is negated for e^(-i pi order / 2), the conjugate of the phase of I.
    return wide_exponential(shift - z, e.log - Complex{square, 0.0} / (z + e.root)) *
           (constant * e.amplitude * airy * Complex{phase.cos, -phase.sin});
}

}  // namespace xel::special
