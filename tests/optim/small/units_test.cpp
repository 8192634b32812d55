// Minima in units that nobody would have chosen: pascals, micrometres, seconds since 1970.
#include <gtest/gtest.h>

#include "optim/small/last_look.hpp"
#include "smooth_problem.hpp"

namespace {

using namespace xel::test;
using V = std::vector<double>;

const std::vector<std::string> smooth_solvers{"e04jbc", "e04kbc", "e04lbc", "e04dgc", "e04ccc"};

std::vector<Dual> in_units(const double x[], const V& unit)
{
    std::vector<Dual> v;
    for (std::size_t j = 0; j < unit.size(); ++j) {
        v.emplace_back(x[j] / unit[j]);
        v[j].slope[j] = 1 / unit[j];
    }
    return v;
}

// A pressure of some bar beside a length of some metres: F's slope along the pressure is tiny wherever it is.
TEST(SmoothSolvers, MoveVariablesWithLargeNumbers)
{
    for (const std::string& solver : smooth_solvers)
        for (const V& unit : {V{1, 1}, V{1e5, 1}, V{1e6, 1e-2}, V{1e7, 1e7}, V{1e3, 1e9}}) {
            SCOPED_TRACE(solver + " in units of " + std::to_string(unit[0]) + " and " + std::to_string(unit[1]));
            const SmoothProblem problem{{2 * unit[0], 0.5 * unit[1]}, nullptr, [&](const double x[]) {
                                            const std::vector<Dual> v = in_units(x, unit);
                                            return 3 + square(v[0] - 3) + square(v[1] - 1) + 0.5 * v[0] * v[1];
                                        }};
            const Minimum found = minimise(solver, problem, [](auto& o) {
                o.step_max = 1e10;
                o.max_iter = 5000;
            });
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            // 2 (a - 3) + b / 2 = 0 = 2 (b - 1) + a / 2
            EXPECT_NEAR(found.x[0] / unit[0], 44.0 / 15, 2e-3);
            EXPECT_NEAR(found.x[1] / unit[1], 4.0 / 15, 2e-3);
        }
}

// Curvatures differ by the squares of the units. A later run may begin with them.
TEST(BoundedSolvers, LearnCurvaturesInAnyUnits)
{
    for (const auto solve : {e04jbc, e04kbc})
        for (const V& unit : {V{1, 1}, V{1e3, 1e-1}, V{1e-6, 1e3}, V{1e7, 1e-4}}) {
            SCOPED_TRACE((solve == e04jbc ? "e04jbc, " : "e04kbc, ") + std::to_string(unit[0]));
            SmoothProblem problem{{}, nullptr, [&](const double x[]) {
                                      const std::vector<Dual> v = in_units(x, unit);
                                      return 100 * square(v[1] - square(v[0])) + square(1 - v[0]);
                                  }};
            Xel_Comm comm{};
            comm.user_data = &problem;
            Xel_Optim_Options options;
            e04xxc(&options);
            options.list = FALSE;
            options.print_level = Xel_NoPrint;
            options.max_iter = 1000;
            double x[]{-1.2 * unit[0], unit[1]}, g[2], lower[2], upper[2], f;
            for (const Xel_InitialState known : {Xel_Init_None, Xel_Init_H_S}) {
                options.init_state = known;
                ErrorRecord fail;
                solve(2, callers::objective, Xel_NoBounds, lower, upper, x, &f, g, &options, &comm, &fail);
                EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
                EXPECT_NEAR(x[0] / unit[0], 1, 1e-4);
                x[0] *= 1.05;
            }
            e04xzc(&options, "all", nullptr);
        }
}

// The floor of the valley is a = 2 b, which no step of equal parts of a and b follows.
TEST(LastLook, SeesDownANarrowValley)
{
    using xel::optim::LastLook;
    for (const double unit : {1.0, 1e-6, 1e6})
        for (const double a : {1.01, 1.0}) {
            const V units{unit, 1};
            const auto valley = [&](const double x[]) {
                const std::vector<Dual> v = in_units(x, units);
                return 3 + 1e6 * square(v[0] - 2 * v[1]) + square(v[0] - 1);
            };
            const double x[]{a * unit, a / 2};
            const Dual at = valley(x);
            const auto value = [&](const double there[], double& f) {
                f = valley(there).value;
                return true;
            };
            double diagonal[2];
            const LastLook::Verdict verdict =
                LastLook().judge({2, x, at.slope.data(), nullptr}, at.value, 1e-14, diagonal, value);
            EXPECT_EQ(verdict, a == 1 ? LastLook::Verdict::minimum : LastLook::Verdict::lower) << unit;
        }
}

// A first step as long as the gradient leads to where the function has no values at all.
TEST(ConjugateGradients, ComeBackFromTooFarOut)
{
    for (const double unit : {1.0, 1e-3, 1e-6}) {
        const SmoothProblem problem{{4 * unit}, nullptr, [=](const double x[]) {
                                        const Dual v = in_units(x, {unit})[0];
                                        return v.value > 0 ? 10 * (v - log(v)) : Dual(NAN);
                                    }};
        const Minimum found = minimise("e04dgc", problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[0] / unit, 1, 1e-5) << unit;
    }
}

// Shares have values between 0 and 1 only, which is less than the steps of the coarse search.
TEST(Simplex, BeginsWhereTheFunctionIsInfiniteNearby)
{
    for (const double start : {0.5, 0.9}) {
        const SmoothProblem problem{{start, start}, nullptr, [](const double x[]) {
                                        double f = 0;
                                        for (const double share : {x[0], x[1]})
                                            f -= share > 0 && share < 1 ? 3 * std::log(share) + 7 * std::log(1 - share)
                                                                        : -INFINITY;
                                        return Dual(f);
                                    }};
        const Minimum found = minimise("e04ccc", problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[0], 0.3, 1e-3);
        EXPECT_NEAR(found.x[1], 0.3, 1e-3);
        EXPECT_LT(found.nf, 200);
    }
}

// Nobody but the library chose the Hessian to begin with.
TEST(DifferencedGradients, BeginWithAnyCurvatures)
{
    const SmoothProblem problem{{2e-8, 0.5}, nullptr, [](const double x[]) {
                                    const std::vector<Dual> v = in_units(x, {1e-8, 1});
                                    return square(v[0] - 1) + 1e-3 * square(v[1] - 1);
                                }};
    const Minimum found = minimise("e04jbc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 1e-8, 1e-11);
    EXPECT_NEAR(found.x[1], 1, 1e-3);
}

// Some seconds between bounds since 1970 are no constant. From values alone they can't be told apart.
TEST(BoundedSolvers, KnowTimesSince1970)
{
    for (const std::string solver : {"e04kbc", "e04lbc"}) {
        SmoothProblem problem{{1.7e9 + 7}, nullptr, [](const double x[]) {
                                  Dual t = x[0] - 1.7e9 - 4;
                                  t.slope[0] = 1;
                                  return 5 + t * t;
                              }};
        problem.lower = {1.7e9};
        problem.upper = {1.7e9 + 10};
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0] - 1.7e9, 4, 1e-3) << solver;
    }
}

// Rounding errors are all that remains of a gradient there, and all that a function in small units shows at first.
TEST(DifferencedGradients, BeginAnywhere)
{
    for (const double unit : {1.0, 1e-12, 1e12}) {
        const SmoothProblem problem{{3, 3}, nullptr, [=](const double x[]) {
                                        return unit * (1 + square(Dual(x[0]) - 3) + square(Dual(x[1]) - 3));
                                    }};
        const Minimum found = minimise("e04jbc", problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[0], 3, 1e-3);
    }
}

// By default an interval tells how closely its minimum is wanted.
TEST(FunctionOfOneVariable, HasItsMinimumInAnyUnit)
{
    struct Scale {
        double origin, unit;
    };
    static Scale scale;
    for (const Scale& given : {Scale{0, 1}, {0, 1e-9}, {1, 1e-6}, {1.7e9, 60}, {-1.7e9, 3600}})
        for (const bool slopes : {false, true}) {
            scale = given;
            const auto value = [](double x, double* f, Xel_Comm*) {
                *f = std::cosh((x - scale.origin) / scale.unit - 0.3);
            };
            const auto both = [](double x, double* f, double* slope, Xel_Comm*) {
                const double t = (x - scale.origin) / scale.unit - 0.3;
                *f = std::cosh(t);
                *slope = std::sinh(t) / scale.unit;
            };
            double a = scale.origin - scale.unit, b = scale.origin + 2 * scale.unit, x = NAN, f, slope;
            ErrorRecord fail;
            if (slopes) e04bbc(both, 0, 0, &a, &b, 20, &x, &f, &slope, nullptr, &fail);
            else e04abc(value, 0, 0, &a, &b, 20, &x, &f, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR((x - scale.origin) / scale.unit, 0.3, 1e-6) << scale.origin << ", " << scale.unit;
        }
}

}  // namespace
