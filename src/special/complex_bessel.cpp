// Every function turns its argument into the right half plane, where I and K are computed, and the result back.
#include "special/complex_bessel.hpp"

namespace xel {
namespace {

constexpr BesselLimits limits;

Complex times_i(Complex z) { return {-z.im, z.re}; }
Complex times_minus_i(Complex z) { return {z.im, -z.re}; }

// e^(i pi quarters / 2)
Complex quarter_turns(double quarters)
{
    const Waves w = waves_of_pi_times(0.5 * quarters);
    return {w.cos, w.sin};
}

}  // namespace

Integer bessel_i(Complex z, double order, bool scaled, std::span<Complex> y)
{
    const bool mirrored = z.re < 0.0;
    const Complex w = mirrored ? -z : z;
    const Integer zeros = right_i(w, order, {scaled ? -w.re : 0.0, 0.0}, y, limits);
    if (!mirrored || zeros < 0) return zeros;

    // I(-w) = e^(+-i pi order) I(w)
    Complex phase = quarter_turns(2.0 * order);
    if (z.im < 0.0) phase = conjugate(phase);
    for (Complex& member : y) {
        member *= phase;
        phase = -phase;
    }
    return zeros;
}

Integer bessel_k(Complex z, double order, bool scaled, std::span<Complex> y)
{
    const Complex shift = scaled ? z : Complex{0.0, 0.0};
    if (z.re >= 0.0) return right_k(z, order, shift, y, limits);
    return continued_k(-z, z.im < 0.0 ? -1 : 1, order, shift, y, limits);
}

Integer bessel_j(Complex z, double order, bool scaled, std::span<Complex> y)
{
    // J(z) = e^(i pi order / 2) I(-i z) in the upper half plane.
    const bool lower = z.im < 0.0;
    const Complex w = lower ? times_i(z) : times_minus_i(z);
    const Integer zeros = right_i(w, order, {scaled ? -w.re : 0.0, 0.0}, y, limits);
    if (zeros < 0) return zeros;

    Complex phase = quarter_turns(order);
    if (lower) phase = conjugate(phase);
    for (Complex& member : y) {
        member *= phase;
        phase = lower ? times_minus_i(phase) : times_i(phase);
    }
    return zeros;
}

Integer hankel(Integer kind, Complex z, double order, bool scaled, std::span<Complex> y)
{
    // H1(z) = 2/(pi i) e^(-i pi order / 2) K(-i z), and H2 with the opposite signs.
    const bool first = kind == 1;
    const Complex w = first ? times_minus_i(z) : times_i(z), shift = scaled ? w : Complex{0.0, 0.0};
    // The negative real axis belongs to the upper half plane; for H2 that is half a turn from w = -i |z|.
    const bool beyond = w.re < 0.0 || (w.re == 0.0 && w.im < 0.0 && !first);
    const Integer zeros =
        beyond ? continued_k(-w, first ? -1 : 1, order, shift, y, limits) : right_k(w, order, shift, y, limits);
    if (zeros < 0) return zeros;

    Complex factor = 2.0 / pi * quarter_turns(-order);
    factor = first ? times_minus_i(factor) : times_i(conjugate(factor));
    for (Complex& member : y) {
        member *= factor;
        factor = first ? times_minus_i(factor) : times_i(factor);
    }
    return zeros;
}

Integer bessel_y(Complex z, double order, bool scaled, std::span<Complex> y, std::span<Complex> work)
{
    // Y = (H1 - H2) / 2i
    const Integer zeros_1 = hankel(1, z, order, scaled, y);
    if (zeros_1 < 0) return zeros_1;
    if (z.im == 0.0 && z.re > 0.0) {
        // H2 is the conjugate of H1.
        const Complex wave = scaled ? exponential(times_i(z)) : Complex{1.0, 0.0};
        for (Complex& member : y) member = {(member * wave).im, 0.0};
        return zeros_1;
    }
    const Integer zeros_2 = hankel(2, z, order, scaled, work);
    if (zeros_2 < 0) return zeros_2;

    Complex factor_1{1.0, 0.0}, factor_2 = factor_1;
    if (scaled) {
        // e^(iz) and e^(-iz), both divided by the larger of their moduli.
        const Complex wave = exponential(Complex{0.0, z.re});
        const double decay = std::exp(-2.0 * std::fabs(z.im));
        factor_1 = wave * (z.im < 0.0 ? 1.0 : decay);
        factor_2 = conjugate(wave) * (z.im < 0.0 ? decay : 1.0);
    }
    Integer zeros = 0;
    for (std::size_t i = 0; i < y.size(); ++i) {
        y[i] = 0.5 * times_i(work[i] * factor_2 - y[i] * factor_1);
        zeros += y[i] == Complex{0.0, 0.0};
    }
    return zeros;
}

}  // namespace xel
