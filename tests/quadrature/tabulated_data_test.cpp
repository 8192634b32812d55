// The integral of a table of values.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "xel/d01.h"

using xel::test::ErrorRecord;

namespace {

// Integrates tables of values with d01gac and checks the answer, the error estimate and the
// refusals. Constructing an Integral makes the call at once, and the tests then read what it left.
// Both numbers start at -7, so the zeros expected after a refusal must have been written by the
// call. The tables mostly come from applying a function to the abscissae, which keeps x and y the
// same length.
struct Integral {
    double ans = -7.0, er = -7.0;
    ErrorRecord fail;

    Integral(const std::vector<double>& x, const std::vector<double>& y)
    {
        d01gac(static_cast<Integer>(x.size()), x.data(), y.data(), &ans, &er, &fail);
    }
};

template <class Function>
std::vector<double> values(const std::vector<double>& x, Function f)
{
    std::vector<double> y(x.size());
    std::transform(x.begin(), x.end(), y.begin(), f);
    return y;
}

}  // namespace

TEST(TabulatedData, PolynomialsAreIntegratedExactly)
{
    const std::vector<double> uneven = {-1, -0.8, 0.1, 0.25, 1, 1.5, 1.6, 2};
    for (std::size_t n = 4; n <= uneven.size(); ++n) {
        // Four points determine a cubic, so degree 3 is the limit there. From five points on, the
        // answer is exact for degree 4 too.
        for (int degree = 0; degree <= (n == 4 ? 3 : 4); ++degree) {
            SCOPED_TRACE(testing::Message() << n << " points, degree " << degree);
            std::vector<double> x(uneven.begin(), uneven.begin() + n);
            const auto power = [&](double t) { return std::pow(t, degree); };
            const double exact = (std::pow(x.back(), degree + 1) - std::pow(x.front(), degree + 1)) / (degree + 1);
            EXPECT_NEAR(Integral(x, values(x, power)).ans, exact, 1e-14);
            // Descending abscissae are accepted and turn the sign of the integral. The values are
            // computed again from the reversed points, so the pairs still match.
            std::reverse(x.begin(), x.end());
            const Integral downwards(x, values(x, power));
            EXPECT_NEAR(downwards.ans, -exact, 1e-14);
            // The estimate vanishes up to degree 3 and becomes visible at degree 4, even though
            // the answer is exact in both cases.
            EXPECT_EQ(std::abs(downwards.er) > 1e-14, degree == 4);
        }
    }
}

TEST(TabulatedData, TheErrorIsEstimated)
{
    std::vector<double> x;
    // The spacing grows from 3/1600, about 0.0019, to 3 * 79/1600, about 0.148, and the last point
    // is exactly 3.
    for (int i = 0; i <= 40; ++i) x.push_back(3.0 * i * i / 1600);
    const Integral r(x, values(x, [](double t) { return std::exp(t); }));
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_GT(std::abs(r.er), 1e-7);
    // The answer has to be at least ten times closer to e^3 - 1 than the estimate says.
    EXPECT_NEAR(r.ans, std::expm1(3.0), 0.1 * std::abs(r.er));
}

TEST(TabulatedData, TheScaleDoesNotMatter)
{
    const std::vector<double> x = {0, 1, 1.5, 3, 4, 4.5}, y = {1, 3, -2, 0.5, 8, 2};
    const Integral expected(x, y);
    // Products of two spacings would underflow at 2^-540 and overflow at 2^540. At 2^-1040 the
    // abscissae themselves are subnormal, yet still exact because they need so few bits. Scaling
    // by a power of two therefore permits exact comparison below.
    for (const int exponent : {-1040, -540, 540, 1000}) {
        SCOPED_TRACE(exponent);
        const Integral r(values(x, [&](double t) { return std::ldexp(t, exponent); }), y);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_EQ(r.ans, std::ldexp(expected.ans, exponent));
        EXPECT_EQ(r.er, std::ldexp(expected.er, exponent));
    }
}

TEST(TabulatedData, RefusesWhatHasNoIntegral)
{
    constexpr double none = std::numeric_limits<double>::quiet_NaN();
    // The first two points set the direction, so 3, 2, 1, 4 fails as not decreasing. A NaN
    // abscissa fails the ordering too. In the last row the abscissae are fine but the integral,
    // 5e308, exceeds the largest double.
    const struct {
        std::vector<double> x, y;
        Integer code;
        const char* says;
    } cases[] = {
        {{0, 1, 2}, {1, 1, 1}, XE_INT_ARG_LT, "n must not be less than 4: n = 3."},
        {{2, 2, 3, 4}, {1, 1, 1, 1}, XE_QUAD_FIRST_TWO_PTS_EQL, "x[0] = 2, x[1] = 2."},
        {{0, 1, 1, 2}, {1, 1, 1, 1}, XE_NOT_STRICTLY_INCREASING, "x[1] = 1, x[2] = 1."},
        {{3, 2, 1, 4}, {1, 1, 1, 1}, XE_NOT_STRICTLY_DECREASING, "x[2] = 1, x[3] = 4."},
        {{0, 1, 2, none}, {1, 1, 1, 1}, XE_NOT_STRICTLY_INCREASING, "x[2] = 2, x[3] = nan."},
        {{0, 1, 2, 5}, {1, 1, none, 1}, XE_QUAD_BAD_SUBDIV, "2.0000000e+00,  2.0000000e+00"},
        {{0, 1, 2, 5}, {1e308, 1e308, 1e308, 1e308}, XE_QUAD_BAD_SUBDIV, "0.0000000e+00,  5.0000000e+00"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        const Integral r(c.x, c.y);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        // Refused arguments leave zeros in both results; for a bad subdivision the test leaves
        // them open.
        if (c.code != XE_QUAD_BAD_SUBDIV) {
            EXPECT_EQ(r.ans, 0.0);
            EXPECT_EQ(r.er, 0.0);
        }
    }
}
