// Designed experiments: analyses of variance, comparisons of means, and dummy variables.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g04.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;
using Codes = std::vector<Integer>;

// Holds room for what an analysis of n plots and nt treatments returns. There can't be more
// blocks, rows or columns than plots, so n elements do for each. The table has room for six rows
// of five numbers; an analysis in blocks fills the first four.
struct Design {
    Integer nt;
    double mean = 0.0;
    Vector block_means, means, table, c, residuals, efficiency, rows, columns;
    Codes replications;
    ErrorRecord fail;

    Design(std::size_t n, Integer nt)
        : nt(nt),
          block_means(n),
          means(nt),
          table(30),
          c(nt * nt),
          residuals(n),
          efficiency(nt),
          rows(n),
          columns(n),
          replications(nt)
    {
    }
    // Valid for i > j only: the lower triangle of c has standard errors of differences, while the
    // diagonal and the upper triangle have variances.
    double error_of_difference(Integer i, Integer j) const { return c[i * nt + j]; }
};

// lost goes to the library as it is and lowers the residual degrees of freedom, though not one for
// one; the tests below give numbers.
Design in_blocks(const Vector& y, Xel_BlockLayout layout, Integer blocks, Integer nt, const Codes& treatment,
                 Integer lost = 0)
{
    Design d(y.size(), nt);
    g04bbc(Integer(y.size()), y.data(), layout, blocks, nt, treatment.data(), &d.mean, d.block_means.data(),
           d.means.data(), d.table.data(), d.c.data(), nt, d.replications.data(), d.residuals.data(),
           d.efficiency.data(), 0.0, lost, &d.fail);
    return d;
}
// The means of the replicates go into block_means here, and those of rows and columns have vectors
// of their own.
Design in_rows_and_columns(Integer replicates, Integer rows, Integer columns, const Vector& y, Integer nt,
                           const Codes& treatment, Integer lost = 0)
{
    Design d(y.size(), nt);
    g04bcc(replicates, rows, columns, y.data(), nt, treatment.data(), &d.mean, d.means.data(), d.table.data(),
           d.c.data(), nt, d.replications.data(), d.block_means.data(), d.rows.data(), d.columns.data(),
           d.residuals.data(), d.efficiency.data(), 0.0, lost, &d.fail);
    return d;
}

// Owns the arrays that g04cac hands out and gives them back when it ends. A copy would hold the
// same pointers and release them a second time, so the objects are built in place and not copied.
struct Factorial {
    Integer rows = 0, cells = 0;
    double *table, *means, *effects, *errors, *block_means;
    Integer* ends;
    Vector residuals;
    ErrorRecord fail;

    Factorial(const Vector& y, const Codes& levels, Integer blocks, Integer order, Integer lost = 0)
        : residuals(y.size())
    {
        g04cac(Integer(y.size()), y.data(), Integer(levels.size()), levels.data(), blocks, order, lost, &rows, &table,
               &means, &cells, &effects, &ends, &errors, &block_means, residuals.data(), &fail);
    }
    // Runs after refused designs too, since several tests build a Factorial just for its error.
    ~Factorial() { g04czc(&table, &means, &effects, &ends, &errors, &block_means); }
};

// Degrees of freedom, sum of squares and, where there are any, F and its probability.
struct Row {
    // Residual and total have neither F nor probability, and the zeros here demand that the table
    // has zeros there as well.
    double degrees, squares, f = 0.0, probability = 0.0;
};
// Compares as many rows as are given, so a caller may leave out the last ones. Sums of squares are
// held to a bound relative to their size; F and probability, which the tests quote to four to six
// decimals, to 6e-6. The mean square in column 2 isn't looked at.
void expect_table(const double table[], const std::vector<Row>& rows, double bound = 1e-11)
{
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const double* const row = table + 5 * i;
        EXPECT_EQ(row[0], rows[i].degrees) << i;
        EXPECT_NEAR(row[1], rows[i].squares, bound * (1.0 + rows[i].squares)) << i;
        EXPECT_NEAR(row[3], rows[i].f, 6e-6) << i;
        EXPECT_NEAR(row[4], rows[i].probability, 6e-6) << i;
    }
}

// Five treatments in ten blocks of three, every pair together three times.
const Vector yields = {1, 5, 4, 5, 10, 6, 2, 9, 3, 4, 8, 6, 2, 4, 7, 6, 7, 5, 5, 7, 2, 7, 2, 4, 8, 4, 2, 10, 8, 7};
const Codes treatments = {1, 2, 3, 1, 2, 4, 1, 3, 5, 1, 4, 5, 2, 3, 4, 2, 3, 5, 2, 4, 5, 3, 4, 5, 1, 2, 5, 1, 3, 4};

}  // namespace

TEST(BlockDesign, IncompleteBlocksAdjustTheMeans)
{
    // Blocks are taken first and treatments adjusted for them, with 9 + 4 + 16 = 29 degrees of
    // freedom.
    const Design found = in_blocks(yields, Xel_SerialBlocks, 10, 5, treatments);
    ASSERT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    expect_table(found.table.data(), {{9, 60.0, 1.17359, 0.37314},
                                      {4, 31.77777777777778, 1.39853, 0.27910},
                                      {16, 90.88888888888889},
                                      {29, 182.0 + 2.0 / 3.0}});
    EXPECT_NEAR(found.mean, 160.0 / 30.0, 1e-14);
    // Differences between means are compared, which don't depend on how the adjusted means are
    // centred.
    EXPECT_NEAR(found.means[1] - found.means[0], 1.2, 1e-13);
    EXPECT_NEAR(found.means[2] - found.means[0], 2.4, 1e-13);
    // The residual mean square is 90.889 / 16 = 5.6806. For blocks of three and pairs together
    // three times, the variance of a difference is 2 * 5.6806 * 3 / (3 * 5) = 2.2722, whose root
    // is 1.5074.
    EXPECT_NEAR(found.error_of_difference(1, 0), 1.50738920727934, 1e-13);
    // The zero belongs to the overall mean. In a balanced design all other contrasts share one
    // efficiency: 3 * 5 / (6 * 3) = 5 / 6, with six plots for each treatment.
    EXPECT_NEAR(found.efficiency[0], 0.0, 1e-15);
    for (int i = 1; i < 5; ++i) EXPECT_NEAR(found.efficiency[i], 5.0 / 6.0, 1e-14);

    // The same plots, block by block in turn.
    Vector y(30);
    Codes it(30);
    for (int b = 0; b < 10; ++b)
        for (int i = 0; i < 3; ++i) {
            // Plot i of block b moves to i * 10 + b, so the first plots of all ten blocks come
            // first, then all the second ones.
            y[i * 10 + b] = yields[3 * b + i];
            it[i * 10 + b] = treatments[3 * b + i];
        }
    const Design turned = in_blocks(y, Xel_ParallelBlocks, 10, 5, it);
    for (int i = 0; i < 20; ++i) EXPECT_NEAR(turned.table[i], found.table[i], 1e-11);
    for (int b = 0; b < 10; ++b) EXPECT_NEAR(turned.block_means[b], (y[b] + y[b + 10] + y[b + 20]) / 3.0, 1e-13);
}

TEST(BlockDesign, CompleteBlocksAndRandomisedOnes)
{
    const Design randomised =
        in_blocks({3.1, 2.7, 4.4, 5.0, 3.9, 6.1, 2.2, 3.3}, Xel_NoBlocks, 0, 3, {1, 1, 2, 2, 2, 3, 3, 3});
    // Without blocks their row stays in the table, with zeros, so treatments and residual keep
    // their places.
    expect_table(randomised.table.data(),
                 {{0, 0}, {2, 2.825416666666667, 0.80511, 0.4976}, {5, 8.773333333333333}, {7, 11.59875}});
    EXPECT_NEAR(randomised.means[0], 2.9, 1e-15);
    // Treatments 1 and 2 have two and three plots, and the residual variance is 8.7733 / 5.
    EXPECT_NEAR(randomised.error_of_difference(1, 0), std::sqrt(8.773333333333333 / 5.0 * (1.0 / 2.0 + 1.0 / 3.0)),
                1e-14);

    // Seven blocks of two: effects of both kinds come out as they went in.
    Vector y;
    Codes it;
    for (int b = 0; b < 7; ++b)
        for (int t = 0; t < 2; ++t) {
            // The half is added where b and t are both even or both odd. Treatment 1 gains it in
            // four blocks and loses it in three, treatment 2 the other way round, so their
            // difference is 3 less 1 / 7.
            y.push_back(b * b + 3.0 * t + (b % 2 == t ? 0.5 : -0.5));
            it.push_back(t + 1);
        }
    const Design complete = in_blocks(y, Xel_SerialBlocks, 7, 2, it);
    EXPECT_NEAR(complete.means[1] - complete.means[0], 3.0 - 1.0 / 7.0, 1e-13);
    EXPECT_EQ(complete.efficiency[0], 1.0);
    // In the last block the halves cancel: 36 + 3 / 2 = 37.5.
    EXPECT_NEAR(complete.block_means[6], 37.5, 1e-13);
    const Design filled_in = in_blocks(y, Xel_SerialBlocks, 7, 2, it, 2);
    // 14 plots leave 13 - 6 - 1 = 6 residual degrees of freedom, and a lost of 2 makes them 5.
    EXPECT_EQ(filled_in.table[10], 5.0);
}

TEST(AnalysisOfVariance, LevelOfTheDataDoesNotMatter)
{
    // Nine groups whose means are an eighth apart, with errors of an eighth: F is the number of replicates.
    constexpr Integer replicates = 2001, n = 9 * replicates;
    // Eighths can be added to 1e12 exactly, so the data have no rounding errors, and any
    // difference in the results comes from the analysis.
    for (const double level : {0.0, 1e6, 1e12}) {
        Vector y(n);
        Codes group(n);
        for (Integer i = 0; i < n; ++i) {
            const Integer g = i / replicates, r = i % replicates;
            group[i] = g + 1;
            // In eighths, the group means are one 0, four 1 and four -1, and the errors one 0 and
            // a thousand each of 1 and -1. The mean square between groups is replicates * 8 / 64 /
            // 8, that within them 9 * 2000 / 64 / 18000 = 1 / 64, so F is the number of
            // replicates.
            y[i] = level + 0.125 * ((g == 0 ? 0 : g % 2 == 0 ? 1 : -1) + (r == 0 ? 0 : r % 2 == 0 ? 1 : -1));
        }
        const Design d = in_blocks(y, Xel_NoBlocks, 1, 9, group);
        ASSERT_EQ(d.fail.code, XE_NOERROR) << d.fail.message;
        EXPECT_NEAR(d.table[8], replicates, 1e-8);
        // The bound grows with the level, since doubles near 1e12 are about 1.2e-4 apart.
        EXPECT_NEAR(d.means[1] - d.means[0], -0.125, 1e-16 * level + 1e-12);

        // The same nine groups as cells of three by three. Both factors and their interaction
        // share what lay between the groups, so their three sums of squares are added before
        // comparing.
        const Integer levels[] = {3, 3};
        Integer rows, count, *ends;
        double *table, *means, *effects, *errors, *blocks;
        Vector residuals(n);
        ErrorRecord fail;
        g04cac(n, y.data(), 2, levels, 1, 2, 0, &rows, &table, &means, &count, &effects, &ends, &errors, &blocks,
               residuals.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(table[6] + table[11] + table[16], 8.0 / 64.0 * replicates, 1e-9);
        EXPECT_NEAR(table[21], 9.0 / 64.0 * (replicates - 1), 1e-9);
        g04czc(&table, &means, &effects, &ends, &errors, &blocks);
    }
}

// The rounding errors of a perfect fit would tell differences between treatments that have none.
TEST(AnalysisOfVariance, PerfectFitShowsNoDifferences)
{
    for (const double unit : {0.1, 0.7, 1e-9}) {
        Vector y;
        Codes treatment;
        for (int i = 0; i < 30; ++i) {
            // i / 3 * 7 % 10 is worked from left to right, so each block gets another number from
            // 0 to 9 and its three plots are equal: block 3 has 21 % 10 = 1, hence 2 units. Blocks
            // explain everything, and the residual is rounding error alone.
            y.push_back(unit * (1 + i / 3 * 7 % 10));
            treatment.push_back(1 + i % 3);
        }
        EXPECT_EQ(in_blocks(y, Xel_SerialBlocks, 10, 3, treatment).fail.code, XE_G04BB_RES_DF) << unit;
        // The factor of ten levels takes the place of the blocks.
        EXPECT_EQ(Factorial(y, {10, 3}, 0, 1).fail.code, XE_G04CA_RES_DF) << unit;
    }
}

TEST(BlockDesign, TellsWhatTheDesignCannotShow)
{
    const Vector y = {1, 2, 4, 8, 16, 32, 64, 128};
    // Treatments 1 and 2 share blocks with each other and so do 3 and 4, but no block links the
    // two pairs, so they can't be compared.
    EXPECT_EQ(in_blocks(y, Xel_SerialBlocks, 4, 4, {1, 2, 2, 1, 3, 4, 4, 3}).fail.code, XE_G04BB_DESIGN);
    // Each block has a single treatment, so block and treatment differences can't be told apart.
    EXPECT_EQ(in_blocks(y, Xel_SerialBlocks, 4, 4, {1, 1, 2, 2, 3, 3, 4, 4}).fail.code, XE_G04BB_TREAT);
    Vector long_blocks(98);  // 1/49 isn't a double whose 49-fold is 1
    Codes by_block(98, 1);
    for (int i = 0; i < 98; ++i) long_blocks[i] = std::sin(i);
    // Two blocks of 49 plots with one treatment each, the same case with sizes that don't divide
    // exactly.
    std::fill(by_block.begin() + 49, by_block.end(), 2);
    EXPECT_EQ(in_blocks(long_blocks, Xel_SerialBlocks, 2, 2, by_block).fail.code, XE_G04BB_TREAT);
    // One plot for each treatment leaves nothing to estimate the error from.
    EXPECT_EQ(in_blocks(y, Xel_NoBlocks, 0, 8, {1, 2, 3, 4, 5, 6, 7, 8}).fail.code, XE_G04BB_RES_DF);
    // Treatment 3 has no plot.
    EXPECT_EQ(in_blocks(y, Xel_NoBlocks, 0, 3, {1, 1, 1, 1, 2, 2, 2, 2}).fail.code, XE_IT_ARRAY);
    // The mean of equal values such as 0.1 may be rounded, and that mustn't hide that they're
    // constant.
    EXPECT_EQ(in_blocks(Vector(6, 0.1), Xel_NoBlocks, 0, 2, {1, 2, 1, 2, 1, 2}).fail.code, XE_ARRAY_CONSTANT);
    // Eight plots don't divide into three blocks.
    EXPECT_EQ(in_blocks(y, Xel_SerialBlocks, 3, 2, {1, 2, 1, 2, 1, 2, 1, 2}).fail.code, XE_INT_2);
}

TEST(RowColumnDesign, UnbalancedReplicatesAndLatinSquares)
{
    Vector y;
    // Rounding to halves makes the observations exact, whatever the last digits of the sine.
    for (int i = 1; i <= 24; ++i) y.push_back(std::nearbyint(std::sin(i) * 10.0) / 2.0);
    const Design found =
        in_rows_and_columns(2, 3, 4, y, 5, {1, 2, 3, 4, 2, 3, 4, 5, 5, 1, 2, 3, 4, 5, 1, 2, 3, 4, 5, 1, 1, 3, 2, 4});
    ASSERT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // The rows are replicates, rows within them 2 * 2, columns within them 2 * 3, treatments and
    // residual. Their degrees of freedom, 1 + 4 + 6 + 4 + 8, make the 23 of the total, which isn't
    // compared.
    expect_table(found.table.data(), {{1, 0.09375, 0.00762, 0.932590},
                                      {4, 52.45833333333333, 1.06577, 0.432972},
                                      {6, 2.8125, 0.03809, 0.999598},
                                      {4, 161.93243624046, 3.28989, 0.071264},
                                      {8, 98.44256375954}});
    EXPECT_NEAR(found.mean, -0.5 / 24.0, 1e-15);
    EXPECT_NEAR(found.block_means[1], 0.5 / 12.0, 1e-15);
    EXPECT_NEAR(found.means[1] - found.means[0], -5.66740994854203, 1e-12);
    EXPECT_NEAR(found.means[4] - found.means[0], 1.17884328827725, 1e-12);
    EXPECT_NEAR(found.error_of_difference(4, 0), 2.76390382099591, 1e-12);

    // A cyclic square whose only residual is one contrast.
    Codes square;
    Vector sums;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) {
            square.push_back(1 + (i + j) % 4);
            // Row, column and treatment effects are added, and then a pattern of 1 and -1 that
            // sums to zero over every row, column and treatment. None of the effects can absorb
            // it, so it remains as the residual, with a sum of squares of 16.
            sums.push_back(10.0 * i + j * j - 5.0 * square.back() + (i % 2 == 0 ? 1.0 : -1.0) * (j < 2 ? 1.0 : -1.0));
        }
    const Design latin = in_rows_and_columns(1, 4, 4, sums, 4, square);
    ASSERT_EQ(latin.fail.code, XE_NOERROR) << latin.fail.message;
    // 15 degrees of freedom less 3 each for rows, columns and treatments leave 6. The next line
    // sees 5 with a lost of 2.
    EXPECT_EQ(latin.table[20], 6.0);
    EXPECT_EQ(in_rows_and_columns(1, 4, 4, sums, 4, square, 2).table[20], 5.0);
    // A single replicate has no differences between replicates, but its row remains in the table.
    EXPECT_EQ(latin.table[0], 0.0);
    EXPECT_NEAR(latin.rows[3] - latin.rows[0], 30.0, 1e-12);
    EXPECT_NEAR(latin.columns[3] - latin.columns[0], 9.0, 1e-12);
    double left = 0.0;
    for (const double r : latin.residuals) left += r * r;
    // The sum of squares in the table must be that of the residuals handed back, not just a
    // difference of other sums.
    EXPECT_NEAR(latin.table[21], left, 1e-11);
}

TEST(FactorialDesign, MainEffectsAndInteractions)
{
    const Vector y = {274, 361, 253, 325, 317, 339, 326, 402, 336, 379, 345, 361,
                      352, 334, 318, 339, 393, 358, 350, 340, 203, 397, 356, 298};
    // The last number is how many factors an interaction may join: with 3 the table has all
    // interactions, with 2 just those of pairs.
    const Factorial all(y, {2, 3, 2}, 2, 3), pairs(y, {2, 3, 2}, 2, 2);
    ASSERT_EQ(all.fail.code, XE_NOERROR) << all.fail.message;
    ASSERT_EQ(all.rows, 10);
    // After the blocks come the three factors, their three pairs and the interaction of all three,
    // then residual and total.
    expect_table(all.table, {{1, 16.666666666667, 0.00836, 0.928793},
                             {1, 704.166666666667, 0.35320, 0.564329},
                             {2, 3483.083333333333, 0.87354, 0.444531},
                             {1, 7004.166666666667, 3.51321, 0.087668},
                             {2, 1548.083333333333, 0.38825, 0.687180},
                             {1, 522.666666666667, 0.26216, 0.618761},
                             {2, 9264.583333333333, 2.32350, 0.143975},
                             {2, 2175.583333333333, 0.54562, 0.594386},
                             {11, 21930.333333333333},
                             {23, 46649.333333333333}});
    // Without the triple interaction the residual takes it in: 21930.333 + 2175.583 = 24105.917.
    // With one term fewer, it's in row 7 instead of 8.
    EXPECT_NEAR(pairs.table[5 * 7 + 1], 24105.916666666667, 1e-8);
    EXPECT_EQ(Factorial(y, {2, 3, 2}, 2, 3, 2).table[5 * 8], 10.0);

    // The means of all terms lie one after another, and ends tells where each term stops: 2, 3 and
    // 2 levels, then 6, 4 and 6 cells of pairs, then 12. The last pair therefore starts at 17.
    const Integer ends[] = {2, 5, 7, 13, 17, 23, 35};
    for (int t = 0; t < 7; ++t) EXPECT_EQ(all.ends[t], ends[t]) << t;
    const double cells[] = {325.50, 359.25, 277.50, 360.00, 352.75, 339.00};  // of the last two factors
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(all.means[17 + i], cells[i], 1e-11) << i;
    // Each mean of this pair rests on 24 / 6 = 4 plots, so a difference has variance 2 / 4 of the
    // residual mean square.
    EXPECT_NEAR(all.errors[5], std::sqrt(21930.333333333333 / 11.0 / 2.0), 1e-11);
    // The overall mean comes first and the blocks follow it, so [2] is the second block.
    EXPECT_NEAR(all.block_means[0], 8056.0 / 24.0, 1e-11);
    EXPECT_NEAR(all.block_means[2], 336.5, 1e-11);
    EXPECT_NEAR(all.effects[0] + all.effects[1], 0.0, 1e-11);
}

TEST(FactorialDesign, InArraysOfTheCallers)
{
    const Vector y = {1, 2, 4, 8, 16, 32, 64, 128, 3, 9, 27, 81};
    const Codes levels = {2, 3};
    const Factorial whole(y, levels, 0, 2);
    Integer rows, ifail = 1;
    Vector table(30), means(11), effects(11), errors(6), mean(1), residuals(12);
    Codes ends(6), work(18);
    // Two levels, three levels and six cells need 11 means. With room for 10 the call fails, but
    // it still tells in ends[0] how many are needed.
    for (const Integer room : {10, 11}) {
        g04caf_(12, y.data(), 2, levels.data(), 0, 2, 0, 6, table.data(), &rows, means.data(), room, effects.data(),
                ends.data(), errors.data(), mean.data(), residuals.data(), work.data(), &ifail);
        EXPECT_EQ(ifail, room == 10 ? 2 : 0);
        EXPECT_EQ(rows, 6);
        if (room == 10) {
            EXPECT_EQ(ends[0], 11);
        }
    }
    for (int i = 0; i < 30; ++i) EXPECT_EQ(table[i], whole.table[i]) << i;

    // The terms in their order, and round again.
    Codes mask = {1, 1, 0, 0};
    // Each call starts from the mask that the one before it left, so one wrong step shows in the
    // following ones as well.
    for (const Codes& next :
         {Codes{1, 0, 1, 0}, {1, 0, 0, 1}, {0, 1, 1, 0}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 0, 0}}) {
        g04cav(4, 2, mask.data(), &ifail);
        EXPECT_EQ(mask, next);
    }
    // Interleaved blocks, then treatments.
    Vector r = {1, 2, 5, 8};
    double blocks[2], left, gone;
    // A negative number of blocks means interleaved ones: {1, 5} with mean 3 and {2, 8} with mean
    // 5. Both plots of a block lose its mean, and gone is the sum of the squares taken out, 2 * (9
    // + 25) = 68.
    g04bby(4, -2, 2, r.data(), blocks, &left, &gone);
    EXPECT_EQ(r, (Vector{-2, -3, 2, 3}));
    EXPECT_EQ(gone, 2.0 * (9.0 + 25.0));
    const Integer treatment[] = {1, 1, 2, 2};
    const double of_treatments[] = {-2.5, 2.5};
    // Taking -2.5 and 2.5 from what the last step left makes 0.5, -0.5, -0.5 and 0.5, whose
    // squares add up to 1.
    g04bbz(4, r.data(), treatment, 2, of_treatments, &left);
    EXPECT_EQ(left, 1.0);
}

TEST(FactorialDesign, RefusesWhatIsNotComplete)
{
    const Vector y = {1, 2, 4, 8, 16, 32, 64, 128};
    // All three interactions with one plot in each cell leave no residual.
    EXPECT_EQ(Factorial(y, {2, 2, 2}, 0, 3).fail.code, XE_G04CA_RES_DF);
    // Six cells don't divide eight plots.
    EXPECT_EQ(Factorial(y, {2, 3}, 0, 2).fail.code, XE_PLOT_TREAT);
    // 32 factors of two levels have 2^32 cells, more than an Integer holds, and the product
    // mustn't wrap into something that seems to fit.
    EXPECT_EQ(Factorial(y, Codes(32, 2), 0, 32).fail.code, XE_PLOT_TREAT);
    EXPECT_EQ(Factorial(y, {2, 1}, 0, 2).fail.code, XE_INTARR);
    EXPECT_EQ(Factorial(Vector(8, 0.1), {2, 2}, 0, 1).fail.code, XE_ARRAY_CONSTANT);
}

TEST(Differences, IntervalsByEachMethod)
{
    const struct {
        Xel_IntervalMethod method;
        double factor;
    } cases[] = {{Xel_TukeyInterval, 3.05935555347843},
                 {Xel_BonferroniInterval, 3.27684107527405},
                 {Xel_DunnInterval, 3.26426776390976},
                 {Xel_FisherInterval, 2.22813885198627},
                 {Xel_ScheffeInterval, 3.33538520371194}};
    // Below the diagonal c has the standard errors: 0.5 for the first pair, 1 for the two pairs of
    // the third mean and 2 for the three of the last.
    const double means[] = {0.0, 1.0, 4.0, 10.0}, c[] = {0, 0, 0, 0, 0.5, 0, 0, 0, 1, 1, 0, 0, 2, 2, 2, 0};
    for (const auto& each : cases) {
        double lower[6], upper[6];
        Integer significant[6];
        ErrorRecord fail;
        g04dbc(each.method, 4, means, 10.0, c, 4, 0.95, lower, upper, significant, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << each.method;
        // Deviates of Student's t come from a formula.
        const double bound = each.method == Xel_TukeyInterval || each.method == Xel_ScheffeInterval ? 1e-7 : 1e-5;
        // Pairs run by rows of the lower triangle: (1,0), (2,0), (2,1), (3,0), (3,1), (3,2). The
        // first has difference 1 and error 0.5, the fifth 10 - 1 = 9 and error 2.
        EXPECT_NEAR(upper[0], 1.0 + 0.5 * each.factor, bound) << each.method;
        EXPECT_NEAR(lower[4], 9.0 - 2.0 * each.factor, bound) << each.method;
        // A difference is significant when it's at least factor times its error. The six ratios
        // are 2, 4, 3, 5, 4.5 and 3, and the method matters just for the two that are 3.
        const Integer as_expected[] = {0, 1, 3.0 >= each.factor, 1, 1, 3.0 >= each.factor};
        for (int i = 0; i < 6; ++i) EXPECT_EQ(significant[i], as_expected[i]) << each.method << ' ' << i;
    }
}

TEST(DummyVariables, PolynomialsStayOrthonormalAtManyLevels)
{
    constexpr Integer levels = 60, n = 90;
    Codes factor;
    Vector v, x(n * levels), reps(levels);
    // 90 observations go once round the 60 levels and then through the first 30 again. The unequal
    // replications mean that the polynomials must be orthogonal over observations, not over
    // levels.
    for (Integer i = 0; i < n; ++i) factor.push_back(1 + i % levels);
    // Values from 100 to 159 have powers up to the 59th that are almost proportional to each
    // other, so orthogonalising plain powers would lose all digits.
    for (Integer t = 0; t < levels; ++t) v.push_back(100.0 + t);
    ErrorRecord fail;
    g04eac(Xel_Poly, n, levels, factor.data(), x.data(), levels, v.data(), reps.data(), &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_EQ(reps[29], 2.0);
    EXPECT_EQ(reps[30], 1.0);
    for (Integer j = 0; j < levels - 1; ++j) {
        double sum = 0.0;
        for (Integer i = 0; i < n; ++i) sum += x[i * levels + j];
        // Each column must also be orthogonal to the constant, which isn't among the columns.
        EXPECT_NEAR(sum, 0.0, 1e-13) << j;
        for (Integer k = 0; k <= j; ++k) {
            double product = 0.0;
            for (Integer i = 0; i < n; ++i) product += x[i * levels + j] * x[i * levels + k];
            EXPECT_NEAR(product, j == k, 1e-13) << j << ' ' << k;
        }
    }

    // Four equally spaced levels have a table of their own.
    const Integer four[] = {1, 2, 3, 4};
    // Each row has the linear, quadratic and cubic value of one level, and squares are the sums of
    // squares by which the columns are scaled: the first element is -3 / sqrt(20).
    const double contrasts[] = {-3, 1, -1, -1, -1, 3, 1, -1, -3, 3, 1, 1}, squares[] = {20, 4, 20};
    g04eac(Xel_Poly, 4, 4, four, x.data(), 3, v.data(), reps.data(), &fail);
    for (int i = 0; i < 12; ++i) EXPECT_NEAR(x[i], contrasts[i] / std::sqrt(squares[i % 3]), 1e-15) << i;
}

TEST(DummyVariables, ContrastsAndIndicators)
{
    const Codes factor = {1, 3, 2, 1, 3, 3};
    const struct {
        Xel_DummyType type;
        Vector rows;  // for each level
    } cases[] = {{Xel_Helmert, {-1, -1, 2, -1, 0, 1}},
                 {Xel_FirstLevel, {0, 0, 1, 0, 0, 1}},
                 {Xel_LastLevel, {1, 0, 0, 1, 0, 0}},
                 {Xel_AllLevels, {1, 0, 0, 0, 1, 0, 0, 0, 1}}};
    Vector x(24), reps(4);
    ErrorRecord fail;
    for (const auto& each : cases) {
        const std::size_t columns = each.rows.size() / 3;
        g04eac(each.type, 6, 3, factor.data(), x.data(), 4, nullptr, reps.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        // Rows of x are four apart, more than the columns in use, so a mix-up of width and
        // distance would show.
        for (std::size_t i = 0; i < 6; ++i)
            for (std::size_t j = 0; j < columns; ++j)
                EXPECT_EQ(x[4 * i + j], each.rows[(factor[i] - 1) * columns + j]) << each.type << ' ' << i << ' ' << j;

        // By columns, seven apart for six observations.
        Vector by_columns(7 * columns);
        if (each.type == Xel_Helmert) g04eay_f(6, factor.data(), 3, reps.data(), by_columns.data(), 7);
        else
            g04eax_f(6, factor.data(), 3, each.type == Xel_AllLevels, each.type == Xel_FirstLevel, by_columns.data(),
                     7);
        for (std::size_t i = 0; i < 6; ++i)
            for (std::size_t j = 0; j < columns; ++j) EXPECT_EQ(by_columns[7 * j + i], x[4 * i + j]) << each.type;
        if (each.type == Xel_Helmert) {
            // In place of the counts, the worker leaves the positive value of each contrast: 2 / 1
            // = 2 for level 2 and 3 / 3 = 1 for level 3.
            EXPECT_EQ(reps, (Vector{2, 2, 1, 0}));
        }
    }
    // Levels 1 and 3 have the same value, so no polynomial can tell them apart.
    const double v[] = {1.0, 2.0, 1.0, 4.0};
    g04eac(Xel_Poly, 6, 3, factor.data(), x.data(), 4, v, reps.data(), &fail);
    EXPECT_EQ(fail.code, XE_ARRAY_CONS);
    // Now four levels are announced, and no observation has the fourth.
    g04eac(Xel_AllLevels, 6, 4, factor.data(), x.data(), 4, v, reps.data(), &fail);
    EXPECT_EQ(fail.code, XE_G04EA_LEVELS);
}

// Each step gets what the one before it leaves, and all together do what the analysis does.
TEST(DesignSteps, AdjustTheEffects)
{
    // Repeats an analysis by hand: the mean is taken out, then the blocks, then treatment totals
    // of what is left are handed to adjust. The two callables are passed in, as the designs differ
    // in just these steps. r is a copy, so the data stay whole.
    const auto expect_steps = [](Vector r, const Codes& it, const Design& whole, auto take_out_blocks, auto adjust) {
        for (double& value : r) value -= whole.mean;
        take_out_blocks(r.data());
        const Integer nt = whole.nt;
        Vector effects(nt), efficiency(nt), c(nt * nt);
        for (std::size_t i = 0; i < r.size(); ++i) effects[it[i] - 1] += r[i];
        Integer rank, status = 1;
        // effects goes in as totals and comes back as adjusted effects, so it has to be filled
        // before.
        adjust(c.data(), efficiency.data(), &rank, effects.data(), &status);
        EXPECT_EQ(status, 0);
        EXPECT_EQ(rank, nt - 1);
        EXPECT_EQ(efficiency, whole.efficiency);
        // The step knows nothing of the residuals and gives c for a variance of 1. The ratio of
        // one standard error supplies the residual standard deviation: elements below the diagonal
        // take it once, variances on and above it take its square.
        const double ratio = whole.error_of_difference(1, 0) / c[nt];
        for (Integer i = 0; i < nt; ++i) {
            EXPECT_NEAR(effects[i] - effects[0], whole.means[i] - whole.means[0], 1e-13) << i;
            for (Integer j = 0; j < nt; ++j)
                EXPECT_NEAR(c[i * nt + j] * (j < i ? ratio : ratio * ratio), whole.c[i * nt + j], 1e-13) << i << j;
        }
    };
    double means[12], left, gone;
    expect_steps(
        yields, treatments, in_blocks(yields, Xel_SerialBlocks, 10, 5, treatments),
        [&](double r[]) { g04bby(30, 10, 3, r, means, &left, &gone); },
        [&](double c[], double efficiency[], Integer* rank, double effects[], Integer* status) {
            const Codes reps(5, 6);
            g04bbx(30, 10, 3, 5, treatments.data(), c, 5, reps.data(), efficiency, rank, effects, 1e-5, nullptr,
                   status);
        });

    const Codes it = {1, 2, 3, 2, 3, 1, 3, 1, 2, 1, 2, 3};
    const Vector y = {5, 1, 4, 4, 9, 2, 7, 8, 3, 6, 2, 9};
    expect_steps(
        y, it, in_rows_and_columns(1, 4, 3, y, 3, it),
        [&](double r[]) {
            // Columns come first, as three interleaved blocks of four, then rows as four blocks of
            // three. Each row meets each column once, so the second call leaves the column means
            // at zero.
            g04bby_f(12, -3, 4, r, means, &left, &gone);
            g04bby_f(12, 4, 3, r, means, &left, &gone);
        },
        [&](double c[], double efficiency[], Integer* rank, double effects[], Integer* status) {
            const Codes reps(3, 4);
            g04bcx_f(12, 1, 4, 3, 3, it.data(), c, 3, reps.data(), efficiency, rank, effects, 1e-5, nullptr, status);
            // This worker stores c by columns, so its triangles are exchanged for the reading by
            // rows in expect_steps.
            for (int i = 0; i < 3; ++i)
                for (int j = 0; j < i; ++j) std::swap(c[3 * i + j], c[3 * j + i]);
        });

    // Two blocks that have no treatment in common, and one block for each treatment.
    Integer rank, status;
    double effects[4] = {}, efficiency[4], c[16];
    const Integer apart[] = {1, 2, 1, 2, 3, 4, 3, 4}, reps[] = {2, 2, 2, 2};
    // Four treatments in one connected design would have rank 3. Two separate pairs have one
    // comparison each, hence rank 2 and status -2.
    g04bbx(8, 2, 4, 4, apart, c, 4, reps, efficiency, &rank, effects, 1e-5, nullptr, &status);
    EXPECT_EQ(status, -2);
    EXPECT_EQ(rank, 2);
    const Integer alone[] = {1, 1, 2, 2};
    // With one treatment in each block, nothing is left to compare within blocks.
    g04bbx(4, 2, 2, 2, alone, c, 2, reps, efficiency, &rank, effects, 1e-5, nullptr, &status);
    EXPECT_EQ(status, -3);
}

TEST(DesignSteps, TakeOutMeans)
{
    // Interleaved blocks (1, 1) and (2, 3).
    Vector c(9, 10.0);
    const Integer it[] = {1, 2, 1, 3};
    // Each pair of plots in a block takes away 3.0 / 2 = 1.5. Treatment 1 fills the first block,
    // which makes four pairs: 10 - 6 = 4. The elements for 2 and 3 lose 1.5 each, and those on the
    // other side of the diagonal aren't touched.
    g04bcy_f(-2, 2, 3, it, c.data(), 3, 3.0);
    EXPECT_EQ(c, (Vector{4, 10, 10, 10, 8.5, 8.5, 10, 10, 8.5}));

    Vector r = {-3, -1, 1, 3};
    const Vector y = {2, 4, 6, 8};
    double block_means[2], squares, error;
    // Block means come from y, but it's r that is changed: the blocks lie 2 below and above the
    // overall mean 5, so squares is 4 * 2 * 2 = 16.
    g04cax(4, 2, 2, r.data(), y.data(), block_means, &squares);
    EXPECT_EQ(r, (Vector{-1, 1, -1, 1}));
    EXPECT_EQ(block_means[0], 3.0);
    EXPECT_EQ(block_means[1], 7.0);
    EXPECT_EQ(squares, 16.0);

    const Integer cell[] = {1, 2, 1, 2};
    // Totals of the two cells, taken from the r that the step above left and from y. They come
    // back divided by the two plots of each cell.
    Vector sums = {-2, 2}, sums_of_y = {8, 12};
    g04caw(4, 2, sums.data(), sums_of_y.data(), &error, &squares, r.data(), cell);
    EXPECT_EQ(sums, (Vector{-1, 1}));
    EXPECT_EQ(sums_of_y, (Vector{4, 6}));
    // The error is for a residual variance of 1: the root of 2 over two plots.
    EXPECT_EQ(error, 1.0);
    EXPECT_EQ(squares, 4.0);
    // The cell effects were all that was left in r, so taking them out leaves zeros.
    EXPECT_EQ(r, Vector(4));
}

TEST(DesignsByColumns, GiveTheSameResults)
{
    const Codes square = {1, 2, 3, 2, 3, 1, 3, 1, 2, 1, 2, 3};
    const Vector y = {5, 1, 4, 4, 9, 2, 7, 8, 3, 6, 2, 9};
    const Design rows = in_rows_and_columns(1, 4, 3, y, 3, square);
    ASSERT_EQ(rows.fail.code, XE_NOERROR) << rows.fail.message;
    Design turned(12, 3);
    // Columns of seven for the table's six rows, 7 * 5 elements in all.
    Vector table(35);
    Integer ifail = 1;
    g04bcf_f(1, 4, 3, y.data(), 3, square.data(), &turned.mean, turned.means.data(), table.data(), 7, turned.c.data(),
             3, turned.replications.data(), turned.block_means.data(), turned.rows.data(), turned.columns.data(),
             turned.residuals.data(), turned.efficiency.data(), 0.0, 0, nullptr, &ifail);
    ASSERT_EQ(ifail, 0);
    // Equality is exact here and for the table, so both entries must do the same arithmetic.
    EXPECT_EQ(turned.means, rows.means);
    for (int i = 0; i < 6; ++i)
        for (int j = 0; j < 5; ++j) EXPECT_EQ(table[7 * j + i], rows.table[5 * i + j]) << i << ' ' << j;

    double lower[3], upper[3], lower_too[3], upper_too[3];
    Integer significant[3];
    ErrorRecord fail;
    g04dbc(Xel_DunnInterval, 3, rows.means.data(), 4.0, rows.c.data(), 3, 0.9, lower, upper, significant, &fail);
    ifail = 1;
    // Each entry gets the c stored its own way. Only the widths are compared, which don't depend
    // on the sign of the differences.
    g04dbf_f("d", 3, rows.means.data(), 4.0, turned.c.data(), 3, 0.9, lower_too, upper_too, significant, &ifail, 1);
    ASSERT_EQ(ifail, 0);
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(upper_too[k] - lower_too[k], upper[k] - lower[k], 1e-13);

    const Design blocks = in_blocks(yields, Xel_SerialBlocks, 10, 5, treatments);
    Design worker(30, 5);
    // This worker also stores by rows, but with rows of the table six apart, so F of the
    // treatments is at 6 + 3 here and at 5 + 3 in the other table.
    g04bbf(30, yields.data(), 10, 5, treatments.data(), &worker.mean, worker.block_means.data(), worker.means.data(),
           worker.table.data(), 6, worker.c.data(), 5, worker.replications.data(), worker.residuals.data(),
           worker.efficiency.data(), 0.0, 0, nullptr, &ifail);
    ASSERT_EQ(ifail, 0);
    EXPECT_EQ(worker.c, blocks.c);
    EXPECT_EQ(worker.table[6 + 3], blocks.table[5 + 3]);

    Vector x(36), columns(36), reps(3);
    g04eac(Xel_Helmert, 12, 3, square.data(), x.data(), 2, nullptr, reps.data(), &fail);
    ifail = 1;
    g04eaf_f("H", 12, 3, square.data(), columns.data(), 12, nullptr, reps.data(), &ifail, 1);
    ASSERT_EQ(ifail, 0);
    // The second contrast starts after twelve elements by columns, and is every other element by
    // rows.
    for (int i = 0; i < 12; ++i) EXPECT_EQ(columns[12 + i], x[2 * i + 1]) << i;
}
