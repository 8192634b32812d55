// Tests of fit: samples and frequencies against distributions, and samples against each other.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g01.h"
#include "xel/internal/g08.h"

using xel::test::ErrorRecord;

namespace {

using Sample = std::vector<double>;
Integer size(const Sample& x) { return static_cast<Integer>(x.size()); }

// The starting values of -1 can't be a real distance or probability, so unwritten results stand
// out. The parameters are handed back because the tests of estimation read them from here;
// distance_between doesn't set them.
struct Distance {
    double d = -1, z = -1, p = -1;
    Integer code;
    double par[2];
};
// Without the last two arguments this is the two-sided test with the parameters as given. With
// Xel_ParaEstimated the call replaces values in result.par.
Distance distance_from(Xel_Distributions distribution, double a, double b, const Sample& x,
                       Xel_TestStatistics wanted = Xel_TestStatisticsDAbs, Xel_ParaEstimation source = Xel_ParaSupplied)
{
    Distance result;
    result.par[0] = a;
    result.par[1] = b;
    ErrorRecord fail;
    g08cbc(size(x), x.data(), distribution, result.par, source, wanted, &result.d, &result.z, &result.p, &fail);
    result.code = fail.code;
    return result;
}

// The step function of the sample. Values equal to t count, so at a tie it has already risen by
// all copies. The sample must not be empty.
double share_up_to(double t, const Sample& x)
{
    return static_cast<double>(std::count_if(x.begin(), x.end(), [t](double v) { return v <= t; })) / size(x);
}

TEST(DistanceFromDistribution, IsTheLargestAnywhere)
{
    const double s = std::sqrt(2.0);
    // Terms are formed from logarithms so that powers and factorials can't overflow. Below 0 the
    // loop doesn't run and the sum is 0, which the point just before a count of 0 relies on.
    const auto poisson = [](double mean) {
        return [mean](double x) {
            double sum = 0;
            for (int k = 0; k <= x; ++k) sum += std::exp(k * std::log(mean) - mean - std::lgamma(k + 1));
            return sum;
        };
    };
    // Valid for x up to n, since lgamma(n - k + 1) has poles beyond that.
    const auto binomial = [](int n, double q) {
        return [n, q](double x) {
            double sum = 0;
            for (int k = 0; k <= x; ++k)
                sum += std::exp(std::lgamma(n + 1) - std::lgamma(k + 1) - std::lgamma(n - k + 1)) * std::pow(q, k) *
                       std::pow(1 - q, n - k);
            return sum;
        };
    };
    const struct {
        Xel_Distributions distribution;
        double a, b;
        // The distribution function written out independently of the library. It also shows what
        // the parameters mean: the normal one takes a variance, so 4 becomes a division by 2, the
        // gamma one a shape and a scale, and the exponential one a rate.
        std::function<double(double)> at_most;
        Sample x;
    } cases[] = {
        {Xel_Uniform, -1, 3, [](double x) { return (x + 1) / 4; }, {2, -1, 0, 0, 2.5}},
        {Xel_Normal, 1, 4, [s](double x) { return 0.5 * std::erfc((1 - x) / 2 / s); }, {3, 1, 7, -1, 1, 2}},
        {Xel_Gamma, 2, 3, [](double x) { return 1 - (1 + x / 3) * std::exp(-x / 3); }, {0, 1, 9, 5, 14}},
        {Xel_Beta, 1, 3, [](double x) { return 1 - std::pow(1 - x, 3); }, {0.5, 0.1, 1, 0.2}},
        {Xel_Exponential, 0.5, 0, [](double x) { return 1 - std::exp(-x / 2); }, {3, 0.1, 0.2, 7}},
        {Xel_Binomial, 6, 0.3, binomial(6, 0.3), {2, 2, 3, 6, 5, 3}},
        {Xel_Binomial, 3, 0.5, binomial(3, 0.5), {3, 3, 3}},
        {Xel_Poisson, 2, 0, poisson(2), {5, 5, 5, 5, 5, 5, 5, 5, 5, 5}},
        {Xel_Poisson, 3, 0, poisson(3), {0, 1, 1, 3, 4, 9}},
    };
    for (const auto& [distribution, a, b, at_most, x] : cases) {
        // The distance is largest at a value or just before it.
        double above = 0, below = 0;
        // Between whole numbers both functions of a count are flat, so the point just before a
        // value is value - 1. Otherwise it is the next double towards -9, which is below every
        // sample here. For three counts of 3 with binomial(3, 0.5) the gap at 3 is 0, but at 2 it
        // is 7/8.
        const bool discrete = distribution == Xel_Binomial || distribution == Xel_Poisson;
        for (const double value : x)
            for (const double t : discrete ? Sample{value - 1, value} : Sample{std::nextafter(value, -9), value}) {
                above = std::max(above, share_up_to(t, x) - at_most(t));
                below = std::max(below, at_most(t) - share_up_to(t, x));
            }
        const struct {
            Xel_TestStatistics wanted;
            // The two-sided distance is the larger of the one-sided ones. Those started from 0
            // above, so they are never negative.
            double d;
        } sides[] = {{Xel_TestStatisticsDAbs, std::max(above, below)},
                     {Xel_TestStatisticsDPos, above},
                     {Xel_TestStatisticsDNeg, below}};
        for (const auto& [wanted, d] : sides) {
            const Distance test = distance_from(distribution, a, b, x, wanted);
            EXPECT_EQ(test.code, XE_NOERROR) << distribution;
            EXPECT_NEAR(test.d, d, 1e-14) << distribution << ", side " << wanted;
            // The scaled distance is the distance times the root of the sample size.
            EXPECT_NEAR(test.z, std::sqrt(size(x)) * d, 1e-13);
        }
    }
}

TEST(DistanceFromDistribution, ProbabilitiesOfOneSide)
{
    // To the digits shown, from another implementation; the first is 39/64.
    const struct {
        Integer n;
        double d, p;
    } cases[] = {{3, 0.25, 0.609375},
                 {10, 0.3, 0.1354635556},
                 {50, 0.1, 0.34490701996888},
                 {100, 0.25, 2.7044358882174237e-06},
                 {103, 0.125, std::exp(-2 * 105 / 64.0)}};
    for (const auto& [n, d, p] : cases) {
        Sample x;
        // Places value i so that the sample's share there, i / n, exceeds the uniform distribution
        // by exactly d. For n = 3 and d = 0.25 the values are 1/12, 5/12 and 3/4. Where i / n is
        // less than d the value is held at 0, and the excess there stays at or below d.
        for (Integer i = 1; i <= n; ++i) x.push_back(std::max(0.0, static_cast<double>(i) / n - d));
        // The one-sided probability is compared relatively, since it goes down to about 3e-6.
        EXPECT_NEAR(distance_from(Xel_Uniform, 0, 1, x, Xel_TestStatisticsDPos).p / p, 1, 1e-12) << n;
        // The gaps on the other side are smaller than d, so the two-sided distance is the same.
        // Its probability is expected to be twice the one-sided one, but no more than 1: for n = 3
        // twice 39/64 is cut to 1.
        EXPECT_NEAR(distance_from(Xel_Uniform, 0, 1, x).p, std::min(1.0, 2 * p), 1e-12) << n;
    }
}

TEST(DistanceFromDistribution, EstimatesParametersFromMoments)
{
    const Sample x = {0.25, 0.5, 0.5, 0.75};  // mean 1/2, variance 1/24
    const struct {
        Xel_Distributions distribution;
        // The expected values follow from the sample: the ends for the uniform, mean^2 / variance
        // = 6 and variance / mean = 1/12 for the gamma distribution. For the beta one, mean * (1 -
        // mean) / variance - 1 = 5 is split evenly by the mean of 1/2.
        double a, b;
    } cases[] = {{Xel_Uniform, 0.25, 0.75}, {Xel_Normal, 0.5, 1.0 / 24}, {Xel_Gamma, 6, 1.0 / 12}, {Xel_Beta, 2.5, 2.5},
                 {Xel_Binomial, 5, 0.1},    {Xel_Exponential, 2, 0},     {Xel_Poisson, 0.5, 0}};
    for (const auto& [distribution, a, b] : cases) {
        // The 5 matters for the binomial distribution, whose number of trials is kept while its
        // probability is estimated as 0.5 / 5 = 0.1. The other distributions end with values that
        // come from the sample.
        const Distance estimated = distance_from(distribution, 5, 0, x, Xel_TestStatisticsDAbs, Xel_ParaEstimated);
        EXPECT_EQ(estimated.code, XE_NOERROR) << distribution;
        EXPECT_NEAR(estimated.par[0], a, 1e-14);
        EXPECT_NEAR(estimated.par[1], b, 1e-14);
        // Estimating must lead to the same distance as supplying the estimated values.
        EXPECT_NEAR(estimated.d, distance_from(distribution, a, b, x).d, 1e-14);
    }
}

TEST(DistanceFromDistribution, CountsMayHaveRoundingErrors)
{
    const double computed = 0.29 * 100, difference = (1 - 0.93) * 100;  // a little less than 29 and 7
    EXPECT_EQ(distance_from(Xel_Poisson, 25, 0, {computed, computed, computed}).d,
              distance_from(Xel_Poisson, 25, 0, {29, 29, 29}).d);
    // A count just under a whole number is taken as that number, but this is not rounding to the
    // nearest: 8.9 still counts as 8. The number of trials gets the same treatment.
    EXPECT_EQ(distance_from(Xel_Binomial, computed, 0.3, {difference, 8, 8.9}).d,
              distance_from(Xel_Binomial, 29, 0.3, {7, 8, 8}).d);
}

TEST(DistanceFromDistribution, RefusesWhatTheDistributionCannotBe)
{
    const Xel_ParaEstimation given = Xel_ParaSupplied, estimated = Xel_ParaEstimated;
    const struct {
        Xel_Distributions distribution;
        double a, b;
        Xel_ParaEstimation source;
        Sample x;
        // Similar input can lead to different codes. Three equal values are refused for a normal
        // distribution when its variance must be estimated from them, but accepted when it is
        // supplied. The last two rows show the order of the checks: a sample of two is refused for
        // its size before the distribution is looked at.
        Integer code;
    } cases[] = {{Xel_Uniform, 1, 1, given, {1, 1, 1}, XE_G08CB_PARAM},
                 {Xel_Binomial, 0.5, 0.5, estimated, {0, 0, 0}, XE_G08CB_PARAM},
                 {Xel_Binomial, 3e9, 0.5, given, {1, 2, 3}, XE_G08CB_PARAM},
                 {Xel_Binomial, 4, 0, estimated, {4, 4, 4}, XE_G08CB_PARAM},
                 {Xel_Binomial, 2e7, 0.5, given, {1, 2, 3}, XE_G08CB_VARIANCE},
                 {Xel_Poisson, 0, 0, estimated, {2e6, 2e6, 2e6}, XE_G08CB_PARAM},
                 {Xel_Beta, 0, 0, estimated, {0, 1, 1}, XE_G08CB_PARAM},
                 {Xel_Beta, 1, 1, given, {0.5, 1, 1.0000001}, XE_G08CB_DATA},
                 {Xel_Exponential, 0, 0, estimated, {0, 0, 0}, XE_G08CB_DATA},
                 {Xel_Normal, 0, 1, given, {0, 1, std::nan("")}, XE_G08CB_DATA},
                 {Xel_Normal, 0, 1, estimated, {2, 2, 2}, XE_G08CB_SAMPLE},
                 {Xel_Normal, 0, 1, given, {2, 2, 2}, XE_NOERROR},
                 {Xel_ChiSquare, 3, 1, given, {2, 2, 2}, XE_BAD_PARAM},
                 {Xel_ChiSquare, 3, 1, given, {2, 2}, XE_INT_ARG_LT}};
    for (const auto& [distribution, a, b, source, x, code] : cases)
        EXPECT_EQ(distance_from(distribution, a, b, x, Xel_TestStatisticsDAbs, source).code, code) << distribution;
}

Distance distance_between(const Sample& x, const Sample& y, Xel_TestStatistics wanted)
{
    Distance result;
    ErrorRecord fail;
    g08cdc(size(x), x.data(), size(y), y.data(), wanted, &result.d, &result.z, &result.p, &fail);
    result.code = fail.code;
    return result;
}

TEST(DistanceBetweenSamples, ExactProbabilitiesAreThoseOfAllDivisions)
{
    // The sizes are small enough to list every division; the largest pair needs 2^10 masks.
    for (const auto& [m, n] : {std::pair<int, int>{3, 3}, {4, 6}, {7, 2}, {5, 5}}) {
        std::vector<std::pair<Sample, Sample>> divisions;
        Sample distances;
        // A set bit i sends the value i to x and a clear one to y. Masks without exactly m set
        // bits are dropped, so 20 of the 64 remain for 3 and 3.
        for (unsigned chosen = 0; chosen < 1U << (m + n); ++chosen) {
            Sample x, y;
            for (int i = 0; i < m + n; ++i) (chosen >> i & 1 ? x : y).push_back(i);
            if (size(x) != m) continue;
            double largest = 0;
            // Both step functions change only at these values, so looking at them finds the
            // largest gap.
            for (int i = 0; i < m + n; ++i)
                largest = std::max(largest, std::fabs(share_up_to(i, x) - share_up_to(i, y)));
            divisions.emplace_back(x, y);
            distances.push_back(largest);
        }
        for (std::size_t i = 0; i < divisions.size(); ++i) {
            const auto& [x, y] = divisions[i];
            const double d = distances[i];
            // The margin lets equal distances count as equal despite rounding. Different ones are
            // at least 1/14 apart in these sizes, so none is taken in wrongly.
            const auto as_far = [d](double other) { return other > d - 1e-9; };
            // Without a difference between the samples every division is equally likely, so the
            // probability is the share of divisions at least as far apart. For 3 and 3 the
            // distance 1 occurs in 2 of 20, which gives 0.1.
            const double p =
                static_cast<double>(std::count_if(distances.begin(), distances.end(), as_far)) / distances.size();
            const Distance test = distance_between(x, y, Xel_TestStatisticsDAbs);
            ASSERT_EQ(test.code, XE_NOERROR);
            ASSERT_NEAR(test.d, d, 1e-15);
            // The leading 1.0 makes the quotient a floating-point one; in integers 3 * 3 / 6 would
            // be 1.
            ASSERT_NEAR(test.z, std::sqrt(1.0 * m * n / (m + n)) * d, 1e-14);
            ASSERT_NEAR(test.p, p, 1e-14) << m << " and " << n;
        }
    }
}

TEST(DistanceBetweenSamples, TiesCountWhenAllCopiesAreTaken)
{
    // At 2 both shares are 3/4, so there is no gap. Had the copies in x been counted before those
    // in y, a gap of 3/4 would appear there.
    const Sample x = {1, 2, 2, 5}, y = {2, 2, 2, 3};
    EXPECT_EQ(distance_between(x, y, Xel_TestStatisticsDPos).d, 0.25);  // at 1
    EXPECT_EQ(distance_between(x, y, Xel_TestStatisticsDNeg).d, 0.25);  // at 3
    EXPECT_EQ(distance_between(x, x, Xel_TestStatisticsDAbs).p, 1);
    // A NaN in a sample comes out as a NaN probability.
    EXPECT_TRUE(std::isnan(distance_between(x, {1, std::nan("")}, Xel_TestStatisticsDAbs).p));
}

TEST(DistanceBetweenSamples, LargeSamplesHaveLimits)
{
    // Samples whose functions differ by shift / n, or with one of 30 among many, by what that one alone shows.
    const auto even = [](Integer n, double shift) {
        Sample x;
        for (Integer i = 0; i < n; ++i) x.push_back((i + 0.5 + shift) / n);
        return x;
    };
    // Just before the first value of the second sample the first one already has 20 of its 200, so
    // the distance is 0.1.
    const Distance both = distance_between(even(200, 0), even(200, 19.75), Xel_TestStatisticsDAbs);
    EXPECT_NEAR(both.d, 0.1, 1e-15);
    // The root of 200 * 200 / 400 times 0.1 is 1, and the addition is a correction for the finite
    // size.
    const double z = 1 + 0.5 / std::sqrt(200);
    // These are the first two terms of the alternating limit series. The third, near 1e-8, is far
    // below the tolerance.
    EXPECT_NEAR(both.p, 2 * (std::exp(-2 * z * z) - std::exp(-8 * z * z)), 1e-5);

    const Distance few = distance_between(even(30, -6), even(4000, 0), Xel_TestStatisticsDPos);
    Sample reduced;
    // Builds a sample of 30 whose one-sided distance is that of the pair less half a step of the
    // large sample, in the way ProbabilitiesOfOneSide does. The test of one sample then has to
    // give the same probability.
    for (Integer i = 1; i <= 30; ++i) reduced.push_back(std::max(0.0, i / 30.0 - (few.d - 0.5 / 4000)));
    EXPECT_NEAR(few.p, distance_from(Xel_Uniform, 0, 1, reduced, Xel_TestStatisticsDPos).p, 1e-12);

    // Half a step of shift gives a distance of 1 / 100000 and a scaled distance of only about
    // 0.002. This case returns a code together with the probability 0.5.
    const Distance tiny = distance_between(even(100000, 0), even(100000, 0.5), Xel_TestStatisticsDPos);
    EXPECT_EQ(tiny.code, XE_G08CD_CONV);
    EXPECT_EQ(tiny.p, 0.5);
}

// expected and parts hold one value for each class: the expected frequency and the share of that
// class in chi_square.
struct Fit {
    double chi_square = -1, p = -1;
    Integer freedom = -1, code;
    Sample expected, parts;
};
// There is one limit fewer than there are classes. Limits may be left empty for Xel_UserProb, and
// probabilities for the other distributions.
Fit fit_of(const std::vector<Integer>& counts, const Sample& limits, Xel_Distributions distribution, const Sample& par,
           const Sample& probabilities = {}, Integer estimated = 0)
{
    Fit fit;
    // The call writes through the data pointers, so the vectors need their full length beforehand.
    fit.expected = fit.parts = Sample(counts.size());
    ErrorRecord fail;
    g08cgc(static_cast<Integer>(counts.size()), counts.data(), limits.data(), distribution, par.data(), estimated,
           probabilities.data(), &fit.chi_square, &fit.p, &fit.freedom, fit.expected.data(), fit.parts.data(), &fail);
    fit.code = fail.code;
    return fit;
}

TEST(Frequencies, AreComparedWithThoseExpected)
{
    // Limits that cut each distribution into quarters.
    const double h = std::log(2), q = std::log(4.0 / 3), quartile = 0.674489750196081743;
    const struct {
        Xel_Distributions distribution;
        Sample par, limits;
    } cases[] = {{Xel_Uniform, {-1, 3}, {0, 1, 2}},
                 {Xel_Normal, {5, 4}, {5 - 2 * quartile, 5, 5 + 2 * quartile}},
                 {Xel_Exponential, {0.5, 0}, {2 * q, 2 * h, 4 * h}},
                 {Xel_ChiSquare, {2, 0}, {2 * q, 2 * h, 4 * h}},
                 {Xel_Gamma, {1, 3}, {3 * q, 3 * h, 6 * h}},
                 {Xel_UserProb, {0, 0}, {}}};
    for (const auto& [distribution, par, limits] : cases) {
        // The 40 counts make 10 expected in each class. The sum is (9 + 9) / 10 = 1.8, of which
        // the second class gives 0.9. Four classes less one, less one estimated parameter, leave 2
        // degrees, for which the tail is exp(-1.8 / 2).
        const Fit fit = fit_of({7, 13, 10, 10}, limits, distribution, par, Sample(4, 0.25), 1);
        EXPECT_EQ(fit.code, XE_NOERROR);
        for (const double expected : fit.expected) EXPECT_NEAR(expected, 10, 1e-13) << distribution;
        EXPECT_NEAR(fit.parts[1], 0.9, 1e-13);
        EXPECT_NEAR(fit.chi_square, 1.8, 1e-13);
        EXPECT_EQ(fit.freedom, 2);
        EXPECT_NEAR(fit.p, std::exp(-0.9), 1e-13);
    }
}

TEST(Frequencies, ProbabilitiesAddUpToOne)
{
    // The sum of n copies of 1.0 / n need not be exactly 1 in floating point, and such a sum must
    // still be accepted.
    for (Integer n = 2; n < 60; ++n) {
        Sample limits(n - 1);
        std::iota(limits.begin(), limits.end(), 0);
        EXPECT_EQ(fit_of(std::vector<Integer>(n, 3), limits, Xel_UserProb, {0, 0}, Sample(n, 1.0 / n)).code,
                  XE_NOERROR);
    }
    Sample binomial(5);
    double at_most, more;
    // Fills the five binomial probabilities for 0 to 4. The smallest is 0.0001, so the 10000
    // counts below leave an expected frequency of 1 in the last class.
    for (Integer k = 0; k <= 4; ++k) g01bjc(4, 0.1, k, &at_most, &more, &binomial[k], nullptr);
    EXPECT_EQ(fit_of({7000, 2000, 900, 90, 10}, {}, Xel_UserProb, {0, 0}, binomial).code, XE_NOERROR);
    // A sum of 0.9 is not a rounding error and is refused.
    EXPECT_EQ(fit_of({1, 1, 1}, {1, 2}, Xel_UserProb, {0, 0}, {0.3, 0.3, 0.3}).code, XE_ARRAY_CONS);
}

TEST(Frequencies, RefusesClassesAndParametersThatCannotBe)
{
    const Sample one(3, 1.0 / 3);
    const struct {
        std::vector<Integer> counts;
        Sample limits;
        Xel_Distributions distribution;
        Sample par;
        // The uniform rows on 0 to 2 have a first class that ends at 0 and so has probability 0.
        // Five counts in it are impossible and refused, while none gives a different code.
        Integer code;
    } cases[] = {{{5, -1, 5}, {0, 1}, Xel_Normal, {0, 1}, XE_INT_ARRAY_CONS},
                 {{5, 5, 5}, {1, 1}, Xel_Normal, {0, 1}, XE_NOT_STRICTLY_INCREASING},
                 {{5, 5, 5}, {-1, 1}, Xel_Exponential, {1, 0}, XE_REAL_ARRAY_ELEM_CONS},
                 {{5, 5, 5}, {0, 1}, Xel_Uniform, {0.5, 2}, XE_ARRAY_INPUT},
                 {{5, 5, 5}, {0, 1}, Xel_Normal, {0, 0}, XE_ARRAY_INPUT},
                 {{5, 5, 5}, {0, 1}, Xel_Uniform, {0, 2}, XE_G08CG_FREQ},
                 {{0, 5, 5}, {0, 1}, Xel_Uniform, {0, 2}, XE_G08CG_CLASS_VAL},
                 {{5, 5, 5}, {0, 1}, Xel_Poisson, {1, 0}, XE_BAD_PARAM}};
    for (const auto& [counts, limits, distribution, par, code] : cases)
        EXPECT_EQ(fit_of(counts, limits, distribution, par, one).code, code);
    const Fit rare = fit_of({0, 5, 5}, {0, 1}, Xel_Uniform, {0, 2}, one);
    // The results are still filled in beside that code. The other two classes match their expected
    // 5 exactly, so the sum is 0 and the probability 1.
    EXPECT_EQ(rare.p, 1);
    // Three classes less one, less two estimated parameters, leave no degree of freedom.
    EXPECT_EQ(fit_of({5, 5, 5}, {0, 1}, Xel_Normal, {0, 1}, one, 2).code, XE_INT_2);
}

TEST(FitWorkers, TellApartWhatTheyRefuse)
{
    // The zeros serve the estimating rows, whose binomial and gamma parameters can't be got from a
    // mean of 0.
    const double low[] = {0, 0, 0}, mixed[] = {0.25, 0.5, 0.75};
    const struct {
        const char* name;
        double a, b;
        const char* source;
        Integer direction;
        const double* x;
        // Zero means accepted, and each refusal has its own number. The name and the source are
        // accepted in small letters too.
        Integer ifail;
    } cases[] = {{"UN", 0, 1, "S", 1, mixed, 0}, {"be", 1, 1, "s", 2, mixed, 0}, {"BX", 1, 1, "S", 1, mixed, 2},
                 {"NO", 0, 1, "S", 4, mixed, 3}, {"NO", 0, 1, "X", 1, mixed, 4}, {"PO", 0, 0, "S", 1, mixed, 5},
                 {"BI", 3, 0, "E", 1, low, 6},   {"GA", 1, 1, "E", 1, low, 7},   {"BI", 2e7, 0.5, "S", 1, low, 8}};
    for (const auto& [name, a, b, source, direction, x, expected] : cases) {
        double par[] = {a, b}, d, z, p, sorted[3];
        Integer ifail = 1;
        // The last two numbers match the lengths of the strings, two letters for name and one for
        // source.
        g08cbf_f(3, x, name, par, source, direction, &d, &z, &p, sorted, &ifail, 2, 1);
        EXPECT_EQ(ifail, expected) << name;
        if (ifail == 0) {
            // Both accepted rows describe the uniform distribution on 0 to 1, as beta(1, 1) is the
            // same. At 0.75 the share reaches 1, which is 0.25 above it.
            EXPECT_DOUBLE_EQ(d, 0.25);
            // Direction 1 is two-sided and gets twice the one-sided probability, cut at 1.
            EXPECT_DOUBLE_EQ(p, std::min(1.0, g08cbz_f(3, d) * (direction == 1 ? 2 : 1)));
        }
    }
}

TEST(FitWorkers, CompareFrequenciesAsThePublicFunctionDoes)
{
    const Integer counts[] = {7, 13, 10, 10};
    const struct {
        const char* letter;
        Xel_Distributions distribution;
        Sample par, limits;
        // The last two rows are refused for a limit below 0 under a gamma distribution and for an
        // exponential parameter of 0.
        Integer ifail;
    } cases[] = {{"n", Xel_Normal, {1, 1}, {0, 1, 2}, 0},
                 {"U", Xel_Uniform, {-1, 3}, {0, 1, 2}, 0},
                 {"C", Xel_ChiSquare, {2, 0}, {1, 2, 3}, 0},
                 {"G", Xel_Gamma, {2, 1}, {-1, 2, 3}, 6},
                 {"E", Xel_Exponential, {0, 0}, {1, 2, 3}, 7}};
    for (const auto& [letter, distribution, par, limits, expected_ifail] : cases) {
        double chi_square, p, expected[4], parts[4];
        Integer freedom, ifail = 1;
        // No row uses probabilities of the caller's own, so a null pointer is passed for them.
        g08cgf_f(4, counts, limits.data(), letter, par.data(), 0, nullptr, &chi_square, &p, &freedom, expected, parts,
                 &ifail, 1);
        EXPECT_EQ(ifail, expected_ifail) << letter;
        // Refused rows have no probability to compare with the public function's.
        if (ifail != 0) continue;
        EXPECT_EQ(p, fit_of({7, 13, 10, 10}, limits, distribution, par).p);
    }
}

}  // namespace
