// h02bbc, on problems whose integer solutions can be counted out.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <random>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "xel/h02.h"

namespace {

using Vector = std::vector<double>;
// Stands for "no bound" in bl and bu; the solution report prints such a bound as None.
constexpr double none = 1e20;

struct Options : Xel_IP_Options {
    explicit Options(Xel_MIPKind kind = Xel_MILP)
    {
        // Has to come first: the assignments below replace defaults that h02xxc sets.
        h02xxc(this);
        prob = kind;
        list = FALSE;
        print_level = Xel_NoPrint;
    }
    // Options that solve() fills in, such as upper, have to be read before the struct goes out of
    // scope.
    ~Options() { h02xzc(this, "all", nullptr); }
};

// c'x + x'H x / 2 with bl <= (x, A x) <= bu; all variables are integers, unless real tells how many at the end aren't.
struct Problem {
    Integer n, m;
    Vector a, bl, bu, c, h{};
    Integer real = 0;
};
struct Result {
    Vector x;
    double f = 0.0;
    xel::test::ErrorRecord fail{};
};

// x goes in as the starting point and comes back as the solution; without a start it is the
// origin. The caller keeps the options, so that a test can read results from them or solve again
// with one setting changed.
Result solve(const Problem& p, Options& options, Vector start = {})
{
    Result r{start.empty() ? Vector(p.n) : start};
    std::vector<Boolean> integers(p.n, TRUE);
    std::fill(integers.end() - p.real, integers.end(), FALSE);
    h02bbc(p.n, p.m, p.a.data(), p.n, p.bl.data(), p.bu.data(), integers.data(), p.c.data(), p.h.data(), p.n, nullptr,
           r.x.data(), &r.f, &options, nullptr, &r.fail);
    return r;
}

// By looking at every point within the bounds of the variables; infinite if there is none.
double count_out(const Problem& p)
{
    double best = std::numeric_limits<double>::infinity();
    // Bounds have to be finite whole numbers here: the walk starts at the lower ones, adds 1 at a
    // time and compares with the upper ones by ==.
    Vector x(p.bl.begin(), p.bl.begin() + p.n);
    for (;;) {
        bool feasible = true;
        for (Integer i = 0; i < p.m; ++i) {
            double value = 0.0;
            for (Integer j = 0; j < p.n; ++j) value += p.a[i * p.n + j] * x[j];
            feasible = feasible && value >= p.bl[p.n + i] - 1e-9 && value <= p.bu[p.n + i] + 1e-9;
        }
        double f = 0.0;
        for (Integer j = 0; j < p.n; ++j) {
            f += p.c[j] * x[j];
            // H is stored in full, so each pair of different variables comes up twice; halving the
            // sum gives x'H x / 2. An empty h leaves the objective linear.
            for (Integer k = 0; k < p.n && !p.h.empty(); ++k) f += p.h[j * p.n + k] * x[j] * x[k] / 2;
        }
        if (feasible) best = std::min(best, f);
        // Counts like an odometer whose first wheel is the fastest: variables at their upper bound
        // fall back to the lower one, and the next moves up by 1. With two variables from 0 to 1
        // the points are (0,0), (1,0), (0,1), (1,1); then both fall back, j reaches n and the walk
        // is over.
        Integer j = 0;
        for (; j < p.n && x[j] == p.bu[j]; ++j) x[j] = p.bl[j];
        if (j == p.n) return best;
        x[j] += 1.0;
    }
}

TEST(BranchAndBound, FindsTheBestIntegerSolutionByEveryStrategy)
{
    std::mt19937 random(3);
    // Both ends are included. The cast comes before low is added, as random() is unsigned and a
    // negative low would wrap around.
    const auto whole = [&](int low, int high) { return low + static_cast<int>(random() % (high - low + 1)); };
    Integer solved = 0, impossible = 0;
    for (int trial = 0; trial < 1500; ++trial) {
        SCOPED_TRACE(trial);
        const Integer n = whole(1, 5), m = whole(0, 4);
        Problem p{n, m, Vector(n * m), Vector(n), Vector(n), Vector(n)};
        for (double& element : p.a) element = whole(-5, 9);
        for (Integer j = 0; j < n; ++j) {
            p.bl[j] = whole(-2, 0);
            // Each variable has two to five values, so with at most five variables count_out looks
            // at no more than 5^5 = 3125 points.
            p.bu[j] = p.bl[j] + whole(1, 4);
            p.c[j] = whole(-9, 4);
        }
        for (Integer i = 0; i < m; ++i) {
            const double limit = whole(-4, 12);
            p.bl.push_back(whole(0, 3) == 0 ? limit : -none);  // an equation now and then
            p.bu.push_back(limit);
        }
        // Every third trial has a quadratic term.
        const bool quadratic = trial % 3 == 0;
        if (quadratic) {
            Vector root(n * n);
            for (double& element : root) element = whole(-2, 2);
            // H = R'R has no negative curvature, so the relaxation is convex and its minimum is a
            // true bound on what the integer points below a node can reach.
            p.h.assign(n * n, 0.0);
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j)
                    for (Integer k = 0; k < n; ++k) p.h[i * n + j] += root[k * n + i] * root[k * n + j];
        }
        Options options(quadratic ? Xel_MIQP2 : Xel_MILP);
        // Strategies are drawn as offsets from the first constant, so the constants have to be
        // consecutive: five ways to select nodes, three to select variables and three directions.
        options.nodsel = Xel_Deep_Search + whole(0, 4);
        options.varsel = Xel_First_Int + whole(0, 2);
        options.branch_dir = Xel_Branch_Left + whole(0, 2);
        // A variable with more than two values can be branched on repeatedly. Reaching the depth
        // limit would end the search with a code that isn't expected here.
        options.max_depth = 100;
        // Filled whatever varsel is drawn, since a strategy that goes by priority refuses a null
        // pointer. The options hold just the address, so the vector has to live until solve() is
        // done.
        Vector priority(n);
        for (double& element : priority) element = whole(0, 9);
        options.priority = priority.data();
        const Result r = solve(p, options);
        const double best = count_out(p);
        // Which code comes back depends on whether the relaxation is already infeasible or just
        // has no integer point; count_out can't tell these apart, so both are accepted.
        if (std::isinf(best)) {
            EXPECT_TRUE(r.fail.code == XW_MIP_NO_INT_SOL || r.fail.code == XE_MIP_ROOT_INFEAS) << r.fail.message;
            ++impossible;
            continue;
        }
        ASSERT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // Several points may share the best value, so the objective is compared and not the point
        // itself; that x is integral is checked separately.
        EXPECT_NEAR(r.f, best, 1e-6);
        for (const double x : r.x) EXPECT_NEAR(x, std::round(x), 1e-5);
        ++solved;
    }
    // Guards the generator: if a change made nearly all problems solvable, or nearly none, the
    // loop would pass without testing much.
    EXPECT_GT(solved, 700);
    EXPECT_GT(impossible, 200);
}

// Each task goes to one machine: 30 equations in binary variables.
TEST(BranchAndBound, SolvesAnAssignmentWithASideCondition)
{
    constexpr Integer k = 6, n = k * k;
    std::mt19937 random(5);
    Problem p{n, 2 * k + 1, Vector(n * (2 * k + 1)), Vector(n, 0.0), Vector(n, 1.0), Vector(n)};
    // Variable i * k + j is 1 if task i goes to machine j. Row i sums over the machines of task i,
    // row k + j over the tasks of machine j, and row 2 k holds the side condition. For i = 1, j =
    // 2 this is column 8, with ones in rows 1 and 8.
    for (Integer i = 0; i < k; ++i)
        for (Integer j = 0; j < k; ++j) {
            p.a[i * n + i * k + j] = p.a[(k + j) * n + i * k + j] = 1.0;
            p.a[2 * k * n + i * k + j] = static_cast<double>(random() % 9);
            p.c[i * k + j] = static_cast<double>(random() % 20);
        }
    // Appends the 2 k = 12 rows after the variables' bounds, with both limits 1, which makes them
    // equations. The side condition has to be pushed after them, as it is the last row of A.
    p.bl.resize(n + 2 * k, 1.0);
    p.bu.resize(n + 2 * k, 1.0);
    p.bl.push_back(-none);
    p.bu.push_back(14.0);
    double best = std::numeric_limits<double>::infinity();
    // Has to start sorted, or next_permutation would end before all 720 assignments were seen. Its
    // length goes with k.
    std::vector<Integer> order{0, 1, 2, 3, 4, 5};
    do {
        double cost = 0.0, used = 0.0;
        for (Integer i = 0; i < k; ++i) {
            cost += p.c[i * k + order[i]];
            used += p.a[2 * k * n + i * k + order[i]];
        }
        // Coefficients are small whole numbers, so the sums are exact and 14 needs no tolerance.
        if (used <= 14.0) best = std::min(best, cost);
    } while (std::next_permutation(order.begin(), order.end()));
    Options options;
    const Result r = solve(p, options);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_NEAR(r.f, best, 1e-9);
}

// The relaxation ends at 2^39 + 0.5, which a 32-bit integer can't hold. Branching down has to give
// the upper bound 2^39, which is then found in options.upper, and both numbers are exact in a
// double.
TEST(BranchAndBound, BranchesBeyondTheRangeOfIntegers)
{
    // 2 x <= 2^40 + 1
    const Problem p{1, 1, {2}, {0, -none}, {none, 0x1p40 + 1}, {-1}};
    Options options;
    const Result r = solve(p, options);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_EQ(r.x[0], 0x1p39);
    EXPECT_EQ(options.upper[0], 0x1p39);
}

TEST(BranchAndBound, BoundsMayBeRoundingErrorsOff)
{
    // In doubles these are 2.9999999999999996, 3.0000000000000004 and 28.999999999999996. Plain
    // rounding inwards would turn an upper bound of below_3 into 2 and lose the solution 3.
    const double below_3 = 0.3 / 0.1, above_3 = (0.1 + 0.2) / 0.1, below_29 = 0.29 * 100;
    const struct {
        double lower, upper, row_lower, row_upper, cost, int_tol, found;  // 2.5: only without integers
    } cases[] = {
        {0, below_3, 5, none, 1, 1e-5, 3},
        {above_3, none, -none, 7, -1, 1e-5, 3},
        {-below_29, 0, -none, -57, -1, 1e-5, -29},
        {0, 2.99, 5, none, 1, 1e-5, 2.5},
        {0, 2.99, 5, none, 1, 0.02, 3},
        {0, below_3, 5, none, 1, 3e-16, 2.5},  // less than the error, though upper + int_tol is 3
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.lower << " <= x <= " << c.upper << ", int_tol " << c.int_tol);
        Options options;
        options.int_tol = c.int_tol;
        const Result r = solve({1, 1, {2}, {c.lower, c.row_lower}, {c.upper, c.row_upper}, {c.cost}}, options);
        // A found of 2.5 also stands for the expected code: 2 x >= 5 leaves the relaxation at 2.5,
        // and x keeps that value if no integer lies within the bounds. With the upper bound 2.99,
        // 3 is 0.01 too far for int_tol 1e-5 but not for 0.02.
        EXPECT_EQ(r.fail.code, c.found == 2.5 ? XW_MIP_NO_INT_SOL : XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.x[0], c.found, c.int_tol);
    }
}

// In billions, all solutions differ by less than soln_tol. One that is set holds in any unit.
TEST(BranchAndBound, TheObjectiveMayHaveAnyUnit)
{
    // In units of 1 the best is x = (4, 1): 3 * 4 + 5 * 1 = 17 and -16 - 7 = -23. The relaxation
    // puts everything into the second variable, 17 / 5 = 3.4, for -23.8.
    for (const double unit : {1.0, 1e3, 1e9, 1e15}) {
        const Problem p{2, 1, {3, 5}, {0, 0, -none}, {none, none, 17}, {-4 / unit, -7 / unit}};
        Options options;
        EXPECT_NEAR(solve(p, options).f * unit, -23.0, 1e-9) << unit;
        // No node can promise more than -23.8, so a first solution like -22 is already within 10
        // of the best and the search may stop there. A value above -22.5 shows that the tolerance
        // was used.
        options.soln_tol = 10 / unit;
        EXPECT_GT(solve(p, options).f * unit, -22.5) << unit;
    }
}

TEST(BranchAndBound, LimitsEndTheSearchWithTheirCodes)
{
    // The largest even number of items that fit: the sum has to be odd for the relaxation, never for integers.
    const Problem impossible{4, 1, {2, 2, 2, 2}, {0, 0, 0, 0, 3}, {1, 1, 1, 1, 3}, {-1, -2, -3, -4}};
    const Problem knapsack{4, 1, {5, 4, 3, 2}, {0, 0, 0, 0, -none}, {1, 1, 1, 1, 10}, {-10, -7, -5, -3}};
    const auto code = [](const Problem& p, auto set) {
        Options options;
        set(options);
        return solve(p, options).fail.code;
    };
    EXPECT_EQ(code(impossible, [](Options&) {}), XW_MIP_NO_INT_SOL);
    EXPECT_EQ(code(impossible, [](Options& o) { o.max_nodes = 1; }), XW_MIP_MAX_NODES_NO_INT_SOL);
    // The smallest depth that is accepted; RefusesArgumentsInTheirOrder shows 1 being refused.
    EXPECT_EQ(code(impossible, [](Options& o) { o.max_depth = 2; }), XW_MIP_MAX_DEPTH_NO_INT_SOL);
    // The relaxation takes the first two items and a third of the third: 5 + 4 + 3 / 3 = 10.
    // Without the third, 10 + 7 = 17; with it, 10 + 5 + 3 = 18, which is also the optimum. As
    // first_soln ends the search, the result tells which side was taken first.
    for (const auto& [side, first] : {std::pair{Xel_Branch_Left, -17}, {Xel_Branch_Right, -18}}) {
        Options options;  // without the third item the first two fit; with it, the first and the last
        options.first_soln = TRUE;
        options.nodsel = Xel_Deep_Search;
        options.branch_dir = side;
        EXPECT_NEAR(solve(knapsack, options).f, first, 1e-9);
    }
    // The best value is -18, so nothing gets below a bound of -100.
    EXPECT_EQ(code(knapsack, [](Options& o) { o.int_obj_bound = -100; }), XW_MIP_NO_INT_SOL);
    EXPECT_EQ(code(knapsack, [](Options& o) { o.max_iter = 0; }), XE_MIP_ROOT_MAX_ITER);
    EXPECT_EQ(code({1, 0, {}, {0}, {none}, {-1}}, [](Options&) {}), XE_MIP_ROOT_UNBOUNDED);
    // Here the relaxation itself fails, x <= 1 against x >= 2, unlike the even items above, whose
    // sum can be 1.5.
    EXPECT_EQ(code({1, 1, {1}, {0, 2}, {1, 3}, {-1}}, [](Options&) {}), XE_MIP_ROOT_INFEAS);
}

// Most cases break two rules, their own and that of a later check, and the earlier one has to be
// reported. With max_nodes = 0 and max_depth = 1, for example, the message is about max_nodes.
TEST(BranchAndBound, RefusesArgumentsInTheirOrder)
{
    const Problem p{2, 1, {1, 1}, {0, 0, 0}, {1, 1, 1}, {1, 1}, {1, 0, 0, 1}};
    // Static, so that the lambdas below can use the names without a capture; with one they
    // wouldn't convert to plain function pointers.
    static char name[] = "x", long_name[] = "production", *names[] = {name, long_name, name};
    const struct {
        Integer code;
        const char* text;
        void (*set)(Options&);
    } cases[] = {
        {XE_INVALID_INT_RANGE_1, "max_nodes", [](Options& o) { o.max_nodes = 0, o.max_depth = 1; }},
        {XE_INVALID_INT_RANGE_1, "max_depth", [](Options& o) { o.max_depth = 1, o.int_tol = 1; }},
        {XE_INVALID_REAL_RANGE_FF, "int_tol", [](Options& o) { o.int_tol = 1, o.varsel = Xel_Use_Priority; }},
        {XE_PRIORITY_NULL, "priority", [](Options& o) { o.varsel = Xel_Use_Priority; }},
        {XE_BAD_PARAM, "int_obj_bound", [](Options& o) { o.int_obj_bound = std::nan(""); }},
        {XE_NOT_APPEND_FILE, "stdin",
         [](Options& o) {
             o.crnames = names;
             std::strcpy(o.outfile, "stdin");
         }},
        {XE_NAME_TOO_LONG, "crnames[1]", [](Options& o) { o.crnames = names; }},
    };
    for (const auto& c : cases) {
        Options options;
        c.set(options);
        const Result r = solve(p, options);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.text)) << r.fail.message;
    }
}

// ---- Reports ----

// The relaxation ends between two items.
const Problem packing{3, 1, {5, 4, 3}, {0, 0, 0, -none}, {1, 1, 1, 8}, {-10, -7, -4}};

// The root takes the first item and 3/4 of the second: -10 - 5.25 = -15.25. Without the second,
// items 1 and 3 weigh 8 and give -14. With it, node 4 reaches just -11 and is cut off, and node 5
// would weigh 9. The final bounds are those of node 2, hence 0 to 0 for V 2.
TEST(BranchAndBound, PrintsTheNodesAndTheSolution)
{
    Options options;
    options.print_level = Xel_Soln_Iter;
    testing::internal::CaptureStdout();
    solve(packing, options);
    std::string text = testing::internal::GetCapturedStdout();
    // Without the blanks that end a line.
    for (std::size_t at; (at = text.find(" \n")) != std::string::npos;) text.erase(at, 1);
    EXPECT_EQ(text, R"(
  Node Parent     Obj     Varbl     Value     Lower     Upper      Value Depth
   No   Node     Value   Chosen    Before     Bound     Bound      After
    1       -1.525e+01
    2     1 -1.400e+01        2  7.50e-01  0.00e+00  0.00e+00   0.00e+00     1
   *** Integer Solution ***

    3     1 -1.500e+01        2  7.50e-01  1.00e+00  1.00e+00   1.00e+00     1
    4     3 -1.100e+01 CO     1  8.00e-01  0.00e+00  0.00e+00   0.00e+00     2
    5     3 Infeasible        1  8.00e-01  1.00e+00  1.00e+00   8.00e-01     2

Final solution:

Varbl   State    Value       Lower Bound  Upper Bound    Lagr Mult    Residual

V 1       UL   1.00000e+00    0.0000e+00   1.0000e+00   -1.000e+01   0.000e+00
V 2       EQ   0.00000e+00    0.0000e+00   0.0000e+00   -7.000e+00   0.000e+00
V 3       UL   1.00000e+00    0.0000e+00   1.0000e+00   -4.000e+00   0.000e+00

Constr  State    Value       Lower Bound  Upper Bound    Lagr Mult    Residual

C 1       FR   8.00000e+00      None       8.0000e+00    0.000e+00   0.000e+00

Exit from branch and bound tree search after 5 nodes.

Optimal IP solution found.

Final IP objective value =  -1.4000000e+01

)");
}

TEST(BranchAndBound, HandsItsReportsToThePrintFunction)
{
    struct Seen {
        Integer nodes = 0, roots = 0, solutions = 0, endstate = 0;
        double f = 0.0;
    } seen;
    Options options;
    options.print_level = Xel_Soln_Root_Iter;
    // A function pointer can't carry a capture, so the counters are reached through
    // comm->user_data.
    options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        Seen& seen = *static_cast<Seen*>(comm->user_data);
        seen.nodes += comm->node_report != 0;
        seen.roots += comm->root_report != 0;
        if (comm->solution_report == 0) return;
        ++seen.solutions;
        seen.endstate = st->endstate;
        seen.f = st->obj;
    };
    Xel_Comm comm{};
    comm.user_data = &seen;
    Vector x(3);
    const Boolean integers[] = {TRUE, TRUE, TRUE};
    double f;
    xel::test::ErrorRecord fail;
    const Problem& p = packing;
    h02bbc(p.n, p.m, p.a.data(), p.n, p.bl.data(), p.bu.data(), integers, p.c.data(), nullptr, 0, nullptr, x.data(), &f,
           &options, &comm, &fail);
    EXPECT_GE(seen.nodes, 2);
    EXPECT_EQ(seen.roots, 1);
    EXPECT_EQ(seen.solutions, 1);
    EXPECT_EQ(seen.endstate, Xel_MIP_Best_ISol);
    EXPECT_EQ(seen.f, f);

    // A negative flag is told, but the search goes on to its end.
    const Vector best = x;
    options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) { comm->flag = -3; };
    for (const Xel_PrintLevel level : {Xel_Soln_Root_Iter, Xel_Soln}) {
        options.print_level = level;
        x = {0, 0, 0};
        h02bbc(p.n, p.m, p.a.data(), p.n, p.bl.data(), p.bu.data(), integers, p.c.data(), nullptr, 0, nullptr, x.data(),
               &f, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_USER_STOP);
        EXPECT_EQ(fail.errnum, -3);
        EXPECT_EQ(x, best);
        EXPECT_EQ(f, seen.f);
    }
}

// (x - 0.5)^2 - 0.25 in each variable, subject to an odd sum.
TEST(BranchAndBound, TheCallersFunctionCanStopTheSearch)
{
    // The row asks for 2 (x_1 + x_2 + x_3) = 3, which no integers meet, so a search that isn't
    // stopped has to exhaust the tree.
    const Vector a{2, 2, 2}, bl{-5, -5, -5, 3}, bu{5, 5, 5, 3}, c{-1, -1, -1};
    const Boolean integers[] = {TRUE, TRUE, TRUE};
    Integer stopped = 0;
    // Each round lets the function be called once more before it stops the search, so every call
    // gets its turn as the one that stops. The loop ends with the first round in which the search
    // is over before the count is.
    for (bool finished = false; !finished; ++stopped) {
        SCOPED_TRACE(stopped);
        Options options(Xel_MIQP2);
        options.max_depth = 100;
        Integer left = stopped;
        Xel_Comm comm{};
        comm.user_data = &left;
        Vector x{1, 2, 3};
        double f = 7e77;
        xel::test::ErrorRecord fail;
        const auto twice = [](Integer n, Integer, const double[], Integer, const double x[], double hx[],
                              Xel_Comm* comm) {
            for (Integer i = 0; i < n; ++i) hx[i] = 2.0 * x[i];
            if ((*static_cast<Integer*>(comm->user_data))-- == 0) comm->flag = -4;
        };
        h02bbc(3, 1, a.data(), 3, bl.data(), bu.data(), integers, c.data(), nullptr, 0, twice, x.data(), &f, &options,
               &comm, &fail);
        double expected = 0.0;
        for (const double element : x) expected += element * element - element;
        // Even after a stop, f has to be the objective at the x that is returned, and not the 7e77
        // it started with.
        EXPECT_NEAR(f, expected, 1e-12);
        finished = fail.code != XE_USER_STOP;
        EXPECT_EQ(fail.code, finished ? XW_MIP_NO_INT_SOL : XE_USER_STOP);
        EXPECT_EQ(comm.flag, finished ? 0 : -4);
    }
    EXPECT_GT(stopped, 5);
}

}  // namespace
