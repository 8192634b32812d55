// Safe arithmetic and plane rotations: what they promise for every size of their arguments.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

#include "frame/complex.hpp"
#include "xel/f06.h"

namespace {

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
// The limit, 2 to the power 1022, at which the guarded operations stop instead of overflowing.
constexpr double bound = 0x1p1022;
constexpr double tiny = 0x1p-1074;
constexpr Complex zero{0.0, 0.0};

// Common names for the real and complex kernels, so that the templates below can call either. The
// first two arguments are overwritten: a by the resulting element, b by the number from which
// rebuild recovers c and s.
void generate(double& a, double& b, double& c, double& s) { f06bac(&a, &b, &c, &s); }
void generate(Complex& a, Complex& b, double& c, Complex& s) { f06cac(&a, &b, &c, &s); }
void rebuild(double t, double& c, double& s) { f06bcc(t, &c, &s); }
void rebuild(Complex t, double& c, Complex& s) { f06ccc(t, &c, &s); }
void generate(PivotOption pivot, SequenceOption direct, Integer n, double* alpha, double* x, Integer incx, double* c,
              double* s)
{
    f06fqc(pivot, direct, n, alpha, x, incx, c, s);
}
void generate(PivotOption pivot, SequenceOption direct, Integer n, Complex* alpha, Complex* x, Integer incx, double* c,
              Complex* s)
{
    f06hqc(pivot, direct, n, alpha, x, incx, c, s);
}

// Stands beside the complex version, so that one formula in a template serves both types.
double conjugate(double x) { return x; }
using xel::conjugate;
double size(double x) { return std::fabs(x); }
// Squaring the parts directly could overflow or vanish at the sizes tested here; hypot does not.
double size(Complex z) { return std::hypot(z.re, z.im); }
double scaled(double x, int exponent) { return std::ldexp(x, exponent); }
Complex scaled(Complex z, int exponent) { return {scaled(z.re, exponent), scaled(z.im, exponent)}; }
// The same sine for the plane with its axes exchanged.
double mirrored(double s) { return -s; }
// This is -conj(s). Putting it into the formulas with x and y exchanged gives back the original
// pair of formulas.
Complex mirrored(Complex s) { return {-s.re, s.im}; }

}  // namespace

TEST(SafeArithmetic, RealQuotientsStayInRange)
{
    // A quotient beyond the bound becomes the bound with its sign, and fail is set; 0 / 0 gives 0
    // and also fails. Reaching the bound exactly is allowed: 0x1p1021 / 0.5 passes, while / 0.25
    // does not. 1e-300 / 1e10 would be subnormal and comes back as 0 without failure.
    const struct {
        double a, b, quotient;
        bool fail;
    } cases[] = {
        {1.0, 3.0, 1.0 / 3.0, false},  {0.0, 5.0, 0.0, false},        {0.0, 0.0, 0.0, true},
        {1.0, 0.0, bound, true},       {-1.0, 0.0, -bound, true},     {1e300, -1e-300, -bound, true},
        {-2.0, -tiny, bound, true},    {1e-300, 1e10, 0.0, false},    {0x1p-1000, -0x1p20, -0x1p-1020, false},
        {0x1p1021, 0.5, bound, false}, {0x1p1021, 0.25, bound, true},
    };
    for (const auto& c : cases) {
        // Neither true nor false, so a function that forgets to write the flag is caught in both
        // outcomes.
        Boolean fail = 7;
        EXPECT_EQ(f06blc(c.a, c.b, &fail), c.quotient) << c.a << '/' << c.b;
        EXPECT_EQ(fail, c.fail) << c.a << '/' << c.b;
    }
}

TEST(SafeArithmetic, ComplexQuotientsStayInRange)
{
    // The second case is the first one scaled by a power of two to where products of the parts
    // would overflow. In the last, (1 - i) / i = -1 - i fixes the signs with which both parts are
    // bounded.
    const struct {
        Complex a, b, quotient;
        bool fail;
    } cases[] = {
        {{-5.0, 10.0}, {3.0, 4.0}, {1.0, 2.0}, false},
        {{-0x5p1020, 0x5p1021}, {0x3p1020, 0x4p1020}, {1.0, 2.0}, false},
        {{0x1p1023, 0.0}, {0x1p1023, 0x1p1023}, {0.5, -0.5}, false},
        {zero, {1.0, 0.0}, zero, false},
        {zero, zero, zero, true},
        {{1.0, 0.0}, zero, {bound, -bound}, true},
        {{1e300, -1e300}, {0.0, 1e-300}, {-bound, -bound}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.a.re << ' ' << c.a.im << " / " << c.b.re << ' ' << c.b.im);
        Boolean fail = 7;
        const Complex quotient = f06clc(c.a.re, c.a.im, c.b.re, c.b.im, &fail);
        // A few units in the last place are tolerated here, unlike for the real quotients.
        EXPECT_DOUBLE_EQ(quotient.re, c.quotient.re);
        EXPECT_DOUBLE_EQ(quotient.im, c.quotient.im);
        EXPECT_EQ(fail, c.fail);
    }
}

TEST(SafeArithmetic, NormsOfScaledSums)
{
    // The arguments are a scale and a sum of squares: 2 * sqrt(2.25) = 3. With 1e300 and 1e100 the
    // product would be 1e350, hence the bound.
    EXPECT_EQ(f06bmc(2.0, 2.25), 3.0);
    EXPECT_EQ(f06bmc(2.0, 0.0), 0.0);
    EXPECT_EQ(f06bmc(1e300, 1e100), bound);
    EXPECT_TRUE(std::isnan(f06bmc(1.0, not_a_number)));
    EXPECT_EQ(f06bnc(-3.0, 4.0), 5.0);
    EXPECT_EQ(f06bnc(0.0, -2.0), 2.0);
    // The squares would overflow although the result does not. It is larger than the bound and
    // still returned in full.
    EXPECT_EQ(f06bnc(0x3p1020, 0x4p1020), 0x5p1020);
}

TEST(Rotations, TheStandardOneIsRebuiltFromItsNumber)
{
    // The result r takes the sign of the element that is larger in size. The number z is s when
    // that is a, 1 / c when it is b, and 1 when c is zero: (4, 3) gives 0.6 and (3, 4) gives 1 /
    // 0.6.
    const struct {
        double a, b, r, c, s, z;
    } cases[] = {{4, 3, 5, 0.8, 0.6, 0.6},     {3, 4, 5, 0.6, 0.8, 1 / 0.6}, {-3, 4, 5, -0.6, 0.8, -1 / 0.6},
                 {-4, 3, -5, 0.8, -0.6, -0.6}, {0, 2, 2, 0, 1, 1},           {-7, 0, -7, 1, 0, 0}};
    for (const auto& k : cases) {
        SCOPED_TRACE(testing::Message() << k.a << ' ' << k.b);
        double a = k.a, b = k.b, c, s;
        f06aac(&a, &b, &c, &s);
        EXPECT_DOUBLE_EQ(a, k.r);
        EXPECT_DOUBLE_EQ(b, k.z);
        EXPECT_DOUBLE_EQ(c, k.c);
        EXPECT_DOUBLE_EQ(s, k.s);
    }
}

// Pairs from both ends of the range, with a zero or nearly zero pivot among them.
template <class T>
void check_rotation(T a, T b)
{
    // The kernel overwrites its arguments, so it works on copies, and a and b remain for the
    // comparison.
    T r = a, t = b, s, s_again;
    double c, c_again;
    generate(r, t, c, s);
    rebuild(t, c_again, s_again);
    // Equality is exact: the stored number must lose nothing of c and s.
    EXPECT_TRUE(c == c_again && s == s_again);
    EXPECT_NEAR(c * c + size(s) * size(s), 1.0, 1e-15);

    // Compared in units of the larger element, so that the comparison itself stays in range. Subnormal results have
    // fewer digits.
    const int exponent = std::ilogb(std::max(size(a), size(b)));
    // For a larger element of 0x1p-1060 this is 2 units of 0x1p-1074 in relative terms, or
    // 0x1p-13. At ordinary sizes 1e-15 decides.
    const double accuracy = std::max(1e-15, std::ldexp(2.0, -1074 - exponent));
    a = scaled(a, -exponent);
    b = scaled(b, -exponent);
    r = scaled(r, -exponent);
    // The two defining equations: the first element becomes r, the second vanishes.
    EXPECT_LE(size(c * a + conjugate(s) * b - r), accuracy);
    EXPECT_LE(size(c * b - s * a), accuracy);
    EXPECT_NEAR(size(r), std::hypot(size(a), size(b)), accuracy);
}

TEST(Rotations, AnnihilateAtEverySize)
{
    const double sizes[] = {0.0, 0x1p-1060, 0x1p-1000, 1e-9, 0.7, 3.0, 1e9, 0x1p1000};
    for (const double a : sizes)
        for (const double b : sizes) {
            // A zero second element has exact results of its own, tested in
            // AZeroElementIsLeftAlone.
            if (b == 0.0) continue;
            SCOPED_TRACE(testing::Message() << "sizes " << a << " and " << b);
            check_rotation(a, -b);
            check_rotation(-a, b);
            // Phases that are exact, so that the smallest numbers keep theirs.
            check_rotation(Complex{a, 0.0}, Complex{0.5 * b, -2.0 * b});
            check_rotation(Complex{-a, a}, Complex{b, 0.25 * b});
            check_rotation(Complex{0.0, a}, Complex{-b, 0.0});
        }
}

TEST(Rotations, ComplexPivotsKeepTheirPhase)
{
    // The smallest pivot holds 3 and 4 units of the smallest subnormal, yet its phase must reach
    // the result to full accuracy.
    const Complex pivots[] = {{3.0, 4.0}, {0x3p-1040, 0x4p-1040}, {0x3p-1073, 0x4p-1073}};
    for (const Complex pivot : pivots) {
        SCOPED_TRACE(pivot.re);
        Complex a = pivot, b{-1.0, 2.0}, s;
        double c;
        f06cac(&a, &b, &c, &s);
        EXPECT_NEAR(a.im / a.re, 4.0 / 3.0, 1e-15);
        // The ratio alone would also accept the opposite phase.
        EXPECT_GT(a.re, 0.0);
    }
    // A real pivot gives a real element, a zero one the other's modulus.
    Complex a{-1e-320, 0.0}, b{3.0, 4.0}, s;
    double c;
    f06cac(&a, &b, &c, &s);
    // The pivot is too small to add to the modulus, which is 5 from b alone, but it still supplies
    // the sign.
    EXPECT_TRUE((a == Complex{-5.0, 0.0})) << a.re << ' ' << a.im;
    a = zero;
    b = {0.0, 1.0};
    f06cac(&a, &b, &c, &s);
    EXPECT_TRUE((a == Complex{1.0, 0.0})) << a.re << ' ' << a.im;
}

TEST(Rotations, AZeroElementIsLeftAlone)
{
    double a = 3.0, b = 0.0, c, s;
    f06bac(&a, &b, &c, &s);
    EXPECT_TRUE(a == 3.0 && b == 0.0 && c == 1.0 && s == 0.0);
    // The imaginary part must survive: without anything to annihilate, the pivot is not made real.
    Complex u{3.0, -2.0}, v = zero, w;
    f06cac(&u, &v, &c, &w);
    EXPECT_TRUE((u == Complex{3.0, -2.0}) && v == zero && c == 1.0 && w == zero);
}

template <class T>
void check_sequences(const std::vector<T>& given)
{
    // The vector holds alpha first and then the n elements of x.
    const Integer n = static_cast<Integer>(given.size()) - 1;
    // v holds (alpha, x). Rotation k combines v[kept] with v[k + 1] or, going forward, v[k + 2]; see below.
    const struct {
        PivotOption pivot;
        SequenceOption direct;
        bool exchanged;  // the axes of the planes are
    } cases[] = {{VariablePivot, BackwardSequence, false},
                 {FixedPivot, BackwardSequence, true},
                 {VariablePivot, ForwardSequence, true},
                 {FixedPivot, ForwardSequence, false}};
    for (const auto& k : cases) {
        SCOPED_TRACE(testing::Message() << "pivot " << k.pivot << ", direction " << k.direct);
        // An increment other than 1, so that the kernel has gaps to step over.
        constexpr Integer step = 2;
        T alpha = given[0];
        std::vector<T> x(n * step, T{}), s(n), v = given;
        std::vector<double> c(n);
        for (Integer i = 0; i < n; ++i) x[i * step] = given[i + 1];

        generate(k.pivot, k.direct, n, &alpha, x.data(), step, c.data(), s.data());

        // The rotations, applied to what was given, leave alpha and zeros.
        for (Integer i = 0; i < n; ++i) {
            // Forward sequences annihilate x from its first element, backward ones from its last.
            const Integer j = k.direct == ForwardSequence ? i : n - 1 - i;
            // Going forward with n = 4, the elements v[1] to v[4] are folded into v[2], v[3], v[4]
            // and finally v[0], where the remainder wraps to alpha. Going backward, v[4] goes into
            // v[3], and so on down to v[0].
            const Integer neighbour = k.direct == ForwardSequence ? (j + 2) % (n + 1) : j;
            T& kept = v[k.pivot == FixedPivot ? 0 : neighbour];
            T& annihilated = v[j + 1];
            const T sine = k.exchanged ? mirrored(s[j]) : s[j];
            const T old = kept;
            kept = c[j] * kept + conjugate(sine) * annihilated;
            annihilated = c[j] * annihilated - sine * old;

            double c_again;
            T s_again;
            // The kernel leaves in place of each element the number that encodes its rotation.
            rebuild(x[j * step], c_again, s_again);
            EXPECT_TRUE(c_again == c[j] && s_again == s[j]);
        }
        // The absolute tolerance suits the inputs, whose norms are of ordinary size.
        EXPECT_LE(size(v[0] - alpha), 1e-14);
        for (Integer i = 1; i <= n; ++i) EXPECT_LE(size(v[i]), 1e-14);
        double norm = 0.0;
        for (const T element : given) norm = std::hypot(norm, size(element));
        EXPECT_NEAR(size(alpha), norm, 1e-14);
    }
}

TEST(Rotations, SequencesReduceAVectorToOneElement)
{
    // The norm is sqrt(30.25) = 5.5. The next vector starts from a zero alpha and has norm 5.
    check_sequences<double>({1.0, -2.0, 3.0, 0.5, 4.0});
    check_sequences<double>({0.0, 3.0, 4.0});
    check_sequences<Complex>({{1.0, 2.0}, {-2.0, 0.5}, {3.0, -1.0}, {0.0, 4.0}});
    check_sequences<Complex>({zero, {1.0, -2.0}, zero, {2.0, 3.0}});

    double alpha = 1.0, x = 2.0, c = 3.0, s = 4.0;
    // Neither a pivot that is not supported here nor a length of zero may write to the arguments.
    f06fqc(TopPivot, ForwardSequence, 1, &alpha, &x, 1, &c, &s);
    f06fqc(FixedPivot, ForwardSequence, 0, &alpha, &x, 1, &c, &s);
    EXPECT_TRUE(alpha == 1.0 && x == 2.0 && c == 3.0 && s == 4.0);
}

TEST(Rotations, ComplexCosines)
{
    for (const Complex c : {Complex{0.6, 0.0}, Complex{0.0, 0.6}, Complex{1.0, 0.0}})
        for (const Complex s : {Complex{0.8, 0.0}, Complex{0.0, 0.8}, zero}) {
            SCOPED_TRACE(testing::Message() << c.re << ' ' << c.im << ", " << s.re << ' ' << s.im);
            const Complex a[] = {{1.0, 2.0}, {-3.0, 4.0}}, b[] = {{5.0, -6.0}, {7.0, 8.0}};
            // y is stored backwards because its increment is -1, so pair k finds its second
            // element in y[1 - k].
            Complex x[] = {a[0], a[1]}, y[] = {b[1], b[0]};
            f06hpc(2, x, 1, y, -1, c, s);
            for (int k = 0; k < 2; ++k) {
                EXPECT_TRUE(x[k] == c * a[k] + s * b[k]);
                // With a complex cosine the second row is conjugated in both factors, unlike in
                // the rotations above.
                EXPECT_TRUE(y[1 - k] == conjugate(c) * b[k] - conjugate(s) * a[k]);
            }
        }
}
