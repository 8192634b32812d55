// The Schur form of Hessenberg matrices by the QR algorithm: real and complex, row-major and column-major.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/schur_problems.hpp"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Where T is not upper triangular it has blocks of order 2 in their standard form.
void expect_standard_form(const Schur<double>& schur)
{
    const Matrix<double>& t = schur.t;
    for (Integer j = 0; j < t.columns; ++j)
        for (Integer i = j + 1; i < t.rows; ++i) {
            // A nonzero element below the diagonal is allowed only as part of a block of order 2,
            // so it has to lie directly under the diagonal.
            if (t(i, j) == 0.0) continue;
            ASSERT_EQ(i, j + 1);
            ASSERT_EQ(t(i, i), t(j, j));
            // With equal diagonal elements, opposite signs here give the eigenvalues t(j, j) plus
            // and minus i sqrt(|t(i, j) t(j, i)|). A pair like this can't be split by a real
            // rotation.
            ASSERT_NE(std::signbit(t(i, j)), std::signbit(t(j, i)));
            ASSERT_GT(schur.w[j].im, 0.0);
            ASSERT_EQ(schur.w[i], xel::conjugate(schur.w[j]));
            // A second nonzero element right below would join two blocks into one of order 3.
            ASSERT_TRUE(i + 1 == t.rows || t(i + 1, i) == 0.0);
        }
}
void expect_standard_form(const Schur<Complex>& schur)
{
    // The comparison is exact: rounding errors left below the diagonal count as a failure, and so
    // does an eigenvalue that differs from its diagonal element in the last bit.
    EXPECT_EQ(schur.t.elements, upper_part(schur.t).elements);
    for (Integer j = 0; j < schur.t.rows; ++j) EXPECT_EQ(schur.w[j], schur.t(j, j));
}

// The phase of a Schur vector is arbitrary, so it is pinned down by its largest element. That
// element has to equal its own size, which makes it real and positive; of several equal ones the
// first counts.
template <class T>
void expect_positive_largest(const Matrix<T>& z)
{
    for (Integer j = 0; j < z.columns; ++j) {
        T largest{};
        for (Integer i = 0; i < z.rows; ++i)
            if (size(z(i, j)) > size(largest)) largest = z(i, j);
        ASSERT_EQ(largest, number<T>(size(largest)));
    }
}

template <class T>
void check_all_kinds(Order order)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 3, 4, 7, 33, 34, 36, 80, 200}) {
            SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", order " << n);
            // Keeping one diagonal below the main one turns any test matrix into a Hessenberg
            // matrix.
            const Matrix<T> h = upper_part(test_matrix<T>(kind, n, n), -1);
            const Schur<T> schur = solve_hessenberg("Schur", "Initialise", order, h);
            // Without convergence T and Z mean nothing, so the remaining checks for this matrix
            // are given up.
            ASSERT_EQ(schur.info, 0);
            EXPECT_LE(lack_of_orthogonality(schur.z), 30.0);
            EXPECT_LE(difference(schur.z * schur.t * adjoint(schur.z), h), 30.0);
            expect_standard_form(schur);
            if (n > 1) expect_positive_largest(schur.z);
        }
}

}  // namespace

TEST(HessenbergQr, RestoresEveryKindOfMatrix)
{
    check_all_kinds<double>(Order::by_rows);
    check_all_kinds<double>(Order::by_columns);
    check_all_kinds<Complex>(Order::by_rows);
}

TEST(HessenbergQr, FindsKnownEigenvalues)
{
    // The diagonal is zero, with 1 to n - 1 above it and n - 1 down to 1 below it. For n = 3 the
    // rows are 0 1 0, 2 0 2 and 0 1 0; the characteristic polynomial x^3 - 4 x gives -2, 0 and 2.
    const auto kac = [](Integer n, Integer i, Integer j) { return i + 1 == j ? j : i == j + 1 ? n - 1 - j : 0; };
    // A cyclic permutation, whose n-th power is the unit matrix, so its eigenvalues are the n-th
    // roots of unity. They all have modulus 1, and a QR step without a shift leaves such an
    // orthogonal matrix as it is.
    const auto cyclic = [](Integer n, Integer i, Integer j) { return (i == j + 1) || (i == 0 && j == n - 1); };
    for (const Integer n : {2, 3, 4, 9, 12}) {
        SCOPED_TRACE(n);
        Matrix<double> a(n, n), b(n, n);
        std::vector<Complex> integers, roots;
        for (Integer i = 0; i < n; ++i) {
            for (Integer j = 0; j < n; ++j) {
                a(i, j) = kac(n, i, j);
                b(i, j) = cyclic(n, i, j);
            }
            integers.push_back({double(2 * i - n + 1), 0.0});
            roots.push_back({std::cos(2.0 * xel::pi * i / n), std::sin(2.0 * xel::pi * i / n)});
        }
        EXPECT_LE(eigenvalue_distance(solve_hessenberg("E", "N", Order::by_rows, a).w, integers), 1e-12);
        EXPECT_LE(eigenvalue_distance(solve_hessenberg("E", "N", Order::by_rows, b).w, roots), 1e-14);

        // Turned by 30 degrees in the complex plane.
        const Complex turn{std::sqrt(0.75), 0.5};
        Matrix<Complex> c(n, n);
        for (std::size_t k = 0; k < c.elements.size(); ++k) c.elements[k] = a.elements[k] * turn;
        // A factor on the matrix is a factor on each eigenvalue. The list is changed in place, so
        // the real matrix has to be compared before this.
        for (Complex& w : integers) w *= turn;
        EXPECT_LE(eigenvalue_distance(solve_hessenberg("E", "N", Order::by_rows, c).w, integers), 1e-12);
    }
}

TEST(HessenbergQr, LeavesCyclesOfTheIteration)
{
    // Two ordinary sweeps bring this matrix back to itself.
    Matrix<double> h(3, 3);
    // The characteristic polynomial is x^3 - 4 x^2 + 9 x - 6 = (x - 1)(x^2 - 3 x + 6), hence the
    // eigenvalues 1 and 1.5 plus and minus i sqrt(15) / 2.
    h.elements = {1, -2, 0, 1, 2, -2, 0, 1, 1};
    const double imaginary = 0.5 * std::sqrt(15.0);
    const Schur<double> schur = solve_hessenberg("E", "N", Order::by_rows, h);
    ASSERT_EQ(schur.info, 0);
    EXPECT_LE(eigenvalue_distance(schur.w, {{1, 0}, {1.5, imaginary}, {1.5, -imaginary}}), 1e-14);
}

TEST(HessenbergQr, SolvesTransposedJordanBlocks)
{
    Matrix<Complex> h(2, 2);
    // Lower triangular with a double eigenvalue and a single eigenvector, so the element 3i has to
    // be moved above the diagonal by Z.
    h(0, 0) = h(1, 1) = {1.0, 2.0};
    h(1, 0) = {0.0, 3.0};
    const Schur<Complex> schur = solve_hessenberg("S", "I", Order::by_rows, h);
    // Exact equality is a strict demand here: an error of the size of the rounding unit can move a
    // double eigenvalue by about its square root, near 1e-8.
    EXPECT_EQ(schur.w, (std::vector<Complex>(2, {1.0, 2.0})));
    EXPECT_LE(difference(schur.z * schur.t * adjoint(schur.z), h), 5.0);
}

TEST(HessenbergQr, MultipliesAllRowsOfAGivenMatrix)
{
    // Rows and columns 3 to 9 are active; the others are triangular already.
    const Integer n = 12, first = 2, end = 9;
    Matrix<double> h = upper_part(random_matrix<double>(n, n), -1);
    // In indices from 0 this leaves the subdiagonal elements of rows 3 to 8, which couple the rows
    // 2 to 8 and no others.
    for (Integer i = 1; i < n; ++i)
        if (i <= first || i >= end) h(i, i - 1) = 0.0;
    // An orthogonal matrix without zeros.
    const Matrix<double> q =
        solve_hessenberg("S", "I", Order::by_rows, upper_part(random_matrix<double>(n, n, 5), -1)).z;
    // With "v" the routine multiplies the matrix it is given, so the Z that comes back has to
    // reduce this product and not h. Since q is full, an update confined to the active rows would
    // show.
    const Matrix<double> a = q * h * adjoint(q);
    for (const Order order : {Order::by_rows, Order::by_columns}) {
        const Schur<double> schur = solve_hessenberg("s", "v", order, h, first + 1, end, q);
        ASSERT_EQ(schur.info, 0);
        EXPECT_LE(difference(schur.z * schur.t * adjoint(schur.z), a), 30.0);
        // Eigenvalues outside the active range are read off the diagonal, without any rounding.
        EXPECT_EQ(schur.w[0].re, h(0, 0));
        EXPECT_EQ(schur.w[n - 1].re, h(n - 1, n - 1));
    }
}

TEST(HessenbergQr, KeepsItsAccuracyNearTheEndsOfTheRange)
{
    // Only the rows and columns 3 to 18 are active.
    const auto check = [](auto type) {
        using T = decltype(type);
        const Integer n = 20;
        Matrix<T> h = upper_part(random_matrix<T>(n, n), -1);
        h(1, 0) = h(2, 1) = h(18, 17) = h(19, 18) = T{};
        // Powers of two change no digits of normal numbers. Squares of elements of these sizes
        // leave the range: 2^-1300 and 2^-2000 vanish, and 2^2000 overflows.
        for (const double scale : {0x1p-1000, 0x1p-650, 0x1p1000}) {
            SCOPED_TRACE(scale);
            Matrix<T> scaled = h;
            for (T& x : scaled.elements) x *= scale;
            Schur<T> schur = solve_hessenberg("S", "V", Order::by_rows, scaled, 3, 18, unit_matrix<T>(n));
            ASSERT_EQ(schur.info, 0);
            expect_standard_form(schur);
            // T is brought back to the original scale first, so that the comparison itself can't
            // overflow or underflow. The reciprocals are exact too.
            for (T& x : schur.t.elements) x *= 1.0 / scale;
            EXPECT_LE(difference(schur.z * schur.t * adjoint(schur.z), h), 30.0);
        }
    };
    check(double{});
    check(Complex{});
}

TEST(HessenbergQr, FailsAtOnceForInfinitiesAndNaNs)
{
    const Integer n = 400;
    for (const double bad : {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()}) {
        Matrix<double> h = upper_part(random_matrix<double>(n, n), -1);
        h(17, 200) = bad;
        // A result of n says that not one eigenvalue was split off from the end of the matrix.
        EXPECT_EQ(solve_hessenberg("S", "I", Order::by_rows, h).info, n);
        EXPECT_EQ(solve_hessenberg("E", "N", Order::by_columns, h).info, n);
        Matrix<Complex> g = upper_part(random_matrix<Complex>(n, n), -1);
        g(17, 200).im = bad;
        EXPECT_EQ(solve_hessenberg("E", "N", Order::by_rows, g).info, n);
    }
}

TEST(HessenbergQr, BringsBlocksIntoTheirStandardForm)
{
    // The cases are a block already in standard form, one whose diagonal has to be exchanged, a
    // diagonal one, a symmetric one with real eigenvalues, and one whose diagonal 1, 5 must become
    // 3, 3. The order of the two eigenvalues is part of the expectation.
    const struct {
        double before[4];
        Complex first, second;
    } cases[] = {
        {{1, 2, -3, 1}, {1, std::sqrt(6.0)}, {1, -std::sqrt(6.0)}},
        {{4, 0, 1, 2}, {2, 0}, {4, 0}},
        {{1, 0, 0, 5}, {1, 0}, {5, 0}},
        {{2, 1, 1, 2}, {3, 0}, {1, 0}},
        {{1, 2, -3, 5}, {3, std::sqrt(2.0)}, {3, -std::sqrt(2.0)}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.before[0] << ' ' << c.before[1] << ' ' << c.before[2]);
        double x[4], cs, sn;
        Complex first, second;
        std::copy_n(c.before, 4, x);
        // The four elements are overwritten by the standard form, so the comparison below needs
        // the untouched values in c.before.
        f08pey_f(&x[0], &x[1], &x[2], &x[3], &first.re, &first.im, &second.re, &second.im, &cs, &sn);
        Matrix<double> q(2, 2), a(2, 2), b(2, 2);
        q.elements = {cs, -sn, sn, cs};
        a.elements.assign(c.before, c.before + 4);
        b.elements.assign(x, x + 4);
        EXPECT_LE(lack_of_orthogonality(q), 5.0);
        EXPECT_LE(difference(q * b * adjoint(q), a), 5.0);
        EXPECT_LE(std::max(size(first - c.first), size(second - c.second)), 1e-14);
        // The lower element has to be an exact zero for real eigenvalues and must stay nonzero for
        // a complex pair.
        EXPECT_EQ(x[2] == 0.0, c.first.im == 0.0);
    }
}

TEST(HessenbergQr, RefusesBadArguments)
{
    double h[9] = {}, w[3], z[9], work[3];
    Complex ch[9] = {}, cw[3], cz[9], cwork[3];
    // The real routine returns real and imaginary parts in two arrays, the complex one in a single
    // array. An argument behind them therefore has different positions: ldz is number 11 or number
    // 10.
    const struct {
        int real, complex;
        const char *job, *compz;
        Integer n, ilo, ihi, ldh, ldz;
    } cases[] = {
        {1, 1, "X", "N", 3, 1, 3, 3, 3},   {2, 2, "E", "X", 3, 1, 3, 3, 3}, {3, 3, "E", "N", -1, 1, 0, 3, 3},
        {4, 4, "E", "N", 3, 4, 3, 3, 3},   {5, 5, "E", "N", 3, 2, 1, 3, 3}, {7, 7, "E", "N", 3, 1, 3, 2, 3},
        {11, 10, "E", "V", 3, 1, 3, 3, 2},
    };
    for (const auto& c : cases) {
        expect_info("F08PEF/DHSEQR", c.real, [&](Integer* info) {
            f08pef(c.job, c.compz, c.n, c.ilo, c.ihi, h, c.ldh, w, w, z, c.ldz, work, 3, info);
        });
        // The two trailing ones are the lengths of the strings job and compz.
        expect_info("F08PEF/DHSEQR", c.real, [&](Integer* info) {
            f08pef_f(c.job, c.compz, c.n, c.ilo, c.ihi, h, c.ldh, w, w, z, c.ldz, work, 3, info, 1, 1);
        });
        expect_info("F08PSF/ZHSEQR", c.complex, [&](Integer* info) {
            f08psf(c.job, c.compz, c.n, c.ilo, c.ihi, ch, c.ldh, cw, cz, c.ldz, cwork, 3, info);
        });
    }
}
