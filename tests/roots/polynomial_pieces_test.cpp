// The pieces of the polynomial solvers: values with their bounds, quadratics, exponents.
#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <limits>
#include <random>
#include <vector>

#include "xel/internal/c02.h"

namespace {

using Exact = std::complex<long double>;
Exact exact(double x) { return {x, 0.0L}; }
Exact exact(Complex z) { return {z.re, z.im}; }

// p, p' and p''/2 in higher precision.
template <class T>
std::vector<Exact> taylor(const std::vector<T>& a, Exact z)
{
    // Taylor coefficients by Horner's rule. The highest goes first, since it takes the next lower
    // one as it stood before this step. For z^2 - 3 z + 2 at 3, c ends as (2, 3, 1): p(3) = 2,
    // p'(3) = 3 and p''/2 = 1.
    std::vector<Exact> c(3);
    for (const T& coefficient : a) {
        c[2] = c[2] * z + c[1];
        c[1] = c[1] * z + c[0];
        c[0] = c[0] * z + exact(coefficient);
    }
    return c;
}

// A bound passes if it covers the true error and is still tight: one that is merely huge fails the
// second check. The derivatives come without bounds, so they are held to a fixed tolerance,
// relative for large values and absolute for small ones.
template <class V>
void expect_values(const std::vector<Exact>& expected, V p, V dp, V d2p, double err)
{
    EXPECT_LE(std::abs(exact(p) - expected[0]), err);
    EXPECT_LE(err, 1e-11 * std::abs(expected[0]) + 1e-12);
    EXPECT_LE(std::abs(exact(dp) - expected[1]), 1e-12 * (1.0L + std::abs(expected[1])));
    EXPECT_LE(std::abs(exact(d2p) - expected[2]), 1e-12 * (1.0L + std::abs(expected[2])));
}

}  // namespace

TEST(PolynomialPieces, ValuesAreWithinTheirBounds)
{
    std::mt19937_64 generator(5);
    std::uniform_real_distribution<double> element(-1.0, 1.0);
    const Xel_Poly_Limits limits{};
    for (Integer n = 1; n < 25; ++n) {
        SCOPED_TRACE(n);
        std::vector<double> a(n + 1), b(n + 1);
        std::vector<Complex> c(n + 1), d(n + 1);
        for (Integer k = 0; k <= n; ++k) {
            a[k] = element(generator);
            c[k] = {element(generator), element(generator)};
        }
        const Complex z{element(generator), element(generator)};
        // Starts as TRUE, so that the check after the call shows that c02agv clears it.
        Boolean overflow = TRUE;
        double err, p, dp, d2p;
        c02agv(z.re, n, a.data(), &p, &dp, &d2p, &err, b.data(), &overflow, &limits);
        EXPECT_FALSE(overflow);
        expect_values(taylor(a, z.re), p, dp, d2p, err);
        // p(t) = (t - x) b(t) + p(x)
        EXPECT_NEAR(b[n], b[n - 1] * z.re + a[n], 1e-15 * n);

        Complex cp, cdp, cd2p;
        c02afy(z, n, c.data(), &cp, &cdp, &cd2p, &err, d.data(), &overflow, limits);
        expect_values(taylor(c, exact(z)), cp, cdp, cd2p, err);
        c02agw(z.re, z.im, n, a.data(), &cp, &cdp, &cd2p, &err, b.data(), &overflow, &limits);
        expect_values(taylor(a, exact(z)), cp, cdp, cd2p, err);
        // The quotient by (t - z)(t - conj z), at another point where that is (1 - 2 x + |z|^2).
        double quotient = 0.0, whole = 0.0;
        // At t = 1 the powers are 1, so sums of coefficients are values. For n = 1 the loop is
        // empty: the quotient is 0, and p is its own remainder.
        for (Integer k = 0; k <= n - 2; ++k) quotient += b[k];
        for (const double coefficient : a) whole += coefficient;
        const double factor = 1.0 - 2.0 * z.re + z.re * z.re + z.im * z.im;
        // The remainder is the line through p at both zeros.
        const double remainder = cp.re + cp.im / z.im * (1.0 - z.re);
        EXPECT_NEAR(whole, factor * quotient + remainder, 1e-13);
    }
}

TEST(PolynomialPieces, OverflowShowsWhereverItHappens)
{
    const Xel_Poly_Limits limits{};
    const std::vector<double> large_value{1e300, 1e300, 1e300};
    std::vector<double> b(3);
    // The -7 is a mark that must survive the call: where p overflows, dp is left alone. Horner's
    // rule gets to 1.00000001e308 in its first step and leaves the range in the second.
    double p, dp = -7.0, d2p, err;
    Boolean overflow = FALSE;
    c02agv(1e8, 2, large_value.data(), &p, &dp, &d2p, &err, b.data(), &overflow, &limits);
    EXPECT_TRUE(overflow);
    EXPECT_EQ(dp, -7.0);

    // Far from the range's middle, |z|^2 itself is out of range.
    const std::vector<double> tiny{1e-300, 0.0, 0.0};
    Complex value, slope, half_curvature;
    // The value is 1e-300 (1e160 i)^2 = -1e20, well in range, though |z|^2 = 1e320 is not. The
    // flag is still TRUE from the call before, so this one has to clear it.
    c02agw(0.0, 1e160, 2, tiny.data(), &value, &slope, &half_curvature, &err, b.data(), &overflow, &limits);
    EXPECT_FALSE(overflow);
    EXPECT_NEAR(value.re / -1e20, 1.0, 1e-14);
}

TEST(PolynomialPieces, Quadratics)
{
    // Stands for a zero at infinity: with a = 0 the larger zero is expected there, with b = 0 as
    // well both are, and the flag is set.
    const double far = 0x1p1022;
    const struct {
        double a, b, c;
        Complex smaller, larger;
        bool degenerate = false;
    } cases[] = {
        {1.0, -3.0, 2.0, {1.0, 0.0}, {2.0, 0.0}},
        {1.0, 0.0, 1.0, {0.0, -1.0}, {0.0, 1.0}},
        {1.0, 0.0, -4.0, {2.0, 0.0}, {-2.0, 0.0}},
        {1.0, 2e-9, -1.0, {0.999999999, 0.0}, {-1.000000001, 0.0}},
        {1.0, 2e-10, 1.0, {-1e-10, -1.0}, {-1e-10, 1.0}},
        {1.0, 1e200, 1.0, {-1e-200, 0.0}, {-1e200, 0.0}},
        {1e-300, 1.0, 1e300, {-5e299, -8.660254037844386e299}, {-5e299, 8.660254037844386e299}},
        {2.0, 3.0, 0.0, {0.0, 0.0}, {-1.5, 0.0}},
        {0.0, 2.0, 3.0, {-1.5, 0.0}, {far, 0.0}, true},
        {0.0, 0.0, 3.0, {-far, 0.0}, {far, 0.0}, true},
        {0.0, 0.0, 0.0, {far, 0.0}, {far, 0.0}, true},
    };
    const auto near = [](Complex x, Complex y) {
        // Relative to the expected zero, so an expected 0 has to be met exactly, as by 2 z^2 + 3
        // z.
        return std::hypot(x.re - y.re, x.im - y.im) <= 4e-16 * std::hypot(y.re, y.im);
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.a << ' ' << c.b << ' ' << c.c);
        Complex smaller, larger;
        Boolean flag = FALSE;
        Xel_Poly_Model model;
        const Xel_Poly_Limits limits{};
        c02agt(c.a, c.b, c.c, &smaller, &larger, &flag, &limits, &model);
        EXPECT_TRUE(near(smaller, c.smaller) && near(larger, c.larger)) << smaller.re << ' ' << larger.re;
        EXPECT_EQ(flag, c.degenerate);

        // Turning all coefficients by the same angle leaves the zeros alone; a pair may exchange places.
        const auto turned = [](double x) { return Complex{0.6 * x, 0.8 * x}; };
        c02afx(turned(c.a), turned(c.b), turned(c.c), &smaller, &larger, &flag, &limits, &model);
        EXPECT_TRUE((near(smaller, c.smaller) && near(larger, c.larger)) ||
                    (near(smaller, c.larger) && near(larger, c.smaller)))
            << smaller.re << ' ' << smaller.im;
    }
}

TEST(PolynomialPieces, Exponents)
{
    Xel_Poly_Model model;
    const struct {
        double x;
        // The exponent e with 2^(e-1) <= |x| < 2^e, as 3 = 0.75 * 2^2 gives 2. Zero counts as 0, a
        // NaN like the largest numbers, and subnormal numbers go on below the normal range.
        Integer exponent;
    } cases[] = {{0.0, 0},
                 {0.5, 0},
                 {0.3, -1},
                 {1.0, 1},
                 {3.0, 2},
                 {1e300, 997},
                 {std::nan(""), 1024},
                 {1e-320, -1063},
                 {std::numeric_limits<double>::max(), 1024}};
    for (const auto& c : cases) EXPECT_EQ(c02agx(c.x, &model), c.exponent) << c.x;
    EXPECT_EQ(model.almost_base * model.big_power, model.huge);
    EXPECT_EQ(c02agy(1.0, -1074, &model), std::numeric_limits<double>::denorm_min());
    // Replaces the exponent instead of adding to it: 3 = 0.75 * 2^2 becomes 0.75 * 2^5 = 24, while
    // 3 * 2^5 would be 96.
    EXPECT_EQ(c02agr(3.0, 5, &model), 24.0);
    EXPECT_TRUE(c02ags(-0.0));
}
