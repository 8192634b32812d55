// Fits whose parameters are tiny or huge numbers, and fits that are over when they begin.
#include <gtest/gtest.h>

#include "smooth_problem.hpp"
#include "support/regression_problems.hpp"
#include "support/squares_problems.hpp"

namespace {

using namespace xel::test;
using V = std::vector<double>;

// Checks that a report agrees with the caller's function, whatever the solver counts in.
void check_report(const Xel_Search_Report* report, Xel_Comm* comm)
{
    // The report holds the solver's own copies of values, so the residuals are computed afresh
    // here at report->x. This needs user_data to point at the SmoothProblem being fitted.
    const auto& problem = *static_cast<const SmoothProblem*>(comm->user_data);
    const std::vector<Dual> r = problem.residuals(report->x);
    // The last reported point outlives a call, and even a fit. A report with iter 0 skips the loop
    // below and then overwrites the point, so a new fit isn't measured from where the previous one
    // ended, and an empty vector isn't read.
    static V before;
    double way = 0;
    for (Integer j = 0; j < report->n && report->iter > 0; ++j) way = std::hypot(way, report->x[j] - before[j]);
    if (way > 0) {
        // The ratio makes the tolerance relative, which suits steps of 1e-9 as well as 1e100. A
        // distance of zero gives nothing to divide by and is passed over.
        EXPECT_NEAR(report->step_norm / way, 1, 1e-4);
    }
    before.assign(report->x, report->x + report->n);
    double length = 0, length_by_s = 0;
    for (Integer j = 0; j < report->n; ++j) {
        double g = 0, terms = 0;
        for (Integer i = 0; i < report->m; ++i) {
            // Rows of fjac are residuals and its columns variables, tdfjac apart.
            const double slope = report->fjac[i * report->tdfjac + j];
            // hypot adds lengths without squaring them openly. In units of 1e-100 and 1e100 a
            // slope can be near 1e200, whose square no double can hold.
            length = std::hypot(length, slope);
            g += 2 * r[i].value * slope;
            // Near the minimum the terms of g cancel almost wholly, and what remains is mostly
            // rounding. The error allowed is therefore measured by the sum of their sizes, not by
            // g itself.
            terms += std::fabs(r[i].value * slope);
        }
        EXPECT_NEAR(report->g[j], g, 1e-12 * terms);
        length_by_s = std::hypot(length_by_s, report->s[j]);
    }
    for (Integer i = 0; i < report->m; ++i) EXPECT_DOUBLE_EQ(report->fvec[i], r[i].value);
    // Orthogonal factors leave lengths alone, so the root of the sum of squared singular values
    // equals that of all squared elements of J. This checks s without a decomposition of its own.
    EXPECT_NEAR(length_by_s, length, 1e-12 * length);
}

// Rates in mol/(l s) beside concentrations in mol/l.
TEST(Kinetics, HaveTheirConstantsAndVariancesInAnyUnits)
{
    const V c{2, 4, 8, 15, 30, 60, 120, 250}, v{0.17, 0.29, 0.44, 0.61, 0.74, 0.87, 0.91, 0.98};
    // Computed with 50 digits.
    constexpr double fastest = 1.0050694483942229, half = 10.057868123465398;
    // Standard deviations of the two parameters and their covariance, in units of 1. Here 0.00235
    // / (0.00902 * 0.359) gives a correlation of about 0.73.
    constexpr double deviations[]{0.0090247436220842557, 0.35906137223030741}, covariance = 0.0023528449392158081;
    struct Units {
        double c, v;
    };
    for (const std::string& solver : squares_solvers)
        for (const Units& unit : {Units{1, 1}, {1e-6, 1e-8}, {1e-6, 1}, {1e9, 1e-12}, {1e-100, 1e100}})
            for (const double off : {3.0, 1.0 / 3}) {
                // Filled by the first pass, without reports, and compared in the second, so false
                // must come before true in the list.
                V unwatched;
                for (const bool is_watched : {false, true}) {
                    SCOPED_TRACE(solver + " in units of " + std::to_string(std::log10(unit.c)) + ", " +
                                 std::to_string(std::log10(unit.v)) + " from " + std::to_string(off));
                    // One parameter starts too high and the other too low by the same factor: with
                    // off = 3 they begin near 3.02 and 3.35 in units of 1. A new problem for each
                    // pass also keeps the count of calls apart.
                    const SmoothProblem problem{
                        {fastest * unit.v * off, half * unit.c / off}, [&](const double x[]) {
                            const std::vector<Dual> b = variables(x, 2);
                            std::vector<Dual> r;
                            for (std::size_t i = 0; i < c.size(); ++i)
                                r.push_back(b[0] * (c[i] * unit.c / (b[1] + c[i] * unit.c)) - v[i] * unit.v);
                            return r;
                        }};
                    // Room for two singular values and a 2 by 2 matrix with rows tdv = 2 apart.
                    // The solver fills both through the options, and e04ycc reads them further
                    // down.
                    V s(2), vectors(4), variances(2), column(2);
                    const Minimum found = minimise(solver, problem, [&](Xel_Optim_Options& options) {
                        options.s = s.data();
                        options.v = vectors.data();
                        options.tdv = 2;
                        if (!is_watched) return;
                        options.print_level = Xel_Soln_Iter;
                        options.print_fun = check_report;
                    });
                    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                    EXPECT_NEAR(found.x[0] / unit.v, fastest, 1e-6);
                    EXPECT_NEAR(found.x[1] / unit.c, half, 1e-5);
                    // This has to hold for the watched pass too, although check_report evaluates
                    // the residuals by itself.
                    EXPECT_EQ(found.nf, problem.calls);
                    // Compared without a tolerance: watching a fit mustn't change a single bit of
                    // its path.
                    if (is_watched) EXPECT_EQ(found.x, unwatched);
                    else unwatched = found.x;

                    // The options used inside minimise are out of reach here, so new ones carry s,
                    // v and tdv to e04ycc. e04xxc has to come first, as it sets the defaults that
                    // these assignments replace.
                    Xel_Optim_Options fit;
                    e04xxc(&fit);
                    fit.s = s.data();
                    fit.v = vectors.data();
                    fit.tdv = 2;
                    ErrorRecord fail;
                    // Job 0 asks for the variances of both parameters, job 1 for the first column
                    // of the covariance matrix, whose second element links the two parameters.
                    e04ycc(0, 8, 2, found.f, variances.data(), &fit, &fail);
                    e04ycc(1, 8, 2, found.f, column.data(), &fit, &fail);
                    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
                    EXPECT_NEAR(std::sqrt(variances[0]) / unit.v / deviations[0], 1, 1e-5);
                    EXPECT_NEAR(std::sqrt(variances[1]) / unit.c / deviations[1], 1, 1e-5);
                    // A covariance has the product of both units. Dividing by one after the other
                    // and then by the expected value leaves a ratio near 1, so one tolerance
                    // serves all units.
                    EXPECT_NEAR(column[1] / unit.v / unit.c / covariance, 1, 1e-5);
                }
            }
}

// An offset begins at zero, which doesn't tell how large it will be.
TEST(Decays, HaveOffsetsInAnyUnits)
{
    for (const std::string& solver : squares_solvers) {
        // The fit with unit 1 fills this and has to stay first in the list, since the later ones
        // are compared with it.
        V in_ordinary_units;
        for (const double unit : {1.0, 1e-9, 1e9}) {
            const SmoothProblem problem{{2 * unit, 1, 0}, [&](const double x[]) {
                                            const std::vector<Dual> b = variables(x, 3);
                                            std::vector<Dual> r;
                                            for (int i = 0; i < 20; ++i) {
                                                const double noise = 0.02 * std::sin(7.0 * i * i);
                                                // The data decay by 0.21 per point and the model by
                                                // 0.3 * b[1], so b[1] ends near 0.7, with b[0] near
                                                // 3 and b[2] near 0.4. The sine serves as noise that
                                                // is the same in each run.
                                                const double y = 3 * std::exp(-0.21 * i) + 0.4 + noise;
                                                r.push_back(b[0] * exp(-0.3 * i * b[1]) + b[2] - unit * y);
                                            }
                                            return r;
                                        }};
            const Minimum found = minimise(solver, problem);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << solver << " in units of " << unit << found.fail.message;
            const V parameters{found.x[0] / unit, found.x[1], found.x[2] / unit};
            if (unit == 1) in_ordinary_units = parameters;
            for (int j = 0; j < 3; ++j) EXPECT_NEAR(parameters[j], in_ordinary_units[j], 1e-5) << solver << unit;
        }
    }
}

// Steps that are too long lead over a hill to a plateau, or into a long valley. Slow ones may be near the minimum.
TEST(Curves, AreFittedFromPlainStarts)
{
    const auto logistic = [](const Dual b[], double t) { return b[0] / (1 + exp((b[1] - t) / b[2])); };
    const auto decay = [](const Dual b[], double t) { return b[0] * exp(-t * b[1]) + b[2]; };
    const auto fall = [](const Dual b[], double t) {
        // The power is computed in plain numbers, and its slope by the exponent p is (10t)^p *
        // ln(10t). For t = 1 and p = 1 that is a value of 10 with a slope of about 23.03.
        const double power = std::pow(10 * t, b[2].value);
        return b[0] - b[1] * Dual::of(b[2], power, power * std::log(10 * t));
    };
    // Both curves are exact, without noise, so their least sum of squares is 0, with parameters 5,
    // 1 and a rate of 0.2 or 0.5.
    V slow, fast;
    for (int t = 1; t <= 10; ++t) {
        slow.push_back(5 * std::exp(-0.2 * t) + 1);
        fast.push_back(5 * std::exp(-0.5 * t) + 1);
    }
    const struct {
        V start, y;
        std::function<Dual(const Dual[], double)> curve;
        double least;  // sum of squares, computed with 30 digits
    } cases[]{{{1, 1, 1}, {1, 3, 5, 8, 9, 9, 9}, logistic, 0.49560425859},
              {{5, 5, 2}, {1, 3, 5, 8, 9, 9, 9}, logistic, 0.49560425859},
              {{1, 1, 1}, {29, 24, 18, 10}, fall, 0.08064345988919907},
              {{1, 0, 0}, fast, decay, 0},
              {{1, 1, 1}, slow, decay, 0}};
    for (const std::string& solver : squares_solvers)
        for (const auto& given : cases) {
            // The index comes from the address of the element, so the loop has to take the cases
            // by reference.
            SCOPED_TRACE(solver + ", case " + std::to_string(&given - cases));
            SmoothProblem problem{given.start, [&](const double x[]) {
                                      const std::vector<Dual> b = variables(x, 3);
                                      std::vector<Dual> r;
                                      // The number of residuals so far gives t, which starts at 1:
                                      // the first y is compared with the curve at 1, the second at
                                      // 2.
                                      for (const double y : given.y)
                                          r.push_back(given.curve(b.data(), r.size() + 1) - y);
                                      return r;
                                  }};
            const Minimum found = minimise(solver, problem);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.f, given.least, 1e-9);

            // Whenever it is stopped, the best point so far is returned.
            double lowest = INFINITY;
            // The calls of the full fit are saved before the counter is reset below. Each pass
            // then lets the solver go one call further than the last.
            for (const int all = problem.calls; problem.stop_at < all;) {
                ++problem.stop_at;
                // Without this the calls of earlier fits would count towards stop_at, and the next
                // fit would end too soon.
                problem.calls = 0;
                // F is computed anew from the returned x, so an x that doesn't belong to the best
                // point is noticed even if the solver reports a good sum.
                const double f = problem.at(minimise(solver, problem).x.data()).value;
                EXPECT_LE(f, lowest + 1e-12) << "at call " << problem.stop_at;
                lowest = f;
            }
        }
}

// The whole gradient as a first step would lead to a power so large, or so small, that it no longer matters.
TEST(Curves, ArentLeftForAPlateau)
{
    // The model is b[0] * t^b[1] for t from 1 to 10. At the start the last point alone adds 2 *
    // 216.3 * 690.8, nearly 300,000, to the slope by b[1]. Subtracting that from an exponent of 2
    // would turn all powers but that of t = 1 into 0.
    const SmoothProblem power{{3, 2}, [](const double x[]) {
                                  const V y{2.6, 7.6, 13.3, 20.3, 28.5, 37.3, 48, 59.2, 70.8, 83.7};
                                  const std::vector<Dual> b = variables(x, 2);
                                  std::vector<Dual> r;
                                  for (int i = 0; i < 10; ++i) r.push_back(b[0] * exp(b[1] * std::log(i + 1)) - y[i]);
                                  return r;
                              }};
    const Minimum found = minimise("e04dgc", power);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // A least squares solver provides the reference, so no minimum needs to be written down here.
    EXPECT_NEAR(found.f, minimise("e04gbc", power).f, 1e-6);
}

// Rates of a reaction per second at 25 to 65 degrees Celsius, from where the line through their logarithms lies, and
// from far away; also with an energy in joules that begins at 1.
TEST(Kinetics, HaveAnActivationEnergyThoughRatesAreTiny)
{
    // The same minimum is sought in two units: x[1] ends near 81.8 with 1000 joules to the unit,
    // and near 81,796 with 1. From {1, 1} the model begins near 2.7 where the rates are about
    // 1e-7.
    const struct {
        V start;
        double joules;  // in the unit of energy
    } cases[] = {{{15, 80}, 1000}, {{25, 80}, 1000}, {{1, 1}, 1}};
    for (const std::string& solver : squares_solvers)
        for (const auto& [start, joules] : cases) {
            // The name joules comes from a structured binding, which a lambda can't portably
            // capture before C++20, so its value is copied into unit.
            const SmoothProblem reaction{
                start, [&, unit = joules](const double x[]) {
                    const V rates{3.03e-8, 9.02e-8, 2.38e-7, 5.84e-7, 1.44e-6};
                    const std::vector<Dual> b = variables(x, 2);
                    std::vector<Dual> r;
                    for (int i = 0; i < 5; ++i)
                        r.push_back(exp(b[0] - unit / (8.314 * (298.15 + 10 * i)) * b[1]) - rates[i]);
                    return r;
                }};
            const Minimum found = minimise(solver, reaction);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_NEAR(found.x[0], 15.642, 1e-3) << solver << start[0];
            EXPECT_NEAR(found.x[1] * joules, 81796, 1) << solver << start[0];
        }
}

// At a double root f gets ever smaller beside its unit. New ones would lead on for ever.
TEST(LeastSquares, EndNearADoubleRootAtZero)
{
    for (const std::string& solver : squares_solvers) {
        // F is v[0]^4 + v[1]^4 and starts at 162. The Jacobian, 2v on its diagonal, vanishes at
        // the root too, so a Gauss-Newton step only halves v and divides F by 16.
        const SmoothProblem squares{{3, 3}, [](const double x[]) {
                                        const std::vector<Dual> v = variables(x, 2);
                                        return std::vector<Dual>{square(v[0]), square(v[1])};
                                    }};
        const Minimum found = minimise(solver, squares);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        // This bound keeps both variables within 0.001 of the root, as 0.001^4 is 1e-12.
        EXPECT_LT(found.f, 1e-12) << solver;
    }
}

// As if a caller computed them in single precision.
TEST(Curves, MayHaveFewDigits)
{
    const SmoothProblem demand{{100, 0.75}, [](const double x[]) {
                                   // Parameters are rounded to floats, which lie about 1.5e-5
                                   // apart near 200. A smaller change of x[0] can leave all
                                   // residuals as they were, so differences have to be taken over
                                   // longer steps.
                                   const float a = x[0], b = x[1], t[]{1, 2, 3, 5, 7, 10};
                                   const float y[]{109, 149, 149, 191, 213, 224};
                                   std::vector<Dual> r;
                                   for (int i = 0; i < 6; ++i) r.push_back(a * (1 - std::exp(-b * t[i])) - y[i]);
                                   return r;
                               }};
    const Minimum found = minimise("e04fcc", demand);
    // With so few digits the solver may be unable to confirm a minimum that it has reached, so the
    // warning is accepted too. The sum below still has to be right.
    EXPECT_TRUE(found.fail.code == XE_NOERROR || found.fail.code == XW_COND_MIN) << found.fail.message;
    EXPECT_NEAR(found.f, 1168.0088766, 0.01);  // as certified for these data
}

// Fits each problem, then starts again from the x that was found. The second fit has to succeed
// and mustn't return a larger sum.
TEST(LeastSquares, EndWhereTheyBeginAtTheSolution)
{
    std::vector<SmoothProblem> problems;
    // The lambdas outlive this loop, so they hold copies of the given problem. A reference would
    // dangle by the time the solvers run.
    for (const SquaresProblem& given : squares_problems())
        problems.push_back({given.start, [=](const double x[]) { return given.at(x); }});
    for (const RegressionProblem& given : regression_problems())
        problems.push_back({given.near, [=](const double x[]) {
                                const std::vector<Dual> b = variables(x, given.near.size());
                                std::vector<Dual> r;
                                for (std::size_t i = 0; i < given.x.size(); ++i)
                                    r.push_back(given.model(b.data(), given.x[i]) - given.y[i]);
                                return r;
                            }});
    for (const std::string& solver : squares_solvers)
        for (SmoothProblem& problem : problems) {
            SCOPED_TRACE(solver + ", problem " + std::to_string(&problem - problems.data()));
            const auto take_time = [](auto& options) { options.max_iter = 1000; };
            const Minimum found = minimise(solver, problem, take_time);
            // A fit that failed gives no solution to start from, so it is passed over here and
            // isn't counted as a failure of this test.
            if (found.fail.code != XE_NOERROR) continue;
            SmoothProblem again = problem;
            again.start = found.x;
            const Minimum same = minimise(solver, again, take_time);
            EXPECT_EQ(same.fail.code, XE_NOERROR) << same.fail.message;
            // No tolerance is needed: the second fit evaluates its start, which is the point
            // found, and may return nothing worse.
            EXPECT_LE(same.f, found.f);
        }
}

// At the minimum no step gains anything, and the curvature in sixty variables would take 1,800 calls each time.
TEST(LeastSquares, NeedNoCurvatureForALinearModel)
{
    // With 125 residuals and 60 variables the sum can't be brought to zero, so the solver has to
    // recognise a minimum where residuals remain.
    constexpr int n = 60, m = 125;
    const SmoothProblem waves{V(n, 1.0), [](const double x[]) {
                                  std::vector<Dual> r(m);
                                  for (int i = 0; i < m; ++i) {
                                      r[i].value = -std::sin(7.0 * i * i);
                                      for (int j = 0; j < n; ++j)
                                          r[i].value += x[j] * std::cos(M_PI * j * (i + 0.5) / m);
                                  }
                                  return r;
                              }};
    const Minimum found = minimise("e04fcc", waves);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // The limit of 600 leaves room for several Jacobians by differences, at about 60 calls each,
    // but not for the curvature even once.
    EXPECT_LT(waves.calls, 10 * n);
}

// Near the minimum F is nearly all noise, of which good steps gain next to nothing: that is no reason to learn the
// curvature, which takes q^2 / 2 calls.
TEST(Spectra, TakeFewCallsThoughTheyHaveNoise)
{
    for (const int peaks : {5, 12}) {
        const auto height = [](int k) { return 3 + std::sin(k); };
        SmoothProblem spectrum{{1}, [&](const double x[]) {
                                   std::vector<Dual> misfits;
                                   for (int i = 0; i < 40 * peaks; ++i) {
                                       double misfit = x[0] - 0.5 - 0.2 * std::sin(7.0 * i * i);
                                       for (int k = 0; k < peaks; ++k) {
                                           // x[0] is the background. After it come three numbers
                                           // for each peak: height, position and width.
                                           const double* const peak = x + 1 + 3 * k;
                                           const double there = 0.1 * i;
                                           // The true peaks have width 1 and lie at 2, 6, 10 and
                                           // so on, each in the middle of its 40 points.
                                           misfit += peak[0] * std::exp(-std::pow((there - peak[1]) / peak[2], 2)) -
                                                     height(k) * std::exp(-std::pow(there - 4 * k - 2, 2));
                                       }
                                       misfits.push_back(misfit);
                                   }
                                   return misfits;
                               }};
        // The background of 1 is already in start, and the peaks follow in the order that the
        // model reads. They begin 0.3 beside their true positions and a fifth too wide.
        for (int k = 0; k < peaks; ++k) spectrum.start.insert(spectrum.start.end(), {3, 4.0 * k + 2.3, 1.2});
        const Minimum found = minimise("e04fcc", spectrum);
        EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
        for (int k = 0; k < peaks; ++k) EXPECT_NEAR(found.x[2 + 3 * k], 4 * k + 2, 0.1);
        // There are 16 or 37 variables, so the limits are 240 and 555 calls. With q = 37 the
        // curvature would take about 680 and break the second.
        EXPECT_LT(spectrum.calls, 15 * static_cast<int>(found.x.size()));
    }
}

// Yields by variety and field, as products: of these 40 factors one is free, and J has never full rank.
TEST(LeastSquares, LearnTheCurvatureOfManyVariablesFromTheirSteps)
{
    constexpr int n = 20;
    const SmoothProblem table{V(2 * n, 1), [](const double x[]) {
                                  std::vector<Dual> misfits;
                                  for (int i = 0; i < n; ++i)
                                      for (int j = 0; j < n; ++j)
                                          misfits.push_back(x[i] * x[n + j] - (2 + std::sin(i)) * (3 + std::cos(j)) -
                                                            0.5 * std::sin(7.0 * (i + n * j) * (i + n * j)));
                                  return misfits;
                              }};
    const Minimum found = minimise("e04fcc", table);
    EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
    // The limit is 2,000 calls, or fifty for each of the 40 variables.
    EXPECT_LT(table.calls, 50 * 2 * n);
}

// The caller's x stays a point in the caller's units, and e04ycc tells that there is no fit.
TEST(LeastSquares, CanBeLeftAtAnyCall)
{
    // Static variables can be used without a capture, so decay still converts to a plain function
    // pointer.
    static int calls_left;
    static bool throws;
    const auto decay = [](Integer m, Integer, const double b[], double f[], Xel_Comm* comm) {
        for (Integer i = 0; i < m; ++i) f[i] = b[0] * std::exp(-b[1] * i) - 3e-9 * std::exp(-0.4 * i) - 1e-11 * (i % 3);
        // The residuals are complete before the fit is left, and calls = 1 leaves it in the very
        // first call.
        if (--calls_left > 0) return;
        if (throws) throw 1;
        // A negative flag asks the solver to stop, which it reports as XE_USER_STOP. The exception
        // instead passes right through e04fcc, and the checks after that call are skipped.
        comm->flag = -1;
    };
    for (const int calls : {1, 2, 5, 9, 14})
        for (const bool by_exception : {false, true}) {
            calls_left = calls;
            throws = by_exception;
            V x{2e-9, 1}, f(8), jacobian(16), variances(2);
            Xel_Optim_Options options;
            e04xxc(&options);
            options.list = FALSE;
            options.print_level = Xel_NoPrint;
            double sum = 0;
            ErrorRecord fail;
            try {
                e04fcc(8, 2, decay, x.data(), &sum, f.data(), jacobian.data(), 2, &options, nullptr, &fail);
                EXPECT_EQ(fail.code, XE_USER_STOP);
                e04ycc(0, 8, 2, sum, variances.data(), &options, &fail);
                EXPECT_EQ(fail.code, XE_SINGULAR_VALUES);
            } catch (int) {
            }
            // The range holds both the start, 2e-9 and 1, and the solution near 3e-9 and 0.4. A
            // point left in units of the solver's own, with x[0] near 1, would fall outside.
            EXPECT_TRUE(x[0] > 1e-9 && x[0] < 1e-8 && x[1] > 0.1 && x[1] < 2) << x[0] << " " << x[1] << " " << calls;
            // The options are declared before the try block so that their memory can be released
            // here after an exception as well.
            e04xzc(&options, "all", &fail);
        }
}

}  // namespace
