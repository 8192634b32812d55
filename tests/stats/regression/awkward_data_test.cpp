// What all statistics have in common: data in any unit, data that are no numbers, and sizes that are no sizes.
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "xel/g02.h"
#include "xel/g04.h"
#include "xel/g10.h"
#include "xel/g11.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// 24 observations fit each design below: six blocks of four plots, two replicates of four rows by
// three columns, and two blocks in which each of the 2 by 3 cells has two plots.
constexpr Integer n = 24;
// Neighbouring places stay more than 0.7 apart, because the sine moves a step of 1 by less than
// 0.3, so they increase strictly and have no ties.
const Vector places = [] {
    Vector x(n);
    for (Integer i = 0; i < n; ++i) x[i] = i + 0.3 * std::sin(i);
    return x;
}();
// This must stay below places, since objects of one source file are initialised in the order of
// their definitions. The cosine keeps the points off the line, so that residuals aren't zero.
const Vector heights = [] {
    Vector y(n);
    for (Integer i = 0; i < n; ++i) y[i] = 3.0 + 0.5 * places[i] + std::cos(3.0 * i);
    return y;
}();
// Squares alone are 0 or 1 modulo 4, and i / 5 shifts them so that all four codes occur: i = 11
// gives 121 + 2 = 123, remainder 3, code 4. The codes 1 to 4 come 8, 6, 6 and 4 times, so the
// designs are unbalanced.
std::vector<Integer> treatments()
{
    std::vector<Integer> it(n);
    for (Integer i = 0; i < n; ++i) it[i] = (i * i + i / 5) % 4 + 1;
    return it;
}

// A result, and with which power of the observations' unit it grows.
struct Result {
    double value;
    // 1 for means, effects and standard errors, 2 for variances and sums of squares, 0 for ratios
    // such as F or a correlation.
    int power;
};
using Results = std::vector<Result>;

void append(Results& to, const Vector& values, int power)
{
    for (const double value : values) to.push_back({value, power});
}

// Each analyses observations y, and reports.
using Analysis = std::function<Results(const Vector&, ErrorRecord&)>;
// Each entry must list its results in the same order at every call, since the first test compares
// them by position. The names matter too: the second test chooses by them which entries to skip
// and which error to expect.
const std::vector<std::pair<std::string, Analysis>> analyses = {
    {"g02cac",
     [](const Vector& y, ErrorRecord& fail) {
         double a, b, err_a, err_b, rsq, rss, df;
         g02cac(Xel_AboutMean, n, places.data(), y.data(), nullptr, &a, &b, &err_a, &err_b, &rsq, &rss, &df, &fail);
         return Results{{a, 1}, {b, 1}, {err_a, 1}, {err_b, 1}, {rsq, 0}, {rss, 2}};
     }},
    {"g02cbc",
     [](const Vector& y, ErrorRecord& fail) {
         // Seven arrays of n lie one after another: fitted values, four limits, leverages and
         // residuals. The first five grow with the unit and the leverages don't; the residuals
         // aren't among the results.
         Vector all(7 * n);
         double* const at = all.data();
         double rms;
         g02cbc(Xel_AboutMean, n, places.data(), y.data(), nullptr, 0.9, 0.95, at, at + n, at + 2 * n, at + 3 * n,
                at + 4 * n, at + 5 * n, at + 6 * n, &rms, &fail);
         Results found{{rms, 2}};
         append(found, {all.begin(), all.begin() + 5 * n}, 1);
         append(found, {all.begin() + 5 * n, all.begin() + 6 * n}, 0);
         return found;
     }},
    {"g02dac, g02ddc",
     [](const Vector& y, ErrorRecord& fail) {
         double b[2], se[2], cov[3], res[n], h[n], q[3 * n], p[8], work[9], rss, df, again = 0.0;
         Boolean svd;
         Integer rank;
         const Integer all[] = {1};
         g02dac(Xel_MeanInclude, n, places.data(), 1, 1, all, 2, y.data(), nullptr, &rss, &df, b, se, cov, res, h, q, 3,
                &svd, &rank, p, 1e-12, work, &fail);
         // These are copied before the next call, which writes b, se and cov again.
         Results found{{b[0], 1}, {b[1], 1}, {se[0], 1}, {se[1], 1}, {cov[1], 2}, {rss, 2}};
         // This works on the q and p that g02dac has left, so it can't come first. Its standard
         // error and sum of squares are reported beside those of g02dac.
         g02ddc(n, 2, q, 3, &again, &df, b, se, cov, &svd, &rank, p, 1e-12, &fail);
         found.insert(found.end(), {{se[1], 1}, {again, 2}});
         return found;
     }},
    {"g02bxc",
     [](const Vector& y, ErrorRecord& fail) {
         Vector x(2 * n);
         for (Integer i = 0; i < n; ++i) {
             x[2 * i] = places[i];
             x[2 * i + 1] = y[i];
         }
         double sw, means[2], std[2], r[4], v[4];
         g02bxc(n, 2, x.data(), 2, nullptr, nullptr, &sw, means, std, r, 2, v, 2, &fail);
         // Only the second column carries the unit. Its variance v[3] therefore has power 2, the
         // covariance v[1] power 1, and what belongs to the places alone, such as std[0] and v[0],
         // power 0.
         return Results{{means[1], 1}, {std[0], 0}, {std[1], 1}, {r[1], 0}, {v[0], 0}, {v[1], 1}, {v[3], 2}};
     }},
    {"g04bbc",
     [](const Vector& y, ErrorRecord& fail) {
         Vector blocks(6), means(4), table(20), c(16), resid(n), efficiency(4);
         Integer reps[4];
         double mean;
         g04bbc(n, y.data(), Xel_SerialBlocks, 6, 4, treatments().data(), &mean, blocks.data(), means.data(),
                table.data(), c.data(), 4, reps, resid.data(), efficiency.data(), 0.0, 0, &fail);
         // Each row of the table has five numbers, so table[8] is F of the treatments in row 1,
         // and table[11] the residual sum of squares in row 2. In c, the diagonal and the elements
         // above it are variances, while c[4], below it, is the standard error of a difference.
         Results found{{mean, 1}, {table[1], 2}, {table[8], 0}, {table[11], 2}, {c[0], 2}, {c[1], 2}, {c[4], 1}};
         append(found, blocks, 1);
         append(found, means, 1);
         append(found, resid, 1);
         return found;
     }},
    {"g04bcc",
     [](const Vector& y, ErrorRecord& fail) {
         Vector replicates(2), rows(8), columns(6), means(4), table(30), c(16), resid(n), efficiency(4);
         Integer reps[4];
         double mean;
         g04bcc(2, 4, 3, y.data(), 4, treatments().data(), &mean, means.data(), table.data(), c.data(), 4, reps,
                replicates.data(), rows.data(), columns.data(), resid.data(), efficiency.data(), 0.0, 0, &fail);
         // The rows of this table are replicates, rows, columns, treatments, residual and total:
         // table[6] is the sum of squares of the rows, table[18] F of the treatments.
         Results found{{mean, 1}, {table[6], 2}, {table[18], 0}, {c[4], 1}};
         for (const Vector& values : {replicates, rows, columns, means, resid}) append(found, values, 1);
         return found;
     }},
    {"g04cac",
     [](const Vector& y, ErrorRecord& fail) {
         const Integer levels[] = {2, 3};
         Integer rows, count, *ends;
         double *table, *means, *effects, *errors, *blocks, resid[n];
         g04cac(n, y.data(), 2, levels, 2, 2, 0, &rows, &table, &means, &count, &effects, &ends, &errors, &blocks,
                resid, &fail);
         Results found;
         // The arrays are read after a success only. A failure gives an empty list, which the
         // comparison of sizes in the first test would notice.
         if (fail.code == XE_NOERROR) {
             found = {{table[6], 2}, {table[8], 0}, {errors[0], 1}, {blocks[1], 1}, {resid[0], 1}};
             append(found, {means, means + count}, 1);
             append(found, {effects, effects + count}, 1);
         }
         // g04cac hands out these arrays, and they go back here after either outcome, once their
         // values have been copied.
         g04czc(&table, &means, &effects, &ends, &errors, &blocks);
         return found;
     }},
    {"g10acc",
     [](const Vector& y, ErrorRecord& fail) {
         Vector yhat(n), c(3 * n), res(n), h(n);
         double rss, df, crit, rho;
         g10acc(Xel_SmoothParamGCV, n, places.data(), y.data(), nullptr, yhat.data(), c.data(), &rss, &df, res.data(),
                h.data(), &crit, &rho, 50.0, 1e-8, 100, &fail);
         Results found{{rss, 2}, {df, 0}, {crit, 2}, {rho, 0}};
         append(found, yhat, 1);
         // Between 24 points lie 23 intervals with three coefficients each, so the last three
         // elements of c are left out.
         append(found, {c.begin(), c.begin() + 3 * (n - 1)}, 1);
         return found;
     }},
};

}  // namespace

// Also where their squares are out of range: those that are results are 0 or infinite then, and all others exact.
TEST(AwkwardData, ResultsFollowTheUnit)
{
    for (const auto& [name, analyse] : analyses) {
        ErrorRecord ordinary;
        const Results expected = analyse(heights, ordinary);
        // Powers of two change only the exponent, so the scaled observations are exact. Their
        // squares would need 2^-1200 or 2^1200, beyond what a double can hold, so an analysis that
        // squares them as they come loses everything.
        for (const double unit : {0x1p-600, 0x1p600}) {
            Vector y = heights;
            for (double& value : y) value *= unit;
            ErrorRecord fail;
            const Results found = analyse(y, fail);
            // An analysis may end with a warning, provided it's the same one in every unit.
            EXPECT_EQ(fail.code, ordinary.code) << name << ' ' << unit;
            ASSERT_EQ(found.size(), expected.size()) << name;
            for (std::size_t i = 0; i < found.size(); ++i) {
                const auto [value, power] = expected[i];
                const double scaled = power == 0 ? value : power == 1 ? value * unit : value * unit * unit;
                // Equality comes first because 0 / 0 and infinity / infinity are NaN, which would
                // fail the comparison although both sides agree.
                const double distance = found[i].value == scaled ? 0.0 : std::fabs(found[i].value / scaled - 1.0);
                EXPECT_LE(distance, 1e-12) << name << ' ' << unit << ' ' << i << ": " << found[i].value;
            }
        }
    }
}

TEST(AwkwardData, WhatIsNoNumberIsNamed)
{
    for (const auto& [name, analyse] : analyses) {
        if (name.starts_with("g02c") || name.starts_with("g02d") || name.starts_with("g10"))
            continue;  // they pass it on
        Vector y = heights;
        y[7] = NAN;
        ErrorRecord fail;
        analyse(y, fail);
        // g02bxc gets y as the second column of a matrix, so observation 7 is x[7][1] there and
        // y[7] elsewhere.
        EXPECT_EQ(fail.code, name == "g02bxc" ? XE_2D_REAL_ARRAY_CONS : XE_REAL_ARRAY_CONS) << name;
        EXPECT_TRUE(fail.says(name == "g02bxc" ? "x[7][1]" : "y[7]")) << fail.message;
    }

    Vector x = places, q(3 * n, 1.0), p(8);
    x[2] = HUGE_VAL;
    double rss = 0.0, cov, theta = 7.0;
    Integer steps;
    ErrorRecord fail;
    g02dec(n, 0, q.data(), 3, p.data(), nullptr, x.data(), &rss, 1e-12, &fail);
    EXPECT_TRUE(fail.code == XE_REAL_ARRAY_CONS && fail.says("x[2]")) << fail.message;
    // The same x is now a matrix of one column, hence the second index in the message. theta
    // starts at 7.0 to show that a refused call doesn't write it.
    g02hkc(n, 1, x.data(), 1, 0.1, &cov, &theta, 50, 0, nullptr, 1e-6, &steps, &fail);
    EXPECT_TRUE(fail.code == XE_2D_REAL_ARRAY_CONS && fail.says("x[2][0]")) << fail.message;
    EXPECT_EQ(theta, 7.0);
}

TEST(AwkwardData, SizesNextToTheLargestNumberAreRefused)
{
    // The arrays have eight elements, so each call must be refused by its sizes alone, before an
    // element is touched.
    double q[8] = {}, p[8] = {}, x[8] = {}, rss = 1.0, df;
    Boolean svd;
    Integer rank;
    ErrorRecord fail;
    // A fresh record after each check keeps the error of one call from being taken for that of the
    // next.
    const auto refused = [&](const char* name) {
        EXPECT_EQ(fail.code, XE_2_INT_ARG_LT) << name;
        fail = ErrorRecord();
    };
    g02dfc(INT_MAX, q, 4, 2, &rss, &fail);
    refused("g02dfc");
    // INT_MAX - 1 still allows one more column, but INT_MAX - 1 + 2 isn't an Integer any more.
    g02dec(INT_MAX, INT_MAX - 1, q, 4, p, nullptr, x, &rss, 1e-12, &fail);
    refused("g02dec");
    g02dgc(INT_MAX, nullptr, &rss, INT_MAX, INT_MAX, x, q, 4, FALSE, p, x, x, x, x, x, &fail);
    refused("g02dgc");
    g02ddc(INT_MAX, INT_MAX, q, 4, &rss, &df, x, x, x, &svd, &rank, p, 1e-12, &fail);
    refused("g02ddc");
}

TEST(AwkwardData, RefusedCallsLeaveTheResults)
{
    const Integer levels[] = {2, 3}, chosen[] = {1, 1}, factor[] = {1, 1, 2, 3, 1, 2, 2, 2};
    Integer cells = -1, dimensions = -1, sizes[2] = {-1, -1}, counts[6];
    double table[6], sums[12];
    ErrorRecord fail;
    // Levels 2 and 3 make six cells, one more than the 5 allowed. The -1 set above must survive in
    // all that describes the table.
    g11bac(Xel_TableStatsTotal, Xel_TableUpdateI, Xel_NoWeights, 4, 2, chosen, levels, factor, 2, heights.data(),
           nullptr, table, 5, &cells, &dimensions, sizes, counts, sums, &fail);
    EXPECT_EQ(fail.code, XE_MAXT);
    g11bbc(Xel_TabulateVarDiscr, 4, 2, chosen, levels, factor, 2, 50.0, heights.data(), nullptr, table, 5, &cells,
           &dimensions, sizes, counts, &fail);
    EXPECT_EQ(fail.code, XE_MAXT);
    for (const Integer result : {cells, dimensions, sizes[0], sizes[1]}) EXPECT_EQ(result, -1);

    // Level 2 of three has no observation.
    const Integer absent[] = {1, 1, 3, 3};
    double x[12], reps[] = {-1.0, -1.0, -1.0};
    g04eac(Xel_AllLevels, 4, 3, absent, x, 3, nullptr, reps, &fail);
    EXPECT_EQ(fail.code, XE_G04EA_LEVELS);
    for (const double count : reps) EXPECT_EQ(count, -1.0);

    // The matrix is stored by rows, so its second column is 5 throughout.
    const double constant[] = {1, 5, 2, 5, 3, 5, 4, 5};
    double theta[] = {-1.0, -1.0}, cov[3];
    Integer steps;
    g02hkc(4, 2, constant, 2, 0.1, cov, theta, 50, 0, nullptr, 1e-6, &steps, &fail);
    EXPECT_EQ(fail.code, XE_CONST_COL);
    EXPECT_EQ(theta[0], -1.0);
}
