// h03abc: its solutions are judged by the prices that belong to their routes.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <random>
#include <vector>

#include "support/error_record.hpp"
#include "xel/h03.h"

namespace {

using Vector = std::vector<double>;

// The costs stand row by row, one row for each source and one column for each destination. The
// empty default lets a test size the amounts first and append the costs afterwards.
struct Problem {
    Vector available, required, cost{};
};
struct Solution {
    Vector flow, unit_cost;
    std::vector<Integer> row, column;
    // Neither a count nor a total of costs that are not negative can be -1, so an output that was
    // left unwritten shows.
    Integer iterations = -1;
    double total = -1.0;
    xel::test::ErrorRecord fail{};
};

Solution solve(const Problem& p, Integer limit = 1000)
{
    const std::size_t nodes = p.available.size() + p.required.size();
    // A basic solution for m sources and n destinations has m + n - 1 routes, 6 for 3 and 4. The
    // flow gets one element more, which no test reads.
    Solution s{Vector(nodes), Vector(nodes - 1), std::vector<Integer>(nodes - 1), std::vector<Integer>(nodes - 1)};
    const Integer columns = static_cast<Integer>(p.required.size());
    h03abc(p.cost.data(), columns, p.available.data(), static_cast<Integer>(p.available.size()), p.required.data(),
           columns, limit, &s.iterations, s.flow.data(), s.row.data(), s.column.data(), &s.total, s.unit_cost.data(),
           &s.fail);
    return s;
}

// All amounts arrive, and no route costs less than its source and its destination together, whose prices the routes in
// use tell.
void expect_optimal(const Problem& p, const Solution& s)
{
    const std::size_t rows = p.available.size(), columns = p.required.size(), cells = s.row.size();
    constexpr double unknown = std::numeric_limits<double>::infinity();
    Vector left = p.available, wanted = p.required, u(rows, unknown), v(columns, unknown);
    double total = 0.0;
    for (std::size_t k = 0; k < cells; ++k) {
        // Routes come back with numbers from 1, while the vectors here count from 0.
        const std::size_t i = s.row[k] - 1, j = s.column[k] - 1;
        EXPECT_GE(s.flow[k], -1e-12);
        EXPECT_EQ(s.unit_cost[k], p.cost[i * columns + j]);
        left[i] -= s.flow[k];
        wanted[j] -= s.flow[k];
        total += s.flow[k] * s.unit_cost[k];
    }
    for (const Vector& rest : {left, wanted})
        for (const double amount : rest) EXPECT_NEAR(amount, 0.0, 1e-12);
    EXPECT_NEAR(s.total, total, 1e-12 * (1.0 + total));

    // Only sums of a source's and a destination's price matter. A constant added to all of the one
    // and taken from all of the other changes nothing, so one price may be chosen freely.
    u[s.row[0] - 1] = 0.0;
    // While prices are missing, each pass over connected routes settles at least one more, so as
    // many passes as there are routes are enough. With 2 sources and 3 destinations one of 5
    // prices is given, and 4 passes find the other 4 whatever the order of the routes.
    for (std::size_t pass = 0; pass < cells; ++pass)
        for (std::size_t k = 0; k < cells; ++k) {
            double &row = u[s.row[k] - 1], &column = v[s.column[k] - 1];
            if (row != unknown) column = s.unit_cost[k] - row;
            else if (column != unknown) row = s.unit_cost[k] - column;
        }
    // A price that was never reached is still infinite and makes the difference minus infinity.
    // Routes that don't connect all sources and destinations therefore fail here too.
    for (std::size_t i = 0; i < rows; ++i)
        for (std::size_t j = 0; j < columns; ++j) EXPECT_GE(p.cost[i * columns + j] - u[i] - v[j], -1e-12);
}

// Costs and amounts with one decimal, none of which is exact, and many of them equal.
TEST(Transportation, FindsTheCheapestWay)
{
    std::mt19937 random(1);
    const auto tenths = [&](unsigned most) { return static_cast<double>(random() % most) / 10.0; };
    for (int trial = 0; trial < 2000; ++trial) {
        SCOPED_TRACE(trial);
        // The trials 0, 400, 800, 1200 and 1600 have at least 151 sources and 151 destinations,
        // the others at most 10 and 20.
        const unsigned more = trial % 400 == 0 ? 150 : 0;  // so many routes that an iteration looks at some of them
        Problem p{Vector(1 + more + random() % 10), Vector(1 + more + random() % 20)};
        const std::size_t columns = p.required.size();
        Vector sums(p.available.size() + columns);
        for (std::size_t i = 0; i < p.available.size(); ++i)
            for (std::size_t j = 0; j < columns; ++j) {
                p.cost.push_back(tenths(50));
                // Zero in 7 of 15 cases, so some sources and destinations have little or nothing
                // to move, and routes in use may carry nothing.
                const unsigned amount = random() % 3 * (random() % 5);
                sums[i] += amount;
                sums[p.available.size() + j] += amount;
            }
        // The sums are whole numbers and exact up to here. Dividing last gives each amount a
        // single rounding error, and both sides still add up to the same total but for these
        // errors.
        for (std::size_t i = 0; i < p.available.size(); ++i) p.available[i] = sums[i] / 10.0;
        for (std::size_t j = 0; j < columns; ++j) p.required[j] = sums[p.available.size() + j] / 10.0;
        const Solution s = solve(p);
        // This has to stop the test: after a refusal the route numbers may still be 0, and
        // expect_optimal would use them as indices.
        ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
        expect_optimal(p, s);
    }
}

// Prices that are 0 but for rounding errors, which must not exchange the same routes for ever.
TEST(Transportation, EndsWherePricesCancel)
{
    const Problem cases[] = {
        {{3, 1, 1}, {1, 2, 2}, {0.7, 0.8, 0.8, 0, 0.1, 0.2, 0, 0.5, 0.1}},
        {{1, 2, 0, 0}, {0, 0, 1, 1, 1}, {0.4, 0.2, 0.2, 0.1, 0,   0.9, 0.8, 0.8, 0.8, 0.8,
                                         0,   0.1, 0.8, 0.8, 0.1, 0,   0.7, 0.3, 0.1, 0.4}},
    };
    for (const Problem& p : cases) {
        // Should the routes be exchanged for ever, the limit of 1000 iterations ends the run with
        // an error code.
        const Solution s = solve(p);
        EXPECT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
        expect_optimal(p, s);
    }
}

// A route with an infinite cost is forbidden. A cost beyond all others avoids it as well, where that can be done.
TEST(Transportation, AvoidsForbiddenRoutes)
{
    constexpr double infinity = std::numeric_limits<double>::infinity(), prohibitive = 1e6;
    // The free route would force the second source onto the forbidden one, so the best is 1 + 2 =
    // 3.
    EXPECT_EQ(solve({{1, 1}, {1, 1}, {0, 1, 2, infinity}}).total, 3.0);

    std::mt19937 random(2);
    int possible = 0;
    for (int trial = 0; trial < 2000; ++trial) {
        SCOPED_TRACE(trial);
        Problem p{Vector(2 + random() % 6), Vector(2 + random() % 6)};
        const std::size_t rows = p.available.size(), columns = p.required.size();
        Vector sums(rows + columns);
        // The same problem again, except that forbidden routes get a very high price in place of
        // an infinite one. It tells whether they can be avoided at all.
        Problem priced = p;
        for (std::size_t i = 0; i < rows; ++i)
            for (std::size_t j = 0; j < columns; ++j) {
                const bool forbids = random() % 2 == 0;
                const double cost = random() % 9;
                p.cost.push_back(forbids ? infinity : cost);
                priced.cost.push_back(forbids ? prohibitive : cost);
                // A forbidden route contributes an amount in at most one of 16 cases. Without such
                // a contribution the problem surely has a solution on the permitted routes.
                const unsigned amount = forbids && random() % 16 != 0 ? 0 : random() % 4;
                sums[i] += amount;
                sums[rows + j] += amount;
            }
        // In tenths, where rounding errors leave something on routes that carry nothing.
        for (std::size_t i = 0; i < rows; ++i) priced.available[i] = p.available[i] = sums[i] / 10.0;
        for (std::size_t j = 0; j < columns; ++j) priced.required[j] = p.required[j] = sums[rows + j] / 10.0;
        const Solution s = solve(p), reference = solve(priced);
        ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
        // At most 49 routes contribute 3 tenths each, 14.7 in all, which costs no more than 117.6
        // at 8 apiece. A single tenth that must take a forbidden route costs 100000, so 10000
        // separates the two kinds.
        if (reference.total > 0.01 * prohibitive) {
            EXPECT_EQ(s.total, infinity);
            continue;
        }
        ++possible;
        // The reference multiplies rounding errors on its expensive routes by a million, hence the
        // wider bound.
        EXPECT_NEAR(s.total, reference.total, 1e-8);
        for (std::size_t k = 0; k < s.row.size(); ++k)
            if (s.unit_cost[k] == infinity) {
                // Exactly 0 is needed, as the smallest remainder times infinity would make the
                // total infinite.
                EXPECT_EQ(s.flow[k], 0.0);
            }
    }
    // Guards the test itself: both kinds of problem must turn up often, or one of the branches
    // above would hardly be tried.
    EXPECT_GT(possible, 500);
    EXPECT_LT(possible, 1900);
}

TEST(Transportation, CountsIterationsAndEndsAtTheLimit)
{
    const Problem one_source{{6}, {1, 2, 3}, {4, 5, 6}};
    const Solution s = solve(one_source);
    EXPECT_EQ(s.iterations, 2);  // one for the first routes, one to find them optimal
    EXPECT_EQ(s.total, 4 + 10 + 18);

    const Problem p{{3, 5, 7}, {3, 2, 6, 4}, {9, 4, 7, 5, 3, 8, 6, 4, 2, 9, 1, 3}};
    // The count has passed the limit when the second run stops, so it reads 2 for a limit of 1.
    const Solution all = solve(p), cut = solve(p, 1);
    expect_optimal(p, all);
    EXPECT_EQ(cut.fail.code, XE_TOO_MANY);
    EXPECT_EQ(cut.iterations, 2);
    // Whole amounts and costs leave no rounding errors, so the totals can be compared exactly. The
    // sum runs over the unit costs and thus leaves out the spare element of the flow.
    EXPECT_EQ(cut.total, std::inner_product(cut.unit_cost.begin(), cut.unit_cost.end(), cut.flow.begin(), 0.0));
    // The interrupted solution still moves all amounts and so cannot be cheaper than the best one.
    EXPECT_GE(cut.total, all.total);
}

TEST(Transportation, RefusesWhatIsNoProblem)
{
    constexpr double infinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(solve({{1, 2}, {3.000001}, {1, 1}}).fail.code, XE_REQ_AVAIL);
    EXPECT_EQ(solve({{0.1, 0.2}, {0.3}, {1, 1}}).fail.code, XE_NOERROR);
    EXPECT_EQ(solve({{0}, {0, 0}, {1, 1}}).fail.code, XE_NOERROR);
    // The amounts balance, 3 on either side, so the negative one is the only reason to refuse.
    EXPECT_EQ(solve({{-1, 4}, {1, 2}, {1, 2, 3, 4}}).fail.code, XE_NEG_ELEMENT);
    // The difference is about -2.8e-17 and not 0, and a negative amount this small has to pass.
    EXPECT_EQ(solve({{0.3 - 0.1 - 0.2, 1}, {1}, {1, 1}}).fail.code, XE_NOERROR);
    // An amount that is a sum itself, with its rounding errors.
    double many = 0.0;
    // The sum misses 100 by about 1.4e-12 and is accepted, while 1e-12 too much beside 3 is
    // refused below. What passes thus depends on the size of the amounts.
    for (int k = 0; k < 1000; ++k) many += 0.1;
    EXPECT_EQ(solve({{many}, {40, 60}, {1, 1}}).fail.code, XE_NOERROR);
    const Solution across = solve({{many, 1}, {40, 61}, {1, 2, infinity, 3}});
    EXPECT_NEAR(across.total, 40 + 2 * 60 + 3, 1e-9);  // nothing is left for the forbidden route
    EXPECT_EQ(solve({{1, 2}, {3 + 1e-12}, {1, 1}}).fail.code, XE_REQ_AVAIL);
    EXPECT_EQ(solve({{infinity, 1}, {2, 1}, {1, 2, 3, 4}}).fail.code, XE_REQ_AVAIL);
    EXPECT_EQ(solve({{1}, {1}, {1}}, 0).fail.code, XE_INT_ARG_LT);
}

}  // namespace
