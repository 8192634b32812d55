// Differences, autocorrelations and partial ones.
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g13.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// A cubic with a season of 4 vanishes after two differences and two seasonal ones; what stands behind the differences
// gives the series back.
TEST(Differencing, CanBeUndone)
{
    const Integer n = 21, nd = 2, nds = 2, ns = 4;
    Vector x(n), d(n);
    const double season[] = {3, -1, 4, 0};
    for (Integer i = 0; i < n; ++i) x[i] = i * i * i - 5.0 * i + season[i % ns];
    Integer left = -1;
    ErrorRecord fail;
    g13aac(x.data(), n, nd, nds, ns, d.data(), &left, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    ASSERT_EQ(left, n - nd - nds * ns);
    // A cubic loses a degree at each difference: four of them leave nothing.
    for (Integer i = 0; i < left; ++i) EXPECT_EQ(d[i], 0.0);

    Integer length = left;
    for (const Integer lag : {ns, ns, 1, 1}) {
        for (Integer i = length; i-- > 0;) d[i] = d[i + lag] - d[i];
        length += lag;
    }
    EXPECT_EQ(d, x);
}

TEST(Differencing, RefusesWhatLeavesNothing)
{
    const struct {
        Integer nx, nd, nds, ns, code, left;
    } cases[] = {
        {10, -1, 0, 0, XE_INT_ARG_LT, 77}, {10, 0, -1, 1, XE_INT_ARG_LT, 77},
        {10, 0, 0, -1, XE_INT_ARG_LT, 77}, {10, 0, 1, 0, XE_2_INT_ARG_CONS, 77},
        {10, 2, 2, 4, XE_2_INT_ARG_LE, 0}, {10, 0, 70000, 70000, XE_2_INT_ARG_LE, -2147483647 - 1},
        {10, 9, 0, 12, XE_NOERROR, 1},
    };
    const Vector x(10, 1.5);
    for (const auto& c : cases) {
        Vector d(10);
        Integer left = 77;
        ErrorRecord fail;
        g13aac(x.data(), c.nx, c.nd, c.nds, c.ns, d.data(), &left, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_EQ(left, c.left) << c.nd << ' ' << c.nds << ' ' << c.ns;
    }
}

// Against the plain sums in higher precision, for every number of lags around the groups that are computed together,
// and for so many that transforms find them.
// Microseconds since 1970 that vary by a few.
TEST(Autocorrelations, FollowSeriesOfAnyLevel)
{
    Vector x(100), r(5), high_r(5);
    for (Integer i = 0; i < 100; ++i) x[i] = (7 * i * i + i) % 11;
    double mean, variance, high_variance, statistic, high_statistic;
    ErrorRecord fail;
    g13abc(x.data(), 100, 5, &mean, &variance, r.data(), &statistic, &fail);
    for (double& value : x) value += 1.7e15;
    g13abc(x.data(), 100, 5, &mean, &high_variance, high_r.data(), &high_statistic, &fail);
    EXPECT_NEAR(high_variance, variance, 1e-12 * variance);
    EXPECT_NEAR(high_statistic, statistic, 1e-12 * statistic);
    for (int k = 0; k < 5; ++k) EXPECT_NEAR(high_r[k], r[k], 1e-13) << k;
}

TEST(Autocorrelations, AreTheirDefinition)
{
    const Integer n = 37;
    Vector x(n);
    for (Integer i = 0; i < n; ++i) x[i] = 1e6 + std::sin(0.7 * i) + 0.1 * (i % 5);
    const long double mean = std::accumulate(x.begin(), x.end(), 0.0L) / n;
    const auto product = [&](Integer lag) {
        long double sum = 0;
        for (Integer t = 0; t + lag < n; ++t) sum += (x[t] - mean) * (x[t + lag] - mean);
        return sum;
    };
    for (const Integer lags : {1, 7, 8, 9, 30, 36}) {
        Vector r(lags + 1, 99.0);
        double average = 0, variance = 0, statistic = 0;
        ErrorRecord fail;
        g13abc(x.data(), n, lags, &average, &variance, r.data(), &statistic, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(average, mean, 1e-9);
        EXPECT_NEAR(variance, product(0) / (n - 1), 1e-9);
        double squares = 0;
        for (Integer k = 1; k <= lags; ++k) {
            EXPECT_NEAR(r[k - 1], product(k) / product(0), 1e-8) << k;
            squares += r[k - 1] * r[k - 1];
        }
        EXPECT_NEAR(statistic, n * squares, 1e-12);
        EXPECT_EQ(r[lags], 99.0);
    }

    for (const Integer length : {201, 500, 999}) {
        Vector y(length), r(length);
        for (Integer i = 0; i < length; ++i) y[i] = std::ldexp(std::sin(0.01 * i * i) + i % 7, -600);
        double average = 0, variance = 0, statistic = 0;
        ErrorRecord fail;
        g13abc(y.data(), length, length - 1, &average, &variance, r.data(), &statistic, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        const long double centre = std::accumulate(y.begin(), y.end(), 0.0L) / length;
        const auto sum = [&](Integer lag) {
            long double all = 0;
            for (Integer t = 0; t + lag < length; ++t) all += (y[t] - centre) * (y[t + lag] - centre);
            return all;
        };
        for (Integer k = 1; k < length; ++k) EXPECT_NEAR(r[k - 1], sum(k) / sum(0), 1e-14) << length << ' ' << k;
    }

    double average = 0, variance = -1, statistic = -1, r = 5;
    ErrorRecord fail;
    // In a unit so large that only the last digits of 1 would be left, and in others in which no square is in range.
    for (const int exponent : {-70, -600, 600}) {
        Vector other = x;
        for (double& value : other) value = std::ldexp(value - 1e6, exponent);
        g13abc(other.data(), n, 1, &average, &variance, &r, &statistic, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(r, product(1) / product(0), 1e-8);
    }
    Vector unknown = x;
    unknown[3] = std::nan("");
    g13abc(unknown.data(), n, 1, &average, &variance, &r, &statistic, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARRAY_CONS) << fail.message;

    r = 5;
    const Vector constant(n, 0.1);
    g13abc(constant.data(), n, 1, &average, &variance, &r, &statistic, &fail);
    EXPECT_EQ(fail.code, XE_TIME_SERIES_IDEN);
    EXPECT_EQ(average, 0.1);
    EXPECT_EQ(variance, 0.0);
    EXPECT_EQ(statistic, 0.0);
    EXPECT_EQ(r, 5);
}

// An autoregression of order 3 has no partial autocorrelation beyond it, and its own coefficients are the prediction.
TEST(PartialAutocorrelations, FindAnAutoregression)
{
    const double phi[] = {0.6, -0.5, 0.3};
    // The first two autocorrelations solve the Yule-Walker equations, the others follow from them.
    const double r1 = (phi[0] + phi[1] * phi[2]) / (1 - phi[1] - phi[0] * phi[2] - phi[2] * phi[2]);
    Vector r = {r1, phi[0] * r1 + phi[1] + phi[2] * r1};
    r.push_back(phi[0] * r[1] + phi[1] * r[0] + phi[2]);
    while (r.size() < 8) r.push_back(phi[0] * r[r.size() - 1] + phi[1] * r[r.size() - 2] + phi[2] * r[r.size() - 3]);
    const double unexplained = 1 - phi[0] * r[0] - phi[1] * r[1] - phi[2] * r[2];

    Vector p(6), f(6), v(6);
    Integer order = -1;
    ErrorRecord fail;
    g13acc(r.data(), 8, 6, p.data(), f.data(), v.data(), &order, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_EQ(order, 6);
    EXPECT_EQ(p[0], r[0]);
    EXPECT_NEAR(p[1], (r[1] - r[0] * r[0]) / (1 - r[0] * r[0]), 1e-15);
    for (int k = 0; k < 6; ++k) {
        EXPECT_NEAR(v[k], k < 3 ? phi[k] : 0.0, 1e-14);
        if (k < 2) continue;
        EXPECT_NEAR(p[k], k == 2 ? phi[2] : 0.0, 1e-14);
        EXPECT_NEAR(f[k], unexplained, 1e-14);
    }
}

TEST(PartialAutocorrelations, EndWhereTheNumbersAreNoAutocorrelations)
{
    // With a third one as large as 0.99 no series can have the first two.
    const Vector r = {0.5, 0.1, 0.99, 0.2};
    Vector p(4, 9.0), f(4, 9.0), v(4, 9.0);
    Integer order = -1;
    ErrorRecord fail;
    g13acc(r.data(), 4, 4, p.data(), f.data(), v.data(), &order, &fail);
    EXPECT_EQ(fail.code, XE_CORR_NOT_POS_DEF);
    EXPECT_EQ(order, 2);
    EXPECT_EQ(v[1], p[1]);
    EXPECT_NEAR(v[0], 0.5 * (1 - p[1]), 1e-16);
    for (int k = 2; k < 4; ++k) EXPECT_EQ(std::fabs(p[k]) + std::fabs(f[k]) + std::fabs(v[k]), 0.0);

    for (const double first : {1.0, -1.5, std::nan("")}) {
        g13acc(&first, 1, 1, p.data(), f.data(), v.data(), &order, &fail);
        EXPECT_EQ(fail.code, XE_INVALID_AUTOCO_COEF);
        EXPECT_EQ(order, 0);
    }
}

}  // namespace
