// Workers beside functions that do the same on other arguments.
#include <gtest/gtest.h>

#include "support/twins.hpp"
#include "xel/f04.h"
#include "xel/internal/f01.h"
#include "xel/internal/f02.h"
#include "xel/internal/f04.h"
#include "xel/internal/f06.h"

using namespace xel::test;

// Compares workers with twins by running both on equivalent arguments and demanding equal results.
// left_by makes a call and yields what it leaves in its output arguments, so two routines with
// different parameter lists can be compared directly. Some twins are public functions, others are
// small lambdas that rearrange the data first. The numbers are short binary fractions or small
// integers where exact equality could otherwise fail through a different order of rounding.
TEST(DenseWorkers, CombineAndMeasureVectors)
{
    const std::vector<double> x = {1.5, -2, 3}, y = {4, 0.5, -7};
    for (const Boolean check : {FALSE, TRUE}) {
        EXPECT_EQ(left_by(f01qaw, 3, Out(x), 2.5, y, check), left_by(f06ecc, 3, -2.5, y, 1, Out(x), 1));
        EXPECT_EQ(f01qax(7, 3, 10.0, TRUE, x.data(), y.data(), check), 10.0 + 6 - 1 - 21);
        EXPECT_EQ(f01qax(7, 3, 10.0, FALSE, x.data(), y.data(), check), 10.0 - 6 + 1 + 21);
    }
    EXPECT_EQ(f04jgv(3, y.data(), 0.0, 5.0), 5.0);
    EXPECT_EQ(left_by(f04jgv, 3, y, 0.0, 1e9), left_by(f04jgw, 3, y));
}

// The rotations are real, so that an imaginary part stays twice the real one.
TEST(DenseWorkers, TurnBothPartsOfComplexVectors)
{
    const auto turn_parts = [](Integer n, double acc, double d[], double e[], Complex z[], Integer tdz,
                               XelError* fail) {
        // Three rows of tdz = 4 elements make the 12.
        double re[12];
        for (int k = 0; k < 12; ++k) re[k] = z[k].re;
        // The real routine sees the real parts alone; the imaginary parts are rebuilt by doubling,
        // which is exact.
        f02amc(n, acc, d, e, re, tdz, fail);
        for (int k = 0; k < 12; ++k) z[k] = {re[k], 2 * re[k]};
    };
    Out<Complex> z(12);
    for (int k = 0; k < 12; ++k) z.elements[k] = {1.0 + k % 5, 2 * (1.0 + k % 5)};
    const Out d(std::vector{3.0, 1.0, 2.0});
    const std::vector<double> e = {0, 1, 0.5};
    EXPECT_EQ(left_by(f02ayc, 3, 1e-16, d, e, z, 4, ErrorRecord()),
              left_by(turn_parts, 3, 1e-16, d, e, z, 4, ErrorRecord()));
}

TEST(DenseWorkers, SolveWithAnEnvelopeInAnyStorageOrder)
{
    // The last row of L begins in the second column.
    const std::vector<double> al = {1, 0.5, 1, -2, 1}, unit = {1, 0, 1, 0, 1}, d = {4, 3, 5}, halves(3, 0.5);
    // The same 3 by 2 right side in two layouts. With steps 1 and 3, element (2,1) of by_columns
    // lies at 2 * 1 + 1 * 3 = 5, which holds 6, as does b[2 * 2 + 1].
    const std::vector<double> b = {1, 2, 3, 4, 5, 6}, by_columns = {1, 3, 5, 2, 4, 6};
    const std::vector<Integer> row = {1, 2, 2};
    const Out x(6);
    // The reference result, with right side and solution both stored by rows.
    const auto solution = [&](Xel_SkylineSolve system, const std::vector<double>& l) {
        return left_by(f04mcc, system, 3, 2, l, 5, d, row, b, 2, x, 2, nullptr);
    };
    EXPECT_EQ(left_by(f04mcz, 3, al, 5, d, row, 2, by_columns, 1, 3, 6, Xel_LDLTX, x, 2, 1, 6),
              solution(Xel_LDLTX, al));
    EXPECT_EQ(left_by(f04mcx, 3, al, 5, row, 2, by_columns, 1, 3, 6, x, 2, 1, 6), solution(Xel_LX, al));
    EXPECT_EQ(left_by(f04mcw, 3, al, 5, row, 2, by_columns, 1, 3, 6, x, 2, 1, 6), solution(Xel_LTX, al));
    // With the identity as L, solving with L D is just dividing by D.
    EXPECT_EQ(left_by(f04mcy, 3, d, 2, by_columns, 1, 3, 6, x, 2, 1, 6), solution(Xel_LDX, unit));
    // Multiplying by 2 must equal dividing by 0.5.
    EXPECT_EQ(left_by(f04mcv, 3, 2, by_columns, 1, 3, 6, 2.0, x, 2, 1, 6),
              left_by(f04mcy, 3, halves, 2, by_columns, 1, 3, 6, x, 2, 1, 6));
}
