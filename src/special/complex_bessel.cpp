// Every function turns its argument into the right half plane, where I and K are computed, and the result back.
#include "special/complex_bessel.hpp"

namespace xel::special {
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

// Multiplies the members by a factor that turns on from order to order.
void turn(std::span<Complex> y, Complex factor, Complex step)
{
    for (Complex& member : y) {
        member *= factor;
        factor *= step;
    }
}

// e^shift H1 or e^shift H2
Integer shifted_hankel(Integer kind, Complex z, double order, Complex shift, std::span<Complex> y)
{
    // H1(z) = 2/(pi i) e^(-i pi order / 2) K(-i z), and H2 with the opposite signs.
    const bool first = kind == 1;
    const Complex w = first ? times_minus_i(z) : times_i(z);
    // The negative real axis belongs to the upper half plane; for H2 that is half a turn from w = -i |z|.
    const bool beyond = w.re < 0.0 || (w.re == 0.0 && w.im < 0.0 && !first);
    const Integer zeros =
        beyond ? continued_k(-w, first ? -1 : 1, order, shift, y, limits) : right_k(w, order, shift, y, limits);
    if (zeros < 0) return zeros;

    const Complex factor = 2.0 / pi * times_minus_i(quarter_turns(-order));
    turn(y, first ? factor : conjugate(factor), {0.0, first ? -1.0 : 1.0});
    return zeros;
}

}  // namespace

Integer bessel_i(Complex z, double order, bool scaled, std::span<Complex> y)
{
    const bool mirrored = z.re < 0.0;
    const Complex w = mirrored ? -z : z;
    const Integer zeros = right_i(w, order, {scaled ? -w.re : 0.0, 0.0}, y, limits);
    if (!mirrored || zeros < 0) return zeros;

    // I(-w) = e^(+-i pi order) I(w)
    const Complex phase = quarter_turns(2.0 * order);
    turn(y, z.im < 0.0 ? conjugate(phase) : phase, {-1.0, 0.0});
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

    const Complex phase = quarter_turns(order);
    turn(y, lower ? conjugate(phase) : phase, {0.0, lower ? -1.0 : 1.0});
    return zeros;
}

Integer hankel(Integer kind, Complex z, double order, bool scaled, std::span<Complex> y)
{
    const Complex iz = times_i(z);
    return shifted_hankel(kind, z, order, !scaled ? Complex{0.0, 0.0} : kind == 1 ? -iz : iz, y);
}

Integer bessel_y(Complex z, double order, bool scaled, std::span<Complex> y, std::span<Complex> work)
{
    // Y = (H1 - H2) / 2i
    const Complex shift{scaled ? -std::fabs(z.im) : 0.0, 0.0};
    const Integer zeros_1 = shifted_hankel(1, z, order, shift, y);
    if (zeros_1 < 0) return zeros_1;
    if (z.im == 0.0 && z.re > 0.0) {
        // H2 is the conjugate of H1.
        for (Complex& member : y) member = {member.im, 0.0};
        return zeros_1;
    }
    const Integer zeros_2 = shifted_hankel(2, z, order, shift, work);
    if (zeros_2 < 0) return zeros_2;

    Integer zeros = 0;
    for (std::size_t i = 0; i < y.size(); ++i) {
        y[i] = 0.5 * times_i(work[i] - y[i]);
        zeros += y[i] == Complex{0.0, 0.0};
    }
    return zeros;
}

}  // namespace xel::special
