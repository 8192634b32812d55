// What the special functions of one argument refuse, and what they return then.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "support/error_record.hpp"
#include "xel/s01.h"
#include "xel/s07.h"
#include "xel/s10.h"
#include "xel/s11.h"
#include "xel/s13.h"
#include "xel/s14.h"
#include "xel/s15.h"
#include "xel/s17.h"
#include "xel/s18.h"
#include "xel/s19.h"
#include "xel/s20.h"

using xel::test::ErrorRecord;

namespace {

// Probes the special functions of one argument around the limits of their ranges. One table holds
// arguments just outside and expects a code, a message and a fallback value; a second holds
// arguments at or near the ends that must still succeed. Functions that take no error record are
// checked for their limiting values. The last test sends NaN through both kinds and expects NaN
// back, without an error where a record is passed.
constexpr double infinity = std::numeric_limits<double>::infinity();

}  // namespace

TEST(SpecialFunctionRanges, EndWithTheStatedCodeAndValue)
{
    const struct {
        const char* name;
        // One pointer type fits each function in the table, so a new case needs only a row.
        // Functions without an error record have another signature and are checked one by one in
        // the next test.
        double (*function)(double, XelError*);
        double x;
        Integer code;
        // The messages round the limit to few digits, so the text can look at odds with the
        // refusal: 170.1 is refused as greater than 2e+02, and 2.23e-308 for not being greater
        // than 2e-308.
        const char* says;
        // What comes back with the error is often the function at its limit, with the sign kept:
        // s10abc(-800) gives -sinh(708) = -1.51e307, and s10acc gives cosh(708) even for
        // -infinity. For x too large, s17acc, s17aec and s17afc give the amplitude sqrt(2 / (pi
        // x)), 5.64e-9 at 2e16; s17adc at infinity gives 0 by the same formula. Near the pole at 0
        // the fallback is the leading term at 2.23e-308: 1 / 2.23e-308 = 4.48e307.
        double value;
    } cases[] = {
        {"s01bac", s01bac, -1.0, XE_REAL_ARG_LE, "x must not be less than or equal to -1.0: x = -1.", 0.0},
        {"s07aac", s07aac, -1.0000001e10, XE_REAL_ARG_GT, "x must not be greater than fl1: x = -1e+10.", 0.0},
        {"s07aac", s07aac, 1.5707963267948966, XE_FUN_INF, "infinite", 6.366197723675813e13},
        {"s07aac", s07aac, -1.5707963267948966, XE_FUN_INF, "infinite", -6.366197723675813e13},
        {"s10abc", s10abc, -800.0, XE_REAL_ARG_GT, "|x| must not be greater than  708: x = -800.",
         -1.5116915721380275e307},
        {"s10acc", s10acc, -infinity, XE_REAL_ARG_GT, "|x| must not be greater than  708: x = -inf.",
         1.5116915721380275e307},
        {"s11aac", s11aac, -1.0, XE_REAL_ARG_GE, "|x| must not be greater than or equal to 1.0: x = -1.", 0.0},
        {"s11acc", s11acc, 0.9999, XE_REAL_ARG_LT, "x must not be less than 1.0: x = 0.9999.", 0.0},
        {"s13aac", s13aac, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = 0.", 0.0},
        {"s13acc", s13acc, -2.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = -2.", 0.0},
        {"s14aac", s14aac, 170.1, XE_REAL_ARG_GT, "x must not be greater than  2e+02: x = 170.1.", 4.3e304},
        {"s14aac", s14aac, -170.1, XE_REAL_ARG_LT, "x must not be less than  -2e+02: x = -170.1.", 0.0},
        {"s14aac", s14aac, 0.0, XE_REAL_ARG_TOO_SMALL, "x must be greater than    2e-308: x = 0.",
         4.4843049327354256e307},
        {"s14aac", s14aac, -1e-310, XE_REAL_ARG_TOO_SMALL, "x = -1e-310.", -4.4843049327354256e307},
        {"s14aac", s14aac, -170.0, XE_REAL_ARG_NEG_INT, "x must not be effectively a negative integer: x = -170.",
         4.3e304},
        {"s14abc", s14abc, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = 0.", 0.0},
        {"s14abc", s14abc, 3e305, XE_REAL_ARG_GT, "x must not be greater than  2.5e+305: x = 3e+305.", 1.79e308},
        {"s17acc", s17acc, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = 0.", 0.0},
        {"s17acc", s17acc, 2e16, XE_REAL_ARG_GT, "x must not be greater than   1e+16: x = 2e+16.",
         5.641895835477563e-9},
        {"s17adc", s17adc, -1.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = -1.", 0.0},
        {"s17adc", s17adc, 2.23e-308, XE_REAL_ARG_TOO_SMALL, "greater than    2e-308: x = 2.23e-308.",
         -2.854797185504849e307},
        {"s17adc", s17adc, infinity, XE_REAL_ARG_GT, "x must not be greater than   1e+16: x = inf.", 0.0},
        {"s17aec", s17aec, -2e16, XE_REAL_ARG_GT, "x must not be greater than   1e+16: x = -2e+16.",
         5.641895835477563e-9},
        {"s17afc", s17afc, -2e16, XE_REAL_ARG_GT, "x must not be greater than   1e+16: x = -2e+16.",
         5.641895835477563e-9},
        {"s17agc", s17agc, 103.9, XE_REAL_ARG_GT, "x must not be greater than   1e+02: x = 103.9.", 0.0},
        {"s17agc", s17agc, -6e10, XE_REAL_ARG_LT, "x must not be less than  -6e+10: x = -6e+10.", 0.0},
        {"s17ahc", s17ahc, 200.0, XE_REAL_ARG_GT, "x must not be greater than   1e+02: x = 200.", 0.0},
        {"s17ahc", s17ahc, -6e10, XE_REAL_ARG_LT, "x must not be less than  -6e+10: x = -6e+10.", 0.0},
        {"s17ajc", s17ajc, -2e9, XE_REAL_ARG_LT, "x must not be less than  -2e+09: x = -2e+09.", 0.0},
        {"s17akc", s17akc, 104.2, XE_REAL_ARG_GT, "x must not be greater than   1e+02: x = 104.2.", 0.0},
        {"s18acc", s18acc, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = 0.", 0.0},
        {"s18adc", s18adc, -1.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0: x = -1.", 0.0},
        {"s18adc", s18adc, 2.23e-308, XE_REAL_ARG_TOO_SMALL, "x must be greater than  2e-308: x = 2.23e-308.",
         4.4843049327354256e307},
        {"s18ccc", s18ccc, -1.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0.0: x = -1.", 0.0},
        {"s18cdc", s18cdc, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0.0: x = 0.", 0.0},
        {"s18cdc", s18cdc, 1e-308, XE_REAL_ARG_TOO_SMALL, "x must be greater than    2.23e-308: x = 1e-308.",
         4.4843049327354256e307},
        {"s18aec", s18aec, 711.7, XE_REAL_ARG_GT, "|x| must not be greater than  7e+02: x = 711.7.", 1.7e307},
        {"s18afc", s18afc, -711.7, XE_REAL_ARG_GT, "|x| must not be greater than  7e+02: x = -711.7.", 1.7e307},
        {"s19aac", s19aac, -44.625, XE_REAL_ARG_GT, "|x| must not be greater than  4e+01: x = -44.625.", 0.0},
        {"s19abc", s19abc, 50.0, XE_REAL_ARG_GT, "|x| must not be greater than  4e+01: x = 50.", 0.0},
        {"s19acc", s19acc, 0.0, XE_REAL_ARG_LE, "x must not be less than or equal to 0.0: x = 0.", 0.0},
        {"s19acc", s19acc, 997.27, XE_REAL_ARG_GT, "x must not be greater than  1e+03: x = 997.27.", 0.0},
        {"s19adc", s19adc, -1e-300, XE_REAL_ARG_LT, "x must not be less than 0.0: x = -1e-300.", 0.0},
        {"s19adc", s19adc, infinity, XE_REAL_ARG_GT, "x must not be greater than  1e+03: x = inf.", 0.0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        SCOPED_TRACE(c.x);
        ErrorRecord fail;
        // Compares to within 4 units in the last place, so the fallback values in the table need
        // their full digits.
        EXPECT_DOUBLE_EQ(c.function(c.x, &fail), c.value);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}

TEST(SpecialFunctionRanges, GoUpToTheirEnds)
{
    const struct {
        const char* name;
        double (*function)(double, XelError*);
        // The ends differ between functions: gamma accepts -2.23e-308 itself, while s18adc refuses
        // 2.23e-308 and starts just above it. For small x the expected values are leading terms,
        // such as 1/x for gamma, -ln x for its logarithm and x/2 for s17afc.
        double x, value;
    } cases[] = {
        {"just off the pole", s07aac, 1.5707963267948, 10346543455295.315},
        {"s11acc", s11acc, 1.0, 0.0},
        {"the underflow of E1", s13aac, 708.3, 0.0},
        {"s13acc", s13acc, 1e16, 0.0},
        {"the tiny range of gamma", s14aac, 3e-15, 1.0 / 3e-15},
        {"s14aac", s14aac, -2.23e-308, -1.0 / 2.23e-308},
        {"s14abc", s14abc, 1e-15, 34.538776394910684},
        {"s17aec", s17aec, -3.2e-8, 1.0},
        {"s17afc", s17afc, -3.2e-8, -1.6e-8},
        {"s17adc", s17adc, 1e-10, -6.366197723675813e9},
        {"s17agc", s17agc, -0.0, 0.3550280538878172},
        {"the underflow of K0", s18acc, 705.1, 0.0},
        {"the end of K1", s18adc, 2.2300000001e-308, 1.0 / 2.23e-308},
        {"s18cdc", s18cdc, 1e17, 3.963327297606011e-9},
        {"s18ccc", s18ccc, infinity, 0.0},
        {"s19acc", s19acc, 997.26, -6.0304433402313088e-309},
        {"s19adc", s19adc, 0.0, -0.7853981633974483},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ErrorRecord fail;
        // The tolerance is relative, so an expected 0 must be met exactly. E1(708.3) is about
        // 3.5e-311, and the function has to return 0 for it rather than that subnormal number.
        // s19acc(997.26), in contrast, must return its subnormal value.
        EXPECT_NEAR(c.function(c.x, &fail), c.value, 1e-8 * std::fabs(c.value));
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    }

    EXPECT_EQ(s10aac(-18.5), -1.0);
    // The sine integral has reached its limit -pi/2 here; an argument this large must not be an
    // error.
    EXPECT_EQ(s13adc(-1e17), -1.5707963267948966);
    // erfc(26.6) is about 1e-309, below the smallest normal double, and is returned as 0.
    EXPECT_EQ(s15adc(26.6), 0.0);
    // 2 - erfc(6.25), where erfc(6.25) is about 1e-18 and vanishes in the rounding.
    EXPECT_EQ(s15adc(-6.25), 2.0);
    EXPECT_EQ(s15adc(0.0), 1.0);
    EXPECT_EQ(s15aec(-6.25), -1.0);
    // The normal distribution function: one half at 0, and exactly 1 and 0 at the infinities.
    EXPECT_EQ(s15abc(0.0), 0.5);
    EXPECT_EQ(s15abc(infinity), 1.0);
    EXPECT_EQ(s15abc(-infinity), 0.0);
    EXPECT_EQ(s18cec(0.0), 1.0);
    EXPECT_EQ(s18cfc(-infinity), 0.0);
    // A null error record is accepted here, where there is nothing to report.
    EXPECT_EQ(s19aac(0.0, nullptr), 1.0);
    // The Fresnel integrals tend to 1/2 with the sign of x.
    EXPECT_EQ(s20acc(-1e17), -0.5);
    EXPECT_EQ(s20adc(infinity), 0.5);
}

// These functions hand NaN on as a value, unlike the Legendre and quarter-order Bessel routines,
// which refuse it with an error code. A range check rewritten from "x > limit" to "not x <= limit"
// would catch NaN and break this.
TEST(SpecialFunctionRanges, PassNaNThrough)
{
    // The loop variable takes its type from the list, so each entry must have the same signature;
    // functions without an error record need the second loop.
    for (const auto function : {s01bac, s07aac, s10abc, s10acc, s11aac, s11acc, s13aac, s13acc, s14aac, s14abc,
                                s17acc, s17adc, s17aec, s17afc, s17agc, s17ahc, s17ajc, s17akc, s18acc, s18adc,
                                s18ccc, s18cdc, s18aec, s18afc, s19aac, s19abc, s19acc, s19adc}) {
        ErrorRecord fail;
        EXPECT_TRUE(std::isnan(function(NAN, &fail)));
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    }
    for (const auto function : {s10aac, s11abc, s13adc, s15abc, s15acc, s15adc, s15aec, s18cec, s18cfc, s20acc, s20adc})
        EXPECT_TRUE(std::isnan(function(NAN)));
    // Order 0 is psi itself and 3 a higher derivative.
    for (Integer k : {0, 3}) {
        ErrorRecord fail;
        EXPECT_TRUE(std::isnan(s14aec(NAN, k, &fail)));
        // The part examined is the one whose argument was not NaN, so NaN in either part of z must
        // spread to the whole result.
        EXPECT_TRUE(std::isnan(s14afc({1.0, NAN}, k, &fail).re));
        EXPECT_TRUE(std::isnan(s14afc({NAN, 1.0}, k, &fail).im));
    }
}
