// e04ucc on published problems, with all derivatives, with some and with none.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "optim/dense_nlp/found_minimum.hpp"
#include "support/constrained_problems.hpp"
#include "xel/e04.h"

namespace {

using xel::test::ConstrainedProblem;
using xel::test::Dual;

enum Supplied { all, some, no_derivatives };

// Reaches both callbacks through comm->user_data. It refers to the problem without owning it, so
// the problem has to outlive the run.
struct Caller {
    const ConstrainedProblem& problem;
    Supplied supplied;

    // Row 0 is the objective and row i + 1 the nonlinear constraint i. With some, the pattern is a
    // chessboard: the objective supplies variables 0, 2, ... and the first constraint 1, 3, ... A
    // row of two or more variables is thus neither complete nor empty.
    bool supplies(int i, int j) const { return supplied == all || (supplied == some && (i + j) % 2 == 0); }
};

// One evaluation yields the value and all slopes. An element that isn't supplied is not written,
// so g keeps what it held there.
void objective(Integer n, const double x[], double* f, double g[], Xel_Comm* comm)
{
    const auto& caller = *static_cast<Caller*>(comm->user_data);
    std::vector<Dual> c;
    const Dual result = caller.problem.at(x, c);
    *f = result.value;
    if (comm->flag == 2)
        for (int j = 0; j < n; ++j)
            if (caller.supplies(0, j)) g[j] = result.slope[j];
}

// The problem lists its linear constraints first, but the solver asks here for the nonlinear ones
// alone, hence the offset by linear. Rows with needc[i] = 0 are left untouched.
void constraints(Integer n, Integer ncnlin, const Integer needc[], const double x[], double conf[], double conjac[],
                 Xel_Comm* comm)
{
    const auto& caller = *static_cast<Caller*>(comm->user_data);
    std::vector<Dual> c;
    caller.problem.at(x, c);
    const int linear = caller.problem.linear();
    for (int i = 0; i < ncnlin; ++i) {
        if (needc[i] == 0) continue;
        conf[i] = c[linear + i].value;
        if (comm->flag == 2)
            for (int j = 0; j < n; ++j)
                if (caller.supplies(i + 1, j)) conjac[i * n + j] = c[linear + i].slope[j];
    }
}

// What is left of the conditions of optimality, relative to the gradient, and how wrong the derivatives are that a run
// has left behind.
struct Residuals {
    double optimality = 0, derivatives = 0;
};
// At a minimum the gradient equals the sum of the constraint gradients times their multipliers.
// lambda holds those of the n bounds first, then those of the linear and nonlinear constraints;
// bound j adds only lambda[j]. The slopes are computed afresh, so differences taken by the solver
// are judged too. It reads arrays in options and so has to run before e04xzc.
Residuals residuals(const ConstrainedProblem& problem, const double x[], const double g[],
                    const Xel_Optim_Options& options)
{
    std::vector<Dual> c;
    const Dual f = problem.at(x, c);
    const int n = problem.n(), linear = problem.linear();
    Residuals found;
    // Starting at 1 keeps the division below from blowing up where the gradient vanishes.
    double size = 1;
    // Relative for large values and absolute near zero: 102 instead of 100 counts as 2 / 101, but
    // 0.02 instead of 0 as 0.02.
    const auto compare = [&](double returned, double exact) {
        found.derivatives = std::fmax(found.derivatives, std::fabs(returned - exact) / (1 + std::fabs(exact)));
    };
    for (int j = 0; j < n; ++j) {
        double sum = f.slope[j] - options.lambda[j];
        for (int i = 0; i < problem.count(); ++i) sum -= options.lambda[n + i] * c[i].slope[j];
        found.optimality = std::fmax(found.optimality, std::fabs(sum));
        size = std::fmax(size, std::fabs(f.slope[j]));
        compare(g[j], f.slope[j]);
        for (int i = linear; i < problem.count(); ++i) {
            compare(options.conjac[(i - linear) * n + j], c[i].slope[j]);
            compare(options.conf[i - linear], c[i].value);
        }
    }
    found.optimality /= size;
    return found;
}

// The arguments of a call.
struct Statement {
    explicit Statement(const ConstrainedProblem& problem)
        : n(problem.n()), nclin(problem.linear()), ncnlin(problem.count() - nclin), a(nclin * n), g(n)
    {
        for (int j = 0; j < n; ++j) {
            bl.push_back(problem.lower_of(j));
            bu.push_back(problem.upper_of(j));
        }
        std::vector<Dual> c;
        // At the origin the value of a linear constraint is its constant term, and its slopes are
        // its row of a.
        problem.at(std::vector<double>(n).data(), c);
        for (int i = 0; i < problem.count(); ++i) {
            const char kind = problem.constraints[i];
            // Constraints read c(x) >= 0, and for a linear one the constant moves to the other
            // side: x1 + x2 - 2 >= 0 has the value -2 at the origin and so the lower bound 2. An
            // equation gets the same number as its upper bound, an inequality 1e20.
            bl.push_back(i < nclin ? -c[i].value : 0);
            bu.push_back(kind == '=' || kind == 'e' ? bl.back() : 1e20);
            for (int j = 0; j < n && i < nclin; ++j) a[i * n + j] = c[i].slope[j];
        }
    }
    // Members are initialised in this order, and a takes its size from nclin and n, so the counts
    // have to stay ahead of the vectors.
    int n, nclin, ncnlin;
    std::vector<double> a, bl, bu, g;
};

TEST(PublishedProblems, EndAtTheirMinima)
{
    for (const ConstrainedProblem& problem : xel::test::constrained_problems())
        for (const Supplied supplied : {all, some, no_derivatives}) {
            SCOPED_TRACE("problem " + problem.name + ", derivatives " + std::to_string(supplied));
            Statement given(problem);
            Caller caller{problem, supplied};
            Xel_Comm comm{};
            comm.user_data = &caller;
            Xel_Optim_Options options;
            e04xxc(&options);
            options.list = FALSE;
            options.print_level = Xel_NoPrint;
            options.print_deriv = Xel_D_NoPrint;
            // Claimed only if every element is supplied; otherwise the solver has to expect gaps.
            options.obj_deriv = options.con_deriv = supplied == all;
            options.max_iter = 100;
            XelError fail = XEL_ERROR_INIT;
            std::vector<double> x = problem.start;
            double f = 0;
            e04ucc(given.n, given.nclin, given.ncnlin, given.a.data(), given.n, given.bl.data(), given.bu.data(),
                   objective, constraints, x.data(), &f, given.g.data(), &options, &comm, &fail);

            EXPECT_TRUE(xel::test::found_minimum(fail.code)) << fail.message;
            // The tolerance is relative above 1 and absolute below: 0.005 for a minimum of 5000,
            // 1e-6 for one of 0.
            const auto is_at = [f](double minimum) {
                return std::fabs(f - minimum) <= 1e-6 * std::fmax(1, std::fabs(minimum));
            };
            EXPECT_TRUE(is_at(problem.minimum) || std::any_of(problem.others.begin(), problem.others.end(), is_at))
                << f << " instead of " << problem.minimum;
            const Residuals found = residuals(problem, x.data(), given.g.data(), options);
            // With all derivatives supplied the returned ones may differ from the exact ones by
            // rounding only; with differences the limits are wider.
            EXPECT_LE(found.optimality, supplied == all ? 1e-5 : 1e-4);
            EXPECT_LE(found.derivatives, supplied == all ? 1e-14 : 1e-4);
            e04xzc(&options, "all", nullptr);
        }
}

}  // namespace
