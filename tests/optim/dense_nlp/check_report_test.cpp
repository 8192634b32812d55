// What is printed of a check of derivatives, for findings made up here.
#include "optim/dense_nlp/check_report.hpp"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "optim/dense_nlp/derivative_check.hpp"

namespace {

using xel::optim::DerivativeRecord;

// Of m residuals, or of one objective where m is 0. All variables are 0.5, all derivatives 2.
std::string report(const DerivativeRecord& record, Xel_GradCheck kind, Integer m, Integer n, Integer ncnlin)
{
    // Sized for the residual or objective rows plus those of the constraints. Both matrices below
    // start at the same data, which works because all elements are equal: with m = 0, ncnlin = 1
    // and n = 4 there are 8 of them.
    const std::vector<double> x(n, 0.5), derivatives((m + ncnlin + 1) * n, 2.0);
    Xel_OutFile output{};
    std::strcpy(output.name, "stdout");
    output.chapter = "E04";
    // The capture has to begin before the report is printed and end before the next call of this
    // helper, as GoogleTest allows one capture of stdout at a time.
    testing::internal::CaptureStdout();
    xel::optim::report_check({kind, 1, n, 1, n, 0},
                             {n, x.data(), m, {derivatives.data(), n}, ncnlin, {derivatives.data(), n}}, record,
                             output);
    return testing::internal::GetCapturedStdout();
}

// Of four elements in each group the last one is missing. Of the others one is right, one doubtful and one a constant
// 0.
TEST(DerivativeReport, TellsWhatWasFoundOfEachElement)
{
    DerivativeRecord record(1, 4, 1);
    // Levels and counts have to agree with the missing fourth elements: the text gets its "3 out
    // of 4" from 4 - 1.
    record.level = record.level_before = Xel_SomeG_SomeJ;
    record.n_grad_missing = record.n_jac_missing = 1;
    // Only the objective gets a result along a direction, 1.5 against 1.25. That of the constraint
    // keeps its initial state, which is printed as "Simple check not possible".
    record.f_simple = {3, 1.5, 1.25, TRUE, 0.0, 0, 0};
    // As the tables show, these hold the interval, the approximation, the iterations, the verdict,
    // a remark, the mark of a constant 0 and the relative error. The remark of `right` mustn't be
    // printed, since its row says OK.
    const Xel_Deriv_Comp right{TRUE, 0.25, 2.0, 1, TRUE, "Constant?", FALSE, 0.0},
        small{TRUE, 0.125, 1.0, 3, FALSE, "Small derivative?", FALSE, 0.25},
        zero{TRUE, 0.25, 0.0, 1, TRUE, "Constant?", TRUE, 0.0};
    // The constraint has the same findings in another order, so that mixed-up indices show: its
    // worst element is in column 1, not 2, and its zero is (1,2), not 3.
    record.f_comp[0] = record.c_comp[2] = right;
    record.f_comp[1] = record.c_comp[0] = small;
    record.f_comp[2] = record.c_comp[1] = zero;
    // Variable 4 is the one with missing derivatives, and the only row in the table of intervals.
    record.fd_int[3] = {1e-7, 1e-5, 0.5};

    // Each piece starts with the line break after its opening parenthesis. They are kept apart so
    // that the full printout can put its tables between the same texts.
    const std::string objective = R"(

Verification of the objective gradients.
----------------------------------------

The user sets 3 out of 4 objective gradient elements.
Each iteration 1 gradient elements will be estimated numerically.

The objective gradient seems to be ok.

Directional derivative of the objective     1.50000000e+00
Difference approximation                    1.25000000e+00


Component-wise check:
)",
                      notice = R"(
One zero assigned gradient element has been checked and
confirmed as constant. Element is)",
                      doubts = R"(
1 objective gradient elements out of the 3 assigned may be incorrect.
However, if the derivatives are small the finite difference approximations
could be in error. The check should be repeated using a different
starting point.

The largest relative error was 2.50e-01 in element 2  
)",
                      constraints = R"(

Verification of the constraint gradients.
-----------------------------------------

The user sets 3 out of 4 constraint gradient elements.
Each iteration, 1 gradient elements will be estimated numerically.

Simple check not possible: every column contains a constant
or missing element.


Component-wise check:
)",
                      mistakes = R"(
XXX There seem to be 1 incorrect Jacobian elements out
    of the 3 set in cols 1 through 4.

The largest relative error was 2.50e-01 in row 1 column 1
)";
    // The summary has all verdicts and counts, but neither tables, nor the indices of zeros, nor
    // intervals.
    record.print_deriv = Xel_D_Sum;
    EXPECT_EQ(report(record, Xel_CheckObjCon, 0, 4, 1), objective + notice + doubts + constraints + notice + mistakes);

    record.print_deriv = Xel_D_Full;
    EXPECT_EQ(report(record, Xel_CheckObjCon, 0, 4, 1), objective + R"(
   i     x[i]       dx[i]         g[i]       Difference approxn.   Itns.
   1   5.00e-01   2.50e-01   2.00000000e+00   2.00000000e+00 OK     1 
   2   5.00e-01   1.25e-01   2.00000000e+00   1.00000000e+00 BAD?   3 Small derivative?
)" + notice + R"(
The zero element is  3.
)" + doubts + constraints + R"(
Constraint 1
  Elem.   x[j]     dx[j]     Jacobian value  Difference approxn.  Itns.
   1   5.00e-01   1.25e-01   2.00000000e+00   1.00000000e+00 BAD?   3 Small derivative?
   3   5.00e-01   2.50e-01   2.00000000e+00   2.00000000e+00 OK     1 
)" + notice + R"(
The zero element is  1, 2.
)" + mistakes + R"(

Finite difference intervals.
----------------------------
    j     x[j]       Forward dx[j]    Central dx[j]    Error Est.
    4   5.00e-01     1.000000e-07     1.000000e-05     5.000000e-01
)");
}

// Both lists have 27 elements but break differently: residuals come nine to a line, constraints 9,
// 7, 7 and 4. The last element ends with a full stop in place of a comma.
TEST(DerivativeReport, ListsConstantElementsInLines)
{
    DerivativeRecord record(3, 9, 3);
    record.level = record.level_before = Xel_AllG_AllJ;
    record.print_deriv = Xel_D_Full;
    for (int k = 0; k < 27; ++k) record.f_comp[k] = record.c_comp[k] = {TRUE, 0.25, 0.0, 1, TRUE, "", TRUE, 0.0};
    // With m = 3 the elements of the objective part are named by row and column, whereas m = 0
    // above gives a single index.
    const std::string residuals = report(record, Xel_CheckObj, 3, 9, 3),
                      constraints = report(record, Xel_CheckCon, 3, 9, 3);
    EXPECT_NE(residuals.find(R"(
The zero elements are:
 (1,1), (1,2), (1,3), (1,4), (1,5), (1,6), (1,7), (1,8), (1,9),
 (2,1), (2,2), (2,3), (2,4), (2,5), (2,6), (2,7), (2,8), (2,9),
 (3,1), (3,2), (3,3), (3,4), (3,5), (3,6), (3,7), (3,8), (3,9).
)"),
              std::string::npos)
        << residuals;
    EXPECT_NE(constraints.find(R"(
The zero elements are:
 (1,1), (1,2), (1,3), (1,4), (1,5), (1,6), (1,7), (1,8), (1,9),
 (2,1), (2,2), (2,3), (2,4), (2,5), (2,6), (2,7),
 (2,8), (2,9), (3,1), (3,2), (3,3), (3,4), (3,5),
 (3,6), (3,7), (3,8), (3,9).
)"),
              std::string::npos)
        << constraints;
}

}  // namespace
