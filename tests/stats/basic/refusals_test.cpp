// What the distributions refuse: the public functions with a code and a message, the workers with a number.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <string>

#include "support/error_record.hpp"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// A value that matches none of the accepted tails. Paired with a second faulty argument it shows
// which check comes first: g01ecc(none, -1.0, 0.0) has to complain of x, but g01efc(none, -1.0,
// 0.0, 0.0) of the tail.
constexpr Xel_TailProbability none = 999;
// unit is a 3 by 3 identity matrix, the same whether read by rows or by columns. The row with n =
// 11 passes these short arrays too, so the size has to be refused before the elements are read.
const double unit[] = {1, 0, 0, 0, 1, 0, 0, 0, 1}, zero[] = {0, 0, 0}, one[] = {1, 1, 1};

// Many rows hold several faults at once, so the expected code and text pin down the order of the
// checks. The four g01edc rows mend one argument at a time: with all of them wrong df1 is named,
// then df2, then f, and the tail last. Checks that change places in the library fail here even if
// each is right by itself.
TEST(Refusals, NameTheFirstFaultyArgument)
{
    // Targets for the functions that answer through pointers. Their lambdas capture them by
    // reference, and the test never reads them, since only the refusal counts.
    double l, u, d;
    const struct {
        // Lambdas around functions that answer through pointers end in ", 0.0", which gives them a
        // double to return and lets all rows share one type. The parameter auto* becomes XelError*
        // here and Integer* in the table of the workers.
        std::function<double(XelError*)> call;
        Integer code;
        // A piece of the message, from a sentence with the value in it down to the bare name of an
        // argument. Spaces count: "k =  5" has two where "l = 11" has one, because the number
        // fills two places.
        const char* text;
    } cases[] = {
        {[](auto* f) { return g01cec(0.0, f); }, XE_REAL_ARG_LE, "p must not be less than or equal to 0.0: p = 0"},
        {[](auto* f) { return g01cec(1.0, f); }, XE_REAL_ARG_GE, "p must not be greater than or equal to 1.0: p = 1"},
        {[](auto* f) { return g01cec(NAN, f); }, XE_REAL_ARG_LE, "p"},
        {[](auto* f) { return g01eac(none, 1.0, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01ebc(none, 1.0, 0.5, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01ebc(Xel_LowerTail, 1.0, 0.5, f); }, XE_REAL_ARG_LT, "df must not be less than 1.0"},
        {[](auto* f) { return g01ecc(none, -1.0, 0.0, f); }, XE_REAL_ARG_LT, "x"},
        {[](auto* f) { return g01ecc(none, 1.0, 0.0, f); }, XE_REAL_ARG_LE, "df"},
        {[](auto* f) { return g01ecc(Xel_TwoTailSignif, 1.0, 1.0, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01edc(none, -1.0, 0.0, 0.0, f); }, XE_REAL_ARG_LE, "df1"},
        {[](auto* f) { return g01edc(none, -1.0, 1.0, 0.0, f); }, XE_REAL_ARG_LE, "df2"},
        {[](auto* f) { return g01edc(none, -1.0, 1.0, 1.0, f); }, XE_REAL_ARG_LT, "f must"},
        {[](auto* f) { return g01edc(none, 1.0, 1.0, 1.0, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01efc(none, -1.0, 0.0, 0.0, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01efc(Xel_LowerTail, 1.0, 1.0, 0.0, f); }, XE_REAL_ARG_LE, "b"},
        {[&](auto* f) { return g01eec(1.1, 0, 0, 0, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_GT, "x"},
        {[&](auto* f) { return g01eec(0.5, 2e6, 0, 0, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_LE, "b"},
        {[&](auto* f) { return g01eec(0.5, 2e6, 1, 0, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_GT, "greater than 1.0e6"},
        {[](auto* f) { return g01fac(none, 1.0, f); }, XE_REAL_ARG_GE, "p"},
        {[](auto* f) { return g01fac(none, 0.5, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01fbc(none, 0.0, 0.5, f); }, XE_REAL_ARG_LE, "p"},
        {[](auto* f) { return g01fbc(none, 0.5, 0.5, f); }, XE_REAL_ARG_LT, "df"},
        {[](auto* f) { return g01fcc(1.0, 0.0, f); }, XE_REAL_ARG_GE, "p"},
        {[](auto* f) { return g01fcc(1e-300, 1.0, f); }, XE_PROBAB_CLOSE_TO_TAIL, ""},
        {[](auto* f) { return g01fdc(-0.1, 0.0, 0.0, f); }, XE_REAL_ARG_LT, "p"},
        {[](auto* f) { return g01fdc(0.1, 1.0, 0.0, f); }, XE_REAL_ARG_LE, "df2"},
        {[](auto* f) { return g01fdc(1e-300, 1.0, 5.0, f); }, XE_PROBAB_CLOSE_TO_TAIL, ""},
        {[](auto* f) { return g01fdc(0.5, HUGE_VAL, HUGE_VAL, f); }, XE_PROBAB_CLOSE_TO_TAIL, ""},
        {[](auto* f) { return g01fec(1.5, -1.0, 0.0, 0.0, f); }, XE_REAL_ARG_GT, "p"},
        {[](auto* f) { return g01fec(0.5, 1.0, 2e6, 0.0, f); }, XE_REAL_ARG_GT, "b"},
        {[](auto* f) { return g01ffc(0.5, 2e6, 0.0, 0.0, f); }, XE_REAL_ARG_GT, "a"},
        {[](auto* f) { return g01ffc(0.5, 1.0, 0.0, 0.0, f); }, XE_REAL_ARG_LE, "b"},
        {[](auto* f) { return g01gbc(1.0, 0.5, 0.0, 0.0, 0, f); }, XE_REAL_ARG_LT, "df"},
        {[](auto* f) { return g01gbc(1.0, 1.0, 0.0, 0.0, 0, f); }, XE_INT_ARG_LT, "max_iter"},
        {[](auto* f) { return g01gcc(1.0, 0.0, 0.0, 0.0, 9, f); }, XE_2_REAL_ARG_CONS, "lambda > 0.0 if df = 0.0"},
        {[](auto* f) { return g01gdc(0.0, 2e6, 1.0, 0.0, 0.0, 9, f); }, XE_REAL_ARG_CONS, "0.0 < df1 <= 1.0e6"},
        {[](auto* f) { return g01gdc(0.0, 1.0, 1.0, 0.0, 0.0, 9, f); }, XE_REAL_ARG_LE, "f"},
        {[](auto* f) { return g01gec(0.5, 1.0, 1.0, 1417.0, 0.0, 9, f); }, XE_REAL_ARG_CONS, "lambda"},
        {[&](auto* f) { return g01bjc(-1, 0.0, -1, &l, &u, &d, f), 0.0; }, XE_INT_ARG_LT, "n"},
        {[&](auto* f) { return g01bjc(5, 1.0, -1, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_GE, "p"},
        {[&](auto* f) { return g01bjc(5, 0.5, 6, &l, &u, &d, f), 0.0; }, XE_2_INT_ARG_GT, "k"},
        {[&](auto* f) { return g01bjc(10000000, 0.5, 6, &l, &u, &d, f), 0.0; }, XE_VARIANCE_TOO_LARGE, "n*p*(1.0-p)"},
        {[&](auto* f) { return g01bkc(0.0, -1, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_LE, "rlamda"},
        {[&](auto* f) { return g01bkc(1000000.5, -1, &l, &u, &d, f), 0.0; }, XE_INT_ARG_LT, "k"},
        {[&](auto* f) { return g01bkc(1000000.5, 1, &l, &u, &d, f), 0.0; }, XE_REAL_ARG_GT, "rlamda"},
        {[&](auto* f) { return g01blc(10, 11, 12, 13, &l, &u, &d, f), 0.0; }, XE_2_INT_ARG_GT, "l = 11"},
        {[&](auto* f) { return g01blc(10, 4, 5, 5, &l, &u, &d, f), 0.0; }, XE_2_INT_ARG_GT, "k =  5"},
        {[&](auto* f) { return g01blc(10, 7, 5, 1, &l, &u, &d, f), 0.0; }, XE_4_INT_ARG_CONS, "k >= l + m - n"},
        {[&](auto* f) { return g01blc(100000000, 50000000, 50000000, 1, &l, &u, &d, f), 0.0; }, XE_VARIANCE_TOO_LARGE,
         ""},
        {[](auto* f) { return g01hac(0.0, 0.0, -1.5, f); }, XE_REAL_ARG_LT, "rho"},
        {[](auto* f) { return g01hac(0.0, 0.0, NAN, f); }, XE_REAL_ARG_LT, "rho"},
        {[](auto* f) { return g01hbc(none, 11, one, one, zero, unit, 3, 0.0, 0, f); }, XE_INT_ARG_CONS, "n <= 10"},
        {[](auto* f) { return g01hbc(none, 3, one, one, zero, unit, 2, 0.0, 0, f); }, XE_2_INT_ARG_LT, "tdsig"},
        {[](auto* f) { return g01hbc(none, 3, one, one, zero, unit, 3, 0.0, 0, f); }, XE_REAL_ARG_CONS, "tol"},
        {[](auto* f) { return g01hbc(none, 3, one, one, zero, unit, 3, 0.1, 11, f); }, XE_INT_ARG_CONS, "maxpts"},
        {[](auto* f) { return g01hbc(none, 3, one, one, zero, unit, 3, 0.1, 12, f); }, XE_BAD_PARAM, "tail"},
        {[](auto* f) { return g01hbc(Xel_Central, 3, zero, zero, zero, unit, 3, 0.1, 12, f); }, XE_2_REAL_ARRAYS_CONS,
         "a[0] = 0 while  b[0] = 0"},
    };
    for (const auto& refused : cases) {
        // A new record for each row, so that a code or message left by the row before can't pass
        // for the answer of this one.
        ErrorRecord fail;
        // The comparison is exact: a refusal returns 0, not a partial result or a NaN. Where the
        // lambda itself supplies the 0.0 this holds by construction, and the code and text below
        // do the testing.
        EXPECT_EQ(refused.call(&fail), 0.0) << fail.message;
        // The rows with NAN expect the same codes as values that are too small. A NaN compares
        // false with every number, so a check written as p <= 0 would let it through; it has to be
        // one that fails unless p > 0 holds.
        EXPECT_EQ(fail.code, refused.code) << fail.message;
        // The text separates rows that share a code, such as df1 and df2 of g01edc, both
        // XE_REAL_ARG_LE. "f must" is longer than the name alone because a bare "f" would also be
        // found in "df1 must".
        EXPECT_TRUE(fail.says(refused.text)) << fail.message;
    }
}

// The workers take the tail as text and report through an Integer. The numbers needn't follow the
// order of the checks: g01edf_f gives 3 while df2 is 0, then 2 for the negative f, and 1 for the
// tail only when the rest is right. Small letters are accepted, as the "l" of g01fbf_f gets past
// the tail check and ends in 4.
TEST(Refusals, HaveTheNumbersOfTheWorkers)
{
    double l, u, d;
    // Shared by the three g01hbf_c rows, which capture it by reference. The test neither fills it
    // nor looks at it afterwards.
    Xel_MvnBlock block;
    const struct {
        std::function<double(Integer*)> call;
        Integer number;
    } cases[] = {
        {[](auto* i) { return g01eaf_f("x", 1.0, i, 1); }, 1},
        {[](auto* i) { return g01ebf_f("x", 1.0, 0.5, i, 1); }, 1},
        {[](auto* i) { return g01ebf_f("u", 1.0, 0.5, i, 1); }, 2},
        {[](auto* i) { return g01ecf_f("x", -1.0, 0.0, i, 1); }, 2},
        {[](auto* i) { return g01ecf_f("x", 1.0, 0.0, i, 1); }, 3},
        {[](auto* i) { return g01ecf_f("S", 1.0, 1.0, i, 1); }, 1},
        {[](auto* i) { return g01edf_f("x", -1.0, 1.0, 0.0, i, 1); }, 3},
        {[](auto* i) { return g01edf_f("x", -1.0, 1.0, 1.0, i, 1); }, 2},
        {[](auto* i) { return g01edf_f("x", 1.0, 1.0, 1.0, i, 1); }, 1},
        {[](auto* i) { return g01edf_f("L", 0.2, 1e5, 1e3, i, 1); }, 4},
        {[&](auto* i) { return g01eef_f(-0.1, 0, 0, 0, &l, &u, &d, i), 0.0; }, 1},
        {[&](auto* i) { return g01eef_f(0.1, 2e6, 1, 0, &l, &u, &d, i), 0.0; }, 2},
        {[&](auto* i) { return g01bjf_f(-1, 0.0, 0, &l, &u, &d, i), 0.0; }, 1},
        {[&](auto* i) { return g01bjf_f(1, 1.0, 2, &l, &u, &d, i), 0.0; }, 2},
        {[&](auto* i) { return g01bjf_f(1, 0.5, 2, &l, &u, &d, i), 0.0; }, 3},
        {[&](auto* i) { return g01bjf_f(10000000, 0.5, 2, &l, &u, &d, i), 0.0; }, 5},
        {[&](auto* i) { return g01bkf_f(0.0, -1, &l, &u, &d, i), 0.0; }, 1},
        {[&](auto* i) { return g01bkf_f(2e6, -1, &l, &u, &d, i), 0.0; }, 2},
        {[&](auto* i) { return g01bkf_f(2e6, 1, &l, &u, &d, i), 0.0; }, 3},
        {[](auto* i) { return g01faz_f(1.0, i); }, 1},
        {[](auto* i) { return g01fbf_f("x", 0.0, 0.5, i, 1); }, 2},
        {[](auto* i) { return g01fbf_f("x", 0.5, 0.5, i, 1); }, 3},
        {[](auto* i) { return g01fbf_f("x", 0.5, 1.0, i, 1); }, 1},
        {[](auto* i) { return g01fbf_f("l", 0.5 + 1e-15, 1.0, i, 1); }, 4},
        {[](auto* i) { return g01fcf_f(1.0, 1.0, i); }, 1},
        {[](auto* i) { return g01fcf_f(0.5, 0.0, i); }, 2},
        {[](auto* i) { return g01fcf_f(1e-300, 1.0, i); }, 3},
        {[](auto* i) { return g01fdf_f(1.0, 1.0, 1.0, i); }, 1},
        {[](auto* i) { return g01fdf_f(0.5, 1.0, 0.0, i); }, 2},
        {[](auto* i) { return g01fdf_f(1e-300, 1.0, 5.0, i); }, 4},
        {[](auto* i) { return g01fef_f(1.1, 1.0, 1.0, 0.0, i); }, 1},
        {[](auto* i) { return g01fef_f(0.5, 1.0, 2e6, 0.0, i); }, 2},
        {[](auto* i) { return g01fef_f(1e-300, 0.1, 1.0, 0.0, i); }, 4},
        {[](auto* i) { return g01fff_f(1.0, 1.0, 1.0, 0.0, i); }, 1},
        {[](auto* i) { return g01fff_f(0.5, 2e6, 1.0, 0.0, i); }, 2},
        {[](auto* i) { return g01fff_f(1e-300, 0.1, 1.0, 0.0, i); }, 3},
        {[](auto* i) { return g01gbf_f(1.0, 0.5, 1.0, 0.0, 9, i); }, 1},
        {[](auto* i) { return g01gbf_f(1.0, 1.0, 1.0, 0.0, 0, i); }, 2},
        {[](auto* i) { return g01gbf_f(1.0, 1.0, 1.0, 0.0, 1, i); }, 3},
        {[](auto* i) { return g01gbf_f(1.0, 1.0, 60.0, 0.0, 999, i); }, 4},
        {[](auto* i) { return g01gcf_f(1.0, 0.0, 0.0, 0.0, 9, i); }, 1},
        {[](auto* i) { return g01gdf_f(1.0, 1.0, 1.0, 1417.0, 0.0, 9, i); }, 1},
        {[](auto* i) { return g01gef_f(1.1, 1.0, 1.0, 1.0, 0.0, 9, i); }, 1},
        {[](auto* i) { return g01emf_c(1.0, 0.5, 2, i); }, 1},
        {[](auto* i) { return g01emf_f(1.0, 1.0, 1, i); }, 1},
        {[](auto* i) { return g01emf_c(0.0, 1.0, 2, i); }, 1},
        {[](auto* i) { return g01fmf_c(1.0, 1.0, 2, i); }, 1},
        {[&](auto* i) { return g01hbf_c("x", 3, one, one, zero, unit, 3, 0.1, 12, i, &block); }, 1},
        {[&](auto* i) { return g01hbf_c("C", 3, zero, zero, zero, unit, 3, 0.1, 12, i, &block); }, 2},
        {[&](auto* i) { return g01hbf_c("L", 3, zero, zero, zero, zero, 1, 0.1, 12, i, &block); }, 1},
    };
    // There is no message to print here, so a failure is labelled with the index of its row,
    // counted from 0: row 9 is the g01edf_f call that expects 4.
    int row = 0;
    for (const auto& refused : cases) {
        // The worker reads this value on entry and overwrites it with its number, so it must be
        // set again for each row. With -1 instead, as in the next test, the refusal is also
        // written to standard output.
        Integer ifail = 1;
        // Zero is also due when the arguments are acceptable but the calculation gives up, as in
        // g01gbf_f with a single iteration allowed, which reports 3.
        EXPECT_EQ(refused.call(&ifail), 0.0) << row;
        EXPECT_EQ(ifail, refused.number) << row;
        ++row;
    }
}

// The number alone doesn't say which pair of limits was wrong, so this test reads the printed
// text. The first pair, -1 and 0, is in order; the second, 0 and 0, leaves no interval between its
// ends.
TEST(Refusals, TellWhichLimitIsFaulty)
{
    // This unit hides the one above: it is 2 by 2, to go with n = 2 and the row length 2 in the
    // call. b serves twice, as the upper limits and as the zeros of the argument after them.
    const double a[] = {-1.0, 0.0}, b[] = {0.0, 0.0}, unit[] = {1.0, 0.0, 0.0, 1.0};
    Xel_MvnBlock block;
    Integer ifail = -1;
    // Capturing has to begin before the call, or the text would go to the real output and the
    // string below would stay without it.
    testing::internal::CaptureStdout();
    g01hbf_c("C", 2, a, b, b, unit, 2, 0.1, 8, &ifail, &block);
    // This also ends the capture, so that a failure reported below reaches the real output again.
    const std::string text = testing::internal::GetCapturedStdout();
    // Positions are counted from 1 in the text, so index 1 of the arrays is the 2-nd value. The
    // leading blank keeps a number such as 12 from matching.
    EXPECT_NE(text.find(" 2-nd value in B "), std::string::npos) << text;
}

}  // namespace
