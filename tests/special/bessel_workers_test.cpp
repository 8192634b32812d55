// The stages behind the Bessel functions of complex argument, as other languages call them.
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <tuple>
#include <vector>

#include "frame/ifail.hpp"
#include "xel/internal/s01.h"
#include "xel/internal/s17.h"
#include "xel/internal/s18.h"

namespace {

using Number = std::complex<double>;

// The tests hand these same constants to the workers that ask for them, so methods that are
// compared work to the same accuracy and limits. MethodsAgree also holds |z| against asymlim to
// decide whether the expansion in 1/z is tried.
constexpr double tol = 0x1.004p-53, explim = 700.9217936944459, scalelim = 664.8716455337102;
constexpr double asymlim = 21.784271729432426, ordlim = 85.92135864716212;

Number number(Complex z) { return {z.re, z.im}; }

// The error is measured against the size of the whole complex number, so a component much smaller
// than the other is hardly checked. An expected 0 allows no error at all, which is why the
// comparison is "less or equal"; a NaN fails it.
void expect_near(Complex value, Complex expected, double allowed)
{
    EXPECT_LE(std::abs(number(value) - number(expected)), allowed * std::abs(number(expected)))
        << value.re << " + " << value.im << "i, not " << expected.re << " + " << expected.im << "i";
}

}  // namespace

TEST(BesselWorkers, ExponentialReportsWhatOverflows)
{
    // A component that is too large comes back as this number with its sign kept, while the other
    // keeps its value. At {709.0, 0.5} the real part would be 8.22e307 * cos 0.5 = 7.2e307, above
    // 2^1022 = 4.5e307, and the imaginary part 3.9e307 still fits: ifail is 1. At {709.0, 2.0} it
    // is the other way round, and ifail is 2.
    constexpr double top = 0x1p1022;
    const struct {
        Complex z;
        Integer ifail;
        Complex value;
    } cases[] = {
        {{1.0, 1.0}, 0, {1.4686939399158851, 2.2873552871788423}},
        {{709.0, 0.5}, 1, {top, 8.2184074615549724e307 * 0.47942553860420300}},
        {{709.0, 2.0}, 2, {8.2184074615549724e307 * -0.41614683654714239, top}},
        {{710.0, 1e8}, 3, {-top, top}},
        {{0.0, 9.5e7}, 4, {0.0, 0.0}},
        {{1.0, 1e16}, 5, {0.0, 0.0}},
        {{1.0, NAN}, 5, {0.0, 0.0}},
        {{-800.0, 1.0}, 0, {0.0, 0.0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.z.re << " + " << c.z.im << "i");
        // The worker reads ifail as the way to handle errors and overwrites it with its report, so
        // it is set anew for each case.
        Integer ifail = xel::silent_soft;
        const Complex value = s01eaf_f(c.z, &ifail);
        EXPECT_EQ(ifail, c.ifail);
        // For ifail 4 the zeros in the table are no reference: e^z has modulus 1 there, so the
        // value is not compared.
        if (c.ifail != 4) expect_near(value, c.value, 1e-7);
    }
}

// Where several methods hold, they agree.
TEST(BesselWorkers, MethodsAgree)
{
    const struct {
        Complex z;
        double order;
    } cases[] = {
        {{3.0, 1.0}, 3.25}, {{10.0, 18.0}, 0.5}, {{22.0, 5.0}, 1.0}, {{0.0, 24.0}, 2.75}, {{30.0, 30.0}, 90.0}};
    for (const auto& [z, order] : cases) {
        SCOPED_TRACE(testing::Message() << "order " << order << " at " << z.re << " + " << z.im << "i");
        constexpr Integer n = 4;
        Complex expected[n], y[n], pair[2], ratios[n];
        // -7 is no possible count, so the first check fails if the first worker does not set it.
        Integer zeros = -7, left = -7;
        // This result is the yardstick for the methods below. None of it may have underflowed,
        // since it serves as the scale of relative errors and as a divisor.
        s17dez_f(z, order, 2, n, expected, &zeros, asymlim, ordlim, tol, explim, scalelim);
        ASSERT_EQ(zeros, 0);
        // The lambda sees y and zeros by reference, so it has to be called right after a worker,
        // before the next one overwrites them.
        const auto agrees = [&](const char* method) {
            SCOPED_TRACE(method);
            EXPECT_EQ(zeros, 0);
            for (int k = 0; k < n; ++k) expect_near(y[k], expected[k], 1e-13);
        };

        s17dgt_f(z, order, 2, n, y, &zeros, tol);
        agrees("backward recurrence");
        s17des_f(z, order, 2, n, y, &zeros, pair, tol, explim, scalelim);
        agrees("ratios and K");
        s17dey_f(z, order, 2, n, y, &zeros, 100, &left, ordlim, tol, explim, scalelim);
        agrees("uniform expansions");
        EXPECT_EQ(left, 0);
        // The expansion in 1/z needs a large argument and a moderate order. Of the cases, {22.0,
        // 5.0} with |z| = 22.6 and {0.0, 24.0} qualify; {10.0, 18.0} with |z| = 20.6 is too small,
        // and {30.0, 30.0} is ruled out by its order of 90.
        if (std::abs(number(z)) > asymlim && order < 10.0) {
            s17dgy_f(z, order, 2, n, y, &zeros, asymlim, tol, explim, scalelim);
            agrees("expansion in 1/z");
        }
        s17der_f(z, order, n, ratios, tol);
        // A ratio leads from one member to the next: ratios[k - 1] times member k - 1 is member k.
        // The scale is common to both members and cancels.
        for (int k = 1; k < n; ++k)
            EXPECT_LT(std::abs(number(ratios[k - 1]) * number(expected[k - 1]) / number(expected[k]) - 1.0), 1e-13);
    }
}

TEST(BesselWorkers, PowerSeriesHoldsAtZero)
{
    // At 0 the members of order 1 and 2 are exactly 0 and do not count as underflow. At 1e-306 the
    // member of order 1 would be about x/2 = 5e-307, which a double can still hold, yet it is set
    // to 0 and counted.
    for (const double x : {0.0, 1e-306}) {
        Complex y[3];
        Integer zeros = -7;
        s17dgr_f({x, 0.0}, 0.0, 1, 3, y, &zeros, tol, explim, scalelim);
        EXPECT_EQ(zeros, x == 0.0 ? 0 : 2);
        EXPECT_EQ(y[0].re, 1.0);
        for (int k : {1, 2}) EXPECT_EQ(std::abs(number(y[k])), 0.0);
    }
}

// Beyond their regions these two methods give up, instead of summing for ever or over the end of the range.
TEST(BesselWorkers, MethodsEndOutsideTheirRegions)
{
    constexpr Integer n = 3;
    const Complex untouched{7.0, 7.0};
    Integer zeros;
    // A negative count says how many members were set to 0 before the method gave up: with -1 the
    // last of the three is 0, and the first still holds the 7 it was filled with.
    for (const Complex z : {Complex{800.0, 0.0}, Complex{0.0, 800.0}, Complex{1e9, 1.0}})
        for (const Integer scaling : {1, 2}) {
            Complex y[n] = {untouched, untouched, untouched};
            s17dgr_f(z, 0.0, scaling, n, y, &zeros, tol, explim, scalelim);
            EXPECT_EQ(zeros, -1) << z.re;  // the highest member is 0, the others are left to another method
            EXPECT_EQ(std::abs(number(y[n - 1])), 0.0);
            EXPECT_EQ(y[0].re, untouched.re);
        }

    // The first entry names std::tuple because the element type is deduced from it; the braces
    // after it convert to that type. An expected -2 is the report that the method did not
    // converge, which must also come for NaN instead of a loop without end.
    for (const auto& [z, order, expected] : {std::tuple{Complex{180.0, 1.0}, 0.5, 0},
                                             {Complex{200.0, 1.0}, 0.5, -2},
                                             {Complex{1e9, 1.0}, 0.5, -2},
                                             {Complex{NAN, 0.0}, 0.5, -2},
                                             {Complex{10.0, 0.0}, 1000.0, -2}})
        for (const Integer scaling : {1, 2}) {
            Complex y[n], right[n];
            s17dgt_f(z, order, scaling, n, y, &zeros, tol);
            EXPECT_EQ(zeros, expected) << z.re;
            if (expected != 0) continue;
            // This call overwrites zeros, so the count of the method under test has to be checked
            // before it.
            s17dez_f(z, order, scaling, n, right, &zeros, asymlim, ordlim, tol, explim, scalelim);
            for (int k = 0; k < n; ++k) expect_near(y[k], right[k], 1e-14);
        }
}

// The sums of the uniform expansions give I, K and J.
TEST(BesselWorkers, UniformExpansionsGiveTheFunctions)
{
    const double order = 120.0;
    const Complex z{70.0, 40.0};
    Complex expected[1], amp, elog, eroot, sum, work[16];
    Integer zeros, terms = 0;
    // terms starts at 0 for this call. The second call gets terms and work as this one left them,
    // with 2 in place of 1 to ask for the other function.
    s17dew_f(z, order, 1, 0, tol, &terms, &amp, &elog, &eroot, &sum, work, explim);
    const Number growth = std::exp(number(eroot) - number(elog));
    s17dez_f(z, order, 1, 1, expected, &zeros, asymlim, ordlim, tol, explim, scalelim);
    EXPECT_LT(std::abs(number(amp) * number(sum) * growth / number(expected[0]) - 1.0), 1e-12);
    EXPECT_GT(terms, 3);
    s17dew_f(z, order, 2, 0, tol, &terms, &amp, &elog, &eroot, &sum, work, explim);
    s17dgx_f(z, order, 1, 1, expected, &zeros, tol, explim, scalelim);
    EXPECT_LT(std::abs(number(amp) * number(sum) / growth / number(expected[0]) - 1.0), 1e-12);

    // On both sides of the turning point and far from it.
    for (const Complex at : {Complex{115.0, -3.0}, Complex{125.0, 0.0}, Complex{40.0, -20.0}, Complex{400.0, -1.0}}) {
        Complex argument, ai_factor, derivative_factor, ai, derivative;
        // For an order of 120 the turning point is at 120, between 115 and 125. J is put together
        // from Ai and its derivative at `argument`, each with its own factor; both are fetched
        // scaled, so the exponential is applied once, to their sum.
        s17deu_f(at, order, 0, tol, &amp, &argument, &elog, &eroot, &ai_factor, &derivative_factor, explim);
        Integer ifail = xel::silent_soft;
        s17dgf_f("F", argument, "S", &ai, &zeros, &ifail, 1, 1);
        EXPECT_EQ(ifail, 0);
        s17dgf_f("D", argument, "S", &derivative, &zeros, &ifail, 1, 1);
        EXPECT_EQ(ifail, 0);
        const Number j = number(amp) *
                         (number(ai) * number(ai_factor) + number(derivative) * number(derivative_factor)) *
                         std::exp(number(eroot) - number(elog));
        s17def_f(order, at, 1, "U", expected, &zeros, &ifail, 1);
        EXPECT_LT(std::abs(j / number(expected[0]) - 1.0), 1e-11) << at.re;
    }
}

TEST(BesselWorkers, KIsContinuedToTheLeft)
{
    // One order lies below ordlim and one above it. z is in the left half plane, where K is
    // reached from its value at -z = {12.0, -9.0}.
    for (const double order : {0.4, 95.0}) {
        const Complex z{-12.0, 9.0};
        Complex expected[3], y[3];
        Integer zeros, ifail = xel::silent_soft;
        s18dcf_f(order, z, 3, "S", expected, &zeros, &ifail, 1);
        ASSERT_EQ(ifail, 0);
        s17dlz_f(z, order, 2, 1, 3, y, &zeros, asymlim, ordlim, tol, explim, scalelim);
        for (int k = 0; k < 3; ++k) expect_near(y[k], expected[k], 1e-14);
        s17dly_f(z, order, 2, 1, 3, y, &zeros, tol, explim, scalelim);
        for (int k = 0; k < 3; ++k) expect_near(y[k], expected[k], 1e-14);
        // Without a turn the argument is that of the right half plane.
        s17dly_f(z, order, 1, 0, 3, y, &zeros, tol, explim, scalelim);
        s18dcf_f(order, {12.0, -9.0}, 3, "U", expected, &zeros, &ifail, 1);
        for (int k = 0; k < 3; ++k) expect_near(y[k], expected[k], 1e-14);
    }
}

TEST(BesselWorkers, PreTestFindsWhatIsOutOfRange)
{
    // The expected count is -1 for overflow, 0 if nothing happens, and otherwise the number of
    // members that underflow. The same z = 800 gives -1 for kind 1 unscaled, 0 for kind 1 scaled,
    // and 5 of 5 for kind 2. In the last case 41 of 200 underflow, so members 0 to 158 remain.
    const struct {
        Complex z;
        double order;
        Integer scaling, kind, n, zeros;
    } cases[] = {
        {{800.0, 0.0}, 3.0, 1, 1, 5, -1}, {{800.0, 0.0}, 3.0, 2, 1, 5, 0},  {{0.0, 800.0}, 3.0, 1, 1, 5, 0},
        {{800.0, 0.0}, 3.0, 1, 2, 5, 5},  {{1.0, 0.0}, 200.0, 1, 2, 5, -1}, {{-1.0, 1.0}, 300.0, 1, 1, 5, 5},
        {{1.0, 1.0}, 0.0, 1, 1, 200, 41},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.order << " at " << c.z.re << " + " << c.z.im << "i");
        // The filling of 7 tells a member that was set to 0 from one that was left alone.
        std::vector<Complex> y(c.n, {7.0, 7.0});
        Integer zeros;
        s17dev_f(c.z, c.order, c.scaling, c.kind, c.n, y.data(), &zeros, tol, explim, scalelim);
        EXPECT_EQ(zeros, c.zeros);
        // The zeros must be exactly the highest members; with -1 or 0 no member may have been
        // cleared.
        for (Integer k = 0; k < c.n; ++k) EXPECT_EQ(y[k].re == 0.0, zeros > 0 && k >= c.n - zeros);
    }
}

TEST(BesselWorkers, ScaledValuesComeBackOnScale)
{
    // About 2e-289: 1000 times the smallest normal double, divided by tol.
    const double floor = 1000.0 * 0x1p-1022 / tol;
    Integer lost;
    // A tiny component is a loss only if the other is tiny too: 1e-310 beside 1e-300 counts,
    // beside 1.0 it does not matter.
    for (const auto& [y, expected] :
         {std::pair{Complex{1e-310, 1e-300}, 1}, {{1e-310, 1.0}, 0}, {{1e-280, 1e-285}, 0}}) {
        s17dgv_f(y, &lost, 1e-290, tol);
        EXPECT_EQ(lost, expected);
    }

    // K of low order at 720 underflows; the members after it come back multiplied by 1/tol.
    const Complex z{720.0, 0.0};
    Complex y[200], expected[200];
    Integer ifail = xel::silent_soft, zeros, expected_zeros;
    s18dcf_f(0.0, z, 200, "U", expected, &expected_zeros, &ifail, 1);
    // Makes sure that the case does underflow, and that y[zeros - 1] below exists.
    ASSERT_GT(expected_zeros, 10);
    // The recurrence starts from two scaled members, which are of ordinary size, while e^-720 is
    // about 1e-313. s17dgw_f takes them in y and replaces them by the unscaled sequence.
    s18dcf_f(0.0, z, 2, "S", y, &zeros, &ifail, 1);
    s17dgw_f(z, 0.0, 200, y, &zeros, {2.0 / z.re, 0.0}, floor, tol, explim);
    EXPECT_EQ(zeros, expected_zeros);
    EXPECT_EQ(y[zeros - 1].re, 0.0);
    for (int k : {0, 1}) EXPECT_NEAR(y[zeros + k].re * tol / expected[zeros + k].re, 1.0, 1e-12);

    Complex s1{3.0, 4.0}, s2{1e-300, 0.0};
    Integer rescaled = 2;
    // s1 is multiplied by e^(-2z), here e^-2, and rescaled goes up by one. At 400 the factor
    // e^-800 leaves nothing: both numbers become 0, lost is 1, and rescaled goes back to 0.
    s17dgs_f({1.0, 0.0}, &s1, &s2, &lost, floor, scalelim, &rescaled);
    expect_near(s1, {3.0 * std::exp(-2.0), 4.0 * std::exp(-2.0)}, 1e-15);
    EXPECT_EQ(lost, 0);
    EXPECT_EQ(rescaled, 3);
    s17dgs_f({400.0, 0.0}, &s1, &s2, &lost, floor, scalelim, &rescaled);
    EXPECT_EQ(s1.re, 0.0);
    EXPECT_EQ(s2.re, 0.0);
    EXPECT_EQ(lost, 1);
    EXPECT_EQ(rescaled, 0);

    Complex sinh, cosh;
    s17dgu_f({1e-9, 2.0}, &sinh, &cosh);
    expect_near(sinh, {1e-9 * std::cos(2.0), std::sin(2.0)}, 1e-15);
    // The relative check above is ruled by the imaginary part of 0.9 and would allow an error of
    // 9e-16 in a real part of -4e-10. This one holds the small part to its own digits.
    EXPECT_NEAR(sinh.re, 1e-9 * std::cos(2.0), 1e-24);
    expect_near(cosh, {std::cos(2.0), 1e-9 * std::sin(2.0)}, 1e-15);
}
