// Bessel functions of fractional order at a real argument.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "xel/internal/s18.h"

using xel::test::ErrorRecord;

namespace {

// Checks the Bessel functions I, J and K of fractional order against reference digits, closed
// forms at order 1/2 and identities that tie neighbouring orders together. The complex sequences
// go through two helpers: one allocates the output, makes the call and checks the error code, the
// other compares values within a relative tolerance. Output arrays start at -7, so an entry the
// routine did not write can be told from a result. The last test passes arguments out of range and
// expects the stated codes.
constexpr double pi = 3.14159265358979323846;

// A negative nl steps the order down from a, so b[n] holds order a + n or a - n. A wrong code does
// not end the test, and the vector comes back after a failure too, so callers can see what was
// left at -7.
std::vector<Complex> sequence(decltype(s18ejc)* function, double x, double a, Integer nl, Integer code = XE_NOERROR)
{
    std::vector<Complex> b(std::abs(nl) + 1, {-7.0, -7.0});
    ErrorRecord fail;
    function(x, a, nl, b.data(), &fail);
    EXPECT_EQ(fail.code, code) << fail.message;
    return b;
}

void expect_near(Complex value, Complex expected)
{
    // A part expected to be 0 has no relative tolerance of its own, so both parts share one taken
    // from the modulus: for {0, 2} each may be off by 6e-14.
    const double allowed = 3e-14 * std::hypot(expected.re, expected.im);
    EXPECT_NEAR(value.re, expected.re, allowed);
    EXPECT_NEAR(value.im, expected.im, allowed);
}

}  // namespace

TEST(FractionalBessel, QuarterOrdersAgreeWithReferences)
{
    // At x = 1.75, computed in 30 digits: I, then K.
    const struct {
        Integer nu;
        double i, k;
    } cases[] = {
        {-3, 1.5588756219139876933, 0.17690661880424443883}, {-2, 1.7878324979022524337, 0.16463628997380863921},
        {-1, 1.9119028797720196272, 0.15764875910465466916}, {1, 1.8409360047500987637, 0.15764875910465466916},
        {2, 1.6830217804556832633, 0.16463628997380863921},  {3, 1.4792396642411643023, 0.17690661880424443883},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.nu);
        ErrorRecord fail;
        const double x = 1.75, e = std::exp(x);
        EXPECT_NEAR(s18eec(x, c.nu, &fail), c.i, 1e-14 * c.i);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_NEAR(s18ecc(x, c.nu, &fail), c.i / e, 1e-14 * c.i / e);
        EXPECT_NEAR(s18efc(x, c.nu, &fail), c.k, 1e-14 * c.k);
        EXPECT_NEAR(s18edc(x, c.nu, &fail), c.k * e, 1e-14 * c.k * e);
        EXPECT_EQ(fail.code, XE_NOERROR);

        // Scaled, they have no end: each is the leading term of its expansion nearly.
        EXPECT_NEAR(s18ecc(20000.0, c.nu, &fail), std::sqrt(0.5 / (pi * 20000.0)), 1e-7);
        EXPECT_EQ(fail.code, XE_NOERROR);
    }
}

TEST(FractionalBessel, SequencesOfKAgreeWithTheClosedForm)
{
    std::vector<double> plain(101), scaled(101);
    ErrorRecord fail;
    // The order starts at 1/2, where K is sqrt(pi / 2x) exp(-x) times a polynomial in 1/x. The
    // scaled routine drops the exponential, so its first entry is this factor alone.
    const double x = 30.0, first = std::sqrt(pi / (2.0 * x));
    s18egc(x, 1, 2, 100, plain.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    s18ehc(x, 1, 2, 100, scaled.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_NEAR(scaled[0], first, 1e-15 * first);
    EXPECT_NEAR(scaled[1], first * (1.0 + 1.0 / x), 1e-15 * first);
    EXPECT_NEAR(scaled[2], first * (1.0 + 3.0 / x + 3.0 / (x * x)), 1e-15 * first);
    for (int n = 0; n <= 100; ++n) EXPECT_NEAR(plain[n] * std::exp(x), scaled[n], 1e-14 * scaled[n]);

    // The orders before an overflow hold their values.
    std::fill(plain.begin(), plain.end(), -7.0);
    s18egc(1e-3, 0, 1, 100, plain.data(), &fail);
    EXPECT_EQ(fail.code, XE_OVERFLOW_LIKELY);
    // The loop stops at the first -7. It needs the refill above, since the values of the earlier
    // call are all positive.
    int done = 0;
    while (plain[done] > 0.0) ++done;
    // For small x, K(n) is nearly Gamma(n) (2/x)^n / 2. Order 65 gives about 2.3e303; order 66
    // would be 130000 times that, 3.0e308, past the largest double.
    EXPECT_NEAR(plain[done - 1], 0.5 * std::tgamma(done - 1) * std::pow(2e3, done - 1), 1e-6 * plain[done - 1]);
    EXPECT_GT(plain[done - 1], 1e300);
    EXPECT_EQ(plain[done], -7.0);
}

TEST(FractionalBessel, SequencesRunBothWaysFromTheFirstOrder)
{
    const double x = 2.5, size = std::sqrt(2.0 / (pi * x));
    // With nl = 0 the result is the first order alone; with nl = -1 entry 1 has order 0.5 - 1 =
    // -1/2, where sine turns into cosine.
    expect_near(sequence(s18ekc, x, 0.5, 0)[0], {size * std::sin(x), 0.0});
    expect_near(sequence(s18ekc, x, 0.5, -1)[1], {size * std::cos(x), 0.0});
    expect_near(sequence(s18ejc, x, 0.5, 0)[0], {size * std::sinh(x), 0.0});
    expect_near(sequence(s18ejc, x, 0.5, -1)[1], {size * std::cosh(x), 0.0});
    // Near an integer the reflection's small factor counts.
    expect_near(sequence(s18ejc, 1e-8, 1e-10, -1)[1], {0.020000004962926766557, 0.0});
    expect_near(sequence(s18ekc, 1e-8, 1e-10, -1)[1], {0.019999994962926785093, 0.0});
    // Across the cut from above.
    expect_near(sequence(s18ekc, -x, 0.5, 0)[0], {0.0, size * std::sin(x)});
    // A negative x brings the factor exp(i pi v): i for order 1/2, -i for order -1/2.
    expect_near(sequence(s18ejc, -x, 0.5, -1)[1], {0.0, -size * std::cosh(x)});

    // J(v + 1) J(-v) + J(v) J(-v - 1) = -2 sin(pi v) / (pi x), and with I: I(v) I(-v - 1) - I(v + 1) I(-v).
    for (const double at : {0.7, 9.0, 40.0}) {
        // Going down needs one step more than going up: it starts at 3/4, and the last k, 29,
        // reads down[31].
        const auto up = sequence(s18ekc, at, 0.25, 30), down = sequence(s18ekc, at, 0.75, -31);
        const auto i_up = sequence(s18ejc, at, 0.25, 30), i_down = sequence(s18ejc, at, 0.75, -31);
        for (int k = 0; k < 30; ++k) {
            // down[k + 1] has the order -(k + 1/4).
            const double expected = -2.0 * std::sin(pi * (k + 0.25)) / (pi * at);
            const double j1 = up[k + 1].re * down[k + 1].re, j2 = up[k].re * down[k + 2].re;
            EXPECT_NEAR(j1 + j2, expected, 1e-13 * (std::fabs(j1) + std::fabs(j2)));
            const double i1 = i_up[k + 1].re * i_down[k + 1].re, i2 = i_up[k].re * i_down[k + 2].re;
            EXPECT_NEAR(i2 - i1, expected, 1e-13 * (std::fabs(i1) + std::fabs(i2)));
        }
    }
}

// The second kind would enter with the rounding error of sin(pi n) and swamp them.
TEST(FractionalBessel, NegativeIntegersMirrorThePositive)
{
    const auto i = sequence(s18ejc, 0.1, 0.0, 101), i_down = sequence(s18ejc, 0.1, 0.0, -101);
    const auto j = sequence(s18ekc, 0.1, 0.0, 101), j_down = sequence(s18ekc, 0.1, 0.0, -101);
    // Order -20: 0.05^20 / 20! = 3.9199e-45, and the next term of the series raises it by 1 part
    // in 8400.
    EXPECT_NEAR(i_down[20].re, 3.92037103142002e-45, 1e-57);
    for (int n = 0; n <= 101; ++n) {
        expect_near(i_down[n], i[n]);
        expect_near(j_down[n], {n % 2 == 0 ? j[n].re : -j[n].re, 0.0});
    }
}

TEST(FractionalBessel, ReportsFaults)
{
    ErrorRecord fail;
    const struct {
        double x;
        Integer nu, code_i, code_k;
    } quarters[] = {
        {0.0, -1, XE_REAL_INT, XE_REAL},
        {-1.0, 1, XE_REAL_INT, XE_REAL},
        {1.0, 0, XE_INT, XE_INT},
        {1.0, -4, XE_INT, XE_INT},
        {NAN, 1, XE_REAL_INT, XE_REAL},
        {0.0, 1, XE_NOERROR, XE_REAL},
        {800.0, 1, XE_OVERFLOW_LIKELY, XE_NOERROR},
        {2e9, -3, XE_TOTAL_PRECISION_LOSS, XE_TOTAL_PRECISION_LOSS},
    };
    for (const auto& c : quarters) {
        SCOPED_TRACE(testing::Message() << c.x << ", " << c.nu);
        EXPECT_EQ(s18eec(c.x, c.nu, &fail), 0.0);
        EXPECT_EQ(fail.code, c.code_i);
        EXPECT_EQ(s18efc(c.x, c.nu, &fail), 0.0);
        EXPECT_EQ(fail.code, c.code_k);
    }
    EXPECT_GT(s18edc(40000.0, 1, &fail), 0.006);
    // A warning that still returns a value: sqrt(pi / 80000) = 0.00627.
    EXPECT_EQ(fail.code, XW_SOME_PRECISION_LOSS);
    EXPECT_EQ(fail.errnum, 3);

    // One element is enough even for nl = 101, because the arguments must be refused before
    // anything is written.
    double b[1] = {-7.0};
    const struct {
        double x;
        Integer ia, ja, nl, code;
        const char* says;
    } sequences[] = {
        {0.0, 9, 9, 0, XE_REAL, "x = 0.\n  Constraint: x > 0.0."},
        {1.0, 9, 9, 101, XE_INT, "nl = 101.\n  Constraint: 0 <= nl <= 100."},
        {1.0, 2, 4, 0, XE_INT_2, "ia = 2, ja = 4."},
    };
    for (const auto& c : sequences) {
        s18egc(c.x, c.ia, c.ja, c.nl, b, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(b[0], -7.0);
    }

    // Here both x = 0 with a negative nl and a = 1 are out of range, and the code is the one for x
    // and nl. The next line has a = 1 alone.
    EXPECT_EQ(sequence(s18ejc, 0.0, 1.0, -1, XE_REAL_INT)[0].re, -7.0);
    EXPECT_EQ(sequence(s18ejc, 1.0, 1.0, 0, XE_REAL)[0].re, -7.0);
    EXPECT_EQ(sequence(s18ekc, 1.0, 0.0, 102, XE_INT)[0].re, -7.0);
    EXPECT_EQ(sequence(s18ejc, 800.0, 0.0, 0, XE_OVERFLOW_LIKELY)[0].re, -7.0);
    // Orders -1/2 and -3/2 fit; where Y overflows, the sequence ends.
    const auto cut = sequence(s18ekc, 1e-3, 0.5, -101, XE_OVERFLOW_LIKELY);
    // J(-1/2) at 1e-3 is sqrt(2 / (pi x)) cos x, about 25.2.
    EXPECT_GT(cut[1].re, 20.0);
    EXPECT_EQ(cut[101].re, -7.0);
}
