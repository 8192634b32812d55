/*
 * Derives amplitudes, coherencies, gains, phases, noise and the impulse response from the spectra
 * of two series and their cross spectrum. Each find function first gets the deviates for its
 * limits, then lets for_each_frequency sort out the unusable frequencies and pass the others to a
 * lambda that stores the results. They work on values divided by the unit of Spectra; ratios need
 * no more, while amplitudes and noise are multiplied by it again. store_code turns the returned
 * fault into a small number.
 */
#include "stats/timeseries/bivariate_spectra.hpp"

#include <algorithm>
#include <initializer_list>

#include "frame/machine.hpp"
#include "stats/basic/distributions.hpp"
#include "stats/basic/normal.hpp"
#include "stats/basic/units.hpp"
#include "stats/regression/argument_checks.hpp"
#include "stats/timeseries/spectra.hpp"

namespace xel::stats {
namespace {

// Where one series determines the other, such as degrees Celsius those in Fahrenheit, the squared coherency is 1 but
// for the rounding errors of smoothing, which may add up thousands of terms.
constexpr double roundings = 256.0 * precision;

// The degrees of freedom that are left for a relation between the series.
double relation_freedom(const double stats[]) { return std::trunc(stats[0] + 0.1) - 2.0; }

// Calls at(k, squared modulus of the cross spectrum) for each frequency, and without(k) where a spectrum is no use. at
// returns false where the cross spectrum is larger than the others allow. Returns the first fault of them all.
template <class At, class Without>
Integer for_each_frequency(const Spectra& spectra, const At& at, const Without& without)
{
    Integer first = XE_NOERROR;
    for (Integer k = 0; k < spectra.count; ++k) {
        const double x = spectra.x(k), y = spectra.y(k);
        const Complex cross = spectra.cross(k);
        const double power = cross.re * cross.re + cross.im * cross.im;
        Integer fault = XE_NOERROR;
        // The order decides which fault a frequency gets: a vanishing cross spectrum goes before a
        // negative spectrum. A NaN in x or y counts as negative. Past these tests x, y and power
        // are positive, so at may divide by them.
        if (power <= smallest) fault = XE_BIVAR_SPECTRAL_ESTIM_ZERO;
        else if (!(x >= 0.0 && y >= 0.0)) fault = XE_UNIVAR_SPECTRAL_ESTIM_NEG;
        else if (x * y <= smallest) fault = XE_UNIVAR_SPECTRAL_ESTIM_ZERO;

        // What at has stored stays, even if it then returns false; only the other faults lead to
        // without.
        if (fault != XE_NOERROR) without(k);
        else if (!at(k, power)) fault = XE_SQUARED_FREQ_GT_ONE;
        if (first == XE_NOERROR) first = fault;
    }
    return first;
}

void clear(std::initializer_list<double*> results, Integer k)
{
    for (double* const result : results) result[k] = 0.0;
}

// From 0 to 2 pi.
double phase_of(Complex z)
{
    if (z.re == 0.0) return z.im > 0.0 ? 0.5 * pi : 1.5 * pi;
    const double angle = std::atan2(z.im, z.re);
    // (-1, -1) has the angle -3/4 pi and so the phase 5/4 pi.
    return angle < 0.0 ? angle + 2.0 * pi : angle;
}

}  // namespace

// Static, because the constructor calls it before x_, y_, re_ and im_ are set. fmax passes over a
// NaN.
double Spectra::unit_of(Integer count, Strided<const double> re, Strided<const double> im)
{
    double largest = 0.0;
    for (const Strided<const double>& part : {re, im})
        walk(count, part, [&](double a) { largest = std::fmax(largest, std::fabs(a)); });
    return unit_for_squares(largest);
}

bool spectra_usable(const Report& report, const double x[], const double y[], const Complex cross[], Integer count)
{
    if (!data_usable(report, "spec_x", count, x) || !data_usable(report, "spec_y", count, y)) return false;
    for (std::ptrdiff_t k = 0; k < count; ++k)
        for (const double part : {cross[k].re, cross[k].im})
            if (!is_finite(part))
                return report.error<XE_REAL_ARRAY_CONS>("cross_spec", k, part, "cross_spec[i] is finite"), false;
    return true;
}

Integer find_amplitudes(const Spectra& spectra, const double stats[], const Amplitudes& to)
{
    // The limits of the coherency's root are tanh(atanh(root) - width) and tanh(atanh(root) +
    // width). Written with shift = tanh(width) they need no atanh, which is infinite for root = 1.
    // The critical value below is 1 - 0.05^(2 / freedom), about 0.53 for 8 degrees of freedom.
    const double width = normal_deviate(0.975) * std::sqrt(1.0 / stats[0]), shift = std::tanh(width);
    // With two degrees of freedom F has a closed form, and the critical value is all that is left of it.
    *to.critical = -std::expm1(std::log(0.05) * 2.0 / relation_freedom(stats));
    return for_each_frequency(
        spectra,
        [&](Integer k, double power) {
            // The results use the capped value, while found keeps the excess for the test at the
            // end: 1 + roundings / 2 is stored as 1 without a fault.
            const double found = power / (spectra.x(k) * spectra.y(k)), squared = found <= 1.0 ? found : 1.0;
            const double reach = width * std::sqrt(1.0 / squared + 1.0), root = std::sqrt(squared);
            to.amplitude[k] = std::sqrt(power) * spectra.unit;
            to.amplitude_lower[k] = to.amplitude[k] * std::exp(-reach);
            to.amplitude_upper[k] = to.amplitude[k] * std::exp(reach);
            // Cut off at 0 before it is squared, or the limit would rise again: root 0.1 and shift
            // 0.3 would give (-0.2 / 0.97)^2, about 0.04.
            const double lower = std::max(root - shift, 0.0) / (1.0 - root * shift);
            const double upper = (root + shift) / (1.0 + root * shift);
            to.coherency[k] = squared;
            to.coherency_lower[k] = lower * lower;
            to.coherency_upper[k] = upper * upper;
            return found <= 1.0 + roundings;
        },
        [&](Integer k) {
            clear({to.amplitude, to.amplitude_lower, to.amplitude_upper, to.coherency, to.coherency_lower,
                   to.coherency_upper},
                  k);
        });
}

Integer find_gains(const Spectra& spectra, const double stats[], const Gains& to)
{
    // The 0.1 lets a number just below a whole one count as that: stats[0] = 9.95 gives 10 - 2 =
    // 8.
    const double freedom = relation_freedom(stats);
    const Deviate deviate = student_deviate({0.95, 0.025}, freedom);
    if (deviate.outcome != Deviate::found) return XE_INTERNAL_ERROR;
    const double width = deviate.value * std::sqrt(1.0 / freedom);
    return for_each_frequency(
        spectra,
        [&](Integer k, double power) {
            // The inverse of the squared coherency: 0.8 gives 1.25, and reach is width *
            // sqrt(0.25). Where rounding takes it below 1, reach is 0 instead of the root of a
            // negative number.
            const double found = spectra.x(k) * spectra.y(k) / power;
            const double reach = width * std::sqrt(found >= 1.0 ? found - 1.0 : 0.0);
            to.gain[k] = std::sqrt(power) / spectra.x(k);
            to.gain_lower[k] = to.gain[k] * std::exp(-reach);
            to.gain_upper[k] = to.gain[k] * std::exp(reach);
            to.phase[k] = phase_of(spectra.cross(k));
            // The reach of the logarithm of the gain serves as that of the phase in radians. The
            // limits aren't brought back into 0 to 2 pi: phase 0.1 and reach 0.3 give the lower
            // limit -0.2.
            to.phase_lower[k] = to.phase[k] - reach;
            to.phase_upper[k] = to.phase[k] + reach;
            return found >= 1.0 - roundings;
        },
        [&](Integer k) {
            clear({to.gain, to.gain_lower, to.gain_upper, to.phase, to.phase_lower, to.phase_upper}, k);
        });
}

Integer find_response(const Spectra& spectra, const double stats[], Integer l, Integer n, const Response& to)
{
    const double freedom = relation_freedom(stats);
    // The low deviate is the divisor for the upper limit, and the high one for the lower. Both
    // limits are factors that don't depend on the frequency, so each is stored once.
    const Deviate low = chi_square_deviate(0.025, freedom), high = chi_square_deviate(0.975, freedom);
    if (low.outcome != Deviate::found || high.outcome != Deviate::found) return XE_INTERNAL_ERROR;
    *to.noise_upper = freedom / low.value;
    *to.noise_lower = freedom / high.value;

    // The transfer function in half-complex storage, and the noise that it leaves relative to the first series.
    double variance = 0.0;
    // Frequency k stands also for l - k, so its noise counts twice, except at 0 and l / 2, which
    // have no place for an imaginary part. For l = 8 the frequencies 0 to 4 fill places 0 to 4 and
    // then 7, 6 and 5; spectra.count has to be l / 2 + 1 to fill them all.
    const auto store = [&](Integer k, Complex response, double relative_noise) {
        const bool real = k == 0 || 2 * k == l;
        to.impulse[k] = response.re;
        if (!real) to.impulse[l - k] = response.im;
        variance += (real ? 1.0 : 2.0) * relative_noise;
    };
    const Integer fault = for_each_frequency(
        spectra,
        [&](Integer k, double power) {
            // What the relation leaves of the second spectrum. There is no allowance for roundings
            // here: a remainder of 0 is already a fault, though the response is still stored.
            const double x = spectra.x(k), left = spectra.y(k) - power / x, noise = left > 0.0 ? left : 0.0;
            const Complex cross = spectra.cross(k);
            to.noise[k] = noise * spectra.unit;
            store(k, {cross.re / x, cross.im / x}, noise / x);
            return left > 0.0;
        },
        [&](Integer k) {
            to.noise[k] = 0.0;
            // Zeros have to be stored, because the transform reads all l places.
            store(k, {0.0, 0.0}, 0.0);
        });
    *to.impulse_error = std::sqrt(variance / (static_cast<double>(l) * n * (1.0 - 2.0 / stats[0])));

    // A single value is its own transform. The fault of a length goes before one of the spectra,
    // and impulse then still holds the transfer function.
    if (l > 1) {
        const SpectrumLength length(l);
        if (!length) return length.fault();
        fourier::OneSequence(fourier::Values::real, length.length()).hermitian_to_real(to.impulse, 1.0 / l);
    }
    return fault;
}

// Without a fault *code keeps its value. What isn't listed, such as XE_INTERNAL_ERROR, becomes
// other_failure.
void store_code(Integer fault, Integer other_failure, Integer* code)
{
    switch (fault) {
        case XE_NOERROR:
            return;
        case XE_BIVAR_SPECTRAL_ESTIM_ZERO:
            *code = 2;
            return;
        case XE_UNIVAR_SPECTRAL_ESTIM_NEG:
            *code = 3;
            return;
        case XE_UNIVAR_SPECTRAL_ESTIM_ZERO:
            *code = 4;
            return;
        case XE_SQUARED_FREQ_GT_ONE:
            *code = 5;
            return;
        case XE_C06_FACTOR_GT:
            *code = 7;
            return;
        case XE_C06_TOO_MANY_FACTORS:
            *code = 8;
            return;
        default:
            *code = other_failure;
    }
}

}  // namespace xel::stats
