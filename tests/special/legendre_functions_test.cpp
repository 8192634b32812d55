// The associated Legendre functions: their ends and what they refuse.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/s22.h"
#include "xel/s22.h"

using xel::test::ErrorRecord;

// Checks the Legendre routine, which fills p[0] to p[nl] with the degrees 0 to nl of one order m.
// Accepted calls are compared with exact values at the ends of the interval and simple closed
// forms inside it; refused calls must give a code and message and leave the output alone. The last
// test calls the worker directly and reads the message it prints.
TEST(LegendreFunctions, FillAllDegreesUpToTheEndsOfTheInterval)
{
    ErrorRecord fail;
    std::vector<double> p(101, -7.0);
    s22aac(1, -1.0, 0, 100, p.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (int n = 0; n <= 100; ++n) EXPECT_EQ(p[n], n % 2 == 0 ? 1.0 : -1.0);

    s22aac(1, 0.6, 1, 2, p.data(), &fail);  // without the factor (-1)^m
    EXPECT_EQ(p[0], 0.0);
    EXPECT_DOUBLE_EQ(p[1], 0.8);
    EXPECT_DOUBLE_EQ(p[2], 3 * 0.6 * 0.8);

    // At x = 1 a nonzero order makes each degree vanish. For m = -27, nl = 28 is the largest
    // allowed, 55 - 27, and entry 29 shows that the writing stops there.
    for (Integer m : {1, -27}) {
        p.assign(101, -7.0);
        s22aac(2, 1.0, m, 28, p.data(), &fail);
        EXPECT_TRUE(std::all_of(p.begin(), p.begin() + 29, [](double v) { return v == 0.0; }));
        EXPECT_EQ(p[29], -7.0);
    }
    s22aac(1, 0.3, 5, 2, p.data(), &fail);  // fewer degrees than the order
    EXPECT_EQ(p[2], 0.0);
    EXPECT_EQ(p[3], 0.0);
}

TEST(LegendreFunctions, RefuseArgumentsOutOfRange)
{
    // The extremes guard the integer arithmetic: abs(least) does not fit in Integer, and neither
    // does greatest + 1, so a check written as nl + abs(m) <= 55 would overflow.
    constexpr Integer least = std::numeric_limits<Integer>::min(), greatest = std::numeric_limits<Integer>::max();
    // Rows with two faults fix which is reported first: x before mode, mode before nl, nl before
    // m.
    const struct {
        Integer mode;
        double x;
        Integer m, nl, code;
        const char* says;
    } cases[] = {
        {3, 1.5, 0, 1, XE_REAL, "x = 1.5.\n  Constraint: abs(x) <= 1.0."},
        {1, NAN, 0, 1, XE_REAL, "Constraint: abs(x) <= 1.0."},
        {3, 0.5, 0, -1, XE_INT, "mode = 3.\n  Constraint: mode = 1 or 2."},
        {1, 0.5, 28, -1, XE_INT, "nl = -1."},
        {1, 0.5, -28, 1, XE_INT, "m = -28.\n  Constraint: abs(m) <= 27."},
        {1, 0.5, least, 1, XE_INT, "m = -2147483648."},
        {1, 0.5, 0, 101, XE_INT_2, "m = 0, nl = 101.\n  Constraint: nl <= 100 when m = 0."},
        {1, 0.5, 27, 29, XE_INT_2, "m = 27, nl = 29.\n  Constraint: nl <= 55 - ABS(m) when m != 0."},
        {1, 0.5, 1, greatest, XE_INT_2, "nl = 2147483647."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        double p = -7.0;
        s22aac(c.mode, c.x, c.m, c.nl, &p, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(p, -7.0);
    }
}

TEST(LegendreFunctions, WorkerPrintsTheSizeOfItsArgument)
{
    double p;
    // With -1 on entry the worker prints its message, which the capture below relies on.
    Integer ifail = -1;
    testing::internal::CaptureStdout();
    s22aaf_f(1, -2.0, 0, 0, &p, &ifail);
    std::fflush(stdout);
    const std::string text = testing::internal::GetCapturedStdout();
    // The argument was -2, but the message shows its size, 2.
    EXPECT_NE(text.find("abs(X) =   2.00000e+00"), std::string::npos) << text;
}
