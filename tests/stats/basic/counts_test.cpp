// The distributions of counts: probabilities of single counts, ends of the range, refusals.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>

#include "support/error_record.hpp"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// The chance of at most k, of more than k and of exactly k. The last is contained in the first, so
// le + gt is 1.
struct Probabilities {
    double le, gt, eq;
};
template <class F, class... Arguments>
Probabilities probabilities(F f, Arguments... arguments)
{
    ErrorRecord fail;
    // No probability is -1, so a result that the call leaves unwritten shows up in the
    // comparisons.
    Probabilities p{-1, -1, -1};
    f(arguments..., &p.le, &p.gt, &p.eq, &fail);
    // The ASSERT macros need a function returning void, so a failure is noted here and the values
    // are returned anyway.
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return p;
}

// The chances of neighbouring counts have a simple ratio; the sum over a whole range checks their size.
TEST(Counts, SingleProbabilitiesAddUp)
{
    const struct {
        std::function<Probabilities(Integer)> at;
        // The sums start at the lowest possible count: for 900 items of which 300 are marked, 700
        // drawn leave out 200, so at least 100 marked ones are drawn. The end is the highest count
        // or one beyond which too little is left to matter. With 30 trials at 1e-12 the tail
        // beyond 24 is about 1e-295, still a normal number to divide by.
        Integer first, last;
    } distributions[] = {
        {[](Integer k) { return probabilities(g01bjc, 400, 0.3, k); }, 0, 400},
        {[](Integer k) { return probabilities(g01bjc, 30, 1e-12, k); }, 0, 24},
        {[](Integer k) { return probabilities(g01bkc, 70.5, k); }, 0, 400},
        {[](Integer k) { return probabilities(g01blc, 900, 300, 700, k); }, 100, 300},
        {[](Integer k) { return probabilities(g01blc, 2000000000, 1999999900, 40, k); }, 0, 40},
    };
    for (const auto& x : distributions) {
        double total = 0.0;
        for (Integer k = x.first; k <= x.last; ++k) {
            const Probabilities now = x.at(k);
            total += now.eq;
            EXPECT_NEAR(now.le, total, 1e-13) << k;
            // The check below needs the count before this one, which at the start lies outside the
            // range.
            if (k == x.first) continue;
            const Probabilities before = x.at(k - 1);
            // The tail beyond k - 1 begins with k.
            EXPECT_NEAR((now.gt + now.eq) / before.gt, 1.0, 1e-12) << k << ' ' << now.eq;
        }
        EXPECT_NEAR(total, 1.0, 1e-13);
    }
}

TEST(Counts, AnswerAtTheEndsOfTheRange)
{
    // The expected zeros get a tolerance of zero below, so those results must be exactly 0. Ten
    // trials at 1e-200 give more than 0 successes with chance 1e-199, which would be lost if
    // computed as 1 - le. In the last row the chance of 2 is C(4,2) C(6,3) / C(10,5) = 6 * 20 /
    // 252.
    const struct {
        Probabilities found, right;
    } cases[] = {
        {probabilities(g01bjc, 0, 0.3, 0), {1, 0, 1}},
        {probabilities(g01bjc, 10, 1e-200, 0), {1, 1e-199, 1}},
        {probabilities(g01bjc, 10, 1e-200, 1), {1, 0, 1e-199}},
        {probabilities(g01bjc, 1000, 1e-3, 1000), {1, 0, 0}},
        {probabilities(g01bkc, 1e-200, 1), {1, 0, 1e-200}},
        {probabilities(g01bkc, 1e6, 1100001), {1, 0, 0}},
        {probabilities(g01bkc, 1.0, std::numeric_limits<Integer>::max()), {1, 0, 0}},
        {probabilities(g01blc, 0, 0, 0, 0), {1, 0, 1}},
        {probabilities(g01blc, 10, 4, 5, 2), {186.0 / 252, 66.0 / 252, 120.0 / 252}},
    };
    for (const auto& [found, right] : cases) {
        EXPECT_NEAR(found.le, right.le, 1e-13 * right.le);
        EXPECT_NEAR(found.gt, right.gt, 1e-13 * right.gt);
        EXPECT_NEAR(found.eq, right.eq, 1e-13 * right.eq);
    }
}

// Ways to the same probabilities that don't share their formulas.
TEST(Counts, AgreeWithTheirParts)
{
    Integer flag = -1;
    double lower, upper, density, log_density, below, above;
    for (const double x : {0.05, 0.3, 0.9}) {
        // The workers are tied together by products: the exponential of log_density is density,
        // and density times a factor from g01bjx_f or g01bjy_f is a tail. The factor called below
        // belongs to upper, and above to lower.
        g01bjz(x, 8, 13, &lower, &upper, &density, &flag);
        g01bjw_f(x, 8, 13, &log_density);
        g01bjx_f(x, 8, 13, &below);
        g01bjy_f(x, 8, 13, &above);
        EXPECT_EQ(flag, 0);
        EXPECT_NEAR(std::exp(log_density) / density, 1, 1e-13) << x;
        EXPECT_NEAR(density * below / upper, 1, 1e-13) << x;
        EXPECT_NEAR(density * above / lower, 1, 1e-13) << x;
    }
    for (const double m : {1, 5, 30}) {
        double greater, least, equal, log_equal;
        // The same relations as before, but here below leads to least and above to greater.
        g01bkz_f(9.5, m, &greater, &least, &equal);
        g01bkw_f(9.5, m, &log_equal);
        g01bkx_f(9.5, m, &below);
        g01bky_f(9.5, m, &above);
        EXPECT_NEAR(std::exp(log_equal) / equal, 1, 1e-13) << m;
        EXPECT_NEAR(equal * below / least, 1, 1e-13) << m;
        EXPECT_NEAR(equal * above / greater, 1, 1e-13) << m;
    }
    // This is ln 5! less the main part of Stirling's formula, 5 ln 5 - 5, which leaves about 1.74.
    EXPECT_NEAR(g01bjv_f(5), std::log(120.0) + 5 - 5 * std::log(5.0), 1e-14);
    double log_point;
    g01blw(0, 20000, 10000, 10000, &log_point, &flag);  // far below the smallest number
    // The chance is 1 / C(20000, 10000), about exp(-13858), so it can be compared only as a
    // logarithm.
    EXPECT_NEAR(log_point, 2 * std::lgamma(10001.0) - std::lgamma(20001.0), 1e-10);
}

}  // namespace
