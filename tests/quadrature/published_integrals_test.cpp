// The test integrals of the literature for each kind of difficulty: the true error keeps to the estimate, and the
// estimate to what was asked.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "quadrature/answer.hpp"

using std::numbers::pi;
using xel::test::Answer;

namespace {

constexpr Integer limit = 300;

double peak(double x, double alpha)
{
    // The peak at pi / 4 has the height 4^alpha and half of it at a distance of 4^-alpha: for
    // alpha = 5 these are 1024 and about 0.001.
    return std::exp2(-2 * alpha) / (std::pow(x - pi / 4, 2) + std::exp2(-4 * alpha));
}
double peak_integral(double alpha)
{
    // The antiderivative is atan(4^alpha (x - pi / 4)), taken from 0 to 1. The quarter in 1 - pi /
    // 4 = (4 - pi) / 4 has gone into the exponent, hence 2 * alpha - 2.
    return std::atan((4 - pi) * std::exp2(2 * alpha - 2)) + std::atan(pi * std::exp2(2 * alpha - 2));
}

double bell(double x) { return 1 / (32 * (std::pow(x - 1, 2) + std::exp2(-10))); }
double bell_principal_value()  // of bell(x) / (x - 2) from 0 to 5
{
    // With w = 1/32 the bell is w / ((x - 1)^2 + w^2), and partial fractions split off the pole.
    // Its principal value is log(3 / 2), from the distances 3 and 2 to the ends; 16 and 1 are the
    // squared distances of the ends from the bell's middle.
    const double w = 1.0 / 32;
    return (w * std::log(1.5) - w / 2 * std::log((16 + w * w) / (1 + w * w)) - std::atan(4 / w) - std::atan(1 / w)) /
           (1 + w * w);
}

// Not in rising order, so the integrator has to cope with break points as they come.
const double break_points[] = {std::sqrt(2.0), 1.0};

// rule: the evaluations that one subinterval takes, where that is always the same; pieces: the subintervals at first.
// clang-format off
const struct {
    const char* what;
    Integer rule, pieces;
    double exact;
    // Each case passes 0 as the absolute tolerance, so epsrel alone decides when to stop.
    void (*integrate)(Answer<>& r, double epsrel);
} cases[] = {
    {"algebraic and logarithmic end", 21, 1, 4.0, [](Answer<>& r, double e) {
        r.from(d01ajc, [](double x) { return std::log(1 / x) / std::sqrt(x); }, 0, 1, 0, e, limit); }},
    {"strong singularity", 21, 1, 100.0, [](Answer<>& r, double e) {
        // The integral of x^(p - 1) log(1 / x) from 0 to 1 is 1 / p^2, here with p = 0.1. Much of
        // it lies so close to 0 that bisection alone would hardly get there, and extrapolation has
        // to do the rest.
        r.from(d01ajc, [](double x) { return std::pow(x, -0.9) * std::log(1 / x); }, 0, 1, 0, e, limit); }},
    {"singularity inside", 21, 1, 2 * (std::sqrt(2.0 / 3) + std::sqrt(1.0 / 3)), [](Answer<>& r, double e) {
        r.from(d01ajc, [](double x) { return 1 / std::sqrt(std::abs(x - 1.0 / 3)); }, 0, 1, 0, e, limit); }},
    {"steep decay from a singularity", 0, 1, std::sqrt(pi / 5e4), [](Answer<>& r, double e) {
        // The exact value is that of the range up to infinity; the part beyond 1 is smaller than
        // exp(-50000) and vanishes in a double.
        r.from(d01ajc, [](double x) { return std::exp(-5e4 * x) / std::sqrt(x); }, 0, 1, 0, e, limit); }},
    {"discontinuity", 21, 1, std::exp(1.0) - std::exp(0.3), [](Answer<>& r, double e) {
        r.from(d01ajc, [](double x) { return x < 0.3 ? 0 : std::exp(x); }, 0, 1, 0, e, limit); }},
    {"peak", 21, 1, peak_integral(5), [](Answer<>& r, double e) {
        r.from(d01ajc, [](double x) { return peak(x, 5); }, 0, 1, 0, e, limit); }},
    {"from right to left", 21, 1, -2.0 / 3, [](Answer<>& r, double e) {
        r.from(d01ajc, [](double x) { return std::sqrt(x); }, 1, 0, 0, e, limit); }},
    {"high peak", 61, 1, peak_integral(8), [](Answer<>& r, double e) {
        r.from(d01akc, [](double x) { return peak(x, 8); }, 0, 1, 0, e, limit); }},
    {"oscillation", 61, 1, pi * ::j0(256.0), [](Answer<>& r, double e) {
        r.from(d01akc, [](double x) { return std::cos(256 * std::sin(x)); }, 0, pi, 0, e, limit); }},
    {"known singularities", 21, 3, 61 * std::log(2.0) + 77 * std::log(7.0) / 4 - 27, [](Answer<>& r, double e) {
        // The two break points divide 0 to 3 at 1 and sqrt(2), where the logarithm is infinite,
        // which makes the three pieces at the start.
        r.from(d01alc, [](double x) { return x * x * x * std::log(std::abs((x * x - 1) * (x * x - 2))); }, 0, 3, 2,
               break_points, 0, e, limit); }},
    {"to infinity", 15, 1, -pi * std::log(10.0) / 20, [](Answer<>& r, double e) {
        r.from(d01amc, [](double x) { return std::log(x) / (1 + 100 * x * x); }, Xel_UpperSemiInfinite, 0, 0, e,
               limit); }},
    {"from minus infinity", 15, 1, std::sqrt(pi), [](Answer<>& r, double e) {
        r.from(d01amc, [](double x) { return std::exp(x - 1) / std::sqrt(1 - x); }, Xel_LowerSemiInfinite, 1, 0, e,
               limit); }},
    {"over all numbers", 30, 1, std::sqrt(pi) * std::exp(-0.25), [](Answer<>& r, double e) {
        // The bound 99 has no meaning for a range over all numbers and must not influence the
        // result. Both half-lines are taken together, hence 30 evaluations instead of 15.
        r.from(d01amc, [](double x) { return std::exp(-x * x) * std::cos(x); }, Xel_Infinite, 99, 0, e, limit); }},
    {"sine times an exponential", 0, 1,
     (20 * std::sin(1024.0) - 1024 * std::cos(1024.0) + 1024 * std::exp(-20.0)) / (400 + 1024.0 * 1024),
     [](Answer<>& r, double e) {
        r.from(d01anc, [](double x) { return std::exp(20 * (x - 1)); }, 0, 1, 1024, Xel_Sine, 0, e, limit); }},
    {"sine times a logarithm", 0, 1, -0.12813684839916733, [](Answer<>& r, double e) {
        r.from(d01anc, [](double x) { return std::log(x); }, 0, 1, 10 * pi, Xel_Sine, 0, e, limit); }},
    {"cosine times a root", 0, 1, 0.29723016374891149, [](Answer<>& r, double e) {
        // The cosine is even, so the negative frequency must give the same as 16.
        r.from(d01anc, [](double x) { return 1 / std::sqrt(x); }, 0, 1, -16, Xel_Cosine, 0, e, limit); }},
    {"algebraic ends", 0, 1, pi / std::sqrt(1.0625 * 1.0625 - 1), [](Answer<>& r, double e) {
        r.from(d01apc, [](double x) { return 1 / (x + 1.0625); }, -1, 1, -0.5, -0.5, Xel_Alg, 0, e, limit); }},
    {"logarithm at one end", 0, 1, -0.18927518788209332, [](Answer<>& r, double e) {
        r.from(d01apc, [](double x) { return x == 0 ? 0 : std::pow(1 + std::pow(std::log(x), 2), -2); }, 0, 1, 0, 0,
               Xel_Alg_loga, 0, e, limit); }},
    {"logarithms at both ends", 0, 1, 2 - pi * pi / 6, [](Answer<>& r, double e) {
        r.from(d01apc, [](double) { return 1.0; }, 0, 1, 0, 0, Xel_Alg_loga_logb, 0, e, limit); }},
    {"principal value", 0, 1, bell_principal_value(), [](Answer<>& r, double e) {
        // The integrator supplies the factor 1 / (x - 2) itself, so the bell is passed without it.
        r.from(d01aqc, bell, 0, 5, 2, 0, e, limit); }},
};
// clang-format on

}  // namespace

TEST(PublishedIntegrals, TrueErrorWithinTheEstimate)
{
    for (const auto& c : cases) {
        for (double epsrel : {1e-3, 1e-6, 1e-9, 1e-11}) {
            SCOPED_TRACE(testing::Message() << c.what << " to " << epsrel);
            Answer<> r;
            c.integrate(r, epsrel);

            EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
            // The addition allows for the rounding of the exact value, which matters where abserr
            // gets close to the last digits.
            EXPECT_LE(std::abs(r.result - c.exact), r.abserr + 1e-15 * std::abs(c.exact));
            EXPECT_LE(r.abserr, epsrel * std::abs(r.result));
            if (c.rule != 0) {
                // A bisection replaces one subinterval by two new ones and evaluates both. From p
                // pieces to n subintervals that makes p + 2 (n - p) = 2n - p applications of the
                // rule: for 21 points, one piece and 5 subintervals, 21 * 9 = 189.
                EXPECT_EQ(r.qp.fun_count, c.rule * (2 * r.qp.num_subint - c.pieces));
            }
        }
    }
}

// The weights of the end-point rules, against the beta function and its derivative.
TEST(PublishedIntegrals, EveryAlgebraicWeight)
{
    // The logarithms of the gamma function avoid overflow and need positive arguments. The
    // smallest one below is alfa + 1 - h = 0.0999.
    const auto beta = [](double p, double q) { return std::exp(std::lgamma(p) + std::lgamma(q) - std::lgamma(p + q)); };
    for (double alfa : {-0.9, -0.5, 0.0, 0.5, 3.0}) {
        for (double other : {-0.75, 0.0, 2.5}) {
            SCOPED_TRACE(testing::Message() << alfa << ", " << other);
            Answer<> r;
            r.from(
                d01apc, [](double x) { return x * (1 - x); }, 0, 1, alfa, other, Xel_Alg, 0, 1e-10, limit);
            EXPECT_EQ(r.fail.code, XE_NOERROR) << r.fail.message;
            // The integrand x (1 - x) raises both exponents by one, and the beta function adds one
            // more: this gives alfa + 2 and other + 2.
            EXPECT_NEAR(r.result, beta(alfa + 2, other + 2), 1e-10 * r.result);

            // The logarithm is the derivative with respect to the exponent.
            const double h = 1e-4;
            // A central difference, whose error falls with h^2. For alfa = other = 0 the beta
            // function is 1 / (1 + h), and the result is -1, the integral of log(x). The
            // difference is less exact than the integrator, hence the wider tolerance below.
            const double derivative = (beta(alfa + 1 + h, other + 1) - beta(alfa + 1 - h, other + 1)) / (2 * h);
            // Replacing x by 1 - x swaps the ends, so the logarithm at b with exchanged exponents
            // has the same integral, and one derivative serves for both.
            for (const auto& [kind, p, q] : {std::tuple{Xel_Alg_loga, alfa, other}, {Xel_Alg_logb, other, alfa}}) {
                Answer<> s;
                s.from(
                    d01apc, [](double) { return 1.0; }, 0, 1, p, q, kind, 0, 1e-10, limit);
                EXPECT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
                EXPECT_NEAR(s.result, derivative, 1e-4 * std::abs(derivative));
            }
        }
    }
}

// Bisections beyond the levels whose moments are kept, and halves of a bisection on both sides of the length from which
// moments are needed.
TEST(PublishedIntegrals, OscillationsOnEveryLevel)
{
    Answer<> deep, seam;
    // At a frequency of 1e7 what counts lies near 0, and the integral is close to sqrt(pi / 2e7) =
    // 3.96e-4. Getting there takes many bisections of the left end.
    deep.from(
        d01anc, [](double x) { return 1 / std::sqrt(x); }, 0, 1, 1e7, Xel_Cosine, 0, 1e-9, limit);
    EXPECT_EQ(deep.fail.code, XE_NOERROR) << deep.fail.message;
    EXPECT_LE(std::abs(deep.result - 3.9637478454445653e-4), deep.abserr);

    // The frequency times the length of the range is 8 up to rounding, so bisections give 4, 2 and
    // so on, and rounding decides on which side of a limit a half falls. The kink of the root
    // inside the range makes bisections necessary. The digits of these numbers should be kept as
    // they are.
    const auto root = [](double x) { return std::sqrt(std::abs(x + 1.5859937718357477)); };
    seam.from(d01anc, root, -1.7816808374129225, -1.252796876393531, 15.126191356948118, Xel_Cosine, 0, 1e-9, limit);
    EXPECT_EQ(seam.fail.code, XE_NOERROR) << seam.fail.message;
    EXPECT_LE(std::abs(seam.result - 0.018832986621768325), seam.abserr);
}
