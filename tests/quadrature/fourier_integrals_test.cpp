// Fourier integrals from a to infinity.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <string>
#include <vector>

#include "quadrature/answer.hpp"

using std::numbers::pi;
using xel::test::FourierAnswer;

// Integrates f(x) times a cosine or sine of omega x from a finite start to infinity, and compares
// the results with closed forms. Each test hands the routine and its arguments to a FourierAnswer,
// through from for d01asc, or through from_twin for d01ssc when the integrand needs data from an
// Xel_Comm. It then reads the result, the error estimate, the error record and the details of each
// interval in qp. The last three numbers passed are the most intervals, the most subintervals in
// each, and the absolute tolerance.
TEST(FourierIntegrals, MatchClosedForms)
{
    const auto decay = [](double x) { return std::exp(-x); };
    const struct {
        const char* what;
        // For exp(-x) the cosine gives 1 / (1 + omega^2) and the sine omega / (1 + omega^2), so a
        // frequency of 0.25 gives 1 / 1.0625. For 1 / sqrt(x) the cosine gives sqrt(pi / (2
        // omega)), which is 1 at pi / 2.
        double exact;
        double (*f)(double);
        double omega;
        Xel_TrigWeight weight;
    } cases[] = {
        {"cosine", 0.5, decay, 1, Xel_Cosine},
        {"sine", 0.5, decay, 1, Xel_Sine},
        {"negative frequency", -0.5, decay, -1, Xel_Sine},
        {"long waves", 1 / 1.0625, decay, 0.25, Xel_Cosine},
        {"short waves", 100 / 10001.0, decay, 100, Xel_Sine},
        {"slow decay", 1, [](double x) { return 1 / std::sqrt(x); }, pi / 2, Xel_Cosine},
        {"no decay to speak of", pi / 2, [](double x) { return 1 / x; }, 3, Xel_Sine},
        {"no wave", 1, decay, 0, Xel_Cosine},
        {"nothing", 0, decay, 0, Xel_Sine},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        FourierAnswer r;
        r.from(d01asc, c.f, 0, c.omega, c.weight, 100, 200, 1e-9);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // The small allowance is for rounding where the error estimate is itself zero or nearly
        // so.
        EXPECT_LE(std::abs(r.result - c.exact), r.abserr + 1e-16) << r.result;
        EXPECT_LE(r.abserr, 1e-9);
        for (Integer i = 0; i < r.qp.intervals; ++i) {
            // Without a wave, the errors listed for the intervals must be zero; with one, each
            // must be positive and no larger than the total.
            EXPECT_EQ(r.qp.interval_error[i] > 0, c.omega != 0);
            EXPECT_LE(r.qp.interval_error[i], r.abserr);
        }
    }
}

// The first half-period is 3e300 long, and all that there is lies at its very start.
TEST(FourierIntegrals, SeeWhatWavesOfAnyLengthBeginWith)
{
    for (const double omega : {0.7, 0.1, 0.01, 1e-3, 1e-5, 1e-12, 1e-300}) {
        SCOPED_TRACE(omega);
        FourierAnswer bell, slope;
        bell.from(
            d01asc, [](double x) { return std::exp(-x * x); }, 0, omega, Xel_Cosine, 50, 200, 1e-6);
        EXPECT_EQ(bell.fail.code, XE_NOERROR) << bell.fail.message;
        EXPECT_NEAR(bell.result, std::sqrt(pi) / 2 * std::exp(-omega * omega / 4), 1e-6);
        // Starting at 2 shifts the phase: with t = x - 2 this is exp(-t) times the sine of omega
        // (t + 2). The negative frequency then turns the sign of the whole.
        slope.from(
            d01asc, [](double x) { return std::exp(2 - x); }, 2, -omega, Xel_Sine, 50, 200, 1e-6);
        EXPECT_EQ(slope.fail.code, XE_NOERROR) << slope.fail.message;
        EXPECT_NEAR(slope.result, -(std::sin(2 * omega) + omega * std::cos(2 * omega)) / (1 + omega * omega), 1e-6);
    }
}

// What lies far from the start, or ends soon after it, is a small part of a half-period, or comes after many of them.
TEST(FourierIntegrals, SeeBumpsAndSteepStartsAnywhere)
{
    struct Bump {
        double middle, width;
    };
    for (const double omega : {0.003, 0.01, 0.03, 0.07, 0.3, 0.6, 0.95, 1.0, 1.17, 2.0}) {
        SCOPED_TRACE(omega);
        // The bump is a copy that isn't const, because its address goes into user_data.
        for (Bump bump : {Bump{6.5, 0.5}, {27, 1}, {40, 2}, {99, 1}, {156, 1}, {156, 3}, {190, 1}}) {
            SCOPED_TRACE(bump.middle);
            Xel_Comm comm{};
            comm.user_data = &bump;
            const auto f = [](double x, Xel_Comm* c) {
                const Bump& b = *static_cast<const Bump*>(c->user_data);
                return std::exp(-std::pow((x - b.middle) / b.width, 2));
            };
            FourierAnswer r;
            r.from_twin(d01ssc, &comm, f, 0, omega, Xel_Cosine, 100, 200, 1e-6);
            EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
            // This is the transform of the bump over the whole line. Starting at 0 loses nothing
            // that counts, as the nearest bump has its middle 13 widths away.
            const double size = bump.width * std::sqrt(pi) * std::exp(-std::pow(omega * bump.width / 2, 2));
            EXPECT_NEAR(r.result, size * std::cos(omega * bump.middle), 1e-6);
        }
        // The integral is about 1 / 900, a thousand times the tolerance, but nearly all of it lies
        // within the first hundredth of x. Missing it can't pass for accuracy.
        FourierAnswer steep;
        steep.from(
            d01asc, [](double x) { return std::exp(-900 * x); }, 0, omega, Xel_Cosine, 100, 200, 1e-6);
        EXPECT_NEAR(steep.result, 900 / (810000 + omega * omega), 1e-6);
    }
}

// What comes before a bump may be a few times the tolerance. A few intervals leave no room to look for one.
TEST(FourierIntegrals, TellTheFootOfABumpFromNothing)
{
    // The foot contributes 0.01 / 1.36, about seven times the tolerance, and the bump at 30 comes
    // much later. The second integrand is zero throughout and must succeed with only five
    // intervals.
    FourierAnswer late, nothing;
    late.from(
        d01asc, [](double x) { return 0.01 * std::exp(-x) + std::exp(-(x - 30) * (x - 30)); }, 0, 0.6, Xel_Cosine, 100,
        200, 1e-3);
    EXPECT_NEAR(late.result, 0.01 / 1.36 + std::sqrt(pi) * std::exp(-0.09) * std::cos(18), 1e-3);
    nothing.from(
        d01asc, [](double) { return 0.0; }, 0, 1, Xel_Cosine, 5, 200, 1e-6);
    EXPECT_EQ(nothing.fail.code, XE_NOERROR) << nothing.fail.message;
}

// The rule for the whole of the first interval gives next to nothing for the integral and for its error.
TEST(FourierIntegrals, SeeSteepStartsInAFewHalfPeriods)
{
    for (const double omega : {1.0, 1.1, 1.3, 2.0, 2.1}) {
        FourierAnswer r;
        // A result of zero would be wrong by 1.1e-3, nearly four times the tolerance.
        r.from(
            d01asc, [](double x) { return std::exp(-900 * x); }, 0, omega, Xel_Cosine, 50, 200, 3e-4);
        EXPECT_NEAR(r.result, 900 / (810000 + omega * omega), 3e-4) << omega;
    }
}

// In large units of x the start of the first interval is all, in small ones there are many empty intervals first.
TEST(FourierIntegrals, SeeTheIntegrandInAnyUnitOfX)
{
    // With t = x * unit, dx is dt / unit. The frequency is therefore multiplied by unit and the
    // tolerance divided by it, and the result times unit must be the same for all units.
    for (double unit : {1e-6, 1e-3, 1.0, 1e3, 1e5}) {
        SCOPED_TRACE(unit);
        Xel_Comm comm{};
        comm.user_data = &unit;
        const auto steep = [](double x, Xel_Comm* c) {
            const double t = x * *static_cast<const double*>(c->user_data);
            return t * std::exp(-t);
        };
        const auto bump = [](double x, Xel_Comm* c) {
            return std::exp(-std::pow(x * *static_cast<const double*>(c->user_data) - 30, 2));
        };
        for (const double omega : {0.3, 1.2, 3.0}) {
            const double square = omega * omega;
            FourierAnswer start, late;
            start.from_twin(d01ssc, &comm, steep, 0, omega * unit, Xel_Cosine, 100, 200, 1e-6 / unit);
            EXPECT_NEAR(start.result * unit, (1 - square) / std::pow(1 + square, 2), 1e-6);
            late.from_twin(d01ssc, &comm, bump, 0, omega * unit, Xel_Cosine, 100, 200, 1e-6 / unit);
            EXPECT_NEAR(late.result * unit, std::sqrt(pi) * std::exp(-square / 4) * std::cos(30 * omega), 1e-6);
        }
    }
}

TEST(FourierIntegrals, LessAccuracyCostsNoMore)
{
    for (const double omega : {0.3, 1.0, 1.9, 5.0}) {
        FourierAnswer rough, fine;
        // The pairs hold pointers, so that both answers are still there to be compared after the
        // loop.
        for (const auto& [r, epsabs] : {std::pair{&rough, 0.1}, {&fine, 1e-3}})
            r->from(
                d01asc, [](double x) { return std::exp(-x); }, 0, omega, Xel_Cosine, 50, 200, epsabs);
        // Some excess is allowed, since a looser tolerance may lead the search along another path.
        EXPECT_LE(rough.qp.fun_count, 1.5 * fine.qp.fun_count) << omega;
    }
}

// The sums agree to the last bit before the accuracy is reached.
TEST(FourierIntegrals, SurviveEqualSums)
{
    FourierAnswer bell, hump;
    // The tolerance is close to what doubles can resolve here, so later intervals soon add nothing
    // that changes the sum.
    bell.from(
        d01asc, [](double x) { return std::exp(-x * x); }, 0, 1, Xel_Cosine, 50, 500, 1e-14);
    EXPECT_NEAR(bell.result, std::sqrt(pi) / 2 * std::exp(-0.25), 1e-14);

    const double omega = 3.7, square = omega * omega;
    hump.from(
        d01asc, [](double x) { return x * x * std::exp(-x * x); }, 0, omega, Xel_Cosine, 50, 500, 1.78e-14);
    EXPECT_EQ(hump.fail.code, XE_NOERROR) << hump.fail.message;
    EXPECT_NEAR(hump.result, std::sqrt(pi) / 4 * (1 - square / 2) * std::exp(-square / 4), 1.78e-14);
}

// Where f hardly decays, the sums over the intervals alternate between 0 and twice the integral.
TEST(FourierIntegrals, DoNotTakeAnAlternatingSumForItsLimit)
{
    // Both integrals are 1 to within about 1e-11. Even at x = 500 the functions have fallen by no
    // more than 5e-4, so the swing of the sums has hardly shrunk.
    for (const Xel_Integrand f : {Xel_Integrand{[](double x) { return 1 / (1 + 1e-6 * x); }},
                                  Xel_Integrand{[](double x) { return std::exp(-1e-7 * x); }}}) {
        FourierAnswer r;
        r.from(d01asc, f, 0, 1, Xel_Sine, 50, 200, 1e-3);
        // The routine may fail here, but its error estimate must cover the true error in any case,
        // and success is only allowed with an estimate within the tolerance.
        EXPECT_LE(std::abs(r.result - 1), r.abserr) << r.result;
        EXPECT_TRUE(r.fail.code != XE_NOERROR || r.abserr <= 1e-3);
    }
}

TEST(FourierIntegrals, EndWhereTheirLimitGetsNoBetter)
{
    FourierAnswer r;
    // A tolerance of zero can't be met, so the run has to end by noticing that the extrapolated
    // limit has stopped improving. The value must still be good to 1e-13.
    r.from(
        d01asc, [](double x) { return 1 / std::sqrt(x); }, 0, pi / 2, Xel_Cosine, 200, 200, 0);
    EXPECT_EQ(r.fail.code, XE_QUAD_EXTRAPL_INT) << r.fail.message;
    EXPECT_NEAR(r.result, 1, 1e-13);
}

namespace {

// The handler is a lambda without captures, which can't reach a local variable, so the messages
// are collected here. The test clears them first in case it is run more than once.
std::vector<std::string> reports;

}  // namespace

// Every interval that fails is reported when it does, and the last word is that some did.
TEST(FourierIntegrals, ReportEachFailedInterval)
{
    FourierAnswer r;
    reports.clear();
    r.fail.handler = [](char* message, Integer, char*) { reports.push_back(message); };
    // Two subintervals are too few for sin(37 x^2), which oscillates ever faster, so all 13
    // intervals fail.
    r.from(
        d01asc, [](double x) { return 5 + std::sin(37 * x * x); }, 0, 0.5, Xel_Sine, 13, 2, 1e-9);

    ASSERT_EQ(r.qp.intervals, 13);
    // One message for each of the 13 intervals and one at the end. This is an assertion because
    // the loop below indexes the messages.
    ASSERT_EQ(reports.size(), 14u);
    // 11 and 12 take th although they end in 1 and 2.
    for (const auto& [k, text] : {std::pair{1, " 1 st interval\n  interval_flag[0] = 1 over sub-interval ( 0.0"},
                                  {2, " 2 nd "},
                                  {3, " 3 rd "},
                                  {4, " 4 th "},
                                  {11, " 11 th "},
                                  {12, " 12 th "}})
        EXPECT_NE(reports[k - 1].find(text), std::string::npos) << reports[k - 1];
    EXPECT_EQ(r.fail.code, XE_QUAD_MAX_INT);
    EXPECT_EQ(r.qp.subints_per_interval, 2);
    EXPECT_EQ(r.qp.interval_flag[12], 1);
}

TEST(FourierIntegrals, RefuseArguments)
{
    const struct {
        const char* says;
        // The first case breaks all three rules and the second two of them, so the expected texts
        // also fix the order of the checks: subintervals, then intervals, then the weight, for
        // which 0 is no valid value.
        Integer weight, intervals, subintervals;
    } cases[] = {
        {"maxsubint_per_int must not be less than 1", 0, 2, 0},
        {"maxintervals must not be less than 3", 0, 2, 1},
        {"wt_func", 0, 3, 1},
    };
    for (const auto& c : cases) {
        FourierAnswer r;
        r.from(
            d01asc, [](double) { return 0.0; }, 0, 1, c.weight, c.intervals, c.subintervals, 1e-9);
        EXPECT_TRUE(r.fail.says(c.says)) << r.fail.message;
        EXPECT_EQ(r.result, -7.0);
    }
}

TEST(FourierIntegrals, RefuseWavesWithoutLength)
{
    // An infinite frequency has half-periods of no length, and with NaN they have none that can be
    // told.
    for (const double omega : {HUGE_VAL, std::nan("")}) {
        FourierAnswer r;
        r.from(
            d01asc, [](double x) { return std::exp(-x); }, 0, omega, Xel_Sine, 50, 200, 1e-6);
        EXPECT_TRUE(r.fail.says("omega")) << r.fail.message;
    }
}

// One subinterval is allowed where there is a wave, but not for the plain integral that a zero
// frequency leaves. The message must still name the caller's own argument, and give the tolerance
// as it was passed.
TEST(FourierIntegrals, WithoutAWaveReportTheirOwnArguments)
{
    const auto f = [](double x) { return 1 / (1 + x * x); };
    FourierAnswer few, fine;
    few.from(d01asc, f, 0, 0, Xel_Cosine, 3, 1, 1e-9);
    EXPECT_TRUE(few.fail.says("maxsubint_per_int = 1")) << few.fail.message;
    fine.from(d01asc, f, 0, 0, Xel_Cosine, 3, 100, -1e-30);
    EXPECT_TRUE(fine.fail.says("epsabs = -1.0e-30.")) << fine.fail.message;
}
