// Integrands that are infinite or not a number somewhere: a success always has a finite and honest result.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>

#include "quadrature/answer.hpp"

using std::numbers::pi;
using std::numbers::sqrt2;
using xel::test::Answer;
using xel::test::FourierAnswer;

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
// A variable and not a literal, because d01alc takes its break points by address.
constexpr double one = 1.0;
constexpr double infinity = std::numeric_limits<double>::infinity();

double root(double x) { return 1 / std::sqrt(std::abs(x)); }

// The spike at 0 swallows everything else in a running total.
double spike(double x) { return 1 / std::sqrt(std::abs(x - 1e-200)); }

// Nothing is left of it where the rules begin.
double decay(double x) { return std::exp(-std::abs(x) / 1e-8) / 1e-8; }

}  // namespace

TEST(NonFiniteIntegrands, SinglePointsAreAvoided)
{
    // clang-format off
    const struct {
        // Each case makes its own call, as the integrators differ in their parameters. The lambdas
        // capture nothing and so convert to the plain pointer.
        const char* what;
        double exact;
        void (*integrate)(Answer<>&);
    } cases[] = {
        {"infinite", 4, [](Answer<>& r) { r.from(d01ajc, root, -1, 1, 0, 1e-9, 200); }},
        {"huge", 4, [](Answer<>& r) { r.from(d01ajc, spike, -1, 1, 0, 1e-9, 200); }},
        {"not a number", 1.8921661407343661, [](Answer<>& r) {
            // The middle of the range is a point of the rule, and there 0 / 0 gives a NaN. The
            // integrand is smooth otherwise, so leaving out one point must not spoil the result.
            r.from(d01ajc, [](double x) { return std::sin(x) / x; }, -1, 1, 0, 1e-9, 200); }},
        {"infinite at the second bisection", 2 * std::sqrt(0.75) + 1, [](Answer<>& r) {
            // The pole at 0.25 is no point of the first rule's middle but becomes the middle of 0
            // to 0.5 once the range is halved. The exact value is 2 * sqrt(0.25) + 2 * sqrt(0.75).
            r.from(d01ajc, [](double x) { return root(x - 0.25); }, 0, 1, 0, 1e-9, 200); }},
        {"without extrapolation", 4, [](Answer<>& r) { r.from(d01akc, root, -1, 1, 0, 1e-6, 200); }},
        {"in a piece", 4, [](Answer<>& r) { r.from(d01alc, root, -1, 1, 0, nullptr, 0, 1e-9, 200); }},
        {"in pieces without length", 2, [](Answer<>& r) {
            // Break points may repeat and may coincide with the ends. The pieces between equal
            // points have no length, and they lie right on the pole.
            const double points[] = {0, 0, 1};
            r.from(d01alc, root, 0, 1, 3, points, 0, 1e-9, 200); }},
        {"in an infinite range", sqrt2 * std::log(1 + sqrt2) + pi / sqrt2, [](Answer<>& r) {
            // The infinite range is mapped to a finite one whose middle is x = 1, so the pole is
            // again met by the first rule.
            r.from(d01amc, [](double x) { return root(x - 1) / (1 + x); }, Xel_UpperSemiInfinite, 0, 0, 1e-9, 200); }},
        {"in the middle, beside a layer", 1, [](Answer<>& r) {
            // The whole integral of 1 sits within about 1e-7 of the left end. The other points
            // near the middle see practically 0, so the NaN must not lead to a quick success with
            // the result 0.
            r.from(d01ajc, [](double x) { return x == 0.5 ? not_a_number : decay(x); }, 0, 1, 0, 1e-9, 200); }},
        {"at 1, beyond a decay", 1, [](Answer<>& r) {
            r.from(d01amc, [](double x) { return x == 1 ? not_a_number : decay(x); }, Xel_UpperSemiInfinite, 0, 0, 1e-9,
                   200); }},
        {"between oscillations", 3.6180969516010884, [](Answer<>& r) {
            r.from(d01anc, root, -1, 1, 1, Xel_Cosine, 0, 1e-9, 200); }},
    };
    // clang-format on
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Answer<> r;
        c.integrate(r);
        EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
        // The small addition covers the rounding of the exact value and of the sum, in case abserr
        // is smaller still.
        EXPECT_LE(std::abs(r.result - c.exact), r.abserr + 1e-14);
    }
}

TEST(NonFiniteRanges, AreRefused)
{
    const auto f = [](double x) { return std::exp(-x * x); };
    for (const double end : {not_a_number, infinity, -infinity})
        for (const bool last : {false, true}) {
            // One end is replaced at a time, and the other stays finite, so the message has to
            // name the right parameter. Infinite ends are refused as well; d01amc takes its
            // infinite ranges by kind instead.
            const double a = last ? 0 : end, b = last ? end : 1;
            Answer<> r[5];
            r[0].from(d01ajc, f, a, b, 1e-6, 1e-6, 50);
            r[1].from(d01akc, f, a, b, 1e-6, 1e-6, 50);
            r[2].from(d01alc, f, a, b, 0, nullptr, 1e-6, 1e-6, 50);
            r[3].from(d01anc, f, a, b, 20, Xel_Cosine, 1e-6, 1e-6, 50);
            r[4].from(d01aqc, f, a, b, 0.5, 1e-6, 1e-6, 50);
            for (const Answer<>& answer : r) {
                EXPECT_EQ(answer.fail.code, XE_BAD_PARAM) << answer.result;
                EXPECT_TRUE(answer.fail.says(last ? "parameter b" : "parameter a")) << answer.fail.message;
            }
        }
}

TEST(NonFiniteIntegrands, IntervalsAreNeverASuccess)
{
    // None of these has a finite integral over the ranges below. The conditions x < 2 leave the
    // far part harmless, so the trouble is confined to a stretch inside. For 1e308 the range from
    // 0 to 4 would give 4e308, beyond the largest double of about 1.8e308.
    const Xel_Integrand integrands[] = {
        [](double) { return not_a_number; },
        [](double) { return infinity; },
        [](double x) { return x > 0.3 ? not_a_number : 1.0; },
        [](double x) { return x > 0.3 && x < 2 ? -infinity : 1.0; },
        [](double x) { return x > 0.3 && x < 2 ? not_a_number : decay(x); },
        [](double x) { return 1 / std::abs(x - 0.5); },  // diverges
        [](double x) { return x < 9 ? 1e308 : 0.0; },    // each subinterval is finite, their sum is not
    };
    // A common signature lets every integrand meet every integrator. The limit of 5000
    // subintervals is generous, so that an integrator has ample room to be misled into a success.
    void (*const integrators[])(Answer<>&, Xel_Integrand) = {
        [](Answer<>& r, Xel_Integrand f) { r.from(d01ajc, f, 0, 4, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01akc, f, 0, 4, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01alc, f, 0, 4, 1, &one, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01amc, f, Xel_Infinite, 0, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01anc, f, 0, 4, 9, Xel_Sine, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01apc, f, 0, 4, 0.5, 0, Xel_Alg, 1e-6, 1e-6, 5000); },
        [](Answer<>& r, Xel_Integrand f) { r.from(d01aqc, f, 0, 4, 1, 1e-6, 1e-6, 5000); },
    };
    for (std::size_t i = 0; i < std::size(integrands); ++i) {
        for (std::size_t j = 0; j < std::size(integrators); ++j) {
            SCOPED_TRACE(testing::Message() << "integrand " << i << ", integrator " << j);
            Answer<> r;
            integrators[j](r, integrands[i]);
            // Which error is reported doesn't matter here; a claimed success is the one wrong
            // answer.
            EXPECT_NE(r.fail.code, XE_NOERROR) << r.result << " +- " << r.abserr;
        }
        // The Fourier integrator has a result type of its own and can't be in the table.
        FourierAnswer r;
        r.from(d01asc, integrands[i], 0, 1, Xel_Cosine, 50, 500, 1e-6);
        EXPECT_NE(r.fail.code, XE_NOERROR) << i << ": " << r.result << " +- " << r.abserr;
    }
}

// The far end overflows there, but the extrapolation has seen enough before.
TEST(NonFiniteIntegrands, LeaveTheLimitFoundBefore)
{
    Answer<> r;
    r.from(
        d01amc, [](double x) { return x > 1e4 ? not_a_number : 1 / (std::sqrt(x) * (1 + x)); }, Xel_UpperSemiInfinite,
        0, 0, 1e-10, 200);
    // The part beyond 1e4, where the integrand is a NaN, amounts to about 2 / sqrt(1e4) = 0.02. An
    // error below 1e-4 is thus possible only by extrapolation from the part before it.
    EXPECT_EQ(r.fail.code, XE_QUAD_ROUNDOFF_TOL) << r.fail.message;
    EXPECT_LE(std::abs(r.result - pi), r.abserr);
    EXPECT_LE(r.abserr, 1e-4);
    // Using up all 200 subintervals would take 15 * (2 * 200 - 1) = 5985 evaluations, so this
    // shows that the integrator gives up early.
    EXPECT_LE(r.qp.fun_count, 1500);
}
