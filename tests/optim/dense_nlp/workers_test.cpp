// The searches driven through their exported functions: what the caller keeps for them is all that they remember.
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "optim/dense_nlp/difference_interval.hpp"
#include "optim/smooth/step_search.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/internal/e04.h"

namespace {

// At t = 0 this is 0 and its slope is 3 - 5.1 = -2.1, which is why the search below starts with
// best_f = 0 and slope0 = -2.1. Change the function and those constants must follow.
double f(double t) { return std::sin(3 * t) - 5.1 * t + t * t; }
double slope(double t) { return 3 * std::cos(3 * t) - 5.1 + 2 * t; }

TEST(StepSearchWorkers, TakeTheSameStepsAsTheCore)
{
    constexpr double slope0 = -2.1, eta = 0.01, noise = 1e-14, longest = 50, relative = 1e-10, least = 1e-12;
    for (const bool uses_slopes : {false, true})
        for (const bool judges_descent : {false, true}) {
            SCOPED_TRACE(testing::Message() << uses_slopes << judges_descent);
            xel::optim::StepSearch search{.uses_slopes = uses_slopes, .judges_descent = judges_descent};
            search.slope0 = slope0;
            // The core takes the slope to aim for ready multiplied, 0.01 * 2.1 = 0.021. The
            // workers that judge descent are given eta and slope0 separately instead.
            search.target_slope = eta * -slope0;
            search.noise = noise;
            search.longest = longest;
            search.absolute = search.relative = relative;
            search.least = least;

            // With first TRUE the opening call sets the search up, so the zeros in ftry and gtry
            // are placeholders. It is the counterpart of search.start(1).
            Boolean first = TRUE, done = FALSE, improved;
            Integer inform = -1, numf = 0;
            double step = 1, best = 0, best_f = 0, best_slope = slope0, absolute = relative, offset = 0, ftry = 0,
                   gtry = 0;
            Xel_StepSearch_Work work{};
            Xel_StepSearch_State state{};
            search.start(1);
            // The worker is called at the top of a pass and the core at the bottom, so a trial
            // value reaches the core first and the worker on the next pass. By the comparison both
            // have seen the same values.
            for (;;) {
                if (judges_descent && uses_slopes)
                    e04uc1(FALSE, &done, &first, &improved, &inform, longest, noise, eta, &offset, ftry, gtry, 0,
                           slope0, &absolute, relative, least, &step, &best, &best_f, &best_slope, &state);
                else if (judges_descent)
                    e04uc0(FALSE, &done, &first, &improved, &inform, longest, 0, noise, eta, &offset, ftry, 0, slope0,
                           &absolute, relative, least, &step, &best, &best_f, &state);
                else if (uses_slopes)
                    e04uck(&first, FALSE, &done, &improved, &inform, 15, &numf, longest, noise, slope0, eta * -slope0,
                           ftry, gtry, &absolute, relative, least, &step, &best, &best_f, &best_slope, &work);
                else
                    e04ucj(&first, FALSE, &done, &improved, &inform, 15, &numf, longest, 0, noise, slope0,
                           eta * -slope0, ftry, &absolute, relative, least, &step, &best, &best_f, &work);
                // Steps are compared exactly, not within a tolerance, so even a reordering of the
                // arithmetic on one side that changes the rounding fails here.
                EXPECT_EQ(done, search.done);
                EXPECT_EQ(step, search.step);
                EXPECT_EQ(best, search.best_step);
                // Stopping when either side is done keeps a disagreement from driving a finished
                // search further; the expectation above has already recorded it.
                if (done || search.done) break;
                ftry = f(step);
                gtry = slope(step);
                search.take(ftry, gtry);
            }
            EXPECT_EQ(inform, static_cast<Integer>(search.ending));
            // Agreement alone would also hold if both went wrong together, so the point found is
            // checked against the function itself. The bound is looser than the target slope of
            // 0.021.
            EXPECT_NEAR(slope(best), 0, 0.1);
        }
}

TEST(DifferenceIntervalWorker, FindsTheSameAsTheCore)
{
    // Between them these have moderate curvature, no curvature, no change at all and a very large
    // second derivative, 2e8, so the estimates meet quite different differences.
    double (*const functions[])(double) = {[](double x) { return std::exp(x); }, [](double x) { return 3 * x; },
                                           [](double) { return 2.0; }, [](double x) { return 1e8 * x * x; }};
    for (const auto function : functions) {
        const double x = 0.7, value = function(x);
        // The last two arguments match the starting values of hopt and h below; both sides must
        // begin from the same intervals.
        xel::optim::DifferenceInterval interval{value, 1e-15, 1e-7, 1e-6};
        Boolean first = TRUE, done = FALSE;
        Integer inform = -1, iter = 0;
        double central = 0, forward, second = 0, error, h = 1e-6, hopt = 1e-7, h_central;
        Xel_FD_State state;
        while (!done) {
            // The worker's h places both points, and the core is fed the same two values. A
            // different h in the core would therefore show up only through its results.
            const double f1 = function(x + h), f2 = function(x + 2 * h);
            interval.take(f1, f2);
            e04xaz(FALSE, &done, &first, 1e-15 * (1 + std::fabs(value)), 1e-15, value, &inform, &iter, 3, &central,
                   &forward, &second, &error, f1, f2, &h, &hopt, &h_central, &state);
            // This has to be an assertion that leaves the test, since the loop watches the
            // worker's flag alone and would go on feeding a core that had finished.
            ASSERT_EQ(done, interval.done);
        }
        EXPECT_EQ(inform, static_cast<Integer>(interval.course));
        EXPECT_EQ(hopt, interval.best);
        EXPECT_EQ(central, interval.central_slope);
        EXPECT_EQ(error, interval.error_bound);
    }
}

TEST(OrdinalSuffix, FollowsTheLastDigits)
{
    const struct {
        Integer k;
        const char* suffix;
    } cases[] = {{1, "-st"},   {22, "-nd"}, {103, "-rd"}, {11, "-th"},
                 {112, "-th"}, {20, "-th"}, {0, "???"},   {-1, "???"}};
    for (const auto& test : cases) {
        // A fresh buffer for each case keeps one suffix from passing for the next. Its terminator
        // lies beyond the three characters whose length is passed, and the string comparison
        // depends on it.
        char suffix[] = "???";
        e04udn_f(test.k, suffix, 3);
        EXPECT_STREQ(suffix, test.suffix) << test.k;
    }
}

TEST(ResidualWorker, GivesWhatItIsAskedFor)
{
    // The residuals are y - f = {1, -2, 0}, so the value is (1 + 4 + 0) / 2 = 2.5. The gradient is
    // the transposed Jacobian times f - y: 1 * -1 + 3 * 2 = 5 and 2 * -1 + 4 * 2 = 6.
    const double y[] = {1, 2, 3}, f[] = {0, 4, 3}, jacobian[] = {1, 2, 3, 4, 5, 6};
    for (const Integer mode : {0, 1, 2}) {
        // The -1 marks show what was left alone: mode 0 must not touch the gradient, nor mode 1
        // the value. Mode 2 gives both, and the residuals are expected in every mode.
        double value = -1, g[] = {-1, -1}, r[3];
        e04unp(mode, 2, 3, y, f, jacobian, 2, &value, g, r);
        EXPECT_EQ(value, mode == 1 ? -1 : 2.5);
        EXPECT_EQ(g[0], mode == 0 ? -1 : 5);
        EXPECT_EQ(g[1], mode == 0 ? -1 : 6);
        EXPECT_EQ(r[1], -2);
    }
}

// The last element of each array is there, which the address sanitizer sees.
TEST(CheckRecords, HoldEachDerivative)
{
    // The first record is sized for 5 variables and 2 constraints, the second for 4 residuals, 2
    // variables and 3 constraints. The indices below are the last of rows times columns, such as 3
    // * 2 - 1 = 5.
    Xel_Deriv_Check of_gradient{}, of_residuals{};
    ASSERT_TRUE(e04xbp(5, 2, &of_gradient) && e04xbq(4, 2, 3, &of_residuals));
    of_gradient.f_comp[5 - 1] = of_gradient.c_comp[2 * 5 - 1] = {};
    of_residuals.f_comp[4 * 2 - 1] = of_residuals.c_comp[3 * 2 - 1] = {};
    of_gradient.fd_int[5 - 1] = of_residuals.fd_int[2 - 1] = {};
    e04xcp(&of_gradient);
    e04xcp(&of_residuals);
    EXPECT_EQ(of_gradient.f_comp, nullptr);
}

// Called with the report that a solver would print, they print the same.
TEST(CheckPrinters, PrintWhatTheSolversDo)
{
    // Static so that the print function can use it without a capture, which would stop the lambda
    // converting to a plain function pointer. Each run sets it before the solver is called.
    static const char* name;
    const Xel_PrintFunction print = [](const Xel_Search_Report* r, Xel_Comm* comm) {
        // Reports that do not concern the derivative check are passed over, as their check details
        // are not what the printers need.
        if (!comm->check_report) return;
        const Xel_Deriv_Check* const check = r->deriv_info;
        Xel_OutFile file{};
        x04caz(file.name, name, 511);
        if (r->m == 0) e04xap(check->spec, r->n, r->x, r->g, r->ncnlin, r->conjac, r->tdconjac, check, &file);
        else e04upg(check->spec, r->m, r->n, r->x, r->fjac, r->tdfjac, r->ncnlin, r->conjac, r->tdconjac, check, &file);
    };
    const auto objective = [](Integer, const double x[], double* f, double g[], Xel_Comm*) {
        *f = x[0] * x[0] + 3 * x[1];
        g[0] = 2 * x[0];
        g[1] = 3;
    };
    // Row i of the Jacobian starts at i * td, so the stride must be used rather than the number of
    // variables: the caller below declares 4 columns for 2 variables.
    const auto residuals = [](Integer m, Integer, const double x[], double f[], double fjac[], Integer td, Xel_Comm*) {
        for (Integer i = 0; i < m; ++i) {
            f[i] = x[0] * x[0] + i * x[1];
            fjac[i * td] = 2 * x[0];
            fjac[i * td + 1] = i;
        }
    };
    const auto circle = [](Integer, Integer, const Integer[], const double x[], double c[], double conjac[],
                           Xel_Comm*) {
        *c = x[0] * x[0] + x[1] * x[1];
        conjac[0] = 2 * x[0];
        conjac[1] = 2 * x[1];
    };
    const auto printout = [&](bool has_residuals, Xel_PrintFunction print_fun) {
        const xel::test::TemporaryFile file;
        name = file.name();
        Xel_Optim_Options options;
        e04xxc(&options);
        options.list = FALSE;
        options.print_level = Xel_NoPrint;
        options.verify_grad = Xel_CheckObjCon;
        options.print_fun = print_fun;
        x04caz(options.outfile, name, 511);
        // The third pair bounds the circle constraint. At the starting point it is 0.25 + 0.5625 =
        // 0.8125, below its lower bound of 1.
        const double bl[] = {-9, -9, 1}, bu[] = {9, 9, 4}, y[] = {1, 2, 3};
        // g has room for 3 rows of 4 as the residual Jacobian; the other solver uses it as a plain
        // gradient.
        double x[] = {0.5, 0.75}, objf, f[3], g[12];
        xel::test::ErrorRecord fail;
        if (has_residuals)
            e04unc(3, 2, 0, 1, nullptr, 2, bl, bu, y, residuals, circle, x, &objf, f, g, 4, &options, nullptr, &fail);
        else e04ucc(2, 0, 1, nullptr, 2, bl, bu, objective, circle, x, &objf, g, &options, nullptr, &fail);
        e04xzc(&options, "", nullptr);
        return file.text();
    };
    for (const bool has_residuals : {false, true}) {
        const std::string expected = printout(has_residuals, nullptr);
        // Two empty printouts would compare equal, so the solver's own must first be shown to hold
        // something.
        EXPECT_NE(expected, "");
        EXPECT_EQ(printout(has_residuals, print), expected);
    }
}

}  // namespace
