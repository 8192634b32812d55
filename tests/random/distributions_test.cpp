// Variates follow their distributions, at the ends of the parameter ranges too.
#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <numbers>

#include "random/distribution_functions.hpp"
#include "random/reference.hpp"
#include "support/error_record.hpp"
#include "xel/g05.h"

using xel::test::beta_cdf;
using xel::test::ErrorRecord;
using xel::test::gamma_cdf;
using xel::test::Reference;
using xel::test::scaled_distance;

namespace {

// Draws large samples from the generators and holds them against distribution functions by the
// scaled Kolmogorov-Smirnov distance. Other tests cover parameters that leave a single value,
// vectors against single draws, and refused or infinite parameters. The generator's state is
// shared by all the calls, so tests seed it where the sequence matters. With 100000 values, the
// limit of 1.95 allows the distributions to differ by about 0.0062.
constexpr Integer size = 100000;
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();

// Seeds before drawing, so a sample is the same whichever tests ran earlier.
std::vector<double> sample(const std::function<double()>& draw)
{
    g05cbc(1);
    std::vector<double> x(size);
    std::generate(x.begin(), x.end(), draw);
    return x;
}

// Using erfc keeps small probabilities in the left tail accurate, where 1 + erf would cancel. At x
// = 0 it gives 1/2.
double normal_cdf(double x) { return std::erfc(-x / std::numbers::sqrt2) / 2.0; }
// At most k events occur by time mean exactly when the wait for event k + 1, a gamma variate of
// shape k + 1, is longer. For k = 0 this is exp(-mean).
double poisson_cdf(double mean, double k) { return 1.0 - gamma_cdf(k + 1.0, mean); }

}  // namespace

TEST(Distributions, OfSingleVariates)
{
    // Ends in the wrong order and negative scales are accepted: the exponential with -2 is that of
    // mean 2, and the normal with -2 has deviation 2. The integers from -2 to 5 are 8 values, so
    // P(X <= -2) = 1/8 and P(X <= 5) = 1. For the full integer range the formula leaves out a term
    // of 2^-32, far below the limit.
    const struct {
        const char* what;
        std::function<double()> draw;
        std::function<double(double)> cdf;
    } cases[] = {
        {"uniform", [] { return g05dac(2.0, -3.0); }, [](double x) { return (x + 3.0) / 5.0; }},
        {"exponential", [] { return g05dbc(-2.0); }, [](double x) { return -std::expm1(-x / 2.0); }},
        {"normal", [] { return g05ddc(1.0, -2.0); }, [](double x) { return normal_cdf((x - 1.0) / 2.0); }},
        {"Cauchy", [] { return g05dfc(1.0, 3.0); },
         [](double x) { return 0.5 + std::atan((x - 1.0) / 3.0) / std::numbers::pi; }},
        {"integer", [] { return g05dyc(5, -2); }, [](double x) { return (x + 3.0) / 8.0; }},
        {"any integer", [] { return g05dyc(INT32_MIN, INT32_MAX); }, [](double x) { return x * 0x1p-32 + 0.5; }},
    };
    for (const auto& c : cases) EXPECT_LT(scaled_distance(sample(c.draw), c.cdf), 1.95) << c.what;
}

TEST(Distributions, OfGammaVariates)
{
    // The single-variate function takes only shapes whose double is an integer; 20.5 passes since
    // 2 * 20.5 = 41. The vector function below has no such restriction.
    for (double shape : {0.5, 1.0, 4.0, 20.5, 1000.0}) {
        const auto x = sample([=] { return g05dgc(shape, 3.0, nullptr); });
        EXPECT_LT(scaled_distance(x, [=](double v) { return gamma_cdf(shape, v / 3.0); }), 1.95) << shape;
    }
    for (double shape : {1e-300, 1e-3, 0.1, 0.5, 1.0 - 1e-9, 1.0, 1.0 + 1e-9, 1.5, 30.0, 1e6}) {
        std::vector<double> x(size);
        g05cbc(1);
        g05ffc(shape, 3.0, size, x.data(), nullptr);
        // Values that underflow stand for all up to the smallest number.
        const auto cdf = [=](double v) { return gamma_cdf(shape, std::max(v / 3.0, 0x1p-1022)); };
        // With shape 1e-300 practically the whole sample is 0. There gamma_cdf itself returns 0,
        // though the probability up to the smallest normal number is almost 1, and the distance
        // would come out near 1.
        EXPECT_LT(scaled_distance(x, cdf), 1.95) << shape;
    }
}

TEST(Distributions, OfBetaVariates)
{
    const double shapes[][2] = {
        {0.3, 0.4},     {1e-4, 3e-4},      {1e-12, 3e-12}, {1e-320, 3e-320},
        {1e-320, 1e-7}, {1e-9, 0.4},                                    // powers of uniforms
        {2.0, 3.0},     {1.0 + 1e-9, 1.5}, {1.5, 1e8},     {1e5, 1e5},  // both above 1
        {0.7, 0.7},     {1.0, 1.0},        {0.5, 0.2},     {1e-3, 0.8},
        {1e-320, 0.8},  {1.0, 7.0},                                     // none above, or 1 itself
        {0.5, 3.0},     {0.01, 40.0},      {0.999, 1.001}, {0.5, 1e8},  // one on each side
    };
    for (const auto& [first, second] : shapes) {
        // Both orders are drawn, because swapping the shapes mirrors the distribution and moves
        // the mass crowded near 0 to the other end, near 1.
        for (const auto& [a, b] : {std::pair(first, second), std::pair(second, first)}) {
            std::vector<double> x(size);
            g05cbc(1);
            g05fec(a, b, size, x.data(), nullptr);
            const auto cdf = [a = a, b = b](double v) { return beta_cdf(a, b, std::max(v, 0x1p-1022)); };
            EXPECT_LT(scaled_distance(x, cdf), 1.95) << a << " " << b;
        }
    }

    // Near 0 such a variate is that of a gamma distribution.
    for (double a : {0.5, 1.0, 1.5}) {
        std::vector<double> x(size);
        g05fec(a, 1e18, size, x.data(), nullptr);
        // For a huge second shape b, the variate times b is close to a gamma variate of shape a,
        // hence the factor 1e18.
        EXPECT_LT(scaled_distance(x, [=](double v) { return gamma_cdf(a, v * 1e18); }), 1.95) << a;
    }
}

TEST(Distributions, OfPoissonVariates)
{
    for (double mean : {1e-3, 0.5, 7.4999, 7.5, 12.0, 86.0, 88.0, 1000.0, 1e8}) {
        // Starts at -1 so that the 0 expected afterwards must have been written by the draws.
        Integer flag = -1;
        const auto single = sample([&] { return g05drc(mean, &flag); });
        EXPECT_EQ(flag, 0);
        Reference r;
        // Fills the reference for this mean, from which g05eyc then draws. It has to come before
        // the first draw.
        g05ecc(mean, &r, nullptr);
        const auto tabulated = sample([&] { return g05eyc(r); });

        const auto cdf = [=](double k) { return poisson_cdf(mean, k); };
        EXPECT_LT(scaled_distance(single, cdf), 1.95) << mean;
        EXPECT_LT(scaled_distance(tabulated, cdf), 1.95) << mean;
    }
}

TEST(Distributions, OfBinomialVariates)
{
    for (Integer n : {1, 12, 1000, 2147483647}) {
        for (double p : {1e-9, 0.02, 0.5, 0.7, 0.999}) {
            Reference r;
            g05edc(n, p, &r, nullptr);
            const auto x = sample([&] { return g05eyc(r); });
            // P(K <= k) equals the beta distribution function with shapes n - k and k + 1 at 1 -
            // p. For n = 1 and k = 0 this is 1 - p. At k = n the first shape would be 0, so the
            // answer 1 is given directly.
            const auto cdf = [=](double k) { return k >= n ? 1.0 : beta_cdf(n - k, k + 1.0, 1.0 - p); };
            EXPECT_LT(scaled_distance(x, cdf), 1.95) << n << " " << p;
        }
    }
}

TEST(Distributions, ThatHaveOneValue)
{
    EXPECT_EQ(g05dac(5.1, 5.1), 5.1);
    EXPECT_EQ(g05dyc(3, 3), 3);
    EXPECT_EQ(g05ddc(3.0, 0.0), 3.0);
    EXPECT_EQ(g05dgc(0.0, 2.0, nullptr), 0.0);

    const struct {
        Integer n;
        double p;
        Integer value;
    } binomials[] = {{0, 0.3, 0}, {0, 1.0, 0}, {2147483647, 1.0, 2147483647}, {50, 0.0, 0}};
    for (const auto& c : binomials) {
        Reference r;
        g05edc(c.n, c.p, &r, nullptr);
        // One draw could hit the value by chance, so a hundred are made, and the first mismatch
        // ends the test.
        for (int i = 0; i < 100; ++i) ASSERT_EQ(g05eyc(r), c.value) << c.n << " " << c.p;
    }
}

TEST(Vectors, EqualTheSingleVariates)
{
    std::vector<double> x(200), single(200);
    // The same seed before both ways of drawing makes exact equality the right check.
    g05cbc(3);
    g05fac(4.0, -1.0, 200, x.data());
    g05cbc(3);
    for (double& value : single) value = g05dac(4.0, -1.0);
    EXPECT_EQ(x, single);

    // A normal vector is the same in one piece or many, whose odd deviates wait for the next.
    g05cbc(3);
    g05fdc(1.0, 2.0, 200, x.data());
    g05cbc(3);
    double* next = single.data();
    // The lengths add up to 200, and next moves on by n after each call. The odd lengths leave a
    // deviate over, and the empty piece must not lose the one that waits.
    for (Integer n : {1, 1, 3, 61, 0, 2, 63, 69}) g05fdc(1.0, 2.0, n, next), next += n;
    EXPECT_EQ(x, single);
    x.resize(size);
    g05fdc(1.0, 2.0, size, x.data());
    EXPECT_LT(scaled_distance(x, [](double v) { return normal_cdf((v - 1.0) / 2.0); }), 1.95);
}

TEST(Variates, RefuseParametersAndDrawNothing)
{
    double x = -7.0;
    // A shape of 1.25 fails because 2.5 is no integer, and 2e9 because 4e9 does not fit an
    // Integer, under the same code. NaN is refused by the range checks.
    const struct {
        std::function<void(XelError*)> call;
        Integer code;
        const char* says;
    } cases[] = {
        {[](XelError* fail) { g05dgc(-1.0, 1.0, fail); }, XE_REAL_ARG_LT, "g must not be less than 0.0: g = -1."},
        {[](XelError* fail) { g05dgc(not_a_number, 1.0, fail); }, XE_REAL_ARG_LT, "g = "},
        {[](XelError* fail) { g05dgc(1.25, 1.0, fail); }, XE_REAL_ARG_NON_INTEGRAL, "2*g found"},
        {[](XelError* fail) { g05dgc(2e9, 1.0, fail); }, XE_REAL_ARG_NON_INTEGRAL, "2*g found"},
        {[](XelError* fail) { g05dgc(1.0, -2.0, fail); }, XE_REAL_ARG_LT, "h = -2."},
        {[&](XelError* fail) { g05fec(0.0, 1.0, 1, &x, fail); }, XE_REAL_ARG_LE, "a = 0."},
        {[&](XelError* fail) { g05fec(1.0, not_a_number, 1, &x, fail); }, XE_REAL_ARG_LE, "b = "},
        {[&](XelError* fail) { g05fec(1.0, 1.0, 0, &x, fail); }, XE_INT_ARG_LE,
         "n must not be less than or equal to 0"},
        {[&](XelError* fail) { g05ffc(0.0, 1.0, 1, &x, fail); }, XE_REAL_ARG_LE, "a = 0."},
        {[&](XelError* fail) { g05ffc(1.0, -1.0, 1, &x, fail); }, XE_REAL_ARG_LE, "b = -1."},
        {[&](XelError* fail) { g05ffc(1.0, 1.0, -1, &x, fail); }, XE_INT_ARG_LE, "n = -1."},
    };
    for (const auto& c : cases) {
        // Puts the generator back to its starting state, so that the draw at the end of the loop
        // is predictable.
        g05cxc();
        ErrorRecord fail;
        c.call(&fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(x, -7.0);
        // This is the first number of the default sequence. Getting it shows that the refused call
        // used up none.
        EXPECT_EQ(g05cac(), 0.18629807732689174);
    }
}

TEST(Variates, PoissonSaysOnStandardOutputWhatItRefuses)
{
    // Twice 2e9 is 4e9, above the largest Integer, 2147483647, which gives flag 2. Zero and NaN
    // both give flag 1.
    const struct {
        double mean;
        Integer flag;
        const char* says;
    } cases[] = {
        {0.0, 1, " ** On entry, ALAMDA.le.ZERO : ALAMDA =   0.00000e+00\n"},
        {not_a_number, 1, " ** On entry, ALAMDA.le.ZERO : ALAMDA =           nan\n"},
        {2e9, 2, " ** On entry, 2*ALAMDA.gt.MAXINT : ALAMDA =   2.00000e+09\n"},
    };
    for (const auto& c : cases) {
        Integer flag = -1;
        // Capturing has to start before the call and end before the next case, as GoogleTest
        // permits one capture of a stream at a time.
        testing::internal::CaptureStdout();
        EXPECT_EQ(g05drc(c.mean, &flag), 0);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), c.says);
        EXPECT_EQ(flag, c.flag);
    }
}

// Infinite parameters must not keep a rejection method from ending.
TEST(Variates, OfInfiniteShapeAreNotNumbers)
{
    const double infinity = std::numeric_limits<double>::infinity();
    double x;
    g05ffc(infinity, 1.0, 1, &x, nullptr);
    // Passes for an infinity as well as for a NaN; what matters most is that the call returns.
    EXPECT_FALSE(std::isfinite(x));
    for (double a : {0.5, 2.0, infinity}) {
        g05fec(a, infinity, 1, &x, nullptr);
        EXPECT_FALSE(std::isfinite(x)) << a;
    }
}
