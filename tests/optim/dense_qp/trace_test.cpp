// What the option debug makes e04mfc and e04nfc write to XelDebug_file.
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/linear_constraints.hpp"
#include "support/trace_directory.hpp"
#include "xel/internal/e04.h"

namespace {

using xel::test::none;
using xel::test::Vector;

// Of c'x + x'H x / 2 in two variables, with two rows.
struct Problem {
    // The matrix a holds the two rows one after the other. In bl and bu the first two entries
    // bound the variables and the last two the rows. An empty hessian stands for a linear problem.
    Vector a, bl, bu, c, hessian{}, start{0, 0};
};

// Solves p from its start and returns the text traced on the way. The outcome in f and fail isn't
// looked at, so a problem without a minimum serves as well as one that has one.
std::string trace_of(const Problem& p, Integer digits, Boolean debug = TRUE)
{
    // Declared ahead of the solver call, and still alive when the return expression reads the
    // traces.
    const xel::test::TraceDirectory directory;
    xel::test::SolverOptions options(p.hessian.empty() ? Xel_LP : Xel_QP2);
    options.debug = debug;
    options.debug_iter = digits;
    // The solver gets a copy to work on, because several cases share one Problem and each must
    // begin at the same point.
    Vector x = p.start;
    double f;
    xel::test::ErrorRecord fail;
    e04nfc(2, 2, p.a.data(), 2, p.bl.data(), p.bu.data(), p.c.data(), p.hessian.data(), 2, nullptr, x.data(), &f,
           &options, nullptr, &fail);
    return directory.traces();
}

TEST(Trace, ListsVectorsInLinesOfFive)
{
    const xel::test::TraceDirectory directory;
    // With six values the last one has to go on a second line.
    const double v[] = {1, -2, 3, 4, 5, 6.25};
    e04mfn("mine", "v", v, 6);
    // A count of zero leaves just the two headings, without the dots that come before values.
    e04mfn("mine", "none", v, 0);
    EXPECT_EQ(directory.traces(),
              "\n   mine\n v ...      1.00000e+00    -2.00000e+00     3.00000e+00     4.00000e+00     5.00000e+00\n"
              "     6.25000e+00\n\n   mine\n none\n");
}

TEST(Trace, TellsWhatEachStageDoes)
{
    // The start (-1, 0) lies below the first bound and is moved to (0, 0), where both variables
    // are fixed. There the first row gives 0, less than its lower bound 1, so the iterations begin
    // with a violated row.
    const Problem square{{1, 1, 1, -1}, {0, 0, 1, -none}, {3, none, 4, 2}, {-2, -1}, {2, -1, -1, 2}, {-1, 0}};
    Problem saddle = square, linear = square, open = square, dependent = square, corner = square, glancing = square;
    // Curvature along the first variable is -1, which the trace shows as rzz.
    saddle.hessian = {-1, 0, 0, 1};
    linear.hessian.clear();
    open.hessian.clear();
    // With no upper bounds left, -2 x1 - x2 falls forever as the variables grow.
    open.bu = {none, none, none, none};
    // The second row repeats the first one, and both are equations.
    dependent.a = {1, 1, 2, 2};
    // The variables have no bounds here, so both stay free and only the two equations compete for
    // the working set. The first has length 1.41 and the second 2.83, but the same direction.
    dependent.bl = {-none, -none, 1, 2};
    dependent.bu = {none, none, 1, 2};
    // The second row is met farther on, but hardly at an angle.
    glancing.hessian.clear();
    glancing.a = {1, 0, 1e-4, -1};
    // At (0, 0) both rows are violated, and their first coefficients add up to a direction of 1 +
    // 1e-4 = 1.0001. The first row is met at 1 / 1.0001 = 0.99990001, the second at 2e-4 /
    // 1.0001e-4, nearly 2. The expected line still names constraint 3, the first row, because the
    // change of 1.0001e-4 in the second is so small.
    glancing.bl[3] = 2e-4;
    glancing.bu = {none, none, none, none};
    // The minimum is inside, so that no column of Z is left out at the start.
    corner.hessian = {1, 1, 1, 1};
    // Strictly within all limits: the rows give 1.5 and -0.5. The Hessian has rank one, so just
    // one of the two free directions gets a positive pivot, hence nrz = 1 with nz = 2.
    corner.start = {0.5, 1};

    const struct {
        const Problem& p;
        Integer digits;
        // A fragment to be found anywhere in the trace. Some stop right after a label such as
        // "dinky = ", which leaves the number behind it unchecked.
        const char* text;
    } cases[] = {
        // The working set to start with.
        {square, 1, "\n e04mft:\nstart = Cold  nclin = 2 nctotl = 4\n"},
        {square, 1, "\n e04mft:\n   Working set selected ...\nnfixed = 2  *nactiv = 0 *nartif = 0\n"},
        {square, 10, "\n e04mft\n variables before crash ...     -1.00000e+00     0.00000e+00\n"},
        {square, 10, "\n e04mft\n variables after  crash ...      0.00000e+00     0.00000e+00\n"},
        {dependent, 1,
         "\ne04nfq:\n Constraint added\n   *nactiv = 0  *nz = 2  *nfree = 2\niadd = 1  jadd = 3\n"
         "\ne04nfq:\n Constraint added\n   *nactiv = 1  *nz = 1  *nfree = 2\niadd = 2  jadd = 4\n"
         "\ne04nfq:\n  Dependent constraint rejected.\n"
         "  asize =  2.83e+00  dtmax =  1.41e+00  dtmin =  1.41e+00  dtnew = "},
        // Linear iterations.
        {linear, 1, "\ne04mfz:\ngrznrm =    1.00e+00  dinky = "},
        {linear, 10, "\n e04mfz\n      d ...      1.00000e+00     0.00000e+00\n"},
        {linear, 10, "\n e04mfz\n     Ad ...      1.00000e+00     1.00000e+00\n"},
        {linear, 1,
         "\n e04mfm:\n   jsmlst = 1  smllst =   -1.00e+00     ksmlst (scaled) = 1\n   jbigst = 0  biggst = "},
        {linear, 1,
         "\ne04nfr:\n  General constraint added\n"
         "  nactiv = 0  nrz = 1  nz = 1  nfree = 1  iadd = 1  jadd = 3  unitq = TRUE\n"},
        {linear, 1,
         "\ne04nfr:\n  Simple bound added\n"
         "  nactiv = 1  nrz = 1  nz = 1  nfree = 2  ifix = 1  jadd = 1  unitq = FALSE\n"},
        {open, 1, "\n e04mfs\n   Unbounded step.\njhit = 0   alfa =      5.0000e+19\n"},
        // From x = 0 along the first variable: its bound 3, the violated row with the bounds 1 and 4, the one with 2.
        {linear, 100,
         "\n e04mfs entered.  Pass 1.\n"
         "    j   js       featol         res            ap            alfap          atpmxi\n"
         "    0    0    5.27093e-09    3.00000e+00    1.00000e+00   3.0000000e+00   0.0000000e+00\n"
         "    2   -2    5.27093e-09    4.00000e+00    1.00000e+00   3.0000000e+00   4.1421356e-01\n"
         "    3    0    5.27093e-09    2.00000e+00    1.00000e+00   2.0000000e+00   4.1421356e-01\n"
         "\n                  Pass 2.\n"
         "    j   js       featol         res            ap        jhitf     atpmxf     jhiti      alfai\n"
         "    0    0    5.27093e-09    3.00000e+00    1.00000e+00    0   0.0000000e+00    0   0.0000000e+00\n"
         "    2   -2    5.27093e-09    4.00000e+00    1.00000e+00    0   0.0000000e+00    3   1.0000000e+00\n"
         "    3    0    5.27093e-09    2.00000e+00    1.00000e+00    4   4.1421356e-01    3   1.0000000e+00\n"},
        {glancing, 100, "1.00010e-04    0   0.0000000e+00    3   9.9990001e-01\n"},
        // Quadratic ones.
        {square, 1, "\ne04nfz:\n   unitgz = FALSE irefn = 0  grznrm =  0.00e+00  dinky = "},
        {square, 10, "\n e04nfv\n      d ...     -3.33333e-01     3.33333e-01\n"},
        {square, 1, "\ne04nfv:\n   delreg = TRUE  jdsave =       2  issave =       1   atd =     3.33333e-01\n"},
        {square, 1, "drznew =     3.0000e+00\n   *hsize = "},
        {square, 1, "   *posdef = TRUE  *singlr = FALSE  *renewr = FALSE\n"},
        {saddle, 1, "drznew =    -1.0000e+00\n   *hsize =     1.0000e+00 rzz =    -1.0000e+00\n"},
        {corner, 1, "\ne04nfx:\n  Indefinite reduced Hessian.\n   nrz = 1  nz = 2\n   dmax = "},
        {corner, 1, "\n e04mfl:\n   jsmlst = -2   smllst = "},
    };
    for (const auto& c : cases) {
        const std::string trace = trace_of(c.p, c.digits);
        EXPECT_NE(trace.find(c.text), std::string::npos) << c.text << "\nisn't in\n" << trace;
    }
    // The digits 111 ask for everything that 1, 10 and 100 select in the cases above, so the empty
    // trace is owed to debug alone.
    EXPECT_EQ(trace_of(square, 111, FALSE), "");
}

}  // namespace
