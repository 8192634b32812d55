// What the solvers have in common: counts, ends, refusals, warm starts; and the functions around them.
#include <gtest/gtest.h>

#include <cstring>
#include <limits>
#include <map>
#include <utility>

#include "smooth_problem.hpp"
#include "support/regression_problems.hpp"

namespace {

using namespace xel::test;
using V = std::vector<double>;

// The sum of squares is 100 (x_1 - x_0^2)^2 + (1 - x_0)^2, with its minimum 0 at (1, 1). At the
// usual start (-1.2, 1) the residuals are -4.4 and 2.2, which gives 19.36 + 4.84 = 24.2. Several
// limits below refer to that value.
std::vector<Dual> valley(const double x[])
{
    const Dual a = Dual::of(Dual(), x[0], 0), b = Dual::of(Dual(), x[1], 0);
    Dual first = a, second = b;
    // The slopes are set after the copies are made: first varies with x_0 alone, second with x_1
    // alone.
    first.slope[0] = second.slope[1] = 1;
    return {10 * (second - first * first), 1 - first};
}

TEST(Solvers, CountTheCallsOfTheCallersFunction)
{
    for (const std::string& solver : all_solvers) {
        // A new problem for each solver makes calls begin at 0.
        const SmoothProblem problem{{-1.2, 1}, valley};
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0], 1, 1e-3) << solver;
        const int before = solver == "e04jbc" ? 5 : 0;  // for the difference intervals
        // The count has to be exact, so minimise must not call the function through
        // SmoothProblem::of for purposes of its own.
        EXPECT_EQ(found.nf + before, problem.calls) << solver;
    }
}

TEST(Solvers, EndWhenTheCallersFunctionAsksForIt)
{
    for (const std::string& solver : all_solvers)
        for (const int call : {1, 2, 3, 6, 12, 25}) {
            // The last element is stop_at: this call sets comm->flag to -7.
            const SmoothProblem problem{{-1.2, 1}, valley, nullptr, {}, {}, call};
            const Minimum found = minimise(solver, problem);
            // A run that was over before that call has nothing to show here.
            if (problem.calls < call) continue;
            EXPECT_EQ(found.fail.code, XE_USER_STOP) << solver << " at call " << call;
            EXPECT_EQ(found.fail.errnum, -7) << solver;
            // Equality means that the solver didn't call the function again after it was asked to
            // end.
            EXPECT_EQ(problem.calls, call) << solver;
        }
}

// What a print function leaves in comm->flag ends a run of e04dgc after a step, and no other one. A run that is over
// stays what it was.
TEST(Solvers, LetThePrintFunctionWatch)
{
    // These are static because a lambda has to capture nothing to become a plain function pointer,
    // as print_fun takes it.
    static int reports, last;
    const auto adapt = [](Xel_Optim_Options& options) {
        options.print_level = Xel_Soln_Iter;
        options.print_fun = [](const Xel_Search_Report*, Xel_Comm* comm) {
            // From report number last on, each further report asks for an end, not just one of
            // them.
            if (++reports >= last) comm->flag = -5;
        };
    };
    for (const std::string& solver : all_solvers) {
        const SmoothProblem problem{{-1.2, 1}, valley};
        reports = 0;
        // The first run only counts reports, with a limit meant to be out of reach. The second
        // asks for an end in the last of them, when the result is already settled. The third asks
        // from the first report on.
        last = 1000;
        EXPECT_EQ(minimise(solver, problem, adapt).fail.code, XE_NOERROR) << solver;
        // This takes the count as the new limit and sets the counter back to 0 in one step.
        last = std::exchange(reports, 0);
        EXPECT_EQ(minimise(solver, problem, adapt).fail.code, XE_NOERROR) << solver << " in the last report";
        reports = 0;
        last = 1;
        const bool can_end = solver == "e04dgc";
        const Minimum watched = minimise(solver, problem, adapt);
        EXPECT_EQ(watched.fail.code, can_end ? XE_USER_STOP : XE_NOERROR) << solver;
        // The -5 of the print function may show up as errnum only where it did end the run.
        EXPECT_EQ(watched.fail.errnum == -5, can_end);
    }
}

TEST(BoundedSolvers, ReportNothingWithoutAFirstValue)
{
    static int reports;
    // The initialiser of a static runs once, so a repeated test needs this.
    reports = 0;
    // The very first call asks for an end, so there is no accepted value that a report could show.
    const SmoothProblem problem{{-1.2, 1}, valley, nullptr, {}, {}, 1};
    const Minimum found = minimise("e04kbc", problem, [](Xel_Optim_Options& options) {
        options.print_level = Xel_Soln_Iter;
        options.print_fun = [](const Xel_Search_Report*, Xel_Comm*) { ++reports; };
    });
    EXPECT_EQ(found.fail.code, XE_USER_STOP);
    EXPECT_EQ(reports, 0);
}

// The minimum lies in a corner of the part where the function has values.
TEST(Solvers, StayWhereTheFunctionHasValues)
{
    for (const double outside : {NAN, INFINITY, -INFINITY})
        for (const std::string& solver : all_solvers) {
            SCOPED_TRACE(solver + " beside " + std::to_string(outside));
            const SmoothProblem problem{{-1.2, 1}, [&](const double x[]) {
                                            std::vector<Dual> r = valley(x);
                                            // Only the value changes and the slopes stay as they
                                            // were, so a solver has to notice from the value that
                                            // it has left the allowed part. In the sum of squares
                                            // both infinities become +INFINITY, while NAN stays
                                            // NAN.
                                            if (x[0] > 0.5) r[0].value = outside;
                                            return r;
                                        }};
            const Minimum found = minimise(solver, problem);
            // This limit turns a search that goes on without end into a failure.
            EXPECT_LT(problem.calls, 20000);
            EXPECT_TRUE(std::isfinite(found.f)) << found.f;
            EXPECT_LE(found.x[0], 0.5);
            // The start has 24.2, and the best allowed point, (0.5, 0.25), has 0.25. So only some
            // descent is asked for, not the minimum.
            EXPECT_LT(found.f, 24);
        }
}

// Derivatives that turn wrong on the way, as in a branch with a mistake, may mislead a search but not keep it for ever.
TEST(Solvers, EndWithDerivativesThatTurnWrong)
{
    for (const std::string& solver : all_solvers)
        for (const int last_right : {5, 8, 13, 19}) {
            const SmoothProblem problem{{-1.2, 1}, [&](const double x[]) {
                                            std::vector<Dual> r = valley(x);
                                            // The lambda refers to the problem that it is part of,
                                            // which works because it is called only after
                                            // construction. calls is raised before the residuals
                                            // are calculated, so the calls up to last_right still
                                            // have the right slopes. The values stay right
                                            // throughout.
                                            if (problem.calls > last_right) r[0].slope = {};
                                            return r;
                                        }};
            // The result is ignored on purpose: with wrong slopes any outcome will do, as long as
            // the run ends.
            minimise(solver, problem);
            EXPECT_LT(problem.calls, 20000) << solver << " after " << last_right;
        }
}

// An infinite slope leads nowhere.
TEST(ConjugateGradients, StayWhereTheSlopeIsInfinite)
{
    const SmoothProblem problem{{1, 1}, nullptr, [](const double x[]) {
                                    Dual f = x[0] * x[0] + x[1] * x[1];
                                    // The value stays finite, so the slope alone has to stop the
                                    // solver.
                                    f.slope[0] = INFINITY;
                                    return f;
                                }};
    const Minimum found = minimise("e04dgc", problem);
    EXPECT_NE(found.fail.code, XE_NOERROR);
    // This is an exact comparison: no step may have been taken, not even a tiny one.
    EXPECT_EQ(found.x, problem.start);
}

TEST(Solvers, DontCallAnInfiniteValueAMinimum)
{
    // The solvers for squares are left out, because this problem has a function and no residuals.
    for (const std::string solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc", "e04ccc"}) {
        const SmoothProblem problem{{-1.2, 1}, nullptr, [](const double x[]) {
                                        Dual f = valley(x)[0];
                                        f.value = INFINITY;
                                        return f;
                                    }};
        EXPECT_NE(minimise(solver, problem).fail.code, XE_NOERROR) << solver;
    }
}

// At zero x log x has no value. A first step that ends next to it is put there.
TEST(BoundedSolvers, DontCallAPointWithoutAGradientAMinimum)
{
    // The gradient is (log x, log y), so the minimum is at (1, 1). At a bound of 0 the value is 0
    // times minus infinity, which is NAN.
    SmoothProblem problem{{4, 4}, nullptr, [](const double at[]) {
                              Dual x = at[0], y = at[1];
                              x.slope[0] = y.slope[1] = 1;
                              return x * log(x) - x + y * log(y) - y;
                          }};
    problem.lower = {0, 0};
    problem.upper = {1e10, 1e10};
    for (const std::string& solver : bounds_solvers) {
        const Minimum found = minimise(solver, problem);
        // A solver may admit that it isn't sure, but if it reports anything else it has to be at
        // the minimum.
        EXPECT_TRUE(found.fail.code == XW_COND_MIN || std::fabs(found.x[0] - 1) < 1e-3) << solver << found.x[0];
    }
}

// Eggs and fish: b_0 s exp(-b_1 s). Far down the first gradient the curve is 0 everywhere.
TEST(BoundedSolvers, DontBeginWithALeap)
{
    // The data are made with b_0 = 4 and b_1 = 1e-3, plus a disturbance of up to 30. At s = 2000
    // the residual changes s b_0 = 10000 times as fast with b_1 as with b_0, so a step along the
    // gradient moves almost only b_1, and easily too far.
    const SmoothProblem stocks{
        {5, 5e-4}, [](const double x[]) {
            Dual a = x[0], b = x[1];
            a.slope[0] = b.slope[1] = 1;
            std::vector<Dual> misfits;
            for (int s = 200; s <= 2000; s += 200)
                misfits.push_back(s * (a * exp(-s * b) - 4 * std::exp(-1e-3 * s)) + 30 * std::sin(s));
            return misfits;
        }};
    for (const std::string& solver : bounds_solvers) {
        const Minimum found = minimise(solver, stocks);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        // The margin of 0.2 leaves room for what the disturbance does to the best fit.
        EXPECT_NEAR(found.x[0], 4, 0.2) << solver;
    }
}

// The angles of an arm with two joints that reaches for a point, at a small price for each: not once around.
TEST(BoundedSolvers, BendAnArm)
{
    // The parts are 0.5 and 0.4 long, and the point (0.6, 0.6) is about 0.85 away, so the arm
    // reaches it when slightly bent. The last two residuals are the price of the angles.
    const SmoothProblem arm{{0, 0}, [](const double x[]) {
                                const std::vector<Dual> v = variables(x, 2);
                                return std::vector<Dual>{0.5 * cos(v[0]) + 0.4 * cos(v[0] + v[1]) - 0.6,
                                                         0.5 * sin(v[0]) + 0.4 * sin(v[0] + v[1]) - 0.6, 0.1 * v[0],
                                                         0.1 * v[1]};
                            }};
    for (const std::string& solver : bounds_solvers) {
        const Minimum found = minimise(solver, arm);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        // An angle of 1 radian already costs 0.1^2 = 0.01, so this limit excludes any larger one
        // and with it a whole turn, which would cost about 0.39.
        EXPECT_LT(found.f, 0.01) << solver;
    }
}

// A circle through five points, which a line misses by more than 5.
TEST(ModifiedNewton, FitsACircle)
{
    // The variables are the centre and the radius, and each residual is the distance of a point
    // from the centre less the radius.
    const SmoothProblem circle{{0, 0, 1}, [](const double x[]) {
                                   const std::vector<Dual> v = variables(x, 3);
                                   std::vector<Dual> misfits;
                                   for (const auto& [px, py] : {std::pair{2, 4}, {5, 3}, {8, 4}, {10, 5}, {12, 8}})
                                       misfits.push_back(sqrt(square(px - v[0]) + square(py - v[1])) - v[2]);
                                   return misfits;
                               }};
    const Minimum found = minimise("e04lbc", circle);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // A circle that grows without end turns into a line, whose sum would stay above 5. This limit
    // tells the two apart.
    EXPECT_LT(found.f, 0.1);
}

// Sales around 80, of which each depends on the two before. That is a regression: at the minimum the residuals have
// nothing in common with what explains them.
TEST(BoundedSolvers, ReachALevelFarFromZero)
{
    constexpr double sales[] = {57, 59, 62, 75, 57, 62, 71,  69, 58, 71, 74, 85,
                                81, 82, 81, 91, 96, 84, 100, 86, 88, 83, 81, 77};
    // v[0] is the level, and v[1] and v[2] weigh how far the last two sales were from it.
    const auto misfits = [&](const double x[]) {
        const std::vector<Dual> v = variables(x, 3);
        std::vector<Dual> all;
        // The first two sales have no two before them, so 24 sales give 22 residuals.
        for (int t = 2; t < 24; ++t)
            all.push_back(sales[t] - v[0] - v[1] * (sales[t - 1] - v[0]) - v[2] * (sales[t - 2] - v[0]));
        return all;
    };
    // From a level of 0 the solver has to go to one around 80, while the two weights stay small.
    const Minimum found = minimise("e04jbc", {{0, 0, 0}, misfits});
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // No solution is written down; the test uses conditions that hold at a minimum. A zero slope
    // for the level makes the residuals add up to 0, unless the weights add up to 1. A zero slope
    // for v[1] then makes their products with the sale before add up to 0 too.
    double sum = 0, with_last = 0;
    const std::vector<Dual> left = misfits(found.x.data());
    for (int i = 0; i < 22; ++i) {
        sum += left[i].value;
        // Residual i belongs to sale i + 2, so sales[i + 1] is the one just before it.
        with_last += left[i].value * sales[i + 1];
    }
    EXPECT_NEAR(sum, 0, 0.01);
    EXPECT_NEAR(with_last, 0, 1);
}

// Thousands of euros, from 0; and the best price beside a demand that hardly minds low ones, but vanishes beyond 30.
TEST(ModifiedNewton, GoesFarOnlyWhereTheModelHolds)
{
    // Both residuals are linear, so the model of second order is exact, and one full step from 0
    // leads to (40000, 30000). A limit on the length of steps would show in nf.
    const Minimum amounts = minimise("e04lbc", {{0, 0}, [](const double x[]) {
                                                    const std::vector<Dual> v = variables(x, 2);
                                                    return std::vector<Dual>{v[0] - 40000, v[0] + v[1] - 70000};
                                                }});
    EXPECT_EQ(amounts.fail.code, XE_NOERROR) << amounts.fail.message;
    EXPECT_NEAR(amounts.x[1], 30000, 0.1);
    EXPECT_LE(amounts.nf, 5);
    // One amount explains all of F, but for rounding errors.
    for (int amount = 1; amount <= 50; ++amount) {
        // All five residuals are multiples of one misfit, so F is 55 times its square. At the
        // minimum nothing but rounding errors is left, and the solver mustn't spend calls on them.
        const auto misfits = [=](const double x[]) {
            const Dual misfit = variables(x, 1)[0] - 0.37 * amount;
            return std::vector<Dual>{misfit, 2 * misfit, 3 * misfit, 4 * misfit, 5 * misfit};
        };
        EXPECT_LE(minimise("e04lbc", {{0}, misfits}).nf, 5) << amount;
    }

    // At a price of 0 the slope is near -1000 and the curvature only about 0.01 in size, so the
    // step that the model suggests ends far beyond 30. There the demand is almost 0 and so is the
    // slope, and nothing leads back.
    const SmoothProblem loss{{0}, nullptr, [](const double x[]) {
                                 const Dual price = variables(x, 1)[0];
                                 return (5 - price) * 1000 / (1 + exp(0.5 * (price - 20)));
                             }};
    for (const char* const solver : {"e04jbc", "e04lbc"}) {
        const Minimum found = minimise(solver, loss);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        // At a price of 17 the loss is -12000 / (1 + exp(-1.5)), about -9811, so the limit is
        // within reach of the best price but not of the flat part, where the loss is near 0.
        EXPECT_LT(found.f, -9000) << solver;
    }
}

// A line through ten points, whose squares the caller sums with seven digits.
TEST(QuasiNewton, FitsInSinglePrecision)
{
    constexpr float y[] = {4.1f, 5.6f, 7.5f, 9.1f, 10.7f, 12.6f, 14.1f, 16.1f, 17.4f, 19.3f};
    // The expected line is calculated in double precision from the usual formulas for a
    // regression.
    double mean = 0, moment = 0;
    for (int t = 0; t < 10; ++t) {
        mean += y[t] / 10;
        moment += (t - 4.5) * y[t];
    }
    // 82.5 is the sum of (t - 4.5)^2 for t from 0 to 9.
    const double slope = moment / 82.5;
    for (const std::vector<double>& start : {std::vector{0.0, 0.0}, {1.0, 1.0}, {10.0, -1.0}}) {
        const Minimum found = minimise("e04jbc", {start, nullptr, [&](const double x[]) {
                                                      // The variables are rounded as well, so two points
                                                      // that are too close to each other give the same
                                                      // sum.
                                                      const float a = x[0], b = x[1];
                                                      float sum = 0;
                                                      for (int t = 0; t < 10; ++t) {
                                                          const float misfit = a + b * t - y[t];
                                                          sum += misfit * misfit;
                                                      }
                                                      // This Dual has no slopes. That suits e04jbc, which
                                                      // takes its derivatives from differences of values.
                                                      return Dual(sum);
                                                  }});
        // Rounding errors may hide that the conditions for a minimum hold, so the warning is
        // accepted too. The checks below judge the point itself.
        EXPECT_TRUE(found.fail.code == XE_NOERROR || found.fail.code == XW_COND_MIN) << found.fail.message;
        EXPECT_NEAR(found.x[1], slope, 1e-3) << start[0];
        EXPECT_NEAR(found.x[0], mean - 4.5 * slope, 5e-3) << start[0];
    }
}

// How many pieces to order at a time, and how many to have left then. At 100 of each, the last digit hides the latter.
TEST(QuasiNewton, SeesVariablesBehindSinglePrecision)
{
    // At (100, 100) the cost is 6000 + 125 + 400 = 6525, where neighbouring floats are about
    // 0.0005 apart. The slope for left is -4, so a difference over a step of 1e-4 would see
    // nothing.
    const auto cost = [](const double x[]) {
        const float ordered = x[0], left = x[1];
        return Dual(600000 / ordered + 1.25f * ordered + 0.01f * (left - 300) * (left - 300));
    };
    // The lower bounds of 1 keep ordered away from 0, where the first term has no value.
    const Minimum found = minimise("e04jbc", {{100, 100}, nullptr, cost, {1, 1}, {1e10, 1e10}});
    EXPECT_TRUE(found.fail.code == XE_NOERROR || found.fail.code == XW_COND_MIN) << found.fail.message;
    // The terms with ordered are least where 600000 / ordered^2 = 1.25, at about 693.
    EXPECT_NEAR(found.x[0], std::sqrt(600000 / 1.25), 1);
    EXPECT_NEAR(found.x[1], 300, 1);
}

// The metal for a can of three litres. From ten decimetres each way its cost has large rounding errors.
TEST(QuasiNewton, KeepsNearTheBoundsInSinglePrecision)
{
    // This records the smallest coordinate at which the function is asked for, including the
    // points used for differences, and not just the accepted ones.
    double least = INFINITY;
    const auto cost = [&](const double x[]) {
        least = std::min({least, x[0], x[1]});
        // At (10, 10) the excess is about 782, and a hundred times its square is about 6.1e7,
        // where neighbouring floats are 4 apart. Differences over short steps are therefore very
        // rough at the start.
        const float width = x[0], height = x[1], excess = 0.785398f * width * width * height - 3;
        return Dual(6.283185f * (width * width / 2 + width * height) + 100 * excess * excess);
    };
    const Minimum found = minimise("e04jbc", {{10, 10}, nullptr, cost, {0.01, 0.01}, {1e10, 1e10}});
    EXPECT_GT(least, 0);
    // For a fixed volume the cost is least where width and height are equal, so width^3 = 3 /
    // 0.785398, which gives about 1.563. The penalty lets the volume fall a little short, and the
    // margin covers that.
    EXPECT_NEAR(found.x[0], std::cbrt(3 / 0.785398), 0.02);
}

// Of eight variables each tells but little at the start, where all are 0.
TEST(BoundedSolvers, FitLogisticCurvesFromZeros)
{
    // At the start each of the 50 terms is log 2, so F begins at about 34.7.
    const SmoothProblem regression{std::vector<double>(8), nullptr, [](const double x[]) {
                                       Dual f;
                                       for (int i = 0; i < 50; ++i) {
                                           Dual z;
                                           for (int j = 0; j < 8; ++j) {
                                               Dual b = x[j];
                                               b.slope[j] = 1;
                                               // The first coefficient is a constant, and the
                                               // others weigh inputs between -1 and 1 that are
                                               // fixed by i and j, so that each run sees the same
                                               // data.
                                               z = z + (j == 0 ? 1 : std::sin(1.7 * i * j + j)) * b;
                                           }
                                           // Sines stand in for random outcomes here, again to
                                           // keep the data the same from run to run.
                                           const bool has = std::sin(3.1 * i * i + 0.5) + std::sin(1.7 * i + 1) > -0.3;
                                           f = f + log(1 + exp(has ? -z : z));
                                       }
                                       return f;
                                   }};
    const Minimum found = minimise("e04kbc", regression);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // The minimum isn't known beforehand, so a small gradient has to prove it. steepness doesn't
    // count as a call.
    EXPECT_LT(regression.steepness(found.x.data()), 1e-4);
    EXPECT_LT(found.nf, 80);
}

TEST(Simplex, LeavesWhereTheFunctionIsInfinite)
{
    // The start at x_0 = -1.2 is itself in the infinite part, so the solver has no finite value
    // there to compare with.
    const SmoothProblem problem{{-1.2, 1}, nullptr, [](const double x[]) {
                                    Dual f = (x[0] - 1) * (x[0] - 1) + x[1] * x[1];
                                    if (x[0] < -1) f.value = INFINITY;
                                    return f;
                                }};
    const Minimum found = minimise("e04ccc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 1, 1e-3);
}

// Between two bent valleys the simplex collapses before it is at their ends.
TEST(Simplex, LooksForTheFloorOfAValley)
{
    // These are two separate valleys, one for variables 0 and 1 and one for 2 and 3. Each begins
    // at 24.2, so F begins at 48.4.
    const SmoothProblem problem{{-1.2, 1, -1.2, 1}, nullptr, [](const double at[]) {
                                    const std::vector<Dual> x = variables(at, 4);
                                    Dual f;
                                    for (int i = 0; i < 4; i += 2) {
                                        const Dual a = x[i + 1] - x[i] * x[i], b = 1 - x[i];
                                        f = f + 100 * a * a + b * b;
                                    }
                                    return f;
                                }};
    const Minimum found = minimise("e04ccc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // Both valleys have their minimum 0 at ones; stopping early in either would leave F above this
    // limit.
    EXPECT_LT(found.f, 1e-5);
}

// Behind each minimum stands a penalty that doesn't grow, and one percent of the last parameter of a law changes it too
// much to tell the way.
TEST(Simplex, GetsOnBesidePenalties)
{
    // Without the penalty the minimum would be at (-2, -3, -1). With it the best point is the
    // corner at 0, where f = 4 + 9 + 1 = 14. The penalty is a flat 100, so behind the edge no
    // value tells the way back.
    const auto paraboloid = [](const double x[]) {
        const double f = std::pow(x[0] + 2, 2) + std::pow(x[1] + 3, 2) + std::pow(x[2] + 1, 2);
        return std::min({x[0], x[1], x[2]}) < 0 ? 100 : f;
    };
    const auto can = [](const double x[]) {  // the metal for 300 cm3, by radius and height
        const double r = x[0], h = x[1];
        // Each broken condition adds 1e6. The least area for 300 cm3 is about 248.1, at a radius
        // near 3.63, and lies right at the edge where the volume becomes too small.
        return 2 * M_PI * r * (r + h) + 1e6 * ((r <= 0) + (h <= 0) + (M_PI * r * r * h < 300));
    };
    const auto mortality = [](const double x[]) {  // by Makeham's law
        double f = 0;
        for (int age = 30; age <= 70; ++age) {
            const double rate = 4e-4 + 4e-5 * std::pow(1.095, age);
            // The rates are compared by their logarithms, so the low ones at 30 count as much as
            // the high ones at 70. At 70, one percent more of x[2] multiplies its power by
            // 1.01^70, which is about 2.
            f += std::pow(std::log((x[0] + x[1] * std::pow(x[2], age)) / rate), 2);
        }
        // If a negative parameter has made a logarithm NAN, the sum is dropped here in favour of
        // the penalty.
        return std::min({x[0], x[1], x[2]}) < 0 ? 1e6 : f;
    };
    struct Case {
        V start;
        std::function<double(const double x[])> f;
        double limit;  // just above the minimum
    };
    for (const Case& c :
         {Case{{0.5, 0.5, 0.5}, paraboloid, 14.001}, {{4, 6}, can, 249}, {{5e-4, 3e-5, 1.1}, mortality, 1e-6}}) {
        const Minimum found = minimise("e04ccc", {c.start, nullptr, [&](const double x[]) { return Dual(c.f(x)); }});
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_LT(found.f, c.limit);
    }
}

// A chain of springs between two walls, where a step of steepest descent hardly gets anywhere, and valleys of which
// every other one ends at a bound, all at the same time.
TEST(Solvers, GetOnWithManyVariables)
{
    // There are n + 1 springs for n variables, and the walls stand at 1. From zeros only the first
    // and the last spring are stretched, so the gradient vanishes everywhere but at the ends, and
    // a step along it moves only the two outermost variables.
    const auto springs = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer i = 0; i <= n; ++i) {
            const double step = (i < n ? x[i] : 1) - (i > 0 ? x[i - 1] : 1);
            *f += step * step / 2;
            if (i > 0) g[i - 1] -= step;
            // Spring i sets g[i] and the next one subtracts from it, so the array needs no
            // clearing beforehand.
            if (i < n) g[i] = step;
        }
        *f *= n;
        // The factor n is applied last, once all the springs have contributed.
        for (Integer i = 0; i < n; ++i) g[i] *= n;
    };
    // Each pair of variables is a valley of its own, and both its slopes are assigned here. n has
    // to be even.
    const auto valleys = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer i = 0; i < n; i += 2) {
            const double a = x[i + 1] - x[i] * x[i], b = 1 - x[i];
            *f += 100 * a * a + b * b;
            g[i] = -400 * a * x[i] - 2 * b;
            g[i + 1] = 200 * a;
        }
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = options.print_gcheck = FALSE;
    options.print_level = Xel_NoPrint;
    V x(1000), g(1000);
    double f;
    ErrorRecord of_springs, of_valleys;
    // Neither function uses its Xel_Comm, so none is passed.
    e04dgc(1000, springs, x.data(), &f, g.data(), &options, nullptr, &of_springs);
    EXPECT_EQ(of_springs.code, XE_NOERROR) << of_springs.message;
    EXPECT_LT(options.nf, 4000);
    // ASSERT stops at the first wrong variable instead of printing up to a thousand of them.
    for (const double x_i : x) ASSERT_NEAR(x_i, 1, 1e-4);

    V lower(200, -1e10), upper(200, 1e10);
    // A step of 4 picks the first variable of every other valley. There it ends at 0.5 and its
    // partner at 0.25, and in the other valleys both end at 1.
    for (Integer i = 0; i < 200; i += 4) upper[i] = 0.5;
    x.assign(200, -1.2);
    e04kbc(200, valleys, Xel_Bounds, lower.data(), upper.data(), x.data(), &f, g.data(), &options, nullptr,
           &of_valleys);
    EXPECT_EQ(of_valleys.code, XE_NOERROR) << of_valleys.message;
    EXPECT_LT(options.nf, 60);
    for (Integer i = 0; i < 200; i += 2) {
        const double solution = i % 4 == 0 ? 0.5 : 1;
        ASSERT_NEAR(x[i], solution, 1e-6);
        ASSERT_NEAR(x[i + 1], solution * solution, 1e-6);
    }
    e04xzc(&options, "all", nullptr);
}

// The lowest energy that e04lbc finds from x on within a few iterations.
double relax(Xel_Objective energy, Xel_SecondDerivatives curvatures, V& x, V lower = {}, V upper = {})
{
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    // The low limit is part of the test: a run that creeps along ends with an error code, which
    // the expectation below reports.
    options.max_iter = 50;
    V g(x.size());
    double f;
    ErrorRecord fail;
    // x is both the start and the result. Without bounds the two lists are empty, and Xel_NoBounds
    // goes with them.
    e04lbc(x.size(), energy, curvatures, lower.empty() ? Xel_NoBounds : Xel_Bounds, lower.data(), upper.data(),
           x.data(), &f, g.data(), &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    e04xzc(&options, "all", nullptr);
    return f;
}

// A chain of double wells begins beside the maximum of each.
TEST(ModifiedNewton, GetsOnAlongAChain)
{
    constexpr double stiffness = 5;
    const auto energy = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer i = 0; i < n; ++i) {
            const double well = x[i] * x[i] - 1, stretch = i > 0 ? x[i] - x[i - 1] : 0;
            *f += well * well / 4 + stiffness * stretch * stretch;
            // The slope of well^2 / 4 is well times x[i]; a spring pulls on both of its ends with
            // opposite signs.
            g[i] = well * x[i] + 2 * stiffness * stretch;
            if (i > 0) g[i - 1] -= 2 * stiffness * stretch;
        }
    };
    const auto curvatures = [](Integer n, const double x[], double hesl[], double hesd[], Xel_Comm*) {
        std::fill_n(hesl, n * (n - 1) / 2, 0.0);
        for (Integer i = 0; i < n; ++i) {
            // At x = 0.1 this is 9.03 at the ends of the chain and 19.03 elsewhere, although
            // moving all variables together has the negative curvature 0.03 - 1 = -0.97. The
            // diagonal alone doesn't show that the Hessian is indefinite.
            hesd[i] = 3 * x[i] * x[i] - 1 + 2 * stiffness * ((i > 0) + (i + 1 < n));
            // This is the place of (i, i - 1): i (i - 1) / 2 + i - 1 equals i (i + 1) / 2 - 1, for
            // instance 2 for i = 2.
            if (i > 0) hesl[i * (i + 1) / 2 - 1] = -2 * stiffness;
        }
    };
    for (const Integer n : {200, 700}) {  // the longer one has Newton steps beyond the largest number
        V x(n, 0.1);
        EXPECT_LT(relax(energy, curvatures, x), 1e-10);
        // All wells at 1 leave no spring stretched, and the energy is 0. All at -1 would be as
        // low, but the start is on the side of 1.
        for (const double x_i : x) ASSERT_NEAR(x_i, 1, 1e-6);
    }
}

// A pinned strut under five times the load that buckles it. Its softest way down curves 1e8 times less than the
// diagonal tells.
TEST(ModifiedNewton, BendsAStrut)
{
    constexpr Integer n = 100;
    // The load is static so that the lambdas below can use it without a capture, as a function
    // pointer requires.
    static constexpr double load = 5 * M_PI * M_PI / (n * n);
    const auto energy = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        std::fill_n(g, n, 0.0);
        for (Integer i = 1; i < n; ++i) {
            // pull is the derivative of the next line's term by turn: load (0.4 n turn^3 - turn).
            // The fourth power keeps the strut from bending without end.
            const double turn = x[i] - x[i - 1], pull = load * turn * (0.4 * n * turn * turn - 1);
            *f += load * turn * turn * (0.1 * n * turn * turn - 0.5);
            g[i] += pull;
            g[i - 1] -= pull;
        }
        for (Integer i = 1; i < n - 1; ++i) {
            // A bend involves three neighbours with the weights 1, -2 and 1, which come back in
            // the gradient below and in the Hessian.
            const double bend = x[i - 1] - 2 * x[i] + x[i + 1];
            *f += 0.5 * bend * bend;
            g[i - 1] += bend;
            g[i] -= 2 * bend;
            g[i + 1] += bend;
        }
    };
    const auto curvatures = [](Integer, const double x[], double hesl[], double hesd[], Xel_Comm*) {
        std::fill_n(hesl, n * (n - 1) / 2, 0.0);
        std::fill_n(hesd, n, 0.0);
        // This gives access to the triangle below the diagonal by row and column, and needs i > j.
        const auto beneath = [=](Integer i, Integer j) -> double& { return hesl[i * (i - 1) / 2 + j]; };
        for (Integer i = 1; i < n; ++i) {
            // This is the second derivative of the load's term by turn. For a straight strut it is
            // just -load.
            const double turn = x[i] - x[i - 1], stiffness = load * (1.2 * n * turn * turn - 1);
            hesd[i] += stiffness;
            hesd[i - 1] += stiffness;
            beneath(i, i - 1) -= stiffness;
        }
        for (Integer i = 1; i < n - 1; ++i) {
            // These six additions are the products of the weights 1, -2 and 1 with each other: 1,
            // 4, 1 on the diagonal and -2, -2, 1 below it.
            hesd[i - 1] += 1;
            hesd[i] += 4;
            hesd[i + 1] += 1;
            beneath(i, i - 1) -= 2;
            beneath(i + 1, i) -= 2;
            beneath(i + 1, i - 1) += 1;
        }
    };
    V x(n), lower(n, -1e10), upper(n, 1e10);
    // A perfectly straight strut has no gradient at all, so the start needs a small disturbance.
    for (Integer i = 1; i < n - 1; ++i) x[i] = 0.01 * std::sin(i + 1.0);
    // Equal bounds of 0 hold both ends in place.
    lower[0] = upper[0] = lower[n - 1] = upper[n - 1] = 0;
    EXPECT_LT(relax(energy, curvatures, x, lower, upper), -1.39e-3);
}

// On a grid, each variable wants the opposite sign of its neighbours. The Hessian has next to nothing on its diagonal.
TEST(ModifiedNewton, GetsOnAcrossAGrid)
{
    constexpr Integer side = 8, n = side * side;
    // Each pair of neighbours is visited once, with the larger index first, which is the order
    // that the formula for hesl needs.
    static constexpr auto for_each_pair = [](auto visit) {
        for (Integer i = 0; i < n; ++i) {
            // The condition keeps the end of one row from being paired with the beginning of the
            // next, such as 7 with 8.
            if (i % side > 0) visit(i, i - 1);
            if (i >= side) visit(i, i - side);
        }
    };
    const auto energy = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer i = 0; i < n; ++i) {
            *f += std::pow(x[i], 4);
            g[i] = 4 * std::pow(x[i], 3);
        }
        for_each_pair([&](Integer i, Integer j) {
            *f += x[i] * x[j];
            g[i] += x[j];
            g[j] += x[i];
        });
    };
    const auto curvatures = [](Integer, const double x[], double hesl[], double hesd[], Xel_Comm*) {
        std::fill_n(hesl, n * (n - 1) / 2, 0.0);
        // At the start |x| is at most 0.001, so the diagonal is at most 1.2e-5 beside elements of
        // 1 for the neighbours.
        for (Integer i = 0; i < n; ++i) hesd[i] = 12 * x[i] * x[i];
        for_each_pair([&](Integer i, Integer j) { hesl[i * (i - 1) / 2 + j] = 1; });
    };
    V x(n);
    for (Integer i = 0; i < n; ++i) x[i] = 0.001 * std::sin((i + 1.0) * (i + 1.0));
    // If all variables had the same size a with alternating signs, the energy would be 64 a^4 -
    // 112 a^2, at best -49. Getting below -50 takes different sizes at the edge and in the middle.
    EXPECT_LT(relax(energy, curvatures, x), -50);
}

// Towards its minimum a sum of fourth powers flattens along all variables.
TEST(QuasiNewton, FollowsAFunctionThatFlattens)
{
    // The curvature 12 r^2 goes to 0 along with r, so what a solver has learnt about it on the way
    // is too large by the next step.
    const auto powers = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        *f = 0;
        for (Integer i = 0; i < n; ++i) {
            const double r = x[i] - i * 0.01;
            *f += r * r * r * r;
            g[i] = 4 * r * r * r;
        }
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    V x(100, 3.0), g(100);
    double f;
    ErrorRecord fail;
    e04kbc(100, powers, Xel_NoBounds, nullptr, nullptr, x.data(), &f, g.data(), &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // With 100 terms in the sum, this keeps each r below about 0.0032.
    EXPECT_LT(f, 1e-10);
    EXPECT_LT(options.nf, 200);
    e04xzc(&options, "all", nullptr);
}

// A narrow valley with many bends.
TEST(ConjugateGradients, BeginACycleWhenStepsFallOff)
{
    // Here the valleys are linked: apart from the two ends, each variable is the floor for the one
    // before it and the bend for the one after it. The gradient is therefore added up from two
    // terms, and has to be cleared first.
    const auto valley = [](Integer n, const double x[], double* f, double g[], Xel_Comm*) {
        std::fill_n(g, n, 0.0);
        *f = 0;
        for (Integer i = 0; i + 1 < n; ++i) {
            const double a = x[i + 1] - x[i] * x[i], b = 1 - x[i];
            *f += 100 * a * a + b * b;
            g[i] -= 400 * a * x[i] + 2 * b;
            g[i + 1] += 200 * a;
        }
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = options.print_gcheck = FALSE;
    options.print_level = Xel_NoPrint;
    // With this much room the limit on options.nf below judges the run, rather than the limit on
    // iterations.
    options.max_iter = 5000;
    V x(200, 1.0), g(200);
    for (Integer i = 0; i < 200; i += 2) x[i] = -1.2;
    double f;
    ErrorRecord fail;
    e04dgc(200, valley, x.data(), &f, g.data(), &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LT(f, 1e-8);
    EXPECT_LT(options.nf, 2000);
}

TEST(ConjugateGradients, TellThatTheLastSearchFailed)
{
    // After n steps the gradient is nothing but rounding errors, and the fall of the last one was a large one.
    const SmoothProblem problem{V(10, 0.0), nullptr, [](const double x[]) {
                                    Dual f, before = 0.2;
                                    for (int j = 0; j <= 10; ++j) {
                                        // Both ends are constants of 0.2: before at the beginning,
                                        // and here for j = 10, which gets no slope.
                                        Dual here = j < 10 ? x[j] : 0.2;
                                        if (j < 10) here.slope[j] = 1;
                                        f = f + 5 * square(here - before);
                                        before = here;
                                    }
                                    return f;
                                }};
    const Minimum found = minimise("e04dgc", problem);
    // The point is right to 1e-12, yet the solver is expected to say that its last search brought
    // nothing.
    EXPECT_EQ(found.fail.code, XW_NO_IMPROVEMENT) << found.fail.message;
    for (const double x : found.x) EXPECT_NEAR(x, 0.2, 1e-12);
}

TEST(ConjugateGradients, HandOverTheirCheck)
{
    // It is static because print_fun can't capture anything.
    static Xel_DerivPrint wanted;
    const SmoothProblem problem{{-1.2, 1}, valley};
    minimise("e04dgc", problem, [](Xel_Optim_Options& options) {
        // minimise turns the check and its printout off before it calls this, so both are turned
        // on again. print_level stays at Xel_NoPrint.
        options.verify_grad = Xel_SimpleCheck;
        options.print_gcheck = TRUE;
        options.print_fun = [](const Xel_Search_Report* report, Xel_Comm* comm) {
            // deriv_info is read only in a report that comm->check_report marks as one about the
            // check.
            if (comm->check_report) wanted = report->deriv_info->print_deriv;
        };
    });
    EXPECT_EQ(wanted, Xel_D_Full);
}

TEST(ConjugateGradients, EndWhenTheyCantPrint)
{
    for (const bool lists : {true, false}) {
        const SmoothProblem problem{{-1.2, 1}, valley};
        const Minimum found = minimise("e04dgc", problem, [=](Xel_Optim_Options& options) {
            options.list = lists;
            options.print_level = Xel_Soln_Iter;
            // On Linux this device can be opened, but writing to it fails as on a full disk.
            std::strcpy(options.outfile, "/dev/full");
        });
        EXPECT_EQ(found.fail.code, XE_NOT_CLOSE_FILE) << found.fail.message;
        // A list of options is written before the function is first called, so that failure costs
        // no call. Without it the first thing to write is a report, which needs one value.
        EXPECT_EQ(problem.calls, lists ? 0 : 1);
    }
}

// The half-life of a state is 60 ps, and its rate is counted per second.
TEST(LeastSquares, DontCallAStartTheSolutionForItsUnits)
{
    // This rate is about 1.16e10, so the two starts are too small by a factor of about 12 and too
    // large by one of about 4.
    const double rate = std::log(2) / 60e-12;
    for (const std::string& solver : squares_solvers)
        for (const bool with_amplitude : {false, true})
            for (const double start : {1e9, 5e10}) {
                SCOPED_TRACE(solver + " from " + std::to_string(start));
                SmoothProblem problem{{start}, [=](const double x[]) {
                                          std::vector<Dual> r;
                                          // Without an amplitude there is only one variable, and
                                          // x[1] isn't read.
                                          Dual k = x[0], a = with_amplitude ? x[1] : 1;
                                          k.slope[0] = 1;
                                          if (with_amplitude) a.slope[1] = 1;
                                          for (int i = 0; i < 30; ++i)
                                              r.push_back(a * exp(-1e-11 * i * k) - std::exp(-1e-11 * i * rate));
                                          return r;
                                      }};
                if (with_amplitude) problem.start.push_back(1);
                // With steps of 1e5 at most, a way of about 1e10 is too long for any reasonable
                // number of iterations. Such a run must not claim success just because its steps
                // are short beside x.
                const auto shorten_steps = [](auto& options) { options.step_max = 1e5; };
                EXPECT_NE(minimise(solver, problem, shorten_steps).fail.code, XE_NOERROR);
                const Minimum found = minimise(solver, problem);
                EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                EXPECT_NEAR(found.x[0], rate, 1e-6 * rate);
            }
}

// Microvolts that decay in 2 s, 2 us, 2 ns or 25 days.
TEST(LeastSquares, SucceedWithTheRightParametersAlone)
{
    constexpr double amplitude = 2, rate = 1.3;  // with this noise, R finds 1.99432 and 1.27632
    for (const std::string& solver : squares_solvers)
        for (const double second : {1.0, 1e-6, 1e-9, 1e6})
            for (const double start : {0.7, 0.95, 1.4}) {
                // second is the unit of time. The rate in these units is 1.3 / second, so the rate
                // times second is the same in all cases.
                SCOPED_TRACE(solver + " from " + std::to_string(start) + ", unit " + std::to_string(second));
                const SmoothProblem problem{
                    {start * 1e-6 * amplitude, start * rate / second}, [=](const double x[]) {
                        std::vector<Dual> r;
                        Dual a = x[0], k = x[1];
                        a.slope[0] = k.slope[1] = 1;
                        for (int i = 0; i < 25; ++i) {
                            // The times run from 0.06 to 2.94 units, and the disturbance is at
                            // most 2.5 percent of the amplitude.
                            const double t = 0.12 * (i + 0.5), noise = 0.05 * std::sin(7.0 * i * i);
                            // The data are in volts, hence the 1e-6. With a unit of 1e-9 the
                            // amplitude is near 2e-6 and the rate near 1.3e9, almost fifteen
                            // powers of ten apart.
                            r.push_back(a * exp(-t * second * k) - 1e-6 * (amplitude * std::exp(-rate * t) + noise));
                        }
                        return r;
                    }};
                const Minimum found = minimise(solver, problem);
                EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                EXPECT_NEAR(found.x[0], 1.99432e-6, 2e-9);
                // Multiplying by second takes the unit out again, so one expected number serves
                // for all four.
                EXPECT_NEAR(found.x[1] * second, 1.27632, 2e-3);
            }
}

// Residuals in amperes may be currents of some nanoamperes.
TEST(LeastSquares, DontDependOnTheUnits)
{
    for (const std::string& solver : squares_solvers)
        for (const double unit : {1e-20, 1e-9, 1e9}) {
            const SmoothProblem problem{{-1.2, 1}, [&](const double x[]) {
                                            std::vector<Dual> r = valley(x);
                                            // This multiplies F by the square of the unit: from
                                            // 24.2 at the start to about 2.4e-39 or 2.4e19. The
                                            // solution stays at (1, 1), but a fixed limit for F or
                                            // its gradient would end the run at once or too late.
                                            for (Dual& residual : r) residual = unit * residual;
                                            return r;
                                        }};
            const Minimum found = minimise(solver, problem);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.x[0], 1, 1e-6) << solver << " in units of " << unit;
        }
}

TEST(Solvers, RefuseWhatMakesNoSense)
{
    const SmoothProblem problem{{-1.2, 1}, valley};
    for (const std::string& solver : all_solvers) {
        SCOPED_TRACE(solver);
        // A tolerance below the precision of a double can't be met, so it has to be refused.
        EXPECT_NE(minimise(solver, problem, [](auto& o) { o.optim_tol = 1e-20; }).fail.code, XE_NOERROR);
        // After three iterations the results still have to belong together: f is the value at the
        // returned x, g is its gradient, and f isn't above the 24.2 of the start.
        const Minimum early = minimise(solver, problem, [](auto& o) { o.max_iter = 3; });
        EXPECT_EQ(early.fail.code, XW_TOO_MANY_ITER);
        EXPECT_LE(early.f, 24.2);
        const Dual exact = problem.at(early.x.data());
        EXPECT_DOUBLE_EQ(early.f, exact.value);
        EXPECT_TRUE(early.fail.says("3")) << early.fail.message;
        if (solver == "e04ccc") continue;  // its limit is one of values
        EXPECT_EQ(early.iter, 3);
        // The margin allows for gradients from differences. For the solvers of squares, g comes
        // from the returned residuals and Jacobian, so these are checked along with it.
        for (int j = 0; j < 2; ++j) EXPECT_NEAR(early.g[j], exact.slope[j], 1e-4);
    }
    for (const std::string solver : {"e04dgc", "e04jbc", "e04kbc"})
        EXPECT_EQ(minimise(solver, problem, [](auto& o) { o.f_est = NAN; }).fail.code, XE_BAD_PARAM) << solver;
    for (const std::string solver : {"e04gbc", "e04kbc"})
        for (const Integer search : {9999, 0, -1})
            EXPECT_EQ(minimise(solver, problem, [=](auto& o) { o.minlin = search; }).fail.code, XE_BAD_PARAM) << solver;
    for (const std::string& solver : squares_solvers) {
        V own(4);
        const auto narrow = [&](auto& o) {
            // The test provides the array itself, with room for 2 by 2, but says that its rows are
            // one element apart. That is too narrow for two variables.
            o.v = own.data();
            o.tdv = 1;
        };
        const ErrorRecord refusal = minimise(solver, problem, narrow).fail;
        EXPECT_EQ(refusal.code, XE_2_INT_ARG_LT);
        EXPECT_TRUE(refusal.says("options.tdv =  1 while n =  2.")) << refusal.message;
        const auto unreadable = [&](auto& o) {
            // Both mistakes are made at once, so the error code tells which one is found first.
            narrow(o);
            std::strcpy(o.outfile, "stdin");
        };
        EXPECT_EQ(minimise(solver, problem, unreadable).fail.code, XE_NOT_APPEND_FILE) << "which is looked at first";
    }
    for (const std::string& solver : bounds_solvers)
        for (const auto& [lower, upper] : {std::pair{1.0, 0.0}, {NAN, 0.0}, {0.0, NAN}}) {
            // Only the second variable has bad bounds: a lower one above the upper one, or a NAN
            // in either place.
            const SmoothProblem crossed{{0, 0}, valley, nullptr, {-1, lower}, {1, upper}};
            EXPECT_EQ(minimise(solver, crossed).fail.code, XE_BOUND) << solver;
            // The refusal has to come before any call. The residuals that minimise calculates to
            // count them don't pass through of().
            EXPECT_EQ(crossed.calls, 0);
        }
}

// ---- Simple bounds ----

TEST(BoundedSolvers, TellWhichVariablesAreFree)
{
    // Bounds of this size stand for no bound.
    const double none = 1e10;
    for (const std::string& solver : bounds_solvers) {
        SCOPED_TRACE(solver);
        std::vector<Integer> states(4);
        const auto bowl = [](const double x[]) {
            std::vector<Dual> r;
            for (int j = 0; j < 4; ++j) {
                Dual x_j = x[j];
                x_j.slope[j] = 1;
                // Each variable would be best at 2. The bounds below let the first one get there,
                // hold the second at its upper bound 1 and the third at its lower bound 3, and fix
                // the fourth at 1.
                r.push_back((j + 1) * (x_j - 2));
            }
            return r;
        };
        const SmoothProblem problem{{0, 0, 5, 0}, bowl, nullptr, {-none, -1, 3, 1}, {none, 1, none, 1}};
        const Minimum found = minimise(solver, problem, [&](auto& o) { o.state = states.data(); });
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        // In the same order: 1 for the free variable, -1 at the upper bound, -2 at the lower one
        // and -3 where both are equal.
        EXPECT_EQ(states, (std::vector<Integer>{1, -1, -2, -3}));
        EXPECT_NEAR(found.x[0], 2, 1e-6);
        // Variables at a bound have to equal it exactly.
        EXPECT_EQ(V(found.x.begin() + 1, found.x.end()), (V{1, 3, 1}));
    }
}

// This makes a problem of two variables from a lambda without captures, which turns into the
// function pointer f. The pointer and the bounds are copied, so the problem can outlive the call.
SmoothProblem of_two(const V& start, Dual (*f)(const Dual& x, const Dual& y), const V& lower = {}, const V& upper = {})
{
    const auto function = [=](const double at[]) {
        Dual x = at[0], y = at[1];
        x.slope[0] = y.slope[1] = 1;
        return f(x, y);
    };
    return {start, nullptr, function, lower, upper};
}

TEST(BoundedSolvers, LeaveSaddles)
{
    // At y = 0 the slope along y is 0, though the function bends down there. The minima are at y =
    // 0.7071 and y = -0.7071, hence the fabs below.
    const SmoothProblem hollows =
        of_two({1, 0}, [](const Dual& x, const Dual& y) { return square(x) - square(y) + square(square(y)); });
    const auto two_wells = [](const Dual& x, const Dual& y) {
        // Each variable contributes -0.25 at its minima, so the total is -0.5. The starts have the
        // second one at 0, where its slope vanishes.
        return square(square(x)) - square(x) + square(square(y)) - square(y);
    };
    // At the start (0, 0) both slopes are 0. Two corners are minima, (-1, 2) with -2 and (1, -1)
    // with -1, and the lower one is expected.
    const SmoothProblem corner = of_two({0, 0}, [](const Dual& x, const Dual& y) { return x * y; }, {-1, -1}, {1, 2});
    for (const std::string& solver : bounds_solvers) {
        const Minimum in_hollow = minimise(solver, hollows), in_corner = minimise(solver, corner);
        EXPECT_EQ(in_hollow.fail.code, XE_NOERROR) << solver << in_hollow.fail.message;
        EXPECT_NEAR(std::fabs(in_hollow.x[1]), std::sqrt(0.5), 1e-6) << solver;
        EXPECT_EQ(in_corner.fail.code, XE_NOERROR) << solver << in_corner.fail.message;
        EXPECT_EQ(in_corner.x, (V{-1, 2})) << solver;
        // The first variable gets near its minimum, but not to where the slope vanishes.
        for (const double start : {0.5, 1.1, 2.5})
            EXPECT_NEAR(minimise(solver, of_two({start, 0}, two_wells)).f, -0.5, 1e-9) << solver << start;
    }
}

// The second variable has no effect. Once the first one is at a bound, the third one has to leave its own.
TEST(BoundedSolvers, ReleaseAVariableForAnother)
{
    const auto exchange = [](const double at[]) {
        Dual x = at[0], z = at[2];
        x.slope[0] = z.slope[2] = 1;
        // At the start the slope along z is 1, which holds it at its lower bound 0. Once x is at 1
        // or -1 that slope is 1 - 3 = -2, so z has to go to 1, where the value is -2 - 1 = -3.
        return z * (1 - 3 * square(x)) - square(x);
    };
    const SmoothProblem problem{V(3), nullptr, exchange, {-1, -1, 0}, {1, 1, 1}};
    for (const std::string& solver : bounds_solvers) EXPECT_NEAR(minimise(solver, problem).f, -3, 1e-6) << solver;
}

// Amounts that balance each other in many ways. Rounding errors make the same ones leave zero and return.
TEST(BoundedSolvers, EndWhereNothingIsGainedAtABound)
{
    const auto balance = [](const double x[]) {
        std::vector<Dual> v(x, x + 4);
        for (int j = 0; j < 4; ++j) v[j].slope[j] = 1;
        const auto &a = v[0], &b = v[1], &c = v[2], &d = v[3];
        // Three equations for four amounts, all with 0 on the right, leave a choice. From ones the
        // residuals are 5, 4 and 4, so F begins at 57, and its minimum is 0.
        return std::vector<Dual>{4 * c + d + b - a, c + 5 * d - a - b, 5 * a + 4 * d - 2 * b - 3 * c};
    };
    const SmoothProblem problem{V(4, 1), balance, nullptr, V(4), V(4, 1e10)};
    for (const std::string solver : {"e04jbc", "e04kbc"}) {
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.f, 0, 1e-12);
    }
}

// In the corner where all x are 1 all slopes are 0.
TEST(QuasiNewton, EndsInACornerWithoutSlopes)
{
    SmoothProblem valley{{}, [](const double at[]) {
                             const std::vector<Dual> x = variables(at, 7);
                             std::vector<Dual> r;
                             for (int i = 1; i < 7; ++i) {
                                 // Each variable is tied to the square of the one before it, so at
                                 // ones all twelve residuals vanish.
                                 r.push_back(10 * (x[i] - x[i - 1] * x[i - 1]));
                                 r.push_back(1 - x[i - 1]);
                             }
                             return r;
                         }};
    valley.lower.assign(7, 0);
    valley.upper.assign(7, 1);
    // One start is inside the bounds; the other has each variable at a bound already, at the lower
    // and the upper one in turn.
    for (const V& start : {V(7, 0.1), V{0, 1, 0, 1, 0, 1, 0}})
        for (const std::string solver : {"e04jbc", "e04kbc"}) {
            valley.start = start;
            const Minimum found = minimise(solver, valley);
            // At the solution slopes of 0 don't tell whether a variable would rather leave its
            // bound. The solver should still report success.
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_LT(found.f, 1e-10) << solver;
        }
}

// Decays to a constant background from a rate of 0, where all that the curve tells is a + c.
TEST(ModifiedNewton, FitsDecaysFromRateZero)
{
    // At a rate of 0 the first and the third column of the Jacobian are both ones, so they can't
    // be told apart. The start of 1e-10 is the same case just beside the bound instead of on it.
    for (const double start : {0.0, 1e-10})
        for (const double rate : {0.3, 0.5})
            for (const double background : {0.2, 1.0}) {
                const auto misfits = [=](const double x[]) {
                    const std::vector<Dual> b = variables(x, 3);
                    std::vector<Dual> r;
                    for (int t = 0; t < 10; ++t)
                        r.push_back(b[0] * exp(-b[1] * (0.5 * t)) + b[2] - 3 * std::exp(-rate * 0.5 * t) - background);
                    return r;
                };
                // The lower bounds are zeros. The upper ones are infinite, which is allowed as a
                // way to say that there is none.
                const Minimum found = minimise("e04lbc", {{1, start, 1}, misfits, nullptr, V(3), V(3, INFINITY)});
                EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                EXPECT_NEAR(found.x[1], rate, 1e-3) << start << " " << background;
            }
}

// A line, fitted by a t^b + c. On the way b is 10, and an a of 1e-10 isn't at its bound.
TEST(ModifiedNewton, TellsATinyFactorFromZero)
{
    // t^b is written as exp(b log t) so that the slope for b comes along. The solution is a = 2, b
    // = 1, c = 1.
    const auto misfits = [](const double x[]) {
        const std::vector<Dual> b = variables(x, 3);
        std::vector<Dual> r;
        for (int t = 1; t <= 8; ++t) r.push_back(b[0] * exp(b[1] * std::log(t)) + b[2] - (2 * t + 1));
        return r;
    };
    // At the start the curve is about 1e10 at t = 8. When b is 10, an a of 1e-10 still adds 0.107
    // there, so it can't be treated as 0.
    const Minimum found = minimise("e04lbc", {{10, 10, 10}, misfits, nullptr, V(3), V(3, INFINITY)});
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 2, 1e-3);
}

// Rounding errors keep the second variable just off its bound, where it leaves the others no room.
TEST(ModifiedNewton, HoldsWhatIsNextToItsBound)
{
    const auto misfits = [](const double at[]) {
        const std::vector<Dual> x = variables(at, 3);
        return std::vector<Dual>{x[0] - 1, 3 * x[2], x[0] + x[1] + 3 * x[2] - 4};
    };
    const Minimum found = minimise("e04lbc", {V(3), misfits, nullptr, V(3), V(3, 2)});
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // With the second variable at its upper bound 2, the first becomes 4/3 and the third 1/9. All
    // three residuals are then 1/3 in size, and their squares add up to 1/3.
    EXPECT_NEAR(found.f, 1.0 / 3, 1e-9);
}

// The second variable is held where the function neither rises nor falls, but bends down.
TEST(ModifiedNewton, DescendsFromASaddleOnABound)
{
    // Along y the slope at 0 is 0 and the curvature is -2, so only second derivatives reveal that
    // leaving the bound pays.
    const auto saddle = [](const Dual& x, const Dual& y) { return square(x) - square(y); };
    const Minimum found = minimise("e04lbc", of_two({1, 0}, saddle, {-2, 0}, {2, 1}));
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 0, 1e-6);
    // The way down goes on to the other bound, which has to be met exactly.
    EXPECT_EQ(found.x[1], 1);
    // Only the way up the variables is tried.
    EXPECT_EQ(minimise("e04lbc", of_two({1, 0}, saddle, {-2, -1}, {2, 0})).fail.code, XW_LAGRANGE_MULT_ZERO);
}

// Two variables pull each other along. The one that leaves its bound would hardly move alone.
TEST(ModifiedNewton, LeavesABoundWithOthers)
{
    // At (0, 0) the gradient vanishes. The Hessian there has ones on its diagonal and -1.2 beside
    // it, so its determinant is 1 - 1.44 = -0.44: each variable alone sees a minimum, and only
    // both together find the way down.
    const auto energy = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = std::exp(x[0]) - x[0] - 1.2 * x[0] * x[1] + 0.5 * x[1] * x[1] + std::pow(x[1], 4);
        g[0] = std::exp(x[0]) - 1 - 1.2 * x[1];
        g[1] = -1.2 * x[0] + x[1] + 4 * std::pow(x[1], 3);
    };
    const auto curvatures = [](Integer, const double x[], double hesl[], double hesd[], Xel_Comm*) {
        hesl[0] = -1.2;
        hesd[0] = std::exp(x[0]);
        hesd[1] = 1 + 12 * x[1] * x[1];
    };
    // The second variable begins on its lower bound 0.
    V x{0.2, 0};
    relax(energy, curvatures, x, {-1e10, 0}, {1e10, 1e10});
    // A zero slope for the first variable gives x_0 = log(1 + 1.2 y), and the other slope then
    // leads to the equation at the end of this line.
    EXPECT_NEAR(x[1], 0.253568742717, 1e-6);  // where 1.2 log(1 + 1.2 y) = y + 4 y^3
}

// The function is as low along a whole line, where rounding errors tell which way it curves.
TEST(ModifiedNewton, EndsOnTheFloorOfAValley)
{
    // Along x + y = 1 the function is 1 throughout. The Hessian has the eigenvalues 4 and 0, and
    // rounding may give the second one either sign. That must not send the solver off or make it
    // report an error.
    for (const V& start : {V{3, 1}, V{-1, 2}, V{0.3, 0.1}, V{2, -3}}) {
        const SmoothProblem problem = of_two(start, [](const Dual& x, const Dual& y) { return 1 + square(x + y - 1); });
        const Minimum found = minimise("e04lbc", problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[0] + found.x[1], 1, 1e-6);
    }
}

// The first variable is held where the function is flat, and has hardly any room.
TEST(BoundedSolvers, StayWithinNarrowBounds)
{
    // The function keeps here the smallest and the largest x_0 that it was asked for.
    struct Corner {
        double least = INFINITY, most = -INFINITY;
    } seen;
    const auto corner = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
        auto& seen = *static_cast<Corner*>(comm->user_data);
        // This stands before the return for calls without a gradient, so that those points are
        // recorded too.
        seen.least = std::fmin(seen.least, x[0]);
        seen.most = std::fmax(seen.most, x[0]);
        const double a = x[0] - 0.5, b = x[1] - 2;
        *f = b * b - 1000 * a * a;
        if (comm->flag != 2) return;
        g[0] = -2000 * a;
        g[1] = 2 * b;
    };
    Xel_Comm comm{};
    comm.user_data = &seen;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = options.deriv_check = FALSE;
    options.print_level = Xel_NoPrint;
    // The first variable has a range of 5e-5. It begins at its lower bound, where its slope is 0,
    // but the function falls from there to the upper one.
    double x[]{0.5, 1}, bl[]{0.5, 0}, bu[]{0.50005, 3}, f, g[2];
    ErrorRecord fail;
    e04kbc(2, corner, Xel_Bounds, bl, bu, x, &f, g, &options, &comm, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_EQ(x[0], bu[0]);
    // The slope has to be the one at the solution, -2000 times 5e-5 = -0.1, and not the 0 of the
    // start.
    EXPECT_DOUBLE_EQ(g[0], -2000 * (x[0] - 0.5));
    // No trial point may lie outside, however little room there is for a step.
    EXPECT_GE(seen.least, bl[0]);
    EXPECT_LE(seen.most, bu[0]);
    e04xzc(&options, "all", nullptr);
}

// A last polish within bounds that are closer than where a look around would begin.
TEST(BoundedSolvers, LookAroundWithinNarrowBounds)
{
    for (const double width : {1e-2, 1e-3, 1e-4})
        for (const Integer n : {1, 3}) {
            // The start is a third of the width above the minimum at 2. F is 1 there, so small
            // displacements vanish in the rounding of the value.
            SmoothProblem bowl{V(n, 2 + width / 3), nullptr, [=](const double x[]) {
                                   Dual f = 1;
                                   for (const Dual& v : variables(x, n)) f = f + square(v - 2) + square(square(v - 2));
                                   return f;
                               }};
            bowl.lower.assign(n, 2 - width);
            bowl.upper.assign(n, 2 + width);
            for (const std::string& solver : bounds_solvers) {
                const Minimum found = minimise(solver, bowl);
                EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << " " << width << found.fail.message;
                for (const double x : found.x) EXPECT_NEAR(x, 2, 1e-5);
            }
        }
}

TEST(BoundedSolvers, GoOnFromAnEarlierRun)
{
    for (const bool differences : {false, true}) {
        SCOPED_TRACE(differences);
        // Both solvers have the same signature, which lets one pointer stand for either.
        const auto solve = differences ? e04jbc : e04kbc;
        SmoothProblem problem{{-1.2, 1}, valley};
        SilentRuns runs(problem);
        auto& [comm, options] = runs;
        // The arrays have room for three variables, because the last runs use that many. valley
        // itself reads only the first two.
        double x[]{-1.2, 1, 0}, g[3], bl[3], bu[3], f;
        ErrorRecord fail;
        const auto run = [&](Integer n) {
            problem.calls = 0;
            solve(n, callers::objective, Xel_NoBounds, bl, bu, x, &f, g, &options, &comm, &fail);
            return problem.calls;
        };
        const int cold = run(2);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // The second run begins at the solution and takes up what the first one left in options.
        // It has to need less than a third of the calls.
        options.init_state = Xel_Init_All;
        EXPECT_LT(run(2), cold / 3);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], 1, 1e-5);

        fail = {};
        // What is kept in options belongs to two variables, so a warm start with three has to be
        // refused before the function is called.
        run(3);
        EXPECT_NE(fail.code, XE_NOERROR) << "arrays of two variables";
        EXPECT_EQ(problem.calls, 0);
        fail = {};
        // A cold start with the same options is allowed again, even with another number of
        // variables.
        options.init_state = Xel_Init_None;
        x[0] = -1.2;
        run(3);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    }
}

// x was written down with nine digits, so that it is a little beside its bound.
TEST(BoundedSolvers, GoOnFromRoundedNumbers)
{
    // With b near 3 the slope for a is 2 (a - 2) + b, about -1, so a is held at its upper bound
    // 1e-3 / 3.
    SmoothProblem problem{{}, nullptr, [](const double x[]) {
                              Dual a = x[0], b = x[1];
                              a.slope[0] = b.slope[1] = 1;
                              return square(a - 2) + square(b - 3) + a * b;
                          }};
    SilentRuns runs(problem);
    auto& [comm, options] = runs;
    double x[]{0, 0}, g[2], bl[]{0, 0}, bu[]{1e-3 / 3, 5}, f;
    ErrorRecord fail;
    const auto run = [&] { e04kbc(2, callers::objective, Xel_Bounds, bl, bu, x, &f, g, &options, &comm, &fail); };
    run();
    EXPECT_EQ(x[0], bu[0]);
    // This is about 3.3e-13 below the bound, while the kept state says that the variable is at it.
    // The warm start has to accept this.
    x[0] = 3.33333333e-4;
    options.init_state = Xel_Init_All;
    run();
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // At that bound b is best at 3 - a / 2, about 2.9998.
    EXPECT_NEAR(x[1], 3, 1e-3);
}

// The slope along a fixed variable changes with the free one.
TEST(BoundedSolvers, ReturnTheGradientOfTheSolution)
{
    // The second variable is fixed at 1, so the first is best where 2 (x_0 - 3) + 1 = 0, at 2.5.
    // The slope along the fixed one equals x_0, which is 0 at the start and 2.5 at the solution.
    SmoothProblem problem{{}, nullptr, [](const double x[]) {
                              const std::vector<Dual> v = variables(x, 2);
                              return square(v[0] - 3) + v[0] * v[1];
                          }};
    for (const auto solve : {e04jbc, e04kbc}) {
        SilentRuns runs(problem);
        double x[]{0, 1}, g[2], bl[]{-5, 1}, bu[]{5, 1}, f;
        ErrorRecord fail;
        solve(2, callers::objective, Xel_Bounds, bl, bu, x, &f, g, &runs.options, &runs.comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(g[1], 2.5, 1e-5);
    }
}

// The caller's function may give the values at all points of a difference in one call.
TEST(BoundedSolvers, TakeManyValuesAtATime)
{
    // The same problem is solved with single values first and then with many values in one call.
    const SmoothProblem problem{{}, valley};
    double last[2];
    for (const bool at_once : {false, true}) {
        Xel_Comm comm{};
        comm.user_data = const_cast<SmoothProblem*>(&problem);
        Xel_Optim_Options options;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        double x[]{-1.2, 1}, g[2], bl[2], bu[2], f;
        ErrorRecord fail;
        const auto objective = [](Integer n, const double x[], double* f, double g[], Xel_Comm* comm) {
            // For a flag of 3, g brings one displacement for each variable and takes back the
            // value at each displaced point.
            if (comm->flag != 3) return callers::value(n, x, f, comm);
            for (Integer j = 0; j < n; ++j) {
                V displaced(x, x + n);
                // The displacement has to be read before the value overwrites it in the same
                // place.
                displaced[j] += g[j];
                callers::value(n, displaced.data(), &g[j], comm);
            }
        };
        e04jbc(2, objective, at_once ? Xel_NoBounds_One_Call : Xel_NoBounds, bl, bu, x, &f, g, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], 1, 1e-6);
        // Both ways must give the same x to the last bit. In the first round last holds nothing
        // yet, and the || keeps it from being read.
        EXPECT_TRUE(!at_once || (x[0] == last[0] && x[1] == last[1]));
        std::copy_n(x, 2, last);
        e04xzc(&options, "all", nullptr);
    }
}

TEST(DifferenceIntervals, ComeWithTheDerivatives)
{
    for (const double unit : {1.0, 1e-6, 1e6}) {
        SCOPED_TRACE(unit);
        // F is exp(2a) + 900 b^2, where a and b are x times the unit. Dividing the results by the
        // unit, or by its square, has to give the same numbers for all three.
        SmoothProblem problem{{}, [=](const double x[]) {
                                  Dual a = x[0] * unit, b = x[1] * unit;
                                  a.slope[0] = b.slope[1] = unit;
                                  return std::vector<Dual>{exp(a), 30 * b};
                              }};
        Xel_Comm comm{};
        comm.user_data = &problem;
        // These are a = 0.5 and b = 2. The slopes there are 2e and 3600, and the curvatures 4e and
        // 1800.
        double x[]{0.5 / unit, 2 / unit}, delta[2], hesd[2], f, g[2];
        ErrorRecord fail;
        e04hbc(2, callers::objective, x, delta, hesd, &f, g, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(f, problem.at(x).value);
        EXPECT_NEAR(g[0] / unit, 2 * std::exp(1), 1e-3);
        EXPECT_NEAR(g[1] / unit, 3600, 1e-3);
        // The intervals have to follow the units of x.
        for (const double h : delta) EXPECT_TRUE(1e-10 < h * unit && h * unit < 1e-2) << h;
        // The variables are displaced on the way and have to come back exactly, not just nearly.
        EXPECT_EQ(x[0], 0.5 / unit);
        if (unit < 1) continue;  // curvatures without effect on the function don't show
        EXPECT_NEAR(hesd[0] / unit / unit, 4 * std::exp(1), 0.1);
        EXPECT_NEAR(hesd[1] / unit / unit, 1800, 1);
    }
}

// ---- Derivatives ----

enum Mistake { none, in_values, in_curvature, infinite_curvature };
// The three functions below read from here which mistake to make. They get it through
// comm->user_data.
struct Checked {
    Mistake mistake;
    Integer variables;
};
// F is the sum of x_j^4 + x_0 x_j over all j, and that includes x_0^2. The slope for x_0 therefore
// has a part from each of the other variables, which is added after the loop.
void polynomial(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
{
    *f = 0;
    for (Integer j = 0; j < n; ++j) {
        *f += std::pow(x[j], 4) + x[0] * x[j];
        if (comm->flag == 2) g[j] = 4 * std::pow(x[j], 3) + x[0] + (j == 0 ? x[0] : 0);
    }
    if (comm->flag != 2) return;
    for (Integer j = 1; j < n; ++j) g[0] += x[j];
    // The value stays right; this mistake turns the sign of the last slope.
    if (static_cast<Checked*>(comm->user_data)->mistake == in_values) g[n - 1] *= -1;
}
void curvature(Integer n, const double x[], double hesl[], double hesd[], Xel_Comm* comm)
{
    std::fill_n(hesl, n * (n - 1) / 2, 0.0);
    for (Integer j = 0; j < n; ++j) {
        hesd[j] = 12 * x[j] * x[j] + (j == 0 ? 2 : 0);
        // The mixed derivatives with x_0 are 1, and (j, 0) is the first element of row j.
        if (j > 0) hesl[j * (j - 1) / 2] = 1;
    }
    // One percent is a small mistake, which the check still has to find.
    if (static_cast<Checked*>(comm->user_data)->mistake == in_curvature) hesd[n - 1] *= 1.01;
    if (static_cast<Checked*>(comm->user_data)->mistake == infinite_curvature) hesd[n - 1] = INFINITY;
}
// Residual i is 1 plus the sum of (j + 1) x_j^(i + 1). The mistake is in row 3, so m has to be 4
// at least.
void powers(Integer m, Integer n, const double x[], double f[], double fjac[], Integer td, Xel_Comm* comm)
{
    for (Integer i = 0; i < m; ++i) {
        f[i] = 1;
        for (Integer j = 0; j < n; ++j) {
            f[i] += (j + 1) * std::pow(x[j], i + 1);
            if (comm->flag != 0) fjac[i * td + j] = (j + 1) * (i + 1) * std::pow(x[j], i);
        }
    }
    if (comm->flag != 0 && static_cast<Checked*>(comm->user_data)->mistake == in_values) fjac[3 * td + n - 1] *= -1;
}

TEST(DerivativeChecks, FindAMistakeAndNoOther)
{
    for (const Integer n : {1, 3})
        for (const Mistake mistake : {none, in_values, in_curvature, infinite_curvature}) {
            SCOPED_TRACE(std::to_string(n) + " variables, mistake " + std::to_string(mistake));
            Checked checked{mistake, n};
            Xel_Comm comm{};
            comm.user_data = &checked;
            const V x{1.3, -0.7, 2.1};
            double f, g[3], hesl[3], hesd[3], fvec[4], fjac[12];
            // Only in_values spoils first derivatives. The check of second derivatives compares
            // them with the gradient, so it is expected to object to any of the three mistakes.
            const Integer in_g = mistake == in_values ? XE_DERIV_ERRORS : XE_NOERROR;
            const Integer in_h = mistake != none ? XE_DERIV_ERRORS : XE_NOERROR;
            ErrorRecord of_g, of_h, of_j;
            e04hcc(n, polynomial, x.data(), &f, g, &comm, &of_g);
            EXPECT_EQ(of_g.code, in_g) << of_g.message;
            e04yac(4, n, powers, x.data(), fvec, fjac, n, &comm, &of_j);
            EXPECT_EQ(of_j.code, in_g) << of_j.message;
            e04hdc(n, polynomial, curvature, x.data(), g, hesl, hesd, &comm, &of_h);
            EXPECT_EQ(of_h.code, in_h) << of_h.message;
            // Without a mistake the first element is 12 times 1.69 plus 2 = 22.28. With one
            // variable it is also the last one, which the mistakes in the curvature change, so
            // then whatever it holds is accepted.
            EXPECT_EQ(hesd[0], 12 * 1.3 * 1.3 + 2 + (n == 1 && mistake >= in_curvature ? hesd[0] - 22.28 : 0));

            // The solvers check what they are given.
            Xel_Optim_Options options;
            e04xxc(&options);
            options.list = options.print_gcheck = FALSE;
            options.print_level = Xel_NoPrint;
            // Each solver overwrites its start, so at is set back to x before each of the next
            // ones.
            V at = x, bl(3), bu(3);
            ErrorRecord by_k, by_l, by_d, by_g;
            e04kbc(n, polynomial, Xel_NoBounds, bl.data(), bu.data(), at.data(), &f, g, &options, &comm, &by_k);
            EXPECT_EQ(by_k.code, in_g) << by_k.message;
            at = x;
            e04lbc(n, polynomial, curvature, Xel_NoBounds, bl.data(), bu.data(), at.data(), &f, g, &options, &comm,
                   &by_l);
            // e04lbc gets the gradient and the Hessian, so a mistake in either has to stop it.
            EXPECT_EQ(by_l.code, in_h) << by_l.message;
            at = x;
            e04dgc(n, polynomial, at.data(), &f, g, &options, &comm, &by_d);
            EXPECT_EQ(by_d.code, in_g) << by_d.message;
            at = x;
            e04gbc(4, n, powers, at.data(), &f, fvec, fjac, n, &options, &comm, &by_g);
            EXPECT_EQ(by_g.code, in_g) << by_g.message;
            e04xzc(&options, "all", nullptr);
        }
}

// ---- Covariances of fitted parameters ----

struct Fit {
    // The constructor does the fit and keeps all that e04ycc needs afterwards: the sum, the sizes
    // and the options. The sizes of f and jacobian come from n and m, so these have to be declared
    // before them.
    Fit(const std::function<std::vector<Dual>(const double x[])>& residuals, V start, bool by_differences = false)
        : problem{start, residuals}, n(start.size()), m(residuals(start.data()).size()), x(start), f(m), jacobian(m * n)
    {
        e04xxc(&options);
        options.list = options.deriv_check = FALSE;
        options.print_level = Xel_NoPrint;
        Xel_Comm comm{};
        comm.user_data = &problem;
        ErrorRecord fail;
        double* const j = jacobian.data();
        if (by_differences)
            e04fcc(m, n, callers::residual_values, x.data(), &sum, f.data(), j, n, &options, &comm, &fail);
        else e04gbc(m, n, callers::residuals, x.data(), &sum, f.data(), j, n, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    }
    // The options are released only here, since covariances() still reads what the fit left in
    // them.
    ~Fit() { e04xzc(&options, "all", nullptr); }
    // A job of 0 gives the variances, j from 1 to n the column of parameter j, and -1 the whole
    // matrix, left in options.v.
    Integer covariances(Integer job, double c[])
    {
        fail = {};
        e04ycc(job, m, n, sum, c, &options, &fail);
        return fail.code;
    }

    SmoothProblem problem;
    Integer n, m;
    V x, f, jacobian;
    double sum = 0;
    Xel_Optim_Options options;
    ErrorRecord fail;
};

TEST(Covariances, InvertTheProductOfTheJacobian)
{
    Fit fit(
        [](const double x[]) {
            std::vector<Dual> r;
            Dual a = x[0], b = x[1], c = x[2];
            a.slope[0] = b.slope[1] = c.slope[2] = 1;
            for (int i = 0; i < 12; ++i) r.push_back(a * exp(-0.3 * i * b) + c - 2 / (1.0 + i) - 0.1 * (i % 3));
            return r;
        },
        {1, 1, 0});
    const Integer n = 3;
    V variances(n), columns(n * n);
    EXPECT_EQ(fit.covariances(0, variances.data()), XE_NOERROR);
    for (Integer j = 0; j < n; ++j) EXPECT_EQ(fit.covariances(j + 1, &columns[j * n]), XE_NOERROR);
    // This job needs no array; the comparison below reads its result from fit.options.v.
    EXPECT_EQ(fit.covariances(-1, nullptr), XE_NOERROR);
    for (Integer i = 0; i < n; ++i) EXPECT_DOUBLE_EQ(variances[i], columns[i * n + i]);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) {
            EXPECT_DOUBLE_EQ(columns[i * n + j], fit.options.v[i * n + j]);
            double product = 0;  // of the covariances and J'J
            for (Integer k = 0; k < n; ++k)
                for (Integer r = 0; r < fit.m; ++r)
                    product += columns[i * n + k] * fit.jacobian[r * n + k] * fit.jacobian[r * n + j];
            // The covariances are the inverse of J'J times the variance of the residuals, which is
            // the sum divided by 12 - 3 = 9. Without that factor the product has to be the
            // identity.
            EXPECT_NEAR(product / (fit.sum / (fit.m - n)), i == j, 1e-10);
        }
}

TEST(Covariances, GiveCertifiedStandardDeviations)
{
    // These are standard deviations, one for each parameter, so their number also tells how many
    // parameters a model has.
    const std::map<std::string, V> certified{
        {"Misra1a", {2.7070075241, 7.2668688436e-6}},
        {"Misra1b", {3.1643950207, 4.2547321834e-6}},
        {"DanWood", {1.8281973860e-2, 5.1726610913e-2}},
        {"Chwirut2", {3.8303286810e-2, 6.6621605126e-4, 1.5304234767e-3}},
        {"MGH09", {1.1435312227e-2, 1.9633220911e-1, 8.0842031232e-2, 9.0025542308e-2}},
        {"MGH10", {1.5687892471e-4, 23.309021107, 0.78486103508}},
        {"Rat42", {1.7340283401, 8.8295217536e-2, 3.4465663377e-3}},
        {"Rat43", {16.302297817, 2.0828735829, 0.19566123451, 0.68761936385}},
        {"BoxBOD", {12.354515176, 0.10455993237}},
        {"Eckerle4", {1.5408051163e-2, 4.6803020753e-2, 4.6800518816e-2}},
        {"Thurber",
         {4.6647963344, 39.571156086, 28.698696102, 5.5675370270, 3.1333340687e-2, 1.4984928198e-2, 6.5842344623e-3}},
    };
    std::size_t count = 0;
    for (const RegressionProblem& given : regression_problems()) {
        // The collection has more problems than this table.
        if (!certified.contains(given.name)) continue;
        SCOPED_TRACE(given.name);
        const V& deviations = certified.at(given.name);
        Fit fit(
            [&](const double x[]) {
                std::vector<Dual> b(x, x + deviations.size()), r;
                for (std::size_t j = 0; j < b.size(); ++j) b[j].slope[j] = 1;
                for (std::size_t i = 0; i < given.x.size(); ++i)
                    r.push_back(given.model(b.data(), given.x[i]) - given.y[i]);
                return r;
            },
            given.near);
        V variances(deviations.size());
        EXPECT_EQ(fit.covariances(0, variances.data()), XE_NOERROR) << fit.fail.message;
        // e04ycc gives variances, hence the root.
        for (std::size_t j = 0; j < deviations.size(); ++j)
            EXPECT_NEAR(std::sqrt(variances[j]), deviations[j], 1e-6 * deviations[j]) << j;
        ++count;
    }
    // A name in the table that matches no problem would otherwise go unnoticed.
    EXPECT_EQ(count, certified.size());
}

// Of an amplitude in two parts only their sum is determined.
TEST(Covariances, TellThatParametersDependOnEachOther)
{
    for (const bool by_differences : {false, true}) {
        // The residuals depend on b[0] + b[1], so two columns of the Jacobian are equal and its
        // rank is 2 of 3. With differences they are equal only up to rounding errors, and the rank
        // still has to be found.
        Fit fit(
            [](const double x[]) {
                const std::vector<Dual> b = variables(x, 3);
                std::vector<Dual> r;
                for (int t = 0; t < 12; ++t)
                    r.push_back((b[0] + b[1]) * exp(-t * b[2]) - std::exp(-0.2 * t) - 0.1 * (t % 3));
                return r;
            },
            {1, 2, 0.3}, by_differences);
        V variances(3);
        EXPECT_EQ(fit.covariances(0, variances.data()), XW_LIN_DEPEND) << by_differences;
        EXPECT_EQ(fit.fail.errnum, 2);
        // The variances are filled in despite the warning, and the undetermined part must not blow
        // them up.
        EXPECT_LT(variances[0], 1);
    }
}

TEST(Covariances, NeedAFit)
{
    // All rows of this Jacobian are multiples of (1, 1), so its rank, which errnum reports, is 1.
    // The sum is least at a + b = 1.5, where it is 0.5 and not 0.
    Fit dependent(
        [](const double x[]) {
            Dual a = x[0], b = x[1];
            a.slope[0] = b.slope[1] = 1;
            return std::vector<Dual>{a + b - 1, a + b - 2, 2 * a + 2 * b - 3};
        },
        {0, 0});
    V c(2);
    EXPECT_EQ(dependent.covariances(0, c.data()), XW_LIN_DEPEND);
    EXPECT_EQ(dependent.fail.errnum, 1);
    // With two parameters there is no column 3.
    EXPECT_EQ(dependent.covariances(3, c.data()), XE_2_INT_ARG_GT);

    ErrorRecord fail;
    e04ycc(0, 3, 2, 1, c.data(), nullptr, &fail);
    EXPECT_EQ(fail.code, XE_OPT_NOT_INIT);
    Xel_Optim_Options options;
    e04xxc(&options);
    // The record is cleared so that the code of the call before can't be taken for the next one.
    fail = {};
    // These options are initialised but no fit has filled them, which is a different error from
    // having no options at all.
    e04ycc(0, 3, 2, 1, c.data(), &options, &fail);
    EXPECT_EQ(fail.code, XE_NO_MEM);
}

}  // namespace
