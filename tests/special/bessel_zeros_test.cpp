// The zeros of Bessel functions: what is refused, and how zeros lie.
#include <gtest/gtest.h>

#include <cmath>

#include "support/error_record.hpp"
#include "xel/internal/s17.h"

using xel::test::ErrorRecord;

TEST(BesselZeros, ReportTheFirstFaultAndLeaveTheResultAlone)
{
    const struct {
        double a;
        Integer n, mode;
        double rel;
        Integer code;
        const char* says;
    } cases[] = {
        {-1.0, 0, 0, 0.0, XE_REAL, "a = -1.\n  Constraint: a >= 0.0."},
        {NAN, 1, 1, 1e-10, XE_REAL, "Constraint: a >= 0.0."},
        {100001.0, 1, 1, 1e-10, XE_REAL, "Constraint: a <= 100000.0."},
        {0.0, 0, 0, 0.0, XE_INT, "n = 0.\n  Constraint: n >= 1."},
        {0.0, 1, 5, 0.0, XE_INT, "mode = 5.\n  Constraint: 1 <= mode <= 4."},
        {0.0, 1, 4, 0.0, XE_REAL, "rel = 0.\n  Constraint: rel > 0."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        double x = -7.0;
        s17alc(c.a, c.n, c.mode, c.rel, &x, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(fail.errnum, 1);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(x, -7.0);
    }
}

// Between two zeros of J lies one of Y, one of J' and one of Y', in an order that none may break by skipping a zero:
// j' < y < y' < j.
TEST(BesselZeros, Interlace)
{
    constexpr Integer n = 60;
    for (double a : {1e-9, 0.01, 0.6, 2.9, 7.3, 19.5, 20.0, 333.0, 1e5}) {
        SCOPED_TRACE(a);
        double zeros[4][n];
        for (Integer mode = 1; mode <= 4; ++mode) {
            ErrorRecord fail;
            s17alc(a, n, mode, 1e-14, zeros[mode - 1], &fail);
            ASSERT_EQ(fail.code, XE_NOERROR);
        }
        const auto& [j, y, j_derivative, y_derivative] = zeros;
        double last = 0.0;
        for (int s = 0; s < n; ++s) {
            EXPECT_LT(last, j_derivative[s]);
            EXPECT_LT(j_derivative[s], y[s]);
            EXPECT_LT(y[s], y_derivative[s]);
            EXPECT_LT(y_derivative[s], j[s]);
            last = j[s];
        }
    }
}
