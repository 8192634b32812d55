// The reports of workers with a failure indicator.
#include <gtest/gtest.h>
#include <unistd.h>

#include <string>

#include "frame/ifail.hpp"

using testing::internal::CaptureStderr;
using testing::internal::CaptureStdout;
using testing::internal::GetCapturedStderr;
using testing::internal::GetCapturedStdout;

TEST(Ifail, SaysWhatIsPrinted)
{
    const std::string records = " ** A record\n",
                      abnormal = " ** ABNORMAL EXIT from XEL Library routine C02AKF: IFAIL =     3 **\n";
    const std::string soft = abnormal + " ** XEL soft failure - control returned\n";
    // Error 0 prints nothing. For error 3, the indicators 1 and 101 are silent while 11 prints, so
    // the size of the number does not decide. -13 prints the caller's records without the lines on
    // the exit, and -1 and 11 print both.
    const struct {
        Integer ifail, error;
        std::string printed;
    } cases[] = {
        {0, 0, ""},
        {1, 3, ""},
        {101, 3, ""},
        {2, 3, ""},
        {-2, 3, ""},
        {-13, 3, records},
        {-1, 3, records + soft},
        {11, 3, records + soft},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.ifail);
        CaptureStdout();
        // The record is passed with its length, 15, and loses its three trailing blanks when
        // printed. The error number comes back whatever was printed.
        EXPECT_EQ(p01abf_f(c.ifail, c.error, "C02AKF", 1, " ** A record   ", 6, 15), c.error);
        EXPECT_EQ(GetCapturedStdout(), c.printed);
    }
    // With a count of 0 the null pointer to the records is not needed, and the lines on the exit
    // stand alone.
    CaptureStdout();
    p01abf_f(-1, 3, "C02AKF", 0, nullptr);
    EXPECT_EQ(GetCapturedStdout(), soft);
}

// The lines go to standard output, which a death test does not watch.
TEST(Ifail, HardFailuresEndTheProcess)
{
    for (const Integer ifail : {0, 10, 12}) {
        const auto fail_hard = [ifail] {
            // Standard output is joined to standard error inside the child process, so that the
            // death test can see the lines and the parent's streams stay as they were.
            dup2(2, 1);
            p01abf_f(ifail, 3, "C02AKF", 0, nullptr);
        };
        EXPECT_EXIT(fail_hard(), testing::ExitedWithCode(1),
                    "routine C02AKF: IFAIL =     3 \\*\\*\n \\*\\* XEL hard failure - execution terminated\n");
    }
}

TEST(Ifail, NamesTheVariableThatCarriesTheError)
{
    // The routine's name is cut at the slash and a shorter one is set to the right in six columns.
    // A blank or empty variable drops the "= -4" along with its name.
    const struct {
        const char *routine, *variable, *line;
    } cases[] = {
        {"F06PAF/DGEMV ", "INFO", "F06PAF: INFO =     -4"},
        {"F06PAF/DGEMV ", "    ", "F06PAF"},
        {"F06AA", "", " F06AA"},
    };
    for (const auto& c : cases) {
        CaptureStdout();
        CaptureStderr();
        EXPECT_EQ(p01acf_f(-1, -4, c.routine, c.variable, 1, "record"), -4);
        EXPECT_EQ(GetCapturedStdout(), std::string(" ** ABNORMAL EXIT from XEL Library routine ") + c.line +
                                           "\n ** XEL soft failure - control returned\n");
        // The caller's record goes to standard error here, while the lines on the exit go to
        // standard output.
        EXPECT_EQ(GetCapturedStderr(), "record\n");
    }
}

TEST(Ifail, CountsInvalidArguments)
{
    const struct {
        Integer ifail;
        bool silent;
    } cases[] = {{0, false}, {-1, false}, {11, false}, {-11, false}, {1, true}, {101, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.ifail);
        // The count starts at 4 to show that the two reports add to it, giving 6, and do not set
        // it. Silent indicators count too, so a caller can rely on the count when nothing is
        // printed.
        Integer count = 4;
        CaptureStdout();
        // The first character of the value is all that gets printed: "xyz" appears as x.
        p01abw_f("xyz", "TRANS", c.ifail, &count, "F07AAF");
        p01aby_f(-3, "N", c.ifail, &count, "F07AAF");
        EXPECT_EQ(GetCapturedStdout(), c.silent ? ""
                                                : "\n *****  Parameter  TRANS  is invalid in routine  F07AAF  ***** \n"
                                                  "        Value supplied is\n        x\n"
                                                  "\n *****  Parameter  N  is invalid in routine  F07AAF  ***** \n"
                                                  "        Value supplied is     -3\n");
        EXPECT_EQ(count, 6);
    }
}

TEST(Ifail, RecordsFollowTheUnits)
{
    // A first argument of 0 reads the unit and 1 sets it. The setting outlives the call, so the
    // previous one is kept and put back for the tests that follow.
    Integer unit = -1, previous = 0;
    x04abf_f(0, &previous);
    x04abf_f(1, &unit);
    // Overwritten, so that the -1 found below must come from the read.
    unit = 0;
    x04abf_f(0, &unit);
    EXPECT_EQ(unit, -1);
    x04abf_f(1, &previous);
    // Setting -1 here leaves the variable alone, but the next read gives 6, unlike x04abf_f, which
    // returned the -1 it was given.
    x04aaf_f(1, &unit);
    EXPECT_EQ(unit, -1);
    x04aaf_f(0, &unit);
    EXPECT_EQ(unit, 6);

    CaptureStdout();
    // A negative unit prints nothing. On unit 6 trailing blanks go, a length of 2 cuts "abc" to
    // "ab", a length of 1000 stops at the end of the string, and blanks alone still make an empty
    // line.
    x04baf_f(-1, "abc", 3);
    x04baf_f(6, "abc   ", 6);
    x04baf_f(6, "abc", 2);
    x04baf_f(6, "abc", 1000);
    x04baf_f(6, "  ", 2);
    EXPECT_EQ(GetCapturedStdout(), "abc\nab\nabc\n\n");
}

TEST(Ifail, ReportFillsInItsMessage)
{
    // The variable serves both ways: its -13 asks for the message without the lines on the exit,
    // and the report then stores the error number in it.
    Integer ifail = -13;
    const xel::IfailReport report("M01XXF", &ifail);
    CaptureStdout();
    report.error(2, "N =%6ld, NAME = %s", 7, std::string(5000, 'n').c_str());
    EXPECT_EQ(ifail, 2);
    // "N =     7, NAME = " takes 18 of the 511 characters that are kept, so 493 of the name
    // remain.
    EXPECT_EQ(GetCapturedStdout(), "N =     7, NAME = " + std::string(511 - 18, 'n') + "\n");
    report.success();
    EXPECT_EQ(ifail, 0);
}
