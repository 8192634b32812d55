// e04unc on published regression problems.
#include <gtest/gtest.h>

#include <cmath>

#include "optim/dense_nlp/found_minimum.hpp"
#include "support/regression_problems.hpp"
#include "xel/e04.h"

namespace {

using xel::test::Dual;
using xel::test::RegressionProblem;

enum Supplied { all, some, no_derivatives };

struct Caller {
    const RegressionProblem& problem;
    Supplied supplied;
};

// Despite the name, f receives the values of the model. The solver has the observations y and
// forms the differences itself.
void residuals(Integer m, Integer n, const double b[], double f[], double fjac[], Integer tdfjac, Xel_Comm* comm)
{
    const auto& [problem, supplied] = *static_cast<Caller*>(comm->user_data);
    std::vector<Dual> parameters(n);
    // Parameter j gets slope 1 in direction j, so value.slope[j] is the derivative of the model by
    // parameter j.
    for (int j = 0; j < n; ++j) {
        parameters[j] = b[j];
        parameters[j].slope[j] = 1;
    }
    for (int i = 0; i < m; ++i) {
        const Dual value = problem.model(parameters.data(), problem.x[i]);
        f[i] = value.value;
        // With some, the columns of odd j are never written. On calls without flag 2 the loop
        // doesn't run at all.
        for (int j = 0; j < n && comm->flag == 2; ++j)
            if (supplied == all || (supplied == some && j % 2 == 0)) fjac[i * tdfjac + j] = value.slope[j];
    }
}

// R. I. Jennrich and P. F. Sampson, Application of stepwise regression to non-linear estimation, 1968. A model of the
// Hessian goes wrong near these two equal parameters.
const RegressionProblem equal_parameters{"Jennrich and Sampson",
                                         {0.3, 0.4},
                                         {0.3, 0.4},
                                         {0.25782521367, 0.25782521367},
                                         124.3621823556,
                                         xel::test::steps(1, 1, 10),
                                         xel::test::steps(4, 2, 10),
                                         [](auto b, double x) { return exp(b[0] * x) + exp(b[1] * x); }};

TEST(PublishedRegressions, HaveTheCertifiedParameters)
{
    std::vector<RegressionProblem> problems = xel::test::regression_problems();
    // Its model is symmetric in both parameters. Where they are equal, both columns of the
    // Jacobian are too, and the product of the Jacobian with its transpose is singular.
    problems.push_back(equal_parameters);
    for (const RegressionProblem& problem : problems)
        for (const bool is_near : {true, false})
            for (const Supplied supplied : {all, some, no_derivatives}) {
                // Each problem runs three times from near. From afar it runs once at most, with
                // all derivatives, and not at all if it misleads from there.
                if (!is_near && (problem.misleads_from_afar || supplied != all)) continue;
                SCOPED_TRACE(problem.name + ", derivatives " + std::to_string(supplied) +
                             (is_near ? ", near" : ", far"));
                std::vector<double> b = is_near ? problem.near : problem.start;
                const int m = problem.y.size(), n = b.size();
                // The bounds of 1e20 leave the parameters free. The Jacobian has m rows of n,
                // which is why n is passed as its row length.
                std::vector<double> bl(n, -1e20), bu(n, 1e20), f(m), fjac(m * n);
                Caller caller{problem, supplied};
                Xel_Comm comm{};
                comm.user_data = &caller;
                Xel_Optim_Options options;
                e04xxc(&options);
                options.list = FALSE;
                options.print_level = Xel_NoPrint;
                options.print_deriv = Xel_D_NoPrint;
                options.obj_deriv = supplied == all;
                options.max_iter = 300;
                XelError fail = XEL_ERROR_INIT;
                double objf = 0;
                // There are no constraints, so their matrix and callback are null. The run starts
                // from b and leaves its result there.
                e04unc(m, n, 0, 0, nullptr, n, bl.data(), bu.data(), problem.y.data(), residuals, nullptr, b.data(),
                       &objf, f.data(), fjac.data(), n, &options, &comm, &fail);
                // The parameters of one model differ by six powers of ten.
                EXPECT_TRUE(xel::test::found_minimum(fail.code) || supplied != all ||
                            (fail.code == XW_KT_CONDITIONS && problem.name == "MGH10"))
                    << fail.message;
                // The objective is half the sum of squares, hence the factor 2. For a sum of
                // 124.36 the tolerance is about 1.2e-4. This and the parameters are checked in all
                // runs, even where missing derivatives excuse the code that the solver returns.
                EXPECT_NEAR(2 * objf, problem.sum_of_squares, 1e-6 * problem.sum_of_squares);
                for (int j = 0; j < n; ++j)
                    EXPECT_NEAR(b[j], problem.parameters[j], 1e-5 * std::fabs(problem.parameters[j]));
                e04xzc(&options, "all", nullptr);
            }
}

}  // namespace
