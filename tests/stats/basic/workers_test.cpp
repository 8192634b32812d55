// The workers that only translate arguments, beside functions that do the same.
#include <gtest/gtest.h>

#include <cmath>

#include "stats/basic/range_integral.hpp"
#include "support/twins.hpp"
#include "xel/internal/g01.h"
#include "xel/internal/g08.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

const Out one(1);
const Out<Integer> count(1), ifail(std::vector<Integer>{1});

}  // namespace

TEST(ProbabilityWorkers, GiveTheHypergeometricDistributionInParts)
{
    // 7 of 12 drawn are among the 15 marked ones of 40.
    EXPECT_EQ(left_by(g01blz, 7, 40, 15, 12, one, one, one, ifail),
              left_by(g01blc, 40, 15, 12, 7, one, one, one, ErrorRecord()));
    // The workers give the tails in units of the single probability eq, so they are compared with
    // quotients. Here le / eq is about 16.07 and gt / eq about 0.274; the first includes the 7
    // itself, the second doesn't.
    ErrorRecord fail;
    double le, gt, eq, below, above;
    g01blc(40, 15, 12, 7, &le, &gt, &eq, &fail);
    g01blx(7, 40, 15, 12, &below);
    g01bly(7, 40, 15, 12, &above);
    EXPECT_NEAR(below, le / eq, 1e-13 * below);
    EXPECT_NEAR(above, gt / eq, 1e-13);
}

TEST(ProbabilityWorkers, DescribeTheStudentizedRange)
{
    // Block and the next call must have the same three arguments, or the pairs below would
    // integrate over different ranges.
    Xel_RangeBlock block = xel::stats::range_integral(3.5, 12.0, 4);
    left_by(g01emf_f, 3.5, 12.0, 4, ifail);  // which the functions without a record refer to
    EXPECT_EQ(left_by(g01emw_c, 0.9, &block), left_by(g01emw_f, 0.9));
    EXPECT_EQ(left_by(g01emx_c, 0.9, &block), left_by(g01emx_f, 0.9));
    EXPECT_EQ(left_by(g01emy_c, 1.25, 0.9, &block), left_by(g01emy_f, 1.25, 0.9));

    double q[2], p[2];
    Integer flag = 0;
    g01fmz_c(0.95, 10.0, 3, &q[0], &q[1], &p[0], &p[1], &flag);
    EXPECT_EQ(flag, 0);
    // Exact equality holds only if the worker took both probabilities from this same function at
    // the ends it returns.
    EXPECT_EQ(p[0], g01emf_c(q[0], 10.0, 3, &flag));
    EXPECT_EQ(p[1], g01emf_c(q[1], 10.0, 3, &flag));
    // The product is negative only when one probability lies below 0.95 and the other above it, so
    // the two ends enclose the quantile.
    EXPECT_LT((p[0] - 0.95) * (p[1] - 0.95), 0.0);
}

TEST(RankTestWorkers, CompareSamples)
{
    // The pooled sample holds x first and then more, the order in which the functions with a
    // single array expect their groups. The pair 4.0 and 4.0 of x and y is a tie.
    const Vector x = {1.5, 4.0, 2.5, 7.0, 3.0}, y = {2.0, 4.0, 3.5, 1.0, 8.0}, more = {2.75, 9.5, 5.0},
                 all = {1.5, 4.0, 2.5, 7.0, 3.0, 2.75, 9.5, 5.0}, w(8);
    const std::vector<Integer> sizes = {4, 1, 3};
    // The two functions give the second and third result in opposite order, hence the exchange of
    // signs[1] and signs[2] below.
    const Left signs = left_by(g08aac, 5, x, y, count, one, count, ErrorRecord());
    EXPECT_EQ(left_by(g08aaf_f, x, y, 5, count, count, one, ifail), (Left{signs[0], signs[2], signs[1], signs[3]}));
    EXPECT_EQ(left_by(g08acf_f, all, 8, 5, w, count, count, one, ifail),
              left_by(g08acc, 5, x, 3, more, count, count, one, ErrorRecord()));
    EXPECT_EQ(left_by(g08aff_f, all, 8, sizes, 3, w, one, one, ifail),
              left_by(g08afc, 3, sizes, all, 8, one, one, ErrorRecord()));
    // Of the sums of 1, 2 and 4 with any signs, those from 0 to 4.
    EXPECT_EQ(left_by(g08agz_f, 3, std::vector<Integer>{1, 2, 4}, 4, one), numbers({0.625}));
}

TEST(FitTestWorkers, CompareDistributions)
{
    const Vector x = {1.5, 4.0, 2.5, 7.0, 3.0, 6.0}, y = {2.0, 3.5, 1.0, 8.0}, w(6);
    // One side names the statistic, the other numbers it from 1, so the order of the array must
    // match kind + 1.
    for (const Integer kind : {0, 1, 2}) {
        constexpr Xel_TestStatistics statistics[] = {Xel_TestStatisticsDAbs, Xel_TestStatisticsDPos,
                                                     Xel_TestStatisticsDNeg};
        EXPECT_EQ(left_by(g08cdf_f, 6, x, 4, y, kind + 1, one, one, one, w, w, ifail),
                  left_by(g08cdc, 6, x, 4, y, statistics[kind], one, one, one, ErrorRecord()));
    }
    // The statistic is read back from its text, and its probability must then come out the same
    // from the sizes 6 and 4 alone.
    const Left found = left_by(g08cdc, 6, x, 4, y, Xel_TestStatisticsDAbs, one, one, one, ErrorRecord());
    EXPECT_EQ(left_by(g08cdz_f, 6, 4, std::stod(found[0]), ifail), (Left{found[2], "0"}));
}

TEST(FitTestWorkers, KnowTheirDistributions)
{
    ErrorRecord fail;
    const double par[] = {3.0, 4.0};
    // At 5 with the parameters 3 and 4 the normal case is (5 - 3) / sqrt(4) = 1, and the
    // exponential one 1 - exp(-3 * 5). Letters of both cases are given.
    const struct {
        const char* letter;
        double p;
    } cases[] = {{"N", g01eac(Xel_LowerTail, 1.0, &fail)},
                 {"e", -std::expm1(-15.0)},
                 {"C", g01ecc(Xel_LowerTail, 5.0, 3.0, &fail)},
                 {"g", g01efc(Xel_LowerTail, 5.0, 3.0, 4.0, &fail)}};
    for (const auto& [letter, p] : cases) {
        Integer flag = 0;
        EXPECT_NEAR(g08cgz_f(letter, 5.0, par, &flag, 1), p, 1e-15) << letter;
        EXPECT_EQ(flag, 0);
    }
}

TEST(RandomnessWorkers, MeasureExcessByTheInverse)
{
    // (2, 3) with the matrix 4 2
    //                        2 5
    const Vector x = {2.0, 3.0}, upper = {4.0, 9.0, 9.0, 2.0, 5.0, 9.0}, lower = {4.0, 2.0, 9.0, 9.0, 5.0, 9.0}, w(5);
    // The inverse is (5 -2; -2 4) / 16, so the form is (20 - 24 + 36) / 16 = 2. The nines stand in
    // the other triangle and in the padding of the columns; reading one would change the result.
    const Left found = left_by(g08eay_f, "U", 2, upper, 3, x, one, w, ifail, 1);
    EXPECT_NEAR(std::stod(found[0]), 2.0, 1e-15);
    EXPECT_EQ(found[1], "0");
    EXPECT_EQ(left_by(g08eay_f, "l", 2, lower, 3, x, one, w, ifail, 1), found);
}
