// QR and RQ factorisations by reflections: what they restore, the form in which they keep Q, and what they refuse.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/f06.h"
#include "xel/internal/f01.h"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

// One limit for every residual here. The helpers' results are compared with it directly, while the
// test of the falling diagonal multiplies it by m, the precision and the norm of the matrix.
constexpr double bound = 30.0;

// The same functions for real and for complex matrices.
template <class T>
struct Functions;
// Each member is a pointer to a library function, so a typed test picks the routine for its
// element type at compile time and one test body serves both.
template <>
struct Functions<double> {
    static constexpr auto qr = f01qcc;
    static constexpr auto multiply = f01qdc;
    static constexpr auto form_columns = f01qec;
    static constexpr auto rq = f01qjc;
    static constexpr auto form_rows = f01qkc;
};
// The members must have the names used for double, with matching parameter lists, as the tests
// call both sets through the same expressions.
template <>
struct Functions<Complex> {
    static constexpr auto qr = f01rcc;
    static constexpr auto multiply = f01rdc;
    static constexpr auto form_columns = f01rec;
    static constexpr auto rq = f01rjc;
    static constexpr auto form_rows = f01rkc;
};

template <class T>
class Orthogonal : public testing::Test {
};
using Elements = testing::Types<double, Complex>;
TYPED_TEST_SUITE(Orthogonal, Elements);

// What a factorisation leaves behind: the array that was overwritten, with R in its upper part and
// the reflections in the rest, and the scalars that were returned apart from it.
template <class T>
struct Factorisation {
    Matrix<T> a;
    std::vector<T> scalars;
};

// Takes the matrix by value, so that the caller's stays as it was for the comparison. T follows
// from the matrix alone, because the decltype takes no part in deduction. The QR and RQ routines
// share this pointer type, so either can be passed.
template <class T>
Factorisation<T> factorised(Matrix<T> a, decltype(Functions<T>::qr) factorise)
{
    ErrorRecord fail;
    // There is one reflection for each diagonal element: 9 scalars for a 60 by 9 matrix and 9 for
    // a 9 by 60 one.
    std::vector<T> scalars(std::min(a.rows, a.columns));
    // Rows lie one after another, so the distance between them is the number of columns.
    factorise(a.rows, a.columns, a.data(), a.columns, scalars.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    return {a, scalars};
}

// A := P A for the P that u and its scalar stand for, by the definition; position is where the scalar belongs in u.
template <class T>
void reflect(Matrix<T>& a, std::vector<T> u, Integer position, T scalar)
{
    const double zeta = real(scalar);
    // A real part that is not positive means that there is no vector to apply. A real matrix, or a
    // scalar of 0, is then left alone; a complex scalar with an imaginary part only turns the one
    // row, as -i turns the element i into 1.
    if (zeta <= 0.0) {
        if constexpr (std::is_same_v<T, Complex>)
            if (scalar.im != 0.0)
                for (Integer j = 0; j < a.columns; ++j) a(position, j) = scalar * a(position, j);
        return;
    }
    T gamma = number<T>(1.0);
    if constexpr (std::is_same_v<T, Complex>) gamma.im = scalar.im;
    // The array keeps an element of R in this place, so callers leave it 0 in u and it is filled
    // in here, in the local copy.
    u[position] = number<T>(zeta);
    for (Integer j = 0; j < a.columns; ++j) {
        T w{};
        // The product with the whole column must be complete before the next loop changes that
        // column, hence two loops.
        for (Integer i = 0; i < a.rows; ++i) w += adjoint(u[i]) * a(i, j);
        for (Integer i = 0; i < a.rows; ++i) a(i, j) -= gamma * u[i] * w;
    }
}

// Besides the common test matrices, a triangle: with complex elements, its reflections turn only the diagonal.
template <class T>
void for_each_matrix(const std::vector<std::pair<Integer, Integer>>& shapes,
                     std::function<void(const Matrix<T>&)> check)
{
    for (const auto& [rows, columns] : shapes) {
        // The traces name the shape and the kind in a failure message, since the checks themselves
        // know neither.
        SCOPED_TRACE(std::to_string(rows) + " x " + std::to_string(columns));
        for (const Kind kind : all_kinds) {
            SCOPED_TRACE("kind " + std::to_string(int(kind)));
            check(test_matrix<T>(kind, rows, columns));
        }
        SCOPED_TRACE("Hilbert or triangle");
        check(hilbert_matrix<T>(rows, columns));
        check(upper_part(random_matrix<T>(rows, columns)));
    }
}
// No shape has more columns than rows, as the QR routines require m >= n; square ones are the
// limiting case.
const std::vector<std::pair<Integer, Integer>> tall = {{1, 1},     {3, 2},     {20, 20}, {60, 9},
                                                       {150, 140}, {200, 200}, {3000, 8}};

}  // namespace

TYPED_TEST(Orthogonal, ColumnsOfQRestoreTheMatrix)
{
    using T = TypeParam;
    for_each_matrix<T>(tall, [](const Matrix<T>& a) {
        // The factor stays const: each pass of the loop below copies it, because forming Q
        // overwrites the reflections.
        const auto [factor, scalars] = factorised(a, Functions<T>::qr);
        const Matrix<T> r = upper_part(factor);
        // First as many columns as A has, then up to 40 more but never more than there are rows: 9
        // and 49 for 60 by 9, 140 and 150 for 150 by 140.
        for (Integer columns : {a.columns, std::min(a.rows, a.columns + 40)}) {
            Matrix<T> q = block(factor, a.rows, columns);
            ErrorRecord fail;
            Functions<T>::form_columns(Xel_ElementsSeparate, a.rows, a.columns, columns, q.data(), columns,
                                       scalars.data(), &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(lack_of_orthogonality(q), bound);
            // R is cut or kept to as many rows as Q has columns. Its rows from n on are zero, so
            // the additional columns of Q must not alter the product.
            EXPECT_LE(difference(q * block(r, columns, a.columns), a), bound);
        }
    });
}

TYPED_TEST(Orthogonal, FactorMultipliesAnyNumberOfColumns)
{
    using T = TypeParam;
    for (const auto& [m, n] : tall) {
        SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n));
        const Matrix<T> a = random_matrix<T>(m, n);
        auto [factor, scalars] = factorised(a, Functions<T>::qr);
        // Q^H is applied to a copy of A itself, which must give R with zeros below the diagonal,
        // not only the right upper part.
        Matrix<T> r = a;
        ErrorRecord fail;
        Functions<T>::multiply(ConjugateTranspose, Xel_ElementsSeparate, m, n, factor.data(), n, scalars.data(), n,
                               r.data(), n, &fail);
        EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
        EXPECT_LE(difference(r, upper_part(factor)), bound);

        // Now with the scalars on the diagonal.
        for (Integer i = 0; i < n; ++i) factor(i, i) = scalars[i];
        // The scalars have just replaced the diagonal of R, so R had to be compared before this
        // point. The copy serves to show that multiplying leaves the factor as it was.
        const Matrix<T> kept = factor;
        for (const Integer columns : {1, 5, 100}) {
            const Matrix<T> b = random_matrix<T>(m, columns);
            Matrix<T> c = b;
            // Q and then Q^H act on the same array, so together they must bring b back. The
            // scalars are read from the diagonal, which is why the pointer for them is null.
            for (const TransposeOption trans : {NoTranspose, ConjugateTranspose})
                Functions<T>::multiply(trans, Xel_ElementsIn, m, n, factor.data(), n, nullptr, columns, c.data(),
                                       columns, &fail);
            EXPECT_LE(difference(c, b), bound);
        }
        // Compared with exactly 0, not with the bound: even a rounding error in the factor would
        // count as a change.
        EXPECT_EQ(difference(factor, kept), 0.0);
    }
}

TYPED_TEST(Orthogonal, ColumnsBelowTheDiagonalHoldTheReflections)
{
    using T = TypeParam;
    for_each_matrix<T>({{5, 5}, {9, 4}, {160, 130}}, [](const Matrix<T>& a) {
        const auto [factor, scalars] = factorised(a, Functions<T>::qr);
        Matrix<T> r = a;
        // R = P(n-1) ... P(0) A, so the reflections are applied in rising order. The vector of
        // step k is zero above row k, and its rest stands in column k below the diagonal.
        for (Integer k = 0; k < a.columns; ++k) {
            std::vector<T> u(a.rows);
            for (Integer i = k + 1; i < a.rows; ++i) u[i] = factor(i, k);
            reflect(r, u, k, scalars[k]);
        }
        EXPECT_LE(difference(r, upper_part(factor)), bound);
    });
}

TYPED_TEST(Orthogonal, RowsOfPRestoreTheMatrix)
{
    using T = TypeParam;
    for_each_matrix<T>({{1, 1}, {2, 3}, {20, 20}, {9, 60}, {140, 150}, {200, 200}}, [](const Matrix<T>& a) {
        auto [factor, scalars] = factorised(a, Functions<T>::rq);
        // R is taken out now, since the scalars overwrite its diagonal further down.
        const Matrix<T> r = upper_part(block(factor, a.rows, a.rows));

        // (R 0) = A P(m-1) ... P(0), taken as columns: its adjoint gets the adjoint reflections from the left.
        Matrix<T> reduced = adjoint(a);
        // The adjoint of the product is P(0)^H ... P(m-1)^H A^H, so the last reflection comes
        // first.
        for (Integer k = a.rows - 1; k >= 0; --k) {
            std::vector<T> u(a.columns);
            for (Integer j = 0; j < a.columns; ++j)
                if (j < k || j >= a.rows) u[j] = factor(k, j);
            // The adjoint of I - gamma u u^H has the conjugate of gamma and the same u, so
            // conjugating the scalar is enough. It also reverses the turn of a single row.
            reflect(reduced, u, k, adjoint(scalars[k]));
        }
        EXPECT_LE(difference(adjoint(reduced), block(r, a.rows, a.columns)), bound);

        for (Integer i = 0; i < a.rows; ++i) factor(i, i) = scalars[i];
        for (const Integer rows : {Integer{1}, a.rows, a.columns}) {
            // A request for fewer than m rows is still expected to yield all m, as R needs them:
            // with 9 by 60 and rows = 1, p has 9 rows and all are checked.
            const Integer formed = std::max(rows, a.rows);
            Matrix<T> p = block(factor, formed, a.columns);
            ErrorRecord fail;
            Functions<T>::form_rows(Xel_ElementsIn, a.rows, a.columns, rows, p.data(), a.columns, nullptr, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(lack_of_orthogonality(adjoint(p)), bound);
            // R is widened to as many columns as P has rows, so rows of P beyond the first m must
            // contribute nothing.
            EXPECT_LE(difference(block(r, a.rows, formed) * p, a), bound);
        }
    });
}

TEST(OrthogonalFactorisations, FollowTheSignsOfTheReflections)
{
    // The column before and after, and its scalar. (0, 3, 4) starts with 0, so zeta is 1 and u =
    // (1, -0.6, -0.8); u^H a = -5 makes the column (5, 0, 0). (-2, 0) has nothing to remove, so it
    // keeps its negative sign with the scalar 0, whereas (i, 0) is turned to the real 1 by -i.
    const struct {
        std::vector<Complex> column, reduced;
        Complex theta;
    } cases[] = {
        {{{3, 0}, {4, 0}}, {{-5, 0}, {0.8 / std::sqrt(1.6), 0}}, {std::sqrt(1.6), 0}},
        {{{0, 0}, {3, 0}, {4, 0}}, {{5, 0}, {-0.6, 0}, {-0.8, 0}}, {1, 0}},
        {{{-2, 0}, {0, 0}}, {{-2, 0}, {0, 0}}, {0, 0}},
        {{{0, 1}, {0, 0}}, {{1, 0}, {0, 0}}, {0, -1}},
        {{{0, 1}}, {{1, 0}}, {0, -1}},
    };
    for (const auto& c : cases) {
        const Integer m = c.column.size();
        std::vector<Complex> a = c.column;
        Complex theta;
        ErrorRecord fail;
        f01rcc(m, 1, a.data(), 1, &theta, &fail);
        EXPECT_LE(size(theta - c.theta), 1e-15);
        for (Integer i = 0; i < m; ++i) EXPECT_LE(size(a[i] - c.reduced[i]), 1e-15) << i;
        // Only a column with an imaginary element has such a scalar here, and it has no real
        // counterpart.
        if (c.theta.im != 0.0) continue;

        std::vector<double> real;
        // The remaining columns are real, so the real routine must give the same numbers as the
        // complex one.
        for (const Complex x : c.column) real.push_back(x.re);
        double zeta;
        f01qcc(m, 1, real.data(), 1, &zeta, &fail);
        EXPECT_DOUBLE_EQ(zeta, c.theta.re);
        for (Integer i = 0; i < m; ++i) EXPECT_DOUBLE_EQ(real[i], c.reduced[i].re) << i;
    }
}

TEST(OrthogonalFactorisations, KeepNaNsInSight)
{
    Matrix<double> a = random_matrix<double>(4, 3);
    // The NaN enters the norm of column 0 and thus its reflection, which is applied to the later
    // columns, so each diagonal element must show it. The helper still expects no error code: the
    // diagonal is the only sign.
    a(2, 0) = NAN;
    const auto [factor, scalars] = factorised(a, f01qcc);
    for (Integer j = 0; j < 3; ++j) EXPECT_TRUE(std::isnan(factor(j, j))) << j;
}

TEST(OrthogonalFactorisations, ReportTheFirstFaultAndLeaveTheArraysAlone)
{
    // One set of arrays serves all cases. They are filled with 1, so that anything written to the
    // real ones shows in the comparison after each call.
    std::vector<double> a(16, 1.0), s(4, 1.0);
    std::vector<Complex> ca(16), cs(4);
    constexpr Integer in = Xel_ElementsIn, apart = Xel_ElementsSeparate;
    // Some rows have more than one fault and fix which is reported. In the first, m = -1 is below
    // n = 0, and the message names the pair and not the negative m. Empty problems come before
    // other checks: with no columns to multiply, m = 1 < n = 2 and row distances of 0 pass without
    // an error.
    const struct {
        const char* what;
        std::function<void(XelError*)> call;
        Integer code;
        // Only a part of the message, with the numbers as they are padded there.
        const char* says;
    } cases[] = {
        {"wide QR", [&](XelError* f) { f01qcc(-1, 0, a.data(), 4, s.data(), f); }, XE_2_INT_ARG_LT,
         "m = -1 while n =  0"},
        {"negative", [&](XelError* f) { f01qcc(3, -1, a.data(), 4, s.data(), f); }, XE_INT_ARG_LT, "n = -1"},
        {"short rows", [&](XelError* f) { f01rcc(3, 3, ca.data(), 2, cs.data(), f); }, XE_2_INT_ARG_LT, "tda =  2"},
        {"nothing", [&](XelError* f) { f01qcc(3, 0, a.data(), 4, s.data(), f); }, XE_NOERROR, ""},
        {"option", [&](XelError* f) { f01qdc(7, in, 3, 2, a.data(), 4, s.data(), 1, a.data(), 4, f); }, XE_BAD_PARAM,
         "trans"},
        {"plain transpose",
         [&](XelError* f) { f01rdc(Transpose, in, 3, 2, ca.data(), 4, cs.data(), 1, ca.data(), 4, f); }, XE_BAD_PARAM,
         "trans"},
        {"place", [&](XelError* f) { f01qdc(NoTranspose, 1, 3, 2, a.data(), 4, s.data(), 1, a.data(), 4, f); },
         XE_BAD_PARAM, "wheret"},
        {"no columns", [&](XelError* f) { f01qdc(NoTranspose, in, 1, 2, a.data(), 0, s.data(), 0, a.data(), 0, f); },
         XE_NOERROR, ""},
        {"columns", [&](XelError* f) { f01qdc(NoTranspose, in, 3, 2, a.data(), 4, s.data(), 5, a.data(), 4, f); },
         XE_2_INT_ARG_LT, "tdb =  4"},
        {"too many columns", [&](XelError* f) { f01qec(apart, 3, 2, 4, a.data(), 4, s.data(), f); }, XE_2_INT_ARG_GT,
         "ncolq =  4 while m =  3"},
        {"no room", [&](XelError* f) { f01qec(apart, 4, 2, 4, a.data(), 3, s.data(), f); }, XE_2_INT_ARG_LT,
         "max(n,ncolq) =  4"},
        {"no room, complex", [&](XelError* f) { f01rec(apart, 4, 2, 4, ca.data(), 3, cs.data(), f); }, XE_2_INT_ARG_LT,
         "max(n,ncolq) =  4"},
        {"tall RQ", [&](XelError* f) { f01qjc(3, 2, a.data(), 4, s.data(), f); }, XE_2_INT_ARG_LT,
         "n =  2 while m =  3"},
        {"empty, complex", [&](XelError* f) { f01rjc(-1, 0, ca.data(), 4, cs.data(), f); }, XE_NOERROR, ""},
        {"too many rows", [&](XelError* f) { f01qkc(apart, 2, 3, 4, a.data(), 4, s.data(), f); }, XE_2_INT_ARG_GT,
         "nrowp =  4 while n =  3"},
        {"rows", [&](XelError* f) { f01rkc(apart, 2, 3, -1, ca.data(), 4, cs.data(), f); }, XE_INT_ARG_LT, "rowp = -1"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        ErrorRecord fail;
        c.call(&fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        EXPECT_EQ(a, std::vector<double>(16, 1.0));
        EXPECT_EQ(s, std::vector<double>(4, 1.0));
    }
}

TEST(OrthogonalFactorisations, ColumnMajorWorkersAgree)
{
    constexpr Integer m = 170, n = 130, columns = 3;
    const Matrix<double> a = random_matrix<double>(m, n), b = random_matrix<double>(m, columns);
    const auto [factor, zeta] = factorised(a, f01qcc);

    // A row by row array of the transposed matrix has the same layout as a column by column array
    // of the matrix itself, so the workers get m as the leading dimension.
    Matrix<double> turned = adjoint(a), product = adjoint(b);
    std::vector<double> scalars(n);
    // Set to 1 before each call, a value that differs from both expected results, 0 and -1. A
    // worker that left it untouched would be noticed.
    Integer ifail = 1;
    f01qcf_f(m, n, turned.data(), m, scalars.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_LE(difference(adjoint(turned), factor), bound);

    // The diagonal lies in the same places in both layouts, so no transposition is needed here.
    for (Integer i = 0; i < n; ++i) turned(i, i) = scalars[i];
    // Q^T and then Q restore b, and the letter may be of either case. The last two arguments are
    // the lengths of the two strings.
    for (const char* trans : {"T", "n"}) {
        ifail = 1;
        f01qdf_f(trans, "In", m, n, turned.data(), m, nullptr, columns, product.data(), m, nullptr, &ifail, 1, 2);
        EXPECT_EQ(ifail, 0);
    }
    EXPECT_LE(difference(adjoint(product), b), bound);

    ifail = 1;
    f01qcf_f(2, 3, turned.data(), 1, scalars.data(), &ifail);
    EXPECT_EQ(ifail, -1);
    ifail = 1;
    // There are no columns to multiply here, yet the bad option must still be reported.
    f01qdf_f("x", "s", 3, 2, turned.data(), 3, scalars.data(), 0, product.data(), 3, nullptr, &ifail, 1, 1);
    EXPECT_EQ(ifail, -1);
}

// ---- With interchanges of columns ----

namespace {

// The result of a factorisation with interchanges. perm[k] is the column, counted from 1, that
// changed places with column k at step k; it is not the final position of a column.
struct Pivoted {
    Matrix<double> a;
    std::vector<double> zeta;
    std::vector<Integer> perm;
    Integer ifail;
};

Pivoted pivoted(const char* rule, Matrix<double> a)
{
    // The -1 in zeta and the 7 in ifail are values that no test expects, so they reveal what the
    // routine did not set.
    Pivoted result{a, std::vector<double>(a.columns, -1.0), std::vector<Integer>(std::min(a.rows, a.columns)), 7};
    std::vector<double> work(2 * a.columns);
    f01qfc(rule, a.rows, a.columns, result.a.data(), a.columns, result.zeta.data(), result.perm.data(), work.data(),
           &result.ifail);
    return result;
}

}  // namespace

TEST(ColumnInterchanges, RestoreThePermutedMatrixWithAFallingDiagonal)
{
    for (const auto& [m, n] : std::vector<std::pair<Integer, Integer>>{{1, 1}, {2, 4}, {30, 30}, {90, 40}, {40, 90}})
        for (const Kind kind : all_kinds) {
            SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n) + ", kind " + std::to_string(int(kind)));
            const Matrix<double> a = test_matrix<double>(kind, m, n);
            const auto [factor, zeta, perm, ifail] = pivoted("Column interchanges", a);
            EXPECT_EQ(ifail, 0);

            Matrix<double> reduced = a;
            // The interchanges must be made one after another in rising order. With perm = {3, 3},
            // the columns a b c become c b a and then c a b. They can all precede the reflections,
            // because those act on rows and don't depend on the order of the columns.
            for (Integer k = 0; k < std::min(m, n); ++k)
                for (Integer i = 0; i < m; ++i) std::swap(reduced(i, k), reduced(i, perm[k] - 1));
            for (Integer k = 0; k < std::min(m, n); ++k) {
                std::vector<double> u(m);
                for (Integer i = k + 1; i < m; ++i) u[i] = factor(i, k);
                reflect(reduced, u, k, zeta[k]);
            }
            EXPECT_LE(difference(reduced, upper_part(factor)), bound);
            // Diagonal elements that are equal or zero in exact arithmetic may come out in the
            // wrong order by rounding, so each may exceed the one before by this much.
            const double rounding = bound * m * xel::precision * frobenius_norm(a);
            for (Integer k = 1; k < std::min(m, n); ++k)
                EXPECT_LE(std::fabs(factor(k, k)), std::fabs(factor(k - 1, k - 1)) + rounding);
        }
}

TEST(ColumnInterchanges, ChooseByNormOrByRelativeNorm)
{
    // The columns have the lengths 1, 3 and 3.
    Matrix<double> a(3, 3);
    a(0, 0) = 1.0;
    a(1, 1) = 3.0;
    a(2, 2) = 3.0;
    EXPECT_EQ(pivoted("c", a).perm[0], 2);  // the first of the two longest
    // Before the first step each column still has its full length, so all relative lengths are 1
    // and the first column wins although it is the shortest.
    EXPECT_EQ(pivoted("Scaled", a).perm[0], 1);
    // A column of zeros has no relative length and must be passed over, for the second.
    a(0, 0) = 0.0;
    EXPECT_EQ(pivoted("s", a).perm[0], 2);
    EXPECT_EQ(pivoted("x", a).ifail, -1);
    // The last row has nothing to reflect.
    EXPECT_EQ(pivoted("c", random_matrix<double>(2, 4)).zeta[1], 0.0);
}

// ---- A vector in two parts ----

TEST(ReflectionOfTwoParts, IsTheOneOfTheWholeVector)
{
    const Matrix<double> x = random_matrix<double>(1, 7);
    const Matrix<Complex> cx = random_matrix<Complex>(1, 7);
    // The split includes an empty first part and an empty second one. The heads are a negative
    // number, a zero, and one whose square, 1e400, is beyond the range of double.
    for (const Integer first : {0, 1, 4, 7})
        for (const double head : {-2.0, 0.0, 1e200}) {
            std::vector<double> whole = x.elements, parts = whole;
            double alpha = head, beta = head, zeta, zeta_of_parts;
            f06frc(7, &alpha, whole.data(), 1, 0.0, &zeta);
            f02wex(first, 7 - first, &beta, parts.data(), 1, parts.data() + first, 1, 0.0, &zeta_of_parts);
            // Exact equality, not a tolerance: the division into two parts must not change even
            // the rounding.
            EXPECT_EQ(zeta, zeta_of_parts);
            EXPECT_EQ(alpha, beta);
            EXPECT_EQ(whole, parts);

            std::vector<Complex> cwhole = cx.elements, cparts = cwhole;
            // The imaginary part 1 keeps the head from being zero when its real part is.
            Complex calpha{head, 1.0}, cbeta = calpha, theta, theta_of_parts;
            f06hrc(7, &calpha, cwhole.data(), 1, 0.0, &theta);
            f02xex(first, 7 - first, &cbeta, cparts.data(), 1, cparts.data() + first, 1, 0.0, &theta_of_parts);
            EXPECT_TRUE(theta == theta_of_parts && calpha == cbeta && cwhole == cparts);
        }
}
