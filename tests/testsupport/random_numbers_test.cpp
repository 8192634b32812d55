/*
 * Checks the random number generators and the letter and parameter lookups that tests build on.
 * The generators draw from four integers that the caller passes and that a draw advances, so
 * results depend on the order of calls on one array. Fixed starting seeds make even the
 * statistical checks repeatable.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "frame/complex.hpp"
#include "xel/internal/y90.h"

namespace {

TEST(RandomNumbersOfTests, FollowThePowersOfTheMultiplier)
{
    // The state is one number in base 4096, lowest digit last. From 1 the first draw leaves the
    // multiplier and the second its square: 2107 * 2107 = 4439449 is 3481 modulo 4096. The value
    // is the state as a fraction, 502/4096 + 1521/4096^2 and so on.
    Integer seed[4] = {0, 0, 0, 1};
    const struct {
        double value;
        Integer state[4];
    } steps[] = {{0.12264931166303583, {502, 1521, 4071, 2107}},
                 {0.26513502266388755, {1085, 4067, 2229, 3481}},
                 {0.011774766326436037, {48, 939, 3268, 2627}}};
    for (const auto& step : steps) {
        EXPECT_EQ(y90tac(seed), step.value);
        for (int i = 0; i < 4; ++i) EXPECT_EQ(seed[i], step.state[i]);
    }
}

TEST(RandomNumbersOfTests, HaveTheirDistributions)
{
    // Separate seeds let both start from the uniform number u = 0.12264931: the symmetric value is
    // 2u - 1, the normal one sqrt(-2 ln u) * cos(2 pi v) with the next number v = 0.26513502.
    Integer normal[4] = {0, 0, 0, 1}, symmetric[4] = {0, 0, 0, 1};
    EXPECT_NEAR(y90tbc(3, normal), -0.194522575872, 1e-12);
    EXPECT_NEAR(y90tbc(2, symmetric), -0.754701376674, 1e-12);

    constexpr int n = 100000;
    double squares = 0.0, fourth_powers = 0.0;
    for (int i = 0; i < n; ++i) {
        const double x = y90tbc(3, normal);
        squares += x * x / n;
        fourth_powers += x * x * x * x / n;
        const Complex inside = y90ebc(3, normal), rim = y90ebc(5, normal);
        ASSERT_LE(xel::modulus(inside), 1.0 + 1e-15);
        ASSERT_NEAR(xel::modulus(rim), 1.0, 1e-15);
    }
    EXPECT_NEAR(squares, 1.0, 0.02);
    EXPECT_NEAR(fourth_powers, 3.0, 0.2);
}

TEST(RandomNumbersOfTests, DrawNothingForAnUnknownDistribution)
{
    Integer seed[4] = {1, 2, 3, 5};
    const Complex last = y90ebc(1, seed);
    const Integer next = seed[3];
    for (const Integer unknown : {0, 4}) EXPECT_EQ(y90tbc(unknown, seed), std::numeric_limits<double>::max());
    // An unknown distribution returns the value of the previous y90ebc call, so that call has to
    // come first.
    EXPECT_EQ(y90ebc(7, seed), last);
    EXPECT_EQ(seed[3], next);
}

TEST(LettersOfTests, CountInEitherCase)
{
    EXPECT_TRUE(y90wac('q', 'Q') && y90wac('Q', 'q') && y90wac('1', '1'));
    // 64 and 96 differ by 32 as 'A' and 'a' do, but are no letters; y90waf_f below still counts
    // them as equal.
    EXPECT_FALSE(y90wac(64, 96) || y90wac('a', 'b'));
    const char at = 64, accent = 96, letter = 'a';
    EXPECT_EQ(y90waf_f(&at, &accent), 1);
    EXPECT_EQ(y90waf_f(&at, &letter), 0);
}

TEST(ParametersOfTests, AreFoundByTheirLetters)
{
    const struct {
        const char* letters;
        Integer integer;
        double real;
    } cases[] = {{"sbl", 3, -1}, {"MBL", 2, -1}, {"ESA", -1, 1.33}, {"FXS", -1, -1}, {"FBR", -1, -1}, {"SSR", 2, -1}};
    for (const auto& c : cases) {
        // Stays -1 where the letters set no such parameter.
        Integer integer = -1;
        double real = -1;
        y90zfc(c.letters[0], c.letters[1], c.letters[2], &integer, &real);
        EXPECT_EQ(integer, c.integer) << c.letters;
        EXPECT_EQ(real, c.real) << c.letters;
    }
}

}  // namespace
