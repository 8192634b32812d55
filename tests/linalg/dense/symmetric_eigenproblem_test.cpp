// Eigenvalues and eigenvectors of symmetric and Hermitian matrices.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/symmetric_problems.hpp"
#include "xel/f02.h"
#include "xel/internal/f01.h"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

// One name for the functions of both kinds.
void values(Integer n, double* a, double* r, XelError* fail) { f02aac(n, a, n, r, fail); }
void values(Integer n, Complex* a, double* r, XelError* fail) { f02awc(n, a, n, r, fail); }
// All four wrappers use n as the stride, so the rows must follow each other without gaps. The
// matrix is const here but not in values(), which may overwrite it; a caller that needs it again
// has to keep a copy or call vectors() first.
void vectors(Integer n, const double* a, double* r, double* v, XelError* fail) { f02abc(n, a, n, r, v, n, fail); }
void vectors(Integer n, const Complex* a, double* r, Complex* v, XelError* fail) { f02axc(n, a, n, r, v, n, fail); }

// Nothing above the diagonal may matter.
template <class T>
Matrix<T> lower_triangle_of(Matrix<T> a)
{
    // Any use of these elements would carry a NaN into the results. The matrix must be square, as
    // its rows are counted for both indices.
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = i + 1; j < a.rows; ++j) a(i, j) = number<T>(NAN, NAN);
    return a;
}

template <class T>
void expect_eigensystems()
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 3, 17, 70, 200}) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n = " + std::to_string(n));
            const auto a = symmetrised(test_matrix<T>(kind, n, n));
            // Only this copy has the NaNs; a stays complete for the error measures below.
            auto given = lower_triangle_of(a);
            Matrix<T> v(n, n);
            std::vector<double> r(n), values_only(n);
            ErrorRecord fail;

            vectors(n, given.data(), r.data(), v.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR);
            EXPECT_TRUE(std::is_sorted(r.begin(), r.end()));
            EXPECT_LE(eigenvector_error(a, v, r), 30.0);
            EXPECT_LE(lack_of_orthogonality(v), 30.0);

            // Comes second because it may overwrite the matrix, which vectors() leaves as it was.
            values(n, given.data(), values_only.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR);
            EXPECT_LE(distance(values_only, r), 30.0);
        }
}

// Solves the problem once at ordinary size and again scaled, then divides the eigenvalues by the
// scale. Errors are thus measured against the unscaled matrix, where the measures themselves can't
// overflow or underflow.
template <class T>
void expect_values_at_the_ends_of_the_range()
{
    const Integer n = 20;
    const auto a = symmetrised(random_matrix<T>(n, n));
    std::vector<double> expected(n), r(n);
    ErrorRecord fail;
    auto copy = a;
    values(n, copy.data(), expected.data(), &fail);
    // 2^-1022 is the smallest normal number: elements below 1 become subnormal and are rounded to
    // multiples of 2^-1074, which is 2^-52 once divided by the scale. 2^1019 leaves a factor of 32
    // up to the overflow at 2^1024.
    for (const double scale : {0x1p-1022, 0x1p1019}) {
        SCOPED_TRACE(scale);
        auto scaled = a;
        for (T& x : scaled.elements) x = x * scale;
        Matrix<T> v(n, n);
        vectors(n, scaled.data(), r.data(), v.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        for (double& x : r) x /= scale;
        EXPECT_LE(distance(r, expected), 30.0);
        EXPECT_LE(eigenvector_error(a, v, r), 30.0);

        values(n, scaled.data(), r.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        for (double& x : r) x /= scale;
        EXPECT_LE(distance(r, expected), 30.0);
    }
}

}  // namespace

TEST(SymmetricEigenproblem, SolvesRealMatrices) { expect_eigensystems<double>(); }
TEST(SymmetricEigenproblem, SolvesHermitianMatrices) { expect_eigensystems<Complex>(); }

// In every rotation, the larger of cosine and sine is positive.
TEST(SymmetricEigenproblem, SettlesTheSignsOfItsVectors)
{
    const double a[] = {0, 1, 0, 1, 0, 2, 0, 2, 2};
    double r[3], v[9];
    ErrorRecord fail;
    f02abc(3, a, 3, r, v, 3, &fail);
    // The vectors are the columns of v, so these are the first components of all three, in
    // ascending order of eigenvalues. A vector with the opposite sign is just as valid, which is
    // why numbers are needed to pin the signs down.
    EXPECT_NEAR(v[0], -0.4632, 1e-4);
    EXPECT_NEAR(v[1], 0.8710, 1e-4);
    EXPECT_NEAR(v[2], -0.1638, 1e-4);
}

TEST(SymmetricEigenproblem, FindsPublishedEigenvalues)
{
    for (auto& [name, a, eigenvalues] : published_matrices()) {
        SCOPED_TRACE(name);
        std::vector<double> r(a.rows);
        ErrorRecord fail;
        Matrix<double> given = a;
        values(a.rows, given.data(), r.data(), &fail);
        EXPECT_EQ(fail.code, XE_NOERROR);
        EXPECT_LE(distance(r, eigenvalues), 30.0);
    }
}

TEST(SymmetricEigenproblem, SurvivesExtremeGrading)
{
    // The iteration meets a zero beside a zero.
    const double diagonal[] = {0.0, 0.0, 1.0, 0.0}, beneath[] = {1e-240, 1e-120, 1e-240};
    Matrix<double> a(4, 4), v(4, 4);
    for (Integer i = 0; i < 4; ++i) a(i, i) = diagonal[i];
    for (Integer i = 0; i < 3; ++i) a(i + 1, i) = a(i, i + 1) = beneath[i];
    std::vector<double> r(4);
    ErrorRecord fail;

    f02abc(4, a.data(), 4, r.data(), v.data(), 4, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_LE(eigenvector_error(a, v, r), 1.0);
    f02aac(4, a.data(), 4, r.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    // The elements beside the diagonal are far too small to move an eigenvalue in double
    // precision, so the sorted diagonal is the answer.
    EXPECT_LE(distance(r, {0.0, 0.0, 0.0, 1.0}), 1.0);

    // The phase of an element that has hardly any digits.
    auto h = unit_matrix<Complex>(3);
    Matrix<Complex> z(3, 3);
    h(2, 0).re = 1.0;
    // These are 2 and 4 units of the smallest subnormal number, and their modulus, 4.47 units,
    // rounds to 4. Dividing by it gives (0.5, 1), of length 1.118 instead of 1, and such a phase
    // would spoil the orthogonality of the vectors.
    h(2, 1) = {1e-323, 2e-323};
    f02axc(3, h.data(), 3, r.data(), z.data(), 3, &fail);
    EXPECT_LE(lack_of_orthogonality(z), 10.0);
}

TEST(SymmetricEigenproblem, KeepsItsAccuracyAtTheEndsOfTheRange)
{
    expect_values_at_the_ends_of_the_range<double>();
    expect_values_at_the_ends_of_the_range<Complex>();
}

TEST(SymmetricEigenproblem, FailsForAnInfinityBesideTheDiagonal)
{
    // Everything is negligible beside it.
    Matrix<double> a(2, 2), v(2, 2);
    // The infinity is at (1, 0), in the triangle that is read. The 0 above the diagonal doesn't
    // match it and has no influence.
    a.elements = {1, 0, INFINITY, 2};
    std::vector<double> r(2);
    ErrorRecord fail;
    f02abc(2, a.data(), 2, r.data(), v.data(), 2, &fail);
    EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);
}

TEST(SymmetricEigenproblem, IgnoresWhatStoodInPlaceOfTheVectors)
{
    // None of the rows needs a reflection.
    const auto expect_eigensystem = [](auto a) {
        // The diagonal becomes 1, 2, 3 and so on, so the eigenvalues are distinct and the matrix
        // is tridiagonal from the start.
        for (Integer i = 0; i < a.rows; ++i) a(i, i) = a(i, i) * (i + 1.0);
        auto v = a;
        // Fills v with NaNs, as 0 times NaN is NaN too. Where no reflection is applied, the
        // function still has to write the rows and columns of the identity itself.
        for (auto& x : v.elements) x = x * NAN;
        std::vector<double> r(a.rows);
        ErrorRecord fail;
        vectors(a.rows, a.data(), r.data(), v.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR);
        EXPECT_LE(eigenvector_error(a, v, r), 30.0);
        EXPECT_LE(lack_of_orthogonality(v), 30.0);
    };
    expect_eigensystem(unit_matrix<double>(130));
    expect_eigensystem(unit_matrix<Complex>(130));
}

TEST(SymmetricEigenproblem, NeverHidesANaN)
{
    // Visits the 10 places on and below the diagonal, the only ones that are read.
    for (Integer i = 0; i < 4; ++i)
        for (Integer j = 0; j <= i; ++j) {
            SCOPED_TRACE(std::to_string(i) + ", " + std::to_string(j));
            // A diagonal matrix else: its rows would be skipped.
            auto a = unit_matrix<double>(4);
            a(i, j) = NAN;
            Matrix<double> v(4, 4), copy = a;
            std::vector<double> r(4);
            ErrorRecord fail;
            f02abc(4, a.data(), 4, r.data(), v.data(), 4, &fail);
            EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);
            f02aac(4, copy.data(), 4, r.data(), &fail);
            EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);

            auto c = unit_matrix<Complex>(4);
            // Only the real part is spoilt. The imaginary parts on the diagonal stay zero, as the
            // function would otherwise refuse the matrix with another code.
            c(i, j).re = NAN;
            Matrix<Complex> cv(4, 4);
            f02axc(4, c.data(), 4, r.data(), cv.data(), 4, &fail);
            EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);
            f02awc(4, c.data(), 4, r.data(), &fail);
            EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);
        }
}

TEST(SymmetricEigenproblem, RefusesIllegalArguments)
{
    const struct {
        const char* what;
        Integer n, tda, tdv, code;
        const char* says;
    } cases[] = {
        {"empty matrix", 0, 1, 1, XE_INT_ARG_LT, "n must not be less than 1: n = 0."},
        {"short rows", 3, 2, 1, XE_2_INT_ARG_LT, "tda =  2 while n =  3."},
        {"short rows of vectors", 3, 3, 2, XE_2_INT_ARG_LT, "tdv =  2 while n =  3."},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Matrix<double> a(3, 3), v(3, 3);
        Matrix<Complex> ca(3, 3), cv(3, 3);
        // The -7.0 must survive every refused call, which shows that the arguments are checked
        // before anything is written.
        std::vector<double> r(3, -7.0);
        ErrorRecord fail;
        const auto check = [&] {
            EXPECT_EQ(fail.code, c.code);
            EXPECT_TRUE(fail.says(c.says)) << fail.message;
            EXPECT_EQ(r, std::vector<double>(3, -7.0));
        };
        f02abc(c.n, a.data(), c.tda, r.data(), v.data(), c.tdv, &fail);
        check();
        f02axc(c.n, ca.data(), c.tda, r.data(), cv.data(), c.tdv, &fail);
        check();
        // The functions for values alone have no tdv. In the last case the rest of the arguments
        // is valid, so they would succeed.
        if (c.tda == c.n) continue;
        f02aac(c.n, a.data(), c.tda, r.data(), &fail);
        check();
        f02awc(c.n, ca.data(), c.tda, r.data(), &fail);
        check();
    }

    auto a = unit_matrix<Complex>(3);
    // The diagonal has to be exactly real: even 1e-300 is refused, and the message names the
    // element.
    a(2, 2).im = 1e-300;
    Matrix<Complex> v(3, 3);
    std::vector<double> r(3);
    ErrorRecord fail;
    f02axc(3, a.data(), 3, r.data(), v.data(), 3, &fail);
    EXPECT_EQ(fail.code, XE_DIAG_IMAG_NON_ZERO);
    EXPECT_TRUE(fail.says("a[2][2]")) << fail.message;
}

// ---- Workers ----

TEST(SymmetricEigenproblem, ReducesToTridiagonalForm)
{
    for (const Integer n : {1, 2, 5, 40}) {
        SCOPED_TRACE(n);
        const auto a = symmetrised(random_matrix<double>(n, n));
        auto reduced = a;
        Matrix<double> q(n, n), t(n, n);
        std::vector<double> d(n), e(n), d2(n), e2(n), squares(n);

        f01ajc(n, a.elements.data(), n, d.data(), e.data(), q.data(), n);
        for (Integer i = 0; i < n; ++i) {
            t(i, i) = d[i];
            // Here e[i] couples rows i - 1 and i, so e[0] lies outside the matrix.
            if (i > 0) t(i, i - 1) = t(i - 1, i) = e[i];
        }
        EXPECT_LE(difference(q * t * adjoint(q), a), 10.0);

        // Without the transformation the diagonal of a is kept, and only the last sign differs.
        f01agc(n, reduced.data(), n, d2.data(), e2.data(), squares.data());
        EXPECT_LE(distance(d2, d), 10.0);
        for (Integer i = 0; i < n; ++i) {
            EXPECT_EQ(reduced(i, i), a(i, i));
            // Row 1 has a single element x beside the diagonal. With n = 2 the matrix keeps 2x in
            // its place, which is x plus its own signed length: the vector of a reflection that
            // turns x into -x. Hence the opposite sign at i == 1.
            EXPECT_NEAR(e2[i], i == 1 ? -e[i] : e[i], 1e-13);
            EXPECT_NEAR(squares[i], e[i] * e[i], 1e-12);
        }
        if (n == 2) {
            EXPECT_EQ(reduced(1, 0), 2.0 * a(1, 0));
        }
    }
}

TEST(SymmetricEigenproblem, ReducesHermitianMatricesToRealForm)
{
    constexpr Integer n = 12;
    const auto a = symmetrised(random_matrix<Complex>(n, n));
    auto z = a;
    Matrix<Complex> t(n, n);
    std::vector<double> d(n), e(n), tr(n), ti(n);
    // z goes in as the matrix and comes out as the transformation. d and e are real, so t needs
    // real parts only.
    f01bcc(n, z.data(), n, d.data(), e.data(), tr.data(), ti.data());
    for (Integer i = 0; i < n; ++i) {
        t(i, i).re = d[i];
        if (i > 0) t(i, i - 1).re = t(i - 1, i).re = e[i];
    }
    EXPECT_LE(difference(z * t * adjoint(z), a), 10.0);

    // Its products with a vector in two parts.
    const auto u = random_matrix<Complex>(n, 1, 5), y = random_matrix<Complex>(n, 1, 6);
    std::vector<double> ur(n), ui(n), pr(n), pi(n), yr(n), yi(n);
    for (Integer i = 0; i < n; ++i) {
        ur[i] = u(i, 0).re;
        ui[i] = u(i, 0).im;
        yr[i] = y(i, 0).re;
        yi[i] = y(i, 0).im;
    }
    const auto joined = [](const std::vector<double>& re, const std::vector<double>& im) {
        Matrix<Complex> x(n, 1);
        for (Integer i = 0; i < n; ++i) x(i, 0) = {re[i], im[i]};
        return x;
    };
    // The NaNs above the diagonal force the product to take that half from the conjugates of the
    // lower one. The temporary matrix lives until the call is over.
    f01bcz(n, lower_triangle_of(a).data(), n, ur.data(), ui.data(), pr.data(), pi.data());
    EXPECT_LE(difference(joined(pr, pi), a * u), 1.0);

    const auto b = random_matrix<Complex>(n, n, 7);
    // The product is added to what yr and yi hold, so y belongs to the expected result.
    f01bcy(n, n, b.elements.data(), n, u.elements.data(), 1, yr.data(), yi.data());
    auto expected = adjoint(b) * u;
    for (Integer i = 0; i < n; ++i) expected(i, 0) += y(i, 0);
    EXPECT_LE(difference(joined(yr, yi), expected), 1.0);
}

TEST(SymmetricEigenproblem, IteratesOnGivenVectors)
{
    // e[0] isn't part of the matrix, and a NaN there must go unnoticed. The rest is {0, 1; 1, 0}
    // with eigenvalues -1 and 1; the vector for -1 is proportional to (1, -1), so its components
    // add up to 0.
    std::vector<double> d = {0.0, 0.0}, e = {NAN, 1.0};
    Matrix<double> z = unit_matrix<double>(2);
    ErrorRecord fail;
    f02amc(2, xel::precision, d.data(), e.data(), z.data(), 2, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_LE(distance(d, {-1.0, 1.0}), 1.0);
    EXPECT_LE(std::fabs(z(0, 0) + z(1, 0)), 1e-15);

    // What was found before the failure is in order.
    d = {3.0, 1.0, 2.0, NAN, 0.0};
    e = {0.0, 0.0, 0.0, 0.0, 1.0};
    f02avc(5, xel::precision, d.data(), e.data(), &fail);
    EXPECT_EQ(fail.code, XE_TOO_MANY_ITERATIONS);
    EXPECT_TRUE(fail.says("More than 150 iterations")) << fail.message;
    EXPECT_EQ(std::vector(d.begin(), d.begin() + 3), (std::vector{1.0, 2.0, 3.0}));
}
