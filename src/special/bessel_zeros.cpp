// Temme's algorithm (Journal of Computational Physics 32, 1979): an asymptotic start for each zero, then steps of third
// order by Bessel's equation.
#include "special/bessel_zeros.hpp"

#include <cmath>

#include "frame/complex.hpp"
#include "special/exact_arguments.hpp"

namespace xel::special {
namespace {

// What tells J, Y, J' and Y' apart in the starting formulas: the zeros' offset in quarters of pi, and the Airy function
// that takes the Bessel function's place for a large order: its first zero and the coefficients of its expansion.
struct Family {
    double offset, first_airy_zero, c1, c2, e;
    bool derivative;
};
constexpr Family families[] = {
    {1.0, -2.33811, 5.0 / 48.0, -5.0 / 36.0, 1.2, false},
    {3.0, -1.17371, 5.0 / 48.0, -5.0 / 36.0, 1.2, false},
    {3.0, -1.01879, -7.0 / 48.0, 35.0 / 288.0, 18.0 / 7.0, true},
    {1.0, -2.29444, -7.0 / 48.0, 35.0 / 288.0, 18.0 / 7.0, true},
};

// McMahon's expansion, for zeros far out.
double far_start(const Family& family, double a, Integer s)
{
    const double m = 4.0 * a * a;
    double p, q, r;
    if (family.derivative) {
        const double d = (7.0 * m + 82.0) * m - 9.0;
        p = m + 3.0;
        q = ((((1012.0 * m + 32816.0) * m - 55496.0) * m - 104400.0) * m + 253044.0) / (15.0 * d);
        r = (((664.0 * m + 16600.0) * m - 24312.0) * m + 28296.0) / (5.0 * d);
    } else {
        const double d = 7.0 * m - 31.0;
        p = m - 1.0;
        q = (m - 1.0) * ((1012.0 * m - 14888.0) * m + 71476.0) / (15.0 * d);
        r = ((664.0 * m - 7856.0) * m + 30232.0) / (5.0 * d);
    }
    const double beta = (s + 0.5 * a - 0.25 * family.offset) * pi;
    const double small = 1.0 / (64.0 * beta * beta);
    return beta - (p - q * small) / (8.0 * beta * (1.0 - r * small));
}

// The angle b with tan b - b = z, nearly.
double tangent_excess_inverse(double z)
{
    double b;
    if (z >= 1.0) {
        const double v = 1.0 / (z + 0.5 * pi), v2 = v * v;
        b = 0.5 * pi -
            v * (1.0 + v2 * (2310.0 + v2 * (3003.0 + v2 * (4818.0 + v2 * (8591.0 + v2 * 16328.0)))) / 3465.0);
    } else {
        const double p = std::cbrt(3.0 * z), p2 = p * p;
        b = p * (1.0 - p2 * (210.0 + p2 * (2.0 * p2 - 27.0)) / 1575.0);
    }
    const double tangent = z + b, square = tangent * tangent;
    const double step = (b - std::atan(tangent)) / square;
    return b - step * (step / tangent + 1.0) * (square + 1.0);
}

// The uniform expansion by the zeros of the Airy functions, for the first zeros of a large order.
double near_start(const Family& family, double a, Integer s)
{
    double airy_zero = family.first_airy_zero;
    if (s > 1) {
        const double t = 0.375 * pi * (4.0 * s - family.offset), t2 = t * t;
        airy_zero = -std::cbrt(t2) * (1.0 + family.c1 / t2 + family.c2 / (t2 * t2));
    }
    const double z = airy_zero / std::cbrt(a * a);
    const double w = 1.0 / std::cos(tangent_excess_inverse(2.0 / 3.0 * std::pow(-z, 1.5)));
    const double g = 1.0 / (1.0 - w * w), root = std::sqrt(z * g);
    return w * (a - family.c1 * root * (1.0 / z - root * (2.0 * g - family.e)) / (z * a));
}

// The first zero of J' for an order below 1, near sqrt(2 a), where the continued fraction fails: Newton's method for
// y = x^2/4 in the power series of x J'(x).
double smallest_derivative_zero(double a)
{
    double y = a * (a + 1.0) / (a + 2.0);
    for (int step = 0; step < 6; ++step) {
        double power = 1.0, value = a, slope = 0.0;
        for (int k = 1; k <= 15; ++k) {
            power /= -k * (a + k);
            slope += k * power * (a + 2.0 * k);
            power *= y;
            value += power * (a + 2.0 * k);
        }
        y -= value / slope;
    }
    return 2.0 * std::sqrt(y);
}

// Multiples of the Hankel functions of orders a and a + 1, by one common factor but for the phase x - (a + 1/2) pi/2.
struct HankelPair {
    Complex at, next;
};

// Finds them by a continued fraction for the fractional part of the order, then the recurrence in the order. accuracy:
// relative.
HankelPair hankel_pair(double a, double x, double accuracy)
{
    constexpr int most_terms = 500;
    const double fraction = a - std::trunc(a), c = 0.25 - fraction * fraction;

    // The recurrence runs forward first, to see how many terms the accuracy takes.
    const double scale = waves_of_pi_times(fraction).cos / (accuracy * pi) * x;
    double p = 1.0, q = -x, square = x * x + 1.0, growth = square;
    int k = 2;
    for (; k < most_terms && growth * k * k < scale * scale; ++k) {
        const double factor = (c / k + k - 1.0) / square;
        p = (2.0 * k - p * factor) / (k + 1.0);
        q = (q * factor - 2.0 * x) / (k + 1.0);
        square = p * p + q * q;
        growth *= square;
    }

    Complex ratio{p / square, -q / square}, sum = ratio;
    for (; k >= 2; --k) {
        const double re = k * (2.0 - ratio.re) - 2.0, im = 2.0 * x + k * ratio.im;
        const double factor = (c / (k - 1.0) + k - 2.0) / (re * re + im * im);
        ratio = {factor * re, factor * im};
        sum = ratio * (Complex{1.0, 0.0} + sum);
    }

    const Complex at = Complex{1.0, 0.0} / (Complex{1.0, 0.0} + sum);
    HankelPair pair{at, at * Complex{ratio.im + x, fraction + 0.5 - ratio.re} * (1.0 / x)};
    for (double order = fraction + 1.0; order <= a; order += 1.0)
        pair = {pair.next, pair.at + Complex{0.0, 2.0 * order / x} * pair.next};
    return pair;
}

// The step from x towards the zero.
double correction(ZerosOf function, double a, double x, double accuracy)
{
    const auto [g, h] = hankel_pair(a, x, accuracy);
    // Near a large order the waves are long, and a rounding error of the phase would move the zero far.
    const Waves shift = waves_of_pi_times(0.5 * (a + 0.5));
    const auto [sn, cs] = turned(waves(x), {-shift.sin, shift.cos});
    const double j = g.re * cs - g.im * sn, next_j = h.im * cs + h.re * sn;
    const double y = g.im * cs + g.re * sn, next_y = h.im * sn - h.re * cs;

    const double a2 = a * a, x2 = x * x, m = 4.0 * a2;
    if (function == ZerosOf::j || function == ZerosOf::y) {
        const double newton = function == ZerosOf::j ? j / next_j : y / next_y;
        const double v = newton / ((12.0 * a + 6.0) * x);
        return newton * (1.0 + v * (1.0 - 4.0 * (a2 - x2))) / (1.0 + v * (4.0 * (x2 - m) - (12.0 * a + 2.0)));
    }
    const double ratio = a / x - (function == ZerosOf::j_derivative ? next_j / j : next_y / y);  // f'/f
    const double d = a2 - x2, d6 = 1.0 / (64.0 * d * d * d), d5 = 2.0 * ratio * x * d / (3.0 * (a2 + x2));
    return -x2 * ratio * (1.0 + d5 * (1.0 - d6 * (m * m - x2 * (40.0 * m + 48.0 * x2)))) /
           (d * (1.0 + d5 * (1.0 + d6 * (2.0 * m * m + x2 * (64.0 * m + 96.0 * x2)))));
}

}  // namespace

void find_bessel_zeros(ZerosOf function, double a, Integer n, double accuracy, double zeros[])
{
    const Family& family = families[static_cast<Integer>(function) - 1];
    for (Integer s = 1; s <= n; ++s) {
        double& zero = zeros[s - 1];
        if (s == 1 && function == ZerosOf::j_derivative && a < 1.0) {
            zero = smallest_derivative_zero(a);
            continue;
        }
        zero = s >= 3.0 * a - 8.0 ? far_start(family, a, s) : near_start(family, a, s);
        for (int step = 0; step < 5; ++step) {
            const double change = correction(function, a, zero, accuracy);
            zero += change;
            if (std::fabs(change) <= accuracy * zero) break;
        }
    }
}

}  // namespace xel::special
