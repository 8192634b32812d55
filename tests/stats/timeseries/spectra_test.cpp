// Spectra of one series and of two, against their definition and against systems whose response is known.
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <random>
#include <vector>

#include "frame/machine.hpp"
#include "support/error_record.hpp"
#include "xel/frame.h"
#include "xel/internal/g13.h"

using xel::pi;
using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;
using Number = std::complex<double>;

// Recomputes spectra straight from their definition, with a plain Fourier sum and an explicit
// window, and compares them with what the fast routines return; further tests use filters, units
// and limits whose results are known in closed form. The spectrum routines allocate their results,
// so the tests pass each block through here, where it is copied and handed back to x04bdc. The
// pointer g still holds the old address afterwards and mustn't be read or passed again until a new
// call has set it.
template <class T>
std::vector<T> taken(T* g, Integer ng)
{
    std::vector<T> copy(g, g + ng);
    void* block = g;
    x04bdc(&block);
    return copy;
}

// The first n values are prepared and tapered, the share `tapered` of them in all, and transformed
// with length kc. The window is set by width and shape, and results come at l / 2 + 1 frequencies,
// so kc must be a multiple of l and at least 2 n.
struct Plan {
    Integer n, correction;
    double tapered;
    Integer width;
    double shape;
    Integer l, kc;
};
// The plans reach the edges: a width of n (no smoothing), a width of 1, a single frequency (l =
// 1), odd lengths, and shapes of 0, 0.999 and 1, where the sloping side of the window is all of
// it, nearly nothing and nothing.
const Plan plans[] = {
    {30, Xel_NoCorrection, 0.0, 30, 9.0, 64, 64}, {30, Xel_Mean, 0.2, 5, 0.3, 64, 64},
    {31, Xel_Trend, 1.0, 4, 1.0, 9, 63},          {24, Xel_Trend, 0.5, 1, 0.0, 12, 48},
    {25, Xel_Mean, 0.1, 24, 0.5, 1, 50},          {17, Xel_Trend, 0.3, 3, 0.7, 35, 35},
    {260, Xel_Mean, 0.2, 2, 0.3, 528, 528},       {250, Xel_Trend, 0.1, 1, 0.0, 539, 539},
    {260, Xel_Mean, 0.2, 2, 0.999, 528, 528},     {250, Xel_Trend, 0.1, 1, 1.0, 539, 539},
};

// The standard library's generator is used, apart from the library under test, and the seed alone
// decides the series.
Vector noisy(Integer n, unsigned seed)
{
    std::mt19937_64 bits(seed);
    std::normal_distribution<double> normal;
    Vector x(n);
    for (double& value : x) value = normal(bits);
    return x;
}

// The spectra of two series of n values in arrays of kc, and what relates them.
struct TwoSpectra {
    Vector x, y;
    std::vector<Complex> cross;
    double stats[4];
};
// Both spectra and the cross spectrum must share every setting, or gain and coherency would mix
// different windows. The statistics kept are those of the second call. The array length gives kc,
// so y must be as long as x.
TwoSpectra spectra_of(Integer n, const Vector& x, const Vector& y, Integer width, Integer shift, Integer l)
{
    TwoSpectra result;
    const Integer kc = static_cast<Integer>(x.size());
    double *gx = nullptr, *gy = nullptr;
    Complex* gxy = nullptr;
    Integer ng = 0;
    ErrorRecord fail;
    g13cbc(n, Xel_Mean, 0.1, width, 0.5, l, kc, Xel_Unlogged, x.data(), &gx, &ng, result.stats, &fail);
    g13cbc(n, Xel_Mean, 0.1, width, 0.5, l, kc, Xel_Unlogged, y.data(), &gy, &ng, result.stats, &fail);
    g13cdc(n, Xel_Mean, 0.1, width, shift, 0.5, l, kc, x.data(), y.data(), &gxy, &ng, &fail);
    result.x = taken(gx, ng);
    result.y = taken(gy, ng);
    result.cross = taken(gxy, ng);
    return result;
}

// The Fourier sum of the series as it is prepared, at frequency 2 pi j / kc.
std::vector<Number> transform(const Plan& plan, const Vector& series)
{
    const Integer n = plan.n;
    // Values past n are dropped, which amounts to zeros up to kc.
    Vector x(series.begin(), series.begin() + n);
    double mean = 0, slope = 0, squares = 0;
    for (Integer t = 0; t < n; ++t) mean += x[t] / n;
    for (Integer t = 0; t < n; ++t) {
        // Time is centred, so its sum is 0 and the mean of the series doesn't affect the slope.
        // That is why mean and slope can be taken off one after the other.
        slope += (t - 0.5 * (n - 1)) * x[t];
        squares += (t - 0.5 * (n - 1)) * (t - 0.5 * (n - 1));
    }
    // Half of the tapered share lies at each end, rounded down: 30 values with 0.2 give 3, and 31
    // with 1.0 give 15.
    const Integer ends = static_cast<Integer>(n * plan.tapered / 2);
    for (Integer t = 0; t < n; ++t) {
        if (plan.correction != Xel_NoCorrection) x[t] -= mean;
        if (plan.correction == Xel_Trend) x[t] -= slope / squares * (t - 0.5 * (n - 1));
        // With 3 values at an end the factors are sin^2 of 15, 45 and 75 degrees: 0.067, 0.5 and
        // 0.933. If no values are tapered, the condition is false and nothing is divided by 0.
        const Integer from_end = std::min(t, n - 1 - t);
        if (from_end < ends) x[t] *= std::pow(std::sin(pi * (from_end + 0.5) / (2 * ends)), 2);
    }
    std::vector<Number> result(plan.kc);
    // The product j t is reduced modulo kc before it becomes an angle, which keeps the angle below
    // 2 pi and its rounding small.
    for (Integer j = 0; j < plan.kc; ++j)
        for (Integer t = 0; t < n; ++t) result[j] += x[t] * std::polar(1.0, -2 * pi * (j * t % plan.kc) / plan.kc);
    return result;
}

// The window's mean of the cross periodogram, shifted by `shift` steps.
std::vector<Number> smoothed(const Plan& plan, const Vector& x, const Vector& y, Integer shift)
{
    const std::vector<Number> fx = transform(plan, x), fy = transform(plan, y);
    // A width equal to n means the bare periodogram. Otherwise the window reaches kc / (2 width)
    // steps to each side, 64 / 10 = 6 for the second plan.
    const Integer reach = plan.width == plan.n ? 0 : plan.kc / (2 * plan.width);
    std::vector<Number> result;
    for (Integer k = 0; k <= plan.l / 2; ++k) {
        Number sum = 0;
        double weights = 0;
        for (Integer r = -reach; r <= reach; ++r) {
            // The place runs from 0 in the middle to at most 1 at the edge. The weight is 1 up to
            // shape and then falls in a line to 0: for width 5, kc = 64, shape 0.3 and r = 3 the
            // place is 0.469 and the weight 0.531 / 0.7 = 0.759. With shape 1 the first branch is
            // always taken, so 1 - shape is never a divisor.
            const double place = 2.0 * std::abs(r) * plan.width / plan.kc;
            const double weight = r == 0 || place <= plan.shape ? 1.0 : (1 - place) / (1 - plan.shape);
            // Output frequencies are kc / l ordinates apart, and the index wraps around. Adding kc
            // first keeps it from being negative: with kc = 63, l = 9, k = 1 and r = -8 it is 7 -
            // 8 + 63 = 62.
            const Integer j = (k * (plan.kc / plan.l) + r + plan.kc) % plan.kc;
            // The factor turns each product back by the phase that a delay of `shift` steps gives
            // it, so that neighbours don't cancel in the mean. Conjugating y rather than x settles
            // the sign of the phase.
            sum += weight * std::polar(1.0, -2 * pi * r * shift / plan.kc) * fx[j] * std::conj(fy[j]);
            weights += weight;
        }
        // What the taper leaves of the variance, for a series of independent values.
        result.push_back(sum / weights / (2 * pi * plan.n * (1 - 0.625 * plan.tapered)));
    }
    return result;
}

TEST(Spectra, AreSmoothedPeriodograms)
{
    for (const Plan& plan : plans) {
        SCOPED_TRACE(testing::Message() << plan.n << ' ' << plan.kc);
        Vector x = noisy(plan.kc, 1), y = noisy(plan.kc, 2);
        // Only the first n values get a level and a slope, so the corrections have something to
        // remove. What follows is noise that must not reach the results.
        for (Integer t = 0; t < plan.n; ++t) x[t] += 5 + 0.2 * t;
        double *g = nullptr, stats[4];
        Complex* cross = nullptr;
        Integer ng = 0;
        ErrorRecord fail;
        g13cbc(plan.n, plan.correction, plan.tapered, plan.width, plan.shape, plan.l, plan.kc, Xel_Unlogged, x.data(),
               &g, &ng, stats, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        ASSERT_EQ(ng, plan.l / 2 + 1);
        const Vector spectrum = taken(g, ng);
        const std::vector<Number> right = smoothed(plan, x, x, 0);
        // A series with itself has a real periodogram, so the real part is all there is. The
        // quotient makes the tolerance relative.
        for (Integer k = 0; k < ng; ++k) EXPECT_NEAR(spectrum[k] / right[k].real(), 1.0, 1e-10) << k;

        // The same x goes in again, so the logarithms can agree only if the first call left the
        // series as it was.
        g13cbc(plan.n, plan.correction, plan.tapered, plan.width, plan.shape, plan.l, plan.kc, Xel_Logged, x.data(), &g,
               &ng, stats, &fail);
        const Vector logged = taken(g, ng);
        for (Integer k = 0; k < ng; ++k) EXPECT_NEAR(logged[k], std::log(spectrum[k]), 1e-14);

        // The shifts are none and the largest in either direction. For l = 1 all three are 0.
        for (const Integer shift : {Integer{0}, plan.l - 1, 1 - plan.l}) {
            g13cdc(plan.n, plan.correction, plan.tapered, plan.width, shift, plan.shape, plan.l, plan.kc, x.data(),
                   y.data(), &cross, &ng, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            const std::vector<Complex> found = taken(cross, ng);
            const std::vector<Number> both = smoothed(plan, x, y, shift);
            for (Integer k = 0; k < ng; ++k) {
                EXPECT_NEAR(found[k].re, both[k].real(), 1e-11) << k;
                // At frequency 0 and at the last one for even l, the terms for r and -r are
                // conjugates, so the sum is real and the imaginary part there is nothing but
                // rounding.
                EXPECT_NEAR(found[k].im, k == 0 || 2 * k == plan.l ? 0.0 : both[k].imag(), 1e-11) << k;
            }
        }
    }
}

// What is far from a strong line is smoothed to all its digits.
TEST(Spectra, KeepSmallOrdinatesBesideLargeOnes)
{
    // A width of 4 reaches 2000 / 8 = 250 ordinates to each side, which is half / 4.
    constexpr Integer n = 1000, kc = 2000, half = kc / 2, reach = half / 4;
    Vector x = noisy(kc, 4);
    // The level isn't corrected for, so it makes an enormous line at frequency 0; the full taper
    // keeps it from leaking far.
    for (double& value : x) value += 1e8;
    const auto spectrum = [&](Integer width) {
        double *g = nullptr, stats[4];
        Integer ng = 0;
        ErrorRecord fail;
        g13cbc(n, Xel_NoCorrection, 1.0, width, 0.5, kc, kc, Xel_Unlogged, x.data(), &g, &ng, stats, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        return taken(g, ng);
    };
    // The bare ordinates come from the routine itself, with a width of n, and are then averaged by
    // hand.
    const Vector ordinates = spectrum(n), smoothed = spectrum(4);
    // Makes sure that the ordinates really differ so much. A running sum across them all would
    // carry the rounding of the large ones into the small ones.
    EXPECT_GT(smoothed[0], 1e12 * smoothed[half]);
    for (Integer k = 0; k <= half; ++k) {
        double sum = 0, weights = 0;
        for (Integer r = -reach; r <= reach; ++r) {
            // For shape 0.5 the weight (1 - |r| / reach) / 0.5 is cut off at 1: it is 1 up to r =
            // 125 and 0 at r = 250.
            const double weight = std::min(1.0, 2 - 2.0 * std::abs(r) / reach);
            // Only half of the symmetric spectrum is stored, so indices are folded at both ends:
            // -3 becomes 3, and 1003 becomes 997.
            sum += weight * ordinates[half - std::abs(half - std::abs(k + r))];
            weights += weight;
        }
        EXPECT_NEAR(smoothed[k] / (sum / weights), 1.0, 1e-13) << k;
    }
}

// Nothing is smoothed or tapered: two degrees of freedom, whose chi-square distribution is exponential.
TEST(Spectra, TellTheirLimits)
{
    const Vector x(8, 0.0);
    double *g = nullptr, stats[4];
    Integer ng = 0;
    ErrorRecord fail;
    g13cbc(4, Xel_Mean, 0.0, 4, 0.0, 8, 8, Xel_Unlogged, x.data(), &g, &ng, stats, &fail);
    EXPECT_EQ(taken(g, ng), Vector(5, 0.0));
    EXPECT_EQ(stats[0], 2.0);
    // The limits are factors, the degrees of freedom over a chi-square quantile: 2 / (-2 log
    // 0.025) = 0.271 and 2 / (-2 log 0.975) = 39.5.
    EXPECT_NEAR(stats[1], -1 / std::log(0.025), 1e-12);
    EXPECT_NEAR(stats[2], -1 / std::log(0.975), 1e-10);
    // The bandwidth of a single ordinate is 2 pi / n, here with n = 4.
    EXPECT_NEAR(stats[3], pi / 2, 1e-15);

    // A triangle as wide as can be: 3/2 n degrees of freedom, and 3/2 pi wide.
    g13cbc(4, Xel_Mean, 0.0, 1, 0.0, 8, 8, Xel_Logged, x.data(), &g, &ng, stats, &fail);
    // A spectrum of 0 has no logarithm; in its place stands that of the smallest normal double,
    // 2^-1022.
    EXPECT_EQ(taken(g, ng), Vector(5, std::log(0x1p-1022)));
    EXPECT_EQ(stats[0], 6.0);
    EXPECT_NEAR(stats[3], 1.5 * pi, 1e-14);
    // For logarithms the limits are added instead of multiplied, so one lies below 0 and the other
    // above.
    EXPECT_LT(stats[1], 0.0);
    EXPECT_GT(stats[2], 0.0);
}

// In units in which no square is in range, the logarithms and all that doesn't depend on units are still there.
TEST(Spectra, DontDependOnUnits)
{
    const Vector x = noisy(24, 5), y = noisy(24, 6);
    const auto logarithms = [](const Vector& series) {
        double *g = nullptr, stats[4];
        Integer ng = 0;
        ErrorRecord fail;
        g13cbc(24, Xel_Mean, 0.2, 4, 0.5, 8, 48, Xel_Logged, series.data(), &g, &ng, stats, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        return taken(g, ng);
    };
    // Powers of two change only the exponents, so scaling brings in no rounding. The series is
    // taken by value and the original stays usable.
    const auto scaled = [](Vector series, int exponent) {
        for (double& value : series) value = std::ldexp(value, exponent);
        return series;
    };
    const Vector usual = logarithms(x);
    // The squares are around 2^-1400 and 2^1400, both outside what a double can hold. The
    // logarithm moves by 2 * 700 * log 2, about 970, and nothing else may change.
    for (const int exponent : {-700, 700}) {
        const Vector other = logarithms(scaled(x, exponent));
        for (std::size_t k = 0; k < usual.size(); ++k)
            EXPECT_NEAR(other[k] - 2 * exponent * std::log(2.0), usual[k], 1e-11);
        Complex* cross[2] = {};
        Integer ng = 0;
        ErrorRecord fail;
        g13cdc(24, Xel_Mean, 0.2, 4, 1, 0.5, 8, 48, x.data(), y.data(), &cross[0], &ng, &fail);
        // The two scales cancel in the product of x and y, so the real parts must agree to the
        // last bit.
        g13cdc(24, Xel_Mean, 0.2, 4, 1, 0.5, 8, 48, scaled(x, exponent).data(), scaled(y, -exponent).data(), &cross[1],
               &ng, &fail);
        const std::vector<Complex> first = taken(cross[0], ng), second = taken(cross[1], ng);
        for (Integer k = 0; k < ng; ++k) EXPECT_EQ(first[k].re, second[k].re);
    }

    // The product of fx and fy is 6e320, beyond the range of doubles, but the coherency 2e320 /
    // 6e320 = 1 / 3 is an ordinary number.
    const double fx = 2e160, fy = 3e160, stats[] = {10, 0.5, 2.0};
    const Complex fxy = {1e160, 1e160};
    double amplitude = 0, coherency = 0, test = 0, spare[4];
    ErrorRecord fail;
    g13cec(&fx, &fy, &fxy, 1, stats, &amplitude, spare, spare + 1, &test, &coherency, spare + 2, spare + 3, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(amplitude / 1e160, std::sqrt(2.0), 1e-14);
    EXPECT_NEAR(coherency, 1.0 / 3, 1e-15);
    // Of the amplitude's logarithm, and of Fisher's transformation of the coherency's root.
    const double width = 1.959963984540054 / std::sqrt(stats[0]), z = std::atanh(std::sqrt(coherency));
    // The amplitude's width is doubled because sqrt(1 + 1 / coherency) = sqrt(1 + 3) = 2.
    const double limits[] = {amplitude * std::exp(-2 * width), amplitude * std::exp(2 * width),
                             std::pow(std::tanh(z - width), 2), std::pow(std::tanh(z + width), 2)};
    for (int k = 0; k < 4; ++k) EXPECT_NEAR(spare[k] / limits[k], 1.0, 1e-12) << k;
    const double unknown = std::nan("");
    // A spectrum that is no number must be refused, not passed on into the results.
    g13cec(&fx, &unknown, &fxy, 1, stats, &amplitude, spare, spare + 1, &test, &coherency, spare + 2, spare + 3, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_CONS) << fail.message;
}

// y follows x by a filter with a delay; the noise is small. The response, its gain and phase are known.
TEST(Spectra, FindTheResponseOfOneSeriesToAnother)
{
    const Integer n = 4000, kc = 8192, l = 32, ng = l / 2 + 1;
    const double weights[] = {0.0, 0.0, 2.0, -1.0, 0.5};
    // x starts four values late, so that y[0] already has all the past values that the filter
    // takes.
    const Vector long_x = noisy(n + 4, 5), noise = noisy(n, 6);
    Vector x(kc), y(kc);
    for (Integer t = 0; t < n; ++t) {
        x[t] = long_x[t + 4];
        y[t] = 0.1 * noise[t];
        for (int k = 0; k < 5; ++k) y[t] += weights[k] * long_x[t + 4 - k];
    }
    // The shift of 2 lines the series up at the filter's largest weight, so little of the cross
    // spectrum is lost in smoothing.
    const auto [fx, fy, fxy, stats] = spectra_of(n, x, y, 32, 2, l);
    ErrorRecord fail;

    Vector gain(ng), gain_lower(ng), gain_upper(ng), phase(ng), phase_lower(ng), phase_upper(ng);
    g13cfc(fx.data(), fy.data(), fxy.data(), ng, stats, gain.data(), gain_lower.data(), gain_upper.data(), phase.data(),
           phase_lower.data(), phase_upper.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    Vector amplitude(ng), lower(ng), upper(ng), coherency(ng), coherency_lower(ng), coherency_upper(ng);
    double critical = 0;
    g13cec(fx.data(), fy.data(), fxy.data(), ng, stats, amplitude.data(), lower.data(), upper.data(), &critical,
           coherency.data(), coherency_lower.data(), coherency_upper.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    Vector rest(ng), impulse(l);
    double rest_lower = 0, rest_upper = 0, error = 0;
    g13cgc(fx.data(), fy.data(), fxy.data(), ng, stats, l, n, rest.data(), &rest_lower, &rest_upper, impulse.data(),
           &error, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

    for (Integer k = 0; k < ng; ++k) {
        Number response = 0;
        for (int j = 0; j < 5; ++j) response += weights[j] * std::polar(1.0, -2 * pi * j * k / l);
        EXPECT_NEAR(gain[k], std::abs(response), 0.03 * std::abs(response)) << k;
        // The phase is the negative of the response's argument, up to whole turns, which the
        // cosine ignores.
        EXPECT_NEAR(std::cos(phase[k] + std::arg(response)), 1.0, 1e-3) << k;
        EXPECT_TRUE(phase[k] >= 0 && phase[k] < 2 * pi);
        EXPECT_TRUE(gain_lower[k] < gain[k] && gain[k] < gain_upper[k]);
        // The phase has the same half-width as the logarithm of the gain.
        EXPECT_NEAR(phase_upper[k] - phase[k], std::log(gain_upper[k] / gain[k]), 1e-12);
        // The same numbers come by two ways: the amplitude is |fxy| and the gain |fxy| / fx, and
        // what x doesn't explain of fy is the share 1 - coherency.
        EXPECT_NEAR(amplitude[k], gain[k] * fx[k], 1e-12);
        EXPECT_NEAR(rest[k], fy[k] * (1 - coherency[k]), 1e-12);
        EXPECT_TRUE(coherency_lower[k] < coherency[k] && coherency[k] < coherency_upper[k]);
        // The link is so strong that even the lower limit lies above what unrelated series would
        // reach by chance.
        EXPECT_GT(coherency_lower[k], critical);
    }
    // The impulse response gives the filter's weights back at lags 0 to 4 and about 0 at the
    // others.
    for (Integer k = 0; k < l; ++k) EXPECT_NEAR(impulse[k], k < 5 ? weights[k] : 0.0, 0.04) << k;
    EXPECT_NEAR(error, 0.1 / std::sqrt(n), 4e-4);  // as of a regression
    EXPECT_NEAR(rest_lower, 0.828933217, 1e-8);    // 198 / chi-square
    EXPECT_NEAR(rest_upper, 1.230389657, 1e-8);
    // F at 5 % with 2 and 4 degrees of freedom is 6.944.
    const double few[] = {6.0, 0.5, 2.0};
    g13cec(fx.data(), fy.data(), fxy.data(), 1, few, amplitude.data(), lower.data(), upper.data(), &critical,
           coherency.data(), coherency_lower.data(), coherency_upper.data(), &fail);
    EXPECT_NEAR(critical, 2 * 6.94427 / (4 + 2 * 6.94427), 1e-6);
}

// The worker's windows weight the covariances: their estimates are those sums, whose mean over all frequencies is the
// variance / (2 pi) by itself; and for two series the imaginary part has the sign that g13cdc gives it.
TEST(Spectra, FromWeightedCovariances)
{
    constexpr Integer n = 60, kc = 128, l = 40, mw = 12, ng = l / 2 + 1;
    const Vector x = noisy(kc, 8);
    for (Integer window = 1; window <= 4; ++window) {
        // The worker puts the spectrum where the series was, so it gets a copy and x stays for the
        // sums below.
        Vector xg = x, yg(kc), c(mw), cxy(mw + 3), cyx(mw + 3);
        double stats[4];
        Integer count = 0, code = -1;
        g13caz(n, 1, 0.0, window, mw, 0, mw, c.data(), kc, l, 0, kc, xg.data(), &count, stats, &code);
        ASSERT_TRUE(code == 0 || code == 4);  // some windows let an estimate be negative
        ASSERT_EQ(count, ng);
        double mean = 0;
        for (Integer t = 0; t < n; ++t) mean += x[t] / n;
        // The covariances are divided by n at every lag, not by the n - k products that they have.
        for (Integer k = 0; k < mw; ++k) {
            double sum = 0;
            for (Integer t = 0; t + k < n; ++t) sum += (x[t] - mean) * (x[t + k] - mean) / n;
            EXPECT_NEAR(c[k], sum, 1e-13);
        }
        // The weight of lag k is read from the window at k / mw, and the factor 2 stands for the
        // equal covariance at lag -k.
        for (Integer j = 0; j < ng; ++j) {
            double sum = c[0];
            for (Integer k = 1; k < mw; ++k)
                sum += 2 * g13caw(window, double(k) / mw, pi) * c[k] * std::cos(2 * pi * j * k / l);
            EXPECT_NEAR(xg[j], sum / (2 * pi), 1e-13) << window << ' ' << j;
        }
        const double shares[] = {1.0, 1.0 / 3, 0.375, 151.0 / 560};
        // The degrees of freedom are rounded to whole numbers: 60 / 12 = 5 over the four shares
        // gives 5, 15, 13 and 19.
        EXPECT_EQ(stats[0], std::floor(n / (mw * shares[window - 1]) + 0.5));

        // y is x two steps ago, up to the ends.
        Vector first = x, second(kc);
        for (Integer t = 0; t < n; ++t) second[t] = t < 2 ? 0.0 : x[t - 2];
        code = 0;
        g13ccz(n, 1, 0.0, window, mw, 2, 0, mw + 3, cxy.data(), cyx.data(), kc, l, kc, first.data(), second.data(),
               &count, &code);
        ASSERT_EQ(code, 0);
        // The two ends are left out because the cross spectrum is real there.
        for (Integer j = 1; j < ng - 1; ++j) {
            // Where the spectrum is nearly 0 the phase is ruled by errors, so those frequencies
            // are skipped.
            if (xg[j] < 0.05) continue;
            // On return first and second hold the real and imaginary parts. A delay of two steps
            // turns the phase by 2 pi j 2 / l, a quarter turn at j = 10 / 2.
            EXPECT_NEAR(std::cos(std::atan2(second[j], first[j]) - 2 * pi * j * 2 / l), 1.0, 0.05)
                << window << ' ' << j;
        }
    }
    // The averages of the public function come from the same worker.
    Vector xg = x;
    double shape = 0.5, stats[4], *g = nullptr, public_stats[4];
    Integer count = 0, code = -1;
    ErrorRecord fail;
    // The codes 2, 5 and 1 here answer to the trend correction, the averaging window and the
    // logarithms of the call below, and all results must be equal to the last bit.
    g13caz(n, 2, 0.2, 5, mw, 0, 1, &shape, kc, 32, 1, kc, xg.data(), &count, stats, &code);
    EXPECT_EQ(code, 0);
    g13cbc(n, Xel_Trend, 0.2, mw, shape, 32, kc, Xel_Logged, x.data(), &g, &count, public_stats, &fail);
    EXPECT_EQ(taken(g, count), Vector(xg.begin(), xg.begin() + count));
    EXPECT_TRUE(std::equal(stats, stats + 4, public_stats));
}

TEST(HermitianSequence, IsReadAtAnyIndex)
{
    // An even length has an ordinate in the middle without an imaginary part; an odd one hasn't,
    // so both are tried.
    for (const Integer n : {5, 6}) {
        // Element k of the transform of x, in half-complex storage.
        const Vector x = noisy(n, 9);
        std::vector<Number> z(n);
        for (Integer k = 0; k < n; ++k)
            for (Integer t = 0; t < n; ++t) z[k] += x[t] * std::polar(1.0, -2 * pi * k * t / n);
        Vector stored(n);
        // Real parts stand at 0 to n / 2 and imaginary parts count back from the end: for n = 6,
        // element 5 is the imaginary part of z[1] and element 4 that of z[2].
        for (Integer k = 0; k < n; ++k) stored[k] = 2 * k <= n ? z[k].real() : z[n - k].imag();
        // Indices from -n to n must be read with period n, so -1 gives z[n - 1], the conjugate of
        // z[1].
        for (Integer p = -n; p <= n; ++p) {
            double re = 0, im = 0;
            g13ccy(stored.data(), n, p, &re, &im);
            EXPECT_NEAR(re, z[(p + n) % n].real(), 1e-14) << p;
            EXPECT_NEAR(im, z[(p + n) % n].imag(), 1e-14) << p;
        }
    }
}

TEST(Spectra, TellTheFirstFaultAndGoOn)
{
    // The first four frequencies have one fault each: no cross spectrum, a negative spectrum, a
    // spectrum of 0, and a squared cross spectrum of 4 over a product of 1. The fifth is sound.
    const double fx[] = {1, -1, 1, 1, 2}, fy[] = {1, 1, 0, 1, 2}, stats[] = {10, 0.5, 2.0};
    const Complex fxy[] = {{0, 0}, {0.5, 0}, {0.5, 0}, {2, 0}, {0, -1}};
    const Integer faults[] = {XE_BIVAR_SPECTRAL_ESTIM_ZERO, XE_UNIVAR_SPECTRAL_ESTIM_NEG, XE_UNIVAR_SPECTRAL_ESTIM_ZERO,
                              XE_SQUARED_FREQ_GT_ONE, XE_NOERROR};
    for (int first = 0; first < 5; ++first) {
        // Each round starts one frequency later, so another fault comes first and must be the one
        // reported, whatever follows it.
        const Integer ng = 5 - first;
        double gain[5], phase[5], spare[4][5];
        ErrorRecord fail;
        g13cfc(fx + first, fy + first, fxy + first, ng, stats, gain, spare[0], spare[1], phase, spare[2], spare[3],
               &fail);
        EXPECT_EQ(fail.code, faults[first]) << fail.message;
        // The first three faults leave a gain of 0, and the frequencies after them are still
        // worked out.
        for (int k = first; k < 3; ++k) EXPECT_EQ(gain[k - first], 0.0);
        // At the last frequency |fxy| / fx = 1 / 2, and -i has the phase 3 pi / 2.
        EXPECT_EQ(gain[ng - 1], 0.5);
        EXPECT_EQ(phase[ng - 1], 1.5 * pi);
        // The coherency is 1 / 4, so the width is t * sqrt((4 - 1) / (10 - 2)).
        const double reach = 2.306004135204166 * std::sqrt(3.0 / 8);  // t with 8 degrees of freedom
        const double limits[] = {0.5 * std::exp(-reach), 0.5 * std::exp(reach), 1.5 * pi - reach, 1.5 * pi + reach};
        for (int k = 0; k < 4; ++k) EXPECT_NEAR(spare[k][ng - 1], limits[k], 1e-5) << k;
    }
}

TEST(Spectra, OfTheSameSeriesInTwoUnitsAreCoherent)
{
    const Integer n = 60, l = 32, kc = 128;
    Vector celsius = noisy(kc, 3), fahrenheit(kc);
    for (Integer t = 0; t < kc; ++t) {
        // Rounding to tenths makes the values look like readings; the second series is still a
        // linear function of the first, up to the rounding of doubles.
        celsius[t] = std::round(100 + 50 * celsius[t]) / 10;
        fahrenheit[t] = 1.8 * celsius[t] + 32;
    }
    const auto [fx, fy, fxy, stats] = spectra_of(n, celsius, fahrenheit, 8, 0, l);
    const Integer ng = static_cast<Integer>(fx.size());
    double critical;
    ErrorRecord fail;
    Vector coherency(ng), gain(ng);
    std::vector<Vector> spare(5, Vector(ng));
    g13cec(fx.data(), fy.data(), fxy.data(), ng, stats, spare[0].data(), spare[1].data(), spare[2].data(), &critical,
           coherency.data(), spare[3].data(), spare[4].data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    g13cfc(fx.data(), fy.data(), fxy.data(), ng, stats, gain.data(), spare[0].data(), spare[1].data(), spare[2].data(),
           spare[3].data(), spare[4].data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (Integer k = 0; k < ng; ++k) {
        // In theory the coherency is exactly 1. Rounding may carry the quotient past it, which
        // must neither show in the result nor count as an error, and the offset of 32 goes with
        // the mean.
        EXPECT_LE(coherency[k], 1.0);
        EXPECT_NEAR(coherency[k], 1.0, 1e-14);
        EXPECT_NEAR(gain[k], 1.8, 1e-13);
    }
}

TEST(Spectra, RefuseUnsuitableLengths)
{
    const Vector x(2 * 23 * 4, 1.0);
    // In turn: kc below 2 n, kc no multiple of l, width above n, width below 1, and kc = 2 * 23
    // with a prime factor that is too large. In the last row 2 n is 4000000000, beyond 32 bits,
    // and must still be found larger than kc.
    const struct {
        Integer n, width, l, kc, code;
    } cases[] = {
        {10, 10, 4, 18, XE_2_INT_ARG_CONS}, {10, 10, 3, 20, XE_2_INT_ARG_CONS},
        {10, 11, 4, 20, XE_2_INT_ARG_GT},   {10, 0, 4, 20, XE_INT_ARG_LT},
        {10, 5, 2, 46, XE_FACTOR_GT},       {2000000000, 5, 2, 46, XE_2_INT_ARG_CONS},
    };
    for (const auto& c : cases) {
        double *g = nullptr, stats[4];
        Complex* cross = nullptr;
        Integer ng = 0;
        ErrorRecord fail;
        g13cbc(c.n, Xel_Mean, 0.0, c.width, 0.5, c.l, c.kc, Xel_Unlogged, x.data(), &g, &ng, stats, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        // The lengths are checked before the result is allocated, the prime factors after it. So
        // one failure does leave a block, which the caller has to give back.
        EXPECT_EQ(g != nullptr, c.code == XE_FACTOR_GT);
        g13cdc(c.n, Xel_Mean, 0.0, c.width, 0, 0.5, c.l, c.kc, x.data(), x.data(), &cross, &ng, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_EQ(cross != nullptr, c.code == XE_FACTOR_GT);
        if (g != nullptr) taken(g, ng);
        if (cross != nullptr) taken(cross, ng);
    }
}

}  // namespace
