// Tail probabilities against values in high precision (tools/distribution_references.py), and where such values end.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>
#include <string_view>

#include "support/error_record.hpp"
#include "xel/internal/g01.h"

using xel::test::ErrorRecord;

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
// The limit on terms handed to the non-central functions, mostly together with a tolerance of 0.0.
// A limit that is too low shows up as XE_CONV or XE_SERIES in the tests further down.
constexpr Integer enough_terms = 1000;

// One row of references.inc. The function name picks the branch in evaluate, and x holds the
// arguments in the order of the call, of which a function with fewer than four reads just the
// first ones.
struct Reference {
    std::string_view function;
    double x[4];
    // The lower value is a divisor in the test and so must not be 0. An upper value of 0 means
    // that there is nothing to compare.
    long double lower, upper;
};
constexpr Reference references[] = {
#include "references.inc"
};

struct Pair {
    double lower, upper;
};

// Calls f(tail, arguments..., fail) for two tails.
template <class F>
Pair both(F f, Xel_TailProbability lower = Xel_LowerTail, Xel_TailProbability upper = Xel_UpperTail)
{
    ErrorRecord fail;
    // Braces evaluate from left to right, so the call for the lower tail comes first, and one
    // error record serves both.
    const Pair pair{f(lower, &fail), f(upper, &fail)};
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return pair;
}

// Gives the two values that belong to the columns of the reference. Functions with a tail argument
// are called once for each tail, those with output pointers once for both, and the non-central
// ones and g01hac have no second value and return 0.0 for it.
Pair evaluate(const Reference& r)
{
    // The lambdas below copy this pointer and not the array, which is enough because r outlives
    // the calls.
    const double* const x = r.x;
    ErrorRecord fail;
    if (r.function == "g01eac") return both([=](auto tail, auto* fail) { return g01eac(tail, x[0], fail); });
    if (r.function == "g01ebc") {
        const auto t = [=](auto tail, auto* fail) { return g01ebc(tail, x[0], x[1], fail); };
        // For Student's t the lower column holds the two-tailed confidence and the upper column
        // the upper tail. Each call of both yields one value that is used, while the other is
        // still checked for its error code.
        return {both(t, Xel_TwoTailConfid, Xel_TwoTailSignif).lower, both(t).upper};
    }
    if (r.function == "g01ecc") return both([=](auto tail, auto* fail) { return g01ecc(tail, x[0], x[1], fail); });
    if (r.function == "g01edc")
        return both([=](auto tail, auto* fail) { return g01edc(tail, x[0], x[1], x[2], fail); });
    if (r.function == "g01gcc") return {g01gcc(x[0], x[1], x[2], 0.0, enough_terms, &fail), 0.0};
    if (r.function == "g01gec") return {g01gec(x[0], x[1], x[2], x[3], 0.0, enough_terms, &fail), 0.0};
    if (r.function == "g01hac") return {g01hac(x[0], x[1], x[2], &fail), 0.0};
    if (r.function == "g01gbc") return {g01gbc(x[0], x[1], x[2], 0.0, enough_terms, &fail), 0.0};

    Pair pair;
    double density;
    // All arguments are stored as doubles, and the discrete distributions take some of theirs as
    // whole numbers.
    const auto whole = [=](int i) { return static_cast<Integer>(x[i]); };
    // The last else takes every name that isn't listed, so a further function in references.inc
    // needs a branch before it, or its arguments go to g01eec.
    if (r.function == "g01bjc") g01bjc(whole(0), x[1], whole(2), &pair.lower, &pair.upper, &density, &fail);
    else if (r.function == "g01bkc") g01bkc(x[0], whole(1), &pair.lower, &pair.upper, &density, &fail);
    else if (r.function == "g01blc")
        g01blc(whole(0), whole(1), whole(2), whole(3), &pair.lower, &pair.upper, &density, &fail);
    else g01eec(x[0], x[1], x[2], 0.0, &pair.lower, &pair.upper, &density, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return pair;
}

TEST(Probabilities, BothTailsHaveTheirDigits)
{
    std::map<std::string_view, int> cases;
    for (const Reference& r : references) {
        ++cases[r.function];
        const Pair p = evaluate(r);
        // The logarithm of a small probability is rounded, and its error is that of the probability.
        const auto allowed = [](long double value) { return 5e-14 - 1e-15 * std::log(static_cast<double>(value)); };
        // The quotient measures the relative error, so a tiny tail has to have as many correct
        // digits as a large one. A difference would accept 0 for it.
        EXPECT_LT(std::fabs(p.lower / r.lower - 1), allowed(r.lower))
            << r.function << ' ' << r.x[0] << ' ' << r.x[1] << ' ' << r.x[2] << ": " << p.lower;
        if (r.upper == 0) continue;
        EXPECT_LT(std::fabs(p.upper / r.upper - 1), allowed(r.upper))
            << r.function << ' ' << r.x[0] << ' ' << r.x[1] << ' ' << r.x[2] << ": " << p.upper;
    }
    // One for each function that evaluate names. Should the table lose all rows of one of them,
    // this fails instead of testing less in silence.
    EXPECT_EQ(cases.size(), 12U);
}

TEST(Probabilities, TailsOfBothSignsBelongTogether)
{
    ErrorRecord fail;
    for (const double x : {-2.5, -1e-3, 0.0, 0.7, 12.0}) {
        const auto normal = [&](Xel_TailProbability tail) { return g01eac(tail, x, &fail); };
        const auto student = [&](Xel_TailProbability tail) { return g01ebc(tail, x, 3.5, &fail); };
        const auto check = [&](auto p) {
            EXPECT_DOUBLE_EQ(p(Xel_LowerTail) + p(Xel_UpperTail), 1.0);
            // Significance is twice the smaller tail: for -2.5 that is the lower one. At 0 either
            // would do, since both are 0.5 and the result is 1.
            EXPECT_DOUBLE_EQ(p(Xel_TwoTailSignif), 2.0 * p(x < 0.0 ? Xel_LowerTail : Xel_UpperTail));
            EXPECT_NEAR(p(Xel_TwoTailConfid) + p(Xel_TwoTailSignif), 1.0, 1e-15);
        };
        check(normal);
        check(student);
        // So many degrees of freedom make no difference.
        EXPECT_NEAR(g01ebc(Xel_LowerTail, x, 1e25, &fail), normal(Xel_LowerTail), 1e-15);
    }
}

// Arguments that overflow, cancel or never end when they are taken without care.
TEST(Probabilities, HoldAtTheEdges)
{
    ErrorRecord fail;
    const double pi = std::acos(-1.0);
    // With one degree of freedom the upper tail is close to 1 / (pi x) for large x. Squaring 1e200
    // would overflow, as doubles end near 1.8e308.
    EXPECT_NEAR(g01ebc(Xel_UpperTail, 1e200, 1.0, &fail) * 1e200, 1.0 / pi, 1e-13);
    EXPECT_EQ(g01ebc(Xel_UpperTail, infinity, 30.0, &fail), 0.0);
    EXPECT_EQ(g01edc(Xel_LowerTail, infinity, 10.0, 1.0, &fail), 1.0);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The tail of F with 4 and 1 degrees of freedom approaches 0.75 / sqrt(x), and the root of
    // 1e300 is 1e150.
    EXPECT_NEAR(g01edc(Xel_UpperTail, 1e300, 4.0, 1.0, &fail) * 1e150, 0.75, 1e-13);
    // With equal degrees of freedom F and 1 / F have the same distribution, so 1 is the median.
    EXPECT_EQ(g01edc(Xel_LowerTail, 1.0, 1e30, 1e30, &fail), 0.5);
    EXPECT_EQ(g01edc(Xel_LowerTail, 1e270, 1e120, 1e200, &fail), 1.0);
    // The product 95 * 1e307 is beyond the largest double.
    EXPECT_DOUBLE_EQ(g01gdc(1e307, 95.0, 8.0, 20.0, 0.0, enough_terms, &fail), 1.0);
    EXPECT_EQ(g01edc(Xel_LowerTail, 0.0, 3.0, 4.0, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(g01edc(Xel_LowerTail, 0.5, 1e-300, 1.0, &fail), 1.0);
    EXPECT_EQ(g01ecc(Xel_UpperTail, 0.0, 0.5, &fail), 1.0);
    // A gamma distribution of shape 1 and scale 2 is exponential, hence exp(-3 / 2).
    EXPECT_NEAR(g01efc(Xel_UpperTail, 3.0, 1.0, 2.0, &fail), std::exp(-1.5), 1e-16);
    EXPECT_EQ(g01maz_f(0.0), 1.0 / std::sqrt(2.0 * pi));
    // The density here would be about 6e-309, less than the smallest normal double of 2.2e-308,
    // and 0 is expected for it. At 37.6 it is about 4e-308 and has to survive.
    EXPECT_EQ(g01maz_f(37.65), 0.0);
    EXPECT_GT(g01maz_f(-37.6), 0.0);
    for (const double df : {1.0, 50.0}) EXPECT_TRUE(std::isnan(g01ebc(Xel_LowerTail, NAN, df, &fail)));
    EXPECT_TRUE(std::isnan(g01gbc(NAN, 5.0, 1.0, 0.0, 100, &fail)));
    EXPECT_EQ(g01gbc(-infinity, 5.0, 1.0, 0.0, 100, &fail), 0.0);
}

TEST(Probabilities, BetaDensityAndUnderflow)
{
    ErrorRecord fail;
    double lower, upper, density;
    g01eec(0.25, 2.0, 3.0, 0.0, &lower, &upper, &density, &fail);
    // The factor 12 is 1 / B(2, 3) = 4! / (1! 2!).
    EXPECT_NEAR(density, 12.0 * 0.25 * 0.75 * 0.75, 1e-14);
    for (const double end : {0.0, 1.0}) {
        g01eec(end, 0.5, 0.5, 0.0, &lower, &upper, &density, &fail);
        EXPECT_EQ(lower, end);
        EXPECT_EQ(upper, 1.0 - end);
        // This density grows without bound towards both ends. At the ends themselves 0 is given in
        // its place, without an error.
        EXPECT_EQ(density, 0.0);
        EXPECT_EQ(fail.code, XE_NOERROR);
    }
    // Below and above the mean, which is 0.999.
    g01eec(0.9, 1e6, 1e3, 0.0, &lower, &upper, &density, &fail);
    EXPECT_EQ(fail.code, XE_PROBAB_CLOSE_TO_TAIL);
    EXPECT_EQ(lower, 0.0);
    EXPECT_EQ(upper, 1.0);
    Integer ifail = 1;
    // The mirror image of the call above: the mean is about 0.001, so 0.1 lies far above it and
    // the lower tail is 1. ifail goes in as 1 and comes back with the outcome.
    g01eef_f(0.1, 1e3, 1e6, 0.0, &lower, &upper, &density, &ifail);
    EXPECT_EQ(ifail, 4);
    EXPECT_EQ(lower, 1.0);
    EXPECT_EQ(g01edc(Xel_LowerTail, 0.2, 1e5, 1e3, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_PROBAB_CLOSE_TO_TAIL);
}

TEST(Probabilities, NonCentralOnesMeetTheCentralOnes)
{
    ErrorRecord fail;
    EXPECT_DOUBLE_EQ(g01gcc(7.0, 4.0, 0.0, 0.0, 100, &fail), g01ecc(Xel_LowerTail, 7.0, 4.0, &fail));
    EXPECT_DOUBLE_EQ(g01gdc(1.3, 4.0, 9.0, 0.0, 0.0, 100, &fail), g01edc(Xel_LowerTail, 1.3, 4.0, 9.0, &fail));
    EXPECT_DOUBLE_EQ(g01gbc(1.3, 9.0, 0.0, 0.0, 100, &fail), g01ebc(Xel_LowerTail, 1.3, 9.0, &fail));
    EXPECT_DOUBLE_EQ(g01gbc(10.0, 1000.0, 0.0, 0.0, 5000, &fail), 1.0);
    // T is below 0 just when its normal numerator is, whatever the degrees of freedom. No sum is
    // needed, so a limit of one term is enough.
    EXPECT_DOUBLE_EQ(g01gbc(0.0, 5.0, 1.5, 0.0, 1, &fail), g01eac(Xel_UpperTail, 1.5, &fail));
    // The square of one normal variable of mean 2, and of none at all.
    const double between = g01eac(Xel_LowerTail, 1.0, &fail) - g01eac(Xel_LowerTail, -5.0, &fail);
    // (Z + 2)^2 <= 9 holds for Z from -5 to 1, and the non-centrality is the square of the mean,
    // 4.
    EXPECT_NEAR(g01gcc(9.0, 1.0, 4.0, 0.0, 100, &fail), between, 1e-15);
    // Without degrees of freedom the distribution has a lump at 0, whose weight is exp(-3 / 2).
    EXPECT_NEAR(g01gcc(0.0, 0.0, 3.0, 0.0, 100, &fail), std::exp(-1.5), 1e-16);
    EXPECT_NEAR(g01gcc(2e6, 1.0, 2e6, 0.0, 20000, &fail), 0.5, 1e-13);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // F with so many degrees of freedom is chi-square; one million isn't as many when the other number is as large.
    EXPECT_NEAR(g01gdc(2.0, 3.0, 1e18, 2.5, 0.0, 100, &fail), g01gcc(6.0, 3.0, 2.5, 0.0, 100, &fail), 1e-14);
    // The standard deviation of F is about 0.002 here, which puts 1.00233 at 1.16 of them, or
    // 0.878. Taking the second number as infinite would shrink it to 0.0014 and give about 0.95.
    EXPECT_NEAR(g01gdc(1.00233, 1e6, 1e6 + 2.0, 0.0, 0.0, 100, &fail), 0.878, 1e-3);
}

TEST(Probabilities, OfNonCentralStudentsTKeepTheirDigits)
{
    // By integration over the standard deviation, with another program.
    const struct {
        double t, df, delta, p;
    } cases[] = {{-4.0, 20.0, 2.0, 1.34992581652858e-07},
                 {-1.0, 5.0, 8.0, 2.46689099173274e-18},
                 {-12.0, 8.0, -1.5, 4.45456512724739e-05},
                 {-0.3, 1.0, 3.0, 0.000698014947669179}};
    for (const auto& c : cases) {
        ErrorRecord fail;
        EXPECT_NEAR(g01gbc(c.t, c.df, c.delta, 0.0, 500, &fail) / c.p, 1.0, 1e-11) << c.t;
        EXPECT_EQ(fail.code, XE_NOERROR);
    }
}

TEST(Probabilities, NonCentralOnesNeedNoMoreTermsThanCountFromTheLargestWeight)
{
    ErrorRecord fail;
    // The weights beyond the first two add up to 1e-5.
    EXPECT_NEAR(g01gec(0.5, 2.0, 3.0, 0.01, 1e-3, 1, &fail), g01gec(0.5, 2.0, 3.0, 0.01, 0.0, 100, &fail), 1e-3);
    // Called again by itself, because in the line above two calls share the record and their order
    // as arguments is unspecified.
    g01gec(0.5, 2.0, 3.0, 0.01, 1e-3, 1, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // From 20 on, the mean of the weights, 60 terms are enough.
    EXPECT_GT(g01gcc(50.0, 2.0, 40.0, 0.0, 60, &fail), 0.6);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(g01gec(1.0, 2.0, 3.0, 400.0, 0.0, 1, &fail), 1.0);
    EXPECT_EQ(fail.code, XE_NOERROR);
    Integer ifail = 1;
    // The weights have their mean at 4000, half the non-centrality, so counting from 0 would spend
    // thousands of terms on weights that are next to nothing.
    g01gdf_f(2.6, 5000.0, 2e6, 8000.0, 0.0, 10000, &ifail);
    EXPECT_EQ(ifail, 0);
    // With so many degrees of freedom a tail that is too small for a number is 0, and no failure.
    EXPECT_EQ(g01edc(Xel_UpperTail, 50.0, 2e5, 2e5, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(g01edc(Xel_UpperTail, 50.0, 9e4, 9e4, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_PROBAB_CLOSE_TO_TAIL);
}

TEST(Probabilities, NonCentralOnesTellWhatTheyLack)
{
    ErrorRecord fail;
    const double part = g01gcc(50.0, 2.0, 40.0, 0.0, 3, &fail), whole = g01gcc(50.0, 2.0, 40.0, 0.0, 200, &fail);
    EXPECT_GT(part, 0.0);
    EXPECT_LT(part, whole);
    // Repeated so that fail holds the outcome of three terms and not that of the 200 for whole.
    g01gcc(50.0, 2.0, 40.0, 0.0, 3, &fail);
    EXPECT_EQ(fail.code, XE_CONV);
    g01gdc(1.0, 2.0, 9.0, 40.0, 0.0, 1, &fail);
    EXPECT_EQ(fail.code, XE_CONV);
    // Unlike g01gcc, which returns the part it has summed, g01gbc returns 0 when its terms run
    // out.
    EXPECT_EQ(g01gbc(1.0, 10.0, 0.5, 0.0, 1, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_SERIES);
    // A non-centrality of 60 brings in a factor of exp(-1800), far below the smallest double. This
    // has a code of its own, different from that for too few terms.
    EXPECT_EQ(g01gbc(1.0, 10.0, 60.0, 0.0, 1000, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_PROBABILITY);
    // The power of x in the leading term is 1e-200 cubed, which underflows. The same happens for F
    // with 6 degrees of freedom below.
    EXPECT_EQ(g01gec(1e-200, 3.0, 2.0, 10.0, 0.0, 1000, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_PROB_LIMIT);
    EXPECT_EQ(g01gdc(1e-200, 6.0, 2.0, 10.0, 0.0, 1000, &fail), 0.0);
    EXPECT_EQ(fail.code, XE_PROB_F);
    g01gcc(1e300, 2.0, 1e300, 0.0, 1000, &fail);
    EXPECT_EQ(fail.code, XE_CONV);
    // A coarse tolerance needs fewer terms.
    g01gcc(50.0, 2.0, 40.0, 0.0, 20, &fail);
    EXPECT_EQ(fail.code, XE_CONV);
    // The same 20 terms that fail with a tolerance of 0 do for 1e-3, and the result has to keep to
    // that tolerance.
    EXPECT_NEAR(g01gcc(50.0, 2.0, 40.0, 1e-3, 20, &fail), whole, 1e-3);
    EXPECT_EQ(fail.code, XE_NOERROR);
}

TEST(Probabilities, GammaRatioOfHalves)
{
    const double root_of_pi = std::sqrt(std::acos(-1.0));
    EXPECT_EQ(g01gbz_f(0.4), 0.0);
    // Gamma(1) / Gamma(1/2), while arguments below 1/2 give 0, as the line above expects.
    EXPECT_NEAR(g01gbz_f(0.5), 1.0 / root_of_pi, 1e-15);
    // Gamma(x + 1/2) / Gamma(x) times the same at x + 1/2 is x.
    for (const double x : {1.0, 7.7, 8.0, 30.0, 1e7}) EXPECT_NEAR(g01gbz_f(x) * g01gbz_f(x + 0.5) / x, 1.0, 1e-14);
}

}  // namespace
