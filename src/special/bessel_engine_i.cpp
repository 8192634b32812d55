// The modified Bessel function I of complex argument. Every method finds the highest orders or a ratio; the recurrence
// downwards does the rest.
#include <cmath>

#include "special/bessel_engines.hpp"
#include "special/gamma.hpp"
#include "special/order_recurrence.hpp"
#include "special/uniform_expansions.hpp"

namespace xel::special {
namespace {

constexpr Complex one{1.0, 0.0};
constexpr double smallest_argument = 1000.0 * smallest;  // nearer to 0 the factor 2/z of the recurrence overflows

double highest_order(double order, std::span<const Complex> y) { return order + static_cast<double>(y.size() - 1); }

// Stores members from the highest order down, given the two highest (the second is not read where there is one member).
Integer fill_downwards(Complex z, double order, BesselPair highest, std::span<Complex> y, const BesselLimits& limits)
{
    std::size_t i = y.size() - 1;
    Integer zeros = store(highest.first, y[i], limits);
    if (zeros < 0 || i == 0) return zeros;
    OrderRecurrence member(z, highest.first, highest.second);
    for (;;) {
        const Integer lost = store(member.current(), y[--i], limits);
        if (lost < 0) return lost;
        zeros += lost;
        if (i == 0) return zeros;
        member.step(order + static_cast<double>(i));
    }
}

// (z/2)^order / Gamma(order + 1)
WideComplex leading_power(Complex z, double order)
{
    const WideComplex half{z, -1};
    if (order < 100.0) return wide_power(half, order) * (1.0 / factorial(order));
    // Stirling's formula, well before the factorial's reciprocal gets so small that further factors cost it digits.
    return wide_power(half * (1.0 / order), order) * wide_exponential({order, 0.0}) *
           (1.0 / (stirling_factor(order) * std::sqrt(order)));
}

// Fills y for arguments so small that the series ends after its first term. I(0) is 0 but for order 0, without an
// underflow.
Integer fill_next_to_0(Complex z, double order, std::span<Complex> y, const BesselLimits& limits)
{
    if (z == Complex{0.0, 0.0}) {
        std::fill(y.begin(), y.end(), Complex{0.0, 0.0});
        if (order == 0.0) y[0] = one;
        return 0;
    }
    std::size_t fit = 0;
    while (fit < y.size() && store(leading_power(z, order + static_cast<double>(fit)), y[fit], limits) == 0) ++fit;
    std::fill(y.begin() + static_cast<std::ptrdiff_t>(fit), y.end(), Complex{0.0, 0.0});
    return static_cast<Integer>(y.size() - fit);
}

// Where the terms leave the range of numbers, the sum does as well.
Complex power_series(Complex quarter_square, double order, double precision)
{
    const double size = modulus(quarter_square);
    Complex sum = one, term = one;
    double bound = 1.0;
    for (double k = 1.0; bound > precision; k += 1.0) {
        if (std::isinf(bound)) return {bound, 0.0};
        const double divisor = 1.0 / (k * (order + k));
        term = term * quarter_square * divisor;
        sum += term;
        bound *= size * divisor;
    }
    return sum;
}

// Steps above an order from which the recurrence downwards has to start. A solution that grows where I decays tells:
// once it has grown enough, what was wrong at the start no longer shows.
template <class HasGrown>
int steps_until(Complex z, double order, int most_steps, HasGrown has_grown)
{
    const Complex two_over_z = Complex{2.0, 0.0} / z;
    Complex before{0.0, 0.0}, current = one;
    int steps = 1;
    while (steps < most_steps && !has_grown(current, steps)) {
        const Complex next = before - (order + steps) * two_over_z * current;
        before = current;
        current = next;
        ++steps;
    }
    return steps;
}
int steps_above(Complex z, double order, double enough)
{
    return steps_until(z, order, 500,
                       [enough](Complex w, int) { return !(std::fabs(w.re) + std::fabs(w.im) < enough); });
}

enum class Method { power_series, expansion, large_order, recurrence, wronskian };

Method choose_method(double size, double highest, const BesselLimits& limits)
{
    if (size <= 2.0 || 0.25 * size * size <= highest + 1.0) return Method::power_series;
    if (size >= limits.asymptotic && (highest <= 1.0 || highest * highest <= 2.0 * size)) return Method::expansion;
    // Leading back from orders beyond its own, an expansion loses digits near the imaginary axis. Further out less so,
    // and the other methods get slow.
    if (highest > limits.order || size > 2.0 * limits.order) return Method::large_order;
    return size <= limits.asymptotic ? Method::recurrence : Method::wronskian;
}

Integer fill_by_one_method(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    switch (choose_method(modulus(z), highest_order(order, y), limits)) {
        case Method::power_series:
            return right_i_by_series(z, order, shift, y, limits);
        case Method::expansion:
            return right_i_by_expansion(z, order, shift, y, limits);
        case Method::recurrence:
            return right_i_by_recurrence(z, order, shift, y, limits);
        case Method::wronskian:
            return right_i_by_wronskian(z, order, shift, y, limits);
        case Method::large_order:
            break;
    }
    return right_i_of_large_order(z, order, shift, y, limits);
}

}  // namespace

HankelSums hankel_sums(Complex z, double order, const BesselLimits& limits)
{
    const double most_terms = 2.0 * limits.asymptotic + 2.0, square = 4.0 * order * order;
    const Complex step = Complex{0.125, 0.0} / z;
    HankelSums sums{one, one, false};
    Complex term = one;
    double sign = 1.0;
    for (double k = 1.0; k <= most_terms && !sums.converged; k += 1.0) {
        const double odd = 2.0 * k - 1.0;
        term = term * step * ((square - odd * odd) / k);
        sign = -sign;
        sums.plain += term;
        sums.alternating += sign * term;
        sums.converged = std::fabs(term.re) + std::fabs(term.im) <= limits.precision;
    }
    return sums;
}

Integer right_i_out_of_range(Complex z, double order, Complex shift, Integer n, const BesselLimits& limits)
{
    const auto underflows = [&](Integer k) {
        const LeadingTerm t = leading_term(z, order + k, limits.precision);
        const double exponent = t.exponent.re + shift.re;
        return exponent < -limits.exponent || exponent + t.log_amplitude.re < -limits.exponent;
    };
    if (leading_term(z, std::max(order, 1.0), limits.precision).exponent.re + shift.re > limits.exponent)
        return bessel_overflow;

    // I decreases with the order where it is small. Below order 1 no argument is small enough.
    Integer fits = order < 1.0 ? 1 : 0, lost = n;
    while (fits < lost) {
        const Integer middle = fits + (lost - fits) / 2;
        if (underflows(middle)) lost = middle;
        else fits = middle + 1;
    }
    return n - lost;
}

Integer right_i_by_series(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    if (modulus(z) < smallest_argument) return fill_next_to_0(z, order, y, limits);

    const double highest = highest_order(order, y);
    const Complex half = 0.5 * z, square = half * half;
    BesselPair pair;
    const WideComplex factor = leading_power(z, highest) * wide_exponential(shift);
    pair.first = factor * power_series(square, highest, limits.precision);
    if (y.size() > 1)
        pair.second =
            normalised(factor) * (Complex{highest, 0.0} / half) * power_series(square, highest - 1.0, limits.precision);
    return fill_downwards(z, order, pair, y, limits);
}

Integer right_i_by_expansion(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    const double highest = highest_order(order, y);
    // Beside the growing exponential the decaying one shows near the imaginary axis only.
    Complex decaying{0.0, 0.0};
    if (z.im != 0.0 && z.re < 20.0) {
        const Waves angle = waves_of_pi_times(highest);
        const Complex phase{-angle.sin, angle.cos};
        decaying = exponential(-2.0 * z) * (z.im > 0.0 ? phase : conjugate(phase));
    }
    const WideComplex factor = wide_exponential(z + shift) * square_root(Complex{0.5 / pi, 0.0} / z);
    const HankelSums first = hankel_sums(z, highest, limits);
    const HankelSums second = y.size() > 1 ? hankel_sums(z, highest - 1.0, limits) : first;
    if (!first.converged || !second.converged) return bessel_unconverged;
    return fill_downwards(z, order,
                          {factor * (first.alternating + decaying * first.plain),
                           factor * (second.alternating - decaying * second.plain)},
                          y, limits);
}

// The normalising series takes orders beyond |z| whose weights grow with their square. The bound on what it leaves out
// falls slowly where |z| is large.
bool recurrence_is_short(Complex z, const BesselLimits& limits)
{
    constexpr int too_many = 82;  // the first of them only starts the count
    const double size = modulus(z), first = std::trunc(size) + 1.0, ratio = first / size;
    const double growth = ratio + std::sqrt(ratio * ratio - 1.0), square = growth * growth;
    const double enough = 2.0 * square / ((square - 1.0) * (growth - 1.0)) / limits.precision;
    const auto has_grown = [&](Complex w, int steps) {
        const double reached = first + (steps - 2);
        return modulus(w) > enough * reached * reached;
    };
    return steps_until(z, 0.5 * first - 1.0, too_many, has_grown) < too_many;
}

Integer right_i_by_recurrence(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    // The multiples that the recurrence finds are brought to size by Neumann's series,
    //     (z/2)^f e^z / Gamma(f + 1) = sum (b_k + b_(k-1)) I(f + k),  b_k = Gamma(k + 2 f + 1) / (k! Gamma(2 f + 1)).
    const double whole = std::trunc(order), f = order - whole;
    const double highest = whole + static_cast<double>(y.size() - 1), turning_point = std::trunc(modulus(z)) + 1.0;
    double start = turning_point + steps_above(z, turning_point, 1e4 / limits.precision);
    if (highest >= turning_point)
        start = std::max(start, highest + steps_above(z, highest, 100.0 / std::sqrt(limits.precision)));

    const Complex two_over_z = Complex{2.0, 0.0} / z;
    Complex before{0.0, 0.0}, current{1e-290, 0.0}, sum{0.0, 0.0};
    double b = 1.0;  // b_k but for a factor, which shows in b_0 = 1
    for (double k = start;; k -= 1.0) {
        if (k >= whole && k <= highest) y[static_cast<std::size_t>(k - whole)] = current;
        if (k == 0.0) break;
        const double b_below = b * (k / (k + 2.0 * f));
        sum += (b + b_below) * current;
        b = b_below;
        const Complex next = (k + f) * two_over_z * current + before;
        before = current;
        current = next;
    }
    sum = sum * (1.0 / b) + current;
    if (!std::isfinite(sum.re) || !std::isfinite(sum.im)) return bessel_unconverged;  // orders far above |z|

    const Complex power = f == 0.0 ? one : exponential(f * logarithm(0.5 * z));
    // The factors are applied one after the other: their product may overflow where no member does.
    const Complex to_size = one / sum, factor = exponential(z + shift) * power * (1.0 / factorial(f));
    for (Complex& member : y) member = member * to_size * factor;
    return 0;
}

void right_i_ratios(Complex z, double order, std::span<Complex> ratios, const BesselLimits& limits)
{
    const Complex two_over_z = Complex{2.0, 0.0} / z;
    const auto reciprocal = [&](Complex x) {
        // The lower member is 0: any small number will do, since it falls out again one order below.
        return one / (x == Complex{0.0, 0.0} ? Complex{limits.precision, limits.precision} : x);
    };
    const double highest = highest_order(order, ratios);
    const double turning_steps = std::max(0.0, std::trunc(modulus(z) - highest) + 1.0);
    const double steps = turning_steps + steps_above(z, highest + turning_steps, 100.0 / std::sqrt(limits.precision));
    OrderRecurrence i(z, {{0.0, 0.0}}, {one});
    for (double k = steps; k >= 1.0; k -= 1.0) i.step(highest + k);
    Complex ratio = i.before().value * reciprocal(i.current().value);
    for (std::size_t k = ratios.size();;) {
        ratios[--k] = ratio;
        if (k == 0) return;
        ratio = reciprocal((order + static_cast<double>(k)) * two_over_z + ratio);
    }
}

Integer right_i_by_wronskian(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    // I(order) K(order + 1) + I(order + 1) K(order) = 1/z
    BesselPair k;
    if (!right_k_pair(z, order, z, true, limits, k)) return bessel_unconverged;
    right_i_ratios(z, order, y, limits);
    Complex member = exponential(z + shift) / (z * (narrow(k.second) + y[0] * narrow(k.first)));
    if (!std::isfinite(member.re) || !std::isfinite(member.im)) return bessel_overflow;
    for (Complex& entry : y) {
        const Complex next = member * entry;
        entry = member;
        member = next;
    }
    return 0;
}

Integer right_i_of_large_order(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    const double highest = highest_order(order, y);
    const auto value = [&](double at) { return large_order_i(z, at, shift, limits.precision); };
    if (highest > limits.order)
        return fill_downwards(z, order, {value(highest), y.size() > 1 ? value(highest - 1.0) : WideComplex{}}, y,
                              limits);

    // The expansions take the first order that is large enough, and the recurrence leads back.
    const double further = std::trunc(limits.order - highest) + 1.0;
    OrderRecurrence i(z, value(highest + further + 1.0), value(highest + further));
    for (double k = further; k >= 0.0; k -= 1.0) i.step(highest + k);
    return fill_downwards(z, order, {i.before(), i.current()}, y, limits);
}

Integer right_i(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits)
{
    const double size = modulus(z);
    if (size < smallest_argument) return right_i_by_series(z, order, shift, y, limits);

    Integer zeros = 0;
    const double highest = highest_order(order, y);
    const bool may_overflow = z.re + shift.re > limits.exponent;
    const bool may_underflow = y.size() > 1 && highest * std::log(2.0 * highest / size) > 0.8 * limits.exponent;
    if (may_overflow || may_underflow) {
        zeros = right_i_out_of_range(z, order, shift, static_cast<Integer>(y.size()), limits);
        if (zeros < 0) return zeros;
        std::fill(y.end() - zeros, y.end(), Complex{0.0, 0.0});
        y = y.first(y.size() - static_cast<std::size_t>(zeros));
    }

    // The highest order sets the error of all members that come down from it. So the low ones come on their own, and
    // none from more than about twice its order.
    for (double last = std::max(1.0, limits.order); !y.empty(); last *= 2.0) {
        if (order > last) continue;
        const std::size_t members =
            highest_order(order, y) > last ? static_cast<std::size_t>(last - order) + 1 : y.size();
        const Integer lost = fill_by_one_method(z, order, shift, y.first(members), limits);
        if (lost < 0) return lost;
        zeros += lost;
        order += static_cast<double>(members);
        y = y.subspan(members);
    }
    return zeros;
}

}  // namespace xel::special
