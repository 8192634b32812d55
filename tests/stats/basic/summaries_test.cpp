// Summaries of samples and tables of counts.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// Runs summaries of samples and tables of counts on input small enough to work out by hand.
// moments and Independence each wrap one call and keep its results with its error code, so that
// tests read values and failures alike. Samples are also scaled to the ends of the range of
// doubles, shifted and mirrored, which may change no more than place and unit. The tests of
// classes share one array of limits, which is overwritten when the limits are computed, so the
// order of those calls matters.
struct Moments {
    Integer valid = -1, code;
    double mean, deviation, skewness, kurtosis, least, largest, weight;
};
Moments moments(const std::vector<double>& x, const double* weights = nullptr)
{
    Moments m;
    ErrorRecord fail;
    g01aac(static_cast<Integer>(x.size()), x.data(), weights, &m.valid, &m.mean, &m.deviation, &m.skewness, &m.kurtosis,
           &m.least, &m.largest, &m.weight, &fail);
    m.code = fail.code;
    return m;
}

TEST(Summaries, MomentsFollowTheSample)
{
    const std::vector<double> x = {3, 1, 4, 1, 5, 9, 2, 6};
    // The sums about 31/8 as fractions.
    const double s2 = 423.0 / 8, s3 = 2907.0 / 32, s4 = 441069.0 / 512;
    // At the ends of the range of numbers, far from 0, mirrored: only place and unit change.
    const struct {
        double unit, shift;
    } scales[] = {{1, 0}, {1e300, 0}, {1e-300, 0}, {1, 1e9}, {-1, 5}};
    // The squares of 1e300 overflow and those of 1e-300 vanish, so the sums have to be formed in a
    // unit taken from the data.
    for (const auto& [unit, shift] : scales) {
        std::vector<double> moved;
        for (const double value : x) moved.push_back(unit * value + shift);
        const Moments m = moments(moved);
        EXPECT_EQ(m.code, XE_NOERROR);
        EXPECT_DOUBLE_EQ(m.mean, unit * 3.875 + shift);
        EXPECT_NEAR(m.deviation / std::fabs(unit), std::sqrt(s2 / 7), 1e-14);
        // Mirroring reverses the sign of the skewness but not that of the deviation or the
        // kurtosis. The divisor is n - 1 = 7 in all three.
        EXPECT_NEAR(std::copysign(1, unit) * m.skewness, s3 / 7 / std::pow(s2 / 7, 1.5), 1e-13);
        EXPECT_NEAR(m.kurtosis, s4 / 7 / (s2 / 7 * s2 / 7) - 3, 1e-13);
    }
}

TEST(Summaries, WeightsSelectAndCount)
{
    const double weights[] = {0, 0, 2, 1}, huge[] = {0, 0, 2e200, 1e200}, one[] = {0, 0, 2, 0}, none[4] = {},
                 negative[] = {1, 1, -1, 1};
    const std::vector<double> x = {9, 9, 1, 4};
    for (const double* w : {weights, huge}) {
        const Moments m = moments(x, w);
        EXPECT_EQ(m.valid, 2);
        EXPECT_DOUBLE_EQ(m.mean, 2);
        // The weighted squares about 2 add up to 2 * 1 + 1 * 4 = 6, and the divisor is 3 - (4 + 1)
        // / 3 = 4/3. Values of weight 0 don't count, not even for the extremes.
        EXPECT_DOUBLE_EQ(m.deviation * m.deviation, 6 / (4.0 / 3));
        EXPECT_EQ(m.least, 1);
        EXPECT_EQ(m.largest, 4);
        EXPECT_EQ(m.weight, w[2] + w[3]);
    }
    const Moments single = moments(x, one);
    // One case is reported as an error, but its mean and a deviation of 0 are still given.
    EXPECT_EQ(single.code, XE_CASES_ONE);
    EXPECT_EQ(single.mean, 1);
    EXPECT_EQ(single.deviation, 0);
    EXPECT_EQ(moments(x, none).code, XE_CASES_ZERO);
    EXPECT_EQ(moments(x, negative).code, XE_REAL_ARG_LT);
    // 0.1 + 0.1 + 0.1 isn't exactly 0.3 in binary; the deviation must be 0 none the less.
    EXPECT_EQ(moments({0.1, 0.1, 0.1}).deviation, 0);
}

TEST(Summaries, AFarValueWithoutWeightLeavesTheOthersTheirDigits)
{
    // Near 1e20 doubles lie 16384 apart, so a running mean that starts there would lose 1, 2 and
    // 3. With its weight the far value adds just 1e-40 to the sum.
    const double weights[] = {1e-60, 1, 1, 1};
    const Moments light = moments({1e20, 1, 2, 3}, weights);
    EXPECT_DOUBLE_EQ(light.mean, 2);
    EXPECT_DOUBLE_EQ(light.deviation, 1);
}

TEST(Summaries, HingesAreMediansOfHalves)
{
    const struct {
        std::vector<double> x;
        double right[5];
    } cases[] = {{{5, 3, 1, 2, 4}, {1, 2, 3, 4, 5}},
                 {{8, 7, 6, 5, 1, 2, 3, 4}, {1, 2.5, 4.5, 6.5, 8}},
                 {{7, 6, 5, 1, 2, 3, 4}, {1, 2.5, 4, 5.5, 7}}};
    // The halves of an odd sample share the middle value: those of 1 to 7 are 1 to 4 and 4 to 7,
    // with the medians 2.5 and 5.5.
    for (const auto& [x, right] : cases) {
        double found[5];
        ErrorRecord fail;
        g01alc(static_cast<Integer>(x.size()), x.data(), found, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        for (int i = 0; i < 5; ++i) EXPECT_EQ(found[i], right[i]) << x.size() << ' ' << i;
    }
}

TEST(Summaries, ClassesHoldTheirLowerLimit)
{
    const double x[] = {1, 2, 2.5, 3, 7, -1};
    double limits[] = {1, 2, 3}, least, largest;
    Integer counts[4];
    ErrorRecord fail;
    // Three limits make four classes: -1 is below them all, 1 is in the second class, 2 and 2.5
    // are in the third, and 3 joins 7 in the last.
    g01aec(6, x, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(std::vector<Integer>(counts, counts + 4), (std::vector<Integer>{1, 1, 2, 2}));
    EXPECT_EQ(least, -1);
    EXPECT_EQ(largest, 7);

    g01aec(6, x, 4, Xel_ClassBoundaryComp, limits, counts, &least, &largest, &fail);
    // Computed limits enclose the sample, so the outer classes stay empty. The inner two meet
    // halfway between -1 and 7, at 3.
    EXPECT_EQ(std::vector<Integer>(counts, counts + 4), (std::vector<Integer>{0, 4, 2, 0}));
    g01aec(6, x, 2, Xel_ClassBoundaryComp, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(limits[0], 3);
    EXPECT_EQ(counts[1], 2);

    // Limits and values that are meant to be equal, and limits so far away that nothing lies beyond them.
    const double tenths[] = {0.1, 0.2, 0.3}, signs[] = {-2, -1e-9, 0};
    // 3 * 0.1 is 0.30000000000000004, just above 0.3, which still has to count as having reached
    // the limit.
    for (int i = 0; i < 3; ++i) limits[i] = (i + 1) * 0.1;
    g01aec(3, tenths, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(std::vector<Integer>(counts, counts + 4), (std::vector<Integer>{0, 1, 1, 1}));
    g01aec(1, tenths + 2, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(counts[3], 1);
    // The size of the outer limits mustn't widen what passes for equal: -1e-9 stays below the
    // limit 0.
    for (int i = 0; i < 3; ++i) limits[i] = (i - 1) * 1e30;
    g01aec(3, signs, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(std::vector<Integer>(counts, counts + 4), (std::vector<Integer>{0, 2, 1, 0}));
    const double rain[] = {0, 12.5, 0, 1.2}, limits_of_rain[] = {1e-12, 10, 20};
    std::copy_n(limits_of_rain, 3, limits);
    g01aec(4, rain, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(std::vector<Integer>(counts, counts + 4), (std::vector<Integer>{2, 1, 1, 0}));
    // Whole numbers are what they are; what is left of a difference isn't, but 1e30 for "never" says nothing of others.
    const struct {
        std::vector<double> x, limits;
        std::vector<Integer> counts;
    } cases[] = {
        {{1704067199999, 1704067200000}, {1672531200000, 1704067200000, 1735689600000}, {0, 1, 1, 0}},
        {{0, 0.3 - 0.1 - 0.2, 0.15}, {-0.3 + 2 * 0.1, -0.3 + 3 * 0.1, -0.3 + 4 * 0.1}, {0, 0, 2, 1}},
        {{0}, {-HUGE_VAL, -0.3, -0.3 + 3 * 0.1}, {0, 0, 0, 1}},
        {{101325.4}, {101325.3, 101325.3 + 0.1, 101325.3 + 0.2}, {0, 0, 1, 0}},
        {{3.5, 0.5, 1e30}, {5}, {2, 1}},
    };
    for (const auto& [values, between, right] : cases) {
        std::copy(between.begin(), between.end(), limits);
        const auto classes = static_cast<Integer>(right.size());
        g01aec(Integer(values.size()), values.data(), classes, Xel_ClassBoundaryUser, limits, counts, &least, &largest,
               &fail);
        EXPECT_EQ(std::vector<Integer>(counts, counts + classes), right) << values[0];
    }

    const double equal[] = {5, 5, 5};
    g01aec(3, equal, 4, Xel_ClassBoundaryComp, limits, counts, &least, &largest, &fail);
    // Values without spread get a range of 5 * 0.001 = 0.005, and each end moves out by 0.0005 of
    // that, 0.0000025. All three then fall into the first inner class.
    EXPECT_DOUBLE_EQ(limits[0], 4.9999975);
    EXPECT_DOUBLE_EQ(limits[2], 5.0050025);
    EXPECT_EQ(counts[1], 3);

    // Neighbours among the numbers, and the ends of their range.
    for (const auto& ends : {std::vector<double>{1e16, 1e16 + 4, 1e16 + 2}, {-1.5e308, 1.5e308, 0}}) {
        double eight[8];
        Integer nine[9];
        g01aec(3, ends.data(), 9, Xel_ClassBoundaryComp, eight, nine, &least, &largest, &fail);
        EXPECT_TRUE(std::is_sorted(eight, eight + 8));
        EXPECT_EQ(std::accumulate(nine + 1, nine + 8, 0), 3);
        EXPECT_LE(*std::max_element(nine, nine + 9), 1);
    }
    // Every class holds its values, and a NaN is in none.
    const double odd[] = {INFINITY, NAN};
    g01aec(1, odd, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(counts[3], 1);
    g01aec(1, odd, 4, Xel_ClassBoundaryComp, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_CONS);
    g01aec(2, odd, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_TRUE(fail.says("x[1]")) << fail.message;

    limits[2] = limits[1];
    g01aec(3, equal, 4, Xel_ClassBoundaryUser, limits, counts, &least, &largest, &fail);
    EXPECT_EQ(fail.code, XE_NOT_STRICTLY_INCREASING);
    EXPECT_TRUE(fail.says("cint[2]")) << fail.message;
    Integer ifail = 1;
    g01aef_f(3, 4, equal, 1, limits, counts, &least, &largest, &ifail);
    EXPECT_EQ(ifail, 3);
}

// A table given by its rows, and what comes of it.
struct Independence {
    std::vector<Integer> table;
    Integer mode, observed = 0, freedom = 0, rows = 0, columns = 0, ifail = 1;
    double chi_square = -1, probabilities[21] = {};
    std::vector<double> expected;

    // The table is stored by columns, with one more row and column for the totals; -7 fills these
    // until g01aff_f writes them. mode goes in as the wish to merge and comes out as the number of
    // probabilities, or as 0 if there is a statistic instead. The rows must be equally long.
    Independence(const std::vector<std::vector<Integer>>& counts, Integer merging = 0) : mode(merging)
    {
        const auto m = static_cast<Integer>(counts.size() + 1), n = static_cast<Integer>(counts[0].size() + 1);
        table.assign(m * n, -7);
        expected.assign(m * n, 0.0);
        for (Integer i = 0; i < m - 1; ++i)
            for (Integer j = 0; j < n - 1; ++j) table[j * m + i] = counts[i][j];
        g01aff_f(m, m, m, n, table.data(), &mode, expected.data(), &chi_square, probabilities, &observed, &freedom,
                 &rows, &columns, &ifail);
    }
};

TEST(Contingency, SmallTablesHaveExactProbabilities)
{
    const Independence t({{3, 1}, {1, 3}});
    EXPECT_EQ(t.ifail, 0);
    EXPECT_EQ(t.mode, 5);
    EXPECT_EQ(t.observed, 2);
    EXPECT_EQ(t.chi_square, 0);
    EXPECT_EQ(t.freedom, 1);
    // All margins are 4, so the first cell runs from 0 to 4, and k has the probability C(4, k)
    // squared over C(8, 4) = 70.
    const double right[] = {1, 16, 36, 16, 1};
    for (int i = 0; i < 5; ++i) EXPECT_DOUBLE_EQ(t.probabilities[i], right[i] / 70);

    // Whichever cell is followed, the observed table has the same probability.
    const std::vector<std::vector<Integer>> turned[] = {
        {{2, 9}, {7, 5}}, {{9, 2}, {5, 7}}, {{7, 5}, {2, 9}}, {{2, 7}, {9, 5}}, {{5, 9}, {7, 2}}};
    for (const auto& counts : turned) {
        const Independence same(counts);
        double le, gt, eq;
        ErrorRecord fail;
        g01blc(23, 11, 9, 2, &le, &gt, &eq, &fail);
        EXPECT_NEAR(same.probabilities[same.observed - 1], eq, 1e-14);
        EXPECT_NEAR(std::accumulate(same.probabilities, same.probabilities + same.mode, 0.0), 1, 1e-14);
    }
}

TEST(Contingency, LargerTablesHaveAStatistic)
{
    // 46 cases; every expected count differs from the observed one by 2.
    const Independence small({{12, 11}, {8, 15}});
    EXPECT_EQ(small.mode, 0);
    // Each difference of 2 is reduced by half a case to 1.5; the expected counts are 10 and 13,
    // twice each.
    EXPECT_NEAR(small.chi_square, 1.5 * 1.5 * (2 / 10.0 + 2 / 13.0), 1e-14);
    EXPECT_EQ(small.expected[0], 10);

    const Independence wide({{10, 0, 20, 30}, {20, 0, 20, 20}, {30, 0, 20, 10}});
    EXPECT_EQ(wide.columns, 3);  // without the empty one
    EXPECT_EQ(wide.freedom, 4);
    // 20 cases are expected in each cell left, and four cells differ from that by 10: 4 * 100 / 20
    // = 20.
    EXPECT_DOUBLE_EQ(wide.chi_square, 20);
    EXPECT_EQ(wide.table[5 * 4 - 1], 180);
    // These are the first row, as columns are 4 elements apart: the columns have closed up over
    // the empty one.
    EXPECT_EQ((std::vector<Integer>{wide.table[0], wide.table[4], wide.table[8]}), (std::vector<Integer>{10, 20, 30}));

    // Half a case is expected in the first row, which joins the second one only when asked to.
    const std::vector<std::vector<Integer>> sparse = {{1, 0}, {29, 20}, {20, 30}};
    EXPECT_EQ(Independence(sparse).rows, 3);
    const Independence merged(sparse, 1);
    EXPECT_EQ(merged.rows, 2);
    // The merged rows are 30, 20 and 20, 30 with 25 expected, so four cells differ by 5, less half
    // a case.
    EXPECT_NEAR(merged.chi_square, 4.5 * 4.5 / 25 * 4, 1e-13);
}

TEST(Contingency, RefusesWhatIsNoTable)
{
    EXPECT_EQ(Independence({{1, 2}}).ifail, 1);
    // Without its empty row the table has a single row left, so it's refused like the one before.
    EXPECT_EQ(Independence({{1, 2}, {0, 0}}).ifail, 1);
    EXPECT_EQ(Independence({{1, 2}, {-1, 0}}).ifail, 2);
    EXPECT_EQ(Independence({{0, 0}, {0, 0}}).ifail, 2);
    // Each count fits into 32 bits, but their sum, 4000000005, doesn't.
    EXPECT_EQ(Independence({{2000000000, 2}, {3, 2000000000}}).ifail, 2);
}

}  // namespace
