// Bicubic smoothing splines for scattered points.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "fitting/minimum_norm.hpp"
#include "fitting/spline.hpp"

using xel::test::ErrorRecord;
using xel::test::Surface;

namespace {

// Fits bicubic splines to weighted scattered points with e02ddc and checks them by adding up the
// weighted squares again from the spline's own values. The points, the spline and what a fit
// returns are shared fields: scatter() appends to them, fit() hands them over and squares() reads
// them. A warm start goes on from what the previous fit left there, so the order of the fits
// matters within a test. One test needs no points and solves a small system with fewer independent
// equations than unknowns.
struct ScatteredSurfaces : testing::Test {
    std::vector<double> x, y, f, weights;
    Surface spline;
    ErrorRecord fail;
    double fp = -1, warm = 0;
    Integer rank = -1;

    // Points of a low-discrepancy sequence, in a rectangle longer in one direction.
    void scatter(int m, double length_x, double length_y, double (*function)(double, double))
    {
        for (int i = 1; i <= m; ++i) {
            x.push_back(length_x * std::fmod(i * 0.7548776662466927, 1.0));
            y.push_back(length_y * std::fmod(i * 0.5698402909980532, 1.0));
            f.push_back(function(x.back(), y.back()));
            // The weights run 2, 1, 0, 1, 2, 0 and so on, so a third of the points must not count.
            weights.push_back(i % 3 == 0 ? 0 : 1 + i % 2);
        }
    }
    Integer fit(Integer start, double s, Integer nxest = 40, Integer nyest = 40)
    {
        e02ddc(start, static_cast<Integer>(x.size()), x.data(), y.data(), f.data(), weights.data(), s, nxest, nyest,
               &fp, &rank, &warm, &spline, &fail);
        return fail.code;
    }
    double squares() const
    {
        double sum = 0.0;
        for (std::size_t i = 0; i < x.size(); ++i) sum += std::pow(weights[i] * (f[i] - spline(x[i], y[i])), 2);
        return sum;
    }
};

double hills(double x, double y) { return std::sin(2 * x) * std::cos(3 * y) + 0.02 * std::sin(1000 * x + 777 * y); }

TEST_F(ScatteredSurfaces, MeetTheirConditionFromWhicheverKnotsTheyStart)
{
    for (const bool wide : {true, false}) {
        x.clear(), y.clear(), f.clear(), weights.clear();
        scatter(900, wide ? 4 : 1, wide ? 1 : 4, hills);
        Surface fitted;
        // Swapping the bare records hands the arrays of the last round to fitted, which frees
        // them, and lets the cold start begin with an empty record. Surface itself can't be
        // copied.
        std::swap(static_cast<Xel_2dSpline&>(fitted), static_cast<Xel_2dSpline&>(spline));
        Integer start = Xel_Cold;
        for (const double s : {20.0, 5.0, 0.5}) {
            ASSERT_EQ(fit(start, s), XE_NOERROR) << fail.message;
            EXPECT_NEAR(fp, s, 0.001 * s);
            EXPECT_NEAR(squares(), fp, 1e-9 * fp);
            start = Xel_Warm;
        }
        // In each direction there are four coefficients fewer than knots.
        EXPECT_EQ(rank, (spline.nx - 4) * (spline.ny - 4));
        EXPECT_EQ(spline.nx > spline.ny, wide);
    }
}

TEST_F(ScatteredSurfaces, GoOnWithOtherRoomAndOtherData)
{
    scatter(900, 2, 2, hills);
    // Nine knots leave one in the interior of each direction, too few for this s.
    EXPECT_EQ(fit(Xel_Cold, 0.05, 9, 9), XE_NUM_KNOTS_2D_GT_SCAT);
    ASSERT_EQ(fit(Xel_Warm, 0.05), XE_NOERROR) << fail.message;
    EXPECT_NEAR(squares(), 0.05, 0.00005);
    EXPECT_EQ(fit(Xel_Warm, 0.05, 9, 9), XE_NUM_KNOTS_2D_GT_SCAT);
    // The warm start came with more knots than now have room, and ends with both directions full:
    // 9 + 9.
    EXPECT_EQ(spline.nx + spline.ny, 18);
    // The points now cover 1 to 3, while the knots are still those for 0 to 2.
    for (double& at : x) at += 1;
    ASSERT_EQ(fit(Xel_Warm, 0.5), XE_NOERROR) << fail.message;
    EXPECT_NEAR(squares(), 0.5, 0.0005);
}

TEST_F(ScatteredSurfaces, ReproduceABicubicPolynomial)
{
    const auto polynomial = [](double x, double y) { return (1 + x * x * x) * (2 - y + y * y * y); };
    scatter(60, 1, 1, polynomial);
    ASSERT_EQ(fit(Xel_Cold, 1e-12), XE_NOERROR);
    // Eight knots a direction are the fewest, with none inside: a single polynomial with 4 * 4
    // coefficients.
    EXPECT_EQ(spline.nx + spline.ny, 16);
    EXPECT_NEAR(spline(0.5, 0.4), polynomial(0.5, 0.4), 1e-6);
    EXPECT_EQ(rank, 16);
}

TEST_F(ScatteredSurfaces, LeaveWhatThePointsDontTellAsSmallAsPossible)
{
    // Nothing in the upper right corner: some coefficients don't count at all.
    scatter(1500, 2, 2, hills);
    for (std::size_t i = 0; i < x.size(); ++i)
        if (x[i] > 0.8 && y[i] > 0.8) weights[i] = 0;
    EXPECT_EQ(fit(Xel_Cold, 1e-9, 16, 16), XE_NUM_KNOTS_2D_GT_SCAT);
    EXPECT_LT(rank, (spline.nx - 4) * (spline.ny - 4));
    EXPECT_NEAR(squares(), fp, 1e-6 * fp);
    EXPECT_LT(fp, 1.0);
    // The last coefficient belongs to the empty corner, so the smallest solution makes it zero.
    EXPECT_NEAR(spline.c[(spline.nx - 4) * (spline.ny - 4) - 1], 0.0, 1e-9);
}

TEST(MinimumNorm, IsOrthogonalToWhatTheEquationsDontSee)
{
    // c1 + c2 = 2, c2 + c3 = 4, twice over: c = (0, 2, 2) + a multiple of (1, -1, 1) that vanishes.
    double r[9], z[3], row[3], r2[9], z2[3], row2[3], c[3];
    const xel::fitting::BandFactor factor = {3, 3, 1, r, z, row};
    factor.clear();
    for (int repeat = 0; repeat < 2; ++repeat) {
        double right = 2.0;
        row[0] = row[1] = 1.0;
        factor.add_row(0, 2, &right);
        right = 4.0;
        // The row is indexed by column and filled again before each call, so nothing rests on what
        // add_row() leaves in it.
        row[1] = row[2] = 1.0;
        factor.add_row(1, 3, &right);
    }
    Integer place[3];
    EXPECT_EQ(xel::fitting::solve_minimum_norm(factor, 1e-8, {3, 3, 1, r2, z2, row2}, place, c), 2);
    // (0, 2, 2) is at right angles to (1, -1, 1), since 0 - 2 + 2 = 0; any multiple added makes it
    // longer.
    const double expected[] = {0, 2, 2};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(c[i], expected[i], 1e-14);
}

TEST_F(ScatteredSurfaces, TellWhatKeepsThemFromIt)
{
    scatter(36, 1, 1, hills);  // 24 with a weight
    EXPECT_EQ(fit(Xel_Warm, 1.0), XE_ENUMTYPE_WARM);
    EXPECT_EQ(fit(Xel_Cold, 0.0), XE_REAL_ARG_LE);
    EXPECT_EQ(fit(Xel_Cold, 1e-9, 8, 8), XE_NUM_KNOTS_2D_GT_SCAT) << fail.message;
    EXPECT_EQ(fit(Xel_Warm, 100.0), XE_NOERROR);
    Surface other;
    std::swap(static_cast<Xel_2dSpline&>(other), static_cast<Xel_2dSpline&>(spline));
    // Among the first 13 points 4 had no weight already, so 9 are lost: 24 - 9 = 15, one fewer
    // than the 16 coefficients.
    std::fill_n(weights.begin(), 13, 0);  // 15 are left
    EXPECT_EQ(fit(Xel_Cold, 1.0), XE_NON_ZERO_WEIGHTS);
    EXPECT_TRUE(fail.says("= 15")) << fail.message;
    std::fill_n(weights.begin(), 13, 1);
    x.assign(36, 0.5);
    EXPECT_EQ(fit(Xel_Cold, 1.0), XE_ALL_ELEMENTS_EQUAL);
    // The swap emptied the record and no fit has succeeded since, so there is nothing to go on
    // from.
    EXPECT_EQ(fit(Xel_Warm, 1.0), XE_ENUMTYPE_WARM);
}

}  // namespace
