// Machine constants, the lines that name the library, and the clock.
#include <gtest/gtest.h>

#include <cmath>
#include <ctime>
#include <limits>

#include "xel/internal/frame.h"

TEST(MachineConstants, DescribeTheArithmetic)
{
    // Slightly more than half the gap above 1. Exactly 2^-53 would be a tie, rounded to even, and
    // 1 + 2^-53 would be 1 again.
    EXPECT_EQ(x02ajc(), 0x1p-53 + 0x1p-63);
    EXPECT_GT(1.0 + x02ajc(), 1.0);
    EXPECT_EQ(x02akc(), std::numeric_limits<double>::min());
    EXPECT_EQ(x02alc(), std::numeric_limits<double>::max());
    EXPECT_EQ(x02amc(), x02akc());
    EXPECT_EQ(x02anc(), x02akc());
    EXPECT_EQ(x02ahc(), 18446744073709551616.0);
    EXPECT_EQ(x01aaf_f(), std::acos(-1.0));
    EXPECT_FALSE(x02dac());

    double r[10];
    // A marker behind the nine elements that x02zaz fills; it must still be there afterwards.
    r[9] = -7.0;
    x02zaz(r);
    EXPECT_EQ(r[0], std::numeric_limits<double>::radix);
    EXPECT_EQ(r[1], std::numeric_limits<double>::digits);
    EXPECT_EQ(r[2], x02ajc());
    EXPECT_EQ(r[3], std::sqrt(x02ajc()));
    EXPECT_EQ(r[4], x02amc());
    EXPECT_EQ(r[5], std::sqrt(x02amc()));
    EXPECT_EQ(r[6], 1.0 / x02amc());
    EXPECT_EQ(r[7], std::sqrt(1.0 / x02amc()));
    EXPECT_EQ(r[8], 0.0);
    EXPECT_EQ(r[9], -7.0);
}

TEST(Clock, TellsTheSecondsOfTheCalendar)
{
    // The clock is read before and after the call, so its result must lie between. Both readings
    // are cut to 31 bits, as the time has to fit in an Integer.
    const std::time_t before = std::time(nullptr);
    const Integer now = x05aac();
    EXPECT_GE(now, static_cast<Integer>(before & INT32_MAX));
    EXPECT_LE(now, static_cast<Integer>(std::time(nullptr) & INT32_MAX));
}
