// The gamma functions of several arguments and their workers.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/s14.h"

using xel::test::ErrorRecord;

// Tests the polygamma functions of real and complex argument, the scaled sequences behind them and
// the incomplete gamma ratios P and Q. Tables of arguments drive the range checks and expect a
// code, a message and the value returned with it. Values are held against zeta constants,
// logarithms and the complement P + Q = 1. Workers are also called directly, where faults come
// back as integers instead of an error record.
TEST(Polygamma, ReportsPolesAndOrdersAndPowersOutOfRange)
{
    const struct {
        // At -1e20 neighbouring doubles are 16384 apart, so each is an integer and thus a pole. At
        // -1e12 + 0.5 the fraction is still held exactly, and the point lies midway between two
        // poles.
        double x;
        Integer k, code, errnum;
        const char* says;
    } cases[] = {
        {1.0, 7, XE_INT, 1, "k = 7.\n  Constraint: 0 <= k <= 6."},
        {1.0, -1, XE_INT, 1, "k = -1."},
        {0.0, 1, XE_REAL, 1, "x = 0.\n  Constraint: x must not be too close to a non-positive integer."},
        {-3.0, 2, XE_REAL, 1, "x = -3."},
        {-1e-300, 1, XE_REAL, 1, "x = -1e-300."},
        {-1e20, 1, XE_REAL, 1, "x = -1e+20."},
        {1e44, 6, XE_UNDERFLOW_LIKELY, 2, "underflow"},
        {1e-300, 3, XE_OVERFLOW_LIKELY, 3, "overflow"},
        {1e43, 6, XE_NOERROR, 0, ""},
        {-1e12 + 0.5, 6, XE_NOERROR, 0, ""},  // at once, not after 1e12 steps
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        const double value = s14aec(c.x, c.k, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_EQ(fail.errnum, c.errnum);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        // Works both ways: a refused call returns exactly 0, and an accepted one must not, even
        // for x = 1e43.
        EXPECT_EQ(value == 0.0, c.code != XE_NOERROR);
    }
}

TEST(Polygamma, OfComplexArgumentsReportsTheSame)
{
    const struct {
        Complex z;
        Integer k, code;
        const char* says;
    } cases[] = {
        {{1.0, 1.0}, 5, XE_INT, "k = 5.\n  Constraint: 0 <= k <= 4."},
        {{-2.0, 0.0}, 0, XE_COMPLEX, "z = ( -2, 0 )"},
        {{1e-200, 0.0}, 4, XE_OVERFLOW_LIKELY, "overflow"},
        {{-1e200, 1.0}, 4, XE_NOERROR, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        const Complex value = s14afc(c.z, c.k, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        // The last row succeeds and still has real part 0. Its huge real part is an integer, where
        // the fourth derivative of the cotangent in the reflection is purely imaginary, and what
        // else remains underflows.
        EXPECT_EQ(value.re, 0.0);
    }
}

TEST(Polygamma, SequencesAreScaledDerivatives)
{
    // Entry j is the derivative of order j times (-1)^(j + 1) / j!, which at x = 1 is zeta(j + 1);
    // entry 0 is -psi(1), Euler's constant.
    const double zeta[] = {0.57721566490153286, 1.6449340668482264, 1.2020569031595943, 1.0823232337111382};
    double sequence[200];
    Integer ierr;
    s14acz_f(1.0, 0, 1, 200, sequence, &ierr);
    ASSERT_EQ(ierr, 0);
    for (int j = 0; j < 4; ++j) EXPECT_NEAR(sequence[j], zeta[j], 1e-15);
    // zeta(200) exceeds 1 by about 2^-200, which is lost in a double.
    EXPECT_EQ(sequence[199], 1.0);
    // The second entry has order 2147483648, one more than Integer can hold, so the worker must
    // not form that order as an Integer.
    s14acz_f(1.0, 2147483647, 1, 2, sequence, &ierr);
    EXPECT_EQ(sequence[1], 1.0);

    // ln x - psi(x) keeps its digits where the two nearly agree.
    s14acz_f(1e9, 0, 2, 1, sequence, &ierr);
    // The value is 1/(2x) + 1/(12x^2). Subtracting psi from ln x = 20.7 in doubles would leave
    // only about five digits.
    EXPECT_DOUBLE_EQ(sequence[0], 5.0000000008333333e-10);
    s14acz_f(2.0, 0, 2, 1, sequence, &ierr);
    EXPECT_NEAR(sequence[0], 0.27036284546147815, 1e-15);

    // The first rows hold several faults and mend one at a time, which fixes the order of the
    // checks: x, n, kode, m. The second routine takes no kode, so from m on its numbers are one
    // lower; ifail is compared only in rows with kode 1.
    const struct {
        double x;
        Integer n, kode, m, ierr, ifail;
    } faults[] = {{0.0, -1, 3, 0, 1, 1},
                  {1.0, -1, 3, 0, 2, 2},
                  {1.0, 0, 3, 0, 3, 0},
                  {1.0, 0, 1, 0, 4, 3},
                  {1e44, 6, 1, 1, 5, 4},
                  {1e-100, 6, 1, 1, 6, 5},
                  {2.0, 2147483647, 1, 2147483647, 5, 4}};
    for (const auto& f : faults) {
        // A single double stands in for the array even where m is 2147483647, so a refusal must
        // come before the first write.
        double untouched = -7.0;
        s14acz_f(f.x, f.n, f.kode, f.m, &untouched, &ierr);
        EXPECT_EQ(ierr, f.ierr);
        if (f.kode == 1) {
            Integer ifail = 1;
            s14adf_f(f.x, f.n, f.m, &untouched, &ifail);
            EXPECT_EQ(ifail, f.ifail);
        }
        EXPECT_EQ(untouched, -7.0);
    }
}

TEST(IncompleteGamma, ReportsArgumentsOutOfRangeAndMeetsItsEnds)
{
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const struct {
        double a, x;
        Integer code;
        const char* says;
        // Refused arguments set both ratios to 0, a pair that P + Q = 1 rules out for a real
        // result. The last two rows have P too small for a double, so Q is exactly 1.
        double p, q;
    } cases[] = {
        {0.0, 1.0, XE_REAL_ARG_LE, "a must not be less than or equal to 0.0: a = 0.", 0.0, 0.0},
        {1.0, -1.0, XE_REAL_ARG_LT, "x must not be less than 0.0: x = -1.", 0.0, 0.0},
        {3.0, 0.0, XE_NOERROR, "", 0.0, 1.0},
        {3.0, infinity, XE_NOERROR, "", 1.0, 0.0},
        {1e306, 1.0, XE_NOERROR, "", 0.0, 1.0},
        {5000.0, 100.0, XE_NOERROR, "", 0.0, 1.0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.a);
        SCOPED_TRACE(c.x);
        ErrorRecord fail;
        double p = -7.0, q = -7.0;
        s14bac(c.a, c.x, 0.0, &p, &q, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(p, c.p);
        EXPECT_EQ(q, c.q);
    }
    // NAN is a float constant; double{NAN} makes the first pair a std::pair<double, double>, the
    // type the other entries then take.
    for (const auto& [a, x] :
         {std::pair{double{NAN}, 0.0}, {double{NAN}, 30.0}, {30.0, double{NAN}}, {0.5, double{NAN}}}) {
        ErrorRecord fail;
        double p, q;
        s14bac(a, x, 0.0, &p, &q, &fail);
        EXPECT_TRUE(std::isnan(p) && std::isnan(q));
    }
}

TEST(IncompleteGamma, KeepsTheAccuracyAskedFor)
{
    for (const auto& [a, x] : {std::pair{5.0, 3.0}, {0.5, 0.9}, {2.5, 8.0}, {40.0, 45.0}}) {
        ErrorRecord fail;
        double p, q, rough_p, rough_q;
        s14bac(a, x, 0.0, &p, &q, &fail);
        s14bac(a, x, 1e-4, &rough_p, &rough_q, &fail);
        EXPECT_NE(rough_p, p);  // it stopped earlier
        // The error is measured against the smaller ratio, since an error harmless to the larger
        // one may ruin the smaller.
        EXPECT_NEAR(rough_p, p, 1e-3 * std::min(p, q));
    }
}

TEST(IncompleteGamma, UniformExpansionGivesBothRatios)
{
    // The logarithm of the smallest normal double, about -708.4.
    const double log_safe = std::log(std::numeric_limits<double>::min());
    EXPECT_NEAR(s14baz(20.0, 20.0, TRUE, 1e-16, log_safe), 0.52974273316076, 1e-14);
    EXPECT_NEAR(s14baz(1000.0, 1010.0, TRUE, 1e-16, log_safe), 0.6276789447369948, 1e-15);
    // The flag picks the ratio: TRUE gives P, FALSE gives Q = 1 - P.
    EXPECT_NEAR(s14baz(1000.0, 1010.0, FALSE, 1e-16, log_safe), 1.0 - 0.6276789447369948, 1e-15);
    // This helper is x - ln(1 + x): -0.3 - ln 0.7 = 0.0566749.
    EXPECT_DOUBLE_EQ(s14bax(-0.3), 0.05667494393873238);
    EXPECT_DOUBLE_EQ(s14bax(3.0), 3.0 - std::log(4.0));
}
