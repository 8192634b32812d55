// How e04ugc deals with its options, with functions that go wrong, and with problems that have no solution.
#include <cstdio>
#include <cstring>
#include <sstream>

#include "nonlinear_problem.hpp"
#include "support/temporary_file.hpp"
#include "xel/g05.h"

namespace {

using xel::test::none;
using xel::test::NonlinearProblem;
using xel::test::Vector;

// x + y within the disk of radius root 2, and perhaps above a line.
struct Disk : NonlinearProblem {
    explicit Disk(bool linear_objective = false, Integer linear = 1) : NonlinearProblem(2, 1, linear)
    {
        for (Integer j = 0; j < 2; ++j) {
            add(0, j);
            add(1, j, 1);
            x[j] = 0.5;
        }
        bound_row(0, -none, 2);
        if (linear_objective) {
            iobj = 2;
        } else {
            objective = [](const double v[], double g[]) {
                g[0] = g[1] = 1;
                return v[0] + v[1];
            };
        }
        rows = [](const double v[], double c[], const Derivative& set) {
            c[0] = v[0] * v[0] + v[1] * v[1];
            set(0, 0, 2 * v[0]);
            set(0, 1, 2 * v[1]);
        };
    }
    // Both sides of the circle's row times a factor.
    void grade(double factor)
    {
        bu[2] *= factor;
        rows = [factor](const double v[], double c[], const Derivative& set) {
            c[0] = factor * (v[0] * v[0] + v[1] * v[1]);
            set(0, 0, factor * 2 * v[0]);
            set(0, 1, factor * 2 * v[1]);
        };
    }
};

TEST(SparseNonlinearSolver, DirectionAndMultipliers)
{
    for (const bool linear_objective : {false, true})
        for (const bool maximises : {false, true}) {
            SCOPED_TRACE(testing::Message() << linear_objective << maximises);
            Disk p(linear_objective);
            p.options.direction = maximises ? Xel_Maximize : Xel_Minimize;
            const double sign = maximises ? 1 : -1;
            ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f, 2 * sign, 1e-7);
            EXPECT_NEAR(p.x[0], sign, 1e-6);
            EXPECT_NEAR(p.x[2], 2, 1e-6);  // the row's value
            EXPECT_NEAR(p.options.lambda[2], 0.5 * sign, 1e-6);
        }
}

// The point nearest to 0 on x + y >= 1 with x y >= 0.1. The objective isn't asked on the way.
TEST(SparseNonlinearSolver, FeasiblePoint)
{
    Disk p;
    p.bound_row(0, 1, none);
    p.bound_row(1, 1.2, none);
    p.options.direction = Xel_FeasiblePoint;
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0] * p.x[0] + p.x[1] * p.x[1], 1, 1e-6);
    EXPECT_LE(p.options.nf, 4);

    NonlinearProblem far(2, 1, 0);  // x y >= 1, where the way to 0 ends there
    for (const Integer j : {0, 1}) far.add(0, j), far.x[j] = 1e5;
    far.bound_row(0, 1, none);
    far.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
        c[0] = v[0] * v[1];
        set(0, 0, v[1]);
        set(0, 1, v[0]);
    };
    far.options.direction = Xel_FeasiblePoint;
    ASSERT_EQ(far.solve(), XE_NOERROR) << far.message;
    EXPECT_GE(far.x[0] * far.x[1], 1 - 1e-7);

    NonlinearProblem curve(2, 2, 0);  // x y = 2 with y >= x^2, whose slopes begin far apart
    for (const Integer j : {0, 1}) curve.add(0, j), curve.add(1, j), curve.x[j] = 1e6;
    curve.bound_row(0, 2, 2);
    curve.bound_row(1, 0, none);
    curve.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
        c[0] = v[0] * v[1];
        set(0, 0, v[1]);
        set(0, 1, v[0]);
        c[1] = v[1] - v[0] * v[0];
        set(1, 0, -2 * v[0]);
        set(1, 1, 1);
    };
    curve.options.direction = Xel_FeasiblePoint;
    ASSERT_EQ(curve.solve(), XE_NOERROR) << curve.message;
    EXPECT_NEAR(curve.x[0] * curve.x[1], 2, 1e-6);
}

TEST(SparseNonlinearSolver, NoFeasiblePoint)
{
    Disk nonlinear;
    nonlinear.bound_row(1, 3, none);
    EXPECT_EQ(nonlinear.solve(), XE_NONLIN_NOT_FEASIBLE) << nonlinear.message;
    EXPECT_EQ(nonlinear.ninf, 1);
    EXPECT_NEAR(nonlinear.sinf, 2.5, 1e-6);  // at (1.5, 1.5)
    EXPECT_EQ(nonlinear.first_calls, 2);     // of both functions, however often the run begins anew

    Disk linear(false, 2);
    for (const Integer j : {0, 1}) linear.add(2, j, 1);
    linear.bound_row(1, 3, none);
    linear.bound_row(2, -none, 1);
    EXPECT_EQ(linear.solve(), XE_LIN_NOT_FEASIBLE) << linear.message;
    EXPECT_EQ(linear.options.nf, 0);
    EXPECT_NEAR(linear.sinf, 2, 1e-6);
    EXPECT_NEAR(linear.options.lambda[3], 1, 1e-9);  // of the sum, by the rows' bounds
    EXPECT_NEAR(linear.options.lambda[4], -1, 1e-9);

    Disk last;  // with x + y >= 2 only (1, 1) is left
    last.bound_row(1, 2, none);
    last.options.feas_exit = TRUE;
    const Integer code = last.solve();
    EXPECT_TRUE(code == XE_NOERROR || code == XE_NOT_REQUIRED_ACC) << last.message;
    EXPECT_NEAR(last.x[0], 1, 1e-3);

    Disk constant;  // a row that no variable changes
    for (const Integer j : {0, 1}) constant.bound(j, 0, none);
    constant.rows = [](const double[], double c[], const auto& set) {
        c[0] = 3;
        for (const Integer j : {0, 1}) set(0, j, 0);
    };
    EXPECT_EQ(constant.solve(), XE_NONLIN_NOT_FEASIBLE) << constant.message;
    EXPECT_NEAR(constant.f, 0, 1e-9);
}

// The room for superbasic variables is for those of the functions: (x - 3)^2 with x^2 + y >= 20, beside two others.
TEST(SparseNonlinearSolver, KeepsRoomForNonlinearVariables)
{
    NonlinearProblem p(4, 1, 1);
    p.nonlinear_columns = p.objective_columns = 1;
    p.x = {0, 5, 5, 0, 0, 0};
    for (Integer j = 0; j < 4; ++j) p.bound(j, 0, 100), p.add(1, j, 1);
    p.add(0, 0);
    p.add(0, 3, 1);
    p.bound_row(0, 20, none);
    p.objective = [](const double v[], double g[]) { return g[0] = 2 * (v[0] - 3), (v[0] - 3) * (v[0] - 3); };
    p.rows = [](const double v[], double c[], const auto& set) { c[0] = v[0] * v[0], set(0, 0, 2 * v[0]); };
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 3, 1e-6);
}

// Most x + y with y <= x^3, which soon leaves much room.
TEST(SparseNonlinearSolver, RowsFarWithinTheirBounds)
{
    NonlinearProblem p(2, 1, 1);
    p.iobj = 2;
    for (const Integer j : {0, 1}) p.add(0, j), p.add(1, j, 1), p.bound(j, 0, 1000);
    p.bound_row(0, -none, 0);
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[1] - v[0] * v[0] * v[0];
        set(0, 0, -3 * v[0] * v[0]);
        set(0, 1, 1);
    };
    p.options.direction = Xel_Maximize;
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 2000, 1e-6);
    EXPECT_LE(p.options.major_iter, 50);
}

// Two tins with the least sheet for their volumes, in metres and without derivatives. A row that is nearly on its bound
// tells how far to go.
TEST(SparseNonlinearSolver, TinsOfTheLeastSheet)
{
    constexpr double pi = std::numbers::pi;
    const double sets[][4] = {{0.026, 0.007, 1, 8}, {0.017, 0.004, 6, 6}, {0.012, 0.002, 6, 8}, {0.028, 0.001, 1, 8}};
    for (const auto& [first, second, first_price, second_price] : sets) {
        SCOPED_TRACE(first);
        const double volume[]{first, second}, price[]{first_price, second_price};
        NonlinearProblem p(6, 4, 1);  // radius, height and sheet of each
        p.iobj = 5;
        p.nonlinear_columns = 4;
        double least = 0.0;
        for (const Integer i : {0, 1}) {
            for (const Integer j : {i, 2 + i}) {
                for (const Integer row : {i, 2 + i}) p.add(row, j);
                p.bound(j, 1e-4, none);
                p.x[j] = 0.1;
            }
            p.add(2 + i, 4 + i, -1);
            p.add(4, 4 + i, price[i]);
            p.bound(4 + i, 0, none);
            p.bound_row(i, volume[i], volume[i]);
            p.bound_row(2 + i, -none, 0);
            least += 3 * price[i] * std::cbrt(2 * pi * volume[i] * volume[i]);
        }
        p.rows = [](const double v[], double c[], const auto&) {
            for (const Integer i : {0, 1}) {
                c[i] = pi * v[i] * v[i] * v[2 + i];
                c[2 + i] = 2 * pi * v[i] * (v[i] + v[2 + i]);
            }
        };
        p.options.con_deriv = FALSE;
        p.leaves_jacobian = [](Integer, Integer) { return true; };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, least, 1e-6);
    }
}

// One tin from a radius and a height that are the same. The first step would leave nothing of it, and from there no
// slope leads back to its volume.
TEST(SparseNonlinearSolver, TinWithoutRadius)
{
    constexpr double pi = std::numbers::pi;
    for (const double volume : {3.3e-4, 0.2, 10.0, 1e5})
        for (const double start : {0.01, 0.1, 1.0}) {
            SCOPED_TRACE(testing::Message() << volume << ' ' << start);
            NonlinearProblem p(2, 1, 0);
            for (const Integer j : {0, 1}) {
                p.add(0, j);
                p.bound(j, 0, none);
                p.x[j] = start;
            }
            p.bound_row(0, 0, none);
            p.objective = [](const double v[], double g[]) {
                g[0] = 2 * pi * (2 * v[0] + v[1]);
                g[1] = 2 * pi * v[0];
                return 2 * pi * v[0] * (v[0] + v[1]);
            };
            p.rows = [volume](const double v[], double c[], const auto& set) {
                c[0] = pi * v[0] * v[0] * v[1] - volume;
                set(0, 0, 2 * pi * v[0] * v[1]);
                set(0, 1, pi * v[0] * v[0]);
            };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f / (3 * std::cbrt(2 * pi * volume * volume)), 1, 1e-4);
            EXPECT_LE(p.options.major_iter, 100);
        }
}

// Functions with seven digits leave the best points beside the row by a rounding error. That is no reason to return one
// that takes half as much sheet again.
TEST(SparseNonlinearSolver, TinInSinglePrecision)
{
    constexpr float pi = std::numbers::pi_v<float>;
    for (const double volume : {64.0, 250.0, 500.0, 4000.0})
        for (const double start : {0.5, 1.0, 2.0, 5.0, 10.0}) {
            SCOPED_TRACE(testing::Message() << volume << ' ' << start);
            NonlinearProblem p(2, 1, 0);
            for (const Integer j : {0, 1}) {
                p.add(0, j);
                p.bound(j, 0, none);
                p.x[j] = start;
            }
            p.bound_row(0, volume, none);
            p.objective = [](const double v[], double g[]) {
                const float r = static_cast<float>(v[0]), h = static_cast<float>(v[1]);
                g[0] = 2 * pi * (2 * r + h);
                g[1] = 2 * pi * r;
                return 2 * pi * r * (r + h);
            };
            p.rows = [](const double v[], double c[], const auto& set) {
                const float r = static_cast<float>(v[0]), h = static_cast<float>(v[1]);
                c[0] = pi * r * r * h;
                set(0, 0, 2 * pi * r * h);
                set(0, 1, pi * r * r);
            };
            const Integer code = p.solve();
            EXPECT_TRUE(code == XE_NOERROR || code == XE_NO_IMPROVE || code == XE_NOT_REQUIRED_ACC) << p.message;
            EXPECT_NEAR(p.f / (3 * std::cbrt(2 * std::numbers::pi * volume * volume)), 1, 1e-5);
            EXPECT_NEAR(p.x[2] / volume, 1, 1e-5);
        }
}

// Where the least costs are near 0, a point that misses the row by last digits is lower by many times that. It replaces
// none within the row all the same.
TEST(SparseNonlinearSolver, CostsNear0InSinglePrecision)
{
    constexpr double most = 1e-3;
    for (const auto [a, b] : {std::array{1.7F, 3.7F}, {2.9F, 1.3F}}) {
        SCOPED_TRACE(a);
        const float least = a + 2 * b - std::sqrt(5 * static_cast<float>(most));
        NonlinearProblem p(2, 1, 0);
        for (const Integer j : {0, 1}) {
            p.add(0, j);
            p.x[j] = 1;
        }
        p.bound_row(0, -none, most);
        p.objective = [&](const double v[], double g[]) {
            g[0] = 1;
            g[1] = 2;
            return static_cast<float>(v[0]) + 2 * static_cast<float>(v[1]) - least;
        };
        p.rows = [&](const double v[], double c[], const auto& set) {
            const float dx = static_cast<float>(v[0]) - a, dy = static_cast<float>(v[1]) - b;
            c[0] = dx * dx + dy * dy;
            set(0, 0, 2 * dx);
            set(0, 1, 2 * dy);
        };
        p.solve();
        EXPECT_LE(p.x[2], most + 5e-8) << p.message;
        EXPECT_NEAR(p.f, 0, 1e-5);
    }
}

// Boxes with a square floor: the cheapest for a volume, and the largest from given sheet. From sizes that are far too
// large, steps lead to a floor without size. There no slope of the volume tells the way back.
TEST(SparseNonlinearSolver, BoxWithSquareFloor)
{
    for (const bool is_cheapest : {true, false})
        for (const bool is_estimated : {false, true}) {
            SCOPED_TRACE(testing::Message() << is_cheapest << is_estimated);
            NonlinearProblem p(2, 1, 0);
            for (const Integer j : {0, 1}) p.add(0, j), p.bound(j, 0, none), p.x[j] = 100;
            const auto volume = [](const double v[], double g[]) {
                g[0] = 2 * v[0] * v[1];
                g[1] = v[0] * v[0];
                return v[0] * v[0] * v[1];
            };
            const auto sheet = [](const double v[], double g[]) {
                g[0] = 4 * v[0] + 8 * v[1];
                g[1] = 8 * v[0];
                return 2 * v[0] * (v[0] + 4 * v[1]);
            };
            if (is_cheapest) p.objective = sheet, p.bound_row(0, 500, none);
            else p.objective = volume, p.bound_row(0, 0, 96), p.options.direction = Xel_Maximize;
            p.rows = [=](const double v[], double c[], const auto& set) {
                double g[2];
                c[0] = is_cheapest ? volume(v, g) : sheet(v, g);
                for (const Integer j : {0, 1}) set(0, j, g[j]);
            };
            p.options.obj_deriv = p.options.con_deriv = !is_estimated;
            p.leaves_gradient = [=](Integer) { return is_estimated; };
            p.leaves_jacobian = [=](Integer, Integer) { return is_estimated; };
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f, is_cheapest ? 600 : 32, 1e-5);
        }
}

// The largest again, where a row of costs, all of them 0, makes a floor without size no better.
TEST(SparseNonlinearSolver, BoxWithoutCosts)
{
    NonlinearProblem p(2, 1, 1);
    p.iobj = 2;
    for (const Integer j : {0, 1}) p.add(0, j), p.bound(j, 0, none), p.x[j] = 10;
    p.bound_row(0, 0, 96);
    p.options.direction = Xel_Maximize;
    p.objective = [](const double v[], double g[]) {
        g[0] = 2 * v[0] * v[1];
        g[1] = v[0] * v[0];
        return v[0] * v[0] * v[1];
    };
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = 2 * v[0] * (v[0] + 4 * v[1]);
        set(0, 0, 4 * v[0] + 8 * v[1]);
        set(0, 1, 8 * v[0]);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 32, 1e-5);
}

// The largest x y with x^3 + 3 y^3 <= 10, where x and y are counted in thousands. Of the points that hold the row, the
// one nearest to 0 has no slope.
TEST(SparseNonlinearSolver, LargestProductFromFarAway)
{
    NonlinearProblem p(2, 1, 0);
    for (const Integer j : {0, 1}) p.add(0, j), p.bound(j, 0, none), p.x[j] = 0.1;
    p.bound_row(0, -none, 10);
    p.options.direction = Xel_Maximize;
    p.objective = [](const double v[], double g[]) {
        g[0] = 1e6 * v[1];
        g[1] = 1e6 * v[0];
        return g[0] * v[0];
    };
    p.rows = [](const double v[], double c[], const auto& set) {
        const double x = 1e3 * v[0], y = 1e3 * v[1];
        c[0] = x * x * x + 3 * y * y * y;
        set(0, 0, 3e3 * x * x);
        set(0, 1, 9e3 * y * y);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, std::cbrt(25.0 / 3), 1e-5);
}

// Two boxes, the first of which has no room for its volume: that is told however the first way ends.
TEST(SparseNonlinearSolver, BoxWithoutRoom)
{
    NonlinearProblem p(4, 2, 0);
    for (Integer j = 0; j < 4; ++j) p.add(j / 2, j), p.bound(j, 0, j < 2 ? 1 : none), p.x[j] = j < 2 ? 1 : 10;
    p.bound_row(0, 50, none);
    p.bound_row(1, 500, none);
    p.objective = [](const double v[], double g[]) {
        g[0] = 2 * v[0] + v[1];
        g[1] = v[0];
        g[2] = 10 * (2 * v[2] + v[3]);
        g[3] = 10 * v[2];
        return v[0] * (v[0] + v[1]) + 10 * v[2] * (v[2] + v[3]);
    };
    p.rows = [](const double v[], double c[], const auto& set) {
        for (const Integer i : {0, 1}) {
            const double side = v[2 * i], height = v[2 * i + 1];
            c[i] = side * side * height;
            set(i, 2 * i, 2 * side * height);
            set(i, 2 * i + 1, side * side);
        }
    };
    EXPECT_EQ(p.solve(), XE_NONLIN_NOT_FEASIBLE) << p.message;
}

// The smallest circle around five places, in centimetres. The first way there only creeps.
TEST(SparseNonlinearSolver, SmallestCircle)
{
    constexpr double place[][2] = {{100, 200}, {900, 200}, {500, 500}, {300, 400}, {700, 50}};
    NonlinearProblem p(3, 5, 0);  // its centre and radius
    p.objective = [](const double v[], double g[]) { return g[0] = g[1] = 0, g[2] = 1, v[2]; };
    p.x = {1, 1, 1, 0, 0, 0, 0, 0};
    p.bound(2, 0, none);
    for (Integer i = 0; i < 5; ++i) {
        for (Integer j = 0; j < 3; ++j) p.add(i, j);
        p.bound_row(i, 0, none);
    }
    p.rows = [&](const double v[], double c[], const auto& set) {
        for (Integer i = 0; i < 5; ++i) {
            const double x = v[0] - place[i][0], y = v[1] - place[i][1];
            c[i] = v[2] * v[2] - x * x - y * y;
            set(i, 0, -2 * x);
            set(i, 1, -2 * y);
            set(i, 2, 2 * v[2]);
        }
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 400, 1e-4);
}

// Beyond 30 nothing is left of a hill at 0, nor of its slope: no success.
TEST(SparseNonlinearSolver, EndWithoutSlope)
{
    NonlinearProblem p(1, 1, 0);
    p.add(0, 0);
    p.bound_row(0, 900, none);
    p.x[0] = 1;
    p.options.direction = Xel_Maximize;
    p.objective = [](const double v[], double g[]) {
        const double height = std::exp(-v[0] * v[0]);
        g[0] = -2 * v[0] * height;
        return height;
    };
    p.rows = [](const double v[], double c[], const auto& set) { c[0] = v[0] * v[0], set(0, 0, 2 * v[0]); };
    EXPECT_EQ(p.solve(), XE_NO_IMPROVE) << p.message;
}

// Large costs within a circle. While violations are cheap at first, the run learns how the row bends.
TEST(SparseNonlinearSolver, CostsWithinACircle)
{
    NonlinearProblem p(2, 1, 1);
    p.iobj = 2;
    p.columns = {{{0, 0}, {1, -1e5}}, {{0, 0}, {1, 3e5}}};
    p.x = {2, 2, 0, 0};
    p.bound_row(0, -none, 10);
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[0] * v[0] + v[1] * v[1] - 3 * v[0] + 3 * v[1];
        set(0, 0, 2 * v[0] - 3);
        set(0, 1, 2 * v[1] + 3);
    };
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, -6e5 - std::sqrt(1e11 * 14.5), 1);
}

// Neither does a row in small units look impossible to meet, nor its multiplier too large.
TEST(SparseNonlinearSolver, UnitsOfRows)
{
    for (const double factor : {1e-6, 1e-3, 1e3, 1e8}) {
        SCOPED_TRACE(factor);
        Disk p;
        p.grade(factor);
        ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, -2, 1e-2);
    }
    Disk costly(true);
    for (auto& column : costly.columns) column[1].value = 1e9;
    ASSERT_EQ(costly.solve(), XE_NOERROR) << costly.message;
    EXPECT_NEAR(costly.f, -2e9, 100);
}

// Where x is large in its units, steps begin far too short. Bending down, the objective doesn't tell how long they may
// be.
TEST(SparseNonlinearSolver, UnitsOfVariables)
{
    for (const double unit : {1.0, 1e3, 1e4, 1e7})
        for (const Integer nonlinear : {0, 1}) {
            SCOPED_TRACE(testing::Message() << unit << ' ' << nonlinear);
            NonlinearProblem p(3, nonlinear, 1);
            for (Integer j = 0; j < 3; ++j) {
                p.bound(j, -5 * unit, 5 * unit);
                p.x[j] = 0.3 * (j + 1) * unit;
                p.add(nonlinear, j, 0.3 + 0.4 * j);
                if (nonlinear > 0) p.add(0, j);
            }
            p.bound_row(nonlinear, 0.5 * unit, unit);
            p.objective = [unit](const double v[], double g[]) {
                double sum = 0;
                for (Integer j = 0; j < 3; ++j) {
                    const double t = v[j] / unit - 0.2 * j;
                    sum += t * t * (0.1 * t * t - 1);
                    g[j] = t * (0.4 * t * t - 2) / unit;
                }
                return sum;
            };
            if (nonlinear > 0) {
                p.bound_row(0, -none, 8);
                p.rows = [unit](const double v[], double c[], const NonlinearProblem::Derivative& set) {
                    c[0] = 0;
                    for (Integer j = 0; j < 3; ++j) {
                        c[0] += v[j] / unit * v[j] / unit;
                        set(0, j, 2 * v[j] / unit / unit);
                    }
                };
            }
            EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_LT(p.optimality_error(), 1e-6);
            EXPECT_LE(p.options.major_iter, 50);
        }
}

// A pressure beside a share: each in a unit of its own, wherever they begin.
TEST(SparseNonlinearSolver, MixedUnits)
{
    for (const double unit : {1.0, 1e3, 1e5, 1e8})
        for (const double start : {0.1, 0.5, 3.0}) {
            SCOPED_TRACE(testing::Message() << unit << ' ' << start);
            Disk p;
            p.columns[0][1].value = 1 / unit;
            p.x[0] = start * unit;
            p.x[1] = start;
            p.objective = [unit](const double v[], double g[]) {
                g[0] = 1 / unit;
                g[1] = 1;
                return v[0] / unit + v[1];
            };
            p.rows = [unit](const double v[], double c[], const NonlinearProblem::Derivative& set) {
                c[0] = v[0] / unit * v[0] / unit + v[1] * v[1];
                set(0, 0, 2 * v[0] / unit / unit);
                set(0, 1, 2 * v[1]);
            };
            ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.f, -2, 1e-5);
            EXPECT_NEAR(p.x[1], -1, 1e-3);
        }
}

// What stands for derivatives needs no values, and steps may be longer than bounds of x can be.
TEST(SparseNonlinearSolver, ArraysAsTheCallerLeavesThem)
{
    Disk p;
    for (auto& column : p.columns) column[0].value = NAN;
    p.options.inf_bound = 5;
    for (const Integer j : {0, 1}) p.bound(j, -4, 4), p.x[j] = 4;
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, -2, 1e-7);
}

// x^2 = 4. At 0 no derivative tells the way, but it does at 1.
TEST(SparseNonlinearSolver, StartWithoutSlope)
{
    for (const double start : {0.0, 0.001}) {
        NonlinearProblem p(1, 1, 0);
        p.add(0, 0);
        p.bound_row(0, 4, 4);
        p.x[0] = start;
        p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            c[0] = v[0] * v[0];
            set(0, 0, 2 * v[0]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], 2, 1e-7);
    }
}

// 2 x + 5 y <= 20 leaves x = y = 0 where it is, though neither the root of x y nor its logarithm has a finite slope.
TEST(SparseNonlinearSolver, LeavesAStartWithoutFiniteSlope)
{
    for (const bool is_root : {false, true}) {
        NonlinearProblem p(2, 0, 1);
        for (const Integer j : {0, 1}) p.add(0, j, j == 0 ? 2 : 5), p.bound(j, 0, none);
        p.bound_row(0, -none, 20);
        p.options.direction = Xel_Maximize;
        p.objective = [=](const double v[], double g[]) {
            const double product = v[0] * v[1], f = is_root ? std::sqrt(product) : std::log(product);
            for (const Integer j : {0, 1}) g[j] = is_root ? v[1 - j] / (2 * f) : 1 / v[j];
            return f;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], 5, 1e-5);
    }

    NonlinearProblem row(2, 1, 1);  // least x + y with a root of x y that is at least 3
    row.iobj = 2;
    for (const Integer j : {0, 1}) row.add(0, j), row.add(1, j, 1), row.bound(j, 0, none);
    row.bound_row(0, 3, none);
    row.rows = [](const double v[], double c[], const auto& set) {
        c[0] = std::sqrt(v[0] * v[1]);
        for (const Integer j : {0, 1}) set(0, j, v[1 - j] / (2 * c[0]));
    };
    EXPECT_EQ(row.solve(), XE_NOERROR) << row.message;
    EXPECT_NEAR(row.f, 6, 1e-5);
}

// Costs that grow like a root are least for none, where their slope is infinite. Near 0.6 there is another minimum.
TEST(SparseNonlinearSolver, ReturnsToAStartFromWhichFOnlyRises)
{
    for (const bool has_row : {false, true}) {
        NonlinearProblem p(1, has_row, !has_row);
        p.bound(0, 0, none);
        p.add(0, 0, 1);
        p.bound_row(0, -none, 4);
        p.objective = [](const double v[], double g[]) {
            g[0] = 0.6 / std::sqrt(v[0]) + 2 * (v[0] - 1);
            return 1.2 * std::sqrt(v[0]) + (v[0] - 1) * (v[0] - 1);
        };
        p.rows = [](const double v[], double c[], const auto& set) {
            c[0] = v[0] * v[0];
            set(0, 0, 2 * v[0]);
        };
        EXPECT_EQ(p.solve(), XE_CANNOT_CALCULATE) << p.message;
        EXPECT_EQ(p.x[0], 0);
        EXPECT_EQ(p.f, 1);
    }

    for (const double fixed : {0, 1}) {  // x comes back to 0 from the other start
        NonlinearProblem p(2, 0, 1);
        for (const Integer j : {0, 1}) p.add(0, j, 1), p.bound(j, 0, none);
        p.bound(0, fixed, fixed);
        p.bound_row(0, -none, 4);
        p.x = {fixed, 0, 0};
        p.objective = [](const double v[], double g[]) {
            for (const Integer j : {0, 1}) g[j] = 0.5 / std::sqrt(v[j]);
            return std::sqrt(v[0]) + std::sqrt(v[1]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_EQ(p.x[1], 0);
        EXPECT_EQ(p.f, fixed);
    }
}

// 10 root x + 14 root y with x + y = 50, alone, with 10 root z where z is fixed at 0, and with 50 - x and 50 - y.
TEST(SparseNonlinearSolver, CostsWithInfiniteSlopesOnBounds)
{
    struct {
        Integer n;
        bool is_mirrored, supplies;
    } const cases[] = {{2, false, true}, {2, true, true}, {3, false, true}, {3, false, false}};
    for (const auto& [n, is_mirrored, supplies] : cases) {
        SCOPED_TRACE(testing::Message() << n << is_mirrored << supplies);
        NonlinearProblem p(n, 0, 1);
        for (Integer j = 0; j < n; ++j) p.add(0, j, 1), p.bound(j, is_mirrored ? -none : 0, is_mirrored ? 50 : none);
        if (n > 2) p.bound(2, 0, 0);
        p.bound_row(0, 50, 50);
        p.x[0] = 26, p.x[1] = 24;
        p.objective = [n, is_mirrored](const double v[], double g[]) {
            double f = 0;
            for (Integer j = 0; j < n; ++j) {
                const double root = std::sqrt(is_mirrored ? 50 - v[j] : v[j]), price = j == 1 ? 14 : 10;
                f += price * root;
                g[j] = (is_mirrored ? -0.5 : 0.5) * price / root;
            }
            return f;
        };
        p.leaves_gradient = [supplies](Integer) { return !supplies; };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 10 * std::sqrt(50.0), 1e-6);
    }
}

// A hundred trips by routes of 0, 1 and 17 minutes: x log x falls from 0 with an infinite slope, so that some take even
// the longest one.
TEST(SparseNonlinearSolver, TracesBesideInfiniteSlopes)
{
    const Vector minutes{0, 1, 17};
    NonlinearProblem p(3, 0, 1);
    for (Integer j = 0; j < 3; ++j) p.add(0, j, 1), p.bound(j, 0, none);
    p.bound_row(0, 100, 100);
    p.objective = [&](const double v[], double g[]) {
        double f = 0;
        for (Integer j = 0; j < 3; ++j) {
            g[j] = std::log(v[j]) + minutes[j];
            f += v[j] > 0 ? v[j] * (g[j] - 1) : 0;
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    for (Integer j = 0; j < 3; ++j) EXPECT_NEAR(p.x[j] / (100 / (1 + std::exp(-1)) * std::exp(-minutes[j])), 1, 0.01);
}

// Trips between twelve zones, where nobody goes within one: from zeros all slopes are infinite, which one call mends.
TEST(SparseNonlinearSolver, ManyInfiniteSlopes)
{
    constexpr Integer zones = 12, all = zones * zones;
    const auto minutes = [](Integer k) { return std::fabs(k / zones - k % zones); };
    NonlinearProblem p(all, 0, 2 * zones);
    for (Integer k = 0; k < all; ++k) {
        p.add(k / zones, k, 1), p.add(zones + k % zones, k, 1);
        p.bound(k, 0, minutes(k) > 0 ? none : 0);
    }
    for (Integer i = 0; i < 2 * zones; ++i) p.bound_row(i, 100, 100);
    p.objective = [&](const double v[], double g[]) {
        double f = 0;
        for (Integer k = 0; k < all; ++k) {
            if (v[k] < 0 || (v[k] > 0 && minutes(k) == 0)) return double{NAN};
            g[k] = std::log(v[k]) + 0.3 * minutes(k);
            f += v[k] > 0 ? v[k] * (g[k] - 1) : 0;
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_LT(p.options.nf, 2 * all);
    // Of four cells at the corners of a rectangle, products depend on the minutes alone.
    const auto trips = [&](Integer from, Integer to) { return p.x[zones * from + to]; };
    EXPECT_NEAR(std::log(trips(1, 5) * trips(2, 9) / trips(1, 9) / trips(2, 5)), 0, 1e-3);
    EXPECT_NEAR(std::log(trips(1, 2) * trips(5, 4) / trips(1, 4) / trips(5, 2)), 0.3 * 4, 1e-3);
}

// A budget for four goods of which a household wants very different amounts, from next to none: a_i x_i^r. Beside 0 the
// slope of a good that it hardly wants is as steep as those of the others, but not for long.
TEST(SparseNonlinearSolver, GoodsThatAreHardlyWanted)
{
    int found = 0;
    for (int sample = 0; sample < 200; ++sample) {
        const auto between = [=](double low, double high, int k) {
            const double digits = 1e4 * std::sin(sample + 0.1 * k);
            return low + (high - low) * (digits - std::floor(digits));
        };
        const double r = between(0.2, 0.8, 0), budget = between(100, 5000, 1);
        NonlinearProblem p(4, 0, 1);
        p.bound_row(0, -none, budget);
        Vector wish(4), best(4);
        double costs = 0;
        for (Integer j = 0; j < 4; ++j) {
            const double price = between(0.5, 40, 2 + j);
            wish[j] = std::pow(10, between(-3, 0, 6 + j));
            best[j] = std::pow(wish[j] / price, 1 / (1 - r));
            costs += price * best[j];
            p.add(0, j, price), p.bound(j, 0, none), p.x[j] = 1e-6;
        }
        p.objective = [&](const double v[], double g[]) {
            double f = 0;
            for (Integer j = 0; j < 4; ++j) {
                f -= wish[j] * std::pow(v[j], r);
                g[j] = -r * wish[j] * std::pow(v[j], r - 1);
            }
            return f;
        };
        double f = 0;
        for (Integer j = 0; j < 4; ++j) f -= wish[j] * std::pow(best[j] / costs * budget, r);
        found += p.solve() == XE_NOERROR && p.f < f * (1 - 1e-5);
    }
    EXPECT_GE(found, 190);
}

// 9 root (x - 1) + 7 root (y - 1) with x + y = 30, in float: right beside 1 there is only 1, so that the slope is
// infinite there as well.
TEST(SparseNonlinearSolver, InfiniteSlopesInSinglePrecision)
{
    NonlinearProblem p(2, 0, 1);
    for (Integer j = 0; j < 2; ++j) p.add(0, j, 1), p.bound(j, 1, none);
    p.bound_row(0, 30, 30);
    p.x[0] = 16, p.x[1] = 14;
    p.options.f_prec = 1e-7;
    p.objective = [](const double v[], double g[]) {
        float f = 0;
        for (Integer j = 0; j < 2; ++j) {
            const float root = std::sqrt(static_cast<float>(v[j]) - 1), price = j == 0 ? 9 : 7;
            f += price * root;
            g[j] = price / (2 * root);
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_LT(p.options.nf, 1000);
    EXPECT_EQ(std::min(p.x[0], p.x[1]), 1);
}

// 20 root x + 8 root y + 5 root z where x + y + z = 30 and x^2 + y^2 + z^2 <= 540. The first step leads to y = 0, where
// the least costs are 81, but with x = 0 they are 46. That another route is closed changes nothing.
TEST(SparseNonlinearSolver, ShorterStepsLeadToCheaperPlans)
{
    for (const Integer n : {3, 4}) {
        SCOPED_TRACE(n);
        NonlinearProblem p(n, 1, 1);
        for (Integer j = 0; j < n; ++j) p.add(0, j), p.add(1, j, 1), p.bound(j, 0, j < 3 ? none : 0);
        p.bound_row(0, -none, 540);
        p.bound_row(1, 30, 30);
        p.x[0] = 23, p.x[1] = 4, p.x[2] = 3;
        p.objective = [n](const double v[], double g[]) {
            const double price[] = {20, 8, 5, 1};
            double f = 0;
            for (Integer j = 0; j < n; ++j) f += price[j] * std::sqrt(v[j]), g[j] = price[j] / 2 / std::sqrt(v[j]);
            return f;
        };
        p.rows = [n](const double v[], double c[], const auto& set) {
            c[0] = 0;
            for (Integer j = 0; j < n; ++j) c[0] += v[j] * v[j], set(0, j, 2 * v[j]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_EQ(p.x[0], 0);
        EXPECT_NEAR(p.x[1], 15 - std::sqrt(45.0), 1e-5);
    }
}

// y^2 + r(x) with r(x) + y >= 1, where x is fixed at the end of a root: its slope is infinite there, and beside it may
// be no value. Neither matters to y.
TEST(SparseNonlinearSolver, FixedAtTheEndOfARoot)
{
    for (const double end : {0, 5})
        for (const bool supplies : {true, false})
            for (const Xel_GradCheck check : {Xel_SimpleCheck, Xel_CheckObjCon})
                for (const Integer curved : {1, 2}) {
                    SCOPED_TRACE(testing::Message() << end << supplies << check << curved);
                    const auto root = [end](double x) { return std::sqrt(end > 0 ? end - x : x); };
                    const auto slope = [=](double x) { return (end > 0 ? -0.5 : 0.5) / root(x); };
                    NonlinearProblem p(2, 1, 0);
                    p.add(0, 0), p.add(0, 1, 1);
                    p.bound(0, end, end), p.bound_row(0, 1, none);
                    p.nonlinear_columns = curved;
                    p.x[0] = end;
                    p.objective = [=](const double v[], double g[]) {
                        g[0] = slope(v[0]), g[1] = 2 * v[1];
                        return v[1] * v[1] + root(v[0]);
                    };
                    p.rows = [=](const double v[], double c[], const auto& set) {
                        c[0] = root(v[0]) + (curved > 1 ? v[1] : 0);
                        set(0, 0, slope(v[0]));
                        if (curved > 1) set(0, 1, 1);
                    };
                    p.leaves_gradient = [=](Integer) { return !supplies; };
                    p.leaves_jacobian = [=](Integer, Integer) { return !supplies; };
                    p.options.obj_deriv = p.options.con_deriv = supplies;
                    p.options.verify_grad = check;
                    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
                    EXPECT_NEAR(p.f, 1, 1e-6);
                }
}

// A reservoir, empty at first, gets 0, 43 and 31 in three months. What it releases is worth 7 x^0.2 + y^0.2 + z^0.2,
// and the rest is stored. The rows hold x at 0, where its slope would hide what storing gains.
TEST(SparseNonlinearSolver, HeldAtTheEndOfARoot)
{
    const double inflow[] = {0, 43, 31};
    NonlinearProblem p(6, 0, 3);
    p.objective_columns = 3;
    for (Integer t = 0; t < 3; ++t) {
        p.add(t, t, 1), p.add(t, 3 + t, 1);
        if (t > 0) p.add(t, 2 + t, -1);
        p.bound(t, 0, none), p.bound(3 + t, 0, none);
        p.bound_row(t, inflow[t], inflow[t]);
        p.x[t] = inflow[t];
    }
    p.objective = [](const double v[], double g[]) {
        double f = 0;
        for (Integer t = 0; t < 3; ++t) {
            const double worth = t == 0 ? 7 : 1;
            f -= worth * std::pow(v[t], 0.2);
            g[t] = -0.2 * worth * std::pow(v[t], -0.8);
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_EQ(p.x[0], 0);
    for (const Integer t : {1, 2}) EXPECT_NEAR(p.x[t], 37, 0.01);
}

// 500 x - root x + (y - 3)^2 is least at x = 1e-6: the slope of the root further away would hide that.
TEST(SparseNonlinearSolver, MinimumNextToTheEndOfARoot)
{
    NonlinearProblem p(2, 0, 1);
    for (Integer j = 0; j < 2; ++j) p.add(0, j, 1), p.bound(j, 0, none);
    p.bound_row(0, -none, 10);
    p.objective = [](const double v[], double g[]) {
        g[0] = 500 - 0.5 / std::sqrt(v[0]), g[1] = 2 * (v[1] - 3);
        return 500 * v[0] - std::sqrt(v[0]) + (v[1] - 3) * (v[1] - 3);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 1e-6, 1e-9);
}

// x^2 where the caller says by its slope that no x below 2 is possible.
TEST(SparseNonlinearSolver, SlopesThatForbidPoints)
{
    NonlinearProblem p(1, 0, 1);
    p.add(0, 0, 1);
    p.x[0] = 5;
    p.objective = [](const double v[], double g[]) {
        g[0] = v[0] < 2 ? NAN : 2 * v[0];
        return v[0] * v[0];
    };
    EXPECT_NE(p.solve(), XE_NOERROR);
    EXPECT_GE(p.x[0], 2);
    EXPECT_NEAR(p.x[0], 2, 1e-3);
}

// On 8 x + 14 y + 7 z = 56 the way from (1, 1, 1) ends on the y axis, 4 from 0. The other axes are met farther out.
TEST(SparseNonlinearSolver, FindsTheWayOutOfASphere)
{
    NonlinearProblem p(3, 1, 1);
    for (Integer j = 0; j < 3; ++j) p.bound(j, 0, none), p.x[j] = 1;
    p.columns = {{{0, 0}, {1, 8}}, {{0, 0}, {1, 14}}, {{0, 0}, {1, 7}}};
    p.bound_row(0, 25, none);
    p.bound_row(1, 56, 56);
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[0] * v[0] + v[1] * v[1] + v[2] * v[2];
        for (Integer j = 0; j < 3; ++j) set(0, j, 2 * v[j]);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_GE(p.x[3], 25 - 1e-6);
}

// Links of 2 and 1 that reach (1, 2), where the way begins anew: nothing is minimised, so that no end is worse.
TEST(SparseNonlinearSolver, AnglesOfAnArm)
{
    NonlinearProblem p(2, 2, 0);
    for (const Integer j : {0, 1}) p.add(0, j), p.add(1, j), p.bound(j, -3.2, 3.2), p.x[j] = -2;
    p.bound_row(0, 1, 1);
    p.bound_row(1, 2, 2);
    p.rows = [](const double v[], double c[], const auto& set) {
        const double x = std::cos(v[0] + v[1]), y = std::sin(v[0] + v[1]);
        c[0] = 2 * std::cos(v[0]) + x;
        c[1] = 2 * std::sin(v[0]) + y;
        set(0, 0, -c[1]), set(0, 1, -y);
        set(1, 0, c[0]), set(1, 1, x);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(std::fabs(p.x[1]), std::acos(0.0), 1e-6);
}

// x^2 + y^2 has risen where costs of -2 each take all of its slope away.
TEST(SparseNonlinearSolver, CostsThatCancelASlope)
{
    NonlinearProblem p(2, 0, 1);
    p.iobj = 1;
    for (const Integer j : {0, 1}) p.add(0, j, -2);
    p.objective = [](const double v[], double g[]) {
        for (const Integer j : {0, 1}) g[j] = 2 * v[j];
        return v[0] * v[0] + v[1] * v[1];
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, -2, 1e-9);
}

// The nearest point on x + y + z = 12 is a corner where x y z has no slope. That is its minimum, but not its maximum.
TEST(SparseNonlinearSolver, StaysInACornerOnlyForAnOptimum)
{
    for (const bool maximises : {false, true}) {
        NonlinearProblem p(3, 0, 1);
        for (Integer j = 0; j < 3; ++j) p.add(0, j, 1), p.bound(j, 0, none);
        p.bound_row(0, 12, 12);
        p.objective = [](const double v[], double g[]) {
            for (Integer j = 0; j < 3; ++j) g[j] = v[(j + 1) % 3] * v[(j + 2) % 3];
            return v[0] * g[0];
        };
        p.options.direction = maximises ? Xel_Maximize : Xel_Minimize;
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, maximises ? 64 : 0, 1e-6);
    }
}

// 100 to be spent in 40 years, and no interest. What is left of it each year is linear: the rows hold as soon as that has
// moved, with nothing spent.
TEST(SparseNonlinearSolver, SpendsSavingsOverTime)
{
    constexpr Integer years = 40;
    NonlinearProblem p(2 * years, 0, years);
    for (Integer t = 0; t < years; ++t) {
        p.add(t, t, 1), p.add(t, years + t, 1), p.bound_row(t, t == 0 ? 100 : 0, t == 0 ? 100 : 0);
        if (t > 0) p.add(t, years + t - 1, -1);
    }
    std::fill_n(p.bl.begin(), p.n, 0.0);
    p.objective_columns = years;
    p.objective = [](const double v[], double g[]) {
        double f = 0;
        for (Integer t = 0; t < years; ++t) {
            g[t] = -1 / v[t];
            f -= std::log(v[t]);
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 2.5, 1e-4);
}

// On 5 x + y = 100 the nearest point leaves nothing of x. The sum of the roots is larger there than at the next start, but
// has no finite slope.
TEST(SparseNonlinearSolver, LeavesACornerWithoutFiniteSlope)
{
    NonlinearProblem p(2, 0, 1);
    for (const Integer j : {0, 1}) p.add(0, j, j == 0 ? 5 : 1), p.bound(j, 0, none), p.x[j] = 100;
    p.bound_row(0, 100, 100);
    p.options.direction = Xel_Maximize;
    p.objective = [](const double v[], double g[]) {
        for (const Integer j : {0, 1}) g[j] = 0.5 / std::sqrt(v[j]);
        return std::sqrt(v[0]) + std::sqrt(v[1]);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, std::sqrt(120), 1e-6);
}

// What is left over counts like the goods, and nothing is where the row ends.
TEST(SparseNonlinearSolver, LeavesSomeOfABudget)
{
    NonlinearProblem p(2, 0, 1);
    for (const Integer j : {0, 1}) p.add(0, j, 1), p.bound(j, 0, none), p.x[j] = 100;
    p.bound_row(0, -none, 24);
    p.objective = [](const double v[], double g[]) {
        const double left = 24 - v[0] - v[1];
        for (const Integer j : {0, 1}) g[j] = 1 / left - 1 / v[j];
        return -std::log(v[0]) - std::log(v[1]) - std::log(left);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 8, 1e-5);
}

// Two towns from which 240 and 850 leave, and three at which as many arrive: the rows leave no room beside them.
TEST(SparseNonlinearSolver, SharesTripsWhereNoneAreToSpare)
{
    const double leave[] = {240, 850}, arrive[] = {390, 370, 330};
    for (const double start : {0, 100, 200}) {
        NonlinearProblem p(6, 0, 5);
        for (Integer j = 0; j < 6; ++j) {
            p.add(j / 3, j, 1);
            p.add(2 + j % 3, j, 1);
            p.bound(j, 0, none);
            p.x[j] = start;
        }
        for (const Integer i : {0, 1}) p.bound_row(i, -none, leave[i]);
        for (const Integer i : {0, 1, 2}) p.bound_row(2 + i, arrive[i], none);
        p.objective = [](const double v[], double g[]) {
            double f = 0;
            for (Integer j = 0; j < 6; ++j) {
                f += v[j] * std::log(v[j]);
                g[j] = std::log(v[j]) + 1;
            }
            return f;
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << start << p.message;
        EXPECT_NEAR(p.x[0], 390.0 * 240 / 1090, 0.01);
    }
}

// The nearest point on x + 2 y = 12 leaves nothing of x. There x^2 y is flat, but its differences aren't 0.
TEST(SparseNonlinearSolver, LeavesAFlatCornerWithoutDerivatives)
{
    NonlinearProblem p(2, 0, 1);
    for (const Integer j : {0, 1}) p.add(0, j, j + 1), p.bound(j, 0, none), p.x[j] = 10;
    p.bound_row(0, 12, 12);
    p.options.direction = Xel_Maximize;
    p.options.obj_deriv = FALSE;
    p.leaves_gradient = [](Integer) { return true; };
    p.objective = [](const double v[], double[]) { return v[0] * v[0] * v[1]; };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 128, 1e-4);
}

// What can be said of a die that shows 4.5 on average (E. T. Jaynes): all of its sides have a chance, but few of them on
// the straight way to these rows.
TEST(SparseNonlinearSolver, MostLikelyShares)
{
    NonlinearProblem p(6, 0, 2);
    for (Integer j = 0; j < 6; ++j) p.add(0, j, 1), p.add(1, j, j + 1), p.bound(j, 0, none), p.x[j] = 1;
    p.bound_row(0, 1, 1);
    p.bound_row(1, 4.5, 4.5);
    p.objective = [](const double v[], double g[]) {
        double f = 0;
        for (Integer j = 0; j < 6; ++j) {
            g[j] = std::log(v[j]) + 1;
            f += v[j] * std::log(v[j]);
        }
        return f;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 0.05435, 1e-5);
    EXPECT_NEAR(p.x[5], 0.34749, 1e-5);
}

// x y z >= 1, where the first step would lead to 0 and no derivative tells the way back.
TEST(SparseNonlinearSolver, LeavesLocalMinimaOfViolations)
{
    for (const double start : {1.1, 3.0}) {
        NonlinearProblem p(3, 1, 0);
        for (Integer j = 0; j < 3; ++j) p.add(0, j), p.bound(j, 0, none), p.x[j] = start;
        p.bound_row(0, 1, none);
        p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            c[0] = v[0] * v[1] * v[2];
            for (Integer j = 0; j < 3; ++j) set(0, j, v[(j + 1) % 3] * v[(j + 2) % 3]);
        };
        p.objective = [](const double v[], double g[]) {
            g[0] = 20 * v[0];
            g[1] = 20 * v[1];
            g[2] = 2 * v[2];
            return 10 * v[0] * v[0] + 10 * v[1] * v[1] + v[2] * v[2];
        };
        ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 3 * std::cbrt(100.0), 1e-5);
    }
}

// x y z >= 5e9 from next to nothing: each step would leave one of them at 0. Feasibility comes first then.
TEST(SparseNonlinearSolver, LargeProductFromNextToNothing)
{
    NonlinearProblem p(3, 1, 1);
    p.iobj = 2;
    p.columns = {{{0, 0}, {1, 1}}, {{0, 0}, {1, 2}}, {{0, 0}, {1, 3}}};
    for (Integer j = 0; j < 3; ++j) p.bound(j, 0, none), p.x[j] = 0.01;
    p.bound_row(0, 5e9, none);
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[0] * v[1] * v[2];
        for (Integer j = 0; j < 3; ++j) set(0, j, v[(j + 1) % 3] * v[(j + 2) % 3]);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 3 * std::cbrt(3e10), 1e-2);
}

// Functions that give other values from some call on: the run ends, and doesn't call them a solution.
TEST(SparseNonlinearSolver, ChangedAnswers)
{
    for (const bool rows_change : {false, true})
        for (const bool estimated : {false, true})
            for (Integer last = 1; last < 40; ++last) {
                SCOPED_TRACE(testing::Message() << rows_change << estimated << ' ' << last);
                Disk p;
                Integer calls = 0;
                const auto objective = p.objective;
                const auto rows = p.rows;
                if (rows_change)
                    p.rows = [&, rows](const double v[], double c[], const NonlinearProblem::Derivative& set) {
                        rows(v, c, set);
                        if (++calls > last) c[0] = 1e30;
                    };
                else
                    p.objective = [&, objective](const double v[], double g[]) {
                        const double f = objective(v, g);
                        return ++calls > last ? 1e30 : f;
                    };
                p.options.obj_deriv = p.options.con_deriv = !estimated;
                p.leaves_gradient = [estimated](Integer) { return estimated; };
                p.leaves_jacobian = [estimated](Integer, Integer) { return estimated; };
                EXPECT_TRUE(p.solve() != XE_NOERROR || std::fabs(p.f + 2) < 1e-5) << p.f;
                EXPECT_LT(calls, 5000);
            }
}

// 100 x - log x isn't defined where the first steps lead.
struct Logarithm : NonlinearProblem {
    Logarithm() : NonlinearProblem(1, 0, 1)
    {
        add(0, 0, 1);
        x[0] = 1;
        objective = [](const double v[], double g[]) {
            g[0] = 100 - 1 / v[0];
            return 100 * v[0] - std::log(v[0]);
        };
    }
};

TEST(SparseNonlinearSolver, UndefinedPointsAreLeftAgain)
{
    for (const bool says_so : {false, true})
        for (const bool slopes : {false, true}) {
            Logarithm p;
            p.options.deriv_linesearch = slopes;
            if (says_so) p.answer = [](const double v[]) { return v[0] > 0 ? 0 : -1; };
            ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
            EXPECT_NEAR(p.x[0], 0.01, 1e-8);
        }
    Disk p;  // the constraint isn't defined below -0.9
    p.bound(0, -none, 0);
    p.rows_answer = [](const double v[]) { return v[0] > -1.2 && v[1] > -1.2 ? 0 : -1; };
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, -2, 1e-6);

    Logarithm nowhere;
    nowhere.answer = [](const double[]) { return -1; };
    EXPECT_EQ(nowhere.solve(), XE_CANNOT_CALCULATE);
    Logarithm not_a_number;
    not_a_number.x[0] = -1;
    EXPECT_EQ(not_a_number.solve(), XE_CANNOT_CALCULATE);
}

TEST(SparseNonlinearSolver, EndsAtTheCallersWish)
{
    Disk whole;
    ASSERT_EQ(whole.solve(), XE_NOERROR);
    for (const Integer last_call : {1, 2, 3, 5, whole.options.nf_con}) {
        SCOPED_TRACE(last_call);
        Disk p;
        Integer calls = 0, after = 0;
        p.rows_answer = [&](const double[]) { return ++calls >= last_call ? -7 : 0; };
        p.answer = [&](const double[]) { return after += calls >= last_call, 0; };
        EXPECT_EQ(p.solve(), XE_USER_STOP);
        EXPECT_EQ(p.errnum, -7);
        EXPECT_EQ(calls, last_call);
        EXPECT_EQ(after, 0);
    }
    Disk known;  // that its functions can't be calculated comes too late to spoil the solution
    Integer calls = 0;
    known.rows_answer = [&](const double[]) { return ++calls == whole.options.nf_con ? -1 : 0; };
    EXPECT_EQ(known.solve(), XE_NOERROR) << known.message;
    EXPECT_NEAR(known.f, -2, 1e-7);
}

TEST(SparseNonlinearSolver, WrongDerivatives)
{
    const auto with = [](auto change) {
        Disk p;
        change(p);
        return p.solve();
    };
    const auto wrong_objective = [](Disk& p) {
        p.objective = [](const double v[], double g[]) {
            g[0] = 1;
            g[1] = 3;
            return v[0] + v[1];
        };
    };
    const auto wrong_rows = [](Disk& p) {
        p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            c[0] = v[0] * v[0] + v[1] * v[1];
            set(0, 0, 2 * v[0]);
            set(0, 1, 2 * v[1] + 2);
        };
    };
    EXPECT_EQ(with(wrong_objective), XE_OBJ_DERIV_ERRORS);
    EXPECT_EQ(with(wrong_rows), XE_CON_DERIV_ERRORS);
    // Where none is set, the zeros of the matrix count.
    EXPECT_EQ(with([](Disk& p) { p.leaves_jacobian = [](Integer, Integer) { return true; }; }), XE_CON_DERIV_ERRORS);
    const xel::test::TemporaryFile file;
    EXPECT_EQ(with([&](Disk& p) {
                  wrong_rows(p);
                  p.options.verify_grad = Xel_CheckObjCon;
                  p.options.print_deriv = Xel_D_Print;
                  std::strcpy(p.options.outfile, file.name());
              }),
              XE_CON_DERIV_ERRORS);
    EXPECT_NE(file.text().find("There seem to be     1  incorrect Jacobian elements in cols     1  through     2."),
              std::string::npos)
        << file.text();
}

TEST(SparseNonlinearSolver, ProblemsWithoutNonlinearParts)
{
    // x + 2 y over the triangle x + y >= 1, x, y >= 0
    NonlinearProblem p(2, 0, 2);
    p.iobj = 2;
    for (const Integer j : {0, 1}) {
        p.bound(j, 0, none);
        p.add(0, j, 1);
        p.add(1, j, j + 1);
    }
    p.bound_row(0, 1, none);
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 1, 1e-12);
    EXPECT_NEAR(p.options.lambda[2], 1, 1e-9);
    EXPECT_NEAR(p.options.lambda[1], 1, 1e-9);
    p.options.direction = Xel_Maximize;
    EXPECT_EQ(p.solve(), XE_UNBOUNDED);
}

TEST(SparseNonlinearSolver, LimitsAndUnboundedObjectives)
{
    Logarithm unbounded;
    unbounded.objective = [](const double v[], double g[]) {
        g[0] = -2 * v[0];
        return -v[0] * v[0];
    };
    for (const Integer minors : {1, 500}) {
        unbounded.x[0] = 1;
        unbounded.options.minor_iter_lim = minors;
        EXPECT_EQ(unbounded.solve(), XE_UNBOUNDED) << unbounded.message;
    }
    NonlinearProblem corner(2, 0, 2);  // 3 x - 2 y where x is held at 0
    corner.iobj = 2;
    corner.columns = {{{0, 1}, {1, 3}}, {{1, -2}}};
    for (const Integer j : {0, 1}) corner.bound(j, 0, none);
    corner.bound_row(0, -none, 0);
    EXPECT_EQ(corner.solve(), XE_UNBOUNDED) << corner.message;
    NonlinearProblem beside(2, 0, 1);  // (x - 1)^2 - y / 100
    beside.iobj = 1;
    beside.columns = {{{0, 0}}, {{0, -0.01}}};
    beside.objective_columns = 1;
    beside.objective = [](const double v[], double g[]) {
        g[0] = 2 * (v[0] - 1);
        return (v[0] - 1) * (v[0] - 1);
    };
    EXPECT_EQ(beside.solve(), XE_UNBOUNDED) << beside.message;
    NonlinearProblem saddle(2, 0, 1);
    for (const Integer j : {0, 1}) saddle.add(0, j, 1);
    saddle.bound_row(0, 0, none);
    saddle.x = {0.1, 0.1, 0};
    saddle.objective = [](const double v[], double g[]) {
        g[0] = 4 - 2 * v[0];
        g[1] = 2 - 2 * v[1];
        return -(v[0] - 2) * (v[0] - 2) - (v[1] - 1) * (v[1] - 1);
    };
    EXPECT_EQ(saddle.solve(), XE_UNBOUNDED) << saddle.message;
    using Function = double (*)(const double v[], double g[]);
    for (const Function falls : std::initializer_list<Function>{
             [](const double v[], double g[]) { return g[0] = -2 * v[0], -v[0] * v[0]; },
             [](const double v[], double g[]) { return g[0] = -3 * v[0] * v[0], -v[0] * v[0] * v[0]; },
             [](const double v[], double g[]) { return g[0] = -0.1 * std::exp(0.1 * v[0]), 10 * g[0]; },
             [](const double v[], double g[]) { return g[0] = -v[1], g[1] = -v[0], -v[0] * v[1]; },
             [](const double v[], double g[]) { return g[0] = -1, -v[0]; }})
        for (const double start : {1.0, 3.0})  // within the row, and beyond it
            for (const bool estimated : {false, true}) {
                NonlinearProblem p(2, 1, 0);  // x1^2 <= 4
                for (const Integer j : {0, 1}) p.add(0, j), p.bound(j, 0, none), p.x[j] = start;
                p.bound_row(0, -none, 4);
                p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
                    c[0] = v[1] * v[1];
                    set(0, 0, 0);
                    set(0, 1, 2 * v[1]);
                };
                p.objective = [falls](const double v[], double g[]) { return g[1] = 0, falls(v, g); };
                p.options.obj_deriv = !estimated;
                p.leaves_gradient = [estimated](Integer) { return estimated; };
                EXPECT_EQ(p.solve(), XE_UNBOUNDED) << start << estimated << ' ' << p.f << p.message;
            }
    Logarithm valley;  // whose side is higher than any limit
    valley.x[0] = 1e9;
    valley.objective = [](const double v[], double g[]) {
        g[0] = 200 * (v[0] - 1);
        return 100 * (v[0] - 1) * (v[0] - 1);
    };
    EXPECT_EQ(valley.solve(), XE_NOERROR) << valley.message;
    Disk ray(true);  // a linear variable beside the disk
    ray.columns.resize(3);
    ray.n = 3;
    ray.nonlinear_columns = 2;
    ray.add(0, 2, 1);
    ray.add(1, 2, 1);
    ray.x.assign(5, 0.5);
    ray.bl.assign(5, -none);
    ray.bu = {none, none, none, 2, none};
    EXPECT_EQ(ray.solve(), XE_UNBOUNDED) << ray.message;
    NonlinearProblem sale(3, 1, 1);  // x1 x2 + x3 >= 2, where x3 earns 3
    sale.iobj = 2;
    sale.columns = {{{0, 0}}, {{0, 0}}, {{0, 1}, {1, -3}}};
    sale.nonlinear_columns = 2;
    for (const Integer j : {0, 1, 2}) sale.bound(j, 0, none);
    sale.bound_row(0, 2, none);
    sale.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[0] * v[1];
        set(0, 0, v[1]);
        set(0, 1, v[0]);
    };
    EXPECT_EQ(sale.solve(), XE_UNBOUNDED) << sale.message;

    const auto limited = [](auto set) {
        NonlinearProblem p(4, 0, 1);
        p.add(0, 0, 1);
        p.objective = [](const double v[], double g[]) {
            double sum = 0;
            for (Integer j = 0; j < 4; ++j) {
                sum += std::cosh(v[j] - j - 1);
                g[j] = std::sinh(v[j] - j - 1);
            }
            return sum;
        };
        set(p.options);
        return p.solve();
    };
    EXPECT_EQ(limited([](auto&) {}), XE_NOERROR);
    EXPECT_EQ(limited([](auto& o) { o.major_iter_lim = 1; }), XE_TOO_MANY_MAJOR_ITER);
    EXPECT_EQ(limited([](auto& o) { o.iter_lim = 2; }), XE_TOO_MANY_ITER);
    EXPECT_EQ(limited([](auto& o) { o.max_sb = 1; }), XE_SUPERBASICS_LIMIT);
    EXPECT_EQ(limited([](auto& o) { o.max_sb = INT32_MAX; }), XE_NOERROR);
    EXPECT_EQ(limited([](auto& o) { o.minor_iter_lim = INT32_MAX, o.crash = Xel_NoCrash; }), XE_NOERROR);

    const auto steps = [](Integer code, auto set) {  // to the edge of a large disk
        Disk p;
        p.bound_row(0, -none, 1e4);
        p.options.direction = Xel_Maximize;
        set(p.options);
        EXPECT_EQ(p.solve(), code) << p.message;
        return p.options.major_iter;
    };
    const Integer usual = steps(XE_NOERROR, [](auto&) {});
    EXPECT_LT(steps(XE_NOERROR, [](auto& o) { o.major_opt_tol = o.major_feas_tol = 0.1; }), usual);
    EXPECT_GT(steps(XE_NOERROR, [](auto& o) { o.major_step_lim = 0.1; }), usual);
    steps(XE_UNBOUNDED, [](auto& o) { o.unbounded_obj = 10; });
}

// Most x + y outside a circle, where nothing else or only a far bound limits them. Steps may run out on the way there.
TEST(SparseNonlinearSolver, ProfitsWithAndWithoutALimit)
{
    const struct {
        double most;
        Integer steps, code;
    } cases[] = {{none, 1000, XE_UNBOUNDED}, {1e13, 1000, XE_NOERROR}, {1e10, 30, XE_TOO_MANY_MAJOR_ITER}};
    for (const auto& c : cases)
        for (const double sign : {1.0, -1.0}) {
            SCOPED_TRACE(testing::Message() << c.most << ' ' << c.steps << ' ' << sign);
            NonlinearProblem p(2, 1, 1);
            p.iobj = 2;
            p.columns = {{{0, 0}, {1, sign}}, {{0, 0}, {1, sign}}};
            for (const Integer j : {0, 1}) {
                p.bound(j, 0, c.most);
                p.x[j] = 1;
            }
            p.bound_row(0, 2, none);
            p.rows = [](const double v[], double row[], const auto& set) {
                row[0] = v[0] * v[0] + v[1] * v[1];
                for (const Integer j : {0, 1}) set(0, j, 2 * v[j]);
            };
            p.options.direction = sign > 0 ? Xel_Maximize : Xel_Minimize;
            p.options.major_iter_lim = c.steps;
            EXPECT_EQ(p.solve(), c.code) << p.message;
            if (c.code == XE_NOERROR) {
                EXPECT_NEAR(sign * p.f / c.most, 2, 1e-8);
            }
        }
}

// Steps that run out on the way to a far optimum don't tell that there is none.
TEST(SparseNonlinearSolver, FarOptimum)
{
    for (const Integer steps : {18, 20, 24, 1000}) {
        NonlinearProblem p(1, 0, 1);
        p.add(0, 0, 1);
        p.bound(0, 0, none);
        p.objective = [](const double v[], double g[]) {
            g[0] = v[0] / 1e12 - 1;
            return v[0] * v[0] / 2e12 - v[0];
        };
        p.options.major_iter_lim = steps;
        EXPECT_EQ(p.solve(), steps < 1000 ? XE_TOO_MANY_MAJOR_ITER : XE_NOERROR) << steps;
    }
}

// A decay whose rate begins too low: the first step would make it 163, where F is flat.
TEST(SparseNonlinearSolver, NoLeapOntoAPlateau)
{
    NonlinearProblem p(3, 0, 1);
    p.add(0, 0);
    p.x[0] = 20, p.x[1] = 60, p.x[2] = 0.05;
    p.objective = [](const double v[], double g[]) {
        double sum = g[0] = g[1] = g[2] = 0;
        for (int t = 0; t <= 10; ++t) {
            const double left = std::exp(-v[2] * t);
            const double error = v[0] + v[1] * left - std::round(20 + 60 * std::exp(-0.3 * t));
            sum += error * error;
            g[0] += 2 * error;
            g[1] += 2 * error * left;
            g[2] -= 2 * error * v[1] * t * left;
        }
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.f, 0.4652, 1e-4);
}

// Slopes vanish at the minimum of a parabola as well, which a step may reach at once.
TEST(SparseNonlinearSolver, MinimumIsNoPlateau)
{
    NonlinearProblem p(2, 0, 1);
    p.add(0, 0);
    p.x[0] = p.x[1] = 10;
    p.objective = [](const double v[], double g[]) {
        const double x = v[0] - 1.9, y = v[1] + 1.2;
        g[0] = 2 * x;
        g[1] = 2 * y;
        return x * x + y * y;
    };
    p.options.major_iter_lim = 20;
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 1.9, 1e-6);
}

// 2 sqrt(t) as a power law, from its last value and 1: the first step would throw the power to where all is next to 0.
TEST(SparseNonlinearSolver, PowerLawFromItsLastValue)
{
    NonlinearProblem p(2, 0, 1);
    p.add(0, 0);
    p.x[0] = 28, p.x[1] = 1;
    p.objective = [](const double v[], double g[]) {
        double sum = g[0] = g[1] = 0;
        for (const double t : {5, 10, 20, 40, 60, 100, 150, 200}) {
            const double power = std::pow(t, v[1]), error = v[0] * power - 2 * std::sqrt(t);
            sum += error * error;
            g[0] += 2 * error * power;
            g[1] += 2 * error * v[0] * power * std::log(t);
        }
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[1], 0.5, 1e-6);
}

// A decay over days by its rate per second, without derivatives: the first step is a million times too long.
TEST(SparseNonlinearSolver, RatePerSecond)
{
    NonlinearProblem p(2, 0, 1);
    p.add(0, 0);
    p.x[0] = 25, p.x[1] = 5e-7;
    p.options.obj_deriv = FALSE;
    p.leaves_gradient = [](Integer) { return true; };
    p.objective = [](const double v[], double[]) {
        double sum = 0;
        for (int day = 0; day <= 10; ++day)
            sum += std::pow(v[0] * std::exp(-86400 * day * v[1]) - 50 * std::exp(-86400 * day * 3e-6), 2);
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[1], 3e-6, 1e-10);
}

// The least metal for a tin, without a bound for its radius.
TEST(SparseNonlinearSolver, RadiusOfATin)
{
    for (const double start : {0.3, 1.0, 3.0, 10.0}) {
        NonlinearProblem p(1, 0, 1);
        p.add(0, 0);
        p.x[0] = start;
        p.objective = [](const double r[], double g[]) {
            g[0] = 4 * M_PI * r[0] - 2 / (r[0] * r[0]);
            return 2 * M_PI * r[0] * r[0] + 2 / r[0];
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.x[0], std::cbrt(0.5 / M_PI), 1e-5) << start;
    }
}

// How much a surface binds, by its capacity and a constant below 1, from a sum of squares in five digits: the constant
// shows no slope over an interval made for its size.
TEST(SparseNonlinearSolver, RoundedSumOfSquares)
{
    NonlinearProblem p(2, 0, 1);
    p.add(0, 0);
    p.x[0] = 100, p.x[1] = 0.1;
    p.options.obj_deriv = FALSE;
    p.leaves_gradient = [](Integer) { return true; };
    p.objective = [](const double v[], double[]) {
        double sum = 0;
        for (const double c : {5, 10, 20, 40, 60, 100, 150, 200})
            sum += std::pow(v[0] * v[1] * c / (1 + v[1] * c) - 4 * c / (1 + 0.08 * c), 2);
        char digits[20];
        std::snprintf(digits, sizeof digits, "%.5g", sum);
        return std::strtod(digits, nullptr);
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NEAR(p.x[0], 50, 0.01);
}

// A budget for a thousand goods, of which none has anything yet. If the first trials went no farther than suits the good
// that would get most, they would take hundreds of calls, or run out of iterations.
TEST(SparseNonlinearSolver, SpendsABudgetOnManyGoods)
{
    constexpr Integer goods = 1000;
    constexpr double budget = 1e8;
    const auto use = [](Integer j) { return 0.5 + j * 618 % 1000 / 1000.0; };
    double uses = 0;
    NonlinearProblem p(goods, 0, 1);
    for (Integer j = 0; j < goods; ++j) {
        p.add(0, j, 1);
        p.bound(j, 0, none);
        p.x[j] = 0;
        uses += use(j);
    }
    p.bound_row(0, -none, budget);
    int calls = 0;
    p.objective = [&](const double v[], double g[]) {
        ++calls;
        double sum = 0;
        for (Integer j = 0; j < goods; ++j) {
            sum -= use(j) * std::log(1 + v[j]);
            g[j] = -use(j) / (1 + v[j]);
        }
        return sum;
    };
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    double most = 0;
    for (Integer j = 0; j < goods; ++j) most += use(j) * std::log(use(j) / uses * (budget + goods));
    EXPECT_NEAR(p.f, -most, 1e-6 * most);
    EXPECT_LT(calls, 200);
}

// An optimum within a coarse tolerance is one, though its slopes would be seen with a fine one.
TEST(SparseNonlinearSolver, CoarseTolerance)
{
    for (const double tolerance : {1e-6, 1e-3, 1e-2}) {
        NonlinearProblem p(2, 0, 1);
        p.iobj = -1;
        for (const Integer j : {0, 1}) p.add(0, j), p.x[j] = 1;
        p.objective = [](const double v[], double g[]) {
            const double a = std::exp(v[0]), b = std::exp(v[1] - v[0]);
            g[0] = a - 5 - b;
            g[1] = b - 1;
            return a - 5 * v[0] + b - v[1];
        };
        p.options.major_opt_tol = tolerance;
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, 7 - 6 * std::log(6), 1e-4);
    }
}

// A slope that rounding errors don't hide leads on, however small it is beside others: multipliers or a tolerance may
// call it nothing.
TEST(SparseNonlinearSolver, VisibleSlopes)
{
    NonlinearProblem far(2, 0, 1);
    far.add(0, 0, 1);
    far.bound_row(0, 0.5, none);
    far.bound(1, 0, none);
    far.objective = [](const double v[], double g[]) {
        const double a = v[0] + 3, b = v[1] / 100 - 5;
        g[0] = 200 * a;
        g[1] = b / 50;
        return 100 * a * a + b * b;
    };
    far.options.major_opt_tol = 1e-3;
    EXPECT_EQ(far.solve(), XE_NOERROR) << far.message;
    EXPECT_NEAR(far.f, 1225, 0.1);

    NonlinearProblem balances(3, 1, 2);  // nearly the same ones
    for (const Integer j : {0, 1, 2}) balances.add(0, j), balances.bound(j, 0, none);
    for (const Integer i : {1, 2}) {
        balances.add(i, 0, 1);
        balances.add(i, 1, i == 1 ? 1 : 1 + 1e-8);
        balances.bound_row(i, 5, 5);
    }
    balances.bound_row(0, -none, 100);
    balances.objective = [](const double v[], double g[]) {
        double sum = 0;
        for (const Integer j : {0, 1, 2}) {
            const double error = v[j] - (j == 0 ? 2 : 4);
            g[j] = 2 * error;
            sum += error * error;
        }
        return sum;
    };
    balances.rows = [](const double v[], double c[], const auto& set) {
        c[0] = v[0] * v[0] + v[1] * v[1] + v[2] * v[2];
        for (const Integer j : {0, 1, 2}) set(0, j, 2 * v[j]);
    };
    EXPECT_EQ(balances.solve(), XE_NOERROR) << balances.message;
    EXPECT_NEAR(balances.f, 25, 1e-3);
}

// The line nearest to some large amounts. However large the sum of squares, it hasn't fallen without end.
TEST(SparseNonlinearSolver, LargeSumOfSquares)
{
    constexpr double amounts[] = {1e9, 1e9, 2e9, 3e9, 5e9, 8e9};
    NonlinearProblem p(2, 0, 1);
    p.add(0, 0, 1);
    p.objective = [&](const double v[], double g[]) {
        double sum = g[0] = g[1] = 0;
        for (Integer i = 0; i < 6; ++i) {
            const double error = v[0] + i * v[1] - amounts[i];
            sum += error * error;
            g[0] += 2 * error;
            g[1] += 2 * i * error;
        }
        return sum;
    };
    EXPECT_NE(p.solve(), XE_UNBOUNDED);
    EXPECT_NEAR(p.x[0], -2e9 / 21, 1e3);
    EXPECT_NEAR(p.x[1], 48e9 / 35, 1e3);
}

// a t^b through its own values, from a = b = 1 without a gradient. The first step may lead to 1e30 and more, and the
// model of a sum of squares may fall without end.
TEST(SparseNonlinearSolver, PowerLaws)
{
    constexpr struct {
        double a, b;
    } cases[] = {{5, 3}, {0.1, 0.5}};
    for (const auto& c : cases) {
        NonlinearProblem p(2, 0, 1);
        p.add(0, 0);
        p.x = {1, 1, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [&](const double v[], double[]) {
            double sum = 0;
            for (const double t : {20, 40, 60, 80})
                sum += std::pow(v[0] * std::pow(t, v[1]) - c.a * std::pow(t, c.b), 2);
            return sum;
        };
        const Integer code = p.solve();
        EXPECT_NE(code, XE_UNBOUNDED) << c.a;
        EXPECT_NEAR(p.x[0] / c.a, 1, 1e-3) << p.message;
        EXPECT_NEAR(p.x[1], c.b, 1e-3) << p.message;
    }
}

// Counts that grow with time: where the first pass ends at the minimum without saying so, the next may find a higher
// point that looks like one.
TEST(SparseNonlinearSolver, KeepsTheLowerPoint)
{
    constexpr double counts[] = {2, 1, 3, 3, 4, 5, 6, 6, 9, 10};
    for (const double start : {0.5, 1.0}) {
        NonlinearProblem p(2, 0, 1);
        p.add(0, 0);
        p.x = {start, start, 0};
        p.options.obj_deriv = FALSE;
        p.leaves_gradient = [](Integer) { return true; };
        p.objective = [&](const double v[], double[]) {
            double sum = 0;
            for (Integer i = 0; i < 10; ++i) {
                const double logarithm = v[0] + v[1] * 10 * i;
                sum += std::exp(logarithm) - counts[i] * logarithm;
            }
            return sum;
        };
        p.solve();
        EXPECT_NEAR(p.f, -36.344217, 1e-5) << start << ' ' << p.message;
    }
}

// A function without curvature gives no step its length: they reach as far as the bounds, or without end, though
// rounding errors grow with them.
TEST(SparseNonlinearSolver, LongStepsWithoutCurvature)
{
    NonlinearProblem plan(2, 0, 1);
    plan.iobj = 1;
    plan.add(0, 0, -0.002);
    plan.add(0, 1, 1e-4);
    plan.bound(0, 0, 5000);
    plan.bound(1, 20000, none);
    plan.objective = [](const double[], double g[]) { return g[0] = g[1] = 0; };
    EXPECT_EQ(plan.solve(), XE_NOERROR) << plan.message;
    EXPECT_NEAR(plan.f, -8, 1e-8);
    EXPECT_LE(plan.options.major_iter, 5);
    plan.columns = {{{0, 1}}, {{0, 0.5}}};
    plan.bound(0, -10, 1);
    plan.bound(1, -none, none);
    EXPECT_EQ(plan.solve(), XE_UNBOUNDED) << plan.message;
}

// The cheapest bonds, beside cash at 2 %, that pay the duties of three years. Steps are up to 1e8 times as long as
// their direction, with its errors in the rows.
TEST(SparseNonlinearSolver, LongStepsKeepTheRows)
{
    constexpr double price[] = {101, 107, 97}, paid[3][3] = {{106}, {7, 107}, {3, 3, 103}}, duty[] = {6, 16, 11};
    for (const double unit : {1e3, 1e4, 1e5, 1e6, 1e7}) {
        SCOPED_TRACE(unit);
        NonlinearProblem p(7, 0, 3);  // cash from year to year, then the bonds
        for (Integer year = 0; year < 3; ++year) {
            p.add(year, year, 1.02);
            p.add(year, year + 1, -1);
            for (Integer bond = year; bond < 3; ++bond) p.add(year, 4 + bond, paid[bond][year]);
            p.bound_row(year, duty[year] * unit, duty[year] * unit);
        }
        for (Integer j = 0; j < 7; ++j) p.bound(j, 0, none), p.x[j] = 1;
        p.objective = [&](const double v[], double g[]) {
            std::fill_n(g, 4, 0.0);
            std::copy_n(price, 3, g + 4);
            g[0] = 1;
            return v[0] + price[0] * v[4] + price[1] * v[5] + price[2] * v[6];
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_LT(p.optimality_error(), 1e-6);
    }
}

// Least cost of an output that grows with the roots of work and material. On the way the terms of the row shrink, with
// x.
TEST(SparseNonlinearSolver, ComesBackFromLargeViolations)
{
    for (const double start : {30.0, 60.0, 120.0, 190.0}) {
        NonlinearProblem p(2, 1, 1);
        for (const Integer j : {0, 1}) {
            p.add(0, j);
            p.add(1, j, j == 0 ? 600 : 300);
            p.bound(j, 1, j == 0 ? 200 : 400);
        }
        p.iobj = 2;
        p.bound_row(0, 70, none);
        p.x[0] = start;
        p.x[1] = 190;
        p.rows = [](const double v[], double c[], const auto& set) {
            c[0] = 4 * std::pow(v[0], 0.5) * std::pow(v[1], 0.35);
            set(0, 0, 0.5 * c[0] / v[0]);
            set(0, 1, 0.35 * c[0] / v[1]);
        };
        EXPECT_EQ(p.solve(), XE_NOERROR) << start << p.message;
        EXPECT_NEAR(p.x[1] / p.x[0], 1.4, 1e-5);
    }
}

// Slacks are the first basis where the caller wants them, however many equations there are.
TEST(SparseNonlinearSolver, NoCrash)
{
    const xel::test::TemporaryFile file;
    constexpr Integer n = 120;
    NonlinearProblem p(n, n, 0);
    for (Integer j = 0; j < n; ++j) p.add(j, j), p.bound_row(j, 4, 4), p.x[j] = 1;
    p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
        for (Integer j = 0; j < n; ++j) c[j] = v[j] * v[j], set(j, j, 2 * v[j]);
    };
    p.options.crash = Xel_NoCrash;
    p.options.print_level = Xel_Iter;
    std::strcpy(p.options.outfile, file.name());
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
    EXPECT_NE(file.text().find("All-slack basis"), std::string::npos);
}

// Where no optimum is found in time there is still a feasible point.
TEST(SparseNonlinearSolver, FeasibleExit)
{
    for (const bool wanted : {false, true}) {
        Disk p;
        p.x[0] = 30;
        p.options.major_iter_lim = 8;
        p.options.feas_exit = wanted;
        EXPECT_EQ(p.solve(), wanted ? XE_NOERROR : XE_TOO_MANY_MAJOR_ITER) << p.message;
        EXPECT_LE(p.options.major_iter, 8);
        EXPECT_EQ(p.x[2] <= 2, wanted);
    }
}

// The search asks for what it uses.
TEST(SparseNonlinearSolver, SearchesWithAndWithoutDerivatives)
{
    Integer calls[2] = {};
    for (const bool slopes : {false, true}) {
        Disk p;
        p.options.deriv_linesearch = slopes;
        const auto rows = p.rows;
        p.rows = [&, rows](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            rows(v, c, set);
            ++calls[slopes];
        };
        ASSERT_EQ(p.solve(), XE_NOERROR);
    }
    EXPECT_GT(calls[false], 3 * calls[true] / 2);
}

// A gravel box, the price of whose trips falls with its size. Below the bounds the functions needn't have values.
TEST(SparseNonlinearSolver, CallsFunctionsWithinBounds)
{
    constexpr double least = 0.01;
    NonlinearProblem p(3, 1, 0);
    double lowest = none;
    for (Integer j = 0; j < 3; ++j) p.add(0, j), p.bound(j, least, 100);
    p.objective = [&](const double v[], double g[]) {
        lowest = std::min({lowest, v[0], v[1], v[2]});
        const double trips = 10 / (v[0] * v[1] * v[2]);
        g[0] = -trips / v[0];
        g[1] = 10 * v[2] - trips / v[1];
        g[2] = 10 * v[1] - trips / v[2];
        return trips + 10 * v[1] * v[2];
    };
    p.rows = [](const double v[], double c[], const auto& set) {
        c[0] = 2 * v[0] * v[2] + v[0] * v[1];
        set(0, 0, 2 * v[2] + v[1]);
        set(0, 1, v[0]);
        set(0, 2, 2 * v[0]);
    };
    p.options.deriv_linesearch = FALSE;
    for (const double most : {9, 10}) {
        std::fill(p.x.begin(), p.x.end(), 0.0);
        p.bound_row(0, -none, most);
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_GE(lowest, least);
    }
}

// A warm start goes on where the last run ended. With the same record a larger problem starts cold, in new arrays.
TEST(SparseNonlinearSolver, RunsInSuccession)
{
    Xel_Optim_Options kept;
    {
        Disk p;
        ASSERT_EQ(p.solve(), XE_NOERROR);
        const Integer majors = p.options.major_iter;
        p.options.start = Xel_Warm;
        p.bound_row(0, -none, 2.01);
        ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_NEAR(p.f, -std::sqrt(4.02), 1e-6);
        EXPECT_LT(p.options.major_iter, majors);
        p.options.nsb = -1;
        EXPECT_EQ(p.solve(), XE_INVALID_INT_RANGE_1);
        kept = p.options;
        e04xxc(&p.options);
    }
    Disk larger(false, 5);
    for (Integer i = 2; i < 6; ++i) larger.add(i, 0, 1);
    larger.options = kept;
    EXPECT_EQ(larger.solve(), XE_ARRAY_CONS);
    larger.options.start = Xel_StartNotSet;
    ASSERT_EQ(larger.solve(), XE_NOERROR) << larger.message;
    EXPECT_NEAR(larger.f, -2, 1e-7);
}

TEST(SparseNonlinearSolver, RefusesWhatDoesNotFit)
{
    const auto refusal = [](auto change) {
        Disk p;
        change(p);
        return p.solve();
    };
    EXPECT_EQ(refusal([](auto& p) { p.m = 0; }), XE_INT_ARG_LT);
    EXPECT_EQ(refusal([](auto& p) { p.iobj = 1; }), XE_3_INT_ARG_CONS);
    EXPECT_EQ(refusal([](auto& p) { p.iobj = 2, p.bound_row(1, 0, none); }), XE_OBJ_BOUND);
    EXPECT_EQ(refusal([](auto& p) { p.nonlinear_columns = 3; }), XE_INVALID_INT_RANGE_1);
    EXPECT_EQ(refusal([](auto& p) { p.rows = nullptr; }), XE_NULL_ARGUMENT);
    EXPECT_EQ(refusal([](auto& p) { p.lacks_objfun = true; }), XE_NULL_ARGUMENT);
    EXPECT_EQ(refusal([](auto& p) { p.bound_row(0, 3, 2); }), XE_BOUND_NLCON);
    EXPECT_EQ(refusal([](auto& p) { p.bound_row(1, 3, 2); }), XE_BOUND_LCON);
    EXPECT_EQ(refusal([](auto& p) { p.bound(1, none, none); }), XE_BOUND_EQ);
    EXPECT_EQ(refusal([](auto& p) { p.m = 3, p.bl.push_back(-none), p.bu.push_back(none), p.add(0, 1); }),
              XE_DUPLICATE_ELEMENT);
    EXPECT_EQ(refusal([](auto& p) { p.keeps_order = true, std::swap(p.columns[0][0], p.columns[0][1]); }),
              XE_ARRAY_CONS);
}

// They go on as if there had been no run.
TEST(SparseNonlinearSolver, LeavesTheCallersRandomNumbersAlone)
{
    g05cbc(1);
    const double next = g05cac();
    g05cbc(1);
    Disk p;
    ASSERT_EQ(p.solve(), XE_NOERROR);
    EXPECT_EQ(g05cac(), next);
}

// A row that can't be met at first, and a step that shows how the objective bends.
TEST(SparseNonlinearSolver, MajorLog)
{
    const xel::test::TemporaryFile file;
    Disk p;
    p.bound_row(0, 1, 2);
    p.x = {0, 0, 0, 0};
    p.options.print_level = Xel_Iter;
    p.options.print_80ch = FALSE;
    std::strcpy(p.options.outfile, file.name());
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    std::istringstream text(file.text());
    Integer count = 0, minors = 0;
    std::string flags;
    for (std::string line; std::getline(text, line);) {
        long major = 0, minor = 0;
        double step = 0.0;
        if (std::sscanf(line.c_str(), "%ld %ld %lf", &major, &minor, &step) != 3) continue;
        EXPECT_EQ(major, count++);
        minors += static_cast<Integer>(minor);
        flags += line.substr(line.size() - 6);
    }
    EXPECT_EQ(count, p.options.major_iter + 1);
    EXPECT_EQ(minors, p.options.iter);
    for (const char mark : {'R', 'S', 'i'}) EXPECT_NE(flags.find(mark), std::string::npos) << mark << file.text();
}

// The least (x - 1)^2 + y^2 for y >= 2 and xy <= 4. The first subproblem leads to the solution.
TEST(SparseNonlinearSolver, MinorLog)
{
    const auto log = [](bool is_narrow) {
        const xel::test::TemporaryFile file;
        NonlinearProblem p(2, 1, 1);
        p.add(0, 0);
        p.add(0, 1);
        p.add(1, 1, 1);
        p.bound_row(0, -none, 4);
        p.bound_row(1, 2, none);
        p.objective = [](const double v[], double g[]) {
            g[0] = v[0] - 1;
            g[1] = v[1];
            return (g[0] * g[0] + g[1] * g[1]) / 2;
        };
        p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            c[0] = v[0] * v[1];
            set(0, 0, v[1]);
            set(0, 1, v[0]);
        };
        p.options.minor_print_level = Xel_Iter;
        p.options.print_80ch = is_narrow;
        std::strcpy(p.options.outfile, file.name());
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.message;
        EXPECT_EQ(p.x, (Vector{1, 2, 2, 2}));
        return file.text();
    };
    EXPECT_EQ(log(true), R"(
   Itn     Step  Ninf     Sinf      Objective  Norm rg
 XXX Infeasible.
     0  0.0e+00     1  2.0e+00   0.000000e+00  0.0e+00
     1  2.0e+00     0  0.0e+00   0.000000e+00  0.0e+00

   Itn     Step  Ninf     Sinf      Objective  Norm rg
     1  0.0e+00     0  0.0e+00   2.000000e+00  0.0e+00

 ----------------------------------------------------------------------------
 Start of major itn     0.

   Itn     Step  Ninf     Sinf      Objective  Norm rg
     1  0.0e+00     0  0.0e+00   0.000000e+00  0.0e+00

   Itn     Step  Ninf     Sinf      Objective  Norm rg
     1  0.0e+00     0  0.0e+00   2.500000e+00  1.0e+00
     2  1.0e+00     0  0.0e+00   2.000000e+00  0.0e+00

 ----------------------------------------------------------------------------
 Start of major itn     1.

   Itn     Step  Ninf     Sinf      Objective  Norm rg
     2  0.0e+00     0  0.0e+00   0.000000e+00  0.0e+00
     2  0.0e+00     0  0.0e+00   2.000000e+00  0.0e+00
 ----------------------------------------------------------------------------
)");
    EXPECT_EQ(log(false), R"(
   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp
     0  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    1  2.00000000e+00     0     2   0
     1  1 -1.0e+00     2     2     4     0 2.0e+00 -1.0e+00    0  0.00000000e+00     0     3   0

   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp
     1  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    0  2.00000000e+00     0     5   0

 --------------------------------------------------------------------------------------------------------------------
 Start of major itn     0.

   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp Norm rg   nS
     1  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    0  0.00000000e+00     0     2   0 0.0e+00    1

   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp Norm rg   nS Cond Hz
     1  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    0  2.50000000e+00     0     2   0 1.0e+00    1 1.0e+00
     2  0  0.0e+00     0     0     0     0 1.0e+00  0.0e+00    0  2.00000000e+00     0     2   0 0.0e+00    1 1.0e+00

 --------------------------------------------------------------------------------------------------------------------
 Start of major itn     1.

   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp Norm rg   nS
     2  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    0  0.00000000e+00     0     3   0 0.0e+00    1

   Itn pp       dj  +SBS  -SBS   -BS    -B    Step    Pivot Ninf  Sinf/Objective     L     U Ncp Norm rg   nS Cond Hz
     2  0  0.0e+00     0     0     0     0 0.0e+00  0.0e+00    0  2.00000000e+00     0     3   0 0.0e+00    1 1.0e+00
 --------------------------------------------------------------------------------------------------------------------
)");
}

// x >= 3 and x <= 1, from 2 where F = 5: both rows are missed by 1, which costs 100 each.
TEST(SparseNonlinearSolver, MinorLogOfRowsThatCantBeMet)
{
    constexpr std::pair<bool, const char*> cases[] = {
        {true, "     0  0.0e+00     2  2.0e+00   2.050000e+02  0.0e+00\n"},
        {false,
         "     0     0     0     0 0.0e+00  0.0e+00    2  2.05000000e+02     0     2   0 0.0e+00    1 1.0e+00\n"},
    };
    for (const auto& [is_narrow, line] : cases) {
        const xel::test::TemporaryFile file;
        NonlinearProblem p(1, 2, 0);
        for (const Integer i : {0, 1}) p.add(i, 0);
        p.x[0] = 2;
        p.bound_row(0, 3, none);
        p.bound_row(1, -none, 1);
        p.objective = [](const double v[], double g[]) {
            g[0] = v[0] - 2;
            return 5 + g[0] * g[0] / 2;
        };
        p.rows = [](const double v[], double c[], const NonlinearProblem::Derivative& set) {
            for (const Integer i : {0, 1}) {
                c[i] = v[0];
                set(i, 0, 1);
            }
        };
        p.options.elastic_wt = 100;
        p.options.minor_print_level = Xel_Iter;
        p.options.print_80ch = is_narrow;
        std::strcpy(p.options.outfile, file.name());
        EXPECT_EQ(p.solve(), XE_NONLIN_NOT_FEASIBLE) << p.message;
        EXPECT_NE(file.text().find(line), std::string::npos) << file.text();
    }
}

TEST(SparseNonlinearSolver, Printout)
{
    const xel::test::TemporaryFile file;
    Disk p;
    p.bound(0, -none, -0.5);
    p.bound_row(1, -none, 0.5);
    p.options.print_level = Xel_Soln_Iter_Full;
    p.options.scale_opt = 2;
    std::strcpy(p.options.outfile, file.name());
    ASSERT_EQ(p.solve(), XE_NOERROR) << p.message;
    const std::string text = file.text();
    for (const char* const line :
         {"\n Rows              2                              2                 0                     0",
          "\n Scaling\n -------\n", "\n Crash option : Xel_NoCrash", "\n XXX All-slack basis B = I selected.",
          "\n XXX Feasible linear rows.\n XXX Norm(x-x0) minimized.", "\n No. of degenerate steps",
          "  Maj   Mnr     Step  Merit Function  Feasibl  Optimal  Cond Hz PD",
          " Variable State     Value        Lower Bound   Upper Bound    Lagr Mult   Residual",
          " L1          BS  -2.000000e+00       None      5.00000e-01   0.0000e+00  -2.5000e+00",
          " N1          UL   2.000000e+00       None      2.00000e+00  -5.0000e-01",
          "\n Exit e04ugc - Optimal solution found.\n\n Final objective value =               -2\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line << text;
}

}  // namespace
