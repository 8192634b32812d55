// e04mfc and e04nfc: their solutions are judged by the optimality conditions.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numeric>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/linear_constraints.hpp"
#include "xel/e04.h"
#include "xel/h02.h"

namespace {

using xel::test::ErrorRecord;
using xel::test::none;
using xel::test::optimality_error;
using xel::test::Vector;
using Generator = xel::test::ProblemGenerator;
using Options = xel::test::SolverOptions;

// F(x) = c'x + x'H x / 2 with bl <= (x, A x) <= bu.
struct Problem {
    // bl and bu hold n + nclin entries, those of the variables first and those of the rows of A
    // behind them. A is stored row by row, n elements each. An empty hessian means that F is
    // linear.
    Integer n, nclin;
    Vector a{}, bl{}, bu{}, c{}, hessian{};

    // Returns c + H x. It reads the whole of H, so both triangles have to be filled in, even where
    // e04nfc is given only one of them.
    Vector gradient(const Vector& x) const
    {
        Vector g = c;
        if (!hessian.empty())
            for (Integer i = 0; i < n; ++i) g[i] += std::inner_product(x.begin(), x.end(), &hessian[i * n], 0.0);
        return g;
    }
    // c + g is 2 c + H x, so half of its product with x is c'x + x'H x / 2. With c = -2, H = 2 and
    // x = 1, g is 0 and F is 1 * (-2 + 0) / 2 = -1.
    double objective(const Vector& x) const
    {
        const Vector g = gradient(x);
        double f = 0.0;
        for (Integer j = 0; j < n; ++j) f += x[j] * (c[j] + g[j]) / 2;
        return f;
    }
};

// x goes in as the start and comes back as the solution. f begins at -1, so a test that expects
// exactly 0 notices when a solver leaves it alone.
struct Result {
    Vector x;
    double f = -1.0;
    ErrorRecord fail{};
};

// stored: as e04nfc is given H; without it, the whole matrix.
Result solve(const Problem& p, Options& options, const Vector& start, const Vector& stored = {},
             Xel_Comm* comm = nullptr)
{
    // The solver overwrites x, so it works on a copy, and the caller can use the same start for
    // another run.
    Result r{start};
    const Vector& h = stored.empty() ? p.hessian : stored;
    e04nfc(p.n, p.nclin, p.a.data(), p.n, p.bl.data(), p.bu.data(), p.c.data(), h.data(), p.n, nullptr, r.x.data(),
           &r.f, &options, comm, &r.fail);
    return r;
}
Result solve_linear(const Problem& p, Options& options, const Vector& start)
{
    Result r{start};
    e04mfc(p.n, p.nclin, p.a.data(), p.n, p.bl.data(), p.bu.data(), p.c.data(), r.x.data(), &r.f, &options, nullptr,
           &r.fail);
    return r;
}

// ---- Random problems ----

// H in its first rows: any symmetric matrix, or M'M; and what e04nfc is given of it.
Vector random_hessian(Generator& random, Problem& p, Integer rows, bool factored, bool definite)
{
    // p.hessian gets the whole matrix, by which the answers are judged; the return value holds
    // just the part that e04nfc may read. For n = 3 and rows = 2 that is (0,0), (0,1) and (1,1) of
    // a Hessian, and (0,2) and (1,2) as well of a factor.
    const Integer n = p.n;
    Vector stored(n * n, 7e77);  // what must not be read
    p.hessian.assign(n * n, 0.0);
    // n * n numbers are drawn whatever the kind, so the kind doesn't shift what later calls get
    // from the generator.
    const Vector m = random.numbers(n * n);
    for (Integer i = 0; i < rows; ++i)
        for (Integer j = i; j < n; ++j) {
            if (factored) stored[i * n + j] = m[i * n + j];
            // Without M'M the sign of the curvature is left to chance. Both triangles get the same
            // number, as gradient reads both.
            if (!factored && !definite && j < rows) p.hessian[i * n + j] = p.hessian[j * n + i] = m[i * n + j];
        }
    // For a factor, k <= min(i, j) keeps to the elements of M that were stored: H(1,2) is m(0,1)
    // m(0,2) + m(1,1) m(1,2). Otherwise M is the full leading block, and H stays 0 outside the
    // first rows and columns. Either sum is positive semidefinite, and the tests rely on that.
    if (factored || definite)
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j)
                for (Integer k = 0; k < rows; ++k)
                    if (factored ? k <= std::min(i, j) : std::max(i, j) < rows)
                        p.hessian[i * n + j] += m[k * n + i] * m[k * n + j];
    // Of a Hessian only the upper triangle of the leading block is handed over: row i from its
    // diagonal up to column rows - 1. The rest keeps 7e77, which would spoil any result it
    // entered.
    if (!factored)
        for (Integer i = 0; i < rows; ++i)
            std::copy(&p.hessian[i * n + i], &p.hessian[i * n] + rows, &stored[i * n + i]);
    return stored;
}

TEST(DensePrograms, SolutionsOfEveryKindMeetTheOptimalityConditions)
{
    // Each seed makes one problem and one start. The answer is judged by its gradient, multipliers
    // and bounds, not by a known solution, so an indefinite H may lead to any of several local
    // minima.
    Integer optimal = 0, unbounded = 0;
    for (unsigned seed = 0; seed < 8000; ++seed) {
        Generator random(seed);
        Problem p = random.constraints<Problem>(false);
        // The kinds are taken to follow each other: Xel_FP, Xel_LP, then Xel_QP1 to Xel_QP4. The
        // comparisons on the next line depend on this order too.
        const Xel_ProblemKind kind = Xel_FP + random.choose(6);
        const bool is_linear = kind <= Xel_LP, factored = kind >= Xel_QP3, definite = factored || random.choose(2) == 0;
        SCOPED_TRACE(testing::Message() << "seed " << seed << ", problem " << kind);
        if (kind == Xel_LP || kind == Xel_QP2 || kind == Xel_QP4) p.c = random.numbers(p.n);
        Options options(kind);
        Vector stored;
        if (!is_linear) {
            // Unless H is given by a factor, the variables from hrows on enter F through c alone,
            // if at all.
            options.hrows = 1 + random.choose(p.n);
            stored = random_hessian(random, p, options.hrows, factored, definite);
        }
        const Vector start = random.numbers(p.n);
        // Both solvers accept linear problems, so a draw decides which one gets this one.
        const Result r =
            is_linear && random.choose(2) == 0 ? solve_linear(p, options, start) : solve(p, options, start, stored);
        // F can fall for ever only along negative curvature or by a linear term. A semidefinite H
        // without c keeps F at 0 or above, so there XE_UNBOUNDED goes on to the assertion and
        // fails it.
        if (r.fail.code == XE_UNBOUNDED && (!definite || kind == Xel_LP || kind == Xel_QP2 || kind == Xel_QP4)) {
            ++unbounded;
            continue;
        }
        ASSERT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE || r.fail.code == XW_DEAD_POINT)
            << r.fail.message;
        ++optimal;
        // The multipliers come from the run, but the gradient is worked out afresh from the whole
        // H. A solver that misread its stored part would show here.
        EXPECT_LT(optimality_error(p, r.x, p.gradient(r.x), options.lambda), 1e-7);
        for (Integer i = 0; i < p.nclin; ++i)
            EXPECT_NEAR(options.ax[i], std::inner_product(r.x.begin(), r.x.end(), &p.a[i * p.n], 0.0), 1e-9);
        EXPECT_NEAR(r.f, p.objective(r.x), 1e-8 * (1.0 + std::fabs(r.f)));
    }
    // Each seed that passes the assertion adds to one of the two counts. Without these floors the
    // test could pass even if nearly all problems were skipped as unbounded.
    EXPECT_GT(optimal, 6000);
    EXPECT_GT(unbounded, 300);
}

// It may leave out what is 0.
void add_products(Integer n, Integer, const double h[], Integer tdh, const double x[], double hx[], Xel_Comm*)
{
    // It adds to hx and doesn't clear it, so hx has to be 0 on entry. The column number isn't
    // looked at: when a column is asked for, x is its unit vector, and the product is that column
    // anyway.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j)
            if (h[i * tdh + j] != 0.0) hx[i] += h[i * tdh + j] * x[j];
}

TEST(DensePrograms, EachVariableAndRowMayHaveItsOwnUnit)
{
    for (unsigned seed = 0; seed < 2000; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        Problem p = random.constraints<Problem>(false);
        p.c = random.numbers(p.n);
        // A finite box for each variable keeps F from falling for ever, so both runs have a
        // minimum to compare, and XE_UNBOUNDED has no place among the codes accepted below.
        for (Integer j = 0; j < p.n; ++j) {
            p.bl[j] = std::max(p.bl[j], -10.0);
            p.bu[j] = std::min(p.bu[j], 10.0);
        }
        const bool is_linear = random.choose(2) == 0, has_function = random.choose(2) == 0;
        // M'M makes the problem convex, so each local minimum has the same value. With an
        // indefinite H the two runs could end at different minima, and comparing them would tell
        // nothing. The stored part isn't needed, as the whole matrix is passed on.
        if (!is_linear) random_hessian(random, p, 1 + random.choose(p.n), false, true);
        const auto minimum = [&](const Problem& q) {
            Options options(is_linear ? Xel_LP : Xel_QP2);
            Result r{Vector(q.n)};
            if (is_linear) r = solve_linear(q, options, r.x);
            else
                e04nfc(q.n, q.nclin, q.a.data(), q.n, q.bl.data(), q.bu.data(), q.c.data(), q.hessian.data(), q.n,
                       has_function ? add_products : nullptr, r.x.data(), &r.f, &options, nullptr, &r.fail);
            // The lambda returns a value, so ASSERT_TRUE can't be used in it: that needs a
            // function returning void. A failure is noted and the run goes on.
            EXPECT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE || r.fail.code == XW_DEAD_POINT)
                << r.fail.message;
            return r.f;
        };
        const auto units = random.units(p.n, p.nclin);
        Problem q = units.applied_to(p);
        // With x = unit * y, x'H x stays the same if H(i, j) takes the units of both i and j. For
        // units of 10 and 0.1 the element (0,0) grows a hundredfold, while (0,1) keeps its value.
        for (std::size_t k = 0; k < q.hessian.size(); ++k) q.hessian[k] *= units[k / p.n] * units[k % p.n];
        const double f = minimum(p);
        EXPECT_NEAR(minimum(q), f, 1e-6 * (1.0 + std::fabs(f)));
    }
}

TEST(DensePrograms, ContradictoryConstraintsAreTold)
{
    for (unsigned seed = 0; seed < 500; ++seed) {
        Generator random(seed);
        const Problem p = random.constraints<Problem>(true);
        if (p.nclin < 2) continue;
        Options options(Xel_FP);
        const Result r = solve_linear(p, options, random.numbers(p.n));
        EXPECT_EQ(r.fail.code, XW_NOT_FEASIBLE) << "seed " << seed;
        EXPECT_GT(r.f, 0.4);  // the sum of the violations
    }
    // x >= 1, x >= 2 and x >= 3 against x <= 0: the latter alone should be violated, or also x >= 3.
    Problem p{1, 4, {1, 1, 1, 1}, {-none, 1, 2, 3, -none}, {none, none, none, none, 0}, {0}};
    Options options(Xel_FP);
    // At the start, 0, the first three rows are violated by 1, 2 and 3. Without min_infeas no
    // smaller sum is looked for once it is clear that no point is feasible, so 6 is what comes
    // back.
    EXPECT_EQ(solve_linear(p, options, {0}).f, 6.0);
    options.min_infeas = TRUE;
    const Result r = solve_linear(p, options, {0});
    EXPECT_EQ(r.fail.code, XW_NOT_FEASIBLE);
    // From 2 to 3 the sum is (3 - x) + x = 3 throughout, while at 1 it is 1 + 2 + 1 = 4. So f is
    // fixed, but x only has to lie in that range.
    EXPECT_NEAR(r.f, 3.0, 1e-7);
    EXPECT_GE(r.x[0], 2.0 - 1e-7);
    EXPECT_LE(r.x[0], 3.0 + 1e-7);
}

// Any balance follows from the others: beside these, a step seems to change it by rounding errors.
TEST(DensePrograms, TellsWhetherANetworkCanBeBalanced)
{
    for (unsigned seed = 0; seed < 300; ++seed)
        for (const bool contradictory : {false, true}) {
            Generator random(seed);
            Problem p = random.network<Problem>(contradictory);
            p.hessian.assign(p.n * p.n, 0.0);
            // Steps of n + 1 run down the diagonal, so H is the identity. Whether the network can
            // be balanced depends on its rows and bounds alone, neither on F nor on the random
            // start.
            for (Integer j = 0; j < p.n; ++j) p.hessian[j * (p.n + 1)] = 1.0;
            Vector start(p.n);
            for (double& flow : start) flow = random.choose(10);
            Options options(Xel_QP2);
            const Result r = solve(p, options, start);
            EXPECT_EQ(r.fail.code == XW_NOT_FEASIBLE, contradictory) << "seed " << seed;
        }
}

// Put back on its working set, x satisfies the row that it has violated by little, and violates another one as much:
// that contradicts nothing. Only (2, 3, 0) will do.
TEST(DensePrograms, OneViolationMayFollowAnother)
{
    // The first two rows, both 302, give x2 = 0. The fifth then asks for x1 >= 3, and the second
    // and third together for 200 x1 <= 600. That leaves x1 = 3 and x0 = 2, where all five rows lie
    // exactly on a bound.
    const Problem p{3,
                    5,
                    {1, 100, 1, 1, 100, 0, -1, 100, -100, 100, 1, 0, 0, 1, -100},
                    {-none, -none, 0, 302, 302, -none, -none, 3},
                    {none, none, none, 302, 302, 298, 203, none}};
    Options options(Xel_FP);
    const Result r = solve_linear(p, options, Vector(3));
    EXPECT_EQ(r.fail.code, XE_NOERROR);
    EXPECT_NEAR(r.x[1], 3.0, 1e-7);
}

// Put back on its working set, x may leave rows that differ from others in their last digits.
TEST(DensePrograms, RowsMayBeNearlyParallel)
{
    for (unsigned seed = 0; seed < 2500; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        Problem p = random.nearly_parallel_rows<Problem>();
        Options linear(Xel_LP);
        EXPECT_EQ(solve_linear(p, linear, Vector(p.n)).fail.code, XE_NOERROR);
        Options quadratic(Xel_QP2);
        // The matrix is added after the linear run, which has no use for it. It may be indefinite,
        // so no particular code is demanded of e04nfc, only that f belongs to the x it returns.
        random_hessian(random, p, p.n, false, false);
        const Result r = solve(p, quadratic, Vector(p.n));
        EXPECT_NEAR(r.f, p.objective(r.x), 1e-8 * (1.0 + std::fabs(r.f)));
    }
}

// Three goods go to three places, one to each, where each way and each sum has a unit of its own. A row may notice what
// the growing tolerances of its variables are: that alone contradicts no other.
TEST(DensePrograms, TolerancesOfVariablesViolateNoRow)
{
    // In shares x_j / way_j each row says that three shares add up to 1: rows 0 to 2 for the
    // goods, rows 3 to 5 for the places. Variable 5 belongs to good 1 and place 2; at its upper
    // bound, 10, it adds 10 * 0.01 / 10 = 0.01 to row 1, which is all of sum[1].
    const Vector way{1e3, 1e2, 1e-2, 1e-2, 1e2, 1e1, 1e-2, 1e2, 1e-3}, sum{1e3, 1e-2, 1e1, 1e-1, 1e-3, 1e-2};
    Problem p{9, 6, Vector(54), Vector(9), way, Vector(9)};
    for (Integer j = 0; j < 9; ++j)
        for (const Integer i : {j / 3, 3 + j % 3}) p.a[i * 9 + j] = sum[i] / way[j];
    // The variables already have 0 and way as their bounds. The sums go behind them in both
    // vectors, which makes each row an equation.
    for (Vector* bound : {&p.bl, &p.bu}) bound->insert(bound->end(), sum.begin(), sum.end());
    Options options(Xel_FP);
    EXPECT_EQ(solve_linear(p, options, Vector(9)).fail.code, XE_NOERROR);
}

// The least sum of violations in one variable lies at one of the bounds, many of which coincide here.
TEST(DensePrograms, MinInfeasFindsTheLeastSum)
{
    for (unsigned seed = 0; seed < 500; ++seed) {
        Generator random(seed);
        // The variable itself is free, and its entry comes first in bl and bu. The rows are
        // appended behind it, so the sum below begins at index 1.
        Problem p{1, 10, Vector(10, 1.0), {-none}, {none}, {0}};
        for (Integer i = 0; i < p.nclin; ++i) {
            const double from = random.choose(7) - 3.0;
            p.bl.push_back(random.choose(3) == 0 ? -none : from);
            p.bu.push_back(random.choose(3) == 0 ? none : from + random.choose(2));
        }
        double least = none;
        // The sum of violations is convex and bends only at the bounds, which are whole numbers
        // from -3 to 4. Trying the whole numbers from -4 to 5 therefore finds its least value.
        for (double x = -4.0; x <= 5.0; ++x) {
            double sum = 0.0;
            for (Integer i = 1; i <= p.nclin; ++i) sum += std::max({p.bl[i] - x, x - p.bu[i], 0.0});
            least = std::min(least, sum);
        }
        for (const Integer reset_ftol : {5, 9999999}) {  // with growing tolerances and without
            Options options(Xel_FP);
            options.min_infeas = TRUE;
            options.reset_ftol = reset_ftol;
            const Result r = solve_linear(p, options, {0});
            EXPECT_EQ(r.fail.code, least > 0.0 ? XW_NOT_FEASIBLE : XE_NOERROR) << "seed " << seed;
            // Where all rows can be satisfied, f isn't a sum of violations. Then 0 is compared
            // with 0, and the code alone decides.
            EXPECT_NEAR(least > 0.0 ? r.f : 0.0, least, 1e-6) << "seed " << seed;
        }
    }
}

// Rows that are alike may all be near x, and yet hold together only far away.
TEST(DensePrograms, StartStaysNearX)
{
    constexpr Integer n = 5, rows = 10;
    Problem p{n, rows, {}, Vector(n, -none), Vector(n + rows, none), Vector(n), Vector(n * n)};
    for (Integer i = 0; i < rows; ++i) {  // a polynomial that isn't below tan t
        const double t = 0.001 * i;
        // With t at most 0.009 the last column is at most 6.6e-9, so the rows are almost the same.
        // A constant a little above tan 0.009 satisfies them all, which means that a feasible
        // point does exist close to 0.
        for (Integer j = 0; j < n; ++j) p.a.push_back(std::pow(t, j));
        p.bl.push_back(std::tan(t));
    }
    Options options(Xel_QP2);
    // With no iterations allowed for feasibility, the x that comes back is the point from which
    // the solver would have set out, and that is what is measured.
    options.fmax_iter = 0;
    const Result r = solve(p, options, Vector(n));
    EXPECT_EQ(r.fail.code, XW_TOO_MANY_ITER);
    for (const double x : r.x) EXPECT_LT(std::fabs(x), 0.02);
}

TEST(DensePrograms, GetsAwayFromADegenerateVertex)
{
    const Problem p = Generator::degenerate_vertex<Problem>();
    for (const Integer reset_ftol : {5, 9999999}) {  // with growing tolerances and without
        Options options(Xel_LP);
        options.reset_ftol = reset_ftol;
        const Result r = solve_linear(p, options, Vector(p.n));
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // So many iterations show that the vertex did hold the solver up. A run that left it at
        // once would say nothing about either tolerance.
        EXPECT_GT(options.iter, 40);
        EXPECT_LT(optimality_error(p, r.x, p.c, options.lambda), 1e-10);
    }
}

// The lightest polynomial above the tangent at each of 201 points.
TEST(DensePrograms, TellsEveryIterationHoweverManyConstraintsThereAre)
{
    // Only n and nclin are given, and the vectors start empty, so c, A and the bounds of the rows
    // can be appended in the loops.
    Problem p{8, 201};
    p.bl.assign(p.n, -none);
    p.bu.assign(p.n + p.nclin, none);
    p.hessian.assign(p.n * p.n, 0.0);
    for (Integer j = 0; j < p.n; ++j) {
        // 1 / (j + 1) is the integral of t^j from 0 to 1, so c'x is the area under the polynomial.
        // H adds half the sum of the squared coefficients.
        p.c.push_back(1.0 / (j + 1));
        p.hessian[j * p.n + j] = 1.0;
    }
    for (Integer i = 0; i < p.nclin; ++i) {
        const double t = i / 200.0;
        for (Integer j = 0; j < p.n; ++j) p.a.push_back(std::pow(t, j));
        p.bl.push_back(std::tan(t));
    }
    std::set<Integer> told;
    Options options(Xel_QP2);
    options.print_level = Xel_Iter;
    // Without captures the lambda turns into a plain function pointer, so the set has to come
    // through comm->user_data. Being a set, it counts an iteration once even if it is reported
    // twice.
    options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        if (comm->iter_report) static_cast<std::set<Integer>*>(comm->user_data)->insert(st->iter);
    };
    Xel_Comm comm{};
    comm.user_data = &told;
    const Result r = solve(p, options, Vector(p.n), {}, &comm);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_LT(optimality_error(p, r.x, p.gradient(r.x), options.lambda), 1e-12);
    // Iteration 0 is told as well: a run of 12 iterations has to give 13 different numbers.
    EXPECT_EQ(told.size(), static_cast<std::size_t>(options.iter) + 1);
}

TEST(DensePrograms, TellsOnceThatNoPointIsFeasible)
{
    // Neither variable may be negative, yet their sum should be at most -1. No point has a smaller
    // sum of violations than the start, where it is 1, so there is nothing to iterate and one
    // report has to do.
    const Problem p{2, 1, {1, 1}, {0, 0, -none}, {none, none, -1}, {1, 1}, {1, 0, 0, 1}};
    for (const Xel_ProblemKind kind : {Xel_LP, Xel_QP2}) {
        Options options(kind);
        options.print_level = Xel_Iter;
        options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) {
            *static_cast<int*>(comm->user_data) += comm->iter_report;
        };
        int reports = 0;
        Xel_Comm comm{};
        comm.user_data = &reports;
        EXPECT_EQ(solve(p, options, {0, 0}, {}, &comm).fail.code, XW_NOT_FEASIBLE);
        EXPECT_EQ(reports, 1);
    }
}

// ---- Published problems ----

TEST(DensePrograms, SolvesPublishedProblems)
{
    for (const auto& [name, n, nclin, a, bl, bu, c, hessian, start, x, constant, f] : xel::test::published_problems) {
        SCOPED_TRACE(name);
        const Problem problem{n, nclin, a, bl, bu, c, hessian};
        Options options(hessian.empty() ? Xel_LP : Xel_QP2);
        const Result r = solve(problem, options, start);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // constant is the part of the published value that F leaves out. The tolerance is relative
        // to f - constant, which is what the solver itself computes, so a large constant doesn't
        // loosen it.
        EXPECT_NEAR(r.f + constant, f, 1e-12 * std::fabs(f - constant));
        for (Integer j = 0; j < n; ++j) EXPECT_NEAR(r.x[j], x[j], 1e-13);
    }
}

// ---- Indefinite Hessians, and the caller's function ----

TEST(DensePrograms, LeavesASaddlePoint)
{
    // (x_1^2 - x_2^2) / 2 on a square, from its middle, where the gradient vanishes.
    Problem p{2, 0, {}, {-1, -1}, {1, 1}, {0, 0}, {1, 0, 0, -1}};
    Options options(Xel_QP1);
    const Result r = solve(p, options, {0, 0});
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    // Along x_2 the curvature is -1, so the solver has to leave the middle although the gradient
    // doesn't pull it anywhere. Either bound then gives -1 / 2.
    EXPECT_EQ(r.f, -0.5);
    // x_1 x_2, where neither variable alone leads down.
    p.hessian = {0, 1, 1, 0};
    // Along (t, -t) F is -t^2, but both diagonal elements are 0. The solver is expected to stay
    // and say XW_DEAD_POINT, not to claim a minimum with XE_NOERROR.
    EXPECT_EQ(solve(p, options, {0, 0}).fail.code, XW_DEAD_POINT);
}

// Counts what the solver asks for and says when it is to stop. The default of 1000 is far beyond
// the 22 calls of the run that must not be stopped.
struct Calls {
    Integer columns = 0, products = 0, allowed = 1000;
    bool computes_the_last = true;
};
// H has 2 on its diagonal and -1 beside it.
void second_differences(Integer n, Integer column, const double[], Integer, const double x[], double hx[],
                        Xel_Comm* comm)
{
    Calls& calls = *static_cast<Calls*>(comm->user_data);
    ++(column > 0 ? calls.columns : calls.products);
    // The call has been counted already, so with allowed = 0 the very first one is the last. The
    // flag set then has to come back to the caller as fail.errnum.
    const bool is_last = calls.columns + calls.products > calls.allowed;
    if (is_last) comm->flag = -5;
    if (is_last && !calls.computes_the_last) return;
    for (Integer i = 0; i < n; ++i) {
        // A column is asked for by its number, from 1, and x is then its unit vector: for column 3
        // only x[2] is 1. So the formula below serves columns and products alike.
        EXPECT_TRUE(column == 0 || x[i] == (i == column - 1));
        hx[i] = 2 * x[i] - (i > 0 ? x[i - 1] : 0) - (i + 1 < n ? x[i + 1] : 0);
    }
}

TEST(DensePrograms, MultipliesByTheCallersFunction)
{
    constexpr Integer n = 20;
    const Vector bl(n, -none), bu(n, none), c(n, -1.0);
    Options options(Xel_QP2);
    Calls calls;
    Xel_Comm comm{};
    comm.user_data = &calls;
    Vector x(n);
    double f;
    ErrorRecord fail;
    e04nfc(n, 0, nullptr, 0, bl.data(), bu.data(), c.data(), nullptr, 0, second_differences, x.data(), &f, &options,
           &comm, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // Without bounds the minimum solves H x = 1. For n = 20 the formula begins with 10 and 19, and
    // 2 * 10 - 19 = 1, as the first row demands.
    for (Integer i = 0; i < n; ++i) EXPECT_NEAR(x[i], (i + 1) * (n - i) / 2.0, 1e-11);
    EXPECT_EQ(calls.columns, n);
    EXPECT_EQ(calls.products, 2);  // at the start and at the solution
    EXPECT_EQ(options.nf, n + 2);
}

// Whenever it does, and whether or not it still computes its product, the objective belongs to the x that is returned.
TEST(DensePrograms, TheCallersFunctionCanStopTheRun)
{
    constexpr Integer n = 6;
    const Vector a(n, 1.0), c{-1, -2, -3, -3, -2, -1};
    // The start, 4 for each variable, sums to 24, twice what the row allows, so the run first has
    // to become feasible.
    Vector bl(n, 0.0), bu(n, 5.0);
    bl.push_back(1.0);
    bu.push_back(12.0);
    for (const bool computes_the_last : {true, false}) {
        Integer stopped = 0;
        // Each round allows one call more than the last, until a run ends by itself, so the solver
        // is stopped once at each of its calls. The break leaves the last round uncounted, and
        // stopped ends as the number of calls that a whole run takes.
        for (bool finished = false; !finished; ++stopped) {
            SCOPED_TRACE(testing::Message()
                         << stopped << " calls, " << (computes_the_last ? "" : "not ") << "computed");
            Calls calls{0, 0, stopped, computes_the_last};
            Xel_Comm comm{};
            comm.user_data = &calls;
            Options options(Xel_QP2);
            Vector x(n, 4.0);
            // 7e77 can't pass for the objective, so the solver has to write f even when it is
            // stopped.
            double f = 7e77;
            ErrorRecord fail;
            e04nfc(n, 1, a.data(), n, bl.data(), bu.data(), c.data(), nullptr, 0, second_differences, x.data(), &f,
                   &options, &comm, &fail);
            finished = fail.code != XE_USER_STOP;
            double expected = 0.0;
            // In x'H x each pair of neighbours counts twice with -1, and half of that is -x_i
            // x_(i-1); the diagonal leaves x_i^2. Without c, x = (1, 2) would give 1 + 4 - 2 = 3.
            for (Integer i = 0; i < n; ++i) expected += x[i] * (c[i] + x[i] - (i > 0 ? x[i - 1] : 0));
            if (stopped == 0 && !computes_the_last) {
                EXPECT_TRUE(std::isnan(f));  // nothing can be known
            } else {
                EXPECT_NEAR(f, expected, 1e-12 * std::fabs(expected));
            }
            if (finished) break;
            EXPECT_EQ(fail.errnum, -5);
            // One call more than allowed raises the flag, and none may follow it.
            EXPECT_EQ(calls.columns + calls.products, stopped + 1);
        }
        EXPECT_GT(stopped, 5);
    }
}

// A step that leads far away is looked at with a product of its own.
TEST(DensePrograms, NothingIsCalledAfterAStop)
{
    struct Stop {
        Integer left, after;
    };
    // Along the second variable the curvature is only 1e-10, so its minimum lies at 1e10, far from
    // the start. The other two end at 1 and 0.5.
    const Vector c{-1, -1, -1}, bl{-none, -none, 0}, bu(3, none);  // the third variable leaves its bound last
    Integer stops = 0;
    for (bool finished = false; !finished; ++stops) {
        SCOPED_TRACE(stops);
        Stop stop{stops, 0};
        Xel_Comm comm{};
        comm.user_data = &stop;
        Options options(Xel_QP2);
        Vector x(3);
        double f;
        ErrorRecord fail;
        e04nfc(
            3, 0, nullptr, 3, bl.data(), bu.data(), c.data(), nullptr, 0,
            [](Integer n, Integer column, const double[], Integer, const double v[], double product[], Xel_Comm* comm) {
                Stop& stop = *static_cast<Stop*>(comm->user_data);
                const double diagonal[] = {1, 1e-10, 2};
                for (Integer i = 0; i < n; ++i) product[i] = diagonal[i] * (column > 0 ? i + 1 == column : v[i]);
                // left is lowered after the comparison. With left = 0 the first call raises the
                // flag and leaves -1; a second one would leave -2 and be counted in after.
                if (stop.left-- > 0) return;
                comm->flag = -5;
                stop.after += stop.left < -1;
            },
            x.data(), &f, &options, &comm, &fail);
        finished = fail.code != XE_USER_STOP;
        EXPECT_EQ(stop.after, 0);
    }
    // Here the round that finishes is counted too, so more than 4 rounds mean that a whole run
    // takes at least 4 calls.
    EXPECT_GT(stops, 4);
}

// Not even in its last report.
TEST(DensePrograms, APrintFunctionCannotStopTheRun)
{
    const Problem p{2, 1, {1, 1}, {0, 0, -none}, {none, none, 5}, {-1, -2}, {1, 0, 0, 1}};
    Integer reports = 0;
    Xel_Comm comm{};
    comm.user_data = &reports;
    for (const std::string solver : {"e04mfc", "e04nfc", "e04ncc"}) {
        SCOPED_TRACE(solver);
        const bool is_linear = solver == "e04mfc";
        Options options(is_linear ? Xel_LP : Xel_QP2);
        options.print_level = Xel_Soln_Iter;
        options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) {
            ++*static_cast<Integer*>(comm->user_data);
            comm->flag = -3;
        };
        reports = 0;
        // Each solver gets its own x and h, so nothing that one leaves in them reaches the next.
        Vector x(2), h = p.hessian;
        std::vector<Integer> kx(2);
        double f;
        ErrorRecord fail;
        if (is_linear)
            e04mfc(2, 1, p.a.data(), 2, p.bl.data(), p.bu.data(), p.c.data(), x.data(), &f, &options, &comm, &fail);
        else if (solver == "e04nfc")
            e04nfc(2, 1, p.a.data(), 2, p.bl.data(), p.bu.data(), p.c.data(), h.data(), 2, nullptr, x.data(), &f,
                   &options, &comm, &fail);
        else
            e04ncc(2, 2, 1, p.a.data(), 2, p.bl.data(), p.bu.data(), p.c.data(), nullptr, h.data(), 2, kx.data(),
                   x.data(), &f, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_GE(reports, 3);
        // The linear F is least at (0, 5), where it is -10. The quadratic one is least at (1, 2):
        // the sum 3 keeps below 5, and F is -(1 + 4) / 2 = -2.5.
        EXPECT_DOUBLE_EQ(f, is_linear ? -10.0 : -2.5);
    }
}

// ---- Options and results ----

TEST(DensePrograms, AWarmStartGoesOnFromTheLastSolution)
{
    Generator random(5);
    // Values in braces are evaluated from left to right, so A gets the first 600 numbers and c the
    // next 30 with any compiler.
    Problem p{30, 20, random.numbers(600), Vector(50, -0.1), Vector(50, 0.1), random.numbers(30)};
    random_hessian(random, p, 30, false, true);
    for (const Xel_ProblemKind kind : {Xel_LP, Xel_QP2}) {
        Options options(kind);
        Result r = solve(p, options, Vector(p.n));
        // The cold start must have had work to do. Otherwise the single iteration granted to the
        // warm one would show nothing.
        EXPECT_GT(options.iter, 10);
        // The warm start takes up the states that the last run left in options, so the same
        // options are kept, and x has to be the point they belong to.
        options.start = Xel_Warm;
        r = solve(p, options, r.x);
        EXPECT_LE(options.iter, 1);
        options.state[3] = 5;
        EXPECT_EQ(solve(p, options, r.x).fail.code, XE_STATE_VAL);
    }
}

TEST(DensePrograms, AWarmStartForgetsBoundsThatAreGone)
{
    const Problem p{2, 1, {1, 1}, {0, 0, 1}, {none, none, none}, {1, 2}};
    Options options(Xel_LP);
    std::vector<Integer> at_upper{2, 2, 2};
    options.start = Xel_Warm;
    // options only borrows the elements, so the vector has to outlive the solve. The states claim
    // upper bounds for both variables and the row, and none of them has one. The solution is (1,
    // 0), as x_2 costs twice as much as x_1.
    options.state = at_upper.data();
    const Result r = solve_linear(p, options, {0, 0});
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_EQ(r.x, (Vector{1, 0}));
}

// Amounts that can't be negative, in mol or in nmol: where all bounds are 0, the objective tells what counts.
TEST(DensePrograms, AmountsMayBeSmall)
{
    for (const double unit : {1.0, 1e-9, 1e-12}) {
        SCOPED_TRACE(unit);
        // With x[0] = 0 the least F is at x[1] = 87 / 102. There the slope along x[0] is -97 + 122
        // * 87 / 102, about 7, so x[0] stays on its bound. The solution grows with the unit, and
        // is divided by it below.
        const Problem p{2, 0, {}, {0, 0}, {none, none}, {-97 * unit, -87 * unit}, {167, 122, 122, 102}};
        Options options(Xel_QP2);
        const Result r = solve(p, options, {0, 0});
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.x[0] / unit, 0, 1e-9);
        EXPECT_NEAR(r.x[1] / unit, 87.0 / 102, 1e-9);
    }
}

// Readings of which a parabola explains nothing: what is left of c are rounding errors, and they tell no size.
TEST(DensePrograms, ThereMayBeNothingToExplain)
{
    const Vector readings{0, 0.9, -2.7, 2.7, -0.9, 0};
    Problem p{3, 0, {}, Vector(3), Vector(3, none), Vector(3), Vector(9)};
    for (int k = 0; k < 6; ++k)
        for (int i = 0; i < 3; ++i) {
            // These are the normal equations of a parabola. In exact arithmetic c is 0: the
            // readings sum to 0.9 - 2.7 + 2.7 - 0.9, and weighted by k to 0.9 - 5.4 + 8.1 - 3.6,
            // which is 0 too, and so it is with k^2.
            p.c[i] -= std::pow(k, i) * readings[k];
            for (int j = 0; j < 3; ++j) p.hessian[3 * i + j] += std::pow(k, i + j);
        }
    Options options(Xel_QP2);
    const Result r = solve(p, options, Vector(3, 100.0));
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    for (const double x : r.x) EXPECT_NEAR(x, 0, 1e-9);
}

// Whether amounts are counted in units or in billionths, the solution is the same one.
TEST(DensePrograms, AmountsMayBeLarge)
{
    for (unsigned seed = 0; seed < 200; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        Problem p{4, 4, random.numbers(16), Vector(8, -none), Vector(8, 1.0), random.numbers(4)};
        // Now x = 0 satisfies all constraints, as the rows have only upper bounds, and these are
        // positive. Each variable is bounded on both sides, so each seed gives a program with a
        // finite minimum.
        std::fill_n(p.bl.begin(), 4, 0.0);
        const auto minimum = [&](double unit) {
            Problem scaled = p;
            // Only the upper bounds carry the unit, for the lower ones are 0 or absent. x and f
            // grow by the same factor, so f / unit can be compared.
            for (double& upper : scaled.bu) upper *= unit;
            Options options(Xel_LP);
            const Result r = solve_linear(scaled, options, Vector(4));
            EXPECT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE) << r.fail.message;
            return r.f / unit;
        };
        const double f = minimum(1.0);
        for (const double unit : {1e9, 1e13}) EXPECT_NEAR(minimum(unit), f, 1e-8 * (1.0 + std::fabs(f)));
    }
}

// They leave no rounding errors that seem to lead down for ever.
TEST(DensePrograms, CostsMayBeLarge)
{
    Problem p{3, 2, {0, 1, 1, 1, 1, 1}, {0, 0, 0, 1, 10}, Vector(5, none), {0, 0, 0}};
    // c[1] is itself the loop variable, and the other costs are 0. With x[1] = 0 both (9, 0, 1)
    // and (0, 0, 10) cost nothing, so the solution isn't unique. f has to be exactly 0, not just
    // small.
    for (p.c[1] = 100; p.c[1] <= 10000; p.c[1] += 100) {
        Options options(Xel_LP);
        const Result r = solve_linear(p, options, {0, 0, 0});
        EXPECT_EQ(r.fail.code, XW_SOLN_NOT_UNIQUE) << p.c[1];
        EXPECT_EQ(r.f, 0.0) << p.c[1];
    }
}

// Rows in a small unit, some of which leave x no room: its rounding errors alone exceed what is tolerated of large
// ones.
TEST(DensePrograms, RowsMayHaveLargeCoefficients)
{
    constexpr Integer n = 8;
    std::mt19937 generator(1);
    // Divided by 2^32, the generator's numbers lie from 0 up to but not including 1, and so these
    // lie from -5 up to 5. The C++ standard lays down the sequence of mt19937, so the programs are
    // the same on each platform.
    const auto number = [&] { return 10.0 * generator() / 4294967296.0 - 5.0; };
    for (int k = 0; k < 3000; ++k) {
        Problem p{n, n, Vector(n * n), Vector(2 * n), Vector(2 * n, none), Vector(n)};
        Vector inside(n);
        for (double& x : inside) x = number();
        for (Integer j = 0; j < n; ++j) {
            // In every other program the point inside stands on the lower bounds of all variables.
            p.bl[j] = inside[j] - (k % 2 == 0 ? 1.0 : 0.0);
            p.bu[j] = inside[j] + 2.0;
            p.c[j] = number();
        }
        for (double& element : p.a) element = 1e6 * number();
        for (Integer i = 0; i < n; ++i) {
            // The point inside meets each row with equality, so the program is feasible but for
            // rounding. Sums of eight such products may come near 2e8, where neighbouring doubles
            // are 3e-8 apart, and no residual can be finer than that.
            p.bl[n + i] = std::inner_product(inside.begin(), inside.end(), &p.a[i * n], 0.0);
            if (i % 2 != 0) p.bu[n + i] = p.bl[n + i];
        }
        Options options(Xel_LP);
        EXPECT_NE(solve_linear(p, options, Vector(n)).fail.code, XW_NOT_FEASIBLE) << "program " << k;
    }
}

// All of ftol counts at the end, whatever the growing tolerances have come to. One that is set doesn't adapt to the
// unit.
TEST(DensePrograms, ViolationsMayBeAsLargeAsTheTolerance)
{
    const struct {
        double unit, ftol, gap;  // between a bound and a row
        Integer code;
    } cases[] = {
        {1, 0, 9e-9, XE_NOERROR},      {1, 0, 2e-8, XW_NOT_FEASIBLE},      {1e-6, 0, 9e-9, XW_NOT_FEASIBLE},
        {0.1, 1e-4, 9e-5, XE_NOERROR}, {0.1, 1e-4, 2e-4, XW_NOT_FEASIBLE}, {1e-6, 1e-7, 9e-8, XE_NOERROR},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.unit << ' ' << c.gap);
        // x_0 may be at most unit, while the row asks for unit + gap, so with the bound kept the
        // row misses by gap. H is 0, which gives both solvers the same problem.
        const Problem p{2, 1, {1, 0}, {0, 0, c.unit + c.gap}, {c.unit, c.unit, none}, {1, 1}, Vector(4)};
        Options linear(Xel_LP), quadratic(Xel_QP2);
        // 0 leaves options.ftol as it came, and the tolerance then follows the unit: a gap of 9e-9
        // passes at unit 1 and fails at 1e-6. With ftol set to 1e-7, a gap of 9e-8 passes even at
        // 1e-6.
        if (c.ftol > 0) linear.ftol = quadratic.ftol = c.ftol;
        EXPECT_EQ(solve_linear(p, linear, {0, 0}).fail.code, c.code);
        EXPECT_EQ(solve(p, quadratic, {0, 0}).fail.code, c.code);
    }
}

TEST(DensePrograms, StartsOnBoundsNearby)
{
    const struct {
        double start, upper, crash_tol, found;
    } cases[] = {{0.009, 1, 0.01, 0},
                 {0.011, 1, 0.01, 0.011},
                 {0.009, 1, 0.001, 0.009},
                 {0.99, 1, 0.1, 1},
                 {2e-7, 1e-6, 0.01, 1e-6}};  // both are near
    // 0.009 is within 0.01 of the bound 0 and is moved onto it, while 0.011 stays where it is. Of
    // two bounds that are both near, the last case expects the upper one.
    for (const auto& c : cases) {
        Options options(Xel_FP);
        options.crash_tol = c.crash_tol;
        EXPECT_EQ(solve_linear({1, 0, {}, {0}, {c.upper}}, options, {c.start}).x[0], c.found) << c.start;
    }
}

// Both rows hold at the solution, at an angle of 13 degrees.
TEST(DensePrograms, StartsOnRowsNearby)
{
    const Problem p{2, 2, {4, 5, 5, 4}, {0, 0, -none, -none}, {none, none, 120, 120}, {-50, -50}, {2, 1, 1, 2}};
    for (const Xel_ProblemKind kind : {Xel_LP, Xel_QP2}) {
        Options options(kind);
        // At 13.3 both rows come to 119.7, a little short of 120. Put on both of them, the start
        // is already the solution, 120 / 9 for each variable, and no iteration is left to do.
        const Result r = solve(p, options, {13.3, 13.3});
        EXPECT_EQ(options.iter, 0);
        EXPECT_NEAR(r.x[0], 40.0 / 3, 1e-12);
    }
}

// The objective is huge there, but no measure of its gradient.
TEST(DensePrograms, ComesBackFromAfar)
{
    const Problem linear{2, 2, {1, 1, 1, -1}, {-none, -none, 1, 0}, {none, none, none, none}, {3, 2}};
    const Problem quadratic{2, 1, {1, 1}, {-none, -none, 1}, {none, none, none}, {-1, -2}, {2, 1, 1, 2}};
    // The solutions are close to 0: (0.5, 0.5) for the linear problem and (0, 1) for the quadratic
    // one, whose gradient vanishes right on the edge of its row. From 1e19 the quadratic objective
    // starts above 1e38.
    for (const double far : {1e9, 1e13, 1e16, 1e19}) {
        SCOPED_TRACE(far);
        Options lp(Xel_LP), qp(Xel_QP2);
        const Result r = solve_linear(linear, lp, {far, far}), q = solve(quadratic, qp, {far, far / 2});
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_LT(optimality_error(linear, r.x, linear.c, lp.lambda), 1e-9);
        EXPECT_EQ(q.fail.code, XE_NOERROR) << q.fail.message;
        EXPECT_LT(optimality_error(quadratic, q.x, quadratic.gradient(q.x), qp.lambda), 1e-9);
    }
}

// Where tolerances have led x off its working set, a slope is still one. H is semidefinite, and the units are mixed.
TEST(DensePrograms, TolerancesHideNoSlope)
{
    const struct {
        Problem problem;
        Vector start;
        double minimum;
    } cases[] = {
        {{5,
          2,
          {0, 0, 0, 300, 0, -3000, 0, 0, -100, 0.002},
          {0, -none, -none, -none, -none, 0.6, -none},
          {none, none, none, none, 300, none, 0},
          Vector(5),
          {1e8, 2e5, 0, 0, 0, 2e5, 400, 0, 0, 0, 0, 0, 0.08, 0, -4e-3, 0, 0, 0, 0, 0, 0, 0, -4e-3, 0, 4e-4}},
         {0, 0, 20, 0, 100},
         0.0},
        {{5,
          6,
          {1, 2000, -0.2, 0, 0.01, -300, -2e5,  -10, 0.01, -1,   0, 100, -0.03, 0, 2e-3,
           0, -2e8, 0,    0, 0,    1,    -3000, 0,   3e-4, 0.03, 0, -3,  0,     0, 3e-5},
          {0, 0, -none, 1000, -10, -0.8, -none, -0.09, 0, 0.7, -none},
          {0.5, none, none, none, none, none, -50, -0.09, none, 0.7, 2e-4},
          {30, -2e4, -4, 1e-3, -0.2},
          {100,  2e5,  -20,   -0.02, 2,    2e5,    5e8,   -5e4, -50,  5000, -20,   -5e4, 9,
           9e-3, -0.1, -0.02, -50,   9e-3, 1.3e-5, -5e-4, 2,    5000, -0.1, -5e-4, 0.14}},
         {-0.4609794177634603, 0, 0, 2000, 0},
         2513.0 / 54.0},
    };
    // The first start has F = 10 and breaks the first row, which asks for 300 x_3 >= 0.6. F can
    // fall to 0, for instance at (0, 0, 0, 0.002, 0), since x_3 doesn't enter H.
    for (const auto& c : cases) {
        Options options(Xel_QP2);
        const Result r = solve(c.problem, options, c.start);
        EXPECT_NE(r.fail.code, XW_NOT_FEASIBLE);
        // Both the solver's f and the value at its x are checked, so neither a stale sum nor a
        // point short of the minimum can pass.
        EXPECT_NEAR(r.f, c.minimum, 1e-6);
        EXPECT_NEAR(c.problem.objective(r.x), c.minimum, 1e-6);
    }
}

TEST(DensePrograms, EndsWithTheCodeOfTheOutcome)
{
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    const Problem p{2, 1, {1, 1}, {0, 0, -none}, {none, none, 1}, {-1, -2}, {1, 0, 0, 1}};
    const auto code = [&](Xel_ProblemKind kind, auto change) {
        // Each case changes a copy, so all of them begin from the same problem, for which the
        // start (0, 0) is feasible.
        Problem changed = p;
        Options options(kind);
        change(changed, options);
        return solve(changed, options, {0, 0}).fail.code;
    };
    EXPECT_EQ(code(Xel_LP, [](Problem&, Options&) {}), XE_NOERROR);
    EXPECT_EQ(code(Xel_LP, [](Problem& p, Options&) { p.c = {-1, -1}; }), XW_SOLN_NOT_UNIQUE);
    EXPECT_EQ(code(Xel_LP, [](Problem& p, Options&) { p.bu[2] = none; }), XE_UNBOUNDED);
    EXPECT_EQ(code(Xel_QP2, [](Problem& p, Options&) { p.hessian[0] = -1, p.bu[2] = none; }), XE_UNBOUNDED);
    // F is now x_2^2 / 2, which stays 0 all along x_1: the start is a minimum, but not the only
    // one.
    EXPECT_EQ(code(Xel_QP2, [](Problem& p, Options&) { p.c = {0, 0}, p.hessian[0] = 0; }), XW_DEAD_POINT);
    // fmax_iter limits a linear run even though its start is feasible. For the quadratic run
    // max_iter has to do it.
    EXPECT_EQ(code(Xel_LP, [](Problem&, Options& o) { o.fmax_iter = 0; }), XW_TOO_MANY_ITER);
    EXPECT_EQ(code(Xel_QP2, [](Problem&, Options& o) { o.max_iter = 0; }), XW_TOO_MANY_ITER);
    // With sums up to 9 allowed, the minimum (1, 2) touches no bound. Both variables are free
    // there, one more than max_df permits.
    EXPECT_EQ(code(Xel_QP2, [](Problem& p, Options& o) { p.bu[2] = 9, o.max_df = 1; }), XE_HESS_TOO_BIG);
    EXPECT_NE(code(Xel_QP2, [](Problem& p, Options&) { p.hessian[3] = nan; }), XE_NOERROR);
    for (const double element : {nan, HUGE_VAL, -HUGE_VAL})
        for (const Xel_ProblemKind kind : {Xel_LP, Xel_QP2}) {
            Problem infinite = p;
            infinite.a[1] = element;
            Options options(kind);
            // The start has x_2 = 1, so the element takes part in the row from the beginning. Even
            // minus infinity, which would put the row below its upper bound, must not count as
            // feasible.
            EXPECT_EQ(solve(infinite, options, {1, 1}).fail.code, XW_NOT_FEASIBLE) << kind << ' ' << element;
        }
}

// Along the ray (x, y, z) the rows stay 0, and so does the Hessian f f', but for rounding errors.
TEST(DensePrograms, RoundingErrorsEndNoRay)
{
    for (int k = 0; k < 343; ++k) {
        // k is read as a number in base 7, so x, y and z each run from 1 to 7, and each of the 343
        // triples comes once.
        const double x = 1 + k % 7, y = 1 + k / 7 % 7, z = 1 + k / 49;
        const auto orthogonal = [&](double u, double v, double w) {
            // The cross product of (x, y, z) and (u, v, w) is orthogonal to both. For the ray (1,
            // 1, 1) the first row becomes (2, 2, -4). These are small whole numbers, hence exact,
            // and rounding errors arise only within the solver.
            return Vector{y * w - z * v, z * u - x * w, x * v - y * u};
        };
        Problem p{3, 2, orthogonal(3, -1, 1), Vector(5), {none, none, none, 0, 0}, {-1, -1, -1}};
        for (const double element : orthogonal(-1, 2, 1)) p.a.push_back(element);
        for (const double fi : orthogonal(1, 2, 4))
            for (const double fj : orthogonal(1, 2, 4)) p.hessian.push_back(fi * fj);
        Options options(Xel_QP2);
        // Both rows are equations with 0, which the ray keeps. F falls by x + y + z with each step
        // along it, H adds nothing, and no variable has an upper bound that could end the way.
        EXPECT_EQ(solve(p, options, {0, 0, 0}).fail.code, XE_UNBOUNDED) << x << ' ' << y << ' ' << z;
    }
}

// The third row, x0, is -10 times the first one and -100 times the second. Where these stay, so does x0, but for as
// many times their rounding errors.
TEST(DensePrograms, RoundingErrorsMoveNoRow)
{
    for (const double least : {0.0, 30.0}) {
        SCOPED_TRACE(least);
        const Vector a{-0.1, -10, 10, 0, 1, -1, 1, 0, 0}, bl{-none, -none, -none, 0, 0, least}, bu(6, none),
            c{0, -1, 0};
        const Problem p{3, 3, a, bl, bu, c};
        const bool is_feasible = least == 0.0;
        // The first two rows give x0 <= -100 (x1 - x2) <= 0. With least = 0 that leaves x0 = 0 and
        // x1 = x2, which can grow for ever while F = -x1 falls. With least = 30 no point is left.
        const Integer code = is_feasible ? XE_UNBOUNDED : XW_NOT_FEASIBLE;
        Options options(Xel_LP);
        EXPECT_EQ(solve_linear(p, options, Vector(3)).fail.code, code);
        EXPECT_EQ(solve(p, options, Vector(3)).fail.code, code);

        Result r{Vector(3)};
        Integer kx[3];
        e04ncc(0, 3, 3, a.data(), 3, bl.data(), bu.data(), c.data(), nullptr, nullptr, 3, kx, r.x.data(), &r.f,
               &options, nullptr, &r.fail);
        EXPECT_EQ(r.fail.code, code);

        Xel_IP_Options search;
        h02xxc(&search);
        search.list = FALSE;
        search.print_level = Xel_NoPrint;
        // No variable has to be an integer, so the search is decided at its root, by the same
        // linear problem as above.
        const Boolean integers[3] = {};
        r.x = Vector(3);
        h02bbc(3, 3, a.data(), 3, bl.data(), bu.data(), integers, c.data(), nullptr, 3, nullptr, r.x.data(), &r.f,
               &search, nullptr, &r.fail);
        EXPECT_EQ(r.fail.code, is_feasible ? XE_MIP_ROOT_UNBOUNDED : XE_MIP_ROOT_INFEAS);
        h02xzc(&search, "all", nullptr);
    }
}

// At the minimum 10 times the row makes up for the slopes of the first and the last variable, for which H is 0.
TEST(DensePrograms, RoundingErrorsAreNoCurvature)
{
    const Problem p{4,
                    1,
                    {-1, -1, 1, -1},
                    Vector(5, -none),
                    {none, none, none, none, 3},
                    {10, -117, -138, 10},
                    {0, 0, 0, 0, 0, 65, 64, 0, 0, 64, 64, 0, 0, 0, 0, 0}};
    Options options(Xel_QP2);
    // With 10 for the row's multiplier, 65 x1 + 64 x2 = 127 and 64 x1 + 64 x2 = 128, so x1 = -1
    // and x2 = 3. The row then leaves x0 + x3 = 1, and F = 10 + 117 - 414 + 128.5 = -158.5. x0 and
    // x3 can be traded for each other at no cost, hence XW_DEAD_POINT.
    const Result found = solve(p, options, {0, 0, 7, 0});
    EXPECT_EQ(found.fail.code, XW_DEAD_POINT) << found.fail.message;
    EXPECT_NEAR(found.f, -158.5, 1e-9);
}

// Where H x vanishes, what is left of the gradient are rounding errors, however large H is.
TEST(DensePrograms, RoundingErrorsLeadAwayFromNoSolution)
{
    for (const double unit : {1.0, 1e6}) {
        Problem p{3, 0, {}, Vector(3, -none), Vector(3, none), Vector(3)};
        // H has rank 1, so F is 0 on the whole plane 0.1 x + 0.3 y + 0.7 z = 0. At the start this
        // sum is 2.8.
        for (const double fi : {0.1, 0.3, 0.7})
            for (const double fj : {0.1, 0.3, 0.7}) p.hessian.push_back(unit * fi * fj);
        Options options(Xel_QP1);
        const Result first = solve(p, options, {1, 2, 3});
        EXPECT_EQ(first.fail.code, XW_DEAD_POINT) << unit;
        // Started from its own solution, the solver must reach the same verdict and not follow the
        // sign of a tiny remainder.
        EXPECT_EQ(solve(p, options, first.x).fail.code, XW_DEAD_POINT) << unit;
    }
    // least 0.05 (x - y)^2 with 3 y >= 5
    const Problem p{2, 1, {0, 3}, {-none, -none, 5}, Vector(3, none), Vector(2), {0.1, -0.1, -0.1, 0.1}};
    Options options(Xel_QP1);
    // The start misses the row. All points with x = y >= 5 / 3 give 0, so the minimum isn't
    // unique.
    const Result first = solve(p, options, {3, 0});
    EXPECT_EQ(first.fail.code, XW_DEAD_POINT);
    EXPECT_EQ(solve(p, options, first.x).fail.code, XW_DEAD_POINT);
}

// Of the streams through a tank, the one into it and one out of it are measured, to a part of themselves. The others
// may take any amount, so that F stays the same for ever there, and doesn't fall.
TEST(DensePrograms, StreamsNeedNotAllBeMeasured)
{
    const double in = 0.062, out = 0.003;
    Problem tank{4, 1, {1, -1, 1, -1}, Vector(5, -none), Vector(5, none), {-1 / in, -1 / out, 0, 0}, Vector(16)};
    tank.bl[4] = tank.bu[4] = 0;
    // Together with c this gives (x0 / in)^2 / 2 - x0 / in, and the same for x1 with out. Each is
    // least at -1 / 2, which makes -1 in all. The balance then fixes only x2 - x3 = out - in =
    // -0.059, not x2 and x3 themselves.
    tank.hessian[0] = 1 / (in * in);
    tank.hessian[5] = 1 / (out * out);
    Options options(Xel_QP2);
    const Result r = solve(tank, options, Vector(4));
    EXPECT_EQ(r.fail.code, XW_DEAD_POINT) << r.fail.message;
    EXPECT_NEAR(r.f, -1, 1e-12);
    EXPECT_NEAR(r.x[0], in, 1e-12);
    EXPECT_NEAR(r.x[1], out, 1e-12);
}

// Least (x - y - 5)^2 / 2 - 1e-10 (x + y): a bound far away ends the way, and makes the price count.
TEST(DensePrograms, SmallPricesLeadFar)
{
    const Problem p{2, 0, {}, {0, 0}, {1e9, 1e9}, {-5 - 1e-10, 5 - 1e-10}, {1, -1, -1, 1}};
    Options options(Xel_QP2);
    // On the line x = y + 5, F is -12.5 - 1e-10 (x + y). The way ends where x meets 1e9; there x +
    // y is about 2e9, which adds the last -0.2.
    const Result r = solve(p, options, {0, 0});
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_NEAR(r.f, -12.7, 1e-6);
}

// The squares of x0 - x1 + x2 and x0 vanish at (0, 1, 1). What is left of the gradient there are rounding errors.
TEST(DensePrograms, SquaresVanishInAnyUnit)
{
    for (const double unit : {1.0, 1e3, 1e5, 1e7}) {
        Problem p{3, 1, {1, 1, 1}, {0, 0, -unit, unit}, {unit, unit, unit, none}, Vector(3)};
        // F is 0 not only at (0, 1, 1) but, counted in units, from (0, 0.5, 0.5) up to it. The
        // solution isn't unique, and either code may come.
        p.hessian = {2, -1, 1, -1, 1, -1, 1, -1, 1};
        Options options(Xel_QP1);
        const Result found = solve(p, options, {0, 0, 0});
        EXPECT_TRUE(found.fail.code == XE_NOERROR || found.fail.code == XW_DEAD_POINT) << found.fail.message;
        EXPECT_NEAR(found.f / unit / unit, 0, 1e-20);
    }
}

// A million in twenty funds, of which twelve months are known: with short sales nothing of the variance is left.
TEST(DensePrograms, FewMonthsTellOfManyFunds)
{
    constexpr Integer funds = 20, months = 12;
    constexpr double money = 1e6;
    std::mt19937 random(3);
    for (int k = 0; k < 200; ++k) {
        Problem p{funds, 1, Vector(funds, 1), Vector(funds, -money / 2), Vector(funds + 1, money)};
        // bu already ends with the same amount for the row, which thus becomes an equation:
        // exactly this sum is to be invested.
        p.bl.push_back(money);
        p.hessian.resize(funds * funds);
        for (Integer month = 0; month < months; ++month) {
            Vector returns(funds);
            for (double& r : returns) r = random() % 2001 / 1e4 - 0.1;
            // Twelve months give H a rank of at most 12. With the equation for the money, at least
            // 20 - 12 - 1 = 7 directions are left in which F doesn't change at all.
            for (Integer i = 0; i < funds; ++i)
                for (Integer j = 0; j < funds; ++j) p.hessian[i * funds + j] += returns[i] * returns[j];
        }
        Options options(Xel_QP1);
        const Result found = solve(p, options, Vector(funds));
        EXPECT_TRUE(found.fail.code == XE_NOERROR || found.fail.code == XW_DEAD_POINT) << k << found.fail.message;
        EXPECT_NEAR(found.f / money / money, 0, 1e-10);
    }
}

// A constant, metres from the centre of the earth and grams of a trace: the slopes along one are small beside the
// rounding errors of another one's terms.
TEST(DensePrograms, FitColumnsInAnyUnits)
{
    Problem p{3, 0, {}, Vector(3, -none), Vector(3, none), Vector(3)};
    p.hessian.resize(9);
    const auto row = [](int k) { return Vector{1, 6.4e6 * (1 + 1e-3 * std::sin(3 * k)), 1e-6 * (1 + k % 4)}; };
    const auto y = [](int k) { return 2 + 3 * std::sin(3 * k) + 4 * (k % 4); };
    for (int k = 0; k < 30; ++k)
        for (int i = 0; i < 3; ++i) {
            // Normal equations again, without any scaling: the diagonal of H runs from about 2e-10
            // for the traces to about 1e15 for the metres.
            p.c[i] -= row(k)[i] * y(k);
            for (int j = 0; j < 3; ++j) p.hessian[3 * i + j] += row(k)[i] * row(k)[j];
        }
    Options options(Xel_QP2);
    const Result found = solve(p, options, Vector(3));
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // y is an exact combination of the columns, with the coefficients -3002, 3 / 6400 and 4e6. The
    // fitted values are compared, not these coefficients, whose sizes differ by ten powers of ten.
    for (int k = 0; k < 30; ++k)
        EXPECT_NEAR(std::inner_product(found.x.begin(), found.x.end(), row(k).begin(), 0.0), y(k), 0.1);
}

TEST(DensePrograms, RefusesArgumentsInTheirOrder)
{
    // A case changes only what it names. Where two arguments are wrong, the one that must be told
    // first is expected: n before nclin, tda before rank_tol, rank_tol before cvec, cvec before h,
    // and h before tdh.
    struct Call {
        Integer n = 2, nclin = 1, tda = 2, tdh = 2, hrows = 2;
        bool cvec = true, h = true;
        Xel_ProblemKind prob = Xel_QP4;
        double lower = 0, rank_tol = 0.5;
    };
    const struct {
        Call call;
        Integer code;
        const char* text;
    } cases[] = {
        {{.n = 0, .nclin = -1}, XE_INT_ARG_LT, "n must not be less than 1"},
        {{.nclin = -1, .tda = 1}, XE_INT_ARG_LT, "nclin"},
        {{.tda = 1, .rank_tol = 1.0}, XE_2_INT_ARG_LT, "tda"},
        {{.cvec = false, .rank_tol = 1.0}, XE_INVALID_REAL_RANGE_FF, "options.rank_tol"},
        {{.cvec = false, .h = false}, XE_CVEC_NULL, "Xel_QP4"},
        {{.tdh = 1, .h = false}, XE_H_NULL, "Xel_QP4"},
        {{.tdh = 1, .hrows = 1}, XE_2_INT_ARG_LT, "tdh >= n"},  // a factor's row reaches to the last variable,
        {{.tdh = 0, .hrows = 1, .prob = Xel_QP2}, XE_2_INT_ARG_LT, "tdh >= hrows"},  // that of a Hessian doesn't
        {{.tdh = 1, .hrows = 0, .prob = Xel_QP2}, XE_2_INT_ARG_LT, "tdh >= n"},
        {{.lower = 2}, XE_BOUND, "variable 2 (array element bl[1])"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        const Call& with = c.call;
        Options options(with.prob);
        options.rank_tol = with.rank_tol;
        // 0 stands for all n rows, which is why the case with hrows = 0 expects a message about n.
        options.hrows = with.hrows;
        const Vector a{1, 1}, bl{0, with.lower, 0}, bu{1, 1, 1}, cvec{1, 1}, h{1, 0, 0, 1};
        Vector x{7, 7};
        double f = 7;
        ErrorRecord fail;
        e04nfc(with.n, with.nclin, a.data(), with.tda, bl.data(), bu.data(), with.cvec ? cvec.data() : nullptr,
               with.h ? h.data() : nullptr, with.tdh, nullptr, x.data(), &f, &options, nullptr, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.text)) << fail.message;
        EXPECT_EQ(x, (Vector{7, 7}));
    }
}

// ---- Reports ----

// The point of x >= 0, x_1 <= 3, 1 <= x_1 + x_2 <= 4, x_1 - x_2 <= 2 that minimises x_1^2 + x_2^2 - x_1 x_2 - 2 x_1 -
// x_2.
const Problem reported{2, 2, {1, 1, 1, -1}, {0, 0, 1, -none}, {3, none, 4, 2}, {-2, -1}, {2, -1, -1, 2}};

std::string output_at(Xel_PrintLevel level)
{
    Options options(Xel_QP2);
    options.print_level = level;
    // Without a print function the reports go to stdout, so the capture has to begin before the
    // solve and end right after it.
    testing::internal::CaptureStdout();
    solve(reported, options, {-1, 0});
    std::string text = testing::internal::GetCapturedStdout();
    // Without the blanks that end a line.
    for (std::size_t at; (at = text.find(" \n")) != std::string::npos;) text.erase(at, 1);
    return text;
}

TEST(DensePrograms, PrintsIterationsAndTheSolution)
{
    // At (5/3, 4/3) the gradient vanishes: 10/3 - 4/3 - 2 = 0 and 8/3 - 5/3 - 1 = 0. No constraint
    // is touched, so the multipliers are 0. The residuals are distances to the nearest bound: 3 -
    // 5/3 = 1.333 for the first variable and 4 - 3 = 1 for the first row.
    const std::string solution = R"(
Final solution:

  Varbl State    Value      Lower Bound  Upper Bound    Lagr Mult    Residual

 V   1    FR   1.66667e+00   0.0000e+00   3.0000e+00    0.000e+00   1.333e+00
 V   2    FR   1.33333e+00   0.0000e+00   None       0.000e+00   1.333e+00

   LCon  State    Value     Lower Bound  Upper Bound    Lagr Mult    Residual

 L   1    FR   3.00000e+00   1.0000e+00   4.0000e+00    0.000e+00   1.000e+00
 L   2    FR   3.33333e-01     None       2.0000e+00    0.000e+00   1.667e+00

Exit after 3 iterations.

Optimal QP solution found.

Final QP objective value =  -2.3333333e+00

)";
    EXPECT_EQ(output_at(Xel_NoPrint), "");
    EXPECT_EQ(output_at(Xel_Soln), solution);
    // The start is put on both lower bounds, (0, 0), where the first row misses by 1. Iteration 1
    // goes to (1, 0) on that row, with F = -1. Iteration 2 follows the row to (2/3, 1/3), with F =
    // -4/3. Iteration 3 leaves the row for the solution; its line ends the part that is compared.
    const std::string iterations = output_at(Xel_Iter_Long), full = output_at(Xel_Soln_Iter_Full);
    EXPECT_EQ(iterations.substr(0, iterations.find("  3   3 L")), R"(
Results from e04nfc:
-------------------

  Itn Jdel  Jadd   Step    Ninf  Sinf/Obj    Bnd  Lin  Nart  Nrz  Norm Gz   NOpt   Min Lm    Cond T  Cond Rz     Rzz

   0   0     0    0.0e+00   1   1.0000e+00    2    0    0     0   0.00e+00                  1.0e+00
   1   1 L   3 L  1.0e+00   0   0.0000e+00    1    1    0     0   0.00e+00       -1.00e+00  1.0e+00

 Itn 1  -- Feasible point found.
   1   0     0    0.0e+00   0  -1.0000e+00    1    1    0     0   0.00e+00                  1.0e+00
   2   2 L   0    1.0e+00   0  -1.3333e+00    0    1    0     1   1.11e-16    2  -2.00e+00  1.0e+00  1.0e+00
 )");
    // The last point, and the multipliers before it.
    EXPECT_NE(full.find(R"(
 Lagrange multipliers for the constraints

                      Linear Constraints
                      ------------------
                      Index  Multiplier
                        1    -1.00e+00


QP iteration 3
--------------
)"),
              std::string::npos);
    // Both states are 0, as the solution is held by nothing. The diagonal is sqrt(3) and 1, and
    // the square of its product, 3, is the determinant of H.
    EXPECT_NE(full.find(R"(
 Index  Value of x   State     Value of Ax  State                Diagonal Rz

   1    1.66667e+00    0       3.00000e+00    0                    1.73205e+00
   2    1.33333e+00    0       3.33333e-01    0                    1.00000e+00
)"),
              std::string::npos);
}

TEST(DensePrograms, HandsItsReportsToThePrintFunction)
{
    struct Seen {
        Integer iterations = 0, multipliers = 0, endstate = 0;
        double f = 0.0, last_multiplier = 0.0;
    } seen;
    Options options(Xel_QP2);
    options.print_level = Xel_Soln_Iter;
    options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        Seen& seen = *static_cast<Seen*>(comm->user_data);
        seen.iterations += comm->iter_report != 0;
        if (comm->multiplier_report) {
            ++seen.multipliers;
            // The bounds in the working set come first in lambda, so if a single row is in it, its
            // multiplier is at index bnd. The last one seen is that of (2/3, 1/3), where both
            // slopes are -1.
            if (st->lin == 1) seen.last_multiplier = st->lambda[st->bnd];
        }
        if (comm->solution_report == 0) return;
        seen.endstate = st->endstate;
        seen.f = st->f;
    };
    Xel_Comm comm{};
    comm.user_data = &seen;
    Vector x{-1, 0};
    double f;
    ErrorRecord fail;
    const Problem& p = reported;
    testing::internal::CaptureStdout();
    e04nfc(p.n, p.nclin, p.a.data(), p.n, p.bl.data(), p.bu.data(), p.c.data(), p.hessian.data(), p.n, nullptr,
           x.data(), &f, &options, &comm, &fail);
    // Once print_fun is set, it gets all reports, and nothing may be printed besides.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    EXPECT_EQ(seen.iterations, options.iter + 2);  // the feasible point comes twice, with either objective
    EXPECT_EQ(seen.multipliers, 4);
    EXPECT_NEAR(seen.last_multiplier, -1.0, 1e-14);
    EXPECT_EQ(seen.endstate, Xel_Optimal);
    EXPECT_DOUBLE_EQ(seen.f, f);
}

}  // namespace
