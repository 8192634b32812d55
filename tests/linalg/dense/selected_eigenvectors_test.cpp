// The drivers that return all eigenvalues of a general matrix and the eigenvectors of those in a range.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/schur_problems.hpp"
#include "xel/f02.h"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

// Overloads on the element type, so that the template below can call the real or the complex
// driver by one name.
void drive(Xel_EigenSelect crit, Integer n, double a[], Integer tda, double wl, double wu, Integer mest, Integer* m,
           Complex w[], Complex v[], Integer tdv, XelError* fail)
{
    f02ecc(crit, n, a, tda, wl, wu, mest, m, w, v, tdv, fail);
}
void drive(Xel_EigenSelect crit, Integer n, Complex a[], Integer tda, double wl, double wu, Integer mest, Integer* m,
           Complex w[], Complex v[], Integer tdv, XelError* fail)
{
    f02gcc(crit, n, a, tda, wl, wu, mest, m, w, v, tdv, fail);
}

// All that a driver returns. m starts at -1, which is no possible count, so a driver that didn't
// set it would be noticed.
struct Selection {
    Integer m = -1;
    std::vector<Complex> w;
    Matrix<Complex> v;
    ErrorRecord fail;
};
// The largest finite number, so the default range takes in every finite modulus.
constexpr double everything = std::numeric_limits<double>::max();

// Runs a driver on its own copy of the matrix, so that the caller can still form residuals with
// the original. By default the range begins at -1, below any modulus, and mest = 0 asks for room
// for all n vectors.
template <class T>
Selection select(Matrix<T> a, Xel_EigenSelect crit = Xel_Select_Modulus, double wl = -1.0, double wu = everything,
                 Integer mest = 0)
{
    const Integer n = a.rows, columns = mest > 0 ? mest : n;
    // The rows of v are two elements longer than mest, which tests that the driver keeps to tdv.
    // For n = 3 v is 3 by 5, so a caller who wants the vectors alone must cut out the first n
    // columns.
    Selection s{-1, std::vector<Complex>(n), Matrix<Complex>(n, columns + 2), {}};
    // The mark -7 can't be an element of a vector of unit length, so it tells which columns were
    // never written.
    std::fill(s.v.elements.begin(), s.v.elements.end(), Complex{-7.0, -7.0});
    drive(crit, n, a.data(), n, wl, wu, columns, &s.m, s.w.data(), s.v.data(), columns + 2, &s.fail);
    return s;
}

// Unit length, a real and positive element of largest modulus, and A x = w x.
template <class T>
void expect_eigenvector(const Matrix<T>& a, const Selection& s, Integer k)
{
    double squares = 0.0, longest = 0.0, worst = 0.0;
    bool positive = false;
    for (Integer i = 0; i < a.rows; ++i) {
        // Element i of A x - w x. The factor 1 further down makes a real element complex for the
        // product.
        Complex sum = -s.w[k] * s.v(i, k);
        for (Integer j = 0; j < a.rows; ++j) sum += number<Complex>(1.0) * a(i, j) * s.v(j, k);
        // Repeated hypot gathers the 2-norm of the residual without squaring it, which could
        // underflow or overflow.
        worst = std::hypot(worst, size(sum));
        squares += std::pow(size(s.v(i, k)), 2);
        longest = std::max(longest, size(s.v(i, k)));
    }
    for (Integer i = 0; i < a.rows; ++i)
        positive = positive || (s.v(i, k).im == 0.0 && s.v(i, k).re >= longest * (1.0 - 1e-13));
    // The allowance grows with the order and with the matrix: for n = 10 it is 300 times the
    // precision times the Frobenius norm.
    EXPECT_LE(worst, 30.0 * a.rows * xel::precision * frobenius_norm(a)) << "column " << k;
    EXPECT_NEAR(squares, 1.0, 1e-13) << "column " << k;
    EXPECT_TRUE(positive) << "column " << k;
}

template <class T>
void check_all_kinds()
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 3, 10, 60, 200}) {
            SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", order " << n);
            const Matrix<T> a = test_matrix<T>(kind, n, n);
            const Selection s = select(a);
            // A failure here ends the function for this element type only; the caller still goes
            // on to the other one.
            ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
            ASSERT_EQ(s.m, n);
            for (Integer k = 0; k < n; ++k) expect_eigenvector(a, s, k);
        }
}

}  // namespace

TEST(SelectedEigenvectors, HaveSmallResidualsForEveryKindOfMatrix)
{
    check_all_kinds<double>();
    check_all_kinds<Complex>();
}

TEST(SelectedEigenvectors, AreNotSpoiledByBalancing)
{
    // Frank's matrix hardly gets smaller by a scaling whose factors differ by 17 orders of magnitude.
    const Integer n = 180;
    Matrix<double> a(n, n);
    // Starting at i - 1 leaves one diagonal below the main one. The element is n - max(i, j): row
    // 0 runs 180, 179, ..., 1, and row 1 starts with 179, 179, 178.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = std::max(i - 1, 0); j < n; ++j) a(i, j) = n - std::max(i, j);
    const Selection s = select(a);
    ASSERT_EQ(s.fail.code, XE_NOERROR);
    for (Integer k = 0; k < n; ++k) expect_eigenvector(a, s, k);

    // Here a scaling gains much, but the vectors are lost with it.
    for (unsigned seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        Matrix<double> wild = random_matrix<double>(8, 8, seed);
        // Seeds from 101 to 120 never meet those of the matrix, so the exponents are not tied to
        // the elements they scale. An exponent element of 0.5 multiplies by 1e10, one of -0.5 by
        // 1e-10.
        const Matrix<double> exponents = random_matrix<double>(8, 8, seed + 100);
        for (std::size_t k = 0; k < wild.elements.size(); ++k)
            wild.elements[k] *= std::pow(10, 20 * exponents.elements[k]);
        const Selection t = select(wild);
        ASSERT_EQ(t.fail.code, XE_NOERROR);
        for (Integer k = 0; k < t.m; ++k) expect_eigenvector(wild, t, k);
    }
}

TEST(SelectedEigenvectors, BelongToTheRangeAlone)
{
    const Integer n = 30;
    const Matrix<double> a = random_matrix<double>(n, n);
    const Matrix<Complex> b = random_matrix<Complex>(n, n);
    // The runs over the full range supply the eigenvalues from which the expected count for a
    // narrower one is taken.
    const Selection all_real = select(a), all_complex = select(b);
    for (const Xel_EigenSelect crit : {Xel_Select_Modulus, Xel_Select_RealPart}) {
        // The two members of a conjugate pair have the same modulus and the same real part, so a
        // range holds both or neither.
        const auto measure = [=](Complex w) { return crit == Xel_Select_Modulus ? size(w) : w.re; };
        const auto check = [&](const auto& matrix, const Selection& all, double low, double high) {
            const Selection s = select(matrix, crit, low, high);
            ASSERT_EQ(s.fail.code, XE_NOERROR);
            // Both ends belong to the range.
            const auto inside = [=](Complex w) { return low <= measure(w) && measure(w) <= high; };
            EXPECT_EQ(s.m, std::count_if(all.w.begin(), all.w.end(), inside));
            // At least one eigenvalue must be inside and one outside, or the checks of the order
            // and of the unwritten columns would prove nothing.
            EXPECT_GT(s.m, 0);
            EXPECT_LT(s.m, n);
            // All n eigenvalues are returned, including those for which no vector was asked.
            EXPECT_LE(eigenvalue_distance(s.w, all.w), 1e-13);
            for (Integer k = 0; k < n; ++k) {
                // Those in the range must come first in w, so that column k of v belongs to w[k].
                // The columns from m on must still carry the mark.
                EXPECT_EQ(inside(s.w[k]), k < s.m);
                if (k < s.m) expect_eigenvector(matrix, s, k);
                else EXPECT_EQ(s.v(0, k).re, -7.0);
            }
        };
        check(a, all_real, 0.5, 3.0);
        check(b, all_complex, 0.5, 3.0);
    }
    // An empty selection is no fault: it simply has m = 0.
    EXPECT_EQ(select(a, Xel_Select_Modulus, 1e3, 1e4).m, 0);
}

TEST(SelectedEigenvectors, ReturnPairsWithConjugateVectors)
{
    Matrix<double> a(2, 2);
    // The eigenvalues are i and -i, both of modulus 1, which is exactly the lower end of the
    // range.
    a.elements = {0, 1, -1, 0};
    const Selection s = select(a, Xel_Select_Modulus, 1.0, 1.5, 2);
    ASSERT_EQ(s.m, 2);
    EXPECT_LE(size(s.w[0] - Complex{0, 1}), 1e-15);
    // The pair must be conjugate to the last bit, and the member with the positive imaginary part
    // comes first.
    EXPECT_EQ(s.w[1], xel::conjugate(s.w[0]));
    for (Integer i = 0; i < 2; ++i) EXPECT_EQ(s.v(i, 1), xel::conjugate(s.v(i, 0)));
    // One residual is enough: the matrix is real, so the conjugate vector has the conjugate
    // residual.
    expect_eigenvector(a, s, 0);

    // There is room for one vector but two eigenvalues are in range. m must still report 2, which
    // tells the caller how much room is needed, and no vector is written.
    const Selection narrow = select(a, Xel_Select_Modulus, 0.5, 1.5, 1);
    EXPECT_EQ(narrow.fail.code, XE_REQD_EIGVAL);
    EXPECT_TRUE(narrow.fail.says("more than mest eigenvalues")) << narrow.fail.message;
    EXPECT_EQ(narrow.m, 2);
    EXPECT_EQ(narrow.v(0, 0).re, -7.0);
}

TEST(SelectedEigenvectors, KeepTheirAccuracyAtTheEndsOfTheRange)
{
    const Integer n = 12;
    const Matrix<double> a = random_matrix<double>(n, n);
    const Selection expected = select(a, Xel_Select_Modulus, 1.0, 3.0);
    // Powers of two, so the multiplication adds no rounding error to normal numbers. The squares
    // of such elements, about 2^-2000 and 2^2030, fit no double.
    for (const double scale : {0x1p-1000, 0x1p1015}) {
        SCOPED_TRACE(scale);
        Matrix<double> scaled = a;
        for (double& x : scaled.elements) x *= scale;
        // The ends of the range move with the matrix, so the same eigenvalues must be chosen.
        Selection s = select(scaled, Xel_Select_Modulus, scale, 3.0 * scale);
        ASSERT_EQ(s.fail.code, XE_NOERROR);
        ASSERT_EQ(s.m, expected.m);
        for (Complex& w : s.w) w = {w.re / scale, w.im / scale};
        EXPECT_LE(eigenvalue_distance(s.w, expected.w), 1e-13);
        // Scaling a matrix doesn't change its vectors, and w has been divided by the scale again,
        // so the residuals can be taken with the unscaled matrix.
        for (Integer k = 0; k < s.m; ++k) expect_eigenvector(a, s, k);
    }
}

TEST(SelectedEigenvectors, BelongToTheSmallestBlocksOfAGradedMatrixToo)
{
    // The squares of what is left at the end underflow.
    Matrix<Complex> a(3, 3);
    // The coupling 1e-212 has the square 1e-424, which is 0 in double. The coupling 1e-110 moves
    // the middle eigenvalue by about 1e-220, far less than the 1e-215 allowed below.
    const double elements[] = {1, 1e-110, 0, 1e-110, -1e-200, 1e-212, 0, 1e-212, 0};
    std::transform(elements, elements + 9, a.elements.begin(), [](double x) { return Complex{x, 0.0}; });
    const Selection s = select(a);
    ASSERT_EQ(s.m, 3);
    EXPECT_NEAR(s.w[1].re, -1e-200, 1e-215);
    EXPECT_NEAR(s.w[2].re, 0.0, 1e-15);  // moved apart from it
}

TEST(SelectedEigenvectors, OfARepeatedZeroAreAFullSet)
{
    Matrix<double> a(3, 3);
    Matrix<Complex> b(3, 3);
    a(0, 0) = b(0, 0).re = 1.0;
    // The zero is a double eigenvalue with two independent vectors, so returning one vector twice
    // would be wrong although its residual is small. The block removes the two marked columns,
    // which are equal and would spoil the measure.
    EXPECT_GE(independence(block(select(a).v, 3, 3)), 0.1);
    EXPECT_GE(independence(block(select(b).v, 3, 3)), 0.1);
}

TEST(SelectedEigenvectors, OfACompleteGraphAreAFullSet)
{
    const Integer n = 30;
    Matrix<double> a(n, n);
    Matrix<Complex> b(n, n);
    // Ones everywhere but on the diagonal. The eigenvalues are 29 once and -1 for the other 29,
    // and as the matrix is symmetric a full set of vectors exists.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) b(i, j).re = a(i, j) = i != j;
    EXPECT_GE(independence(block(select(a).v, n, n)), 1e-4);
    EXPECT_GE(independence(block(select(b).v, n, n)), 1e-4);
}

// Oscillators that don't touch each other. Each vector is 0 behind its own block, and so is far from those before in
// any case: the last comes first.
TEST(SelectedEigenvectors, OfEqualBlocksStayFarFromEachOther)
{
    const Integer n = 100;
    Matrix<double> a(n, n);
    // The 50 blocks all have the eigenvalues i and -i, so each of these occurs 50 times.
    for (Integer i = 0; i < n; i += 2) {
        a(i, i + 1) = 1.0;
        a(i + 1, i) = -1.0;
    }
    const auto v = select(a).v;
    Matrix<Complex> last_first(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) last_first(i, j) = v(i, n - 1 - j);
    EXPECT_GE(independence(last_first), 0.01);
}

TEST(SelectedEigenvectors, OfASkewSymmetricMatrixAreAFullSet)
{
    // The rates of a quaternion that turns about (3, 3, 1), whose reduced form has rounding errors on its diagonal.
    Matrix<double> a(4, 4);
    a.elements = {0, -237, -237, -79, 237, 0, 79, -237, 237, -79, 0, 237, 79, 237, -237, 0};
    const Selection s = select(a);
    ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
    // The modulus is the root of 237^2 + 237^2 + 79^2 = 79^2 (9 + 9 + 1), about 344.35, and each
    // sign occurs twice.
    const Complex rate{0.0, 79.0 * std::sqrt(19.0)};
    EXPECT_LE(eigenvalue_distance(s.w, {rate, rate, xel::conjugate(rate), xel::conjugate(rate)}), 1e-12);
    EXPECT_GE(independence(block(s.v, 4, 4)), 0.1);
}

TEST(SelectedEigenvectors, AreFoundWhereAFlowPrefersADirection)
{
    // Advection and diffusion: most eigenvalues are complex, for rounding errors count for much here.
    const Integer n = 120;
    // The exact eigenvalues are real, 2 + 2 sqrt(0.19) cos(k pi / 121), but they are so sensitive
    // that the computed ones may lie far off. Hence only residuals are checked, and no eigenvalue
    // is compared.
    Matrix<double> a(n, n);
    Matrix<Complex> b(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = std::max(i - 1, 0); j < std::min(i + 2, n); ++j)
            b(i, j).re = a(i, j) = j < i ? -1.9 : j > i ? -0.1 : 2.0;
    const Selection real = select(a), complex = select(b);
    EXPECT_EQ(real.fail.code, XE_NOERROR);
    EXPECT_EQ(complex.fail.code, XE_NOERROR);
    for (Integer k = 0; k < n; ++k) {
        expect_eigenvector(a, real, k);
        expect_eigenvector(b, complex, k);
    }
}

TEST(SelectedEigenvectors, OfADefectiveZeroStayInRange)
{
    Matrix<double> a(3, 3);
    // The lower right block has just -0.01 below its diagonal, so the eigenvalue 0 is double with
    // a single vector. No full set exists, and only the count and the residuals can be asked for.
    a.elements = {0.75, -2.25, -0.25, 0, 0, 0, 0, -0.01, 0};
    const Selection s = select(a);
    ASSERT_EQ(s.m, 3);
    for (Integer k = 0; k < 3; ++k) expect_eigenvector(a, s, k);
}

TEST(SelectedEigenvectors, FailForInfinitiesAndNaNs)
{
    for (const double bad : {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()})
        for (const Integer n : {1, 50}) {
            Matrix<double> a = random_matrix<double>(n, n);
            // For n = 1 this is the sole element; for n = 50 it is (25, 16), below the diagonal.
            a(n / 2, n / 3) = bad;
            const Selection real = select(a);
            EXPECT_EQ(real.fail.code, XE_QR_FAIL);
            // On failure no vector is claimed, and the eigenvalues are NaN, so that a caller who
            // ignores the code can't take them for results.
            EXPECT_EQ(real.m, 0);
            EXPECT_TRUE(std::isnan(real.w[0].re));
            Matrix<Complex> b = random_matrix<Complex>(n, n);
            // Only the imaginary part is bad here, which must be enough to fail.
            b(n / 2, n / 3).im = bad;
            EXPECT_EQ(select(b).fail.code, XE_QR_FAIL);
        }
}

TEST(SelectedEigenvectors, WorkersReturnTheSame)
{
    const Integer n = 17;
    const Matrix<double> a = random_matrix<double>(n, n);
    const Selection expected = select(a, Xel_Select_RealPart, -1.0, 2.0);
    Matrix<double> copy = a, vr(n, n), vi(n, n);
    // The least workspace the real worker accepts: 17 * 21 = 357. One element less is refused
    // further down.
    std::vector<double> wr(n), wi(n), work(n * (n + 4));
    std::vector<Integer> iwork(n);
    std::vector<Boolean> flags(n);
    Integer m = -1, info = 7;
    // Every call shares the arrays by reference, so the comparison has to be made before the next
    // call.
    const auto call = [&](const char* crit, Integer lwork) {
        f02ecf(crit, n, copy.data(), n, -1.0, 2.0, n, &m, wr.data(), wi.data(), vr.data(), n, vi.data(), n, work.data(),
               lwork, iwork.data(), flags.data(), &info);
    };
    call("Real part", n * (n + 4));
    ASSERT_EQ(info, 0);
    ASSERT_EQ(m, expected.m);
    for (Integer k = 0; k < n; ++k) {
        // Driver and worker must agree exactly, not just within rounding. Vectors are compared for
        // the first m columns only.
        EXPECT_EQ((Complex{wr[k], wi[k]}), expected.w[k]);
        for (Integer i = 0; i < n && k < m; ++i) EXPECT_EQ((Complex{vr(i, k), vi(i, k)}), expected.v(i, k));
    }
    call("X", n * (n + 4));
    EXPECT_EQ(info, 1);
    call("R", n * (n + 4) - 1);
    EXPECT_EQ(info, 1);

    const Matrix<Complex> b = random_matrix<Complex>(n, n);
    Matrix<Complex> c = b, v(n, n);
    std::vector<Complex> w(n), cwork(n * (n + 2));
    // The complex worker needs complex and real workspace; the array of the real worker serves
    // again for the latter.
    f02gcf("m", n, c.data(), n, 1.0, 3.0, n, &m, w.data(), v.data(), n, cwork.data(), n * (n + 2), work.data(),
           iwork.data(), flags.data(), &info);
    EXPECT_EQ(info, 0);
    EXPECT_EQ(w, select(b, Xel_Select_Modulus, 1.0, 3.0).w);
}

TEST(SelectedEigenvectors, RefuseBadArguments)
{
    // The drivers differ in their texts and, for tdv, even in the code, so each has its own
    // expectations. Apart from the last row, each row has one fault. Equal ends, wl = wu = 1,
    // count as one. The last row shows that order 0 is accepted.
    const struct {
        Integer crit, n, tda;
        double wl, wu;
        Integer mest, tdv, code, complex_code;
        const char *says, *complex_says;
    } cases[] = {
        {7, 2, 2, 0, 1, 2, 2, XE_BAD_PARAM, XE_BAD_PARAM, "parameter crit", "parameter crit"},
        {212, -1, 2, 0, 1, 2, 2, XE_INT_ARG_LT, XE_INT_ARG_LT, "n must not be less than 0", "n = -1"},
        {212, 2, 1, 0, 1, 2, 2, XE_INT_2, XE_INT_2, "tda >= max(1,n)", "tda >= max (1,n)"},
        {212, 2, 2, 1, 1, 2, 2, XE_2_REAL_ARG_LE, XE_2_REAL_ARG_LE, "wu = 1 while wl = 1", "wu > wl"},
        {212, 2, 2, 0, 1, 0, 2, XE_INT_ARG_LT, XE_INT_ARG_LT, "mest must not be less than 1", "mest = 0"},
        {212, 2, 2, 0, 1, 2, 1, XE_INT_2, XE_2_INT_ARG_LT, "tdv >= max(1,mest)",
         "tdv =  1 while mest =  2.\n  These parameters must satisfy tdv >= MAX(1,mest)."},
        {212, 0, 1, 0, 1, 1, 1, XE_NOERROR, XE_NOERROR, "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        // Room for order 2, the largest in the table.
        double a[4] = {};
        Complex b[4] = {}, w[2], v[4];
        // Both drivers write to the same m. It must end as 0 even when the arguments are refused,
        // so that a caller's loop over the vectors does nothing.
        Integer m = -1;
        ErrorRecord real, complex;
        f02ecc(c.crit, c.n, a, c.tda, c.wl, c.wu, c.mest, &m, w, v, c.tdv, &real);
        EXPECT_EQ(real.code, c.code);
        EXPECT_TRUE(real.says(c.says)) << real.message;
        f02gcc(c.crit, c.n, b, c.tda, c.wl, c.wu, c.mest, &m, w, v, c.tdv, &complex);
        EXPECT_EQ(complex.code, c.complex_code);
        EXPECT_TRUE(complex.says(c.complex_says)) << complex.message;
        EXPECT_EQ(m, 0);
    }
}
