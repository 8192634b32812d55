// The generator seen from inside.
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "xel/internal/g05.h"

TEST(RandomWorkers, HandOutTheAddressesOfTheGenerator)
{
    Boolean first = TRUE;
    Integer* digits;
    double *pair, *batch, *carried_normal;
    g05caz(&first, &digits, &pair, &batch, &carried_normal);
    EXPECT_EQ(first, FALSE);

    g05cbc(5);
    Integer next;
    // The place of the next value is stored as an Integer behind the 63 values of the batch, so
    // its bytes are copied instead of converting a double.
    std::memcpy(&next, batch + 63, sizeof next);
    double from_digits = 0.0;
    // Each state has four digits of 15 bits, lowest first, in rows of 64. The highest has the
    // weight 2^-15. Column next + 1 belongs to batch[next].
    for (int digit = 0; digit < 4; ++digit) from_digits += std::ldexp(digits[64 * digit + next + 1], 15 * digit - 60);
    const double from_batch = batch[next];
    EXPECT_NEAR(from_digits, from_batch, 1e-15);
    EXPECT_EQ(g05cac(), from_batch);

    // What normal and gamma variates leave for the next ones.
    double normal;
    g05ddc(0.0, 1.0);
    g05dgc(0.5, 1.0, nullptr);
    g05fdc(0.0, 1.0, 1, &normal);
    EXPECT_EQ(pair[0], get_bg05ca().uniform);
    EXPECT_EQ(pair[1], get_bg05ca().gamma);
    EXPECT_EQ(*carried_normal, get_dg05ca().normal);
}
