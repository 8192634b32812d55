// Robust regression and robust covariances.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/temporary_file.hpp"
#include "xel/g02.h"
#include "xel/internal/g02.h"
#include "xel/internal/g07.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// Runs g02hac once in its constructor and keeps what it returns, so a test can state a fit in one
// expression and read the results as members. Errors land in fail instead of ending the test, so
// callers must look at fail.code before they rely on the numbers.
struct Fit {
    Vector theta, c, residuals, wt, info;
    // Goes into g02hac as the starting scale and comes back as the estimate.
    double sigma = 1.0;
    ErrorRecord fail;

    // The vectors get their sizes from x: c is a full square matrix stored by rows with x.columns
    // as its row length. A nonempty start must have one value for each column of x, because it
    // replaces theta as a whole; without it theta starts at zeros.
    Fit(Xel_RegType type, Xel_PsiFun psi, Xel_SigmaEst scale, Xel_CovMatEst covariances, const Matrix<double>& x,
        const Vector& y, const std::string& file = {}, Vector start = {})
        : theta(x.columns), c(x.columns * x.columns), residuals(x.rows), wt(x.rows), info(4)
    {
        // These corners go to g02hac for the Hampel function; the other functions get a null
        // pointer in their place.
        const double h[] = {1.5, 3.0, 4.5};
        if (!start.empty()) theta = start;
        // The bound of the Huber function is 1.345, and several tests below rebuild the equations
        // with this number, so both must change together. The same holds for 2.5, 1.5, 1e-10 and
        // 500, which the stage by stage test repeats. Monitoring is switched on by giving a file
        // name.
        g02hac(type, psi, scale, covariances, x.rows, x.columns, x.elements.data(), x.columns, y.data(), 1.345,
               psi == Xel_HampelFun ? h : nullptr, type == Xel_SchweppeReg ? 2.5 : 6.0, 1.5, theta.data(), &sigma,
               c.data(), x.columns, residuals.data(), wt.data(), 1e-10, 500, file.empty() ? 0 : 3, file.c_str(),
               info.data(), &fail);
    }
};

// A constant and two variables; truth is 1, 2, 3.
struct Sample {
    Matrix<double> x;
    Vector y;

    explicit Sample(Integer n) : x(n, 3), y(n)
    {
        // The first two columns become the variables and the third the error, which 0.1 scales
        // down in the responses.
        const Matrix<double> random = random_matrix<double>(n, 3);
        for (Integer i = 0; i < n; ++i) {
            x(i, 0) = 1.0;
            x(i, 1) = random(i, 0);
            x(i, 2) = random(i, 1);
            y[i] = 1.0 + 2.0 * x(i, 1) + 3.0 * x(i, 2) + 0.1 * random(i, 2);
        }
    }
};

// The largest absolute error among the three coefficients. It expects the coefficients in the
// order of the columns of Sample.
double distance_from_truth(const Vector& theta)
{
    return std::max({std::fabs(theta[0] - 1.0), std::fabs(theta[1] - 2.0), std::fabs(theta[2] - 3.0)});
}

}  // namespace

// The equations that define the estimates hold for every type: the influences of the residuals balance, and the scale
// is the median of their sizes.
TEST(RobustRegression, SolvesItsEquations)
{
    // An odd number gives the median one middle element, at index 50 once 101 sizes are in order.
    const Integer n = 101;
    Sample sample(n);
    // Rows 0, 6, ..., 96 get wrong responses and rows 1, 10, ..., 100 get far-out variables. No
    // row gets both, since the first indices are multiples of 3 and the others leave a remainder
    // of 1. The responses stay as they were when the variables are stretched, so those rows no
    // longer follow the true line.
    for (Integer i = 0; i < n; i += 6) sample.y[i] += 5.0;
    for (Integer i = 1; i < n; i += 9) sample.x(i, 1) *= 20.0;
    for (const Xel_RegType type : {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg}) {
        SCOPED_TRACE(type);
        // Copies taken before the fit show afterwards that the caller's data were left unchanged.
        const Matrix<double> x = sample.x;
        const Vector y = sample.y;
        const Fit fit(type, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, sample.x, sample.y);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_TRUE(x.elements == sample.x.elements && y == sample.y);

        Vector sizes(n), balance(3);
        double share = 0.0;
        for (Integer i = 0; i < n; ++i) {
            // The Schweppe type divides the residual by its weight as well as by sigma and
            // multiplies by the weight outside, so an influence ends at 1.345 * w. The other types
            // are bounded first and weighted afterwards.
            const double w = fit.wt[i], scale = fit.sigma * (type == Xel_SchweppeReg ? w : 1.0);
            const double influence = w * std::clamp(fit.residuals[i] / scale, -1.345, 1.345);
            // At the solution these sums vanish for each column, which is the robust form of the
            // normal equations.
            for (Integer j = 0; j < 3; ++j) balance[j] += influence * x(i, j);
            // The Mallows type measures its scale from residuals multiplied by the root of the
            // weight. The constant in info[0] must allow for that, hence the division by root in
            // the share below.
            const double root = type == Xel_MallowsReg ? std::sqrt(w) : 1.0;
            sizes[i] = root * std::fabs(fit.residuals[i]);
            // A standard normal error lies within b of 0 with probability erf(b / sqrt(2)). The
            // mean over the rows must be one half; with each root at 1 the constant would be about
            // 0.6745.
            share += std::erf(fit.info[0] / root / std::sqrt(2.0)) / n;
        }
        for (const double sum : balance) EXPECT_NEAR(sum, 0.0, 1e-6);
        // Puts just the middle element in its place, which is enough for a median.
        std::nth_element(sizes.begin(), sizes.begin() + n / 2, sizes.end());
        EXPECT_NEAR(sizes[n / 2] / fit.info[0], fit.sigma, 1e-9);
        EXPECT_NEAR(share, 0.5, 1e-9);  // of normal errors below the constant
    }
}

TEST(RobustRegression, IsTheClassicalOneWithoutBounds)
{
    const Sample sample(30);
    const Fit fit(Xel_HuberReg, Xel_Lsq, Xel_SigmaChi, Xel_CovMatAve, sample.x, sample.y);
    ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
    const Integer all[] = {1, 1, 1};
    double rss, df;
    Vector b(3), se(3), cov(6), res(30), h(30), q(120), p(15), work(19);
    Boolean svd;
    Integer rank;
    ErrorRecord fail;
    // The constant is already column 0 of x, so the classical regression is told to add no mean of
    // its own. The array q holds 30 rows of 4.
    g02dac(Xel_MeanZero, 30, sample.x.elements.data(), 3, 3, all, 3, sample.y.data(), nullptr, &rss, &df, b.data(),
           se.data(), cov.data(), res.data(), h.data(), q.data(), 4, &svd, &rank, p.data(), 1e-12, work.data(), &fail);
    EXPECT_NEAR(fit.sigma, std::sqrt(rss / df), 1e-12);
    for (Integer i = 0; i < 3; ++i) {
        EXPECT_NEAR(fit.theta[i], b[i], 1e-12);
        // The diagonal of the 3 by 3 matrix sits at indices 0, 4 and 8 and holds standard errors,
        // not variances.
        EXPECT_NEAR(fit.c[4 * i], se[i], 1e-12);
        for (Integer j = 0; j < i; ++j) {
            // Covariances lie below the diagonal and correlations above it. For i = 2 and j = 1
            // the covariance is c[7], the correlation c[5], and the packed classical matrix has
            // the pair at cov[4].
            EXPECT_NEAR(fit.c[i * 3 + j], cov[i * (i + 1) / 2 + j], 1e-14);
            EXPECT_NEAR(fit.c[j * 3 + i], cov[i * (i + 1) / 2 + j] / se[i] / se[j], 1e-12);
        }
    }
}

TEST(RobustRegression, UnitsOfTheVariablesDoNotMatter)
{
    const Sample plain(60);
    Sample other = plain;  // the first variable is a time since 1970 now, the second a capacitance in farads
    for (Integer i = 0; i < 60; ++i) {
        // A variable stretched by 1e3 has its coefficient and standard error divided by 1e3, and
        // the checks below multiply this back. The shift by 1.7e9 goes into the coefficient of the
        // constant, which is therefore not compared.
        other.x(i, 1) = 1.7e9 + 1e3 * plain.x(i, 1);
        other.x(i, 2) = 1e-12 * plain.x(i, 2);
    }
    for (const Xel_RegType type : {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg}) {
        const auto fit = [&](const Sample& s) {
            return Fit(type, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, s.x, s.y);
        };
        const Fit expected = fit(plain), found = fit(other);
        ASSERT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(1e3 * found.theta[1], expected.theta[1], 1e-6) << type;
        EXPECT_NEAR(1e-12 * found.theta[2], expected.theta[2], 1e-6) << type;
        EXPECT_NEAR(1e3 * found.c[4], expected.c[4], 1e-6 * expected.c[4]) << type;
        EXPECT_NEAR(1e-12 * found.c[8], expected.c[8], 1e-6 * expected.c[8]) << type;
    }
}

// Two clocks that differ by some microseconds, in seconds since 1970.
TEST(RobustRegression, KeepsSmallErrorsBesideLargeNumbers)
{
    const Integer n = 60;
    const double start = 1.7e9;
    const Matrix<double> random = random_matrix<double>(n, 1);
    Matrix<double> x(n, 2);
    Vector y(n);
    for (Integer i = 0; i < n; ++i) {
        x(i, 0) = 1.0;
        x(i, 1) = start + 10.0 * i;
        // Doubles near 1.7e9 are about 2.4e-7 apart, so errors of 2e-5 cover some 80 steps. They
        // survive in y, but a fit that squares such numbers directly would lose them.
        y[i] = x(i, 1) + 2e-5 * random(i, 0);
    }
    Matrix<double> since_start = x;
    Vector y_since_start = y;
    for (Integer i = 0; i < n; ++i) {
        // Subtracting start is exact for numbers this close to it, so both data sets carry the
        // same rounded errors and a difference in the results comes from the fit.
        since_start(i, 1) -= start;
        y_since_start[i] -= start;
    }
    for (const Xel_RegType type : {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg}) {
        const Fit expected(type, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, since_start, y_since_start);
        const Fit found(type, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, x, y);
        ASSERT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.sigma / expected.sigma, 1.0, 0.05) << type;
        // The slopes may differ by a tenth of a standard error; c[3] is the last diagonal element
        // of the 2 by 2 matrix.
        EXPECT_NEAR(found.theta[1], expected.theta[1], 0.1 * expected.c[3]) << type;
        EXPECT_NEAR(found.c[3] / expected.c[3], 1.0, 0.1) << type;
    }
}

// With a constant, the rows have the same distances wherever the variables lie.
TEST(RobustRegression, WeighsManyVariablesFarFromZero)
{
    const Integer n = 200, m = 20;
    Matrix<double> x = random_matrix<double>(n, m);
    for (Integer i = 0; i < n; ++i) x(i, 0) = 1.0;
    // Adding 20 to a variable equals adding 20 times the constant column, so far is a linear
    // transformation of x. Weights that depend on distances free of the choice of coordinates must
    // agree row by row.
    Matrix<double> far = x;
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 1; j < m; ++j) far(i, j) += 20.0;
    for (const Integer type : {-1, 1}) {
        const auto weights = [&](const Matrix<double>& rows) {
            Vector wt(n);
            Integer steps, result;
            g02hay(type, n, m, rows.elements.data(), m, m * (m + 1) / 2, type < 0 ? 30.0 : 7.0, wt.data(), 100, 0,
                   nullptr, 1e-10, &steps, nullptr, nullptr, nullptr, &result);
            // An ASSERT would return from the function without a value, which a lambda that
            // returns a vector cannot do.
            EXPECT_EQ(result, 0) << type;
            return wt;
        };
        const Vector expected = weights(x), found = weights(far);
        for (Integer i = 0; i < n; ++i) EXPECT_NEAR(found[i], expected[i], 1e-8);
    }
}

TEST(RobustRegression, IsHardlyMovedByPlantedOutliers)
{
    const Integer n = 200;
    Sample wrong_responses(n), wrong_variables(n);
    // One response in five is replaced, by values from 50 to 245.
    for (Integer i = 0; i < n; i += 5) wrong_responses.y[i] = 50.0 + i;
    // Ten rows, one in twenty, are moved far out and given a response of -100, where the true line
    // would give about 61 plus the part of the second variable.
    for (Integer i = 0; i < n; i += 20) {
        wrong_variables.x(i, 1) = 30.0;
        wrong_variables.y[i] = -100.0;
    }
    const auto distance = [](Xel_RegType type, Xel_PsiFun psi, Xel_CovMatEst covariances, const Sample& sample) {
        const Fit fit(type, psi, Xel_SigmaRes, covariances, sample.x, sample.y);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        // Outliers must not inflate the standard errors either; these are the diagonal elements of
        // c.
        for (Integer j = 0; j < 3; ++j) EXPECT_TRUE(fit.c[4 * j] > 0.0 && fit.c[4 * j] < 0.2);
        return distance_from_truth(fit.theta);
    };
    EXPECT_LE(distance(Xel_HuberReg, Xel_HuberFun, Xel_CovMatAve, wrong_responses), 0.1);
    for (const Xel_CovMatEst covariances : {Xel_CovMatAve, Xel_CovMatObs}) {
        EXPECT_LE(distance(Xel_MallowsReg, Xel_HuberFun, covariances, wrong_responses), 0.1);
        EXPECT_LE(distance(Xel_SchweppeReg, Xel_HuberFun, covariances, wrong_variables), 0.15);
    }
    // Those that leave out what is far away go on from a good start.
    for (const Xel_PsiFun psi : {Xel_HampelFun, Xel_AndrewFun, Xel_TukeyFun}) {
        // Functions that fall back to 0 can have several solutions, so the start matters. It is
        // 0.1 off in each coefficient while the result must be within 0.03, so an untouched start
        // would fail.
        Fit fit(Xel_HuberReg, psi, Xel_SigmaConst, Xel_CovMatAve, wrong_variables.x, wrong_variables.y, {},
                {1.1, 2.1, 2.9});
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_LE(distance_from_truth(fit.theta), 0.03);
    }
    // Least squares on the same data must go wrong by at least 2, which shows that the planted
    // rows are harmful enough to make the checks above mean something.
    EXPECT_GE(distance_from_truth(
                  Fit(Xel_HuberReg, Xel_Lsq, Xel_SigmaRes, Xel_CovMatAve, wrong_variables.x, wrong_variables.y).theta),
              2.0);
}

// With the rows a (1, 1) and a (1, -1) both estimates have the same one, and no covariance.
TEST(RobustRegression, HasStandardErrors)
{
    const Integer n = 12;
    Matrix<double> x(n, 2);
    const Vector y{3, -1, 4, 1, -5, 9, 2, -6, 5, 3, 15, -8};
    // Ten rows have a = 1 and two have a = 4, with the signs alternating. The squares sum to 42 in
    // both columns and the cross products cancel, so the matrices involved are multiples of the
    // unit matrix and the covariance reduces to one number.
    for (Integer i = 0; i < n; ++i) x(i, 0) = i < 10 ? 1.0 : 4.0, x(i, 1) = i % 2 == 0 ? x(i, 0) : -x(i, 0);
    for (const Xel_RegType type : {Xel_HuberReg, Xel_MallowsReg, Xel_SchweppeReg}) {
        const Fit fit(type, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, x, y);
        ASSERT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        double slope = 0.0, variance = 0.0, squares = 0.0;  // of the equations that theta solves
        for (Integer i = 0; i < n; ++i) {
            const double w = fit.wt[i], own = type == Xel_SchweppeReg ? w : 1.0, square = x(i, 0) * x(i, 0);
            squares += square;
            // Each row is paired with the residuals of all rows, because the averaged covariance
            // takes the mean over them for each weight instead of using the row's own residual.
            for (const double residual : fit.residuals) {
                const double influence = w * std::clamp(residual / (own * fit.sigma), -1.345, 1.345);
                // The derivative of the influence is w / own inside the bounds and 0 outside them,
                // where the clamped value has reached 1.345 * w.
                slope += std::fabs(influence) < 1.345 * w ? w / own * square / n : 0.0;
                variance += influence * influence * square / n;
            }
        }
        double error = fit.sigma * std::sqrt(variance) / slope;
        // The Huber type has a correction for small samples with two coefficients. With weights of
        // 1, squares / slope is the inverse of the share of residuals inside the bounds: for 9 of
        // 12 the last factor is 1 + 2/12 * (12/9 - 1), about 1.056, and the root is about 1.095.
        if (type == Xel_HuberReg) error *= std::sqrt(n / (n - 2.0)) * (1.0 + 2.0 / n * (squares / slope - 1.0));
        EXPECT_NEAR(fit.c[0], error, 1e-12) << type;
        EXPECT_NEAR(fit.c[3], error, 1e-12) << type;
        EXPECT_NEAR(fit.c[2], 0.0, 1e-12) << type;
    }
}

// Averages over all residuals for each weight, also where residuals are 0, equal, or at the corners of psi.
TEST(RobustRegression, AveragesTheInfluencesOfAllResiduals)
{
    const Integer n = 9;
    // A weight of 2 with sigma 0.5 divides by 1, so residuals of 1 and 2 fall exactly on c = h1
    // and h2. A weight of 1 doubles them, so 2 falls on h3.
    const Vector x{1, 2, -1, 3, 1, -2, 1, 4, 1}, weights{1, 2, 0.5, 1, 4, 0.25, 1, 3, 100};
    for (Integer psi = 0; psi < 5; ++psi) {
        Vector residuals{0, 1, -1, 2, 1, -3, 0.25, 7, -0.5};
        const double c = 1.0, h1 = 1.0, h2 = 2.0, h3 = 4.0, sigma = 0.5;
        double slope = 0.0, square = 0.0, variance = 0.0;
        for (Integer i = 0; i < n; ++i)
            for (const double residual : residuals) {
                const double t = residual / (weights[i] * sigma);
                const double influence = weights[i] * g07dbx(t, psi, c, h1, h2, h3);
                // The weight inside the function and the one outside cancel in the derivative, so
                // slope has no weight while influence does.
                slope += g02hau(t, psi, c, h1, h2, h3) * x[i] * x[i];
                square += influence * influence * x[i] * x[i];
            }
        Integer result = -1;
        // Reads the residuals by reference, so the second call sees the NaN put in below.
        const auto find = [&] {
            g02haz(1, psi, 1, sigma, n, 1, x.data(), 1, residuals.data(), weights.data(), c, h1, h2, h3, &variance, 1,
                   nullptr, nullptr, nullptr, &result);
        };
        find();
        EXPECT_EQ(result, 0);
        // Both sums run over n * n pairs. Dividing each by n and forming square / slope^2 leaves
        // one factor n above the line, and sigma squared brings back the units.
        EXPECT_NEAR(variance / (sigma * sigma * n * square / (slope * slope)), 1.0, 1e-13) << psi;
        if (psi > 2) continue;  // the others take a NaN for an outlier
        residuals[3] = NAN;
        find();
        // Either a failure code or a result that is not finite will do; a plausible number with
        // success will not.
        EXPECT_FALSE(result == 0 && std::isfinite(variance)) << psi;
    }
}

// Two factors at two levels each, and responses in whole numbers: an effect can be 0, or half of the residuals.
TEST(RobustRegression, KnowsWhatIsZero)
{
    // The columns are orthogonal and the eight rows form four cells of two, so the expected
    // effects can be worked out by hand.
    Matrix<double> x(8, 3);
    for (Integer i = 0; i < 8; ++i) x(i, 0) = 1.0, x(i, 1) = i / 2 % 2 == 0 ? -1.0 : 1.0, x(i, 2) = i < 4 ? -1.0 : 1.0;
    const auto check = [&](const Vector& y, Integer code, const Vector& theta, Xel_SigmaEst scale = Xel_SigmaRes) {
        const Fit fit(Xel_HuberReg, Xel_HuberFun, scale, Xel_CovMatAve, x, y);
        EXPECT_EQ(fit.fail.code, code) << fit.fail.message;
        for (Integer j = 0; j < 3; ++j) EXPECT_NEAR(fit.theta[j], theta[j], 1e-9);
    };
    // The cells are fitted as 4, 4, 5 and 5, which leaves residuals 4, 0, -1, 0, -1, 0, 2, 0. Half
    // are 0, yet the scale must not collapse, and rounding must not hide the effect of 0.
    check({8, 4, 3, 4, 4, 5, 7, 5}, XE_NOERROR, {4.5, 0.0, 0.5});
    // The fitted cells are 3, 8, 1 and 6, so six residuals are 0 and the median is 0 as well. The
    // coefficients must still be returned with the error.
    check({3, 3, 9, 8, 1, 1, 1, 6}, XE_ESTIM_SIGMA_ZERO, {4.5, 2.5, -1.0});
    check({0, 0, 0, 3, 0, 0, 0, 0}, XE_ESTIM_SIGMA_ZERO, {0, 0, 0}, Xel_SigmaChi);
    // Beside a missing value written as 1e30 nothing else is 0.
    const Vector theta =
        Fit(Xel_HuberReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, x, {8, 4, 3, 4, 4, 5, 7, 50}).theta;
    // Once a residual is beyond the bound its size no longer counts, so 1e30 must give the
    // coefficients found with 50. A threshold for zero taken from the largest response would fail
    // here, since the others would vanish beside it.
    check({8, 4, 3, 4, 4, 5, 7, 1e30}, XE_NOERROR, theta);
}

// The least squares, where one begins, follow missing values written as 1e30.
TEST(RobustRegression, LeavesOutMissingValues)
{
    Sample sample(12);
    const auto fit = [&](double missing, Xel_PsiFun psi, const Vector& start) {
        // Changes the shared sample, so a later call must set its own value again, as each one
        // does.
        sample.y[5] = sample.y[8] = missing;
        return Fit(Xel_HuberReg, psi, Xel_SigmaRes, Xel_CovMatAve, sample.x, sample.y, {}, start);
    };
    for (const Xel_PsiFun psi : {Xel_HampelFun, Xel_AndrewFun}) {
        const Vector expected = fit(1e4, psi, {1, 2, 3}).theta;
        // The inner least squares fit is dragged far away by 1e30 and its coefficients become the
        // start. The robust fit must come back from there to the solution reached from the truth.
        const Fit found = fit(1e30, psi, fit(1e30, Xel_Lsq, {}).theta);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        for (Integer j = 0; j < 3; ++j) EXPECT_NEAR(found.theta[j], expected[j], 1e-8);
    }
}

TEST(RobustRegression, ReportsItsStepsAndItsFailures)
{
    const TemporaryFile file;
    Sample sample(12);
    const Fit fit(Xel_MallowsReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, sample.x, sample.y, file.name());
    const std::string text = file.text();
    // The weights are reported first, at the very beginning of the file, and the coefficients
    // follow.
    EXPECT_EQ(text.find("** Iteration monitoring for weights **\n\nIteration      1  max(abs(s(i,j))) = "), 0u) << text;
    EXPECT_NE(text.find("                 ** Iteration monitoring for theta **\n\n iteration       sigma       j"),
              std::string::npos);

    for (Integer i = 0; i < 12; ++i) sample.y[i] = 1.0;
    // The start of 1, 0, 0 fits a constant response exactly, so each residual is 0 and no scale
    // can be found.
    EXPECT_EQ(Fit(Xel_HuberReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, sample.x, sample.y, {}, {1, 0, 0}).fail.code,
              XE_ESTIM_SIGMA_ZERO);
    // Its influence would be bounded, but not its product with a weight of 0.
    sample.y[3] = INFINITY;
    const Fit refused(Xel_HuberReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, sample.x, sample.y);
    EXPECT_TRUE(refused.fail.code == XE_REAL_ARRAY_CONS && refused.fail.says("y[3]")) << refused.fail.message;
    const Sample other(12);
    // Two equal columns leave rank 2. The responses come from other because those of sample now
    // contain an infinity, which would be refused before the rank is looked at.
    for (Integer i = 0; i < 12; ++i) sample.x(i, 2) = sample.x(i, 1);
    EXPECT_EQ(Fit(Xel_HuberReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, sample.x, other.y).fail.code,
              XE_WT_LSQ_NOT_FULL_RANK);
    // A name of 600 characters is longer than common file systems accept, so opening it fails.
    EXPECT_EQ(
        Fit(Xel_HuberReg, Xel_HuberFun, Xel_SigmaRes, Xel_CovMatAve, other.x, other.y, std::string(600, 'x')).fail.code,
        XE_NOT_APPEND_FILE);
}

namespace {

// Runs g02hkc in its constructor, with eps as the assumed share of contamination. The matrix comes
// back as a packed lower triangle by rows: for two variables the variance of the first, the
// covariance, the variance of the second.
struct Covariances {
    Vector cov, theta;
    Integer iterations = 0;
    ErrorRecord fail;

    Covariances(const Matrix<double>& x, double eps) : cov(x.columns * (x.columns + 1) / 2), theta(x.columns)
    {
        g02hkc(x.rows, x.columns, x.elements.data(), x.columns, eps, cov.data(), theta.data(), 500, 0, nullptr, 1e-11,
               &iterations, &fail);
    }
};

}  // namespace

// For normal data without contamination they are consistent; planted outliers hardly move them.
TEST(RobustCovariance, StaysNearTheTruth)
{
    const Integer n = 40000, m = 2;
    Matrix<double> x = random_matrix<double>(n, m);
    // The second variable has mean 1, variance 1 + 4 = 5 and covariance 1 with the first. The
    // sampling error of a variance of 5 is about 5 * sqrt(2 / 40000) = 0.035, well inside the
    // tolerance of 0.12.
    for (Integer i = 0; i < n; ++i) x(i, 1) = 1.0 + x(i, 0) + 2.0 * x(i, 1);
    const Vector truth{1, 1, 5};
    for (const double eps : {0.0, 0.05, 0.3}) {
        const Covariances clean(x, eps);
        ASSERT_EQ(clean.fail.code, XE_NOERROR) << clean.fail.message;
        for (int k = 0; k < 3; ++k) EXPECT_NEAR(clean.cov[k], truth[k], 0.12) << eps;
        EXPECT_NEAR(clean.theta[1], 1.0, 0.05);
    }
    // Two thousand rows, 5 percent, move to the same far point. The classical variance then grows
    // to about 0.05 * 0.95 * 1000^2 = 47500, while the robust one may reach 7.
    for (Integer i = 0; i < n; i += 20) x(i, 0) = x(i, 1) = 1000.0;
    const Covariances robust(x, 0.05), classical(x, 0.0);
    EXPECT_LE(robust.cov[2], 7.0);
    EXPECT_NEAR(robust.theta[1], 1.0, 0.2);
    EXPECT_GE(classical.cov[2], 1000.0);
}

// Other units and directions for the data are the same for the estimates.
TEST(RobustCovariance, FollowsTheVariables)
{
    const Matrix<double> x = random_matrix<double>(60, 2);
    Matrix<double> turned = x;
    for (Integer i = 0; i < 60; ++i) {
        turned(i, 0) = 10.0 + 3.0 * x(i, 0) - x(i, 1);
        turned(i, 1) = x(i, 0) + 0.1 * x(i, 1);
    }
    const Covariances own(x, 0.1), other(turned, 0.1);
    ASSERT_EQ(own.fail.code, XE_NOERROR) << own.fail.message;
    ASSERT_EQ(other.fail.code, XE_NOERROR) << other.fail.message;
    EXPECT_NEAR(other.theta[0], 10.0 + 3.0 * own.theta[0] - own.theta[1], 1e-8);
    // The variance of 3a - b is 9 var(a) - 6 cov(a, b) + var(b); the next check expands the
    // covariance of 3a - b with a + 0.1b in the same way.
    EXPECT_NEAR(other.cov[0], 9.0 * own.cov[0] - 6.0 * own.cov[1] + own.cov[2], 1e-8);
    EXPECT_NEAR(other.cov[1], 3.0 * own.cov[0] + (0.3 - 1.0) * own.cov[1] - 0.1 * own.cov[2], 1e-8);

    Matrix<double> constant = x;
    for (Integer i = 0; i < 60; ++i) constant(i, 1) = 7.0;
    EXPECT_EQ(Covariances(constant, 0.1).fail.code, XE_CONST_COL);
}

// Thirty variables with correlations of 0.3 have the estimates of independent ones, from which they are made.
TEST(RobustCovariance, ManyVariablesMayGoTogether)
{
    const Integer n = 300, m = 30;
    // Each variable gets 0.094 times the sum of all thirty. For independent unit variables this
    // gives a covariance of 2 * 0.094 + 30 * 0.094^2 = 0.453 and a variance of 1.453, hence a
    // correlation of 0.31.
    const double share = 0.094;
    const Matrix<double> x = random_matrix<double>(n, m);
    Matrix<double> mixed = x;
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < m; ++j)
            for (Integer k = 0; k < m; ++k) mixed(i, j) += share * x(i, k);
    const Covariances own(x, 0.1), other(mixed, 0.1);
    ASSERT_EQ(own.fail.code, XE_NOERROR) << own.fail.message;
    ASSERT_EQ(other.fail.code, XE_NOERROR) << other.fail.message;
    const auto covariance = [&](Integer i, Integer j) {
        // The packed triangle holds each pair once, so the larger index selects the row: the pair
        // 1 and 3 is at 3 * 4 / 2 + 1 = 7.
        return own.cov[std::max(i, j) * (std::max(i, j) + 1) / 2 + std::min(i, j)];
    };
    Vector with_all(m);  // the covariances of each variable with the sum of all
    double all = 0.0;
    for (Integer i = 0; i < m; ++i) {
        for (Integer j = 0; j < m; ++j) with_all[i] += covariance(i, j);
        all += with_all[i];
    }
    // With S the sum of all variables, cov(x_i + s S, x_j + s S) is cov(x_i, x_j) + s (cov(x_i, S)
    // + cov(x_j, S)) + s^2 var(S).
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j <= i; ++j)
            EXPECT_NEAR(other.cov[i * (i + 1) / 2 + j],
                        covariance(i, j) + share * (with_all[i] + with_all[j]) + share * share * all, 1e-8);
}

// With weights of 1 the estimates are the classical ones.
TEST(RobustCovariance, TakesTheCallersWeights)
{
    const Integer n = 25, m = 3;
    const Matrix<double> x = random_matrix<double>(n, m);
    double least = 1.0;
    // The starting triangle a is the packed unit matrix.
    Vector cov(6), a{1, 0, 1, 0, 0, 1}, wt(n), theta(m), wk(2 * m);
    Integer steps;
    ErrorRecord fail;
    const auto estimate = [&] {
        g02hlc(
            [](double, double weight[], double* u, double* ud, double* w, double* wd) {
                *u = weight[0];
                *w = 1.0;
                *ud = *wd = 0.0;
            },
            &least, 0, n, m, x.elements.data(), m, cov.data(), a.data(), wt.data(), theta.data(), 0.9, 0.9, 200, 0,
            1e-12, &steps, wk.data(), nullptr, &fail);
        return fail.code;
    };
    ASSERT_EQ(estimate(), XE_NOERROR) << fail.message;
    const Covariances classical(x, 0.0);
    for (int k = 0; k < 6; ++k) EXPECT_NEAR(cov[k], classical.cov[k], 1e-11);
    for (int k = 0; k < 3; ++k) EXPECT_NEAR(theta[k], classical.theta[k], 1e-12);
    // The callback reads least anew at each call, so the next run gets a negative weight and must
    // report it.
    least = -1.0;
    EXPECT_EQ(estimate(), XE_UCV);
    EXPECT_EQ(fail.errnum, 4);
}

// The stages by themselves: a fit put together from them is that of g02hac.
TEST(RobustRegression, ConsistsOfItsStages)
{
    const Integer n = 40, m = 3;
    Sample sample(n);
    for (Integer i = 0; i < n; i += 7) sample.y[i] = 20.0;
    const Fit whole(Xel_SchweppeReg, Xel_HuberFun, Xel_SigmaChi, Xel_CovMatObs, sample.x, sample.y);
    ASSERT_EQ(whole.fail.code, XE_NOERROR) << whole.fail.message;

    Vector wt(n), z(n), work(100), theta(m), residuals(n), c(m * m);
    Integer steps, rank, result = -1;
    double beta, sigma = 1.0;
    // The order is fixed by the data: the weights come first, the scale constant needs them, the
    // coefficients need both, and the covariance needs sigma and the residuals.
    g02hay(1, n, m, sample.x.elements.data(), m, 6, 2.5, wt.data(), 500, 0, nullptr, 1e-10, &steps, nullptr, nullptr,
           nullptr, &result);
    EXPECT_EQ(result, 0);
    // Equality is exact here and for the constant and coefficients below, so the arguments must
    // match those that Fit passes, including starts of 0 for theta and 1 for sigma.
    EXPECT_EQ(wt, whole.wt);
    g02hat(1, 1, 1, n, 1.5, wt.data(), &beta, 500, 1e-10, nullptr, &result);
    EXPECT_EQ(beta, whole.info[0]);
    g02hax(1, 1, 1, n, m, sample.x.elements.data(), m, sample.y.data(), beta, 1.345, 0, 0, 0, 0, 1.5, wt.data(),
           theta.data(), &rank, &sigma, residuals.data(), 1e-10, 500, 0, nullptr, &steps, nullptr, &result);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(theta, whole.theta);
    g02haz(1, 1, 0, sigma, n, m, sample.x.elements.data(), m, residuals.data(), wt.data(), 1.345, 0, 0, 0, c.data(), m,
           nullptr, nullptr, nullptr, &result);
    EXPECT_EQ(result, 0);
    // This stage returns variances, while g02hac returns standard errors on the diagonal.
    EXPECT_NEAR(std::sqrt(c[0]), whole.c[0], 1e-15);

    // The triangle turns the rows into ones whose weighted mean square is the unit matrix.
    Vector a{1, 0, 1, 0, 0, 1}, sum(m * m);
    g02haw(sample.x.elements.data(), a.data(), 2.5, n, m, 6, m, 500, 0, nullptr, 1e-12, &steps, z.data(), work.data(),
           1, &result);
    EXPECT_EQ(result, 0);
    for (Integer i = 0; i < n; ++i) {
        Vector v(m);
        for (Integer k = 0; k < m; ++k)
            for (Integer j = 0; j <= k; ++j) v[k] += a[k * (k + 1) / 2 + j] * sample.x(i, j);
        // The length of the transformed row is the distance reported in z.
        EXPECT_NEAR(std::hypot(v[0], v[1], v[2]), z[i], 1e-12);
        for (Integer k = 0; k < m * m; ++k) sum[k] += g02hav(z[i], 1, 2.5) * v[k / m] * v[k % m] / n;
    }
    // In a 3 by 3 matrix stored by rows the indices 0, 4 and 8 are the diagonal.
    for (Integer k = 0; k < m * m; ++k) EXPECT_NEAR(sum[k], k % (m + 1) == 0 ? 1.0 : 0.0, 1e-10);
}

// The bounds of the weights belong to the contamination, and a standard normal sample keeps its size.
TEST(RobustCovariance, FindsItsConstants)
{
    double c2, c0, c1, s;
    for (const double eps : {1e-4, 0.05, 0.1, 0.5}) {
        g02hkx(eps, &c2);
        const double density = std::exp(-0.5 * c2 * c2) / std::sqrt(2.0 * std::acos(-1.0));
        // The erfc term is the probability of a standard normal value beyond c2 on either side.
        // The right side is 1 for eps = 0.5 and about 0.053 for 0.05.
        EXPECT_NEAR(2.0 * density / c2 - std::erfc(c2 / std::sqrt(2.0)), eps / (1.0 - eps), 1e-13);
        for (const Integer m : {1, 2, 10}) {
            g02hkz(eps, m, &c0, &c1);
            EXPECT_NEAR(g02hky(c1 - m, m, 0.0), 1.0 / (1.0 - eps), 1e-12);
            g02hkw(c0, c1, m, &s);
            // After scaling by s, the mean of the bounded squared length must again be m, its
            // value for an uncontaminated standard normal sample.
            EXPECT_NEAR(g02hkv(s, m, c0, c1), m, 1e-12 * m);
            EXPECT_GT(s, 1.0 - 1e-12);
        }
    }
    // A chi-square variable with two degrees of freedom is exponential: the mean of min(X, 3).
    EXPECT_NEAR(g02hkv(1.0, 2.0, 0.0, 3.0), 2.0 * (1.0 - std::exp(-1.5)), 1e-14);
}
