// Means, sums of squares, covariances and correlations.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/g02.h"
#include "xel/internal/g02.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// Michelson's speeds of light in air, less 299000 km/s and in 1000 km/s after that.
Vector michelson()
{
    Vector speeds{850,  740, 900, 1070, 930, 850, 950, 980, 980, 880, 1000, 980, 930, 650, 760, 810, 1000,
                  1000, 960, 960, 960,  940, 960, 940, 880, 800, 850, 880,  900, 840, 830, 790, 810, 880,
                  880,  830, 800, 790,  760, 800, 880, 880, 880, 860, 720,  720, 620, 860, 970, 950, 880,
                  910,  850, 870, 840,  840, 850, 840, 840, 840, 890, 810,  810, 820, 800, 770, 760, 740,
                  750,  760, 910, 920,  890, 860, 880, 720, 840, 850, 850,  780, 890, 840, 780, 810, 760,
                  810,  790, 810, 820,  850, 870, 870, 810, 740, 810, 940,  950, 800, 810, 870};
    // Each entry becomes thousands of km/s: 850 turns into (299000 + 850) / 1000 = 299.85.
    for (double& x : speeds) x = (299000.0 + x) / 1000.0;
    return speeds;
}
// offset + 0.2, then offset + 0.1 and offset + 0.3 in turn.
Vector alternating(double offset)
{
    // Of the 1001 values, 500 lie 0.1 below offset + 0.2 and 500 lie 0.1 above it. So the mean is
    // offset + 0.2 and the deviation sqrt(1000 * 0.01 / 1000) = 0.1, whatever the offset.
    Vector x(1001, offset + 0.2);
    for (std::size_t i = 1; i < x.size(); ++i) x[i] = offset + (i % 2 == 1 ? 0.1 : 0.3);
    return x;
}

// The digits that agree with a certified value.
double digits(double x, double certified) { return -std::log10(std::max(std::fabs(x / certified - 1.0), 1e-16)); }

// Sums of products about the means, or about 0, by plain loops in long double.
struct Reference {
    double sum_of_weights;
    // The sums are the lower triangle, row by row: the pair (j, k) with k <= j is at j * (j + 1) /
    // 2 + k, so (2, 1) is at 4.
    Vector means, sums;

    Reference(bool about_means, const Matrix<double>& x, const Vector& weights, const std::vector<Integer>& columns)
    {
        // Rows of weight 0 are skipped, not multiplied by 0, because 0 times NaN is NaN and would
        // spoil the sum.
        const auto total = [&](auto term) {
            long double sum = 0.0;
            for (Integer i = 0; i < x.rows; ++i)
                if (weights[i] > 0.0) sum += static_cast<long double>(weights[i]) * term(i);
            return sum;
        };
        const long double w = total([](Integer) { return 1.0L; });
        std::vector<long double> mean;
        for (const Integer j : columns) mean.push_back(total([&](Integer i) { return (long double){x(i, j)}; }) / w);
        for (std::size_t j = 0; j < columns.size(); ++j)
            for (std::size_t k = 0; k <= j; ++k)
                sums.push_back(total([&](Integer i) {
                    return (x(i, columns[j]) - (about_means ? mean[j] : 0.0L)) *
                           (x(i, columns[k]) - (about_means ? mean[k] : 0.0L));
                }));
        sum_of_weights = w;
        // The means are rounded to double only now, since the sums above subtract them in long
        // double.
        means.assign(mean.begin(), mean.end());
    }
};

// Compares as many elements as b has, so a may be longer. A NaN in a counts as infinitely far off,
// because fmax would otherwise drop it and the comparison would pass.
double largest_difference(const Vector& a, const Vector& b)
{
    double largest = 0.0;
    for (std::size_t i = 0; i < b.size(); ++i)
        largest = std::fmax(largest, std::isnan(a[i]) ? INFINITY : std::fabs(a[i] - b[i]));
    return largest;
}

}  // namespace

// Reference data of the National Institute of Standards and Technology. The digits of the last ones are limited by
// their rounding to doubles.
TEST(CertifiedSummaries, KeepTheirDigits)
{
    struct Case {
        const char* name;
        Vector x;
        // The least digits are asked of the deviation only; the mean has to reach 15 in each case.
        double mean, deviation, least_digits;
    };
    // Doubles near 1e7 are about 1.9e-9 apart, so 1e7 + 0.1 may be off by 9e-10. Against a
    // deviation of 0.1 that is a relative error near 1e-8, which is why NumAcc4 can't be asked for
    // many more than 8 digits.
    for (const Case& c : std::vector<Case>{{"Michelso", michelson(), 299.8524, 0.0790105478190518, 13.5},
                                           {"NumAcc1", {10000001, 10000003, 10000002}, 10000002, 1, 15},
                                           {"NumAcc2", alternating(1.0), 1.2, 0.1, 14},
                                           {"NumAcc3", alternating(1e6), 1000000.2, 0.1, 9.4},
                                           {"NumAcc4", alternating(1e7), 10000000.2, 0.1, 8.2}}) {
        SCOPED_TRACE(c.name);
        double sw, mean, deviation, r, v;
        ErrorRecord fail;
        // With a single variable, r and v are 1 by 1 matrices, so plain doubles with a row length
        // of 1 will do.
        g02bxc(c.x.size(), 1, c.x.data(), 1, nullptr, nullptr, &sw, &mean, &deviation, &r, 1, &v, 1, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_GE(digits(mean, c.mean), 15.0);
        EXPECT_GE(digits(deviation, c.deviation), c.least_digits);
        EXPECT_EQ(r, 1.0);
    }
}

// 150 variables need several blocks of them; rows of weight 0 hold what would spoil everything.
TEST(SumsOfSquares, AgreeWithPlainLoopsInEveryForm)
{
    const Integer n = 250, m = 150;
    Matrix<double> x = random_matrix<double>(n, m);
    // The shifts run from 0 to 60, so that sums about the means and sums about 0 are clearly
    // different.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < m; ++j) x(i, j) += 10.0 * (j % 7);
    Vector weights(n), ones(n, 1.0);
    // The weights are 0, 0.5, 1.5 or 2.5. Their sum is exact in binary, so it can be compared with
    // EXPECT_EQ below.
    for (Integer i = 0; i < n; ++i) weights[i] = i % 5 == 0 ? 0.0 : 0.5 + i % 3;
    Matrix<double> spoiled = x;
    // NaN would survive a multiplication by 0. The finite 1e17 would not, but it would swamp the
    // digits of a mean or a shift that took it in.
    for (Integer i = 0; i < n; i += 5)
        for (Integer j = 0; j < m; ++j) spoiled(i, j) = j % 2 == 0 ? NAN : 1e17;
    std::vector<Integer> all(m), selection(m), selected;
    for (Integer j = 0; j < m; ++j) {
        all[j] = j;
        // Any positive number selects a variable, so both 1 and 2 occur. A third of the variables
        // has 0, which leaves 100 of the 150.
        selection[j] = j % 3 == 1 ? 0 : 1 + j % 2;
        if (selection[j] > 0) selected.push_back(j);
    }

    for (const bool about_means : {true, false})
        for (const bool weighted : {false, true}) {
            // Without weights each row counts, so the spoiled rows may only be used together with
            // the weights.
            const Matrix<double>& data = weighted ? spoiled : x;
            const double* const wt = weighted ? weights.data() : nullptr;
            const Reference expected(about_means, data, weighted ? weights : ones, all);
            // About 0, the shift of 60 alone adds 250 * 3600 = 900000 to a sum, where neighbouring
            // doubles are 1.2e-10 apart. An absolute bound has to be wider there.
            const double bound = about_means ? 1e-12 : 1e-8;
            double sw;
            Vector means(m), sums(m * (m + 1) / 2);
            ErrorRecord fail;
            g02buc(about_means ? Xel_MeanInclude : Xel_MeanZero, n, m, data.elements.data(), m, wt, &sw, means.data(),
                   sums.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_EQ(sw, expected.sum_of_weights);
            EXPECT_LE(largest_difference(means, expected.means), 1e-13);
            EXPECT_LE(largest_difference(sums, expected.sums), bound);

            Vector columns(n * m), column_sums(sums.size());
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < m; ++j) columns[j * n + i] = data(i, j);
            Integer ifail = 1;
            // The letters are given in both cases on purpose of coverage: "M" and "z", "w" and "U"
            // all have to be understood.
            g02buf_f(about_means ? "M" : "z", weighted ? "w" : "U", &n, &m, columns.data(), &n, wt, &sw, means.data(),
                     column_sums.data(), &ifail, 1, 1);
            ASSERT_EQ(ifail, 0);
            // Equality to the last bit: both storage orders have to go through the same
            // arithmetic.
            EXPECT_EQ(column_sums, sums);
        }

    // Selected variables; and the same with column-major matrices, which know no selection.
    const Reference expected(true, spoiled, weights, selected);
    const Integer k = static_cast<Integer>(selected.size());
    double sw;
    // The results are k by k, but their rows are m apart, so element (i, j) is at i * m + j and
    // the rest of each row isn't looked at.
    Vector means(k), deviations(k), r(k * m), v(k * m);
    ErrorRecord fail;
    g02bxc(n, m, spoiled.data(), m, selection.data(), weights.data(), &sw, means.data(), deviations.data(), r.data(), m,
           v.data(), m, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LE(largest_difference(means, expected.means), 1e-13);
    Vector columns(n * k), by_columns_r(k * k), by_columns_v(k * k), by_columns_deviations(k);
    // The selection is made by hand here: column j of the copy is variable selected[j].
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < k; ++j) columns[j * n + i] = spoiled(i, selected[j]);
    Integer ifail = 1;
    g02bxf_f("W", &n, &k, columns.data(), &n, weights.data(), means.data(), by_columns_deviations.data(),
             by_columns_v.data(), &k, by_columns_r.data(), &ifail, 1);
    ASSERT_EQ(ifail, 0);
    // Only one triangle is stored, so the larger index is taken as the row: (1, 3) and (3, 1) both
    // give 3 * 4 / 2 + 1 = 7.
    const auto sum = [&](Integer i, Integer j) {
        return expected.sums[std::max(i, j) * (std::max(i, j) + 1) / 2 + std::min(i, j)];
    };
    for (Integer i = 0; i < k; ++i) {
        // The weights act as frequencies here, hence the divisor sw - 1.
        EXPECT_NEAR(deviations[i], std::sqrt(sum(i, i) / (sw - 1.0)), 1e-13);
        EXPECT_EQ(deviations[i], by_columns_deviations[i]);
        for (Integer j = 0; j < k; ++j) {
            ASSERT_NEAR(v[i * m + j], sum(i, j) / (sw - 1.0), 1e-13);
            ASSERT_NEAR(r[i * m + j], sum(i, j) / std::sqrt(sum(i, i) * sum(j, j)), 1e-13);
            ASSERT_EQ(v[i * m + j], by_columns_v[i + j * k]);
            ASSERT_EQ(r[i * m + j], by_columns_r[i + j * k]);
        }
    }
}

TEST(SumsOfSquares, SayWhatIsMissing)
{
    const Integer n = 4, m = 3;
    // By columns: 1e300, 1, 2, 3, then 7, 7, 7, 8, then 0.1 throughout. A weight of 0 for the
    // first row removes the 1e300.
    const double x[] = {1e300, 7, 0.1, 1, 7, 0.1, 2, 7, 0.1, 3, 8, 0.1};
    double sw, means[3], std[3], r[9], v[9], c[6];
    ErrorRecord fail;
    const auto analyse = [&](const Vector& wt, const std::vector<Integer>& sx = {1, 1, 1}) {
        g02bxc(n, m, x, m, sx.data(), wt.data(), &sw, means, std, r, m, v, m, &fail);
        return fail.code;
    };
    // The constant third variable is reported, yet the other results are still filled in: 1, 2, 3
    // have mean 2 and variance 1.
    EXPECT_EQ(analyse({0, 1, 1, 1}), XE_VAR_EQ_ZERO);
    EXPECT_EQ(means[0], 2.0);
    EXPECT_EQ(v[0], 1.0);
    EXPECT_EQ(v[8], 0.0);  // of the third one, however 0.1 is rounded
    // These are the third row and column of r, its diagonal included; a constant variable gets
    // correlation 0 even with itself.
    for (const int place : {2, 5, 6, 7, 8}) EXPECT_EQ(r[place], 0.0) << place;
    EXPECT_EQ(r[4], 1.0);
    // A sum of exactly 1 is refused too, as the divisor sw - 1 would be 0. The sum and the means
    // are still delivered.
    EXPECT_EQ(analyse({0, 0.5, 0.5, 0}), XE_SW_LT_ONE);
    EXPECT_EQ(sw, 1.0);
    EXPECT_EQ(means[0], 1.5);
    EXPECT_EQ(analyse({0.4, 0.2, 0.3, 0.1}), XE_SW_LT_ONE);  // they add up to slightly more than 1
    EXPECT_EQ(analyse({1, -1, 1, 1}), XE_NEG_WEIGHT);
    EXPECT_EQ(analyse({1, 1, 1, 1}, {1, -1, 1}), XE_NEG_SX);
    EXPECT_EQ(analyse({1, 1, 1, 1}, {0, 0, 0}), XE_POS_SX);

    const double no_weight[] = {0, 0, 0, 0}, negative[] = {0, 0, -2, 0};
    // Weights that are all 0 are no error for the sums: they come back as 0, and the mean is the
    // value of the first row.
    g02buc(Xel_MeanInclude, n, m, x, m, no_weight, &sw, means, c, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(means[0], 1e300);
    EXPECT_EQ(Vector(c, c + 6), Vector(6, 0.0));
    g02buc(Xel_MeanInclude, n, m, x, m, negative, &sw, means, c, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARG_LT);
    // The message gives the place of the negative weight, counted from 0.
    EXPECT_TRUE(fail.says("wt[  2]")) << fail.message;

    // One observation for each weight, so that only the number of them counts.
    const Integer rows = 3, one = 1;
    // Two weights are positive, so the divisor is 2 - 1 = 1. The values 1 and 3 have mean 2, and
    // the variance is 0.25 * 1 + 0.25 * 1 = 0.5.
    const double column[] = {1, 3, 9}, weights[] = {0.25, 0.25, 0}, single[] = {0, 0.25, 0};
    Integer ifail = 1;
    g02bxf_f("v", &rows, &one, column, &rows, weights, means, std, v, &one, r, &ifail, 1);
    EXPECT_EQ(ifail, 0);
    EXPECT_EQ(v[0], 0.5);
    ifail = 1;
    // With one positive weight the divisor would be 1 - 1 = 0.
    g02bxf_f("V", &rows, &one, column, &rows, single, means, std, v, &one, r, &ifail, 1);
    EXPECT_EQ(ifail, 4);
    const double shares[] = {0.4, 0.2, 0.3, 0.1};
    ifail = 1;
    g02bxf_f("W", &n, &one, shares, &n, shares, means, std, v, &one, r, &ifail, 1);
    EXPECT_EQ(ifail, 4);
}
