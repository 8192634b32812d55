// Polynomials as Chebyshev series.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "support/error_record.hpp"
#include "xel/e02.h"

using std::numbers::pi;
using xel::test::ErrorRecord;

namespace {

// Fits and evaluates Chebyshev series, and compares the results with sums and residuals worked out
// independently. Coefficients come from a literal, from e02afc or from a row of e02adc's matrix,
// and pass through series(), so a wrong evaluation would fail the fitting tests too. In every
// series the first coefficient counts half, and the argument has to lie in [-1, 1]. Data on
// another interval must therefore be mapped there before they are compared.
double series(const std::vector<double>& a, double t)
{
    double p;
    ErrorRecord fail;
    e02aec(static_cast<Integer>(a.size()), a.data(), t, &p, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    return p;
}

TEST(ChebyshevSeries, AreSumsOfCosines)
{
    const std::vector<double> a = {1.5, -2, 0.3, 0.7, -0.1, 0.02};
    for (double theta = 0; theta <= pi; theta += pi / 36) {
        double sum = a[0] / 2;
        for (int j = 1; j < 6; ++j) sum += a[j] * std::cos(j * theta);
        EXPECT_NEAR(series(a, std::cos(theta)), sum, 1e-14);
    }
    // A lone coefficient counts half as well: 3.0 / 2 is 1.5 exactly, so no tolerance is needed.
    EXPECT_EQ(series({3.0}, 0.9), 1.5);
    // Starts away from zero, so that the last check proves that a refused call clears the result.
    double p = 1.0;
    ErrorRecord fail;
    e02aec(6, a.data(), 1 + 1e-15, &p, &fail);
    EXPECT_EQ(fail.code, XE_INVALID_XCAP);
    EXPECT_EQ(p, 0.0);
}

TEST(ChebyshevSeries, InterpolateAtTheExtrema)
{
    for (const Integer n : {1, 2, 5, 300, 1000, 1009}) {
        // f grows by push_back, but a needs its full size beforehand, because e02afc writes
        // through the bare pointer.
        std::vector<double> f, a(n + 1);
        // The points run from cos(0) = 1 down to -1, so f[0] is e and f[n] is 1/e.
        for (Integer r = 0; r <= n; ++r) f.push_back(std::exp(std::cos(pi * r / n)));
        ErrorRecord fail;
        e02afc(n + 1, f.data(), a.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        for (Integer r = 0; r <= n; ++r) EXPECT_NEAR(series(a, std::cos(pi * r / n)), f[r], 5e-14) << n;
        if (n >= 300) {  // the coefficients of exp are the modified Bessel functions at 1, doubled
            EXPECT_NEAR(a[0], 2.5321317555040166, 1e-14);
            EXPECT_NEAR(a[3], 0.044336849848663804, 1e-14);
        }
    }
}

TEST(ChebyshevSeries, FitWithOrthogonalResiduals)
{
    constexpr Integer m = 30, degrees = 8, tda = 9;
    double x[m], y[m], weights[m], a[degrees * tda], s[degrees];
    // i / 3 is an integer division: the abscissae come in threes, 2, 2, 2, 2.4 and so on up to
    // 5.6. Ten distinct ones are enough for eight coefficients.
    for (int i = 0; i < m; ++i) x[i] = 2 + i / 3 * 0.4, y[i] = std::sin(37.0 * i), weights[i] = 1 + i % 4;
    ErrorRecord fail;
    e02adc(m, degrees, tda, x, y, weights, a, s, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    for (int k = 0; k < degrees; ++k) {
        // Row k starts at k * tda, not k * degrees, and holds the k + 1 coefficients of the fit of
        // degree k.
        const std::vector<double> fit(a + k * tda, a + k * tda + k + 1);
        double sum = 0.0;
        std::vector<double> products(k + 1);
        for (int i = 0; i < m; ++i) {
            // Maps the ends to exactly -1 and 1; x = 2.4 gives (0.4 - 3.2) / 3.6 = -7/9.
            const double t = ((x[i] - x[0]) - (x[m - 1] - x[i])) / (x[m - 1] - x[0]);
            const double residual = weights[i] * (y[i] - series(fit, t));
            sum += residual * residual;
            // The residual already contains the weight once. The second factor makes it the
            // squared weight that appears when the weighted sum of squares is differentiated.
            for (int j = 0; j <= k; ++j) products[j] += weights[i] * residual * std::pow(t, j);
        }
        // The divisor is the number of points less the number of coefficients: 29 for the
        // constant, 22 for degree 7.
        EXPECT_NEAR(s[k], std::sqrt(sum / (m - k - 1)), 1e-13);
        for (const double product : products) EXPECT_NEAR(product, 0.0, 1e-11) << k;
        for (int j = k + 1; j < degrees; ++j) EXPECT_EQ(a[k * tda + j], 0.0);
    }
    // A polynomial through all points leaves nothing.
    const double t[] = {-1, 0, 2}, values[] = {1, 5, -2}, ones[] = {1, 1, 1};
    e02adc(3, 3, 3, t, values, ones, a, s, &fail);
    EXPECT_EQ(s[2], 0.0);
    EXPECT_NEAR(series({a[6], a[7], a[8]}, -1.0 / 3), 5.0, 1e-14);
    // Weights and values whose squares don't exist.
    const double large[] = {1e200, 5e200, -2e200}, small[] = {1e-200, 1e-200, 1e-200};
    // Each value times its weight is 1, 5 or -2, although the squares would overflow or vanish
    // separately. Hence s[0] is of order one, while the coefficients are of order 1e200.
    e02adc(3, 3, 3, t, large, small, a, s, &fail);
    EXPECT_NEAR(series({a[6], a[7], a[8]}, -1.0 / 3) / 1e200, 5.0, 1e-14);
    EXPECT_NEAR(s[0], std::sqrt((1 + 25 + 4 - 16.0 / 3) / 2), 1e-14);
}

// However heavy a point is, the polynomials meet it, and the other points decide on what is left.
TEST(ChebyshevSeries, TakeAnyWeights)
{
    const double x[] = {0, 0.3, 0.7, 1.1, 1.5, 2, 2.6}, y[] = {1, 2, 0, 3, 1, 2, 5};
    // At 1e8 the squared weight is 1e16, so the other points move the curve at the heavy one by
    // about a rounding error. Heavier weights must therefore give the same fit.
    double weights[] = {1, 1, 1e8, 1, 1, 1, 1}, expected[16], a[16], expected_s[4], s[4];
    ErrorRecord fail;
    e02adc(7, 4, 4, x, y, weights, expected, expected_s, &fail);
    for (const double heavy : {1e12, 1e20, 1e200}) {
        weights[2] = heavy;
        e02adc(7, 4, 4, x, y, weights, a, s, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (int i = 0; i < 16; ++i) EXPECT_NEAR(a[i], expected[i], 1e-13) << heavy;
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(s[i], expected_s[i], 1e-13) << heavy;
    }
}

TEST(ChebyshevSeries, RefuseDataThatDontDetermineThem)
{
    const double x[] = {0, 1, 1, 2}, flat[] = {1, 1, 1, 1}, falling[] = {0, 2, 1, 3}, zero[] = {0, 1, 1, 1};
    // 3 * 0.1 is one rounding step above 0.3 and counts as the same abscissa, which leaves three
    // for four coefficients. A gap of 1e-9 makes two abscissae.
    const double merged[] = {0, 0.3, 3 * 0.1, 1}, close[] = {0, 0.3, 0.3 + 1e-9, 1};
    const struct {
        const double *x, *weights;
        Integer degrees, tda, code;
    } cases[] = {{x, flat, 3, 3, XE_NOERROR},
                 {x, flat, 4, 4, XE_2_INT_ARG_GT},
                 {merged, flat, 3, 3, XE_NOERROR},
                 {merged, flat, 4, 4, XE_2_INT_ARG_GT},
                 {close, flat, 4, 4, XE_NOERROR},
                 {x, flat, 3, 2, XE_2_INT_ARG_LT},
                 {x, zero, 3, 3, XE_WEIGHTS_NOT_POSITIVE},
                 {flat, flat, 1, 1, XE_NO_NORMALISATION},
                 {falling, flat, 3, 3, XE_NOT_NON_DECREASING},
                 {x, flat, 0, 3, XE_INT_ARG_LT}};
    for (const auto& c : cases) {
        double a[16], s[4];
        ErrorRecord fail;
        e02adc(4, c.degrees, c.tda, c.x, x, c.weights, a, s, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
    }
}

}  // namespace
