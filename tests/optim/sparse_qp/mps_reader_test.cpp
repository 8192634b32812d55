// e04mzc, h02buc and the reader beneath them: files in the MPS format, with and without faults.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

#include "support/decimal_comma.hpp"
#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/internal/h02.h"

namespace {

using xel::test::ErrorRecord;
using xel::test::TemporaryFile;
using Vector = std::vector<double>;
// The value that stands for a missing bound, negated for lower bounds.
constexpr double none = 1e20;

std::string lines(std::initializer_list<const char*> text)
{
    std::string all;
    for (const char* const line : text) all += line + std::string("\n");
    return all;
}

// Every kind of row, bound and marker, a second free row, and sets that aren't chosen.
const std::string head = lines({"* a comment", "", "NAME          SAMPLE    with a title", "ROWS", " N  COST",
                                " G  LEAST", " L  MOST", "  E SUM", " N  R&D", "COLUMNS"});
// The position of each field counts, so the blanks are part of the data. Y lies between the
// markers and becomes the integer column; the zero of Z is there to be left out of the sparse
// matrix.
const std::string columns = lines({
    "    X         COST               1.5   LEAST              2",
    "    X         SUM                  1   $ and nothing more",
    "    MARK0001  'MARKER'                 'INTORG'",
    "    Y         COST                -2   MOST            +1e1",
    "    MARK0002  'MARKER'                 'INTEND'",
    "    Z         MOST                 0   SUM                3",
    "    W         R&D                  1",
});
// P/Q,R and ELSE are second sets of their sections, passed over unless the options name them. The
// negative range on the equality SUM extends it downwards, from 4 to [2, 4].
const std::string rest = lines({
    "RHS",
    "    LIMITS    LEAST                1   MOST                8",
    "    P/Q,R     LEAST               99",
    "    LIMITS    SUM                  4   COST                7",
    "RANGES",
    "    SPANS     LEAST                2   MOST                5",
    "    SPANS     SUM                 -2",
    "BOUNDS",
    " UP BOX       X                   10",
    " MI BOX       Z",
    " BV BOX       Y",
    " LO BOX       W                   -3",
    " UP BOX       W                   -1",
    " UP ELSE      W                    1",
});
// The file has 32 lines. The table of faults addresses them by number and the listing test expects
// that count, so a line added or removed here changes both.
const std::string sample = head + columns + rest + "ENDATA\n";

// Reads a problem on construction and frees its arrays on destruction. The sizes start at -1 so
// that a test can tell a size of 0 set by the reader from one left alone.
struct SparseProblem {
    Integer n = -1, m = -1, nnz = -1, iobj = -1;
    double *a = nullptr, *bl = nullptr, *bu = nullptr, *xs = nullptr;
    Integer *ha = nullptr, *ka = nullptr;
    ErrorRecord fail{};

    SparseProblem(const std::string& text, Xel_Optim_Options& options)
    {
        // The file is needed just for the call, since the results are in arrays and in the options
        // afterwards.
        const TemporaryFile input(text);
        e04mzc(input.name(), &n, &m, &nnz, &iobj, &a, &ha, &ka, &bl, &bu, &xs, &options, &fail);
    }
    ~SparseProblem() { e04myc(&a, &ha, &ka, &bl, &bu, &xs); }
};
// Reading is apart from construction here, so that one set of options can serve several reads.
struct IntegerProblem {
    Integer n = -1, m = -1;
    double *a = nullptr, *bl = nullptr, *bu = nullptr, *c = nullptr, *x = nullptr;
    Boolean* integers = nullptr;
    Xel_IP_Options options;
    ErrorRecord fail{};

    IntegerProblem()
    {
        // The defaults come first, as this call would otherwise overwrite the two settings below.
        h02xxc(&options);
        options.list = FALSE;
        options.output_level = Xel_NoOutput;
    }
    ~IntegerProblem()
    {
        // A test may have released the arrays already. Their pointers are null by then, so the
        // second release has nothing to free.
        release();
        h02xzc(&options, "all", nullptr);
    }
    void read(const TemporaryFile& input, bool minimize)
    {
        h02buc(input.name(), minimize, &n, &m, &a, &bl, &bu, &integers, &c, &x, &options, &fail);
    }
    void release() { h02bvc(&a, &bl, &bu, &integers, &c, &x); }
};
// Options that are quiet by default and free what the reader puts in them. They have to outlive
// the solver calls that use the names, whereas the problem's own arrays may go earlier.
struct Options : Xel_Optim_Options {
    Options()
    {
        e04xxc(this);
        list = FALSE;
        output_level = Xel_NoOutput;
    }
    ~Options() { e04xzc(this, "all", nullptr); }
};

// Copies a plain array into a vector, so that a failed comparison prints the elements.
template <class T>
std::vector<T> array(const T* first, Integer count)
{
    return {first, first + count};
}

TEST(MpsReader, ReadsASparseProblem)
{
    // Held for the whole test, so that 1.5 is read with its point under a locale that writes a
    // comma.
    const xel::test::DecimalComma locale;
    Options options;
    const SparseProblem p(sample, options);
    ASSERT_EQ(p.fail.code, XE_NOERROR) << p.fail.message;
    EXPECT_EQ(array(p.a, p.nnz), (Vector{1.5, 2, 1, -2, 10, 3, 1}));  // a zero is no element
    // Row numbers count from 1, with the objective COST as row 1, while the column starts in ka
    // count from 0.
    EXPECT_EQ(array(p.ha, p.nnz), (std::vector<Integer>{1, 2, 4, 1, 3, 4, 5}));
    EXPECT_EQ(array(p.ka, p.n + 1), (std::vector<Integer>{0, 3, 5, 6, 7}));
    EXPECT_EQ(p.iobj, 1);
    // Columns come first, then rows. LEAST is at least 1 with range 2, hence [1, 3]; MOST is at
    // most 8 with range 5, hence [3, 8]. The free rows COST and R&D have no bounds, so the 7 given
    // for COST doesn't show.
    EXPECT_EQ(array(p.bl, p.n + p.m), (Vector{0, 0, -none, -3, -none, 1, 3, 2, -none}));
    EXPECT_EQ(array(p.bu, p.n + p.m), (Vector{10, 1, none, -1, none, 3, 8, 4, none}));
    // Each starting value is the point between its bounds that is nearest to zero: -1 for W in
    // [-3, -1], 3 for MOST in [3, 8].
    EXPECT_EQ(array(p.xs, p.n + p.m), (Vector{0, 0, 0, -1, 0, 1, 3, 2, 0}));
    // Names are padded with blanks to eight characters and follow the order of the bounds, so
    // index 5 is the second row after four columns.
    EXPECT_STREQ(options.crnames[3], "W       ");
    EXPECT_STREQ(options.crnames[5], "LEAST   ");
    // The options had no names before, so these are the reader's own choices, written back.
    EXPECT_STREQ(options.prob_name, "SAMPLE  ");
    EXPECT_STREQ(options.rhs_name, "LIMITS  ");
}

TEST(MpsReader, ReadsOneProblemAfterTheOtherFromAnOpenFile)
{
    // Two copies in one stream: the first read has to stop right after its ENDATA for the second
    // to find its problem.
    const TemporaryFile input(sample + sample);
    std::FILE* const file = std::fopen(input.name(), "r");
    MPS_options options{};
    // The braces leave zeros, and a default upper bound of 0 would hold the columns without bounds
    // of their own at or below zero.
    options.infinity = options.col_up_default = 1e20;
    options.mip = TRUE;
    options.output_level = Xel_NoOutput;
    Xel_OutFile output{};
    for (const Boolean sparse : {TRUE, FALSE}) {
        options.sparse = sparse;
        Xel_MIP_Problem p;
        h02zxx(&p);
        ErrorRecord fail;
        h02buz(file, &options, "reader", &p, &output, &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_EQ(p.n, 4);
        // The sparse form keeps the objective among the rows; the dense form takes it out.
        EXPECT_EQ(p.m, sparse ? 5 : 4);
        // Integer columns are listed by number from 0, so Y is 1.
        EXPECT_EQ(array(p.ivar, p.nint), (std::vector<Integer>{1}));
        // The same first four places hold elements by columns in the sparse form, and the row
        // LEAST in the dense form.
        EXPECT_EQ(array(p.a, 4), sparse ? (Vector{1.5, 2, 1, -2}) : (Vector{2, 0, 0, 0}));
        EXPECT_EQ(p.iobj, 1);
        EXPECT_STREQ(p.names[p.n + p.m - 1], "R&D     ");
        EXPECT_STREQ(p.range_name, "SPANS   ");
        // A single member can be freed by its name, and the others stay. An unknown name is an
        // error, and a null error record is accepted.
        h02zxy(&p, "a", &fail);
        EXPECT_EQ(p.a, nullptr);
        EXPECT_NE(p.names, nullptr);
        h02zxy(&p, "matrix", &fail);
        EXPECT_EQ(fail.code, XE_STR_UNKNOWN);
        h02zxy(&p, "all", nullptr);
        EXPECT_EQ(p.names, nullptr);
    }
    Xel_MIP_Problem none;
    h02zxx(&none);
    ErrorRecord fail;
    // Both problems have been read, so the third call meets the end of the file and must leave the
    // record without arrays.
    h02buz(file, &options, "reader", &none, &output, &fail);
    EXPECT_EQ(fail.code, XE_MPS_PROB_NOT_FOUND);
    EXPECT_EQ(none.a, nullptr);
    std::fclose(file);
}

TEST(MpsReader, RecordsGetArraysForTheirSizes)
{
    Xel_MIP_Problem p;
    h02zxx(&p);
    Integer status = 0;
    // The sizes have to be set before the arrays can be requested.
    EXPECT_FALSE(h02bux(FALSE, FALSE, &p, &status));  // it has no sizes
    EXPECT_EQ(status, XE_INTERNAL_ERROR);
    p.n = 2;
    p.m = 1;
    p.nint = 0;
    ASSERT_TRUE(h02bux(FALSE, TRUE, &p, &status));
    // Writing to the full extent of the arrays lets a memory checker notice one that is too short.
    // The row lengths tdh and tda come from the allocation, not from this test.
    std::fill_n(p.h, p.n * p.tdh, 1.0);
    std::fill_n(p.a, p.m * p.tda, 1.0);
    // One name for each of the two columns and the row, with eight characters and the terminating
    // null.
    for (Integer k = 0; k < 3; ++k) std::strcpy(p.names[k], "12345678");
    EXPECT_EQ(p.ivar, nullptr);
    ErrorRecord fail;
    // Reports the given code and frees the arrays of the record as well.
    h02buy(XE_ALLOC_FAIL, &p, "reader", &fail);
    EXPECT_EQ(fail.code, XE_ALLOC_FAIL);
    EXPECT_EQ(p.h, nullptr);
}

TEST(MpsReader, ReadsADenseIntegerProblem)
{
    const TemporaryFile input(sample);
    IntegerProblem p;
    for (const bool minimize : {true, false}) {  // the names of the first call are replaced by those of the second
        p.read(input, minimize);
        ASSERT_EQ(p.fail.code, XE_NOERROR) << p.fail.message;
        // Stored by rows, without COST: LEAST, MOST, SUM, then R&D, which stays as an ordinary row
        // without bounds.
        EXPECT_EQ(array(p.a, p.n * p.m), (Vector{2, 0, 0, 0, 0, 10, 0, 0, 1, 0, 3, 0, 0, 0, 0, 1}));
        // The objective is returned for minimisation, so its signs are reversed when the file is
        // to be maximised.
        EXPECT_EQ(array(p.c, p.n), minimize ? (Vector{1.5, -2, 0, 0}) : (Vector{-1.5, 2, 0, 0}));
        EXPECT_EQ(array(p.bl, p.n + p.m), (Vector{0, 0, -none, -3, 1, 3, 2, -none}));
        EXPECT_EQ(array(p.bu, p.n + p.m), (Vector{10, 1, none, -1, 3, 8, 4, none}));
        EXPECT_EQ(array(p.x, p.n), (Vector{0, 0, 0, -1}));
        EXPECT_EQ(array(p.integers, p.n), (std::vector<Boolean>{FALSE, TRUE, FALSE, FALSE}));
        EXPECT_EQ(p.options.nint, 1);
        // The name at index 4 is LEAST here, as COST is no longer among the rows.
        EXPECT_STREQ(p.options.crnames[4], "LEAST   ");
        // The next read stores new pointers in the same members, so the old arrays have to go
        // first.
        p.release();
        EXPECT_EQ(p.a, nullptr);
    }
}

TEST(MpsReader, SolversLeaveNamesOutThatAreTooFew)
{
    // One column and one row give fewer names than the solvers below need for their three columns.
    const std::string small = lines({"NAME          SMALL", "ROWS", " N  COST", "COLUMNS",
                                     "    X         COST                 1", "RHS", "ENDATA"});
    constexpr Integer n = 3, ha[] = {1}, ka[] = {0, 1, 1, 1};
    constexpr double a[] = {1}, low[n + 1] = {}, up[n + 1] = {1, 1, 1, 1};
    double x[n + 1] = {}, sinf, f;
    Integer ninf;
    ErrorRecord fail;
    // Runs a solver and checks its printed list of options. The error record is cleared first
    // because the calls share it.
    const auto expect_no_names = [&](auto solve) {
        fail = {};
        testing::internal::CaptureStdout();
        solve();
        const std::string text = testing::internal::GetCapturedStdout();
        EXPECT_NE(text.find("not supplied"), std::string::npos) << text;  // in the line for names
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    };
    Options linear, nonlinear;
    for (Options* const options : {&linear, &nonlinear}) {
        // The problem is gone at the end of the statement, but its names remain in the options,
        // which is what the solvers get to see.
        ASSERT_EQ(SparseProblem(small, *options).fail.code, XE_NOERROR);
        // Turned on after the read, so that the captured text comes from the solver.
        options->list = TRUE;
    }
    expect_no_names(
        [&] { e04nkc(n, 1, 1, 0, 0, nullptr, a, ha, ka, low, up, x, &ninf, &sinf, &f, &linear, nullptr, &fail); });
    expect_no_names([&] {
        e04ugc(nullptr, nullptr, n, 1, 0, 0, 0, 0, 1, a, ha, ka, low, up, x, &ninf, &sinf, &f, nullptr, &nonlinear,
               &fail);
    });

    IntegerProblem integer;
    integer.read(TemporaryFile(small), true);
    ASSERT_EQ(integer.fail.code, XE_NOERROR) << integer.fail.message;
    const Boolean all[n] = {TRUE, TRUE, TRUE};
    integer.options.list = TRUE;
    expect_no_names([&] {
        h02bbc(n, 0, nullptr, n, low, up, all, up, nullptr, n, nullptr, x, &f, &integer.options, nullptr, &fail);
    });
}

TEST(MpsReader, ChoosesAmongProblemsAndSets)
{
    Options options;
    // The names are given without padding; the reader must still match them with the padded fields
    // of the file.
    for (auto [member, name] : {std::pair{options.prob_name, "SAMPLE"},
                                {options.obj_name, "R&D"},
                                {options.rhs_name, "P/Q,R"},
                                {options.bnd_name, "ELSE"}})
        std::strcpy(member, name);
    // The first 13 characters are the comment and the empty line. FIRST has no columns, which
    // would be an error if it were read as the chosen problem instead of being passed over.
    const SparseProblem p(lines({"NAME          FIRST", "ROWS", " N  C", "ENDATA"}) + sample.substr(13), options);
    ASSERT_EQ(p.fail.code, XE_NOERROR) << p.fail.message;
    EXPECT_EQ(p.iobj, 5);
    // The second row is LEAST, whose right-hand side is 99 in P/Q,R and 1 in LIMITS.
    EXPECT_EQ(p.bl[p.n + 1], 99);
    EXPECT_EQ(p.bu[3], 1);
    std::strcpy(options.prob_name, "THIRD");
    EXPECT_EQ(SparseProblem(sample, options).fail.code, XE_MPS_PROB_NOT_FOUND);
    // The problem has to be found again, or the missing range set would never be looked for.
    std::strcpy(options.prob_name, "SAMPLE");
    std::strcpy(options.range_name, "NONE");
    EXPECT_EQ(SparseProblem(sample, options).fail.code, XE_MPS_RHS_RANGE_BND_NOT_FOUND);
}

// The names that the first call chose are in the record, whatever characters the file has in them.
TEST(MpsReader, ReadsTheSameFileTwice)
{
    std::string text = sample;
    // The replacements have six characters like the names they replace, so the later fields keep
    // their columns. The leading blank is part of the new name.
    text.replace(text.find("SAMPLE"), 6, " A_B/&");
    for (std::size_t k = 0; (k = text.find("LIMITS", k)) != std::string::npos;) text.replace(k, 6, "LIM*,/");
    Options options;
    ASSERT_EQ(SparseProblem(text, options).fail.code, XE_NOERROR);
    EXPECT_STREQ(options.prob_name, " A_B/&  ");
    // The options now hold the names written by the first call, and the second call must accept
    // them as its selection.
    EXPECT_EQ(SparseProblem(text, options).fail.code, XE_NOERROR);

    Options fresh;
    // A name set by the caller is checked more strictly: the underscore that was accepted above
    // gets XE_BAD_PARAM here, with the option named in the message.
    std::strcpy(fresh.prob_name, "A_B");
    const SparseProblem refused(text, fresh);
    EXPECT_EQ(refused.fail.code, XE_BAD_PARAM);
    EXPECT_NE(std::strstr(refused.fail.message, "options.prob_name"), nullptr);
}

TEST(MpsReader, RefusesNaNs)
{
    // Pointers to members let one loop put the NaN in each of the three settings in turn.
    for (double Xel_Optim_Options::*const member :
         {&Xel_Optim_Options::infinity, &Xel_Optim_Options::col_lo_default, &Xel_Optim_Options::col_up_default}) {
        Options options;
        options.*member = std::nan("");
        EXPECT_NE(SparseProblem(sample, options).fail.code, XE_NOERROR);
        // The same options must work once the value is a number, so the refusal leaves nothing
        // behind that spoils a later read.
        options.*member = 1e20;
        EXPECT_EQ(SparseProblem(sample, options).fail.code, XE_NOERROR);
    }
}

TEST(MpsReader, TellsEachFaultWithItsLine)
{
    const struct {
        Integer code;
        int line;
        const char* text;  // what takes the place of that line
    } cases[] = {
        {XE_MPS_ILLEGAL_DATA_LINE, 4, " N  COST"},  // before any section for it
        {XE_MPS_ILLEGAL_DATA_LINE, 6, ""},
        {XE_MPS_ILLEGAL_DATA_LINE, 6, " G  LEAST       x"},
        {XE_MPS_ILLEGAL_NAME, 6, " G   LEAST"},
        {XE_MPS_ILLEGAL_NAME, 6, " G  LE#ST"},
        {XE_MPS_ILLEGAL_NAME, 6, " G  $LEAST"},  // a comment in the columns where its coefficients would stand
        {XE_MPS_INVALID_ROW_TYPE, 6, " X  LEAST"},
        {XE_MPS_REPEAT_ROW, 6, " G  COST"},
        {XE_MPS_INVALID_INDICATOR, 10, "columns"},
        {XE_MPS_INVALID_INDICATOR, 10, "RHS"},
        {XE_MPS_INVALID_INDICATOR, 10, "COLUMNS   x"},
        {XE_MPS_ILLEGAL_NUMBER, 11, "    X         COST             12 34"},
        {XE_MPS_ILLEGAL_NUMBER, 11, "    X         COST               1-5"},
        {XE_MPS_ILLEGAL_NUMBER, 11, "    X         COST               0x1"},
        {XE_MPS_ILLEGAL_NUMBER, 11, "    X         COST"},
        {XE_MPS_ILLEGAL_NUMBER, 11, "    X         COST               1.5   LEAST     -1.234567e-05"},
        {XE_MPS_ILLEGAL_DATA_LINE, 11, "    X         COST      -1.234567e-05"},
        {XE_MPS_ILLEGAL_DATA_LINE, 11, "    X"},
        {XE_MPS_UNKNOWN_ROWNAME, 11, "    X         PRICE                1"},
        {XE_MPS_SPLIT_COL, 16, "    X         MOST                 1"},
        {XE_MPS_INVALID_INTORG_INTEND, 15, "    MARK0002  'MARKER'                 'INTORG'"},
        {XE_MPS_INVALID_INTORG_INTEND, 15, "    MARK0002  'MARKERS                 'INTEND'"},
        {XE_MPS_ILLEGAL_SETNAME, 19, "              LEAST                1"},
        {XE_MPS_UNKNOWN_ROWNAME, 19, "    LIMITS    PRICE                1"},
        {XE_MPS_UNKNOWN_COLNAME, 26, " UP BOX       V                   10"},
        {XE_MPS_INVALID_BND_TYPE, 26, " XX BOX       X                   10"},
        {XE_MPS_INVALID_BND_VAL, 26, " UP BOX       X"},
        {XE_MPS_INVALID_BND_VAL, 26, " FR BOX       X                   10"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        std::size_t start = 0;
        for (int line = 1; line < c.line; ++line) start = sample.find('\n', start) + 1;
        std::string text = sample;
        // The line end stays, so the numbers of the following lines don't change.
        text.replace(start, text.find('\n', start) - start, c.text);
        Options options;
        const SparseProblem p(text, options);
        EXPECT_EQ(p.fail.code, c.code) << p.fail.message;
        EXPECT_TRUE(p.fail.says(("line " + std::to_string(c.line) + ":\n" + c.text).c_str())) << p.fail.message;
        // The hint is due when a line runs past column 61. Of these cases that is the one whose
        // second number ends in column 62.
        EXPECT_EQ(p.fail.says("Numbers end in column 61."), std::strlen(c.text) > 61) << p.fail.message;
        // The size is 0 rather than the initial -1, so the reader resets its results on failure
        // and hands out no arrays or names.
        EXPECT_EQ(p.n, 0);
        EXPECT_EQ(p.a, nullptr);
        EXPECT_EQ(options.crnames, nullptr);
    }
}

TEST(MpsReader, TellsWhatIsMissing)
{
    const std::string name = "NAME          EMPTY\n", rows = "ROWS\n N  C\n";
    // Each text lacks one thing more than its place in the order of sections allows; the last
    // shows that an empty RHS section is no fault.
    const struct {
        std::string text;
        Integer code;
    } cases[] = {
        {"", XE_MPS_PROB_NOT_FOUND},
        {name + "ROWS\nCOLUMNS\n", XE_MPS_NO_ROWS},
        {name + "ROWS\n E  C\nCOLUMNS\n", XE_MPS_NO_OBJ},
        {name + rows + "COLUMNS\nRHS\n", XE_MPS_NO_COLS},
        {head + columns + rest, XE_MPS_ENDATA_NOT_FOUND},
        {head + columns + "RHS\nENDATA", XE_NOERROR},  // the end of the file ends the line
    };
    for (const auto& c : cases) {
        Options options;
        EXPECT_EQ(SparseProblem(c.text, options).fail.code, c.code);
    }
}

TEST(MpsReader, ListsTheFileAndWhatItFound)
{
    Options options;
    options.output_level = Xel_MPS_List;
    // Capturing has to start before the problem is constructed, since the constructor does the
    // reading and printing.
    testing::internal::CaptureStdout();
    const SparseProblem p(sample, options);
    const std::string text = testing::internal::GetCapturedStdout();
    // The listing repeats the file character for character after one line end.
    EXPECT_EQ(text.substr(0, sample.size() + 1), "\n" + sample);
    // The blanks at the ends of the lines belong to the names padded to eight characters, so an
    // editor that strips them makes this comparison fail.
    EXPECT_EQ(text.substr(sample.size() + 1), R"(

The MPS file has successfully been read.
Number of lines read:        32
Number of columns:            4  (of which 1 are integers)
Number of rows:               5  (including objective row)

MPS Names Selected:
Problem   SAMPLE  
Objective COST      RHS       LIMITS  
RANGES    SPANS     BOUNDS    BOX     

MPS data successfully assigned to problem data.
)");
}

}  // namespace
