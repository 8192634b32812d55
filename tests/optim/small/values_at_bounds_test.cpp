// Functions that have no value, or an infinite slope, where a variable is at its bound.
#include <gtest/gtest.h>

#include "smooth_problem.hpp"

namespace {

using namespace xel::test;
using V = std::vector<double>;

// A thermometer at 20 degrees comes into water of 62, where it takes tau minutes for most of the way. At time 0, that
// of the first reading, tau = 0 gives 0/0.
SmoothProblem thermometer(double tau, const V& start)
{
    return {start,
            [=](const double x[]) {
                const std::vector<Dual> b = variables(x, 3);
                std::vector<Dual> misfits;
                for (int t = 0; t <= 20; ++t) {
                    const double reading = 62 - 42 * std::exp(-t / tau) + 0.05 * std::sin(7 * t);
                    misfits.push_back(b[1] + (b[0] - b[1]) * exp(-t / b[2]) - reading);
                }
                return misfits;
            },
            nullptr, V(3), V(3, INFINITY)};
}

TEST(BoundedSolvers, FitCurvesWithoutAValueAtABound)
{
    for (const std::string& solver : bounds_solvers)
        for (const double tau : {0.7, 1.5, 3.0, 5.0})
            for (const V& start : {V{1, 1, 1}, V{40, 31, 2 * tau}}) {
                const Minimum found = minimise(solver, thermometer(tau, start));
                EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << tau << found.fail.message;
                EXPECT_NEAR(found.x[2], tau, 0.01) << solver;
            }
}

// The rate of an enzyme beside a competing substance, whose constant k has no value at 0. Steps towards that which
// promise next to nothing aren't halved for ever.
TEST(BoundedSolvers, FitCompetingInhibitors)
{
    for (const auto& [half, k] : {std::pair{1.0, 0.5}, {1.0, 2.0}, {2.0, 2.0}}) {
        const auto rate = [](const auto& most, const auto& half, const auto& k, double amount, double other) {
            return most * amount / (half * (1 + other / k) + amount);
        };
        const SmoothProblem inhibition{
            {1, 1, 1},
            [&, half = half, k = k](const double x[]) {
                const std::vector<Dual> b = variables(x, 3);
                std::vector<Dual> misfits;
                for (const double amount : {1, 2, 4, 8})
                    for (const double other : {0, 2, 4, 6})
                        misfits.push_back(rate(b[0], b[1], b[2], amount, other) - rate(30.0, half, k, amount, other));
                return misfits;
            },
            nullptr,
            V(3),
            V(3, INFINITY)};
        const Minimum found = minimise("e04lbc", inhibition);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[2], k, 1e-3);
    }
}

// x + x^2 log(x) rises from 0 at 0, but has no value there.
TEST(BoundedSolvers, StayBesideABoundWithoutAValue)
{
    const auto from = [](double start) {
        return SmoothProblem{{start, 1},
                             nullptr,
                             [](const double at[]) {
                                 const std::vector<Dual> v = variables(at, 2);
                                 return v[0] + square(v[0]) * log(v[0]) + square(v[1] - 3);
                             },
                             V(2),
                             V(2, INFINITY)};
    };
    for (const std::string& solver : bounds_solvers)
        for (const double start : {2.0, 1e-9}) {
            const Minimum found = minimise(solver, from(start));
            EXPECT_EQ(found.fail.code, XW_COND_MIN) << solver << start;
            EXPECT_GT(found.x[0], 0) << solver << start;
            EXPECT_LT(found.x[0], 1e-7) << solver << start;
            EXPECT_NEAR(found.x[1], 3, 1e-4) << solver << start;
        }
    EXPECT_GT(minimise("e04kbc", from(1e-17)).x[0], 0);
}

// The lengths of fish by age, in mm. Nearly all slope is along the rate of growth, and far out there no fish grows.
TEST(BoundedSolvers, BeginWithAShortStepForEachVariable)
{
    const SmoothProblem fish{
        {500, 0.2, -0.75}, [](const double x[]) {
            const std::vector<Dual> b = variables(x, 3);
            std::vector<Dual> misfits;
            for (int age = 1; age <= 12; ++age)
                misfits.push_back(b[0] * (1 - exp(-b[1] * (age - b[2]))) - 800 * (1 - std::exp(-0.17 * (age + 0.9))));
            return misfits;
        }};
    const Minimum found = minimise("e04kbc", fish);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 800, 0.1);
}

// Lot sizes between the price of an order and that of storage. Steps from large ones end at 0, where F is infinite, but
// for rounding errors, beyond which it is hugely negative.
TEST(BoundedSolvers, EndStepsOnBounds)
{
    for (const std::string& solver : bounds_solvers)
        for (int sample = 0; sample < 50; ++sample) {
            const V order{3 + 0.2 * sample, 7 - 0.1 * sample, 2.3}, storage{1, 0.5 + 0.1 * sample, 4};
            const SmoothProblem lots{V(3, 10), nullptr,
                                     [&](const double x[]) {
                                         const std::vector<Dual> size = variables(x, 3);
                                         Dual cost;
                                         for (int j = 0; j < 3; ++j)
                                             cost = cost + order[j] / size[j] + storage[j] * size[j];
                                         return cost;
                                     },
                                     V(3), V(3, INFINITY)};
            const Minimum found = minimise(solver, lots);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << sample << found.fail.message;
            for (int j = 0; j < 3; ++j) EXPECT_NEAR(found.x[j], std::sqrt(order[j] / storage[j]), 1e-3) << solver;
        }
}

// The slope of sqrt(x) is infinite at 0. That of y counts all the same.
TEST(BoundedSolvers, FollowInfiniteSlopes)
{
    const SmoothProblem problem{{1, 1},
                                nullptr,
                                [](const double x[]) {
                                    Dual f =
                                        2 * std::sqrt(x[0]) + 0.05 * x[0] * x[0] + 0.1 * (x[1] - 3) * (x[1] - 3) + 0.6;
                                    f.slope[0] = 1 / std::sqrt(x[0]) + 0.1 * x[0];
                                    f.slope[1] = 0.2 * (x[1] - 3);
                                    return f;
                                },
                                V(2),
                                V(2, INFINITY)};
    for (const std::string& solver : bounds_solvers) {
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_EQ(found.x[0], 0) << solver;
        EXPECT_NEAR(found.x[1], 3, 1e-5) << solver;
        EXPECT_LT(found.nf, 50) << solver;
    }
}

// The weight of an animal by its age. A search that fails where the second parameter is at 0 has found no minimum: F
// falls along it.
TEST(BoundedSolvers, SeeSlopesAtZero)
{
    for (const double weight : {30.0, 300.0})
        for (const double rate : {0.1, 0.3}) {
            const SmoothProblem growth{{1, 1, 1},
                                       [=](const double x[]) {
                                           const std::vector<Dual> b = variables(x, 3);
                                           std::vector<Dual> misfits;
                                           for (int t = 0; t <= 40; t += 2)
                                               misfits.push_back(b[0] * exp(-b[1] * exp(-b[2] * t)) -
                                                                 weight * std::exp(-3 * std::exp(-rate * t)));
                                           return misfits;
                                       },
                                       nullptr,
                                       V(3),
                                       V(3, INFINITY)};
            const Minimum found = minimise("e04lbc", growth);
            EXPECT_TRUE(found.fail.code != XE_NOERROR || found.f < 1e-6) << weight << ' ' << rate << ' ' << found.f;
        }
}

// Capital and labour, which costs 10, for goods worth 10 K^k L^l. The best ones cost k and l of what these are worth.
// Without one of them there are no goods, and the other isn't worth its price.
TEST(BoundedSolvers, KeepWhatPaysOnlyTogether)
{
    for (const auto& [k, l] : {std::pair{0.2, 0.3}, {0.3, 0.4}, {0.3, 0.2}})
        for (const std::string& solver : bounds_solvers) {
            const SmoothProblem loss{{100, 100},
                                     nullptr,
                                     [k = k, l = l](const double x[]) {
                                         const std::vector<Dual> v = variables(x, 2);
                                         return v[0] + 10 * v[1] - 10 * exp(k * log(v[0]) + l * log(v[1]));
                                     },
                                     V(2),
                                     V(2, INFINITY)};
            const double worth = std::pow(10 * std::pow(k, k) * std::pow(l / 10, l), 1 / (1 - k - l));
            const Minimum found = minimise(solver, loss);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.f, -(1 - k - l) * worth, 1e-6 * worth) << solver << k;
        }
}

// -sqrt(x) falls from 0 with an infinite slope, and has no second derivative there.
TEST(BoundedSolvers, TakeNoMaximumAtABoundForAMinimum)
{
    const SmoothProblem problem{{2, 0},
                                nullptr,
                                [](const double x[]) {
                                    Dual f = x[0] + x[1] - 2 * std::sqrt(x[0]) - 2 * std::sqrt(x[1]);
                                    for (int j = 0; j < 2; ++j) f.slope[j] = 1 - 1 / std::sqrt(x[j]);
                                    return f;
                                },
                                V(2),
                                V(2, INFINITY)};
    for (const std::string solver : {"e04kbc", "e04lbc"}) {
        const Minimum found = minimise(solver, problem);
        EXPECT_TRUE(found.fail.code == XW_COND_MIN || std::fabs(found.x[1] - 1) < 1e-3) << solver << found.x[1];
    }
}

// -x - sqrt(1 - x), where the caller takes 0 for the root of a negative number: beyond the bound F goes on falling.
TEST(DifferencedGradients, LookInwardsFromAnUpperBound)
{
    const SmoothProblem problem{
        {1}, nullptr, [](const double x[]) { return -x[0] - std::sqrt(std::max(0.0, 1 - x[0])); }, {0}, {1}};
    const Minimum found = minimise("e04jbc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 0.75, 1e-4);
}

// The differences that suit such a slope at 0 are far too short where x has grown.
TEST(DifferencedGradients, ComeFromZero)
{
    const SmoothProblem problem{V(3), nullptr,
                                [](const double x[]) {
                                    Dual f;
                                    for (int j = 0; j < 3; ++j) f = f + x[j] - 2 * std::sqrt(x[j]);
                                    return f;
                                },
                                V(3), V(3, INFINITY)};
    const Minimum found = minimise("e04jbc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    for (const double x : found.x) EXPECT_NEAR(x, 1, 1e-3);
}

}  // namespace
