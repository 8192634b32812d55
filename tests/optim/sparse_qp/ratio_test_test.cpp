// Where a step ends as long as some variables are beyond their bounds.
#include "optim/sparse_qp/ratio_test.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using namespace xel::optim::sparse;

// The first variable is below its bounds, the second one within them.
TEST(RatioTest, InfeasibleVariablesMustMove)
{
    double lower[] = {0, 0}, upper[] = {10, 10}, x[] = {-1, 5};
    Program p{};
    p.lower = lower;
    p.upper = upper;
    p.x = x;
    p.infinity = 1e20;
    WorkingTolerance tolerance;
    tolerance.begin(1e-6, 10000);
    const struct {
        double first, second;
        Integer blocking;
        double step;
    } cases[] = {{1, 1, 0, 1}, {1, 10, 1, 0.5}, {0, 1, 1, 5}, {1e-12, 1, none, 0}, {1e-12, 0, none, 0}};
    for (const auto& c : cases) {
        const VariableMove moves[] = {{0, c.first, 0}, {1, c.second, 1}};
        const StepLimit limit = find_limit(p, moves, 2, true, {tolerance, 1e-11, 1e20});
        EXPECT_EQ(limit.blocking == nullptr ? none : limit.blocking->variable, c.blocking) << c.first << c.second;
        EXPECT_TRUE(c.blocking == none || std::fabs(limit.step - c.step) < 1e-5) << limit.step;
    }
}

// Where an earlier run has left a variable, with all of the tolerance used up, it doesn't stay.
TEST(WorkingTolerance, NonbasicVariablesReturnToTheirBounds)
{
    constexpr double feasibility = 1e-6;
    double lower[] = {0, 0}, upper[] = {10, 10}, x[] = {-0.9 * feasibility, 3};
    Status status[] = {Status::at_lower, Status::between};
    Integer starts[] = {0, 0, 0};
    Program p{};
    p.a = {0, 2, nullptr, nullptr, starts};
    p.lower = lower;
    p.upper = upper;
    p.x = x;
    p.status = status;
    WorkingTolerance tolerance;
    tolerance.begin(feasibility, 10000);
    EXPECT_EQ(tolerance.reset(p, 1), 1);
    EXPECT_EQ(x[0], 0.0);
    EXPECT_EQ(x[1], 3.0);
}

}  // namespace
