#include "special/polygamma.hpp"

#include "frame/finite.hpp"
#include "frame/machine.hpp"
#include "frame/real_or_complex.hpp"
#include "special/exact_arguments.hpp"
#include "special/gamma.hpp"

namespace xel::special {
namespace {

constexpr double factorials[] = {1.0, 1.0, 2.0, 6.0, 24.0, 120.0, 720.0};

// Orders are doubles here: for real arguments they may run past the largest Integer.
double inverse_power(double x, double n) { return std::pow(x, -n); }
Complex inverse_power(Complex z, double n) { return power(Complex{1.0, 0.0} / z, static_cast<Integer>(n)); }

// How far the asymptotic series sees z from the poles.
double distance(double x) { return x; }
double distance(Complex z) { return modulus(z); }

// (-1)^(k+1) psi^(k)(z) / k! for real z > -1 but 0, or complex z with Re z >= 0: the sum of 1/(z + i)^s, s = k + 1,
// over i = 0, 1, ... for k > 0. Terms are added until the Euler-Maclaurin formula gives all the rest, or the rest is
// too small to show.
template <class T>
T scaled_polygamma(double k, T z)
{
    // The Bernoulli numbers B(2j) over (2j)!
    constexpr double weights[] = {
        0.083333333333333333333,   -0.0013888888888888888889,  0.000033068783068783068783, -8.2671957671957671958e-7,
        2.0876756987868098979e-8,  -5.2841901386874931848e-10, 1.3382536530684678833e-11,  -3.3896802963225828668e-13,
        8.5860620562778445641e-15, -2.174868698558061873e-16,  5.5090028283602295152e-18,  -1.3954464685812523341e-19,
        3.5347070396294674717e-21, -8.9535174270375468504e-23, 2.2679524523376830603e-24,  -5.7447906688722024453e-26};

    const double s = k + 1.0, far = 10.0 + 0.8 * s;
    T sum = from_real<T>(0.0);
    for (; distance(z) < far; z += from_real<T>(1.0)) {
        const T term = inverse_power(z, s);
        sum += term;
        if (k > 0.0 && modulus(term) * far < 1e-18 * modulus(sum)) return sum;
    }

    const T r = from_real<T>(1.0) / z, r2 = r * r;
    T series = from_real<T>(0.0);
    for (int j = 15; j >= 0; --j) {
        const double next_factors = (s + 2 * j + 1) * (s + 2 * j + 2);
        series = from_real<T>(weights[j]) + next_factors * r2 * series;
    }
    const T correction = r * (from_real<T>(0.5) + s * r * series);
    if (k == 0.0) return sum + (correction - logarithm(z));
    return sum + inverse_power(z, k) * (from_real<T>(1.0 / k) + correction);
}

double scaled_psi_derivative(double k, double x) { return k == 0.0 ? -psi(x) : scaled_polygamma(k, x); }

// psi^(k)(z) for k <= 6, from the scaled derivative at 1 - z and the sine and cosine of pi z. Far from the real axis
// these two come multiplied by e^-y, y = pi |Im z|, and damping is e^-2y; for real z it is 1.
template <class T>
T reflected_polygamma(Integer k, T scaled_at_mirror, T sine, T cosine, double damping)
{
    // The k-th derivative of the cotangent is (-1)^k times this polynomial in cos^2, times the cosine for even k, over
    // sin^(k+1). Each power of cos^2 that a term lacks is a power of the damping.
    constexpr struct {
        int degree;
        double c[3];
    } polynomials[] = {{0, {1.0}},
                       {0, {1.0}},
                       {0, {2.0}},
                       {1, {2.0, 4.0}},
                       {1, {16.0, 8.0}},
                       {2, {16.0, 88.0, 16.0}},
                       {2, {272.0, 416.0, 32.0}}};
    constexpr double powers_of_pi[] = {3.1415926535897932385, 9.8696044010893586188, 31.006276680299820175,
                                       97.409091034002437236, 306.01968478528145326, 961.38919357530443703,
                                       3020.2932277767920675};
    const auto& [degree, c] = polynomials[k];
    const T square = cosine * cosine;
    T numerator = from_real<T>(c[degree]);
    double power = 1.0;
    for (int j = degree - 1; j >= 0; --j) {
        power *= damping;
        numerator = from_real<T>(c[j] * power) + square * numerator;
    }
    if (k % 2 == 0) numerator *= cosine;
    if (k > 0) numerator *= damping;

    // psi^(k)(z) = (-1)^k psi^(k)(1 - z) - pi d^k/dz^k cot(pi z)
    const T wave = numerator * inverse_power(sine, k + 1) * powers_of_pi[k];
    const T mirrored = scaled_at_mirror * factorials[k];
    return k % 2 == 0 ? -mirrored - wave : wave - mirrored;
}

// psi^(k)(x) for x < 0.
double at_negative(double x, Integer k)
{
    const double from_pole = x - std::nearbyint(x);
    const double beyond = scaled_psi_derivative(k, 1.0 - x);
    if (k == 0 || std::fabs(from_pole) > 0.25) {
        const Waves w = waves_of_pi_times(x);
        return reflected_polygamma(k, beyond, w.sin, w.cos, 1.0);
    }
    // Near a pole the power of the sine would magnify its rounding error. The sum of 1/(x + i)^(k + 1) over i >= 0 has
    // none; right are its terms from the largest on, left those before.
    const double right = scaled_polygamma(k, from_pole), left = scaled_polygamma(k, 1.0 - from_pole) - beyond;
    return factorials[k] * (k % 2 == 0 ? left - right : left + right);
}

Complex reflected(Complex z, Integer k)
{
    // The sine and cosine of pi z, less their exponential growth.
    const Waves w = waves_of_pi_times(z.re);
    const double twice_y = 2.0 * pi * std::fabs(z.im), damping = std::exp(-twice_y);
    const double cosh = 0.5 * (1.0 + damping), sinh = std::copysign(-0.5 * std::expm1(-twice_y), z.im);
    const Complex mirrored = scaled_polygamma(k, Complex{1.0, 0.0} - z);
    return reflected_polygamma(k, mirrored, {w.sin * cosh, w.cos * sinh}, {w.cos * cosh, -w.sin * sinh}, damping);
}

// Whether the highest order, which grows or decays like that power of 1/x, stays in range.
RangeOutcome range_of_power(double order, double x)
{
    const double power = order * std::log(x), limit = -std::log(smallest);
    return power > limit ? RangeOutcome::underflow : power < -limit ? RangeOutcome::overflow : RangeOutcome::within;
}

}  // namespace

RangeOutcome psi_derivative(Integer k, double x, double& result)
{
    if (x < 0.0) {
        result = at_negative(x, k);
        return RangeOutcome::within;
    }
    const RangeOutcome range = range_of_power(k + 1, x);
    if (range == RangeOutcome::within) result = (k % 2 == 0 ? -1.0 : 1.0) * factorials[k] * scaled_psi_derivative(k, x);
    return range;
}

RangeOutcome psi_derivative(Integer k, Complex z, Complex& result)
{
    const double sign = k % 2 == 0 ? -1.0 : 1.0;
    const Complex value = z.re < 0.0 ? reflected(z, k) : sign * factorials[k] * scaled_polygamma(k, z);
    const bool known = !std::isnan(z.re) && !std::isnan(z.im);
    if (known && !is_finite(value)) return RangeOutcome::overflow;
    result = value;
    return RangeOutcome::within;
}

RangeOutcome scaled_psi_derivatives(double x, Integer n, bool add_logarithm, Integer m, double results[])
{
    const RangeOutcome range = range_of_power(static_cast<double>(n) + m, x);
    if (range != RangeOutcome::within) return range;
    for (Integer j = 0; j < m; ++j) {
        const double order = static_cast<double>(n) + j;
        results[j] = order == 0.0 && add_logarithm ? log_minus_psi(x) : scaled_psi_derivative(order, x);
    }
    return range;
}

}  // namespace xel::special
