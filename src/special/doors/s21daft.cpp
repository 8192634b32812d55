// s21daf_f: the general elliptic integral of the second kind for a complex argument.
#include <cmath>

#include "frame/complex.hpp"
#include "frame/ifail.hpp"
#include "frame/machine.hpp"
#include "special/carlson.hpp"
#include "special/elliptic.hpp"
#include "xel/internal/s21.h"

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
    const Complex root = xel::square_root(one + z * z);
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
    return 1.0 / 3 * z * square * xel::carlson_rd(one, one + k * k * square, one + square);
}

// The descending Gauss transformation (Bulirsch, Numerische Mathematik 7, 1965), for z with parts >= 0 and k > 0. Each
// step halves the integral's elliptic part and splits off a term; the rest ends as an arctangent. False when the steps
// do not end.
bool transform(Complex z, double k, double a, double b, Complex& result)
{
    constexpr int most_steps = 12;

    // sqrt((1 + k^2 z^2) / (1 + z^2)), on the side of the cut that parts >= 0 lead to.
    const Complex square = z * z, quotient = (one + k * k * square) / (one + square);
    Complex w = xel::square_root({quotient.re, std::fabs(quotient.im)});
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
        w = xel::square_root(ratio);
        z = w * z;
        z = {std::fabs(z.re), std::fabs(z.im)};

        sum += other / next;
        factor *= 0.5 * modulus;
        terms[step] = factor * z / ((one + w) * (one + next * next * z * z));
        halvings *= 2.0;
        modulus *= modulus;
        if (!(modulus > xel::precision)) {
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

Complex s21daf_f(Complex z, double akp, double a, double b, Integer* ifail)
{
    constexpr Complex none{0.0, 0.0};
    constexpr double bound = xel::second_kind_limit;

    const xel::IfailReport report("S21DAF", ifail);
    const auto refuse = [&](Integer number, const char* message, auto... values) {
        report.error(number, message, values...);
        return none;
    };
    if (std::fabs(akp) > bound)
        return refuse(1,
                      "\n ** On entry, abs(akp) is too large: abs(akp) = %13.5e\n"
                      "It must not exceed %13.5e",
                      std::fabs(akp), bound);
    if (z.re < 0.0) return refuse(1, "\n ** On entry, Re(z) < 0.0: Re(z) = %13.5e", z.re);
    if (z.re > bound)
        return refuse(1, "\n ** On entry, Re(z) is too large: Re(z) = %13.5e\nIt must not exceed %13.5e", z.re, bound);
    if (std::fabs(z.im) > bound)
        return refuse(1,
                      "\n ** On entry, abs(Im(z)) is too large: abs(Im(z)) = %13.5e\n"
                      "It must not exceed %13.5e",
                      std::fabs(z.im), bound);

    // The value at the conjugate of z is the conjugate.
    const Complex upper{std::fabs(z.re), std::fabs(z.im)};
    const double k = std::fabs(akp), size = xel::modulus(upper);

    // Near 0 what b has beyond a is added apart.
    const bool near_zero = size < 0.75;
    const double common_b = near_zero ? a : b;
    Complex result = none;
    bool found = true;
    if (k * size < 1e-9) result = degenerate_integral(upper, a, common_b);
    else found = transform(upper, k, a, common_b, result);
    if (common_b != b) result += (b - a) * cubic_integral(upper, k);

    // At the poles i and -i nothing finite comes out.
    const bool known = std::isfinite(z.re + z.im + akp + a + b);
    if (!found || (known && !(std::isfinite(result.re) && std::isfinite(result.im))))
        return refuse(2, "\n ** The iterative procedure used to evaluate the integral has failed to converge.");
    if (z.im < 0.0) result = xel::conjugate(result);
    report.success();
    return result;
}
