// Partial correlations, rank correlations and lines through data.
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "stats/regression/linear_problems.hpp"
#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/g02.h"
#include "xel/internal/g02.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// The sum of products isn't divided by anything, and the arguments must have mean zero already.
// Residuals from a regression with a mean do.
double covariance(const Vector& a, const Vector& b)  // of deviations
{
    double sum = 0.0;
    for (std::size_t i = 0; i < a.size(); ++i) sum += a[i] * b[i];
    return sum;
}

}  // namespace

// What is left of the explained variables are their residuals from a regression on the given ones.
TEST(PartialCorrelation, IsThatOfResiduals)
{
    const Integer n = 50, m = 6, ny = 3, nx = 2;
    // Negative variables are explained, positive ones given, and 0 is left out; the size of the
    // number plays no part. Here 1, 3 and 5 are explained by 0 and 4.
    const Integer roles[] = {1, -2, 0, -1, 3, -1};
    Matrix<double> x = random_matrix<double>(n, m);
    // Adding up the columns makes them correlated, so that the given variables have something to
    // explain.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 1; j < m; ++j) x(i, j) += x(i, j - 1);
    double sw;
    Vector mean(m), std(m), r(m * m), v(m * m), p(ny * ny);
    ErrorRecord fail;
    g02bxc(n, m, x.elements.data(), m, nullptr, nullptr, &sw, mean.data(), std.data(), r.data(), m, v.data(), m, &fail);
    // If g02byc read this triangle, NaN would spread into p and fail the comparisons below.
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < i; ++j) v[i * m + j] = NAN;  // not read
    g02byc(m, ny, nx, roles, v.data(), m, p.data(), ny, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

    std::vector<Vector> residuals;
    // The same given variables as in roles, 0 and 4, as g02dac wants them.
    const Integer given[] = {1, 0, 0, 0, 1, 0};
    for (const Integer j : {1, 3, 5}) {
        Vector y(n), res(n), h(n), q(n * 4), b(3), se(3), cov(6), a(15), work(19);
        for (Integer i = 0; i < n; ++i) y[i] = x(i, j);
        double rss, df;
        Boolean svd;
        Integer rank;
        g02dac(Xel_MeanInclude, n, x.elements.data(), m, m, given, 3, y.data(), nullptr, &rss, &df, b.data(), se.data(),
               cov.data(), res.data(), h.data(), q.data(), 4, &svd, &rank, a.data(), 1e-12, work.data(), &fail);
        residuals.push_back(res);
    }
    for (Integer i = 0; i < ny; ++i)
        for (Integer j = 0; j <= i; ++j) {
            const double c = covariance(residuals[i], residuals[j]);
            // On and below the diagonal p holds covariances, above it correlations. The divisor is
            // n - 1 as in v, not the 47 degrees of freedom that the regression leaves.
            EXPECT_NEAR(p[i * ny + j], c / (n - 1), 1e-13);
            if (i == j) continue;
            const double own = covariance(residuals[i], residuals[i]) * covariance(residuals[j], residuals[j]);
            EXPECT_NEAR(p[j * ny + i], c / std::sqrt(own), 1e-13);
        }

    Vector by_columns(ny * ny), wk(9);
    Vector turned(m * m);
    // The worker takes matrices by columns, so v is transposed for it, and its answer is read with
    // the indices exchanged.
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < m; ++j) turned[j * m + i] = v[i * m + j];
    Integer ifail = 1;
    g02byf_f(&m, &ny, &nx, roles, turned.data(), &m, by_columns.data(), &ny, wk.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    for (Integer i = 0; i < ny; ++i)
        for (Integer j = 0; j < ny; ++j) EXPECT_EQ(by_columns[j * ny + i], p[i * ny + j]);
}

TEST(PartialCorrelation, TellsWhatIsExplainedInFull)
{
    // The size of the matrix follows from roles, and what isn't given counts as explained, so
    // these cases can't leave a variable out.
    const auto code = [](const Vector& r, const std::vector<Integer>& roles, Integer nx, Vector& p) {
        ErrorRecord fail;
        const Integer m = static_cast<Integer>(roles.size());
        g02byc(m, m - nx, nx, roles.data(), r.data(), m, p.data(), m - nx, &fail);
        return fail.code;
    };
    Vector p(4);
    EXPECT_EQ(code({1, 0.5, 1, 0.5, 1, 0.5, 1, 0.5, 1}, {-1, -1, 1}, 1, p), XE_COR_MAT_POSDEF);
    // The first variable has correlation 1 with the given one, so nothing of it is left; of the
    // second, 1 - 0.5 * 0.5 = 0.75 is. Both are still returned along with the error.
    EXPECT_EQ(p[0], 0.0);
    EXPECT_EQ(p[3], 0.75);
    // One temperature in three units: its correlations are 1 but for rounding errors.
    const double r = 1.0 - 0x1p-50;
    // 1 - r * r is about 2^-49 here. It must count as nothing, or a correlation would be made of
    // rounding errors.
    EXPECT_EQ(code({1, r, r, 0, 1, r, 0, 0, 1}, {-1, -1, 1}, 1, p), XE_COR_MAT_POSDEF);
    EXPECT_TRUE(p[0] == 0.0 && p[3] == 0.0) << p[0] << ", " << p[3];
    // Correlations that no data have; those beyond -1 are cut as those beyond 1 are.
    for (const double sign : {1.0, -1.0}) {
        // With sign 1 the covariance left is 0.9 + 0.81 = 1.71 and each variance 0.19, which would
        // make a correlation of 9.
        EXPECT_EQ(code({1, 0.9 * sign, 0.9, 0, 1, -0.9 * sign, 0, 0, 1}, {-1, -1, 1}, 1, p), XE_COR_MAT_POSDEF);
        EXPECT_EQ(p[1], sign);
    }
    // The third given variable is the sum of the others.
    EXPECT_EQ(code({1, 0, 0.1, 0.1, 0.2, 0, 1, 0.2, 0.3, 0.5, 0, 0, 1.1, 0.1, 1.2, 0, 0, 0, 1.3, 1.4, 0, 0, 0, 0, 2.6},
                   {-1, -1, 1, 1, 1}, 3, p),
              XE_COR_MAT_RANK);
}

// Against the definitions, pair by pair, with many ties.
TEST(RankCorrelation, AgreesWithItsDefinition)
{
    // Rows are longer than the five variables. The two spare columns stay NaN, so that reading
    // them would show.
    const Integer n = 300, m = 5, tdx = 7;
    std::mt19937 bits(1);
    Vector x(n * tdx, NAN);
    // Column 0 must be filled first in each row, as the others add its leading digit, 0 to 9, to a
    // small random number. That gives them both ties and a correlation with it.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < m; ++j)
            x[i * tdx + j] =
                double(bits() % (j == 0 ? 1000000u : 3u + 20u * j)) + (j > 0 ? std::floor(x[i * tdx] / 1e5) : 0.0);
    // Variable 2 is left out, so the results are numbered by place in taken: row 2 of corr belongs
    // to variable 3.
    std::vector<Integer> observations(n), variables{1, 1, 0, 1, 1}, taken, rows;
    // Every fourth observation is left out, and 1, 2 and 3 all count as taken, which leaves 225
    // rows.
    for (Integer i = 0; i < n; ++i)
        if ((observations[i] = i % 4) > 0) rows.push_back(i);
    for (Integer j = 0; j < m; ++j)
        if (variables[j] > 0) taken.push_back(j);
    Vector corr(m * m);
    ErrorRecord fail;
    g02brc(n, m, x.data(), tdx, variables.data(), observations.data(), corr.data(), m, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

    const auto sign = [](double a) { return (a > 0.0) - (a < 0.0); };
    const auto value = [&](Integer i, Integer j) { return x[i * tdx + j]; };
    for (std::size_t p = 0; p < taken.size(); ++p)
        for (std::size_t q = 0; q < p; ++q) {
            // Both are correlations: of signs of differences, and of ranks, which are half-sums of signs.
            double both = 0.0, own_p = 0.0, own_q = 0.0, ranks = 0.0, ranks_p = 0.0, ranks_q = 0.0;
            // Over all rows, the signs for one row add up to twice its rank less the number of
            // rows plus 1, with ties sharing their mean rank. The lowest of three rows gets -2,
            // the middle one 0. These sums have mean zero, so nothing needs to be subtracted.
            for (const Integer i : rows) {
                double rank_p = 0.0, rank_q = 0.0;
                for (const Integer j : rows) {
                    const int a = sign(value(i, taken[p]) - value(j, taken[p]));
                    const int b = sign(value(i, taken[q]) - value(j, taken[q]));
                    both += a * b, own_p += a * a, own_q += b * b;
                    rank_p += a, rank_q += b;
                }
                ranks += rank_p * rank_q, ranks_p += rank_p * rank_p, ranks_q += rank_q * rank_q;
            }
            // Below the diagonal are the correlations of signs. Tied pairs have sign 0 and so drop
            // out of own_p and own_q.
            EXPECT_NEAR(corr[p * m + q], both / std::sqrt(own_p * own_q), 1e-14);
            EXPECT_NEAR(corr[q * m + p], ranks / std::sqrt(ranks_p * ranks_q), 1e-14);
        }
}

TEST(RankCorrelation, KeepsToItsLimits)
{
    const Integer n = 20, m = 4;
    Vector x(n * m), corr(m * m);
    for (Integer i = 0; i < n; ++i) {
        // One column rises and the next falls all the way, so both coefficients must be -1
        // exactly.
        x[i * m] = i * i;
        x[i * m + 1] = -std::exp(i);
        x[i * m + 2] = 7.0;
        x[i * m + 3] = i == 3 ? NAN : i;
    }
    ErrorRecord fail;
    g02brc(n, m, x.data(), m, nullptr, nullptr, corr.data(), m, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(corr[1], -1.0);
    EXPECT_EQ(corr[m], -1.0);
    // A constant column has no pair that differs, and the result is 0 instead of 0 / 0.
    EXPECT_EQ(corr[2], 0.0);
    EXPECT_TRUE(std::isnan(corr[3]) && std::isnan(corr[3 * m]));

    // Both selections start with nothing taken, and the calls below add to them step by step, so
    // their order matters.
    std::vector<Integer> observations(n), variables(m);
    const auto code = [&] {
        g02brc(n, m, x.data(), m, variables.data(), observations.data(), corr.data(), m, &fail);
        return fail.code;
    };
    observations[5] = 1;
    EXPECT_EQ(code(), XE_SOBS_LOW);
    // Two observations are enough, and now it's the variables that are lacking.
    observations[6] = 1;
    EXPECT_EQ(code(), XE_SVAR_LOW);
    variables[1] = -1;
    EXPECT_EQ(code(), XE_INT_ARRAY_1);
    EXPECT_TRUE(fail.says("Value -1 given to svar[1]")) << fail.message;
}

TEST(LineThroughData, ReachesTheCertifiedDigits)
{
    for (const LinearProblem& problem : linear_problems()) {
        // The line has a single x, so problems with more columns are skipped.
        if (problem.x.columns != 1) continue;
        SCOPED_TRACE(problem.name);
        const Integer n = problem.x.rows;
        const bool constant = problem.constant;
        double a, b, err_a, err_b, rsq, rss, df, result[20];
        ErrorRecord fail;
        g02cac(constant ? Xel_AboutMean : Xel_AboutZero, n, problem.x.elements.data(), problem.y.data(), nullptr, &a,
               &b, &err_a, &err_b, &rsq, &rss, &df, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        // The slope is the last coefficient whether or not there is a constant before it.
        EXPECT_NEAR(b / problem.b.back(), 1.0, 1e-14);
        EXPECT_NEAR(err_b / problem.se.back(), 1.0, 1e-13);
        EXPECT_NEAR(rss / problem.rss, 1.0, 1e-13);
        // The bool counts as 1, so a line with a constant leaves n - 2 degrees of freedom.
        EXPECT_EQ(df, n - 1 - constant);
        if (!constant) continue;
        EXPECT_NEAR(a / problem.b[0], 1.0, 1e-12);
        EXPECT_NEAR(err_a / problem.se[0], 1.0, 1e-13);
        Integer ifail = 1;
        g02caf_f(&n, problem.x.elements.data(), problem.y.data(), result, &ifail);
        EXPECT_EQ(ifail, 0);
        // Both entries must do the same arithmetic, as equality is to the last bit. What follows
        // ties the other elements to each other: the square of the correlation is rsq.
        EXPECT_EQ(result[5], b);
        EXPECT_EQ(result[8], err_a);
        EXPECT_NEAR(result[9] * result[9] / result[14], 1.0, 1e-9);  // t^2 = F
        EXPECT_NEAR(result[4] * result[4], rsq, 1e-14);
    }
}

// Limits by another program, from the data with each observation repeated as often as its weight says.
TEST(LineThroughData, HasConfidenceLimits)
{
    const double x[] = {1, 2, 3, 5, 8, 13}, y[] = {2.1, 3.9, 6.2, 9.7, 16.5, 25.8}, wt[] = {1, 2, 1, 3, 1, 2};
    // Each list has the lower and upper limit of one interval and then those of the second, wider
    // one, at the first and at the last observation.
    const struct {
        Xel_RegressionMean mean;
        double first[4], last[4];
    } cases[] = {{Xel_AboutMean,
                  {1.663839041865702, 2.274079829386504, 1.399830039774563, 2.538088831477643},
                  {25.460359295367443, 26.278617776942948, 25.259393615473083, 26.479583456837307}},
                 {Xel_AboutZero,
                  {1.962596646802322, 2.015585171379496, 1.510946461508026, 2.467235356673792},
                  {25.513756408430183, 26.202607227933449, 25.304956154626431, 26.411407481737200}}};
    for (const auto& c : cases) {
        double yhat[6], limits[4][6], h[6], res[6], rms, leverage = 0.0;
        ErrorRecord fail;
        g02cbc(c.mean, 6, x, y, wt, 0.95, 0.9, yhat, limits[0], limits[1], limits[2], limits[3], h, res, &rms, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (int k = 0; k < 4; ++k) {
            EXPECT_NEAR(limits[k][0], c.first[k], 3e-5);
            EXPECT_NEAR(limits[k][5], c.last[k], 3e-5);
        }
        EXPECT_NEAR(yhat[0], 0.5 * (c.first[0] + c.first[1]), 3e-5);
        EXPECT_NEAR(res[0], y[0] - yhat[0], 1e-14);
        for (const double own : h) leverage += own;
        // Leverages add up to the number of coefficients, two for a line with a constant and one
        // for a line through the origin.
        EXPECT_NEAR(leverage, c.mean == Xel_AboutMean ? 2.0 : 1.0, 1e-14);
    }
}

TEST(LineThroughData, SaysWhenItTellsLittle)
{
    double a, b, err_a, err_b, rsq, rss, df, out[7][3], rms;
    ErrorRecord fail;
    // Empty weights stand for none and are passed as a null pointer.
    const auto fit = [&](Xel_RegressionMean mean, const Vector& x, const Vector& y, const Vector& wt) {
        g02cac(mean, x.size(), x.data(), y.data(), wt.empty() ? nullptr : wt.data(), &a, &b, &err_a, &err_b, &rsq, &rss,
               &df, &fail);
        return fail.code;
    };
    const auto limits = [&](const Vector& x, const Vector& y, const Vector& wt) {
        g02cbc(Xel_AboutMean, x.size(), x.data(), y.data(), wt.empty() ? nullptr : wt.data(), 0.9, 0.9, out[0], out[1],
               out[2], out[3], out[4], out[5], out[6], &rms, &fail);
        return fail.code;
    };
    const Vector x{1, 2, 3}, y{2, 4, 6}, same{0.1, 0.1, 0.1};
    // The points lie on y = 2x, which gives a warning only, as the slope is still there.
    EXPECT_EQ(fit(Xel_AboutMean, x, y, {}), XW_RSS_EQ_ZERO);
    EXPECT_EQ(b, 2.0);
    EXPECT_EQ(fit(Xel_AboutMean, x, same, {}), XE_X_OR_Y_IDEN);
    EXPECT_EQ(fit(Xel_AboutMean, {1, 2}, {1, 2}, {}), XE_ZERO_DOF_RESID);
    // The weights add up to 2, the number of coefficients, which leaves no degrees of freedom.
    EXPECT_EQ(fit(Xel_AboutMean, x, y, {1, 0.5, 0.5}), XE_SW_LOW);
    // These add up to slightly more than 1 and 2.
    EXPECT_EQ(fit(Xel_AboutZero, {1, 2, 3, 4}, {1, 3, 2, 5}, {0.4, 0.2, 0.3, 0.1}), XE_SW_LOW);
    EXPECT_EQ(fit(Xel_AboutMean, {1, 2, 3, 4}, {1, 3, 2, 5}, {0.8, 0.4, 0.6, 0.2}), XE_SW_LOW);
    // The weights add up to 3, enough by themselves, but a single point carries all of them.
    EXPECT_EQ(fit(Xel_AboutMean, x, y, {3, 0, 0}), XE_WT_LOW);
    EXPECT_EQ(fit(Xel_AboutZero, x, y, {1, 0, -1}), XE_NEG_WEIGHT);
    EXPECT_EQ(limits(same, y, {}), XE_X_IDEN);
    EXPECT_EQ(limits(x, y, {}), XW_RMS_EQ_ZERO);
    EXPECT_EQ(limits(x, {1, 5, 2}, {1, 1, 0.5}), XE_SW_LOW);  // half a degree of freedom
    const Integer n = 3;
    double result[20];
    Integer ifail = 1;
    g02caf_f(&n, x.data(), y.data(), result, &ifail);
    // F would be infinite with no residuals, and the largest double is given for it.
    EXPECT_EQ(result[14], 0x1.fffffffffffffp1023);
}
