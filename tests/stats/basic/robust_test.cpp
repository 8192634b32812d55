// Two means compared; estimates of location and scale in spite of outliers.
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g01.h"
#include "xel/internal/g07.h"

using xel::test::ErrorRecord;

namespace {

// The point below which three quarters of a standard normal distribution lie. Half of such values
// are within this distance of the centre, so dividing a median distance by it estimates the
// standard deviation: 1 becomes about 1.4826.
constexpr double quartile = 0.67448975019608171;

// The results of one g07cac call together with its code, so that a call fits into a single
// expression.
struct Comparison {
    double t, df, p, low, high;
    Integer code;
};
// Samples enter only as sizes, means and standard deviations. The code is returned rather than
// checked, so the same helper serves good input and refusals.
Comparison compare(Xel_TailProbability tail, Xel_PopVar equal, Integer nx, Integer ny, double x, double y, double xstd,
                   double ystd, double level = 0.95)
{
    // Zeroed first, so that the results have defined values even when the call is refused and sets
    // none of them.
    Comparison c{};
    ErrorRecord fail;
    g07cac(tail, equal, nx, ny, x, y, xstd, ystd, level, &c.t, &c.df, &c.p, &c.low, &c.high, &fail);
    c.code = fail.code;
    return c;
}

TEST(TwoMeans, HaveATest)
{
    const struct {
        Xel_PopVar equal;
        // In order: both sizes, both means, both standard deviations. The sizes are cast back to
        // Integer for the call.
        double x[6];
        // Only the upper limit is listed, as the interval is symmetric about the difference of the
        // means. In the first row, pooling gives 15 + 10 - 2 = 23 degrees of freedom; with unequal
        // variances the same data give about 12.04, which isn't rounded.
        double t, df, p, high;
    } cases[] = {
        {Xel_PopVarEqual, {15, 10, 8.4, 7.1, 1.3, 2.6}, 1.66132477258362, 23, 0.110220368578482, 2.91874122},
        {Xel_PopVarEqual, {2, 2, 1.0, 3.0, 0.5, 0.25}, -5.05964425626941, 2, 0.0369131753138464, -0.299227174},
        {Xel_PopVarEqual, {40, 3, 5.0, 5.1, 4.0, 0.2}, -0.0428181787792217, 41, 0.966054324573293, 4.61655036},
        {Xel_PopVarNotEqual,
         {15, 10, 8.4, 7.1, 1.3, 2.6},
         1.4638501094228,
         12.0350877192982,
         0.16885990768377,
         3.2343108},
        {Xel_PopVarNotEqual,
         {2, 2, 1.0, 3.0, 0.5, 0.25},
         -5.05964425626941,
         1.47058823529412,
         0.0665893712693328,
         0.446067206},
        {Xel_PopVarNotEqual,
         {40, 3, 5.0, 5.1, 4.0, 0.2},
         -0.155542754209563,
         40.7601957585644,
         0.877161211044145,
         1.19861521},
    };
    for (const auto& [equal, x, t, df, p, high] : cases) {
        const Comparison c =
            compare(Xel_TwoTail, equal, static_cast<Integer>(x[0]), static_cast<Integer>(x[1]), x[2], x[3], x[4], x[5]);
        EXPECT_EQ(c.code, XE_NOERROR);
        // The tolerance is relative, and t can be negative, hence the absolute value.
        EXPECT_NEAR(c.t, t, 1e-13 * std::fabs(t));
        EXPECT_NEAR(c.df, df, 1e-13 * df);
        EXPECT_NEAR(c.p, p, 1e-11 * p);
        EXPECT_NEAR(c.high, high, 5e-4);
        // The middle of the interval is the difference of the means: in the first row the limits
        // must add up to 2 * 1.3 = 2.6.
        EXPECT_NEAR(c.low + c.high, 2 * (x[2] - x[3]), 1e-12);
    }

    // With 5 values and a deviation of 1 on each side, t is -1 / sqrt(0.4), about -1.58, pooled or
    // not. The two tails at the same t then add up to 1.
    const Comparison lower = compare(Xel_LowerTail, Xel_PopVarEqual, 5, 5, 1, 2, 1, 1);
    const Comparison upper = compare(Xel_UpperTail, Xel_PopVarNotEqual, 5, 5, 1, 2, 1, 1);
    EXPECT_DOUBLE_EQ(lower.p + upper.p, 1);  // equal samples: both ways agree
    // The formula for unequal variances gives 0.4 * 0.4 / (2 * 0.2 * 0.2 / 4) = 8 here, the same
    // as 5 + 5 - 2.
    EXPECT_DOUBLE_EQ(upper.df, 8);
    // The numbers' range is no limit, and a NaN no result.
    EXPECT_NEAR(compare(Xel_TwoTail, Xel_PopVarNotEqual, 5, 5, 1e200, 2e200, 1e200, 1e200).p, 2 * lower.p, 1e-15);
    EXPECT_TRUE(std::isnan(compare(Xel_TwoTail, Xel_PopVarEqual, 5, 5, NAN, 2, 1, 1).p));

    EXPECT_EQ(compare(Xel_TwoTailSignif, Xel_PopVarEqual, 5, 5, 1, 2, 1, 1).code, XE_BAD_PARAM);
    // One value has no spread to estimate, so each sample needs at least two.
    EXPECT_EQ(compare(Xel_TwoTail, Xel_PopVarEqual, 1, 5, 1, 2, 1, 1).code, XE_INT_ARG_LT);
    EXPECT_EQ(compare(Xel_TwoTail, Xel_PopVarEqual, 5, 5, 1, 2, 1, 0).code, XE_REAL_ARG_LE);
    // A level of 1 would ask for an interval without ends.
    EXPECT_EQ(compare(Xel_TwoTail, Xel_PopVarEqual, 5, 5, 1, 2, 1, 1, 1).code, XE_REAL_ARG_GE);
}

TEST(Robust, MediansOfValuesAndDistances)
{
    // An even count takes the mean of the middle two, so {5, 3} has the median 4. In {7, 7, 7, 9,
    // 1} the distances from 7 are 0, 0, 0, 2 and 6, whose median is 0: more than half of the
    // values are equal.
    const struct {
        std::vector<double> x;
        double median, mad;
    } cases[] = {{{1, 2, 3, 4, 5}, 3, 1}, {{1, 10, 2, 3}, 2.5, 0.5}, {{5, 3}, 4, 1}, {{7, 7, 7, 9, 1}, 7, 0}};
    for (const auto& [x, right, right_mad] : cases) {
        double sorted[5], median, mad, sd;
        ErrorRecord fail;
        g07dac(static_cast<Integer>(x.size()), x.data(), sorted, &median, &mad, &sd, &fail);
        EXPECT_EQ(median, right);
        EXPECT_EQ(mad, right_mad);
        EXPECT_DOUBLE_EQ(sd, right_mad / quartile);
        // Only the first x.size() places are looked at, as the shorter rows leave the rest of the
        // array unset.
        EXPECT_TRUE(std::is_sorted(sorted, sorted + x.size()));
    }
}

// theta and sigma carry the starting values in and the estimates out. The array has room for the
// 12 values of the sample below and no more, which also limits what estimate() can be given.
struct Estimates {
    double theta = 0, sigma = 0, residuals[12];
    Integer steps = 0, code = 0;
};
// The fixed 3 and 4.5 in the call are the second and third bends of the Hampel function; h1 is the
// first. The defaults are positional, so a test that changes tol must spell out all that come
// before it.
Estimates estimate(const std::vector<double>& x, Xel_PsiFun psi, Xel_SigmaEst scale = Xel_SigmaSimul, double sigma = 0,
                   double theta = 0, Integer most = 500, double h1 = 1.5, double c = 1.5, double dchi = 1.5,
                   double tol = 1e-12)
{
    Estimates e;
    e.theta = theta;
    e.sigma = sigma;
    double sorted[12];
    ErrorRecord fail;
    g07dbc(scale, static_cast<Integer>(x.size()), x.data(), psi, c, h1, 3, 4.5, dchi, &e.theta, &e.sigma, most, tol,
           e.residuals, &e.steps, sorted, &fail);
    e.code = fail.code;
    return e;
}
// The 90 pulls the mean up to 213 / 12 = 17.75, while the median is 10. Robust estimates should
// stay near the latter.
const std::vector<double> sample = {13, 11, 16, 5, 3, 18, 9, 8, 6, 27, 7, 90};

// The estimates are defined by two equations.
TEST(Robust, EstimatesSolveTheirEquations)
{
    for (const Xel_PsiFun psi : {Xel_Lsq, Xel_HuberFun, Xel_HampelFun, Xel_AndrewFun}) {
        const Estimates e = estimate(sample, psi);
        EXPECT_EQ(e.code, XE_NOERROR) << psi;
        // This relies on the enumerators following one another from Xel_Lsq, so that the
        // difference is the selector 0 to 3 that g07dbx and g07dby expect.
        const Integer selector = psi - Xel_Lsq;
        // 0.5 is the mean of t * t / 2 for a standard normal t and is kept for least squares; the
        // other functions get theirs from g07dbz.
        double psi_sum = 0, chi_sum = 0, beta = 0.5;
        for (std::size_t i = 0; i < sample.size(); ++i) {
            const double t = (sample[i] - e.theta) / e.sigma;
            EXPECT_EQ(g07dbx(t, -selector, 1.5, 1.5, 3, 4.5), g07dbx(t, selector, 1.5, 1.5, 3, 4.5));
            // Selectors from -5 downwards leave t as it is, without bending it.
            EXPECT_EQ(g07dbx(t, -5 - selector, 1.5, 1.5, 3, 4.5), t);
            psi_sum += g07dbx(t, selector, 1.5, 1.5, 3, 4.5);
            chi_sum += g07dby(t, selector, 1.5);
            // Exact, so the residuals must be taken from the final theta and not be divided by
            // sigma.
            EXPECT_EQ(e.residuals[i], sample[i] - e.theta);
        }
        if (psi != Xel_Lsq) g07dbz(1.5, &beta);
        EXPECT_NEAR(psi_sum, 0, 1e-9) << psi;
        // The divisor is 12 - 1, as in an ordinary sample variance.
        EXPECT_NEAR(chi_sum / 11, beta, 1e-9) << psi;
        EXPECT_TRUE(psi == Xel_Lsq || e.theta < 13) << psi;
    }
    // Rows follow the selector. For Hampel, 3.5 lies on the falling piece: 1.5 * (4.5 - 3.5) /
    // (4.5 - 3) = 1. The last row at 0.5 is 0.5 * (1 - 0.25)^2 = 0.28125, and 0 beyond 1.
    const double psi[][2] = {{0.5, 3.5}, {0.5, 1.5}, {0.5, 1}, {std::sin(0.5), 0}, {0.28125, 0}};  // at 0.5 and 3.5
    for (Integer selector = 0; selector < 5; ++selector) {
        EXPECT_DOUBLE_EQ(g07dbx(0.5, selector, 1.5, 1.5, 3, 4.5), psi[selector][0]);
        EXPECT_DOUBLE_EQ(g07dbx(-3.5, selector, 1.5, 1.5, 3, 4.5), -psi[selector][1]);
    }
    const double mean = std::accumulate(sample.begin(), sample.end(), 0.0) / 12;
    const Estimates fixed = estimate(sample, Xel_Lsq, Xel_SigmaBypas, 2, 5);
    EXPECT_DOUBLE_EQ(fixed.theta, mean);
    // A least squares step from 5 adds the mean residual, 12.75, and lands on 17.75, so a second
    // one finds nothing left to move.
    EXPECT_EQ(fixed.steps, 2);
    EXPECT_EQ(fixed.sigma, 2);
}

TEST(Robust, ToleranceIsAbsoluteForSmallScales)
{
    std::vector<double> small = sample, tiny = sample;
    for (double& x : small) x /= 1000;
    for (double& x : tiny) x /= 1e6;
    const auto steps = [](const std::vector<double>& x) {
        return estimate(x, Xel_HuberFun, Xel_SigmaSimul, 0, 0, 500, 1.5, 1.5, 1.5, 1e-5).steps;
    };
    // Values a thousand times smaller meet the same 1e-5 sooner, which shows it isn't scaled with
    // them.
    EXPECT_LT(steps(small), steps(sample));
    EXPECT_EQ(steps(tiny), steps(sample));  // which the tolerance would hide
}

TEST(Robust, EstimatesTellWhereThereAreNone)
{
    // Four of the six values are 4, so the median distance is 0 and there is no scale to start
    // from. The median is still handed back as theta.
    const Estimates equal_half = estimate({4, 4, 4, 4, 9, 1}, Xel_HuberFun);
    EXPECT_EQ(equal_half.code, XE_ESTIM_SIGMA_ZERO);
    EXPECT_EQ(equal_half.theta, 4);
    // The square of 1e-200 is too small for a double and becomes 0.
    EXPECT_EQ(estimate(sample, Xel_HuberFun, Xel_SigmaSimul, 0, 0, 9, 1, 1, 1e-200).code, XE_ESTIM_SIGMA_ZERO);
    EXPECT_EQ(estimate({4, 4, 4}, Xel_HuberFun).code, XE_ALL_ELEMENTS_EQUAL);
    EXPECT_EQ(estimate(sample, Xel_HuberFun, Xel_SigmaSimul, 0, 0, 2).code, XE_TOO_MANY);
    // Even the nearest value, 90, is 410 / 1e-3 = 410000 scales away from the start, where the
    // Tukey function is 0, so no value has weight left.
    EXPECT_EQ(estimate(sample, Xel_TukeyFun, Xel_SigmaBypas, 1e-3, 500).code, XE_WINS_RES_ZERO);
    // The bends must not decrease, and 3.5 is above the second one, 3.
    EXPECT_EQ(estimate(sample, Xel_HampelFun, Xel_SigmaSimul, 0, 0, 9, 3.5).code, XE_2_REAL_ENUM_ARG_CONS);
    EXPECT_EQ(estimate(sample, Xel_HampelFun, Xel_SigmaSimul, 0, 0, 9, -1).code, XE_REAL_ENUM_ARG_CONS);
    EXPECT_EQ(estimate(sample, Xel_HuberFun, Xel_SigmaSimul, 0, 0, 9, 1, 0).code, XE_REAL_ENUM_ARG_CONS);
    // An infinite value is an outlier, a NaN isn't.
    for (const Xel_PsiFun psi : {Xel_HuberFun, Xel_HampelFun, Xel_AndrewFun, Xel_TukeyFun})
        EXPECT_EQ(estimate({1, 2, 3, 4, 5, INFINITY}, psi).theta, estimate({1, 2, 3, 4, 5, 1e99}, psi).theta) << psi;
    EXPECT_TRUE(std::isnan(estimate({1, 2, NAN, 4, 5}, Xel_TukeyFun, Xel_SigmaBypas, 9, 2).theta));
}

// The mean of min(|t|, d)^2 / 2 is near d^2 / 2 for a small d, of which little is left in 1/2 - P(t > d) - ...
TEST(Robust, MeanOfChiKeepsItsDigits)
{
    const double root = std::sqrt(2 / std::acos(-1.0));
    for (const double d : {1e-12, 1e-8, 1e-5}) {
        double beta;
        g07dbz(d, &beta);
        // For small d the density is nearly flat, so the mean is d^2 / 2 less root * d^3 / 3. What
        // this leaves out is of order d^3 after the division, about 1e-15 at d = 1e-5, within the
        // tolerance.
        EXPECT_NEAR(beta / (d * d), 0.5 - root * d / 3, 1e-14) << d;
    }
}

TEST(Robust, TrimmedMeansLeaveOutTheEnds)
{
    const double x[] = {100, 2, 3, 4, -50};
    // k is alpha times 5, rounded down: 1.25 gives 1. In doubles 0.6 / 3 is just under 0.2 and its
    // product just under 1, yet k must be 1. Then 2, 2, 3, 4, 4 replace the data, with squared
    // deviations adding up to 4, divided by 5 * 5.
    const struct {
        double alpha;
        Integer k;
        double trimmed, winsorized, trimmed_variance, winsorized_variance;
    } cases[] = {{0, 0, 11.8, 11.8, 11832.8 / 25, 11832.8 / 25},
                 {0.25, 1, 3, 3, 4.0 / 25, 4.0 / 25},
                 {0.6 / 3, 1, 3, 3, 4.0 / 25, 4.0 / 25},
                 {0.4, 2, 3, 3, 0, 0}};
    for (const auto& right : cases) {
        double tmean, wmean, tvar, wvar, sorted[5];
        Integer k;
        ErrorRecord fail;
        g07ddc(5, x, right.alpha, &tmean, &wmean, &tvar, &wvar, &k, sorted, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_EQ(k, right.k);
        EXPECT_DOUBLE_EQ(tmean, right.trimmed);
        EXPECT_DOUBLE_EQ(wmean, right.winsorized);
        EXPECT_NEAR(tvar, right.trimmed_variance, 1e-12);
        EXPECT_NEAR(wvar, right.winsorized_variance, 1e-12);
    }
    const double open[] = {1, 2, INFINITY};
    double tmean, wmean, tvar, wvar, sorted[3];
    Integer k;
    g07ddc(3, open, 0, &tmean, &wmean, &tvar, &wvar, &k, sorted, nullptr);
    // With nothing trimmed both are the plain mean, here infinite. A NaN from subtracting
    // infinities would fail, as it doesn't equal even itself.
    EXPECT_EQ(wmean, tmean);
}

TEST(Robust, LevelAndUnitOfTheDataDoNotMatter)
{
    constexpr Integer n = 20000;
    struct Results {
        double theta = 0, sigma = 0, trimmed, winsorized, trimmed_variance, winsorized_variance;
    };
    const auto analyse = [](double level, double unit) {
        std::vector<double> x(n), sorted(n), residuals(n);
        // Rounding to multiples of 1/1024 keeps the data exact at level 1e12, where doubles are
        // 1/8192 apart. The shifted sample is thus the same sample, and differences in the results
        // come from the estimators alone.
        for (Integer i = 0; i < n; ++i)
            x[i] = level + std::round(1024 * std::tan(std::fmod(0.618034 * i, 1.4))) / 1024 * unit;
        Results r;
        Integer steps, k;
        ErrorRecord fail;
        g07dbc(Xel_SigmaSimul, n, x.data(), Xel_HuberFun, 1.5, 0, 0, 0, 1.5, &r.theta, &r.sigma, 100, 1e-8,
               residuals.data(), &steps, sorted.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        g07ddc(n, x.data(), 0.1, &r.trimmed, &r.winsorized, &r.trimmed_variance, &r.winsorized_variance, &k,
               sorted.data(), &fail);
        return r;
    };
    const Results near = analyse(0, 1), far = analyse(1e12, 1), small = analyse(0, 1e-9);
    // An absolute tolerance of 1e-8 would become an error of 10 when scaled back by 1e9, so the
    // iteration has to stop by the scale of the data here.
    EXPECT_NEAR(1e9 * small.theta, near.theta, 1e-7);
    EXPECT_NEAR(1e9 * small.sigma, near.sigma, 1e-7);
    // theta itself can't be stored finer than 1/8192 at this level, so rounding alone may cost
    // 6e-5.
    EXPECT_NEAR(far.theta - 1e12, near.theta, 1e-4);
    EXPECT_NEAR(far.sigma, near.sigma, 1e-7);
    EXPECT_NEAR(far.trimmed - 1e12, near.trimmed, 1e-4);
    // Squares near 1e24 are more than 1e8 apart as doubles, so the variance survives only if it is
    // built from differences between values, not from raw squares.
    EXPECT_NEAR(far.trimmed_variance, near.trimmed_variance, 1e-9 * near.trimmed_variance);
    EXPECT_NEAR(far.winsorized_variance, near.winsorized_variance, 1e-9 * near.winsorized_variance);
}

}  // namespace
