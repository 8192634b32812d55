// What e04ucc and e04unc print, on a problem that they solve in two steps.
#include <gtest/gtest.h>

#include <string>

#include "found_minimum.hpp"
#include "support/error_record.hpp"
#include "xel/e04.h"

namespace {

// The point of x1 + x1 x2 <= 1 and x2 >= 0 that is nearest to (3, -1) is (1, 0). The first step leads there but for the
// little by which x2 isn't 0 at the start, and the second one is short. All numbers are exact.
constexpr double almost_0 = 0x1p-20;

// Half the squared distance from (3, -1) without its constant (3² + 1²) / 2 = 5. At (1, 0) that is
// 1/2 - 3 = -2.5, the final objective value in the printout of e04ucc. The Hessian is the unit
// matrix, so a step that assumes a unit Hessian is already exact for this function.
void distance(Integer, const double x[], double* f, double g[], Xel_Comm* comm)
{
    *f = x[0] * (x[0] / 2 - 3) + x[1] * (x[1] / 2 + 1);
    // Derivatives are written only on calls with flag 2; on others g is left alone. The value is
    // set before this line because every call needs it.
    if (comm->flag != 2) return;
    g[0] = x[0] - 3;
    g[1] = x[1] + 1;
}
// The same problem as a regression. With y = (3, -1) the residuals are 3 - x1 and -1 - x2 - x2²,
// and half the sum of their squares is (4 + 1) / 2 = 2.5 at (1, 0). That is 5 more than distance
// gives there, the constant that distance leaves out.
void coordinates(Integer, Integer, const double x[], double f[], double fjac[], Integer tdfjac, Xel_Comm* comm)
{
    f[0] = x[0];
    // The square makes the derivative depend on x2, so the check of the Jacobian has an error to
    // report for subfunction 2. At x2 = 0 it changes neither the value 0 nor the slope 1, which
    // keeps the minimum at (1, 0).
    f[1] = x[1] + x[1] * x[1];
    if (comm->flag != 2) return;
    fjac[0] = 1;
    // Row i starts at fjac[i * tdfjac]. The zeros have to be written too, since the printout is
    // expected to say that all elements have been set.
    fjac[1] = fjac[tdfjac] = 0;
    fjac[tdfjac + 1] = 1 + 2 * x[1];
}
// The left side of x1 + x1 x2 <= 1. At (1, 0) its gradient is (1, 1) and that of the objective
// (-2, 1). So its multiplier is -2 and that of the bound x2 >= 0 is 1 + 2 = 3, as both printouts
// show.
void product(Integer, Integer, const Integer[], const double x[], double c[], double conjac[], Xel_Comm* comm)
{
    *c = x[0] * (1 + x[1]);
    if (comm->flag != 2) return;
    conjac[0] = 1 + x[1];
    conjac[1] = x[0];
}

// Without blanks at the ends of lines. Without nonlinear constraints x1 + x2 <= 1 takes their place.
std::string printout_of(const std::string& solver, Integer ncnlin, Xel_Optim_Options* options)
{
    const double none = 1e20, a[] = {1, 1}, y[] = {3, -1};
    // The order is x1, x2, the linear constraint, the nonlinear one. Beside the nonlinear
    // constraint x1 + x2 <= 4 stays out of the way: at (1, 0) it has 3 to spare, the residual in
    // the printout. With ncnlin = 0 the limit 1 leads to the same point (1, 0), and the fourth
    // pair lies beyond the constraints that the solver is told of.
    const double bl[] = {-none, 0, -none, -none}, bu[] = {none, 3, ncnlin > 0 ? 4.0 : 1.0, 1};
    // Four slopes, since e04unc gets them as a Jacobian of two rows and two columns; e04ucc needs
    // just two for its gradient.
    double x[] = {0, almost_0}, objf, slopes[4], f[2];
    xel::test::ErrorRecord fail;
    // Nothing may return between this line and GetCapturedStdout, because googletest allows one
    // capture of stdout at a time.
    testing::internal::CaptureStdout();
    if (solver == "e04ucc")
        e04ucc(2, 1, ncnlin, a, 2, bl, bu, distance, product, x, &objf, slopes, options, nullptr, &fail);
    else
        e04unc(2, 2, 1, ncnlin, a, 2, bl, bu, y, coordinates, product, x, &objf, f, slopes, 2, options, nullptr, &fail);
    std::string text = testing::internal::GetCapturedStdout();
    // Each turn takes one blank away and searches again from the start, so "a  \n" becomes "a \n"
    // and then "a\n". The loop ends once no newline follows a blank.
    for (std::size_t at; (at = text.find(" \n")) != std::string::npos;) text.erase(at, 1);
    // Not an ASSERT, which googletest doesn't allow in a function that returns a value. After a
    // failure the text still goes back and is compared.
    EXPECT_TRUE(xel::test::found_minimum(fail.code)) << fail.message;
    return text;
}

TEST(NonlinearPrintout, ShowsTheWholeRunByDefault)
{
    // The whole text has to match, and it starts with an empty line because the raw string does.
    // Violtn is the distance of x1 + x1 x2 from 1: at the start x1 is 0 and it is 1. The first
    // step solves the linearised (1 + 2^-20) x1 = 1 and sets x2 to 0, which leaves 1 - 0.999999 =
    // 9.5e-07. The second step closes that gap.
    EXPECT_EQ(printout_of("e04ucc", 1, nullptr), R"(
Parameters to e04ucc
--------------------

Number of variables...........   2

Linear constraints............   1    Nonlinear constraints.........   1
start...................  Xel_Cold
step_limit..............  2.00e+00    machine precision.......  1.11e-16
lin_feas_tol............  1.05e-08    nonlin_feas_tol.........  1.05e-08
optim_tol...............  3.26e-12    linesearch_tol..........  9.00e-01
crash_tol...............  1.00e-02    f_prec..................  4.38e-15
inf_bound...............  1.00e+20    inf_step................  1.00e+20
max_iter................        50    minor_max_iter..........        50
hessian..................    FALSE
f_diff_int.............. Automatic    c_diff_int.............. Automatic
obj_deriv...............      TRUE    con_deriv...............      TRUE
verify_grad....... Xel_SimpleCheck    print_deriv............ Xel_D_Full
print_level......... Xel_Soln_Iter    minor_print_level..... Xel_NoPrint
outfile.................    stdout


Verification of the objective gradients.
----------------------------------------

All objective gradient elements have been set.

Simple Check:

The objective gradient seems to be ok.

Directional derivative of the objective    -1.95000043e+00
Difference approximation                   -1.95000041e+00


Verification of the constraint gradients.
-----------------------------------------

All constraint gradient elements have been set.

Simple Check:

The Jacobian seems to be ok.

The largest relative error was 9.92e-09 in constraint 1

  Maj  Mnr     Step  Merit Function   Violtn  Norm Gz  Cond Hz
    0    2  0.0e+00    9.536748e-07  1.0e+00  0.0e+00  1.0e+00
    1    0  1.0e+00   -2.500000e+00  9.5e-07  0.0e+00  1.0e+00
    2    0  1.0e+00   -2.500000e+00  0.0e+00  0.0e+00  1.0e+00
Exit from NP problem after 2 major iterations, 2 minor iterations.


Varbl State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
V   1   FR   1.00000e+00      None          None
V   2   LL   0.00000e+00   0.00000e+00   3.00000e+00   3.0000e+00   0.0000e+00


L Con State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
L   1   FR   1.00000e+00      None       4.00000e+00   0.0000e+00   3.0000e+00


N Con State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
N   1   UL   1.00000e+00      None       1.00000e+00  -2.0000e+00   0.0000e+00

Optimal solution found.

Final objective value =   -2.5000000e+00
)");
    // The steps are the same, but the merit function is higher by 5. The list of parameters has
    // h_reset_freq and h_unit_init as well and an empty line in another place, and the objective
    // is checked by subfunction instead of along one direction.
    EXPECT_EQ(printout_of("e04unc", 1, nullptr), R"(
Parameters to e04unc
--------------------

Number of variables...........   2
Linear constraints............   1    Nonlinear constraints.........   1

start...................  Xel_Cold
step_limit..............  2.00e+00    machine precision.......  1.11e-16
lin_feas_tol............  1.05e-08    nonlin_feas_tol.........  1.05e-08
optim_tol...............  3.26e-12    linesearch_tol..........  9.00e-01
crash_tol...............  1.00e-02    f_prec..................  4.38e-15
inf_bound...............  1.00e+20    inf_step................  1.00e+20
max_iter................        50    minor_max_iter..........        50
hessian..................    FALSE    h_reset_freq............         2
h_unit_init.............     FALSE
f_diff_int.............. Automatic    c_diff_int.............. Automatic
obj_deriv...............      TRUE    con_deriv...............      TRUE
verify_grad....... Xel_SimpleCheck    print_deriv............ Xel_D_Full
print_level......... Xel_Soln_Iter    minor_print_level..... Xel_NoPrint
outfile.................    stdout


Verification of the objective gradients.
----------------------------------------

All objective gradient elements have been set.

Simple Check:

The Jacobian seems to be ok.

The largest relative error was 9.24e-09 in subfunction 2


Verification of the constraint gradients.
-----------------------------------------

All constraint gradient elements have been set.

Simple Check:

The Jacobian seems to be ok.

The largest relative error was 9.92e-09 in constraint 1

  Maj  Mnr     Step  Merit Function   Violtn  Norm Gz  Cond Hz
    0    2  0.0e+00    5.000001e+00  1.0e+00  0.0e+00  1.0e+00
    1    0  1.0e+00    2.500000e+00  9.5e-07  0.0e+00  1.0e+00
    2    0  1.0e+00    2.500000e+00  0.0e+00  0.0e+00  1.0e+00
Exit from NP problem after 2 major iterations, 2 minor iterations.


Varbl State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
V   1   FR   1.00000e+00      None          None
V   2   LL   0.00000e+00   0.00000e+00   3.00000e+00   3.0000e+00   0.0000e+00


L Con State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
L   1   FR   1.00000e+00      None       4.00000e+00   0.0000e+00   3.0000e+00


N Con State     Value      Lower Bound   Upper Bound    Lagr Mult    Residual
N   1   UL   1.00000e+00      None       1.00000e+00  -2.0000e+00   0.0000e+00

Optimal solution found.

Final objective value =    2.5000000e+00
)");
}

TEST(NonlinearPrintout, HasMoreAtHigherLevels)
{
    struct Case {
        Xel_PrintLevel level;
        Integer ncnlin;
        const char* text;
    };
    // Each element spells out Case, as a loop over braces needs one type to deduce. Where ncnlin
    // is 0 all constraints are linear and the Hessian is the unit matrix, so one step is enough,
    // and the table has neither Violtn nor a merit function.
    for (const auto& [level, ncnlin, text] : {
             Case{Xel_Iter, 0, R"(
  Maj  Mnr     Step       Objective  Norm Gz  Cond Hz
    0    2  0.0e+00    9.536748e-07  0.0e+00  1.0e+00
    1    0  1.0e+00   -2.500000e+00  0.0e+00  1.0e+00
Exit from NP problem after 1 major iterations, 2 minor iterations.
)"},
             Case{Xel_Iter_Long, 0, R"(
  Maj  Mnr     Step  Nfun       Objective  Norm Gz   Nz  Bnd  Lin  Norm Gf   Cond H  Cond Hz   Cond T  Conv
    0    2  0.0e+00     1  9.53674771e-07  0.0e+00    0    1    1  3.0e+00  1.0e+00  1.0e+00  1.0e+00  FTF
    1    0  1.0e+00     2 -2.50000000e+00  0.0e+00    0    1    1  2.0e+00  1.0e+00  1.0e+00  1.0e+00  FTT
)"},
             Case{Xel_Soln_Iter_Full, 1, R"(

Major iteration 1
===================


  Maj  Mnr     Step  Nfun  Merit Function   Violtn  Norm Gz   Nz  Bnd  Lin  Nln  Penalty  Norm Gf   Cond H  Cond Hz   Cond T  Conv
    1    0  1.0e+00     2 -2.50000000e+00  9.5e-07  0.0e+00    0    1    0    1  0.0e+00  2.0e+00  1.0e+00  1.0e+00  1.0e+00  FTF
 Nonlinear objective value =   -2.499998e+00
 Norm of the nonlinear constraint violations =    0.000000e+00

 Values and status of the constraints
 ------------------------------------

 Variables...
   9.999990e-01    0   0.000000e+00    1

 General linear constraints...
   9.999990e-01    0

 Nonlinear constraints...
   9.999990e-01    2

 Diagonals of T
    1.000000e+00

 Diagonals of R
    1.000000e+00    9.999981e-01
 --------------------------------------------------
)"},
         }) {
        Xel_Optim_Options options;
        // This has to come before the fields are set, and e04xzc after the run. Each case has
        // options of its own, so nothing carries over from one level to the next.
        e04xxc(&options);
        options.list = FALSE;
        options.verify_grad = Xel_NoCheck;
        options.print_level = level;
        const std::string printout = printout_of("e04ucc", ncnlin, &options);
        // Only a piece is looked for, so more may be printed around it. Its leading newline ties
        // it to the start of a line.
        EXPECT_NE(printout.find(text), std::string::npos) << text << "\nisn't in\n" << printout;
        e04xzc(&options, "all", nullptr);
    }
}

// The level tells which derivatives may be missing.
TEST(NonlinearPrintout, TellsThatNoDerivativeIsMissing)
{
    for (const bool obj_deriv : {true, false})
        for (const bool con_deriv : {true, false}) {
            Xel_Optim_Options options;
            e04xxc(&options);
            options.obj_deriv = obj_deriv;
            options.con_deriv = con_deriv;
            // The declaration of change comes first because the two texts after it are built from
            // it. The notice is due just where the option claims that derivatives may be missing
            // although the callbacks set them all.
            const std::string change = "Derivative level changed to Xel_AllG_AllJ.\n",
                              objective =
                                  "\nAll objective gradient elements have been set.\n" + (obj_deriv ? "" : change),
                              constraints =
                                  "\nAll constraint gradient elements have been set.\n" + (con_deriv ? "" : change);
            // Both solvers get the same options. Where the notice is due it is expected from
            // e04unc too, so the run of e04ucc must not have turned the flags to TRUE.
            for (const char* const solver : {"e04ucc", "e04unc"}) {
                const std::string printout = printout_of(solver, 1, &options);
                // The added newline asks for an empty line right after the text. A notice that
                // isn't due would stand in its place and fail the test.
                EXPECT_NE(printout.find(objective + "\n"), std::string::npos) << printout;
                EXPECT_NE(printout.find(constraints + "\n"), std::string::npos) << printout;
            }
            e04xzc(&options, "all", nullptr);
        }
}

}  // namespace
