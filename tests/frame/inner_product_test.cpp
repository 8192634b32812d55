// Inner products in plain and in twice the working precision.
#include <gtest/gtest.h>

#include <cmath>

#include "support/error_record.hpp"
#include "xel/internal/frame.h"

using xel::test::ErrorRecord;

namespace {

struct Sum {
    // The start value -7 marks a result that was not written, which the test of refused steps
    // relies on.
    double high = -7.0, low = -7.0;
    bool operator==(const Sum&) const = default;
};

// The length of the arrays is deduced, and both are walked with step 1 from the start pair. The
// code is checked here, so callers compare sums alone.
template <std::size_t N>
Sum sum_of(const double (&a)[N], const double (&b)[N], Boolean precise, Sum start = {0.0, 0.0})
{
    Sum sum;
    ErrorRecord fail;
    x03aac(a, N, b, N, N, 1, 1, start.high, start.low, &sum.high, &sum.low, precise, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    return sum;
}

}  // namespace

TEST(InnerProduct, KeepsWhatAnOrdinarySumLoses)
{
    // Doubles near 1e16 are 2 apart, so 1e16 + 1 rounds back to 1e16 and the plain sum ends at 0.
    // Taking the two large terms first would give 1, hence the order matters.
    const double cancelling[] = {1e16, 1.0, -1e16}, ones[] = {1.0, 1.0, 1.0};
    EXPECT_EQ(sum_of(cancelling, ones, TRUE), (Sum{1.0, 0.0}));
    EXPECT_EQ(sum_of(cancelling, ones, FALSE), (Sum{0.0, 0.0}));  // in the order of the indices

    // The square is 1 + 2^-29 + 2^-60. The last term does not fit beside the 1 in 53 bits and has
    // to appear in the low part.
    const double square[] = {1.0 + 0x1p-30};
    EXPECT_EQ(sum_of(square, square, TRUE), (Sum{1.0 + 0x1p-29, 0x1p-60}));

    // a b - c d, whose products agree in 16 digits: 2^54 - 1 against 2^54.
    const double a[] = {0x1p27 + 1.0, -0x1p27}, b[] = {0x1p27 - 1.0, 0x1p27};
    EXPECT_EQ(sum_of(a, b, TRUE), (Sum{-1.0, 0.0}));
}

TEST(InnerProduct, ChainsThroughItsPair)
{
    // The low 1.0 of the first half must survive into the second, where -1e16 cancels the high
    // part. Passing on the high part alone would lose it.
    const double first[] = {1e16, 1.0}, second[] = {-1e16, 0x1p-60}, ones[] = {1.0, 1.0};
    const Sum half = sum_of(first, ones, TRUE);
    EXPECT_EQ(half, (Sum{1e16, 1.0}));
    EXPECT_EQ(sum_of(second, ones, TRUE, half), (Sum{1.0, 0x1p-60}));
}

TEST(InnerProduct, SplitsTheLargestNumbers)
{
    // Splitting a factor by multiplying it with 2^27 + 1 would overflow for the largest double,
    // although the product itself is well in range.
    const double large[] = {0x1.fffffffffffffp1023}, small[] = {0x1.0000000000001p-10};
    const Sum sum = sum_of(large, small, TRUE);
    EXPECT_EQ(sum.high, large[0] * small[0]);
    // The fused operation rounds once, so it gives the exact error of the rounded product.
    EXPECT_EQ(sum.low, std::fma(large[0], small[0], -sum.high));
    EXPECT_EQ(sum_of(small, large, TRUE), sum);
}

TEST(InnerProduct, StepsThroughItsVectors)
{
    // The -9 entries lie between the steps and must not be read into the sum. Steps 2 and 3 pick
    // 1, 2, 3 and 1, 10, 100, so the result is 1000 + 1 + 20 + 300 = 1321.
    const double a[] = {1.0, -9.0, 2.0, -9.0, 3.0}, b[] = {1.0, -9.0, -9.0, 10.0, -9.0, -9.0, 100.0};
    for (const Boolean precise : {FALSE, TRUE}) {
        Sum sum;
        ErrorRecord fail;
        x03aac(a, 5, b, 7, 3, 2, 3, 1000.0, 0.0, &sum.high, &sum.low, precise, &fail);
        EXPECT_EQ(sum, (Sum{1321.0, 0.0}));
        // With no terms the start comes back, but the plain sum ignores its low part and returns 0
        // there.
        x03aac(a, 5, b, 7, 0, 2, 3, 0.5, 0x1p-60, &sum.high, &sum.low, precise, &fail);
        EXPECT_EQ(sum, (Sum{0.5, precise ? 0x1p-60 : 0.0}));
    }
    Sum unchecked;
    // x03aay takes neither array lengths nor an error record, so the caller answers for both; it
    // works with the full pair, as the kept 2^-60 shows.
    x03aay(a, b, 3, 2, 3, 1000.0, 0x1p-60, &unchecked.high, &unchecked.low);
    EXPECT_EQ(unchecked, (Sum{1321.0, 0x1p-60}));
}

TEST(InnerProduct, RefusesTheFirstBadStep)
{
    Sum sum;
    ErrorRecord fail;
    // Several arguments are bad at once. The step of a is reported before that of b, and both
    // before the lengths, which are too small for three terms.
    x03aac(nullptr, 0, nullptr, 0, 3, 0, -1, 0.0, 0.0, &sum.high, &sum.low, TRUE, &fail);
    EXPECT_EQ(fail.code, XE_INT_ARG_LE);
    EXPECT_TRUE(fail.says("stepa must not be less than or equal to 0: stepa = 0.")) << fail.message;
    x03aac(nullptr, 0, nullptr, 0, 3, 1, -1, 0.0, 0.0, &sum.high, &sum.low, TRUE, &fail);
    EXPECT_TRUE(fail.says("stepb must not be less than or equal to 0: stepb = -1.")) << fail.message;
    EXPECT_EQ(sum, Sum());
}
