// Reference vectors for discrete and multivariate normal distributions, permutations and samples.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <vector>

#include "random/reference.hpp"
#include "support/error_record.hpp"
#include "xel/g05.h"

using xel::test::ErrorRecord;
using xel::test::Reference;

namespace {

// Comparisons with NaN are false, so a check written as "refuse if t < 0" would let it through.
// The cases below expect it to be refused like a value out of range.
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();

}  // namespace

TEST(ReferenceVector, LaysOutIndexAndCumulativeDistribution)
{
    // Value 0 .. 8 at the end of 20 elements, the index before them.
    Reference poisson;
    g05ecc(0.0, &poisson, nullptr);
    // The first element counts the index entries. The second, cut to an integer, leads from a
    // one-based place to its value: the distribution begins at place 12, and 12 - 12 is value 0.
    const std::vector<double> expected{9,    -12.5, 12.5, 12.5, 12.5, 12.5, 12.5, 12.5, 12.5, 12.5,
                                       12.5, 1,     1,    1,    1,    1,    1,    1,    1,    1};
    EXPECT_EQ(poisson.elements(20), expected);

    Reference quarters;
    g05exc(std::vector{0.25, 0.25, 0.5}.data(), 3, 10, Xel_PDF, &quarters, nullptr);
    // Entry k of the five index entries, counted from 0, holds the one-based place of the first
    // cumulative value above k/5. For k = 2 that is 0.5, the first above 0.4, at place 9, hence
    // 9.5. Place 8 plus 2 gives the first value, 10.
    const std::vector<double> table{5, 2.5, 8.5, 8.5, 9.5, 10.5, 10.5, 0.25, 0.5, 1.0};
    EXPECT_EQ(quarters.elements(10), table);
}

TEST(ReferenceVector, GivesEachValueItsProbability)
{
    // XE_PROB_NOT_ONE still delivers a usable vector, with the probabilities divided by their
    // total: the cumulative 20, 50, 100, 100 become 0.2, 0.3, 0.5 and 0.
    const struct {
        const char* what;
        std::vector<double> p;
        Integer df;
        std::vector<double> expected;
        Integer code;
    } cases[] = {
        {"probabilities", {0.25, 0.25, 0.5}, Xel_PDF, {0.25, 0.25, 0.5}, XE_NOERROR},
        {"cumulative", {0.25, 0.5, 1.0}, Xel_CDF, {0.25, 0.25, 0.5}, XE_NOERROR},
        {"zeros around", {0.0, 0.0, 0.4, 0.0, 0.6, 0.0}, Xel_PDF, {0, 0, 0.4, 0, 0.6, 0}, XE_NOERROR},
        {"cumulative with zeros", {0.0, 0.4, 0.4, 1.0, 1.0}, Xel_CDF, {0, 0.4, 0, 0.6, 0}, XE_NOERROR},
        {"one value", {1.0}, Xel_PDF, {1.0}, XE_NOERROR},
        {"total not 1", {0.2, 0.2}, Xel_PDF, {0.5, 0.5}, XE_PROB_NOT_ONE},
        {"end not 1", {0.2, 0.4}, Xel_CDF, {0.5, 0.5}, XE_PROB_NOT_ONE},
        {"end above 1", {20, 50, 100, 100}, Xel_CDF, {0.2, 0.3, 0.5, 0}, XE_PROB_NOT_ONE},
        {"tiny total", {1e-20, 1e-20}, Xel_PDF, {0.5, 0.5}, XE_PROB_NOT_ONE},
        {"tiny end", {1e-20, 2e-20}, Xel_CDF, {0.5, 0.5}, XE_PROB_NOT_ONE},
    };
    for (const auto& c : cases) {
        // One range crosses zero, the other lies near the largest Integer: six probabilities from
        // 2147483640 end at 2147483645.
        for (Integer first : {-3, 2147483640}) {
            SCOPED_TRACE(c.what);
            Reference r;
            ErrorRecord fail;
            g05exc(c.p.data(), static_cast<Integer>(c.p.size()), first, c.df, &r, &fail);
            ASSERT_EQ(fail.code, c.code) << fail.message;

            constexpr int draws = 40000;
            std::map<Integer, int> count;
            for (int i = 0; i < draws; ++i) ++count[g05eyc(r)];
            int counted = 0;
            for (std::size_t i = 0; i < c.expected.size(); ++i) {
                const double p = c.expected[i];
                // The sum is unsigned, so -3 + 1 wraps around, and the cast brings it back to -2.
                const int times = count[static_cast<Integer>(first + i)];
                // Four standard deviations of a binomial count, about 346 for p = 0.25. For p = 0
                // or 1 the bound is 0, so an impossible value must not turn up even once.
                EXPECT_LE(std::fabs(times - draws * p), 4.0 * std::sqrt(draws * p * (1.0 - p))) << i;
                counted += times;
            }
            // Values outside the expected range are missing from the sum, so this shows them.
            EXPECT_EQ(counted, draws);
        }
    }
}

TEST(ReferenceVector, SaysWhatItRefuses)
{
    // The returned function copies its arguments, because it is called long after the vectors
    // given here are gone.
    const auto general = [](std::vector<double> p, Integer df, Integer ip1 = 0) {
        return [=](double** r, XelError* fail) { g05exc(p.data(), static_cast<Integer>(p.size()), ip1, df, r, fail); };
    };
    const auto normal = [](Integer n, std::vector<double> c, Integer tdc, double eps) {
        return
            [=](double** r, XelError* fail) { g05eac(std::vector<double>(9).data(), n, c.data(), tdc, eps, r, fail); };
    };
    // Where two things are wrong, the first is the one named: of -0.5 and -1.0 it is p[1]. A
    // starting value of 2147483647 is refused with two probabilities, because the second value
    // would no longer fit an Integer.
    const struct {
        std::function<void(double**, XelError*)> call;
        Integer code;
        const char* says;
    } cases[] = {
        {[](double** r, XelError* fail) { g05ecc(-1.0, r, fail); }, XE_REAL_ARG_LT, "t = -1."},
        {[](double** r, XelError* fail) { g05ecc(not_a_number, r, fail); }, XE_REAL_ARG_LT, "t = "},
        {[](double** r, XelError* fail) { g05ecc(3e9, r, fail); }, XE_REAL_ARG_GT, "2147152327: t = 3e+09."},
        {[](double** r, XelError* fail) { g05edc(-1, 0.5, r, fail); }, XE_INT_ARG_LT, "n = -1."},
        {[](double** r, XelError* fail) { g05edc(1, -0.5, r, fail); }, XE_REAL_ARG_LT, "p = -0.5."},
        {[](double** r, XelError* fail) { g05edc(1, 1.5, r, fail); }, XE_REAL_ARG_GT, "p = 1.5."},

        {general({}, Xel_PDF), XE_INT_ARG_LT, "np = 0."},
        {general({1.0}, 395), XE_BAD_PARAM, "df"},
        {general({0.5, 0.5}, Xel_PDF, 2147483647), XE_INT_ARG_GT, "ip1 must not be greater than 2147483646"},
        {general({0.3, 0.2}, Xel_CDF), XE_NOT_INCREASING, "p[0] = 0.3, p[1] = 0.2."},
        {general({-0.3, 1.0}, Xel_CDF), XE_NOT_INCREASING, "p[0] = 0, p[0] = -0.3."},
        {general({0.3, not_a_number}, Xel_CDF), XE_NOT_INCREASING, "p[0] = 0.3, p[1] = "},
        {general({0.5, -0.5, -1.0}, Xel_PDF), XE_NEG_PROB, "p[1] = -0.50000."},
        {general({0.0, 0.0}, Xel_PDF), XE_ALL_PROB_ZERO, "p"},
        {general({0.5, 0.49}, Xel_PDF), XE_PROB_NOT_ONE, "total probability = 0.99000."},

        {normal(0, {}, 1, 0.0), XE_INT_ARG_LT, "n = 0."},
        {normal(2, {1, 0, 0, 1}, 1, 0.0), XE_2_INT_ARG_LT, "tdc =  1 while n =  2."},
        {normal(1, {1}, 1, -0.5), XE_REAL_ARG_LT, "eps = -0.5."},
        {normal(1, {1}, 1, 0.2), XE_2_REAL_ARG_GT, "eps = 0.2 while 0.1/n = 0.1."},
        {normal(1, {1}, 1, not_a_number), XE_2_REAL_ARG_GT, "while 0.1/n = 0.1."},
        {normal(2, {1, 2, 0, 1}, 2, 0.0), XE_NOT_POS_SEM_DEF, "Matrix C"},
        {normal(1, {not_a_number}, 1, 0.0), XE_NOT_POS_SEM_DEF, "Matrix C"},
    };
    for (const auto& c : cases) {
        Reference r;
        ErrorRecord fail;
        c.call(&r, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}

TEST(MultivariateNormal, HasItsMeanAndCovariance)
{
    // The lower triangle is not read.
    const double mean[] = {1.0, -2.0, 30.0};
    const double c[] = {4.0,  1.0,  -2.0, 99.0,  //
                        99.0, 1.0,  0.5,  99.0,  //
                        99.0, 99.0, 9.0,  99.0};
    Reference r;
    g05eac(mean, 3, c, 4, 0.0, &r, nullptr);

    constexpr int draws = 100000;
    double sum[3] = {}, products[3][3] = {};
    // A fixed seed makes the statistical bounds below give the same verdict on each run.
    g05cbc(8);
    for (int draw = 0; draw < draws; ++draw) {
        double z[3];
        g05ezc(z, r);
        for (int i = 0; i < 3; ++i) {
            sum[i] += z[i] - mean[i];
            for (int j = i; j < 3; ++j) products[i][j] += (z[i] - mean[i]) * (z[j] - mean[j]);
        }
    }
    for (int i = 0; i < 3; ++i) {
        // With rows of four elements, c[4 * i + i] is the diagonal.
        const double variance = c[5 * i];
        EXPECT_NEAR(sum[i] / draws, 0.0, 4.0 * std::sqrt(variance / draws));
        for (int j = i; j < 3; ++j) {
            const double covariance = c[4 * i + j];
            // The product of two centred normal variates has the variance c_ii * c_jj + c_ij^2.
            // For the first two components that is 4 * 1 + 1 = 5, and the bound is 4 * sqrt(5 /
            // 100000), about 0.028.
            const double deviation = std::sqrt((variance * c[5 * j] + covariance * covariance) / draws);
            EXPECT_NEAR(products[i][j] / draws, covariance, 4.0 * deviation) << i << j;
        }
    }
}

TEST(MultivariateNormal, AcceptsSingularCovariances)
{
    Reference r;
    g05eac(std::vector{5.0, 5.0}.data(), 2, std::vector{1.0, 1.0, 1.0, 1.0}.data(), 2, 0.0, &r, nullptr);
    double z[2];
    g05ezc(z, r);
    EXPECT_NEAR(z[0], z[1], 1e-6);
    // Equal components alone would also come from a factor of zero, which returns the mean.
    EXPECT_NE(z[0], 5.0);
}

TEST(Permutation, ReachesEveryOrderEquallyOften)
{
    constexpr int draws = 60000;
    std::map<std::vector<Integer>, int> count;
    g05cbc(2);
    for (int i = 0; i < draws; ++i) {
        std::vector<Integer> order{10, 20, 30};
        g05ehc(order.data(), 3, nullptr);
        ++count[order];
    }
    // The map has entries only for orders that occurred, so six means that each was reached and
    // nothing else was produced.
    ASSERT_EQ(count.size(), 6u);
    for (const auto& [order, times] : count) EXPECT_NEAR(times, draws / 6, 4.0 * std::sqrt(draws / 6));

    // With two elements, the lower half of the uniforms exchanges them.
    Integer pair[] = {1, 2};
    // The default stream begins with 0.186, which is in the lower half.
    g05cxc();
    g05ehc(pair, 2, nullptr);
    EXPECT_EQ(pair[0], 2);
}

TEST(Sample, KeepsTheOrderAndTakesEachElementEquallyOften)
{
    const Integer population[] = {5, 4, 3, 2, 1};
    constexpr int draws = 50000;
    int count[6] = {};
    g05cbc(2);
    for (int i = 0; i < draws; ++i) {
        Integer chosen[3] = {-1, -1, -1};
        g05ejc(population, 5, chosen, 2, nullptr);
        // The population descends, so a sample in its order descends too. The last element must
        // stay -1, as only two are asked for. The limits also keep the indexes into count valid,
        // so this has to come first.
        ASSERT_TRUE(5 >= chosen[0] && chosen[0] > chosen[1] && chosen[1] >= 1 && chosen[2] == -1);
        ++count[chosen[0]], ++count[chosen[1]];
    }
    // Two of five elements are taken, so each has the probability 0.4, and 0.4 * 0.6 = 0.24 gives
    // the variance.
    for (Integer value : population) EXPECT_NEAR(count[value], draws * 0.4, 4.0 * std::sqrt(draws * 0.24));

    Integer all[5];
    g05ejc(population, 5, all, 5, nullptr);
    EXPECT_TRUE(std::equal(all, all + 5, population));
}

TEST(Permutation, AndSampleRefuseSizes)
{
    Integer v[3] = {}, s[3] = {};
    ErrorRecord fail;
    // The handler is a plain function pointer, so the lambda cannot capture; a static variable is
    // reachable without that.
    static const char* reported;
    fail.handler = [](char*, Integer, char* name) { reported = name; };
    g05ehc(v, 0, &fail);
    EXPECT_EQ(fail.code, XE_INT_ARG_LT);
    EXPECT_STREQ(reported, "G05EHC");
    g05ehc(v, 1, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The handler is called after a success as well, and then gets the name in lower case.
    EXPECT_STREQ(reported, "g05ehc");

    g05ejc(v, 0, s, 1, &fail);
    EXPECT_TRUE(fail.says("n = 0."));
    g05ejc(v, 3, s, 0, &fail);
    EXPECT_TRUE(fail.says("m = 0."));
    g05ejc(v, 2, s, 3, &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_GT);
}
