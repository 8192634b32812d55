// Elementary reflections: what a generated one does to its own vector and to others.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "frame/complex.hpp"
#include "xel/f06.h"

namespace {

// Slightly more than 2^-53, half the gap between 1 and the next double. Hence 1 + eps rounds up to
// 1 + 2^-52, where 2^-53 itself would round back to 1.
constexpr double eps = 0x1.004p-53;
constexpr Complex zero{0.0, 0.0};

// The two real forms under one signature.
struct Form {
    const char* name;
    // Replaces alpha by the element that remains and x by the rest of the reflection's vector; the
    // adapters fix the tolerance at zero.
    void (*generate)(Integer n, double* alpha, double* x, Integer incx, double* zeta);
    // Applies the reflection to the vector made of delta followed by y.
    void (*apply)(Integer n, double zeta, const double* z, Integer incz, double* delta, double* y, Integer incy);
    // With zeta as the first element of u, I - u u' is a reflection when u'u = 2, so zeta^2 is at
    // most 2. With the division by zeta, u'u = 2 zeta, and zeta is at most 2.
    double largest_zeta;
};
const Form forms[] = {
    {"I - u u'", [](auto n, auto alpha, auto x, auto incx, auto zeta) { f06frc(n, alpha, x, incx, 0.0, zeta); },
     [](auto n, auto zeta, auto z, auto incz, auto delta, auto y, auto incy) {
         f06ftc(n, delta, y, incy, zeta, z, incz);
     },
     std::sqrt(2.0)},
    {"I - u u'/zeta", [](auto n, auto alpha, auto x, auto incx, auto zeta) { f06fsc(n, alpha, x, incx, 0.0, zeta); },
     [](auto n, auto zeta, auto z, auto incz, auto delta, auto y, auto incy) {
         f06fuc(n, z, incz, zeta, delta, y, incy);
     },
     2.0},
};

}  // namespace

TEST(Reflections, LeaveOneElementOfTheirOwnVectorAndMirrorOthers)
{
    // The first element is alpha, the rest is x. There are zeros, mixed signs, and an alpha far
    // smaller or far larger than the others.
    const std::vector<double> vectors[] = {{3.0, 4.0},           {0.0, -3.0},       {-2.0, 3.0, 0.0, -6.0},
                                           {0.0, 1.0, 2.0, 2.0}, {1e-12, 1.0, 1.0}, {1e9, 1.0, 1.0}};
    for (const Form& form : forms)
        for (const auto& v : vectors)
            for (const int exponent : {0, 980, -1000, -1040}) {
                SCOPED_TRACE(testing::Message() << form.name << ' ' << v[0] << ' ' << v[1] << " 2^" << exponent);
                const Integer n = static_cast<Integer>(v.size()) - 1;
                // A power of two. At 2^980 squares overflow and at 2^-1000 they vanish, so the
                // generator cannot simply add them up; at 2^-1040 the elements themselves are
                // subnormal.
                const double unit = std::ldexp(1.0, exponent);
                // Near the bottom of the range the elements themselves have few digits.
                const double accuracy = exponent < -1022 ? 1e-8 : 1e-15;
                double norm = 0.0;
                for (const double element : v) norm = std::hypot(norm, element);

                const double alpha = v[0] * unit;
                double beta = alpha, zeta;
                // z has increment 2 with -1 in the gaps. y holds the same elements backwards,
                // because it is passed with increment -1, which starts at the far end: (3, 0, -6)
                // is stored as (-6, 0, 3).
                std::vector<double> z(2 * n, -1.0), y(n);
                for (Integer k = 0; k < n; ++k) {
                    z[2 * k] = v[k + 1] * unit;
                    y[n - 1 - k] = v[k + 1] * unit;
                }
                form.generate(n, &beta, z.data(), 2, &zeta);
                EXPECT_NEAR(std::fabs(beta) / unit, norm, accuracy * norm);
                // The opposite sign keeps alpha - beta free of cancellation. When alpha is zero
                // either sign will do.
                EXPECT_TRUE(alpha == 0.0 || std::signbit(beta) != std::signbit(alpha));
                EXPECT_GE(zeta, 1.0);
                EXPECT_LE(zeta, form.largest_zeta * (1 + eps));

                // generate has overwritten beta and z, so the reflection is applied to the
                // original vector kept in alpha and y. Only the first element may remain, and it
                // must agree with beta.
                double delta = alpha;
                form.apply(n, zeta, z.data(), 2, &delta, y.data(), -1);
                EXPECT_NEAR(delta / unit, beta / unit, accuracy * norm);
                for (const double element : y) EXPECT_NEAR(element / unit, 0.0, accuracy * norm);

                // Any other vector comes back when it is reflected twice, however few digits the first one had.
                delta = 0.5;
                for (Integer k = 0; k < n; ++k) y[k] = 1.0 - k;
                form.apply(n, zeta, z.data(), 2, &delta, y.data(), 1);
                form.apply(n, zeta, z.data(), 2, &delta, y.data(), 1);
                EXPECT_NEAR(delta, 0.5, 1e-14);
                for (Integer k = 0; k < n; ++k) EXPECT_NEAR(y[k], 1.0 - k, 1e-14);
            }
}

TEST(Reflections, NegligibleElementsAreLeftAlone)
{
    // f06frc compares the largest element with the tolerance itself and with eps * |alpha|: for
    // alpha = 2, an element of 2 eps is negligible and 3 eps is not. f06fsc takes the tolerance
    // relative to alpha: 0.3 is below 0.1 * 4, but 1.0 is not below 0.25 * 4.
    const struct {
        const char* what;
        void (*generate)(Integer n, double* alpha, double* x, Integer incx, double tol, double* zeta);
        double alpha;
        std::vector<double> x;
        double tolerance;
        bool negligible;
    } cases[] = {
        {"no elements", f06frc, 2.0, {}, 0.0, true},
        {"zeros", f06frc, 2.0, {0.0, 0.0}, 0.0, true},
        {"a zero over a zero", f06frc, 0.0, {0.0}, 0.0, true},
        {"rounding errors", f06frc, 2.0, {2 * eps, eps}, 0.0, true},
        {"more than rounding errors", f06frc, 2.0, {2 * eps, 3 * eps}, 0.0, false},
        {"at the tolerance", f06frc, 2.0, {0.1}, 0.1, true},
        {"over a zero", f06frc, 0.0, {0.1, 0.1}, 0.1, true},
        {"a single element over a zero", f06frc, 0.0, {0.1}, 0.1, false},
        {"relative: below", f06fsc, 4.0, {0.3, 0.1}, 0.1, true},
        {"relative: at the tolerance", f06fsc, 4.0, {1.0, 0.1}, 0.25, false},
        {"relative: tolerance out of range", f06fsc, 4.0, {0.3, 0.1}, 2.0, false},
        {"relative: zeros", f06fsc, 0.0, {0.0}, 0.0, true},
        {"relative: no elements", f06fsc, 4.0, {}, 0.0, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Starts at a value that is not zero, so a zero afterwards must have been written by the
        // generator.
        double alpha = c.alpha, zeta = -1.0;
        auto x = c.x;
        c.generate(static_cast<Integer>(x.size()), &alpha, x.data(), 1, c.tolerance, &zeta);
        // A zeta of zero stands for no reflection at all; then alpha and x must be unchanged, and
        // otherwise something must have changed.
        EXPECT_EQ(zeta == 0.0, c.negligible);
        EXPECT_EQ(alpha == c.alpha && x == c.x, c.negligible);
    }
}

TEST(Reflections, NaNIsNeverNegligible)
{
    const double nan = std::numeric_limits<double>::quiet_NaN();
    for (const auto generate : {f06frc, f06fsc}) {
        // The zero comes first and the tolerance is generous, so a search for the largest element
        // that drops the NaN would call the vector negligible.
        double alpha = 1.0, x[] = {0.0, nan}, zeta;
        generate(2, &alpha, x, 1, 0.5, &zeta);
        EXPECT_TRUE(std::isnan(alpha));
    }
    // Only the imaginary part is a NaN, which must be noticed too.
    Complex alpha{1.0, 0.0}, z[] = {{0.0, nan}}, theta;
    f06hrc(1, &alpha, z, 1, 0.5, &theta);
    EXPECT_TRUE(std::isnan(alpha.re));
}

TEST(Reflections, ASingleElementOverAZeroIsTurnedExactly)
{
    double alpha = 0.0, x = -0.3, zeta;
    f06frc(1, &alpha, &x, 1, 0.0, &zeta);
    // With u = (1, 1), I - u u' takes (0, -0.3) to (0, -0.3) + 0.3 * (1, 1) = (0.3, 0), without
    // rounding.
    EXPECT_TRUE(alpha == 0.3 && x == 1.0 && zeta == 1.0);
}

TEST(Reflections, ComplexOnesLeaveARealElement)
{
    const std::vector<Complex> vectors[] = {{{3.0, 0.0}, {0.0, 4.0}},
                                            {{1.0, -2.0}, {2.0, 0.5}, {-1.0, 3.0}},
                                            {{-1.0, 2.0}, {2.0, 0.5}},
                                            {{0.0, 2.0}, {1.0, 1.0}},
                                            {zero, {1.0, 2.0}, {2.0, 0.0}}};
    for (const auto& v : vectors)
        for (const int exponent : {0, 980, -1000, -1040}) {
            SCOPED_TRACE(testing::Message() << v[0].re << ' ' << v[0].im << " 2^" << exponent);
            const Integer n = static_cast<Integer>(v.size()) - 1;
            const double unit = std::ldexp(1.0, exponent);
            const double accuracy = exponent < -1022 ? 1e-8 : 3e-15;
            std::vector<Complex> u = v;
            for (Complex& element : u) element *= unit;
            Complex theta;
            f06hrc(n, &u[0], &u[1], 1, 0.0, &theta);
            const Complex beta = u[0];
            EXPECT_EQ(beta.im, 0.0);
            // The sign is opposite to that of the real part of alpha; a real part of zero gives a
            // positive element.
            EXPECT_TRUE(v[0].re > 0.0 ? beta.re < 0.0 : beta.re > 0.0);

            // v - (1 + i Im theta) u (u^H v)
            u[0] = {theta.re, 0.0};
            // Computed with the unscaled v, as the reflection's vector does not depend on the
            // scale; only beta has to be divided by unit.
            Complex product = zero;
            for (Integer k = 0; k <= n; ++k) product += xel::conjugate(u[k]) * v[k];
            product = Complex{1.0, theta.im} * product;
            for (Integer k = 0; k <= n; ++k) {
                const Complex left = v[k] - u[k] * product;
                EXPECT_NEAR(left.re, k == 0 ? beta.re / unit : 0.0, accuracy);
                EXPECT_NEAR(left.im, 0.0, accuracy);
            }
        }
}

TEST(Reflections, AComplexScalarIsTurnedOntoTheRealAxis)
{
    // Nothing but alpha matters here, and theta is the factor that makes it real: (-0.6 + 0.8i)(3
    // + 4i) = -5. A scalar that is already real needs no turn and gives a theta of zero.
    const struct {
        Complex alpha, beta, theta;
    } cases[] = {{{0.0, 2.0}, {2.0, 0.0}, {0.0, -1.0}},
                 {{3.0, 4.0}, {-5.0, 0.0}, {-0.6, 0.8}},
                 {{-3.0, 4.0}, {5.0, 0.0}, {-0.6, -0.8}},
                 {{3.0, 0.0}, {3.0, 0.0}, zero}};
    for (const auto& c : cases)
        for (const Integer n : {0, 1}) {
            SCOPED_TRACE(testing::Message() << c.alpha.re << ' ' << c.alpha.im);
            // x is negligible beside alpha, so n = 1 must give the same result as n = 0 and leave
            // x alone.
            Complex alpha = c.alpha, x{1e-17, -1e-17}, theta;
            f06hrc(n, &alpha, &x, 1, 0.0, &theta);
            EXPECT_TRUE(alpha == c.beta && theta == c.theta) << theta.re << ' ' << theta.im;
            EXPECT_EQ(x.re, 1e-17);
        }
}
