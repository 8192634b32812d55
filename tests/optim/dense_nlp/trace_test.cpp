// What the option debug makes e04ucc write to XelDebug_file.
#include "support/error_record.hpp"
#include "support/trace_directory.hpp"
#include "xel/e04.h"

namespace {

// The squared distance from (3, 2), which lies outside the disk of circle because 9 + 4 > 4.
void distance(Integer, const double x[], double* f, double g[], Xel_Comm*)
{
    *f = (x[0] - 3) * (x[0] - 3) + (x[1] - 2) * (x[1] - 2);
    g[0] = 2 * (x[0] - 3);
    g[1] = 2 * (x[1] - 2);
}
void circle(Integer, Integer, const Integer[], const double x[], double c[], double conjac[], Xel_Comm*)
{
    *c = x[0] * x[0] + x[1] * x[1];
    conjac[0] = 2 * x[0];
    conjac[1] = 2 * x[1];
}

// Of the point of a disk that is nearest to one outside. From x1 = 0 no linearised constraint leads back to it where
// x0 >= 3.
std::string trace_of(Integer digits, bool is_lost = false, Boolean debug = TRUE)
{
    // Has to exist before the solver writes its trace and until traces() has read it.
    const xel::test::TraceDirectory directory;
    Xel_Optim_Options options;
    e04xxc(&options);
    options.list = FALSE;
    options.print_level = Xel_NoPrint;
    options.print_deriv = Xel_D_NoPrint;
    options.debug = debug;
    options.debug_iter = digits;
    // The disk has radius 2. If is_lost, x0 >= 3 rules it out: at (3, 0) the linearised constraint
    // 9 + 6 d0 <= 4 needs d0 <= -5/6, while the bound needs d0 >= 0, and x1 has slope 0 and can't
    // help.
    const double bl[] = {is_lost ? 3 : -1e20, -1e20, -1e20}, bu[] = {1e20, 1e20, 4};
    double x[] = {0.5, is_lost ? 0 : 0.5}, f, g[2];
    xel::test::ErrorRecord fail;
    e04ucc(2, 0, 1, nullptr, 2, bl, bu, distance, circle, x, &f, g, &options, nullptr, &fail);
    e04xzc(&options, "", nullptr);
    return directory.traces();
}

// The last five digits are the levels, the lowest first.
TEST(Trace, TellsWhatEachStageDoes)
{
    // Each case turns on one of the five levels, so its text has to come from that level. The
    // violation of 3.50 is 4 - (0.25 + 0.25) at the start, and constraint 3 is the circle, as the
    // two variables count first.
    const struct {
        Integer digits;
        const char* text;
        bool is_lost = false;
    } cases[] = {
        {100001, "e04ucs:\nNFIXED = 0  LINACT = 0  NLNACT = 0\n"},
        {100001, "e04ucu:\nNQPERR = 0\n"},
        {100001, "E04UCW - The maximum violation is       3.50e+00 in constraint 3\n"},
        {100001, "e04nch:\nSCALE ="},
        {100001, "E04UDT   No finite step.\nALFA ="},
        {100001, "E04UCR - INFORM = 2\n"},
        {100001, "e04ucr:\nCSJDX ="},
        {100010, "e04ucm:\nDX ...\n    0.00000e+00    0.00000e+00\n"},
        {100010, "e04ucu:\n   Violation          Slack\n"},
        {100010, "Penalty parameters ...\n"},
        {100010, "DX recomputed with null space portion...\n", true},
        {100100, "e04udt:\n     J            RES              P           ALFA\n"},
        {101000, "e04uck:\n"},
    };
    // The message runs the solver again, but only after a failure.
    for (const auto& [digits, text, is_lost] : cases)
        EXPECT_NE(trace_of(digits, is_lost).find(text), std::string::npos) << text << "\nin\n"
                                                                           << trace_of(digits, is_lost);
    // With debug off nothing may be written, even with every level turned on.
    EXPECT_EQ(trace_of(111111, false, FALSE), "");
}

}  // namespace
