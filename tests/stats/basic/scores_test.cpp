// Ranks, normal scores and the test of normality.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g01.h"
#include "xel/g05.h"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// Checks normal scores, rank scores and the test of normality against closed forms, constants,
// identities and each other. Scores from g01dac, asked for to 1e-12, are the yardstick for
// approximated and single ones. scores_of returns what g01dhc gives in the order of the
// observations, and the step-by-step routines, which work by sorted position, are compared with
// that. normality runs g01ddc twice, so that stored coefficients must give exactly the result of
// fresh ones. Tests with random ties or samples first seed the generator with g05cbc.
std::vector<double> exact_scores(Integer n)
{
    std::vector<double> scores(n);
    double error;
    ErrorRecord fail;
    g01dac(n, scores.data(), 1e-12, &error, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return scores;
}

TEST(NormalScores, AreExact)
{
    const double root_pi = std::sqrt(std::acos(-1.0));
    EXPECT_EQ(exact_scores(1)[0], 0);
    EXPECT_NEAR(exact_scores(2)[1], 1 / root_pi, 1e-15);
    EXPECT_NEAR(exact_scores(3)[2], 1.5 / root_pi, 1e-15);
    const struct {
        Integer n, i;
        double right;  // by integration with 30 digits
    } cases[] = {
        {5, 1, -1.16296447364051961},     {10, 3, -0.656059105364761203},  {100, 1, -2.50759363644168437},
        {100, 40, -0.265722985773388603}, {2000, 1, -3.43533716251430297}, {2000, 17, -2.39636596675725393},
    };
    for (const auto& [n, i, right] : cases) EXPECT_NEAR(exact_scores(n)[i - 1], right, 2e-14) << n << ' ' << i;

    // (n - i) E(i, n) + i E(i + 1, n) = n E(i, n - 1)
    for (const Integer n : {7, 50, 2001}) {
        // The recurrence ties each size to the next smaller one, so an error shows without a
        // reference value. For n = 3 and i = 1: (2 * -0.8463 + 1 * 0) / 3 = -0.5642, the first
        // score of two.
        const std::vector<double> of_n = exact_scores(n), of_fewer = exact_scores(n - 1);
        for (Integer i = 1; i < n; ++i)
            EXPECT_NEAR(((n - i) * of_n[i - 1] + i * of_n[i]) / n, of_fewer[i - 1], 1e-13) << n << ' ' << i;
    }
    double scores[4], error;
    ErrorRecord fail;
    // A tolerance far below what a double resolves is reported, yet the scores are still written
    // and good to 1e-15.
    g01dac(4, scores, 1e-30, &error, &fail);
    EXPECT_EQ(fail.code, XE_NORMAL_SCORE_EST);
    EXPECT_NEAR(scores[3], exact_scores(4)[3], 1e-15);
}

TEST(NormalScores, AreApproximatedToFourDecimals)
{
    for (const Integer n : {1, 2, 3, 4, 7, 20, 21, 40, 41, 500, 2000}) {
        const std::vector<double> right = exact_scores(n);
        std::vector<double> scores(n);
        ErrorRecord fail;
        g01dbc(n, scores.data(), &fail);
        for (Integer i = 0; i < n; ++i) {
            EXPECT_NEAR(scores[i], right[i], 1e-4) << n << ' ' << i;
            EXPECT_EQ(scores[i], -scores[n - 1 - i]);
        }
    }
}

TEST(NormalScores, OneByOne)
{
    Integer flag, status;
    for (const Integer n : {1, 4, 5})
        for (Integer i = 1; i <= n; ++i) EXPECT_EQ(g01day(i, n, &flag), exact_scores(n)[i - 1]) << n << ' ' << i;
    EXPECT_EQ(flag, 0);

    double scores[5], error;
    // The first entry names the tuple type that the other braces convert to. The successful call
    // has to stay last, because the scores compared below are the ones it leaves.
    for (const auto& [n, etol, expected] : {std::tuple{0, 1.0, 1}, {5, 0.0, 2}, {5, 1e-30, 3}, {5, 1e-12, 0}}) {
        g01daz(n, n / 2, nullptr, nullptr, nullptr, scores, etol, &error, &status);
        EXPECT_EQ(status, expected);
    }
    EXPECT_EQ(std::vector<double>(scores, scores + 5), exact_scores(5));

    EXPECT_EQ(g01dbz(1, 4), 1.9e-5);
    // The divisors are 40 squared and 40 to the fourth: -11.00875 + 0.84258 = -10.16617, in units
    // of 1e-6.
    EXPECT_NEAR(g01dbz(4, 40), (-17614.0 / 1600 + 2157000.0 / 2560000) * 1e-6, 1e-20);
    for (const auto& [i, n] : {std::pair{3, 21}, {4, 41}, {8, 16}}) EXPECT_EQ(g01dbz(i, n), 0.0);
}

std::vector<double> scores_of(const std::vector<double>& x, Xel_Scores kind, Xel_Ties ties)
{
    std::vector<double> scores(x.size());
    ErrorRecord fail;
    g01dhc(kind, ties, static_cast<Integer>(x.size()), x.data(), scores.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    return scores;
}

TEST(RankScores, TreatTiesAsAsked)
{
    const std::vector<double> x = {3, 1, 2, 2};
    const struct {
        Xel_Ties ties;
        std::vector<double> right;
    } cases[] = {{Xel_AverageTies, {4, 1, 2.5, 2.5}},
                 {Xel_LowestTies, {4, 1, 2, 2}},
                 {Xel_HighestTies, {4, 1, 3, 3}},
                 {Xel_IgnoreTies, {4, 1, 2, 3}}};
    // The two 2s take up ranks 2 and 3, hence 2.5, 2 or 3 for both, or one rank each in the order
    // of x.
    for (const auto& [ties, right] : cases) EXPECT_EQ(scores_of(x, Xel_RankScores, ties), right) << ties;

    g05cbc(3);
    std::set<std::vector<double>> seen;
    for (int i = 0; i < 40; ++i) seen.insert(scores_of(x, Xel_RankScores, Xel_RandomTies));
    EXPECT_EQ(seen, (std::set<std::vector<double>>{{4, 1, 2, 3}, {4, 1, 3, 2}}));
}

// What the steps leave by position is what g01dhc gives the observations.
TEST(RankScores, ComeStepByStep)
{
    const std::vector<double> x = {30, 10, 20, 20, 5, 30, 20};
    const Integer n = 7;
    // Observation numbers, counted from 1, that sort x into 5, 10, 20, 20, 20, 30, 30. Tied ones
    // keep their order in x, or the comparison for Xel_IgnoreTies would fail.
    Integer idx[] = {5, 2, 3, 4, 7, 1, 6}, flag = -1;
    double r[n];
    const auto expect = [&](Xel_Scores kind, Xel_Ties ties) {
        EXPECT_EQ(flag, 0);
        const std::vector<double> right = scores_of(x, kind, ties);
        for (int k = 0; k < n; ++k) EXPECT_EQ(r[k], right[idx[k] - 1]) << kind << ' ' << ties << ' ' << k;
    };
    const char* const letters[] = {"R", "n", "B", "t", "V", "S"};
    for (const Xel_Scores kind :
         {Xel_RankScores, Xel_NormalScores, Xel_BlomScores, Xel_TukeyScores, Xel_WaerdenScores, Xel_SavageScores}) {
        const char* const letter = letters[kind - Xel_RankScores];
        g01dhz(letter, n, r, &flag);
        expect(kind, Xel_IgnoreTies);
        // g01dht gives the score of one position without the whole array. Normal and Savage scores
        // can't be had that way and set flag to an error.
        const bool is_lone = kind != Xel_NormalScores && kind != Xel_SavageScores;
        EXPECT_EQ(g01dht(letter, 3, n, &flag) == r[2], is_lone);
        EXPECT_EQ(flag, is_lone ? 0 : XE_INTERNAL_ERROR);

        g01dhz(letter, n, r, &flag);
        g01dhy(n, x.data(), r, idx);
        expect(kind, Xel_AverageTies);
        for (const auto& [tie, ties] : {std::pair{"L", Xel_LowestTies}, {"H", Xel_HighestTies}}) {
            // g01dhu works the scores out again from the letter, so the averages left in r don't
            // matter. g01dhw picks among the scores in r, which must therefore be refilled first.
            if (is_lone) {
                g01dhu(tie, letter, n, x.data(), r, idx, &flag);
            } else {
                g01dhz(letter, n, r, &flag);
                g01dhw(tie, n, x.data(), r, idx);
            }
            expect(kind, ties);
        }
    }
    g01dhv(n, x.data(), r, idx);
    expect(Xel_RankScores, Xel_AverageTies);
    g01dhz("X", n, r, &flag);
    EXPECT_EQ(flag, XE_INTERNAL_ERROR);

    g05cbc(3);
    std::set<std::vector<Integer>> seen;
    for (int i = 0; i < 200; ++i) {
        g01dhx(n, x.data(), idx, &flag);
        EXPECT_TRUE(std::is_sorted(idx, idx + n, [&](Integer a, Integer b) { return x[a - 1] < x[b - 1]; }));
        seen.insert({idx, idx + n});
    }
    // Three 20s and two 30s can be arranged in 3! * 2! = 12 ways, and each must turn up.
    EXPECT_EQ(seen.size(), 12);
}

TEST(RankScores, HaveManyKinds)
{
    const std::vector<double> x = {30, 10, 20};
    ErrorRecord fail;
    const struct {
        Xel_Scores kind;
        double first, last;
    } cases[] = {{Xel_NormalScores, exact_scores(3)[0], exact_scores(3)[2]},
                 {Xel_BlomScores, g01cec(0.625 / 3.25, &fail), g01cec(2.625 / 3.25, &fail)},
                 {Xel_TukeyScores, g01cec(0.2, &fail), g01cec(0.8, &fail)},
                 {Xel_WaerdenScores, g01cec(0.25, &fail), g01cec(0.75, &fail)},
                 {Xel_SavageScores, 1.0 / 3, 1.0 / 3 + 0.5 + 1}};
    // Observation 2 is the smallest and observation 1 the largest, so first belongs to scores[1].
    // For rank r of 3 the fractions are (r - 3/8) / 3.25, (r - 1/3) / (10/3) and r / 4; Savage
    // scores add up 1/3, 1/2 and 1.
    for (const auto& [kind, first, last] : cases) {
        const std::vector<double> scores = scores_of(x, kind, Xel_AverageTies);
        EXPECT_NEAR(scores[1], first, 1e-15) << kind;
        EXPECT_NEAR(scores[0], last, 1e-15) << kind;
    }
    double score;
    g01dhc(static_cast<Xel_Scores>(281), static_cast<Xel_Ties>(275), 1, x.data(), &score, &fail);
    EXPECT_TRUE(fail.says("ties")) << fail.message;
    g01dhc(static_cast<Xel_Scores>(281), Xel_AverageTies, 1, x.data(), &score, &fail);
    EXPECT_TRUE(fail.says("scores")) << fail.message;
}

struct Normality {
    // Neither W nor a probability can be -1, so a result that wasn't written shows.
    double w = -1, p = -1;
    Integer code;
};
Normality normality(const std::vector<double>& x)
{
    Normality result;
    std::vector<double> coefficients(x.size());
    ErrorRecord fail;
    const auto n = static_cast<Integer>(x.size());
    g01ddc(n, x.data(), TRUE, coefficients.data(), &result.w, &result.p, &fail);
    result.code = fail.code;
    if (fail.code != XE_NOERROR) return result;
    double w, p;
    g01ddc(n, x.data(), FALSE, coefficients.data(), &w, &p, &fail);
    EXPECT_EQ(w, result.w);
    EXPECT_EQ(p, result.p);
    return result;
}

// For samples from a normal distribution the probability itself is uniform: each tenth of it is as frequent.
TEST(Normality, ProbabilitiesAreUniformForNormalSamples)
{
    constexpr int samples = 20000;
    g05cbc(1);
    for (const Integer n : {3, 4, 5, 6, 7, 20, 21, 100}) {
        int at_most_5 = 0, at_most_50 = 0;
        std::vector<double> x(n);
        for (int k = 0; k < samples; ++k) {
            for (double& value : x) value = g05ddc(3.0, 2.0);
            std::sort(x.begin(), x.end());
            const double p = normality(x).p;
            at_most_5 += p <= 0.05;
            at_most_50 += p <= 0.5;
        }
        // With 20000 samples the standard errors of the two shares are 0.0015 and 0.0035. The
        // bounds are several times wider, which leaves room for the approximation in p.
        EXPECT_NEAR(at_most_5 / double{samples}, 0.05, 0.01) << n;
        EXPECT_NEAR(at_most_50 / double{samples}, 0.5, 0.03) << n;
    }
}

TEST(Normality, CoefficientsOnTheirOwn)
{
    for (const Integer n : {3, 6, 7, 50}) {
        std::vector<double> x(n), expected(n), coefficients(n);
        for (Integer i = 0; i < n; ++i) x[i] = i * i;
        double w, p, least;
        Integer flag = -1;
        ErrorRecord fail;
        g01ddc(n, x.data(), TRUE, expected.data(), &w, &p, &fail);
        g01ddy(n, coefficients.data(), &least, &flag);
        EXPECT_EQ(flag, 0);
        for (Integer i = 0; i < n / 2; ++i) EXPECT_EQ(coefficients[i], expected[i]) << n << ' ' << i;
        // The smallest W that a sample of n can have is the square of the first coefficient times
        // n / (n - 1).
        EXPECT_NEAR(least, expected[0] * expected[0] * n / (n - 1.0), 1e-15);
    }
    const double c[] = {1.0, -2.0, 0.5};
    // The coefficients go by ascending powers: 1 - 2 * 3 + 0.5 * 9 = -0.5. Degree 0 leaves the
    // constant.
    EXPECT_EQ(g01ddz(c, 2, 3.0), -0.5);
    EXPECT_EQ(g01ddz(c, 0, 3.0), 1.0);
}

TEST(Normality, DependsOnTheShapeAlone)
{
    const Normality even = normality({1, 2, 3});
    EXPECT_NEAR(even.w, 0.9999999966, 1e-10);
    // For three values p falls short of 1 by 6 / pi times about the root of 1 - w: the root of
    // 3.4e-9 is 5.8e-5, which makes 1.1e-4.
    EXPECT_NEAR(even.p, 0.99989, 1e-5);

    const std::vector<double> skewed = {1, 2, 2, 3, 4, 4, 5, 40};
    const Normality test = normality(skewed);
    EXPECT_LT(test.p, 0.001);
    // The squares of 1e200 overflow and those of 1e-200 vanish, so the sample has to be scaled
    // first; -1 turns it into a descending one.
    for (const double unit : {-1.0, 1e200, 1e-200}) {
        std::vector<double> scaled = skewed;
        for (double& value : scaled) value *= unit;
        EXPECT_NEAR(normality(scaled).w, test.w, 1e-14) << unit;
    }
    EXPECT_EQ(normality({1, 3, 2, 4}).code, XE_NON_MONOTONIC);
    EXPECT_EQ(normality({1, 1, 1, 1}).code, XE_ALL_ELEMENTS_EQUAL);
    EXPECT_EQ(normality(std::vector<double>(2001)).code, XE_INT_ARG_GT);
}

}  // namespace
