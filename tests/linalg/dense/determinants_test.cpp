// Factorisations with determinant, and the systems solved with their factors.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/f03.h"
#include "xel/f04.h"

using namespace xel::test;

namespace {

constexpr Integer some_orders[] = {1, 2, 17, 60, 200};

// Ties an element type to its pair of routines, so that the tests can be written once. Without a
// general definition other types do not compile.
template <class T>
struct Kernels;
template <>
struct Kernels<double> {
    static constexpr auto factorise = f03afc;
    static constexpr auto solve = f04ajc;
};
template <>
struct Kernels<Complex> {
    static constexpr auto factorise = f03ahc;
    static constexpr auto solve = f04akc;
};

// Factorises a copy of a on construction and keeps whatever the routine delivers, including its
// error, so that a test can look at failures too.
template <class T>
struct Determinant {
    Matrix<T> factors;
    // The size is taken from factors, which therefore has to be declared first. Here and below, -7
    // marks what the routine has not written.
    std::vector<Integer> pivot = std::vector<Integer>(factors.rows, -7);
    T mantissa = number<T>(-7.0);
    Integer exponent = -7;
    ErrorRecord fail;

    explicit Determinant(const Matrix<T>& a) : factors(a)
    {
        Kernels<T>::factorise(a.rows, factors.data(), a.columns, pivot.data(), &mantissa, &exponent, &fail);
    }
    // Suits moderate determinants: from an exponent of 1024 on ldexp gives infinity, so tests of
    // huge values compare mantissa and exponent instead.
    T value() const { return mantissa * std::ldexp(1.0, exponent); }
};

// Takes the elements row by row. There must be n * n of them, as they replace the storage and the
// count is not checked.
template <class T>
Matrix<T> matrix(Integer n, std::vector<T> elements)
{
    Matrix<T> a(n, n);
    a.elements = std::move(elements);
    return a;
}

template <class T>
void check_solutions()
{
    for (const Kind kind : {Kind::random, Kind::graded, Kind::clustered, Kind::defective})
        for (const Integer n : some_orders)
            for (const Integer columns : {1, 5}) {
                SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
                const Matrix<T> a = test_matrix<T>(kind, n, n), b = random_matrix<T>(n, columns);
                Determinant<T> f(a);
                ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
                // The solver replaces the right-hand sides by the solution, so it works on a copy
                // and b remains for the residual.
                Matrix<T> x = b;
                Kernels<T>::solve(n, columns, f.factors.data(), n, f.pivot.data(), x.data(), columns, &f.fail);
                ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
                EXPECT_LE(residual(a, x, b), 30.0);
            }
}

}  // namespace

TEST(Determinants, SolveSystemsWithTheirFactors)
{
    check_solutions<double>();
    check_solutions<Complex>();
}

TEST(Determinants, RefuseToExchangeRowsThatAreNotThere)
{
    // Rows are numbered from 1, so with n = 2 the values 0 and 3 lie just outside; the extreme
    // integers would overflow in careless index arithmetic.
    for (const Integer pivot : {0, 3, INT32_MIN, INT32_MAX}) {
        const Integer pivots[] = {1, pivot};
        const double a[] = {1, 0, 0, 1}, right[] = {1, 2};
        const Complex z[] = {{1, 0}, {0, 0}, {0, 0}, {1, 0}};
        double b[] = {1, 2}, x[2], r[2];
        Complex c[] = {{1, 0}, {2, 0}};
        Integer its;
        ErrorRecord fail[3];
        f04ajc(2, 1, a, 2, pivots, b, 1, &fail[0]);
        f04akc(2, 1, z, 2, pivots, c, 1, &fail[1]);
        // The unit matrix is its own triangular factorisation, so a serves both as the matrix and
        // as its factors.
        f04ahc(2, 1, a, 2, a, 2, pivots, right, 1, x, 1, r, 1, &its, &fail[2]);
        for (const ErrorRecord& f : fail) EXPECT_TRUE(f.code != XE_NOERROR && f.says("pivot[1] must not")) << f.message;
        // The first pivot is valid, yet the right-hand sides are unchanged: the pivots have to be
        // checked before the solution starts.
        EXPECT_EQ(b[0], 1.0);
        EXPECT_EQ(c[0].re, 1.0);
    }
}

TEST(Determinants, AreExactForSmallIntegers)
{
    const Determinant<double> f(matrix<double>(3, {2, 0, 1, 1, 3, 2, 1, 1, 4}));
    EXPECT_DOUBLE_EQ(f.value(), 18.0);
    // The exponent is a multiple of 4 and the size of the mantissa lies in [1/16, 1), which makes
    // the pair unique. 18 is 0.0703125 * 2^8, since 18 / 16 = 1.125 would be too large.
    EXPECT_EQ(f.exponent % 4, 0);
    EXPECT_GE(f.mantissa, 0.0625);
    EXPECT_LT(f.mantissa, 1.0);

    const Determinant<double> unit(matrix<double>(2, {0, 1, 1, 0}));
    // One exchange of rows gives -1. A mantissa of -1 is outside the range, so it becomes -1/16
    // with the exponent 4.
    EXPECT_EQ(unit.mantissa, -0.0625);
    EXPECT_EQ(unit.exponent, 4);

    const Determinant<Complex> complex(matrix<Complex>(2, {{0, 1}, {2, 0}, {1, 0}, {0, 3}}));
    // i * 3i - 2 * 1 = -3 - 2 = -5.
    EXPECT_NEAR(complex.value().re, -5.0, 1e-15);
    EXPECT_NEAR(complex.value().im, 0.0, 1e-15);
}

// Far beyond the range of a double, with a value known from its factors.
TEST(Determinants, HoldVeryLargeAndVerySmallValues)
{
    // Scaling 50 rows by 2^280 multiplies the determinant by 2^14000. Powers of two cause no
    // rounding, and 14000 is a multiple of 4, so the mantissa must agree to the last bit and the
    // exponent takes up the whole change.
    for (const int power : {-280, 280}) {
        Matrix<double> a = random_matrix<double>(50, 50);
        const Determinant<double> plain(a);
        for (double& x : a.elements) x = std::ldexp(x, power);
        const Determinant<double> scaled(a);
        ASSERT_EQ(scaled.fail.code, XE_NOERROR);
        EXPECT_EQ(scaled.exponent, plain.exponent + 50 * power);
        EXPECT_EQ(scaled.mantissa, plain.mantissa);

        Matrix<Complex> c = random_matrix<Complex>(50, 50);
        const Determinant<Complex> plain_complex(c);
        // With 2^560 even the square of an element is out of range, so moduli cannot simply be
        // compared by their squares. The exponent grows by 50 * 560 = 100 * 280.
        for (Complex& z : c.elements) z = z * std::ldexp(1.0, 2 * power);
        const Determinant<Complex> scaled_complex(c);
        ASSERT_EQ(scaled_complex.fail.code, XE_NOERROR);
        EXPECT_EQ(scaled_complex.pivot, plain_complex.pivot);
        EXPECT_EQ(scaled_complex.exponent, plain_complex.exponent + 100 * power);
        EXPECT_TRUE(scaled_complex.mantissa == plain_complex.mantissa);
    }
}

TEST(Determinants, ReportSingularMatrices)
{
    const double nan = NAN, infinity = INFINITY;
    for (const auto& elements :
         {std::vector<double>{1, 2, 2, 4}, {1, 2, 0, 0}, {nan, 1, 1, 1}, {1, infinity, 1, 1}, {infinity, 0, 0, 1}}) {
        EXPECT_EQ(Determinant<double>(matrix(2, elements)).fail.code, XE_SINGULAR);
        Matrix<Complex> z(2, 2);
        // The real matrix becomes the imaginary part: a factor of i does not change whether a
        // matrix is singular.
        for (int k = 0; k < 4; ++k) z.elements[k] = {0.0, elements[k]};
        EXPECT_EQ(Determinant<Complex>(z).fail.code, XE_SINGULAR);
    }
    // Only rounding errors are left of the second pivot; a complex one is taken as it is.
    const double almost = 1.0 + 4e-16;
    // The sum rounds to 1 + 2^-51, so elimination leaves 2^-51, about 4.4e-16, as the second
    // pivot.
    EXPECT_EQ(Determinant<double>(matrix<double>(2, {1, 1, 1, almost})).fail.code, XE_SINGULAR);
    EXPECT_EQ(Determinant<Complex>(matrix<Complex>(2, {{1, 0}, {1, 0}, {1, 0}, {almost, 0}})).fail.code, XE_NOERROR);
    // A row of zeros is found before anything else happens.
    const Determinant<double> zero_row(matrix<double>(2, {5, 6, 0, 0}));
    // Both parts started at -7, so a value of zero shows that the determinant is set although the
    // call fails.
    EXPECT_EQ(zero_row.value(), 0.0);
    EXPECT_EQ(zero_row.factors.elements, (std::vector<double>{5, 6, 0, 0}));
}

TEST(Determinants, OfDefiniteMatricesComeWithTheirFactor)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : some_orders) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
            const Matrix<double> a = definite_matrix<double>(kind, n), b = random_matrix<double>(n, 3);
            Matrix<double> factor = a, x(n, 3);
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < i; ++j) factor(i, j) = NAN;
            std::vector<double> reciprocals(n);
            double mantissa;
            Integer exponent;
            ErrorRecord fail;

            f03aec(n, factor.data(), n, reciprocals.data(), &mantissa, &exponent, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            // The determinant is the product of the squared diagonal of the factor, and
            // reciprocals holds the inverses of that diagonal. So log2(det) and twice the sum of
            // their logarithms cancel, and logarithms stay in range where the product for n = 200
            // might not.
            double logarithm = std::log2(mantissa) + exponent;
            for (const double r : reciprocals) logarithm += 2.0 * std::log2(r);
            EXPECT_NEAR(logarithm, 0.0, 1e-9);
            if (kind == Kind::defective) {
                // det min(i, j) = 1
                EXPECT_NEAR(std::ldexp(mantissa, exponent), 1.0, 1e-9);
            }
            // The factor is stored beneath the diagonal and its own diagonal in reciprocals, so a
            // survives in the upper triangle for later use.
            for (Integer i = 0; i < n; ++i)
                for (Integer j = i; j < n; ++j) EXPECT_EQ(factor(i, j), a(i, j));

            for (const Integer columns : {1, 3}) {
                x = Matrix<double>(n, columns);
                // The rows of b are 3 long in both rounds; with one column the solver has to step
                // over the other two.
                f04agc(n, columns, factor.data(), n, reciprocals.data(), b.elements.data(), 3, x.data(), columns,
                       &fail);
                ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
                Matrix<double> right(n, columns);
                for (Integer i = 0; i < n; ++i)
                    for (Integer j = 0; j < columns; ++j) right(i, j) = b(i, j);
                EXPECT_LE(residual(a, x, right), 30.0);
            }
        }
}

TEST(Determinants, OfDefiniteMatricesAreRefusedWhenTheyDoNotFit)
{
    // The matrix is element * I, so the determinant is element^n and has to fit in a double. 2^500
    // squared gives 2^1000, but 2^512 squared gives 2^1024, which is too large. At the other end
    // 2^-1016 is still returned, while 2^-1022 is already reported as underflow.
    const struct {
        double element;
        Integer n, code;
    } cases[] = {{5.0, 1, XE_NOERROR},          {0.0, 1, XE_NOT_POS_DEF},        {NAN, 1, XE_NOT_POS_DEF},
                 {INFINITY, 1, XE_NOT_POS_DEF}, {0x1p500, 2, XE_NOERROR},        {0x1p512, 2, XE_DET_OVERFLOW},
                 {0x1p-508, 2, XE_NOERROR},     {0x1p-511, 2, XE_DET_UNDERFLOW}, {1.0, 0, XE_INT_ARG_LT}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.element);
        Matrix<double> a(2, 2);
        a(0, 0) = a(1, 1) = c.element;
        double det = -7.0, reciprocals[2];
        ErrorRecord fail;
        f03abc(a.data(), 2, c.n, &det, reciprocals, &fail);
        EXPECT_EQ(fail.code, c.code) << fail.message;
        // After a failure det keeps its old value. The powers are exact here, so equality is fair.
        EXPECT_EQ(det, c.code == XE_NOERROR ? std::pow(c.element, c.n) : -7.0);
    }
}

TEST(HermitianCholesky, FactorisesAndSolvesFromTheLowerTriangle)
{
    for (const Kind kind : all_kinds)
        for (const Integer n : some_orders) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", n " + std::to_string(n));
            const Matrix<Complex> a = definite_matrix<Complex>(kind, n), b = random_matrix<Complex>(n, 2);
            Matrix<Complex> factor = a, x(n, 2), u(n, n);
            // Here the roles are turned round: the lower triangle is the input and the factor goes
            // above the diagonal.
            for (Integer i = 0; i < n; ++i)
                for (Integer j = i + 1; j < n; ++j) factor(i, j) = {NAN, NAN};
            std::vector<double> p(n);
            ErrorRecord fail;

            f01bnc(n, factor.data(), n, p.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            for (Integer i = 0; i < n; ++i) {
                // p holds the reciprocals of the diagonal of U, which is real; that of a is left
                // as it was.
                u(i, i) = {1.0 / p[i], 0.0};
                for (Integer j = i + 1; j < n; ++j) u(i, j) = factor(i, j);
                for (Integer j = 0; j <= i; ++j) EXPECT_TRUE(factor(i, j) == a(i, j));
            }
            EXPECT_LE(difference(adjoint(u) * u, a), 30.0);

            f04awc(n, 2, factor.data(), n, p.data(), b.elements.data(), 2, x.data(), 2, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(residual(a, x, b), 30.0);
        }
}

TEST(HermitianCholesky, NamesTheFirstFault)
{
    Matrix<Complex> a = matrix<Complex>(2, {{4, 0}, {0, 0}, {2, 0}, {1, 0}});
    double p[2];
    ErrorRecord fail;
    // The first row gives p[0] = 1 / sqrt(4) = 0.5 and u01 = 2 / 2 = 1. The second pivot is then 1
    // - 1 * 1 = 0, which is refused, and p[1] becomes 0.
    f01bnc(2, a.data(), 2, p, &fail);
    EXPECT_EQ(fail.code, XE_NOT_POS_DEF);
    EXPECT_EQ(p[1], 0.0);

    // The lower triangle has survived, so the matrix can be factorised again. The pivot would now
    // be 3 - 1 = 2, but the diagonal of a Hermitian matrix has to be real.
    a(1, 1) = {3, 0.5};
    f01bnc(2, a.data(), 2, p, &fail);
    EXPECT_EQ(fail.code, XE_DIAG_IMAG_NON_ZERO);
    EXPECT_TRUE(fail.says("a[1][1]")) << fail.message;
    EXPECT_EQ(p[0], 0.5);
    EXPECT_TRUE((a(0, 1) == Complex{1, 0}));  // the row before is complete
    // a[1][1] still has its imaginary part, but row 0 comes first and its fault is the one told.
    a(0, 0) = {-1, 0};
    f01bnc(2, a.data(), 2, p, &fail);
    EXPECT_EQ(fail.code, XE_NOT_POS_DEF);
}

TEST(FactorisedSystems, RefuseIllegalArgumentsInTheirOrder)
{
    // Each row is valid up to one argument and mostly wrong behind it, which fixes the order of
    // the checks: n, tda, nrhs, tdb, tdx.
    const struct {
        Integer n, nrhs, tda, tdb, tdx, code;
        const char* says;
    } cases[] = {{0, 0, 0, 0, 0, XE_INT_ARG_LT, "n must not be less than 1"},
                 {2, 0, 1, 0, 0, XE_2_INT_ARG_LT, "tda =  1 while n =  2"},
                 {2, 0, 2, 0, 0, XE_INT_ARG_LT, "nrhs must not be less than 1"},
                 {2, 2, 2, 1, 0, XE_2_INT_ARG_LT, "tdb =  1 while nrhs =  2"},
                 {2, 2, 2, 2, 1, XE_2_INT_ARG_LT, "tdx =  1 while nrhs =  2"}};
    for (const auto& c : cases) {
        const double a[4]{}, b[4]{};
        double reciprocals[2]{}, x[4]{};
        ErrorRecord fail;
        f04agc(c.n, c.nrhs, a, c.tda, reciprocals, b, c.tdb, x, c.tdx, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}
