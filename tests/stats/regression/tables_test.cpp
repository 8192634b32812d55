// Tables of classified observations.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g11.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;
using Codes = std::vector<Integer>;

// Checks chi-squared tests on two-way tables and the building of multiway tables of statistics and
// percentiles against hand-worked numbers and plain recomputation. Independence runs g11aac as it
// is constructed, so a test reads its results or just the error code. Table holds repeatable
// random observations together with the output arrays that g11bac and g11bbc fill. Its add() feeds
// a range of observations and leaves the running state in the object for the next call, while
// expected() recomputes a cell from all observations. The last test runs the column-wise entry
// points on the same data.
struct Independence {
    Vector expected, parts;
    double prob, chi, g, df;
    ErrorRecord fail;

    // The number of columns follows from the size of counts, so counts must hold whole rows: nine
    // counts in 3 rows make 3 columns.
    Independence(Integer rows, const Codes& counts) : expected(counts.size()), parts(counts.size())
    {
        const Integer columns = Integer(counts.size()) / rows;
        g11aac(rows, columns, counts.data(), columns, expected.data(), parts.data(), &prob, &chi, &g, &df, &fail);
    }
};

// Observations in 2 by 3 cells of the first and the last of three factors.
struct Table {
    // The ones in sf pick the first and the third factor, so the levels that matter in lfac are 2
    // and 3 and the table needs 2 * 3 = 6 cells. The second factor has codes but no place in the
    // table.
    Codes factor, sf = {1, 0, 1}, lfac = {2, 4, 3}, idim = Codes(3), counts = Codes(6);
    Vector y, wt, cells = Vector(6), sums = Vector(12);
    Integer maxt = 6, ncells = 0, ndim = 0;
    ErrorRecord fail;

    explicit Table(Integer n)
    {
        // A fixed seed, and an engine whose sequence the standard prescribes, give the same
        // observations on each run.
        std::minstd_rand next(7);
        for (Integer i = 0; i < n; ++i) {
            // The levels must agree with lfac. Codes start at 1 and are stored three to an
            // observation, so those of observation i begin at factor[3 * i].
            for (const Integer levels : {2, 4, 3}) factor.push_back(1 + Integer(next() >> 8) % levels);
            y.push_back(1000.0 + double(next() >> 8) / 1e5);
            // Each seventh weight, from the first observation on, is 0, so the weighted modes have
            // observations to leave out.
            wt.push_back(i % 7 == 0 ? 0.0 : 1.0 + double(next() >> 8) / 1e6);
        }
    }
    // Takes observations from up to but not including to. A range that begins at 0 starts a new
    // table; another one updates what cells, counts and sums hold from earlier calls, so the
    // ranges must be passed in order with the same statistic and mode.
    Integer add(Xel_TableStats stat, Xel_WeightMode weight, std::size_t from, std::size_t to)
    {
        // Counting needs neither values nor sums, and null pointers in their places show that it
        // manages without them.
        const bool reads_values = stat != Xel_TableStatsNObs;
        g11bac(stat, from == 0 ? Xel_TableUpdateI : Xel_TableUpdateU, weight, Integer(to - from), 3, sf.data(),
               lfac.data(), factor.data() + 3 * from, 3, reads_values ? y.data() + from : nullptr, wt.data() + from,
               cells.data(), maxt, &ncells, &ndim, idim.data(), counts.data(), reads_values ? sums.data() : nullptr,
               &fail);
        return fail.code;
    }
    // Works on all observations in one call, with no way to update, and overwrites the same cells
    // and counts that add() uses.
    Integer percentiles(Xel_TabulateVar type, double wanted, const double weights[])
    {
        g11bbc(type, Integer(y.size()), 3, sf.data(), lfac.data(), factor.data(), 3, wanted, y.data(), weights,
               cells.data(), maxt, &ncells, &ndim, idim.data(), counts.data(), &fail);
        return fail.code;
    }

    // What a cell should hold, by its definition.
    double expected(Xel_TableStats stat, Xel_WeightMode weight, Integer cell) const
    {
        double count = 0.0, total = 0.0, w = 0.0, squares = 0.0, largest = -INFINITY, smallest = INFINITY;
        // The last factor varies fastest: codes 2, any, 1 belong to cell (2 - 1) * 3 + 1 - 1 = 3.
        // In the weighted modes an observation of weight 0 is no member at all, so it can't be the
        // largest value or add to the count.
        const auto for_each_member = [&](auto body) {
            for (std::size_t i = 0; i < y.size(); ++i)
                if ((factor[3 * i] - 1) * 3 + factor[3 * i + 2] - 1 == cell && (weight == Xel_NoWeights || wt[i] > 0.0))
                    body(y[i], weight == Xel_NoWeights ? 1.0 : wt[i]);
        };
        for_each_member([&](double value, double each) {
            count += 1.0;
            w += each;
            total += value * each;
            largest = std::max(largest, value);
            smallest = std::min(smallest, value);
        });
        // A second pass is needed because the mean, total / w, is known only when the first one
        // has ended.
        for_each_member(
            [&](double value, double each) { squares += each * (value - total / w) * (value - total / w); });
        switch (stat) {
            case Xel_TableStatsNObs:
                return count;
            case Xel_TableStatsTotal:
                return total;
            case Xel_TableStatsAv:
                return total / w;
            case Xel_TableStatsVar:
                // Xel_Weights treats weights as numbers of observations and divides by their sum
                // less 1. The other two modes divide by the number of members less 1, though
                // Xel_Weightsvar still weights the squares.
                return squares / ((weight == Xel_Weights ? w : count) - 1.0);
            case Xel_TableStatsLarge:
                return largest;
            default:
                return smallest;
        }
    }
};

// Puts all values into a single cell by leaving the only factor out of the table. The vector one
// serves both as the codes and, by its first element, as the number of levels, so y must not be
// empty. Empty weights become a null pointer.
double percentile_of(const Vector& y, Xel_TabulateVar type, double wanted, const Vector& wt = {})
{
    const Codes none = {0}, one(y.size(), 1);
    Integer ncells, ndim, idim, count;
    double found;
    ErrorRecord fail;
    g11bbc(type, Integer(y.size()), 1, none.data(), one.data(), one.data(), 1, wanted, y.data(),
           wt.empty() ? nullptr : wt.data(), &found, 1, &ncells, &ndim, &idim, &count, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return found;
}

}  // namespace

TEST(TwoWayTable, TestsOfIndependence)
{
    const Independence three(3, {12, 5, 7, 9, 14, 3, 6, 11, 20});
    ASSERT_EQ(three.fail.code, XE_NOERROR);
    EXPECT_NEAR(three.chi, 18.1491164241164, 1e-12);
    EXPECT_NEAR(three.prob, 0.00115397248410919, 1e-15);
    EXPECT_NEAR(three.g, 18.8679094464898, 1e-12);
    // Place 5 is the second row and third column: margins 26 and 30 of 87 give 26 * 30 / 87 =
    // 8.9655, and the count of 3 there adds (3 - 8.9655)^2 / 8.9655 = 3.9694 to chi.
    EXPECT_NEAR(three.expected[5], 8.96551724137931, 1e-13);
    EXPECT_NEAR(three.parts[5], 3.96936339522546, 1e-13);
    EXPECT_EQ(three.df, 4.0);

    // Products of these margins are beyond 32 bits.
    const Independence large(2, {43000, 51000, 39000, 52000});
    EXPECT_NEAR(large.chi, 156.106134441443, 1e-11);
    // The ratio is compared because an absolute tolerance would accept 0 for so small a
    // probability.
    EXPECT_NEAR(large.prob / 8.02555079028834e-36, 1.0, 1e-11);

    const Independence exact(2, {3, 9, 8, 2}), diagonal(2, {5, 0, 0, 5});
    EXPECT_EQ(exact.fail.code, XE_NOERROR);
    // Chi has the correction for continuity: 22 * (|3 * 2 - 9 * 8| - 11)^2 / (12 * 10 * 11 * 11) =
    // 4.5833.
    EXPECT_NEAR(exact.chi, 4.58333333333333, 1e-13);
    // The probability of so small a table is the exact one, not that of chi: both tails hold 10572
    // of the 705432 arrangements.
    EXPECT_NEAR(exact.prob, 0.0299731228523797, 1e-15);
    // With margins of 5 there are 252 arrangements, and two of them are as extreme as this one.
    EXPECT_NEAR(diagonal.prob, 2.0 / 252.0, 1e-16);
    // Empty cells add nothing to g, which leaves 2 * (5 log 2 + 5 log 2), without a correction.
    EXPECT_NEAR(diagonal.g, 20.0 * std::log(2.0), 1e-13);
    EXPECT_EQ(Independence(2, {1, 50, 3, 150}).prob, 1.0);  // the correction for continuity ends at no difference

    // An empty row makes expected counts of 0. In a 2 by 2 table an empty line has a code of its
    // own, and so has a table without any observations.
    EXPECT_EQ(Independence(3, {1, 2, 3, 0, 0, 0, 4, 5, 6}).fail.code, XE_LOW_EXPECTED_FREQ);
    EXPECT_EQ(Independence(2, {1, 0, 3, 0}).fail.code, XE_TABLE_DEGENERATE);
    EXPECT_EQ(Independence(2, {0, 0, 0, 0}).fail.code, XE_2D_INT_ARR_ELEMS);
    EXPECT_EQ(Independence(2, {1, 0, -3, 0}).fail.code, XE_2D_INT_ARR_ELEM);
}

TEST(MultiwayTable, HoldsEachStatisticHoweverTheDataArrive)
{
    for (const Xel_TableStats stat : {Xel_TableStatsNObs, Xel_TableStatsTotal, Xel_TableStatsAv, Xel_TableStatsVar,
                                      Xel_TableStatsLarge, Xel_TableStatsSmall})
        for (const Xel_WeightMode weight : {Xel_NoWeights, Xel_Weights, Xel_Weightsvar}) {
            SCOPED_TRACE(testing::Message() << stat << ' ' << weight);
            Table table(200);
            // The first call starts the table and the second updates it, so the results below also
            // depend on the state kept between them.
            ASSERT_EQ(table.add(stat, weight, 0, 120), XE_NOERROR) << table.fail.message;
            ASSERT_EQ(table.add(stat, weight, 120, 200), XE_NOERROR) << table.fail.message;
            EXPECT_EQ(table.ncells, 6);
            EXPECT_EQ(table.ndim, 2);
            EXPECT_EQ(table.idim[1], 3);
            for (Integer c = 0; c < 6; ++c) {
                const double expected = table.expected(stat, weight, c);
                EXPECT_NEAR(table.cells[c], expected, 1e-11 * std::fabs(expected)) << c;
                EXPECT_EQ(table.counts[c], table.expected(Xel_TableStatsNObs, weight, c)) << c;
            }
        }
}

TEST(MultiwayTable, LevelOfTheDataDoesNotMatter)
{
    Table near(3000);
    // Whole numbers stay exact when 1e12 is added, so both tables have the same deviations and a
    // difference can come only from the calculation.
    for (double& value : near.y) value = std::round(value);
    Table far = near;
    for (double& value : far.y) value += 1e12;
    for (const Xel_TableStats stat : {Xel_TableStatsAv, Xel_TableStatsVar}) {
        // Adding a constant moves an average by as much and leaves a variance alone.
        const double level = stat == Xel_TableStatsAv ? 1e12 : 0.0;
        ASSERT_EQ(far.add(stat, Xel_Weights, 0, 3000), XE_NOERROR) << far.fail.message;
        for (Integer c = 0; c < 6; ++c) {
            const double expected = near.expected(stat, Xel_Weights, c);
            // Doubles near 1e12 lie about 1.2e-4 apart, so the average is allowed 1e-4, more than
            // the half step that rounding costs. For the variance the level is 0 and the relative
            // part alone counts.
            EXPECT_NEAR(far.cells[c] - level, expected, 1e-11 * expected + 1e-16 * level) << stat << ' ' << c;
        }
    }
}

TEST(MultiwayTable, VariancesThatWaitForMoreData)
{
    // One cell each with a single value, equal values, and none.
    Table table(0);
    table.sf = {0, 0, 1};
    table.factor = {1, 1, 1, 1, 1, 2, 1, 1, 2, 1, 1, 1, 1, 1, 3, 1, 1, 3};
    table.y = {2, 5, 5, 4, 1, 7};
    table.wt.assign(6, 1.0);
    // The single value 2 in the first cell leaves a divisor of 0. The call reports that but keeps
    // its state, so the next one can go on from it.
    EXPECT_EQ(table.add(Xel_TableStatsVar, Xel_NoWeights, 0, 3), XE_VAR_DIV);
    EXPECT_EQ(table.cells[1], 0.0);
    EXPECT_EQ(table.add(Xel_TableStatsVar, Xel_NoWeights, 3, 6), XE_NOERROR) << table.fail.message;
    // The cells now hold {2, 4}, {5, 5} and {1, 7}, with squares about their means of 2, 0 and 18,
    // each divided by 1.
    EXPECT_EQ(Vector(table.cells.begin(), table.cells.begin() + 3), (Vector{2.0, 0.0, 18.0}));

    // Weights that add up to slightly more than 1 leave no divisor either, until there are more.
    Table shares(0);
    shares.sf = {0, 0, 0};
    shares.factor = Codes(18, 1);
    shares.y = {1, 2, 3, 4, 1, 4};
    shares.wt = {0.4, 0.2, 0.3, 0.1, 0.5, 0.5};
    EXPECT_EQ(shares.add(Xel_TableStatsVar, Xel_Weights, 0, 4), XE_VAR_DIV);
    // A cell without a divisor holds its sum of squares with the sign changed. The mean is 2.1,
    // and 0.4 * 1.21 + 0.2 * 0.01 + 0.3 * 0.81 + 0.1 * 3.61 = 1.09.
    EXPECT_NEAR(shares.cells[0], -1.09, 1e-15);
    EXPECT_EQ(shares.add(Xel_TableStatsVar, Xel_Weights, 4, 6), XE_NOERROR) << shares.fail.message;
    // The weights now add up to 2 and the mean is 2.3, so the squares, 3.42, are divided by 1.
    EXPECT_NEAR(shares.cells[0], 3.42, 1e-14);

    const Vector before = table.cells;
    // An update relies on what earlier calls left in sums. A change there must be noticed before
    // cells are touched.
    table.sums[2] = 0.0;
    EXPECT_EQ(table.add(Xel_TableStatsVar, Xel_NoWeights, 3, 6), XE_G11BA_CHANGED);
    EXPECT_EQ(table.cells, before);
    table.sf[0] = 1;
    EXPECT_EQ(table.add(Xel_TableStatsVar, Xel_NoWeights, 3, 6), XE_G11BA_CHANGED);
}

TEST(MultiwayTable, RefusesWhatDoesNotFit)
{
    Table table(20);
    table.maxt = 5;
    EXPECT_EQ(table.add(Xel_TableStatsNObs, Xel_NoWeights, 0, 20), XE_MAXT);
    EXPECT_EQ(table.percentiles(Xel_TabulateVarCont, 50.0, nullptr), XE_MAXT);
    table.maxt = 6;
    // 65536 * 65536 is 2^32, which would wrap to 0 in 32 bits and seem to fit into maxt.
    table.lfac = {65536, 4, 65536};  // as many cells as 32 bits can't count
    EXPECT_EQ(table.add(Xel_TableStatsNObs, Xel_NoWeights, 0, 20), XE_MAXT);
    table.lfac = {2, 3, 3};  // also where the factor isn't in the table
    EXPECT_EQ(table.add(Xel_TableStatsNObs, Xel_NoWeights, 0, 20), XE_2D_1D_INT_ARRAYS_CONS);
}

TEST(TableOfPercentiles, OfDiscreteAndContinuousVariables)
{
    // Sorted, the values are 1 to 4. For a discrete variable 50 per cent of 4 is the whole number
    // 2, which gives the mean of the second and third value, while 10 per cent is 0.4 and gives
    // the first. For a continuous one the values stand at 0.5, 1.5, 2.5 and 3.5; half of 3.5 is
    // 1.75, a quarter of the way from 2 to 3.
    const struct {
        double wanted, discrete, continuous;
    } cases[] = {{50, 2.5, 2.25}, {25, 1.5, 1.375}, {10, 1, 1}, {99, 4, 3.965}};
    const Vector four = {3, 1, 4, 2};
    for (const auto& each : cases) {
        EXPECT_NEAR(percentile_of(four, Xel_TabulateVarDiscr, each.wanted), each.discrete, 1e-15) << each.wanted;
        EXPECT_NEAR(percentile_of(four, Xel_TabulateVarCont, each.wanted), each.continuous, 1e-14) << each.wanted;
        // Weights of 1, and the same as two values in one.
        EXPECT_EQ(percentile_of(four, Xel_TabulateVarDiscr, each.wanted, {1, 1, 1, 1}), each.discrete) << each.wanted;
    }
    // 40 per cent of the weight 5 is 2, which the running weights 1, 3, 5 pass at the value 2. The
    // 9 has no weight and no influence.
    EXPECT_EQ(percentile_of({1, 2, 3, 9}, Xel_TabulateVarDiscr, 40, {1, 2, 2, 0}), 2.0);
    // Places 0.5, 2 and 4: the median of what lies before the last one is that of 2.
    EXPECT_EQ(percentile_of({1, 2, 3}, Xel_TabulateVarCont, 50, {1, 2, 2}), 2.0);
    // 75 per cent of 4 is 3, halfway between the places of 2 and 3.
    EXPECT_EQ(percentile_of({1, 2, 3}, Xel_TabulateVarCont, 75, {1, 2, 2}), 2.5);

    // Half of the weight is that of five values, however 0.7 is rounded.
    EXPECT_EQ(percentile_of({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, Xel_TabulateVarDiscr, 50, Vector(10, 0.7)), 5.5);

    Vector many(250);
    std::iota(many.begin(), many.end(), 1.0);
    // 64.4 per cent of 250 is exactly 161, so the answer lies midway between two values; a product
    // rounded to either side would give 161 or 162.
    EXPECT_EQ(percentile_of(many, Xel_TabulateVarDiscr, 64.4), 161.5);

    // The seventh of a hundred is neither above nor below 7 per cent.
    Vector hundred;
    for (int i = 1; i <= 100; ++i) hundred.push_back(i);
    EXPECT_EQ(percentile_of(hundred, Xel_TabulateVarDiscr, 7.0), 7.5);
}

TEST(TableOfPercentiles, FindsTheMedianOfEachCell)
{
    Table table(300);
    // Equal weights must give the same medians as none.
    table.wt.assign(300, 1.0);
    for (const bool weighted : {false, true}) {
        ASSERT_EQ(table.percentiles(Xel_TabulateVarDiscr, 50.0, weighted ? table.wt.data() : nullptr), XE_NOERROR);
        for (Integer c = 0; c < 6; ++c) {
            Vector members;
            for (std::size_t i = 0; i < 300; ++i)
                if ((table.factor[3 * i] - 1) * 3 + table.factor[3 * i + 2] - 1 == c) members.push_back(table.y[i]);
            std::sort(members.begin(), members.end());
            const std::size_t n = members.size();
            EXPECT_EQ(table.counts[c], Integer(n));
            EXPECT_EQ(table.ndim, 2);
            // For an odd n both places are the same; for n = 50 they are 24 and 25.
            EXPECT_NEAR(table.cells[c], 0.5 * (members[(n - 1) / 2] + members[n / 2]), 1e-12);
        }
    }
    std::fill(table.wt.begin(), table.wt.end(), 0.0);
    table.wt[0] = 1.0;
    EXPECT_EQ(table.percentiles(Xel_TabulateVarCont, 50.0, table.wt.data()), XE_CELL_EMPTY);
    // The one cell with weight still gets its value although the call reports the empty ones.
    EXPECT_EQ(*std::max_element(table.cells.begin(), table.cells.end()), table.y[0]);
}

TEST(TablesByColumns, AreThoseByRows)
{
    const Integer n = 200, nfac = 3;
    Codes columns(600), iwk(206);
    Vector wk(400);
    Table rows(n), turned = rows;
    // Transposes the codes, so that each factor has n consecutive places.
    for (Integer i = 0; i < n; ++i)
        for (Integer f = 0; f < 3; ++f) columns[f * n + i] = rows.factor[3 * i + f];
    // The letters stand in the order of the statistics from Xel_TableStatsNObs on, as the loop
    // adds stat to it. Capitals and small letters are mixed because either must do.
    const char* const letters[] = {"n", "T", "a", "V", "l", "S"};
    Integer ifail = 1;
    for (Integer stat = 0; stat < 6; ++stat) {
        rows.add(Xel_TableStatsNObs + stat, Xel_Weightsvar, 0, 200);
        g11baf_f(letters[stat], "I", "v", &n, &nfac, rows.sf.data(), rows.lfac.data(), columns.data(), &n,
                 rows.y.data(), rows.wt.data(), turned.cells.data(), &rows.maxt, &turned.ncells, &turned.ndim,
                 turned.idim.data(), turned.counts.data(), turned.sums.data(), iwk.data(), &ifail, 1, 1, 1);
        ASSERT_EQ(ifail, 0);
        // The call returns its code in ifail, so the value passed in has to be restored before the
        // next one.
        ifail = 1;
        EXPECT_EQ(turned.cells, rows.cells) << stat;
    }
    const double third = 33.0;
    for (const bool weighted : {false, true}) {
        rows.percentiles(Xel_TabulateVarCont, third, weighted ? rows.wt.data() : nullptr);
        g11bbf_f("C", weighted ? "W" : "U", &n, &nfac, rows.sf.data(), rows.lfac.data(), columns.data(), &n, &third,
                 rows.y.data(), rows.wt.data(), turned.cells.data(), &rows.maxt, &turned.ncells, &turned.ndim,
                 turned.idim.data(), turned.counts.data(), iwk.data(), wk.data(), &ifail, 1, 1);
        ASSERT_EQ(ifail, 0);
        ifail = 1;
        EXPECT_EQ(turned.cells, rows.cells);
    }
    // Gives the last observation the code 3 in the first factor, which has 2 levels.
    columns[n - 1] = 3;
    g11bbf_f("C", "U", &n, &nfac, rows.sf.data(), rows.lfac.data(), columns.data(), &n, &third, rows.y.data(), nullptr,
             turned.cells.data(), &rows.maxt, &turned.ncells, &turned.ndim, turned.idim.data(), turned.counts.data(),
             iwk.data(), wk.data(), &ifail, 1, 1);
    EXPECT_EQ(ifail, 2);
}
