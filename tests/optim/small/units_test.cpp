// Minima in units that nobody would have chosen: pascals, micrometres, seconds since 1970.
#include <gtest/gtest.h>

#include <numbers>

#include "optim/small/last_look.hpp"
#include "smooth_problem.hpp"
#include "xel/frame.h"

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

// Units that are powers of two change no digit of what the solver works on. So each run is the same as in units near 1.
TEST(SmoothSolvers, DontDependOnTheUnits)
{
    static V reports;
    static double of_x, of_f;
    for (const std::string solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"}) {
        V usual;
        for (const V& unit : {V{1, 1}, V{0x1p30, 1}, V{0x1p-30, 1}, V{1, 0x1p-40}, V{0x1p40, 0x1p-50}}) {
            SCOPED_TRACE(solver + " in units of " + std::to_string(unit[0]) + " and " + std::to_string(unit[1]));
            of_x = unit[0];
            of_f = unit[1];
            reports.clear();
            const SmoothProblem problem{{-1.2 * of_x, of_x}, nullptr, [](const double x[]) {
                                            const std::vector<Dual> v = in_units(x, {of_x, of_x});
                                            return of_f / 256 * (100 * square(v[1] - square(v[0])) + square(1 - v[0]));
                                        }};
            const Minimum found = minimise(solver, problem, [](auto& options) {
                options.print_level = Xel_Soln_Iter;
                options.print_fun = [](const Xel_Search_Report* r, Xel_Comm*) {
                    reports.insert(reports.end(), {r->f / of_f, r->x[0] / of_x, r->g[0] / of_f * of_x,
                                                   r->norm_g / of_f * of_x, r->step_norm / of_x});
                };
            });
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[1] / of_x, 1, 1e-5);
            if (usual.empty()) usual = reports;
            ASSERT_EQ(reports.size(), usual.size());
            for (std::size_t i = 0; i < usual.size(); ++i) ASSERT_DOUBLE_EQ(reports[i], usual[i]) << i;
        }
    }
}

// x_1 is a million at the solution, and x_2 two millionths.
TEST(SmoothSolvers, ChooseOtherUnitsWhereTheirsAreOutgrown)
{
    const SmoothProblem problem{{1, 1e-4}, [](const double x[]) {
                                    const std::vector<Dual> v = in_units(x, {1, 1});
                                    return std::vector<Dual>{v[0] - 1e6, v[1] - 2e-6, v[0] * v[1] - 2};
                                }};
    for (const char* const solver : {"e04kbc", "e04gbc", "e04fcc"}) {
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0], 1e6, 1e-3) << solver;
    }
}

// A tenth of a micrometre beside ten thousand pascals. The length is found first, and F hardly depends on it there: its
// number tells its size all the same.
TEST(BoundedSolvers, TakeSizesFromWhatTheyHaveReached)
{
    for (const double length : {0.1, 1.0, 10.0})
        for (const double pressure : {0.1, 1.0, 10.0}) {
            SCOPED_TRACE(std::to_string(length) + " " + std::to_string(pressure));
            const SmoothProblem bowl{{length, pressure}, nullptr, [](const double x[]) {
                                         const std::vector<Dual> v = in_units(x, {1e-7, 1e4});
                                         return square(v[0] - 1) + square(v[1] - 1) + 0.5 * (v[0] - 1) * (v[1] - 1);
                                     }};
            const Minimum found = minimise("e04kbc", bowl);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[0] / 1e-7, 1, 1e-3);
            EXPECT_NEAR(found.x[1] / 1e4, 1, 1e-3);
        }
}

// The rate of an enzyme at concentrations in mol, from where both parameters are 1.
TEST(SmoothSolvers, FindSmallParametersFromOnes)
{
    constexpr double concentrations[] = {2e-8, 6e-8, 1.1e-7, 2.2e-7, 5.6e-7, 1.1e-6},
                     rates[] = {0.062, 0.102, 0.131, 0.156, 0.196, 0.204};
    const Minimum found = minimise("e04fcc", {{1, 1}, [&](const double x[]) {
                                                  const std::vector<Dual> v = in_units(x, {1, 1});
                                                  std::vector<Dual> misfits;
                                                  for (int i = 0; i < 6; ++i) {
                                                      const double s = concentrations[i];
                                                      misfits.push_back(v[0] * s / (v[1] + s) - rates[i]);
                                                  }
                                                  return misfits;
                                              }});
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 0.2129716, 1e-5);
    EXPECT_NEAR(found.x[1], 6.405951e-8, 1e-11);
}

// By default x may go from a million to ten in one step. A longest step that the caller sets is in the caller's units.
TEST(SmoothSolvers, KeepTheCallersLongestStep)
{
    static double longest;
    for (const std::string solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"})
        for (const bool is_set : {false, true}) {
            longest = 0;
            const SmoothProblem problem{
                {1e6}, nullptr, [](const double x[]) { return 1 + square(in_units(x, {1e6})[0] - 1e-5); }};
            const Minimum found = minimise(solver, problem, [=](auto& options) {
                if (is_set) options.step_max = options.max_line_step = 2e5;
                options.print_level = Xel_Soln_Iter;
                options.print_fun = [](const Xel_Search_Report* r, Xel_Comm*) {
                    longest = std::fmax(longest, r->step_norm);
                };
            });
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.x[0], 10, 1) << solver;
            if (is_set) EXPECT_LE(longest, 2.0001e5) << solver;
            else EXPECT_GT(longest, 2.0001e5) << solver;
        }
}

// Three joints of springs between two walls, pushed at the last: the slopes by the others are next to nothing.
TEST(SmoothSolvers, LeaveZerosWhereSlopesMislead)
{
    const SmoothProblem springs{{0, 0, 0}, nullptr, [](const double x[]) {
                                    const std::vector<Dual> v = variables(x, 3);
                                    const Dual energy =
                                        square(v[0]) + square(v[1] - v[0]) + square(v[2] - v[1]) + square(v[2]);
                                    return 1 + 10 * energy - 1e-8 * v[0] - 1e-6 * v[1] - 0.01 * v[2];
                                }};
    for (const char* const solver : {"e04kbc", "e04dgc"}) {
        const Minimum found = minimise(solver, springs);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[2], 0.000375, 1e-6) << solver;
    }
}

// Short steps lead past 0, where one variable is a small number for a moment.
TEST(SmoothSolvers, TakeNoSizeFromWhatTheyPass)
{
    const SmoothProblem bowl{{-1.2, 1}, nullptr, [](const double x[]) {
                                 const std::vector<Dual> v = in_units(x, {1, 1});
                                 return square(v[0] - 5) + square(v[1] - 3);
                             }};
    for (const std::string solver : {"e04jbc", "e04kbc", "e04dgc"}) {
        const Minimum found = minimise(solver, bowl, [](auto& options) {
            options.step_max = options.max_line_step = 0.03;
            options.optim_tol = 0.01;
            options.max_iter = 1000;
        });
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0], 5, 0.2) << solver;
    }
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

// A profit that is all but zero at first, by chance. That doesn't make a large number one far from the origin.
TEST(SmoothSolvers, BeginWhereTheFunctionVanishes)
{
    const V unit{1e9, 1, 1};
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"}) {
        const SmoothProblem loss{{2 * unit[0], 2, 3}, nullptr, [&](const double x[]) {
                                     const std::vector<Dual> v = in_units(x, unit);
                                     const Dual a = v[0] - 1, b = v[1] - 1, c = v[2] - 1;
                                     return 1e-9 - 32 + a * a + a * b + 2 * b * b + 3 * c * c + square(c * c);
                                 }};
        const Minimum found = minimise(solver, loss);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0] / unit[0], 1, 1e-3) << solver;
    }
}

// That of 2 a^2 + a b + 2 b^2 is L D L' with D = (4, 15/4) and 1/4 in L.
TEST(BoundedSolvers, ReturnTheHessianInTheCallersUnits)
{
    static const V unit{1e7, 1e-5};
    const auto quadratic = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        const double a = x[0] / unit[0], b = x[1] / unit[1];
        *f = 1e-6 * (1 + 2 * a * a + a * b + 2 * b * b);
        g[0] = 1e-6 * (4 * a + b) / unit[0];
        g[1] = 1e-6 * (a + 4 * b) / unit[1];
    };
    const auto curvature = [](Integer, const double[], double hesl[], double hesd[], Xel_Comm*) {
        for (int j = 0; j < 2; ++j) hesd[j] = 4e-6 / unit[j] / unit[j];
        hesl[0] = 1e-6 / unit[0] / unit[1];
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    double x[]{3 * unit[0], 5 * unit[1]}, g[2], f;
    ErrorRecord fail;
    e04lbc(2, quadratic, curvature, Xel_NoBounds, nullptr, nullptr, x, &f, g, &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_NEAR(f, 1e-6, 1e-15);
    EXPECT_NEAR(options.hesd[0] * 1e6 * unit[0] * unit[0], 4, 1e-9);
    EXPECT_NEAR(options.hesd[1] * 1e6 * unit[1] * unit[1], 3.75, 1e-9);
    EXPECT_NEAR(options.hesl[0] * unit[1] / unit[0], 0.25, 1e-9);
    e04xzc(&options, "all", nullptr);
}

// Curvatures differ by the squares of the units. A later run may begin with them, also where F hardly depends on x any
// more.
TEST(BoundedSolvers, LearnCurvaturesInAnyUnits)
{
    for (const auto solve : {e04jbc, e04kbc})
        for (const V& unit : {V{1, 1}, V{1e3, 1e-1}, V{1e-6, 1e3}, V{1e7, 1e-4}}) {
            SCOPED_TRACE((solve == e04jbc ? "e04jbc, " : "e04kbc, ") + std::to_string(unit[0]));
            SmoothProblem problem{{}, nullptr, [&](const double x[]) {
                                      const std::vector<Dual> v = in_units(x, unit);
                                      return 5 + 100 * square(v[1] - square(v[0])) + square(1 - v[0]);
                                  }};
            SilentRuns runs(problem);
            auto& [comm, options] = runs;
            options.max_iter = 1000;
            double x[]{-1.2 * unit[0], unit[1]}, g[2], lower[2], upper[2], f;
            options.init_state = Xel_Init_None;
            for (const double beside_last : {1.0, 1.0, 1.05}) {
                x[0] *= beside_last;
                ErrorRecord fail;
                solve(2, callers::objective, Xel_NoBounds, lower, upper, x, &f, g, &options, &comm, &fail);
                EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
                EXPECT_NEAR(x[0] / unit[0], 1, 1e-4);
                options.init_state = Xel_Init_H_S;
            }
        }
}

// The second variable ends next to zero, in its place as good as the first one. That isn't its unit.
TEST(BoundedSolvers, GoOnFromZeros)
{
    SmoothProblem problem{{}, nullptr, [](const double x[]) {
                              const std::vector<Dual> v = in_units(x, {1, 1});
                              return 1e-3 + square(v[0] - 1) + 100 * square(v[1] - square(v[0] - 1));
                          }};
    SilentRuns runs(problem);
    auto& [comm, options] = runs;
    double x[]{-1.2, 1}, g[2], f;
    for (const Xel_InitialState known : {Xel_Init_None, Xel_Init_H_S, Xel_Init_All}) {
        options.init_state = known;
        ErrorRecord fail;
        e04kbc(2, callers::objective, Xel_NoBounds, nullptr, nullptr, x, &f, g, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[1], 0, 1e-8);
    }
}

// Each run ends after one iteration, and the next one begins with all that it has left. Beside F its changes are small.
TEST(BoundedSolvers, GoOnAfterEachIteration)
{
    const V unit{1e-7, 1e3};
    SmoothProblem problem{{}, nullptr, [&](const double x[]) {
                              const std::vector<Dual> v = in_units(x, unit);
                              return 1e4 + square(v[0] * v[1] - 1) + 0.1 * square(v[0] - 1);
                          }};
    for (const double start : {0.1, 0.5, 2.0, 10.0}) {
        SilentRuns runs(problem);
        auto& [comm, options] = runs;
        options.max_iter = 1;
        options.init_state = Xel_Init_None;
        double x[]{start * unit[0], 0.5 * unit[1]}, g[2], f;
        ErrorRecord fail;
        for (int run = 0; run < 50 && (run == 0 || fail.code == XW_TOO_MANY_ITER); ++run) {
            e04kbc(2, callers::objective, Xel_NoBounds, nullptr, nullptr, x, &f, g, &options, &comm, &fail);
            options.init_state = Xel_Init_All;
        }
        EXPECT_EQ(fail.code, XE_NOERROR) << start << fail.message;
        EXPECT_NEAR(x[0] / unit[0], 1, 1e-3) << start;
    }
}

// Concentrations in mol/l, of which the first was held at a bound that moves.
TEST(BoundedSolvers, GoOnWithSmallerBounds)
{
    SmoothProblem problem{{}, nullptr, [](const double x[]) {
                              const std::vector<Dual> v = in_units(x, {1e-9, 1e-9});
                              return 1 + square(v[0] - 1) + square(v[1] - 2);
                          }};
    for (const auto solve : {e04jbc, e04kbc}) {
        SilentRuns runs(problem);
        double x[]{4e-9, 4e-9}, g[2], bl[]{3e-9, 0}, bu[]{1, 1}, f;
        for (const Xel_InitialState known : {Xel_Init_None, Xel_Init_H_S}) {
            runs.options.init_state = known;
            ErrorRecord fail;
            solve(2, callers::objective, Xel_Bounds, bl, bu, x, &f, g, &runs.options, &runs.comm, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_NEAR(x[0] / 1e-9, std::fmax(1, bl[0] / 1e-9), 1e-3);
            bl[0] = 0;
        }
    }
}

// The first solution has a number next to 0, and the second one a bound in its place, or another number.
TEST(BoundedSolvers, GoOnFromNextToZero)
{
    const struct {
        double unit, lower, wanted;
    } cases[] = {{1, 0, 1.2}, {1, 0, 7}, {1e-8, 0.4e-8, -1}, {1e-8, 0.4e-8, 2}};
    for (const auto& next : cases)
        for (const auto solve : {e04jbc, e04kbc}) {
            double wanted = -1;
            SmoothProblem problem{{}, nullptr, [&](const double x[]) {
                                      const std::vector<Dual> v = in_units(x, {next.unit, next.unit});
                                      return 1 + square(v[0] - wanted) + square(v[1] - 2);
                                  }};
            SilentRuns runs(problem);
            double x[]{next.unit, next.unit}, g[2], bl[]{0, 0}, bu[]{10, 10}, f;
            for (const Xel_InitialState known : {Xel_Init_None, Xel_Init_H_S}) {
                runs.options.init_state = known;
                ErrorRecord fail;
                solve(2, callers::objective, Xel_Bounds, bl, bu, x, &f, g, &runs.options, &runs.comm, &fail);
                EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
                EXPECT_NEAR(x[0] / next.unit, std::max(wanted, bl[0] / next.unit), 1e-3) << next.unit;
                wanted = next.wanted;
                bl[0] = next.lower;
                if (next.lower == 0) x[0] = 1e-12;
            }
        }
}

// The first run begins at its solution, and learns nothing of how F curves over seconds. Then the data change a little.
TEST(BoundedSolvers, GoOnFromDates)
{
    double change = 0;
    SmoothProblem problem{{}, nullptr, [&](const double x[]) {
                              const std::vector<Dual> v = in_units(x, {1, 1});
                              const Dual a = v[0] - 2 - change, b = v[1] - 1700000007 - change;
                              return 1 + square(a) + square(b) + a * b;
                          }};
    SilentRuns runs(problem);
    auto& [comm, options] = runs;
    double x[]{2, 1700000007}, g[2], f;
    for (const Xel_InitialState known : {Xel_Init_None, Xel_Init_H_S}) {
        options.init_state = known;
        ErrorRecord fail;
        e04kbc(2, callers::objective, Xel_NoBounds, nullptr, nullptr, x, &f, g, &options, &comm, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_NEAR(x[0], 2 + change, 1e-5);
        change = 3;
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

// The least metal for a tin: a radius beyond 0 would need none at all.
TEST(ConjugateGradients, KeepTheRadiusOfATin)
{
    const struct {
        double volume, start;
    } cases[] = {{1, 0.1}, {1, 0.3}, {1, 1}, {1, 3}, {1, 10}, {330, 4}};
    for (const auto& [volume, start] : cases) {
        const SmoothProblem tin{{start}, nullptr, [&, volume = volume](const double x[]) {
                                    const Dual r = variables(x, 1)[0];
                                    return 2 * std::numbers::pi * square(r) + 2 * volume / r;
                                }};
        const Minimum found = minimise("e04dgc", tin);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        EXPECT_NEAR(found.x[0], std::cbrt(volume / 2 / std::numbers::pi), 1e-5) << volume << ", " << start;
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

// Some seconds between bounds since 1970 are no constant.
TEST(BoundedSolvers, KnowTimesSince1970)
{
    for (const std::string& solver : bounds_solvers) {
        SmoothProblem problem{{1.7e9 + 7, 3}, nullptr, [](const double x[]) {
                                  const std::vector<Dual> v = in_units(x, {1, 1});
                                  return 5 + square(v[0] - 1.7e9 - 4) + square(v[1] - 1);
                              }};
        problem.lower = {1.7e9, 0};
        problem.upper = {1.7e9 + 10, 10};
        const Minimum found = minimise(solver, problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0] - 1.7e9, 4, 1e-3) << solver;
    }
}

// A modulus in pascals, 2.1e11, from that of aluminium: 1e10 is no bound, unless both are the same. Others are.
TEST(BoundedSolvers, FindNumbersBeyondTheOneForNoBound)
{
    const struct {
        double lower, upper, modulus;
    } cases[] = {{-1e10, 1e10, 2.1e11}, {0, 1e10, 2.1e11}, {0, 1e11, 1e11}, {1e10, 1e10, 1e10}};
    for (const std::string& solver : bounds_solvers)
        for (const auto& given : cases) {
            const SmoothProblem rod{{7e10},
                                    nullptr,
                                    [](const double x[]) { return 1 + square(in_units(x, {2.1e11})[0] - 1); },
                                    {given.lower},
                                    {given.upper}};
            const Minimum found = minimise(solver, rod);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.x[0] / given.modulus, 1, 1e-5) << solver << " up to " << given.upper;
        }
}

// Values alone don't show the last hertz, but where to stay.
TEST(DifferencedGradients, StayAtHighFrequencies)
{
    for (const double frequency : {1.5e10, 1e11, 1e12}) {
        const SmoothProblem line{
            {frequency - 2}, nullptr, [=](const double x[]) { return 1 + square(in_units(x, {1})[0] - frequency); }};
        EXPECT_NEAR(minimise("e04jbc", line).x[0], frequency, 3);
    }
}

// When a signal came, how high it was and how long it took, by any clock.
TEST(SmoothSolvers, DontDependOnTheOriginOfTime)
{
    constexpr double height = 0.4, width = 70;
    for (const std::string solver : {"e04kbc", "e04dgc", "e04gbc", "e04jbc", "e04fcc"}) {
        Integer usual = 0;
        for (const double origin : {0.0, 1e4, 1e6, 1.7e9}) {
            SCOPED_TRACE(solver + " from " + std::to_string(origin));
            const SmoothProblem signal{
                {origin - 30, 1.3 * height, 0.8 * width}, [=](const double x[]) {
                    const std::vector<Dual> v = in_units(x, {1, 1, 1});
                    std::vector<Dual> misfits;
                    for (int i = -10; i <= 10; ++i) {
                        const double t = 16 * i, seen = height * std::exp(-square(t / width).value);
                        misfits.push_back(v[1] * exp(-square((origin + t - v[0]) / v[2])) - seen);
                    }
                    return misfits;
                }};
            const Minimum found = minimise(solver, signal);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR((found.x[0] - origin) / width, 0, 1e-4);
            EXPECT_NEAR(found.x[1] / height, 1, 1e-4);
            if (origin == 0) usual = found.nf;
            EXPECT_LE(found.nf, 1.5 * usual);
        }
    }
}

// Where and when the earth shook, in km and seconds since 1970, from when six stations felt it. Residuals lose the
// digits that seconds lose beside a date.
TEST(DifferencedGradients, FindAnEarthquake)
{
    constexpr double date = 1.7e9, speed = 6;
    const V stations[] = {{-40, 10}, {30, 50}, {60, -20}, {-10, -60}, {5, 25}, {-70, -30}};
    const auto misfits = [&](const double x[]) {
        const std::vector<Dual> v = variables(x, 3);
        std::vector<Dual> all;
        for (const V& at : stations) {
            const double felt = date + std::hypot(12 - at[0], -7 - at[1]) / speed + 0.01 * std::sin(at[0]);
            all.push_back(v[2] + sqrt(square(v[0] - at[0]) + square(v[1] - at[1])) / speed - felt);
        }
        return all;
    };
    for (const std::string solver : {"e04jbc", "e04fcc"})
        for (const V& start : {V{10, 10, date - 5}, V{30, -20, date + 3}, V{-50, 40, date}, V{1, 1, date + 1}}) {
            const Minimum found = minimise(solver, {start, misfits});
            EXPECT_NEAR(found.x[0], 12, 0.1) << solver << found.fail.message;
            EXPECT_NEAR(found.x[1], -7, 0.1) << solver;
            EXPECT_NEAR(found.x[2] - date, 0, 0.02) << solver;
        }
}

// Arrivals that are 0.1 s off, by any clock and in km or m. A date in seconds has digits to 2e-7 s: what they hide is
// neither a reason for a warning nor worth another call, and a displacement must be long enough to show beside them.
TEST(LeastSquares, FindAnEarthquakeByAnyClock)
{
    const V stations[] = {{12, 31}, {-35, 14}, {44, -22}, {-8, -41}, {27, 5}}, late{0.08, -0.05, 0.11, -0.02, -0.07};
    for (const std::string& solver : squares_solvers)
        for (const double km : {1.0, 1000.0}) {
            Minimum usual;
            for (const double midnight : {0.0, 1.7e9}) {
                SCOPED_TRACE(solver + " from " + std::to_string(midnight) + ", km = " + std::to_string(km));
                const auto misfits = [&](const double x[]) {
                    const std::vector<Dual> v = variables(x, 3);
                    std::vector<Dual> all;
                    for (int i = 0; i < 5; ++i) {
                        const double a = stations[i][0], b = stations[i][1];
                        const double felt = midnight + 12.3 + std::hypot(15 - a, -9 - b, 10) / 6 + late[i];
                        all.push_back(v[2] + sqrt(square(v[0] / km - a) + square(v[1] / km - b) + 100) / 6 - felt);
                    }
                    return all;
                };
                const Minimum found = minimise(solver, {{0, 0, midnight}, misfits});
                EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                if (midnight == 0) usual = found;
                EXPECT_NEAR(found.x[0] / km, usual.x[0] / km, 0.01);
                EXPECT_NEAR(found.x[1] / km, usual.x[1] / km, 0.01);
                EXPECT_NEAR(found.x[2] - midnight, usual.x[2], 0.001);
                EXPECT_LE(found.nf, 1.5 * usual.nf);
            }
        }
}

// The stamps of a clock that warms up. What single ones have lost beside a date they tell together, and a search that is
// led back to next to nothing has to go on from there.
TEST(LeastSquares, FindALagInManyStamps)
{
    const auto misfits = [](const double x[]) {
        const std::vector<Dual> v = variables(x, 4);
        std::vector<Dual> all;
        for (int i = 0; i < 5000; ++i) {
            const double stamp = 1.7e9 + 0.25 + 1.00001 * i + 0.08 * std::exp(-i / 1000.0) + 1e-4 * std::sin(i * i);
            all.push_back(v[0] + i * v[1] + v[2] * exp(-i / v[3]) - stamp);
        }
        return all;
    };
    for (const std::string& solver : squares_solvers)
        EXPECT_NEAR(minimise(solver, {{1.7e9, 1, 0.1, 2000}, misfits}).x[3], 1000, 0.5) << solver;
}

// The months of a sea level in mm, with a swing that isn't known yet. While it is 0 its crest changes nothing.
TEST(LeastSquares, FindASwingBesideALevel)
{
    const auto misfits = [](const double x[]) {
        const std::vector<Dual> v = variables(x, 4);
        std::vector<Dual> all;
        for (int month = 0; month < 240; ++month) {
            const double year = 1990 + month / 12.0;
            const double tide = 40 * std::cos(2 * std::numbers::pi * (year - 2000.8)) + 10 * std::sin(month * month);
            const double seen = 7012 + 2.3 * (year - 2000) + tide;
            all.push_back(v[0] + (year - 2000) * v[1] + v[2] * cos(2 * std::numbers::pi * (year - v[3])) - seen);
        }
        return all;
    };
    for (const double crest : {2000.0, 2000.5, 2000.75})
        EXPECT_NEAR(std::fabs(minimise("e04fcc", {{7000, 1, 0, crest}, misfits}).x[2]), 41.05, 0.01) << crest;
}

// A line as a power law a t^b + c, up to 13 t^13 + 13 at first: intervals for differences that suit such values see
// nothing of the line. Where that takes too many iterations, it is told.
TEST(DifferencedGradients, FitALineFromSteepPowers)
{
    for (int start = 1; start <= 13; ++start) {
        const SmoothProblem line{
            V(3, start),
            [](const double x[]) {
                const std::vector<Dual> b = variables(x, 3);
                std::vector<Dual> misfits;
                for (int t = 1; t <= 10; ++t)
                    misfits.push_back(b[0] * exp(b[1] * std::log(t)) + b[2] - (5 + 2 * t + 0.1 * std::sin(7 * t)));
                return misfits;
            },
            nullptr, V(3), V(3, INFINITY)};
        const Minimum found = minimise("e04jbc", line);
        if (found.fail.code == XW_TOO_MANY_ITER) continue;
        EXPECT_NEAR(found.x[1], 1.03, 0.01) << start << found.fail.message;
    }
}

// Where F has nearly vanished after the first steps but still falls, a new Hessian would overshoot.
TEST(BoundedSolvers, FitAPowerLawFromFarAbove)
{
    for (const double size : {3.0, 0.3, 0.03, 0.003})
        for (const double start : {5.0, 10.0}) {
            const SmoothProblem law{{start, start}, [=](const double x[]) {
                                        const std::vector<Dual> b = variables(x, 2);
                                        std::vector<Dual> misfits;
                                        for (int t = 1; t <= 10; ++t)
                                            misfits.push_back(b[0] * exp(b[1] * std::log(t)) - size * std::pow(t, 0.8));
                                        return misfits;
                                    }};
            EXPECT_NEAR(minimise("e04kbc", law).x[1], 0.8, 1e-3) << size << " from " << start;
        }
}

// A step as long as the first curvatures suggest leads to a peak far away from all points.
TEST(BoundedSolvers, StayWithAPeak)
{
    const SmoothProblem peak{{100, 60, 10, 0}, [](const double x[]) {
                                 const std::vector<Dual> b = variables(x, 4);
                                 std::vector<Dual> misfits;
                                 for (int t = 0; t <= 100; t += 5)
                                     misfits.push_back(b[0] * exp(-0.5 * square((t - b[1]) / b[2])) + b[3] -
                                                       (300 * std::exp(-0.5 * std::pow((t - 47) / 8.0, 2)) + 20));
                                 return misfits;
                             }};
    EXPECT_NEAR(minimise("e04jbc", peak).x[1], 47, 0.01);
}

// What an earlier fit has left of a slope and a bend that weren't there says nothing of their size in the next one. Nor
// does a number that stands for zero because zero isn't allowed.
TEST(SmoothSolvers, TakeNumbersNextToZeroForZeros)
{
    constexpr double rest = 0x1p-53;  // of a loop that counts down from 1 by tenths
    for (const V& start : {V{3, 1.5e-16, -1e-16}, V{1e-10, 1e-10, 1e-10}, V{1, 1, 1e-20}, V{1, 0.6, rest},
                           V{1, rest, 0.6}, V{1, rest, rest}, V{0.9, 0.5, rest}}) {
        const SmoothProblem parabola{start, [](const double x[]) {
                                         const std::vector<Dual> v = in_units(x, {1, 1, 1});
                                         std::vector<Dual> misfits;
                                         for (const double t : {-2.0, -1.0, 0.0, 1.0, 2.0, 3.0})
                                             misfits.push_back(v[0] + t * v[1] + t * t * v[2] - (3 + 2 * t + t * t));
                                         return misfits;
                                     }};
        for (const char* const solver : {"e04jbc", "e04kbc", "e04dgc", "e04gbc", "e04fcc"}) {
            const Minimum found = minimise(solver, parabola);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.x[1], 2, 1e-4) << solver;
            EXPECT_NEAR(found.x[2], 1, 1e-4) << solver;
        }
    }
}

// What rounding errors leave of 0, such as 0.1 + 0.2 - 0.3, where F vanishes, too.
TEST(SmoothSolvers, TakeRoundingErrorsForZeros)
{
    constexpr double ulp = 0x1p-54;
    for (const V& start : {V{ulp, -2 * ulp}, V{-3 * ulp, 0}, V{0, 4 * ulp}, V{1e-12, -1e-9}}) {
        const SmoothProblem bowl{start, nullptr, [](const double x[]) {
                                     const std::vector<Dual> v = in_units(x, {1, 1});
                                     return v[0] * v[0] + v[0] * v[1] + 2 * v[1] * v[1] - 4 * v[0] - 9 * v[1];
                                 }};
        for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"}) {
            SCOPED_TRACE(solver + (" from " + std::to_string(start[0] / ulp)));
            const Minimum found = minimise(solver, bowl);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[0], 1, 1e-4);
            EXPECT_NEAR(found.x[1], 2, 1e-4);
        }
    }
}

// One variable stands where F is lowest, and the last at what rounding errors leave of its bound, 0: whether it has to
// leave that or to come back.
TEST(BoundedSolvers, BeginNextToABound)
{
    constexpr double rest = 0x1p-53;
    for (const double way : {1.0, -1.0}) {
        const SmoothProblem bowl{{0.5, 0, rest},
                                 nullptr,
                                 [=](const double x[]) {
                                     const std::vector<Dual> v = in_units(x, {1, 1, 1});
                                     return square(v[0] - 0.5) + v[1] * (v[1] - 2) + v[2] * (v[2] - 2 * way);
                                 },
                                 {0, 0, 0},
                                 {3, 3, 3}};
        for (const std::string& solver : bounds_solvers) {
            SCOPED_TRACE(solver + (way > 0 ? " up" : " down"));
            const Minimum found = minimise(solver, bowl);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[1], 1, 1e-4);
            EXPECT_NEAR(found.x[2], std::fmax(way, 0), 1e-4);
        }
    }
}

// Many random numbers, of which some are far below the others by chance, and those of networks that begin small. Zeros
// beside them still have sizes of their own.
TEST(SmoothSolvers, BeginAtRandomNumbers)
{
    constexpr Integer n = 200;
    const auto bowl = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        std::fill_n(g, n, 0.0);
        *f = 0;
        for (Integer i = 0; i < n; ++i) {
            const double unit = i == 0 ? 1e6 : 1, a = x[i] / unit - 1, b = i > 1 ? x[i] - x[i - 1] : 0;
            *f += a * a + b * b;
            g[i] += 2 * a / unit + 2 * b;
            if (i > 1) g[i - 1] -= 2 * b;
        }
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = options.print_gcheck = options.deriv_check = FALSE;
    options.print_level = Xel_NoPrint;
    for (const double size : {1.0, 0.1, 0.001})
        for (const bool has_bounds : {false, true}) {
            SCOPED_TRACE(std::to_string(size) + (has_bounds ? " e04kbc" : " e04dgc"));
            V x(n), g(n);
            for (Integer i = 1; i < n; ++i) x[i] = size * std::sin(i * i);
            double f;
            ErrorRecord fail;
            if (has_bounds)
                e04kbc(n, bowl, Xel_NoBounds, nullptr, nullptr, x.data(), &f, g.data(), &options, nullptr, &fail);
            else e04dgc(n, bowl, x.data(), &f, g.data(), &options, nullptr, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LT(options.nf, 60);
            EXPECT_NEAR(x[0], 1e6, 1e3);
            for (Integer i = 1; i < n; ++i) ASSERT_NEAR(x[i], 1, 1e-4);
        }
    e04xzc(&options, "all", nullptr);
}

// A shelf in six pieces, clamped at one end: the heights and slopes of its joints, from noise far below what the load
// bends it by.
TEST(BoundedSolvers, BendAShelfFromNoise)
{
    constexpr int joints = 6;
    constexpr double stiffness = 100, load = 100, h = 1.0 / joints;  // the shelf is 1 long
    for (int sample = 0; sample < 20; ++sample) {
        SmoothProblem shelf{V(2 * joints), nullptr, [](const double x[]) {
                                const std::vector<Dual> v = in_units(x, V(2 * joints, 1));
                                Dual energy, height, slope;
                                for (int i = 0; i < joints; ++i) {
                                    const Dual rise = v[2 * i] - height, a = h * slope, b = h * v[2 * i + 1];
                                    const Dual bend = 3 * rise * (rise - a - b) + a * a + a * b + b * b;
                                    energy = energy + 2 * stiffness / (h * h * h) * bend -
                                             load * h * (height + 0.5 * rise + (a - b) / 12);
                                    height = v[2 * i];
                                    slope = v[2 * i + 1];
                                }
                                return energy;
                            }};
        for (int i = 0; i < 2 * joints; ++i) shelf.start[i] = 1e-9 * std::sin((i + 1) * (i + 1) + sample);
        for (const char* const solver : {"e04jbc", "e04kbc"})
            EXPECT_NEAR(minimise(solver, shelf).x[2 * joints - 2], load / stiffness / 8, 1e-3) << solver << sample;
    }
}

// Ten beads on a string, which hardly hang down at first: some less than others, but that is no size of theirs.
TEST(ConjugateGradients, LoadAString)
{
    constexpr int beads = 10;
    for (const double size : {1e-3, 1e-5}) {
        SmoothProblem string{V(beads), nullptr, [](const double x[]) {
                                 const std::vector<Dual> sag = variables(x, beads);
                                 Dual energy = square(sag[beads - 1]), last;
                                 for (const Dual& bead : sag) {
                                     energy = energy + square(bead - last) - 0.2 * bead;
                                     last = bead;
                                 }
                                 return energy;
                             }};
        for (int i = 0; i < beads; ++i) string.start[i] = size * std::pow(0.1, i % 3);
        const Minimum found = minimise("e04dgc", string);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << size << found.fail.message;
        EXPECT_NEAR(found.x[4], 1.5, 1e-4) << size;
    }
}

// A small variance among coefficients is no random number that happens to be small: it keeps a size of its own.
TEST(SmoothSolvers, BeginAtCoefficientsWithAVariance)
{
    constexpr Integer order = 10, length = 300;
    static V series(length);
    for (Integer i = 0; i < length; ++i) series[i] = 0.03 * std::sin(i * i) + (i > 0 ? 0.6 * series[i - 1] : 0);
    const auto likelihood = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        const double variance = x[order];
        double squares = 0;
        std::fill_n(g, order, 0.0);
        for (Integer i = order; i < length; ++i) {
            double error = series[i];
            for (Integer j = 0; j < order; ++j) error -= x[j] * series[i - 1 - j];
            for (Integer j = 0; j < order; ++j) g[j] -= error * series[i - 1 - j] / variance;
            squares += error * error;
        }
        *f = squares / variance / 2 + (length - order) * std::log(variance) / 2;
        g[order] = (length - order - squares / variance) / variance / 2;
    };
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    V x(order + 1, 0.1), g(order + 1);
    x[order] = 0.0003;
    double f;
    ErrorRecord fail;
    e04kbc(order + 1, likelihood, Xel_NoBounds, nullptr, nullptr, x.data(), &f, g.data(), &options, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LT(options.nf, 130);
    EXPECT_NEAR(x[order], 0.00045, 0.00005);
    e04xzc(&options, "all", nullptr);
}

// In odd units that may be a large number, too.
TEST(SmoothSolvers, StartNextToZeroInAnyUnits)
{
    const V unit{1e6, 1, 1e-6, 1e3};
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"})
        for (const double start : {1e-4, 1e-6}) {
            SCOPED_TRACE(solver + (" from " + std::to_string(start)));
            const SmoothProblem bowl{
                {start * unit[0], -start * unit[1], start * unit[2], start * unit[3]}, nullptr, [&](const double x[]) {
                    const std::vector<Dual> v = in_units(x, unit);
                    Dual f = 1;
                    for (int i = 0; i < 4; ++i) f = f + square(v[i] - 1) + square(v[i] + v[(i + 1) % 4] - 2);
                    return f;
                }};
            const Minimum found = minimise(solver, bowl, [](auto& o) { o.max_iter = 200; });
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            for (int j = 0; j < 4; ++j) EXPECT_NEAR(found.x[j] / unit[j], 1, 1e-3) << j;
        }
}

// Of what is far from ordinary a zero tells nothing, but the slope does: a charge, or the people of a country.
TEST(SmoothSolvers, StartAtZeroOfAnyConstant)
{
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"})
        for (const double unit : {1.6e-19, 1e-9, 3e8}) {
            const SmoothProblem line{{0, 1}, nullptr, [=](const double x[]) {
                                         const std::vector<Dual> v = in_units(x, {unit, 1});
                                         return square(v[0] + v[1] - 3) + square(v[0] - v[1]) + 1;
                                     }};
            const Minimum found = minimise(solver, line);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << unit << found.fail.message;
            EXPECT_NEAR(found.x[0] / unit, 1.5, 1e-3) << solver << unit;
        }
}

// A slope that is almost none there, or such a value, tells nothing of the units.
TEST(SmoothSolvers, KeepOrdinaryUnitsAtZero)
{
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"})
        for (const double value : {1e-14, 1e-12, 9.0}) {
            SCOPED_TRACE(solver + (" from " + std::to_string(value)));
            const SmoothProblem chain{V(6), nullptr, [=](const double x[]) {
                                          const std::vector<Dual> v = in_units(x, V(6, 1));
                                          Dual f = value - 5 + 1e-10 * v[5];
                                          for (int i = 0; i < 5; ++i)
                                              f = f + 10 * square(v[i + 1] - square(v[i])) + square(1 - v[i]);
                                          return f;
                                      }};
            const Minimum found = minimise(solver, chain);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[5], 1, 1e-3);
        }
}

// A current that dies away above a background in amps, and one that grows with the voltage. All that F is made of is
// small: that isn't next to nothing.
TEST(SmoothSolvers, FitCurrentsFromZero)
{
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc", "e04fcc", "e04gbc"})
        for (const double unit : {1e-9, 1e-12}) {
            SCOPED_TRACE(solver + (" in units of " + std::to_string(std::log10(unit))));
            const SmoothProblem decay{
                {3 * unit, 0.2, 0}, [=](const double x[]) {
                    const std::vector<Dual> b = in_units(x, {1, 1, 1});
                    std::vector<Dual> misfits;
                    for (double t = 0; t < 1; t += 0.04)
                        misfits.push_back(b[0] * exp(-t / b[1]) + b[2] - unit * (3.2 * std::exp(-t / 0.21) + 0.4));
                    return misfits;
                }};
            const SmoothProblem line{{0, 0}, [=](const double x[]) {
                                         const std::vector<Dual> b = in_units(x, {1, 1});
                                         std::vector<Dual> misfits;
                                         for (double u = 0; u <= 5; u += 0.5)
                                             misfits.push_back(b[0] + u * b[1] - unit * (1.7 + 4.1 * u));
                                         return misfits;
                                     }};
            EXPECT_NEAR(minimise(solver, decay).x[2] / unit, 0.4, 1e-3);
            EXPECT_NEAR(minimise(solver, line).x[0] / unit, 1.7, 1e-3);
        }
}

// A fit of twelve quantities in units from 0.01 to 100, each with a small price. From zeros all of them share in F, by
// which their sizes would be told alike.
TEST(ConjugateGradients, KeepTheRatiosOfVariables)
{
    constexpr int n = 12;
    int solved = 0;
    for (int sample = 0; sample < 100; ++sample) {
        const SmoothProblem fit{std::vector<double>(n), [=](const double x[]) {
                                    std::vector<Dual> misfits(4 * n);
                                    for (int j = 0; j < n; ++j) {
                                        Dual b = x[j];
                                        b.slope[j] = 1;
                                        const Dual amount = std::pow(10, 2 * std::sin(2 * j + sample)) * b;
                                        misfits.push_back(0.3 * amount);
                                        for (int i = 0; i < 4 * n; ++i)
                                            misfits[i] =
                                                misfits[i] + std::sin((i + 1) * (j + 1.3) * (1.1 + 0.01 * sample)) *
                                                                 (amount - std::cos(2 * j + sample));
                                    }
                                    for (int i = 0; i < 4 * n; ++i)
                                        misfits[i] = misfits[i] - 3 * std::sin(1.7 * i + sample);
                                    return misfits;
                                }};
        solved += minimise("e04dgc", fit).fail.code == XE_NOERROR;
    }
    EXPECT_GT(solved, 78);
}

// Who buys, by two yes/no questions and the income in euros. That this begins at 0 in a unit of its own tells nothing of
// the constant term, which begins at a small number.
TEST(ConjugateGradients, KeepTheUnitOfAConstantTerm)
{
    int solved = 0;
    for (int sample = 0; sample < 100; ++sample) {
        const SmoothProblem buyers{{0.02, 0, 0, 0}, nullptr, [=](const double x[]) {
                                       const std::vector<Dual> b = variables(x, 4);
                                       Dual surprise;
                                       for (int i = 0; i < 80; ++i) {
                                           const auto chance = [&](int k) {
                                               const double digits = 1e4 * std::sin(i + 80 * sample + 0.1 * k);
                                               return digits - std::floor(digits);
                                           };
                                           const double one = chance(1) < 0.4, other = chance(2) < 0.5;
                                           const double income = 2e4 + 3e4 * chance(3);
                                           const double odds = std::exp(one - other + 5e-5 * (income - 45000));
                                           const Dual sum = b[0] + one * b[1] + other * b[2] + income * b[3];
                                           const bool buys = chance(4) < odds / (1 + odds);
                                           surprise = surprise + log(1 + exp(buys ? -sum : sum));
                                       }
                                       return surprise;
                                   }};
        solved += minimise("e04dgc", buyers).fail.code == XE_NOERROR;
    }
    EXPECT_GE(solved, 70);
}

// A picture is smoothed at the price of its total variation. F is the sum over all its numbers, so that it tells no size
// of those that are 0.
TEST(ConjugateGradients, SmoothPicturesWithBlackInThem)
{
    static constexpr Integer width = 64, all = width * width;
    const auto grey = [](Integer k) {  // a white square, and noise
        const bool is_white = k % width < width / 2 && k / width < width / 2;
        return std::round((is_white ? 90 : 0) + 6 * std::sin(7.0 * k * k));
    };
    const auto cost = [](Integer, const double x[], double* f, double g[], Xel_Comm* comm) {
        const V& start = static_cast<SmoothProblem*>(comm->user_data)->start;
        *f = 0;
        for (Integer k = 0; k < all; ++k) {
            *f += std::pow(x[k] - start[k], 2) / 2;
            g[k] = x[k] - start[k];
        }
        const auto add_edge = [&](Integer k, Integer next) {
            const double step = x[next] - x[k], length = std::hypot(step, 1);
            *f += 5 * length;
            g[next] += 5 * step / length;
            g[k] -= 5 * step / length;
        };
        for (Integer k = 0; k < all; ++k) {
            if (k % width > 0) add_edge(k, k - 1);
            if (k >= width) add_edge(k, k - width);
        }
    };
    SmoothProblem picture;
    for (Integer k = 0; k < all; ++k) picture.start.push_back(grey(k));
    SilentRuns runs(picture);
    runs.options.print_gcheck = FALSE;
    V x = picture.start, g(all);
    double f;
    ErrorRecord fail;
    e04dgc(all, cost, x.data(), &f, g.data(), &runs.options, &runs.comm, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LT(runs.options.nf, 300);
    for (const double slope : g) EXPECT_NEAR(slope, 0, 1e-3);
}

// F vanishes at zero, too, so that nothing at the start tells how far it is to go.
TEST(SmoothSolvers, ChooseOtherUnitsWhereStepsAreAsLongAsTheyMayBe)
{
    const SmoothProblem bowl{{1e-9, -1e-9}, nullptr, [](const double x[]) {
                                 const std::vector<Dual> v = in_units(x, {1, 1});
                                 return v[0] * (v[0] - 600) + v[1] * (v[1] - 400);
                             }};
    for (const char* const solver : {"e04jbc", "e04kbc", "e04lbc", "e04dgc"}) {
        const Minimum found = minimise(solver, bowl);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
        EXPECT_NEAR(found.x[0], 300, 1e-2) << solver;
        EXPECT_NEAR(found.x[1], 200, 1e-2) << solver;
    }
}

// Where y is 1 the function doesn't depend on x.
TEST(DifferencedGradients, BeginWhereAVariableHasNoEffect)
{
    const SmoothProblem problem{{1, 1}, nullptr, [](const double at[]) {
                                    const std::vector<Dual> v = in_units(at, {1, 1});
                                    const Dual &x = v[0], &y = v[1];
                                    return square(1.5 - x * (1 - y)) + square(2.25 - x * (1 - y * y)) +
                                           square(2.625 - x * (1 - y * y * y));
                                }};
    const Minimum found = minimise("e04jbc", problem);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    EXPECT_NEAR(found.x[0], 3, 1e-4);
    EXPECT_NEAR(found.x[1], 0.5, 1e-4);

    // Its interval is that of a function that hardly curves, whose second derivative is taken for 0.01.
    Xel_Comm comm{};
    comm.user_data = const_cast<SmoothProblem*>(&problem);
    double x[]{1, 1}, delta[2], hesd[2], f, g[2];
    ErrorRecord fail;
    e04hbc(2, callers::objective, x, delta, hesd, &f, g, &comm, &fail);
    EXPECT_DOUBLE_EQ(hesd[0], 0.01);
    EXPECT_DOUBLE_EQ(delta[0], std::sqrt(600 * x02ajc() * (4 * f + 1)));
}

// A decay within microseconds has a pole where its time vanishes, and values so small that they seem not to change.
TEST(DifferencedGradients, BeginBesideAPoleInSmallUnits)
{
    for (const double unit : {1.0, 1e-15, 1e-18}) {
        const SmoothProblem problem{{2, 1e-7}, nullptr, [=](const double x[]) {
                                        const std::vector<Dual> v = in_units(x, {1, 1e-6});
                                        Dual f;
                                        for (const double t : {0.2, 0.5, 1.0, 2.0, 5.0, 10.0})
                                            f = f + square(v[0] * exp(-t / v[1]) - std::exp(-t));
                                        return unit * f;
                                    }};
        const Minimum found = minimise("e04jbc", problem);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << unit << found.fail.message;
        EXPECT_NEAR(found.x[1], 1e-6, 1e-9) << unit;
    }
}

// A likelihood beside that of no effect, typed with ten decimals: what is left of it at the start tells no unit.
TEST(DifferencedGradients, BeginWhereAFunctionIsNearlyZero)
{
    for (int sample = 0; sample < 30; ++sample) {
        const SmoothProblem deaths{{0, 0, 0}, nullptr, [=](const double x[]) {
                                       const std::vector<Dual> b = in_units(x, {1, 1, 1});
                                       Dual f = -41.5888308336;  // 60 log 2
                                       for (int i = 0; i < 60; ++i) {
                                           const double dose = i % 12, age = 0.1 * (i % 7 - 3);
                                           const Dual z = b[0] + dose * b[1] + age * b[2];
                                           const bool died = std::sin(3.1 * i * i + sample) + 0.15 * (dose - 6) > 0;
                                           f = f + log(1 + exp(died ? -z : z));
                                       }
                                       return f;
                                   }};
        const Minimum found = minimise("e04jbc", deaths);
        EXPECT_LT(deaths.steepness(found.x.data()), 1e-2) << sample << found.fail.message;
    }
}

// Intervals of the caller's: the slopes at the bounds tell what sizes the variables have.
TEST(DifferencedGradients, BeginOnBoundsInSmallUnits)
{
    for (const double unit : {1.0, 1e-6, 1e-9}) {
        const SmoothProblem bowl{V(2), nullptr,
                                 [=](const double x[]) {
                                     const std::vector<Dual> v = in_units(x, {unit, unit});
                                     return 1 + square(v[0] - 1) + square(v[1] - 2) + 0.5 * v[0] * v[1];
                                 },
                                 V(2), V(2, INFINITY)};
        V delta(2, 1e-8 * unit);
        const Minimum found = minimise("e04jbc", bowl, [&](auto& options) { options.delta = delta.data(); });
        EXPECT_EQ(found.fail.code, XE_NOERROR) << unit << found.fail.message;
        EXPECT_NEAR(found.x[0] / unit, 8 / 15.0, 1e-4) << unit;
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

// Among as many successes as failures, F has no slope along the first variable at 0, but for rounding errors: these
// tell nothing of its size. Each t of one group is -t in the other, so that the minimum has a 0 there, too.
TEST(DifferencedGradients, TakeNoSizeFromRoundingErrors)
{
    for (const int half : {5, 15, 25, 35, 40}) {
        const SmoothProblem regression{{0, 0}, nullptr, [=](const double x[]) {
                                           const std::vector<Dual> v = in_units(x, {1, 1});
                                           Dual f;
                                           for (int i = 0; i < 2 * half; ++i) {
                                               const double group = i < half ? -1 : 1, t = i % 5 - 2 + group / 2;
                                               f = f + log(1 + exp(-group * (v[0] + t * v[1])));
                                           }
                                           return f;
                                       }};
        const Minimum found = minimise("e04jbc", regression);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << half << found.fail.message;
        EXPECT_NEAR(found.x[0], 0, 1e-6) << half;
    }
}

// A variable at zero tells nothing of its size, and over short differences the function shows nothing but rounding
// errors.
TEST(DifferencedGradients, SeeFarFromZero)
{
    for (const double unit : {1e6, 1e9})
        for (const V& units : {V{unit}, V{unit, 1}, V{unit, 3 * unit}}) {
            const SmoothProblem problem{V(units.size()), nullptr, [&](const double x[]) {
                                            Dual f = 1;
                                            for (const Dual& v : in_units(x, units)) f = f + square(v - 1);
                                            return f;
                                        }};
            const Minimum found = minimise("e04jbc", problem);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            for (std::size_t j = 0; j < units.size(); ++j) EXPECT_NEAR(found.x[j] / units[j], 1, 1e-4) << unit;
        }
}

// Where a date is all that is wanted, nothing else tells in which steps to look for it.
TEST(SmoothSolvers, TellWhenTwoShipsAreNearest)
{
    for (const char* const solver : {"e04jbc", "e04kbc", "e04dgc"})
        for (const double minutes : {-180, -60, -20, 30, 90}) {
            const SmoothProblem ships{{1.7e9 + 60 * minutes}, nullptr, [](const double x[]) {
                                          return sqrt(1 + square((variables(x, 1)[0] - 1.7e9) / 600));
                                      }};
            const Minimum found = minimise(solver, ships);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << found.fail.message;
            EXPECT_NEAR(found.x[0], 1.7e9, 0.1) << solver << " from " << minutes;
        }
}

// 100 + (t - noon)^2 / 10 over Julian dates, written out: its terms are 1e10 times as large, and so are their errors.
TEST(DifferencedGradients, SeeParabolasOverJulianDates)
{
    constexpr double noon = 2460310.5;
    for (const double days : {-30.5, -10.0, -3.0, 50.0}) {
        const SmoothProblem cost{{noon + days}, nullptr, [](const double t[]) {
                                     return 0.1 * t[0] * t[0] - 0.2 * noon * t[0] + (100 + 0.1 * noon * noon);
                                 }};
        EXPECT_NEAR(minimise("e04jbc", cost).x[0], noon, 0.3) << days;
    }
}

// From round numbers each of these comes to a halt beside the solution. There a last look sees a lower point (the first
// two), or the search goes on with another Hessian.
TEST(SmoothSolvers, FitCurvesFromRoundNumbers)
{
    using Curve = Dual (*)(const std::vector<Dual>& b, double t);
    const Curve population = [](const std::vector<Dual>& b, double years) { return b[0] * exp(b[1] * years); };
    const Curve vapour = [](const std::vector<Dual>& b, double kelvin) { return exp(b[0] - b[1] / kelvin); };
    const Curve metabolism = [](const std::vector<Dual>& b, double mass) { return b[0] * exp(b[1] * std::log(mass)); };
    const struct {
        const char* solver;
        Curve curve;
        double first, last;
        V start, parameters;
    } cases[] = {
        {"e04dgc", population, 0, 60, {10, 0.03}, {60, 0.03}},
        {"e04jbc", vapour, 280, 370, {100, 100}, {10, 5300}},
        {"e04jbc", metabolism, 5, 100, {10, 10}, {0.07, 0.75}},
    };
    for (const auto& given : cases) {
        const SmoothProblem fit{given.start, [&](const double x[]) {
                                    const std::vector<Dual> b(given.parameters.begin(), given.parameters.end());
                                    std::vector<Dual> misfits;
                                    for (int i = 0; i <= 8; ++i) {
                                        const double t = given.first + (given.last - given.first) * i / 8;
                                        misfits.push_back(given.curve(variables(x, 2), t) - given.curve(b, t).value);
                                    }
                                    return misfits;
                                }};
        const Minimum found = minimise(given.solver, fit, [](auto& options) { options.local_search = FALSE; });
        for (std::size_t j = 0; j < 2; ++j) EXPECT_NEAR(found.x[j] / given.parameters[j], 1, 0.01) << given.solver;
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
