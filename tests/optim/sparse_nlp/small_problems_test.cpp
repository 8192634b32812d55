// Published small problems, with all derivatives, with some and with none.
#include "nonlinear_problem.hpp"
#include "support/constrained_problems.hpp"

namespace {

using xel::test::ConstrainedProblem;
using xel::test::Dual;
using xel::test::none;
using xel::test::NonlinearProblem;

// Runs each published problem three times, with all, some and no derivatives, and compares the end
// with known minima. SmallProblem turns a ConstrainedProblem into rows, bounds and callbacks in
// its constructor. The test then solves it and checks the code, the objective and the optimality
// error, more loosely where derivatives were left out.
enum Supplied { all, some, no_derivatives };

// The linear constraints follow the nonlinear ones. A row without bounds stands in where there are none.
struct SmallProblem : NonlinearProblem {
    SmallProblem(const ConstrainedProblem& problem, Supplied supplied)
        : NonlinearProblem(problem.n(), problem.count() - problem.linear(),
                           std::max(problem.linear(), problem.count() == 0 ? 1 : 0))
    {
        std::vector<Dual> c;
        const int linear = problem.linear();
        // At the origin a linear constraint's value is its constant and its slopes are its
        // coefficients: x + 2y - 4 >= 0 gives -4, hence the row x + 2y >= 4.
        problem.at(std::vector<double>(n).data(), c);
        for (int i = 0; i < problem.count(); ++i) {
            // With 2 linear constraints among 5, constraint 0 goes to row 3 and constraint 2 to
            // row 0.
            const int row = i < linear ? ncnln + i : i - linear;
            const char kind = problem.constraints[i];
            const double low = i < linear ? -c[i].value : 0.0;
            bound_row(row, low, kind == '=' || kind == 'e' ? low : none);
            // Nonlinear rows get an entry in every column, even where the slope is 0 here, since
            // the callback sets them all.
            for (int j = 0; j < n; ++j)
                if (i >= linear || c[i].slope[j] != 0.0) add(row, j, i < linear ? c[i].slope[j] : 0.0);
        }
        if (problem.count() == 0) add(0, 0, 1.0);
        for (int j = 0; j < n; ++j) {
            bound(j, problem.lower_of(j), problem.upper_of(j));
            x[j] = problem.start[j];
        }
        // The callbacks keep a reference to the problem, which must outlive this object.
        objective = [&problem](const double v[], double g[]) {
            std::vector<Dual> unused;
            const Dual f = problem.at(v, unused);
            // Points tried for difference estimates must keep to the bounds too.
            for (int j = 0; j < problem.n(); ++j)
                EXPECT_TRUE(problem.lower_of(j) <= v[j] && v[j] <= problem.upper_of(j));
            std::copy_n(f.slope.begin(), problem.n(), g);
            return f.value;
        };
        if (ncnln > 0)
            rows = [&problem, linear](const double v[], double conf[], const Derivative& set) {
                std::vector<Dual> values;
                problem.at(v, values);
                for (int i = linear; i < problem.count(); ++i) {
                    conf[i - linear] = values[i].value;
                    for (int j = 0; j < problem.n(); ++j) set(i - linear, j, values[i].slope[j]);
                }
            };
        options.obj_deriv = options.con_deriv = supplied == all;
        options.major_feas_tol = 1e-10;  // multipliers of 1e4 make the objective that much more sensitive
        if (supplied == all) return;
        // With some, odd columns of the gradient and Jacobian entries with an even i + j are left
        // out.
        leaves_gradient = [supplied](Integer j) { return supplied == no_derivatives || j % 2 != 0; };
        leaves_jacobian = [supplied](Integer i, Integer j) { return supplied == no_derivatives || (i + j) % 2 == 0; };
    }
};

TEST(SmallNonlinearPrograms, EndAtTheirMinima)
{
    for (const ConstrainedProblem& problem : xel::test::constrained_problems())
        for (const Supplied supplied : {all, some, no_derivatives}) {
            SCOPED_TRACE("problem " + problem.name + ", derivatives " + std::to_string(supplied));
            SmallProblem p(problem, supplied);
            const Integer code = p.solve();
            EXPECT_TRUE(code == XE_NOERROR || (supplied != all && code == XE_NOT_REQUIRED_ACC)) << p.message;
            // The tolerance is relative above 1 and absolute below: 0.01 for a minimum of 1e4,
            // 1e-6 for 0.5.
            const auto is_at = [&](double minimum) {
                return std::fabs(p.f - minimum) <= 1e-6 * std::max(1.0, std::fabs(minimum));
            };
            EXPECT_TRUE(is_at(problem.minimum) || std::any_of(problem.others.begin(), problem.others.end(), is_at))
                << p.f << " instead of " << problem.minimum;
            EXPECT_LT(p.optimality_error(), supplied == all ? 1e-5 : 1e-4);
        }
}

}  // namespace
