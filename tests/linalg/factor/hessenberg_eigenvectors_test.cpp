// Eigenvectors of Hessenberg matrices by inverse iteration, real and complex, from both sides.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/schur_problems.hpp"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Computes eigenvectors of Hessenberg matrices for known eigenvalues and checks them by their
// residuals. Vectors holds eigenvalues, selection flags, results and failure marks; find() passes
// them to the real or the complex routine and updates them. vector_at() turns the result into
// complex vectors for either element type, so residual() and expect_unit_size() need no separate
// versions. check_all_kinds ties these together for many matrices, and the other tests prepare
// special eigenvalues, flags or start vectors before calling find().
template <class T>
struct Vectors {
    std::vector<Complex> w;
    std::vector<Boolean> select;
    Matrix<T> left, right;
    Integer columns = 7, info = 7;
    std::vector<Integer> left_failures, right_failures;

    // The parameters hide the members of the same name: in w(w) the outer name is the member and
    // the inner one the argument. The marks -1 and 7 stand until a routine writes its own values.
    Vectors(Integer n, const std::vector<Complex>& w, const std::vector<Boolean>& select)
        : w(w), select(select), left(n, n), right(n, n), left_failures(n, -1), right_failures(n, -1)
    {
    }
};

// The complex routine works on v.w itself. The real one takes real and imaginary parts in two
// arrays, and the real parts are copied back because the routine may shift close eigenvalues.
// select is changed in place too, so a Vectors object is not fit for a second, independent run.
template <class T>
void find(Vectors<T>& v, const Matrix<T>& h, const char* side = "B", const char* initv = "N", const char* eigsrc = "Q")
{
    const Integer n = h.rows;
    std::vector<T> work(n * (n + 2));
    if constexpr (std::is_same_v<T, Complex>) {
        f08pxf(side, eigsrc, initv, v.select.data(), n, h.elements.data(), n, v.w.data(), v.left.data(), n,
               v.right.data(), n, n, &v.columns, work.data(), nullptr, v.left_failures.data(), v.right_failures.data(),
               &v.info);
    } else {
        std::vector<double> re(n), im(n);
        for (Integer k = 0; k < n; ++k) {
            re[k] = v.w[k].re;
            im[k] = v.w[k].im;
        }
        f08pkf(side, eigsrc, initv, v.select.data(), n, h.elements.data(), n, re.data(), im.data(), v.left.data(), n,
               v.right.data(), n, n, &v.columns, work.data(), v.left_failures.data(), v.right_failures.data(), &v.info);
        for (Integer k = 0; k < n; ++k) v.w[k].re = re[k];
    }
}

// The vector that begins in column j, whatever the matrix is made of.
std::vector<Complex> vector_at(const Matrix<double>& v, Integer j, bool pair)
{
    std::vector<Complex> x;
    for (Integer i = 0; i < v.rows; ++i) x.push_back({v(i, j), pair ? v(i, j + 1) : 0.0});
    return x;
}
// The flag is ignored, since a complex vector fills one column; it is there so that templates can
// call either overload alike.
std::vector<Complex> vector_at(const Matrix<Complex>& v, Integer j, bool)
{
    std::vector<Complex> x;
    for (Integer i = 0; i < v.rows; ++i) x.push_back(v(i, j));
    return x;
}

// The largest element of H x - w x relative to the norm of H, or of H^H x - conj(w) x.
template <class T>
double residual(const Matrix<T>& h, const std::vector<Complex>& x, Complex w)
{
    double worst = 0.0;
    for (Integer i = 0; i < h.rows; ++i) {
        Complex sum = -w * x[i];
        // The complex factor 1 lifts a real element of h to a complex number.
        for (Integer j = 0; j < h.rows; ++j) sum += number<Complex>(1.0) * h(i, j) * x[j];
        if (!(size(sum) <= worst)) worst = size(sum);
    }
    // The result counts units of order times rounding precision. An exact zero is returned early,
    // as a zero matrix would otherwise give 0 / 0.
    return worst == 0.0 ? 0.0 : worst / frobenius_norm(h) / (h.rows * xel::precision);
}

// Two conditions fix the scaling: the largest |re| + |im| is 1, and some element of largest
// modulus, to within 1e-13, is real and positive.
void expect_unit_size(const std::vector<Complex>& x)
{
    double longest = 0.0, largest = 0.0;
    for (const Complex z : x) {
        longest = std::max(longest, size(z));
        largest = std::max(largest, std::fabs(z.re) + std::fabs(z.im));
    }
    EXPECT_NEAR(largest, 1.0, 1e-15);
    EXPECT_TRUE(
        std::any_of(x.begin(), x.end(), [=](Complex z) { return z.im == 0.0 && z.re >= longest * (1.0 - 1e-13); }));
}

template <class T>
void check_all_kinds(std::initializer_list<Integer> orders, double size = 1.0)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : orders) {
            SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", order " << n << ", times " << size);
            if (kind == Kind::badly_scaled && size != 1.0) continue;
            // Keeps the first diagonal below the main one and clears the rest, which makes the
            // matrix Hessenberg.
            Matrix<T> h = upper_part(test_matrix<T>(kind, n, n), -1);
            for (T& x : h.elements) x *= size;
            Vectors<T> v(n, solve_hessenberg("E", "N", Order::by_rows, h).w, std::vector<Boolean>(n, TRUE));
            find(v, h);
            ASSERT_EQ(v.info, 0);
            ASSERT_EQ(v.columns, n);
            for (Integer k = 0; k < n; ++k) {
                // Complex matrices have no pairs in this sense; their vectors stand in one column
                // even when the eigenvalue is not real.
                const bool pair = !std::is_same_v<T, Complex> && v.w[k].im != 0.0;
                const std::vector<Complex> right = vector_at(v.right, k, pair), left = vector_at(v.left, k, pair);
                ASSERT_LE(residual(h, right, v.w[k]), 30.0) << k;
                // A left vector of H is a right vector of the adjoint matrix for the conjugate
                // eigenvalue.
                ASSERT_LE(residual(adjoint(h), left, xel::conjugate(v.w[k])), 30.0) << k;
                expect_unit_size(right);
                expect_unit_size(left);
                // Skips the second member of a pair, whose column has been used as the imaginary
                // part.
                k += pair;
            }
        }
}

}  // namespace

TEST(HessenbergEigenvectors, HaveSmallResidualsForEveryKindOfMatrix)
{
    check_all_kinds<double>({1, 2, 3, 8, 30, 100, 200});
    check_all_kinds<Complex>({1, 2, 3, 8, 30, 100, 200});
    // Sizes close to the ends of the number range, where a careless product or square would
    // overflow or vanish.
    for (const double size : {1e-295, 1e295}) {
        check_all_kinds<double>({1, 30}, size);
        check_all_kinds<Complex>({1, 30}, size);
    }
}

TEST(HessenbergEigenvectors, StayInTheirPartOfADividedMatrix)
{
    const Integer n = 6;
    Matrix<double> h = upper_part(random_matrix<double>(n, n), -1);
    // The zero below the diagonal splits the matrix into two blocks of order 3. A right vector of
    // the first block must be exactly zero in rows 3 to 5, a left vector of the second block in
    // rows 0 to 2.
    h(3, 2) = 0.0;
    Vectors<double> v(n, solve_hessenberg("E", "N", Order::by_rows, h).w, std::vector<Boolean>(n, TRUE));
    find(v, h);
    ASSERT_EQ(v.info, 0);
    for (Integer i = 0; i < 3; ++i)
        for (Integer j = 0; j < 3; ++j) {
            EXPECT_EQ(v.right(3 + i, j), 0.0);
            EXPECT_EQ(v.left(i, 3 + j), 0.0);
        }
}

TEST(HessenbergEigenvectors, TakeEitherFlagOfAPair)
{
    // Eigenvalues 1 and 2 +- 3i.
    Matrix<double> h(3, 3);
    // The lower block has 2 on the diagonal and 9 * -1 = -9 as the product of the others, hence 2
    // +- 3i.
    h.elements = {1, 5, 6, 0, 2, 9, 0, -1, 2};
    const std::vector<Complex> w{{1, 0}, {2, 3}, {2, -3}};
    // Either flag of the pair, or both with a value other than 1, must select it once: two columns
    // are filled, the first flag stays set and the second is cleared.
    for (const std::vector<Boolean>& select :
         {std::vector<Boolean>{0, 1, 0}, std::vector<Boolean>{0, 0, 1}, std::vector<Boolean>{0, 7, 7}}) {
        Vectors<double> v(3, w, select);
        find(v, h, "Right");
        EXPECT_EQ(v.columns, 2);
        EXPECT_NE(v.select[1], FALSE);
        EXPECT_EQ(v.select[2], FALSE);
        EXPECT_LE(residual(h, vector_at(v.right, 0, true), w[1]), 10.0);
    }
    // Nothing is read beyond the last flag when its partner is missing.
    const std::vector<Complex> alone{{1, 0}, {2, 0}, {2, -3}};
    Vectors<double> v(3, alone, {0, 0, 1});
    find(v, h, "Right");
    EXPECT_EQ(v.columns, 2);
    // With the first partner missing, the vector belongs to 2 - 3i itself.
    EXPECT_LE(residual(h, vector_at(v.right, 0, true), alone[2]), 10.0);
}

TEST(HessenbergEigenvectors, MoveEqualEigenvaluesApart)
{
    // Ones on and above the diagonal make a single Jordan block, so the eigenvalue 1 occurs four
    // times. Each copy must be moved above the one before it, by no more than about 1e-14.
    Matrix<double> h = unit_matrix<double>(4);
    for (Integer i = 0; i < 3; ++i) h(i, i + 1) = 1.0;
    Vectors<double> v(4, std::vector<Complex>(4, {1.0, 0.0}), std::vector<Boolean>(4, TRUE));
    find(v, h, "R", "N", "No source");
    for (Integer k = 1; k < 4; ++k) {
        EXPECT_GT(v.w[k].re, v.w[k - 1].re);
        EXPECT_NEAR(v.w[k].re, 1.0, 1e-14);
    }
}

TEST(HessenbergEigenvectors, EndForNumbersThatAreNoEigenvalues)
{
    const Matrix<double> h = upper_part(random_matrix<double>(4, 4), -1);
    // Near 1e30 neighbouring doubles are about 1.4e14 apart, so a shift of the size of rounding
    // errors in h is lost. The four equal values cannot be separated that way, and the call must
    // still return.
    Vectors<double> v(4, std::vector<Complex>(4, {1e30, 0.0}), std::vector<Boolean>(4, TRUE));
    find(v, h, "R", "N", "N");
    EXPECT_EQ(v.w[3].re, 1e30);
}

TEST(HessenbergEigenvectors, BeginWithGivenVectors)
{
    // Both unit vectors belong to the eigenvalue 1, so that the first one decides what is found.
    const Matrix<double> h = unit_matrix<double>(2);
    Vectors<double> v(2, {{1, 0}, {1, 0}}, {1, 0});
    // Stored by rows, so the first column is the start vector (0.25, 1). Its largest element is 1
    // already and the proportions must survive.
    v.right.elements = {0.25, 0, 1, 0};
    find(v, h, "R", "User", "N");
    EXPECT_EQ(v.info, 0);
    EXPECT_EQ(v.right(1, 0), 1.0);
    EXPECT_NEAR(v.right(0, 0), 0.25, 1e-15);
}

TEST(HessenbergEigenvectors, ReportNaNsInTheMatrix)
{
    const Integer n = 300;
    Matrix<double> h = upper_part(random_matrix<double>(n, n), -1);
    // One NaN in the upper part is enough for each of the 300 vectors to be counted as failed.
    h(5, 200) = std::numeric_limits<double>::quiet_NaN();
    std::vector<Complex> w(n);
    for (Integer k = 0; k < n; ++k) w[k].re = k;
    Vectors<double> v(n, w, std::vector<Boolean>(n, TRUE));
    find(v, h, "R");
    EXPECT_EQ(v.info, n);
    // Failure marks name the eigenvalue counted from 1, so index 17 holds 18.
    EXPECT_EQ(v.right_failures[17], 18);
}

TEST(HessenbergEigenvectors, SingleVectorsAgreeWithTheDriver)
{
    const Integer n = 9;
    const double eps = 1e-15, small = 1e-290;
    // Large enough to serve as n * (n + 2) complex numbers as well, which is how the complex
    // routine below uses it.
    std::vector<double> work(2 * n * (n + 2)), re(n), im(n);
    Integer info = 7;

    const Matrix<double> h = upper_part(random_matrix<double>(n, n), -1);
    const Matrix<Complex> g = upper_part(random_matrix<Complex>(n, n), -1);
    for (const Boolean rightv : {FALSE, TRUE}) {
        for (const Complex w : solve_hessenberg("E", "N", Order::by_rows, h).w) {
            f08pkz(rightv, TRUE, n, h.elements.data(), n, w.re, w.im, re.data(), im.data(), work.data(), n, nullptr,
                   eps, small, 1.0 / small, &info);
            ASSERT_EQ(info, 0);
            std::vector<Complex> x;
            // For a real eigenvalue the imaginary part is taken as zero, whatever im holds from an
            // earlier round.
            for (Integer i = 0; i < n; ++i) x.push_back({re[i], w.im == 0.0 ? 0.0 : im[i]});
            EXPECT_LE(rightv ? residual(h, x, w) : residual(adjoint(h), x, xel::conjugate(w)), 30.0);
        }
        for (const Complex w : solve_hessenberg("E", "N", Order::by_rows, g).w) {
            std::vector<Complex> x(n);
            f08pxz(rightv, TRUE, n, g.elements.data(), n, &w, x.data(), reinterpret_cast<Complex*>(work.data()), n,
                   re.data(), eps, small, &info);
            ASSERT_EQ(info, 0);
            EXPECT_LE(rightv ? residual(g, x, w) : residual(adjoint(g), x, xel::conjugate(w)), 30.0);
        }
    }
}

TEST(HessenbergEigenvectors, RefuseBadArguments)
{
    double h[9] = {}, re[3] = {}, im[3] = {}, v[9], work[15];
    Complex ch[9] = {}, w[3] = {}, cv[9], cwork[15];
    Integer m, failures[3];
    // real and complex give the place of the refused argument in each routine. They agree up to
    // ldh; after it the real routine takes the eigenvalues in two arrays instead of one, so the
    // later places differ by one, as in 11 and 10.
    const struct {
        int real, complex;
        const char *side, *eigsrc, *initv;
        Integer n, ldh, ldv, mm;
    } cases[] = {
        {1, 1, "X", "Q", "N", 3, 3, 3, 3},   {2, 2, "R", "X", "N", 3, 3, 3, 3},   {3, 3, "R", "Q", "X", 3, 3, 3, 3},
        {5, 5, "R", "Q", "N", -1, 3, 3, 3},  {7, 7, "R", "Q", "N", 3, 2, 3, 3},   {11, 10, "L", "Q", "N", 3, 3, 2, 3},
        {13, 12, "R", "Q", "N", 3, 3, 2, 3}, {14, 13, "R", "Q", "N", 3, 3, 3, 2},
    };
    for (const auto& c : cases) {
        // Set anew for each case because the routines take the flags as changeable data.
        Boolean select[] = {1, 1, 1};
        expect_info("F08PKF/DHSEIN", c.real, [&](Integer* info) {
            f08pkf(c.side, c.eigsrc, c.initv, select, c.n, h, c.ldh, re, im, v, c.ldv, v, c.ldv, c.mm, &m, work,
                   failures, failures, info);
        });
        expect_info("F08PXF/ZHSEIN", c.complex, [&](Integer* info) {
            f08pxf(c.side, c.eigsrc, c.initv, select, c.n, ch, c.ldh, w, cv, c.ldv, cv, c.ldv, c.mm, &m, cwork, work,
                   failures, failures, info);
        });
    }
}
