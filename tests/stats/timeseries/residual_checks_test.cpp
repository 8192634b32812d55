// The autocorrelations of residuals, with their errors.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g05.h"
#include "xel/internal/g13.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// Runs g13asc once, in the constructor, and keeps all it returns, the error included, so that a
// test can look at results and failures alike. The tests rebuild the errors of the
// autocorrelations from closed formulas, compare the worker that prints with this function, and go
// through models that must be refused. The numbers start at -1, which no statistic, probability or
// count of degrees of freedom can be, so a value left unset shows.
struct Check {
    Vector r, rcm;
    double chi = -1, siglev = -1;
    Integer df = -1;
    ErrorRecord fail;

    Check(const Xel_ArimaOrders& orders, const Vector& parameters, Integer m, const Vector& residuals)
        : r(m), rcm(m * m)
    {
        g13asc(&orders, static_cast<Integer>(residuals.size()), residuals.data(), m, parameters.data(),
               static_cast<Integer>(parameters.size()), r.data(), rcm.data(), m, &chi, &df, &siglev, &fail);
    }
};

// The seed is set on each call, so equal lengths give equal series whatever was drawn before.
Vector noise(Integer n)
{
    Vector x(n);
    g05cbc(4);
    g05fdc(0.0, 1.0, n, x.data());
    return x;
}

// With one parameter the covariance of lags i and j is (1 - s_i s_j / sum of s_k^2) / n, where s are the parameter's
// powers.
TEST(ResidualChecks, KnowTheErrorsForOneParameter)
{
    const Integer n = 50, m = 3, season = 2;
    const Vector residuals = noise(n);
    const double c = -0.7;
    const struct {
        // powers[0] belongs to lag 1. With a season of 2 the parameter acts at lags 2 and 4 only,
        // hence the zeros between. Two of the models have a difference as well, which mustn't
        // change the errors.
        Xel_ArimaOrders orders;
        Integer lags;
        Vector powers;
    } cases[] = {
        {{1, 0, 0, 0, 0, 0, 0}, m, {1, c, c * c}},
        {{0, 1, 1, 0, 0, 0, 0}, m, {1, c, c * c}},
        {{0, 0, 0, 1, 1, 0, season}, 5, {0, 1, 0, c, 0}},
        {{0, 0, 0, 0, 0, 1, season}, 5, {0, 1, 0, c, 0}},
    };
    for (const auto& x : cases) {
        const Check check(x.orders, {c}, x.lags, residuals);
        ASSERT_EQ(check.fail.code, XE_NOERROR) << check.fail.message;
        double squares = 0, chi = 0;
        for (const double power : x.powers) squares += power * power;
        // For c = -0.7 the squares sum to 1 + 0.49 + 0.2401 = 1.7301, so lag 1 has the variance (1
        // - 1 / 1.7301) / 50 = 0.00844 and the error 0.0919.
        const auto covariance = [&](Integer i, Integer j) {
            return ((i == j) - x.powers[i] * x.powers[j] / squares) / n;
        };
        for (Integer i = 0; i < x.lags; ++i) {
            // This is the Ljung-Box sum; lag i + 1 is divided by n - (i + 1).
            chi += n * (n + 2.0) * check.r[i] * check.r[i] / (n - i - 1);
            // The diagonal of rcm holds standard errors, and all beside it correlations, not
            // covariances.
            for (Integer j = 0; j < x.lags; ++j)
                EXPECT_NEAR(check.rcm[i * x.lags + j],
                            i == j ? std::sqrt(covariance(i, i))
                                   : covariance(i, j) / std::sqrt(covariance(i, i) * covariance(j, j)),
                            1e-14)
                    << i << ' ' << j;
        }
        EXPECT_NEAR(check.chi, chi, 1e-12);
        EXPECT_EQ(check.df, x.lags - 1);
        // For even degrees of freedom the tail of chi-square is elementary. Three lags leave 2 and
        // five leave 4, as one parameter is taken off.
        EXPECT_NEAR(check.siglev, check.df == 2 ? std::exp(-chi / 2) : (1 + chi / 2) * std::exp(-chi / 2), 1e-14);
    }
}

// Each model has the factor 1 - 0.6 B, or one with the same season, on both sides, beside others.
TEST(ResidualChecks, FindFactorsThatCancel)
{
    const Vector residuals = noise(100);
    // (1 - 0.6 B)(1 - 0.9 B) = 1 - 1.5 B + 0.54 B^2, which makes the parameters 1.5 and -0.54.
    const struct {
        Xel_ArimaOrders orders;
        Vector parameters;
    } cases[] = {
        {{1, 0, 1, 0, 0, 0, 0}, {0.6, 0.6}},
        {{2, 0, 1, 0, 0, 0, 0}, {0.6 + 0.9, -0.6 * 0.9, 0.6}},
        {{2, 0, 2, 0, 0, 0, 0}, {0.6 - 0.3, 0.6 * 0.3, 0.6 + 0.95, -0.6 * 0.95}},
        {{0, 0, 0, 1, 0, 1, 4}, {0.4, 0.4}},
    };
    for (const auto& x : cases) {
        const Check check(x.orders, x.parameters, 20, residuals);
        EXPECT_EQ(check.fail.code, XE_G13AS_FACT) << check.fail.message;
        // With a common factor the errors fall back to those of white noise: 1 / sqrt(100) on the
        // diagonal and no correlation.
        for (Integer i = 0; i < 20; ++i)
            for (Integer j = 0; j < 20; ++j) EXPECT_EQ(check.rcm[i * 20 + j], i == j ? 0.1 : 0.0);
        // A change of 0.001 in one parameter is enough to part the factors.
        Vector nearly = x.parameters;
        nearly[0] += 1e-3;
        EXPECT_EQ(Check(x.orders, nearly, 20, residuals).fail.code, XE_NOERROR);
    }
}

// The worker finds the same and prints it, seven lags at a time.
TEST(ResidualChecks, PrintTheirReport)
{
    const Integer n = 60, m = 9, mr[] = {1, 0, 0, 0, 0, 1, 4};
    const Vector residuals = noise(n), par = {0.5, 0.3};
    const Check check({1, 0, 0, 0, 0, 1, 4}, par, m, residuals);
    // The workspace has (2 + 9 + 1) * 2 + 4 + 9 = 37 elements, the least that is accepted: the
    // last run offers 36 and fails.
    Vector r(m), rcm(m * m), work((2 + m + 1) * 2 + 4 + m);
    double chi = 0, siglev = 0;
    Integer df = 0, iw = 0, ifail = 1;
    const auto run = [&](Integer lwork) {
        ifail = 1;
        g13asf_f(n, residuals.data(), mr, m, par.data(), 2, 1, r.data(), rcm.data(), m, &chi, &df, &siglev, &iw, 1,
                 work.data(), lwork, &ifail);
    };
    testing::internal::CaptureStdout();
    run(static_cast<Integer>(work.size()));
    // The capture ends before any expectation, so that their messages don't land in the captured
    // text.
    const std::string text = testing::internal::GetCapturedStdout();
    EXPECT_EQ(ifail, 0);
    EXPECT_EQ(r, check.r);
    EXPECT_EQ(rcm, check.rcm);
    EXPECT_EQ(siglev, check.siglev);
    // Nine lags make a block of seven and one of two, and less two parameters they leave 7 degrees
    // of freedom.
    for (const char* part :
         {" LAG  K        1      2      3      4      5      6      7\n", " LAG  K        8      9\n",
          " (BASED ON   7 DEGREES OF FREEDOM)\n", " VALUE OF IFAIL PARAMETER ON EXIT FROM G13ASF =   0\n"})
        EXPECT_NE(text.find(part), std::string::npos) << part << "\n" << text;
    run(static_cast<Integer>(work.size()) - 1);
    EXPECT_EQ(ifail, 1);
}

TEST(ResidualChecks, RefuseWhatIsNoModel)
{
    const Vector residuals = noise(30), constant(30, 2.0);
    // A parameter of 1 in size is refused while 0.999 passes, and 0.5 with 0.6 fails because they
    // add up to more than 1. The orders -1 and 2 add up to the one parameter given, so the sign
    // itself must be looked at. The number of lags must exceed the number of parameters and stay
    // below n, hence 1 and 30.
    const struct {
        Xel_ArimaOrders orders;
        Vector parameters;
        Integer m, code;
    } cases[] = {
        {{1, 0, 0, 0, 0, 0, 0}, {1.0}, 5, XE_G13AS_AR},         {{0, 0, 1, 0, 0, 0, 0}, {-1.0}, 5, XE_G13AS_AR},
        {{0, 0, 1, 0, 0, 0, 0}, {0.999}, 5, XE_NOERROR},        {{2, 0, 0, 0, 0, 0, 0}, {0.5, 0.6}, 5, XE_G13AS_AR},
        {{0, 0, 0, 1, 0, 0, 3}, {1.1}, 5, XE_G13AS_AR},         {{1, 0, 0, 0, 0, 0, 0}, {0.0}, 5, XE_G13AS_DIAG},
        {{1, 0, 0, 1, 0, 0, 0}, {0.5, 0.5}, 5, XE_ARIMA_INPUT}, {{-1, 0, 2, 0, 0, 0, 0}, {0.5}, 5, XE_ARIMA_INPUT},
        {{1, 0, 1, 0, 0, 0, 0}, {0.5}, 5, XE_INPUT_NARMA},      {{1, 0, 0, 0, 0, 0, 0}, {0.5}, 1, XE_INT_3},
        {{1, 0, 0, 0, 0, 0, 0}, {0.5}, 30, XE_INT_3},
    };
    for (const auto& x : cases) {
        const Check check(x.orders, x.parameters, x.m, residuals);
        EXPECT_EQ(check.fail.code, x.code) << check.fail.message;
    }
    // Constant residuals have no variance to divide by. The results are still set, to zeros and a
    // significance of 1.
    const Check check({1, 0, 0, 0, 0, 0, 0}, {0.5}, 5, constant);
    EXPECT_EQ(check.fail.code, XE_G13AS_ZERO_VAR);
    EXPECT_EQ(check.r, Vector(5));
    EXPECT_EQ(check.chi, 0.0);
    EXPECT_EQ(check.siglev, 1.0);
}

}  // namespace
