// Inverses of general and of symmetric positive-definite matrices.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/internal/f01.h"

using namespace xel::test;

namespace {

// A definite matrix above the place of its inverse; all that must not matter is NaN.
struct Beneath {
    Integer n;
    // The extra row lets two triangles share one array: the matrix keeps its upper triangle in
    // place, and the lower triangle of the inverse starts one row further down. For n = 2 the rows
    // are a00 a01, x00 a11 and x10 x11.
    Matrix<double> a = Matrix<double>(n + 1, n);

    explicit Beneath(const Matrix<double>& matrix) : n(matrix.rows)
    {
        // The last row, i = n, is past the end of matrix, but i <= j fails there for each j, so it
        // is filled with NaN and matrix is not read.
        for (Integer i = 0; i <= n; ++i)
            for (Integer j = 0; j < n; ++j) a(i, j) = i <= j ? matrix(i, j) : NAN;
    }
    Matrix<double> inverse() const
    {
        Matrix<double> x(n, n);
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j <= i; ++j) x(i, j) = x(j, i) = a(i + 1, j);
        return x;
    }
};

// The inverse of the Hilbert matrix of order n, in integers.
Matrix<double> inverse_hilbert(Integer n)
{
    // Multiplying before dividing keeps the value whole: after step i it is the binomial of n - k
    // + i over i. For 5 over 2 it runs 1, 4, 10. With k = 0 the loop is skipped and 1 remains.
    const auto binomial = [](Integer n, Integer k) {
        double value = 1.0;
        for (Integer i = 1; i <= k; ++i) value = value * (n - k + i) / i;
        return value;
    };
    Matrix<double> x(n, n);
    for (Integer i = 1; i <= n; ++i)
        for (Integer j = 1; j <= n; ++j)
            x(i - 1, j - 1) = ((i + j) % 2 == 0 ? 1.0 : -1.0) * (i + j - 1) * binomial(n + i - 1, n - j) *
                              binomial(n + j - 1, n - i) * std::pow(binomial(i + j - 2, i - 1), 2);
    return x;
}

}  // namespace

TEST(Inverse, OfAGeneralMatrixMultipliesToTheUnitMatrix)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 17, 60, 200}) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
            const Matrix<double> a = test_matrix<double>(kind, n, n);
            Matrix<double> factors = a, x(n, n);
            ErrorRecord fail;
            f01aac(factors.data(), n, n, x.data(), n, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(x, a, unit_matrix<double>(n)), 30.0);
        }
}

TEST(Inverse, OfAGeneralMatrixIsRefused)
{
    const struct {
        const char* what;
        std::vector<double> a;
        Integer n, tda, tdx, code;
    } cases[] = {{"singular", {1, 2, 1, 2}, 2, 2, 2, XE_SINGULAR},
                 {"NaN", {1, NAN, 1, 2}, 2, 2, 2, XE_SINGULAR},
                 {"empty", {1}, 0, 0, 0, XE_INT_ARG_LT},
                 {"short rows", {1}, 3, 2, 1, XE_2_INT_ARG_LT},
                 {"short result", {1}, 3, 3, 2, XE_2_INT_ARG_LT}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The last three cases hold one element whatever their order says, so the arguments have
        // to be refused before an element is read.
        std::vector<double> a = c.a, x(4, -7.0);
        ErrorRecord fail;
        f01aac(a.data(), c.tda, c.n, x.data(), c.tdx, &fail);
        EXPECT_EQ(fail.code, c.code);
        // A refusal leaves the result as it was, also when it comes from the numbers and not from
        // the arguments.
        EXPECT_EQ(x, std::vector<double>(4, -7.0));
    }
}

TEST(Inverse, OfASingularMatrixIsRefusedInSpiteOfRoundingErrors)
{
    const Integer n = 100;
    for (unsigned seed = 1; seed <= 5; ++seed) {
        SCOPED_TRACE(seed);
        Matrix<double> a = random_matrix<double>(n, n, seed), x(n, n);
        // The last row becomes the sum of the others, so the matrix is singular but for the
        // rounding of these sums. Elimination then tends to end in a tiny pivot instead of zero,
        // which a test for zero alone would let pass.
        for (Integer j = 0; j < n; ++j) {
            a(n - 1, j) = 0.0;
            for (Integer i = 0; i < n - 1; ++i) a(n - 1, j) += a(i, j);
        }
        ErrorRecord fail;
        f01aac(a.data(), n, n, x.data(), n, &fail);
        EXPECT_EQ(fail.code, XE_SINGULAR);
    }
}

TEST(Inverse, OutOfRangeIsNoSuccess)
{
    // The number is positive, but its reciprocal, 1e310, exceeds the largest double, about
    // 1.8e308. The array has two elements because f01adc takes n + 1 rows of n.
    double a[2] = {1e-310}, x;
    ErrorRecord fail;
    f01adc(1, a, 1, &fail);
    EXPECT_EQ(fail.code, XE_NOT_POS_DEF);
    f01aac(a, 1, 1, &x, 1, &fail);
    EXPECT_EQ(fail.code, XE_SINGULAR);
}

TEST(Inverse, OfADefiniteMatrixStandsBeneathIt)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 17, 60, 200}) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
            const Matrix<double> a = definite_matrix<double>(kind, n);
            Beneath rows(a);
            ErrorRecord fail;
            f01adc(n, rows.a.data(), n, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(a, rows.inverse(), unit_matrix<double>(n)), 30.0);

            // Column-major, the transposed array.
            const Beneath given(a);
            // Transposing gives n rows of n + 1 elements, which in memory are n columns of that
            // length; hence the leading dimension n + 1 below.
            Matrix<double> columns = adjoint(given.a);
            Integer ifail = 1;
            EXPECT_EQ(f01adf_f(n, columns.data(), n + 1, &ifail), 0);
            Beneath result(a);
            result.a = adjoint(columns);
            EXPECT_LE(difference(result.inverse(), rows.inverse()), 0.0);
            for (Integer i = 0; i < n; ++i)
                for (Integer j = i; j < n; ++j) EXPECT_EQ(rows.a(i, j), a(i, j));
        }
}

// The Hilbert matrix of order 8, made of integers, has a condition of 1e10.
TEST(Inverse, IsRefinedToTheLastDigits)
{
    constexpr Integer n = 8;
    const Matrix<double> x = inverse_hilbert(n);
    Matrix<double> a(n, n);
    // i + j + 1 runs from 1 to 15 and 360360 is divisible by each of these, so the elements are
    // exact. The inverse shrinks by the same factor, which the last check multiplies back.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) a(i, j) = 360360.0 / (i + j + 1);
    Beneath refined(a);
    Matrix<double> b(n, n);
    double z[n];
    Integer iter = 99;
    ErrorRecord fail;
    f01acc(n, refined.a.data(), n, b.data(), n, z, &iter, &fail);
    ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
    EXPECT_GE(iter, 2);
    EXPECT_LE(iter, 5);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) EXPECT_DOUBLE_EQ(refined.inverse()(i, j) * 360360.0, x(i, j));
}

TEST(Inverse, OfADefiniteMatrixReportsItsFailures)
{
    // The pivot of the second row is a rounding error, larger than none.
    Matrix<double> singular(2, 2), with_nan(2, 2), almost_singular(2, 2), decimal(2, 2);
    // Doubles near 0.2 are 2^-55 apart, so the sum is exact and two steps above 0.2.
    almost_singular.elements = {0.2, 0.2, 0.2, 0.2 + 0x1p-54};
    decimal.elements = {1.8, 2.4, 2.4, 3.2};  // singular but for its own rounding errors
    singular.elements = {4, 2, 2, 1};
    with_nan.elements = {4, NAN, NAN, 1};
    const struct {
        const char* what;
        Matrix<double> a;
        Integer code, ifail;
    } cases[] = {{"singular", singular, XE_NOT_POS_DEF, 1},
                 {"NaN", with_nan, XE_NOT_POS_DEF, 1},
                 {"ill-conditioned", almost_singular, XE_ITER_FAIL_CONV, 2},
                 {"singular in decimals", decimal, XE_ITER_FAIL_CONV, 2}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Integer order = c.a.rows;
        std::vector<double> b(order * order), z(order);
        Integer iter, ifail = 7;
        ErrorRecord fail;
        Beneath a(c.a), again(c.a), unrefined(c.a);
        f01acc(order, a.a.data(), order, b.data(), order, z.data(), &iter, &fail);
        EXPECT_EQ(fail.code, c.code);
        // Without refinement the nearly singular matrices are refused as not definite, where
        // f01acc gets as far as failing to converge.
        f01adc(order, unrefined.a.data(), order, &fail);
        EXPECT_EQ(fail.code, XE_NOT_POS_DEF);
        f01acz(order, 1e-16, again.a.data(), order, b.data(), order, z.data(), &iter, &ifail);
        EXPECT_EQ(ifail, c.ifail);
    }
    Integer ifail = 1;
    // A leading dimension of 2 has no room for the n + 1 = 3 elements of a column and gives 2;
    // with 3, further down, the singular matrix itself is reported as 1.
    EXPECT_EQ(f01adf_f(2, singular.data(), 2, &ifail), 2);
    Beneath columns(singular);
    Matrix<double> turned = adjoint(columns.a);
    ifail = 1;
    EXPECT_EQ(f01adf_f(2, turned.data(), 3, &ifail), 1);
}
