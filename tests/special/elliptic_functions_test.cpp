// Elliptic integrals, elliptic functions and theta functions: identities between them, and what they refuse.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "frame/complex.hpp"
#include "support/error_record.hpp"
#include "xel/internal/s21.h"

using xel::test::ErrorRecord;

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

struct Functions {
    // The tests unpack these by position, so their order must stay sn, cn, dn.
    Complex sn, cn, dn;
};
// For arguments that must be accepted: a reported fault fails the test here, and the values are
// returned all the same.
Functions jacobi(Complex z, double m)
{
    ErrorRecord fail;
    Functions f;
    s21cbc(z, m, &f.sn, &f.cn, &f.dn, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return f;
}

// The tolerance is absolute and holds for each part alone, so a part that should be 0 can be
// checked as well.
void expect_near(Complex value, Complex expected, double tolerance)
{
    EXPECT_NEAR(value.re, expected.re, tolerance);
    EXPECT_NEAR(value.im, expected.im, tolerance);
}

}  // namespace

TEST(CarlsonIntegrals, ReportTheFirstFaultAndReturn0)
{
    // The adapters give functions of two, three and four arguments one signature. They capture
    // nothing and so convert to the plain function pointer in the table; arguments that are not
    // listed are 0 and not read.
    const auto rc = [](const double* a, XelError* fail) { return s21bac(a[0], a[1], fail); };
    const auto rf = [](const double* a, XelError* fail) { return s21bbc(a[0], a[1], a[2], fail); };
    const auto rd = [](const double* a, XelError* fail) { return s21bcc(a[0], a[1], a[2], fail); };
    const auto rj = [](const double* a, XelError* fail) { return s21bdc(a[0], a[1], a[2], a[3], fail); };
    const struct {
        double (*function)(const double*, XelError*);
        double arguments[4];
        Integer code;
        // Several rows break more than one rule, and the text shows which is found first: {-1, 0}
        // breaks the rules for x and y and names x; {0, -2, -3} names y and not z. Some messages
        // have two spaces before the number, which belong to the expected text.
        const char* says;
    } cases[] = {
        {rc, {-1, 0}, XE_REAL_ARG_LT, "x must not be less than 0: x = -1."},
        {rc, {1, 0}, XE_REAL_ARG_EQ, "y must not be equal to 0: y = 0."},
        {rf, {0, -2, -3}, XE_REAL_ARG_LT, "y must not be less than 0: y = -2."},
        {rf, {0, 1, 0}, XE_REAL_ARG_EQ, "x and z must not be equal to 0: x+z = 0."},
        {rd, {0, 0, 0}, XE_REAL_ARG_EQ, "x and y must not be equal to 0: x+y = 0."},
        {rd, {0, 1, 0}, XE_REAL_ARG_LE, "z must not be less than or equal to 0: z = 0."},
        {rd, {0, 1e-206, 1}, XE_REAL_ARG_LT, "x and y must not be less than 1.6e-205: x+y = 1e-206."},
        {rd, {1, 1e203, 1}, XE_REAL_ARG_GE, "y must not be greater than or equal to 5.2e+202: y = 1e+203."},
        {rj, {1, 1, -1, 0}, XE_REAL_ARG_LT, "z must not be less than 0: z = -1."},
        {rj, {0, 1, 0, 0}, XE_REAL_ARG_EQ, "z and x must not be equal to 0: z+x = 0."},
        {rj, {1, 1, 1, 0}, XE_REAL_ARG_EQ, "r must not be equal to 0: r = 0."},
        {rj, {1, 1, 1, -1e-104}, XE_REAL_ARG_LT, "|r| must not be less than  3e-103: |r| = 1e-104."},
        {rj, {1, 1, 1, -1e103}, XE_REAL_ARG_GT, "|r| must not be greater than  1e+102: |r| = 1e+103."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        EXPECT_EQ(c.function(c.arguments, &fail), 0.0);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}

TEST(CarlsonIntegrals, PassNaNThroughAndVanishAtInfinity)
{
    ErrorRecord fail;
    // NaN has to win over infinity as well: with the other argument infinite the result is NaN and
    // not the 0 of the last two lines.
    for (const double other : {1.0, infinity}) {
        EXPECT_TRUE(std::isnan(s21bac(NAN, other, &fail)));
        EXPECT_TRUE(std::isnan(s21bac(other, NAN, &fail)));
        EXPECT_TRUE(std::isnan(s21bbc(other, NAN, 2.0, &fail)));
    }
    EXPECT_TRUE(std::isnan(s21bcc(1.0, 2.0, NAN, &fail)));
    EXPECT_TRUE(std::isnan(s21bdc(1.0, NAN, 2.0, -3.0, &fail)));
    EXPECT_EQ(s21bac(1.0, -infinity, &fail), 0.0);
    EXPECT_EQ(s21bbc(0.0, infinity, 2.0, &fail), 0.0);
}

TEST(JacobianFunctions, KeepTheirAlgebraicRelationsAndInvertTheIntegral)
{
    // Both ends are included: with m = 0 the functions are sine, cosine and 1, with m = 1 they are
    // hyperbolic.
    for (const double m : {0.0, 1e-12, 0.4, 0.999, 1.0}) {
        for (const Complex z : {Complex{0.4, 0.0}, {1.1, 0.7}, {-2.0, 1.2}}) {
            SCOPED_TRACE(m);
            const auto [sn, cn, dn] = jacobi(z, m);
            // These are squares of complex numbers, not of their moduli, so the sum is 1 with an
            // imaginary part of 0 off the real axis too.
            expect_near(sn * sn + cn * cn, {1.0, 0.0}, 1e-14);
            expect_near(dn * dn + m * sn * sn, {1.0, 0.0}, 1e-14);
        }
        // u = sn RF(cn^2, dn^2, 1)
        const auto [sn, cn, dn] = jacobi({1.1, 0.0}, m);
        // This gives u back only before the first quarter period, which is at least pi/2 = 1.57
        // for these m; 1.1 is below it.
        EXPECT_NEAR(sn.re * s21bbc(cn.re * cn.re, dn.re * dn.re, 1.0, nullptr), 1.1, 1e-14);
    }
    // With hardly any imaginary part, and sn nearly the sine.
    const Complex sn = jacobi({2.0, 3e-154}, 1e-100).sn;
    EXPECT_NEAR(sn.re, std::sin(2.0), 1e-15);
    // sn is nearly sin 2 + i 3e-154 cos 2. Without the division the imaginary part would be so
    // small that the tolerance would accept 0.
    EXPECT_NEAR(sn.im / 3e-154, std::cos(2.0), 1e-15);
}

TEST(JacobianFunctions, TakeAnyParameterForRealArguments)
{
    // k sn(u, k^2) = sn(k u, 1/k^2), and dn and cn change places.
    double sn, cn, dn, sn1, cn1, dn1;
    Integer ifail = 1;
    // k^2 = 6.25 means k = 2.5, so the partner has the argument 2.5 * 0.3 = 0.75 and the parameter
    // 1 / 6.25 = 0.16, which is back between 0 and 1.
    s21caf_f(0.3, 6.25, &sn, &cn, &dn, &ifail);
    EXPECT_EQ(ifail, 0);
    s21caf_f(0.75, 0.16, &sn1, &cn1, &dn1, &ifail);
    EXPECT_NEAR(2.5 * sn, sn1, 1e-15);
    EXPECT_NEAR(cn, dn1, 1e-15);
    EXPECT_NEAR(dn, cn1, 1e-15);

    s21caf_f(0.7, -3.0, &sn, &cn, &dn, &ifail);
    // With m = -3 the relation dn^2 + m sn^2 = 1 has a minus sign.
    EXPECT_NEAR(dn * dn - 3.0 * sn * sn, 1.0, 1e-14);
    EXPECT_NEAR(sn * s21bbc(cn * cn, dn * dn, 1.0, nullptr), 0.7, 1e-15);

    const struct {
        double u, m;
        Integer ifail;
    } faults[] = {{1e154, 0.5, 1}, {1e-154, 1e154, 2}, {1e-154, 1e153, 0}};
    for (const auto& f : faults) {
        ifail = 1;
        s21caf_f(f.u, f.m, &sn, &cn, &dn, &ifail);
        EXPECT_EQ(ifail, f.ifail);
        // cn of a tiny argument is 1, while after a fault the results are 0.
        EXPECT_EQ(cn, f.ifail == 0 ? 1.0 : 0.0);
    }
}

TEST(JacobianFunctions, RefuseArgumentsOutOfRange)
{
    const struct {
        Complex z;
        double m;
        Integer code;
        const char* says;
    } cases[] = {
        {{1.0, 1.0}, -0.5, XE_REAL, "ak2 = -0.5.\n  Constraint: 0.0 <= ak2 <= 1.0."},
        {{1.0, 1.0}, 1.5, XE_REAL, "ak2 = 1.5."},
        {{1.0, 1e154}, 0.5, XE_COMPLEX, "z = ( 1, 1e+154 )"},
    };
    for (const auto& c : cases) {
        ErrorRecord fail;
        // The start value of 7 shows that the function itself sets the results to 0 when it
        // refuses.
        Complex sn{7.0, 7.0}, cn = sn, dn = sn;
        s21cbc(c.z, c.m, &sn, &cn, &dn, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(fail.errnum, 1);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_TRUE(sn == Complex{} && cn == Complex{} && dn == Complex{});
    }
    // jacobi() expects no error, so a NaN parameter is passed through and not reported.
    EXPECT_TRUE(std::isnan(jacobi({0.0, 0.0}, NAN).cn.re));
    // For m = 0, sn is the sine: sin(-800i) = -i sinh 800, which is beyond double and becomes
    // infinite without an error, while the real part stays 0. The second pair of parentheses keeps
    // the comma inside the braces from splitting the macro's argument.
    EXPECT_TRUE((jacobi({0.0, -800.0}, 0.0).sn == Complex{0.0, -infinity}));
}

TEST(ThetaFunctions, ArePeriodicHoweverFarAndMeetTheirEnds)
{
    for (Integer k = 0; k <= 4; ++k) {
        SCOPED_TRACE(k);
        // 2^60 is an even integer and so a whole number of periods for each k. The values must be
        // equal to the last bit, which needs x to be reduced without rounding.
        const double there = s21ccc(k, 0x1p60, 0.3, nullptr), here = s21ccc(k, 0.0, 0.3, nullptr);
        EXPECT_EQ(there, here);
        // A step of 1 turns the sign for k = 1 and 2, whose period is 2, and changes nothing for
        // the others.
        EXPECT_NEAR(s21ccc(k, 1.3, 0.9, nullptr), (k == 1 || k == 2 ? -1 : 1) * s21ccc(k, 0.3, 0.9, nullptr), 1e-15);
        EXPECT_EQ(s21ccc(k, 0.3, 0.0, nullptr), k == 1 || k == 2 ? 0.0 : 1.0);
        EXPECT_EQ(s21ccc(k, 0.3, 1.0, nullptr), 0.0);
        EXPECT_TRUE(std::isnan(s21ccc(k, NAN, 1.0, nullptr)));
        EXPECT_TRUE(std::isnan(s21ccc(k, 0.3, NAN, nullptr)));
    }
}

TEST(ThetaFunctions, ReportFaultsAndInfiniteValues)
{
    // The first row also has a q out of range, yet k is the one reported. At q = 1 the ends are
    // special: for k = 1, x = -2.5 gives x - 0.5 = -3, an integer, and is refused. For k = 3 and 4
    // the value is infinite there: the largest double is returned, with errnum 2 instead of 1.
    const struct {
        Integer k;
        double x, q;
        Integer code, errnum;
        const char* says;
        double value;
    } cases[] = {
        {5, 0.0, 2.0, XE_INT, 1, "k = 5.\n  Constraint: 0 <= k <= 4.", 0.0},
        {3, 0.0, -0.1, XE_REAL, 1, "q = -0.1.\n  Constraint: 0.0 <= q <= 1.0.", 0.0},
        {1, -2.5, 1.0, XE_REAL, 1, "(x - 0.5) must not be an integer when q = 1.0 and k = 1", 0.0},
        {2, 3.0, 1.0, XE_REAL, 1, "Constraint: x must not be an integer when q = 1.0 and k = 2", 0.0},
        {3, 2.0, 1.0, XE_INFINITE, 2, "infinite", std::numeric_limits<double>::max()},
        {4, 0.5, 1.0, XE_INFINITE, 2, "infinite", std::numeric_limits<double>::max()},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        EXPECT_EQ(s21ccc(c.k, c.x, c.q, &fail), c.value);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(fail.errnum, c.errnum);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}

TEST(SecondKindIntegral, IsSymmetricAndElementaryWhereItShould)
{
    const Complex z{0.7, 1.3};
    const Complex value = s21dac(z, 0.6, 2.0, 1.0, nullptr);
    // The sign of akp must not matter, not even in the last bit.
    EXPECT_TRUE(s21dac(z, -0.6, 2.0, 1.0, nullptr) == value);
    for (const double akp : {0.0, 0.6}) {
        // On the imaginary axis beyond i the value depends on the side of the cut that is taken; z
        // and its conjugate must still give conjugate results.
        const Complex on_cut = s21dac({0.0, 2.5}, akp, 2.0, 1.0, nullptr);
        EXPECT_TRUE(s21dac({0.0, -2.5}, akp, 2.0, 1.0, nullptr) == xel::conjugate(on_cut));
    }
    // For akp = 1 the integral is (a - b) z / (2 (1 + z^2)) + (a + b)/2 arctan z.
    const double x = 1.7;
    // With a = 5 and b = 2 the factors are (5 - 2)/2 = 1.5 and (5 + 2)/2 = 3.5.
    EXPECT_NEAR(s21dac({x, 0.0}, 1.0, 5.0, 2.0, nullptr).re, 1.5 * x / (1.0 + x * x) + 3.5 * std::atan(x), 1e-14);
    // The square of 1e-300 is 0 in double, so the result has to be the same as for akp = 0.
    EXPECT_TRUE(s21dac(z, 1e-300, 2.0, 1.0, nullptr) == s21dac(z, 0.0, 2.0, 1.0, nullptr));
    EXPECT_TRUE(std::isnan(s21dac({NAN, 1.0}, 0.5, 1.0, 1.0, nullptr).re));
    EXPECT_TRUE(std::isnan(s21dac(z, NAN, 1.0, 1.0, nullptr).re));
}

TEST(SecondKindIntegral, ReportsFaultsAndPoles)
{
    // In the first row both akp and z are out of range, and akp is reported. The last two have z
    // at i and -i, where the integral has no finite value: this comes as a failure to converge,
    // with errnum 2.
    const struct {
        Complex z;
        double akp;
        Integer code, errnum;
        const char* says;
    } cases[] = {
        {{-1.0, 0.0}, 1e52, XE_REAL, 1, "abs(akp) = 1e+52."},
        {{-1.0, 2.0}, 0.5, XE_COMPLEX, 1, "z = ( -1, 2 ).\n  Constraint: z.re >= 0.0."},
        {{1e52, 2.0}, 0.5, XE_COMPLEX, 1, "Constraint: z.re <= "},
        {{1.0, -1e52}, 0.5, XE_COMPLEX, 1, "Constraint: abs(z.im) <= "},
        {{0.0, 1.0}, 0.5, XE_S21_CONV, 2, "failed to converge"},
        {{0.0, -1.0}, 0.0, XE_S21_CONV, 2, "failed to converge"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        EXPECT_TRUE(s21dac(c.z, c.akp, 1.0, 2.0, &fail) == Complex{});
        EXPECT_EQ(fail.code, c.code);
        EXPECT_EQ(fail.errnum, c.errnum);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}
