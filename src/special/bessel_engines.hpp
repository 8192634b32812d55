// Modified Bessel functions of complex argument, on which J, Y, the Hankel and the Airy functions stand.
//
// The cores fill y with e^shift f(z) of the orders order, order + 1, ...: shift 0 gives the function itself, shift z
// the scaled K, shift -Re z the scaled I. They return how many members underflowed and became 0 (the highest orders of
// I, the lowest of K), or a negative failure.
#pragma once

#include <cmath>
#include <span>

#include "frame/machine.hpp"
#include "special/wide_complex.hpp"

namespace xel::special {

// Where the methods end. Callers of the workers may bring their own.
struct BesselLimits {
    static constexpr double log10_of_2 = 0.30102999566398119521, decimal_digits = 52 * log10_of_2;

    double precision = xel::precision;
    double exponent = 2.303 * (1021 * log10_of_2 - 3);  // beyond e^+-exponent a value over- or underflows
    double asymptotic = 1.2 * decimal_digits + 3;       // smallest |z| for the expansions in 1/z
    double order = 10 + 6 * (decimal_digits - 3);       // largest order without the uniform expansions
};

// Arguments and orders up to half the largest Integer are served; beyond the root of that the results are said to lack
// precision.
inline constexpr double whole_range = 1073741823.5, precise_range = 32767.999992370605;

// Closer to 0 than e^-exponent the functions with a pole there are refused.
inline constexpr double nearest_to_pole = 3.9222272510438042e-305;

enum BesselFailure : Integer { bessel_overflow = -1, bessel_unconverged = -2 };

Integer right_i(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);  // Re z >= 0
Integer right_k(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);  // Re z >= 0

// K at z = w e^(turn pi i), turn = +1 or -1, for Re w >= 0: into the left half plane from above or from below.
Integer continued_k(Complex w, Integer turn, double order, Complex shift, std::span<Complex> y,
                    const BesselLimits& limits);

// ---- Stages that the workers offer on their own ----

// The sums of Hankel's expansion in 1/z, whose terms all have the same sign in K and alternating ones in I.
struct HankelSums {
    Complex plain, alternating;
    bool converged;
};
HankelSums hankel_sums(Complex z, double order, const BesselLimits& limits);

// Two neighbours in a sequence of orders.
struct BesselPair {
    WideComplex first, second;
};

// K of order and, where both are wanted, of order + 1. False: a method did not converge.
bool right_k_pair(Complex z, double order, Complex shift, bool both, const BesselLimits& limits, BesselPair& pair);

// The methods for I. Each fills y as right_i does.
Integer right_i_by_series(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);
Integer right_i_by_expansion(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);
Integer right_i_by_recurrence(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);
Integer right_i_by_wronskian(Complex z, double order, Complex shift, std::span<Complex> y, const BesselLimits& limits);
Integer right_i_of_large_order(Complex z, double order, Complex shift, std::span<Complex> y,
                               const BesselLimits& limits);

// Whether right_i_by_recurrence is of use: up to |z| of about 190, or 50 near the imaginary axis.
bool recurrence_is_short(Complex z, const BesselLimits& limits);

// I(order + k) / I(order + k - 1) for k = 1, 2, ...
void right_i_ratios(Complex z, double order, std::span<Complex> ratios, const BesselLimits& limits);

// How many of the highest of n orders of I underflow, by the leading term of the uniform expansions; or an overflow.
Integer right_i_out_of_range(Complex z, double order, Complex shift, Integer n, const BesselLimits& limits);

// How many of n orders of K underflow, told by the highest one: n when even that does, else 0.
Integer right_k_out_of_range(Complex z, double order, Complex shift, Integer n, const BesselLimits& limits);

// Stores a value as an ordinary number. Returns 1 if it underflowed and became 0, 0 if it fits, or an overflow. The
// modulus decides: one small part takes no digits from the whole, and the parts change places from order to order, so
// that judged by them members would vanish from the middle of a sequence.
inline Integer store(WideComplex w, Complex& y, const BesselLimits& limits)
{
    const double size = std::fabs(w.value.re) + std::fabs(w.value.im);
    if (w.power == 0 && size > 1e-270 && size < 1e300) {
        y = w.value;
        return 0;
    }
    y = {0.0, 0.0};
    if (size == 0.0) return 1;
    const double exponent = std::log(modulus(w.value)) + ln2 * static_cast<double>(w.power);
    if (exponent < -limits.exponent) return 1;
    if (!(exponent <= limits.exponent)) return bessel_overflow;
    y = narrow(w);
    return 0;
}

}  // namespace xel::special
