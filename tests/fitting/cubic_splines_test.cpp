// Cubic splines with given knots, through given points, and what can be asked of them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "fitting/spline.hpp"
#include "xel/e01.h"

using xel::test::ErrorRecord;
using xel::test::Spline;

namespace {

// Builds cubic splines by interpolation and by weighted least squares, and checks their values,
// derivatives and integrals against formulas known in closed form. e01bac chooses the knots
// itself, whereas e02bac needs the interior ones from set_knots first. Either one fills a Spline,
// which the evaluating calls then read, so these may only follow a successful fit. In lamda the
// first four entries belong to the left end, and the interior knots start at index 4.
double cubic(double x) { return 2.0 + x * (-1.0 + x * (0.5 + 0.25 * x)); }

TEST(CubicSplines, ReproduceACubicWithItsDerivativesAndIntegral)
{
    // Four points determine one cubic without interior knots; the larger counts need several
    // pieces that must all be the same cubic.
    for (const Integer m : {4, 5, 12}) {
        std::vector<double> x, y;
        // The term in i * i makes the steps uneven: -1, -0.69, -0.36 and so on.
        for (Integer i = 0; i < m; ++i) x.push_back(-1.0 + 0.3 * i + 0.01 * i * i), y.push_back(cubic(x.back()));
        Spline spline;
        ErrorRecord fail;
        e01bac(m, x.data(), y.data(), &spline, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        // n counts knots, not coefficients: m cubic B-splines need m + 4 of them.
        EXPECT_EQ(spline.n, m + 4);
        const double a = x.front(), b = x.back();
        for (double t = a; t <= b; t += 0.07) {
            double s[4];
            e02bcc(Xel_RightDerivs, t, s, &spline, &fail);
            // s[k] is the derivative of order k, with the value itself at 0. The third is
            // constant: 6 * 0.25 = 1.5.
            const double expected[] = {cubic(t), -1.0 + t * (1.0 + 0.75 * t), 1.0 + 1.5 * t, 1.5};
            for (int k = 0; k < 4; ++k) EXPECT_NEAR(s[k], expected[k], 1e-10) << "derivative " << k << " at " << t;
            EXPECT_NEAR(spline(t), cubic(t), 1e-13);
        }
        double integral = 0.0;
        e02bdc(&spline, &integral, &fail);
        const auto primitive = [](double t) { return t * (2.0 + t * (-0.5 + t * (1.0 / 6 + t / 16))); };
        EXPECT_NEAR(integral, primitive(b) - primitive(a), 1e-13);
    }
}

TEST(CubicSplines, HaveTheSameShapeInEveryUnit)
{
    for (const double unit : {1e-250, 1e250}) {
        // The data are squares, so halfway between 1 and 4 the curve has 1.5 * 1.5 = 2.25. The
        // cube of either unit is out of range for a double, so the shape survives only if
        // distances enter as ratios.
        const double x[] = {0, unit, 2 * unit, 3 * unit, 4 * unit}, y[] = {0, 1e-100, 4e-100, 9e-100, 16e-100};
        Spline spline;
        ErrorRecord fail;
        e01bac(5, x, y, &spline, &fail);
        EXPECT_NEAR(spline(1.5 * unit) / 1e-100, 2.25, 1e-13);
    }
}

TEST(CubicSplines, TakeTheAskedSideOfAKnot)
{
    // (x-1)^3 on the right of 1, nothing on its left; at 2 a jump, since four knots fall together there.
    const double x[] = {0, 0.2, 0.5, 0.8, 1.2, 1.4, 1.6, 1.9, 2, 2.3, 2.6, 2.8, 3};
    double y[13], weights[13], squares, left[4], right[4];
    for (int i = 0; i < 13; ++i) y[i] = x[i] >= 2 ? 5.0 : std::pow(std::max(x[i] - 1, 0.0), 3), weights[i] = 1 + i % 3;
    Spline spline;
    spline.set_knots({1, 2, 2, 2, 2});
    ErrorRecord fail;
    e02bac(13, x, y, weights, &squares, &spline, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    // The data themselves are such a spline, so only rounding is left over.
    EXPECT_LT(squares, 1e-25);
    e02bcc(Xel_LeftDerivs, 1.0, left, &spline, &fail);
    e02bcc(Xel_RightDerivs, 1.0, right, &spline, &fail);
    // A simple knot lets only the third derivative jump, here from 0 to 3! = 6.
    EXPECT_NEAR(left[3], 0.0, 1e-10);
    EXPECT_NEAR(right[3], 6.0, 1e-10);
    e02bcc(Xel_LeftDerivs, 2.0, left, &spline, &fail);
    e02bcc(Xel_RightDerivs, 2.0, right, &spline, &fail);
    // Left of 2 the cubic (x-1)^3 still holds, with value 1 and slope 3.
    EXPECT_NEAR(left[0], 1.0, 1e-12);
    EXPECT_NEAR(left[1], 3.0, 1e-10);
    EXPECT_NEAR(right[0], 5.0, 1e-12);
    // A plain evaluation at a knot takes the right side. The last knot has nothing to its right,
    // so there the last piece gives the value.
    EXPECT_NEAR(spline(2.0), 5.0, 1e-12);
    EXPECT_NEAR(spline(3.0), 5.0, 1e-12);

    e02bcc(7, 1.5, right, &spline, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);  // any side, where there is no knot
    e02bcc(7, 1.0, right, &spline, &fail);
    EXPECT_EQ(fail.code, XE_BAD_PARAM);
    double s = 1.0;
    // The next double after the last knot is already outside; there is no tolerance, and the
    // result is cleared.
    e02bbc(std::nextafter(3.0, 4.0), &s, &spline, &fail);
    EXPECT_EQ(fail.code, XE_ABSCI_OUTSIDE_KNOT_INTVL);
    EXPECT_EQ(s, 0.0);
    // The four knots at the left end must coincide. Moving one of them spoils the spline for the
    // integral.
    spline.lamda[0] = -1.0;
    e02bdc(&spline, &s, &fail);
    EXPECT_EQ(fail.code, XE_KNOTS_CONS);
}

// The residuals of a least-squares fit are orthogonal to every cubic, and to the truncated power of each knot.
TEST(CubicSplines, FitWithOrthogonalResiduals)
{
    constexpr Integer m = 40;
    double x[m], y[m], weights[m], squares;
    for (int i = 0; i < m; ++i) x[i] = i / 2 * 0.1, y[i] = std::sin(37.0 * i), weights[i] = 1 + i % 4;  // in pairs
    Spline spline;
    // These become lamda[4] to lamda[7], with 0.9 at both 5 and 6.
    spline.set_knots({0.5, 0.9, 0.9, 1.6});
    ErrorRecord fail;
    e02bac(m, x, y, weights, &squares, &spline, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR);
    double sum = 0.0, products[7] = {};
    for (int i = 0; i < m; ++i) {
        const double residual = weights[i] * (y[i] - spline(x[i])), r = residual * weights[i];
        sum += residual * residual;
        for (int k = 0; k < 4; ++k) products[k] += r * std::pow(x[i], k);
        // Takes lamda[4], lamda[6] and lamda[7], so the double knot is tested once.
        for (int k = 0; k < 3; ++k)
            products[4 + k] += r * std::pow(std::max(x[i] - spline.lamda[k == 0 ? 4 : k + 5], 0.0), 3);
    }
    // squares is the weighted sum itself, without a root or a divisor.
    EXPECT_NEAR(squares, sum, 1e-11 * sum);
    for (const double product : products) EXPECT_NEAR(product, 0.0, 1e-10);
}

TEST(CubicSplines, RefuseKnotsThatTheDataDontDetermine)
{
    // equal has only five distinct abscissae, while two interior knots ask for 2 + 4 = 6
    // coefficients.
    const double x[] = {0, 1, 2, 3, 4, 5, 6, 7}, equal[] = {0, 1, 2, 3, 3, 3, 3, 7},
                 falling[] = {0, 1, 2, 3, 2, 5, 6, 7};
    const double tenths[] = {0, 0.1, 0.6, 0.7, 0.8, 0.9, 1, 1.1}, merged[] = {0, 0.1, 0.2, 0.3, 3 * 0.1, 0.6, 0.7, 0.8},
                 close[] = {0, 0.1, 0.2, 0.3, 0.3 + 1e-9, 0.6, 0.7, 0.8};
    const double ones[] = {1, 1, 1, 1, 1, 1, 1, 1}, zero[] = {1, 1, 1, 0, 1, 1, 1, 1};
    // XE_SW_COND_FAIL means that there are enough points, but in the wrong places: each B-spline
    // needs a point of its own inside its support. With knots 0.1, 0.2 and 0.3, the first three
    // splines share the single point 0.
    const struct {
        const double *x, *weights;
        std::initializer_list<double> knots;
        Integer code;
    } cases[] = {
        {x, ones, {1.5, 4.5}, XE_NOERROR},
        {x, ones, {2, 3, 4, 5}, XE_NOERROR},
        {x, ones, {0}, XE_KNOTS_OUTSIDE_DATA_INTVL},
        {x, ones, {5, 2}, XE_NOT_INCREASING},
        {x, zero, {3}, XE_WEIGHTS_NOT_POSITIVE},
        {falling, ones, {3}, XE_NOT_INCREASING},
        {equal, ones, {2, 4}, XE_KNOTS_DISTINCT_ABSCI_CONS},
        {x, ones, {3, 3, 3, 3}, XE_SW_COND_FAIL},
        {x, ones, {0.1, 0.2, 0.3}, XE_SW_COND_FAIL},
        {x, ones, {6.7, 6.8, 6.9}, XE_SW_COND_FAIL},
        {tenths, ones, {0.2, 0.4, 3 * 0.2, 0.8}, XE_SW_COND_FAIL},  // 0.6 isn't below the third knot
        {merged, ones, {0.25, 0.35, 0.5, 0.65}, XE_SW_COND_FAIL},   // 0.3 counts once
        {close, ones, {0.25, 0.35, 0.5, 0.65}, XE_NOERROR},
    };
    for (const auto& c : cases) {
        Spline spline;
        spline.set_knots(c.knots);
        double squares;
        ErrorRecord fail;
        e02bac(8, c.x, x, c.weights, &squares, &spline, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        // A null c is the sign of a failed fit, and no refused case may leave coefficients behind.
        EXPECT_EQ(spline.c == nullptr, c.code != XE_NOERROR);
    }
    Spline spline;
    ErrorRecord fail;
    // Interpolation can't accept a repeated abscissa, though the least-squares fit can.
    e01bac(8, equal, x, &spline, &fail);
    EXPECT_EQ(fail.code, XE_NOT_STRICTLY_INCREASING);
}

TEST(CubicSplines, HaveNoValuesAfterAFailedFit)
{
    double knots[] = {0, 0, 0, 0, 1, 1, 1, 1}, s[4];
    ErrorRecord fail;
    // The second record lacks both arrays and the message names lamda, so that one is looked at
    // first.
    for (const auto& [lamda, missing] : {std::pair{knots, "spline.c"}, {nullptr, "spline.lamda"}}) {
        const Xel_Spline spline = {8, lamda, nullptr, 0, 0};
        e02bbc(0.5, s, &spline, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
        EXPECT_TRUE(fail.says(missing)) << fail.message;
        e02bcc(Xel_LeftDerivs, 0.5, s, &spline, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
        e02bdc(&spline, s, &fail);
        EXPECT_EQ(fail.code, XE_NULL_ARRAY);
    }
}

}  // namespace
