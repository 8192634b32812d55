// Factor analysis by maximum likelihood.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "stats/multivariate/iris.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/e04.h"
#include "xel/g03.h"

using xel::test::ErrorRecord;
using xel::test::iris_data;
using xel::test::irises;

namespace {

using Doubles = std::vector<double>;

// The arrays take what g03cac writes, and analyse sizes them from m and nfac before the call. The
// fail record travels with them because analyse checks nothing itself, so a test has to look at
// fail.code where the outcome matters. loadings has a row for each variable and a column for each
// factor; res has the pairs below the diagonal, row by row.
struct Factors {
    Doubles e, stat, com, psi, res, loadings;
    ErrorRecord fail;
};
// Of all variables, with one in front that takes no part. n is the number of observations behind a matrix.
Factors analyse(Xel_FactorInput matrix, Integer n, Integer m, const Doubles& x, Integer nfac, double eps = 0.005,
                const Doubles& weights = {}, Xel_Optim_Options* options = nullptr)
{
    Factors r{Doubles(m), Doubles(4), Doubles(m), Doubles(m), Doubles(m * (m - 1) / 2), Doubles(m * nfac), {}};
    std::vector<Integer> isx(m + 1, 1);
    isx[0] = 0;
    // A matrix needs a row of sevens on top as well as the column in front, data only the column:
    // with m = 6 the matrix becomes 7 by 7. The loop steps by m until it meets x.end(), so the
    // length of x has to be a multiple of m.
    Doubles wide(matrix == Xel_MatCorr_Covar ? m + 1 : 0, 7.0);
    for (auto row = x.begin(); row != x.end(); row += m) {
        wide.push_back(7.0);
        wide.insert(wide.end(), row, row + m);
    }
    Xel_Optim_Options silent;
    e04xxc(&silent);
    silent.list = FALSE;
    silent.print_level = Xel_NoPrint;
    // With isx[0] at zero the sevens must not show in the results. A caller's options go in by
    // pointer, so a test can read options.iter afterwards and has to free them itself; silent is
    // set up and freed here in either case.
    g03cac(matrix, n, m + 1, wide.data(), m + 1, m, isx.data(), nfac, weights.empty() ? nullptr : weights.data(),
           r.e.data(), r.stat.data(), r.com.data(), r.psi.data(), r.res.data(), r.loadings.data(), nfac,
           options != nullptr ? options : &silent, eps, &r.fail);
    e04xzc(&silent, "", nullptr);
    return r;
}

// Six tests of ability and intelligence, given to 112 people (Smith and Stanley, 1983).
const Doubles ability = {24.641, 5.991,  33.520, 6.023,  20.755, 29.701,  5.991,  6.700,  18.137,
                         1.782,  4.936,  7.204,  33.520, 18.137, 149.831, 19.424, 31.430, 50.753,
                         6.023,  1.782,  19.424, 12.711, 4.757,  9.075,   20.755, 4.936,  31.430,
                         4.757,  52.604, 66.762, 29.701, 7.204,  50.753,  9.075,  66.762, 135.292};

TEST(FactorAnalysis, OfAbilityTests)
{
    const Factors two = analyse(Xel_MatCorr_Covar, 112, 6, ability, 2);
    ASSERT_EQ(two.fail.code, XE_NOERROR) << two.fail.message;
    const double uniquenesses[] = {0.4552242, 0.5893322, 0.2181796, 0.7694214, 0.0524518, 0.3335883};
    // Criterion, chi-squared, degrees of freedom and probability. Six variables and two factors
    // leave ((6 - 2)^2 - (6 + 2)) / 2 = 4 degrees, and chi-squared is the criterion times 111 -
    // 17/6 - 4/3 = 106.83, which is 6.1066.
    const double statistics[] = {0.0571602168, 6.1066164988, 4.0, 0.1913263156};
    for (int k = 0; k < 4; ++k) EXPECT_NEAR(two.stat[k], statistics[k], 1e-8) << k;
    // The first eigenvalue, of the matrix scaled by the uniquenesses, exceeds the sum of squared
    // loadings over psi by one, so the sum starts at one.
    double eigenvalue = 1.0;
    for (int i = 0; i < 6; ++i) {
        // Steps of 7 go down the diagonal of the 6 by 6 matrix. psi is in the units of the matrix
        // and becomes a uniqueness only when divided by the variance.
        const double variance = ability[7 * i], *row = &two.loadings[2 * i];
        EXPECT_NEAR(two.psi[i] / variance, uniquenesses[i], 2e-6) << i;
        // Where the likelihood is greatest, the model reproduces the variances.
        EXPECT_NEAR(row[0] * row[0] + row[1] * row[1] + two.psi[i], variance, 1e-7 * variance) << i;
        EXPECT_NEAR(two.com[i], 1.0 - two.psi[i] / variance, 1e-14);
        eigenvalue += row[0] * row[0] / two.psi[i];
    }
    EXPECT_NEAR(two.e[0], eigenvalue, 1e-12 * eigenvalue);
    // Variables 2 and 0 have place 2 * 1 / 2 + 0 = 1 in res, and their covariance is 33.520.
    EXPECT_NEAR(two.res[1], ability[2] - two.loadings[0] * two.loadings[4] - two.loadings[1] * two.loadings[5], 1e-12);

    // Other units for the tests change nothing but the units of the results.
    const double units[] = {1e-9, 1.0, 1e6, 3.0, 1e3, 1e-2};
    Doubles rescaled = ability;
    // Entry 2 is in row 0 and column 2, so it is multiplied by 1e-9 * 1e6 = 1e-3. Using both units
    // keeps the matrix symmetric and its correlations as they were.
    for (int i = 0; i < 36; ++i) rescaled[i] *= units[i / 6] * units[i % 6];
    const Factors same = analyse(Xel_MatCorr_Covar, 112, 6, rescaled, 2);
    for (int i = 0; i < 6; ++i) {
        EXPECT_NEAR(same.com[i], two.com[i], 1e-12) << i;
        EXPECT_NEAR(same.loadings[2 * i] / units[i], two.loadings[2 * i], 1e-10) << i;
    }
}

TEST(FactorAnalysis, OfIrisesWithAUniquenessAtItsBound)
{
    const Doubles x = iris_data();
    const Factors one = analyse(Xel_DataCorr, irises, 4, x, 1);
    ASSERT_EQ(one.fail.code, XE_NOERROR) << one.fail.message;
    // The third stops at eps, and there the variance is no longer reproduced: 0.9975452^2 + 0.005
    // is 1.0001, while the first variable gives 0.7598 + 0.2402 = 1.
    const double uniquenesses[] = {0.2402284, 0.8218642, 0.005, 0.0693334};
    // A factor may come out with all its signs turned. The first expected loading is positive, so
    // the sign of the first one found settles the others.
    const double sign = std::copysign(1.0, one.loadings[0]);
    const double loadings[] = {0.8716488, -0.4220614, 0.9975452, 0.9647106};
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR(one.psi[i], uniquenesses[i], 1e-6) << i;
        EXPECT_NEAR(one.loadings[i], sign * loadings[i], 1e-6) << i;
    }
    EXPECT_NEAR(one.stat[0], 0.5850129934, 1e-9);
    EXPECT_NEAR(one.stat[1], 85.5093992034, 1e-7);
    EXPECT_EQ(one.stat[2], 2.0);

    // In the scale of the variables, and with each observation standing for two.
    const Factors covariance = analyse(Xel_DataCovar, irises, 4, x, 1, 0.005, Doubles(irises, 2.0));
    double mean = 0.0, squares = 0.0;
    for (Integer i = 0; i < irises; ++i) mean += x[4 * i] / irises;
    for (Integer i = 0; i < irises; ++i) squares += 2.0 * (x[4 * i] - mean) * (x[4 * i] - mean);
    // The weights count as observations, so the divisor is their sum less one. psi grows with this
    // variance and the loadings with its root, but communalities and residuals are expected to
    // stay as they were for correlations.
    const double variance = squares / (2.0 * irises - 1.0);
    EXPECT_NEAR(covariance.psi[0], variance * one.psi[0], 1e-8);
    EXPECT_NEAR(std::fabs(covariance.loadings[0]), std::sqrt(variance) * std::fabs(one.loadings[0]), 1e-8);
    EXPECT_NEAR(covariance.com[0], one.com[0], 1e-8);
    EXPECT_NEAR(covariance.res[0], one.res[0], 1e-8);

    // More factors than the correlations determine fit perfectly at many points, which is no reason for a warning.
    for (const Integer factors : {3, 4, 5, 6}) {
        const Factors all = analyse(Xel_MatCorr_Covar, 112, 6, ability, factors);
        EXPECT_EQ(all.fail.code, XE_NOERROR) << factors;
        EXPECT_NEAR(all.stat[0], 0.0, 1e-13);
    }

    // Nor is it one that there is nothing to explain.
    const Factors none = analyse(Xel_MatCorr_Covar, 9, 3, {1, 0, 0, 0, 1, 0, 0, 0, 1}, 1);
    EXPECT_EQ(none.fail.code, XE_NOERROR);
    EXPECT_NEAR(none.stat[0], 0.0, 1e-13);

    // As many factors as leave no degrees of freedom for a test.
    const Factors three = analyse(Xel_DataCorr, irises, 4, x, 2);
    EXPECT_GT(three.stat[0], 0.0);
    for (int k = 1; k < 4; ++k) EXPECT_EQ(three.stat[k], 0.0);
}

TEST(FactorAnalysis, FindsTheDeeperOfTwoValleys)
{
    // In the other one, with a misfit of 2.877, the factor is the fifth variable.
    const Doubles correlations = {1.00, 0.98, 0.62, 0.39, 0.65, 0.98, 1.00, 0.58, 0.35, 0.61, 0.62, 0.58, 1.00,
                                  0.67, 0.89, 0.39, 0.35, 0.67, 1.00, 0.78, 0.65, 0.61, 0.89, 0.78, 1.00};
    // A search that ended in the other valley would miss the expected value by 0.889, far beyond
    // the tolerance, though it might report no error.
    const Factors one = analyse(Xel_MatCorr_Covar, 93, 5, correlations, 1);
    EXPECT_EQ(one.fail.code, XE_NOERROR);
    EXPECT_NEAR(one.stat[0], 1.987953238, 1e-8);
}

TEST(FactorAnalysis, PrintsTheCommunalities)
{
    const xel::test::TemporaryFile file;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_Soln;
    std::snprintf(options.outfile, sizeof options.outfile, "%s", file.name());
    const Factors one = analyse(Xel_DataCorr, irises, 4, iris_data(), 1, 0.005, {}, &options);
    EXPECT_EQ(one.fail.code, XE_NOERROR);
    EXPECT_GT(options.iter, 0);
    const std::string text = file.text();
    EXPECT_NE(text.find("Criterion =     5.850130e-01\n\n             Variable    Standardized\n"
                        "                         Communalities\n"
                        "                1           0.7598\n                2           0.1781\n"
                        "                3           0.9950 * at lower bound\n                4           0.9307\n"),
              std::string::npos)
        << text;
    // The options belong to the caller and are used again below, so no printing function may be
    // left behind in them.
    EXPECT_EQ(options.print_fun, nullptr);

    // No step at all: the results are those of the start.
    options.print_level = Xel_NoPrint;
    // Reaching the limit is reported, yet the results are filled in all the same, with a misfit
    // above that of the full search.
    options.max_iter = 0;
    const Factors start = analyse(Xel_DataCorr, irises, 4, iris_data(), 1, 0.005, {}, &options);
    EXPECT_EQ(start.fail.code, XW_TOO_MANY_ITER);
    EXPECT_GT(start.stat[0], one.stat[0]);

    options.step_max = 1e-9;
    const Factors refused = analyse(Xel_DataCorr, irises, 4, iris_data(), 1, 0.005, {}, &options);
    EXPECT_EQ(refused.fail.code, XE_2_REAL_ARG_LT);
    EXPECT_TRUE(refused.fail.says("options.step_max"));

    // The options are checked before the kind of the matrix.
    options.step_max = 4.0;
    std::snprintf(options.outfile, sizeof options.outfile, "stdin");
    const auto unknown = static_cast<Xel_FactorInput>(0);
    EXPECT_EQ(analyse(unknown, irises, 4, iris_data(), 1, 0.005, {}, &options).fail.code, XE_NOT_APPEND_FILE);
    e04xzc(&options, "", nullptr);
}

TEST(FactorAnalysis, RefusesVariablesThatDependOnEachOther)
{
    Doubles x = iris_data();
    for (Integer i = 0; i < irises; ++i) x[4 * i + 3] = 10.0 - 2.0 * x[4 * i];
    EXPECT_EQ(analyse(Xel_DataCorr, irises, 4, x, 1).fail.code, XE_MAT_RANK);
    // 0.1 has no exact binary form, so rounding in the mean may leave a tiny variance instead of
    // zero. The column has to be refused either way.
    for (Integer i = 0; i < irises; ++i) x[4 * i + 3] = 0.1;
    EXPECT_EQ(analyse(Xel_DataCovar, irises, 4, x, 1).fail.code, XE_MAT_RANK);
    // A covariance of 2 between variances of 1 gives the eigenvalues 3 and -1, which no data can
    // have.
    EXPECT_EQ(analyse(Xel_MatCorr_Covar, 9, 2, {1.0, 2.0, 2.0, 1.0}, 1).fail.code, XE_MAT_RANK);
    // The third is the sum of the others.
    EXPECT_EQ(analyse(Xel_MatCorr_Covar, 9, 3, {1, 0, 1, 0, 1, 1, 1, 1, 2}, 1).fail.code, XE_MAT_RANK);
    // Of two equal directions only one can be the third factor.
    const Doubles pairs = {1, 0.8, 0, 0, 0.8, 1, 0, 0, 0, 0, 1, 0.8, 0, 0, 0.8, 1};
    EXPECT_EQ(analyse(Xel_MatCorr_Covar, 9, 4, pairs, 3).fail.code, XE_MAT_RANK);

    Doubles weights(irises, 0.0);
    // Nine rows take part, but what counts is the sum of their weights, 9 * 0.5 = 4.5, and the
    // message has to give that number.
    for (int i = 0; i < 9; ++i) weights[10 * i] = 0.5;
    const Factors few = analyse(Xel_DataCorr, irises, 4, iris_data(), 1, 0.005, weights);
    EXPECT_EQ(few.fail.code, XE_OBSERV_LT_VAR);
    EXPECT_TRUE(few.fail.says("= 4.5"));
}

}  // namespace
