// Transforms of many sequences with a trigonometric table, in one and two dimensions, and their conjugates.
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

#include "fourier/direct_sum.hpp"
#include "fourier/transform.hpp"
#include "support/error_record.hpp"
#include "xel/c06.h"

using namespace xel::test;

namespace {

// A table is 2n doubles long: cosines in the first half, negated sines in the second, and n itself
// in the last slot of each half. A failure is recorded with EXPECT because ASSERT returns without
// a value and so can't be used in a function that returns a Row.
Row table_for(Integer n)
{
    Row trig(2 * n);
    ErrorRecord fail;
    c06gzc(n, trig.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    return trig;
}

// The handler is a plain function and can't carry a counter of its own, so the count is global and
// must be cleared before each call that it is to measure.
int reports;
void count_report(char*, Integer, char*) { ++reports; }

}  // namespace

TEST(ManySequences, TableHoldsTheTwiddleFactorsOfEachPass)
{
    const Row t12 = table_for(12), t14 = table_for(14);
    const auto angle = [](double turns) { return 2 * std::numbers::pi * turns; };
    for (Integer j = 1; j <= 5; ++j) {
        for (Integer i = 0; i < 2; ++i) {
            // Radix 6 takes two angles for each j, ten entries in all. For j = 5 and i = 1 the
            // index is 9 and the angle 5/12 of a turn, so entry 9 is cos 150° and entry 21 is -sin
            // 150°.
            const Integer at = 2 * (j - 1) + i;
            EXPECT_NEAR(t12[at], std::cos(angle(i * j / 12.0)), 1e-15);
            EXPECT_NEAR(t12[12 + at], -std::sin(angle(i * j / 12.0)), 1e-15);
        }
    }
    // The pass of radix 2 that follows has the single angle 0, so its entries are exact. The slots
    // after it, 11 and 23, hold the length by which a transform recognises its table.
    EXPECT_EQ(t12[10], 1.0);
    EXPECT_EQ(t12[22], 0.0);
    EXPECT_EQ(t12[11], 12.0);
    EXPECT_EQ(t12[23], 12.0);
    for (Integer i = 0; i < 7; ++i) EXPECT_NEAR(t14[i], std::cos(angle(i / 14.0)), 1e-15);
    // The seven entries of the radix 2 pass come first in this half too, so the pass of radix 7
    // begins at 14 + 7 = 21, which is j = 1.
    for (Integer j = 1; j <= 6; ++j) EXPECT_NEAR(t14[14 + 6 + j], -std::sin(angle(j / 7.0)), 1e-15);
    EXPECT_EQ(table_for(1), (Row{1.0, 1.0}));
}

// The methods differ with the length, its factors and the number of sequences: 101 and 1009 are convolutions, by a grid
// where there are few of them, 13 * 101 mixes both, 48 rows fill several groups.
TEST(ManySequences, AreTheSumsThatDefineThem)
{
    for (const Integer n : {1, 2, 3, 4, 5, 6, 7, 8, 11, 35, 36, 48, 97, 101, 202, 512, 600, 1009, 1313, 2187}) {
        const Row trig = table_for(n);
        for (const Integer m : {1, 2, 7, 48}) {
            SCOPED_TRACE(testing::Message() << m << " of length " << n);
            const Row x = random_row(m * n, 1), y = random_row(m * n, 2), none(n, 0.0);
            Row re = x, im = y, real = x, back = x;
            ErrorRecord fail;
            c06frc(m, n, re.data(), im.data(), trig.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            c06fpc(m, n, real.data(), trig.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            back = real;
            // The forward transform of real data is Hermitian, and transforming its conjugate
            // gives the inverse. Both directions carry 1 / sqrt n, so x comes back without a
            // further factor.
            c06gqc(m, n, back.data(), &fail);
            c06fqc(m, n, back.data(), trig.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

            Distance complex_error, real_error, back_error;
            for (Integer i = 0; i < m * n; ++i) back_error.add(back[i], x[i]);
            for (const Integer row : {0, m / 2, m - 1}) {
                // A true element costs a sum over the whole row, so at most 40 of them are
                // checked: all for n below 40, every 55th for n = 2187.
                for (Integer k = 0; k < n; k += 1 + n / 40) {
                    // Hermitian rows keep the real part of element k at k, up to n / 2, and its
                    // imaginary part at n - k. For n = 5, slot 3 holds the imaginary part of
                    // element 2.
                    const Integer at = row * n + k, stored = std::min(k, n - k);
                    const Element z = transform_element(&x[row * n], &y[row * n], n, k);
                    complex_error.add(re[at], z.real());
                    complex_error.add(im[at], z.imag());
                    const Element r = transform_element(&x[row * n], none.data(), n, stored);
                    real_error.add(real[at], k <= n / 2 ? r.real() : r.imag());
                }
            }
            EXPECT_LE(complex_error.size(), tolerance(n));
            EXPECT_LE(real_error.size(), tolerance(n));
            // Two transforms have rounded these values, hence twice the tolerance.
            EXPECT_LE(back_error.size(), 2 * tolerance(n));
        }
    }
}

TEST(ManySequences, DoNotDisturbEachOther)
{
    const Integer m = 40;
    for (const Integer n : {8, 9, 64, 1024}) {
        SCOPED_TRACE(n);
        const Row trig = table_for(n);
        Row x = random_row(m * n);
        // Neighbouring rows differ by factors of 2^100 or more, so the slightest leak from a large
        // row would swamp a small one. Powers of two change no significant digits.
        for (Integer i = 0; i < m * n; ++i) x[i] *= std::ldexp(1.0, 100 * (i / n % 3));
        // The NaN has to spread over its own row and stay out of the others, even where rows are
        // worked on in groups.
        x[5 * n + 1] = std::numeric_limits<double>::quiet_NaN();
        Row together = x, back = x;
        c06fpc(m, n, together.data(), trig.data(), nullptr);
        c06fqc(m, n, back.data(), trig.data(), nullptr);
        for (Integer row = 0; row < m; ++row) {
            SCOPED_TRACE(row);
            // Both copies are taken from x before either is transformed, because the calls
            // overwrite their input.
            Row alone(&x[row * n], &x[row * n] + n), back_alone = alone;
            c06fpc(1, n, alone.data(), trig.data(), nullptr);
            c06fqc(1, n, back_alone.data(), trig.data(), nullptr);
            Distance error, back_error;
            for (Integer k = 0; k < n; ++k) {
                error.add(together[row * n + k], alone[k]);
                back_error.add(back[row * n + k], back_alone[k]);
            }
            // Comparisons with NaN are false, so a NaN that reached another row would make its
            // EXPECT_LE fail. Row 5 needs the opposite check.
            if (row == 5) {
                EXPECT_TRUE(std::isnan(error.size()) && std::isnan(back_error.size()));
            } else {
                EXPECT_LE(error.size(), tolerance(n));
                EXPECT_LE(back_error.size(), tolerance(n));
            }
        }
    }
}

TEST(ManySequences, InTwoDimensionsTransformRowsAndColumns)
{
    for (const auto& [m, n] : {std::pair{1, 1}, {1, 6}, {5, 1}, {4, 21}, {40, 18}}) {
        SCOPED_TRACE(testing::Message() << m << " by " << n);
        const Row x = random_row(m * n, 1), y = random_row(m * n, 2), trigm = table_for(m), trign = table_for(n);
        Row re = x, im = y;
        ErrorRecord fail;
        c06fuc(m, n, re.data(), im.data(), trigm.data(), trign.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

        Distance error;
        for (Integer k2 = 0; k2 < n; ++k2) {
            // The truth is built in two steps: element k2 of each row by the definition, then the
            // transform of that column of m values.
            Row row_re(m), row_im(m);
            for (Integer j = 0; j < m; ++j) {
                const Element z = transform_element(&x[j * n], &y[j * n], n, k2);
                row_re[j] = static_cast<double>(z.real());
                row_im[j] = static_cast<double>(z.imag());
            }
            for (Integer k1 = 0; k1 < m; ++k1) {
                const Element z = transform_element(row_re.data(), row_im.data(), m, k1);
                error.add(re[k1 * n + k2], z.real());
                error.add(im[k1 * n + k2], z.imag());
            }
        }
        // The intermediate column is rounded to double, which earns the extra unit. The logarithm
        // of m * n is the sum of those of both directions.
        EXPECT_LE(error.size(), 1 + tolerance(m * n));
    }
}

TEST(ManySequences, ReportEveryWrongSizeAndForeignTables)
{
    const Row trig4 = table_for(4), trig5 = table_for(5), before(20, 0.5);
    const struct {
        // reports counts the calls of the handler. A wrong m doesn't end the checks, so m = 0 with
        // n = 0 is reported twice.
        Integer m, n, reports, code;
        const char* says;
    } cases[] = {
        {0, 4, 1, XE_INT_ARG_LT, "m must not be less than 1: m = 0."},
        {0, 0, 2, XE_INT_ARG_LT, "n must not be less than 1: n = 0."},
        {4, 5, 1, XE_C06_NOT_TRIG, "Value of n and trig array are incompatible\n  or trig array not initialized."},
    };
    for (const auto& c : cases) {
        Row x = before, y = before;
        const auto expect_refused = [&](const auto& call, const char* says, Integer expected_reports) {
            ErrorRecord fail;
            fail.handler = count_report;
            reports = 0;
            call(&fail);
            EXPECT_EQ(fail.code, c.code);
            EXPECT_TRUE(fail.says(says)) << fail.message;
            EXPECT_EQ(reports, expected_reports);
            // A refused call must leave its data as it was, so arguments are checked before
            // anything is written.
            EXPECT_EQ(x, before);
            EXPECT_EQ(y, before);
        };
        const double* trig = trig4.data();
        expect_refused([&](XelError* f) { c06frc(c.m, c.n, x.data(), y.data(), trig, f); }, c.says, c.reports);
        expect_refused([&](XelError* f) { c06fpc(c.m, c.n, x.data(), trig, f); }, c.says, c.reports);
        expect_refused([&](XelError* f) { c06fqc(c.m, c.n, x.data(), trig, f); }, c.says, c.reports);
        if (c.code == XE_C06_NOT_TRIG) {
            // The tables are swapped, 5 for m = 4 and 4 for n = 5. Both are reported, and the
            // message looked for is that of the second.
            expect_refused([&](XelError* f) { c06fuc(4, 5, x.data(), y.data(), trig5.data(), trig, f); },
                           "Value of n and trign array", 2);
        } else {
            // These two take no table, so just the cases with a wrong size apply to them.
            expect_refused([&](XelError* f) { c06gqc(c.m, c.n, x.data(), f); }, c.says, c.reports);
            expect_refused([&](XelError* f) { c06gsc(c.m, c.n, before.data(), x.data(), y.data(), f); }, c.says,
                           c.reports);
        }
    }
}

TEST(ManySequences, TooLargeToAddressAreNotBegun)
{
    using namespace xel::fourier;
    // 2^60 elements of 8 bytes would need 2^63 bytes, more than a signed 64-bit offset can reach.
    // The refusal shows as a false object.
    EXPECT_FALSE(Transform(Values::complex, 1 << 30, 1 << 30));
    // A prime whose convolution would be too long.
    EXPECT_FALSE(Transform(Values::complex, 2147483647, 1));
}

TEST(Conjugates, ChangeTheSignOfImaginaryParts)
{
    Row x{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, y{1, -2};
    // In rows of five, slots 0 to 2 are real parts and slots 3 and 4 imaginary ones, so 4, 5, 9
    // and 10 change sign.
    c06gqc(2, 5, x.data(), nullptr);
    EXPECT_EQ(x, (Row{1, 2, 3, -4, -5, 6, 7, 8, -9, -10}));
    // Now the first four values count as one sequence, whose one imaginary part is slot 3: -4
    // turns back to 4 and the -5 beyond stays.
    c06gbc(4, x.data(), nullptr);
    EXPECT_EQ(x, (Row{1, 2, 3, 4, -5, 6, 7, 8, -9, -10}));
    c06gcc(2, y.data(), nullptr);
    EXPECT_EQ(y, (Row{-1, 2}));

    Row u(8), v(8);
    // The row 1, 2, 3, 4 stands for 1, 2 + 4i, 3, 2 - 4i: elements 0 and n / 2 are real, and
    // element 3 is the conjugate of element 1. The temporary Row lives until the call has
    // returned.
    c06gsc(2, 4, Row{1, 2, 3, 4, 5, 6, 7, 8}.data(), u.data(), v.data(), nullptr);
    EXPECT_EQ(u, (Row{1, 2, 3, 2, 5, 6, 7, 6}));
    EXPECT_EQ(v, (Row{0, 4, 0, -4, 0, 8, 0, -8}));
}
