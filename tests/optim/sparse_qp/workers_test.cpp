// The workers of the sparse solvers on a caller's own arrays, whose rows, columns and variables are numbered from 1.
#include <gtest/gtest.h>

#include <vector>

#include "xel/internal/e04.h"

namespace {

using Vector = std::vector<double>;
using Integers = std::vector<Integer>;

// The state of each variable, as callers see it, and what it becomes inside: equal bounds, at a bound, beyond one,
// between them, superbasic, basic.
TEST(SparseWorkers, StatesFollowFromWhereVariablesStand)
{
    const double bl[] = {1, 0, 0, 0, 0, 0, 0, 0}, bu[] = {1, 2, 2, 2, 2, 2, 2, 2}, x[] = {7, 0, 2, -1, 3, 1, 1, 0};
    Integers state = {0, 1, 0, 1, 0, 1, 2, 3};
    e04nlu(Xel_StatesInternal, 8, bl, bu, state.data(), x);
    EXPECT_EQ(state, (Integers{4, 0, 1, 0, 1, -1, 2, 3}));
    e04nlu(Xel_StatesExternal, 8, bl, bu, state.data(), x);
    EXPECT_EQ(state, (Integers{0, 0, 1, 0, 1, 0, 2, 3}));
}

TEST(SparseWorkers, LargestViolationsComeWithTheFirstVariable)
{
    const double bl[] = {0, 0, 0, 5, 0}, bu[] = {1, 1, 1, 5, 1}, x[] = {0.5, -2, 3, 5, 1};
    double size;
    Integer j;
    e04nmk(5, bl, bu, x, &size, &j);
    EXPECT_EQ(size, 2);
    EXPECT_EQ(j, 2);
    e04nmk(1, bl, bu, x, &size, &j);
    EXPECT_EQ(size, 0);
    EXPECT_EQ(j, 0);

    // Signs that suit the bounds at which variables stand are no violations, nor is anything between equal ones.
    const double rc[] = {-3, 6, -6, 9, 3};
    e04nms(5, 0, bl, bu, rc, x, &size, &j);
    EXPECT_EQ(size, 3);
    EXPECT_EQ(j, 1);
    e04nms(5, 1, bl, bu, rc, x, &size, &j);
    EXPECT_EQ(size, 3);
    EXPECT_EQ(j, 5);
}

TEST(SparseWorkers, PivotsChooseTheBasis)
{
    struct Case {
        Integers pivots, listed, states;
        Integer swaps;
    };
    const Case cases[] = {
        {{4, 1, 2, 3}, {1, 6, 3, 5}, {3, 0, 2, 0, 2, 3}, 1},
        {{2, 1, 4, 3}, {3, 6, 5, 1}, {2, 0, 3, 0, 2, 3}, 0},  // the superbasic variables keep their order
    };
    for (const auto& [pivots, listed, states, swaps] : cases) {
        Integers list = {6, 3, 5, 1}, state = {2, 0, 3, 0, 2, 3}, saved(4), work(4);
        Integer count;
        e04nmt(4, 2, 6, state.data(), pivots.data(), list.data(), saved.data(), work.data(), &count);
        EXPECT_EQ(list, listed);
        EXPECT_EQ(state, states);
        EXPECT_EQ(count, swaps);
    }
}

TEST(SparseWorkers, ColumnsAndListedElementsAreCopied)
{
    const double a[] = {5, 6, 7};
    const Integer ha[] = {3, 1, 2}, ka[] = {1, 3, 3, 4};
    const Vector columns[] = {{6, 0, 5}, {0, 0, 0}, {0, 7, 0}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    for (Integer j = 1; j <= 6; ++j) {
        Vector y(3, 9.0);
        e04nmy(j, 3, 3, 3, 4, a, ha, ka, y.data());
        EXPECT_EQ(y, columns[j - 1]) << j;
    }

    const Integer list[] = {4, 2};
    Vector packed(2), full = {1, 2, 3, 4};
    e04nmz(FALSE, 2, 4, list, packed.data(), full.data());
    EXPECT_EQ(packed, (Vector{4, 2}));
    packed = {8, 9};
    e04nmz(TRUE, 2, 4, list, packed.data(), full.data());
    EXPECT_EQ(full, (Vector{1, 9, 3, 8}));
}

TEST(SparseWorkers, VariablesAndOutcomesHaveNames)
{
    constexpr Integer n = 123456789;
    const struct {
        Integer j;
        const char* name;
    } cases[] = {{12, "X12....."}, {12345678, "12345678"}, {n, "********"}, {n + 2, "Free Row"}, {n + 3, "R3......"}};
    char name[9], text[13];
    for (const auto& [j, expected] : cases) {
        e04nkk(j, 2, n, nullptr, name);
        EXPECT_STREQ(name, expected);
    }
    char first[] = "flow", second[] = "temperature";
    char* const names[] = {first, second};
    e04nkk(2, 0, 1, names, name);
    EXPECT_STREQ(name, "temperat");

    e04nkn(Xel_SparseLP, 1, text);
    EXPECT_STREQ(text, "Optimal soln");
    e04nkn(Xel_SparseFP, 1, text);
    EXPECT_STREQ(text, "Feasble soln");
    e04nkn(Xel_SparseFP, 4, text);
    EXPECT_STREQ(text, "Infeasible  ");
}

}  // namespace
