// The layouts of reports and printed data, character by character.
#include <gtest/gtest.h>

#include <cstdio>
#include <functional>
#include <string>

#include "support/temporary_file.hpp"
#include "xel/internal/y90.h"

namespace {

using xel::test::TemporaryFile;

// Checks the text that the y90 printers produce, blanks and line ends included. A case pairs a
// call, which is handed a file name, with the whole text expected in that file, and expect_output
// runs the cases one after another, each on a file of its own. The routines whose names end in _f
// take no file name, so their tests capture standard output around a run of calls and compare the
// joined text. The sample data are small, so a printed number can be followed back to its element.
struct Case {
    std::function<void(const char*)> print;
    const char* expected;
};

// The callables run before this function returns, so a case may capture locals of the calling test
// by reference.
void expect_output(std::initializer_list<Case> cases)
{
    int number = 0;
    for (const Case& c : cases) {
        // A new file for each case keeps the output of one call from being added to that of the
        // one before.
        const TemporaryFile file;
        c.print(file.name());
        // The comparison does not end the loop, so one run tells of all cases that differ; the
        // number counts from 0 in the order of the list.
        EXPECT_EQ(file.text(), c.expected) << "case " << number;
        ++number;
    }
}

TEST(ReportLines, TellOutcomesOfRoutinesAndTasks)
{
    // Seven names show where a list wraps, as five fit on a line. The last is shorter than the
    // others to show that names are set flush right.
    const char* const routines[] = {"f01aac", "f02aac", "f03aac", "f04aac", "f05aac", "f06aac", "f07"};
    // The last argument of y90hac picks the layout: 0 and 1 put two blanks before the dash and 2
    // puts one, while 9 prints just a boxed name without a verdict. The first flag is the verdict,
    // and a FALSE second flag adds the line on warnings. For y90hcc the counts 7, 5 and 0 give a
    // wrapped list, one full line without an empty one after it, and a heading that ends without a
    // line end.
    expect_output({
        {[](const char* f) { y90hac(f, 7, "e04", TRUE, FALSE, 0); },
         "  7.     e04  - test successfully passed\n                  ++  Warnings have been raised\n"},
        {[](const char* f) { y90hac(f, 7, "f02aac", FALSE, TRUE, 1); },
         "  7.  f02aac  - **  test failed (see detailed output below)  **\n"},
        {[](const char* f) { y90hac(f, 7, "f02aac", TRUE, TRUE, 2); }, "  7.  f02aac - test successfully passed\n"},
        {[](const char* f) { y90hac(f, 7, "f02aac", TRUE, TRUE, 9); }, "\n           * Xel routine f02aac *\n"},
        {[&](const char* f) { y90hcc(f, 1, "solve", TRUE, TRUE, 1, routines, 7); },
         "  1.   solve  - test successfully passed\n"
         "                 XEL Routines :  f01aac  f02aac  f03aac  f04aac  f05aac\n"
         "                                 f06aac     f07\n"},
        {[&](const char* f) { y90hcc(f, 1, "solve", TRUE, TRUE, 1, routines, 5); },
         "  1.   solve  - test successfully passed\n"
         "                 XEL Routines :  f01aac  f02aac  f03aac  f04aac  f05aac\n"},
        {[&](const char* f) { y90hcc(f, 1, "solve", TRUE, TRUE, 1, routines, 0); },
         "  1.   solve  - test successfully passed\n                 XEL Routines :  "},
    });
}

TEST(ReportLines, HaveHeadingsAndVerdictsInThreeLayouts)
{
    // The letter given to y90hdc names the kind of test: a small p is accepted for Pathological,
    // and X, which stands for no kind, leaves the column blank. y90hdf has one line for a test
    // that passed with warnings, where y90hdc reports the verdict and the warnings separately.
    expect_output({
        {[](const char* f) { y90hbc(f, "e04", 0, -1); },
         "\n\n\n\n   e04 Stringent Test Program Results\n\n"
         "                     =========================\n"
         "                     *  Test Program    e04  *\n"
         "                     =========================\n"},
        {[](const char* f) { y90hbf(f, "", 0, 3); },
         "\n\n\n\nDetailed diagnostic output\n\n--------------------------\n\n"},
        {[](const char* f) { y90hdc(f, 12, 'p', TRUE, TRUE, "T"); },
         "\nTest no.  12   - Pathological :  passed successfully\n\nT\n"},
        {[](const char* f) { y90hdc(f, 12, 'X', FALSE, FALSE, "T"); },
         "\nTest no.  12  -                :  ** FAILED **\n"
         "                                  ++  Warnings have been raised\n\nT\n"},
        {[](const char* f) { y90hdf(f, 12, TRUE, FALSE, "T"); }, "Test no. 12 :  non-fatal warning(s) raised\nT\n"},
    });
    // These calls write to standard output, so the capture has to begin before the first of them
    // and is ended by the call that fetches the text.
    testing::internal::CaptureStdout();
    // The last argument is the length of the title: 5 keeps "Title" and drops the rest of the
    // literal.
    y90hdf_f(3, FALSE, FALSE, "Title, cut", 5);
    // Here the length, 200, goes far beyond the three blanks of the literal. The title must come
    // out as an empty line, with neither the blanks nor anything from behind the end of the
    // literal.
    y90hdf_f(4, TRUE, TRUE, "   ", 200);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "\n TEST NO.  3 :  **  FAILED  **\n                ++  WARNING(S) HAVE BEEN RAISED\n\n Title\n"
              "\n TEST NO.  4 :  PASSED SUCCESSFULLY\n\n\n");
}

TEST(DataPrinters, LabelScalars)
{
    // The lengths 24 and 25 lie on both sides of the limit for a string value. The first is
    // printed whole; the second keeps 21 characters and gets three dots, which makes 24 again.
    const std::string exactly = "123456789012345678901234", longer = exactly + "5";
    // The title "a%s" has to appear as it stands, which it would not if it were used as a format.
    // The value 2 for a Boolean shows that true is not tied to the number 1.
    expect_output({
        {[](const char* f) { y90pac(f, "a%s"); }, "    a%s\n"},
        {[](const char* f) {
             // The braces build the Complex argument in place; its parts go on two lines, with the
             // label on the first only.
             y90pfc(f, "z", {1.5, -2.0});
         },
         "    z                                             :   1.500000000000e+00 real\n"
         "                                                     -2.000000000000e+00 imag\n"},
        {[](const char* f) { y90phc(f, "k", -3); },
         "    k                                             :          -3\n"},
        {[](const char* f) { y90pkc(f, "x", -1.5); },
         "    x                                             :  -1.500000000000e+00\n"},
        {[](const char* f) { y90pjc(f, "b", 2); }, "    b                                             :  true\n"},
        {[&](const char* f) { y90pgc(f, "s", exactly.c_str()); },
         "\n    s                                             :  123456789012345678901234\n"},
        {[&](const char* f) { y90pgc(f, "s", longer.c_str()); },
         "\n    s                                             :  123456789012345678901...\n"},
    });
}

TEST(DataPrinters, NumberTheElementsOfVectors)
{
    // Static constants can be named in a lambda without being captured, which is why the lambdas
    // below have empty brackets.
    static constexpr double x[] = {1.0, -2.0, 3.0};
    static constexpr Complex z[] = {{1.0, -1.0}, {2.0, -2.0}, {3.0, -3.0}};
    static constexpr Integer k[] = {1, 2, 3, 4, 5, 6};
    static constexpr Boolean b[] = {1, 0, 1, 0, 1};
    // The lengths are chosen so that the last line is not full: numbers go two to a line, integers
    // and Booleans four. A lone complex element is padded so that the words real and imag stay in
    // their column, and Booleans are filled up to eleven characters even at the end of a line. The
    // printers of pairs get the same array twice, the second time one element further on, so that
    // two different values stand side by side.
    expect_output({
        {[](const char* f) { y90prc(f, "x", x, 3); },
         "\n    x\n    (  1)   1.000000000000e+00       (  2)  -2.000000000000e+00\n"
         "    (  3)   3.000000000000e+00\n"},
        {[](const char* f) { y90plc(f, "z", z, 3); },
         "\n    z\n"
         "    (  1)   1.000000000000e+00        (  2)   2.000000000000e+00  real\n"
         "           -1.000000000000e+00               -2.000000000000e+00  imag\n"
         "    (  3)   3.000000000000e+00                                    real\n"
         "           -3.000000000000e+00                                    imag\n"},
        {[](const char* f) { y90pnc(f, "k", k, 6); },
         "\n    k\n    (  1)       1      (  2)       2      (  3)       3      (  4)       4\n"
         "    (  5)       5      (  6)       6\n"},
        {[](const char* f) { y90ptc(f, "b", b, 5); },
         "\n    b\n"
         "       (  1) true            (  2) false           (  3) true            (  4) false      \n"
         "       (  5) true       \n"},
        {[](const char* f) { y90psc(f, "xy", "x", "y", x, x + 1, 1); },
         "\n    xy\n                       x                                     y\n"
         "   (  1)           1.000000000000e+00          -2.000000000000e+00\n"},
        {[](const char* f) { y90pmc(f, "zw", "z", "w", z, z + 1, 1); },
         "\n    zw\n                       z                            w\n"
         "    (  1)           1.000000000000e+00           2.000000000000e+00  real\n"
         "                   -1.000000000000e+00          -2.000000000000e+00  imag\n"},
        {[](const char* f) { y90ppc(f, "kl", "k", "l", k, k + 1, 1); },
         "\n    kl\n                     k                               l\n"
         "    (  1)                   1                      2\n"},
        {[](const char* f) { y90puc(f, "bc", "b", "c", b, b + 1, 1); },
         "\n    bc\n                     b                               c\n"
         "    (  1)            true                   false\n"},
    });
}

TEST(DataPrinters, ShowMatricesOrTheirTriangles)
{
    // Stored by rows, this is 1 2 over 3 4, so the lower triangle shows 1, 3 and 4 and leaves out
    // 2.
    static constexpr double a[] = {1.0, 2.0, 3.0, 4.0};
    // Read as three rows of two, the upper triangle holds elements 1, 2 and 4. The third row has
    // nothing to show but still adds an empty line at the end of the expected text.
    static constexpr Complex z[] = {{1.0, -1.0}, {2.0, -2.0}, {3.0, -3.0}, {4.0, -4.0}, {5.0, -5.0}, {6.0, -6.0}};
    static constexpr Integer k[] = {1, 2, 3, 4, 5, 6, 7};
    // Integers go three to a line, so one row of seven columns takes three lines. The letter may
    // be small or capital.
    expect_output({
        {[](const char* f) { y90pdc(f, 'l', "a", a, 2, 2, 2); },
         "\n    a\n\n    (  1,  1)   1.000000000000e+00\n\n"
         "    (  2,  1)   3.000000000000e+00        (  2,  2)   4.000000000000e+00\n"},
        {[](const char* f) { y90pbc(f, 'U', "z", z, 2, 3, 2); },
         "\n    z\n\n"
         "    (  1,  1)   1.000000000000e+00        (  1,  2)   2.000000000000e+00  real\n"
         "               -1.000000000000e+00                   -2.000000000000e+00  imag\n\n"
         "    (  2,  2)   4.000000000000e+00                                        real\n"
         "               -4.000000000000e+00                                        imag\n\n"},
        {[](const char* f) { y90pvc(f, 'X', "k", 1, 7, k, 7); },
         "\n   k\n\n   (  1,  1)        1   (  1,  2)        2   (  1,  3)        3\n"
         "   (  1,  4)        4   (  1,  5)        5   (  1,  6)        6\n   (  1,  7)        7\n\n"},
        {[](const char* f) { y90pec(f, 'S', "ab", "a", "b", a, 2, a, 2, 2, 1); },
         "\n    ab\n                        a                            b         \n\n"
         "     (  1,  1)       1.000000000000e+00           1.000000000000e+00\n"},
        {[](const char* f) { y90pcc(f, 'X', "zw", "z", "w", z, 2, z + 1, 2, 1, 1); },
         "\n    zw\n                        z                            w         \n\n"
         "    (  1,  1)       1.000000000000e+00           2.000000000000e+00  real\n"
         "                   -1.000000000000e+00          -2.000000000000e+00  imag\n"},
        {[](const char* f) { y90pwc(f, 'X', "kl", "k", "l", 1, 1, k, 1, k + 1, 1); },
         "    kl\n         k           l\n\n     (  1,  1)         1           2\n\n"},
    });
}

TEST(DataPrinters, ReadColumnMajorMatricesForStandardOutput)
{
    // Stored by columns, this is again 1 2 over 3 4. A printer that read it by rows would show 3
    // at (1, 2) instead of 2.
    const double a[] = {1.0, 3.0, 2.0, 4.0};
    const Integer k[] = {1, 3, 2, 4};
    // With a stride of 2 the vector is made of the first and third elements; the nines between
    // them must not be printed.
    const Complex z[] = {{1.0, -1.0}, {9.0, 9.0}, {2.0, -2.0}};
    testing::internal::CaptureStdout();
    // The two last numbers are the lengths of the option and of the title, so "title" is cut to
    // "tit".
    y90pdf_f("U", "title", 2, 2, a, 2, 1, 3);
    // Each of the four strings has its own length at the end, in the order of the strings: 1, 1, 3
    // and 6 turn "first" into "fir" and keep "second" whole.
    y90pef_f("L", "t", "first", "second", 1, 1, a, 2, a + 1, 2, 1, 1, 3, 6);
    y90pvf_f("G", "k", 1, 2, k, 2);
    y90pwf_f("G", "kl", "k", "l", 1, 2, k, 2, k, 2);
    y90pmf_f("z", "one", "two", 2, z, 2, z, 2);
    // The capture holds the output of the five calls joined together, so the parts of this text
    // must stay in the order of the calls.
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "\n    tit\n\n"
              "    (  1,  1)   1.000000000000e+00            (  1,  2)   2.000000000000e+00\n\n"
              "    (  2,  2)   4.000000000000e+00\n"
              "\n    t\n                               fir                       second\n\n"
              "     (  1,  1)       1.000000000000e+00           3.000000000000e+00\n"
              "\n    k\n\n      (  1,  1)        1      (  1,  2)        2\n"
              "\n    kl\n                      k           l                       k           l\n\n"
              "     (  1,  1)         1           1     (  1,  2)         2           2\n"
              "\n    z\n                       one                          two\n"
              "    (  1)           1.000000000000e+00           1.000000000000e+00  REAL\n"
              "                   -1.000000000000e+00          -1.000000000000e+00  IMAG\n"
              "    (  2)           2.000000000000e+00           2.000000000000e+00  REAL\n"
              "                   -2.000000000000e+00          -2.000000000000e+00  IMAG\n");
}

}  // namespace
