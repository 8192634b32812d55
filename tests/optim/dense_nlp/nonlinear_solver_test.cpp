// How e04ucc and e04unc treat what goes wrong, and what they leave behind.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <functional>
#include <limits>
#include <utility>
#include <vector>

#include "optim/dense_nlp/found_minimum.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/e04.h"

namespace {

using xel::test::ErrorRecord;
using xel::test::found_minimum;
using xel::test::TemporaryFile;
using Vector = std::vector<double>;

constexpr double none = 1e20, nan = std::numeric_limits<double>::quiet_NaN();

double valley(const double x[], double g[])
{
    const double u = x[1] - x[0] * x[0], v = 1 - x[0];
    g[0] = -400 * x[0] * u - 2 * v;
    g[1] = 200 * u;
    return 100 * u * u + v * v;
}

// A problem of two variables with one linear and one nonlinear constraint, whose functions the tests replace.
struct Problem {
    std::function<double(const double x[], double g[])> f = [](const double x[], double g[]) {
        g[0] = 2 * (x[0] - 3);
        g[1] = 2 * (x[1] - 2);
        return (x[0] - 3) * (x[0] - 3) + (x[1] - 2) * (x[1] - 2);
    };
    std::function<double(const double x[], double g[])> c = [](const double x[], double g[]) {
        g[0] = 2 * x[0];
        g[1] = 2 * x[1];
        return x[0] * x[0] + x[1] * x[1];
    };
    Vector a{1, 1}, bl{-none, -none, -none, -none}, bu{none, none, none, 4}, x{0.5, 0.5}, g{0, 0};
    double objf = nan;
    Xel_Optim_Options options;
    Xel_Comm comm{};
    ErrorRecord fail;
    int calls = 0, stops_at = 0;
    bool clears_count = false;  // of evaluations, in the record

    Problem()
    {
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.print_deriv = Xel_D_NoPrint;
    }
    ~Problem() { e04xzc(&options, "", nullptr); }

    void count(Xel_Comm* comm)
    {
        if (++calls == stops_at) comm->flag = -3;
        if (clears_count) comm->nfun = 0;
    }
    static void objective(Integer, const double x[], double* f, double g[], Xel_Comm* comm)
    {
        auto& problem = *static_cast<Problem*>(comm->user_data);
        double unwanted[2];
        *f = problem.f(x, comm->flag == 2 ? g : unwanted);
        problem.count(comm);
    }
    static void constraint(Integer, Integer, const Integer[], const double x[], double conf[], double conjac[],
                           Xel_Comm* comm)
    {
        auto& problem = *static_cast<Problem*>(comm->user_data);
        double unwanted[2];
        *conf = problem.c(x, comm->flag == 2 ? conjac : unwanted);
        problem.count(comm);
    }
    Integer solve(Integer ncnlin = 1, Integer nclin = 1)
    {
        comm.user_data = this;
        calls = 0;
        e04ucc(2, nclin, ncnlin, a.data(), 2, bl.data(), bu.data(), objective, constraint, x.data(), &objf, g.data(),
               &options, &comm, &fail);
        return fail.code;
    }
};

// Each iteration is reported, and a run that reaches their limit is no success.
TEST(NonlinearSolver, TakesFewStepsAndCountsThem)
{
    // Hock and Schittkowski, problem 28.
    const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        const double u = x[0] + x[1], v = x[1] + x[2];
        *f = u * u + v * v;
        g[0] = 2 * u;
        g[1] = 2 * (u + v);
        g[2] = 2 * v;
    };
    const double a[] = {1, 2, 3}, bl[] = {-none, -none, -none, 1}, bu[] = {none, none, none, 1};
    Problem p;
    static int reports;
    p.options.print_level = Xel_Iter;
    p.options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) { reports += comm->major_report; };
    const auto solve = [&](Integer most) {
        double x[] = {-4, 1, 1}, objf, g[3];
        reports = 0;
        p.options.max_iter = most;
        e04ucc(3, 1, 0, a, 3, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
        EXPECT_EQ(reports, p.options.iter + 1);
        return p.fail.code;
    };
    EXPECT_EQ(solve(50), XE_NOERROR);
    EXPECT_EQ(p.options.iter, 4);
    for (const Integer most : {0, 1, 2, 3}) EXPECT_EQ(solve(most), XW_TOO_MANY_ITER);
}

TEST(NonlinearSolver, TakesNoStepFromAMinimum)
{
    Problem p;
    p.x = {3, 2};
    p.options.verify_grad = Xel_NoCheck;
    EXPECT_EQ(p.solve(0), XW_NOT_CONVERGED);
    EXPECT_EQ(p.options.iter, 0);
    EXPECT_EQ(p.calls, 1);
}

TEST(NonlinearSolver, TellsInfeasibleProblems)
{
    Problem linear;
    linear.bl[2] = 5;
    linear.bu[0] = linear.bu[1] = 2;
    EXPECT_EQ(linear.solve(), XW_LIN_NOT_FEASIBLE);
    // x, the states and the sum of violations belong to one point.
    Problem bounds;
    bounds.a = {1, 5};
    bounds.bl = {0, 0, 20, -none};
    bounds.bu = {1, 1, 20, none};
    EXPECT_EQ(bounds.solve(), XW_LIN_NOT_FEASIBLE);
    EXPECT_NEAR(bounds.x[0], 1, 1e-12);
    EXPECT_NEAR(bounds.x[1], 3.8, 1e-12);
    EXPECT_EQ(bounds.options.state[1], -1);
    Problem nonlinear;
    nonlinear.f = valley;
    nonlinear.c = [](const double x[], double g[]) {
        g[0] = g[1] = 1;
        return x[0] + x[1];
    };
    nonlinear.bl[2] = 3;
    nonlinear.bu[3] = 1;
    EXPECT_EQ(nonlinear.solve(), XW_NONLIN_NOT_FEASIBLE);
    EXPECT_NEAR(nonlinear.x[0] + nonlinear.x[1], 3, 1e-7) << "the linear constraints hold all the same";
    nonlinear.options.obj_deriv = nonlinear.options.con_deriv = FALSE;
    EXPECT_EQ(nonlinear.solve(), XW_NONLIN_NOT_FEASIBLE);
}

double square_of_distance(const double x[], double g[])  // from (2, 1)
{
    g[0] = 2 * (x[0] - 2);
    g[1] = 2 * (x[1] - 1);
    return (x[0] - 2) * (x[0] - 2) + (x[1] - 1) * (x[1] - 1);
}

// Between these bounds many steps in a row can't reach the linearised hyperbola, but each brings x nearer to it.
TEST(NonlinearSolver, GetsAcrossManyInfeasibleSubproblems)
{
    Problem p;
    p.f = square_of_distance;
    p.c = [](const double x[], double g[]) {
        g[0] = 3 * x[1] - 2 * x[0] - 2;
        g[1] = 3 * x[0] - 2;
        return 3 * x[0] * x[1] - x[0] * x[0] - 2 * x[0] - 2 * x[1] - 30;
    };
    p.bl = {-10, -10, -none, 0};
    p.bu = {10, 10, none, 0};
    p.x = {0, 3};
    EXPECT_EQ(p.solve(), XE_NOERROR) << p.fail.message;
    EXPECT_NEAR(p.c(p.x.data(), p.g.data()), 0, 1e-7);
}

// A cart has to stop after 50 m as soon as it can: its place, speed and acceleration at some moments, and the duration,
// all from 1. As long as that is far too short, no subproblem can be met, and violations fall slowly.
TEST(NonlinearSolver, FindsHowLongACourseTakes)
{
    constexpr int steps = 21, moments = steps + 1, n = 3 * moments + 1, rows = 2 * steps, middle = steps / 2;
    const auto duration = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        std::fill_n(g, n, 0.0);
        g[n - 1] = 1;
        *f = x[n - 1];
    };
    const auto motion = [](Integer, Integer, const Integer[], const double x[], double c[], double[], Xel_Comm*) {
        const double half_step = x[n - 1] / steps / 2;
        for (int j = 0; j < 2; ++j, x += moments)  // the place follows from the speed, and that from the acceleration
            for (int i = 0; i < steps; ++i) *c++ = x[i + 1] - x[i] - half_step * (x[moments + i] + x[moments + i + 1]);
    };
    for (const double strongest : {1, 2, 5}) {
        Vector x(n, 1), bl(n + rows, -none), bu(n + rows, none), g(n);
        for (const int fixed : {0, moments, 2 * moments - 1}) bl[fixed] = bu[fixed] = 0;
        bl[steps] = bu[steps] = 50;
        std::fill_n(bl.begin() + 2 * moments, moments, -strongest);
        std::fill_n(bu.begin() + 2 * moments, moments, strongest);
        bl[n - 1] = 0;
        std::fill_n(bl.begin() + n, rows, 0);
        std::fill_n(bu.begin() + n, rows, 0);
        Problem p;
        p.options.con_deriv = FALSE;
        e04ucc(n, 0, rows, nullptr, n, bl.data(), bu.data(), duration, motion, x.data(), &p.objf, g.data(), &p.options,
               nullptr, &p.fail);
        EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
        EXPECT_NEAR(p.objf, steps * std::sqrt(50 / strongest / (middle * (middle + 1))), 1e-5) << strongest;
    }
}

// The point of a parabola that is nearest to another. The last working set can mislead the search for a step.
TEST(NonlinearSolver, ReachesAConstraintFromTheBounds)
{
    for (const double start : {0.1, 1.0, 3.0}) {
        Problem p;
        p.f = square_of_distance;
        p.c = [](const double x[], double g[]) {
            g[0] = 2 * x[0];
            g[1] = -1;
            return x[0] * x[0] - x[1];
        };
        p.bl = {0, 0, -none, 1};
        p.bu = {none, none, 3, 1};
        p.x = {start, 3};
        EXPECT_TRUE(found_minimum(p.solve())) << start << p.fail.message;
        EXPECT_NEAR(p.x[0] - 2, -2 * p.x[0] * (p.x[1] - 1), 1e-6) << start;
    }
}

// On the way F grows to more than 1e20, and no part of a step lowers the merit function.
TEST(NonlinearSolver, ReachesAConstraintAcrossASteepSlope)
{
    for (const double steepness : {20.0, 50.0, 100.0}) {
        Problem p;
        p.f = [=](const double x[], double g[]) {
            const double first = std::exp(10 * x[0]), second = std::exp(steepness * x[1]);
            g[0] = 10 * (first - 1);
            g[1] = steepness * (second - 1);
            return first - 10 * x[0] + second - steepness * x[1];
        };
        p.c = [](const double x[], double g[]) {
            g[0] = g[1] = 1;
            return x[0] + x[1];
        };
        p.bl[3] = p.bu[3] = 5;
        p.x = {0.01, 0.1 / steepness};
        EXPECT_TRUE(found_minimum(p.solve())) << steepness << p.fail.message;
        EXPECT_NEAR(p.x[0] + p.x[1], 5, 1e-7) << steepness;
        EXPECT_NEAR(p.g[0] / p.g[1], 1, 1e-3) << steepness;
    }
}

// Where no step can help a nonlinear constraint, the objective mustn't lead across the linear one: y <= 0.
TEST(NonlinearSolver, KeepsToLinearConstraintsWhenOthersAreImpossible)
{
    Problem problem;
    double highest = 0;
    problem.f = [&](const double x[], double g[]) {
        highest = std::max(highest, x[1]);
        g[0] = 2 * (x[0] - 4);
        g[1] = 2 * (x[1] - 3);
        return (x[0] - 4) * (x[0] - 4) + (x[1] - 3) * (x[1] - 3);
    };
    problem.c = [](const double[], double g[]) {
        g[0] = g[1] = 0;
        return 3.0;
    };
    problem.a = {0, -1};
    problem.bl[2] = problem.bl[3] = problem.bu[3] = 0;
    problem.x = {-4, -2};
    problem.options.verify_grad = Xel_NoCheck;
    EXPECT_EQ(problem.solve(), XW_NONLIN_NOT_FEASIBLE);
    EXPECT_LE(highest, 1e-8);
}

// A few nanograms may be all that is asked for.
TEST(NonlinearSolver, MeetsSmallRequirements)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        g[0] = g[1] = 1;
        return x[0] + x[1];
    };
    p.a = {1, 2};
    p.bl = {0, 0, 2.4e-9, -none};
    p.bu = {1e-3, 1e-3, none, none};
    p.x = {0, 0};
    EXPECT_TRUE(found_minimum(p.solve(0)));
    EXPECT_NEAR(p.objf, 1.2e-9, 1e-15);
}

// But a violation that the caller allows is none.
TEST(NonlinearSolver, KeepsToTheTolerancesThatItIsGiven)
{
    Problem p;
    p.a = {1, 2};
    p.bl = {0, 0, 2.4e-9, -none};
    p.x = {0, 0};
    p.options.lin_feas_tol = 1e-8;
    p.options.verify_grad = Xel_NoCheck;
    p.f = [](const double x[], double g[]) {
        g[0] = g[1] = 1;
        return x[0] + x[1];
    };
    EXPECT_TRUE(found_minimum(p.solve(0)));
    EXPECT_EQ(p.objf, 0);

    // A run ends sooner only where it meets both.
    const auto iterations = [](auto set) {
        Problem disk;
        disk.bu[3] = 1;
        set(disk.options);
        EXPECT_EQ(disk.solve(), XE_NOERROR) << disk.fail.message;
        return disk.options.iter;
    };
    const Integer usual = iterations([](auto&) {});
    EXPECT_LT(iterations([](auto& o) { o.optim_tol = o.nonlin_feas_tol = 0.1; }), usual);
    EXPECT_GT(iterations([](auto& o) { o.step_limit = 0.01; }), usual);
}

// Off the constraints, too, it says no more than that no better point was found.
TEST(NonlinearSolver, BlamesNoConstraintForWrongDerivatives)
{
    Problem problem;
    problem.c = [right = problem.c](const double x[], double g[]) {
        const double value = right(x, g);
        g[0] = -g[0];
        g[1] = -g[1];
        return value;
    };
    problem.x = {3, 3};
    problem.options.verify_grad = Xel_NoCheck;
    EXPECT_EQ(problem.solve(), XW_KT_CONDITIONS);
    EXPECT_GT(problem.options.conf[0], 4.1);
}

// The point of a disk that is nearest to one outside, with variables and the squared distance in units of their own.
TEST(NonlinearSolver, TellsTheSameInAnyUnit)
{
    const struct {
        double variables, objective;
    } units[] = {{1, 1}, {1, 1e-6}, {1, 1e6}, {1e-3, 1}, {1e3, 1}, {1e5, 1e-3}, {1e7, 1e7}};
    for (const auto& [variables, objective] : units)
        for (const bool derivatives : {true, false}) {
            const Problem natural;
            const auto in_units = [variables = variables](const auto& function, double unit) {
                return [=](const double x[], double g[]) {
                    const double at[] = {x[0] / variables, x[1] / variables}, value = unit * function(at, g);
                    g[0] *= unit / variables;
                    g[1] *= unit / variables;
                    return value;
                };
            };
            Problem p;
            p.f = in_units(natural.f, objective);
            p.c = in_units(natural.c, 1);
            p.x = {0.5 * variables, 0.5 * variables};
            p.options.obj_deriv = p.options.con_deriv = derivatives;
            SCOPED_TRACE(std::to_string(variables) + " " + std::to_string(objective));
            EXPECT_TRUE(found_minimum(p.solve())) << p.fail.message;
            EXPECT_NEAR(p.x[0] / variables, 6 / std::sqrt(13.0), 1e-5);
            EXPECT_NEAR(p.x[1] / variables, 4 / std::sqrt(13.0), 1e-5);
            EXPECT_NEAR(p.options.lambda[3] / objective, 1 - std::sqrt(13.0) / 2, 1e-4);
        }
}

// An ellipse has none at its centre.
TEST(NonlinearSolver, StartsWhereAConstraintHasNoSlope)
{
    for (const bool derivatives : {true, false}) {
        Problem p;
        p.f = [](const double x[], double g[]) {
            g[0] = 2 * (x[0] - 20);
            g[1] = 2 * (x[1] + 20);
            return (x[0] - 20) * (x[0] - 20) + (x[1] + 20) * (x[1] + 20);
        };
        p.c = [](const double x[], double g[]) {
            g[0] = x[0] / 50;
            g[1] = x[1] / 32;
            return x[0] * x[0] / 100 + x[1] * x[1] / 64;
        };
        p.bl[3] = p.bu[3] = 1;
        p.x = {0, 0};
        p.options.obj_deriv = p.options.con_deriv = derivatives;
        EXPECT_EQ(p.solve(), XE_NOERROR) << p.fail.message;
        EXPECT_NEAR(p.objf, 372.466606, 1e-5);
    }
}

// Parts of such a number would be too short for differences.
TEST(NonlinearSolver, StartsNextToZeroWithoutDerivatives)
{
    for (const double start : {0.0, 1e-6, 1e-9, 1e-12, 1e-15}) {
        Problem p;
        p.f = [](const double x[], double[]) {
            double unset[2];
            return valley(x, unset);
        };
        p.x = {start, 2 * start};
        p.options.obj_deriv = FALSE;
        EXPECT_TRUE(found_minimum(p.solve(0))) << start << p.fail.message;
        EXPECT_NEAR(p.x[0], 1, 1e-5) << start;
    }
}

// As where a cost begins beyond a limit.
TEST(NonlinearSolver, MovesVariablesThatMatterOnlyLater)
{
    for (const Integer ncnlin : {0, 1}) {
        Problem p;
        p.f = [](const double x[], double[]) {
            return std::pow(x[0] - 3, 2) + std::pow(std::max(x[0] - x[1], 0.0), 2);
        };
        p.bu[3] = 100;
        p.x = {0, 1};
        p.options.obj_deriv = FALSE;
        EXPECT_TRUE(found_minimum(p.solve(ncnlin))) << p.fail.message;
        EXPECT_NEAR(p.objf, 0, 1e-10) << ncnlin;
    }
    // At the start this one is a line.
    Problem line;
    line.f = [](const double x[], double[]) { return std::pow(std::max(x[0] - 6.4, 0.0), 2) - x[0] / 2; };
    line.c = [](const double x[], double[]) { return x[0] * x[0]; };
    line.bu[3] = 49;
    line.x = {0, 0};
    line.options.obj_deriv = line.options.con_deriv = FALSE;
    EXPECT_TRUE(found_minimum(line.solve())) << line.fail.message;
    EXPECT_NEAR(line.x[0], 6.65, 1e-5);
    // The nearest point to (3, 2) of a flat area with a round end.
    Problem p;
    p.c = [](const double x[], double[]) { return x[0] * x[0] + std::pow(std::max(x[1] - 1, 0.0), 2); };
    p.x = {0.5, 0};
    p.options.con_deriv = FALSE;
    EXPECT_TRUE(found_minimum(p.solve())) << p.fail.message;
    EXPECT_NEAR(p.x[0], 6 / std::sqrt(10), 1e-5);
    EXPECT_NEAR(p.x[1], 1 + 2 / std::sqrt(10), 1e-5);
}

// Next to this one the function rises without limit.
TEST(NonlinearSolver, EstimatesDerivativesNextToABound)
{
    Problem p;
    p.f = [](const double x[], double[]) { return std::exp(0.4 * x[0]) - std::log(x[0]) + x[1] * x[1]; };
    p.bl[0] = 0;
    p.x = {11, 3};
    p.options.obj_deriv = FALSE;
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(0.4 * std::exp(0.4 * p.x[0]), 1 / p.x[0], 1e-5);
}

// On the way there F comes to curve a million times as much along the second number.
TEST(NonlinearSolver, FitsWithoutDerivativesFromAfar)
{
    for (const double start : {0.03, 0.1, 0.3, 1.0, 3.0, 10.0}) {
        Problem p;
        p.f = [](const double x[], double[]) {
            constexpr double t[] = {100, 200, 400, 700}, y[] = {11, 22, 41, 64};
            double sum = 0;
            for (int i = 0; i < 4; ++i) sum += std::pow(x[0] * (1 - 1 / std::sqrt(1 + 2 * x[1] * t[i])) - y[i], 2);
            return sum;
        };
        p.x = {start, start};
        p.options.obj_deriv = FALSE;
        p.options.max_iter = 200;
        EXPECT_TRUE(found_minimum(p.solve(0))) << start << p.fail.message;
        EXPECT_NEAR(p.objf, 0.330832, 1e-6) << start;
    }
}

// A rate that the first trial makes 20 times as large has no effect any more.
TEST(NonlinearSolver, DoesntLeapOntoAPlateau)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        constexpr double y[] = {0, 13, 23, 30, 35, 39, 42, 44, 45, 47, 48};
        double sum = g[0] = g[1] = 0;
        for (int t = 0; t < 11; ++t) {
            const double left = std::exp(-x[1] * t), error = x[0] * (1 - left) - y[t];
            sum += error * error;
            g[0] += 2 * error * (1 - left);
            g[1] += 2 * error * x[0] * t * left;
        }
        return sum;
    };
    p.x = {1, 1};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.objf, 0.685748, 1e-6);
}

// The vapour pressure of water, in Pa, by the heat that it takes. Of a short first trial four digits don't show the gain.
TEST(NonlinearSolver, TakesTheWholeStepWhereAShortOneIsLostInErrors)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        constexpr double y[] = {611.3, 1228.1, 2338.8, 4245.5, 7381.4, 12344, 19932, 31176, 47373, 70117, 101320};
        double sum = g[0] = g[1] = 0;
        for (int i = 0; i < 11; ++i) {
            const double w = (1 / (273.15 + 10 * i) - 1 / 298.15) / 8.314;
            const double part = std::exp(-x[1] * w), error = x[0] * part - y[i];
            sum += error * error;
            g[0] += 2 * error * part;
            g[1] -= 2 * error * x[0] * w * part;
        }
        const double last_digit = std::pow(10, std::floor(std::log10(sum)) - 3);
        return std::round(sum / last_digit) * last_digit;
    };
    p.x = {1, 1000};
    p.options.f_prec = 5e-4;
    p.solve(0);
    EXPECT_NEAR(p.x[0], 3370.9, 1);
    EXPECT_NEAR(p.x[1], 41994, 10);
}

// A model that remembers how much the valley's walls curve at the start takes twice as long.
TEST(NonlinearSolver, ComesBackFromAfar)
{
    for (const double x : {-500.0, -200.0, 200.0, 500.0})
        for (const double y : {-3.0, -1.0, 0.0}) {
            Problem p;
            p.f = valley;
            p.x = {x, y};
            p.options.max_iter = 35;
            EXPECT_TRUE(found_minimum(p.solve(0))) << x << " " << y << p.fail.message;
            EXPECT_NEAR(p.x[0], 1, 1e-5);
        }
}

TEST(NonlinearSolver, SolvesSteepProblems)
{
    for (const double steepness : {1e10, 1e15}) {
        Problem p;
        p.f = [=](const double x[], double g[]) {
            const double f = valley(x, g);
            g[0] *= steepness;
            g[1] *= steepness;
            return steepness * f;
        };
        p.x = {-1.2, 1};
        p.solve(0);
        EXPECT_NEAR(p.x[0], 1, 1e-6) << steepness << " " << p.fail.message;
        EXPECT_NEAR(p.x[1], 1, 1e-6);
    }
}

TEST(NonlinearSolver, CallsNothingOptimalThatIsnt)
{
    const auto falls_for_ever = [](const double x[], double g[]) {
        g[0] = g[1] = 1;
        return x[0] + x[1];
    };
    const auto overflows = [](const double x[], double g[]) {
        g[0] = g[1] = 1e300 * x[0];
        return 1e308 * (10 + x[0] * x[0]);
    };
    const auto has_no_value = [](const double x[], double[]) { return std::log(-1 - x[0] * x[0]) + x[1] * x[1]; };
    Problem unbounded, infinite, idle, undefined;
    unbounded.f = falls_for_ever;
    infinite.f = overflows;
    infinite.options.verify_grad = Xel_NoCheck;
    idle.options.minor_max_iter = 0;
    undefined.f = has_no_value;
    undefined.x = {0, 1};
    undefined.options.obj_deriv = FALSE;
    for (Problem* p : {&unbounded, &infinite, &idle, &undefined})
        EXPECT_EQ(p->solve(0), XW_KT_CONDITIONS) << p->fail.message;
}

TEST(NonlinearSolver, ReturnsSlopesAsTheDifferencesShowThem)
{
    Problem p;
    p.f = [](const double x[], double[]) { return 5e-8 * x[0] + x[1] * x[1]; };
    p.x = {0, 0};
    p.options.obj_deriv = FALSE;
    p.options.f_diff_int = p.options.c_diff_int = 1e-7;
    p.options.max_iter = 0;
    p.solve(0);
    EXPECT_DOUBLE_EQ(p.g[0], 5e-8);
}

TEST(NonlinearSolver, CountsForItself)
{
    Problem p;
    p.f = valley;
    p.clears_count = true;
    EXPECT_EQ(p.solve(0), XE_NOERROR);
    EXPECT_NEAR(p.objf, 0, 1e-12);
    EXPECT_EQ(p.options.nf, p.calls);
}

// Estimated derivatives with nonlinear constraints allow no steps beyond those of the model.
TEST(NonlinearSolver, LearnsThatAFunctionIsFlat)
{
    Problem p;
    p.f = [](const double x[], double[]) { return 1e-4 * ((x[0] - 1) * (x[0] - 1) + (x[1] - 0.5) * (x[1] - 0.5)); };
    p.options.obj_deriv = FALSE;
    p.x = {-1, -1};
    p.solve();
    EXPECT_EQ(p.fail.code, XE_NOERROR) << p.fail.message;
    EXPECT_NEAR(p.x[0], 1, 1e-3);
    EXPECT_NEAR(p.x[1], 0.5, 1e-3);
}

TEST(NonlinearSolver, NamesTheWrongDerivative)
{
    for (const bool in_constraint : {false, true}) {
        Problem problem;
        auto& function = in_constraint ? problem.c : problem.f;
        function = [right = function](const double x[], double g[]) {
            const double value = right(x, g);
            g[1] = -g[1];
            return value;
        };
        problem.x = {2, 5};
        problem.options.verify_grad = Xel_CheckObjCon;
        problem.options.print_deriv = Xel_D_Full;
        const TemporaryFile printout;
        std::snprintf(problem.options.outfile, sizeof problem.options.outfile, "%s", printout.name());
        EXPECT_EQ(problem.solve(), XE_DERIV_ERRORS);
        const std::string text = printout.text();
        EXPECT_NE(text.find(in_constraint ? "in row 1 column 2" : "in element 2"), std::string::npos) << text;
        EXPECT_NE(text.find(in_constraint ? "XXX There seem to be 1 incorrect Jacobian elements"
                                          : "XXX There seem to be 1 incorrect objective gradient elements"),
                  std::string::npos);
    }
}

// They still lead downhill.
TEST(NonlinearSolver, GoesOnWithDerivativesThatAreATenthOff)
{
    for (const double factor : {0.9, 1.1})
        for (const bool in_constraint : {false, true}) {
            Problem problem;
            auto& function = in_constraint ? problem.c : problem.f;
            function = [right = function, factor](const double x[], double g[]) {
                const double value = right(x, g);
                g[0] *= factor;
                g[1] *= factor;
                return value;
            };
            problem.options.print_deriv = Xel_D_Full;
            const TemporaryFile printout;
            std::snprintf(problem.options.outfile, sizeof problem.options.outfile, "%s", printout.name());
            EXPECT_NE(problem.solve(), XE_DERIV_ERRORS) << factor << in_constraint;
            EXPECT_NE(printout.text().find(in_constraint ? "XXX The Jacobian seems to be incorrect"
                                                         : "XXX The objective gradient seems to be incorrect"),
                      std::string::npos);
        }
}

TEST(NonlinearSolver, GetsOverUndefinedPointsButNotFromOne)
{
    // -log x0 - log(1 - x0) + x1^2 is defined between 0 and 1.
    for (const bool derivatives : {true, false}) {
        Problem problem;
        problem.f = [](const double x[], double g[]) {
            g[0] = -1 / x[0] + 1 / (1 - x[0]);
            g[1] = 2 * x[1];
            return -std::log(x[0]) - std::log(1 - x[0]) + x[1] * x[1];
        };
        problem.options.obj_deriv = problem.options.con_deriv = derivatives;
        problem.x = {0.01, 3};
        problem.bu[3] = none;
        const Integer code = problem.solve();
        EXPECT_TRUE(found_minimum(code));
        EXPECT_NEAR(problem.x[0], 0.5, 1e-6);
        for (const Xel_GradCheck check : {Xel_SimpleCheck, Xel_NoCheck}) {
            problem.options.verify_grad = check;
            problem.x = {2, 3};
            EXPECT_NE(problem.solve(), XE_NOERROR);
        }
    }
}

// As at both ends of a way, where the speed is 0 and time depends on its root: x1^2 with x1 >= 1 less a root that is 0.
TEST(NonlinearSolver, TakesNoNoticeOfInfiniteSlopesByFixedVariables)
{
    for (const double fixed : {0.0, 5.0})  // sqrt(x0) and sqrt(5 - x0)
        for (const bool derivatives : {true, false}) {
            Problem p;
            p.f = [](const double x[], double g[]) {
                g[0] = 0;
                g[1] = 2 * x[1];
                return x[1] * x[1];
            };
            p.c = [=](const double x[], double g[]) {
                const double side = fixed == 0 ? 1 : -1, root = std::sqrt(side * (x[0] - fixed));
                if (derivatives) {
                    g[0] = side / (2 * root);
                    g[1] = 1;
                }
                return root + x[1];
            };
            p.bl = {fixed, -none, -none, 1};
            p.bu = {fixed, none, none, none};
            p.x = {fixed, 3};
            p.options.con_deriv = derivatives;
            p.options.verify_grad = Xel_CheckObjCon;
            p.options.print_deriv = Xel_D_Full;
            const TemporaryFile printout;
            std::snprintf(p.options.outfile, sizeof p.options.outfile, "%s", printout.name());
            EXPECT_TRUE(found_minimum(p.solve())) << p.fail.message;
            EXPECT_NEAR(p.x[1], 1, 1e-8) << fixed << derivatives;
            EXPECT_EQ(printout.text().find("XXX"), std::string::npos) << printout.text();
        }
}

// The search sees only values then, and leads to a bound where x0 has an infinite slope.
TEST(NonlinearSolver, EstimatesInfiniteSlopesWhereSomeMayBeLeftOut)
{
    for (const bool gives_second : {false, true}) {
        Problem p;
        p.f = [=](const double x[], double g[]) {
            g[0] = -0.5 / std::sqrt(x[0]);
            if (gives_second) g[1] = -2 / std::sqrt(x[1]);
            return -std::sqrt(x[0]) - 4 * std::sqrt(x[1]);
        };
        p.options.obj_deriv = FALSE;
        p.bl = {0, 0, 100, 0};
        p.bu[2] = 100;
        p.x = {50, 50};
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_NEAR(p.objf, -std::sqrt(1700), 1e-6) << gives_second;
    }
}

// Not even by a last digit.
TEST(NonlinearSolver, EvaluatesNothingBeyondABound)
{
    for (const double start : {-0.5, -0.7, -0.8, -1.1}) {
        Problem p;
        p.x[0] = start;
        p.bu[0] = 0.3;
        double largest = start;
        p.f = [&, f = p.f](const double x[], double g[]) {
            largest = std::max(largest, x[0]);
            return f(x, g);
        };
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_EQ(largest, 0.3) << start;
    }
}

// The first point that suits the row has a variable at its bound, where rounding errors would leave the logarithm no
// value.
TEST(NonlinearSolver, StartsWithinBounds)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        g[0] = std::log(x[0]);
        g[1] = std::log(x[1]) + 3;
        return x[0] * (g[0] - 1) + x[1] * (g[1] - 1);
    };
    p.bl = {1e-10, 1e-10, 1, -none};
    p.bu[2] = 1;
    p.x = {2, 1};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.x[1], 1 / (1 + std::exp(3)), 1e-7);
}

// The nearest point on the row leaves nothing of one good, and the root has no slope there.
TEST(NonlinearSolver, SpendsABudgetOnAllGoods)
{
    for (const Vector& start : {Vector{0, 0}, {100, 1}, {1, 100}}) {
        Problem p;
        p.f = [](const double x[], double g[]) {
            const double f = -std::sqrt(x[0] * x[1]);
            g[0] = f / (2 * x[0]);
            g[1] = f / (2 * x[1]);
            return f;
        };
        p.a = {2, 5};
        p.bl = {0, 0, 20, -none};
        p.bu[2] = 20;
        p.x = start;
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_NEAR(p.x[0], 5, 1e-5);
    }
}

// The nearest point on the row leaves only what is needed of one good. That is of more use than equal parts are, but the
// roots have no finite slope there.
TEST(NonlinearSolver, SpendsABudgetOnMoreThanNeeds)
{
    for (const Vector& needs : {Vector{0, 0}, {5, 2}}) {
        Problem p;
        p.f = [&](const double x[], double g[]) {
            const double u = std::sqrt(x[0] - needs[0]), v = std::sqrt(x[1] - needs[1]);
            g[0] = -0.5 / u;
            g[1] = -0.5 / v;
            return -u - v;
        };
        p.a = {1, 5};
        p.bu[2] = 20 + needs[0] + 5 * needs[1];
        p.bl = {needs[0], needs[1], p.bu[2], -none};
        p.x = {100, 100};
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_NEAR(p.x[1] - needs[1], 2.0 / 3, 1e-5);
    }
}

// What is left over counts like both goods, and nothing is where the row ends.
TEST(NonlinearSolver, LeavesSomeOfABudget)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        const double left = 24 - x[0] - x[1];
        for (const int j : {0, 1}) g[j] = 1 / left - 1 / x[j];
        return -std::log(x[0]) - std::log(x[1]) - std::log(left);
    };
    p.bl = {0, 0, -none, -none};
    p.bu[2] = 24;
    p.x = {100, 100};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.x[0], 8, 1e-5);
}

// The way to the row ends where the root in the constraint has no finite slope.
TEST(NonlinearSolver, LeavesACornerOfTheConstraints)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        g[0] = 1;
        g[1] = 0;
        return x[0];
    };
    p.c = [](const double x[], double g[]) {
        const double c = std::sqrt(x[0] * x[1]);
        g[0] = c / (2 * x[0]);
        g[1] = 0.5 * std::sqrt(x[0] / x[1]);
        return c;
    };
    p.bl = {0, 0, 100, 40};
    p.bu = {none, none, 100, none};
    p.x = {300, 50};
    EXPECT_TRUE(found_minimum(p.solve())) << p.fail.message;
    EXPECT_NEAR(p.x[0], 20, 1e-5);
}

// Differences give the root a finite slope even where there is nothing of one good.
TEST(NonlinearSolver, SpendsABudgetOnAllGoodsWithoutDerivatives)
{
    Problem p;
    p.f = [](const double x[], double[]) { return -std::pow(x[0] * x[1], 0.1); };
    p.options.obj_deriv = FALSE;
    p.a = {1, 2};
    p.bl = {0, 0, 20, -none};
    p.bu[2] = 20;
    p.x = {100, 100};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.x[0], 10, 1e-3);
}

// Costs of goods and what they are worth, c x - 10 a log(1 + x), from any amounts. A good that leaps holds back all others
// at first, which takes some more iterations.
TEST(NonlinearSolver, PlansADozenGoods)
{
    constexpr int goods = 12;
    static int plan;
    static const auto part = [](int j, int factor) { return (41 * j + 13 * plan) * factor % 97 / 97.0; };
    const auto f = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer j = 0; j < n; ++j) {
            const double worth = 10 + 890 * part(j, 61), cost = 1 + 19 * part(j, 37);
            *f += cost * x[j] - worth * std::log(1 + x[j]);
            g[j] = cost - worth / (1 + x[j]);
        }
    };
    const Vector bl(goods, 0), bu(goods, none);
    for (plan = 1; plan <= 40; ++plan) {
        double x[goods], objf, g[goods];
        for (int j = 0; j < goods; ++j) x[j] = 1 + 89 * part(j, 23);
        Problem p;
        p.options.max_iter = 100;
        e04ucc(goods, 0, 0, nullptr, 0, bl.data(), bu.data(), f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
        EXPECT_TRUE(found_minimum(p.fail.code)) << plan << p.fail.message;
        for (int j = 0; j < goods; ++j) {
            const double best = (10 + 890 * part(j, 61)) / (1 + 19 * part(j, 37)) - 1;
            EXPECT_NEAR(x[j], std::max(best, 0.0), 1e-3 * (1 + best)) << plan;
        }
    }
}

// Five decays in one sum of squares, read to a tenth. The first step would make some rates so large that all is flat there.
TEST(NonlinearSolver, FitsSeveralDecaysAtOnce)
{
    const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        constexpr double heights[] = {50, 44, 43, 7, 29}, rates[] = {0.4, 1.3, 0.2, 0.4, 0.9};
        *f = 0;
        for (int k = 0; k < 5; ++k) {
            const double h = x[2 * k], r = x[2 * k + 1];
            g[2 * k] = g[2 * k + 1] = 0;
            for (int t = 0; t < 8; ++t) {
                const double left = std::exp(-r * t);
                const double error = h * left - std::round(10 * heights[k] * std::exp(-rates[k] * t)) / 10;
                *f += error * error;
                g[2 * k] += 2 * error * left;
                g[2 * k + 1] -= 2 * error * h * t * left;
            }
        }
    };
    const Vector bl(10, 0), bu(10, none);
    Vector x(10, 1), g(10);
    double objf;
    Problem p;
    e04ucc(10, 0, 0, nullptr, 0, bl.data(), bu.data(), f, nullptr, x.data(), &objf, g.data(), &p.options, nullptr,
           &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(objf, 0.0229, 1e-4);
}

// Two towns from which 240 and 850 leave, and three at which as many arrive: the rows leave no room beside them.
TEST(NonlinearSolver, SharesTripsWhereNoneAreToSpare)
{
    const auto f = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer j = 0; j < n; ++j) {
            *f += x[j] * std::log(x[j]);
            g[j] = std::log(x[j]) + 1;
        }
    };
    const double a[] = {1, 1, 1, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, 1, 0, 0, 1};
    const double bl[] = {0, 0, 0, 0, 0, 0, -none, -none, 390, 370, 330};
    const double bu[] = {none, none, none, none, none, none, 240, 850, none, none, none};
    for (const double start : {0, 100, 200}) {
        double x[6], objf, g[6];
        std::fill_n(x, 6, start);
        Problem p;
        e04ucc(6, 5, 0, a, 6, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
        EXPECT_TRUE(found_minimum(p.fail.code)) << start << p.fail.message;
        EXPECT_NEAR(x[0], 390.0 * 240 / 1090, 0.01);
    }
}

// The way to the row takes 3 off each variable: of the last one it leaves nothing but a rounding error.
TEST(NonlinearSolver, LeavesACornerMissedByARoundingError)
{
    const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        const double parts[] = {3, 6, 1};
        *f = 0;
        for (int j = 0; j < 3; ++j) {
            g[j] = -parts[j] / x[j];
            *f -= parts[j] * std::log(x[j]);
        }
    };
    const double a[] = {1, 1, 1}, bl[] = {0, 0, 0, 10}, bu[] = {none, none, none, 10};
    double x[] = {9, 7, 3}, objf, g[3];
    Problem p;
    e04ucc(3, 1, 0, a, 3, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(x[2], 1, 1e-5);
}

// x y z has no slope where only one of them is left. That is its minimum, but not its maximum.
TEST(NonlinearSolver, StaysInACornerOnlyForAnOptimum)
{
    for (const double sign : {-1.0, 1.0}) {
        const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
            for (int j = 0; j < 3; ++j) g[j] = comm->real_data[0] * x[(j + 1) % 3] * x[(j + 2) % 3];
            *f = g[0] * x[0];
        };
        const double a[] = {1, 1, 1}, bl[] = {0, 0, 0, 12}, bu[] = {none, none, none, 12};
        double x[] = {0, 0, 0}, objf, g[3], data[] = {sign};
        Problem p;
        p.comm.real_data = data;
        e04ucc(3, 1, 0, a, 3, bl, bu, f, nullptr, x, &objf, g, &p.options, &p.comm, &p.fail);
        EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
        EXPECT_NEAR(objf, sign < 0 ? -64 : 0, 1e-6);
    }
}

// The mean of 4 groups of 2, and the standard deviation between them, from a likelihood that only knows its square: it
// passes 0. With constraints, too, as long as these don't hold x.
TEST(NonlinearSolver, FindsADeviationBetweenGroups)
{
    for (const auto& [nclin, ncnlin] : {std::pair{0, 0}, {0, 1}, {1, 0}, {1, 1}})
        for (const double start : {1.0, 2.0, 5.0}) {
            Problem p;
            p.f = [](const double x[], double g[]) {
                const double variance = 1 + 2 * x[1] * x[1], off = x[0] - 20, squares = 12 + 8 * off * off;
                g[0] = 8 * off / variance;
                g[1] = 2 * x[1] * (4 - squares / variance) / variance;
                return 2 * std::log(variance) + squares / variance / 2;
            };
            p.bl[1] = 0;
            p.bu[2] = p.bu[3] = 1000;
            p.x = {0, start};
            EXPECT_EQ(p.solve(ncnlin, nclin), XE_NOERROR) << p.fail.message;
            EXPECT_NEAR(p.x[1], 1, 1e-5);
        }
}

// What lies half a metre below 0, by its distances from eight points on the ground. Without derivatives its depth may
// end next to the ground, not on it.
TEST(NonlinearSolver, FindsADepthFromNextToTheGround)
{
    for (const double place : {1, 5, 10, 20})
        for (const double depth : {2, 5, 10, 20, 50}) {
            Problem p;
            p.options.obj_deriv = FALSE;
            p.f = [](const double x[], double[]) {
                double sum = 0;
                for (int t = -14; t <= 14; t += 4) sum += std::pow(std::hypot(x[0] - t, x[1]) - std::hypot(t, 0.5), 2);
                return sum;
            };
            p.bl[1] = 0;
            p.x = {place, depth};
            EXPECT_TRUE(found_minimum(p.solve(0, 0))) << p.fail.message;
            EXPECT_NEAR(p.x[1], 0.5, 1e-3) << place << ", " << depth;
        }
}

// The deviations between 6 regions, 4 towns in each and 3 people in each of these, from their mean squares, and two
// shares, of which the first one is rightly 0. A row makes two deviations equal, or only holds the shares.
TEST(NonlinearSolver, FindsDeviationsBesideRows)
{
    static const double* mean_squares;
    const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        constexpr double freedom[] = {5, 18, 48}, people[3][3] = {{12, 3, 1}, {0, 3, 1}, {0, 0, 1}};
        *f = x[3] * x[3] + (x[4] - 2) * (x[4] - 2);
        g[0] = g[1] = g[2] = 0;
        g[3] = 2 * x[3];
        g[4] = 2 * (x[4] - 2);
        for (int i = 0; i < 3; ++i) {
            double variance = 0;
            for (int j = 0; j < 3; ++j) variance += people[i][j] * x[j] * x[j];
            const double ratio = mean_squares[i] / variance;
            *f += freedom[i] / 2 * (std::log(variance) + ratio);
            for (int j = 0; j < 3; ++j) g[j] += freedom[i] * (1 - ratio) / variance * people[i][j] * x[j];
        }
    };
    const double pooled = (5 * 2 + 18 * 3) / 23.0;  // regions differ less than towns do
    const struct {
        double mean_squares[3], row[5], sum, shares[2], deviations[3];
    } cases[] = {{{1.6, 1.12, 1}, {1, -1, 0, 0, 0}, 0, {0, 2}, {0.2, 0.2, 1}},
                 {{2, 3, 1.4}, {0, 0, 0, 1, 1}, 1, {0.5, 0.5}, {0, std::sqrt((pooled - 1.4) / 3), std::sqrt(1.4)}}};
    for (const auto& c : cases)
        for (const double start : {1, 2, 3, 5}) {
            mean_squares = c.mean_squares;
            const double bl[] = {0, 0, 0.01, 0, 0, c.sum}, bu[] = {none, none, none, none, none, c.sum};
            double x[] = {start, start, start, c.shares[0], c.shares[1]}, objf, g[5];
            Problem p;
            e04ucc(5, 1, 0, c.row, 5, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
            EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
            for (int j = 0; j < 3; ++j) EXPECT_NEAR(x[j], c.deviations[j], 1e-3) << start;
        }
}

// Two heights, of which the second one may be rightly 0, beside a row that the start violates: the way onto it ends on a
// bound, where a height has no slope.
TEST(NonlinearSolver, FindsHeightsFromBeyondARow)
{
    const struct {
        double root, factor;  // (x^2 - 4)^2 + factor (y^2 - root)^2 or, for root 0, + factor y^2
    } cases[] = {{1, 1}, {0, 30}};
    for (const auto& [root, factor] : cases) {
        Problem p;
        p.f = [root = root, factor = factor](const double x[], double g[]) {
            const double u = x[0] * x[0] - 4, v = root > 0 ? x[1] * x[1] - root : x[1];
            g[0] = 4 * u * x[0];
            g[1] = 2 * factor * v * (root > 0 ? 2 * x[1] : 1);
            return u * u + factor * v * v;
        };
        p.a = {1, 1};
        p.bl = {0, 0, -none, -none};
        p.bu[2] = 3.5;
        p.x = {5, 5};
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_NEAR(p.x[0], 2, 1e-5);
        EXPECT_NEAR(p.x[1], root, 1e-5);
    }
}

// x y + z^2 / 10 is largest in a ball where z = 0. Beside that it is larger only by what the ball's tolerance allows.
TEST(NonlinearSolver, LeavesNoBoundForATolerance)
{
    const auto f = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = -x[0] * x[1] - 0.1 * x[2] * x[2];
        g[0] = -x[1];
        g[1] = -x[0];
        g[2] = -0.2 * x[2];
    };
    const auto ball = [](Integer, Integer, const Integer[], const double x[], double c[], double jacobian[],
                         Xel_Comm*) {
        c[0] = x[0] * x[0] + x[1] * x[1] + x[2] * x[2];
        for (int j = 0; j < 3; ++j) jacobian[j] = 2 * x[j];
    };
    const double bl[] = {0, 0, 0, -none}, bu[] = {none, none, none, 1};
    for (const double height : {0.01, 0.1, 0.5}) {
        double x[] = {0.5, 0.4, height}, objf, g[3];
        Problem p;
        e04ucc(3, 0, 1, nullptr, 0, bl, bu, f, ball, x, &objf, g, &p.options, nullptr, &p.fail);
        EXPECT_TRUE(found_minimum(p.fail.code)) << height << p.fail.message;
        EXPECT_NEAR(objf, -0.5, 1e-8);
    }
}

// A share of 0.995 counts as 1, where the likelihood of 30 successes in 100 has no value; without derivatives, too.
TEST(NonlinearSolver, StartsNextToABoundThatNothingCanReach)
{
    for (const bool has_derivatives : {true, false}) {
        Problem p;
        p.f = [=](const double x[], double g[]) {
            if (has_derivatives) {
                g[0] = -30 / x[0] + 70 / (1 - x[0]);
                g[1] = 2 * x[1];
            }
            return -30 * std::log(x[0]) - 70 * std::log(1 - x[0]) + x[1] * x[1];
        };
        p.options.obj_deriv = has_derivatives;
        p.bl[0] = 0;
        p.bu[0] = 1;
        p.x = {0.995, 0.5};
        EXPECT_TRUE(found_minimum(p.solve(0, 0))) << p.fail.message;
        EXPECT_NEAR(p.x[0], 0.3, 1e-5);
    }
}

// 0.995 counts as 1: as the share of two peaks and as the lowest value of a rise, where F falls at once, and as what
// lags keep of their last value, where their level has no effect. At level 0 the first lag leaves only its trend to
// fit; the second one's swing has the wrong sign, so that F rises. The third one begins at its level. But 1612 doesn't
// count as 1600: that is too far from the peak to see it.
TEST(NonlinearSolver, FitsCurvesFromNextToABound)
{
    using Complex = std::complex<double>;
    struct Curve {
        Complex (*at)(double t, const Complex x[]);
        Vector parameters, start;
        double lower = 0, upper = 1;
        bool has_derivatives = false;

        // Sets also its slopes: imaginary steps have no rounding errors.
        double error(int t, const double x[], double slopes[]) const
        {
            constexpr double step = 1e-30;
            const Vector& p = parameters;
            const std::vector<Complex> right(p.begin(), p.end());
            std::vector<Complex> here(x, x + p.size());
            for (std::size_t j = 0; j < p.size() && has_derivatives; ++j) {
                here[j] += Complex(0, step);
                slopes[j] = at(t, here.data()).imag() / step;
                here[j] = x[j];
            }
            return (at(t, here.data()) - at(t, right.data())).real();
        }
    };
    Curve curves[] = {
        {[](double t, const Complex x[]) {
             const Complex first = t - 3 - x[1], second = t - 6 - x[1];
             return x[0] * std::exp(-0.5 * first * first) + (1.0 - x[0]) * std::exp(-0.5 * second * second);
         },
         {0.1, -1},
         {0.995, 0}},
        {[](double t, const Complex x[]) { return x[0] + (1.0 - x[0]) / (1.0 + std::exp(4.5 + x[1] - t)); },
         {0.3, 0.7},
         {0.995, 0}},
        {[](double t, const Complex x[]) { return x[1] * (1.0 - std::pow(x[0], t + 1)) + x[2] * t; },
         {0.8, 2, 0.5},
         {0.995, 0, 0}},
        {[](double t, const Complex x[]) { return (x[1] + x[2] * std::cos(3 * t)) * (1.0 - std::pow(x[0], t + 1)); },
         {0.8, 3, -2},
         {0.995, 0, 1}},
        {[](double t, const Complex x[]) { return 20.0 + (x[1] - 20.0) * (1.0 - std::pow(x[0], t + 1)); },
         {0.8, 30},
         {0.995, 20}},
        {[](double t, const Complex x[]) {
             const Complex way = (1600 + 4 * t - x[0]) / x[2];
             return x[1] * std::exp(-0.5 * way * way);
         },
         {1612, 10, 4},
         {1612, 10, 2},
         1600,
         none},
    };
    const auto residuals = [](Integer m, Integer, const double x[], double f[], double slopes[], Integer td,
                              Xel_Comm* comm) {
        for (Integer t = 0; t < m; ++t) f[t] = static_cast<const Curve*>(comm->user_data)->error(t, x, slopes + t * td);
    };
    const auto sum = [](Integer n, const double x[], double* f, double g[], Xel_Comm* comm) {
        const auto& curve = *static_cast<const Curve*>(comm->user_data);
        Vector total(n), slopes(n);
        *f = 0;
        for (int t = 0; t < 10; ++t) {
            const double error = curve.error(t, x, slopes.data());
            *f += error * error;
            for (Integer j = 0; j < n; ++j) total[j] += 2 * error * slopes[j];
        }
        if (curve.has_derivatives) std::copy(total.begin(), total.end(), g);
    };
    const double y[10] = {}, row[] = {1, 1, 1};
    for (Curve& curve : curves)
        for (int way = 0; way < 8; ++way) {
            const bool squares = way & 1;
            const Integer n = static_cast<Integer>(curve.parameters.size()), nclin = (way & 2) / 2;
            curve.has_derivatives = way & 4;
            // Beside a row, where slopes are estimated, the first one begins elsewhere and ends in another minimum.
            if (&curve == curves && nclin > 0 && !curve.has_derivatives) continue;
            Vector x = curve.start, bl(n + 1, -none), bu(n + 1, none);
            bl[0] = curve.lower;
            bu[0] = curve.upper;
            bu[n] = 1e4;
            double objf, f[10], slopes[30];
            Problem p;
            p.options.obj_deriv = curve.has_derivatives;
            p.options.max_iter = 200;
            p.comm.user_data = &curve;
            if (squares)
                e04unc(10, n, nclin, 0, row, n, bl.data(), bu.data(), y, residuals, nullptr, x.data(), &objf, f, slopes,
                       n, &p.options, &p.comm, &p.fail);
            else
                e04ucc(n, nclin, 0, row, n, bl.data(), bu.data(), sum, nullptr, x.data(), &objf, slopes, &p.options,
                       &p.comm, &p.fail);
            SCOPED_TRACE(std::to_string(&curve - curves) + " " + std::to_string(way));
            EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
            for (Integer j = 0; j < n; ++j) EXPECT_NEAR(x[j], curve.parameters[j], 1e-4);
        }
}

// The year 2005 is no size: a first step as long would end where nothing rises any more.
TEST(NonlinearSolver, TakesNoYearForASize)
{
    const auto sum = [](Integer, const double x[], double* f, double[], Xel_Comm*) {
        *f = 0;
        for (int t = 1990; t <= 2020; t += 2)
            *f += std::pow(x[0] / (1 + std::exp(-x[1] * (t - x[2]))) - 100 / (1 + std::exp(-0.2 * (t - 2012))), 2);
    };
    const double bl[] = {-none, -none, -none}, bu[] = {none, none, none};
    double x[] = {150, 0.2, 2005}, objf, g[3];
    Problem p;
    p.options.obj_deriv = FALSE;
    e04ucc(3, 0, 0, nullptr, 3, bl, bu, sum, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(x[2], 2012, 1e-3);
}

// Of two starts without a value at first, where F tells what the constraint has seen last.
TEST(NonlinearSolver, AsksForConstraintsBeforeF)
{
    Problem p;
    double seen[2];
    p.c = [&](const double x[], double g[]) {
        std::copy_n(x, 2, seen);
        g[0] = g[1] = 1;
        return x[0] + x[1];
    };
    p.f = [&](const double[], double g[]) {
        for (const int j : {0, 1}) g[j] = 1 - 2 / seen[j];
        return seen[0] + seen[1] - 2 * std::log(seen[0] * seen[1]);
    };
    p.bl = {0, 0};
    p.bu[3] = 100;
    p.x = {0, 0};
    EXPECT_TRUE(found_minimum(p.solve(1, 0))) << p.fail.message;
    EXPECT_NEAR(p.x[0], 2, 1e-5);
}

// Goods for a budget of 20, from none: their use has no value there, or no finite slope.
TEST(NonlinearSolver, StartsWithoutAValueOrASlope)
{
    const auto logarithms = [](const double x[], double g[]) {
        g[0] = -1 / x[0];
        g[1] = -1 / x[1];
        return -std::log(x[0]) - std::log(x[1]);
    };
    const auto root = [](const double x[], double g[]) {
        g[0] = -std::sqrt(x[1] / x[0]) / 2;
        g[1] = -std::sqrt(x[0] / x[1]) / 2;
        return -std::sqrt(x[0] * x[1]);
    };
    for (const auto& use : {std::function(logarithms), std::function(root)}) {
        Problem p;
        p.f = use;
        p.a = {2, 5};
        p.bl = {0, 0, -none, -none};
        p.bu[2] = 20;
        p.x = {0, 0};
        EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
        EXPECT_NEAR(p.x[0], 5, 1e-4);
        EXPECT_NEAR(p.x[1], 2, 1e-4);
    }
}

// The same with numbers up to 0. And debts: two people, who owe no more than 500 and 100, share what two others claim,
// 300 each, so that nothing is to spare.
TEST(NonlinearSolver, StartsBelowZero)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        g[0] = std::sqrt(x[1] / x[0]) / 2;
        g[1] = std::sqrt(x[0] / x[1]) / 2;
        return -std::sqrt(x[0] * x[1]);
    };
    p.a = {2, 5};
    p.bl = {-none, -none, -20, -none};
    p.bu = {0, 0, none, none};
    p.x = {0, 0};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.x[0], -5, 1e-4);
    EXPECT_NEAR(p.x[1], -2, 1e-4);

    const auto f = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer j = 0; j < n; ++j) {
            *f -= x[j] * std::log(-x[j]);
            g[j] = -std::log(-x[j]) - 1;
        }
    };
    const double a[] = {1, 1, 0, 0, 0, 0, 1, 1, 1, 0, 1, 0, 0, 1, 0, 1};
    const double bl[] = {-none, -none, -none, -none, -500, -100, -none, -none};
    const double bu[] = {0, 0, 0, 0, none, none, -300, -300};
    double x[4] = {}, objf, g[4];
    e04ucc(4, 4, 0, a, 4, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(x[0], -250, 1e-3);
}

// Costs that grow like a root are least for none, where their slope is infinite. Near 0.6 there is another minimum.
TEST(NonlinearSolver, StaysWhereFOnlyRises)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        g[0] = 0.6 / std::sqrt(x[0]) + 2 * (x[0] - 1);
        g[1] = 2 * x[1];
        return 1.2 * std::sqrt(x[0]) + (x[0] - 1) * (x[0] - 1) + x[1] * x[1];
    };
    p.bl = {0, 0};
    p.x = {0, 0};
    p.solve(0, 0);
    EXPECT_EQ(p.objf, 1) << p.fail.message;
}

// The least sheet for a tin of a given volume, from none: neither changes there, but the volume is missed.
TEST(NonlinearSolver, StartsWhereAMissedConstraintHasNoSlope)
{
    Problem tin;
    tin.f = [](const double x[], double g[]) {
        g[0] = 2 * x[0] + x[1];
        g[1] = x[0];
        return x[0] * (x[0] + x[1]);
    };
    tin.c = [](const double x[], double g[]) {
        g[0] = 2 * x[0] * x[1];
        g[1] = x[0] * x[0];
        return x[0] * x[0] * x[1];
    };
    tin.bl = {0, 0, -none, 16};
    tin.bu[3] = none;
    tin.x = {0, 0};
    EXPECT_TRUE(found_minimum(tin.solve())) << tin.fail.message;
    EXPECT_NEAR(tin.x[0], 2, 1e-5);
    EXPECT_NEAR(tin.x[1], 4, 1e-5);
}

// x y = 8 has no slope at 0, but x + 1.2 y = 6.8 shows a way on. Beside x = y = 1 there is hardly any, as both have
// nearly the same slopes.
TEST(NonlinearSolver, StartsWhereOneOfTwoMissedConstraintsHasASlope)
{
    const auto f = [](Integer, const double[], double* f, double g[], Xel_Comm*) { *f = g[0] = g[1] = 0; };
    const auto c = [](Integer, Integer, const Integer[], const double x[], double c[], double slopes[], Xel_Comm*) {
        c[0] = x[0] * x[1];
        c[1] = x[0] + 1.2 * x[1];
        slopes[0] = x[1];
        slopes[1] = x[0];
        slopes[2] = 1;
        slopes[3] = 1.2;
    };
    const double bl[] = {-none, -none, 8, 6.8}, bu[] = {none, none, 8, 6.8};
    double x[] = {0, 0}, objf, g[2];
    Problem p;
    e04ucc(2, 0, 2, nullptr, 2, bl, bu, f, c, x, &objf, g, &p.options, nullptr, &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(x[0] * x[1], 8, 1e-6);
}

// Where there is nothing of one good, no intervals for differences are sought.
TEST(NonlinearSolver, WastesNoCallsOnACorner)
{
    Problem p;
    p.f = [](const double x[], double[]) { return -std::log(x[0]) - std::log(x[1]); };
    p.options.obj_deriv = FALSE;
    p.a = {1, 2};
    p.bl = {0, 0, 20, -none};
    p.bu[2] = 20;
    p.x = {100, 100};
    p.options.max_iter = 0;
    p.solve(0);
    EXPECT_LE(p.calls, 12);
}

// All numbers of a table count, though the straight way to its totals leaves some at 0.
TEST(NonlinearSolver, FillsTablesWithGivenTotals)
{
    const auto f = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer j = 0; j < n; ++j) {
            g[j] = std::log(x[j]) + 1;
            *f += x[j] * std::log(x[j]);
        }
    };
    const double a[] = {1, 1, 0, 0, 0, 0, 1, 1, 1, 0, 1, 0, 0, 1, 0, 1};
    const double bl[] = {0, 0, 0, 0, 10, 90, 20, 80}, bu[] = {none, none, none, none, 10, 90, 20, 80};
    double x[] = {1, 1, 1, 1}, objf, g[4];
    Problem p;
    e04ucc(4, 4, 0, a, 4, bl, bu, f, nullptr, x, &objf, g, &p.options, nullptr, &p.fail);
    EXPECT_TRUE(found_minimum(p.fail.code)) << p.fail.message;
    EXPECT_NEAR(x[0], 2, 1e-5);
    EXPECT_NEAR(x[3], 72, 1e-5);
}

// A long step would magnify an error at a bound.
TEST(NonlinearSolver, KeepsLongStepsOnLinearConstraints)
{
    Problem p;
    p.f = [](const double x[], double g[]) {
        const double f = std::exp(x[0] / 2 + x[1]);
        g[0] = f / 2;
        g[1] = f;
        return f;
    };
    p.a = {0.6, -0.8};
    p.bl = {0, 0, 1, -none};
    p.x = {20, 20};
    EXPECT_TRUE(found_minimum(p.solve(0))) << p.fail.message;
    EXPECT_NEAR(p.x[0], 5.0 / 3, 1e-8);
    EXPECT_NEAR(p.x[1], 0, 1e-8);
}

TEST(NonlinearSolver, StopsWhenTheCallerWantsTo)
{
    for (const bool derivatives : {true, false}) {
        Problem problem;
        problem.options.obj_deriv = problem.options.con_deriv = derivatives;
        EXPECT_EQ(problem.solve(), XE_NOERROR);
        const int all = problem.calls;
        for (int call = 1; call <= all; ++call) {
            problem.x = {0.5, 0.5};
            problem.stops_at = call;
            EXPECT_EQ(problem.solve(), XE_USER_STOP);
            EXPECT_EQ(problem.calls, call);
            EXPECT_EQ(problem.fail.errnum, -3);
            EXPECT_EQ(problem.comm.flag, -3);
        }
    }
}

TEST(NonlinearSolver, StartsWarmWhereTheLastRunEnded)
{
    Problem problem;
    problem.options.hessian = TRUE;
    EXPECT_EQ(problem.solve(), XE_NOERROR);
    EXPECT_NEAR(problem.options.lambda[3], 1 - std::sqrt(13.0) / 2, 1e-6);
    const Integer cold = problem.options.iter;
    problem.options.start = Xel_Warm;
    problem.bu[3] = 4.01;
    problem.solve();
    EXPECT_LT(problem.options.iter, cold);
    EXPECT_NEAR(problem.objf, std::pow(std::sqrt(13.0) - std::sqrt(4.01), 2), 1e-9);
    const double curvature = std::fabs(problem.options.h[0]);
    problem.options.max_iter = 0;  // so that nothing is learnt
    problem.solve();
    EXPECT_NEAR(std::fabs(problem.options.h[0]), curvature, 1e-9);
    for (double* const element : {&problem.options.h[3], &problem.options.lambda[3]}) {
        const double before = std::exchange(*element, nan);
        EXPECT_EQ(problem.solve(), XE_ARRAY_CONS);
        *element = before;
    }
    problem.options.state[2] = 5;
    EXPECT_EQ(problem.solve(), XE_STATE_VAL);
}

// An equation that has become a limit, far away.
TEST(NonlinearSolver, StartsWarmWithoutBoundsThatAreGone)
{
    Problem problem;
    problem.options.hessian = TRUE;
    problem.bl[3] = 4;
    EXPECT_EQ(problem.solve(), XE_NOERROR);
    problem.options.start = Xel_Warm;
    problem.bl[3] = -none;
    problem.bu[3] = 100;
    EXPECT_TRUE(found_minimum(problem.solve())) << problem.fail.message;
    EXPECT_NEAR(problem.objf, 0, 1e-9);
}

// After the check at x the start moves.
TEST(NonlinearSolver, EstimatesDerivativesWhereItStarts)
{
    Problem problem;
    problem.f = [](const double x[], double g[]) {
        g[0] = 2 * x[0];
        return x[0] * x[0];
    };
    problem.options.obj_deriv = FALSE;
    problem.options.verify_grad = Xel_XSimpleCheck;
    problem.bl[2] = 3;
    problem.bu[3] = 100;
    problem.solve();
    EXPECT_NEAR(problem.objf, 0, 1e-8);
    EXPECT_EQ(problem.g[1], 0);
}

int reports[3];

TEST(NonlinearSolver, HandsItsReportsToThePrintFunction)
{
    Problem problem;
    std::fill_n(reports, 3, 0);
    problem.options.print_level = Xel_Soln_Iter;
    problem.options.print_deriv = Xel_D_Full;
    problem.options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        EXPECT_EQ(st->n, 2);
        if (comm->major_report) {
            EXPECT_EQ(st->norm_nlc_viol, std::max(st->conf[0] - 4, 0.0));
        }
        reports[0] += comm->check_report && st->deriv_info->f_simple.ok;
        reports[1] += comm->major_report && st->iter == reports[1] && st->diag_r != nullptr;
        reports[2] += comm->nlp_solution_report && st->endstate == Xel_Optimal && st->lambda != nullptr;
    };
    EXPECT_EQ(problem.solve(), XE_NOERROR);
    EXPECT_EQ(reports[0], 1);
    EXPECT_EQ(reports[1], problem.options.iter + 1);
    EXPECT_EQ(reports[2], 1);
    EXPECT_EQ(problem.comm.factor_diag, nullptr);
}

// Whatever it leaves in the record.
TEST(NonlinearSolver, IsNotStoppedByThePrintFunction)
{
    Problem problem;
    problem.options.print_level = Xel_Soln_Iter;
    problem.options.print_deriv = Xel_D_Full;
    problem.options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) { comm->flag = -1; };
    EXPECT_EQ(problem.solve(), XE_NOERROR) << problem.fail.message;
    problem.options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) { comm->flag = 0; };
    problem.stops_at = problem.calls;
    problem.x = {0.5, 0.5};
    EXPECT_EQ(problem.solve(), XE_USER_STOP) << "and can't take back what another function asked for";
    EXPECT_EQ(problem.fail.errnum, -3);
}

TEST(NonlinearSolver, MarksLongSteps)
{
    static int marked;
    marked = 0;
    Problem problem;
    problem.f = [](const double x[], double g[]) {
        g[0] = 1e-3 * (x[0] - 1000);
        g[1] = 1e-3 * x[1];
        return (g[0] * g[0] + g[1] * g[1]) / 2e-3;
    };
    problem.options.print_level = Xel_Soln_Iter;
    problem.options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
        marked += comm->major_report && st->event_l;
    };
    problem.solve(0);
    EXPECT_GT(marked, 0);
}

TEST(NonlinearSolver, RefusesImpossibleBounds)
{
    const struct {
        int j;
        double bl, bu;
        Integer code;
        const char* text;
    } cases[] = {
        {1, 2, 1, XE_BOUND, "variable 2 (array element bl[1])"},
        {2, nan, 1, XE_BOUND_LCON, "linear constraint 1 (array element bl[2])"},
        {3, 2, 1, XE_BOUND_NLCON, "non-linear constraint 1 (array element bl[3])"},
        {0, none, none, XE_BOUND_EQ, "variable 1"},
    };
    for (const auto& test : cases) {
        Problem problem;
        problem.bl[test.j] = test.bl;
        problem.bu[test.j] = test.bu;
        EXPECT_EQ(problem.solve(), test.code);
        EXPECT_TRUE(problem.fail.says(test.text)) << problem.fail.message;
    }
}

TEST(NonlinearSolver, NeedsItsFunctions)
{
    const double bounds[]{0, 0}, y[]{0};
    double x[]{0}, f, g[1];
    ErrorRecord fail;
    e04ucc(1, 0, 1, nullptr, 1, bounds, bounds, Problem::objective, nullptr, x, &f, g, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NULL_ARGUMENT);
    fail = {};
    e04ucc(1, 0, 0, nullptr, 1, bounds, bounds, nullptr, nullptr, x, &f, g, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NULL_ARGUMENT);
    const auto residual = [](Integer, Integer, const double[], double[], double[], Integer, Xel_Comm*) {};
    fail = {};
    e04unc(1, 1, 0, 1, nullptr, 1, bounds, bounds, y, residual, nullptr, x, &f, g, g, 1, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NULL_ARGUMENT);
    fail = {};
    e04unc(1, 1, 0, 0, nullptr, 1, bounds, bounds, y, nullptr, nullptr, x, &f, g, g, 1, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NULL_ARGUMENT);
}

// Linear residuals, so that their Jacobian tells the whole Hessian, whatever the constraints.
TEST(NonlinearLeastSquares, ReturnTheFactorOfTheHessian)
{
    static const double jacobian[4][3] = {{1, 2, 0}, {0, 1, -1}, {2, 0, 1}, {1, 1, 1}};
    const auto residuals = [](Integer m, Integer n, const double x[], double f[], double fjac[], Integer tdfjac,
                              Xel_Comm* comm) {
        for (int i = 0; i < m; ++i) {
            f[i] = 0;
            for (int j = 0; j < n; ++j) f[i] += jacobian[i][j] * x[j];
            for (int j = 0; j < n && comm->flag == 2; ++j) fjac[i * tdfjac + j] = jacobian[i][j];
        }
    };
    const double y[] = {1, 2, 3, 4}, a[] = {1, 1, 1}, bl[] = {-none, 0.5, -none, 1}, bu[] = {none, none, none, 1};
    double x[] = {0, 0, 0}, objf, f[4], fjac[16];
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    options.hessian = TRUE;
    options.h_reset_freq = 1;
    ErrorRecord fail;
    e04unc(4, 3, 1, 0, a, 3, bl, bu, y, residuals, nullptr, x, &objf, f, fjac, 4, &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XW_NOT_CONVERGED) << "one step leads to the solution, and there is none to compare it with";
    EXPECT_EQ(options.iter, 1);
    EXPECT_NEAR(x[0] + x[1] + x[2], 1, 1e-12);
    EXPECT_NEAR(f[0], x[0] + 2 * x[1], 1e-12);
    EXPECT_EQ(fjac[1], 2);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            double exact = 0, product = 0;
            for (const double(&row)[3] : jacobian) exact += row[i] * row[j];
            for (int k = 0; k < 3; ++k) product += options.h[3 * k + i] * options.h[3 * k + j];
            EXPECT_NEAR(product, exact, 1e-12);
            if (i > j) {
                EXPECT_EQ(options.h[3 * i + j], 0);
            }
        }
    e04xzc(&options, "", nullptr);
}

// x0 t + exp(x1 t), where each call says which function it is about.
struct Curve {
    int first = 0, later = 0, one_by_one = 0;  // calls
    double factor = 1;                         // of the derivatives by x0
    bool ok = false;                           // what the check along a direction found
    bool with_derivatives = true;

    static void residuals(Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm* comm)
    {
        auto& curve = *static_cast<Curve*>(comm->user_data);
        ++(comm->first ? curve.first : comm->resid_index > 0 ? curve.one_by_one : curve.later);
        for (int i = 0; i < m; ++i) {
            const double t = 0.5 * i, e = std::exp(x[1] * t);
            f[i] = comm->resid_index == 0 || comm->resid_index == i + 1 ? x[0] * t + e : nan;
            if (comm->flag != 2 || !curve.with_derivatives) continue;
            fjac[i * td] = t * curve.factor;
            fjac[i * td + 1] = t * e;
        }
    }
    Integer fit(Xel_GradCheck check)
    {
        const double y[] = {1, 2, 3, 5, 8}, bl[] = {-none, -none}, bu[] = {none, none};
        double x[] = {1, 0.5}, objf, f[5], fjac[10];
        Xel_Optim_Options options;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.verify_grad = check;
        options.obj_deriv = with_derivatives;
        options.print_fun = [](const Xel_Search_Report* st, Xel_Comm* comm) {
            static_cast<Curve*>(comm->user_data)->ok = st->deriv_info->f_simple.ok;
        };
        Xel_Comm comm{};
        comm.user_data = this;
        ErrorRecord fail;
        e04unc(5, 2, 0, 0, nullptr, 2, bl, bu, y, residuals, nullptr, x, &objf, f, fjac, 2, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        e04xzc(&options, "", nullptr);
        return options.nf;
    }
};

TEST(NonlinearLeastSquares, AskForOneFunctionAtATimeWhileTheyCheck)
{
    Curve checked, unchecked, estimated;
    estimated.with_derivatives = false;
    const Integer nf = checked.fit(Xel_CheckObj);
    EXPECT_GE(checked.one_by_one, 2 * 5);
    EXPECT_EQ(nf, unchecked.fit(Xel_NoCheck)) << "the check doesn't count";
    EXPECT_EQ(unchecked.one_by_one, 0);
    EXPECT_EQ(nf, unchecked.later) << "nor does the first call";
    estimated.fit(Xel_NoCheck);
    EXPECT_EQ(estimated.one_by_one, 0);
}

// A fit without constraints, but for a lower bound of all parameters.
struct Fit {
    Vector x, f, fjac;
    double objf;
    ErrorRecord fail;

    Fit(Xel_Residuals residuals, const Vector& y, const Vector& start, double lower = -none)
        : x(start), f(y.size()), fjac(y.size() * x.size())
    {
        const Integer m = static_cast<Integer>(y.size()), n = static_cast<Integer>(x.size());
        const Vector bl(n, lower), bu(n, none);
        Xel_Optim_Options options;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.print_deriv = Xel_D_NoPrint;
        e04unc(m, n, 0, 0, nullptr, n, bl.data(), bu.data(), y.data(), residuals, nullptr, x.data(), &objf, f.data(),
               fjac.data(), n, &options, nullptr, &fail);
        e04xzc(&options, "", nullptr);
    }
};

// Heights by distances from the corners of a square: of a mast, and of a point on the ground. On the way to the mast
// the height becomes 0, where no distance depends on it.
TEST(NonlinearLeastSquares, RiseFromTheGround)
{
    const auto distances = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double way[] = {x[0] - i % 2 * 1000, x[1] - i / 2 * 1000, x[2]};
            f[i] = std::hypot(way[0], way[1], way[2]);
            for (int j = 0; j < 3; ++j) fjac[i * td + j] = way[j] / f[i];
        }
    };
    const struct {
        Vector distances;
        double height;
    } cases[] = {{{350, 960, 723, 1150}, 150.064}, {{499, 805, 670, 921}, 0}};
    for (const auto& [measured, height] : cases) {
        const Fit fit(distances, measured, {500, 500, 100}, 0);
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.x[2], height, 1e-3);
        EXPECT_EQ(fit.f[0], std::hypot(fit.x[0], fit.x[1], fit.x[2]));
        EXPECT_EQ(fit.fjac[2], fit.x[2] / fit.f[0]);
    }
}

// Of residuals that depend on x0 + 2 x1 + 3 x2 + 4 x3 alone: J'J lets steps across go anywhere.
TEST(NonlinearLeastSquares, FindOneOfManySolutions)
{
    const auto residuals = [](Integer m, Integer n, const double x[], double f[], double fjac[], Integer td,
                              Xel_Comm* comm) {
        for (int i = 0; i < m; ++i) {
            f[i] = (i + 1) * (x[0] + 2 * x[1] + 3 * x[2] + 4 * x[3]);
            for (int j = 0; j < n && comm->flag == 2; ++j) fjac[i * td + j] = (i + 1) * (j + 1);
        }
    };
    const Fit fit(residuals, Vector(5, 1), Vector(4, 100));
    EXPECT_TRUE(found_minimum(fit.fail.code)) << fit.fail.message;
    EXPECT_NEAR(fit.f[0], 3.0 / 11, 1e-10);
}

// Two ways of decay that the data don't tell apart.
TEST(NonlinearLeastSquares, DontCreepWhereParametersDependOnEachOther)
{
    const auto decay = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            f[i] = x[0] * std::exp(-(x[1] + x[2]) * i);
            fjac[i * td] = std::exp(-(x[1] + x[2]) * i);
            fjac[i * td + 1] = fjac[i * td + 2] = -i * f[i];
        }
    };
    Vector y(12);
    for (int i = 0; i < 12; ++i) y[i] = 100 * std::exp(-0.2 * i);
    for (const double second : {0.01, 0.1, 0.5}) {
        const Fit fit(decay, y, {50, 0.01, second});
        EXPECT_EQ(fit.fail.code, XE_NOERROR) << fit.fail.message;
        EXPECT_NEAR(fit.x[1] + fit.x[2], 0.2, 1e-7);
    }
}

// At zeros, rates tell nothing of the energy, and temperatures nothing of how fast a cup cools. A rise that is over at
// once gets its speed by the first step. A paste's power of flow has no effect while the factor is 0, which does what
// the yield stress does. Last, only the speed of cooling has an effect of its own, and is at its bound.
TEST(NonlinearLeastSquares, MoveParametersWithoutAnEffectYet)
{
    const auto arrhenius = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double t = (1 / (280.0 + 10 * i) - 1 / 300.0) / 8.314, factor = std::exp(-x[1] * t);
            f[i] = x[0] * factor;
            fjac[i * td] = factor;
            fjac[i * td + 1] = -t * f[i];
        }
    };
    const auto cooling = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double t = 5 * i, part = std::exp(-x[2] * t);
            f[i] = x[0] + x[1] * part;
            fjac[i * td] = 1;
            fjac[i * td + 1] = part;
            fjac[i * td + 2] = -t * x[1] * part;
        }
    };
    const auto rise = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double t = 5 * i, part = std::exp(-x[2] * t);
            f[i] = x[0] * part + x[1] * (1 - part);
            fjac[i * td] = part;
            fjac[i * td + 1] = 1 - part;
            fjac[i * td + 2] = (x[1] - x[0]) * t * part;
        }
    };
    const auto flow = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double rate = 0.1 + i, power = std::pow(rate, x[2]);
            f[i] = x[0] + x[1] * power;
            fjac[i * td] = 1;
            fjac[i * td + 1] = power;
            fjac[i * td + 2] = x[1] * power * std::log(rate);
        }
    };
    const struct {
        Xel_Residuals curve;
        Integer points;
        Vector parameters, start;
        double lower;
    } cases[] = {
        {arrhenius, 8, {1e-4, 8e4}, {0, 0}, -none},    {cooling, 13, {20, 65, 0.04}, {0, 0, 0}, -none},
        {rise, 13, {5, 90, 0.02}, {1, 1, 1}, -none},   {flow, 15, {5, 3, 0.5}, {5, 0, 0}, -none},
        {cooling, 13, {20, 65, 0.04}, {20, 65, 0}, 0},
    };
    for (const auto& [curve, points, parameters, start, lower] : cases) {
        const Integer n = static_cast<Integer>(parameters.size());
        Vector y(points), fjac(points * n);
        Xel_Comm comm{};
        curve(points, n, parameters.data(), y.data(), fjac.data(), n, &comm);
        const Fit fit(curve, y, start, lower);
        EXPECT_TRUE(found_minimum(fit.fail.code)) << fit.fail.message;
        for (Integer i = 0; i < points; ++i) EXPECT_NEAR(fit.f[i] / y[i], 1, 1e-5);
    }
}

// Yields by the years to maturity, as decimals. Their hump begins with height 0: beside the effect of height 1, all
// errors are next to nothing.
TEST(NonlinearLeastSquares, FitYieldCurves)
{
    static const double years[] = {0.25, 0.5, 1, 4, 5, 6, 7, 8, 9, 10, 12, 25, 30};
    const auto curve = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            const double z = years[i] / x[3], e = std::exp(-z), mean = (1 - e) / z;
            f[i] = x[0] + x[1] * mean + x[2] * (mean - e);
            fjac[i * td] = 1;
            fjac[i * td + 1] = mean;
            fjac[i * td + 2] = mean - e;
            fjac[i * td + 3] = (x[1] * (mean - e) + x[2] * (mean - e - z * e)) / x[3];
        }
    };
    const Vector yields{0.0704,  0.06956, 0.06802, 0.06204, 0.06087, 0.05995, 0.05923,
                        0.05867, 0.05822, 0.05787, 0.05735, 0.05623, 0.05608};
    const Fit fit(curve, yields, {0.04, -0.01, 0, 2});
    EXPECT_TRUE(found_minimum(fit.fail.code)) << fit.fail.message;
    EXPECT_NEAR(fit.x[3], 3.4857, 1e-3);
    EXPECT_NEAR(fit.objf, 1.41834e-10, 1e-14);
}

// A curve through all data, of which there are fewer than parameters: a small network.
TEST(NonlinearLeastSquares, FindAllParametersOfFewData)
{
    const auto network = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            double* const slope = fjac + i * td;
            f[i] = x[9];
            slope[9] = 1;
            for (int k = 0; k < 9; k += 3) {
                const double value = std::tanh(x[k + 1] * i + x[k + 2]), rise = x[k] * (1 - value * value);
                f[i] += x[k] * value;
                slope[k] = value;
                slope[k + 1] = rise * i;
                slope[k + 2] = rise;
            }
        }
    };
    const Fit fit(network, {0, 1, 4, 5, 3, 0}, {1, 2, -2, -1, 2, -4, 1, 2, -6, 0});
    EXPECT_TRUE(found_minimum(fit.fail.code)) << fit.fail.message;
    EXPECT_NEAR(fit.objf, 0, 1e-10);
}

// Where only a constraint asks for a step.
TEST(NonlinearLeastSquares, StartWhereNoResidualHasASlope)
{
    const auto residual = [](Integer, Integer, const double x[], double f[], double fjac[], Integer, Xel_Comm*) {
        const double over = std::max(x[0] - 1, 0.0);
        f[0] = over * over;
        fjac[0] = 2 * over;
        fjac[1] = 0;
    };
    const auto constraint = [](Integer, Integer, const Integer[], const double x[], double c[], double conjac[],
                               Xel_Comm*) {
        c[0] = 0;
        for (int j : {0, 1}) {
            c[0] += x[j] * x[j] + x[j];
            conjac[j] = 2 * x[j] + 1;
        }
    };
    const double bl[] = {0, 0, 1}, bu[] = {2, 2, none}, y[] = {0};
    double x[] = {0, 0}, objf, f[1], fjac[2];
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    ErrorRecord fail;
    e04unc(1, 2, 0, 1, nullptr, 2, bl, bu, y, residual, constraint, x, &objf, f, fjac, 2, &options, nullptr, &fail);
    EXPECT_TRUE(found_minimum(fail.code)) << fail.message;
    EXPECT_EQ(objf, 0);
    e04xzc(&options, "", nullptr);
}

TEST(NonlinearLeastSquares, AreStrictWithDerivatives)
{
    Curve right, wrong;
    wrong.factor = 1 + 4e-5;
    right.fit(Xel_SimpleCheck);
    wrong.fit(Xel_SimpleCheck);
    EXPECT_TRUE(right.ok);
    EXPECT_FALSE(wrong.ok);
}

}  // namespace
