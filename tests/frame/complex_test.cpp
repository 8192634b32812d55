// Complex arithmetic against values of higher precision, and where its rules show.
#include <gtest/gtest.h>

#include <cmath>

#include "frame/machine.hpp"
#include "xel/internal/a02.h"

namespace {

// Each part to a few units in its last place, however small it is beside the other.
void expect_near(Complex got, Complex want)
{
    // The tolerance scales with the part wanted, so it shrinks to nothing where that part is 0.0:
    // tan(0.5 - 400i) must give a real part of exactly zero, of either sign.
    const double tolerance = 8.0 * xel::precision;
    EXPECT_NEAR(got.re, want.re, tolerance * std::fabs(want.re));
    EXPECT_NEAR(got.im, want.im, tolerance * std::fabs(want.im));
}

// Equality alone takes 0.0 and -0.0 for the same number, so the sign bits are compared as well. A
// NaN in either part fails here, since it equals nothing.
void expect_same(Complex got, Complex want)
{
    EXPECT_EQ(got.re, want.re);
    EXPECT_EQ(got.im, want.im);
    EXPECT_EQ(std::signbit(got.re), std::signbit(want.re));
    EXPECT_EQ(std::signbit(got.im), std::signbit(want.im));
}

}  // namespace

TEST(Complex, FunctionsAreAccurateInBothParts)
{
    // The arguments sit where a plain formula loses a part. 1.5707963267948966 falls short of pi/2
    // by about 6.1e-17, so tan there is nearly 1 / (6.1e-17 - 1e-9i), which is 61.2 + 1e9i. In
    // sqrt(-1e300 + 1e300i) the squares of the parts overflow, and in sqrt(-0.25 + 1e-200i) the
    // real part is 1e-200 / (2 * 0.5), which a difference of nearly equal numbers would lose.
    const struct {
        const char* name;
        Complex (*function)(Complex);
        Complex z, value;
    } cases[] = {
        // clang-format off
        {"sin",  a02djc, {1.0, 1e-9},                {0.84147098480789650707, 5.4030230586813975114e-10}},
        {"sin",  a02djc, {-2.5, 30.0},               {-3.1977786778586880404e12, -4.2807004418464565284e12}},
        {"cos",  a02dkc, {1.0, 1e-9},                {0.54030230586813971767, -8.414709848078965592e-10}},
        {"cos",  a02dkc, {-2.5, -30.0},              {-4.2807004418464565284e12, -3.1977786778586880404e12}},
        {"tan",  a02dlc, {0.5, -0.75},               {0.29089346182961809838, -0.73608417055119096927}},
        {"tan",  a02dlc, {-1.0, 1e-12},              {-1.5574077246549022305, 3.425518820814759692e-12}},
        {"tan",  a02dlc, {1.5707963267948966, 1e-9}, {61.232339957367421629, 9.9999999999999618865e8}},
        {"tan",  a02dlc, {2.0, 20.5},                {-2.3655862815220749451e-18, 1.0}},
        {"tan",  a02dlc, {0.5, -400.0},              {0.0, -1.0}},
        {"sqrt", a02dcc, {3.0, -4.0},                {2.0, -1.0}},
        {"sqrt", a02dcc, {-1e300, 1e300},            {4.5508986056222735325e149, 1.0986841134678099949e150}},
        {"sqrt", a02dcc, {-0.25, 1e-200},            {9.999999999999999821e-201, 0.5}},
        {"log",  a02dgc, {-3.0, 4.0},                {1.6094379124341003746, 2.214297435588181006}},
        {"log",  a02dgc, {1e300, -1e300},            {691.12210148849367791, -0.78539816339744830962}},
        {"exp",  a02dhc, {1.5, -2.0},                {-1.865040729009089182, -4.0751883394911839228}},
        // clang-format on
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.name << "(" << c.z.re << ", " << c.z.im << ")");
        expect_near(c.function(c.z), c.value);
    }
}

TEST(Complex, PowersAgreeWithHigherPrecision)
{
    const Complex z{1.5, -0.5};
    // By hand: the square of z is 2 - 1.5i and its cube 2.25 - 3.25i, whose squared modulus is
    // 15.625. The power -3 is thus (2.25 + 3.25i) / 15.625 = 0.144 + 0.208i.
    expect_near(a02ddc(z, 7), {-15.5625, -19.1875});
    expect_near(a02ddc(z, -3), {0.144, 0.208});
    expect_near(a02dec(z, 2.5), {2.1802657737104191643, -2.2646321652783024768});
    expect_near(a02dfc(z, {0.5, 2.0}), {1.7421176146499816144, 1.6406623062727014368});
    expect_same(a02ddc({0.0, 0.0}, 0), {1.0, 0.0});
    // The least integer has no positive counterpart.
    expect_same(a02ddc({-1.0, 0.0}, INT32_MIN), {1.0, 0.0});
}

TEST(Complex, DividesThroughoutTheRange)
{
    // (1 + 2i)(3 + 4i) / 25 = (-5 + 10i) / 25. The two quotients after it have the same value, but
    // the squared modulus of their divisors overflows in the first and underflows to zero in the
    // second.
    expect_near(a02cdc({1.0, 2.0}, {3.0, -4.0}), {-0.2, 0.4});
    expect_near(a02cdc({1e300, 1e300}, {1e300, -3e300}), {-0.2, 0.4});
    expect_near(a02cdc({0x1p-1030, 0x2p-1030}, {0x3p-1030, -0x4p-1030}), {-0.2, 0.4});
    expect_same(a02cdc({1.0, 1.0}, {2.0, 2.0}), {0.5, 0.0});
    EXPECT_TRUE(std::isnan(a02cdc({1.0, 1.0}, {0.0, 0.0}).re));

    // The form that takes loose parts and writes through pointers must agree with a02cdc to the
    // bit.
    double re, im;
    a02acf(1.0, 2.0, 3.0, -4.0, &re, &im);
    expect_same({re, im}, a02cdc({1.0, 2.0}, {3.0, -4.0}));
}

TEST(Complex, RootsAndModulusOnTheAxes)
{
    // The sign of a zero imaginary part does not choose the branch: -4 - 0i gives -0 + 2i, where
    // csqrt of the C standard gives 0 - 2i. A negative part that is not zero, however small, does
    // turn the root downwards, as -5e-324 shows.
    expect_same(a02dcc({-4.0, 0.0}), {0.0, 2.0});
    expect_same(a02dcc({-4.0, -0.0}), {-0.0, 2.0});
    expect_same(a02dcc({-1e4, -5e-324}), {0.0, -100.0});
    expect_near(a02dcc({0.0, -4.0}), {std::sqrt(2.0), -std::sqrt(2.0)});
    expect_same(a02dcc({0.0, 0.0}), {0.0, 0.0});
    EXPECT_EQ(a02dbc({3.0, 4.0}), 5.0);
    EXPECT_EQ(a02dbc({0.0, -7.0}), 7.0);
    EXPECT_EQ(a02abf_f(0.0, 0.0), 0.0);
    // The squares, near 1e601, would overflow, so the parts must be scaled first.
    EXPECT_EQ(a02abf_f(-3e300, 4e300), 5e300);
    EXPECT_EQ(a02dac({-1.0, 0.0}), xel::pi);
}

TEST(Complex, MultipliesAndComparesByItsOwnRules)
{
    // The products of each part are formed and added as they stand: an infinite factor gives what the formula gives.
    expect_same(a02ccc({1.0, 2.0}, {3.0, -4.0}), {11.0, 2.0});
    // The imaginary part is infinity * 0 + 0 * 1, which is NaN; no infinity is recovered
    // afterwards.
    EXPECT_TRUE(std::isnan(a02ccc({HUGE_VAL, 0.0}, {1.0, 0.0}).im));
    // Parts compare as ordinary doubles do: the two zeros are equal, and a NaN differs even from
    // itself.
    EXPECT_TRUE(a02cgc({0.0, 1.0}, {-0.0, 1.0}));
    EXPECT_FALSE(a02cgc({std::nan(""), 1.0}, {std::nan(""), 1.0}));
    EXPECT_TRUE(a02chc({std::nan(""), 1.0}, {std::nan(""), 1.0}));
    EXPECT_FALSE(a02chc({1.0, 2.0}, {1.0, 2.0}));
    // One after the other, the two calls turn the sign of the real part and leave the imaginary
    // part as it was.
    expect_same(a02cfc(a02cec({1.0, 2.0})), {-1.0, 2.0});
    expect_same(a02cbc(a02cac({1.0, 2.0}, {3.0, 5.0}), a02bac(1.0, 2.0)), {3.0, 5.0});
}
