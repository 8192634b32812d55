// Option files: their syntax, what each solver accepts from them, and the reports of their faults.
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/temporary_file.hpp"
#include "xel/h02.h"
#include "xel/internal/e04.h"
#include "xel/internal/h02.h"

using xel::test::ErrorRecord;
using xel::test::TemporaryFile;

namespace {

// All reports of one reading, since the record keeps only the last one.
std::vector<std::string> reports;
// An error record takes a plain function as its handler, which is why the reports are collected in
// a variable outside of it. Calls without an error are passed over.
void note(char* message, Integer code, char*)
{
    if (code != XE_NOERROR) reports.push_back(message);
}

// The options survive from one reading to the next as long as the same object is used. A test that
// needs unset options makes a new one.
struct Reading {
    Xel_Optim_Options options;
    ErrorRecord fail;
    std::string listing;

    Reading() { e04xxc(&options); }

    // The statements of a block for this solver.
    Reading& read(const char* solver, const std::string& statements)
    {
        return file(solver, "begin " + std::string(solver) + "\n" + statements + "\nend\n");
    }
    Reading& file(const char* solver, const std::string& text)
    {
        const TemporaryFile input(text), output;
        // The list is shared by all readings and would otherwise still hold the faults of the last
        // one.
        reports.clear();
        fail.handler = note;
        e04xyc(solver, input.name(), &options, TRUE, output.name(), &fail);
        listing = output.text();
        // The listing starts after the blank line that follows the header with the name of the
        // file. Since that name changes from run to run, the header is cut off. Text without a
        // header is kept whole.
        const std::size_t header = listing.find("Option file: ");
        listing = header == listing.npos ? listing : listing.substr(listing.find("\n\n", header) + 2);
        return *this;
    }
};

using Reports = std::vector<std::string>;

}  // namespace

TEST(OptionFile, SetsWhatItsBlockSays)
{
    Reading r;
    // A value set by hand, which a file that doesn't mention the option must not touch.
    r.options.fcheck = 7;
    // Comments nest, so the first one ends at the second closing mark, and the begin inside it
    // doesn't count. Words outside a block are skipped, as max_iter = 3 shows. Inside, case
    // doesn't matter for names and listed constants, a line may break between a name and its
    // value, and equals signs may be missing or doubled. The text for outfile keeps its case. Only
    // the first block of the solver is read, so ftol = 0.25 at the end has no effect.
    r.file("XEL_OPT_LP",
           "junk /* begin e04mfc /* nested */ ftol = 0.5 */ END max_iter = 3\n"
           "Begin\n xel_opt_LP max_iter/* = */==250 Optim_Tol=1e-8\n"
           "print_level\n\n xel_soln_iter outfile Results.TXT list false prob XEL_FP\n"
           "end ftol = 0.5\n"
           "begin e04mfc ftol = 0.25");
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_EQ(r.listing,
              "max_iter set to 250\n"
              "optim_tol set to 1.00e-08\n"
              "print_level set to Xel_Soln_Iter\n"
              "outfile set to Results.TXT\n"
              "list set to FALSE\n"
              "prob set to Xel_FP\n");
    EXPECT_EQ(r.options.max_iter, 250);
    EXPECT_EQ(r.options.print_level, Xel_Soln_Iter);
    EXPECT_STREQ(r.options.outfile, "Results.TXT");
    // The solver was called by its long name, and the record gets the short one.
    EXPECT_STREQ(r.options.name, "e04mfc");
    // The unset mark for numbers is -11111, which e04xxc puts in place.
    EXPECT_EQ(r.options.ftol, -11111.0) << "outside its block";
    EXPECT_EQ(r.options.fcheck, 7) << "not in the file";
}

TEST(OptionFile, ReadsWholeNumbersHoweverTheyAreWritten)
{
    // The number at the front of a word counts and the rest is dropped, so 12abc gives 12.
    // Fractions are cut and not rounded: 1.5 gives 1 and 0.5 gives 0.
    const std::pair<const char*, Integer> cases[] = {{"1e3", 1000}, {"20.0", 20}, {"7;", 7},      {"12abc", 12},
                                                     {"1.5", 1},    {"0.5", 0},   {"5/* 6 */", 5}};
    for (const auto& [word, number] : cases) {
        Reading r;
        r.read("e04mfc", std::string("max_iter ") + word);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_EQ(r.options.max_iter, number) << word;
    }
}

TEST(OptionFile, TellsEachFaultWithItsLineAndReadsOn)
{
    // The long word is far beyond the 79 characters that a report repeats. Slashes without a star
    // open no comment, however many there are, so that text gives no report.
    const std::string long_word(300, 'x'), many_comments(200000, '/');
    std::string nested;
    // Comments opened 100000 deep would exhaust the stack of a reader that calls itself for each
    // level.
    for (int i = 0; i < 100000; ++i) nested += "/*";
    struct Case {
        // Each report must contain the piece at its place in the list, so number and order count
        // as well as the words.
        std::string text;
        Reports reports;
    };
    // In these cases a line gives no more than one report. After abc is refused for max_iter, the
    // bad x for fcheck on the same line is not mentioned, but the y on the next line is. The word
    // end is not taken for a missing value, and a comment that never closes is reported with the
    // line where it opened. A whole number needs a digit in front: .5 is refused, though 0.5
    // passes in the test above.
    const Case cases[] = {
        {"begin e04nfc ftol = 0.1 end\nbegin e04mfc end", {"The Begin statement occuring"}},
        {"begin e04mfc\nMax_Itre 5 6\n7 end",
         {"(line 2)\n  'Max_Itre' is not a permitted structure\n  member or option for e04mfc.",
          "(line 3)\n  '7' is not a valid name"}},
        {"begin e04mfc\nAx 5\nstate 1 lambda 2 end", {"(line 2)\n  Ax cannot be assigned", "(line 3)\n  state cannot"}},
        {"begin e04mfc\nmax_iter abc fcheck = x\nfcheck = y end",
         {"(line 2)\n  value 'abc' given to max_iter is not\n  of the correct type",
          "(line 3)\n  value 'y' given to fcheck"}},
        {"begin e04mfc list yes end", {"value 'yes' given to list"}},
        {"begin e04mfc max_iter = 5000000000 ftol 0.1 end", {"value '5000000000' given to max_iter"}},
        {"begin e04mfc max_iter = .5 end", {"value '.5' given to max_iter"}},
        {"begin e04mfc inf_bound = 1e999 end", {"value '1e999'"}},
        {"begin e04mfc inf_bound = 1d25\nmax_iter 1,000,000 end", {"value '1d25'", "value '1,000,000'"}},
        {"begin e04mfc max_iter\n end", {"(line 2)\n  no value found for option max_iter."}},
        {"begin e04mfc max_iter\n\n", {"(line 2)\n  no value found for option max_iter."}},
        {"begin e04mfc\n\nmax_iter = 5/* never\nclosed\n", {"Unbalanced comment starting on line 3 found"}},
        {nested, {"Unbalanced comment starting on line 1 found"}},
        {"begin e04mfc " + long_word + " = 5 end", {"(line 1)\n  '" + std::string(79, 'x') + "' is not a permitted"}},
        {"begin e04mfc outfile = " + long_word + " end", {"value '" + std::string(79, 'x') + "' given to outfile"}},
        {many_comments, {}},
        {"", {}},
    };
    for (const Case& c : cases) {
        Reading r;
        r.file("e04mfc", c.text);
        // The loop below uses the index of a report for the expected ones too, so their numbers
        // must agree first.
        ASSERT_EQ(reports.size(), c.reports.size()) << c.text.substr(0, 80) << "\n" << r.fail.message;
        for (std::size_t i = 0; i < reports.size(); ++i)
            EXPECT_NE(reports[i].find(c.reports[i]), std::string::npos) << reports[i];
        EXPECT_EQ(r.fail.code == XE_NOERROR, c.reports.empty());
    }
    // Two refused values don't keep the reader from a good one later on the same line. The refused
    // ones are left unset, the number as -11111 and the text as an empty string.
    Reading r;
    r.file("e04mfc", "begin e04mfc max_iter = 5000000000 outfile " + long_word + " fcheck 6 end");
    EXPECT_EQ(r.options.max_iter, -11111);
    EXPECT_STREQ(r.options.outfile, "");
    EXPECT_EQ(r.options.fcheck, 6);
}

TEST(OptionFile, FilesAndNamesThatDontSuitAreRefused)
{
    Xel_Optim_Options options;
    e04xxc(&options);
    // Neither the unset mark nor a value from the file, so it shows whether a call has reset the
    // record.
    options.init1 = 0;
    const TemporaryFile file("begin e04mfc max_iter = 5 end");
    // One record serves all calls, so each call has to replace the code that the one before left
    // in it.
    ErrorRecord fail;
    const std::string long_name(1000, 'n');
    e04xyc("e04MFX", file.name(), &options, FALSE, "stdin", &fail);
    EXPECT_TRUE(fail.code == XE_NOT_FUN_NAME && fail.says("e04MFX")) << fail.message;
    e04xyc(long_name.c_str(), file.name(), &options, FALSE, "", &fail);
    EXPECT_EQ(fail.code, XE_NOT_FUN_NAME);
    EXPECT_EQ(options.init1, 0) << "the record is left alone";
    // The listing cannot be written to standard input. Further down the same name passes, because
    // no listing is asked for there.
    e04xyc("e04mfc", file.name(), &options, TRUE, "stdin", &fail);
    EXPECT_EQ(fail.code, XE_NOT_APPEND_FILE);
    e04xyc("e04mfc", file.name(), &options, TRUE, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << "goes to standard output";
    e04xyc("e04mfc", "/no/such/file", &options, FALSE, "", &fail);
    EXPECT_EQ(fail.code, XE_NOT_READ_FILE);
    // On some systems a folder can be opened like a file and fails only when it is read, so
    // opening it proves nothing.
    e04xyc("e04mfc", "/", &options, FALSE, "", &fail);
    EXPECT_EQ(fail.code, XE_NOT_READ_FILE) << "a folder";
    e04xyc("e04mfc", file.name(), &options, FALSE, "stdin", &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The 0 from the beginning is gone: a call that accepts the solver's name resets the record
    // before it fills in the values.
    EXPECT_EQ(options.init1, -11111);
    EXPECT_EQ(options.max_iter, 5);
}

// What the listing says to a statement, or the end of the report.
TEST(OptionFile, EachSolverHasItsRanges)
{
    // For accepted statements the outcome is the whole listing, for refused ones a piece of the
    // last message.
    struct Case {
        const char *solver, *statements, *outcome;
    };
    // The ranges differ from solver to solver: rank_tol 0 suits e04nfc but not e04ncc. Where one
    // option limits another, the order of the statements decides. In e04ucc an f_prec of 1e-10
    // makes a later optim_tol of 1e-12 an error, but resets an earlier one to 1e-08. The check
    // options are refused in either order when stop is below start. A max_iter of -11111 equals
    // the unset mark and is accepted without a line in the listing. Values for e04ugc are listed
    // as written, even -5.
    const Case cases[] = {
        // dense linear and quadratic programs, linear least squares
        {"e04mfc", "prob xel_qp1", "Enum value Xel_QP1 given to prob is\n  not valid for this function."},
        {"e04nfc", "prob xel_qp1", "prob set to Xel_QP1\n"},
        {"e04nfc", "prob xel_ls1", "Enum value Xel_LS1 given to prob"},
        {"e04ncc", "prob xel_ls1", "prob set to Xel_LS1\n"},
        {"e04nfc", "rank_tol 0", "rank_tol set to 0.00e+00\n"},
        {"e04ncc", "rank_tol 0", "Value 0 given to rank_tol is not valid.\n  Correct range is 0 < rank_tol < 1."},
        {"e04mfc", "ftol nan", "Correct range is 0 < ftol < 1."},
        {"e04mfc", "optim_tol 1e-17", "Correct range is optim_tol >= 1.11131e-16."},
        {"e04mfc", "reset_ftol 10000000",
         "Value 10000000 given to reset_ftol is not valid.\n  Correct range is 0 < reset_ftol < 10000000."},
        {"e04nfc", "hrows -1", "Correct range is n >= hrows >= 0."},
        {"e04ncc", "hrows 5", "'hrows' is not a permitted structure\n  member or option for e04ncc."},
        {"e04mfc", "start xel_hot", "Enum value Xel_Hot given to start"},
        {"e04mfc", "outfile stdin", "Value stdin given to outfile not valid."},
        {"e04mfc", "outfile STDIN", "outfile set to STDIN\n"},
        {"e04mfc", "max_iter -11111", ""},
        // sparse ones
        {"e04nkc", "crash xel_crashthreetimes", "Enum value Xel_CrashThreeTimes given to crash"},
        {"e04nkc", "crash_tol 0 lu_factor_tol 1 nsb 0",
         "crash_tol set to 0.00e+00\nlu_factor_tol set to 1.00e+00\nnsb set to 0\n"},
        {"e04nkc", "lu_factor_tol 0.5", "Correct range is lu_factor_tol >= 1."},
        {"e04nkc", "max_sb 0", "Correct range is max_sb > 0."},
        {"e04nkc", "reset_ftol 0", "Correct range is 0 < reset_ftol <  10000000."},
        {"e04nkc", "prob_name Abc_*12 minimize false", "prob_name set to Abc_*12\nminimize set to FALSE\n"},
        {"e04nkc", "prob_name NineChars", "value 'NineChars' given to prob_name"},
        {"e04nkc", "crnames x", "crnames cannot be assigned"},
        {"e04nkc", "sparse_lim1 5", "'sparse_lim1' is not a permitted"},
        {"e04ugc", "Major_Iter_Lim = -5 start xel_hot\nOutFile a:b",
         "Major_Iter_Lim = -5\nstart = xel_hot\nOutFile = a:b\n"},
        {"e04ugc", "print_fun x", "'print_fun' is not a permitted"},
        // dense nonlinear ones
        {"e04ucc", "optim_tol 1e-14", "optim_tol set to 1.00e-14\n"},
        {"e04ucc", "optim_tol 1e-15", "Correct range is 4.37775e-15 <= optim_tol < 1."},
        {"e04ucc", "optim_tol 1e-12 f_prec 1e-10",
         "optim_tol set to 1.00e-12\nf_prec set to 1.00e-10\n"
         "The value of optim_tol has been reset from 1.00e-12 to 1.00e-08\n"
         "because the valid range for optim_tol is: f_prec <= optim_tol < 1.0.\n"},
        {"e04ucc", "f_prec 1e-10 optim_tol 1e-12", "Correct range is 1e-10 <= optim_tol < 1."},
        {"e04ucc", "obj_check_start 5 obj_check_stop 3",
         "Value given to obj_check_stop, 3, is less than value given\n  to obj_check_start, 5."},
        {"e04ucc", "obj_check_stop 3 obj_check_start 5",
         "obj_check_stop, 3, is less than value given\n  to obj_check_start, 5."},
        {"e04ucc", "con_check_stop 0", "Value 0 given to con_check_stop is less than 1."},
        {"e04ucc", "n 0", "Value 0 given to n is not valid.\n  Correct range is n > 0."},
        {"e04ucc", "minor_print_level xel_soln", "value 'xel_soln' given to minor_print_level"},
        {"e04ucc", "h 1", "h cannot be assigned"},
        {"e04ucc", "r 1", "'r' is not a permitted"},
        {"e04ucc", "h_unit_init true", "'h_unit_init' is not a permitted"},
        {"e04unc", "h_unit_init true h_reset_freq 3", "h_unit_init set to TRUE\nh_reset_freq set to 3\n"},
        {"e04xac", "print_deriv xel_d_sum", "Enum value Xel_D_Sum given to print_deriv"},
        {"e04xac", "f_prec 1e-300", "f_prec set to 1.00e-300\n"},
        {"e04xac", "f_prec_used 1", "'f_prec_used' is not a permitted"},
        // unconstrained and bound-constrained ones
        {"e04ccc", "optim_tol 5 max_iter 0", "optim_tol set to 5.00e+00\nmax_iter set to 0\n"},
        {"e04ccc", "optim_tol 1e-30",
         "Value 1e-30 given to options.optim_tol is not valid.\n  Correct range is optim_tol >=  1.11131e-16."},
        {"e04dgc", "print_level xel_soln_iter_full", "Enum value Xel_Soln_Iter_Full"},
        {"e04fcc", "step_max 1e-9", "Correct range is step_max >= 1.05419e-08."},
        {"e04gbc", "step_max 1e-9 minlin xel_lin_noderiv", "step_max set to 1.00e-09\nminlin set to Xel_Lin_NoDeriv\n"},
        {"e04fcc", "minlin xel_lin_deriv", "'minlin' is not a permitted"},
        {"e04fcc", "step_max 1e-5 optim_tol 1e-4",
         "step_max set to 1.00e-05\noptim_tol set to 1.00e-04\n"
         "The value of step_max has been reset from 1.00e-05 to 1.00e-04\n"
         "because the valid range for step_max is: optim_tol <= step_max.\n"},
        {"e04kbc", "optim_tol 1e-6 step_max 1e-7", "Correct range is step_max >= 1e-06."},
        {"e04jbc", "init_state xel_init_f_g_h", "init_state set to Xel_Init_F_G_H\n"},
        {"e04jbc", "delta 1", "delta cannot be assigned"},
        {"e04lbc", "delta 1", "'delta' is not a permitted"},
        // problems from files
        {"e04mzc", "col_up_default 1 col_lo_default 5",
         "Value 5 given to col_lo_default is not valid.\n  The parameter col_lo_default must satisfy col_lo_default <= "
         "col_up_default."},
        {"e04mzc", "obj_name R&D rhs_name=a,b/c/* whole */", "obj_name set to R&D\nrhs_name set to a,b/c\n"},
        {"e04mzc", "prob_name a*b", "Value a*b given to prob_name not valid."},
        {"e04mzc", "est_density 0",
         "Value 0 given to options.est_density is not valid.\n  Correct range is est_density >  0."},
        {"e04mzc", "infinity 5", "'infinity' is not a permitted"},
    };
    for (const Case& c : cases) {
        // A new record for each case, since values left by an earlier one would shift the ranges
        // that depend on them.
        Reading r;
        r.read(c.solver, c.statements);
        const bool accepted = r.fail.code == XE_NOERROR;
        const std::string said = accepted ? r.listing : r.fail.message;
        // Comparing the whole listing also catches a reset that nobody expected, or one that is
        // not announced.
        EXPECT_TRUE(accepted ? said == c.outcome : said.find(c.outcome) != said.npos) << c.solver << ": " << said;
    }
}

TEST(OptionFile, ARefusedValueLeavesTheOptionUnset)
{
    Reading r;
    // A value from before the reading. The refused xel_hot must not bring it back, but has to
    // leave the option unset.
    r.options.start = Xel_Warm;
    r.read("e04mfc", "start xel_hot ftol 2 outfile stdin");
    EXPECT_EQ(r.options.start, Xel_StartNotSet);
    EXPECT_EQ(r.options.ftol, -11111.0);
    EXPECT_STREQ(r.options.outfile, "");
    // The exception: 5 is above the upper default of 1 and is reported, yet it stays in the
    // record.
    r.read("e04mzc", "col_up_default 1 col_lo_default 5");
    EXPECT_EQ(r.options.col_lo_default, 5) << "the reader of the problem settles the pair";
}

TEST(OptionFile, DataMayFollowInStandardInput)
{
    const TemporaryFile input("begin e04mfc\n  max_iter 5\nend  of options\n1 2 3\n");
    // From here on the standard input of the whole test program comes from this file, and it is
    // not set back.
    ASSERT_NE(std::freopen(input.name(), "r", stdin), nullptr);
    Xel_Optim_Options options;
    e04xxc(&options);
    ErrorRecord fail;
    e04xyc("e04mfc", "stdin", &options, FALSE, "", &fail);
    EXPECT_EQ(options.max_iter, 5);
    char line[20];
    // The reader has to take the rest of the line after end, here the words "of options", and
    // nothing more. Had it read ahead, the line of data would be lost to the program.
    EXPECT_STREQ(std::fgets(line, sizeof line, stdin), "1 2 3\n");
}

TEST(OptionFile, IntegerProgrammingHasItsOwnRecord)
{
    // Each fault stands on a line of its own, so each gets its report. The two print levels fail
    // in different ways: the first is a known constant that doesn't suit this function, the second
    // is no known constant.
    const TemporaryFile file("begin XEL_IP_BB max_nodes all_nodes int_obj_bound = -1e30 nodsel xel_deep_search end"),
        faults(
            "begin h02bbc\nmax_nodes 0\nint_tol 0\nprint_level xel_soln_iter_full\n"
            "print_level xel_iter_long\npriority 1\nforce_end true end"),
        listing;
    Xel_IP_Options options;
    h02xxc(&options);
    ErrorRecord fail;
    fail.handler = note;
    h02xyc("h02bbc", file.name(), &options, TRUE, listing.name(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // The word all_nodes stands for the constant, and the listing shows its name instead of a
    // number.
    EXPECT_EQ(options.max_nodes, ALL_NODES);
    EXPECT_NE(listing.text().find("max_nodes set to ALL_NODES\nint_obj_bound set to -1.00e+30\n"
                                  "nodsel set to Xel_Deep_Search\n"),
              std::string::npos)
        << listing.text();

    // The second reading uses the same record, where max_nodes still holds ALL_NODES. The refused
    // 0 must replace it by the unset mark, as the check after the loop shows.
    reports.clear();
    h02xyc("xel_ip_bb", faults.name(), &options, FALSE, "", &fail);
    const char* const expected[] = {"Correct range is max_nodes == ALL_NODES or max_nodes >= 1.",
                                    "Correct range is 0 < int_tol < 1.",
                                    "Enum value Xel_Soln_Iter_Full given to print_level",
                                    "value 'xel_iter_long' given to print_level",
                                    "priority cannot be assigned",
                                    "'force_end' is not a permitted"};
    ASSERT_EQ(reports.size(), std::size(expected));
    for (std::size_t i = 0; i < reports.size(); ++i)
        EXPECT_NE(reports[i].find(expected[i]), std::string::npos) << reports[i];
    EXPECT_EQ(options.max_nodes, -11111);

    // Each function's workers know its own options.
    Integer option;
    // A worker that knows the option refuses the 0 and puts the unset mark in its place, while one
    // that doesn't leaves the 0 alone. The number comes from the variable above, so the matching
    // call for the name must come right before.
    const auto settles = [&](auto assign, Integer Xel_IP_Options::*member) {
        options.*member = 0;
        assign(option, &options, nullptr, nullptr, &fail);
        return options.*member == -11111;
    };
    EXPECT_TRUE(h02xxx("max_nodes", 9, &option));
    EXPECT_TRUE(settles(h02xyx, &Xel_IP_Options::max_nodes));
    EXPECT_FALSE(settles(h02xyy, &Xel_IP_Options::max_nodes));
    EXPECT_TRUE(h02xxy("ncol_approx", 11, &option));
    EXPECT_TRUE(settles(h02xyy, &Xel_IP_Options::ncol_approx));
    EXPECT_FALSE(settles(h02xyx, &Xel_IP_Options::ncol_approx));
}

TEST(OptionFile, WorkersKnowOptionsByTheirNumbers)
{
    Integer option = -1;
    // The length ends the name, so the words behind the first 8 characters are not looked at. Case
    // doesn't matter here either.
    EXPECT_TRUE(e04xxy("Rank_Tol and more", 8, &option));
    EXPECT_EQ(option, 49);
    // The number is given even though the answer is no. A caller must go by the answer and not by
    // the number, which is 0 only for an unknown name.
    EXPECT_FALSE(e04xxq("hrows", 5, &option));
    EXPECT_EQ(option, 48) << "known, but not for files";
    EXPECT_FALSE(e04xxx("hrow", 4, &option));
    EXPECT_EQ(option, 0);

    Xel_Optim_Options options;
    e04xxc(&options);
    Xel_OutFile nowhere{};
    const Xel_PrintControl silent{};
    ErrorRecord fail;
    // The worker used here belongs to e04ncc, for which rank_tol has to be above 0.
    options.rank_tol = 0;
    e04xyq(49, &options, &nowhere, &silent, &fail);
    EXPECT_EQ(fail.code, XE_INVALID_REAL_RANGE_FF);
    EXPECT_EQ(options.rank_tol, -11111.0);
    options.rank_tol = 0.5;
    e04xyq(49, &options, &nowhere, &silent, &fail);
    // Unlike e04xyc, a worker doesn't clear the record. The valid 0.5 is kept, but the caller
    // still sees the fault from before.
    EXPECT_EQ(fail.code, XE_INVALID_REAL_RANGE_FF) << "the earlier fault stays";
    EXPECT_EQ(options.rank_tol, 0.5);

    options.print_level = Xel_Soln_Root;
    char message[512];
    // This worker takes no error record and writes its message into the caller's array. The
    // refused level is unset as with the others.
    e04xya(9, &options, message);
    EXPECT_NE(std::string(message).find("Enum value Xel_Soln_Root given to print_level"), std::string::npos);
    EXPECT_EQ(options.print_level, Xel_PrintNotSet);
}

// No two solvers know the same of these options.
TEST(OptionFile, TheWorkersOfASolverDoAsItsFilesDo)
{
    // The functions for a solver come in pairs: the first finds an option's number from its name,
    // the second checks and lists the value that the record holds under this number.
    const struct {
        const char* solver;
        decltype(&e04xxp) match;
        decltype(&e04xyp) assign;
    } workers[] = {
        {"e04ccc", e04xxp, e04xyp}, {"e04dgc", e04xxs, e04xys}, {"e04fcc", e04xxt, e04xyt}, {"e04gbc", e04xxu, e04xyu},
        {"e04jbc", e04xxv, e04xyv}, {"e04kbc", e04xxw, e04xyw}, {"e04lbc", e04xxm, e04xym}, {"e04mfc", e04xxx, e04xyx},
        {"e04ncc", e04xxq, e04xyq}, {"e04nfc", e04xxy, e04xyy}, {"e04ucc", e04xxr, e04xyr}, {"e04unc", e04xxn, e04xyn},
        {"e04xac", e04xxl, e04xyl}, {"e04nkc", e04xxk, e04xyk}, {"e04ugc", e04xxo, e04xyo}, {"e04mzc", e04xxj, e04xyj},
    };
    // Each value lies in the range of every solver that knows the option. A refused file therefore
    // means an unknown name and not a bad value, and the comparison with the matching function
    // rests on this.
    const std::pair<std::string, const char*> statements[] = {
        {"optim_tol", "0.5"},    {"step_max", "2"},     {"f_est", "3"},      {"minlin", "Xel_Lin_Deriv"},
        {"deriv_check", "TRUE"}, {"fcheck", "4"},       {"rank_tol", "0.1"}, {"f_prec", "0.1"},
        {"step_limit", "5"},     {"h_reset_freq", "6"}, {"max_sb", "7"},     {"est_density", "0.2"}};
    for (const auto& [solver, match, assign] : workers) {
        for (const auto& [word, value] : statements) {
            Reading r;
            r.read(solver, word + " " + value);
            Integer option;
            // The length is passed along, as the function doesn't look for the end of the name
            // itself.
            const bool is_known = match(word.c_str(), static_cast<Integer>(word.size()), &option);
            EXPECT_EQ(is_known, r.fail.code == XE_NOERROR) << solver << " " << word;

            const TemporaryFile output;
            Xel_OutFile listing{};
            // One less than the size of the array, which keeps the last of its zeros as the end of
            // the name.
            x04caz(listing.name, output.name(), sizeof listing.name - 1);
            Xel_PrintControl control{};
            control.print = TRUE;
            // The reading has already stored the value, so the worker finds it in the record and
            // must list it in the same words. For an option that the solver doesn't know, it must
            // write nothing.
            assign(option, &r.options, &listing, &control, nullptr);
            // Files for e04ugc may hold any values, and are listed as they stand.
            EXPECT_EQ(output.text(), std::string(solver) == "e04ugc" ? "" : r.listing) << solver;
        }
    }
}
