// Covariances within groups, distances from their means, and the allocation to groups.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "stats/basic/distributions.hpp"
#include "stats/multivariate/iris.hpp"
#include "support/error_record.hpp"
#include "xel/g03.h"

using xel::test::ErrorRecord;
using xel::test::iris_data;
using xel::test::irises;

namespace {

using Doubles = std::vector<double>;
using Integers = std::vector<Integer>;

// Holds all that g03dac returns for three groups, so that a test can check it or pass it on to
// g03dcc and g03dbc. For m variables r is four packed triangles of m(m + 1)/2 elements each: the
// pooled factor first, then one factor for each group.
struct Groups {
    // Round brackets ask for three elements, where Integers{3} would be one element of value 3.
    Integers size = Integers(3);
    Doubles means, logdet = Doubles(3), r;
    double chisq = -1, dof = -1, prob = -1;
    Integer code = 0;
};
// Runs g03dac on x, which holds m consecutive values for each observation, so the number of
// observations follows from its length. All variables are included. Failures come back in code
// instead of ending the test, so callers that need valid factors must check it. Without weights a
// null pointer is passed, not a vector of ones.
Groups groups(Integer m, const Doubles& x, const Integers& of, const Doubles& weights = {})
{
    Groups g{.means = Doubles(3 * m), .r = Doubles(2 * m * (m + 1))};
    const Integers all(m, 1);
    ErrorRecord fail;
    g03dac(static_cast<Integer>(x.size()) / m, m, x.data(), m, all.data(), m, of.data(), 3,
           weights.empty() ? nullptr : weights.data(), g.size.data(), g.means.data(), m, g.logdet.data(), g.r.data(),
           &g.chisq, &g.dof, &g.prob, &fail);
    g.code = fail.code;
    return g;
}

TEST(GroupCovariances, OfIrises)
{
    const Doubles logdet = {-13.06736032658780, -10.87432504024649, -8.92705847825886};
    const Groups g = groups(4, iris_data(), xel::test::iris_species());
    ASSERT_EQ(g.code, 0);
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(g.logdet[k], logdet[k], 1e-12);
    EXPECT_NEAR(g.chisq, 140.943049923498, 1e-10);
    // Two groups beyond the first, times the 10 distinct elements of a 4 by 4 covariance matrix.
    EXPECT_EQ(g.dof, 20);
    // A tolerance of 1e-9 on the probability itself would accept 0 here, so the ratio is compared.
    EXPECT_NEAR(g.prob / 3.35203417831723e-20, 1, 1e-9);
    // Means are stored group after group, so element 4 is the first variable of the second group.
    EXPECT_NEAR(g.means[4], 5.936, 1e-14);
    // The squares of the factors are the covariances, here of sepal length and width.
    EXPECT_NEAR(g.r[0] * g.r[0], 0.265008163265306, 1e-14);
    // Elements 0 to 9 are the pooled triangle, so 10 and 11 are the first two of group 1, packed
    // by columns: R11 and R12, whose product is the covariance.
    EXPECT_NEAR(g.r[10] * g.r[11], 0.099216326530612, 1e-14);
}

TEST(GroupCovariances, TellSingularOnes)
{
    Doubles x = iris_data();
    const Integers species = xel::test::iris_species();
    // As many observations as variables, far from 0.
    Doubles weights(irises, 1.0);
    // Observations 50 to 99 are the second group. Only 50 to 53 keep a weight, and four points in
    // four variables span three dimensions at most.
    std::fill(weights.begin() + 54, weights.begin() + 100, 0.0);
    for (double& value : x) value += 1000;
    const Groups few = groups(4, x, species, weights);
    EXPECT_EQ(few.code, XE_GROUP_VAR_RANK);
    EXPECT_EQ(few.logdet[1], -INFINITY);
    // The shift by 1000 leaves covariances as they were, and one singular group must not spoil the
    // results of the next. The tolerance is wider because the shift costs digits.
    EXPECT_NEAR(few.logdet[2], -8.92705847825886, 1e-8);
    // The last diagonal element of the second group's triangle, at 20 + 9.
    EXPECT_EQ(few.r[29], 0);  // so that others refuse it, too
    // Three observations are now left for four variables, which has a code of its own. The faults
    // from here on pile up, so each check also fixes which of them is reported first.
    weights[50] = 0;
    EXPECT_EQ(groups(4, x, species, weights).code, XE_GROUP_VAR);
    // Fifty weights of 0.02 add up to 1, which leaves the first group no degrees of freedom.
    std::fill_n(weights.begin(), 50, 0.02);
    EXPECT_EQ(groups(4, x, species, weights).code, XE_GROUP_OBSERV);
    Integers wrong = species;
    wrong[3] = 4;
    EXPECT_EQ(groups(4, x, wrong, Doubles(irises, 1.0)).code, XE_INTARR_INT);
    weights[2] = -1;
    EXPECT_EQ(groups(4, x, wrong, weights).code, XE_NEG_WEIGHT_ELEMENT);
    // The third variable becomes the sum of the first two in every group, so the pooled matrix is
    // singular as well and the code is no longer that of a single group.
    for (Integer i = 0; i < irises; ++i) x[4 * i + 2] = x[4 * i] + x[4 * i + 1];
    EXPECT_EQ(groups(4, x, species).code, XE_VAR_RANK);
    x[9] = std::nan("");
    EXPECT_EQ(groups(4, x, species).code, XE_2D_REAL_ARRAY_CONS);
}

// Two points lie on a line, whatever rounding errors say, and so do ten that are these two again and again.
TEST(GroupCovariances, OfAsManyPointsAsVariablesAreSingular)
{
    const struct {
        Doubles points;
        Integer times;
    } cases[] = {{{6.9, 8, 6.8, 3.1}, 1}, {{9, 1.5, 8.9, 3.4}, 2}, {{7.4, 2.8, 7.3, 8}, 5}};
    for (const auto& c : cases) {
        // Groups 2 and 3 have three points each that are not on a line, so the pooled matrix keeps
        // full rank and only group 1 can be at fault.
        Doubles x = {1, 2, 2, 5, 3, 3, 4, 9, 5, 5, 7, 6};
        Integers of = {2, 2, 2, 3, 3, 3};
        for (Integer k = 0; k < c.times; ++k) {
            x.insert(x.end(), c.points.begin(), c.points.end());
            // Two observations of group 1, not the values 2 and 1: the count comes first.
            of.insert(of.end(), 2, 1);
        }
        EXPECT_EQ(groups(2, x, of).code, XE_GROUP_VAR_RANK) << c.points[0];
    }
}

struct Allocation {
    Doubles p, atypicality, prior;
    Integers group;
    Integer code;
};
// Runs g03dcc for observations of four variables and three groups, with the factors of an earlier
// groups call. Row i of p and atypicality holds the three values of observation i. The prior is
// taken by value because g03dcc may write it, as it does for Xel_GroupSizePrior.
Allocation allocate(Integer type, Integer equal, Integer priors, const Groups& g, const Doubles& x, Doubles prior = {})
{
    const Integer n = static_cast<Integer>(x.size()) / 4;
    Allocation a{Doubles(3 * n), Doubles(3 * n), std::move(prior), Integers(n), 0};
    // Callers that give no prior still need room for three values, as the array is always passed.
    a.prior.resize(3);
    const Integers all(4, 1);
    ErrorRecord fail;
    g03dcc(type, equal, priors, 4, 3, g.size.data(), g.means.data(), 4, g.r.data(), g.logdet.data(), n, 4, all.data(),
           x.data(), 4, a.prior.data(), a.p.data(), 3, a.group.data(), TRUE, a.atypicality.data(), &fail);
    a.code = fail.code;
    return a;
}

TEST(Allocation, FindsTheSpeciesOfIrises)
{
    const Doubles x = iris_data();
    const Groups g = groups(4, x, xel::test::iris_species());
    Doubles doubtful;
    // Counted from 0, the first two are versicolor and the last is virginica, yet each is nearer
    // to the other species, as the expected groups 3, 3 and 2 show.
    for (const int flower : {70, 83, 133}) doubtful.insert(doubtful.end(), &x[4 * flower], &x[4 * flower] + 4);
    const struct {
        Integer equal;
        double second[3];  // the probability of versicolor
    } cases[] = {
        {Xel_NotEqualCovar, {0.335944183124147, 0.154348330981629, 0.604961131512462}},
        {Xel_EqualCovar, {0.253228224738181, 0.143391908078758, 0.729388128031797}},
    };
    for (const auto& c : cases) {
        const Allocation a = allocate(Xel_DiscrimEstimate, c.equal, Xel_EqualPrior, g, doubtful);
        ASSERT_EQ(a.code, 0);
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(a.p[3 * i + 1], c.second[i], 1e-12) << c.equal;
            EXPECT_EQ(a.group[i], i == 2 ? 2 : 3);
        }
    }

    // Units change nothing, even those that take the densities out of range.
    const Allocation usual = allocate(Xel_DiscrimEstimate, Xel_NotEqualCovar, Xel_GroupSizePrior, g, doubtful);
    EXPECT_EQ(usual.prior[0], 1.0 / 3);
    for (const double unit : {1e-100, 1e100}) {
        Doubles scaled = doubtful;
        // The factor 10 / unit brings the flowers to the scale of iris_data(unit). For 1e-100 it
        // is 1e101, and the determinant of a 4 by 4 covariance matrix grows by its eighth power,
        // 1e808, far beyond a double. The logarithms shift alike for all groups, so the
        // probabilities stay.
        for (double& value : scaled) value *= 10 / unit;
        const Groups other = groups(4, iris_data(unit), xel::test::iris_species());
        const Allocation a = allocate(Xel_DiscrimEstimate, Xel_NotEqualCovar, Xel_GroupSizePrior, other, scaled);
        EXPECT_EQ(a.code, 0);
        for (int k = 0; k < 9; ++k) {
            EXPECT_NEAR(a.p[k], usual.p[k], 1e-11) << unit;
            EXPECT_NEAR(a.atypicality[k], usual.atypicality[k], 1e-11) << unit;
        }
    }
    // So far out the atypicality rounds to exactly 1 for every group, and -1 is expected instead
    // of the least distant group.
    const Allocation far = allocate(Xel_DiscrimEstimate, Xel_EqualCovar, Xel_EqualPrior, g, {1e9, 1, 1, 1});
    EXPECT_EQ(far.group[0], -1);
    EXPECT_EQ(far.atypicality[0], 1);
    EXPECT_EQ(allocate(Xel_DiscrimEstimate, Xel_EqualCovar, Xel_UserPrior, g, doubtful, {0.5, 0.5, 0.1}).code,
              XE_PRIOR_SUM);
}

// With one variable the new observation's deviation from the mean, over s (1 + 1/n)^(1/2), has Student's distribution.
TEST(Allocation, PredictsByStudentsDistribution)
{
    const Doubles x = {1, 2, 4, 3, 5, 9, 6, 5, 8, 12, 10, 17, 14, 13, 12};
    const Integers of = {1, 1, 1, 1, 2, 2, 2, 2, 2, 3, 3, 3, 3, 3, 3}, one = {1};
    const Groups g = groups(1, x, of);
    const double point = 7;
    for (const Integer equal : {Xel_EqualCovar, Xel_NotEqualCovar}) {
        // Pairing each kind of covariance with another kind of prior covers both in two passes.
        const Integer priors = equal == Xel_EqualCovar ? Xel_UserPrior : Xel_GroupSizePrior;
        Doubles p(3), index(3), prior = {0.25, 0.25, 0.5}, density(3);
        Integer group = 0;
        ErrorRecord fail;
        g03dcc(Xel_DiscrimPredict, equal, priors, 1, 3, g.size.data(), g.means.data(), 1, g.r.data(), g.logdet.data(),
               1, 1, one.data(), &point, 1, prior.data(), p.data(), 3, &group, TRUE, index.data(), &fail);
        ASSERT_EQ(fail.code, 0);
        double sum = 0;
        for (int k = 0; k < 3; ++k) {
            // The pooled variance has 15 observations less 3 means, so 12 degrees of freedom; a
            // group's own has n - 1.
            const double n = g.size[k], df = equal == Xel_EqualCovar ? 12 : n - 1;
            // With one variable each triangle is a single element, r[0] pooled and r[k + 1] for
            // group k. Its sign carries no meaning, hence fabs. Group 1 has mean 2.5 and variance
            // 5/3, so its own s is (5/3 * 5/4)^(1/2) = 1.443 and t is 4.5 / 1.443 = 3.12.
            const double s = std::fabs(g.r[equal == Xel_EqualCovar ? 0 : k + 1]) * std::sqrt(1 + 1 / n);
            const double t = (point - g.means[k]) / s;
            // Prior times Student's density, without the constant 1/sqrt(pi), which cancels in the
            // division by sum. The gamma functions must stay, since df differs between groups when
            // covariances do.
            density[k] = (priors == Xel_UserPrior ? prior[k] : n / 15) / s * std::pow(1 + t * t / df, -(df + 1) / 2) /
                         std::sqrt(df) * std::exp(std::lgamma((df + 1) / 2) - std::lgamma(df / 2));
            sum += density[k];
            EXPECT_NEAR(index[k], xel::stats::student_tails(t, df).within, 1e-13);
        }
        for (int k = 0; k < 3; ++k) EXPECT_NEAR(p[k], density[k] / sum, 1e-13) << equal;
    }
}

TEST(Allocation, AtypicalityIsUniformWithinAGroup)
{
    const Doubles x = iris_data();
    const Groups g = groups(4, x, xel::test::iris_species());
    const Allocation a = allocate(Xel_DiscrimPredict, Xel_EqualCovar, Xel_EqualPrior, g, x);
    double mean = 0;
    // Index i / 50 picks the column of the flower's own species. The mean of 150 uniform values
    // has standard deviation (1/12/150)^(1/2) = 0.024, so the bound below is about 0.07.
    for (Integer i = 0; i < irises; ++i) mean += a.atypicality[3 * i + i / 50] / irises;
    EXPECT_NEAR(mean, 0.5, 3 * std::sqrt(1.0 / 12 / irises));
}

TEST(MahalanobisDistances, AreThoseOfTheFactors)
{
    const Doubles x = iris_data();
    const Groups g = groups(4, x, xel::test::iris_species());
    const Integers all(4, 1);
    // No distance is negative, so a -1 that remains shows an element that was not written.
    Doubles d(9, -1), of_points(9), own(9, -1);
    ErrorRecord fail;
    g03dbc(Xel_EqualCovar, Xel_GroupMeans, 4, 3, g.means.data(), 4, g.r.data(), 0, 0, nullptr, nullptr, 0, d.data(), 3,
           &fail);
    ASSERT_EQ(fail.code, 0);
    // Published for these species.
    EXPECT_NEAR(d[3], 89.86419, 1e-5);
    EXPECT_NEAR(d[6], 179.38471, 1e-5);
    EXPECT_NEAR(d[7], 17.20107, 1e-5);
    // With a common covariance the distances between means are symmetric, and only those below the
    // diagonal are stored.
    EXPECT_EQ(d[1], -1);
    // The means given as sample points must yield the same distances, to the last bit.
    g03dbc(Xel_EqualCovar, Xel_SamplePoints, 4, 3, g.means.data(), 4, g.r.data(), 3, 4, all.data(), g.means.data(), 4,
           of_points.data(), 3, &fail);
    for (const int k : {3, 6, 7}) EXPECT_EQ(of_points[k], d[k]);
    EXPECT_EQ(of_points[0], 0);
    // Many observations are solved for side by side.
    Doubles together(3 * irises);
    for (const Integer equal : {Xel_EqualCovar, Xel_NotEqualCovar}) {
        g03dbc(equal, Xel_SamplePoints, 4, 3, g.means.data(), 4, g.r.data(), irises, 4, all.data(), x.data(), 4,
               together.data(), 3, &fail);
        for (Integer i = 0; i < irises; ++i) {
            g03dbc(equal, Xel_SamplePoints, 4, 3, g.means.data(), 4, g.r.data(), 1, 4, all.data(), &x[4 * i], 4,
                   of_points.data(), 3, &fail);
            // Exact equality: a distance must not depend on how many other observations are solved
            // for in the same call.
            for (int k = 0; k < 3; ++k) EXPECT_EQ(together[3 * i + k], of_points[k]) << i;
        }
    }
    g03dbc(Xel_NotEqualCovar, Xel_GroupMeans, 4, 3, g.means.data(), 4, g.r.data(), 0, 0, nullptr, nullptr, 0,
           own.data(), 3, &fail);
    // With separate covariances the distance between two means depends on whose factor measures
    // it, so both triangles are filled.
    EXPECT_NE(own[1], own[3]);
    Doubles singular = g.r;
    // The second diagonal element of group 1's factor, at 10 + 2. With 0 there the triangular
    // system cannot be solved.
    singular[12] = 0;
    g03dbc(Xel_NotEqualCovar, Xel_GroupMeans, 4, 3, g.means.data(), 4, singular.data(), 0, 0, nullptr, nullptr, 0,
           own.data(), 3, &fail);
    EXPECT_EQ(fail.code, XE_DIAG_0_J_COND);
}

}  // namespace
