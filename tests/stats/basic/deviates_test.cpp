// Deviates: put back into their distributions they give the probability they came from.
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "support/error_record.hpp"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

// Both ends are extreme on purpose: the small values test the lower tail and those near 1 the
// upper one.
constexpr double probabilities[] = {1e-290, 1e-60, 1e-9, 0.003, 0.2, 0.4999, 0.5, 0.8, 0.99, 1.0 - 1e-9, 1.0 - 1e-15};
constexpr double parameters[] = {1e-3, 0.3, 1.0, 4.7, 60.0, 2.5e3, 1e6};

// A lower tail near 1 is known to fewer digits than the upper one.
void expect_tails(double p, double lower, double upper, const char* name, double a, double b)
{
    // The error is relative to the smaller tail. For p = 1 - 1e-9 a lower tail of exactly 1 would
    // be off by only 1e-9, while the matching upper tail of 0 is off by its whole size.
    const double error = p <= 0.5 ? lower / p - 1.0 : (upper - (1.0 - p)) / (1.0 - p);
    EXPECT_LT(std::fabs(error), 1e-10) << name << ' ' << p << ' ' << a << ' ' << b;
}

TEST(Deviates, LeadBackToTheirProbabilities)
{
    int lost = 0, cases = 0;
    for (const double p : probabilities) {
        ErrorRecord fail;
        // An x out of the range of numbers, or nearly so, is reported.
        const auto check = [&](const char* name, double x, double a, double b, auto tail) {
            ++cases;
            // The deviate was computed just before check was called, and the tails write to the
            // same record. The code must therefore be read before tail is called.
            if (fail.code == XE_PROBAB_CLOSE_TO_TAIL || fail.code == XE_RES_NOT_ACC) {
                ++lost;
                EXPECT_EQ(x, 0.0) << name;
                // A refusal is accepted unless the deviate lies well inside the range of numbers.
                // It does when the lower tail at 1e-290 is still below p and the upper tail at
                // 1e290 is already below 1 - p.
                EXPECT_FALSE(tail(Xel_LowerTail, 1e-290) < p && tail(Xel_UpperTail, 1e290) < 1.0 - p)
                    << name << ' ' << p << ' ' << a << ' ' << b;
                return;
            }
            // This leaves the lambda only, so the loops go on with the next case.
            ASSERT_EQ(fail.code, XE_NOERROR) << name << ' ' << p << ' ' << a << ' ' << b;
            expect_tails(p, tail(Xel_LowerTail, x), tail(Xel_UpperTail, x), name, a, b);
        };
        const double z = g01cec(p, &fail);
        check("normal", z, 0, 0, [&](auto tail, double x) { return g01eac(tail, x, &fail); });
        for (const double a : parameters) {
            const double chi = g01fcc(p, a, &fail);
            check("chi-square", chi, a, 0, [&](auto tail, double x) { return g01ecc(tail, x, a, &fail); });
            const double gamma = g01ffc(p, a, 3.0, 0.0, &fail);
            check("gamma", gamma, a, 0, [&](auto tail, double x) { return g01efc(tail, x, a, 3.0, &fail); });
            for (const double b : parameters) {
                const double f = g01fdc(p, a, b, &fail);
                check("F", f, a, b, [&](auto tail, double x) { return g01edc(tail, x, a, b, &fail); });
                const double beta = g01fec(p, a, b, 0.0, &fail);
                // Skipped values are left out of cases too. Doubles just below 1 are about 1e-16
                // apart, which is already 1e-13 of a distance of 0.001 from 1.
                if (beta > 0.999) continue;  // x itself has lost the digits there
                check("beta", beta, a, b, [&](auto tail, double x) {
                    double lower, upper, density;
                    // One call gives both tails, and the lambda picks the one asked for.
                    g01eec(x, a, b, 0.0, &lower, &upper, &density, &fail);
                    return tail == Xel_LowerTail ? lower : upper;
                });
            }
        }
    }
    // Keeps the test from passing by refusals: fewer than a quarter of the checked cases may be
    // reported as lost.
    EXPECT_LT(lost, cases / 4);
}

TEST(Deviates, HaveClosedForms)
{
    ErrorRecord fail;
    const double pi = std::acos(-1.0);
    for (const double p : {1e-8, 0.1, 0.5, 0.75, 0.99}) {
        // With 2 degrees of freedom the lower tail is 1 - exp(-x / 2), which is solved for x.
        // log1p keeps the digits of p = 1e-8.
        EXPECT_NEAR(g01fcc(p, 2.0, &fail) / (-2.0 * std::log1p(-p)), 1.0, 1e-14);
        // The lower tail of F with 2 and 2 degrees is x / (1 + x).
        EXPECT_NEAR(g01fdc(p, 2.0, 2.0, &fail) / (p / (1.0 - p)), 1.0, 1e-14);
        // The lower tail is 1 - (1 - x)^3, so x is 1 - (1 - p)^(1/3), written with expm1 and log1p
        // so that a small p keeps its digits.
        EXPECT_NEAR(g01fec(p, 1.0, 3.0, 0.0, &fail) / -std::expm1(std::log1p(-p) / 3.0), 1.0, 1e-14);
        // This is the arcsine distribution, whose deviate is the squared sine of pi p / 2.
        EXPECT_NEAR(g01fec(p, 0.5, 0.5, 0.0, &fail) / std::pow(std::sin(0.5 * pi * p), 2.0), 1.0, 1e-14);
    }
    // Far out, where only the power with which the distribution begins is left.
    EXPECT_NEAR(g01fec(1e-290, 1.02, 2.0, 0.0, &fail) / std::pow(1e-290 / 2.02, 1.0 / 1.02), 1.0, 1e-12);
    EXPECT_EQ(g01fec(0.0, 2.0, 3.0, 0.0, &fail), 0.0);
    EXPECT_EQ(g01fec(1.0, 2.0, 3.0, 0.0, &fail), 1.0);
    EXPECT_EQ(g01fdc(0.0, 2.0, 3.0, &fail), 0.0);
    // The way there leads past points where the tail has hardly a digit, or hardly a slope.
    EXPECT_NEAR(g01fdc(0.06, 175.0, 1.0, &fail), 0.27904206709467637, 1e-14);
    EXPECT_NEAR(g01fdc(0.66852137786099897, 1.6171770387965096, 300.90820947193748, &fail), 1.0746451589402390, 1e-14);
    EXPECT_NEAR(g01fdc(0.0223, 1975.6, 1.05, &fail), 0.195603815467216, 1e-14);
    // Few against many degrees of freedom: F is nearly the reciprocal of a chi-square value.
    EXPECT_NEAR(g01fdc(0.95, 1000.0, 1.0, &fail), 254.1868, 1e-4);
    EXPECT_NEAR(g01fdc(0.05, 100001.0, 100000.0, &fail), 0.9896509, 1e-7);
    // With so many degrees above, F is 5 divided by a chi-square value with 5 degrees. The
    // reciprocal swaps the tails, so 0.3 is paired with 0.7 and the product is 5.
    EXPECT_NEAR(g01fdc(0.3, 1e30, 5.0, &fail) * g01fcc(0.7, 5.0, &fail), 5.0, 1e-13);
    // The spread around 1 is about 2e-20, far less than the spacing of doubles, so the answer is
    // exactly 1.
    EXPECT_EQ(g01fdc(0.3, 1e40, 1e40, &fail), 1.0);
}

TEST(Deviates, OfTheNormalDistribution)
{
    ErrorRecord fail;
    EXPECT_EQ(g01cec(0.5, &fail), 0.0);
    EXPECT_NEAR(g01cec(0.975, &fail), 1.9599639845400542355, 1e-15);
    // 5e-324 is the smallest positive double.
    EXPECT_NEAR(g01cec(5e-324, &fail), -38.467405617144344, 1e-13);
    for (const double p : {1e-12, 0.01, 0.3, 0.7}) {
        // The two tails share p, so x cuts off p / 2 on each side. For p = 0.01 it is the negated
        // deviate of 0.005, about 2.576.
        const double x = g01fac(Xel_TwoTailSignif, p, &fail);
        EXPECT_DOUBLE_EQ(x, -g01cec(0.5 * p, &fail));
        EXPECT_DOUBLE_EQ(g01fac(Xel_UpperTail, p, &fail), -g01cec(p, &fail));
        // Near 0 as well, where the lower tail is nearly 1/2.
        EXPECT_DOUBLE_EQ(g01eac(Xel_TwoTailConfid, g01fac(Xel_TwoTailConfid, p, &fail), &fail), p);
    }
}

TEST(Deviates, OfStudentsDistribution)
{
    ErrorRecord fail;
    const auto t = [&](double p, double df) { return g01fbc(Xel_LowerTail, p, df, &fail); };
    EXPECT_EQ(t(0.5, 7.0), 0.0);
    EXPECT_NEAR(t(0.975, 1.0), 12.706204736174707, 1e-13);
    EXPECT_NEAR(t(0.975, 2.0), 4.302652729749464, 1e-14);
    // Near the middle the deviate is the distance of p from 1/2 divided by the density there, 1 /
    // sqrt(8) for 2 degrees. The tolerance is wide because 0.5 + 1e-9 is itself rounded by up to
    // 5e-17, some 5e-8 of the offset.
    EXPECT_NEAR(t(0.5 + 1e-9, 2.0) / (1e-9 * std::sqrt(8.0)), 1.0, 1e-7);
    EXPECT_NEAR(t(0.025, 10.0), -2.2281388520, 4e-7);
    // The worker's formula has a constant of its own.
    Integer ifail = 1;
    EXPECT_NEAR(t(0.975, 3.0), 3.1824490242, 1e-10);
    EXPECT_NEAR(g01fbf_f("l", 0.975, 3.0, &ifail, 1), 3.1824491163, 1e-10);

    for (const double df : {1.0, 1.001, 1.7, 2.0, 2.9, 3.0, 3.3, 8.0, 20.0, 33.0, 500.0, 1e5, 1e25}) {
        // From 3 degrees on a much larger relative error in t is accepted.
        const double allowed = df < 3.0 ? 1e-13 : 5e-5;  // of t
        for (const double p : {1e-250, 1e-12, 1e-5, 0.02, 0.3, 0.9}) {
            for (const Xel_TailProbability tail :
                 {Xel_LowerTail, Xel_UpperTail, Xel_TwoTailSignif, Xel_TwoTailConfid}) {
                // The deviate would be so near 0 that it is reported instead, as the end of this
                // test shows for 1 degree, and the ASSERT below would fail.
                if (df == 1.0 && tail == Xel_TwoTailConfid && p < 1e-13) continue;
                const double x = g01fbc(tail, p, df, &fail);
                ASSERT_EQ(fail.code, XE_NOERROR) << df << ' ' << p;
                // An error in t can't be read directly from probabilities, so t is moved by the
                // allowed error both ways and p must lie between the two results. Which of them is
                // larger depends on the tail and on the sign of x, hence fmin and fmax.
                const double nearer = g01ebc(tail, x * (1.0 - allowed), df, &fail);
                const double farther = g01ebc(tail, x * (1.0 + allowed), df, &fail);
                EXPECT_LE(std::fmin(nearer, farther), p) << df << ' ' << tail;
                EXPECT_GE(std::fmax(nearer, farther), p) << df << ' ' << tail;
            }
        }
    }
    EXPECT_EQ(t(0.5 - 1e-15, 1.0), 0.0);
    // Must follow its call directly, because the next call of t uses the same record.
    EXPECT_EQ(fail.code, XE_SOL_CLOSE_TO_ZERO);
    // For 1 degree t is about pi times the distance from 1/2, here pi * 1e-13, and is returned
    // rather than reported.
    EXPECT_NEAR(t(0.5 - 1e-13, 1.0), -3.14e-13, 1e-15);
}

}  // namespace
