// Smoothing splines of one variable, and the weights of all fits.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "fitting/spline.hpp"
#include "xel/e01.h"

using xel::test::ErrorRecord;
using xel::test::Spline;
using xel::test::Warm;

namespace {

// A sharp peak on a wave, with errors of the size 0.02.
struct SmoothingSplines : testing::Test {
    static constexpr Integer m = 200;
    std::vector<double> x, y, weights;
    Warm warm;
    Spline spline;
    double fp = -1;
    ErrorRecord fail;

    SmoothingSplines()
    {
        for (int i = 0; i < m; ++i) {
            // The wobble changes by less than 0.02 from one point to the next, so the gaps stay
            // above 0.03 and the abscissae strictly increase.
            x.push_back(0.05 * i + 0.01 * std::sin(3.0 * i));
            y.push_back(std::sin(x[i]) + 2 / (1 + 40 * std::pow(x[i] - 4, 2)) + 0.03 * std::sin(1000.0 * i));
            // The weights are about one over the size of the errors. Their mean square is 0.00045,
            // which times 2500 or 1600 gives about 185 over 200 points, so s = 200 is the natural
            // request.
            weights.push_back(i % 2 == 0 ? 50 : 40);
        }
    }
    // Room for m + 4 knots is enough for every s, as interpolation needs one coefficient per
    // point.
    Integer fit(Integer start, double s, Integer nest = m + 4)
    {
        e02bec(start, m, x.data(), y.data(), weights.data(), s, nest, &fp, &warm, &spline, &fail);
        return fail.code;
    }
    double squares() const
    {
        double sum = 0.0;
        for (int i = 0; i < m; ++i) sum += std::pow(weights[i] * (y[i] - spline(x[i])), 2);
        return sum;
    }
};

TEST_F(SmoothingSplines, MeetTheirConditionFromWhicheverKnotsTheyStart)
{
    // Eight knots are the fewest a cubic spline has: four at each end and none inside.
    Integer start = Xel_Cold, previous = 8;
    for (const double s : {20000.0, 2000.0, 200.0, 20.0, 1e-4}) {
        ASSERT_EQ(fit(start, s), XE_NOERROR) << fail.message;
        EXPECT_NEAR(fp, s, 0.001 * s);
        EXPECT_NEAR(squares(), fp, 1e-6 * fp);
        // A smaller s on a warm start may only add knots to those already there.
        EXPECT_GE(spline.n, previous);
        previous = spline.n;
        start = Xel_Warm;
    }
    ASSERT_EQ(fit(Xel_Warm, 1e9), XE_NOERROR);  // the best cubic, whatever the knots were
    EXPECT_EQ(spline.n, 8);
    EXPECT_NEAR(squares(), fp, 1e-9 * fp);
    ASSERT_EQ(fit(Xel_Warm, 0.0), XE_NOERROR);
    // With s = 0 the spline passes through all points, which takes m coefficients and so m + 4
    // knots.
    EXPECT_EQ(spline.n, m + 4);
    EXPECT_LT(squares(), 1e-20);
    // Coming back from interpolation, a warm start must still meet a positive s.
    ASSERT_EQ(fit(Xel_Warm, 200.0), XE_NOERROR);
    EXPECT_NEAR(squares(), 200.0, 0.2);
}

TEST_F(SmoothingSplines, StartAfreshAfterInterpolation)
{
    ASSERT_EQ(fit(Xel_Cold, 0.0), XE_NOERROR);
    ASSERT_EQ(fit(Xel_Warm, 200.0), XE_NOERROR);
    EXPECT_NEAR(squares(), 200.0, 0.2);
    // The 204 knots of the interpolant must not be taken over, or the fit would stay far larger
    // than it needs to be.
    EXPECT_LT(spline.n, 100);
}

TEST_F(SmoothingSplines, GoOnWithOtherRoomAndOtherData)
{
    // Twelve knots leave only four inside, too few for the peak. The failed fit must still leave
    // enough for the warm start that follows.
    ASSERT_EQ(fit(Xel_Cold, 20.0, 12), XE_NUM_KNOTS_1D_GT);
    ASSERT_EQ(fit(Xel_Warm, 20.0), XE_NOERROR) << fail.message;
    EXPECT_NEAR(squares(), 20.0, 0.02);
    ASSERT_EQ(fit(Xel_Warm, 20.0, 12), XE_NUM_KNOTS_1D_GT);
    // The knots of the larger fit don't fit into this room, so the spline has to be cut back and
    // ends with the room full.
    EXPECT_EQ(spline.n, 12);
    ASSERT_EQ(fit(Xel_Warm, 20.0), XE_NOERROR) << fail.message;
    // Moving the data by 3.01 leaves some of the old knots before the first abscissa, and the next
    // warm start has to cope with them.
    for (double& at : x) at += 3.01;
    ASSERT_EQ(fit(Xel_Warm, 20.0), XE_NOERROR) << fail.message;
    EXPECT_NEAR(squares(), 20.0, 0.02);
    // Without its coefficients the record is no fit to go on from. The destructor hands c to
    // x04bdc once more, which is why the call gets the address of the pointer itself.
    x04bdc(reinterpret_cast<void**>(&spline.c));
    EXPECT_EQ(fit(Xel_Warm, 20.0), XE_ENUMTYPE_WARM);
}

// Among all splines with these knots and these residuals, this one is the smoothest: the gradients of both are parallel
// there, which a step along any coefficient shows.
TEST_F(SmoothingSplines, AreTheSmoothestOnes)
{
    ASSERT_EQ(fit(Xel_Cold, 200.0), XE_NOERROR);
    const auto roughness = [&] {
        double sum = 0.0;
        // The interior knots are those from 4 to n - 5. Only there can the third derivative of a
        // cubic spline jump, and the roughness is the sum of the squares of these jumps.
        for (Integer q = 4; q < spline.n - 4; ++q) {
            double left[4], right[4];
            e02bcc(Xel_LeftDerivs, spline.lamda[q], left, &spline, &fail);
            e02bcc(Xel_RightDerivs, spline.lamda[q], right, &spline, &fail);
            sum += std::pow(right[3] - left[3], 2);
        }
        return sum;
    };
    double ratio = 0.0;
    for (Integer j = 0; j < spline.n - 4; ++j) {
        const double c = spline.c[j], step = 1e-3;
        spline.c[j] = c + step;
        // Both sums are quadratic in one coefficient, so the difference between a step up and a
        // step down gives the slope without an error from the step size. The factor 2 * step
        // cancels in the ratio.
        const double rough = roughness(), far = squares();
        spline.c[j] = c - step;
        const double rough_slope = rough - roughness(), far_slope = far - squares();
        // The coefficient goes back before the next one moves, since each slope has to be taken at
        // the fitted spline.
        spline.c[j] = c;
        if (j == 0) ratio = rough_slope / far_slope;
        EXPECT_NEAR(rough_slope / far_slope, ratio, 1e-3 * std::fabs(ratio)) << j;
    }
    // A negative ratio means that a smoother spline can only be had with larger residuals.
    EXPECT_LT(ratio, 0.0);
}

// A knot on the second abscissa or the last but one would let them run off to thousands between the data.
TEST(Fits, StayWithinNoisyData)
{
    constexpr Integer m = 100, copies = 6;
    std::vector<double> x(m), y(m), weights(m, 10), grid;
    for (int i = 0; i < m; ++i) {
        x[i] = i;
        y[i] = 3 * std::exp((i - 100) / 10.0) * std::sin(3 * i) + 0.1 * std::sin(i * i);
    }
    // Six equal lines of values ten times as large stand for the weight 10 of the curve. Their
    // squares add up to six times those of the curve, so copies * s asks the same of the surface.
    for (int i = 0; i < copies; ++i)
        for (const double value : y) grid.push_back(10 * value);
    for (const double s : {1.0, 30.0, 100.0}) {
        SCOPED_TRACE(s);
        Spline curve;
        xel::test::Surface surface;
        Warm curve_history, surface_history;
        double fp;
        ErrorRecord fail;
        e02bec(Xel_Cold, m, x.data(), y.data(), weights.data(), s, m + 4, &fp, &curve_history, &curve, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        e02dcc(Xel_Cold, copies, x.data(), m, x.data(), grid.data(), copies * s, copies + 4, m + 4, &fp,
               &surface_history, &surface, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        double highest = 0.0;
        // Steps of 0.1 look between the data, where a spline could run off unnoticed. The data
        // stay below 3 * exp(-0.1) + 0.1, about 2.8, so 4 leaves some room.
        for (double at = 0; at <= m - 1; at += 0.1)
            highest = std::max({highest, std::fabs(curve(at)), std::fabs(surface(2.5, at) / 10)});
        EXPECT_LT(highest, 4);
    }
}

// A sum of squares below the machine precision is one like any other where the values are small.
TEST(Fits, SmoothValuesInAnyUnit)
{
    constexpr Integer m = 40;
    for (const double unit : {1.0, 1e-10, 1e-30, 1e30}) {
        SCOPED_TRACE(unit);
        std::vector<double> x(m), y(m), grid;
        for (int i = 0; i < m; ++i) {
            x[i] = i;
            y[i] = unit * (std::sin(0.2 * i) + 0.02 * std::sin(1000.0 * i));
        }
        // A second error of the same size is added to each value, so the squares to be left over
        // are twice those of m curves: 2 * m * s.
        for (int i = 0; i < m; ++i)
            for (int j = 0; j < m; ++j) grid.push_back(y[i] + unit * 0.02 * std::sin(777.0 * j * i));
        Spline curve;
        xel::test::Surface surface;
        Warm curve_history, surface_history;
        double fp;
        ErrorRecord fail;
        // An error 0.02 * sin has the mean square 0.02 * 0.02 / 2 = 2e-4. The square of the unit
        // goes with it, down to an s of about 8e-63 for the unit 1e-30.
        const double s = m * 2e-4 * unit * unit;
        e02bec(Xel_Cold, m, x.data(), y.data(), nullptr, s, m + 4, &fp, &curve_history, &curve, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // The ratio is compared, since any absolute tolerance would let sums of that size pass.
        EXPECT_NEAR(fp / s, 1.0, 0.001);
        // An interpolant would have 44 knots; fewer than 20 show that the errors were smoothed
        // away.
        EXPECT_LT(curve.n, m / 2);
        e02dcc(Xel_Cold, m, x.data(), m, x.data(), grid.data(), 2 * m * s, m + 4, m + 4, &fp, &surface_history,
               &surface, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(fp / (2 * m * s), 1.0, 0.001);
        EXPECT_LT(surface.nx, m / 2);
    }
}

// Frequencies around 10 MHz known to 1e-5 Hz, and heights above the centre of the earth known to a micrometre. What is
// asked of the last values is hidden by rounding errors: they are interpolated.
TEST(Fits, SmoothValuesFarFromZero)
{
    const struct {
        double level, wave, noise, asked;
        bool interpolates;
    } cases[] = {
        {1e7, 1e-2, 1e-5, 1, false}, {6.4e6, 1e-2, 1e-6, 1, false}, {1e8, 1, 1e-6, 0.1, true}, {0, 0, 1, 1e-15, true}};
    constexpr Integer m = 60;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.level);
        std::vector<double> x(m), y(m), grid;
        for (int i = 0; i < m; ++i) {
            x[i] = i;
            y[i] = c.level + c.wave * std::sin(0.1 * i) + c.noise * std::sin(1000.0 * i);
        }
        for (int i = 0; i < m; ++i)
            for (int j = 0; j < m; ++j) grid.push_back(y[i] + c.noise * std::sin(777.0 * j * i));
        // The third case asks for residuals of 1e-6 * 0.1 = 1e-7 near 1e8, where neighbouring
        // doubles are 1.5e-8 apart. The fourth asks for 1e-15 on values around 1, only a few units
        // of rounding.
        const double square = std::pow(c.noise * c.asked, 2), s = m * square, grid_s = m * s;
        Spline curve;
        xel::test::Surface surface;
        Warm curve_history, surface_history;
        double fp;
        ErrorRecord fail;
        e02bec(Xel_Cold, m, x.data(), y.data(), nullptr, s, m + 4, &fp, &curve_history, &curve, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // Only an upper bound, since an interpolant may leave far less than s.
        EXPECT_LT(fp, 1.001 * s);
        // Interpolation takes 64 knots and smoothing far fewer, so 30 tells them apart.
        EXPECT_EQ(curve.n > m / 2, c.interpolates);
        e02dcc(Xel_Cold, m, x.data(), m, x.data(), grid.data(), grid_s, m + 4, m + 4, &fp, &surface_history, &surface,
               &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LT(fp, 1.001 * grid_s);
        EXPECT_EQ(surface.nx > m / 2, c.interpolates);
    }
}

TEST_F(SmoothingSplines, TellWhatKeepsThemFromIt)
{
    EXPECT_EQ(fit(Xel_Warm, 100.0), XE_ENUMTYPE_WARM);
    // Interpolation needs m + 4 knots, and the room is one short.
    EXPECT_EQ(fit(Xel_Cold, 0.0, m + 3), XE_SF_D_K_CONS);
    // This fit runs out of room but leaves its spline behind, so the warm starts below get as far
    // as the checks of the data.
    EXPECT_EQ(fit(Xel_Cold, 100.0, 8), XE_NUM_KNOTS_1D_GT);
    EXPECT_NEAR(squares(), fp, 1e-9 * fp);  // of the best cubic
    // A weight of zero is refused here, while the scattered points may have some.
    weights[7] = 0;
    EXPECT_EQ(fit(Xel_Warm, 100.0), XE_WEIGHTS_NOT_POSITIVE);
    weights[7] = 1;
    x[9] = x[8];
    EXPECT_EQ(fit(Xel_Warm, 100.0), XE_NOT_STRICTLY_INCREASING);
    // The midpoint puts the abscissae back in order, so only the next change can be at fault.
    x[9] = 0.5 * (x[8] + x[10]);
    x.back() = 1e200;  // the coefficients are out of range
    EXPECT_EQ(fit(Xel_Warm, 0.0), XE_SPLINE_COEFF_CONV);
}

TEST(Fits, WeighAllPointsAlikeWithoutWeights)
{
    constexpr Integer m = 40;
    double x[m], y[m], f[m], sums[2][4], series[2];
    for (int i = 0; i < m; ++i) x[i] = i, y[i] = std::fmod(i * 0.57, 1.0), f[i] = std::sin(0.2 * i * i);
    const std::vector<double> ones(m, 1.0);
    for (const bool given : {false, true}) {
        const double* const weights = given ? ones.data() : nullptr;
        // Each round fills its own row: the sums of the fit with given knots, the smoothing
        // spline, the polynomial and the surface.
        double* const sum = sums[given];
        ErrorRecord fail;
        Spline with_knots, smooth;
        Warm warm;
        // Only e02bac needs its knots beforehand; the smoothing fits place their own.
        with_knots.set_knots({10, 20, 30});
        e02bac(m, x, f, weights, &sum[0], &with_knots, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        e02bec(Xel_Cold, m, x, f, weights, 2.0, m + 4, &sum[1], &warm, &smooth, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        e02adc(m, 1, 1, x, f, weights, series, &sum[2], &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        xel::test::Surface surface;
        double history;
        Integer rank;
        e02ddc(Xel_Cold, m, x, y, f, weights, 10.0, 12, 12, &sum[3], &rank, &history, &surface, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
    }
    // Multiplying by 1 changes no bit, so the sums must agree exactly and not just closely.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(sums[0][i], sums[1][i]) << i;
}

}  // namespace
