// Where e04ugc begins: the point on the linear rows, the first basis, and what the printout tells of them.
#include "optim/sparse_nlp/linear_start.hpp"

#include <cstring>

#include "nonlinear_problem.hpp"
#include "support/temporary_file.hpp"

namespace {

using namespace xel::optim::sparse;
using xel::test::NonlinearProblem;
using xel::test::Vector;
constexpr double none = xel::test::none;

// Linear rows by columns, and where to begin.
struct Rows final : NonlinearMonitor {
    // Turns dense rows into the arrays of a sparse program and is its own monitor. Without further
    // bounds all variables and rows are free, and x, the states and the multipliers are zeros.
    Rows(Integer n, std::vector<Vector> rows, Integer nonlinear)
        : n(n),
          m(static_cast<Integer>(rows.size())),
          nonlinear(nonlinear),
          bl(n + m, -none),
          bu(n + m, none),
          x(n + m),
          state(n + m),
          multipliers(n + m)
    {
        // Row numbers in ha count from 1, the places in ka from 0. The rows {1, 2, 1} and {1, 1,
        // 0} become a = 1 1 2 1 1, ha = 1 2 1 2 1 and ka = 0 2 4 5.
        for (Integer j = 0; j < n; ++j) {
            for (Integer i = 0; i < m; ++i)
                if (rows[i][j] != 0.0) a.push_back(rows[i][j]), ha.push_back(i + 1);
            ka.push_back(static_cast<Integer>(a.size()));
        }
        rules.simplex.iterations.most_iterations = 1000;
        // Ten times the 1e20 that marks a missing bound, so that such a bound is still below what
        // the simplex method takes for infinity.
        rules.simplex.infinity = 10 * none;
        rules.simplex.scales = false;
    }
    // Starts from x and state as the test has set them and writes the result over them, so a test
    // reads the point, the states and the multipliers from the same members.
    LinearStart start()
    {
        // The program holds pointers into the vectors. It is made anew for a call because tests
        // assign whole vectors to bl and bu, which may move their elements.
        const GivenNonlinearProgram p{n,        m,         0,         nonlinear, 0,         0,
                                      a.data(), ha.data(), ka.data(), bl.data(), bu.data(), none};
        return approach_linear_rows(p, rules, x.data(), state.data(), multipliers.data(), *this);
    }
    // m has to stay before the vectors: members are initialised in the order of their declaration,
    // and the lengths n + m use it.
    Integer n, m, nonlinear;
    Vector a, bl, bu, x;
    std::vector<Integer> ha, ka{0}, state;
    Vector multipliers;
    StartRules rules;
};

// x + 2 y = 2 from 0: by the sum of the distances (0, 1) is nearest, by their squares (0.4, 0.8) would be. A linear
// variable beside them takes up what it can.
TEST(LinearStart, NearestPointInTheSumOfDistances)
{
    for (const Integer crashes : {0, 2, 3})
        for (const bool scales : {false, true})
            for (const double room : {0.0, 1.0, 5.0}) {
                SCOPED_TRACE(testing::Message() << crashes << scales << room);
                Rows p(3, {{1, 2, 1}, {1, 1, 0}}, 2);
                p.rules.crashes = crashes;
                p.rules.simplex.scales = p.rules.scales_all = scales;
                // The third variable is the linear one; room is how much of the 2 it can take over
                // from x + 2 y.
                p.bl[2] = 0, p.bu[2] = room;
                p.bl[3] = p.bu[3] = 2;
                p.bl[4] = -1;
                const LinearStart told = p.start();
                ASSERT_EQ(told.ending, ProgramEnding::optimal);
                // With room for 1 the linear variable takes 1 and leaves 2 y = 1, so y = 0.5; with
                // room for 5 it takes all of the 2 and y stays at 0.
                const double y = std::max(0.0, 1 - room / 2);
                // The distance counts x and y but not the linear variable: with room for 1 that
                // one moves by 1 too, and still 0.5 is told.
                EXPECT_NEAR(told.moved, y, 1e-12);
                EXPECT_NEAR(p.x[0], 0, 1e-12);
                EXPECT_NEAR(p.x[1], y, 1e-12);
                EXPECT_NEAR(p.x[2], std::min(room, 2.0), 1e-12);
                // State 3 marks a basic variable or row, and a basis has as many of them as there
                // are rows.
                EXPECT_EQ(std::count(p.state.begin(), p.state.end(), 3), p.m);
            }
}

TEST(LinearStart, KeepsAPointOnTheRows)
{
    for (const Integer crashes : {0, 2, 3}) {
        Rows p(3, {{1, 2, 1}, {1, 1, 0}}, 2);
        p.rules.crashes = crashes;
        p.bl[3] = p.bu[3] = 2;
        p.bl[4] = 0.5, p.bu[4] = 1.5;
        // 0.3 + 2 * 0.4 + 0.9 = 2 and 0.3 + 0.4 = 0.7 meet both rows. The last two places are
        // those of the rows, which start() has to fill in.
        p.x = {0.3, 0.4, 0.9, 0, 0};
        const LinearStart told = p.start();
        ASSERT_EQ(told.ending, ProgramEnding::optimal);
        EXPECT_EQ(told.moved, 0);
        EXPECT_NEAR(p.x[2], 0.9, 1e-14);
        EXPECT_NEAR(p.x[4], 0.7, 1e-14);
    }
}

// x + y >= 3 and x + 2 y <= -1 in the box from 0 to 1.
TEST(LinearStart, LeastViolationWithinTheBounds)
{
    for (const Integer crashes : {0, 3}) {
        Rows p(2, {{1, 1}, {1, 2}}, 1);
        p.rules.crashes = crashes;
        p.bl = {0, 0, 3, -none};
        p.bu = {1, 1, none, -1};
        const LinearStart told = p.start();
        EXPECT_EQ(told.ending, ProgramEnding::infeasible);
        EXPECT_EQ(told.infeasible, 2);
        // Both rows together miss (3 - x - y) + (x + 2 y + 1) = 4 + y. That is least, 4, for y = 0
        // and whatever x, so x isn't checked.
        EXPECT_NEAR(told.infeasibility, 4, 1e-12);
        EXPECT_EQ(p.x[1], 0);
        // The multipliers are the slopes of that sum: 1 for a row below its lower bound, -1 for
        // one above its upper bound.
        EXPECT_NEAR(p.multipliers[2], 1, 1e-12);
        EXPECT_NEAR(p.multipliers[3], -1, 1e-12);
    }
}

// p x + q y = a, q y + p z = b and their sum, in large amounts.
TEST(LinearStart, EquationsMayFollowFromEachOther)
{
    for (int k = 1; k <= 30; ++k) {
        const double p = 0.1 + 0.01 * k, q = 0.7 - 0.003 * k, a = 1e8 * k / 7, b = 1e8 / 3;
        NonlinearProblem program(3, 0, 3);
        // The third equation is the sum of the others, so the rows have rank 2, and rounding
        // errors in amounts of about 1e8 must not pass for a contradiction.
        const double rows[3][3] = {{p, q, 0}, {0, q, p}, {p, 2 * q, p}}, sums[] = {a, b, a + b};
        for (Integer i = 0; i < 3; ++i) {
            for (Integer j = 0; j < 3; ++j)
                if (rows[i][j] != 0.0) program.add(i, j, rows[i][j]);
            program.bound_row(i, sums[i], sums[i]);
            // There are as many variables as rows, so i serves here as the number of a variable.
            program.bound(i, 0, none);
        }
        EXPECT_EQ(program.solve(), XE_NOERROR) << k << program.message;
        // An excess of 1 does contradict the other two, though for k = 30 it is just some 2e-9 of
        // the sum and must still be told from rounding.
        program.bound_row(2, a + b + 1, a + b + 1);
        EXPECT_EQ(program.solve(), XE_LIN_NOT_FEASIBLE) << k;
    }
}

// Two equations leave only x = 0 and y, where the function ends.
TEST(LinearStart, RoundingErrorsDontLeaveTheBounds)
{
    for (int k = 1; k <= 30; ++k) {
        // The matrix is regular for all k: the product of its diagonal is at most 0.7 * 0.7 =
        // 0.49, at k = 20, while the other product is 0.63.
        const double y = 100.0 * k / 7, a[2][2] = {{0.1 + 0.03 * k, 0.9}, {0.7, 1.3 - 0.03 * k}};
        NonlinearProblem p(2, 0, 2);
        for (const Integer i : {0, 1}) {
            for (const Integer j : {0, 1}) p.add(i, j, a[i][j]);
            p.bound_row(i, a[i][1] * y, a[i][1] * y);
            p.bound(i, 0, none);
        }
        // Below 0 the square root is not a number, so an x that rounding puts slightly under its
        // bound would spoil the function.
        p.objective = [](const double v[], double g[]) {
            for (const Integer j : {0, 1}) g[j] = 1.5 * std::sqrt(v[j]);
            return v[0] * std::sqrt(v[0]) + v[1] * std::sqrt(v[1]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << k << p.message;
    }
}

// Of the columns that could be basic a crash takes the one that the caller wants; it leaves alone those marked
// otherwise.
TEST(LinearStart, CallersStates)
{
    // Gives the place of the basic one after a start on x + y + z = 1. A single row means a single
    // basic place; 3 would be the row itself.
    const auto basic_column = [](std::vector<Integer> state) {
        Rows p(3, {{1, 1, 1}}, 0);
        p.rules.crashes = 2;
        std::fill_n(p.bl.begin(), 3, 0.0);
        p.bl[3] = p.bu[3] = 1;
        std::copy(state.begin(), state.end(), p.state.begin());
        EXPECT_EQ(p.start().ending, ProgramEnding::optimal);
        return std::find(p.state.begin(), p.state.end(), 3) - p.state.begin();
    };
    EXPECT_EQ(basic_column({0, 0, 0}), 0);
    EXPECT_EQ(basic_column({0, 0, 3}), 2);
    // Columns marked 4, 5 or, in the next case, 2 are passed over, and the first one left with
    // state 0 becomes basic.
    EXPECT_EQ(basic_column({4, 5, 0}), 2);
    EXPECT_EQ(basic_column({2, 0, 0}), 1);
}

// x^2 + y^2 <= 4 with x + y - z = 0 and z >= 1, from a point that is off both rows.
struct Hill : NonlinearProblem {
    // Only x and y are nonlinear. The start x = y = 2, z = 0 gives 8 in the first row, 4 in the
    // second and 4 in the third, each outside its bounds.
    Hill() : NonlinearProblem(3, 1, 2)
    {
        nonlinear_columns = objective_columns = 2;
        for (const Integer j : {0, 1}) {
            // Without a value this just reserves the place of a derivative, which the function of
            // the rows fills in.
            add(0, j);
            add(1, j, 1);
            add(2, j, 1);
            x[j] = 2;
        }
        add(1, 2, -1);
        bound(2, 1, none);
        bound_row(0, -none, 4);
        bound_row(1, 0, 0);
        bound_row(2, -none, 3);
        objective = [](const double v[], double g[]) {
            g[0] = 2 * (v[0] + 1);
            g[1] = 2 * v[1];
            return (v[0] + 1) * (v[0] + 1) + v[1] * v[1];
        };
        rows = [](const double v[], double c[], const Derivative& set) {
            c[0] = v[0] * v[0] + v[1] * v[1];
            for (const Integer j : {0, 1}) set(0, j, 2 * v[j]);
        };
    }
};

TEST(LinearStart, OptionsOfTheStart)
{
    for (const auto crash : {Xel_NoCrash, Xel_CrashOnce, Xel_CrashTwice, Xel_CrashThreeTimes})
        for (const Integer scale : {0, 1, 2}) {
            SCOPED_TRACE(testing::Message() << crash << ' ' << scale);
            Hill p;
            p.options.crash = crash;
            p.options.scale_opt = scale;
            p.options.fcheck = p.options.expand_freq = p.options.factor_freq = 0;  // never, never and always
            p.options.max_sb = 2147483647;
            ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
            // On x + y = 1 the objective (x + 1)^2 + y^2 is least at x = 0, y = 1, where it is 2.
            EXPECT_NEAR(p.f, 2, 1e-7);
            EXPECT_NEAR(p.x[0], 0, 1e-5);
        }
}

// Beside a nonlinear row that holds, linear equations leave one variable to it.
TEST(LinearStart, WarmOnesStayAtASolution)
{
    Hill p;
    // The lower bound 2 cuts off the solution (0, 1) of the plain problem, whose squares sum to 1.
    p.bound_row(0, 2, 4);
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    // A copy, since the second run writes its result into the same x.
    const Vector found = p.x;
    // The states and the number of superbasic variables come from the options, where the first run
    // has left them.
    p.options.start = Xel_Warm;
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_LE(p.options.major_iter, 1);
    for (Integer j = 0; j < 6; ++j) EXPECT_NEAR(p.x[j], found[j], 1e-7) << j;
}

TEST(LinearStart, WarmOnesNeedTheirNumberOfSuperbasicVariables)
{
    Hill p;
    p.options.start = Xel_Warm;
    EXPECT_EQ(p.solve(), XE_INVALID_INT_RANGE_1);
    p.options.nsb = 0;  // without states it starts cold
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
}

TEST(LinearStart, Printout)
{
    const auto printed = [](auto set) {
        const xel::test::TemporaryFile file;
        Hill p;
        p.options.print_level = Xel_Soln_Iter_Full;
        std::strcpy(p.options.outfile, file.name());
        set(p.options);
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        return file.text();
    };
    const auto expect = [](const std::string& text, std::initializer_list<const char*> pieces) {
        std::size_t place = 0;  // one after another
        for (const char* const piece : pieces) {
            // The search goes on from the start of the last piece, not from its end, so that two
            // pieces may share a line break.
            place = text.find(piece, place);
            ASSERT_NE(place, std::string::npos) << piece << text;
        }
    };
    const auto by_stages = [](auto& o) {
        o.crash = Xel_CrashThreeTimes;
        o.scale_opt = 2;
        o.list = TRUE;
        // More than the three variables can use, which brings out the message about the reduced
        // limit.
        o.max_sb = 7;
    };
    // The lengths are those of arrays in one block: 501 + 8 (3 + 3) + 2 * 6 + 4 * 3 + 3 + 2 * 500, and 501 + 11 * 6 + 4
    // * 6 + 8 * 2 + 6 + 3 + 9 + 3 * 2 + 3 + 3 + 500
    expect(printed(by_stages),
           {"Integers...............       1576", "Reals..................       1137",
            "\n XXX Superbasics limit reduced from             7 to              3.\n",
            "\n Norm of fixed columns and slacks", "\n XXX Phase 1A : making the linear equality rows feasible.\n",
            "\n Crash option : Xel_CrashThreeTimes\n", "\n Crash on linear E  rows ( equalities ):\n",
            "\n XXX Feasible linear equality rows.\n XXX Phase 1B : making all linear rows feasible.\n",
            "\n Crash on linear LG rows (inequalities):\n", "\n XXX Feasible linear rows.\n",
            "\n XXX Infeasible norm(x-x0) problem.  \n XXX Elastic Phase 1 : making non-elastic variables feasible.\n",
            "\n XXX Norm(x-x0) minimized. Sum of infeasibilities = 1.00e+00.\n", "\n Crash on nonlinear rows:\n"});
    expect(printed([](auto&) {}), {"\n Crash option : Xel_NoCrash        \n", "\n XXX Feasible linear equality rows.\n",
                                   "\n XXX Feasible linear rows.\n", "\n XXX All-slack basis B = I selected.\n"});
}

}  // namespace
