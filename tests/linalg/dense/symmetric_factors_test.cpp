// The modified Cholesky factorisation, and factors of matrices of variable bandwidth.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f01.h"
#include "xel/f04.h"
#include "xel/internal/f01.h"
#include "xel/internal/f04.h"

using namespace xel::test;

namespace {

// Checks the factorisations f01bqc and f01mcc by multiplying their factors back together, and the
// solvers f04aqc and f04mcc by the residuals of their solutions. Modified packs a matrix and
// factorises it in its constructor, so product() can be called at once. Envelope only builds the
// matrix and its row storage at construction; factorise() has to run before l() or d hold anything
// useful. The remaining tests feed small hand-written arrays to pin down pivots, error codes and
// message texts.
struct Modified {
    std::vector<double> l, d;
    double eps = 1e-8;
    Integer k = -7;
    ErrorRecord fail;

    explicit Modified(const Matrix<double>& g)
    {
        // The strict lower triangle goes into l by rows and the diagonal into d; for order 3, l
        // holds g(1,0), g(2,0), g(2,1). The call below overwrites both with the factors.
        for (Integer i = 0; i < g.rows; ++i) {
            for (Integer j = 0; j < i; ++j) l.push_back(g(i, j));
            d.push_back(g(i, i));
        }
        f01bqc(g.rows, &eps, l.data(), d.data(), &k, &fail);
    }
    // L D L'
    Matrix<double> product() const
    {
        const Integer n = static_cast<Integer>(d.size());
        // The unit diagonal of L is not stored, so the ones come from the unit matrix and l fills
        // in below them.
        Matrix<double> lower = unit_matrix<double>(n), scaled(n, n);
        for (Integer i = 0, at = 0; i < n; ++i)
            for (Integer j = 0; j < i; ++j) lower(i, j) = l[at++];
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j <= i; ++j) scaled(i, j) = lower(i, j) * d[j];
        return scaled * adjoint(lower);
    }
};

// A definite matrix whose rows begin at changing columns, by rows.
struct Envelope {
    Matrix<double> matrix;
    std::vector<Integer> row;
    std::vector<double> a, al, d;
    ErrorRecord fail;

    explicit Envelope(Integer n) : matrix(n, n), d(n)
    {
        const Matrix<double> source = definite_matrix<double>(Kind::random, n);
        for (Integer i = 0; i < n; ++i) {
            // The count of stored elements in row i, diagonal included. The remainder is below
            // min(i + 1, 40), so the count stays between 1 and i + 1: row 5 gets 1 + 35 % 6 = 6,
            // the full row, and row 6 gets 1 + 42 % 7 = 1, the diagonal alone.
            row.push_back(1 + (i * 7) % std::min<Integer>(i + 1, 40));
            for (Integer j = i + 1 - row[i]; j <= i; ++j) {
                matrix(i, j) = matrix(j, i) = source(i, j);
                a.push_back(source(i, j));
            }
        }
        al.resize(a.size());
    }
    void factorise()
    {
        f01mcc(matrix.rows, a.data(), static_cast<Integer>(a.size()), row.data(), al.data(), d.data(), &fail);
    }
    Matrix<double> l() const
    {
        // Elements left of the envelope are not in al and stay zero. The loop must visit al in the
        // order in which the constructor filled a.
        Matrix<double> lower(matrix.rows, matrix.rows);
        std::size_t at = 0;
        for (Integer i = 0; i < matrix.rows; ++i)
            for (Integer j = i + 1 - row[i]; j <= i; ++j) lower(i, j) = al[at++];
        return lower;
    }
};

}  // namespace

TEST(ModifiedCholesky, LeavesADefiniteMatrixAloneAndSolvesWithIt)
{
    // Multiplying the matrix by 1e-20 or 1e20 must change neither the outcome nor the bounds.
    for (const auto& [n, unit] : {std::pair(1, 1.0), {2, 1.0}, {50, 1.0}, {50, 1e-20}, {50, 1e20}}) {
        Matrix<double> g = definite_matrix<double>(Kind::random, n);
        const Matrix<double> b = random_matrix<double>(n, 1);
        for (double& x : g.elements) x *= unit;
        const Modified f(g);
        ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
        EXPECT_LE(difference(f.product(), g), 30.0);
        // The solver gets one array as both right side and solution, so b is kept apart for the
        // residual.
        Matrix<double> x = b;
        f04aqc(n, f.l.data(), f.d.data(), x.data(), x.data());
        EXPECT_LE(residual(g, x, b), 30.0);
    }
}

TEST(ModifiedCholesky, RaisesOnlyTheDiagonalOfAnIndefiniteMatrix)
{
    const Matrix<double> g = symmetrised(random_matrix<double>(20, 20));
    const Modified f(g);
    EXPECT_EQ(f.fail.code, XE_MATRIX_NOT_ZERO);
    Matrix<double> e = f.product();
    for (Integer i = 0; i < 20; ++i) {
        EXPECT_GE(e(i, i), g(i, i) - 1e-13);
        EXPECT_GE(f.d[i], f.eps);
        // The raise has been checked by now; putting the old diagonal back lets the difference
        // below measure the other elements alone.
        e(i, i) = g(i, i);
    }
    EXPECT_LE(difference(e, g), 100.0);

    // Rows 0 and 1 are raised by the same amount.
    const Modified zero(Matrix<double>(2, 2));
    // On a tie the later row is reported.
    EXPECT_EQ(zero.k, 1);
    EXPECT_TRUE(zero.fail.says("Row number 1 ")) << zero.fail.message;
    EXPECT_EQ(zero.d, (std::vector<double>{1e-8, 1e-8}));

    // Order 1 has nothing below the diagonal, hence the null pointer and the length 0. The
    // negative pivot -1 comes back as 1.
    double eps = 1e-8, d = -1.0;
    Integer ifail = 1;
    f01bqz_f(1, &eps, nullptr, 0, &d, &ifail);
    EXPECT_EQ(ifail, 1);
    EXPECT_EQ(d, 1.0);
}

TEST(ModifiedCholesky, CopesWithElementsWhoseSquaresOverflow)
{
    Matrix<double> g(2, 2);
    // The square of 4e200 is 1.6e401, beyond the largest double of about 1.8e308, so the pivot
    // must be found without forming it. The multiplier is then 4e200 / 8e200 = 0.5.
    g.elements = {1e200, 4e200, 4e200, 1e200};
    const Modified f(g);
    EXPECT_DOUBLE_EQ(f.d[0], 8e200);
    EXPECT_DOUBLE_EQ(f.l[0], 0.5);
}

TEST(VariableBandwidth, RestoresTheMatrixAndSolvesEverySystem)
{
    for (const Integer n : {1, 2, 5, 200}) {
        SCOPED_TRACE(n);
        Envelope f(n);
        // Copied before the call to show that the row lengths come back unchanged.
        const std::vector<Integer> row = f.row;
        f.factorise();
        ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
        EXPECT_EQ(f.row, row);
        const Matrix<double> l = f.l();
        Matrix<double> ld = l, d(n, n);
        for (Integer i = 0; i < n; ++i) {
            d(i, i) = f.d[i];
            for (Integer j = 0; j <= i; ++j) ld(i, j) = l(i, j) * f.d[j];
        }
        EXPECT_LE(difference(ld * adjoint(l), f.matrix), 30.0);

        // Pairs each selector with the dense product it stands for, so that the residual is taken
        // against the system that f04mcc was asked to solve.
        const struct {
            Xel_SkylineSolve selct;
            Matrix<double> matrix;
        } systems[] = {{Xel_LDLTX, f.matrix},      {Xel_LDX, ld}, {Xel_DLTX, d * adjoint(l)},
                       {Xel_LLTX, l * adjoint(l)}, {Xel_LX, l},   {Xel_LTX, adjoint(l)}};
        for (const auto& system : systems)
            for (const Integer columns : {1, 3}) {
                const Matrix<double> b = random_matrix<double>(n, columns);
                Matrix<double> x(n, columns);
                f04mcc(system.selct, n, columns, f.al.data(), static_cast<Integer>(f.al.size()), f.d.data(),
                       f.row.data(), b.elements.data(), columns, x.data(), columns, &f.fail);
                ASSERT_EQ(f.fail.code, XE_NOERROR) << f.fail.message;
                EXPECT_LE(residual(system.matrix, x, b), 30.0);
            }
    }
}

TEST(VariableBandwidth, TellsAnIndefiniteMatrixFromASingularOne)
{
    // By rows the first matrix has 1, then 2 1, then 1 5 from column 1. Its pivots are 1, 1 - 2 *
    // 2 = -3 and 5 - 1 / -3 = 5 + 1/3, so the factors exist although the matrix is indefinite. In
    // the second, 1 - 1 * 1 = 0 ends the work at row 1, and a NaN there does the same.
    const struct {
        std::vector<double> a;
        Integer code;
        std::vector<double> d;
    } cases[] = {{{1, 2, 1, 1, 5}, XE_NOT_POS_DEF_FACT, {1, -3, 5 + 1.0 / 3.0}},
                 {{1, 1, 1, 1, 5}, XE_NOT_POS_DEF, {1, -7, -7}},
                 {{1, NAN, 1, 1, 5}, XE_NOT_POS_DEF, {1, -7, -7}}};
    for (const auto& c : cases) {
        const Integer row[] = {1, 2, 2};
        // The -7 marks pivots that were not written.
        std::vector<double> al(5), d(3, -7.0);
        ErrorRecord fail;
        f01mcc(3, c.a.data(), 5, row, al.data(), d.data(), &fail);
        EXPECT_EQ(fail.code, c.code);
        for (int i = 0; i < 3; ++i) EXPECT_DOUBLE_EQ(d[i], c.d[i]);
    }
}

TEST(VariableBandwidth, RefusesIllegalArguments)
{
    // Several cases hold two errors to fix which is reported first: a row that is too long before
    // a short array, an unknown selct before a zero in D, and a zero in D before a diagonal of L
    // that is not 1.
    const struct {
        const char* what;
        Integer n, lal;
        std::vector<Integer> row;
        double d, diagonal;
        Xel_SkylineSolve selct;
        Integer code;
        const char* says;
    } cases[] = {
        {"no order", 0, 5, {1, 2, 2}, 1, 1, Xel_LX, XE_INT_ARG_LT, "n must"},
        {"an empty row", 3, 5, {1, 0, 2}, 1, 1, Xel_LX, XE_INT_ARG_LT, "row[1] must"},
        {"a long row", 3, 5, {1, 2, 4}, 1, 1, Xel_LX, XE_2_INT_ARG_GT, "row[i] =  4 while i =  2"},
        {"a short array", 3, 4, {1, 2, 2}, 1, 1, Xel_LX, XE_2_INT_ARG_LT, "lal =  4 while row[0]+..+row[n-1] =  5"},
        {"a long row before the short array", 3, 1, {1, 2, 4}, 1, 1, Xel_LX, XE_2_INT_ARG_GT, "while i =  2"},
        {"an overflowing sum", 3, 5, {1, 2, INT32_MIN}, 1, 1, Xel_LX, XE_INT_ARG_LT, "row[2]"},
        {"no system", 3, 5, {1, 2, 2}, 0, 2, 220, XE_BAD_PARAM, "selct"},
        {"a zero in D", 3, 5, {1, 2, 2}, 0, 2, Xel_LDX, XE_ZERO_DIAG, "d[1]"},
        {"no use of D", 3, 5, {1, 2, 2}, 0, 1, Xel_LLTX, XE_NOERROR, ""},
        {"another diagonal of L", 3, 5, {1, 2, 2}, 1, 2, Xel_LX, XE_NOT_UNIT_DIAG, "al[4]"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // With row lengths 1, 2, 2 the diagonal of L lies at al[0], al[2] and al[4], so c.diagonal
        // is the last one and c.d the middle element of D.
        const double al[] = {1, 0, 1, 0, c.diagonal}, d[] = {1, c.d, 1}, b[] = {1, 1, 1};
        double x[3];
        ErrorRecord fail;
        f04mcc(c.selct, c.n, 1, al, c.lal, d, c.row.data(), b, 1, x, 1, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }
}
