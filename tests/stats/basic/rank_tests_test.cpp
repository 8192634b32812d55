// Tests on ranks, against the enumeration of all that could have happened.
#include <gtest/gtest.h>

#include <bit>
#include <chrono>
#include <cmath>
#include <functional>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/g08.h"

using xel::test::ErrorRecord;

namespace {

using Sample = std::vector<double>;
Integer size(const Sample& x) { return static_cast<Integer>(x.size()); }

const Xel_TailProbability tails[] = {Xel_LowerTail, Xel_UpperTail, Xel_TwoTail};

// The probability of a statistic in a tail, each of its values being as likely. Of two tails the one on the observed
// side of the centre counts twice.
double enumerated(Xel_TailProbability tail, const Sample& values, double observed, double centre)
{
    // The share of the values that satisfy the condition, which is their probability as all are
    // equally likely.
    const auto share = [&](const std::function<bool(double)>& beyond) {
        return static_cast<double>(std::count_if(values.begin(), values.end(), beyond)) /
               static_cast<double>(values.size());
    };
    if (tail == Xel_LowerTail) return share([&](double v) { return v <= observed; });
    if (tail == Xel_UpperTail) return share([&](double v) { return v >= observed; });
    // Doubling can go beyond 1 near the centre, because the observed value itself is part of the
    // tail, hence the limit.
    return std::min(1.0, 2 * enumerated(observed > centre ? Xel_UpperTail : Xel_LowerTail, values, observed, centre));
}

// The statistic U by its definition, one for each pair with x above y and a half for each tie. For
// {1, 3} and {1, 2} that is 0.5 + 0 + 1 + 1 = 2.5.
double pairs_above(const Sample& x, const Sample& y)
{
    double u = 0;
    for (const double a : x)
        for (const double b : y) u += a > b ? 1 : a == b ? 0.5 : 0;
    return u;
}

// Results of g08amc, started at -1, which none of them can be by right except z, so an untouched
// value is easy to see.
struct MannWhitney {
    double u = -1, z = -1, p = -1;
    Integer code;
};
MannWhitney mann_whitney(const Sample& x, const Sample& y, Xel_TailProbability tail, Xel_CompProb method)
{
    MannWhitney result;
    ErrorRecord fail;
    g08amc(size(x), x.data(), size(y), y.data(), tail, method, &result.u, &result.z, &result.p, &fail);
    result.code = fail.code;
    return result;
}

TEST(MannWhitney, ExactProbabilitiesAreThoseOfAllDivisions)
{
    // Pools without ties, with several groups of them, with nearly all values equal, and one that
    // isn't sorted.
    const Sample pools[] = {{1, 2, 3, 4, 5, 6, 7, 8}, {1, 1, 2, 3, 3, 3, 4, 5}, {7, 7, 7, 7, 7, 7, 7, 9}, {2, 2, 1, 5}};
    for (const Sample& pool : pools) {
        const unsigned all = 1U << pool.size();
        // Samples of different sizes have different distributions of U, so there is a list for
        // each size of x. Size 0 stays empty.
        std::vector<Sample> statistics(pool.size());  // by the size of the first sample
        const auto divide = [&](unsigned chosen, Sample& x, Sample& y) {
            // Bit i of chosen sends value i to x or else to y. Counting from 1 to all - 2 leaves
            // out the two divisions with an empty sample.
            for (std::size_t i = 0; i < pool.size(); ++i) (chosen >> i & 1 ? x : y).push_back(pool[i]);
        };
        for (unsigned chosen = 1; chosen + 1 < all; ++chosen) {
            Sample x, y;
            divide(chosen, x, y);
            statistics[x.size()].push_back(pairs_above(x, y));
        }
        // A second pass, because a probability can be taken only when the lists are complete.
        for (unsigned chosen = 1; chosen + 1 < all; ++chosen) {
            Sample x, y;
            divide(chosen, x, y);
            for (const Xel_TailProbability tail : tails) {
                const MannWhitney test = mann_whitney(x, y, tail, Xel_CompProbExact);
                const double u = pairs_above(x, y), centre = 0.5 * size(x) * size(y);
                ASSERT_EQ(test.code, XE_NOERROR);
                // Exact equality holds since U is a multiple of a half, which doubles represent
                // without rounding.
                ASSERT_EQ(test.u, u);
                ASSERT_NEAR(test.p, enumerated(tail, statistics[x.size()], u, centre), 1e-14)
                    << size(x) << " of " << size(pool) << ", u = " << u << ", tail " << tail;
            }
        }
    }
}

// Two samples of n that lie among each other; with ties every value comes several times.
std::pair<Sample, Sample> interleaved(Integer n, Integer copies)
{
    Sample x, y;
    for (Integer i = 0; i < n; ++i) {
        // Whole numbers are divided before they become doubles. With one copy x is 0, 2, 4, ...
        // and y is 1, 3, 5, ...; with three copies x begins 0, 0, 1 and y begins 0, 1, 1.
        x.push_back(2 * i / copies);
        y.push_back((2 * i + 1) / copies);
    }
    return {x, y};
}

TEST(MannWhitney, LargeSamplesApproachTheNormalDistribution)
{
    const struct {
        Integer n, copies;
        // The difference allowed between the two methods shrinks with the size of the samples and
        // is larger where there are ties.
        double difference;
    } cases[] = {{50, 1, 1e-3}, {51, 1, 1e-3}, {60, 3, 5e-3}, {520, 1, 3e-5}, {3000, 1, 2e-6}};
    for (const auto& [n, copies, difference] : cases) {
        const auto [x, y] = interleaved(n, copies);
        for (const Xel_TailProbability tail : tails) {
            const MannWhitney exact = mann_whitney(x, y, tail, Xel_CompProbExact),
                              normal = mann_whitney(x, y, tail, Xel_CompProbApprox);
            EXPECT_EQ(exact.code, XE_NOERROR);
            EXPECT_NEAR(exact.p, normal.p, difference) << n << " twice, tail " << tail;
        }
        const MannWhitney lower = mann_whitney(x, y, Xel_LowerTail, Xel_CompProbApprox);
        // The lower tail of the normal distribution at z, written with erfc to keep the digits
        // when z is far below 0.
        EXPECT_NEAR(lower.p, 0.5 * std::erfc(-lower.z / std::sqrt(2.0)), 1e-14);
    }
}

TEST(MannWhitney, TailsOfLargeSamplesKeepTheirDigits)
{
    // All of x below y but for the last one, which stands above v of them: as many ways as numbers up to v have
    // partitions, out of (2 n over n).
    const Integer n = 200;
    const double partitions[] = {1, 2, 4, 7, 12, 19, 30};
    for (Integer v = 0; v < 7; ++v) {
        Sample x, y;
        for (Integer i = 0; i < n; ++i) {
            // The values below n are under all of y, and n + v - 0.5 stands above v of them, so U
            // is v.
            x.push_back(i < n - 1 ? i : n + v - 0.5);
            y.push_back(n + i);
        }
        // The logarithm of the number of divisions, about 1e119 for n = 200. Such probabilities
        // are compared as quotients, since any difference would be 0 to the tolerance.
        const double all = std::lgamma(2 * n + 1) - 2 * std::lgamma(n + 1);
        const double expected = partitions[v] * std::exp(-all);
        EXPECT_NEAR(mann_whitney(x, y, Xel_LowerTail, Xel_CompProbExact).p / expected, 1, 1e-11) << v;
        // Exchanging the samples turns U into n^2 - U, so the upper tail has to give the same.
        EXPECT_NEAR(mann_whitney(y, x, Xel_UpperTail, Xel_CompProbExact).p / expected, 1, 1e-11) << v;
    }
}

TEST(MannWhitney, RefusesWhatCannotBeRanked)
{
    const MannWhitney equal = mann_whitney({3, 3}, {3, 3, 3}, Xel_TwoTail, Xel_CompProbExact);
    EXPECT_EQ(equal.code, XE_G08AH_SAMP_IDEN);
    // The statistic is given in spite of the error: six tied pairs of a half each.
    EXPECT_EQ(equal.u, 3);
    const MannWhitney unordered = mann_whitney({3, std::nan("")}, {1, 2}, Xel_TwoTail, Xel_CompProbExact);
    EXPECT_EQ(unordered.code, XE_MANN_WHITNEY_STAT);
    EXPECT_TRUE(std::isnan(mann_whitney({3, 4}, {1, std::nan("")}, Xel_TwoTail, Xel_CompProbApprox).p));
    // Xel_TwoTailSignif isn't a tail for this function, as the next line shows, but the empty
    // sample is reported before it.
    EXPECT_EQ(mann_whitney({}, {1}, Xel_TwoTailSignif, Xel_CompProbExact).code, XE_INT_ARG_LT);
    EXPECT_EQ(mann_whitney({2}, {1}, Xel_TwoTailSignif, Xel_CompProbExact).code, XE_BAD_PARAM);
}

struct SignedRanks {
    double w = -1, z = -1, p = -1;
    Integer used = -1, code;
};
SignedRanks signed_ranks(const Sample& x, double median, Xel_TailProbability tail, Xel_IncSignZeros zeros)
{
    SignedRanks result;
    ErrorRecord fail;
    g08agc(size(x), x.data(), median, tail, zeros, &result.w, &result.z, &result.p, &result.used, &fail);
    result.code = fail.code;
    return result;
}

TEST(SignedRanks, ExactProbabilitiesAreThoseOfAllSigns)
{
    const Sample samples[] = {{1, -2, 3, 4, -5}, {1, 1, -1, 2, 3, -3}, {0, 0, 2, -1, 3}, {0, -2, 2, 2, 0, 0, 5}, {-1}};
    for (const Sample& x : samples)
        for (const Xel_IncSignZeros zeros : {Xel_IncSignZerosY, Xel_IncSignZerosN}) {
            // The ranks by counting: what is smaller, and half of what is as large.
            Sample ranks;
            double observed = 0;
            for (const double value : x) {
                // A zero gets no rank of its own under either rule. With Xel_IncSignZerosY it
                // still counts among the smaller values below and so raises the ranks of the
                // others.
                if (value == 0) continue;
                // The value meets itself in the loop and adds another half, which makes 1 for the
                // smallest. In {0, 0, 2, -1, 3} the 2 has rank 4 with the zeros and 2 without
                // them.
                double rank = 0.5;
                for (const double other : x) {
                    if (other == 0 && zeros == Xel_IncSignZerosN) continue;
                    rank += std::fabs(other) < std::fabs(value) ? 1 : std::fabs(other) == std::fabs(value) ? 0.5 : 0;
                }
                ranks.push_back(rank);
                if (value > 0) observed += rank;
            }
            Sample sums;
            // Each pattern of bits is one choice of signs, and its sum takes the ranks whose sign
            // is positive.
            for (unsigned signs = 0; signs < 1U << ranks.size(); ++signs) {
                sums.push_back(0);
                for (std::size_t i = 0; i < ranks.size(); ++i) sums.back() += signs >> i & 1 ? ranks[i] : 0;
            }
            const double centre = 0.5 * std::accumulate(ranks.begin(), ranks.end(), 0.0);
            // A rank r is in the sum with the chance 1/2 and adds r^2 / 4 to the variance.
            const double deviation =
                0.5 * std::sqrt(std::inner_product(ranks.begin(), ranks.end(), ranks.begin(), 0.0));
            // The sample is moved by 10 and tested against a median of 10, so the subtraction is
            // tested too. Whole numbers keep this exact.
            Sample shifted = x;
            for (double& value : shifted) value += 10;
            for (const Xel_TailProbability tail : tails) {
                const SignedRanks test = signed_ranks(shifted, 10, tail, zeros);
                EXPECT_EQ(test.code, XE_NOERROR);
                EXPECT_EQ(test.used, size(ranks));
                EXPECT_EQ(test.w, observed);
                EXPECT_NEAR(test.p, enumerated(tail, sums, observed, centre), 1e-15);
                const double away = observed - centre;
                // The continuity correction moves the distance half a step towards 0: 2 becomes
                // 1.5 and -2 becomes -1.5. At the centre itself nothing is taken off.
                EXPECT_NEAR(test.z, away == 0 ? 0 : (away - std::copysign(0.5, away)) / deviation, 1e-14);
            }
        }
}

TEST(SignedRanks, DepressionOfNinePatients)
{
    // Hollander and Wolfe, Nonparametric Statistical Methods, 1973: before and after a tranquilliser.
    const double before[] = {1.83, 0.50, 1.62, 2.48, 1.68, 1.88, 1.55, 3.06, 1.30},
                 after[] = {0.878, 0.647, 0.598, 2.05, 1.06, 1.29, 1.06, 3.14, 1.29};
    Sample change;
    for (int i = 0; i < 9; ++i) change.push_back(before[i] - after[i]);
    const SignedRanks test = signed_ranks(change, 0, Xel_UpperTail, Xel_IncSignZerosN);
    EXPECT_EQ(test.w, 40);
    // The two negative changes have ranks 2 and 3, so W is 45 - 5. Ten subsets of the ranks 1 to 9
    // add up to 5 or less, out of 2^9.
    EXPECT_DOUBLE_EQ(test.p, 10.0 / 512);
}

TEST(SignedRanks, OfDecimalsAreThoseOfWholeNumbers)
{
    // The distances from 368 are -3, 3, 1, 2, -1, 5, 0, 4 and -6: one zero and two pairs of equal
    // size. In decimals these come out slightly different, and the test has to treat them as zero
    // and equal all the same.
    const Sample tenths = {365, 371, 369, 370, 367, 373, 368, 372, 362};
    const auto each = [&](auto change) {
        Sample changed;
        for (const double value : tenths) changed.push_back(change(value));
        return changed;
    };
    const auto fahrenheit = [](double value) { return value / 10 * 1.8 + 32; };
    const struct {
        const char* name;
        Sample x;
        double median;
    } cases[] = {{"degrees", each([](double value) { return value / 10; }), 36.8},
                 {"Fahrenheit", each(fahrenheit), fahrenheit(368)},
                 {"from Fahrenheit", each([&](double value) { return (fahrenheit(value) - 32) / 1.8; }), 36.8},
                 {"differences", each([](double value) { return value / 10 - 36.8; }), 0.0},
                 {"differences beside a margin", each([](double value) { return value / 10 - 36.5; }), 0.3},
                 {"differences of large numbers", each([](double value) { return (1e4 + value / 10) - 1e4; }), 36.8}};
    for (const Xel_IncSignZeros zeros : {Xel_IncSignZerosY, Xel_IncSignZerosN}) {
        const SignedRanks whole = signed_ranks(tenths, 368, Xel_TwoTail, zeros);
        // Nine values less the one that equals the median, under both rules for zeros.
        EXPECT_EQ(whole.used, 8);
        for (const auto& [name, x, median] : cases) {
            const SignedRanks test = signed_ranks(x, median, Xel_TwoTail, zeros);
            EXPECT_EQ(test.used, whole.used) << name;
            EXPECT_EQ(test.w, whole.w) << name;
            EXPECT_EQ(test.p, whole.p) << name;
        }
    }
}

// The errors of one method less those of another.
TEST(SignedRanks, SmallDifferencesCount)
{
    const SignedRanks test = signed_ranks({2e-9, 3e-9, 5e-9, 0.4, 3, 20, 150, 400}, 0, Xel_TwoTail, Xel_IncSignZerosN);
    EXPECT_EQ(test.used, 8);
    // All eight are positive, which one of 2^8 choices of signs attains, counted twice for two
    // tails. Taking the smallest for zeros because of the 400 beside them would leave fewer than
    // eight.
    EXPECT_DOUBLE_EQ(test.p, 2.0 / 256);
}

TEST(SignedRanks, NormalFromEightyOneDifferencesOn)
{
    Sample x;
    for (Integer i = 1; i <= 80; ++i) x.push_back(i % 3 == 0 ? -i : i);
    for (const Xel_TailProbability tail : tails) {
        const double exact = signed_ranks(x, 0, tail, Xel_IncSignZerosN).p;
        // The last one decides little, whichever sign it has.
        Sample more = x;
        // The 0 is dropped and 0.25 gets rank 1, so 81 differences are used, one more than in x.
        more.insert(more.end(), {0.25, 0});
        EXPECT_NEAR(signed_ranks(more, 0, tail, Xel_IncSignZerosN).p, exact, 2e-3) << tail;
    }
    const Sample positive(100, 1.0);
    EXPECT_EQ(signed_ranks(positive, 0, Xel_LowerTail, Xel_IncSignZerosN).p, 1);
    // Every difference is -1, W is 0, and any sum is at least that. With a median of 1 in the next
    // line no difference is left to rank.
    EXPECT_EQ(signed_ranks(positive, 2, Xel_UpperTail, Xel_IncSignZerosN).p, 1);
    EXPECT_EQ(signed_ranks(positive, 1, Xel_UpperTail, Xel_IncSignZerosN).code, XE_G08AG_SAMP_IDEN);
    EXPECT_TRUE(std::isnan(signed_ranks({1, std::nan(""), 2}, 0, Xel_UpperTail, Xel_IncSignZerosN).p));
}

TEST(Signs, CountPairsThatDiffer)
{
    const double nan = std::nan("");
    const struct {
        Sample x, y;
        Integer below, untied, code;
        double p;
    } cases[] = {{{1, 2, 3}, {2, 3, 4}, 3, 3, XE_NOERROR, 0.875},
                 {{2, 3, 4}, {1, 2, 3}, 0, 3, XE_NOERROR, 0.125},
                 {{1, 3}, {2, 2}, 1, 2, XE_NOERROR, 0.5},
                 {{1, 1, 2, INFINITY}, {1, 2, 2, INFINITY}, 1, 1, XE_NOERROR, 0.5},
                 {{1, 1}, {1, 1}, 0, 0, XE_G08AA_NON_TIED, -1},
                 {{}, {}, -1, -1, XE_INT_ARG_LT, -1},
                 {{1, nan}, {2, 3}, 1, 2, XE_NOERROR, nan}};
    for (const auto& [x, y, below, untied, code, p] : cases) {
        Integer s = -1, n = -1;
        double found = -1;
        ErrorRecord fail;
        g08aac(size(x), x.data(), y.data(), &s, &found, &n, &fail);
        EXPECT_EQ(fail.code, code);
        EXPECT_EQ(s, below);
        EXPECT_EQ(n, untied);
        // NaN isn't equal to itself, so this tells the case that expects NaN from the others.
        if (p == p) EXPECT_DOUBLE_EQ(found, p);
        else EXPECT_TRUE(std::isnan(found));
    }
}

TEST(SeveralSamples, StatisticsFollowTheRanks)
{
    // Chi-square tails in closed form: of two degrees of freedom exp(-x / 2), of one erfc(sqrt(x / 2)).
    double statistic, p;
    ErrorRecord fail;
    const double blocks[] = {1, 20, -1, 2, 30, -1, 3, 40, -1};  // the third column doesn't belong to them
    g08aec(3, 2, blocks, 3, &statistic, &p, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The rows are ranked within each column, which gives rank sums of 2, 4 and 6: 12 / (2 * 3 *
    // 4) * 56 - 3 * 2 * 4 = 4.
    EXPECT_DOUBLE_EQ(statistic, 4);
    EXPECT_NEAR(p, std::exp(-2), 1e-15);

    // Rank sums of 3 and 7 give 12 / 20 * (9 + 49) / 2 - 15 = 2.4. With the tie they are 3.5 and
    // 6.5, which gives 1.35, divided by the correction 1 - 6 / 60 = 0.9.
    const struct {
        Sample x;
        double h;
    } cases[] = {{{1, 2, 3, 4}, 2.4}, {{1, 2, 2, 3}, 1.35 / 0.9}};
    for (const auto& [x, h] : cases) {
        const Integer sizes[] = {2, 2};
        g08afc(2, sizes, x.data(), 4, &statistic, &p, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_NEAR(statistic, h, 1e-14);
        EXPECT_NEAR(p, std::erfc(std::sqrt(h / 2)), 1e-14);
    }
    const double equal[] = {5, 5, 5, 5};
    const struct {
        // In turn: an empty sample, sizes that don't add up to the total, and values that are all
        // the same.
        Integer sizes[2], total, code;
    } refused[] = {{{2, 0}, 2, XE_ARRAY_CONS}, {{2, 2}, 5, XE_INT}, {{2, 2}, 4, XE_X_IDEN}};
    for (const auto& [sizes, total, code] : refused) {
        g08afc(2, sizes, equal, total, &statistic, &p, &fail);
        EXPECT_EQ(fail.code, code);
    }
}

struct MedianTest {
    Integer below_x = -1, below_y = -1, code;
    double p = -1;
};
MedianTest median_test(const Sample& x, const Sample& y)
{
    MedianTest result;
    ErrorRecord fail;
    g08acc(size(x), x.data(), size(y), y.data(), &result.below_x, &result.below_y, &result.p, &fail);
    result.code = fail.code;
    return result;
}

TEST(MedianTest, ComparesWhatLiesBelow)
{
    // Of six values the third one is the median: two lie below, both in x with the chance 3 2 / (6 5).
    const MedianTest small = median_test({1, 2, 3}, {4, 5, 6});
    EXPECT_EQ(small.below_x, 2);
    EXPECT_EQ(small.below_y, 0);
    // The chance of one side alone. The opposite division, with both in y, is as unlikely and
    // isn't added.
    EXPECT_NEAR(small.p, 0.2, 1e-15);

    // 10 and 20 of 21 and 40: the chi-square statistic with its correction.
    Sample x, y;
    for (Integer i = 0; i < 61; ++i) (i % 3 == 0 ? x : y).push_back(i);
    const MedianTest large = median_test(x, y);
    // The table of two samples by below or not: 10 and 20 below, 11 and 20 the rest.
    const double a = large.below_x, b = large.below_y, c = size(x) - a, d = size(y) - b;
    EXPECT_EQ(a + b, 30);
    // Half the total is taken off as the correction, but not beyond 0. Here |10 * 20 - 20 * 11| =
    // 20 is less than 30.5, so the excess is 0 and the probability 1.
    const double excess = std::max(0.0, std::fabs(a * d - b * c) - 0.5 * 61);
    EXPECT_NEAR(large.p, std::erfc(std::sqrt(0.5 * 61 * excess * excess / (a + b) / (c + d) / (a + c) / (b + d))),
                1e-15);

    for (const auto& [one, other] : {std::pair<Sample, Sample>{{1}, {2}}, {{4, 4, 4}, {4, 4}}}) {
        const MedianTest none = median_test(one, other);
        EXPECT_EQ(none.code, XE_NOERROR);
        // Of two values the first is the median, and of equal ones none is smaller, so nothing
        // lies below and there is nothing to compare.
        EXPECT_EQ(none.below_x + none.below_y, 0);
        EXPECT_EQ(none.p, 1);
    }
    EXPECT_TRUE(std::isnan(median_test({1, std::nan("")}, {2, 3}).p));
}

TEST(RankWorkers, GiveTheResultsOfThePublicFunctions)
{
    const Sample x = {1, 2, 2, 5, 7}, y = {2, 3, 6, 8};
    double u, z, p, ranks[9], pooled[9], work[400];
    Boolean ties = 0;
    Integer ifail = 1, ordered[20];
    g08ahf_f(5, x.data(), 4, y.data(), "l", &u, &z, &p, &ties, ranks, pooled, &ifail, 1);
    EXPECT_EQ(ifail, 0);
    EXPECT_TRUE(ties);
    // The ranks of x come first and those of y after them. The three values of 2 share the places
    // 2 to 4 and get rank 3 each.
    EXPECT_EQ(Sample(ranks, ranks + 9), (Sample{1, 3, 3, 6, 8, 3, 5, 7, 9}));
    EXPECT_EQ(p, mann_whitney(x, y, Xel_LowerTail, Xel_CompProbApprox).p);
    // The least length of the workspace: (4 + 1) 4 9 + 4 - 5 4 9 / 3 + 1.
    for (const Integer length : {125, 124}) {
        ifail = 1;
        // Takes the ranks and u that g08ahf_f left above, so that call has to come first.
        g08akf_f(5, 4, "L", ranks, u, &p, work, length, ordered, &ifail, 1);
        EXPECT_EQ(ifail, length == 125 ? 0 : 4);
    }
    // The last call in the loop was the one refused for its workspace, so this also requires that
    // a refusal leaves p as it was.
    EXPECT_EQ(p, mann_whitney(x, y, Xel_LowerTail, Xel_CompProbExact).p);

    // Of the 20 divisions 1, 2, 4, 7 and 10 have a U of at most 0, 1, 2, 3 and 4.
    const double cumulated[] = {0.05, 0.1, 0.2, 0.35, 0.5};  // three against three
    for (Integer v = 0; v < 5; ++v) {
        ifail = 1;
        // U is symmetric about 4.5, so the upper tail from 9 - v is the lower tail up to v.
        g08ajf_f(3, 3, "U", 9 - v, &p, work, 5, &ifail, 1);
        EXPECT_EQ(ifail, 0);
        EXPECT_NEAR(p, cumulated[v], 1e-15);
        g08ajz_f(3, 3, v, &p, work, 5);
        EXPECT_NEAR(p, cumulated[v], 1e-15);
        // Ranks and statistic go in doubled, which keeps the half ranks of ties whole.
        const Integer untied[] = {2, 4, 6, 8, 10, 12};
        g08akz_f(3, 3, untied, 6, 2 * v, &p, work, 400);
        EXPECT_NEAR(p, cumulated[v], 1e-15);
    }

    // Two columns of three values, each followed by a 0 that is skipped because the leading
    // dimension is 4.
    const double by_blocks[] = {1, 2, 3, 0, 20, 30, 40, 0};
    double w1[3], w2[3], statistic;
    ifail = 1;
    g08aef_f(by_blocks, 4, 3, 2, w1, w2, &statistic, &p, &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_DOUBLE_EQ(statistic, 4);
    EXPECT_EQ(Sample(w2, w2 + 3), (Sample{2, 4, 6}));

    Integer used;
    ifail = 1;
    // Two letters are passed, and for each of them a length of 1 follows at the end.
    g08agf_f(5, x.data(), 2, "T", "y", &u, &z, &p, &used, work, &ifail, 1, 1);
    EXPECT_EQ(ifail, 0);
    EXPECT_EQ(p, signed_ranks(x, 2, Xel_TwoTail, Xel_IncSignZerosY).p);
    ifail = 1;
    g08agf_f(0, x.data(), 2, "S", "y", &u, &z, &p, &used, work, &ifail, 1, 1);
    EXPECT_EQ(ifail, 1);
}

// Without ties there is a method of its own, for larger samples another one.
TEST(RankWorkers, AgreeWithAndWithoutTies)
{
    for (const auto& [n1, n2] : {std::pair<Integer, Integer>{50, 63}, {70, 51}, {90, 90}}) {
        std::vector<Integer> ranks(n1 + n2);
        for (Integer i = 0; i < n1 + n2; ++i) ranks[i] = 2 * (i + 1);
        for (const Integer part : {2, 3, 5, 20, 1000}) {
            // From the middle of the distribution, with part 2, to far out in the tail: for 50 and
            // 63 values part 1000 gives u = 3.
            const Integer u = n1 * n2 / part;
            double untied, tied;
            // Both workers get a null workspace of length 0 here and have to do without it.
            g08ajz_f(n1, n2, u, &untied, nullptr, 0);
            g08akz_f(n1, n2, ranks.data(), n1 + n2, 2 * u, &tied, nullptr, 0);
            EXPECT_NEAR(untied / tied, 1, 1e-11) << n1 << ", " << n2 << ", " << u;
        }
    }
}

TEST(RankWorkers, SumTermsOfTies)
{
    const double x[] = {4, 1, 4, 4, 1};  // groups of 2 and 3
    // The terms for groups of t = 2 and 3. Kind 1 is (t^3 - t) / 12, kind 2 is t (t - 1) / 2, kind
    // 3 is t (t - 1) (2 t + 5) and kind 4 is t (t - 1) (t - 2). Kinds 0 and 5 give 0.
    const double by_kind[] = {0, 0.5 + 2, 1 + 3, 18 + 66, 0 + 6, 0};
    for (Integer kind = 0; kind < 6; ++kind) {
        double ranks[5], term;
        g08agy_f(x, ranks, 5, kind, &term);
        EXPECT_EQ(term, by_kind[kind]);
        g08aez_f(x, ranks, 5, kind, &term);
        // g08aez_f knows fewer kinds: from 2 on it gives the term of kind 2.
        EXPECT_EQ(term, by_kind[std::min(kind, 2)]);
        EXPECT_EQ(Sample(ranks, ranks + 5), (Sample{4, 1.5, 4, 4, 1.5}));
    }
}

}  // namespace
