// Series of changing variance: what is drawn, and what is expected of it.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g05.h"
#include "xel/g13.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// Draws series from three generators and checks every value and variance against a recursion
// written out here, then holds the matching forecasters against the mean of many continuations. A
// row pairs a generator with its forecaster and with the term that one past shock e adds to the
// variance, so that the tests can run one loop over all three. The generators share one random
// stream, which g05cbc seeds, so a test that replays draws must seed it again first.
struct Kind {
    decltype(&g05hkc) draw;
    decltype(&g13fbc) forecast;
    double (*term)(double alpha, double gamma, double e);
};
const Kind kinds[] = {
    {g05hkc, g13fbc, [](double alpha, double gamma, double e) { return alpha * std::pow(e + gamma, 2); }},
    {g05hlc, g13fdc,
     [](double alpha, double gamma, double e) { return alpha * std::pow(std::fabs(e) + gamma * e, 2); }},
    {g05hmc, g13ffc, [](double alpha, double gamma, double e) { return (e < 0 ? alpha + gamma : alpha) * e * e; }},
};

// p counts earlier variances and q earlier shocks. The saved state is two runs of kept = 1 + 2 + 1
// = 4 numbers.
constexpr Integer p = 1, q = 2, kept = p + q + 1;
// The constant comes first, then the q factors of the shocks, nearest first, then the p factors of
// the variances.
const double theta[] = {0.2, 0.15, 0.1, 0.4}, gamma_ = 0.3;

// Each variance is the sum that the values before it make, over the joints between pieces too.
TEST(ChangingVariance, FollowsThePast)
{
    for (const Kind& kind : kinds) {
        constexpr Integer pieces = 3, length = 9;
        // The 99s would show in the variances if the first call read the state.
        Vector series(pieces * length), variances(pieces * length), state(2 * kept, 99.0);
        g05cbc(5);
        for (Integer i = 0; i < pieces; ++i) {
            ErrorRecord fail;
            // Later pieces must find the past in state: at t = 9 the sum needs the values at 8 and
            // 7, which the piece before drew.
            kind.draw(length, p, q, theta, gamma_, &variances[i * length], &series[i * length],
                      i == 0 ? Xel_Garch_Fcall_True : Xel_Garch_Fcall_False, state.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        }
        // Before the start a shock counts as 0 and a variance as theta[0]. The second and third
        // kinds so begin with 0.2 + 0.4 * 0.2 = 0.28; the first adds (0.15 + 0.1) * 0.3 * 0.3 =
        // 0.0225.
        const auto shock = [&](Integer t) { return t < 0 ? 0.0 : series[t]; };
        // The same seed replays the deviates, one for each value in order. The exact comparison
        // below holds only while nothing else in the loop draws.
        g05cbc(5);
        for (Integer t = 0; t < pieces * length; ++t) {
            const double right = theta[0] + kind.term(theta[1], gamma_, shock(t - 1)) +
                                 kind.term(theta[2], gamma_, shock(t - 2)) +
                                 theta[3] * (t < 1 ? theta[0] : variances[t - 1]);
            EXPECT_NEAR(variances[t], right, 1e-15) << t;
            EXPECT_EQ(series[t], g05ddc(0.0, std::sqrt(variances[t])));
        }
        // The state runs backwards in time: state[0] is the last value and state[4] the last
        // variance.
        for (Integer i = 0; i < kept; ++i) {
            EXPECT_EQ(state[i], series[pieces * length - 1 - i]);
            EXPECT_EQ(state[kept + i], variances[pieces * length - 1 - i]);
        }
    }
}

// The forecasts are the mean of what really comes next, in many continuations of one series.
TEST(ChangingVariance, IsForecastWithoutBias)
{
    for (const Kind& kind : kinds) {
        constexpr Integer length = 12, steps = 6, trials = 100000;
        Vector series(length), variances(length), state(2 * kept), forecasts(steps);
        ErrorRecord fail;
        g05cbc(8);
        kind.draw(length, p, q, theta, gamma_, variances.data(), series.data(), Xel_Garch_Fcall_True, state.data(),
                  &fail);
        kind.forecast(length, steps, p, q, theta, gamma_, forecasts.data(), variances.data(), series.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

        Vector sums(steps), squares(steps), next(steps), values(steps);
        for (Integer i = 0; i < trials; ++i) {
            // A draw moves the state on, so each trial gets a copy of the same past. The stream
            // isn't seeded again, which makes the trials differ.
            Vector start = state;
            kind.draw(steps, p, q, theta, gamma_, next.data(), values.data(), Xel_Garch_Fcall_False, start.data(),
                      &fail);
            for (Integer k = 0; k < steps; ++k) {
                sums[k] += next[k];
                squares[k] += next[k] * next[k];
            }
        }
        for (Integer k = 0; k < steps; ++k) {
            // Rounding could push the difference below 0, hence the maximum. The first step
            // follows from the past alone, so its variance is about 0 and 1e-12 is what remains of
            // the tolerance.
            const double mean = sums[k] / trials, variance = std::max(0.0, squares[k] / trials - mean * mean);
            EXPECT_NEAR(forecasts[k], mean, 5 * std::sqrt(variance / trials) + 1e-12) << k;
        }
    }
    // In the long run the variance is alpha_0 / (1 - alpha - gamma / 2 - beta).
    const double slow[] = {0.1, 0.05, 0.8}, one = 1.0;
    Vector forecasts(1000);
    ErrorRecord fail;
    // The first step is 0.1 + 0.05 + 0.8 = 0.95, without gamma as the shock is positive. Later
    // steps close 5 % of the gap to 0.1 / 0.05 = 2.
    g13ffc(1, 1000, 1, 1, slow, 0.2, forecasts.data(), &one, &one, &fail);
    EXPECT_NEAR(forecasts[0], 0.95, 1e-15);
    EXPECT_NEAR(forecasts[999], 2.0, 1e-10);
}

TEST(ChangingVariance, RefusesShortSeriesAndNegativeTerms)
{
    double results[3][8];
    ErrorRecord fail;
    for (const Kind& kind : kinds) {
        kind.draw(kept - 1, p, q, theta, gamma_, results[0], results[1], Xel_Garch_Fcall_True, results[2], &fail);
        EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
        kind.forecast(q - 1, 1, p, q, theta, gamma_, results[0], results[1], results[2], &fail);
        EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
    }
    // A sum alpha + gamma of exactly 0 is still allowed; with -0.11 the second one is -0.01.
    g05hmc(kept, p, q, theta, -theta[2], results[0], results[1], Xel_Garch_Fcall_True, results[2], &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    g05hmc(kept, p, q, theta, -0.11, results[0], results[1], Xel_Garch_Fcall_True, results[2], &fail);
    EXPECT_EQ(fail.code, XE_BAD_PARAM);
}

// Neither a series nor a forecast has a variance that isn't positive, or one out of range.
TEST(ChangingVariance, EndsWhereThereIsNone)
{
    const double falling[] = {0.5, -0.2, 0.3}, growing[] = {0.5, 3.0, 1.0}, slow[] = {0.5, 1e-200, 0.3};
    const double one = 1.0, eight = 8.0, large = 1e200, unknown = std::nan("");
    for (const Kind& kind : kinds) {
        Vector series(6000), variances(6000), state(6);
        const auto draw = [&](Integer n, const double* coefficients) {
            ErrorRecord fail;
            g05cbc(5);
            kind.draw(n, 1, 1, coefficients, 0.3, variances.data(), series.data(), Xel_Garch_Fcall_True, state.data(),
                      &fail);
            return fail.code;
        };
        EXPECT_EQ(draw(400, falling), XE_BAD_PARAM);
        EXPECT_EQ(draw(6000, growing), XE_OVERFLOW_LIKELY);

        double forecast = 0.0;
        // With gamma 0 all three terms are alpha * e * e. A shock of 8 gives 0.5 - 0.2 * 64 + 0.3
        // = -12 for the falling coefficients.
        const auto code = [&](const double* coefficients, const double& shock) {
            ErrorRecord fail;
            kind.forecast(1, 1, 1, 1, coefficients, 0.0, &forecast, &one, &shock, &fail);
            return fail.code;
        };
        EXPECT_EQ(code(falling, eight), XE_BAD_PARAM);
        EXPECT_EQ(code(growing, large), XE_OVERFLOW_LIKELY);
        EXPECT_EQ(code(slow, unknown), XE_REAL_ARRAY_CONS);
        // The square alone is out of range, its term isn't.
        EXPECT_EQ(code(slow, large), XE_NOERROR);
        EXPECT_NEAR(forecast / 1e200, 1.0, 1e-14);
    }
}

}  // namespace
