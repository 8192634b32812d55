// Random series of a mixed process.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g05.h"

using xel::test::ErrorRecord;

namespace {

using Vector = std::vector<double>;

// Checks series drawn by g05hac for their mean and covariances, for continuing unchanged across
// calls, and for refusing unsuitable input. A Process holds the parameters, draws series with them
// and computes its theoretical covariances. The vector from record() carries the state from one
// draw to the next: a draw with start true sets it up, and later draws with start false must get
// the same vector and the same parameters.
struct Process {
    Vector phi, theta;
    double mean, variance;

    Integer p() const { return static_cast<Integer>(phi.size()); }
    Integer q() const { return static_cast<Integer>(theta.size()); }
    Vector record() const { return Vector(2 * p() + 2 * q() + 6 + std::max(p(), q() + 1)); }
    Integer draw(bool start, Integer n, double* w, Vector& r) const
    {
        ErrorRecord fail;
        g05hac(start, p(), q(), phi.data(), theta.data(), mean, variance, n, w, r.data(), &fail);
        return fail.code;
    }
    // From the series of the errors' weights, y_t = mean + e_t + psi_1 e_{t-1} + ...
    double covariance(int lag) const
    {
        // The slowest weights here shrink about like 0.9^k, so those beyond 2000 are far below
        // rounding error.
        Vector psi(2000);
        for (int k = 0; k < 2000; ++k) {
            // Theta enters with a minus sign: {0.6, -0.4} gives the weights 1, -0.6, 0.4, hence a
            // covariance at lag 1 of -0.6 - 0.24 = -0.84 times the variance.
            psi[k] = k == 0 ? 1.0 : k <= q() ? -theta[k - 1] : 0.0;
            for (int j = 1; j <= std::min(k, p()); ++j) psi[k] += phi[j - 1] * psi[k - j];
        }
        double sum = 0;
        for (int k = 0; k + lag < 2000; ++k) sum += psi[k] * psi[k + lag];
        return variance * sum;
    }
};

// The orders include none at all, either kind alone, and mixtures with p above q and q above p.
const Process processes[] = {
    {{}, {}, 1.0, 4.0},          {{}, {0.6, -0.4}, 0.0, 1.0},         {{0.5}, {}, -3.0, 0.75},
    {{1.2, -0.8}, {}, 0.0, 2.0}, {{0.4, -0.3, 0.5}, {0.7}, 5.0, 1.0}, {{0.9}, {-0.5, 0.3, 0.2}, 0.0, 0.1},
};

// The very first values already have the process's covariances, estimated here from many short series: six standard
// errors are allowed.
TEST(ArmaSeries, AreStationaryFromTheFirstValueOn)
{
    g05cbc(20);
    constexpr int length = 4, trials = 40000;
    for (const Process& process : processes) {
        double sums[length][length] = {}, mean[length] = {};
        Vector r = process.record();
        for (int i = 0; i < trials; ++i) {
            double w[length];
            ASSERT_EQ(process.draw(true, length, w, r), XE_NOERROR);
            for (int a = 0; a < length; ++a) {
                mean[a] += w[a] / trials;
                // The deviations are taken from the true mean, not the estimated one, so dividing
                // by trials gives no bias.
                for (int b = 0; b <= a; ++b) sums[a][b] += (w[a] - process.mean) * (w[b] - process.mean) / trials;
            }
        }
        const double whole = process.covariance(0);
        for (int a = 0; a < length; ++a) {
            EXPECT_NEAR(mean[a], process.mean, 6 * std::sqrt(whole / trials));
            // The variance of such an estimate is (c0^2 + ck^2) / trials, at most 2 c0^2 / trials.
            // With a variance of 4 and no coefficients the allowance is 24 * sqrt(2 / 40000),
            // about 0.17.
            for (int b = 0; b <= a; ++b)
                EXPECT_NEAR(sums[a][b], process.covariance(a - b), 6 * whole * std::sqrt(2.0 / trials))
                    << process.p() << ' ' << process.q() << ", values " << a << ' ' << b;
        }
    }
}

TEST(ArmaSeries, JoinTheirPieces)
{
    for (const Process& process : processes) {
        Vector whole(50), pieces(50), r = process.record();
        g05cbc(3);
        ASSERT_EQ(process.draw(true, 50, whole.data(), r), XE_NOERROR);
        // The same seed again, so the pieces of 1, 17 and 32 values must use up the random numbers
        // just as the whole series of 50 does.
        g05cbc(3);
        ASSERT_EQ(process.draw(true, 1, pieces.data(), r), XE_NOERROR);
        ASSERT_EQ(process.draw(false, 17, &pieces[1], r), XE_NOERROR);
        ASSERT_EQ(process.draw(false, 32, &pieces[18], r), XE_NOERROR);
        EXPECT_EQ(whole, pieces);
    }
}

TEST(ArmaSeries, RefuseAnotherRecordAndGrowingSeries)
{
    // Stationarity needs coefficients that add up to less than 1; these add up to 1, 1 and 1.6.
    for (const Vector& phi : {Vector{1.0}, Vector{0.5, 0.5}, Vector{2.5, -1.0, 0.1}}) {
        const Process growing{phi, {}, 0, 1};
        double w = 7;
        Vector r = growing.record();
        EXPECT_EQ(growing.draw(true, 1, &w, r), XE_STATIONARITY);
        EXPECT_EQ(w, 7);
    }

    const Process process{{0.5, 0.2}, {0.3}, 1.0, 2.0};
    double w = 0;
    Vector r = process.record();
    // A record of zeros has not been started, so there is nothing to continue.
    EXPECT_EQ(process.draw(false, 1, &w, r), XE_START_P_Q);
    ASSERT_EQ(process.draw(true, 1, &w, r), XE_NOERROR);
    // Each differs from process in one respect: the order p first, then a coefficient of either
    // kind, the mean and the variance.
    const struct {
        Process other;
        Integer code;
    } others[] = {
        {{{0.5}, {0.3}, 1.0, 2.0}, XE_START_P_Q},    {{{0.5, 0.1}, {0.3}, 1.0, 2.0}, XE_REF_VEC},
        {{{0.5, 0.2}, {0.4}, 1.0, 2.0}, XE_REF_VEC}, {{{0.5, 0.2}, {0.3}, 1.5, 2.0}, XE_REF_VEC},
        {{{0.5, 0.2}, {0.3}, 1.0, 2.5}, XE_REF_VEC},
    };
    for (const auto& x : others) EXPECT_EQ(x.other.draw(false, 1, &w, r), x.code);

    // The place of the newest value follows the ring, which lies between the work space and itself.
    const int place = 5;
    // 1 and 5 lie just outside the valid places 2 to 4, 1e300 fits no integer, and a NaN makes
    // ordered comparisons false.
    for (const double wrong : {1.0, 5.0, 1e300, std::nan("")}) {
        Vector damaged = r;
        ASSERT_TRUE(r[place] >= 2 && r[place] <= 4);
        damaged[place] = wrong;
        EXPECT_EQ(process.draw(false, 1, &w, damaged), XE_REF_VEC) << wrong;
    }
}

}  // namespace
