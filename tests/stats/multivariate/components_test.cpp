// Principal components, canonical variates and correlations, rotations, and points from distances.
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "stats/multivariate/iris.hpp"
#include "support/error_record.hpp"
#include "xel/g03.h"

using xel::test::ErrorRecord;
using xel::test::iris_data;
using xel::test::irises;

namespace {

using Doubles = std::vector<double>;
using Integers = std::vector<Integer>;

// Up to the sign of each column.
void expect_columns(const Doubles& found, Integer stride, const Doubles& expected, Integer columns, double tolerance)
{
    const Integer rows = static_cast<Integer>(expected.size()) / columns;
    for (Integer k = 0; k < columns; ++k) {
        // The first row decides whether a column is turned round, so its elements must not be near
        // 0. Then the whole column must agree with that one sign.
        const double sign = std::copysign(1.0, found[k] * expected[k]);
        for (Integer i = 0; i < rows; ++i)
            EXPECT_NEAR(found[i * stride + k], sign * expected[i * columns + k], tolerance) << i << ' ' << k;
    }
}

// Each row of the table describes a component: eigenvalue, share, share up to here, and the test
// that the eigenvalues from here on are equal, as statistic, degrees of freedom and probability.
struct Components {
    Doubles scale, table, loadings, scores;
    Integer code;
};
// All m variables are used. Absent weights are passed as a null pointer, and an absent scale is
// filled with zeros that the function may replace.
Components components(Xel_PcaMatrix matrix, Xel_PcaScores scores, Integer m, const Doubles& x,
                      const Doubles& weights = {}, Doubles scale = {})
{
    const Integer n = static_cast<Integer>(x.size()) / m;
    Components r{std::move(scale), Doubles(6 * m), Doubles(m * m), Doubles(n * m), 0};
    r.scale.resize(m);
    const Integers all(m, 1);
    ErrorRecord fail;
    g03aac(matrix, scores, n, m, x.data(), m, all.data(), r.scale.data(), weights.empty() ? nullptr : weights.data(), m,
           r.table.data(), 6, r.loadings.data(), m, r.scores.data(), m, &fail);
    r.code = fail.code;
    return r;
}

TEST(PrincipalComponents, OfIrises)
{
    const Components covariance = components(Xel_MatVarCovar, Xel_ScoresEigenval, 4, iris_data());
    const double eigenvalues[] = {4.228241706034864, 0.2426707479286335, 0.0782095000430, 0.0238350929734494};
    double share = 0;
    for (int k = 0; k < 4; ++k) {
        EXPECT_NEAR(covariance.table[6 * k], eigenvalues[k], 1e-12);
        // The divisor is the sum of the four eigenvalues, the total variance.
        share += eigenvalues[k] / 4.572957046979866;
        EXPECT_NEAR(covariance.table[6 * k + 2], share, 1e-12);
    }
    expect_columns(covariance.loadings, 4,
                   {0.3613865917853686, -0.6565887712868419, -0.0845225140645686, -0.7301614347850269,
                    0.8566706059498351, 0.1733726627958567, 0.3582891971515508, 0.0754810199174636},
                   2, 1e-13);

    // The test that all are equal, from the determinant; and for the last two alone.
    const double n = irises, logs = std::log(eigenvalues[2] * eigenvalues[3]), sum = eigenvalues[2] + eigenvalues[3];
    // The factor is n - 1 - (2 * 4 + 5) / 6 for four variables. It multiplies the logarithm of the
    // mean eigenvalue, once for each of the two, less the logarithm of their product.
    EXPECT_NEAR(covariance.table[15], (n - 1 - 13.0 / 6) * (2 * std::log(sum / 2) - logs), 1e-8);
    // For q eigenvalues the degrees are (q - 1) * (q + 2) / 2, which is 2 for the last two and 9
    // for all four. With 2 degrees the upper tail of chi-squared is simply exp(-x / 2), which the
    // next line uses.
    EXPECT_EQ(covariance.table[16], 2);
    EXPECT_NEAR(covariance.table[17], std::exp(-covariance.table[15] / 2), 1e-15);
    EXPECT_EQ(covariance.table[4], 9);

    // The scores have the stated variance, and the loadings lead to them.
    const Doubles x = iris_data();
    double mean[4] = {}, variance = 0;
    for (Integer i = 0; i < irises; ++i)
        for (int j = 0; j < 4; ++j) mean[j] += x[4 * i + j] / irises;
    for (Integer i = 0; i < irises; ++i) {
        double score = 0;
        // The second component is taken: its loadings are in column 1, and the observations must
        // be centred before they are multiplied.
        for (int j = 0; j < 4; ++j) score += (x[4 * i + j] - mean[j]) * covariance.loadings[4 * j + 1];
        EXPECT_NEAR(covariance.scores[4 * i + 1], eigenvalues[1] > 0 ? score : 0, 1e-13);
        variance += score * score / (irises - 1);
    }
    EXPECT_NEAR(variance, eigenvalues[1], 1e-13);
    // The kinds of scores differ only in length. Here squares is the sum of their squares over all
    // observations, while scores whose variance is the eigenvalue have (n - 1) times the
    // eigenvalue, so the root of the quotient converts one into the other.
    const struct {
        Xel_PcaScores scores;
        double squares;
    } others[] = {{Xel_ScoresStand, 1}, {Xel_ScoresNotStand, eigenvalues[1]}, {Xel_ScoresUnitVar, n - 1}};
    for (const auto& other : others)
        EXPECT_NEAR(components(Xel_MatVarCovar, other.scores, 4, x).scores[1],
                    covariance.scores[1] * std::sqrt(other.squares / ((n - 1) * eigenvalues[1])), 1e-13);
}

TEST(PrincipalComponents, OfCorrelationsDontDependOnUnits)
{
    const double eigenvalues[] = {2.918497816531997, 0.9140304714680703, 0.146756875571315, 0.0207148364286192};
    // Correlations have no unit, but squares at 1e200 overflow and those at 1e-150 come near the
    // end of the range, so the columns have to be scaled before they are squared.
    for (const double unit : {10.0, 1e-150, 1e200}) {
        const Components r = components(Xel_MatCorrelation, Xel_ScoresUnitVar, 4, iris_data(unit));
        for (int k = 0; k < 4; ++k) EXPECT_NEAR(r.table[6 * k], eigenvalues[k], 1e-13) << unit;
        EXPECT_EQ(r.table[5], 0);
        EXPECT_GT(r.table[3], 0);
    }
}

TEST(PrincipalComponents, KeepDigitsThatProductsLose)
{
    // Columns 1 + e, 1 - e and so on: the small eigenvalue is lost beside 1 in any sum of squares.
    constexpr double e = 1e-10;
    // The sums of squares are 2 + 2e² and the products 2 - 2e², with eigenvalues 4 and 4e² =
    // 4e-20. In doubles both sums would round to 2 and the second eigenvalue would be lost, so the
    // method has to work on the data itself.
    const Components r = components(Xel_MatSumSq, Xel_ScoresStand, 2, {1, 1, -1, -1, e, -e, -e, e});
    EXPECT_DOUBLE_EQ(r.table[0], 4);
    EXPECT_NEAR(r.table[6] / (4 * e * e), 1, 1e-5);
}

TEST(PrincipalComponents, OfEqualSizeShowNoDifference)
{
    // The corners of a square vary equally in both directions. The statistic is then 0 and its
    // probability 1, with (2 - 1) * (2 + 2) / 2 = 2 degrees of freedom.
    const Components r = components(Xel_MatVarCovar, Xel_ScoresStand, 2, {1, 1, 1, -1, -1, 1, -1, -1});
    EXPECT_EQ(r.table[0], r.table[6]);
    EXPECT_EQ(r.table[4], 2);
    EXPECT_EQ(r.table[5], 1);
}

TEST(PrincipalComponents, WeightsRepeatObservations)
{
    const Doubles x = {1, 5, 2, 3, 4, 4, 7, 1, 3, 9, 100, -100}, weights = {1, 2, 1, 3, 1, 0};
    // Each row appears as often as its weight says: (2, 3) twice and (7, 1) three times. The last
    // row, with weight 0, is left out although it lies far away.
    const Doubles repeated = {1, 5, 2, 3, 2, 3, 4, 4, 7, 1, 7, 1, 7, 1, 3, 9};
    const Components a = components(Xel_MatVarCovar, Xel_ScoresStand, 2, x, weights);
    const Components b = components(Xel_MatVarCovar, Xel_ScoresStand, 2, repeated);
    for (int k = 0; k < 12; ++k) EXPECT_NEAR(a.table[k], b.table[k], 1e-12);
    // An observation without weight gets scores of 0 and not its projection.
    EXPECT_EQ(a.scores[10], 0);

    // Three observations count here, but their weights add up to only 2, which is too few for two
    // variables.
    EXPECT_EQ(components(Xel_MatVarCovar, Xel_ScoresStand, 2, x, {1, 0.5, 0.5, 0, 0, 0}).code, XE_OBSERV_LT_VAR);
    EXPECT_EQ(components(Xel_MatVarCovar, Xel_ScoresStand, 2, x, {1, 1, 1, -1, 1, 1}).code, XE_NEG_WEIGHT_ELEMENT);
    // The second variable would have to be divided by its scale of 0.
    EXPECT_EQ(components(Xel_MatStandardised, Xel_ScoresStand, 2, x, {}, {1, 0}).code, XE_VAR_INCL_STANDARD);
    // 0.1 seven times doesn't add up to 0.7.
    EXPECT_EQ(components(Xel_MatVarCovar, Xel_ScoresStand, 1, Doubles(7, 0.1)).code, XE_ZERO_EIGVALS);
    const Components constant = components(Xel_MatCorrelation, Xel_ScoresStand, 2, {1, 0.1, 2, 0.1, 4, 0.1, 3, 0.1});
    // The constant variable is reported with scale 0 instead of being refused. It still counts in
    // the total, so the one eigenvalue of 1 is a share of 1 in 2.
    EXPECT_EQ(constant.scale[1], 0);
    EXPECT_DOUBLE_EQ(constant.table[1], 0.5);
    EXPECT_EQ(constant.table[6], 0);
}

TEST(PrincipalComponents, OfRoundingErrorsAreZero)
{
    // Each case gives the number of eigenvalues that are truly positive. The others would be 0 in
    // exact arithmetic and must come out as exactly 0, although the data carry rounding errors;
    // small but real ones must not vanish with them.
    struct {
        const char* name;
        int positive;
        Doubles x = {};
    } cases[] = {
        {"always 0", 2},
        {"always 1 beside millions", 3},
        {"a constant that was computed", 2},
        {"shares", 2},
        {"shares before incomes", 3},
        {"turnover beside rates", 3},
        {"deviations and their sum", 2},
        {"logarithms of shares less their mean", 2},
    };
    const double as[] = {1.3, 4.1, 2.2, 3.7, 0.6, 2.9, 4.8, 1.7}, bs[] = {2.4, 1.1, 3.9, 4.6, 0.7, 0.2, 3.1, 2.8};
    for (int i = 0; i < 8; ++i) {
        // The total is that of 90 + a, 90 + b and 90, so the three shares add up to 1 and one of
        // them follows from the others.
        const double a = as[i], b = bs[i], all = 270 + a + b;
        const double p = std::log((90 + a) / all), q = std::log((90 + b) / all), r = std::log(90 / all);
        // The rows stand in the order of the cases, which the loop below relies on. In the sixth,
        // the columns differ by a factor of about 1e14 but are independent, so that three
        // eigenvalues must survive.
        const Doubles rows[] = {{a, 0, b},
                                {1e6 * a, 1, 1e6 * b, 1e6 * a * b},
                                {a, 0.1 * a / a, b},
                                {(90 + a) / all, (90 + b) / all, 90 / all},
                                {30 + a, 30 + b, 40 - a - b, 3e4 * (5 + a * b)},
                                {b / 100, a * b / 100, 1e12 * a},
                                {a - 2.6625, b - 2.3875, a - 2.6625 + (b - 2.3875)},
                                {p - (p + q + r) / 3, q - (p + q + r) / 3, r - (p + q + r) / 3}};
        for (std::size_t k = 0; k < std::size(rows); ++k)
            cases[k].x.insert(cases[k].x.end(), rows[k].begin(), rows[k].end());
    }
    for (const auto& c : cases)
        for (const auto matrix : {Xel_MatCorrelation, Xel_MatStandardised, Xel_MatSumSq, Xel_MatVarCovar}) {
            const Integer m = static_cast<Integer>(c.x.size() / 8);
            // The scale of 1 matters only where the matrix is to be standardised by given values,
            // which may not be 0.
            const Components r = components(matrix, Xel_ScoresStand, m, c.x, {}, Doubles(m, 1.0));
            int positive = 0;
            // Strictly greater than 0: a remainder of 1e-17 would be counted and the case would
            // fail.
            for (Integer k = 0; k < m; ++k) positive += r.table[6 * k] > 0;
            EXPECT_EQ(positive, c.positive) << c.name << ' ' << matrix;
            // Only these are tested.
            EXPECT_EQ(r.table[4], 0.5 * (positive - 1) * (positive + 2)) << c.name << ' ' << matrix;
        }
    // The two others have a correlation each, and the constant none.
    const Components r = components(Xel_MatCorrelation, Xel_ScoresStand, 3, cases[2].x);
    // Each varying variable adds 1 to the trace of the correlations, the constant 0.
    EXPECT_NEAR(r.table[0] + r.table[6], 2, 1e-13);
    // Squares beyond the range are no result.
    EXPECT_EQ(components(Xel_MatSumSq, Xel_ScoresStand, 1, {1e300, 2e300, 4e300}).code, XE_INTERNAL_ERROR);
}

// Up to three groups give at most two variates, so the table has two rows: correlation,
// eigenvalue, share, and the test of this and the following ones as statistic, degrees of freedom
// and probability.
struct Variates {
    Integers size = Integers(3);
    Doubles means, table, loadings;
    Integer ncv, rank, code;
};
// Groups are numbered from 1 to 3. Weights are passed as a null pointer if absent, whatever the
// mode says, so that a mode without its weights can be tried as well.
Variates variates(Xel_WeightMode mode, Integer m, const Doubles& x, const Integers& groups, const Doubles& weights = {})
{
    const Integer n = static_cast<Integer>(x.size()) / m;
    Variates r{
        .means = Doubles(3 * m), .table = Doubles(12), .loadings = Doubles(2 * m), .ncv = 0, .rank = 0, .code = 0};
    const Integers all(m, 1);
    ErrorRecord fail;
    g03acc(mode, n, m, x.data(), m, all.data(), m, groups.data(), 3, weights.empty() ? nullptr : weights.data(),
           r.size.data(), r.means.data(), m, r.table.data(), 6, &r.ncv, r.loadings.data(), 2, 0.0, &r.rank, &fail);
    r.code = fail.code;
    return r;
}

TEST(CanonicalVariates, SeparateIrises)
{
    const Integers species = xel::test::iris_species();
    const Doubles x = iris_data();
    const Variates r = variates(Xel_NoWeights, 4, x, species);
    ASSERT_EQ(r.code, 0);
    EXPECT_EQ(r.ncv, 2);
    EXPECT_EQ(r.rank, 4);
    EXPECT_NEAR(r.table[0], 0.984820894432084, 1e-13);
    EXPECT_NEAR(r.table[6], 0.471197019230233, 1e-13);
    // The eigenvalue is r² / (1 - r²), about 0.96988 / 0.03012 = 32.19. The long number is the
    // ratio of mean squares between and within groups, and (3 - 1) / (150 - 3) = 2 / 147 takes the
    // degrees of freedom out again.
    EXPECT_NEAR(r.table[1], 2366.1067960734349 * 2 / 147, 1e-10);
    EXPECT_NEAR(r.table[2] + r.table[8], 1, 1e-15);
    // The degrees are 4 * 2 = 8 for both correlations together and 3 * 1 = 3 for the second alone.
    EXPECT_EQ(r.table[4], 8);
    EXPECT_EQ(r.table[10], 3);
    // The factor is n - (variables + groups + 2) / 2 = 150 - 4.5, and the other number is the
    // square of the second correlation.
    EXPECT_NEAR(r.table[9], -(150 - 0.5 * 9) * std::log(1 - 0.222026630931457), 1e-9);
    expect_columns(r.loadings, 2,
                   {0.829377642266006, -0.024102148876972, 1.534473067700014, -2.164521234658435, -2.201211655561774,
                    0.931921210029375, -2.810460308843104, -2.839187852982725},
                   2, 1e-12);
    // The groups' means are those of the variates.
    for (int g = 0; g < 3; ++g) {
        // The weights give the mean of the group less the mean of all flowers: 1/50 - 1/150 within
        // the group and -1/150 elsewhere. The means of the variates are thus measured from the
        // overall mean.
        double mean = 0;
        for (Integer i = 0; i < irises; ++i)
            for (int j = 0; j < 4; ++j)
                mean += r.loadings[2 * j] * x[4 * i + j] * (i / 50 == g ? 1.0 / 50 - 1.0 / 150 : -1.0 / 150);
        EXPECT_NEAR(r.means[4 * g], mean, 1e-12);
    }

    // Neither another unit for a variable nor one that depends on the others changes what separates them.
    Doubles more;
    for (Integer i = 0; i < irises; ++i) {
        const double* const flower = &x[4 * i];
        // The first variable is measured in a unit that makes it tiny, and the fifth is the sum of
        // two others. A rank judged by the raw size would drop the first, and one that ignores
        // dependence would be 5.
        more.insert(more.end(), {flower[0] * 1e-12, flower[1], flower[2], flower[3], flower[1] + flower[2]});
    }
    const Variates dependent = variates(Xel_NoWeights, 5, more, species);
    EXPECT_EQ(dependent.rank, 4);
    for (int k = 0; k < 12; ++k) EXPECT_NEAR(dependent.table[k], r.table[k], 1e-9 * (1 + r.table[k]));
}

TEST(CanonicalVariates, WeightsAndGroups)
{
    const Doubles x = iris_data();
    Integers species = xel::test::iris_species();
    const Variates once = variates(Xel_NoWeights, 4, x, species);
    // As frequencies, weights of 2 stand for 300 flowers and raise the statistic by 295.5 / 145.5.
    // As precisions they still describe 150 flowers, and a common factor cancels.
    const Variates twice = variates(Xel_Weightsfreq, 4, x, species, Doubles(irises, 2.0));
    const Variates precise = variates(Xel_Weightsvar, 4, x, species, Doubles(irises, 2.0));
    EXPECT_NEAR(twice.table[3], once.table[3] * (300 - 4.5) / (150 - 4.5), 1e-9);
    EXPECT_NEAR(precise.table[3], once.table[3], 1e-9);
    // Weights of 0 leave a group empty.
    Doubles without(irises, 1.0);
    std::fill_n(without.begin(), 50, 0.0);
    // The invalid group belongs to a flower whose weight is 0, so it must not matter until the
    // weights are absent.
    species[3] = 99;
    const Variates two = variates(Xel_Weightsfreq, 4, x, species, without);
    EXPECT_EQ(two.size, (Integers{0, 50, 50}));
    // The two groups that are left can be separated by one variate only, and the empty one gets a
    // mean of 0.
    EXPECT_EQ(two.ncv, 1);
    EXPECT_EQ(two.means[0], 0);
    EXPECT_EQ(variates(Xel_NoWeights, 4, x, species).code, XE_INTARR_INT);
    EXPECT_EQ(variates(Xel_Weightsvar, 4, x, species).code, XE_WT_ARGS);
    // Of several faults the first observation's is told.
    Doubles wrong(irises, 1.0);
    // The invalid group is at 3. A bad weight at 5 comes after it and isn't told; the one at 2
    // comes first and is.
    wrong[5] = -1.0;
    EXPECT_EQ(variates(Xel_Weightsfreq, 4, x, species, wrong).code, XE_INTARR_INT);
    wrong[2] = -1.0;
    EXPECT_EQ(variates(Xel_Weightsfreq, 4, x, species, wrong).code, XE_NEG_WEIGHT_ELEMENT);
    // Now only the last species has weight, and a single group can't be told from anything.
    std::fill_n(without.begin(), 100, 0.0);
    EXPECT_EQ(variates(Xel_Weightsfreq, 4, x, species, without).code, XE_GROUPS);
    // As many weights as there are irises, but in all they stand for a single one.
    EXPECT_EQ(variates(Xel_Weightsfreq, 4, x, xel::test::iris_species(), Doubles(irises, 1.0 / irises)).code,
              XE_GROUPS);
    // They don't overlap at all.
    const Doubles apart = {1, 0, 1, 1, 1, 3, 2, 0, 2, 5, 2, 1, 3, 4, 3, 3};
    // The first variable is the number of the group and doesn't vary within any, so the
    // correlation is 1 and the eigenvalue r² / (1 - r²) would be infinite.
    EXPECT_EQ(variates(Xel_NoWeights, 2, apart, {1, 1, 1, 2, 2, 2, 3, 3}).code, XE_CANON_CORR_1);
}

TEST(CanonicalCorrelations, BetweenSepalsAndPetals)
{
    const Doubles x = iris_data();
    const double expected[] = {0.940968996975749, 0.123936881205404};
    const Doubles sepals = {-1.068981231780406, 0.579739458682282, 0.854991414813386, 2.146274976248472};
    const Doubles petals = {-0.849124874314431, -1.91870838456559, 0.693802228416021, 4.80953116273505};
    for (const bool swapped : {false, true}) {
        // The sign of an entry puts the variable into the first or the second set. Turning all
        // signs must exchange the two sets of loadings and leave the correlations as they are.
        const Integer side = swapped ? -1 : 1, isz[] = {side, side, -side, -side};
        Doubles table(12), first(4), second(4);
        Integer ncv = 0;
        ErrorRecord fail;
        g03adc(irises, 4, x.data(), 4, isz, 2, 2, nullptr, table.data(), 6, &ncv, first.data(), 2, second.data(), 2, 0,
               &fail);
        ASSERT_EQ(fail.code, 0);
        EXPECT_EQ(ncv, 2);
        for (int k = 0; k < 2; ++k) EXPECT_NEAR(table[6 * k], expected[k], 1e-13);
        expect_columns(first, 2, swapped ? petals : sepals, 2, 1e-12);
        expect_columns(second, 2, swapped ? sepals : petals, 2, 1e-12);
    }
    // More variables than the other set, one of them superfluous.
    Doubles more;
    for (Integer i = 0; i < irises; ++i) more.insert(more.end(), {x[4 * i], 2 * x[4 * i], x[4 * i + 1], x[4 * i + 2]});
    // The second selection has only two variables in the first set where the call says three,
    // which has to be refused.
    const Integer isz[] = {1, 1, 1, -1}, wrong[] = {1, 0, 1, -1};
    Doubles table(6), first(3), second(1);
    Integer ncv = 0;
    ErrorRecord fail;
    g03adc(irises, 4, more.data(), 4, isz, 3, 1, nullptr, table.data(), 6, &ncv, first.data(), 1, second.data(), 1, 0,
           &fail);
    EXPECT_EQ(fail.code, 0);
    // The degrees count independent variables, 2 * 1 and not 3 * 1, since the second is twice the
    // first.
    EXPECT_EQ(table[4], 2);
    // In standardised form both copies get the same coefficient. The second has twice the spread,
    // so its coefficient per unit is half as large.
    EXPECT_NEAR(first[0], 2 * first[1], 1e-12);  // the shortest of all equal ones, in variables of equal length
    g03adc(irises, 4, more.data(), 4, wrong, 3, 1, nullptr, table.data(), 6, &ncv, first.data(), 1, second.data(), 1, 0,
           &fail);
    EXPECT_EQ(fail.code, XE_VAR_INCL_INDICATED);
    // A sum of variables of one set is in the other one.
    for (Integer i = 0; i < irises; ++i) more[4 * i + 3] = 0.1 * more[4 * i] + 0.7 * more[4 * i + 2];
    g03adc(irises, 4, more.data(), 4, isz, 3, 1, nullptr, table.data(), 6, &ncv, first.data(), 1, second.data(), 1, 0,
           &fail);
    EXPECT_EQ(fail.code, XE_CANON_CORR_1);
}

// Groups whose means lie on a line: only one of their canonical correlations isn't 0, and the same is true of the
// correlations with two variables that tell the group.
TEST(CanonicalCorrelations, OfZeroExplainNothing)
{
    Doubles x, z;
    Integers groups;
    for (Integer i = 0; i < 12; ++i) {
        // The first variable is the group plus or minus 1 and the second plus or minus 1; in each
        // group of four the signs occur in all combinations. So the sum of squares is 12 within
        // the groups and 4 * (1 + 0 + 1) = 8 between them in the first variable, and nothing
        // between them in the second.
        const double group = i % 3, own[] = {group + (i < 6 ? 1 : -1), i % 2 == 0 ? 1.0 : -1.0};
        groups.push_back(i % 3 + 1);
        x.insert(x.end(), own, own + 2);
        // Two indicators are enough, because an observation with neither is in the third group.
        z.insert(z.end(), {own[0], own[1], group == 0 ? 1.0 : 0.0, group == 1 ? 1.0 : 0.0});
    }
    // The square of the correlation is 8 / 20 = 0.4, which leaves 0.6 unexplained. With 4 degrees
    // of freedom the upper tail of chi-squared is exp(-x / 2) * (1 + x / 2).
    const double chisq = -(12 - 3.5) * std::log(0.6), p = std::exp(-chisq / 2) * (1 + chisq / 2);
    // The eigenvalue is 0.4 / 0.6 = 2/3, and the first correlation has a share of 1. The second
    // row is a true 0: nothing to test, so its statistic is 0 with 1 degree of freedom and
    // probability 1.
    const double expected[] = {std::sqrt(0.4), 2.0 / 3, 1, chisq, 4, p, 0, 0, 0, 0, 1, 1};
    const Variates r = variates(Xel_NoWeights, 2, x, groups);
    Doubles table(12), first(4), second(4);
    const Integer isz[] = {1, 1, -1, -1};
    Integer ncv = 0;
    ErrorRecord fail;
    g03adc(12, 4, z.data(), 4, isz, 2, 2, nullptr, table.data(), 6, &ncv, first.data(), 2, second.data(), 2, 0, &fail);
    for (int k = 0; k < 12; ++k) {
        EXPECT_NEAR(r.table[k], expected[k], 1e-14) << k;
        EXPECT_NEAR(table[k], expected[k], 1e-14) << k;
    }

    // All are 0, but for rounding errors.
    const Doubles independent = {0, 0, 0, 1, 1, 0, 1, 1};
    const Integer pair[] = {1, -1};
    g03adc(4, 2, independent.data(), 2, pair, 1, 1, nullptr, table.data(), 6, &ncv, first.data(), 1, second.data(), 1,
           0, &fail);
    // No correlation is left to report, and this is a result and not an error.
    EXPECT_EQ(ncv, 0);
    EXPECT_EQ(
        variates(Xel_NoWeights, 1, {0.1, 0.2, 0.7, 0.1, 0.2, 0.7, 0.1, 0.2, 0.7}, {1, 1, 1, 2, 2, 2, 3, 3, 3}).ncv, 0);
}

struct Rotated {
    Doubles loadings, r;
    Integer steps, code;
};
// Loadings have a row for each variable and a column for each factor. The parameter g weighs the
// criterion that orthomax below computes; 0 is quartimax and 1 is varimax.
Rotated rotate(Xel_LoadingStand stand, double g, Integer k, const Doubles& loadings, Integer most = 500)
{
    const Integer n = static_cast<Integer>(loadings.size()) / k;
    Rotated result{Doubles(n * k), Doubles(k * k), 0, 0};
    ErrorRecord fail;
    g03bac(stand, g, n, k, loadings.data(), k, result.loadings.data(), result.r.data(), k, 0.0, most, &result.steps,
           &fail);
    result.code = fail.code;
    return result;
}
// The criterion that the rotation is to maximise: the fourth powers of all loadings, less g / n
// times the square of each column's sum of squares.
double orthomax(double g, Integer k, const Doubles& loadings)
{
    const Integer n = static_cast<Integer>(loadings.size()) / k;
    double all = 0;
    for (Integer j = 0; j < k; ++j) {
        double squares = 0;
        for (Integer i = 0; i < n; ++i) {
            const double square = std::pow(loadings[i * k + j], 2);
            squares += square;
            all += square * square;
        }
        all -= g / n * squares * squares;
    }
    return all;
}

TEST(Rotation, OfLoadings)
{
    const Doubles irises_of_3 = {0.890168764861295,   -0.3608298881130247, 0.2756576667772345,  -0.460142706447908,
                                 -0.8827162691623838, -0.0936198738183876, 0.991555183419361,   -0.0234151883791661,
                                 -0.0544469918737195, 0.964978960669249,   -0.0639998470437473, -0.2429826549784541};
    const Rotated varimax = rotate(Xel_RoLoadStand, 1, 3, irises_of_3);
    EXPECT_EQ(varimax.code, 0);
    // The result must be the loadings times r, here the first row times the first column. It holds
    // in the original scale, although the rows were standardised for the turning.
    EXPECT_NEAR(varimax.loadings[0],
                irises_of_3[0] * varimax.r[0] + irises_of_3[1] * varimax.r[3] + irises_of_3[2] * varimax.r[6], 1e-15);
    // The same up to the order and the signs of the columns.
    const double expected[] = {0.752961893017686, 0.313110336583871, 0.578800747051658};
    for (const double element : expected) {
        double nearest = 1;
        // Each expected element may be in any column and with either sign, so the closest one in
        // the first row of r is sought.
        for (int j = 0; j < 3; ++j) nearest = std::fmin(nearest, std::fabs(std::fabs(varimax.r[j]) - element));
        EXPECT_LT(nearest, 1e-6);
    }

    // Nothing near by has a larger criterion, whichever it is; and nothing is gained by a zero row.
    Doubles with_zero = irises_of_3;
    with_zero.insert(with_zero.end(), 3, 0.0);
    for (const double g : {0.0, 1.0, 1.5, 3.0, 5.0}) {
        const Rotated r = rotate(Xel_RoLoadNotStand, g, 3, with_zero);
        ASSERT_EQ(r.code, 0) << g;
        const double best = orthomax(g, 3, r.loadings);
        EXPECT_GE(best, orthomax(g, 3, with_zero) - 1e-13);
        // Turns columns i and i + 1 by an angle, the last one paired with the first, and computes
        // the criterion again. In three dimensions these pairs cover every small rotation.
        const auto turned = [&](int i, double angle) {
            Doubles all = r.loadings;
            for (std::size_t row = 0; row < all.size(); row += 3) {
                double &x = all[row + i], &y = all[row + (i + 1) % 3];
                // The old x is needed for y after x has been overwritten; x and y refer to the
                // elements themselves.
                const double before = x;
                x = x * std::cos(angle) + y * std::sin(angle);
                y = y * std::cos(angle) - before * std::sin(angle);
            }
            return orthomax(g, 3, all);
        };
        for (int i = 0; i < 3; ++i) {
            EXPECT_LT(std::fmax(turned(i, 0.01), turned(i, -0.01)), best) << g;
            // The difference between both sides is about 2e-5 times the slope, so the slope must
            // be below some 5e-9. The comparison at 0.01 alone would also accept a point merely
            // near the top.
            EXPECT_NEAR(turned(i, 1e-5), turned(i, -1e-5), 1e-13) << g;  // it is the very top
        }
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) {
                // The columns of r must be orthogonal and of length 1, or it would stretch the
                // loadings instead of turning them.
                double product = 0;
                for (int l = 0; l < 3; ++l) product += r.r[3 * l + i] * r.r[3 * l + j];
                EXPECT_NEAR(product, i == j, 1e-15);
            }
    }
    // Loadings in other units turn as far.
    const Rotated plain = rotate(Xel_RoLoadNotStand, 1, 3, irises_of_3);
    // Powers of 2 change no digit of the loadings. At 2 to the 600 either way squares are out of
    // range, and already at 2 to the -12 fourth powers are so small that a fixed tolerance would
    // stop too early.
    for (const double unit : {0x1p-12, 0x1p-600, 0x1p600}) {
        Doubles loadings = irises_of_3;
        for (double& element : loadings) element *= unit;
        const Rotated other = rotate(Xel_RoLoadNotStand, 1, 3, loadings);
        EXPECT_EQ(other.code, 0) << unit;
        for (int i = 0; i < 9; ++i) EXPECT_NEAR(other.r[i], plain.r[i], 1e-7) << unit;
    }
    // Standardising divides a row by its length, which is 0 for the last one. It has to stay 0 and
    // not become NaN.
    const Rotated zeros = rotate(Xel_RoLoadStand, 1, 3, with_zero);
    EXPECT_EQ(zeros.code, 0);
    EXPECT_EQ(zeros.loadings[12], 0);
    EXPECT_EQ(rotate(Xel_RoLoadStand, 1, 3, irises_of_3, 1).code, XE_ACC_ITER);
}

TEST(Rotation, OfPointsOntoOthers)
{
    // y is x turned by 90 degrees, three times as large and moved.
    const Doubles x = {0, 0, 4, 0, 0, 1, 2, 5}, y = {10, 20, 10, 32, 7, 20, -5, 26};
    for (const Xel_ProcrustesStand stand :
         {Xel_Orig, Xel_OrigCentroid, Xel_OrigNorm, Xel_OrigNormCentroid, Xel_NoTransNorm, Xel_Norm}) {
        // The function standardises both sets where they are, so each round starts from copies.
        // The fit is compared with to as it is after the call, not with y.
        Doubles from = x, to = y, fitted(8), r(4), distance(4);
        double alpha = 0, rss = 0;
        ErrorRecord fail;
        g03bcc(stand, Xel_LsqScale, 4, 2, from.data(), 2, to.data(), 2, fitted.data(), r.data(), 2, &alpha, &rss,
               distance.data(), &fail);
        ASSERT_EQ(fail.code, 0);
        double sum = 0;
        for (int i = 0; i < 4; ++i) sum += distance[i] * distance[i];
        EXPECT_NEAR(sum, rss, 1e-12);
        EXPECT_NEAR(distance[1], std::hypot(to[2] - fitted[2], to[3] - fitted[3]), 1e-13);
        const double length = std::sqrt(std::inner_product(to.begin(), to.end(), to.begin(), 0.0));
        EXPECT_TRUE(stand != Xel_Norm || std::fabs(length - 1) < 1e-15);
        // These two scale the points about the origin as it stands and don't remove the shift by
        // (10, 20), so no turn fits exactly.
        if (stand == Xel_NoTransNorm || stand == Xel_Norm) continue;
        const Doubles turn = {0, 1, -1, 0};
        // Points are rows and multiplied from the left: (4, 0) becomes (0, 4), then three times as
        // large and moved by (10, 20) it is (10, 32), the second point of y.
        for (int k = 0; k < 4; ++k) EXPECT_NEAR(r[k], turn[k], 1e-15);
        for (int k = 0; k < 8; ++k) EXPECT_NEAR(fitted[k], to[k], 1e-14 * 32);
        // After both sets are scaled to the same size nothing is left of the factor 3.
        EXPECT_NEAR(alpha, stand == Xel_Orig || stand == Xel_OrigCentroid ? 3 : 1, 1e-14);
        // With these two the points are moved back after the fit, so y returns to its place and
        // size.
        const bool returns = stand == Xel_OrigCentroid || stand == Xel_OrigNormCentroid;
        for (int k = 0; k < 8 && returns; ++k) EXPECT_NEAR(to[k], y[k], 1e-13);
    }
    Doubles same(8, 0.1), to = y, fitted(8), r(4), distance(4);
    double alpha = 0, rss = 0;
    ErrorRecord fail;
    // In a unit whose squares are out of range.
    Doubles tiny = x;
    for (double& value : tiny) value *= 1e-200;
    for (double& value : to) value *= 1e-200;
    g03bcc(Xel_Orig, Xel_LsqScale, 4, 2, tiny.data(), 2, to.data(), 2, fitted.data(), r.data(), 2, &alpha, &rss,
           distance.data(), &fail);
    EXPECT_NEAR(r[1], 1, 1e-14);
    EXPECT_NEAR(alpha, 3, 1e-14);

    to = y;
    // All points of the first set are the same, so after centring they have no length to be
    // divided by. The 7 shows that alpha is left alone when the call fails.
    alpha = 7;
    g03bcc(Xel_OrigNorm, Xel_NotLsqScale, 4, 2, same.data(), 2, to.data(), 2, fitted.data(), r.data(), 2, &alpha, &rss,
           distance.data(), &fail);
    EXPECT_EQ(fail.code, XE_NORM_ZERO_PTS);
    EXPECT_EQ(alpha, 7);
}

// Loadings of maximum likelihood fulfil L' Psi^-1 L = Theta - I. With them the scores of the loadings themselves are
// the unit matrix by Bartlett's method, and shrink to I - Theta^-1 by regression.
TEST(FactorScores, RecoverTheFactors)
{
    // Here L' Psi^-1 L is 1/0.5 + 1/0.5 + 4/1 = 8 for the first factor, 0.25/0.5 + 0.25/0.5 = 1
    // for the second, and 0 between them. So Theta is 9 and 2, as e says, and r is a turn with
    // cosine 0.6 and sine 0.8.
    const Doubles loadings = {1, 0.5, 1, -0.5, 2, 0}, psi = {0.5, 0.5, 1}, e = {9, 2}, r = {0.6, 0.8, -0.8, 0.6};
    for (const bool bartlett : {true, false})
        for (const bool rotated : {true, false}) {
            Doubles coefficients(6);
            ErrorRecord fail;
            g03ccc(bartlett ? Xel_FacScoreBart : Xel_FacScoreRegsn, rotated ? Xel_FacRotate : Xel_FacNoRotate, 3, 2,
                   loadings.data(), 2, psi.data(), e.data(), r.data(), rotated ? 2 : 0, coefficients.data(), 2, &fail);
            ASSERT_EQ(fail.code, 0);
            for (int i = 0; i < 2; ++i)
                for (int j = 0; j < 2; ++j) {
                    double score = 0;
                    for (int k = 0; k < 3; ++k) score += loadings[2 * k + i] * coefficients[2 * k + j];
                    // Regression shrinks the factors to 1 - 1/9 = 8/9 and 1 - 1/2 = 1/2. A
                    // rotation is applied after that, so the row of r is multiplied by the factor
                    // of its own row.
                    EXPECT_NEAR(score, (bartlett ? 1 : 1 - 1 / e[i]) * (rotated ? r[2 * i + j] : i == j), 1e-15);
                }
        }
    Doubles coefficients(6);
    // A value of 1 means Theta - I = 0 for the second factor, by which Bartlett's method would
    // have to divide.
    const Doubles low = {9, 1};
    ErrorRecord fail;
    g03ccc(Xel_FacScoreBart, Xel_FacNoRotate, 3, 2, loadings.data(), 2, psi.data(), low.data(), nullptr, 0,
           coefficients.data(), 2, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_INPUT);
}

TEST(Scaling, FindsPointsFromDistances)
{
    // Five points in a plane, of which only the distances are passed on. They are recovered up to
    // shift, turn and reflection, so distances are compared and not coordinates.
    const Doubles places = {0, 0, 3, 1, 1, 7, -2, 4, 5, 5};
    for (const double unit : {1.0, 1e-180, 1e180}) {
        Doubles d;
        for (int i = 1; i < 5; ++i)
            for (int k = 0; k < i; ++k)
                d.push_back(unit * std::hypot(places[2 * i] - places[2 * k], places[2 * i + 1] - places[2 * k + 1]));
        // The points are stored with a stride of 4, though only two coordinates of each are
        // filled.
        Doubles x(20), values(5);
        ErrorRecord fail;
        g03fac(Xel_AllEigVals, 5, d.data(), 2, x.data(), 4, values.data(), &fail);
        ASSERT_EQ(fail.code, 0);
        std::size_t at = 0;
        for (int i = 1; i < 5; ++i)
            for (int k = 0; k < i; ++k)
                EXPECT_NEAR(std::hypot((x[4 * i] - x[4 * k]) / unit, (x[4 * i + 1] - x[4 * k + 1]) / unit),
                            d[at++] / unit, 1e-14);
        EXPECT_GT(values[0], values[1]);
        // The eigenvalues are given relative to their sum, so they don't depend on the unit.
        EXPECT_NEAR(std::accumulate(values.begin(), values.end(), 0.0), 1, 1e-14);
        // Two dimensions are enough.
        g03fac(Xel_LargeEigVals, 5, d.data(), 3, x.data(), 4, values.data(), &fail);
        EXPECT_EQ(fail.code, XE_NONZERO_EIGVALS);
    }
    const Doubles none(10);
    Doubles x(5), value(1);
    ErrorRecord fail;
    // When all distances are 0 the points coincide, and there is no eigenvalue above 0 to span a
    // dimension.
    g03fac(Xel_LargeEigVals, 5, none.data(), 1, x.data(), 1, value.data(), &fail);
    EXPECT_EQ(fail.code, XE_NEG_OR_ZERO_ARRAY);
}

// What isn't finite is named, whatever the method would have made of it.
TEST(UnknownData, AreTold)
{
    Doubles x = iris_data();
    // The third measurement of flower 70; its weight is set to 0 further down.
    x[4 * 70 + 2] = std::nan("");
    const Integers species = xel::test::iris_species();
    EXPECT_EQ(components(Xel_MatCorrelation, Xel_ScoresStand, 4, x).code, XE_2D_REAL_ARRAY_CONS);
    EXPECT_EQ(variates(Xel_NoWeights, 4, x, species).code, XE_2D_REAL_ARRAY_CONS);
    EXPECT_EQ(rotate(Xel_RoLoadStand, 1, 4, x).code, XE_2D_REAL_ARRAY_CONS);
    // An observation without weight may hold anything.
    Doubles weights(irises, 1.0);
    weights[70] = 0.0;
    EXPECT_EQ(variates(Xel_Weightsfreq, 4, x, species, weights).code, XE_NOERROR);

    // The infinite value is in the third row and first column of the second set, which the message
    // has to name counting from 0, as y[2][0].
    Doubles points = {0, 1, 1, 0, 2, 2}, others = {1, 0, 0, 1, HUGE_VAL, 2}, fitted(6), r(4), distances(3);
    double alpha = 0, rss = 0;
    ErrorRecord fail;
    g03bcc(Xel_Norm, Xel_LsqScale, 3, 2, points.data(), 2, others.data(), 2, fitted.data(), r.data(), 2, &alpha, &rss,
           distances.data(), &fail);
    EXPECT_EQ(fail.code, XE_2D_REAL_ARRAY_CONS);
    EXPECT_TRUE(fail.says("y[2][0]")) << fail.message;
}

TEST(Standardisation, TakesVariablesThatArentZero)
{
    const Doubles x = {1, 2, 3, 4, 5, 6}, s = {2, 0, 4}, location = {1, 9, 3};
    const Integer isx[] = {-1, 0, 5}, all[] = {1, 1, 1};
    // The 8 fills the whole output beforehand, to show which elements the function doesn't write.
    Doubles z(6, 8);
    ErrorRecord fail;
    g03zac(2, 3, x.data(), 3, 2, isx, s.data(), location.data(), z.data(), 3, &fail);
    EXPECT_EQ(fail.code, 0);
    // Any entry other than 0 selects a variable, here the first and the third, and they are packed
    // side by side: (4 - 1) / 2 = 1.5 and (6 - 3) / 4 = 0.75. The third column stays untouched,
    // and the scale of 0 doesn't matter because its variable is left out.
    EXPECT_EQ(z, (Doubles{0, 0, 8, 1.5, 0.75, 8}));
    const Doubles before = z;
    // Now the variable with scale 0 is selected. This must be noticed before anything is written,
    // so that z keeps its earlier values.
    g03zac(2, 3, x.data(), 3, 3, all, s.data(), location.data(), z.data(), 3, &fail);
    EXPECT_EQ(fail.code, XE_INTARR_REALARR);
    EXPECT_EQ(z, before);
}

}  // namespace
