// The quadratic program of a step whose rows can't all be met: the same as one with variables for what each row misses.
#include "optim/sparse_nlp/linearised_program.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

using namespace xel::optim::sparse;
using Vector = std::vector<double>;

// iobj counts from 1: the fourth row, the one that isn't nonlinear, holds the linear costs.
constexpr Integer n = 6, m = 4, nonlinear = 3, iobj = 4;

struct Silent final : NonlinearMonitor {};

// 1/2 x'x
struct Square final : Quadratic {
    // Fewer than the twelve columns of solve_at_length(): those that stand for what a row misses
    // come after the first six and have no curvature.
    Integer columns() const override { return n; }
    void multiply(const double v[], double hv[]) override { std::copy_n(v, n, hv); }
};

// Dense rows, of which the first three are nonlinear, in all variables. They ask for more than x within its bounds can
// give.
struct Conflict {
    explicit Conflict(int seed) : x(n + m), slope(n), value(nonlinear), derivatives(nonlinear * n), a(m * n, 0.0)
    {
        // Numbers between -1 and 1 that follow from the seed alone, so a failure with some seed
        // can be repeated. The order of the calls decides which value goes where.
        auto next = [state = 0.1 * seed]() mutable { return std::sin(1e4 * (state += 0.37)); };
        for (Integer j = 0; j < n; ++j) {
            x[j] = 0.5 * next();
            slope[j] = 3.0 * next();
            for (Integer i = 0; i < m; ++i) ha.push_back(i + 1);
            ka.push_back(static_cast<Integer>(ha.size()));
            // Derivatives lie column by column: row 1 of column 2 is at 2 * 3 + 1 = 7.
            for (Integer i = 0; i < nonlinear; ++i) derivatives[j * nonlinear + i] = next();
        }
        for (Integer i = 0; i < nonlinear; ++i) value[i] = next();
        // Six variables between -1 and 1, then the rows: an equation with 9, a range from -1 to 1,
        // a lower bound alone, and the free row of the costs.
        lower = {-1, -1, -1, -1, -1, -1, 9, -1, next(), -1e20};
        upper = {1, 1, 1, 1, 1, 1, 9, 1, 1e20, 1e20};
    }
    GivenNonlinearProgram program() const
    {
        // The arrays stay with this object, which must outlive the program.
        return {n, m, nonlinear, n, n, 0, a.data(), ha.data(), ka.data(), lower.data(), upper.data(), 1e20};
    }
    // The objective of a solution: a quadratic model and a price of what is missed.
    double cost(const double solution[], double price) const
    {
        // Reads just the first n elements, so it takes the short solution of the step as well as
        // the long one of solve_at_length().
        double sum = 0.0;
        for (Integer j = 0; j < n; ++j) sum += (slope[j] + 0.5 * (solution[j] - x[j])) * (solution[j] - x[j]);
        for (Integer i = 0; i < nonlinear; ++i) {
            double row = value[i];
            for (Integer j = 0; j < n; ++j) row += derivatives[j * nonlinear + i] * (solution[j] - x[j]);
            // A row at 7 that should be 9 costs twice the price; one within its bounds costs
            // nothing.
            sum += price * std::max({lower[n + i] - row, row - upper[n + i], 0.0});
        }
        return sum;
    }
    // With a column for each way to miss a row.
    Vector solve_at_length(double price) const
    {
        constexpr Integer columns = n + 2 * nonlinear;
        Vector elements, low(lower.begin(), lower.begin() + n), high(upper.begin(), upper.begin() + n);
        std::vector<Integer> row, start{0};
        for (Integer j = 0; j < columns; ++j) {
            for (Integer i = 0; i < nonlinear; ++i) {
                // Columns 6 and 7 belong to row 0, 8 and 9 to row 1, 10 and 11 to row 2, with 1
                // and -1 for the two directions. The test j >= n is needed because (5 - 6) / 2 is
                // 0 as well.
                const bool misses = j >= n && (j - n) / 2 == i;
                const double element = j < n ? derivatives[j * nonlinear + i] : !misses ? 0.0 : j % 2 == 0 ? 1.0 : -1.0;
                if (element == 0.0) continue;
                elements.push_back(element);
                row.push_back(i + 1);
            }
            // slope (y - x) + (y - x)^2 / 2 is (slope - x) y + y^2 / 2 and a constant. Square
            // supplies the second term; the constant is left out, so objectives must be compared
            // through cost().
            elements.push_back(j < n ? slope[j] - x[j] : price);
            row.push_back(iobj);
            start.push_back(static_cast<Integer>(row.size()));
        }
        low.insert(low.end(), 2 * nonlinear, 0.0);
        high.insert(high.end(), 2 * nonlinear, 1e20);
        for (Integer i = 0; i < m; ++i) {
            // The row value + J (y - x) becomes J y, so its bounds move by J x - value: with value
            // 0.5 and J x = 0.2 the 9 becomes 8.7. Infinite bounds stay as they are.
            double shift = i < nonlinear ? -value[i] : 0.0;
            for (Integer j = 0; i < nonlinear && j < n; ++j) shift += derivatives[j * nonlinear + i] * x[j];
            low.push_back(lower[n + i] > -1e20 ? lower[n + i] + shift : -1e20);
            high.push_back(upper[n + i] < 1e20 ? upper[n + i] + shift : 1e20);
        }
        Square square;
        SolverRules rules;
        rules.iterations.most_iterations = 1000;
        rules.most_superbasics = columns;
        Vector solution(columns + m, 0.0), multipliers(columns + m);
        std::vector<Integer> state(columns + m, 0);
        Silent silent;
        const SolverResult told =
            solve({columns, m, elements.data(), row.data(), start.data(), low.data(), high.data(), iobj, &square},
                  rules, solution.data(), state.data(), multipliers.data(), silent);
        EXPECT_EQ(told.ending, ProgramEnding::optimal);
        return solution;
    }

    Vector x, slope, value, derivatives, a, lower, upper;
    std::vector<Integer> ha, ka{0};
};

TEST(LinearisedProgram, MissesRowsAtTheLeastPrice)
{
    for (int seed = 1; seed <= 50; ++seed)
        for (const double price : {0.5, 20.0}) {
            SCOPED_TRACE(testing::Message() << seed << ' ' << price);
            Conflict given(seed);
            const GivenNonlinearProgram program = given.program();
            Xel_Comm comm{};
            // No functions are needed, since linearise() gets the values and derivatives directly.
            NonlinearFunctions functions(program, nullptr, nullptr, {1e-7, 1e-5, true}, &comm);
            WorkingProblem problem(program, functions);
            // It has learnt nothing yet and must act as the unit matrix, because cost() counts
            // half the square of the step.
            HessianModel hessian(n, false, 20, 99999999);
            SolverRules rules;
            rules.most_superbasics = n;
            Silent silent;
            LinearisedProgram step(problem, 1.0, hessian, rules, silent);
            ASSERT_TRUE(step.has_memory());
            step.weight = price;
            const FunctionValues at{0.0, given.slope.data(), given.value.data(), given.derivatives.data()};
            step.linearise(at, given.x.data());
            // The four rows are basic at first, one for each place in the basis.
            const std::vector<Integer> state{0, 0, 0, 0, 0, 0, 3, 3, 3, 3};
            ASSERT_EQ(step.begin(given.x.data(), state.data()), ProgramEnding::optimal);
            ASSERT_EQ(step.solve(500, 1000), ProgramEnding::optimal);
            EXPECT_TRUE(step.is_elastic);
            EXPECT_NEAR(given.cost(step.x(), price), given.cost(given.solve_at_length(price).data(), price), 1e-6);
        }
}

}  // namespace
