// What all adaptive integrators do alike: refuse arguments, fill the caller's record, report, hand on the caller's
// data.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <stdexcept>
#include <vector>

#include "quadrature/answer.hpp"

using xel::test::Answer;
using xel::test::ErrorRecord;

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr double infinity = std::numeric_limits<double>::infinity();

double one(double) { return 1.0; }
// Any evaluation escapes as std::logic_error, since Answer::from catches nothing. A call that
// returns normally with this as f has therefore refused its arguments before sampling.
double never(double) { throw std::logic_error("f was called"); }

}  // namespace

TEST(AdaptiveCalls, RefuseArguments)
{
    // For the range 0 to 1: inside is a valid break point, outside has a second point beyond the
    // end, and none holds NaN, which compares false with both ends.
    const double inside[] = {0.5}, outside[] = {0.5, 1.5}, none[] = {not_a_number};
    // clang-format off
    const struct {
        Integer code;
        const char* says;
        std::function<void(Answer<>&)> call;
        // The value expected after a refusal. Answer presets both numbers to -7, so the default
        // means that the integrator wrote nothing. Rows that end in 0.0 expect d01alc to have
        // cleared both before it refused; its row with max_num_subint = 1 and nbrkpts = 1 expects
        // no write.
        double left = -7.0;  // in result and abserr
    } cases[] = {
        {XE_INT_ARG_LT, "max_num_subint must not be less than 1: max_num_subint = 0.",
         [](auto& r) { r.from(d01ajc, never, 0, 1, 0, 0, 0); }},
        {XE_INT_ARG_LT, "nbrkpts must not be less than 0: nbrkpts = -1.",
         [&](auto& r) { r.from(d01alc, never, 0, 1, -1, inside, 0, 0, 9); }, 0.0},
        {XE_2_INT_ARG_LE, "max_num_subint =  1 while nbrkpts =  1.",
         [&](auto& r) { r.from(d01alc, never, 0, 1, 1, inside, 0, 0, 1); }},
        {XE_QUAD_BRKPTS_INVAL, "a = 1.00000e+00,  b = 0.00000e+00.",
         [&](auto& r) { r.from(d01alc, never, 1, 0, 2, outside, 0, 0, 9); }, 0.0},
        {XE_QUAD_BRKPTS_INVAL, "outside", [&](auto& r) { r.from(d01alc, never, 0, 1, 1, none, 0, 0, 9); }, 0.0},
        {XE_BAD_PARAM, "boundinf", [](auto& r) { r.from(d01amc, never, 38, 0, 0, 0, 9); }},
        {XE_BAD_PARAM, "bound", [](auto& r) { r.from(d01amc, never, Xel_UpperSemiInfinite, infinity, 0, 0, 9); }},
        {XE_BAD_PARAM, "wt_func", [](auto& r) { r.from(d01anc, never, 0, 1, 1, 40, 0, 0, 9); }},
        {XE_INT_ARG_LT, "less than 2", [](auto& r) { r.from(d01apc, never, 0, 1, -1, -1, 0, 0, 0, 1); }},
        {XE_REAL_ARG_LE, "alfa = -1.", [](auto& r) { r.from(d01apc, never, 0, 1, -1, -1, Xel_Alg, 0, 0, 9); }},
        {XE_REAL_ARG_LE, "beta = nan", [](auto& r) { r.from(d01apc, never, 0, 1, 0, not_a_number, Xel_Alg, 0, 0, 9); }},
        {XE_2_REAL_ARG_LE, "b = 1 while a = 1.", [](auto& r) { r.from(d01apc, never, 1, 1, 0, 0, Xel_Alg, 0, 0, 9); }},
        {XE_BAD_PARAM, "wt_func", [](auto& r) { r.from(d01apc, never, 0, 1, 0, 0, 35, 0, 0, 9); }},
        {XE_2_REAL_ARG_EQ, "c = 1 while b = 1.", [](auto& r) { r.from(d01aqc, never, 0, 1, 1, 0, 0, 9); }},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        Answer<> r;
        c.call(r);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        EXPECT_EQ(r.result, c.left);
        EXPECT_EQ(r.abserr, c.left);
        // Progress starts zeroed, so this holds for a record that was left alone as well as for
        // one that was reset.
        EXPECT_EQ(r.qp.fun_count, 0);
    }
}

// Each row picks f or the tolerances for its code. Three subintervals are too few for sqrt at
// 1e-9, a negative epsabs with epsrel 0 can't be met, 1 / |x - 0.5| and x^-1.5 have no finite
// integral from 0 to 1, and the last f is NaN between 3 and 9.
TEST(AdaptiveCalls, ReportWhatStoppedThem)
{
    // clang-format off
    const struct {
        Integer code;
        const char* says;
        void (*call)(Answer<>&);
    } cases[] = {
        {XE_QUAD_MAX_SUBDIV, "max_num_subint = 3",
         [](auto& r) { r.from(d01akc, [](double x) { return std::sqrt(x); }, 0, 1, 0, 1e-9, 3); }},
        {XE_QUAD_ROUNDOFF_TOL, "epsabs = -1.0e-30,  epsrel =  0.0e+00.",
         [](auto& r) { r.from(d01ajc, one, 0, 1, -1e-30, 0, 9); }},
        {XE_QUAD_BAD_SUBDIV, "( 5.0000000e-01,  5.0000000e-01 )",
         [](auto& r) { r.from(d01akc, [](double x) { return 1 / std::abs(x - 0.5); }, 0, 1, 0, 1e-9, 900); }},
        {XE_QUAD_NO_CONV, "divergent",
         [](auto& r) { r.from(d01ajc, [](double x) { return std::pow(x, -1.5); }, 0, 1, 0, 1e-3, 900); }},
        // One variable describes x and -x together: the interval and its mirror image.
        {XE_QUAD_BAD_SUBDIV_INTS, "( 9.0000000e+00,  9.0000000e+00 ) or (-9.0000000e+00, -9.0000000e+00 )",
         [](auto& r) { r.from(d01amc, [](double x) { return x > 3 && x < 9 ? not_a_number : std::exp(-x * x); },
                              Xel_Infinite, 0, 0, 1e-9, 9000); }},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        Answer<> r;
        c.call(r);
        EXPECT_EQ(r.fail.code, c.code);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        // An integration that fails on the way still records the subintervals it got to, whereas a
        // refused call evaluates nothing.
        EXPECT_GE(r.qp.num_subint, 1);
    }
}

TEST(AdaptiveCalls, RecordTheSubintervals)
{
    // Both the largest number of subintervals and the length that the four arrays must have,
    // because the last loop of this test reads them up to limit.
    constexpr Integer limit = 40;
    // Out of order on purpose: the starts must come out ascending although the break points go in
    // descending.
    const double points[] = {0.7, 0.1};
    // The slope is infinite at 0.1, so bisection has to close in on that point and leaves more
    // than the two subintervals that the checks below ask for.
    const auto f = [](double x) { return std::sqrt(std::abs(x - 0.1)); };
    const struct {
        const char* what;
        // These are the ends in the record, not the arguments. The pieces are integrated from 1 to
        // 0 but recorded from 0 to 1, and the infinite range is recorded in a variable that runs
        // from 0 to 1.
        double begin, end;  // of the whole, in ascending order of the starts
        std::function<void(Answer<>&)> call;
    } cases[] = {
        {"upwards", 0, 1, [&](auto& r) { r.from(d01ajc, f, 0, 1, 0, 1e-8, limit); }},
        {"downwards", 1, 0, [&](auto& r) { r.from(d01ajc, f, 1, 0, 0, 1e-8, limit); }},
        {"pieces, always upwards", 0, 1, [&](auto& r) { r.from(d01alc, f, 1, 0, 2, points, 0, 1e-8, limit); }},
        {"infinite range", 0, 1,
         [&](auto& r) {
             r.from(
                 d01amc, [](double x) { return std::exp(-x); }, Xel_UpperSemiInfinite, 0, 0, 1e-8, limit);
         }},
        {"failure", 0, 1, [&](auto& r) { r.from(d01akc, f, 0, 1, 0, 0, limit); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Answer<> r;
        c.call(r);
        const Xel_Quad_Progress& p = r.qp;
        // Stops the test here, as the indexing below needs a filled record.
        ASSERT_GT(p.num_subint, 2);
        EXPECT_TRUE(std::is_sorted(p.sub_int_beg_pts, p.sub_int_beg_pts + p.num_subint));

        // The subintervals tile the range, each with its own integral.
        std::vector<double> ends(p.sub_int_end_pts, p.sub_int_end_pts + p.num_subint);
        // The record is ordered by starts alone, so the ends are sorted in a copy and then matched
        // with the starts. A gap or an overlap shows as a pair that differs.
        std::sort(ends.begin(), ends.end());
        const bool upwards = c.begin < c.end;
        // Downwards, each subinterval starts at its larger end. With 1 to 0 cut at 0.5, the starts
        // are {0.5, 1} and the sorted ends {0, 0.5}: the last start is the beginning of the whole,
        // the first end is its end, and start 0 equals end 1.
        EXPECT_EQ(upwards ? p.sub_int_beg_pts[0] : p.sub_int_beg_pts[p.num_subint - 1], c.begin);
        EXPECT_EQ(upwards ? ends.back() : ends.front(), c.end);
        for (Integer i = 1; i < p.num_subint; ++i)
            EXPECT_EQ(upwards ? p.sub_int_beg_pts[i] : p.sub_int_beg_pts[i - 1], upwards ? ends[i - 1] : ends[i]);
        double sum = 0, error = 0;
        for (Integer i = 0; i < p.num_subint; ++i) {
            sum += p.sub_int_result[i];
            error += p.sub_int_error[i];
        }
        // The result may be extrapolated and then differs from the plain sum, so both error
        // estimates make up the tolerance. The signs are dropped because the pieces are recorded
        // upwards while the result is for 1 to 0.
        EXPECT_NEAR(std::abs(sum), std::abs(r.result), error + r.abserr);
        if (r.fail.code != XE_NOERROR) {  // nothing was extrapolated
            EXPECT_NEAR(error, r.abserr, 0.01 * error);
        }
        // Slots past num_subint must read 0.0 rather than leftovers. If all 40 were in use, the
        // range would be empty and both sides 0.
        for (double* array : {p.sub_int_beg_pts, p.sub_int_end_pts, p.sub_int_result, p.sub_int_error})
            EXPECT_EQ(std::count(array + p.num_subint, array + limit, 0.0), limit - p.num_subint);
    }
}

// Each integrator and its twin are the same, except for the record that the twin passes on and the name in its reports.
TEST(AdaptiveCalls, TwinsPassTheRecordOn)
{
    struct Count {
        Integer calls = 0;
    } count;
    Xel_Comm comm{};
    // count must outlive each call that gets comm, since the integrand writes to it through this
    // pointer.
    comm.user_data = &count;
    const double points[] = {0.3};
    const auto plain = [](double x) { return std::cos(x) / (1 + x); };
    // It captures nothing and reaches its counter through user_data alone. The formula has to stay
    // the same as in plain, because compare asks for equal results to the last bit.
    const Xel_IntegrandWithComm counted = [](double x, Xel_Comm* c) {
        ++static_cast<Count*>(c->user_data)->calls;
        return std::cos(x) / (1 + x);
    };
    const auto compare = [&](auto integrator, auto twin, auto... arguments) {
        Answer<> expected, r;
        // plain doesn't touch the counter, so after both runs it holds the calls made by the twin
        // only.
        count.calls = 0;
        expected.from(integrator, plain, arguments...);
        r.from_twin(twin, &comm, counted, arguments...);
        EXPECT_EQ(r.result, expected.result);
        EXPECT_EQ(r.abserr, expected.abserr);
        EXPECT_EQ(r.fail.code, expected.fail.code);
        EXPECT_EQ(r.qp.fun_count, expected.qp.fun_count);
        // Ties the reported fun_count to calls that really took place; the line above only shows
        // that both integrators report the same number.
        EXPECT_EQ(r.qp.fun_count, count.calls);
    };
    compare(d01ajc, d01sjc, 0, 1, 0, 1e-9, 99);
    compare(d01akc, d01skc, 0, 1, 0, 1e-9, 99);
    compare(d01alc, d01slc, 0, 1, 1, points, 0, 1e-9, 99);
    compare(d01amc, d01smc, Xel_UpperSemiInfinite, 1, 0, 1e-9, 99);
    compare(d01anc, d01snc, 0, 1, 30, Xel_Sine, 0, 1e-9, 99);
    compare(d01apc, d01spc, 0, 1, -0.5, 0, Xel_Alg_logb, 0, 1e-9, 99);
    compare(d01aqc, d01sqc, 0, 1, 0.4, 0, 1e-9, 99);

    xel::test::FourierAnswer r;
    // The last compare left its calls in the counter. Here only the twin runs, so its count is
    // checked against the calls, and there is no second result to match.
    count.calls = 0;
    r.from_twin(d01ssc, &comm, counted, 1, 3, Xel_Sine, 50, 99, 1e-6);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    EXPECT_EQ(r.qp.fun_count, count.calls);
}

TEST(AdaptiveCalls, IntegrandMayThrow)
{
    Answer<> r;
    // The thrown value is the double x itself, hence the type in EXPECT_THROW. Points below 0.1
    // occur in the first rule over 0 to 1, so the exception comes while the integrator is at work.
    const auto f = [](double x) { return x < 0.1 ? throw x : std::sqrt(x); };
    EXPECT_THROW(r.from(d01ajc, f, 0, 1, 0, 1e-9, 99), double);
    // The destructor of Progress hands these pointers to x04bdc. A pointer to memory that was
    // already released on the way out would be freed a second time there.
    EXPECT_EQ(r.qp.sub_int_beg_pts, nullptr);
    EXPECT_EQ(r.qp.sub_int_error, nullptr);

    xel::test::FourierAnswer s;
    EXPECT_THROW(s.from(d01asc, f, 0, 1, Xel_Sine, 50, 99, 1e-6), double);
}

TEST(AdaptiveCalls, IsNeverAccurateToNaN)
{
    // Right to less than a percent at once, and by no means to more.
    Answer<> r;
    // epsabs is NaN and epsrel is 0. Comparisons with NaN are false, so a check of the form error
    // > tolerance would let the first estimate pass as accurate.
    r.from(
        d01aqc, [](double x) { return std::abs(x - 0.3); }, -1, 2, 0.4, std::nan(""), 0, 20);
    EXPECT_NE(r.fail.code, XE_NOERROR) << r.result << " +- " << r.abserr;
}

TEST(AdaptiveCalls, NeedsNoRecordOfItsSubintervals)
{
    double result = 0, abserr;
    ErrorRecord fail;
    // nullptr stands where the record goes, which is why this calls the integrator directly:
    // Answer::from would pass the address of its own record.
    d01ajc([](double x) { return x; }, 0, 1, 0, 1e-9, 100, &result, &abserr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_DOUBLE_EQ(result, 0.5);
    // The integral of exp(-x) cos(x) from 0 to infinity is 1 / (1 + 1) = 0.5.
    d01asc([](double x) { return std::exp(-x); }, 0, 1, Xel_Cosine, 50, 100, 1e-9, &result, &abserr, nullptr, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_NEAR(result, 0.5, 1e-9);
}

// The weight and the length of the range leave the numbers, the integral doesn't.
TEST(AdaptiveCalls, MeetsTheIntegrandBeforeAWeightUnderflows)
{
    // The exact value is f * length^(alfa + 1) / (alfa + 1). In the first row that is 1e200 *
    // 1e-330 / 3 = 1e-130 / 3, and 1e-330 is below the smallest double. In the last row 1e440
    // would overflow before 1e-200 could bring it back to 1e240. So f has to be multiplied in
    // before the powers are complete.
    const struct {
        Xel_Integrand f;
        double length, alfa, exact;
    } cases[] = {{[](double) { return 1e200; }, 1e-110, 2, 1e-130 / 3},
                 {[](double) { return 1e200; }, 1e-110, 3, 1e-240 / 4},
                 {[](double) { return 1e-200; }, 1e110, 3, 1e240 / 4}};
    for (const auto& c : cases) {
        Answer<> r;
        r.from(d01apc, c.f, 0, c.length, c.alfa, 0, Xel_Alg, 0, 1e-9, 50);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // Compared as a ratio, since an absolute tolerance would mean nothing for values from
        // 1e-240 to 1e240.
        EXPECT_NEAR(r.result / c.exact, 1, 1e-9);
    }
}

// Spectra in joules and in hertz as well as in friendlier units.
TEST(AdaptiveCalls, SeeInfiniteRangesInAnyUnitOfX)
{
    const struct {
        const char* what;
        double exact;  // over a half-axis
        double (*f)(double x);
    } cases[] = {
        {"decay", 1.0, [](double x) { return std::exp(-x); }},
        {"bell", std::sqrt(std::numbers::pi) / 2, [](double x) { return std::exp(-x * x); }},
        {"slow", std::numbers::pi / 2, [](double x) { return 1 / (1 + x * x); }},
        {"singular", std::sqrt(std::numbers::pi), [](double x) { return std::exp(-x) / std::sqrt(x); }},
    };
    // Stretches f along x by unit and divides it by unit, which leaves the integral as it was. One
    // exact value thus serves all units.
    struct Scaled {
        double unit;
        double (*f)(double x);
        static double value(double x, Xel_Comm* comm)
        {
            const auto& self = *static_cast<const Scaled*>(comm->user_data);
            // The absolute value mirrors f, so the same function serves the upper half-axis, the
            // lower one and both together, where the integral is twice as large.
            return self.f(std::abs(x) / self.unit) / self.unit;
        }
    };
    for (const auto& c : cases)
        for (const double unit : {1e-30, 1e-19, 1e-9, 1e-5, 1.0, 1e5, 1e14, 1e30})
            for (const double epsabs : {0.0, 1e-6})
                for (const Integer range : {Xel_UpperSemiInfinite, Xel_LowerSemiInfinite, Xel_Infinite}) {
                    SCOPED_TRACE(testing::Message() << c.what << " " << unit << " " << epsabs << " " << range);
                    // Lives on the stack of this pass and is read through comm during the call, so
                    // it has to be declared before comm is used and stay in scope until the twin
                    // returns.
                    Scaled scaled{unit, c.f};
                    Xel_Comm comm{};
                    comm.user_data = &scaled;
                    Answer<> r;
                    r.from_twin(d01smc, &comm, Scaled::value, range, 0, epsabs, 1e-6, 200);
                    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
                    EXPECT_NEAR(r.result, (range == Xel_Infinite ? 2 : 1) * c.exact, 1e-5);
                    // The record is kept in the variable that maps the range onto 0 to 1. Its
                    // outer ends are therefore exactly 0 and 1, whatever the unit or the
                    // direction.
                    EXPECT_EQ(r.qp.sub_int_beg_pts[0], 0.0);
                    EXPECT_EQ(r.qp.sub_int_end_pts[r.qp.num_subint - 1], 1.0);
                }
}

// Photons above a threshold in Hz, where points near it run together with it, and the integrand is infinite.
TEST(AdaptiveCalls, ReachBoundsFarFromZero)
{
    Answer<> r;
    r.from(
        d01amc,
        [](double x) {
            // Near 3e12 neighbouring doubles are about 5e-4 apart. An x closer to the bound than
            // half of that rounds to the bound itself, t becomes 0 and the integrand infinite.
            const double t = (x - 3e12) / 1e12;
            return std::exp(-t) / std::sqrt(t);
        },
        Xel_UpperSemiInfinite, 3e12, 0, 1e-6, 200);
    EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
    // Substituting t gives dx = 1e12 dt, and exp(-t) / sqrt(t) integrates to sqrt(pi) over the
    // half-axis.
    EXPECT_NEAR(r.result / 1e12, std::sqrt(std::numbers::pi), 1e-6);
}

// f may have no value beyond either end, as a spline. Their mean and half their distance are rounded, and mustn't lead
// there.
TEST(AdaptiveCalls, StayWithinTheRange)
{
    // Static, so that f can use them without a capture. They always hold the range in ascending
    // order, also for the call that integrates from b to a.
    static double a, b;
    static int strayed;
    const auto f = [](double x) {
        // Adds 1 for a point outside and 0 otherwise. A point equal to an end is allowed.
        strayed += x < a || x > b;
        return std::sqrt(x);
    };
    for (int i = 0; i < 20; ++i)
        for (int j = i + 1; j < 100; ++j) {
            // Most tenths have no exact double, so the mean and half-length of these 1790 ranges
            // are rounded in many different ways.
            a = i / 10.0;
            b = j / 10.0;
            strayed = 0;
            Answer<> r[4];
            r[0].from(d01anc, f, a, b, 100, Xel_Cosine, 0, 1e-6, 200);
            r[1].from(d01anc, f, b, a, 100, Xel_Sine, 0, 1e-6, 200);
            r[2].from(d01apc, f, a, b, -0.5, 0.5, Xel_Alg, 0, 1e-6, 200);
            // The singular point lies 30% of the way from a to b, thus strictly inside. Only the
            // places of evaluation matter in this test; results and codes aren't looked at.
            r[3].from(d01aqc, f, a, b, 0.7 * a + 0.3 * b, 0, 1e-6, 200);
            EXPECT_EQ(strayed, 0) << a << " to " << b;
        }
}

// A year in seconds, with decays in hours or in microseconds after its beginning and before its end.
TEST(AdaptiveCalls, SeeLayersBesideTheEnds)
{
    static constexpr double range = 3e7;
    static double width;
    const auto early = [](double x) { return std::exp(-x / width) / width; };
    // The layer at the beginning contributes 1 and the one at the end 2, hence 3 in all and -3
    // from range to 0.
    const auto both = [](double x) { return (std::exp(-x / width) + 2 * std::exp((x - range) / width)) / width; };
    for (const double now : {1e4, 1e2, 1.0, 1e-3})
        for (const double epsabs : {0.0, 1e-6}) {
            SCOPED_TRACE(testing::Message() << now << " " << epsabs);
            // The lambdas read the static width, so it must be set before the five calls.
            width = now;
            Answer<> r[5];
            r[0].from(d01ajc, early, 0, range, epsabs, 1e-6, 200);
            r[1].from(d01akc, early, 0, range, epsabs, 1e-6, 200);
            // With t = x / width this is the integral of exp(-t) sin(t), which is 0.5 at each
            // width.
            r[2].from(d01anc, early, 0, range, 1 / width, Xel_Sine, epsabs, 1e-6, 200);
            r[3].from(d01ajc, both, 0, range, epsabs, 1e-6, 200);
            r[4].from(d01ajc, both, range, 0, epsabs, 1e-6, 200);
            const double exact[] = {1, 1, 0.5, 3, -3};
            for (int i = 0; i < 5; ++i) {
                EXPECT_EQ(r[i].fail.code, XE_NOERROR) << i << r[i].fail.message;
                EXPECT_NEAR(r[i].result, exact[i], 1e-5) << i;
            }
        }
}

// A range so wide that only the point in its middle, or at a power of ten, sees the density.
TEST(AdaptiveCalls, SeeDensitiesInWideRanges)
{
    static double mean;
    const auto density = [](double x) {
        return std::exp(-0.5 * (x - mean) * (x - mean)) / std::sqrt(2 * std::numbers::pi);
    };
    for (const double epsabs : {0.0, 1e-8}) {
        mean = 0.5;
        for (const double end : {1e3, 1e4, 1e5, 1e12})
            for (const auto integrate : {d01ajc, d01akc}) {
                Answer<> r;
                // The range runs downwards, so the integral of the density is -1. Its middle is 0,
                // where a density with mean 0.5 is still about 0.35; at the ends it is nothing.
                r.from(integrate, density, end, -end, epsabs, 1e-8, 200);
                EXPECT_EQ(r.fail.code, XE_NOERROR) << end << r.fail.message;
                EXPECT_NEAR(r.result, -1, 1e-7) << end;
            }
        // Far from 0 for a hill of width 1, so the infinite range has to be sampled at about the
        // right scale to meet it.
        mean = 100;
        Answer<> r;
        r.from(d01amc, density, Xel_Infinite, 0, epsabs, 1e-8, 200);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.result, 1, 1e-7);
    }

    // With too few subintervals to get there, what they have found is kept.
    mean = 0;
    Answer<> r;
    // 1e-10 is out of reach with 10 subintervals, yet the result must hold nearly the whole hill
    // rather than fall back to 0.
    r.from(d01ajc, density, -333, 333, 0, 1e-10, 10);
    EXPECT_EQ(r.fail.code, XE_QUAD_MAX_SUBDIV);
    EXPECT_NEAR(r.result, 1, 1e-4);
}

// Resonances, decays and singularities at a point that the caller names, much narrower than the range on either side.
TEST(AdaptiveCalls, SeePeaksAtBreakPoints)
{
    constexpr double pi = std::numbers::pi;
    const struct {
        const char* what;
        // top is the break point, and f is stretched by width around it. Near a, the range begins
        // at t = -6.67 / 0.05 = -133.4, which cuts off about 0.0075 of pi; hence the arctangent in
        // the exact value. The other rows neglect tails far below the tolerance of 1e-5.
        double top, width, exact;
        double (*f)(double t);
    } cases[] = {
        {"resonance near a", 6.67, 0.05, pi / 2 + std::atan(6.67 / 0.05), [](double t) { return 1 / (1 + t * t); }},
        {"resonance", 3e5, 0.05, pi, [](double t) { return 1 / (1 + t * t); }},
        {"hill", 6e5, 1e-2, std::sqrt(pi), [](double t) { return std::exp(-t * t); }},
        {"hill between them", 3e5, 10, std::sqrt(pi), [](double t) { return std::exp(-t * t); }},
        {"decay", 3e5, 1e-2, 1, [](double t) { return t < 0 ? 0 : std::exp(-t); }},
        {"singular decay", 1, 1e-2, std::sqrt(pi), [](double t) { return t <= 0 ? 0 : std::exp(-t) / std::sqrt(t); }},
    };
    // The integrand captures nothing, so each case hands it its shape through these. They must be
    // assigned before the call, which also takes the address of top as its list of break points.
    static double top, width;
    static double (*peak)(double t);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        top = c.top, width = c.width, peak = c.f;
        Answer<> r;
        r.from(
            d01alc, [](double x) { return peak((x - top) / width) / width; }, 0, 1e6, 1, &top, 0, 1e-6, 200);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.result, c.exact, 1e-5);
    }
    const Xel_Integrand decay = [](double x) { return std::exp(-x); };
    const double inside = 1;
    Answer<> r;
    // The break point makes two pieces, so a limit of 3 leaves a single bisection. The tail beyond
    // 1 holds exp(-1), about 0.37, at the very beginning of a piece 1e9 long.
    r.from(d01alc, decay, 0, 1e9, 1, &inside, 0, 1e-6, 3);
    EXPECT_EQ(r.fail.code, XE_QUAD_MAX_SUBDIV) << "there is no room for the tail";
}

// -0.6 + 0.5 is a little more than -0.1.
TEST(AdaptiveCalls, TakeNoRoundingErrorAtABreakPointForAPeak)
{
    // The sum rounds to about 3e-17 above -0.1, so f is still 1 on a sliver just after the break
    // point. That sliver adds nothing to the integral of 0.5 but looks like a very narrow peak.
    const Xel_Integrand pulse = [](double x) { return x >= -0.6 && x < -0.6 + 0.5 ? 1.0 : 0.0; };
    const double end = -0.1;
    for (const double epsrel : {1e-3, 1e-9}) {
        Answer<> r;
        r.from(d01alc, pulse, -1, 0, 1, &end, 0, epsrel, 200);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.result, 0.5, epsrel);
    }
}

// Where f is nothing elsewhere, what it holds beside an end counts, whatever its shape.
TEST(AdaptiveCalls, NeverTakeSingularLayersForNothing)
{
    const Xel_Integrand steep = [](double x) { return std::pow(x, -0.9) * std::exp(-1e6 * x); };
    const Xel_Integrand divergent = [](double x) { return std::pow(x, -1.5) * std::exp(-1e6 * x); };
    Answer<> r[4];
    r[0].from(d01ajc, steep, 0, 1, 0, 1e-6, 200);
    EXPECT_EQ(r[0].fail.code, XE_NOERROR) << r[0].fail.message;
    // The integral of x^-0.9 exp(-s x) over the half-axis is Gamma(0.1) * s^-0.1, here about 2.39;
    // what lies beyond 1 is negligible.
    EXPECT_NEAR(r[0].result, std::tgamma(0.1) * std::pow(1e6, -0.1), 1e-5);
    r[1].from(d01ajc, divergent, 0, 1, 0, 1e-6, 200);
    EXPECT_EQ(r[1].fail.code, XE_QUAD_NO_CONV) << r[1].fail.message;
    r[2].from(
        d01ajc, [](double x) { return std::exp(-1e6 * x); }, 0, 1, 0, 1e-6, 1);
    // The integral is only 1e-6 and one subinterval leaves no room to resolve it. It must still be
    // reported, not passed off as a good 0.
    EXPECT_EQ(r[2].fail.code, XE_QUAD_MAX_SUBDIV) << r[2].fail.message;
    r[3].from(d01amc, divergent, Xel_UpperSemiInfinite, 0, 0, 1e-6, 200);
    // On the infinite range the kind of failure is left open; it just mustn't count as success.
    EXPECT_NE(r[3].fail.code, XE_NOERROR);
}

// The foot of one layer leads to it, which is no reason to forget the other.
TEST(AdaptiveCalls, SeeLayersAtBothEnds)
{
    static constexpr auto peak = [](double t) { return 1 / (1 + t * t); };
    // The half resonance at 0 gives pi / 2 and the hill t exp(-t) before 1 gives 1. decay_at_a has
    // the same two areas the other way round, so both functions share one exact value.
    const Xel_Integrand hill_at_b = [](double x) {
        const double t = (1 - x) / 1.6e-4;
        return peak(x / 1e-7) / 1e-7 + t * std::exp(-t) / 1.6e-4;
    };
    const Xel_Integrand decay_at_a = [](double x) { return std::exp(-x / 1e-9) / 1e-9 + peak((1 - x) / 1e-6) / 1e-6; };
    for (const Xel_Integrand f : {hill_at_b, decay_at_a}) {
        Answer<> r[3];
        r[0].from(d01ajc, f, 0, 1, 0, 3e-4, 300);
        r[1].from(d01akc, f, 0, 1, 0, 3e-4, 300);
        // With a frequency of 0 the cosine is 1 everywhere, so the weighted integrator has to find
        // the same integral as the other two.
        r[2].from(d01anc, f, 0, 1, 0, Xel_Cosine, 0, 3e-4, 300);
        for (const Answer<>& answer : r) {
            EXPECT_EQ(answer.fail.code, XE_NOERROR) << answer.fail.message;
            EXPECT_NEAR(answer.result, 1 + std::numbers::pi / 2, 1e-3);
        }
    }
}

// What one integration has found isn't integrated anew, unless it hid something.
TEST(AdaptiveCalls, KeepWhatTheyHaveFound)
{
    constexpr Integer search = 32, first_integration = 1000;  // evaluations that the subintervals don't show
    const struct {
        const char* what;
        double a, b, exact;
        // most is the limit passed to the integrator, beside_subintervals the evaluations allowed
        // on top of those that the record explains.
        Integer most, beside_subintervals;
        double (*f)(double x);
    } cases[] = {
        {"decay", 0, 1e4, 1, 10, search, [](double x) { return std::exp(-x); }},
        {"singular decay", 1, 5001, std::tgamma(0.1), 200, search,
         [](double x) { return std::pow(x - 1, -0.9) * std::exp(1 - x); }},
        {"decay that hides a rise", 0, 3e4, 4 / 3.0, 200, search + first_integration,
         [](double x) { return std::exp(-x) + std::exp(3 * (x - 3e4)); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Answer<> r;
        r.from(d01ajc, c.f, c.a, c.b, 0, 1e-6, c.most);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        EXPECT_NEAR(r.result / c.exact, 1, 1e-6);
        // A bisection replaces one subinterval by two new ones, so n of them took 2n - 1
        // applications of the 21-point rule. For n = 10 that is 21 * 19 = 399, and the plain decay
        // may use at most 32 more. The case with a hidden rise may also throw away a first
        // integration.
        EXPECT_LE(r.qp.fun_count - 21 * (2 * r.qp.num_subint - 1), c.beside_subintervals);
    }
}

// There is nothing to look for where rounding errors or a bad point end the integration, without room for subintervals,
// or between equal points.
TEST(AdaptiveCalls, EvaluateNothingBesideTheirRuleWhereItWouldNotHelp)
{
    const auto one = [](double) { return 1.0; };
    const auto decay = [](double x) { return std::exp(-x); };
    const auto singular = [](double x) { return std::pow(x - 1, -0.9) * std::exp(1 - x); };
    Answer<> r[5];
    r[0].from(d01ajc, one, 0, 1, 0, 0, 50);
    r[1].from(d01akc, one, 0, 1, 0, 0, 50);
    r[2].from(d01ajc, decay, 0, 1e4, 0, 1e-6, 1);
    r[3].from(d01akc, decay, 0, 1e4, 0, 1e-6, 1);
    r[4].from(d01akc, singular, 1, 5001, 0, 1e-6, 200);
    const Integer codes[] = {XE_QUAD_ROUNDOFF_TOL, XE_QUAD_ROUNDOFF_TOL, XE_QUAD_MAX_SUBDIV, XE_QUAD_MAX_SUBDIV,
                             XE_QUAD_BAD_SUBDIV};
    // The number of points in one application of the rule: 21 for d01ajc, 61 for d01akc.
    const Integer points[] = {21, 61, 21, 61, 61};
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(r[i].fail.code, codes[i]) << r[i].fail.message;
        // Equality, not a bound: a single evaluation spent on a search would break it.
        EXPECT_EQ(r[i].qp.fun_count, points[i] * (2 * r[i].qp.num_subint - 1)) << i;
    }
    const double twice[] = {0.5, 0.5};
    Answer<> pieces;
    pieces.from(d01alc, decay, 0, 1, 2, twice, 0, 1e-6, 200);
    // The repeated point makes the pieces 0 to 0.5, 0.5 to 0.5 and 0.5 to 1. The empty one costs
    // its 21 points as well, and no piece costs more.
    EXPECT_EQ(pieces.qp.fun_count, 3 * 21);
}

// The layer is a billionth of the range, and ten bisections don't get near it.
TEST(AdaptiveCalls, TellOfLayersThatTheyHadNoRoomFor)
{
    for (const auto integrate : {d01ajc, d01akc}) {
        Answer<> r;
        r.from(
            integrate, [](double x) { return std::exp(-x); }, 0, 1e9, 0, 1e-6, 10);
        EXPECT_EQ(r.fail.code, XE_QUAD_MAX_SUBDIV) << r.fail.message;
        // The integral is 1 and sits where the subintervals are far too wide to show it. A small
        // abserr beside a result near 0 would hide the loss, so the estimate has to admit it.
        EXPECT_GT(r.abserr, 0.1);
    }
}

// A wave that hardly decays isn't taken for a hill of some width; one that decays is, whatever the unit of x.
TEST(AdaptiveCalls, TellWavesFromHillsInInfiniteRanges)
{
    Answer<> wave, hill;
    wave.from(
        d01amc, [](double x) { return std::sin(x) / x; }, Xel_UpperSemiInfinite, 0, 0, 1e-6, 200);
    EXPECT_NE(wave.fail.code, XE_NOERROR);
    // The result must stay near pi / 2 even though the call reports a failure.
    EXPECT_NEAR(wave.result, std::numbers::pi / 2, 0.3);
    hill.from(
        d01amc, [](double x) { return std::exp(-1e6 * x) * std::cos(1e7 * x); }, Xel_UpperSemiInfinite, 0, 0, 1e-6,
        200);
    EXPECT_EQ(hill.fail.code, XE_NOERROR) << hill.fail.message;
    // The integral of exp(-p x) cos(q x) is p / (p^2 + q^2), here 1e6 / 1.01e14 = 1e-6 / 101. The
    // tolerance is about 1e-5 of that.
    EXPECT_NEAR(hill.result, 1e-6 / 101, 1e-13);
}
