// The stiff solver on ten published problems, inside its steps, and its engine called from outside.
#include "ode/stiff_problems.hpp"

#include <gtest/gtest.h>

#include <numbers>
#include <numeric>
#include <string>

#include "support/twins.hpp"
#include "xel/internal/d02.h"

using namespace xel::test;

namespace {

TEST(StiffProblems, ErrorFollowsTolerance)
{
    for (const StiffProblem& problem : xel::test::stiff_problems())
        for (double tol = 1e-4; tol > 0.5e-9; tol *= 0.1) {
            SCOPED_TRACE(problem.name + (", " + std::to_string(std::log10(tol))));
            std::vector<double> y = problem.start;
            double x = 0.0;
            ErrorRecord fail;
            d02ejc(problem.size(), problem.slopes, nullptr, &x, y.data(), problem.length, tol, Xel_Mixed, nullptr,
                   nullptr, nullptr, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_EQ(x, problem.length);
            for (std::size_t i = 0; i < y.size(); ++i)
                EXPECT_NEAR(y[i], problem.end[i], 200.0 * tol * (1.0 + std::abs(problem.end[i]))) << i;
        }
}

// An equation that comes with t in another unit.
struct Rescaled {
    void (*slopes)(double t, const double y[], double d[]);
    double unit;
    static void evaluate(Integer n, double t, const double y[], double d[], Xel_Comm* comm)
    {
        const auto& own = *static_cast<const Rescaled*>(comm->user_data);
        own.slopes(t * own.unit, y, d);
        for (Integer i = 0; i < n; ++i) d[i] *= own.unit;
    }
    Integer solve(std::vector<double>& y, double end, double tol)
    {
        Xel_Comm comm{};
        comm.user_data = this;
        ErrorRecord fail;
        double t = 0.0;
        d02ejc(static_cast<Integer>(y.size()), evaluate, nullptr, &t, y.data(), end / unit, tol, Xel_Relative, nullptr,
               nullptr, &comm, &fail);
        return fail.code;
    }
};

// Every few hundred seconds van der Pol's solution jumps, and each time it may take fresh starts to get over that.
TEST(StiffProblems, JumpsArePassedInAnyUnitOfTime)
{
    const auto van_der_pol = [](double, const double y[], double d[]) {
        d[0] = y[1];
        d[1] = 1000.0 * (1.0 - y[0] * y[0]) * y[1] - y[0];
    };
    const auto faster = [](double, const double y[], double d[]) {
        d[0] = y[1];
        d[1] = 1e6 * ((1.0 - y[0] * y[0]) * y[1] - y[0]);
    };
    for (const double unit : {1e-6, 1.0, 1e6}) {
        for (double tol = 1e-3; tol > 1e-8; tol /= 1.7) {
            SCOPED_TRACE(testing::Message() << "unit " << unit << ", tol " << tol);
            std::vector<double> y = {2.0, 0.0}, z = {2.0, 0.0};
            EXPECT_EQ((Rescaled{van_der_pol, unit}.solve(y, 2500.0, tol)), XE_NOERROR);
            EXPECT_NEAR(y[0], -1.9465395178, 1000.0 * tol);
            EXPECT_EQ((Rescaled{faster, unit}.solve(z, 2.0, tol)), XE_NOERROR);
            EXPECT_NEAR(z[0], 1.706167732170483, 1000.0 * tol);
        }
    }
}

// Seconds since 1970 are told to 0.2 microseconds, which is longer than the steps that these starts need.
TEST(StiffProblems, BeginAtAnyTime)
{
    static double begin;
    for (const double now : {0.0, 1e6, 1.7e9})
        for (const double tol : {1e-3, 1e-5}) {
            SCOPED_TRACE(testing::Message() << "from " << now << ", tol " << tol);
            begin = now;
            double t = begin, u = begin, y[] = {2.0, 0.0}, z = 0.0;
            ErrorRecord fail;
            d02ejc(
                2,
                [](Integer, double, const double v[], double d[], Xel_Comm*) {
                    d[0] = v[1];
                    d[1] = 1e4 * ((1.0 - v[0] * v[0]) * v[1] - v[0]);
                },
                nullptr, &t, y, begin + 2.0, tol, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(y[0], 1.71858, 100.0 * tol);
            d02ejc(
                1,
                [](Integer, double x, const double v[], double d[], Xel_Comm*) {
                    d[0] = -1e4 * (v[0] - std::cos(x - begin)) - std::sin(x - begin);
                },
                nullptr, &u, &z, begin + 2.0, tol, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(z, std::cos(2.0), 100.0 * tol);
        }
}

TEST(StiffProblems, PolesArentPassedInAnyUnitOfTime)
{
    for (const double unit : {1e-6, 1.0, 1e6, 1e12}) {
        std::vector<double> y = {0.0};
        const auto pole = [](double t, const double[], double d[]) { d[0] = 1.0 / (1.0 / 3.0 - t); };
        EXPECT_EQ((Rescaled{pole, unit}.solve(y, 2.0, 1e-3)), XE_TOL_PROGRESS) << unit;
    }
}

// Where f switches to and fro, or y' = -1 / y has come to 0, there is no solution to follow.
TEST(StiffProblems, EndWhereNothingLeadsOn)
{
    const struct {
        const char* what;
        Xel_ODE_System f;
        double end;  // where the solution does
    } cases[] = {
        {"thermostat",
         [](Integer, double, const double y[], double d[], Xel_Comm* comm) {
             d[0] = ++comm->nfun > 200000 ? std::nan("") : y[0] > 2.0 ? -1.0 : 1.3;
         },
         1.0 / 1.3},
        {"end of the solution",
         [](Integer, double, const double y[], double d[], Xel_Comm* comm) {
             d[0] = ++comm->nfun > 200000 ? std::nan("") : -1.0 / y[0];
         },
         0.5},
    };
    for (const auto& c : cases)
        for (const double tol : {1e-3, 1e-4, 1e-5, 1e-6}) {
            SCOPED_TRACE(testing::Message() << c.what << ", " << tol);
            double x = 0.0, y = 1.0;
            Xel_Comm comm{};
            ErrorRecord fail;
            d02ejc(1, c.f, nullptr, &x, &y, 10.0, tol, Xel_Mixed, nullptr, nullptr, &comm, &fail);
            EXPECT_EQ(fail.code, XE_TOL_PROGRESS) << fail.message;
            EXPECT_NEAR(x, c.end, 0.02);
            EXPECT_LT(comm.nfun, 30000);
        }
}

TEST(StiffProblems, NoSuccessBeyondAPole)
{
    const struct {
        const char* what;
        Integer n;
        Xel_ODE_System f;
        double end;
    } cases[] = {
        {"y' = -1 / y", 1, [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = -1.0 / y[0]; }, 0.5},
        {"y' = tan y", 1, [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = std::tan(y[0]); },
         -std::log(std::sin(1.0))},
        {"y'' = -1 / y", 2,
         [](Integer, double, const double y[], double d[], Xel_Comm*) {
             d[0] = y[1];
             d[1] = -1.0 / y[0];
         },
         std::sqrt(std::numbers::pi / 2.0)},
    };
    for (const auto& c : cases)
        for (const Xel_ErrorControl control : {Xel_Relative, Xel_Absolute, Xel_Mixed})
            for (double tol = 1e-3; tol > 1e-5; tol /= 1.3)
                for (const double beyond : {1.1, 2.0, 20.0}) {
                    SCOPED_TRACE(testing::Message() << c.what << ", " << control << ", " << tol << ", " << beyond);
                    double x = 0.0, y[] = {1.0, 0.0};
                    ErrorRecord fail;
                    d02ejc(c.n, c.f, nullptr, &x, y, beyond * c.end, tol, control, nullptr, nullptr, nullptr, &fail);
                    EXPECT_EQ(fail.code, XE_TOL_PROGRESS);
                }
}

// Steps may not be longer than what grows allows: a flame that begins far below the tolerance, a pendulum that stands
// almost upright, and another variable that keeps the steps short. But where it rests at an unstable zero, nothing
// grows.
TEST(StiffProblems, WhatGrowsIsFollowed)
{
    const auto flame = [](Integer, double, const double y[], double d[], Xel_Comm* comm) {
        ++comm->nfun;
        d[0] = y[0] * y[0] * (1.0 - y[0]);
    };
    const auto pendulum = [](Integer, double, const double y[], double d[], Xel_Comm*) {
        d[0] = y[1];
        d[1] = std::sin(y[0]) - 0.1 * y[1];
    };
    const auto none_infected = [](Integer, double, const double y[], double d[], Xel_Comm* comm) {
        ++comm->nfun;
        d[0] = y[0] * (1.0 - y[0]);
        d[1] = -1000.0 * (y[1] - y[2]);
        d[2] = 0.5 - y[2];
    };
    for (const double tol : {1e-2, 1e-3, 1e-4}) {
        SCOPED_TRACE(tol);
        Xel_Comm comm{};
        ErrorRecord fail;
        for (const double start : {1e-4, 1e-6}) {
            double x = 0.0, y = start;
            d02ejc(1, flame, nullptr, &x, &y, 2.0 / start, tol, Xel_Mixed, nullptr, nullptr, &comm, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(y, 1.0, 10.0 * tol);
        }
        double t = 0.0, fast = 1e-12;  // the first steps get longer by leaps, which must not end far beyond
        d02ejc(
            1, [](Integer, double, const double y[], double d[], Xel_Comm*) { d[0] = 300.0 * y[0] * (1.0 - y[0]); },
            nullptr, &t, &fast, 20.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(fast, 1.0, 10.0 * tol);

        double time = 0.0, angle[] = {1e-4 * tol, 0.0};
        d02ejc(2, pendulum, nullptr, &time, angle, 150.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(angle[0], std::numbers::pi, 0.1);

        double x = 0.0, y[] = {0.0, 2.0, 1.0};
        comm.nfun = 0;
        d02ejc(3, none_infected, nullptr, &x, y, 1000.0, tol, Xel_Mixed, nullptr, nullptr, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(y[0], 0.0);
        EXPECT_LT(comm.nfun, 500);
    }
}

// Five substances turn into each other. Their sum is kept, so that the Jacobian is singular; the caller's has a
// diagonal that is off by a thousandth, which looks like growth.
struct ClosedReactions {
    static constexpr int n = 5;
    static double rate(int from, int to) { return (to < from ? 100.0 : 10.0) / (1 + to + 2 * from); }
    static void slopes(Integer, double, const double y[], double d[], Xel_Comm* comm)
    {
        double k[n * n];
        jacobian(n, 0.0, y, k, nullptr);
        for (int i = 0; i < n; ++i) d[i] = std::inner_product(y, y + n, k + n * i, 0.0);
        if (++comm->nfun > 5000) d[0] = std::nan("");
    }
    static void jacobian(Integer, double, const double[], double pw[], Xel_Comm* comm)
    {
        std::fill_n(pw, n * n, 0.0);
        for (int from = 0; from < n; ++from)
            for (int to = 0; to < n; ++to) {
                if (to == from) continue;
                pw[n * to + from] += rate(from, to);
                pw[n * from + from] -= rate(from, to);
            }
        for (int i = 0; comm != nullptr && i < n; ++i) pw[(n + 1) * i] *= 0.999;
    }
};

TEST(StiffProblems, ClosedReactionsComeToRest)
{
    for (const Xel_ODE_Jacobian jac : {Xel_ODE_Jacobian{}, Xel_ODE_Jacobian{ClosedReactions::jacobian}})
        for (int k = 1; k <= 40; ++k) {
            const double tol = std::pow(10.0, -2.0 - 0.1 * k);
            SCOPED_TRACE(tol);
            Xel_Comm comm{};
            ErrorRecord fail;
            double x = 0.0, y[] = {1.0, 0.0, 0.0, 0.0, 0.0};
            d02ejc(5, ClosedReactions::slopes, jac, &x, y, 1e10 * tol, tol, Xel_Mixed, nullptr, nullptr, &comm, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(std::accumulate(y, y + 5, 0.0), 1.0, tol);
            EXPECT_LT(comm.nfun, jac == nullptr ? 400 : 5000);
        }
}

// An upright pendulum stays where it is, whatever happens beside it. Of the species 3, 4 and 5, which nobody has put
// in, the first one rests at the start as well, but only until there is some of the others.
TEST(StiffProblems, WhatRestsIsLeftAlone)
{
    const auto pendulum = [](Integer, double, const double y[], double d[], Xel_Comm*) {
        d[0] = y[1];
        d[1] = std::sin(y[0]) - 0.1 * y[1];
        d[2] = std::sin(y[0]) - y[2];
    };
    const auto traces = [](Integer, double, const double y[], double d[], Xel_Comm*) {
        const double a = 2.3 * y[2] * y[3], b = 9000.0 * y[4] * y[1], c = 0.02 * y[2] * y[2], e = 1500.0 * y[5] * y[0];
        d[0] = c - e;
        d[1] = -b;
        d[2] = e - a - 2.0 * c;
        d[3] = b - a;
        d[4] = a + e;
        d[5] = a + c - e;
    };
    for (double tol = 1e-2; tol > 1e-9; tol /= 10.0) {
        SCOPED_TRACE(tol);
        ErrorRecord fail;
        double x = 0.0, y[] = {0.0, 0.0, 1.0};
        d02ejc(3, pendulum, nullptr, &x, y, 100.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(y[0], 0.0);

        double t = 0.0, species[] = {1.0, 0.27, 3.3e-7, 0.0, 0.0, 0.0};
        d02ejc(6, traces, nullptr, &t, species, 37.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(species[0], 1.0, 10.0 * tol);
    }
}

// Beside the steps of a long rest those of an oscillator are tiny, but they lead somewhere, though now and then one
// fails.
TEST(StiffProblems, BecomeLivelyAfterALongRest)
{
    static double begin;
    for (const double tol : {1e-3, 1e-4, 1e-5}) {
        for (begin = 1e5; begin < 2e7; begin *= 10.0) {
            SCOPED_TRACE(testing::Message() << begin << ", tol " << tol);
            double x = 0.0, y[] = {0.0, 0.0};
            ErrorRecord fail;
            d02ejc(
                2,
                [](Integer, double t, const double v[], double d[], Xel_Comm*) {
                    const bool is_on = t > begin;
                    d[0] = v[1];
                    d[1] = (is_on ? 5.0 * (1.0 - v[0] * v[0]) : -1.0) * v[1] - v[0] + (is_on ? 0.01 : 0.0);
                },
                nullptr, &x, y, begin + 5000.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        }
    }
}

// A piston is pushed against a stop, which is a spring with a damper: ever smaller bounces, at each of which f jumps.
// With the weakest damper a coarse tolerance may let it bounce on.
TEST(StiffProblems, BouncesComeToRest)
{
    static double damping;
    for (const double value : {1000.0, 500.0, 200.0, 100.0})
        for (double tol = value > 100.0 ? 1e-3 : 1e-4; tol > 1e-9; tol /= 10.0) {
            SCOPED_TRACE(testing::Message() << value << ", tol " << tol);
            damping = value;
            double x = 0.0, y[] = {0.0, 0.0};
            ErrorRecord fail;
            d02ejc(
                2,
                [](Integer, double, const double v[], double d[], Xel_Comm*) {
                    d[0] = v[1];
                    d[1] = 1.0 - (v[0] > 1.0 ? 1e6 * (v[0] - 1.0) + damping * v[1] : 0.0);
                },
                nullptr, &x, y, 40.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(y[0], 1.0 + 1e-6, 10.0 * tol);
        }
}

// A ball falls on stiff ground, three times in 3 seconds. Each time f has a kink, after which the order has to rise
// again.
TEST(StiffProblems, BallsBounceInFewSteps)
{
    constexpr double g = 9.81, w = 1000.0;
    const double v = std::sqrt(2.0 * g), fall = v / g, touch = 2.0 * (std::numbers::pi - std::atan(v * w / g)) / w;
    const double t = 3.0 - 5.0 * fall - 3.0 * touch;  // since it left the ground
    double x = 0.0, y[] = {1.0, 0.0};
    Xel_Comm comm{};
    ErrorRecord fail;
    d02ejc(
        2,
        [](Integer, double, const double z[], double d[], Xel_Comm* calls) {
            ++calls->nfun;
            d[0] = z[1];
            d[1] = -g - (z[0] < 0.0 ? w * w * z[0] : 0.0);
        },
        nullptr, &x, y, 3.0, 1e-10, Xel_Relative, nullptr, nullptr, &comm, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(y[0], v * t - g / 2.0 * t * t, 1e-6);
    EXPECT_LT(comm.nfun, 10000);
}

// A depot in the body gives 5 mg an hour until it is empty.
TEST(StiffProblems, SuppliesRunOut)
{
    for (const double amount : {10.0, 37.0, 60.0})
        for (double tol = 1e-2; tol > 1e-10; tol /= 10.0) {
            SCOPED_TRACE(testing::Message() << amount << " mg, tol " << tol);
            double t = 0.0, y = amount;
            ErrorRecord fail;
            d02ejc(
                1, [](Integer, double, const double v[], double d[], Xel_Comm*) { d[0] = v[0] > 0.0 ? -5.0 : 0.0; },
                nullptr, &t, &y, 24.0, tol, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(y, 0.0, 10.0 * tol);
        }
}

// An infusion begins where next to nothing is left of the one before. Steps as tiny as that soon grow.
TEST(StiffProblems, RemnantsCostLittle)
{
    for (const double remnant : {1e-6, 1e-20, 1e-60}) {
        double t = 0.0, y = remnant;
        Xel_Comm comm{};
        ErrorRecord fail;
        d02ejc(
            1,
            [](Integer, double, const double v[], double d[], Xel_Comm* calls) {
                ++calls->nfun;
                d[0] = 10.0 - 0.3 * v[0];
            },
            nullptr, &t, &y, 24.0, 1e-6, Xel_Relative, nullptr, nullptr, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(y, (1.0 - std::exp(-7.2)) / 0.03, 1e-4);
        EXPECT_LT(comm.nfun, 400) << remnant;
    }
}

// A tank is filled by strokes of a pump. It isn't known when it will be full, so the range has no end to speak of.
TEST(StiffProblems, RunUntilSomethingHappens)
{
    constexpr double full = 1000.0 * std::numbers::pi;
    for (const double tol : {1e-4, 1e-6}) {
        SCOPED_TRACE(tol);
        double t = 0.0, level = 0.0;
        ErrorRecord fail;
        d02ejc(
            1, [](Integer, double x, const double[], double d[], Xel_Comm*) { d[0] = 1.0 + std::sin(x); }, nullptr, &t,
            &level, 1e20, tol, Xel_Absolute, nullptr,
            [](Integer, double, const double y[], Xel_Comm*) { return y[0] - full; }, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(t, full, 0.01);
    }
}

// A block at rest is pushed slowly, over a year, against dry friction: all steps are tiny from the start on.
TEST(StiffProblems, DryFrictionEndsSoon)
{
    double t = 0.0, y[] = {0.0, 0.0};
    Xel_Comm comm{};
    ErrorRecord fail;
    d02ejc(
        2,
        [](Integer, double x, const double v[], double d[], Xel_Comm* calls) {
            constexpr double slowness = 3e7;
            const double friction = v[1] > 0.0 ? 0.3 : v[1] < 0.0 ? -0.3 : 0.0;
            d[0] = ++calls->nfun > 100000 ? std::nan("") : v[1] / slowness;
            d[1] = (3.0 * std::sin(10.0 * x / slowness) - v[0] - friction - 0.1 * v[1]) / slowness;
        },
        nullptr, &t, y, 3e8, 1e-5, Xel_Mixed, nullptr, nullptr, &comm, &fail);
    EXPECT_EQ(fail.code, XE_TOL_PROGRESS) << fail.message;
    EXPECT_LT(comm.nfun, 100000);
}

// A block slides until dry friction has stopped it, and from then on f jumps to and fro.
TEST(StiffProblems, BlocksComeToRest)
{
    for (const double speed : {1.0, 2.0, 3.0, 5.0})
        for (double tol = 1e-2; tol > 1e-9; tol /= 10.0) {
            SCOPED_TRACE(testing::Message() << speed << ", tol " << tol);
            double t = 0.0, v = speed;
            Xel_Comm comm{};
            ErrorRecord fail;
            d02ejc(
                1,
                [](Integer, double, const double y[], double d[], Xel_Comm* calls) {
                    d[0] = ++calls->nfun > 100000 ? std::nan("") : y[0] > 0.0 ? -0.5 : y[0] < 0.0 ? 0.5 : 0.0;
                },
                nullptr, &t, &v, 100.0, tol, Xel_Mixed, nullptr, nullptr, &comm, &fail);
            EXPECT_LT(comm.nfun, 100000);
            EXPECT_NEAR(v, 0.0, 10.0 * tol);
        }
}

// An intermediate of reactions falls below zero by errors, from where it would run away.
TEST(StiffProblems, AmountsStayAmounts)
{
    for (const double k : {1e4, 1e5, 1e6}) {
        SCOPED_TRACE(k);
        static double fast;
        fast = k;
        double x = 0.0, y[] = {1.0, 0.0, 0.0};
        ErrorRecord fail;
        d02ejc(
            3,
            [](Integer, double, const double v[], double d[], Xel_Comm*) {
                d[2] = fast * v[1] * v[1];
                d[0] = v[1] * v[2] - 10.0 * v[0];
                d[1] = -d[0] - d[2];
            },
            nullptr, &x, y, 1e6, 1e-3, Xel_Relative, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(y[2], 1.0, 0.01);
    }
}

// Differences across a jump tell of growth without end.
TEST(StiffProblems, PassJumpsOfF)
{
    for (int k = 0; k < 100; ++k) {
        const double tol = std::pow(10.0, -2.0 - 0.05 * k);
        SCOPED_TRACE(tol);
        double x = 0.0, y = 0.0;
        ErrorRecord fail;
        d02ejc(
            1,
            [](Integer, double, const double v[], double d[], Xel_Comm*) {
                d[0] = (v[0] > 0.7 ? 1000.0 : 1.0) * (3.0 - v[0]);
            },
            nullptr, &x, &y, 2.0, tol, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(y, 3.0, 100.0 * tol);
    }
}

// Molecules in a cubic centimetre that light makes from sunrise on: so many that no step is short enough for the error
// test.
TEST(StiffProblems, LargeAmountsMayJump)
{
    static double made;
    for (const double rate : {1e7, 1e10, 1e13}) {
        made = rate;
        double x = 0.0, y = 0.0;
        ErrorRecord fail;
        d02ejc(
            1,
            [](Integer, double t, const double v[], double d[], Xel_Comm*) {
                d[0] = (t < 21600.0 ? 0.0 : made) - 0.01 * v[0];
            },
            nullptr, &x, &y, 21700.0, 1e-6, Xel_Relative, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(y / rate, 100.0 * (1.0 - std::exp(-1.0)), 1e-2) << rate;
    }
}

// A room and its radiator, whose relay switches at 20 degrees, over a day: each step there succeeds.
TEST(StiffProblems, EndWhereARelayHoldsThem)
{
    double x = 0.0, y[] = {10.0, 10.0};
    Xel_Comm comm{};
    ErrorRecord fail;
    d02ejc(
        2,
        [](Integer, double, const double t[], double d[], Xel_Comm* calls) {
            d[0] = ++calls->nfun > 2000000 ? std::nan("") : ((t[1] - t[0]) * 0.5 - (t[0] - 5.0)) / 3600.0;
            d[1] = ((t[0] < 20.0 ? 100.0 : 0.0) - (t[1] - t[0])) / 180.0;
        },
        nullptr, &x, y, 86400.0, 1e-6, Xel_Relative, nullptr, nullptr, &comm, &fail);
    EXPECT_EQ(fail.code, XE_TOL_PROGRESS) << fail.message;
    EXPECT_NEAR(y[0], 20.0, 1e-3);
    EXPECT_LT(comm.nfun, 500000);
}

// Heat along a rod that burns in its middle, with the Jacobian's rows as the caller writes them: not symmetric.
struct Rod {
    static constexpr Integer n = 40;
    static void slopes(Integer, double, const double y[], double d[], Xel_Comm* comm)
    {
        ++comm->nfun;
        for (int i = 0; i < n; ++i) {
            const double left = i > 0 ? y[i - 1] : 1.0, right = i + 1 < n ? y[i + 1] : 0.0;
            d[i] = 900.0 * (left - 2.0 * y[i] + right) + 40.0 * (right - left) + y[i] * y[i];
        }
    }
    static void jacobian(Integer, double, const double y[], double pw[], Xel_Comm*)
    {
        // What it doesn't write is zero.
        for (int i = 0; i < n; ++i) {
            if (i > 0) pw[i * n + i - 1] = 860.0;
            pw[i * n + i] = -1800.0 + 2.0 * y[i];
            if (i + 1 < n) pw[i * n + i + 1] = 940.0;
        }
    }
};

TEST(StiffProblems, CallersJacobianSavesEvaluations)
{
    std::vector<double> by_differences(Rod::n), by_caller(Rod::n);
    Xel_Comm differences{}, caller{};
    ErrorRecord fail;
    double x = 0.0;
    d02ejc(Rod::n, Rod::slopes, nullptr, &x, by_differences.data(), 1.0, 1e-7, Xel_Mixed, nullptr, nullptr,
           &differences, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    x = 0.0;
    d02ejc(Rod::n, Rod::slopes, Rod::jacobian, &x, by_caller.data(), 1.0, 1e-7, Xel_Mixed, nullptr, nullptr, &caller,
           &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    for (int i = 0; i < Rod::n; ++i) EXPECT_NEAR(by_caller[i], by_differences[i], 1e-5);
    EXPECT_LT(caller.nfun, differences.nfun);
    EXPECT_LT(differences.nfun, 20 * Rod::n);  // which serve for several matrices
}

// A tank feeds 29 others until a tenth is left. Differences across this jump of f hold the tank's level where it is
// expected, so that it would go on falling.
TEST(StiffProblems, DifferencesAcrossAJumpDontServeForLong)
{
    static double rate;
    for (rate = 0.5; rate < 20.0; rate *= 1.3)
        for (double tol = 1e-3; tol > 1e-9; tol /= 10.0) {
            SCOPED_TRACE(testing::Message() << rate << ", tol " << tol);
            double t = 0.0, levels[30] = {1.0};
            ErrorRecord fail;
            d02ejc(
                30,
                [](Integer n, double, const double y[], double d[], Xel_Comm*) {
                    const double flow = y[0] > 0.1 ? rate : 0.0;
                    d[0] = -flow;
                    for (Integer i = 1; i < n; ++i) d[i] = flow - y[i];
                },
                nullptr, &t, levels, 2.0 / rate, tol, Xel_Relative, nullptr, nullptr, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(levels[0], 0.1, 100.0 * tol);
        }
}

// One component slows down beside others that stay fast, or rests until then. Differences from its first moments would
// hold it where it is expected.
TEST(StiffProblems, RatesMayFall)
{
    double t = 0.0, y[30];
    for (int i = 0; i < 30; ++i) y[i] = std::cos(i);
    ErrorRecord fail;
    d02ejc(
        30,
        [](Integer n, double x, const double v[], double d[], Xel_Comm*) {
            d[0] = (1e6 * std::exp(-20.0 * x) + 1.0) * (std::cos(x) - v[0]);
            for (Integer i = 1; i < n; ++i) d[i] = 1e6 * (std::cos(3.0 * x + i) - v[i]);
        },
        nullptr, &t, y, 3.0, 1e-6, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(y[0], -0.411375, 1e-3);

    t = 0.0;
    y[0] = 1.0;
    for (int i = 1; i < 30; ++i) y[i] = std::sin(i);
    d02ejc(
        30,
        [](Integer n, double x, const double v[], double d[], Xel_Comm*) {
            d[0] = (1e6 * std::exp(-20.0 * x) + 0.01) * ((x < 5.0 ? 1.0 : 0.0) - v[0]);
            for (Integer i = 1; i < n; ++i) d[i] = 1e3 * (std::sin(10.0 * x + i) - v[i]);
        },
        nullptr, &t, y, 10.0, 1e-4, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(y[0], std::exp(-0.05), 1e-3);
}

// Where f has no value a new Jacobian doesn't help either.
TEST(StiffProblems, ManyEquationsEndWhereFDoes)
{
    double t = 0.0, y[30];
    std::fill_n(y, 30, 1.0);
    Xel_Comm comm{};
    ErrorRecord fail;
    d02ejc(
        30,
        [](Integer n, double x, const double v[], double d[], Xel_Comm* calls) {
            const double level = ++calls->nfun > 10000 ? 0.0 : std::sqrt(1.0 - x);
            for (Integer i = 0; i < n; ++i) d[i] = 100.0 * (level - v[i]);
        },
        nullptr, &t, y, 4.0, 1e-6, Xel_Mixed, nullptr, nullptr, &comm, &fail);
    EXPECT_EQ(fail.code, XE_TOL_PROGRESS) << fail.message;
    EXPECT_NEAR(t, 1.0, 1e-3);
}

// y' = -100 (y - cos x) - sin x has the solution cos x; it is looked at a thousand times between 0.5 and 1.5.
struct Samples {
    static constexpr double distance = 1e-3;
    std::vector<double> y;
    static void take(Integer, double* xsol, const double y[], Xel_Comm* comm)
    {
        auto& samples = *static_cast<Samples*>(comm->user_data);
        if (*xsol >= 0.5) samples.y.push_back(y[0]);
        *xsol = *xsol < 0.5 ? 0.5 : *xsol + distance;
    }
};

TEST(StiffProblems, StepsMeetWithoutCorners)
{
    Samples samples;
    Xel_Comm comm{};
    comm.user_data = &samples;
    ErrorRecord fail;
    double x = 0.0, y = 1.0;
    d02ejc(
        1,
        [](Integer, double t, const double* v, double* d, Xel_Comm*) {
            d[0] = -100.0 * (v[0] - std::cos(t)) - std::sin(t);
        },
        nullptr, &x, &y, 1.5, 1e-4, Xel_Mixed, Samples::take, nullptr, &comm, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    ASSERT_GE(samples.y.size(), 1000u);
    double worst = 0.0;
    for (std::size_t i = 2; i < samples.y.size(); ++i) {
        const double second = samples.y[i] - 2.0 * samples.y[i - 1] + samples.y[i - 2];
        const double x = 0.5 + (i - 1.0) * Samples::distance;
        worst = std::max(worst, std::abs(second / (Samples::distance * Samples::distance) + std::cos(x)));
    }
    EXPECT_LT(worst, 0.1);  // a corner would show as its angle divided by the distance
}

// y = (t, t^2 / 2, 1): two components that begin at zero, beside a large one.
TEST(StiffProblems, FirstStepHeedsComponentsThatBeginAtZero)
{
    double x = 0.0, y[] = {0.0, 0.0, 1.0};
    ErrorRecord fail;
    d02ejc(
        3, [](Integer, double, const double* v, double* d, Xel_Comm*) { d[0] = 1.0, d[1] = v[0], d[2] = 0.0; }, nullptr,
        &x, y, 1.0, 1e-6, Xel_Mixed, nullptr, nullptr, nullptr, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(y[0], 1.0, 1e-5);
    EXPECT_NEAR(y[1], 0.5, 1e-5);
}

// Two substances turn into each other fast, and slowly by way of a third one. Rounding errors of the fast reactions
// mustn't hide that an iteration leads nowhere, or the sum drifts away.
TEST(StiffProblems, FastReactionsLoseNothing)
{
    const Xel_ODE_System f = [](Integer, double, const double y[], double d[], Xel_Comm*) {
        const double there = 1e8 * y[0], back = 2e8 * y[1], on = 10.0 * y[1], home = 1000.0 * y[2] * y[2];
        d[0] = home - there + back;
        d[1] = -on + there - back;
        d[2] = on - home;
    };
    for (int k = 0; k < 200; ++k) {
        const double tol = std::pow(10.0, -6.0 - 0.01 * k);
        double x = 0.0, y[] = {1.0, 0.0, 0.0};
        ErrorRecord fail;
        d02ejc(3, f, nullptr, &x, y, 1000.0, tol, Xel_Relative, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(std::accumulate(y, y + 3, 0.0), 1.0, 25.0 * tol) << tol;
    }
}

// ---- The engine ----

// Answers its requests for y'' = -y, from y = 1 on.
struct Engine {
    static constexpr Integer n = 2, columns = 13, room = n * (n + 1);
    double t = 0.0, y[n] = {1.0, 0.0}, yprime[n], rwk[50 + 4 * n] = {}, yhist[n * columns], pmat[room];
    double rtol = 1e-8, atol = 1e-8;
    Integer istat[22], iact = 0, inewt = 0, ires = 0, steps = 0;
    Xel_Stiff_State state{};
    // What the caller asks for after so many steps.
    Integer after_steps = -1, wish = 1;

    void set_up(Integer method, Integer qmax, Boolean alternative, double tcrit, const char* norm, const char* jacobian)
    {
        double constants[6] = {};
        Integer ierr = -1;
        d02nvz(n, columns, qmax, &method, alternative, constants, tcrit, 1e-15, 0.0, 0.0, 0, 0, norm, rwk, &ierr);
        ASSERT_EQ(ierr, 0);
        EXPECT_EQ(constants[2], 1000.0);
        d02nsc(n, n, jacobian, room, rwk, &ierr);
        ASSERT_EQ(ierr, 0);
    }
    Integer integrate(double tout, Integer itask)
    {
        Integer irevcm = 0, ierr = -1;
        for (;;) {
            d02nmc(n, n, &t, tout, y, yprime, rwk, &rtol, &atol, 1, istat, yhist, columns, pmat, room, nullptr, 1,
                   &iact, &inewt, &ires, &irevcm, itask, -1, &ierr, &state);
            if (irevcm == 0) return ierr;
            if (irevcm == 9) {
                steps += iact == 1;
                if (steps == after_steps) iact = wish;
            } else if (irevcm == 8) {
                const double hl = rwk[15] * rwk[19];
                pmat[0] = pmat[3] = 1.0;
                pmat[1] = hl;
                pmat[2] = -hl;
            } else {
                double* const f = rwk + 50 + (irevcm == 4 ? n : 2 * n);
                f[0] = y[1];
                f[1] = -y[0];
            }
        }
    }
    void expect_solution(double at, double within = 0.0) const
    {
        EXPECT_NEAR(t, at, within);
        EXPECT_NEAR(y[0], std::cos(t), 1e-5);
        EXPECT_NEAR(y[1], -std::sin(t), 1e-5);
    }
};

TEST(StiffEngine, EveryMethodDoesEveryTask)
{
    const struct {
        const char* what;
        Integer method, qmax;
        Boolean alternative;
        const char *norm, *jacobian;
    } cases[] = {{"backward differentiation", 2, 5, FALSE, "average", "numerical"},
                 {"with the caller's matrix", 2, 5, FALSE, "average", "analytic"},
                 {"with another error test", 2, 5, TRUE, "maximum", "n"},
                 {"by functional iteration", 20, 5, FALSE, "M", "D"},
                 {"Adams methods", 1, 12, FALSE, "D", "N"},
                 {"by functional iteration", 10, 12, FALSE, "M", "N"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Engine engine;
        engine.set_up(c.method, c.qmax, c.alternative, 3.0, c.norm, c.jacobian);
        EXPECT_EQ(engine.integrate(1.0, 1), 0);
        engine.expect_solution(1.0);
        const Integer steps = engine.steps;
        EXPECT_EQ(engine.integrate(2.0, 2), 0);  // one step
        EXPECT_EQ(engine.steps, steps + 1);
        EXPECT_EQ(engine.integrate(2.0, 3), 0);  // the first step beyond
        EXPECT_GE(engine.t, 2.0);
        engine.expect_solution(2.0, 0.5);
        EXPECT_EQ(engine.integrate(3.0, 4), 0);  // never beyond tcrit
        engine.expect_solution(3.0);
        EXPECT_EQ(engine.istat[1], engine.steps);
    }
}

TEST(StiffEngine, CallerInterferesAfterAStep)
{
    for (const Integer wish : {2, 3, 4, -2}) {
        SCOPED_TRACE(wish);
        Engine engine;
        engine.set_up(2, 5, FALSE, 3.0, "A", "N");
        engine.after_steps = 20;
        engine.wish = wish;
        EXPECT_EQ(engine.integrate(1.0, 1), wish == -2 ? 12 : 0);
        engine.expect_solution(wish == -2 ? engine.t : 1.0);
        EXPECT_EQ(engine.steps == 20, wish == -2);
    }
}

TEST(StiffEngine, CallerWishesForTheNextStep)
{
    Engine engine;
    engine.set_up(2, 5, FALSE, 3.0, "A", "N");
    EXPECT_EQ(engine.integrate(1.0, 1), 0);
    const double size = 0.25 * engine.rwk[11];
    engine.rwk[7] = 2.0;
    engine.rwk[8] = size;
    EXPECT_EQ(engine.integrate(2.0, 2), 0);
    EXPECT_DOUBLE_EQ(engine.rwk[10], size);
    EXPECT_EQ(engine.rwk[7], 1.0);
    EXPECT_EQ(engine.integrate(2.0, 1), 0);
    engine.expect_solution(2.0);
    engine.rwk[7] = 2.0;
    engine.rwk[8] = 0.0;
    EXPECT_EQ(engine.integrate(3.0, 1), 1);
}

TEST(StiffEngine, RefusesWhatItCannotUse)
{
    Engine unprepared;
    EXPECT_EQ(unprepared.integrate(1.0, 1), 1);
    Engine engine;
    engine.set_up(2, 5, FALSE, 1.0, "A", "N");
    EXPECT_EQ(engine.integrate(0.0, 1), 1);
    EXPECT_EQ(engine.integrate(2.0, 4), 1);  // beyond tcrit
    engine.rtol = -1.0;
    EXPECT_EQ(engine.integrate(1.0, 1), 1);

    double constants[6] = {0.5, 0.0, 0.0, 0.5}, rwk[60];
    Integer ierr;
    d02nvc(1, 6, 5, "N", FALSE, constants, 1.0, 0.0, 0.0, 0.0, 0, 0, "A", rwk, &ierr);
    EXPECT_EQ(ierr, 1);
    constants[3] = 0.0;
    d02nvc(1, 6, 5, "N", FALSE, constants, 1.0, 0.0, 0.0, 0.0, 0, 0, "a", rwk, &ierr);
    EXPECT_EQ(ierr, 0);
    EXPECT_EQ(rwk[21], 1.0);
    d02nvc(1, 7, 6, "N", FALSE, constants, 1.0, 0.0, 0.0, 0.0, 0, 0, "A", rwk, &ierr);
    EXPECT_EQ(ierr, 1);
    d02nsc(3, 3, "A", 11, rwk, &ierr);
    EXPECT_EQ(ierr, 1);
}

// ---- Its workers ----

TEST(StiffWorkers, LookInsideTheLastStep)
{
    Engine e;
    e.set_up(2, 5, FALSE, 3.0, "A", "N");
    Xel_Stiff_State& s = e.state;
    ASSERT_EQ(e.integrate(1.0, 1), 0);
    const Integer q = s.order_last, ld = Engine::n;
    const double* const correction = e.rwk + 50 + ld;
    // The same history, for a next step twice as long
    const double t = 1.0, h = 2.0 * s.h;
    for (Integer k = 0; k < ld * (q + 1); ++k) e.yhist[k] = std::ldexp(e.yhist[k], k / ld);
    const Out two(2), one(1);
    const Out<Integer> flag(1);
    EXPECT_EQ(left_by(d02xjz, t, 0, e.yhist, ld, two, flag, 2, h, s.tcur, s.hu, q, &s),
              left_of(Out(std::vector(e.y, e.y + 2)), flag));
    EXPECT_EQ(left_by(d02xjy, t, 1, e.yhist, ld, one, flag, 1, h, s.tcur, s.hu, q, 2.0, &s),
              left_by(d02xjz, t, 1, e.yhist, ld, one, flag, 1, h, s.tcur, s.hu, q, &s));
    EXPECT_EQ(left_by(d02xkc, t, one, 1, e.yhist, ld, Engine::columns, correction, ld, s.tcur, q, s.hu, h, flag, &s),
              left_by(d02xkz, t, 0, e.yhist, ld, one, flag, 1, correction, h, s.tcur, s.hu, q, &s));
    double slopes[2];
    Integer inside = 0;
    d02xkz(t, 1, e.yhist, ld, slopes, &inside, 2, correction, h, s.tcur, s.hu, q, &s);
    EXPECT_NEAR(slopes[0], -std::sin(t), 1e-5);
    EXPECT_NEAR(slopes[1], -std::cos(t), 1e-5);
}

TEST(StiffWorkers, SolveWithTheMatrixOfTheEngine)
{
    Engine e;
    e.set_up(2, 5, FALSE, 3.0, "A", "A");
    ASSERT_EQ(e.integrate(1.0, 1), 0);
    const double hl = e.state.hl_formed;
    double x[] = {3.0, -5.0};
    Integer info = -7;
    d02nmq(e.pmat, nullptr, x, 2, &info, &e.state);
    EXPECT_EQ(info, 0);
    EXPECT_NEAR(x[0] - hl * x[1], 3.0, 1e-14);
    EXPECT_NEAR(hl * x[0] + x[1], -5.0, 1e-14);

    const Out a(std::vector{1.0, 2.0, 3.0, 4.0, 5.0, 6.0});
    EXPECT_EQ(left_by(d02nmt, a, 3, 2, std::vector{0.0, 1.0}, 0.5, 0.125), numbers({16, 2, 3, 64, 5, 6}));
}

TEST(StiffWorkers, WeighErrors)
{
    Xel_Stiff_State largest{}, mean_square{};
    largest.norm = 1;
    mean_square.norm = 2;
    const std::vector<double> y = {2.0, -8.0}, slopes = {3.0, 0.5}, relative = {0.5, 0.25}, absolute = {1.0, 6.0};
    const Out two(2);
    const Out<Integer> flag(1);
    EXPECT_EQ(left_by(d02nnx, 2, 1, relative, absolute, y, two, flag, &largest), numbers({0.5, 0.2, 1}));
    EXPECT_EQ(left_by(d02nnx, 2, 2, relative, absolute, y, two, flag, &largest), numbers({0.5, 0.1, 1}));
    EXPECT_EQ(left_by(d02nnx, 2, 4, relative, absolute, y, two, flag, &largest), numbers({0.5, 0.125, 1}));
    EXPECT_EQ(left_by(d02zac, 2, slopes, std::vector{1.0, 14.0}, flag, &largest), numbers({7, 0}));
    EXPECT_EQ(left_by(d02zac, 2, slopes, std::vector{1.0 / 3.0, 14.0}, flag, &mean_square), numbers({5, 0}));

    // From t = 2 to 1, with a norm of the slopes of 512: 1 / h^2 is the sum of 1 / (tol t^2) and tol 512^2.
    double h = 0.0;
    const double w[] = {1.0, 1024.0}, tol = 1.0 / 1024.0, none = 0.0;
    d02nnw(2, 2.0, 1.0, &h, y.data(), slopes.data(), w, &tol, &none, 1, &largest);
    EXPECT_NEAR(h, -1.0 / std::sqrt(256.0 + 256.0), 1e-15);
}

// The correction and the tests of the errors for order 2.
TEST(StiffWorkers, KnowTheMethods)
{
    const struct {
        Integer method;
        double correction[3], test[3];
    } cases[] = {{1, {1.0 / 2.0, 1.0, 1.0 / 2.0}, {1.0, 12.0, 24.0}},
                 {2, {2.0 / 3.0, 1.0, 1.0 / 3.0}, {1.0, 4.5, 6.0}}};
    for (const auto& c : cases) {
        double correction[12][13], test[12][3];
        d02nmw(c.method, correction, test);
        for (int j = 0; j < 3; ++j) {
            EXPECT_DOUBLE_EQ(correction[1][j], c.correction[j]);
            EXPECT_DOUBLE_EQ(test[1][j], c.test[j]);
        }
    }
}

}  // namespace
