// What e04nkc prints, on a small program with and without squares.
#include <gtest/gtest.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

// The least x1 - 2 x2 + x3, that and x1^2 + x2^2, or any point, for x1 + x2 = 4, x2 - x3 <= 4.75, 0 <= x1 <= 3 and x2
// >= 0. Without blanks at the ends of lines.
std::string printout_of(Xel_ProblemKind kind, Xel_Optim_Options* options)
{
    // The default inf_bound is 1e20 too, so bounds of this size are printed as None.
    const double none = 1e20;
    // Elements go column by column: x1 has 1 and 1, x2 has 1, 1 and -2, x3 has -1 and 1. In bl and
    // bu the three variables come before the three rows, so the fourth pair, 4 and 4, makes the
    // first row an equation.
    double a[] = {1, 1, 1, 1, -2, -1, 1}, bl[] = {0, 0, -none, 4, -none, -none}, bu[] = {3, none, none, 4, 4.75, none};
    // Three variables and then three row values. At zero x1 + x2 misses 4, so the runs begin
    // infeasible and that phase is printed as well.
    double x[6] = {}, sinf, obj;
    // Rows in ha count from 1, but starts in ka count from 0 and end with the total, 7. Column 2
    // thus owns elements 2 to 4.
    Integer ha[] = {1, 3, 1, 2, 3, 2, 3}, ka[] = {0, 2, 5, 7}, ninf;
    const auto squares = [](Integer, const double x[], double hx[], Xel_Comm*) {
        // This is the Hessian times x, and the objective takes half of x'Hx, hence the factor 2.
        // At x1 = 1.5 and x2 = 2.5 it gives 3 and 5, and (1.5 * 3 + 2.5 * 5) / 2 = 8.5.
        hx[0] = 2 * x[0];
        hx[1] = 2 * x[1];
    };
    xel::test::ErrorRecord fail;
    testing::internal::CaptureStdout();
    // Without an objective row, the third row is an ordinary one without bounds, printed as R3
    // instead of Free Row. Only the quadratic program gives its first two variables a part in the
    // Hessian.
    e04nkc(3, 3, 7, kind == Xel_SparseFP ? 0 : 3, kind == Xel_SparseQP ? 2 : 0, squares, a, ha, ka, bl, bu, x, &ninf,
           &sinf, &obj, options, nullptr, &fail);
    std::string text = testing::internal::GetCapturedStdout();
    // Each pass removes one blank and searches again from the start, so a line that ends in two
    // blanks takes two passes.
    for (std::size_t at; (at = text.find(" \n")) != std::string::npos;) text.erase(at, 1);
    // This waits until the capture has ended, or a failure message would land in the captured
    // text.
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return text;
}

// The comparison is exact, so a changed default or another path to the same solution fails here
// too.
TEST(SparseProgramPrintout, ShowsTheWholeRunByDefault)
{
    // The last three objectives belong to the points (3, 1, 0), (0, 4, 0) and (0, 4, -0.75): 3 - 2
    // = 1, then -8, then -8.75, where the second row reaches 4.75.
    EXPECT_EQ(printout_of(Xel_SparseLP, nullptr), R"(
Parameters to e04nkc
--------------------

Problem type............ sparse LP    Number of variables.....         3
Linear constraints......         3

prob_name...............
obj_name................              rhs_name................
range_name..............              bnd_name................
crnames.............. not supplied

minimize................      TRUE    start...................  Xel_Cold
ftol....................  1.00e-06    reset_ftol..............     10000
fcheck..................        60    factor_freq.............       100
scale.............. Xel_ExtraScale    scale_tol...............  9.00e-01
optim_tol...............  1.00e-06    max_iter................        50
crash.............. Xel_CrashTwice    crash_tol...............  1.00e-01
partial_price...........        10    pivot_tol...............  2.05e-11
max_sb..................         0
inf_bound...............  1.00e+20    inf_step................  1.00e+20
lu_factor_tol...........  1.00e+02    lu_update_tol...........  1.00e+01
lu_sing_tol.............  2.05e-11    machine precision.......  1.11e-16
print_level......... Xel_Soln_Iter
outfile.................    stdout

Memory allocation:
state...................       Xel    lambda..................       Xel
XXX Partial price reduced from 10 to 1

   Itn      Step   Ninf   Sinf/Objective
Itn 0 -- Infeasible
     0   0.0e+00      1     1.000000e+00
     1   1.0e+00      0     0.000000e+00
Itn 1 -- Feasible point found (for 1 equality constraints).
     1   0.0e+00      0     1.000000e+00
Itn 1 -- Feasible LP solution.
     2   3.0e+00      0    -8.000000e+00
     3   7.5e-01      0    -8.750000e+00

Variable State         Value   Lower Bound  Upper Bound   Lagr Mult    Residual
X1......    LL   0.00000e+00    0.0000e+00   3.0000e+00   2.000e+00   0.000e+00
X2......    BS   4.00000e+00    0.0000e+00         None   0.000e+00   4.000e+00
X3......    BS  -7.50000e-01          None         None   0.000e+00

Constrnt State         Value   Lower Bound  Upper Bound   Lagr Mult    Residual
R1......    EQ   4.00000e+00    4.0000e+00   4.0000e+00  -1.000e+00   0.000e+00
R2......    UL   4.75000e+00          None   4.7500e+00  -1.000e+00   0.000e+00
Free Row    BS  -8.75000e+00          None         None  -1.000e+00  -8.750e+00

Exit after 3 iterations.

Optimal LP solution found.

Final LP objective value =  -8.7500000e+00

)");
}

TEST(SparseProgramPrintout, HasWhatIsAskedFor)
{
    struct Case {
        Xel_ProblemKind kind;
        Xel_PrintLevel level;
        // With null the solver prints in its own format; otherwise the expected text is just what
        // this function prints.
        Xel_PrintFunction print_fun;
        const char* text;
    };
    // It captures nothing, so that it converts to a plain function pointer. The flags in comm tell
    // which fields of the report to read.
    const auto tell = [](const Xel_Search_Report* report, Xel_Comm* comm) {
        // While the point is infeasible f is the sum of infeasibilities, later the objective, so
        // iteration 1 is told with 0 and then with 11.
        if (comm->iter_report) std::printf("%ld: %g\n", static_cast<long>(report->iter), report->f);
        if (comm->solution_report) std::printf("%s%s%g\n", report->sol_name, report->sol_key, report->sol_value);
    };
    for (const auto& [kind, level, print_fun, text] : {
             // From (3, 1, 0), worth 9 + 1 + 3 - 2 = 11, x1 falls to 1.25 for 4.875. Then x3 falls
             // to -2, where the second row holds it, for 2.875, and x1 = 1.5 ends at 2.75.
             Case{Xel_SparseQP, Xel_Iter, nullptr, R"(
   Itn      Step   Ninf   Sinf/Objective   Norm rg
Itn 0 -- Infeasible
     0   0.0e+00      1     1.000000e+00   0.0e+00
     1   1.0e+00      0     0.000000e+00   0.0e+00
Itn 1 -- Feasible point found (for 1 equality constraints).
     1   0.0e+00      0     0.000000e+00   0.0e+00
Itn       1 -- Factorize detected a singular Hessian.
               Rank = 0, Diag, min diag = 0.0e+00, 0.0e+00.
     1   0.0e+00      0     1.100000e+01   0.0e+00
Itn 1 -- Feasible QP solution.
     2   1.0e+00      0     4.875000e+00   0.0e+00
     3   2.0e+00      0     2.875000e+00   1.0e+00
     4   1.0e+00      0     2.750000e+00   0.0e+00
)"},
             Case{Xel_SparseQP, Xel_Soln_Iter, tell, R"(0: 1
1: 0
1: 0
1: 11
2: 4.875
3: 2.875
4: 2.75
X1......SBS 1.5
X2...... BS 2.5
X3...... BS -2.25
R1...... EQ 4
R2...... UL 4.75
Free Row BS -5.75
)"},
             Case{Xel_SparseFP, Xel_Soln, nullptr, R"(XXX Partial price reduced from 10 to 1

Variable State         Value   Lower Bound  Upper Bound   Lagr Mult    Residual
X1...... A  UL   3.00000e+00    0.0000e+00   3.0000e+00   0.000e+00   0.000e+00
X2......    BS   1.00000e+00    0.0000e+00         None   0.000e+00   1.000e+00
X3...... A  FR   0.00000e+00          None         None   0.000e+00

Constrnt State         Value   Lower Bound  Upper Bound   Lagr Mult    Residual
R1...... A  EQ   4.00000e+00    4.0000e+00   4.0000e+00   0.000e+00   0.000e+00
R2......    BS   1.00000e+00          None   4.7500e+00   0.000e+00  -3.750e+00
R3......    BS   1.00000e+00          None         None   0.000e+00   1.000e+00

Exit after 1 iterations.

Feasible point found.
)"},
         }) {
        Xel_Optim_Options options;
        // This has to come before the settings below, which change single defaults.
        e04xxc(&options);
        // Leaves out the table of parameters, so that the text starts with the run itself.
        options.list = FALSE;
        options.print_level = level;
        options.print_fun = print_fun;
        EXPECT_EQ(printout_of(kind, &options), text);
        // The solver attaches its own memory to options, such as lambda, which must be released
        // before the next case starts with a new structure.
        e04xzc(&options, "all", nullptr);
    }
}

TEST(SparseProgramPrintout, EndsWithASummaryAndSections)
{
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_Soln_Iter_Full;
    std::strcpy(options.prob_name, "MIXTURE");
    // Names follow the order of the bounds, variables first, and have room for eight characters
    // each. COSTS therefore replaces Free Row.
    char names[6][9] = {"CHEAP", "DEAR", "CREDIT", "SUM", "BALANCE", "COSTS"}, *crnames[6];
    // An array of arrays doesn't convert to the array of pointers that options takes. Both must
    // outlive the solver's call, as options only points to them.
    for (int j = 0; j < 6; ++j) crnames[j] = names[j];
    options.crnames = crnames;
    const std::string printout = printout_of(Xel_SparseQP, &options);
    // Only the text from the last such header on is compared. Without any header rfind returns
    // npos and substr throws, which also fails the test. The gradients can be checked: CHEAP has 2
    // * 1.5 + 1 = 4, which the dual activity 4 of SUM cancels.
    EXPECT_EQ(printout.substr(printout.rfind("\n  Itn  pp")), R"(
  Itn  pp        dj    +S    -S    -B    -B      Step     Pivot Ninf   Sinf/Objective     L     U Ncp   Norm rg   Ns   Cond Hz
    1   0   0.0e+00     0     0     0     0   0.0e+00   0.0e+00    0   1.10000000e+01     0     5   0   0.0e+00    0   1.0e+00
Itn 1 -- Feasible QP solution.
    2   1   7.0e+00     1     0     0     0   1.0e+00   0.0e+00    0   4.87500000e+00     0     5   0   0.0e+00    1   4.0e+00
    3   1   1.0e+00     3     3     5     0   2.0e+00  -1.0e+00    0   2.87500000e+00     0     6   0   1.0e+00    1   4.0e+00
    4   1   0.0e+00     0     0     0     0   1.0e+00   0.0e+00    0   2.75000000e+00     0     6   0   0.0e+00    1   4.0e+00
Biggest dj =  -1.000e+00 (variable 5)
Norm rg    =   0.000e+00 (reduced gradient norm)
Norm pi    =   4.041e+00 (norm of dual variables)

Problem name                   MIXTURE
No. of iterations                    4   Objective value             2.7500000000e+00
No. of Hessian-vector products      10   Linear objective value     -5.7500000000e+00
                                         Quadratic objective value   8.5000000000e+00
No. of superbasics                   1   No. of basic nonlinears                    1
No of degenerate steps               0   Percentage                              0.00
Norm of x     (scaled)         7.3e+00   Norm of pi  (scaled)                 4.0e+00
Norm of x                      8.5e+00   Norm of pi                           3.5e+00
Max Primal inf(scaled)       0 0.0e+00   Max Dual inf(scaled)               0 0.0e+00
Max Primal infeas            0 0.0e+00   Max Dual infeas                    0 0.0e+00

Name             MIXTURE

Status      Optimal soln

Objective                 (minimizing)
RHS
Bounds
Ranges

Section 1 - Columns

  Number   Column  State      Activity    Obj Gradient    Lower Bound   Upper Bound   Reduced Gradnt     m+j
       1    CHEAP    SBS   1.50000e+00     4.00000e+00     0.0000e+00    3.0000e+00      0.00000e+00       4
       2     DEAR     BS   2.50000e+00     3.00000e+00     0.0000e+00          None      0.00000e+00       5
       3   CREDIT     BS  -2.25000e+00     1.00000e+00           None          None      0.00000e+00       6

Section 2 - Rows

  Number      Row  State      Activity  Slack Activity    Lower Bound   Upper Bound    Dual Activity       i
       4      SUM     EQ   4.00000e+00     0.00000e+00     4.0000e+00    4.0000e+00      4.00000e+00       1
       5  BALANCE     UL   4.75000e+00     0.00000e+00           None    4.7500e+00     -1.00000e+00       2
       6    COSTS     BS  -5.75000e+00    -5.75000e+00           None          None     -1.00000e+00       3

Exit after 4 iterations.

Optimal QP solution found.

Final QP objective value =   2.7500000e+00

)");
    e04xzc(&options, "all", nullptr);
}

}  // namespace
