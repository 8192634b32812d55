// All zeros of a polynomial: each must make it small beside its terms, and multiple ones must come out as often as they
// count.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <limits>
#include <random>
#include <vector>

#include "support/error_record.hpp"
#include "xel/c02.h"
#include "xel/internal/c02.h"

using xel::test::ErrorRecord;

namespace {

using Zeros = std::vector<Complex>;

Complex as_complex(double x) { return {x, 0.0}; }
Complex as_complex(Complex z) { return z; }

// A vector of n + 1 coefficients, the leading one first, asks for n zeros. It needs at least two,
// as z[0] must exist. The real form writes plain doubles, real and imaginary parts in turn,
// straight into the array of Complex.
void solve(const std::vector<double>& a, Zeros& z, XelError* fail, Boolean scale = TRUE)
{
    z.assign(a.size() - 1, {});
    c02agc(static_cast<Integer>(z.size()), a.data(), scale, &z[0].re, fail);
}
void solve(const std::vector<Complex>& a, Zeros& z, XelError* fail, Boolean scale = TRUE)
{
    z.assign(a.size() - 1, {});
    c02afc(static_cast<Integer>(z.size()), a.data(), scale, z.data(), fail);
}

// The largest |p(z)| relative to the sum of the moduli of its terms, for a zero at a time; outside the unit circle of
// the reversed polynomial, whose powers stay in range.
template <class T>
double worst_residual(const std::vector<T>& a, const Zeros& zeros)
{
    double worst = 0.0;
    for (const Complex zero : zeros) {
        std::complex<double> z(zero.re, zero.im), p = 0.0;
        const bool inside = std::abs(z) <= 1.0;
        // With w = 1 / z, the reversed coefficients give w^n p(z), which is as small beside its
        // terms as p(z) is. For z^2 - 3 z + 2 at 2, w is 0.5, and 2, -3, 1 lead to 2, -2, 0
        // against terms of 2, 4, 3: a residual of 0 / 3.
        if (!inside) z = 1.0 / z;
        double terms = 0.0;
        for (std::size_t k = 0; k < a.size(); ++k) {
            const Complex c = as_complex(inside ? a[k] : a[a.size() - 1 - k]);
            p = p * z + std::complex<double>(c.re, c.im);
            terms = terms * std::abs(z) + std::hypot(c.re, c.im);
        }
        const double residual = std::abs(p) / terms;
        if (!(residual <= worst)) worst = residual;  // keeps a NaN
    }
    return worst;
}

// The coefficients by the sums and products of the zeros: a zero that stands for two others would show here.
double difference_of_sums(const std::vector<double>& a, const Zeros& zeros)
{
    std::complex<double> sum = 0.0;
    for (const Complex z : zeros) sum += std::complex<double>(z.re, z.im);
    // The sum of the zeros is -a[1] / a[0], so this is 0 for exact zeros: (z - 1)^8 has the sum 8
    // and a[1] = -8.
    return std::abs(sum + a[1] / a[0]);
}

// Looks at one zero at a time, so it doesn't count how often a zero was found; the clusters and
// the multiple zeros have their own tests for that.
template <class T>
void expect_solved(const std::vector<T>& a, double tolerance)
{
    Zeros zeros;
    ErrorRecord fail;
    solve(a, zeros, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_LE(worst_residual(a, zeros), tolerance);
}

}  // namespace

TEST(PolynomialZeros, AllTrinomials)
{
    for (int n = 4; n <= 60; ++n)
        for (int k = 1; k < n; ++k) {
            SCOPED_TRACE(testing::Message() << "z^" << n << " + s z^" << k << " - 1");
            for (const double s : {1.0, -1.0}) {
                std::vector<double> a(n + 1);
                a[0] = 1.0;
                // Coefficients run from z^n down, so z^k stands at n - k. With 0 < k < n this
                // never hits the two ends: n = 4, k = 1, s = 1 gives 1, 0, 0, 1, -1.
                a[n - k] = s;
                a[n] = -1.0;
                expect_solved(a, 1e-11);
            }
            for (const Complex s : {Complex{1.0, 0.0}, Complex{0.0, 1.0}}) {
                std::vector<Complex> a(n + 1);
                a[0] = {1.0, 0.0};
                a[n - k] = s;
                a[n] = {-1.0, 0.0};
                expect_solved(a, 1e-11);
            }
        }
}

TEST(PolynomialZeros, RandomCoefficientsOfAnySize)
{
    std::mt19937_64 generator(3);
    std::normal_distribution<double> normal;
    // With 0 decades the factor is 10^0 and the coefficients are plain normal numbers; with 150
    // they are spread over some 300 powers of ten, so neighbours may differ by far more than the
    // digits of a double.
    for (const double decades : {0.0, 20.0, 150.0}) {
        std::uniform_real_distribution<double> exponent(-decades, decades);
        const auto coefficient = [&] { return normal(generator) * std::pow(10.0, exponent(generator)); };
        for (int n = 3; n < 60; ++n) {
            SCOPED_TRACE(testing::Message() << "degree " << n << ", decades " << decades);
            std::vector<double> a(n + 1);
            std::generate(a.begin(), a.end(), coefficient);
            expect_solved(a, 1e-11);
            std::vector<Complex> b(n + 1);
            std::generate(b.begin(), b.end(), [&] { return Complex{coefficient(), coefficient()}; });
            expect_solved(b, 1e-11);
        }
    }
    // Dividing by one zero after the other loses one polynomial in twenty here, which another way must solve.
    for (int k = 0; k < 10; ++k) {
        SCOPED_TRACE(testing::Message() << "degree 1000, polynomial " << k);
        std::vector<double> a(1001);
        std::generate(a.begin(), a.end(), [&] { return normal(generator); });
        expect_solved(a, 1e-10);
    }
}

TEST(PolynomialZeros, CoefficientsAcrossTheWholeRange)
{
    // Quotients of these coefficients can leave the range although the zeros don't: 1e300 / 1e-310
    // is infinite, while the zeros of the second polynomial have the modulus 10^(610/3), about
    // 2e203. Its leading coefficient is subnormal as well.
    for (const std::vector<double>& a :
         {std::vector<double>{1e-307, 1.0, 1e-307, 1e307}, std::vector<double>{1e-310, 0.0, 0.0, 1e300},
          std::vector<double>{1e300, 0.0, 0.0, 1e-300}, std::vector<double>{1e308, 0.0, 1e-300, 1e-310},
          std::vector<double>{1e300, 1.0, 1e-300, 1.0, 1e300}}) {
        SCOPED_TRACE(testing::Message() << a[0] << " z^" << a.size() - 1 << " ...");
        expect_solved(a, 1e-14);
        std::vector<Complex> b(a.size());
        std::transform(a.begin(), a.end(), b.begin(), [](double c) { return Complex{0.6 * c, 0.8 * c}; });
        expect_solved(b, 1e-14);
    }
}

// Each of them is uncertain, their mean isn't: not even where those found before had errors.
TEST(PolynomialZeros, MultipleOnesKeepTheirMean)
{
    using Number = std::complex<double>;
    const struct {
        Number zero;
        int count;
    } cases[][3] = {
        {{-8.0, 2}, {-5.0, 1}, {8.0, 1}},
        {{1.0, 3}, {2.0, 2}, {-4.0, 1}},
        {{{0.0, 1.0}, 2}, {{0.0, -1.0}, 2}, {3.0, 1}},
        {{{2.0, 3.0}, 3}, {{-1.0, 1.0}, 1}, {-6.0, 2}},
    };
    for (const auto& c : cases) {
        std::vector<Number> product = {1.0};
        for (const auto& factor : c)
            for (int k = 0; k < factor.count; ++k) {
                product.push_back(0.0);
                // Multiplies by z - zero in place. Going down, product[i - 1] is still the old
                // value; going up, it would have been changed already. For the zero -8, {1}
                // becomes {1, 8} and then {1, 16, 64}.
                for (std::size_t i = product.size() - 1; i > 0; --i) product[i] -= factor.zero * product[i - 1];
            }
        std::vector<Complex> a;
        std::vector<double> real;
        for (const Number x : product) {
            a.push_back({x.real(), x.imag()});
            real.push_back(x.real());
        }
        // The products are small integers and come out exact, so conjugate pairs leave imaginary
        // parts of exactly 0, as in the third case.
        const bool is_real = std::all_of(a.begin(), a.end(), [](Complex x) { return x.im == 0.0; });
        // Where the coefficients are complex, is_real is false and both passes use the complex
        // solver.
        for (const bool by_real_coefficients : {false, is_real}) {
            Zeros zeros;
            if (by_real_coefficients) solve(real, zeros, nullptr);
            else solve(a, zeros, nullptr);
            for (const auto& factor : c) {
                Number mean = 0.0;
                int count = 0;
                for (const Complex z : zeros) {
                    const Number offset = Number(z.re, z.im) - factor.zero;
                    // The given zeros lie much further apart than 0.1, so this picks those that
                    // belong to one of them. A double zero is typically off by about 1e-8, the
                    // square root of the rounding error.
                    if (std::abs(offset) > 0.1) continue;
                    mean += offset;
                    ++count;
                }
                EXPECT_EQ(count, factor.count) << factor.zero;
                // mean holds the sum of the offsets, where the errors of a cluster cancel: 1e-8
                // and -1e-8 leave next to nothing, while a lone error of that size would fail.
                EXPECT_LT(std::abs(mean), 1e-11) << factor.zero << ' ' << by_real_coefficients;
            }
        }
    }
}

TEST(PolynomialZeros, KnownZeros)
{
    const struct {
        const char* what;
        std::vector<double> a;
        Zeros zeros;  // in the order of their real parts, then of their imaginary parts
        // 0 asks for the exact doubles. A triple zero gets 3e-5, as a relative change of 1e-16 in
        // a coefficient moves it by about the cube root, 5e-6.
        double tolerance;
    } cases[] = {
        {"linear", {2.0, -3.0}, {{1.5, 0}}, 0.0},
        {"quadratic", {1.0, -3.0, 2.0}, {{1, 0}, {2, 0}}, 0.0},
        {"nearly equal", {1.0, -2.00000001, 1.00000001}, {{1, 0}, {1.00000001, 0}}, 3e-16},
        {"far apart", {1.0, 1e200, 1.0}, {{-1e200, 0}, {-1e-200, 0}}, 0.0},
        {"quadratic pair", {1.0, 0.0, 1.0}, {{0, -1}, {0, 1}}, 0.0},
        {"cubic", {1.0, -6.0, 11.0, -6.0}, {{1, 0}, {2, 0}, {3, 0}}, 1e-14},
        {"zeros at the origin", {1.0, -2.0, 0.0, 0.0, 0.0}, {{0, 0}, {0, 0}, {0, 0}, {2, 0}}, 0.0},
        {"a power", {3.0, 0.0, 0.0, 0.0}, {{0, 0}, {0, 0}, {0, 0}}, 0.0},
        {"two pairs", {1.0, 0.0, 5.0, 0.0, 4.0}, {{0, -2}, {0, -1}, {0, 1}, {0, 2}}, 1e-15},
        {"triple", {1.0, -3.0, 3.0, -1.0}, {{1, 0}, {1, 0}, {1, 0}}, 3e-5},
        {"tiny coefficients", {1e-300, -6e-300, 11e-300, -6e-300}, {{1, 0}, {2, 0}, {3, 0}}, 1e-14},
        {"huge coefficients", {1e307, -6e307, 11e307, -6e307}, {{1, 0}, {2, 0}, {3, 0}}, 1e-14},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Zeros zeros;
        ErrorRecord fail;
        solve(c.a, zeros, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        std::sort(zeros.begin(), zeros.end(), [](Complex x, Complex y) {
            // Real parts that agree to 1e-12 count as equal and leave the order to the imaginary
            // parts: for -i and i, 0 > 0 is false, and -i comes first. Without this, a rounding
            // error in a real part could swap a pair, and the comparison by index below would
            // fail.
            return std::fabs(x.re - y.re) > 1e-12 * std::fabs(x.re) ? x.re < y.re : x.im < y.im;
        });
        for (std::size_t k = 0; k < zeros.size(); ++k)
            EXPECT_LE(std::hypot(zeros[k].re - c.zeros[k].re, zeros[k].im - c.zeros[k].im), c.tolerance)
                << zeros[k].re << ' ' << zeros[k].im;
    }
}

// z^n = 1, whose zeros are as well-conditioned as zeros can be.
TEST(PolynomialZeros, SimpleOnesAreRightToTheLastDigits)
{
    for (const int n : {10, 60, 99, 200, 500}) {
        SCOPED_TRACE(n);
        std::vector<double> a(n + 1);
        a[0] = 1.0;
        a[n] = -1.0;
        Zeros zeros;
        ErrorRecord fail;
        solve(a, zeros, &fail);
        for (const Complex z : zeros) {
            // The multiple of 2 pi / n nearest to the computed zero's angle gives the exact root
            // to compare with. For n = 10 and a zero near -1, the angle divided by step rounds to
            // 5, and 5 * step is pi.
            const double step = 2.0 * std::acos(-1.0) / n, angle = step * std::round(std::atan2(z.im, z.re) / step);
            EXPECT_LE(std::hypot(z.re - std::cos(angle), z.im - std::sin(angle)), 1e-14) << z.re << ' ' << z.im;
        }
    }
}

// (z^m - 1) (z^m - 2^m), whose zeros lie on two circles.
TEST(PolynomialZeros, SmallOnesStandAtTheEnd)
{
    for (const int m : {5, 40, 60, 100}) {
        SCOPED_TRACE(m);
        std::vector<double> a(2 * m + 1);
        a[0] = 1.0;
        // The product is z^(2m) - (1 + 2^m) z^m + 2^m: 1, -33, 32 for m = 5. For m = 60 and 100
        // the 1 is lost in rounding, which changes z^m by a relative 2^-m and so stays far below
        // the tolerance.
        a[m] = -1.0 - std::exp2(m);
        a[2 * m] = std::exp2(m);
        Zeros zeros;
        ErrorRecord fail;
        solve(a, zeros, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (int k = 0; k < 2 * m; ++k) EXPECT_NEAR(std::hypot(zeros[k].re, zeros[k].im), k < m ? 2.0 : 1.0, 1e-13);
    }
}

TEST(PolynomialZeros, ClustersKeepTheirNumber)
{
    // (z - 1)^8 and (z^2 + 1)^5 (z - 3)
    for (const std::vector<double>& a : {std::vector<double>{1, -8, 28, -56, 70, -56, 28, -8, 1},
                                         std::vector<double>{1, -3, 5, -15, 10, -30, 10, -30, 5, -15, 1, -3}}) {
        Zeros zeros;
        ErrorRecord fail;
        solve(a, zeros, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_LE(worst_residual(a, zeros), 1e-13);
        // A zero of order 8 may be off by about the eighth root of the rounding error, 1e-2, with
        // a tiny residual all the same. The sum tells more: with i in the place of the 3 of the
        // second polynomial, it would be off by about 3.
        EXPECT_LE(difference_of_sums(a, zeros), 1e-2);
        for (const Complex zero : zeros)
            EXPECT_TRUE(std::any_of(zeros.begin(), zeros.end(), [&](Complex z) {
                // The partner has to match exactly, not within a tolerance. A real zero is its own
                // partner, as 0.0 == -0.0.
                return z.re == zero.re && z.im == -zero.im;
            })) << "without its conjugate";
    }
}

TEST(PolynomialZeros, FailuresAreReported)
{
    const double nan = std::nan(""), infinity = std::numeric_limits<double>::infinity();
    const struct {
        const char* what;
        std::vector<double> a;
        // The last case forgoes scaling and has to overflow on the way, although its zeros are no
        // larger than 1e8 + 1 in modulus.
        Boolean scale;
        Integer code;
    } cases[] = {
        {"no leading coefficient", {0.0, 1.0, 2.0}, TRUE, XE_REAL_ARG_EQ},
        {"not a number", {1.0, 2.0, 3.0, 4.0, nan}, TRUE, XE_POLY_NOT_CONV},
        {"infinite", {1.0, infinity, 3.0, 4.0}, TRUE, XE_POLY_NOT_CONV},
        {"zero out of range", {1e-200, 1e200}, TRUE, XE_POLY_OVFLOW},
        {"one zero of three out of range", {1e-300, 1e300, 1.0, -1e10}, TRUE, XE_POLY_OVFLOW},
        {"overflow without scaling", {1e300, 1.0, 1e300, 1e308, 1e308, 1e308, 1e308}, FALSE, XE_POLY_OVFLOW},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Zeros zeros;
        ErrorRecord fail;
        solve(c.a, zeros, &fail, c.scale);
        EXPECT_EQ(fail.code, c.code) << fail.message;
    }

    // Three zeros at the origin, then 1 and 2; the last one is near 1e600.
    Zeros zeros;
    ErrorRecord overflow;
    solve(std::vector<double>{1e-300, -1e300, 3e300, -2e300, 0.0, 0.0, 0.0}, zeros, &overflow);
    EXPECT_EQ(overflow.code, XE_POLY_OVFLOW);
    // The zero near 1e600 has no double. Its place, the first, holds a negative number beyond
    // -3e307, although the true zero is positive; the others are still right and stand behind it
    // by falling modulus.
    EXPECT_LT(zeros[0].re, -3e307);
    EXPECT_NEAR(zeros[1].re, 2.0, 1e-14);
    EXPECT_NEAR(zeros[2].re, 1.0, 1e-14);
    EXPECT_EQ(zeros[5].re, 0.0);

    Complex z{}, a[] = {{0.0, 0.0}, {1.0, 0.0}};
    ErrorRecord fail;
    c02afc(1, a, TRUE, &z, &fail);
    EXPECT_EQ(fail.code, XE_COMPLEX_ZERO);
    c02afc(0, a, TRUE, &z, &fail);
    EXPECT_EQ(fail.code, XE_INT_ARG_LT);
}

TEST(PolynomialZeros, SensitiveOnesToo)
{
    // The first terms of the exponential series, whose zeros lie on a curve and are lost by repeated division.
    for (const int n : {20, 60, 109, 132, 165}) {
        SCOPED_TRACE(n);
        std::vector<double> a(n + 1, 1.0);
        // Builds 1 / j! from the constant term up: a[n] = 1, a[n - 1] = 1, a[n - 2] = 1 / 2, a[n -
        // 3] = 1 / 6. At n = 165 the leading coefficient is about 2e-296, still a normal number.
        for (int k = n - 1; k >= 0; --k) a[k] = a[k + 1] / (n - k);
        expect_solved(a, 1e-10);
        std::vector<Complex> b(n + 1);
        std::transform(a.begin(), a.end(), b.begin(), [](double c) { return Complex{0.6 * c, 0.8 * c}; });
        expect_solved(b, 1e-10);
    }
}

TEST(CubicAndQuartic, ZerosLieWithinTheirEstimates)
{
    const struct {
        const char* what;
        std::vector<double> a;
        Zeros zeros;
        // Cases without a limit of their own accept an estimate of whatever size; the others show
        // that an estimate isn't merely large enough to be true.
        double largest_estimate = std::numeric_limits<double>::infinity();
    } cases[] = {
        {"cubic", {2.0, -12.0, 22.0, -12.0}, {{1, 0}, {2, 0}, {3, 0}}},
        {"roots of unity", {1.0, 0.0, 0.0, -1.0}, {{1, 0}, {-0.5, std::sqrt(0.75)}, {-0.5, -std::sqrt(0.75)}}},
        {"nothing but zero", {3.0, 0.0, 0.0, 0.0}, {{0, 0}, {0, 0}, {0, 0}}},
        {"close together", {1.0, -3.001, 3.002, -1.001}, {{1, 0}, {1, 0}, {1.001, 0}}},
        {"quartic", {1.0, -10.0, 35.0, -50.0, 24.0}, {{1, 0}, {2, 0}, {3, 0}, {4, 0}}},
        {"two pairs", {1.0, 0.0, 5.0, 0.0, 4.0}, {{0, 1}, {0, -1}, {0, 2}, {0, -2}}},
        {"too far apart", {1e-20, -1.0, 3.0, -2.0}, {{1e20, 0}, {1, 0}, {2, 0}}},
        {"one at the origin", {1.0, -6e-3, 11e-6, -6e-9, 0.0}, {{0, 0}, {1e-3, 0}, {2e-3, 0}, {3e-3, 0}}, 2e-16},
        {"three at the origin", {1.0, -3.0, 0.0, 0.0, 0.0}, {{0, 0}, {0, 0}, {0, 0}, {3, 0}}, 1e-15},
        {"two equal ones", {1.0, -16.0, 77.0, -110.0, 48.0}, {{1, 0}, {1, 0}, {6, 0}, {8, 0}}, 5e-3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const std::size_t n = c.a.size() - 1;
        double re[4], im[4], error[4];
        ErrorRecord fail;
        // Three zeros or four: re, im and error have room for both, and the first n entries are
        // read below.
        if (n == 3) c02akc(c.a[0], c.a[1], c.a[2], c.a[3], re, im, error, &fail);
        else c02alc(c.a[0], c.a[1], c.a[2], c.a[3], c.a[4], re, im, error, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        for (const Complex z : c.zeros) {
            double distance = std::numeric_limits<double>::infinity(), estimate = 0.0;
            for (std::size_t k = 0; k < n; ++k) {
                const double d = std::hypot(re[k] - z.re, im[k] - z.im);
                // The solvers' order isn't asked for, so a known zero is held against the nearest
                // computed one and that one's own estimate.
                if (d < distance) {
                    distance = d;
                    estimate = error[k];
                }
            }
            EXPECT_LE(distance, 4.0 * estimate);
        }
        EXPECT_LE(*std::max_element(error, error + n), c.largest_estimate);
    }
}

TEST(CubicAndQuartic, FailuresOfBothFormsAgree)
{
    const struct {
        const char* what;
        // The coefficients between are 1. In the second case 1e10 / 1e-308 has no double, so the
        // polynomial can't be divided by its leading coefficient.
        double leading, constant;
        Integer code, ifail;
    } cases[] = {{"no leading coefficient", 0.0, 1.0, XE_REAL, 1},
                 {"no companion matrix", 1e-308, 1e10, XE_C02_OVERFLOW, 2},
                 {"not a number", 1.0, std::nan(""), XE_C02_NOT_CONV, 3},
                 {"infinite", std::numeric_limits<double>::infinity(), 1.0, XE_C02_NOT_CONV, 3}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        double re[4], im[4], error[4];
        ErrorRecord fail;
        Integer ifail = 1;
        c02akc(c.leading, 1.0, 1.0, c.constant, re, im, error, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        EXPECT_EQ(fail.errnum, c.ifail);
        c02akf_f(c.leading, 1.0, 1.0, c.constant, re, im, error, &ifail);
        EXPECT_EQ(ifail, c.ifail);

        c02alc(c.leading, 1.0, 1.0, 1.0, c.constant, re, im, error, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        ifail = 1;
        c02alf_f(c.leading, 1.0, 1.0, 1.0, c.constant, re, im, error, &ifail);
        EXPECT_EQ(ifail, c.ifail);
    }
    double re[4], im[4], error[4];
    ErrorRecord fail;
    // The message names the leading coefficient as the quartic's form calls it, e.
    c02alc(0.0, 1.0, 1.0, 1.0, 1.0, re, im, error, &fail);
    EXPECT_TRUE(fail.says("Constraint: e != 0.0")) << fail.message;
}
