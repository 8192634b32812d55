// e04ncc: its solutions are judged by the optimality conditions, which prove them whatever the method.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/linear_constraints.hpp"
#include "xel/e04.h"

namespace {

using xel::test::ErrorRecord;
using xel::test::none;
using xel::test::Vector;
using Generator = xel::test::ProblemGenerator;
using Options = xel::test::SolverOptions;

// F(x) = c'x + ||M x - b||^2 / 2 with bl <= (x, A x) <= bu, whatever e04ncc is told.
struct Problem {
    // The matrix M has m rows of n elements, stored row by row. With m = 0 there are no squares,
    // and an empty c or b counts as zero in objective() and residual().
    Integer n, nclin, m = 0;
    Vector a{}, bl{}, bu{}, c{}, b{}, matrix{};

    double objective(const Vector& x) const
    {
        double f = std::inner_product(c.begin(), c.end(), x.begin(), 0.0);
        for (const double r : residual(x)) f += r * r / 2;
        return f;
    }
    Vector residual(const Vector& x) const
    {
        Vector r(m);
        // Starting the sum at -b[i] gives M x - b in one pass. The starting value has to be a
        // double, as inner_product adds up in its type.
        for (Integer i = 0; i < m; ++i)
            r[i] = std::inner_product(x.begin(), x.end(), &matrix[i * n], b.empty() ? 0.0 : -b[i]);
        return r;
    }

    // The gradient is c + M'(M x - b), and lambda holds the multipliers that e04ncc returned.
    // Unlike objective(), this needs a c of n elements, even if they are all zero, because the
    // sums are added to it in place.
    double error(const Vector& x, const double lambda[]) const
    {
        Vector gradient = c;
        const Vector r = residual(x);
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < n; ++j) gradient[j] += r[i] * matrix[i * n + j];
        return xel::test::optimality_error(*this, x, gradient, lambda);
    }
};

// h and b are copies because e04ncc may write to them, for instance the factor of the Hessian into
// h. The Problem stays as it was and can judge the result.
struct Result {
    Vector x;
    double f = -1.0;
    ErrorRecord fail;
    std::vector<Integer> kx;
    Vector h, b;
};

// Unless h is given, e04ncc gets M itself. Tests that pass a Hessian or a permuted factor hand it
// over as h and may keep the equivalent M in the Problem, so that objective() and error() still
// apply.
Result solve(const Problem& p, Options& options, Vector h = {}, std::vector<Integer> kx = {}, Vector start = {})
{
    Result r;
    r.x = start.empty() ? Vector(p.n) : start;
    r.h = h.empty() ? p.matrix : h;
    r.b = p.b;
    r.kx = kx.empty() ? std::vector<Integer>(p.n) : kx;
    e04ncc(p.m, p.n, p.nclin, p.a.data(), p.n, p.bl.data(), p.bu.data(), p.c.data(), r.b.data(), r.h.data(), p.n,
           r.kx.data(), r.x.data(), &r.f, &options, nullptr, &r.fail);
    return r;
}

// ---- Random problems ----

TEST(ConstrainedLeastSquares, SolutionsOfEveryKindMeetTheOptimalityConditions)
{
    Integer optimal = 0, unbounded = 0;
    for (unsigned seed = 0; seed < 6000; ++seed) {
        Generator random(seed);
        Problem p = random.constraints<Problem>(false);
        // Relies on the order of the constants: Xel_FP, Xel_LP, the four QP kinds, then the four
        // LS kinds. The comparisons with Xel_LP and Xel_LS1 below do so too.
        const Xel_ProblemKind kind = Xel_FP + random.choose(10);
        SCOPED_TRACE(testing::Message() << "seed " << seed << ", problem " << kind);
        // For these kinds h is an upper trapezoidal factor whose columns are ordered by kx; for
        // Xel_QP1 and Xel_QP2 it is the Hessian, and for Xel_LS1 and Xel_LS2 the matrix M.
        const bool factored = kind == Xel_QP3 || kind == Xel_QP4 || kind == Xel_LS3 || kind == Xel_LS4;
        const bool square = kind == Xel_QP1 || kind == Xel_QP2, least_squares = kind >= Xel_LS1;
        const bool linear_term =
            kind == Xel_LP || kind == Xel_QP2 || kind == Xel_QP4 || kind == Xel_LS2 || kind == Xel_LS4;
        if (linear_term) p.c = random.numbers(p.n);

        Vector h;
        std::vector<Integer> kx;
        if (kind > Xel_LP) {
            // A plain least-squares matrix may have more rows than variables; a Hessian or a
            // factor may not.
            p.m = least_squares && !factored ? 1 + random.choose(4 * p.n) : 1 + random.choose(p.n);
            p.matrix = random.numbers(p.m * p.n);
            if (least_squares) p.b = random.numbers(p.m);
        }
        if (square) {
            // H = M'M, in the first variables only.
            h.resize(p.n * p.n);
            // e04ncc is told m as the order of H, so the variables from m on mustn't appear in the
            // quadratic term. Clearing these columns of M as well keeps objective() in step with
            // H.
            for (Integer i = 0; i < p.m; ++i) {
                std::fill_n(&p.matrix[i * p.n] + p.m, p.n - p.m, 0.0);
                for (Integer j = 0; j < p.m; ++j)
                    for (Integer k = 0; k < p.m; ++k) h[j * p.n + k] += p.matrix[i * p.n + j] * p.matrix[i * p.n + k];
            }
        }
        if (factored) {
            kx.resize(p.n);
            std::iota(kx.begin(), kx.end(), 1);
            // A rotation of 1, ..., n: for n = 3 and a shift of 1, kx is 2, 3, 1.
            std::rotate(kx.begin(), kx.begin() + random.choose(p.n), kx.end());
            // The random matrix becomes the factor, and has to be copied before M is rebuilt from
            // it below.
            h = p.matrix;
            for (Integer i = 0; i < p.m; ++i) {
                h[i * p.n + i] += 3.0;
                // Column j of the factor belongs to variable kx[j], which counts from 1. With kx =
                // 2, 3, 1 its first column becomes the second of M. Below the diagonal M gets
                // zeros while h keeps its random numbers, so a solver that read them would fail
                // the checks.
                for (Integer j = 0; j < p.n; ++j) p.matrix[i * p.n + kx[j] - 1] = j < i ? 0.0 : h[i * p.n + j];
            }
        }
        Options options(kind);
        const Result r = solve(p, options, h, kx, random.numbers(p.n));
        // Without a linear term the objective is a sum of squares, or nothing at all, and can't
        // fall for ever; XE_UNBOUNDED then fails the assertion below.
        if (r.fail.code == XE_UNBOUNDED && linear_term) {
            ++unbounded;
            continue;
        }
        // A solution that isn't unique is still optimal and has to meet the same conditions.
        ASSERT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE) << r.fail.message;
        ++optimal;
        EXPECT_LT(p.error(r.x, options.lambda), 1e-7);
        for (Integer i = 0; i < p.nclin; ++i)
            EXPECT_NEAR(options.ax[i], std::inner_product(r.x.begin(), r.x.end(), &p.a[i * p.n], 0.0), 1e-9);
        // For Xel_FP there is no objective to compare.
        if (kind != Xel_FP) {
            EXPECT_NEAR(r.f, p.objective(r.x), 1e-8 * (1.0 + std::fabs(r.f)));
        }
    }
    EXPECT_GT(optimal, 4000);
    EXPECT_GT(unbounded, 100);
}

TEST(ConstrainedLeastSquares, EachVariableAndRowMayHaveItsOwnUnit)
{
    for (unsigned seed = 0; seed < 2000; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        Problem p = random.constraints<Problem>(false);
        p.c = random.numbers(p.n);
        for (Integer j = 0; j < p.n; ++j) {
            // Finite bounds on every variable keep the linear term from leading down without end,
            // so that there is a minimum to compare.
            p.bl[j] = std::max(p.bl[j], -10.0);
            p.bu[j] = std::min(p.bu[j], 10.0);
        }
        p.m = p.n;
        p.matrix = random.numbers(p.n * p.n);
        // With b = 0 the squares are x'M'M x / 2, so Xel_LS2 with M and Xel_QP2 with M'M are the
        // same problem.
        p.b.assign(p.n, 0.0);
        const bool is_square = random.choose(2) == 0;
        const auto minimum = [&](const Problem& q) {
            Options options(is_square ? Xel_QP2 : Xel_LS2);
            Vector h = q.matrix;
            if (is_square)
                for (Integer j = 0; j < q.n; ++j)
                    for (Integer k = 0; k < q.n; ++k) {
                        // h starts as a copy of M, so each element has to be cleared before the
                        // products are added up.
                        h[j * q.n + k] = 0.0;
                        for (Integer i = 0; i < q.n; ++i)
                            h[j * q.n + k] += q.matrix[i * q.n + j] * q.matrix[i * q.n + k];
                    }
            const Result r = solve(q, options, h);
            EXPECT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE) << r.fail.message;
            return r.f;
        };
        const auto units = random.units(p.n, p.nclin);
        Problem q = units.applied_to(p);
        // k % n is the column of element k, so each column of M gets the unit of its variable. The
        // objective keeps its value, and the two minima can be compared directly.
        for (std::size_t k = 0; k < q.matrix.size(); ++k) q.matrix[k] *= units[k % p.n];
        const double f = minimum(p);
        EXPECT_NEAR(minimum(q), f, 1e-6 * (1.0 + std::fabs(f)));
    }
}

// What is left of a gradient from afar are rounding errors.
TEST(ConstrainedLeastSquares, ASumOfSquaresHasAMinimum)
{
    // x_1 + 9 x_3 = 66 and 2 x_1 + 8 x_3 = 93 hold exactly at x_1 = 30.9, x_3 = 3.9, so the
    // minimum is 0. The second column is zero, so x_2 can move freely, which is why the solution
    // isn't unique.
    const Problem p{3,
                    1,
                    2,
                    {1, 1, 1},
                    {-none, -none, -none, -none},
                    {none, none, none, 1000},
                    {0, 0, 0},
                    {66, 93},
                    {1, 0, 9, 2, 0, 8}};
    Options options(Xel_LS1);
    const Result r = solve(p, options, {}, {}, {1000, 1000, 1000});
    EXPECT_EQ(r.fail.code, XW_SOLN_NOT_UNIQUE) << r.fail.message;
    EXPECT_NEAR(r.f, 0.0, 1e-18);
}

// Two parallel lines whose heights, in a column each, also have a common part.
TEST(ConstrainedLeastSquares, ColumnsMayDependOnEachOther)
{
    for (const auto& [x, y] : {std::pair{Vector{800, 100, 800, 900}, Vector{250, 870, 250, 930}},
                               std::pair{Vector{600, 300, 700, 500}, Vector{680, 750, 790, 970}}}) {
        Problem p{4, 0, 4, {}, {0, 0, 0, 0}, Vector(4, none), {}, y};
        // The columns are the common height, the height of the even points, that of the odd ones,
        // and x. The first is the sum of the next two. In the second data set the slope is 1.1 and
        // the heights are 20 and 420, so any common part from 0 to 20 fits equally well.
        for (int i = 0; i < 4; ++i) p.matrix.insert(p.matrix.end(), {1.0, 1.0 - i % 2, 0.0 + i % 2, x[i]});
        Options options(Xel_LS1);
        const Result r = solve(p, options);
        EXPECT_EQ(r.fail.code, XW_SOLN_NOT_UNIQUE) << r.fail.message;
        EXPECT_NEAR(r.f, 0.0, 1e-18);
    }
}

// Amounts that can't be negative, in mol or in nmol: where all bounds are 0, the readings tell what counts.
TEST(ConstrainedLeastSquares, AmountsMayHaveAnyUnit)
{
    for (const double unit : {1.0, 1e-9, 1e-12}) {
        SCOPED_TRACE(unit);
        Problem p{2, 0, 4, {}, {0, 0}, {none, none}, {0, 0}, {8, 3, 2, 5}, {7, 7, 6, 6, 9, 4, 1, 1}};
        for (double& reading : p.b) reading *= unit;
        Options options(Xel_LS1);
        const Result r = solve(p, options);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.x[0] / unit, 0, 1e-9);
        // The first amount stays at its bound, so the second is a fit with the column 7, 6, 4, 1
        // alone: 56 + 18 + 8 + 5 = 87 over 49 + 36 + 16 + 1 = 102. Dividing by the unit makes the
        // tolerance relative.
        EXPECT_NEAR(r.x[1] / unit, 87.0 / 102, 1e-9);
    }
}

// A linear term made up of the matrix's rows can't lead down for ever. Variables in different units leave rounding
// errors that seem to.
TEST(ConstrainedLeastSquares, RoundingErrorsLeadNowhere)
{
    for (unsigned seed = 0; seed < 2000; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        // There are always fewer rows than variables, so along some directions the squares don't
        // change at all.
        const Integer n = 4 + random.choose(8), m = 1 + random.choose(3);
        Problem p{n, 0, m, {}, Vector(n, -none), Vector(n, none), Vector(n), random.numbers(m), random.numbers(m * n)};
        for (Integer j = 0; j < n; ++j) {
            const double unit = std::pow(10.0, random.choose(9) - 4);
            // Assignments group from the right: the element is scaled first, then added to c. So c
            // is the sum of M's rows, and each row adds r + (r - b)^2 / 2 to the objective, where
            // r is its product with x. That is lowest at r = b - 1, so the objective is bounded.
            for (Integer i = 0; i < m; ++i) p.c[j] += p.matrix[i * n + j] *= unit;
        }
        Options options(Xel_LS2);
        const Result r = solve(p, options, {}, {}, Vector(n, 1.0));
        EXPECT_TRUE(r.fail.code == XE_NOERROR || r.fail.code == XW_SOLN_NOT_UNIQUE) << r.fail.message;
    }
}

// A line through spendings over incomes, each coefficient the difference of two variables that aren't negative: nothing
// tells how large both are.
TEST(ConstrainedLeastSquares, VariablesMayBeSplitInTwo)
{
    const Integer people = 30;
    Problem p{4, 0, people, {}, Vector(4, 0.0), Vector(4, none), Vector(4)};
    Vector incomes, spendings, squares(16);
    for (int i = 0; i < people; ++i) {
        incomes.push_back(30000 + 1234.5 * (i * 7 % 30));
        spendings.push_back(2 + 1e-4 * incomes[i] + 0.3 * (i * 11 % 13 - 6));
        const double row[] = {1, incomes[i], -1, -incomes[i]};
        for (int j = 0; j < 4; ++j) {
            // Builds the normal equations: c = -X'y and squares = X'X. The quadratic problem then
            // differs from the sum of squares by a constant, which doesn't move the solution.
            p.c[j] -= row[j] * spendings[i];
            for (int k = 0; k < 4; ++k) squares[4 * j + k] += row[j] * row[k];
        }
    }
    // The usual formulas for a line of regression, slope xy / xx and a height through the means,
    // serve as an independent answer.
    const double x_mean = std::accumulate(incomes.begin(), incomes.end(), 0.0) / people;
    const double y_mean = std::accumulate(spendings.begin(), spendings.end(), 0.0) / people;
    double xx = 0, xy = 0;
    for (int i = 0; i < people; ++i) {
        xx += (incomes[i] - x_mean) * (incomes[i] - x_mean);
        xy += (incomes[i] - x_mean) * (spendings[i] - y_mean);
    }
    // From here on m is the order of the square matrix and no longer the number of people.
    p.m = 4;
    Options options(Xel_QP2);
    const Result r = solve(p, options, squares, {}, {1, 1e-4, 1, 1e-4});
    EXPECT_EQ(r.fail.code, XW_SOLN_NOT_UNIQUE) << r.fail.message;
    // Adding the same amount to both parts of a coefficient changes nothing, so the differences
    // are determined and the parts aren't.
    EXPECT_NEAR(r.x[1] - r.x[3], xy / xx, 1e-8);
    EXPECT_NEAR(r.x[0] - r.x[2], y_mean - xy / xx * x_mean, 1e-4);
}

// A temperature of 300 to a thousandth, joules to sell at next to nothing each, and a machine.
TEST(ConstrainedLeastSquares, SmallPricesLeadFar)
{
    // The best is x = (300, 1e9, 0): the temperature fits exactly, the machine isn't worth its
    // 2000, and selling all joules brings 1e-7 * 1e9 = 100. Measured against the price of 2000,
    // 1e-7 could pass for a rounding error, and the solver would stop at 0.
    const Problem p{3, 0, 1, {}, {0, 0, 0}, {none, 1e9, 1}, {0, -1e-7, 2000}, {300000}, {1000, 0, 0}};
    Options options(Xel_LS2);
    const Result r = solve(p, options);
    EXPECT_NEAR(r.f, -100, 1e-6) << r.fail.message;
    EXPECT_NEAR(r.x[1], 1e9, 1);
}

// A line through spendings over incomes, a price on its height, and both coefficients split: the prices of two parts
// that grow together cancel, but for rounding errors.
TEST(ConstrainedLeastSquares, PricesMayBeSplitInTwo)
{
    Problem p{4, 0, 3, {}, Vector(4, 0.0), Vector(4, none), {1, 0, -1, 0}, {4.9, 10.3, 3.9}};
    for (const double income : {28000.0, 81000.0, 20000.0}) p.matrix.insert(p.matrix.end(), {1, income, -1, -income});
    Options options(Xel_LS2);
    const Result r = solve(p, options, {}, {}, {1, 1e-4, 1, 1e-4});
    EXPECT_EQ(r.fail.code, XW_SOLN_NOT_UNIQUE) << r.fail.message;
    // Without the price the height is 1.90234 and half the sum of squares 0.00728. A price of 1
    // lowers the minimum by (1 / 3 + 43000^2 / 2.198e9) / 2 = 0.58728, where 43000 is the mean
    // income and 2.198e9 the sum of squares about it, which leaves 1.32234.
    EXPECT_NEAR(r.f, 1.3223415, 1e-6);
}

// A line through points whose times count from afar: both columns are nearly parallel, and their lengths differ by 1e9.
TEST(ConstrainedLeastSquares, TimesMayBeSecondsSince1970)
{
    for (const double start : {0.0, 1.7e9}) {
        Problem p{2, 0, 20, {}, {-none, 0}, {none, none}};
        for (int i = 0; i < 20; ++i) {
            p.matrix.insert(p.matrix.end(), {1.0, start + 60 * i});
            p.b.push_back(3 + 0.6 * i + (i % 2 == 0 ? 0.1 : -0.1));
        }
        Options options(Xel_LS1);
        const Result r = solve(p, options);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // The slope per step is 0.6 plus what the alternating 0.1 adds. Its products with i sum to
        // -0.1 * 10, and the squares of i - 9.5 to 665, which gives -1 / 665 = -0.1 * 20 / 1330.
        // Steps are 60 seconds apart, and the start must make no difference.
        EXPECT_NEAR(r.x[1], (0.6 - 0.1 * 20 / 1330) / 60, 1e-7);
    }
}

TEST(ConstrainedLeastSquares, ContradictoryConstraintsAreTold)
{
    for (unsigned seed = 0; seed < 500; ++seed) {
        Generator random(seed);
        Problem p = random.constraints<Problem>(true);
        // Problems with fewer than two rows are passed over; the others are expected to contradict
        // themselves.
        if (p.nclin < 2) continue;
        p.m = p.n;
        p.matrix = random.numbers(p.n * p.n);
        p.b = random.numbers(p.n);
        Options options(Xel_LS1);
        const Result r = solve(p, options);
        EXPECT_EQ(r.fail.code, XW_NOT_FEASIBLE) << "seed " << seed;
        EXPECT_GT(r.f, 0.4);  // the sum of the violations
    }
}

// Any balance follows from the others: beside these, a step seems to change it by rounding errors.
TEST(ConstrainedLeastSquares, TellsWhetherANetworkCanBeBalanced)
{
    for (unsigned seed = 0; seed < 300; ++seed)
        for (const bool contradictory : {false, true}) {
            Generator random(seed);
            Problem p = random.network<Problem>(contradictory);
            p.m = p.n;
            p.b.assign(p.n, 0.0);
            p.matrix.assign(p.n * p.n, 0.0);
            for (Integer j = 0; j < p.n; ++j) p.matrix[j * (p.n + 1)] = 1.0;
            Vector start(p.n);
            for (double& flow : start) flow = random.choose(10);
            Options options(Xel_LS1);
            const Result r = solve(p, options, {}, {}, start);
            // Checks both ways: a contradiction has to be noticed, and a network that can be
            // balanced mustn't be given up.
            EXPECT_EQ(r.fail.code == XW_NOT_FEASIBLE, contradictory) << "seed " << seed;
            if (!contradictory) {
                EXPECT_LT(p.error(r.x, options.lambda), 1e-10) << "seed " << seed;
            }
        }
}

// Elements of 1e6 leave errors in the products with A, all the more where these are carried along from step to step.
TEST(ConstrainedLeastSquares, TellsWhichRowsHoldDespiteRoundingErrors)
{
    for (unsigned seed = 0; seed < 3000; ++seed) {
        SCOPED_TRACE(seed);
        Generator random(seed);
        Problem p = random.constraints<Problem>(false);
        p.c = random.numbers(p.n);
        // This point meets every constraint made below, since the variables' lower bounds are its
        // own coordinates and each row leaves 1 on either side of its value. So XW_NOT_FEASIBLE
        // would be wrong for every seed. The rows' values have to be taken after the elements are
        // enlarged.
        const Vector inside = random.numbers(p.n);
        for (double& element : p.a)
            if (random.choose(5) == 0) element *= 1e6;
        for (Integer i = 0; i < p.nclin; ++i) {
            const double value = std::inner_product(inside.begin(), inside.end(), &p.a[i * p.n], 0.0);
            p.bl[p.n + i] = value - 1.0;
            p.bu[p.n + i] = random.choose(3) == 0 ? none : value + 1.0;
        }
        std::copy_n(inside.begin(), p.n, p.bl.begin());
        std::fill_n(p.bu.begin(), p.n, none);
        Options options(random.choose(2) == 0 ? Xel_FP : Xel_LP);
        const Result r = solve(p, options, {}, {}, random.numbers(p.n));
        EXPECT_NE(r.fail.code, XW_NOT_FEASIBLE);
        // Other outcomes, such as an unbounded objective, promise no final point that could be
        // checked.
        if (r.fail.code != XE_NOERROR && r.fail.code != XW_SOLN_NOT_UNIQUE) continue;
        for (Integer i = 0; i < p.nclin; ++i) {
            double value = 0.0, size = 1.0;
            for (Integer j = 0; j < p.n; ++j) {
                value += p.a[i * p.n + j] * r.x[j];
                size += std::fabs(p.a[i * p.n + j] * r.x[j]);
            }
            // The error of a product grows with the size of its terms and not with their sum,
            // which may cancel. With terms of 1e7 in all, 3e-7 is allowed; below about 7e5 the
            // fixed 2e-8 applies.
            const double tolerance = std::max(2e-8, 3e-14 * size);
            EXPECT_GT(value, p.bl[p.n + i] - tolerance);
            EXPECT_LT(value, p.bu[p.n + i] + tolerance);
        }
    }
}

// Steps back from one row to another could go on for ever.
TEST(ConstrainedLeastSquares, RowsMayBeNearlyParallel)
{
    for (unsigned seed = 0; seed < 2500; ++seed) {
        const Problem p = Generator(seed).nearly_parallel_rows<Problem>();
        Options options(Xel_LP);
        // Going to and fro until the iterations run out would show up as another code.
        EXPECT_EQ(solve(p, options).fail.code, XE_NOERROR) << seed;
    }
}

TEST(ConstrainedLeastSquares, GetsAwayFromADegenerateVertex)
{
    const Problem p = Generator::degenerate_vertex<Problem>();
    Options options(Xel_LP);
    const Result r = solve(p, options);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    // Makes sure that the problem stays a hard one. A solver that found a shorter way out would
    // fail here even with the right answer.
    EXPECT_GT(options.iter, 50);
    EXPECT_LT(p.error(r.x, options.lambda), 1e-10);
}

// ---- Published problems ----

TEST(ConstrainedLeastSquares, SolvesPublishedProblems)
{
    for (const auto& [name, n, nclin, a, bl, bu, c, hessian, start, x, constant, f] : xel::test::published_problems) {
        SCOPED_TRACE(name);
        // Only the Hessian is known and no M, so the matrix stays empty and objective() can't be
        // used; the results are compared with the listed ones instead. With a Hessian, m is its
        // order n.
        const Problem problem{n, nclin, hessian.empty() ? 0 : n, a, bl, bu, c};
        Options options(hessian.empty() ? Xel_LP : Xel_QP2);
        const Result r = solve(problem, options, hessian, {}, start);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // The solver doesn't know the constant, so the tolerance goes by the part that it
        // computes, f - constant.
        EXPECT_NEAR(r.f + constant, f, 1e-12 * std::fabs(f - constant));
        for (Integer j = 0; j < n; ++j) EXPECT_NEAR(r.x[j], x[j], 1e-13);
    }
}

// ---- Options and results ----

Problem line_through_points()
{
    // Height and slope of a line through the readings at 1, 2, 3 and 4. Neither may be negative,
    // the slope is at most 1, and so is their sum. Tests take a fresh copy and change it.
    return {2, 1, 4, {1, 1}, {0, 0, -none}, {none, 1, 1}, {0, 0}, {1, 2.2, 2.9, 4.3}, {1, 1, 1, 2, 1, 3, 1, 4}};
}

TEST(ConstrainedLeastSquares, AWarmStartGoesOnFromTheLastSolution)
{
    Generator random(5);
    Problem p{30, 20, 40};
    p.a = random.numbers(p.n * p.nclin);
    p.matrix = random.numbers(p.m * p.n);
    p.b = random.numbers(p.m);
    p.c.assign(p.n, 0.0);
    p.bl.assign(p.n + p.nclin, -0.1);
    p.bu.assign(p.n + p.nclin, 0.1);
    Options options(Xel_LS1);
    Result r = solve(p, options);
    // The cold start needs many iterations, or the single one allowed after the warm start would
    // prove nothing.
    EXPECT_GT(options.iter, 10);
    // The working set is carried over in options.state, which the first call filled, so the same
    // options have to be used again.
    options.start = Xel_Warm;
    r = solve(p, options, {}, {}, r.x);
    EXPECT_LE(options.iter, 1);
    EXPECT_LT(p.error(r.x, options.lambda), 1e-10);

    // Not a valid state; a warm start reads the array and so has to check it.
    options.state[3] = 5;
    r = solve(p, options, {}, {}, r.x);
    EXPECT_EQ(r.fail.code, XE_STATE_VAL);
}

TEST(ConstrainedLeastSquares, ComesBackFromAfar)
{
    // Without the row, x = (0, 0.5) would fit both readings exactly, but its sum is below 1. So
    // the constraint has to be active at the solution, however far away the search starts.
    Problem p{2, 1, 2, {1, 1}, {-none, -none, 1}, {none, none, none}, {}, {1, 2}, {1, 2, 3, 4}};
    p.c = {0, 0};
    // At 1e19 neighbouring doubles are 2048 apart, so nothing of the final point's size can be
    // seen in the start.
    for (const double far : {1e9, 1e13, 1e16, 1e19}) {
        SCOPED_TRACE(far);
        Options options(Xel_LS1);
        const Result r = solve(p, options, {}, {}, {far, far / 2});
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_LT(p.error(r.x, options.lambda), 1e-9);
    }
    // Squares beyond the largest number are no minimum.
    p.matrix = {1e200, 0, 0, 1e200};
    // Here the squares are of the order of 1e400.
    p.b = {1e200, 1e200};
    Options options(Xel_LS1);
    EXPECT_NE(solve(p, options).fail.code, XE_NOERROR);
}

TEST(ConstrainedLeastSquares, ReturnsTheFactorOfTheHessian)
{
    Generator random(8);
    Problem p{6, 3, 9};
    p.a = random.numbers(p.n * p.nclin);
    p.matrix = random.numbers(p.m * p.n);
    p.b = random.numbers(p.m);
    p.c.assign(p.n, 0.0);
    p.bl = {-none, 0.3, -none, -none, -none, -none, 0.2, 0.3, -none};
    p.bu = {none, none, none, none, 0.1, none, 0.2, none, none};
    Options options(Xel_LS1);
    options.hessian = TRUE;
    const Result r = solve(p, options);
    // At least one row has to be active at the solution, so that the factor is also tested after
    // the working set has changed.
    EXPECT_GE(std::count_if(options.state + p.n, options.state + p.n + p.nclin, [](Integer is) { return is > 0; }), 1);
    for (Integer i = 0; i < p.n; ++i)
        for (Integer j = 0; j < p.n; ++j) {
            double factored = 0.0, direct = 0.0;
            // R'R has to equal M'M with rows and columns in the order of kx, which counts from 1.
            // The sum runs over whole columns of R, so what is below its diagonal has to come back
            // as zeros.
            for (Integer k = 0; k < p.n; ++k) factored += r.h[k * p.n + i] * r.h[k * p.n + j];
            for (Integer k = 0; k < p.m; ++k)
                direct += p.matrix[k * p.n + r.kx[i] - 1] * p.matrix[k * p.n + r.kx[j] - 1];
            EXPECT_NEAR(factored, direct, 1e-13);
        }
}

TEST(ConstrainedLeastSquares, EndsWithTheCodeOfTheOutcome)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    Problem p = line_through_points();
    Vector start{0, 0};
    // Takes p and start by reference, so each change made to them below applies to the calls after
    // it. kx is a valid permutation for the kinds that read it.
    const auto code = [&](Xel_ProblemKind kind, auto set) {
        Options options(kind);
        set(options);
        return solve(p, options, {}, {1, 2}, start).fail.code;
    };
    const auto nothing = [](Options&) {};
    EXPECT_EQ(code(Xel_LS1, [](Options& o) { o.max_iter = 1; }), XW_TOO_MANY_ITER);
    EXPECT_EQ(code(Xel_FP, nothing), XE_NOERROR);
    p.c = {-1, -1};
    // Without a limit on the sum the height can grow for ever, and c rewards it.
    p.bu[2] = none;
    EXPECT_EQ(code(Xel_LP, nothing), XE_UNBOUNDED);
    p.bu[2] = 1;
    // The loop runs through the kinds with a Hessian or a factor too, which don't accept more rows
    // than the two variables.
    p.m = 2;
    start = {0.1, 0.1};
    for (const double element : {nan, HUGE_VAL, -HUGE_VAL}) {
        p.a = {1, element};
        for (Xel_ProblemKind kind = Xel_FP; kind <= Xel_LS4; ++kind)
            EXPECT_EQ(code(kind, nothing), XW_NOT_FEASIBLE) << kind << ' ' << element;
    }
    start = {0, 0};
    p.m = 4;
    p.a = {1, 1};
    p.matrix[2] = nan;
    EXPECT_NE(code(Xel_LS1, nothing), XE_NOERROR);

    // Shares that miss 0.1 by less than the caller minds.
    const Problem shares{2, 1, 0, {1, 0}, {0, 0, 0.1 + 6e-5}, {0.1, 0.1, none}, {1, 1}};
    // The variable can reach 0.1 and the row asks for 6e-5 more: within a tolerance of 1e-4,
    // beyond one of 1e-5.
    for (const auto& [ftol, outcome] : {std::pair{1e-4, XE_NOERROR}, std::pair{1e-5, XW_NOT_FEASIBLE}}) {
        Options tolerant(Xel_LP);
        tolerant.ftol = ftol;
        EXPECT_EQ(solve(shares, tolerant).fail.code, outcome);
    }

    // Rows whose lengths are 15 powers of ten apart are none the worse for it, but nearly parallel ones are.
    Problem q{2, 2, 0, {100, 0, 0, 1e-13}, {0, 0, -none, -none}, {none, none, 100, 1e-5}, {-1, -1}};
    Options options(Xel_LP);
    EXPECT_EQ(solve(q, options).fail.code, XE_NOERROR);
    // The solution is still x = (1, 1e8), as 0.1 + 1e-13 * 1e8 = 0.1 + 1e-5. But the rows (100, 0)
    // and (0.1, 1e-13) now differ in direction by just 1e-12.
    q.a[2] = 0.1;
    q.bu[3] = 0.1 + 1e-5;
    const Result r = solve(q, options);
    EXPECT_EQ(r.fail.code, XW_OVERFLOW_WARN);
    // Constraints are numbered after the variables: two variables, then the second row, make 4.
    EXPECT_EQ(r.fail.errnum, 4);
    EXPECT_TRUE(r.fail.says("constraint 4"));
}

TEST(ConstrainedLeastSquares, RefusesArgumentsInTheirOrder)
{
    // The defaults make a valid call, and each case names what it changes. Several cases break two
    // rules at once, and the one checked first has to be reported: m before n, n before nclin, and
    // so on.
    struct Call {
        Integer m = 4, n = 2, nclin = 1, tda = 2, tdh = 2;
        bool cvec = true, b = true, h = true;
        Xel_ProblemKind prob = Xel_LS2;
        Integer kx[2] = {1, 2};
        double lower = 0, rank_tol = 0.5;
    };
    const struct {
        Call call;
        Integer code;
        const char* text;
    } cases[] = {
        {{.m = 0, .n = 0}, XE_INT_ARG_LT, "m must not be less than 1"},
        {{.n = 0, .nclin = -1}, XE_INT_ARG_LT, "n must not be less than 1"},
        {{.nclin = -1, .tda = 1}, XE_INT_ARG_LT, "nclin"},
        {{.tda = 1, .rank_tol = 0.0}, XE_2_INT_ARG_LT, "tda"},
        {{.cvec = false, .rank_tol = 0.0}, XE_INVALID_REAL_RANGE_FF, "options.rank_tol"},
        {{.cvec = false, .b = false}, XE_CVEC_NULL, "Xel_LS2"},
        {{.b = false, .h = false}, XE_B_NULL, "Xel_LS2"},
        {{.tdh = 1, .h = false}, XE_H_NULL_QP, "Xel_LS2"},
        {{.tdh = 1}, XE_2_INT_ARG_LT, "tdh"},
        {{.m = 3, .prob = Xel_QP1}, XE_2_INT_ARG_GT, "m =  3"},
        {{.lower = 2}, XE_BOUND, "variable 2 (array element bl[1])"},
        {{.m = 2, .prob = Xel_LS3, .kx = {1, 1}}, XE_ARRAY_CONS, "permutation of integers 1,2,...,2"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        const Call& with = c.call;
        Options options(with.prob);
        options.rank_tol = with.rank_tol;
        const Problem p = line_through_points();
        Vector h = p.matrix, b = p.b, bl = p.bl, x{7, 7};
        // The upper bound of the second variable is 1, so a lower one of 2 crosses it.
        bl[1] = with.lower;
        std::vector<Integer> kx(with.kx, with.kx + 2);
        double f = 7;
        ErrorRecord fail;
        e04ncc(with.m, with.n, with.nclin, p.a.data(), with.tda, bl.data(), p.bu.data(),
               with.cvec ? p.c.data() : nullptr, with.b ? b.data() : nullptr, with.h ? h.data() : nullptr, with.tdh,
               kx.data(), x.data(), &f, &options, nullptr, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.text)) << fail.message;
        // A refused call mustn't touch its arguments: x still has the sevens, and h and kx are
        // what was passed in.
        EXPECT_EQ(x, (Vector{7, 7}));
        EXPECT_EQ(h, p.matrix);
        EXPECT_EQ(kx, std::vector<Integer>(with.kx, with.kx + 2));
    }
}

// ---- Reports ----

TEST(ConstrainedLeastSquares, PrintsOptionsIterationsAndTheSolution)
{
    // The point with x >= 0 and x_1 <= 1 that is nearest to (2, 2).
    const Problem p{2, 1, 2, {1, 0}, {0, 0, -none}, {none, none, 1}, {0, 0}, {2, 2}, {1, 0, 0, 1}};
    // Each call solves with new options, so no state or setting passes from one level to the next.
    const auto output_at = [&](Xel_PrintLevel level, Boolean list = FALSE) {
        Options options(Xel_LS1);
        options.print_level = level;
        options.list = list;
        testing::internal::CaptureStdout();
        solve(p, options);
        std::string text = testing::internal::GetCapturedStdout();
        // Without the blanks that end a line.
        for (std::size_t at; (at = text.find(" \n")) != std::string::npos;) text.erase(at, 1);
        return text;
    };
    const std::string solution = R"(

Varbl State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
V   1   FR   1.00000e+00   0.00000e+00      None       0.0000e+00   1.0000e+00
V   2   FR   2.00000e+00   0.00000e+00      None       0.0000e+00   2.0000e+00


L Con State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
L   1   UL   1.00000e+00      None       1.00000e+00  -1.0000e+00   0.0000e+00

Exit after 2 iterations.

Optimal LS solution found.

Final LS objective value =   5.0000000e-01

)";
    // The run starts at the origin with F = (4 + 4) / 2 = 4. Leaving the first bound, it heads for
    // x_1 = 2 but meets x_1 <= 1 after half the step, with F = (1 + 4) / 2 = 2.5. Then the second
    // bound goes and x_2 reaches 2, which leaves 1 / 2. In the lists a status of 0 is free, 1 at
    // the lower and 2 at the upper bound.
    const std::string iterations = R"(
Parameters to e04ncc
--------------------

Linear constraints............   1    Number of variables...........   2
Objective matrix rows.........   2

prob....................   Xel_LS1    start...................  Xel_Cold
ftol....................  1.05e-08    rank_tol................  1.11e-14
crash_tol...............  1.00e-02    hessian..................    FALSE
inf_bound...............  1.00e+20    inf_step................  1.00e+20
fmax_iter...............        50    max_iter................        50
machine precision.......  1.11e-16
print_level.... Xel_Soln_Iter_Full
outfile.................    stdout

Memory allocation:
state...................       Xel
ax......................       Xel    lambda..................       Xel


 LS iteration     0


  Itn Jdel    Jadd      Step  Ninf  Sinf/Objective  Bnd  Lin  Art   Zr   Norm Gz   Norm Gf    Cond T   Cond Rz
   0    0       0     0.0e+00   0   4.00000000e+00    2    0    0    0   0.0e+00   0.0e+00   1.0e+00   1.0e+00

 Values and status of the LS constraints
 ---------------------------------------

 Variables...
    0.000000e+00    1
    0.000000e+00    1

 General linear constraints...
    0.000000e+00    0
 Diagonals of LS triangle R
    1.000000e+00    1.000000e+00
 --------------------------------------------------
Multipliers for the LS bound constraints
 1   -2.00e+00  2   -2.00e+00


 LS iteration     1


  Itn Jdel    Jadd      Step  Ninf  Sinf/Objective  Bnd  Lin  Art   Zr   Norm Gz   Norm Gf    Cond T   Cond Rz
   1    1 L     3 U   5.0e-01   0   2.50000000e+00    1    1    0    0   0.0e+00   1.0e+00   1.0e+00   1.0e+00

 Values and status of the LS constraints
 ---------------------------------------

 Variables...
    1.000000e+00    0
    0.000000e+00    1

 General linear constraints...
    1.000000e+00    2

 Diagonals of LS working set factor T
    1.000000e+00
 Diagonals of LS triangle R
    1.000000e+00    1.000000e+00
 --------------------------------------------------
Multipliers for the LS bound constraints
 2   -2.00e+00
Multipliers for the LS linear constraints
 1   -1.00e+00


 LS iteration     2


  Itn Jdel    Jadd      Step  Ninf  Sinf/Objective  Bnd  Lin  Art   Zr   Norm Gz   Norm Gf    Cond T   Cond Rz
   2    2 L     0     1.0e+00   0   5.00000000e-01    0    1    0    1   0.0e+00   1.0e+00   1.0e+00   1.0e+00

 Values and status of the LS constraints
 ---------------------------------------

 Variables...
    1.000000e+00    0
    2.000000e+00    0

 General linear constraints...
    1.000000e+00    2

 Diagonals of LS working set factor T
    1.000000e+00
 Diagonals of LS triangle R
    1.000000e+00    1.000000e+00
 --------------------------------------------------
Multipliers for the LS linear constraints
 1   -1.00e+00
Exit from LS problem after 2 iterations.
)";
    EXPECT_EQ(output_at(Xel_NoPrint), "");
    EXPECT_EQ(output_at(Xel_Soln), solution);
    // list puts the table of parameters in front of the iterations, and the solution comes last.
    EXPECT_EQ(output_at(Xel_Soln_Iter_Full, TRUE), iterations + solution);
    EXPECT_EQ(output_at(Xel_Iter), R"(

  Itn     Step  Ninf  Sinf/Objective  Norm Gz
   0   0.0e+00    0    4.000000e+00   0.0e+00
   1   5.0e-01    0    2.500000e+00   0.0e+00
   2   1.0e+00    0    5.000000e-01   0.0e+00
Exit from LS problem after 2 iterations.
)");
}

// What a print function sees of the same run.
TEST(ConstrainedLeastSquares, HandsItsReportsToThePrintFunction)
{
    struct Seen {
        std::vector<double> steps;
        int multipliers = 0, solutions = 0;
        double f = 0.0, diagonal = 0.0;
        Integer endstate = 0;
    } seen;
    Problem p{2, 1, 2, {1, 0}, {0, 0, -none}, {none, none, 1}, {0, 0}, {2, 2}, {3, 0, 0, 3}};
    Options options(Xel_LS1);
    options.print_level = Xel_Soln_Iter;
    options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        Seen& seen = *static_cast<Seen*>(comm->user_data);
        if (comm->iter_report) {
            seen.steps.push_back(st->step);
            // The sign of a row of R is arbitrary, so only the size is kept.
            seen.diagonal = std::fabs(st->diag_r[0]);
        }
        seen.multipliers += comm->multiplier_report != 0;
        if (comm->solution_report == 0) return;
        ++seen.solutions;
        seen.f = st->f;
        seen.endstate = st->endstate;
    };
    Xel_Comm comm{};
    comm.user_data = &seen;
    // The arrays are passed directly here, since solve() has no place for a comm, and b and h are
    // copied because the call may overwrite them.
    Vector x(2), b = p.b, h = p.matrix;
    Integer kx[2];
    double f;
    ErrorRecord fail;
    testing::internal::CaptureStdout();
    e04ncc(p.m, p.n, p.nclin, p.a.data(), p.n, p.bl.data(), p.bu.data(), nullptr, b.data(), h.data(), p.n, kx, x.data(),
           &f, &options, &comm, &fail);
    // A print function replaces the printed output altogether.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    // Iteration 0, the starting point, is reported as well, hence one more.
    EXPECT_EQ(seen.steps.size(), static_cast<std::size_t>(options.iter) + 1);
    EXPECT_GE(seen.multipliers, 1);
    EXPECT_EQ(seen.solutions, 1);
    EXPECT_EQ(seen.endstate, Xel_Optimal);
    EXPECT_DOUBLE_EQ(seen.f, f);
    EXPECT_NEAR(seen.diagonal, 3.0, 1e-14);
    // The solution is the last report, and its flag is still set after the return.
    EXPECT_TRUE(comm.solution_report);
}

}  // namespace
