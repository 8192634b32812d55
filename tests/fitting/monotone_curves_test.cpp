// Piecewise cubics that rise and fall with the data.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "xel/e01.h"

using xel::test::ErrorRecord;

namespace {

// A published problem: F. N. Fritsch and R. E. Carlson's data from a radiochemical experiment, which ordinary splines
// overshoot.
const double x[] = {7.99, 8.09, 8.19, 8.7, 9.2, 10, 12, 15, 20};
const double f[] = {0, 2.76429e-5, 4.37498e-2, 0.169183, 0.469428, 0.943740, 0.998636, 0.999919, 0.999994};
// Both data sets and the slopes have this length; the loops over intervals stop one earlier.
constexpr Integer n = 9;

TEST(MonotoneCurves, NeverLeaveTheDirectionOfTheData)
{
    // Falls, stays level, turns at 1 and at 9, and has a second level stretch at 8.
    const double valley[] = {5, 3, 3, 1, 2, 8, 8, 9, 0};
    for (const double* const data : {f, valley}) {
        double d[n];
        ErrorRecord fail;
        e01bec(n, x, data, d, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        for (int i = 0; i + 1 < n; ++i) {
            double previous = data[i];
            // 1/64 is exact in binary, so share reaches 1 exactly and the right end of each
            // interval is tested too.
            for (double share = 0.0; share <= 1.0; share += 1.0 / 64) {
                const double p = x[i] + share * (x[i + 1] - x[i]);
                double value, slope;
                e01bgc(n, x, data, d, 1, &p, &value, &slope, &fail);
                // A step against the data makes the product negative. On a level stretch it is
                // zero whatever the curve does, which is why the values are compared exactly
                // there.
                EXPECT_GE((value - previous) * (data[i + 1] - data[i]), -1e-14) << p;
                if (data[i + 1] == data[i]) {
                    EXPECT_EQ(value, data[i]);
                }
                previous = value;
            }
        }
    }
}

TEST(MonotoneCurves, HaveTheValuesSlopesAndIntegralsOfTheirCubic)
{
    // With the slopes of a cubic, the curve is this cubic, between the ends and beyond them.
    const auto cubic = [](double t) { return 1 + t * (2 + t * (-3 + 0.5 * t)); };
    const auto slope = [](double t) { return 2 + t * (-6 + 1.5 * t); };
    const auto primitive = [](double t) { return t * (1 + t * (1 + t * (-1 + 0.125 * t))); };
    const double knots[] = {-1, 0.5, 0.7, 2, 3};
    double values[5], slopes[5];
    // Values and slopes at both ends fix the cubic on an interval, so e01bec isn't needed here.
    for (int i = 0; i < 5; ++i) values[i] = cubic(knots[i]), slopes[i] = slope(knots[i]);

    // The points are in no order and include knots and both ends. In the second set only 1 lies
    // within [-1, 3].
    const std::vector<double> points = {-1, 3, 0.6, 2.5, 0.7, -0.4, 0.5, 2}, outside = {-1.5, 1, 4};
    for (const auto& px : {points, outside}) {
        const Integer m = static_cast<Integer>(px.size());
        std::vector<double> pf(m), pd(m), same(m);
        ErrorRecord fail;
        e01bgc(5, knots, values, slopes, m, px.data(), pf.data(), pd.data(), &fail);
        // Leaving the interval is a warning, not a failure: the results are still written and are
        // checked below.
        EXPECT_EQ(fail.code, px == outside ? XW_EXTRAPOLATE : XE_NOERROR);
        e01bfc(5, knots, values, slopes, m, px.data(), same.data(), &fail);
        EXPECT_EQ(pf, same);
        for (int j = 0; j < m; ++j) {
            EXPECT_NEAR(pf[j], cubic(px[j]), 1e-13);
            EXPECT_NEAR(pd[j], slope(px[j]), 1e-13);
            // Every pair occurs, also with equal limits, which must give zero, and with reversed
            // ones, which must change the sign.
            for (const double b : px) {
                double integral;
                e01bhc(5, knots, values, slopes, px[j], b, &integral, &fail);
                EXPECT_NEAR(integral, primitive(b) - primitive(px[j]), 1e-13) << px[j] << " to " << b;
                const bool inside = std::min(px[j], b) >= -1 && std::max(px[j], b) <= 3;
                EXPECT_EQ(fail.code, inside ? XE_NOERROR : XW_INTERVAL_EXTRAPOLATE);
            }
        }
    }
}

TEST(MonotoneCurves, HaveTheSameShapeInEveryUnit)
{
    // In multiples of the unit, the curve is u * u: 2.25 with slope 3 at 1.5, and an integral of
    // (3.375 - 0.125) / 3 = 13/12 from 0.5 to 1.5.
    const double unit = 1e-150, t[] = {0, unit, 2 * unit}, f[] = {0, 1, 4}, px = 1.5 * unit,
                 slopes[] = {0, 2 / unit, 4 / unit};
    double pf, pd, integral;
    ErrorRecord fail;
    e01bgc(3, t, f, slopes, 1, &px, &pf, &pd, &fail);
    EXPECT_NEAR(pf, 2.25, 1e-14);
    EXPECT_NEAR(pd * unit, 3.0, 1e-14);
    e01bhc(3, t, f, slopes, 0.5 * unit, 1.5 * unit, &integral, &fail);
    EXPECT_NEAR(integral / unit, 13.0 / 12, 1e-14);
}

TEST(MonotoneCurves, LimitTheSlopesAtTheEnds)
{
    const double t[] = {0, 1, 2}, rise_and_fall[] = {0, 1, -9}, line[] = {1, 3, 5}, uneven[] = {0, 1, 4, 5},
                 steeper[] = {0, 1, 7, 8};
    double d[3], inner[4];
    ErrorRecord fail;
    e01bec(3, t, rise_and_fall, d, &fail);  // the parabola's slope would be 6.5
    // The first secant has slope 1, and an end slope may be three times that at most.
    EXPECT_EQ(d[0], 3.0);
    // The secants 1 and -10 differ in sign, so the curve is level at the turning point.
    EXPECT_EQ(d[1], 0.0);
    // (3 * -10 - 1) / 2 = -15.5 is the parabola's slope, which stays because it is within three
    // times -10.
    EXPECT_EQ(d[2], -15.5);
    e01bec(3, t, line, d, &fail);
    for (const double slope : d) EXPECT_DOUBLE_EQ(slope, 2.0);
    // Two points leave just the straight line, with its slope at both ends.
    e01bec(2, t, line, d, &fail);
    EXPECT_EQ(d[1], 2.0);
    // The steps are 1, 3, 1 and the secants 1, 2, 1. The weights at the second point are 2 * 3 + 1
    // = 7 and 3 + 2 * 1 = 5, and the third mirrors it.
    e01bec(4, uneven, steeper, inner, &fail);  // harmonic means: 1 / (7/12 / 1 + 5/12 / 2)
    EXPECT_DOUBLE_EQ(inner[1], 24.0 / 19);
    EXPECT_DOUBLE_EQ(inner[2], 24.0 / 19);
}

TEST(MonotoneCurves, RefusePointsThatDontRise)
{
    for (const Integer count : {3, 40}) {
        std::vector<double> t(count), slopes(count);
        std::iota(t.begin(), t.end(), 0.0);
        // Only the last pair is wrong, so the check has to reach the end of a long array as well
        // as a short one.
        t[count - 1] = t[count - 2];
        ErrorRecord fail;
        e01bec(count, t.data(), t.data(), slopes.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOT_MONOTONIC);
        // r is the index, from zero, of the later point of the pair: 2 for three points, 39 for
        // forty.
        EXPECT_TRUE(fail.says(("r = " + std::to_string(count - 1)).c_str())) << fail.message;
    }
}

}  // namespace
