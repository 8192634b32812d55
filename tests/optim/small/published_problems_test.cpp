// All solvers on published problems.
#include <gtest/gtest.h>

#include "smooth_problem.hpp"
#include "support/constrained_problems.hpp"
#include "support/regression_problems.hpp"
#include "support/squares_problems.hpp"

namespace {

using namespace xel::test;

// The added 1e-4 keeps the margin above zero where the minimum is 0: with a tolerance of 1e-5 such
// a problem may miss by 1e-9, and one with a minimum of 10 by about 1e-4. An f that is NaN
// compares false, so it counts as a miss.
bool is_near(double f, double minimum, double tolerance)
{
    return std::fabs(f - minimum) <= tolerance * (1e-4 + std::fabs(minimum));
}

// How many of the 35 have their minimum found, from the usual starts and from ten and a hundred times as far. Some have
// other minima, or fall for ever on the way.
TEST(StandardCollection, IsSolved)
{
    struct Expected {
        const char* solver;
        // Element k belongs to the start multiplied by 10^k: e04fcc has to solve 33 from the usual
        // starts, 30 from ten times and 25 from a hundred times as far.
        int solved[3];
        double tolerance;
    };
    for (const auto& [solver, solved, tolerance] : {
             Expected{"e04fcc", {33, 30, 25}, 1e-5},
             Expected{"e04gbc", {33, 32, 26}, 1e-5},
             Expected{"e04lbc", {33, 32, 28}, 1e-5},
             Expected{"e04kbc", {30, 27, 24}, 1e-5},
             Expected{"e04jbc", {33, 28, 23}, 1e-5},
             Expected{"e04dgc", {29, 25, 20}, 1e-5},
             Expected{"e04ccc", {29, 20, 14}, 1e-2},
         })
        for (int k = 0; k < 3; ++k) {
            std::string missed;
            int count = 0;
            for (const SquaresProblem& given : squares_problems()) {
                SmoothProblem problem{given.start, [&](const double x[]) { return given.at(x); }};
                for (double& x : problem.start) x *= std::pow(10.0, k);
                const Minimum found = minimise(solver, problem, [&](auto& options) {
                    // The limit of e04ccc counts values of the function rather than iterations,
                    // hence the larger number.
                    options.max_iter = std::string(solver) == "e04ccc" ? 20000 : 2000;
                });
                // Only the value decides. Neither found.x nor the error code is looked at, and any
                // of the listed minima will do.
                const bool good = std::any_of(given.minima.begin(), given.minima.end(),
                                              [&](double minimum) { return is_near(found.f, minimum, tolerance); });
                count += good;
                if (!good) missed += "  " + given.name + " " + std::to_string(found.f);
            }
            // These are lower limits, so a solver that finds more still passes. The names in
            // missed appear only when the expectation fails.
            EXPECT_GE(count, solved[k]) << solver << " from start " << k << ":" << missed;
        }
}

TEST(CertifiedRegressions, HaveTheirParameters)
{
    std::vector<RegressionProblem> all = regression_problems();
    for (const RegressionProblem& problem : ill_conditioned_regressions()) all.push_back(problem);
    for (const RegressionProblem& given : all)
        for (const std::string& solver : squares_solvers)
            for (const bool near : {true, false}) {
                // Steps by derivatives lead into another valley there.
                const bool is_misled = given.misleads_from_afar || (given.name == "Eckerle4" && solver == "e04gbc");
                // Only the far start is left out; the near one is still run for these.
                if (!near && is_misled) continue;
                SCOPED_TRACE(given.name + " by " + solver + (near ? ", near" : ", far"));
                const SmoothProblem problem{
                    near ? given.near : given.start, [&](const double b[]) {
                        // Both starts have as many elements as given.near, so its size serves for
                        // either. The slopes set here make those of each residual a row of the
                        // Jacobian.
                        const std::vector<Dual> parameters = variables(b, given.near.size());
                        std::vector<Dual> r;
                        for (std::size_t i = 0; i < given.x.size(); ++i)
                            r.push_back(given.model(parameters.data(), given.x[i]) - given.y[i]);
                        return r;
                    }};
                const Minimum found = minimise(solver, problem, [](auto& options) {
                    options.max_iter = 1000;
                    // Near a minimum the sum changes with the square of an error in the
                    // parameters, so parameters right to 1e-6 need a far smaller tolerance on the
                    // sum.
                    options.optim_tol = 1e-12;
                });
                EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
                EXPECT_NEAR(found.f, given.sum_of_squares, 1e-7 * given.sum_of_squares);
                // That sum hardly changes when the parameters do.
                const double tolerance = given.name == "Lanczos3" ? 1e-4 : 1e-6;
                // The margin is relative to each certified parameter, because they may differ by
                // many powers of ten.
                for (std::size_t j = 0; j < found.x.size(); ++j)
                    EXPECT_NEAR(found.x[j], given.parameters[j], tolerance * std::fabs(given.parameters[j])) << j;
            }
}

TEST(BoundedProblems, HaveTheirMinima)
{
    int count = 0;
    for (const ConstrainedProblem& given : constrained_problems()) {
        // What is left has bounds alone, so the vector that given.at receives below is there just
        // to satisfy its signature.
        if (given.count() > 0) continue;
        ++count;
        // With a function in place of residuals, minimise works with m = 0, which the solvers for
        // bounds don't mind.
        SmoothProblem problem{given.start, nullptr, [&](const double x[]) {
                                  std::vector<Dual> none;
                                  return given.at(x, none);
                              }};
        for (int j = 0; j < given.n(); ++j) {
            problem.lower.push_back(given.lower_of(j));
            problem.upper.push_back(given.upper_of(j));
        }
        for (const std::string& solver : bounds_solvers) {
            SCOPED_TRACE("problem " + given.name + " by " + solver);
            const Minimum found = minimise(solver, problem);
            EXPECT_EQ(found.fail.code, XE_NOERROR) << found.fail.message;
            EXPECT_TRUE(is_near(found.f, given.minimum, 1e-5) ||
                        std::any_of(given.others.begin(), given.others.end(),
                                    [&](double other) { return is_near(found.f, other, 1e-5); }))
                << found.f << " instead of " << given.minimum;
            // There is no tolerance here: x may lie on a bound, but not beside it by a rounding
            // error.
            for (int j = 0; j < given.n(); ++j)
                EXPECT_TRUE(given.lower_of(j) <= found.x[j] && found.x[j] <= given.upper_of(j)) << found.x[j];
        }
    }
    // Without this the test would pass if the filter above left no problem at all.
    EXPECT_GE(count, 5);
}

}  // namespace
