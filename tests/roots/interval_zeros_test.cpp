// A zero of one function in an interval.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "support/error_record.hpp"
#include "xel/c05.h"
#include "xel/internal/c05.h"

using xel::test::ErrorRecord;

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinite = std::numeric_limits<double>::infinity();

int evaluations;
// Each f gives a function of its own without captures, so it fits where a plain Xel_Function is
// wanted. The counter is shared and has to be cleared before each search.
template <Xel_Function f>
double counted(double x)
{
    ++evaluations;
    // A midpoint of infinite ends can be NaN; this shows when one reaches the function.
    EXPECT_FALSE(std::isnan(x));
    return f(x);
}

double sine_and_line(double x) { return std::sin(x) - x / 2.0; }
double cubic(double x) { return x * x * x - 2.0 * x - 5.0; }
double steep(double x) { return 2.0 * x * std::exp(-20.0) + 1.0 - 2.0 * std::exp(-20.0 * x); }
double ninth_power(double x) { return std::pow(x - 0.3, 9.0); }
// The exponential underflows well away from 0: at x = 0.03 the exponent is about -1111, and the
// result is exactly 0.
double flat(double x) { return x == 0.0 ? 0.0 : x * std::exp(-1.0 / (x * x)); }
double logarithm(double x) { return std::log(x); }
double jump(double x) { return x < 0.3 ? -1.0 : 2.0; }
double line(double x) { return x - 1.0; }
double irrational(double x) { return x * x - 2.0; }
double attraction(double x) { return 1.0 - 1.0 / (x * x); }
double pole(double x) { return 1.0 / (x - 1.0); }
double square(double x) { return x * x + 1.0; }
double partly_defined(double x) { return std::sqrt(x - 0.5) - 0.1; }
// Near the jump at 3.3e14 neighbouring doubles are 0.0625 apart, so no bracket around it can
// shrink to 1e-6.
double far_jump(double x) { return x < 1e15 / 3.0 ? -infinite : infinite; }
double fast_wave(double x) { return std::cos(1e11 * x); }
double gap(double x) { return x > 0.4 && x < 0.6 ? not_a_number : x - 0.5; }

}  // namespace

TEST(IntervalZeros, ClassicalProblems)
{
    // The width of the interval between the two largest magnitudes overflows, although both ends
    // are finite.
    const double largest = std::numeric_limits<double>::max();
    const struct {
        const char* what;
        Xel_Function f;
        double a, b, zero;
        int most_evaluations;
    } cases[] = {
        {"simple", counted<sine_and_line>, 1.5, 3.1, 1.8954942670339809, 12},
        {"ends exchanged", counted<cubic>, 3.0, 2.0, 2.0945514815423266, 12},
        {"steep at one end", counted<steep>, 0.0, 1.0, 0.034657359020853851, 25},
        {"multiple zero", counted<ninth_power>, -1.0, 1.5, 0.3, 160},
        {"flat around the zero", counted<flat>, -1.0, 4.0, 0.0, 60},
        {"infinite at one end", counted<logarithm>, 0.0, 3.0, 1.0, 20},
        {"discontinuous", counted<jump>, 0.0, 1.0, 0.3, 120},
        {"the widest interval", counted<line>, -largest, largest, 1.0, 10},
        {"flat far from the zero", counted<attraction>, 1e-10, 1e10, 1.0, 60},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        evaluations = 0;
        // No case has its zero at -7, so a result that was never written is noticed.
        double x = -7.0;
        ErrorRecord fail;
        c05adc(c.a, c.b, &x, c.f, 1e-12, 0.0, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LE(evaluations, c.most_evaluations);
        // Where f vanishes in floating point long before its zero, any such point will do.
        EXPECT_TRUE(std::fabs(x - c.zero) <= 1e-12 || c.f(x) == 0.0) << x;
    }
}

// Here the whole bracket is narrower than the precision.
TEST(IntervalZeros, LargeUnitsOfX)
{
    double x = -7.0;
    ErrorRecord fail;
    c05adc(0.0, 3e-11, &x, fast_wave, 1e-21, 0.0, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // The tolerance of 1e-21 in x becomes 1e-10 after scaling by 1e11.
    EXPECT_NEAR(x * 1e11, std::acos(0.0), 1e-10);
}

TEST(IntervalZeros, EndsAtTheFirstSmallValue)
{
    double x;
    ErrorRecord fail;
    evaluations = 0;
    c05adc(1.0, 3.0, &x, counted<line>, 1e-10, 0.0, &fail);
    // The function vanishes at the first end, so the second is not evaluated.
    EXPECT_EQ(x, 1.0);
    EXPECT_EQ(evaluations, 1);

    evaluations = 0;
    c05adc(0.0, 1.001, &x, counted<line>, 1e-10, 0.01, &fail);
    // At 1.001 the function is 0.001, below the accepted 0.01, so the second end is returned
    // without a search.
    EXPECT_EQ(x, 1.001);
    EXPECT_EQ(evaluations, 2);
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(IntervalZeros, FailuresAreReportedAndEnd)
{
    // A pole changes sign without a zero, so shrinking the bracket is not enough for success. The
    // functions that are undefined in places return NaN, which has no sign to go by; these
    // searches must still end and report a code.
    const struct {
        const char* what;
        Xel_Function f;
        double a, b, xtol;
        Integer code;
        const char* says;
    } cases[] = {
        {"no tolerance", line, 0.0, 2.0, 0.0, XE_REAL_ARG_LE, "xtol must not be less than or equal to 0.0"},
        {"tolerance not a number", line, 0.0, 2.0, not_a_number, XE_REAL_ARG_LE, "xtol"},
        {"empty interval", line, 2.0, 2.0, 1e-6, XE_2_REAL_ARG_EQ, "a != b"},
        {"no change of sign", square, 0.0, 2.0, 1e-6, XE_FUNC_END_VAL, "f(a) and f(b)"},
        {"pole", pole, 0.0, 3.0, 1e-10, XE_PROBABLE_POLE, "[a,b]"},
        {"tolerance too small", irrational, 1.0, 3.0, 1e-300, XE_XTOL_TOO_SMALL, "xtol = 1.00000e-300"},
        {"no numbers left in between", far_jump, 0.0, 1e15, 1e-6, XE_XTOL_TOO_SMALL, "xtol"},
        {"infinite interval", counted<line>, -infinite, infinite, 1e-6, XE_XTOL_TOO_SMALL, "xtol"},
        {"undefined at an end", partly_defined, 0.0, 2.0, 1e-6, XE_XTOL_TOO_SMALL, ""},
        {"undefined around the zero", gap, 0.0, 2.0, 1e-6, XE_XTOL_TOO_SMALL, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        double x;
        ErrorRecord fail;
        c05adc(c.a, c.b, &x, c.f, c.xtol, 0.0, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}

TEST(IntervalZeros, TheTwinPassesTheCallersRecord)
{
    double parameter = 2.0, x;
    Xel_Comm comm{};
    comm.real_data = &parameter;
    ErrorRecord fail;
    // The lambda captures nothing and gets the 2.0 only through the record, so a wrong record
    // would move the zero away from sqrt(2).
    const auto f = [](double at, Xel_Comm* record) { return at * at - *record->real_data; };
    c05sdc(0.0, 2.0, &x, f, 1e-14, 0.0, &comm, &fail);
    EXPECT_NEAR(x, std::sqrt(2.0), 1e-14);
    c05sdc(0.0, 2.0, &x, f, 0.0, 0.0, &comm, &fail);
    EXPECT_EQ(fail.code, XE_REAL_ARG_LE);
}

namespace {

struct Search {
    double x, y, fx = -7.0, c[17] = {};
    Integer ind = 1;
    int calls = 0;
};

// Answers the requests of c05azc until it ends, from either way to start.
void run(Search& s, Xel_Function f, double xtol, Integer ir, bool with_values, XelError* fail)
{
    // With ind = -1 both end values are supplied at the start: f(x) in fx and f(y) in c[0]. With 1
    // the routine asks for them.
    s.ind = with_values ? -1 : 1;
    if (with_values) {
        s.fx = f(s.x);
        s.c[0] = f(s.y);
    }
    // Each round evaluates f at the x just requested and hands the value back, until ind is 0. The
    // limit of 500 ends a search that does not converge. Values supplied at the start are not
    // counted in calls.
    for (c05azc(&s.x, &s.y, &s.fx, xtol, ir, s.c, &s.ind, fail); s.ind != 0 && s.calls < 500; ++s.calls) {
        s.fx = f(s.x);
        c05azc(&s.x, &s.y, &s.fx, xtol, ir, s.c, &s.ind, fail);
    }
}

}  // namespace

TEST(SuppliedValues, ReachEachKindOfAccuracy)
{
    // The accuracy of ir = 1 is absolute, 1e-6. For the other two the bound grows with the zero:
    // 1e-6 * 2.0946 is just below 2.1e-6.
    const struct {
        Integer ir;
        double a, b, zero, error;  // of cubic, scaled
    } cases[] = {{0, 1.0, 3.0, 2.0945514815423266, 2.1e-6},
                 {1, 1.0, 3.0, 2.0945514815423266, 1e-6},
                 {2, 1.0, 3.0, 2.0945514815423266, 2.1e-6}};
    for (const auto& c : cases)
        for (const bool with_values : {false, true}) {
            SCOPED_TRACE(testing::Message() << "ir " << c.ir << ", with values " << with_values);
            Search s{.x = c.a, .y = c.b};
            ErrorRecord fail;
            run(s, cubic, 1e-6, c.ir, with_values, &fail);
            EXPECT_EQ(fail.code, XE_NOERROR);
            EXPECT_NEAR(s.x, c.zero, c.error);
            EXPECT_LE((s.x - c.zero) * (s.y - c.zero), 0.0) << "the zero is between x and y";
        }
}

TEST(SuppliedValues, AZeroAtAnEndEndsTheSearch)
{
    ErrorRecord fail;
    // The zero of line is at 1, so the searches need one value, two values, or none when both are
    // supplied. In each case x and y must end at the zero together.
    Search first{.x = 1.0, .y = 5.0}, second{.x = 5.0, .y = 1.0}, both{.x = 5.0, .y = 1.0};
    run(first, line, 1e-6, 1, false, &fail);
    run(second, line, 1e-6, 1, false, &fail);
    run(both, line, 1e-6, 1, true, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    for (const Search& s : {first, second, both}) {
        EXPECT_EQ(s.x, 1.0);
        EXPECT_EQ(s.y, 1.0);
    }
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(second.calls, 2);
    EXPECT_EQ(both.calls, 0);
}

TEST(SuppliedValues, FailuresOfBothFormsAgree)
{
    // The two forms number failures differently: a wrong ind and a wrong ir are both
    // XE_ARG_INVALID, but give ifail 2 and 3.
    const struct {
        const char* what;
        Xel_Function f;
        Integer ind, ir;
        double xtol;
        Integer code, ifail;
        const char* says;
    } cases[] = {
        {"ind", line, 5, 1, 1e-6, XE_ARG_INVALID, 2, "ind must be one of -1, 1, 2, 3, 4"},
        {"xtol", line, 1, 1, not_a_number, XE_REAL_ARG_LE, 3, "xtol"},
        {"ir", line, 1, 3, 1e-6, XE_ARG_INVALID, 3, "ir must be one of 0, 1, 2"},
        {"signs", square, 1, 1, 1e-6, XE_FUNC_END_VAL, 1, "f(x) and f(y)"},
        {"pole", pole, 1, 1, 1e-10, XE_PROBABLE_POLE, 4, "interval [0.99999999"},
        {"undefined", partly_defined, 1, 1, 1e-6, XE_XTOL_TOO_SMALL, 5, "xtol"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        double x = 3.0, y = 0.0, fx = 0.0, state[17];
        Integer ind = c.ind;
        ErrorRecord fail;
        // A refused argument sets ind to 0 in the first call, so the loop ends at once. The value
        // computed after the last call is not used.
        do {
            c05azc(&x, &y, &fx, c.xtol, c.ir, state, &ind, &fail);
            fx = c.f(x);
        } while (ind != 0);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;

        // The first search has moved x and y and left ind at 0, so the second form needs its
        // starting values again.
        x = 3.0;
        y = 0.0;
        ind = c.ind;
        Integer ifail = 1;
        do {
            c05azf_f(&x, &y, &fx, c.xtol, c.ir, state, &ind, &ifail);
            fx = c.f(x);
        } while (ind != 0);
        EXPECT_EQ(ifail, c.ifail);
    }
}
