// What the solvers print, on problems that each solves in one step.
#include <gtest/gtest.h>

#include <cstring>

#include "smooth_problem.hpp"
#include "support/temporary_file.hpp"

namespace {

using namespace xel::test;

// The sum of squares is 1 + 4 + 9 = 14 at (0, 0) and 9 at the solution (1, 2), where the constant
// 3 remains. The Jacobian is the identity above a row of zeros, hence the singular values of 1 in
// the listing.
std::vector<Dual> residuals(const double x[])
{
    Dual a = x[0], b = x[1];
    a.slope[0] = b.slope[1] = 1;
    return {a - 1, b - 2, 3};
}
// Without the constant residual: 2.5 at (0, 0) and 0 at (1, 2). The second derivatives form the
// identity, so a step of length 1 against the gradient lands on the minimum.
Dual half_square(const double x[]) { return 0.5 * (square(residuals(x)[0]) + square(residuals(x)[1])); }

// One variable is free, and there is one in each of the other states.
void bowl(Integer, const double x[], double* f, double g[], Xel_Comm*)
{
    *f = 0;
    // Each slope is 1 or -1 at the start (1, 1, 3, 1), so f is 4 halves, printed as 2.0. When the
    // free variable has reached 2, the other three leave 1.5.
    for (int j = 0; j < 4; ++j) {
        g[j] = x[j] - 2;
        *f += g[j] * g[j] / 2;
    }
}
void curvature(Integer, const double[], double hesl[], double hesd[], Xel_Comm*)
{
    // The six elements below the diagonal and the four on it, together the identity. This is the
    // exact Hessian of bowl, so one Newton step is enough.
    std::fill_n(hesl, 6, 0.0);
    std::fill_n(hesd, 4, 1.0);
}

// Sends the listing of a run to a temporary file and returns its text. Each solver has a problem
// of its own, and an unknown name would give an empty run.
std::string listing_of(const std::string& solver, Xel_PrintLevel level)
{
    const TemporaryFile file;
    // Shared by both ways of calling a solver: minimise applies it itself, and the direct calls
    // below apply it after the defaults are set.
    const auto adapt = [&](Xel_Optim_Options& options) {
        options.list = TRUE;
        options.local_search = FALSE;
        options.print_level = level;
        // A coarse tolerance ends the simplex after two iterations, which keeps the expected
        // listing short.
        if (solver == "e04ccc") options.optim_tol = 0.2;
        std::strcpy(options.outfile, file.name());
    };
    if (solver == "e04gbc") minimise(solver, SmoothProblem{{0, 0}, residuals}, adapt);
    if (solver == "e04dgc") minimise(solver, SmoothProblem{{0, 0}, nullptr, half_square}, adapt);
    // No slopes are set, since this solver works with values alone. Its vertices go from 0 and 1
    // to 1.5 and 1, and the worse one then has (1.5 - 1)^2 = 0.25, printed as Fmax.
    if (solver == "e04ccc")
        minimise(solver, SmoothProblem{{0}, nullptr, [](const double x[]) { return square(Dual(x[0]) - 1); }}, adapt);
    if (solver == "e04kbc" || solver == "e04lbc") {
        Xel_Optim_Options options;
        // Defaults first, then the changes: the next two lines alter single members of an
        // initialised structure.
        e04xxc(&options);
        options.deriv_check = FALSE;
        adapt(options);
        // Variable 1 has room on both sides. Variable 2 sits at its upper bound with a slope of -1
        // and variable 3 at its lower bound with a slope of 1, so both would leave their bounds if
        // they could; variable 4 has equal bounds. The printed norm of g is therefore 1.0 and not
        // 2.0: only the free variable counts.
        double x[]{1, 1, 3, 1}, lower[]{-10, -1, 3, 1}, upper[]{10, 1, 10, 1}, f, g[4];
        ErrorRecord fail;
        if (solver == "e04kbc") e04kbc(4, bowl, Xel_Bounds, lower, upper, x, &f, g, &options, nullptr, &fail);
        else e04lbc(4, bowl, curvature, Xel_Bounds, lower, upper, x, &f, g, &options, nullptr, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        // Frees state, hesl and hesd, which the listing reports as allocated by Xel.
        e04xzc(&options, "all", nullptr);
    }
    // Read while file is still in scope, as the temporary file belongs to that object.
    std::string text = file.text();
    // The name of the temporary file is not known beforehand, so the one place where the listing
    // shows it is replaced by a fixed word. Everything else is compared character by character,
    // spaces included.
    if (const std::size_t name = text.find(file.name()); name != std::string::npos)
        text.replace(name, std::strlen(file.name()), "FILE");
    return text;
}

TEST(SolverListings, HaveTheirLayout)
{
    struct Case {
        const char* solver;
        Xel_PrintLevel level;
        const char* listing;
    };
    // Each expected text begins with a line break, because the raw string starts right after its
    // bracket; the solvers print an empty line first. A change of layout has to be made here as
    // well.
    for (const auto& [solver, level, listing] : {
             // The one step goes from (0, 0) to (1, 2), so its length is sqrt(5), printed as 2.2,
             // the same as the norm of x after it. The gradient of the whole sum would be (-2, -4)
             // at the start, with a norm of 4.5.
             Case{"e04gbc", Xel_Soln_Iter_Full, R"(
Parameters to e04gbc
--------------------

Number of residuals...........   3    Number of variables...........   2

minlin.............. Xel_Lin_Deriv    machine precision.......  1.11e-16
optim_tol...............  1.05e-08    linesearch_tol..........  9.00e-01
step_max................  1.00e+05    max_iter................        50
print_level.... Xel_Soln_Iter_Full    deriv_check.............     FALSE
outfile................. FILE

Memory allocation:
s.......................       Xel
v.......................       Xel    tdv.....................         2

Results from e04gbc:
-------------------

Iteration results:

  Itn  Nfun   Objective   Norm g   Norm x   Norm (x(k-1)-x(k))   Step    Grade
   0     1    1.4000e+01  4.5e+00  0.0e+00                                 2

       x                  g            Singular values
  0.00000e+00        -2.0000e+00         1.0000e+00
  0.00000e+00        -4.0000e+00         1.0000e+00

  Itn  Nfun   Objective   Norm g   Norm x   Norm (x(k-1)-x(k))   Step    Grade
   1     2    9.0000e+00  0.0e+00  2.2e+00       2.2e+00        1.0e+00    2

       x                  g            Singular values
  1.00000e+00         0.0000e+00         1.0000e+00
  2.00000e+00         0.0000e+00         1.0000e+00

Final solution:

       x               g            Residuals
  1.00000e+00      0.0000e+00       0.0000e+00
  2.00000e+00      0.0000e+00       0.0000e+00
                                    3.0000e+00

The sum of squares is  9.0000e+00.
)"},
             Case{"e04kbc", Xel_Soln_Iter_Full, R"(
Parameters to e04kbc
--------------------

Number of variables...........   4

optim_tol...............  1.05e-07    linesearch_tol..........  9.00e-01
step_max................  1.00e+05    max_iter................       200
init_state.......... Xel_Init_None    local_search............     FALSE
minlin.............. Xel_Lin_Deriv    deriv_check.............     FALSE
print_level.... Xel_Soln_Iter_Full    machine precision.......  1.11e-16
outfile................. FILE

Memory allocation:
state...................       Xel
hesl....................       Xel    hesd...................        Xel

Results from e04kbc:
-------------------

Iteration results:

  Itn  Nfun  Objective    Norm g    Norm x  Norm(x(k-1)-x(k))  Step    Cond H
   0     1   2.0000e+00   1.0e+00   3.5e+00                            1.0e+00

 Variable         x                g          Status
    1         1.0000e+00      -1.0000e+00    Free
    2         1.0000e+00      -1.0000e+00    Upper Bound
    3         3.0000e+00       1.0000e+00    Lower Bound
    4         1.0000e+00      -1.0000e+00    Constant

Final solution:

  Itn  Nfun  Objective    Norm g    Norm x  Norm(x(k-1)-x(k))  Step    Cond H
   1     2   1.5000e+00   0.0e+00   3.9e+00     1.0e+00      1.0e+00   1.0e+00

 Variable         x                g          Status
    1         2.0000e+00       0.0000e+00    Free
    2         1.0000e+00      -1.0000e+00    Upper Bound
    3         3.0000e+00       1.0000e+00    Lower Bound
    4         1.0000e+00      -1.0000e+00    Constant
)"},
             Case{"e04lbc", Xel_Soln_Iter, R"(
Parameters to e04lbc
--------------------

Number of variables...........   4

optim_tol...............  1.05e-07    linesearch_tol..........  9.00e-01
step_max................  1.00e+05    max_iter................       200
print_level......... Xel_Soln_Iter    machine precision.......  1.11e-16
deriv_check.............     FALSE
outfile................. FILE

Memory allocation:
state...................       Xel
hesl....................       Xel    hesd...................        Xel

Results from e04lbc:
-------------------

Iteration results:
  Itn  Nfun  Objective    Norm g    Norm x   Norm step    Step     CondH PosDef
   0     1   2.0000e+00   1.0e+00   3.5e+00                       1.0e+00  Yes

Final solution:
   1     2   1.5000e+00   0.0e+00   3.9e+00   1.0e+00   1.0e+00   1.0e+00  Yes

 Variable         x                g          Status
    1         2.0000e+00       0.0000e+00    Free
    2         1.0000e+00      -1.0000e+00    Upper Bound
    3         3.0000e+00       1.0000e+00    Lower Bound
    4         1.0000e+00      -1.0000e+00    Constant
)"},
             Case{"e04dgc", Xel_Soln_Iter, R"(
Parameters to e04dgc
--------------------

Number of variables...........   2

max_line_step...........  1.00e+10    machine precision.......  1.11e-16
optim_tol...............  3.26e-12    linesearch_tol..........  9.00e-01
                                      f_prec..................  4.38e-15
verify_grad.........   Xel_NoCheck    max_iter................        50
print_level......... Xel_Soln_Iter    print_gcheck............     FALSE
outfile................. FILE

Results from e04dgc:
-------------------

Iteration results:

  Itn  Nfun   Objective   Norm g   Norm x   Norm (x(k-1)-x(k))   Step
   0     1    2.5000e+00  2.2e+00  0.0e+00
   1     2    0.0000e+00  0.0e+00  2.2e+00       2.2e+00        1.0e+00

Final solution:

 Variable         x                g
    1         1.0000e+00       0.0000e+00
    2         2.0000e+00       0.0000e+00

Final objective function value = 0.0000000e+00.

Exit after 1 iterations and 2 function evaluations.

Optimal solution found.
)"},
             Case{"e04ccc", Xel_Soln_Iter_Full, R"(
Parameters to e04ccc
--------------------

Number of variables...........   1

optim_tol...............  2.00e-01    max_iter................      1500
print_level....Xel_Soln_Iter_Full    machine precision.......  1.11e-16
outfile................. FILE

Results from e04ccc:
-------------------

Iteration results:

   Itn   Nfun    Fmin         Fmax
    1     5   0.0000e+00   1.0000e+00

   Current estimate of solution x
       1.0000e+00

   Vertex            Position vectors for the current simplex
       1           0.0000e+00
       2           1.0000e+00

   Itn   Nfun    Fmin         Fmax
    2     7   0.0000e+00   2.5000e-01

   Current estimate of solution x
       1.0000e+00

   Vertex            Position vectors for the current simplex
       1           1.5000e+00
       2           1.0000e+00

Final solution:

Vector x
       1.0000e+00

Final Function value is   0.0000e+00
)"},
         })
        EXPECT_EQ(listing_of(solver, level), listing) << solver;
}

}  // namespace
