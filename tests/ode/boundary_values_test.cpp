// Boundary-value problems: published ones with their solutions, and what is refused or has no solution.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <string>
#include <vector>

#include "ode/adaptive_differences.hpp"
#include "ode/block_equations.hpp"
#include "ode/boundary_problems.hpp"
#include "support/error_record.hpp"
#include "xel/internal/d02.h"

using xel::test::ErrorRecord, xel::test::SecondOrderProblem, xel::test::pi;

namespace {

// What a solver leaves in its arrays.
struct Mesh {
    // Both arrays have the full room from the start and are filled with 0, so a caller who sets no
    // approximation begins with y = 0, and x[0] is 0 already. With points = 0, the choice of the
    // first mesh is left to the solver.
    explicit Mesh(Integer n, Integer room = 2000, Integer points = 10) : mnp(room), np(points), x(room), y(n * room) {}
    // The unknowns lie one after the other, each with mnp places of which np are used. With mnp =
    // 500, the second unknown begins at y[500], however many points the mesh has. A solver changes
    // np but not this distance.
    double value(Integer i, Integer k) const { return y[i * mnp + k]; }
    template <class Solution>
    double error(Integer i, Solution solution) const
    {
        // Compares at the np points that the solver left, not between them. The places from np on
        // hold nothing of the solution and must stay out.
        double most = 0.0;
        for (Integer k = 0; k < np; ++k) most = std::fmax(most, std::fabs(value(i, k) - solution(x[k])));
        return most;
    }

    ErrorRecord fail;
    Integer mnp, np;
    std::vector<double> x, y;
    // One estimate for each unknown. The largest system that is given this array has four, so a
    // larger one needs more room here.
    double errest[4] = {};
};

// Lets the solver's callbacks, which are plain functions, find the problem to solve: its address
// travels in comm->user_data. The Caller has to live until the solver returns.
struct Caller {
    const SecondOrderProblem* problem;

    static Caller& of(Xel_Comm* comm) { return *static_cast<Caller*>(comm->user_data); }
    static void f(Integer, double x, double, const double y[], double yp[], Xel_Comm* comm)
    {
        yp[0] = y[1];
        // The equation of second order becomes two of first order: y[0] is y, y[1] its slope.
        yp[1] = of(comm).problem->second(x, y[0], y[1]);
    }
    static void g(Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm* comm)
    {
        const SecondOrderProblem& p = *of(comm).problem;
        // Each entry is 0 when its condition holds. Conditions at the start alone must come first,
        // which is why the one on ya stands before the one on yb. Periodic ones join both ends in
        // both entries, and solve counts them as 0 at the start and 2 mixed.
        bc[0] = ya[0] - (p.periodic ? yb[0] : p.solution(p.a));
        bc[1] = p.periodic ? ya[1] - yb[1] : yb[0] - p.solution(p.b);
    }
};

Mesh solve(const SecondOrderProblem& problem, double tol, Integer points = 10)
{
    // Leaves the solver room to at least double the mesh: 50000 points get 100000 places, 10
    // points get 2000.
    Mesh mesh(2, std::max(2000, 2 * points), points);
    for (Integer k = 0; k < mesh.np; ++k) {
        // Equal steps with both ends included, so at least two points are needed: 10 points on (0,
        // 1) are 1/9 apart.
        mesh.x[k] = problem.a + k * (problem.b - problem.a) / (mesh.np - 1);
        if (problem.guess != nullptr) {
            mesh.y[k] = problem.guess(mesh.x[k]);
            // The second unknown needs a first approximation too. A central difference over 2e-6
            // gives -3 for the guess 4 - 3 x, and -1 or 1 on the two sides of a corner.
            mesh.y[mesh.mnp + k] = (problem.guess(mesh.x[k] + 1e-6) - problem.guess(mesh.x[k] - 1e-6)) / 2e-6;
        }
    }
    Caller caller{&problem};
    Xel_Comm comm{};
    comm.user_data = &caller;
    // With 0 there is no way by easier problems: the solver goes at the problem itself, and
    // Caller::f ignores the parameter.
    double deleps = 0.0;
    // The counts of conditions must agree with the order in Caller::g. The four null pointers are
    // the places for derivatives, which Exponential::solve can fill.
    d02rac(2, &deleps, Caller::f, problem.periodic ? 0 : 1, problem.periodic ? 2 : 0, Caller::g, Xel_UserInitMesh,
           mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), tol, mesh.errest, nullptr, nullptr, nullptr, nullptr,
           &comm, &mesh.fail);
    return mesh;
}

TEST(BoundaryValues, PublishedProblemsWithinTheirEstimates)
{
    for (const SecondOrderProblem& problem : xel::test::second_order_problems)
        for (const double tol : {1e-3, 1e-5, 1e-8}) {
            const Mesh mesh = solve(problem, tol);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR) << problem.name << ", " << tol;
            EXPECT_LE(std::max(mesh.errest[0], mesh.errest[1]), tol) << problem.name;
            // The estimate may be too small, but by no more than a factor of 10. As it is at most
            // tol by the line above, y is within 10 tol of the solution, such as 1e-4 for 1e-5.
            EXPECT_LE(mesh.error(0, problem.solution), 10.0 * mesh.errest[0]) << problem.name << ", " << tol;
        }
}

TEST(BoundaryValues, MeshGathersInTheLayer)
{
    const Mesh mesh = solve(xel::test::second_order_problems[0], 1e-5);  // layers of width 0.03
    // The number of points with x up to 0.2, as upper_bound finds the first one beyond. Of 90
    // points, more than 30 must lie there, where equal steps would put about 18.
    const auto middle = std::upper_bound(mesh.x.begin(), mesh.x.begin() + mesh.np, 0.2) - mesh.x.begin();
    EXPECT_GT(middle, mesh.np / 3);  // rather than a fifth
}

// Were time or memory anything but linear in the points, this would not end.
TEST(BoundaryValues, ManyPoints)
{
    const SecondOrderProblem& problem = xel::test::second_order_problems[0];
    // With two unknowns a point there are 100000 equations. A full matrix of them would hold 1e10
    // numbers, or 80 GB.
    const Mesh mesh = solve(problem, 1e-6, 50000);
    EXPECT_EQ(mesh.fail.code, XE_NOERROR);
    EXPECT_LT(mesh.error(0, problem.solution), 1e-6);
}

// Checks the slope at many points in turn. Returns the evaluations beyond two a point.
template <class Function, class Slope>
int differentiate_along(double size, double from, double to, Function function, Slope slope)
{
    constexpr int points = 1000;
    // One object serves all the points in turn, since the tests judge what the whole way costs and
    // not a single point.
    xel::ode::DifferenceIncrement increment(size);
    int evaluations = 0;
    for (int k = 0; k <= points; ++k) {
        double x = from + (to - from) * k / points, above, below, found;
        // The value at x itself is handed over ready-made and isn't counted, so a central
        // difference costs two evaluations.
        const double kept = x, at_x = function(x);
        // Takes no argument but reads x by reference, so it sees the x that differentiate has
        // moved. This is also why the next checks demand that x comes back exactly, not just to
        // rounding.
        const auto evaluate = [&](double* value) {
            ++evaluations;
            *value = function(x);
        };
        EXPECT_TRUE(increment.differentiate(x, 1, &at_x, &above, &below, &found, 1, evaluate));
        EXPECT_EQ(x, kept);
        EXPECT_NEAR(found, slope(x), 1e-6 * std::fabs(slope(x))) << "at " << x;
    }
    // 1001 points at two evaluations each make 2002. A result of 38 means that 2040 were used, the
    // rest on finding a better increment.
    return evaluations - 2 * (points + 1);
}

TEST(AdaptiveDifferences, TwoEvaluationsAtMostPoints)
{
    // A straight line has no error but rounding, whatever the increment, and this one passes
    // through 0 at -2/3, close to the start of its way.
    const auto line = [](double x) { return 3 * x + 2; };
    const auto exponential = [](double x) { return std::exp(x); };
    EXPECT_LT(differentiate_along(1, -1, 100, line, [](double) { return 3.0; }), 50);
    EXPECT_LT(differentiate_along(1, 0, 3, exponential, exponential), 50);
    // Odd about 0, where it shows no error of the differences
    const auto sine = [](double x) { return std::sin(x); };
    // From 0 to 0 the same point comes 1001 times. There sin(h) - 2 sin(0) + sin(-h) is 0 for any
    // h, although the difference itself is off by about h^2 / 6.
    EXPECT_LT(differentiate_along(1, 0, 0, sine, [](double x) { return std::cos(x); }), 50);
}

TEST(AdaptiveDifferences, VariablesOfAnySize)
{
    for (const double unit : {1e-10, 1e-5, 1e5, 1e9}) {
        const auto function = [=](double x) { return std::exp(x / unit); };
        // The size is given as 1 each time, though the function changes over a length of unit. For
        // 1e-10 a step of 1 would ask for exp(1e10), which overflows. Only the accuracy counts
        // here, so the number of evaluations is dropped.
        differentiate_along(1, 0, 3 * unit, function, [=](double x) { return std::exp(x / unit) / unit; });
    }
}

TEST(AdaptiveDifferences, KeepWithinTheDomain)
{
    const auto root = [](double x) { return std::sqrt(x); };
    // At the first point a step of more than 1e-12 downwards leaves the domain, where sqrt gives
    // no number. The increment has to shrink there and still suit the points further on.
    differentiate_along(1, 1e-12, 1, root, [](double x) { return 0.5 / std::sqrt(x); });
    double x = 0.0, at_x = 0.0, above, below, found;
    const auto evaluate = [&](double* value) { *value = root(x); };
    // At 0 any step down is outside the domain, so no difference to both sides exists, and this
    // must be reported instead of giving a slope.
    EXPECT_FALSE(xel::ode::DifferenceIncrement(1).differentiate(x, 1, &at_x, &above, &below, &found, 1, evaluate));
}

// y'' = 100 y in two equations, its conditions in an order that the solver changes
TEST(BoundaryValues, LinearConditionsAreSorted)
{
    // The matrix of y' = F y by rows: f[1] says that the first unknown's slope is the second
    // unknown, f[2] that the second one's is 100 times the first. The other entries aren't set, as
    // they have to be 0 on entry.
    const auto F = [](Integer, double, double f[], Xel_Comm*) {
        f[1] = 1.0;
        f[2] = 100.0;
    };
    // Each row is one condition, c on the start plus d on the end. The first row says 3 y(1) = 3,
    // the second 2 y(0) = 2 exp(-10). The one at the end comes first, so the solver has to swap
    // them.
    double c[] = {0, 0, 2, 0}, d[] = {3, 0, 0, 0}, gam[] = {3, 2 * std::exp(-10.0)};
    Mesh mesh(2, 200, 0);
    d02gbc(2, F, nullptr, 0.0, 1.0, c, d, gam, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-7, nullptr,
           &mesh.fail);
    EXPECT_EQ(mesh.fail.code, XE_NOERROR);
    // The swap is done in the caller's own arrays: the 2 has moved up from c[2], and the 3 down
    // from d[0]. Whoever wants to use c, d and gam again must keep copies.
    EXPECT_EQ(c[0], 2.0);
    EXPECT_EQ(d[2], 3.0);
    EXPECT_LT(mesh.error(0, [](double x) { return std::exp(10 * (x - 1)); }), 1e-6);
}

TEST(BoundaryValues, DependentLinearConditionsAreRefused)
{
    // Takes the matrices by value, because the solver may reorder them in place.
    const auto refusal = [](std::vector<double> c, std::vector<double> d) {
        Mesh mesh(2, 40, 0);
        double gam[] = {1, 2};
        // There is no function for the system at all: the conditions have to be refused before it
        // would be called.
        d02gbc(2, nullptr, nullptr, 0.0, 1.0, c.data(), d.data(), gam, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(),
               1e-3, nullptr, &mesh.fail);
        return mesh.fail.code;
    };
    // The second row is 0 in both matrices, so it states no condition.
    EXPECT_EQ(refusal({1, 0, 0, 0}, {0, 1, 0, 0}), XE_BOUND_COND_ROW);
    // The second column is 0 in both matrices: no condition concerns the second unknown. The rows
    // are dependent too, but the empty column is what must be reported.
    EXPECT_EQ(refusal({1, 0, -2, 0}, {0, 0, 0, 0}), XE_BOUND_COND_COL);
    // No row or column is empty here, but the second row is -2 times the first in both matrices.
    EXPECT_EQ(refusal({1, 0, -2, 0}, {0, 1, 0, -2}), XE_BOUND_COND_LC);
    // The rows differ only in the last entry, by two units in the last place of a double, since 1
    // + 4e-16 is rounded to 1 + 4.4e-16. That is nearly dependent, and has its own code.
    EXPECT_EQ(refusal({1, 1, 1, 1}, {0, 1, 0, 1 + 4e-16}), XE_BOUND_COND_NLC);
    // These conditions are independent, but d is all 0, so nothing is asked at the end. That holds
    // for the second case as well, where the empty column goes first.
    EXPECT_EQ(refusal({1, 0, 0, 1}, {0, 0, 0, 0}), XE_BOUND_COND_MAT);
}

// (u, A^-1 r) = (A^-T u, r)
TEST(BlockEquations, SolveWithTheTransposedMatrix)
{
    // Six points have five intervals between them. Each gives n = 3 equations, and with the 3
    // conditions at the ends they make the 18 rows that 18 unknowns need.
    constexpr int n = 3, points = 6, size = n * points;
    std::vector<double> matrix(6 * n * size), scalars(2 * size), y(size), r(size), w(size), u(size);
    xel::ode::BlockEquations equations(n, matrix.data(), scalars.data());
    equations.clear(points);
    double angle = 0.0;
    // Irregular numbers between -1 and 1 that are the same in each run: the steps of the angle
    // grow slowly, from 1.3 to 1.313 and on, so no row repeats another.
    const auto next = [&] { return std::sin(angle += 1.3 + 0.01 * angle); };
    const auto fill = [&](const auto& block) {
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) block(i, j) = next();
    };
    // Equations for an interval involve its two ends only, hence a left and a right block for
    // each. The two blocks after the loop belong to the conditions.
    for (int k = 0; k < points - 1; ++k) {
        fill(equations.left(k));
        fill(equations.right(k));
    }
    fill(equations.at_start());
    fill(equations.at_end());
    // Both solutions below need the factors, so the test ends here if there are none.
    ASSERT_TRUE(equations.factorise());
    for (int i = 0; i < size; ++i) {
        // Both solves overwrite what they are given. The copies r and u keep the right-hand sides
        // for the comparison, while y becomes A^-1 r and w becomes A^-T u.
        r[i] = y[i] = next();
        u[i] = w[i] = next();
    }
    equations.solve(y.data());
    equations.solve_transposed(w.data());
    const double product = std::inner_product(u.begin(), u.end(), y.begin(), 0.0);
    // Needs no known solution: the two products agree for any r and u if both solves belong to the
    // same matrix. The bound is relative to their size.
    EXPECT_NEAR(std::inner_product(w.begin(), w.end(), r.begin(), 0.0), product, 1e-11 * std::fabs(product));
}

TEST(BoundaryWorkers, DoAsTheSolversDo)
{
    // The moment of the third power, for x^3 and 5 x^3: the cube of each interval's length.
    const double x[] = {0, 1, 3, 4, 6, 7};
    double c[] = {9, 9, 0, 1}, y[12], middle[10], d[4], w[4];
    // Here the unknowns alternate, unlike in Mesh: y[2 k] is x^3, y[2 k + 1] five times that. At x
    // = 3 they are 27 and 135.
    for (int k = 0; k < 6; ++k) y[2 * k + 1] = 5.0 * (y[2 * k] = std::pow(x[k], 3));
    Integer ifail = -1, info;
    d02rax(1, 2, 2, 5, 2, c, x, 0, y, middle, 0, d, w, &ifail);
    EXPECT_EQ(ifail, 0);
    for (int k = 0; k < 5; ++k) {
        const double length = x[k + 1] - x[k];
        // The intervals are 1, 2, 1, 2 and 1 long. The second one must give 8, and 40 for the
        // other unknown.
        EXPECT_NEAR(middle[2 * k], std::pow(length, 3), 1e-12);
        EXPECT_NEAR(middle[2 * k + 1], 5.0 * std::pow(length, 3), 1e-12);
    }
    // Only the first argument differs from the call above, and that is enough to be refused with
    // 1.
    d02rax(3, 2, 2, 5, 2, c, x, 0, y, middle, 0, d, w, &ifail);
    EXPECT_EQ(ifail, 1);

    // The cubic through the first four points, at 2.5
    const double value[] = {1, 0, 0, 0};
    const Integer i = 2, k = 4, j = 2;
    d02raw(&i, &k, &j, w, value, x, 0, 2.5, d);
    // At 0, 1, 3 and 4 the cube is 0, 1, 27 and 64, so w[0] drops out. Weights that are exact for
    // cubics must give 2.5^3 = 15.625.
    EXPECT_NEAR(w[1] * 1 + w[2] * 27 + w[3] * 64, 2.5 * 2.5 * 2.5, 1e-13);

    const double left[] = {1, 2, 0, 1}, right[] = {0, 0, 1, 0}, twice[] = {1, 2, 2, 4}, none[4] = {};
    double cs[4], ds[4], mark[2];
    d02gbz(left, right, 2, cs, ds, &info, mark);
    EXPECT_EQ(info, 0);
    // The second row is twice the first and the other matrix is 0, so the rows are dependent and
    // info isn't 0. The inputs are const: the reordered rows go to cs and ds.
    d02gbz(twice, none, 2, cs, ds, &info, mark);
    EXPECT_EQ(info, 2);
}

TEST(BoundaryValues, KnownValuesAtTheEnds)
{
    const auto f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // The factor 3 is below the fold at 3.5138, so a solution exists.
        yp[1] = -3.0 * std::exp(y[0]);
    };
    // The first approximation solves this one already.
    const auto straight = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        yp[1] = 0.0;
    };
    // Its first approximation lies at the edge of what it is defined for.
    const auto edge = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        yp[1] = std::sqrt(y[0]);
    };
    const double u[] = {0, 0, 0, 0}, rise[] = {1, 3, 2, 2};
    // One row for each unknown, the start before the end. A 0 marks the value in u as known, a 1
    // as a mere estimate. So y is given at both ends and its slope at neither, and the zeros are
    // as many as the equations.
    const Integer v[] = {0, 0, 1, 1};
    Mesh mesh(2, 200, 0), line(2, 200, 0);
    d02gac(2, f, 0.0, 1.0, u, v, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-6, nullptr, &mesh.fail);
    EXPECT_EQ(mesh.fail.code, XE_NOERROR);
    // The integral of the equation: slope^2 / 2 + 3 e^y stays the same.
    const double energy = mesh.value(1, 0) * mesh.value(1, 0) / 2 + 3;
    for (Integer k = 0; k < mesh.np; ++k)
        EXPECT_NEAR(mesh.value(1, k) * mesh.value(1, k) / 2 + 3 * std::exp(mesh.value(0, k)), energy, 1e-5);
    d02gac(2, straight, 0.0, 1.0, rise, v, line.mnp, &line.np, line.x.data(), line.y.data(), 1e-6, nullptr, &line.fail);
    EXPECT_EQ(line.fail.code, XE_NOERROR);
    EXPECT_LT(line.error(0, [](double x) { return 1 + 2 * x; }), 1e-12);
    const double from_edge[] = {0, 1, 0, 0};
    Mesh none(2, 200, 0);
    // Here y(0) = 0 is given, and the square root has no value just below it. The solver must end
    // with an error code and not with a mesh of meaningless numbers.
    d02gac(2, edge, 0.0, 1.0, from_edge, v, none.mnp, &none.np, none.x.data(), none.y.data(), 1e-6, nullptr,
           &none.fail);
    EXPECT_EQ(none.fail.code, XE_INTERNAL_ERROR);
}

// Neither the wave nor the loads show at the four points that the solver begins with, nor the narrow load at their
// thirds.
TEST(BoundaryValues, WhatHappensBetweenTheFirstPoints)
{
    const auto wave = [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // At 0, 1/3, 2/3 and 1 the sine is 0, so on those points y = 0 seems to solve the problem.
        yp[1] = -std::sin(3 * pi * x);
    };
    const auto load = [](Integer, double x, const double y[], double yp[], Xel_Comm* comm) {
        yp[0] = y[1];
        // The load reaches 0.1 or 0.018 from the middle. Of the first points the nearest are 1/6
        // away, and the thirds at 4/9 and 5/9 are 0.056 away, which the narrow load misses too.
        yp[1] = std::fabs(x - 0.5) < *static_cast<double*>(comm->user_data) ? -1.0 : 0.0;
    };
    const auto periods = [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        yp[1] = y[0] + std::sin(3 * x);
    };
    const double u[] = {0, 0, 0, 0};
    const Integer v[] = {0, 0, 1, 1};
    Mesh whole(2, 500, 0);
    // On (0, 2 pi) the first points are multiples of 2 pi / 3 and their middles odd multiples of
    // pi / 3, where sin(3 x) is 0 as well. The solution is -sin(3 x) / 10, with the slope -0.3 at
    // the start.
    d02gac(2, periods, 0, 2 * pi, u, v, 500, &whole.np, whole.x.data(), whole.y.data(), 1e-5, nullptr, &whole.fail);
    EXPECT_EQ(whole.fail.code, XE_NOERROR);
    EXPECT_NEAR(whole.value(1, 0), -0.3, 1e-5) << "0 in the middles between those points as well";
    Mesh waves(2, 500, 0);
    d02gac(2, wave, 0, 1, u, v, 500, &waves.np, waves.x.data(), waves.y.data(), 1e-5, nullptr, &waves.fail);
    EXPECT_EQ(waves.fail.code, XE_NOERROR);
    EXPECT_LT(waves.error(0, [](double x) { return std::sin(3 * pi * x) / (9 * pi * pi); }), 1e-5);
    for (double half : {0.1, 0.018}) {
        Mesh bent(2, 500, 0);
        Xel_Comm comm{};
        comm.user_data = &half;
        d02gac(2, load, 0, 1, u, v, 500, &bent.np, bent.x.data(), bent.y.data(), 1e-4, &comm, &bent.fail);
        EXPECT_EQ(bent.fail.code, XE_NOERROR);
        // Outside the load the curve is straight with the slope half, as each end carries half of
        // the load. Both branches give half (0.5 - half) where they meet. With half = 0.1 the
        // middle sinks by (0.1 - 0.01) / 2 = 0.045.
        const auto deflection = [half](double x) {
            const double from_middle = std::fabs(x - 0.5);
            return from_middle < half ? (half - half * half - from_middle * from_middle) / 2
                                      : half * (0.5 - from_middle);
        };
        EXPECT_LT(bent.error(0, deflection), 1e-3);  // the load begins and ends between points
        Mesh small(2, 32, 0);
        // The load must be noticed even if 32 points can't resolve it. A success here would mean
        // that y = 0, the answer without a load, had been accepted.
        d02gac(2, load, 0, 1, u, v, 32, &small.np, small.x.data(), small.y.data(), 1e-4, &comm, &small.fail);
        EXPECT_EQ(small.fail.code, XE_CONV_MESH) << "there is no room to see the load";
    }
}

// y'' = -eps strength e^y, y(0) = y(1) = 0, y in some unit, and what can be wrong with it
struct Exponential {
    // With eps = 1 there are solutions only up to about 3.5138, the fold. The tests take 3 and 3.5
    // below it and 5 beyond.
    double strength;
    // The first replaces the condition at the end by y(0) = 1, against y(0) = 0. The second
    // replaces it by a constant 1, which no y can bring to 0 and whose derivatives are all 0.
    bool contradicts = false, forgets_end = false;
    // If z solves the problem with unit 1, then unit * z solves this one. The tolerance has to be
    // scaled along with it.
    double unit = 1.0;

    static const Exponential& of(Xel_Comm* comm) { return *static_cast<Exponential*>(comm->user_data); }
    static void f(Integer, double, double eps, const double y[], double yp[], Xel_Comm* comm)
    {
        yp[0] = y[1];
        yp[1] = -eps * of(comm).strength * of(comm).unit * std::exp(y[0] / of(comm).unit);
    }
    static void g(Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm* comm)
    {
        bc[0] = ya[0];
        bc[1] = of(comm).contradicts ? ya[0] + ya[1] * 0 - 1 : of(comm).forgets_end ? 1.0 : yb[0];
    }
    // The matrix of derivatives by rows. It leaves out the unit and so agrees with f for unit = 1
    // only; entries that are 0 aren't set.
    static void by_y(Integer, double, double eps, const double y[], double f[], Xel_Comm* comm)
    {
        f[1] = 1.0;
        f[2] = -eps * of(comm).strength * std::exp(y[0]);
    }
    static void g_by_y(Integer, double, const double[], const double[], double aj[], double bj[], Xel_Comm*)
    {
        // The first condition depends on ya[0] alone, the second on yb[0] alone. This fits the
        // ordinary conditions, not those that contradict or forget the end.
        aj[0] = bj[2] = 1.0;
    }
    static void by_eps(Integer, double, double, const double y[], double f[], Xel_Comm* comm)
    {
        // A vector this time, one entry for each equation: f[1] belongs to the second equation,
        // whereas in by_y it is the first equation's derivative by the second unknown.
        f[1] = -of(comm).strength * std::exp(y[0]);
    }
    // Neither condition contains eps, so the entries stay as they were given.
    static void g_by_eps(Integer, double, const double[], const double[], double[], Xel_Comm*) {}

    Mesh solve(double deleps, bool has_derivatives = false, double tol = 1e-6, Integer room = 500)
    {
        Mesh mesh(2, room);
        // Only the ends of the interval are set, x[0] being 0 already. The points between them and
        // the first approximation are left to the solver.
        mesh.x[mesh.np - 1] = 1.0;
        Xel_Comm comm{};
        comm.user_data = this;
        // Derivatives by the parameter are of use only on a way, that is with deleps above 0.
        const bool both = has_derivatives && deleps > 0.0;
        // A contradicting second condition is on the start, so it can't be counted as one of the
        // end. It is declared with the first as mixed, 0 and 2 instead of 1 and 0.
        d02rac(2, &deleps, f, contradicts ? 0 : 1, contradicts ? 2 : 0, g, Xel_DefInitMesh, mesh.mnp, &mesh.np,
               mesh.x.data(), mesh.y.data(), tol, mesh.errest, has_derivatives ? by_y : nullptr,
               has_derivatives ? g_by_y : nullptr, both ? by_eps : nullptr, both ? g_by_eps : nullptr, &comm,
               &mesh.fail);
        return mesh;
    }
};

// Layers of width 1e-5, whose second unknown is 1e-5 y' or y' itself.
TEST(BoundaryValues, MoreRoomDoesNoHarm)
{
    constexpr double width = 1e-5;
    const struct {
        const char* what;
        Xel_ODE_System f;
        double tol;
    } cases[] = {
        {"scaled",
         [](Integer, double, const double y[], double yp[], Xel_Comm*) {
             yp[0] = y[1] / width;
             yp[1] = y[0] / width;
         },
         1e-5},
        {"plain",
         [](Integer, double, const double y[], double yp[], Xel_Comm*) {
             yp[0] = y[1];
             // This second unknown is y' itself, about 1e5 at the ends where the scaled one is
             // about 1. Hence the coarser tolerance of 1e-2, which is still 1e-7 of its size.
             yp[1] = y[0] / (width * width);
         },
         1e-2},
    };
    const double u[] = {1, 1, 0, 0};
    const Integer v[] = {0, 0, 1, 1};
    for (const auto& c : cases)
        for (const Integer room : {1500, 2000, 5000, 20000}) {
            SCOPED_TRACE(testing::Message() << c.what << ", mnp " << room);
            Mesh mesh(2, room, 0);
            d02gac(2, c.f, 0, 1, u, v, room, &mesh.np, mesh.x.data(), mesh.y.data(), c.tol, nullptr, &mesh.fail);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
            // The mesh must follow from the problem and not from the room: 20000 places are no
            // reason to fill them.
            EXPECT_LE(mesh.np, 500);
            EXPECT_LE(mesh.error(0, [](double x) { return std::exp(-x / width) + std::exp((x - 1) / width); }), c.tol);
        }
}

// A layer of any width at one end, and the mesh that it takes.
TEST(BoundaryValues, ThinLayersTakeFewPoints)
{
    // Static, so that the lambdas reach it without a capture and can pass as plain functions. It
    // has to be set before each call of the solver.
    static double width;
    const auto f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        // The second unknown is width * y', which stays between 0 and 1 for any width. So the same
        // tolerance suits both unknowns.
        yp[0] = y[1] / width;
        yp[1] = -y[1] / width;
    };
    const double u[] = {0, 1, 0, 0};
    const Integer v[] = {0, 0, 1, 1};
    for (const double now : {1e-3, 1e-4, 1e-5, 1e-6})
        for (const Integer room : {600, 2000, 20000}) {
            SCOPED_TRACE(testing::Message() << "width " << now << ", mnp " << room);
            width = now;
            Mesh mesh(2, room, 0);
            d02gac(2, f, 0, 1, u, v, room, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-4, nullptr, &mesh.fail);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
            EXPECT_LE(mesh.np, 500);
            // The solution is 1 - exp(-x / width), and expm1 keeps its digits near 0, where x /
            // width is tiny. At x = 1 the exponential is below the smallest double even for 1e-3,
            // so the given value 1 is exact.
            EXPECT_LE(mesh.error(0, [](double x) { return -std::expm1(-x / width); }), 1e-4);
        }
}

// y = 1 / (1 + t^2) with t = (x - place) / width; the second unknown is width * y'.
struct Peak {
    // Shared by all the tests and 0 until one sets them, when solution and f would divide by 0.
    // Both must be set before the end values are computed.
    static inline double place, width;

    static double solution(double x) { return 1 / (1 + std::pow((x - place) / width, 2)); }
    static void f(Integer, double x, const double y[], double yp[], Xel_Comm*)
    {
        const double t = x - place;
        yp[0] = y[1] / width;
        // From (width^2 + t^2) y'' + 4 t y' + 2 y = 0, multiplied by width, with y[1] put in for
        // width * y'.
        yp[1] = -(4 * t * y[1] + 2 * width * y[0]) / (width * width + t * t);
    }
};

// Local errors fill the mesh with points that don't help: a small one far from a peak decides about its height.
TEST(BoundaryValues, MeshesThatFillUpBeginAgain)
{
    static double width;
    const struct {
        const char* what;
        double width, tol;
        Xel_ODE_System f;
        double (*solution)(double x);
    } cases[] = {
        {"peak", 0.02, 1e-6, Peak::f, Peak::solution},
        {"peak", 0.01, 1e-9, Peak::f, Peak::solution},
        {"step inside", 1e-4, 1e-6,
         [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
             yp[0] = y[1] / width;
             // The equation y'' = -x y' / width^2: the coefficient changes its sign at 0, where
             // the step is.
             yp[1] = -x * y[1] / (width * width);
         },
         [](double x) { return std::erf(x / (std::sqrt(2.0) * width)); }},
        {"layers at both ends", 1e-4, 1e-9,
         [](Integer, double, const double y[], double yp[], Xel_Comm*) {
             yp[0] = y[1] / width;
             yp[1] = y[0] / width;
         },
         [](double x) { return std::exp(-(x + 1) / width) + std::exp((x - 1) / width); }},
    };
    for (const auto& c : cases)
        for (const Integer room : {700, 2000}) {
            SCOPED_TRACE(testing::Message() << c.what << ' ' << c.width << ", mnp " << room);
            Peak::place = 0;
            // The lambdas read the local width and Peak its own, so both get the value. The end
            // values below come from c.solution and need it already.
            Peak::width = width = c.width;
            const double u[] = {c.solution(-1), c.solution(1), 0, 0};
            const Integer v[] = {0, 0, 1, 1};
            Mesh mesh(2, room, 0);
            d02gac(2, c.f, -1, 1, u, v, room, &mesh.np, mesh.x.data(), mesh.y.data(), c.tol, nullptr, &mesh.fail);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
            EXPECT_LE(mesh.error(0, c.solution), c.tol);
        }
}

TEST(BoundaryValues, PeaksAreWithinTheTolerance)
{
    const struct {
        const char* what;
        double place, width, tol;
    } cases[] = {
        {"terms cancel once, and the error seems to be small", 0, 0.05, 1e-4},
        {"terms cancel once, and the error seems to be small", 0.2, 0.02, 1e-3},
        {"formulas at the ends are poorer than they seem", 0.2, 0.1, 1e-4},
        {"formulas at the ends are poorer than they seem", 0.2, 0.05, 1e-3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.what << ": width " << c.width);
        // Place and width must be set before u is filled, as Peak::solution reads them.
        Peak::place = c.place;
        Peak::width = c.width;
        const double u[] = {Peak::solution(-1), Peak::solution(1), 0, 0};
        const Integer v[] = {0, 0, 1, 1};
        Mesh mesh(2, 2000, 0);
        d02gac(2, Peak::f, -1, 1, u, v, 2000, &mesh.np, mesh.x.data(), mesh.y.data(), c.tol, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
        EXPECT_LE(mesh.error(0, Peak::solution), c.tol);
    }
}

// On a coarse mesh Newton's method stalls, which says nothing about the finer ones.
TEST(BoundaryValues, StallsOnCoarseMeshesAreForgotten)
{
    static double width;
    const auto f = [](Integer, double x, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1] / (width * width);
        // With y = exp(-x / width) the last two terms cancel and y is left, which is width^2 y''.
        // So the second unknown is width^2 y', at most width in size.
        yp[1] = y[0] + y[0] * y[0] - std::exp(-2 * x / width);
    };
    for (const double square : {5e-3, 2e-3, 8e-4, 3.3e-4}) {
        SCOPED_TRACE(square);
        width = std::sqrt(square);
        // The value at the end is exp(-1 / width) and not 0, so that the exponential solves the
        // problem exactly.
        const double u[] = {1, std::exp(-1 / width), 0, 0};
        const Integer v[] = {0, 0, 1, 1};
        Mesh mesh(2, 2000, 0);
        d02gac(2, f, 0, 1, u, v, 2000, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-5, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
        EXPECT_LE(mesh.error(0, [](double x) { return std::exp(-x / width); }), 1e-5);
    }
}

// Solves a problem on (0, 1), of whose conditions at_start belong to the start alone, by a way from an easy one.
Mesh go_by_way(Integer n, Xel_BVP_System f, Integer at_start, Xel_BVP_Conditions g, double deleps, double tol,
               Integer points = 21)
{
    // The mesh starts with y = 0, x[0] = 0 and equal steps left to the solver. All conditions
    // beyond at_start count as conditions at the end. There is no comm, so f and g mustn't use
    // theirs.
    Mesh mesh(n, 1000, points);
    mesh.x[points - 1] = 1;
    d02rac(n, &deleps, f, at_start, 0, g, Xel_DefInitMesh, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), tol,
           mesh.errest, nullptr, nullptr, nullptr, nullptr, nullptr, &mesh.fail);
    return mesh;
}

// y'' = 6 (rate y)^2, as a reaction uses a substance up from one end on. Most of it happens between the first points.
struct Reaction {
    static inline double rate;
    static inline bool begins_late;  // on the way: the parameter counts little at first
    static inline long calls;

    static double solution(double x) { return std::pow(1 + rate * x, -2); }
    static void f(Integer, double, const double y[], double yp[], Xel_Comm*)
    {
        yp[0] = y[1];
        yp[1] = 6 * rate * rate * y[0] * y[0];
    }
    static void f_by_way(Integer neq, double x, double eps, const double y[], double yp[], Xel_Comm* comm)
    {
        ++calls;
        f(neq, x, y, yp, comm);
        // Both ways lead from 0 at eps = 0 to 1 at eps = 1, where the problem is f itself. The
        // late one has only reached 53.6 / 2980 = 0.018 halfway, so most of the change comes near
        // the end.
        yp[1] *= begins_late ? std::expm1(8 * eps) / std::expm1(8) : eps;
    }
    static void g(Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*)
    {
        // The conditions don't change along the way. They depend on rate, which must be set before
        // a solve.
        bc[0] = ya[0] - solution(0);
        bc[1] = yb[0] - solution(1);
    }
    static Mesh solve(double tol)
    {
        const double u[] = {solution(0), solution(1), 0, 0};
        const Integer v[] = {0, 0, 1, 1};
        Mesh mesh(2, 2000, 0);
        d02gac(2, f, 0, 1, u, v, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), tol, nullptr, &mesh.fail);
        return mesh;
    }
    static Mesh solve_by_way(Integer points, double deleps)
    {
        // Set back for each solve, so that afterwards calls tells the cost of the last one alone.
        calls = 0;
        return go_by_way(2, f_by_way, 1, g, deleps, 1e-5, points);
    }
};

TEST(BoundaryValues, FirstMeshesMayBeTooCoarse)
{
    for (const double rate : {10, 30, 100}) {
        SCOPED_TRACE(rate);
        Reaction::rate = rate;
        const Mesh mesh = Reaction::solve(1e-5);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
        EXPECT_LE(mesh.error(0, Reaction::solution), 1e-5);
    }
    // y' = 2 y, where intervals of length 1 make a singular matrix
    const auto F = [](Integer, double, double f[], Xel_Comm*) {
        // Two equations, y0' = 2 y0 and y1' = y0 - y1, with y0 given at the start and y1 at the
        // end. Four points on (0, 3) are 1 apart. By the trapezoidal rule (1 - h) y0(next) = (1 +
        // h) y0, and h = 1 removes the new value.
        f[0] = 2;
        f[2] = 1;
        f[3] = -1;
    };
    double c[] = {1, 0, 0, 0}, d[] = {0, 0, 0, 1}, gam[] = {1, 0};
    Mesh growth(2, 500, 0);
    d02gbc(2, F, nullptr, 0, 3, c, d, gam, growth.mnp, &growth.np, growth.x.data(), growth.y.data(), 1e-3, nullptr,
           &growth.fail);
    EXPECT_EQ(growth.fail.code, XE_NOERROR) << growth.fail.message;
    EXPECT_LE(growth.error(0, [](double x) { return std::exp(2 * x); }), 1e-3);
}

// The flow along a plate, f''' + f f'' = 0 (H. Blasius, 1908): from the plain approximation, few points lead to it.
TEST(BoundaryValues, FirstMeshesMayBeTooFine)
{
    const auto f = [](Integer, double, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        yp[1] = y[2];
        yp[2] = -y[0] * y[2];
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        // Two conditions at the start and one at the end, the slope 1 far away from the plate,
        // where x = 10 stands for infinity.
        bc[0] = ya[0];
        bc[1] = ya[1];
        bc[2] = yb[1] - 1.0;
    };
    for (const Integer points : {32, 300}) {
        Mesh mesh(3, 1000, points);
        mesh.x[points - 1] = 10.0;
        double no_way = 0.0;
        d02rac(3, &no_way, f, 2, 0, g, Xel_DefInitMesh, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-6,
               mesh.errest, nullptr, nullptr, nullptr, nullptr, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << points << mesh.fail.message;
        // The known value of f'' at the plate for this form of the equation. With the factor 0.5
        // of the later test it is 0.332057.
        EXPECT_NEAR(mesh.value(2, 0), 0.4696, 1e-5) << points;
    }
}

// A pendulum that is pushed for a hundredth of the time. Few points lead to a solution that knows nothing of it.
TEST(BoundaryValues, AllOfTheCallersPointsCount)
{
    const auto f = [](Integer, double t, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // The callers' 201 points are 0.005 apart, so about one of them, at 0.805, feels the push.
        // A mesh of 20 equal steps would pass over it.
        yp[1] = -100.0 * std::sin(y[0]) + (t > 0.8 && t < 0.81 ? 1000.0 : 0.0);
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[0];
        bc[1] = yb[0] - 1.0;
    };
    Mesh mesh(2, 1000, 201);
    mesh.x[200] = 1.0;
    double no_way = 0.0;
    d02rac(2, &no_way, f, 1, 0, g, Xel_DefInitMesh, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-3, mesh.errest,
           nullptr, nullptr, nullptr, nullptr, nullptr, &mesh.fail);
    EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
    const auto speed = [&](double t) {
        // The second unknown at the first mesh point that isn't before t, without interpolation.
        return mesh.value(1, std::lower_bound(mesh.x.begin(), mesh.x.begin() + mesh.np, t) - mesh.x.begin());
    };
    // A push of 1000 for 0.01 adds 10 to the speed. The pendulum's own force is at most 100, and
    // changes it by no more than 1 in that time, which is the margin.
    EXPECT_NEAR(speed(0.81) - speed(0.8), 10.0, 1.0);
}

// A shock: the first mesh fails after its equations have been corrected.
TEST(BoundaryValues, FinerMeshesBeginAfresh)
{
    static double width;
    const auto f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1] / width;
        // Together the two are width y'' = y y'. The solution falls from nearly 1 to nearly -1
        // around 0.5, over a few widths.
        yp[1] = y[0] * y[1] / width;
    };
    const auto solution = [](double x) { return std::tanh((0.5 - x) / (2 * width)); };
    for (const double w : {0.07, 0.08}) {
        width = w;
        const double u[] = {solution(0), solution(1), 0, 0};
        const Integer v[] = {0, 0, 1, 1};
        Mesh mesh(2, 2000, 0);
        d02gac(2, f, 0, 1, u, v, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-5, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
        EXPECT_LE(mesh.error(0, solution), 1e-5) << w;
    }
}

// Newton's method moves the corner to its place step by step.
TEST(BoundaryValues, SharpCornersTakeManySteps)
{
    // No guess is given, so Newton's method starts from y = 0, without the corner that the table's
    // problem of this kind supplies. The end values come from the solution, which is least at 0.7.
    const SecondOrderProblem corner{"corner", 0, 1, [](double, double, double p) { return (1 - p * p) / 0.006; },
                                    [](double x) { return 0.006 * std::log(std::cosh((x - 0.7) / 0.006)); }};
    for (const Integer points : {20, 40, 100}) {
        const Mesh mesh = solve(corner, 1e-5, points);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << points;
        EXPECT_LE(mesh.error(0, corner.solution), 1e-5) << points;
    }
}

TEST(BoundaryValues, TooMuchAccuracyLeavesAGoodSolution)
{
    for (const double rate : {10, 30, 100}) {
        SCOPED_TRACE(rate);
        Reaction::rate = rate;
        // Near 1 neighbouring doubles are about 2e-16 apart, so 1e-16 can't be reached. The error
        // code is expected, but the mesh must still hold a solution good to 1e-12.
        const Mesh mesh = Reaction::solve(1e-16);
        EXPECT_EQ(mesh.fail.code, XE_CONV_ROUNDOFF);
        EXPECT_LE(mesh.error(0, Reaction::solution), 1e-12);
    }
    // A steel beam on two supports: deflection, slope, moment and force, in metres and newtons. The rounding errors of
    // the moment are larger than the tolerance, and no finer mesh makes them smaller.
    static constexpr double stiffness = 4.08e6, length = 5, load = 5000;
    static long calls = 0;
    const auto F = [](Integer, double, double f[], Xel_Comm*) {
        ++calls;
        // Rows of four: f[1] makes the slope of the deflection the second unknown, f[6] bends the
        // beam by the moment over its stiffness, and f[11] makes the slope of the moment the
        // force. G adds the load to the last equation.
        f[1] = f[11] = 1;
        f[6] = -1 / stiffness;
    };
    const auto G = [](Integer, double, double g[], Xel_Comm*) { g[3] = -load; };
    double c[16] = {}, d[16] = {}, gam[4] = {};
    // The first two rows hold at the start, the others at the end: deflection (column 0) and
    // moment (column 2) are 0 at both supports.
    c[0] = c[6] = d[8] = d[14] = 1;
    Mesh beam(4, 1000, 0);
    d02gbc(4, F, G, 0, length, c, d, gam, beam.mnp, &beam.np, beam.x.data(), beam.y.data(), 1e-8, nullptr, &beam.fail);
    EXPECT_EQ(beam.fail.code, XE_CONV_ROUNDOFF);
    // The solver has to see early that rounding is the limit, instead of refining until the room
    // of 1000 points is used up.
    EXPECT_LT(calls, 1000);
    const auto deflection = [](double x) {
        // In the middle this gives about 0.00997, a centimetre, so 1e-8 is a millionth of it.
        return load * x / (24 * stiffness) * (std::pow(length, 3) - 2 * length * x * x + x * x * x);
    };
    EXPECT_LE(beam.error(0, deflection), 1e-8);
}

// There is another solution, which is below 0.
TEST(BoundaryValues, WaysKeepToTheirSolution)
{
    for (const bool late : {false, true})
        for (const Integer points : {4, 11, 40, 100}) {
            SCOPED_TRACE(testing::Message() << points << (late ? ", late" : ""));
            // Rate and begins_late are static and outlive a test, so they are set before each
            // solve, and begins_late is put back to false after the loop.
            Reaction::rate = late ? 10 : 3;
            Reaction::begins_late = late;
            const Mesh mesh = Reaction::solve_by_way(points, 0.1);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR);
            EXPECT_LE(mesh.error(0, Reaction::solution), 1e-5);
        }
    Reaction::begins_late = false;
    Reaction::rate = 30;
    EXPECT_LE(Reaction::solve_by_way(100, 0.01).error(0, Reaction::solution), 1e-5);
    // Counts the last solve only, with 100 points and a first step of 0.01 of the way: the steps
    // have to grow, or the cost would.
    EXPECT_LT(Reaction::calls, 500000);
}

// A fin in a room of 300 K, which cools by radiation. Another solution is far below 0.
TEST(BoundaryValues, WaysKeepWithinTheSizeOfTheSolution)
{
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // At eps = 0 the right-hand side is 0 and the fin has 1000 K throughout. At the full
        // parameter y'' is about 3e5 at the hot end, so the temperature drops steeply there.
        yp[1] = 3e-7 * eps * (std::pow(y[0], 4) - std::pow(300, 4));
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[0] - 1000;
        bc[1] = yb[1];
    };
    for (const double deleps : {0.1, 0.25, 0.5}) {
        SCOPED_TRACE(deleps);
        const Mesh mesh = go_by_way(2, f, 1, g, deleps, 1e-3);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR);
        EXPECT_NEAR(mesh.value(0, mesh.np - 1), 301.9817, 1e-2);
    }
}

// A slab of catalyst that gets hot inside, where it uses up nearly all: the way from a slow reaction to a fast one is
// steep at first.
TEST(BoundaryValues, WaysGoBackWhereNewtonsMethodFails)
{
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        // The modulus runs from 0.1 to 10, and its square from 0.01 to 100, so the reaction gets
        // 10000 times as strong along the way.
        const double modulus = 0.1 + 9.9 * eps;
        yp[0] = y[1];
        yp[1] = modulus * modulus * y[0] * std::exp(4 * (1 - y[0]));
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[1];
        bc[1] = yb[0] - 1;
    };
    // An antiderivative of y exp(4 (1 - y)): the derivative of its first factor cancels the 1/16
    // term. The slope is 0 at x = 0, so the difference between the two ends gives its square at x
    // = 1.
    const auto integral = [](double y) { return -(y / 4 + 1.0 / 16) * std::exp(4 * (1 - y)); };
    for (const Integer points : {51, 101, 201, 301}) {
        Mesh mesh(2, 1000, points);
        mesh.x[points - 1] = 1;
        double deleps = 0.1;
        d02rac(2, &deleps, f, 1, 0, g, Xel_DefInitMesh, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(), 1e-6,
               mesh.errest, nullptr, nullptr, nullptr, nullptr, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << points;
        // y'^2 / 2 is the integral of y'' by y.
        const double slope = 10 * std::sqrt(2 * (integral(1) - integral(mesh.value(0, 0))));
        EXPECT_NEAR(mesh.value(1, mesh.np - 1), slope, 1e-5) << points;
    }
}

// Reactors that ignite on the way, with less and more mixing. Their start has these temperatures by a shooting method,
// too.
TEST(BoundaryValues, WaysGetPastTheirTurn)
{
    static double flow;  // beside the mixing
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // At eps = 0 nothing reacts and y = 0 solves the problem. The exponential grows with y
        // while 1 - y shrinks, which lets the temperature jump up on the way.
        yp[1] = flow * y[1] - 0.1 * flow * eps * (1 - y[0]) * std::exp(10 * y[0] / (1 + 0.5 * y[0]));
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[1] - flow * ya[0];
        bc[1] = yb[1];
    };
    for (const auto& [its_flow, start] : {std::pair{2.0, 0.806529}, {1.0, 0.871898}})
        for (const Integer points : {5, 20, 80, 300})
            for (const double deleps : {0.1, 0.3, 0.5}) {
                // Has to be set before the solve, as both f and g read it.
                flow = its_flow;
                const Mesh mesh = go_by_way(2, f, 1, g, deleps, 1e-6, points);
                EXPECT_EQ(mesh.fail.code, XE_NOERROR) << flow << ' ' << points << ' ' << deleps;
                EXPECT_NEAR(mesh.value(0, 0), start, 2e-6) << flow << ' ' << points << ' ' << deleps;
            }
}

TEST(BoundaryValues, WayByEasierProblems)
{
    // Names are plain character pointers, so one side is made a std::string to compare the text
    // and not the addresses. The result is used unchecked: the entry must stay in the table under
    // this name.
    const auto solution =
        std::find_if(std::begin(xel::test::second_order_problems), std::end(xel::test::second_order_problems),
                     [](const SecondOrderProblem& p) { return p.name == std::string("near a fold"); })
            ->solution;
    for (const double deleps : {0.0, 0.1})
        for (const bool has_derivatives : {false, true}) {
            // Directly or by a way, with derivatives or without, the result must be the same one
            // of the two solutions, the smaller.
            const Mesh mesh = Exponential{3.5}.solve(deleps, has_derivatives);
            EXPECT_EQ(mesh.fail.code, XE_NOERROR) << deleps;
            EXPECT_LT(mesh.error(0, solution), 1e-5) << deleps;
        }
}

TEST(BoundaryValues, SolutionInAnyUnit)
{
    const Mesh usual = Exponential{3.0}.solve(0.0);
    for (const double unit : {1e-9, 1e-6, 1e6, 1e12}) {
        // Unit and tolerance are scaled together, so the solver faces the same problem in other
        // numbers, and the slope divided by the unit must agree with the usual one.
        const Mesh mesh = Exponential{3.0, false, false, unit}.solve(0.0, false, 1e-6 * unit);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << unit;
        EXPECT_NEAR(mesh.value(1, 0) / unit, usual.value(1, 0), 1e-5) << unit;
    }
}

// The boundary layer on a plate (H. Blasius), its thickness in metres: the third unknown is 1e11 times the first one.
TEST(BoundaryValues, UnknownsOfVeryDifferentUnits)
{
    static double length;
    const auto f = [](Integer, double, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        yp[1] = y[2];
        // With length L the solution is L F(x / L). So the first unknown grows with L, the second
        // stays near 1, and the third goes as 1 / L.
        yp[2] = -0.5 * y[0] * y[2] / (length * length);
    };
    const double u[] = {0, 0, 0, 1, 0, 0};
    // Known are the first unknown at the start and the second at both ends, three values for three
    // equations. The third unknown is only estimated.
    const Integer v[] = {0, 1, 0, 0, 1, 1};
    for (const double now : {1.0, 1e-3, 1e-6, 1e6}) {
        length = now;
        Mesh mesh(3, 2000, 0);
        // The tolerance follows the largest unknown, the third one: for a length of 1e-6 it is
        // about 3e5, and the tolerance becomes 1.
        d02gac(3, f, 0, 10 * length, u, v, 2000, &mesh.np, mesh.x.data(), mesh.y.data(),
               1e-6 * std::max(1.0, 1 / length), nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << length << mesh.fail.message;
        EXPECT_NEAR(mesh.value(2, 0) * length, 0.332057, 1e-5) << length;
    }
}

// Layers at both ends of a rod, approached from a smooth solution, with values in any unit.
TEST(BoundaryValues, WayInAnyUnit)
{
    static double unit;
    const auto f = [](Integer, double, double parameter, const double y[], double yp[], Xel_Comm*) {
        // The width shrinks by equal factors for equal steps of the parameter: 1 at the start,
        // 0.032 halfway, 0.001 at the end.
        const double width = std::pow(1e-3, parameter);
        yp[0] = y[1] / width;
        yp[1] = (y[0] * y[0] / unit - unit) / width;
    };
    const auto ends = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[0] - 0.2 * unit;
        bc[1] = yb[0] - 0.2 * unit;
    };
    for (const double now : {1.0, 1e-3, 1e-9, 1e8}) {
        unit = now;
        Mesh mesh(2, 3000, 17);
        for (int k = 0; k < 17; ++k) {
            mesh.x[k] = k / 16.0;
            // Starts near y = unit, the flat solution that the layers join. There is another at
            // -unit, to which the way mustn't lead.
            mesh.y[k] = 0.9 * unit;
        }
        double deleps = 0.1;
        d02rac(2, &deleps, f, 1, 0, ends, Xel_UserInitMesh, mesh.mnp, &mesh.np, mesh.x.data(), mesh.y.data(),
               1e-6 * unit, mesh.errest, nullptr, nullptr, nullptr, nullptr, nullptr, &mesh.fail);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << unit << mesh.fail.message;
        double inside = 0.0;
        for (Integer k = 0; k < mesh.np; ++k)
            if (std::fabs(mesh.x[k] - 0.5) < 0.3) inside = std::max(inside, std::fabs(mesh.value(0, k) / unit - 1.0));
        EXPECT_LT(inside, 1e-5) << unit;
    }
}

// A slab of catalyst that uses up nearly all: the first step is short, and the others mustn't stay so.
TEST(BoundaryValues, WaysAreAsShortInLargeUnits)
{
    static double unit;
    static int calls;
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        ++calls;
        yp[0] = y[1];
        // The product y |y| has the sign of y, so the equation keeps pulling towards 0 on both
        // sides. Division by unit makes it the same problem in any unit.
        yp[1] = 400 * eps * y[0] * std::fabs(y[0]) / unit;
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[1];
        bc[1] = yb[0] - unit;
    };
    for (const double now : {1.0, 1e3, 1e9}) {
        unit = now;
        calls = 0;
        const Mesh mesh = go_by_way(2, f, 1, g, 0.5, 1e-4 * unit);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << unit;
        // y'^2 / 2 is the integral of y'' by y.
        const double inside = mesh.value(0, 0) / unit;
        EXPECT_NEAR(mesh.value(1, mesh.np - 1) / unit, std::sqrt(800.0 / 3 * (1 - inside * inside * inside)), 1e-3);
        // Equal for all units: if steps were measured in absolute terms, a unit of 1e9 would make
        // them short and the count large.
        EXPECT_LT(calls, 10000) << unit;
    }
}

// A membrane that is soft at first, and then sags 1e5 times as far: only the first step has to be tiny.
TEST(BoundaryValues, WaysFromHugeSolutions)
{
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1];
        // At eps = 0 this is y'' = -1e5, with a height of 1e5 / 8 = 12500. At eps = 1 it is y |y|
        // - 1, whose solution is about 1/8 high.
        yp[1] = (eps * y[0] * std::fabs(y[0]) - 1) / std::pow(1e-5, 1 - eps);
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[0];
        bc[1] = yb[0];
    };
    for (const double deleps : {0.01, 0.1, 0.5}) {
        const Mesh mesh = go_by_way(2, f, 1, g, deleps, 1e-6);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << mesh.fail.message;
        // Searches only the first unknown, whose np values come first in y.
        const double most = *std::max_element(mesh.y.begin(), mesh.y.begin() + mesh.np);
        // y'^2 / 2 - y^3 / 3 + y stays the same along the solution. At the top the slope is 0, at
        // the start y is 0, and that gives the first slope.
        EXPECT_NEAR(mesh.value(1, 0), std::sqrt(2 * (most - most * most * most / 3)), 1e-5);
    }
}

// An oil film that a moving plate warms, and that thins by it: speed, stress, temperature and heat flow. Only by the
// warmth, which the first step from 0 doesn't show, does anything depend on the parameter.
TEST(BoundaryValues, WaysBeginWithAllOfTheEasySolution)
{
    constexpr double speed = 0.25;
    const auto f = [](Integer, double, double eps, const double y[], double yp[], Xel_Comm*) {
        yp[0] = y[1] * std::exp(0.5 * eps * y[2]);
        yp[1] = 0;
        yp[2] = -y[3];
        // Heat arises as stress times the slope of the speed. It uses yp[0], which therefore has
        // to be computed first.
        yp[3] = y[1] * yp[0];
    };
    const auto g = [](Integer, double, const double ya[], const double yb[], double bc[], Xel_Comm*) {
        bc[0] = ya[0];
        bc[1] = ya[2];
        bc[2] = yb[0] - speed;
        bc[3] = yb[2];
    };
    // The second tolerance is larger than the highest temperature, about 0.0078. A solution
    // without any warmth would lie within it, but not within the margin of the check below.
    for (const double tol : {1e-4, 0.02}) {
        const Mesh mesh = go_by_way(4, f, 2, g, 0.1, tol);
        EXPECT_EQ(mesh.fail.code, XE_NOERROR) << tol;
        // Without thinning the stress equals the speed, so the temperature's second derivative is
        // -speed^2 and its middle value speed^2 / 8. The oil gets so little warmer that the
        // thinning hardly shows.
        EXPECT_NEAR(mesh.value(2, mesh.np / 2), speed * speed / 8, 0.01 * speed * speed);
    }
}

TEST(BoundaryValues, WhatHasNoSolutionSaysWhy)
{
    const Integer beyond_fold = Exponential{5.0}.solve(0.0).fail.code;
    // Without a way the solver can't tell a missing solution from a mesh that is too coarse, so
    // either answer will do.
    EXPECT_TRUE(beyond_fold == XE_CONV_CONT || beyond_fold == XE_CONV_MESH) << beyond_fold;
    // On the way the product 5 eps passes the fold at about eps = 0.70, and no step leads further.
    EXPECT_EQ(Exponential{5.0}.solve(0.1).fail.code, XE_CONV_CONT);
    EXPECT_EQ((Exponential{1.0, true}.solve(0.0).fail.code), XE_CONV_CONT);
    EXPECT_EQ((Exponential{1.0, false, true}.solve(0.0).fail.code), XE_CONV_JACOBG);
    // With strength 0 nothing depends on eps, so there is no way to follow, and this has a code of
    // its own.
    EXPECT_EQ(Exponential{0.0}.solve(0.1).fail.code, XE_CONV_CONT_DEP);
    EXPECT_EQ(Exponential{3.5}.solve(0.0, true, 1e-13, 32).fail.code, XE_CONV_MESH);
}

}  // namespace
