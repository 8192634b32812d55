// The modified Bessel function K of complex argument: the two orders nearest to 0 by one of three methods, the others
// by the recurrence upwards, and large orders by their uniform expansions.
#include <cmath>

#include "special/bessel_engines.hpp"
#include "special/complex_bessel_tables.hpp"
#include "special/order_recurrence.hpp"
#include "special/piecewise.hpp"
#include "special/uniform_expansions.hpp"

namespace xel::special {
namespace {

constexpr Complex one{1.0, 0.0};

// Temme's series (Journal of Computational Physics 19, 1975) for |z| <= 2 and |order| < 1/2: K itself.
BesselPair k_by_series(Complex z, double order, double precision)
{
    // 1/Gamma(1 + order) and 1/Gamma(1 - order) by their half sum and half difference.
    const double square = order * order;
    const double even = polynomial(reciprocal_gamma_even, square), odd = polynomial(reciprocal_gamma_odd, square);
    const double above = even + order * odd, below = even - order * odd;

    const Complex log = logarithm(Complex{2.0, 0.0} / z), angle = order * log;
    const Complex power = exponential(angle);  // (2/z)^order
    const Complex inverse = one / power;
    // sinh(angle) / order; the difference of the powers would cancel.
    Complex sinh_over_order = log;
    if (modulus(angle) >= 1.0) {
        sinh_over_order = 0.5 / order * (power - inverse);
    } else {
        const Complex angle_square = angle * angle;
        Complex term = log;
        for (double n = 2.0; modulus(term) > 0.1 * precision * modulus(log); n += 2.0) {
            term = term * angle_square * (1.0 / (n * (n + 1.0)));
            sinh_over_order += term;
        }
    }
    const Complex cosh = 0.5 * (power + inverse);

    const double reflection = 1.0 / (above * below);  // pi order / sin(pi order)
    Complex f = reflection * (even * sinh_over_order - odd * cosh);
    Complex p = 0.5 / above * power, q = 0.5 / below * inverse;
    Complex sum = f, next_sum = p, factor = one;
    const Complex quarter_square = 0.25 * z * z;
    const double size = modulus(quarter_square);
    double bound = 1.0;
    for (double k = 1.0; bound > precision; k += 1.0) {
        f = (k * f + p + q) * (1.0 / (k * k - square));
        p = p * (1.0 / (k - order));
        q = q * (1.0 / (k + order));
        factor = factor * quarter_square * (1.0 / k);
        sum += factor * f;
        next_sum += factor * (p - k * f);
        bound *= size / k;
    }
    return {{sum}, WideComplex{next_sum} * normalised({Complex{2.0, 0.0} / z})};
}

// Where the backward recurrence has to begin for full precision, by an estimate for 2 < |z| < about 28.
int backward_start(Complex z, double order, double precision)
{
    const double size = modulus(z), angle = std::fabs(argument(z));
    const double a = 3.0 * angle / (1.0 + size), b = 14.7 * angle / (28.0 + size);
    const double wanted =
        1.8976999933151775 * std::fabs(waves_of_pi_times(order).cos) / (precision * std::sqrt(std::sqrt(size)));
    const double log = (std::log(wanted) + size * std::cos(a) / (1.0 + 0.008 * size)) / std::cos(b);
    return static_cast<int>(0.12125 * log * log / size + 1.5);
}

// Miller's algorithm for the confluent hypergeometric function behind K, whose sum over the backward recurrence is
// known: e^z K.
BesselPair k_by_backward_recurrence(Complex z, double order, double precision)
{
    const double distance = 0.25 - order * order;
    Complex before{0.0, 0.0}, current{precision, 0.0}, sum = current;
    for (double k = backward_start(z, order, precision); k >= 1.0; k -= 1.0) {
        const Complex middle = 2.0 / (k + 1.0) * Complex{k + z.re, z.im};
        const Complex next = (current * middle - before) * ((k * k + k) / (k * k - k + distance));
        before = current;
        current = next;
        sum += current;
    }
    const Complex first = square_root(Complex{0.5 * pi, 0.0} / z) * (current / sum);
    const Complex ratio = one + (Complex{order + 0.5, 0.0} - before / current) / z;
    return {{first}, {first * ratio}};
}

// Hankel's expansion: e^z K.
bool k_by_expansion(Complex z, double order, const BesselLimits& limits, BesselPair& pair)
{
    const Complex factor = square_root(Complex{0.5 * pi, 0.0} / z);
    const HankelSums first = hankel_sums(z, order, limits), second = hankel_sums(z, order + 1.0, limits);
    pair = {{factor * first.plain}, {factor * second.plain}};
    return first.converged && second.converged;
}

bool pair_nearest_to_0(Complex z, double order, Complex shift, const BesselLimits& limits, BesselPair& pair)
{
    const double size = modulus(z);
    Complex carried = z;  // what the method leaves as a factor
    if (std::fabs(order) == 0.5 || size >= limits.asymptotic) {
        // For half an order the expansion ends after its first term.
        if (!k_by_expansion(z, order, limits, pair)) return false;
    } else if (size > 2.0) {
        pair = k_by_backward_recurrence(z, order, limits.precision);
    } else {
        pair = k_by_series(z, order, limits.precision);
        carried = {0.0, 0.0};
    }
    if (!(shift == carried)) {
        const WideComplex factor = wide_exponential(shift - carried);
        pair = {pair.first * factor, pair.second * factor};
    }
    return true;
}

// Hands the members to keep(index, value) from the lowest order up; keep returns what store does.
template <class Keep>
Integer each_k(Complex z, double order, Complex shift, std::size_t members, const BesselLimits& limits, Keep keep)
{
    BesselPair pair;
    if (!right_k_pair(z, order, shift, members > 1, limits, pair)) return bessel_unconverged;
    Integer zeros = keep(std::size_t{0}, pair.first);
    if (zeros < 0 || members == 1) return zeros;

    OrderRecurrence k(z, pair.first, pair.second);
    for (std::size_t i = 1;; ++i) {
        const Integer lost = keep(i, k.current());
        if (lost < 0) return lost;
        zeros += lost;
        if (i + 1 == members) return zeros;
        k.step(order + static_cast<double>(i));
    }
}

}  // namespace

Integer right_k_out_of_range(Complex z, double order, Complex shift, Integer n, const BesselLimits& limits)
{
    // I K is pi amplitude^2.
    const LeadingTerm t = leading_term(z, std::max(order + (n - 1.0), static_cast<double>(n)), limits.precision);
    const double exponent = shift.re - t.exponent.re;
    if (exponent > limits.exponent) return bessel_overflow;
    return exponent + t.log_amplitude.re + std::log(pi) < -limits.exponent ? n : 0;
}

bool right_k_pair(Complex z, double order, Complex shift, bool both, const BesselLimits& limits, BesselPair& pair)
{
    // Up to here the recurrence keeps more digits than the exponents of the expansions, and takes no longer.
    if (order > 2.0 * limits.order) {
        pair.first = large_order_k(z, order, shift, limits.precision);
        if (both) pair.second = large_order_k(z, order + 1.0, shift, limits.precision);
        return true;
    }
    const double steps = std::trunc(order + 0.5), nearest = order - steps;
    if (!pair_nearest_to_0(z, nearest, shift, limits, pair)) return false;
    if (steps == 0.0) return true;
    OrderRecurrence k(z, pair.first, pair.second);
    for (double i = 1.0; i <= steps; i += 1.0) k.step(nearest + i);
    pair = {k.before(), k.current()};
    return true;
}

Integer right_k(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    return each_k(z, order, shift, y.size(), limits,
                  [&](std::size_t i, WideComplex k) { return store(k, y[i], limits); });
}

Integer continued_k(Complex w, Integer turn, double order, Complex shift, std::span<Complex> y,
                    const BesselLimits& limits)
{
    // K(w e^(turn pi i)) = e^(-turn pi i order) K(w) - turn pi i I(w)
    const Integer status = right_i(w, order, shift, y, limits);
    if (status < 0) return status;
    const Waves angle = waves_of_pi_times(order);
    Complex phase{angle.cos, -turn * angle.sin};
    return each_k(w, order, shift, y.size(), limits, [&](std::size_t i, WideComplex k) {
        const WideComplex sum = k * phase + WideComplex{Complex{0.0, -turn * pi} * y[i]};
        phase = -phase;
        return store(sum, y[i], limits);
    });
}

}  // namespace xel::special
