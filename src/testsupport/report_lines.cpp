/*
 * Turns verdicts and modes into the fixed lines of a report. No state is kept between calls, so
 * the caller makes up the report by calling for headers, routines, tasks and tests in the order in
 * which they should appear. Most functions go through print and reach a file or standard output;
 * the one in capitals builds records for standard output alone. A mode has its own meaning in each
 * function, and values beyond the last one named fall into the final branch.
 */
#include "testsupport/report_lines.hpp"

#include "frame/letters.hpp"
#include "testsupport/report_text.hpp"

namespace xel::testsupport {
namespace {

// Warnings are reported whatever the outcome, so a failed routine with warnings gets two lines.
void print_outcome(const char* file, Integer number, const char* name, const Verdict& verdict)
{
    if (verdict.passed) print(file, "%3ld.  %6s  - test successfully passed\n", number, name);
    else print(file, "%3ld.  %6s  - **  test failed (see detailed output below)  **\n", number, name);
    if (!verdict.without_warnings) print(file, "                  ++  Warnings have been raised\n");
}

// Prints names, five to a line.
void print_names(const char* file, const char* const names[], Integer count)
{
    print(file, "                 XEL Routines :  ");
    for (Integer i = 0; i < count; ++i) {
        if (i > 0 && i % 5 == 0) print(file, "                                 ");
        // A line ends after the fifth name or after the last, whichever comes first. Seven names
        // give lines of five and two, and exactly five names give one line with a single newline.
        print(file, "%6s%s", names[i], i % 5 == 4 || i + 1 == count ? "\n" : "  ");
    }
}

}  // namespace

// The verdict counts only up to mode 1. Mode 2 reports success without looking at it, so the
// caller must be sure of the outcome.
void report_routine(const char* file, Integer number, const char* name, const Verdict& verdict, Integer mode)
{
    if (mode <= 1) print_outcome(file, number, name, verdict);
    else if (mode == 2) print(file, "%3ld.  %6s - test successfully passed\n", number, name);
    else if (mode == 3)
        print(file, "%3ld.  %6s  - **  not tested : routine has already passed the test  **\n", number, name);
    else if (mode == 4) print(file, "\n\nXel routine %6s\n------------------\n\n", name);
    else print(file, "\n           * Xel routine %6s *\n", name);
}

// Mode 2 differs from that of report_routine: here it says that the task cannot be tested. The
// routines and their count are read up to mode 1 only, where they follow the outcome.
void report_joint_task(const char* file, Integer number, const char* name, const Verdict& verdict, Integer mode,
                       const char* const routines[], Integer count)
{
    if (mode <= 1) {
        print_outcome(file, number, name, verdict);
        print_names(file, routines, count);
    } else if (mode == 2)
        print(file, "%3ld.  %6s  - **  cannot be tested : check it's requirements  **\n", number, name);
    else if (mode == 3)
        print(file, "%3ld.  %6s  - **  not tested : task has already passed the test successfully  **\n", number, name);
    else if (mode == 4) print(file, "\n\nJoint Task %6s\n-----------------\n", name);
    else print(file, "\n           * Joint Task %6s *\n\n", name);
}

// The name is used for modes up to 0, where it appears twice, as both placeholders need a value.
// The other modes print fixed text.
void report_header(const char* file, const char* name, Integer mode)
{
    if (mode <= 0)
        print(file,
              "\n\n\n\n%6s Stringent Test Program Results\n\n"
              "                     =========================\n"
              "                     *  Test Program %6s  *\n"
              "                     =========================\n",
              name, name);
    else if (mode == 1)
        print(file, "\n\n\n           Test Program Results Summary\n           ----------------------------\n");
    else if (mode == 2) print(file, "**  Test program has already been tested sucessfully  **\n");
    else if (mode == 3)
        print(file, "\n\n\n\n           Detailed Diagnostic Output\n           --------------------------\n\n\n");
    else if (mode == 4) print(file, "\n\nXel routines individually tested\n\n");
    else print(file, "\n\nJoint tasks tested\n\n");
}

// The same modes as in report_header, in another layout: the line with the name has no closing
// star, and the blank lines differ.
void report_plain_header(const char* file, const char* name, Integer mode)
{
    if (mode <= 0)
        print(file,
              "\n\n\n%6s Stringent Test Program Results\n\n"
              "\n          =========================\n"
              "          *  Test program %6s\n"
              "          =========================\n\n",
              name, name);
    else if (mode == 1)
        print(file, "\n\n\n          Test program results summary\n          ----------------------------\n");
    else if (mode == 2) print(file, "**  Test program  has already been tested successfully  **\n\n");
    else if (mode == 3) print(file, "\n\n\n\nDetailed diagnostic output\n\n--------------------------\n\n");
    else if (mode == 4) print(file, "\n\nXEL routines individually tested\n\n");
    else print(file, " Joint tasks tested\n");
}

void report_test(const char* file, Integer number, char kind, const Verdict& verdict, const char* title)
{
    // Any other letter gives an empty text, so the line shows no kind.
    const char* const kind_text = same_letter(kind, 'P') ? " - Pathological"
                                : same_letter(kind, 'F') ? " - Functionality"
                                                         : "";
    // The width of 13 matters only for an empty kind, since both texts are longer than that and
    // are printed whole.
    if (!verdict.passed) print(file, "\nTest no. %3ld  -  %13s :  ** FAILED **\n", number, kind_text);
    else if (verdict.without_warnings) print(file, "\nTest no. %3ld  %s :  passed successfully\n", number, kind_text);
    else print(file, "\nTest no. %3ld  %s :  non-fatal warnings raised\n", number, kind_text);
    // Warnings of a test that passed are already told by the line above; a failed one needs this
    // second line for them.
    if (!verdict.passed && !verdict.without_warnings)
        print(file, "                                  ++  Warnings have been raised\n");
    print(file, "\n%s\n", title);
}

void report_plain_test(const char* file, Integer number, const Verdict& verdict, const char* title)
{
    // Only the line for a clean pass begins with a blank line; the other two follow directly on
    // what was printed before.
    if (!verdict.passed) print(file, "Test no.%3ld :  **  failed  **\n", number);
    else if (verdict.without_warnings) print(file, "\nTest no.%3ld :  passed successfully\n", number);
    else print(file, "Test no.%3ld :  non-fatal warning(s) raised\n", number);
    if (!verdict.passed && !verdict.without_warnings) print(file, "++  Warning(s) have been raised\n");
    print(file, "%s\n", title);
}

// A failed test with warnings takes five records: blank, failure, warnings, blank, title. The
// title needn't end in a zero within its length.
void report_test_in_capitals(Integer number, const Verdict& verdict, const char* title, Integer length)
{
    Record().print();
    if (!verdict.passed) Record().add(" TEST NO.%3ld :  **  FAILED  **", number).print();
    else if (verdict.without_warnings) Record().add(" TEST NO.%3ld :  PASSED SUCCESSFULLY", number).print();
    else Record().add(" TEST NO.%3ld :  NON-FATAL WARNING(S) RAISED", number).print();
    if (!verdict.passed && !verdict.without_warnings) Record().add("%16s++  WARNING(S) HAVE BEEN RAISED", "").print();
    Record().print();
    // One blank and at most 79 characters keep the record within 80. A negative length counts as
    // 0.
    Record().add("%s", " ").add_start(title, std::min<Integer>(length, 79)).print();
}

}  // namespace xel::testsupport
