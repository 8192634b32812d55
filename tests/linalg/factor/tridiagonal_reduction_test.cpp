// The reduction of symmetric matrices, full and packed, to tridiagonal form.
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/stored_matrix.hpp"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Holds what a reduction of order n writes: n diagonal entries, n - 1 beside the diagonal and n -
// 1 factors of the reflectors. The tests pass the data() of these vectors straight to the
// functions, then rebuild the full matrix from d and e to compare it.
struct Tridiagonal {
    std::vector<double> d, e, tau;

    // For n = 0 the max keeps n - 1 from turning into a huge length; for n = 1 both e and tau are
    // empty.
    explicit Tridiagonal(Integer n) : d(n), e(std::max(n - 1, 0)), tau(std::max(n - 1, 0)) {}
    Matrix<double> matrix() const
    {
        const Integer n = static_cast<Integer>(d.size());
        Matrix<double> t(n, n);
        for (Integer i = 0; i < n; ++i) t(i, i) = d[i];
        for (Integer i = 0; i + 1 < n; ++i) t(i, i + 1) = t(i + 1, i) = e[i];
        return t;
    }
};

// A with rubbish in the triangle that may not be read.
StoredMatrix<double> half(Order order, const char* uplo, const Matrix<double>& a)
{
    StoredMatrix<double> b = stored(order, a);
    // Only a capital L hides the upper triangle; any other first letter, a small l included, hides
    // the lower one. The diagonal stays in both cases.
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < a.columns; ++j)
            if (*uplo == 'L' ? j > i : j < i) b(i, j) = std::nan("");
    return b;
}

void check_reduction(Order order, const char* uplo, const Matrix<double>& a)
{
    const Integer n = a.rows;
    SCOPED_TRACE(std::string(uplo) + (order == Order::by_rows ? " by rows, " : " by columns, ") + std::to_string(n));
    StoredMatrix<double> q = half(order, uplo, a);
    Tridiagonal t(n);
    std::vector<double> work(n);
    // Not zero at the start, so the checks below show that the call has set it.
    Integer info = 7;
    if (order == Order::by_rows) {
        f08fef(uplo, n, q.data(), q.stride(), t.d.data(), t.e.data(), t.tau.data(), work.data(), 1, &info);
        // Q can only be formed from a finished reduction: the next call reads the reflectors in q
        // and their factors in tau, and overwrites q with Q.
        ASSERT_EQ(info, 0);
        f08fff(uplo, n, q.data(), q.stride(), t.tau.data(), work.data(), n, &info);
    } else {
        f08fef_f(uplo, n, q.data(), q.stride(), t.d.data(), t.e.data(), t.tau.data(), work.data(), 1, &info, 1);
        ASSERT_EQ(info, 0);
        f08fff_f(uplo, n, q.data(), q.stride(), t.tau.data(), work.data(), n, &info, 1);
    }
    ASSERT_EQ(info, 0);

    // The full square is read here, so the NaN half must have been overwritten too.
    const Matrix<double> orthogonal = plain(q, n, n);
    EXPECT_LE(lack_of_orthogonality(orthogonal), 30.0);
    EXPECT_LE(difference(orthogonal * t.matrix() * adjoint(orthogonal), a), 30.0);
}

}  // namespace

TEST(TridiagonalReduction, IsASimilarityInEveryStorageForm)
{
    for (const Order order : {Order::by_rows, Order::by_columns})
        for (const char* uplo : {"Upper", "Lower"}) {
            for (const Kind kind : all_kinds)
                for (const Integer n : {1, 2, 3, 40, 200}) {
                    SCOPED_TRACE(int(kind));
                    check_reduction(order, uplo, symmetrised(test_matrix<double>(kind, n, n)));
                }
        }
}

TEST(TridiagonalReduction, OfALargeMatrixUsesWhatWorkThereIs)
{
    constexpr Integer n = 540;
    const Matrix<double> a = symmetrised(test_matrix<double>(Kind::random, n, n));
    for (const char* uplo : {"U", "L"}) {
        Tridiagonal expected(n);
        for (const Integer room : {1, 9 * n, 32 * n}) {
            StoredMatrix<double> reduced = half(Order::by_rows, uplo, a);
            Tridiagonal t(n);
            // One entry more than the function is told of; if it still holds -7 afterwards, the
            // function kept to its room. The rooms are 1, 4860 and 17280 entries.
            std::vector<double> work(room + 1, -7.0);
            Integer info = 7;
            f08fef(uplo, n, reduced.data(), reduced.stride(), t.d.data(), t.e.data(), t.tau.data(), work.data(), room,
                   &info);
            EXPECT_EQ(info, 0);
            EXPECT_EQ(work[room], -7.0);
            // Room 1 must stay first in the list, because its result is what the larger rooms are
            // compared with. T itself is compared, not its eigenvalues, so a changed sign in e
            // would show.
            if (room == 1) expected = t;
            EXPECT_LE(difference(t.matrix(), expected.matrix()), 30.0);
        }
    }
}

TEST(TridiagonalReduction, LeavesATridiagonalMatrixAlone)
{
    for (const char* uplo : {"u", "l"}) {
        StoredMatrix<double> a(Order::by_rows, 4, 4, 0.0);
        for (Integer i = 0; i < 4; ++i) a(i, i) = i + 1.0;
        // Gives -5, -6 and -7 beside the diagonal. They must come back with their signs: nothing
        // has to be eliminated, so each reflector is the unit matrix, with tau zero.
        for (Integer i = 0; i < 3; ++i) a(i, i + 1) = a(i + 1, i) = -5.0 - i;
        Tridiagonal t(4);
        Integer info = 7;
        f08fez(uplo, 4, a.data(), a.stride(), t.d.data(), t.e.data(), t.tau.data(), &info);
        EXPECT_EQ(info, 0);
        EXPECT_EQ(t.d, (std::vector<double>{1.0, 2.0, 3.0, 4.0}));
        EXPECT_EQ(t.e, (std::vector<double>{-5.0, -6.0, -7.0}));
        EXPECT_EQ(t.tau, std::vector<double>(3));
    }
}

// What a panel leaves, with the update that its caller makes, is similar to A.
TEST(TridiagonalReduction, GoesOnFromWhereAPanelEnds)
{
    constexpr Integer n = 9, count = 4;
    const Matrix<double> a = symmetrised(test_matrix<double>(Kind::random, n, n));
    for (const bool by_rows : {true, false})
        for (const bool lower : {true, false}) {
            const Order order = by_rows ? Order::by_rows : Order::by_columns;
            const char* const uplo = lower ? "L" : "U";
            // panel and whole start from the same half of A. One is reduced in two steps, the
            // other in one, and both must end in the same d and e.
            StoredMatrix<double> panel = half(order, uplo, a), w(order, n, count, 0.0), whole = half(order, uplo, a);
            Tridiagonal t(n), expected(n);
            Integer info;
            if (by_rows)
                f08fey(uplo, n, count, panel.data(), panel.stride(), t.e.data(), t.tau.data(), w.data(), w.stride());
            else
                f08fey_f(uplo, n, count, panel.data(), panel.stride(), t.e.data(), t.tau.data(), w.data(), w.stride(),
                         1);
            // Reduces the diagonal block of the given order that begins at (first, first), and
            // moves d, e and tau on by the same amount, so that the results land at their places
            // in the full arrays.
            const auto reduce = [&](StoredMatrix<double>& m, Integer first, Integer order_of_rest,
                                    Tridiagonal& result) {
                const auto rest = [&](std::vector<double>& x) { return x.data() + first; };
                if (by_rows)
                    f08fez(uplo, order_of_rest, &m(first, first), m.stride(), rest(result.d), rest(result.e),
                           rest(result.tau), &info);
                else
                    f08fez_f(uplo, order_of_rest, &m(first, first), m.stride(), rest(result.d), rest(result.e),
                             rest(result.tau), &info, 1);
            };
            reduce(whole, 0, n, expected);

            // Rows and columns that are still to be reduced, and where V and W have their columns.
            const Integer first = lower ? count : 0, end = lower ? n : n - count, column = lower ? 0 : n - count;
            // Subtracts V W' + W V' from the remaining block, in the stored triangle alone. With n
            // = 9 and count = 4, lower means rows 4 to 8 with V in columns 0 to 3; upper means
            // rows 0 to 4 with V in columns 5 to 8. V lies outside the block being changed, so the
            // order of i and j doesn't matter.
            for (Integer i = first; i < end; ++i)
                for (Integer j = first; j < end; ++j)
                    for (Integer l = 0; l < count; ++l)
                        if (lower ? j <= i : j >= i)
                            panel(i, j) -= panel(i, column + l) * w(j, l) + w(i, l) * panel(j, column + l);
            // The panel function has no argument for d, so the diagonal of its finished columns is
            // read from the matrix.
            for (Integer j = column; j < column + count; ++j) t.d[j] = panel(j, j);
            // Must follow the update. Lower fills d[4..8] and e[4..7], upper d[0..4] and e[0..3];
            // the panel has to supply the other four entries of e.
            reduce(panel, first, n - count, t);
            for (Integer i = 0; i < n; ++i) EXPECT_NEAR(t.d[i], expected.d[i], 1e-13);
            for (Integer i = 0; i + 1 < n; ++i) EXPECT_NEAR(t.e[i], expected.e[i], 1e-13);
        }
}

TEST(TridiagonalReduction, OfAPackedMatrixGivesTheSameAndMultipliesByItsFactor)
{
    for (const TriangleOption uplo : {UpperTriangle, LowerTriangle})
        for (const Integer n : {1, 2, 3, 60}) {
            SCOPED_TRACE(n);
            const Matrix<double> a = symmetrised(test_matrix<double>(Kind::random, n, n));
            std::vector<double> packed;
            // Packs the triangle column after column; n = 3 with the upper one gives a00, a01,
            // a11, a02, a12, a22.
            for (Integer j = 0; j < n; ++j)
                for (Integer i = uplo == UpperTriangle ? 0 : j; i < (uplo == UpperTriangle ? j + 1 : n); ++i)
                    packed.push_back(a(i, j));
            Tridiagonal t(n);
            Integer info = 7;
            f08gef(uplo, n, packed.data(), t.d.data(), t.e.data(), t.tau.data(), &info);
            ASSERT_EQ(info, 0);

            const std::vector<double> vectors = packed;
            const auto multiply = [&](SideOption side, TransposeOption trans, Matrix<double> c) {
                f08ggf(side, uplo, trans, c.rows, c.columns, packed.data(), t.tau.data(), c.data(), c.columns, nullptr,
                       &info);
                EXPECT_EQ(info, 0);
                return c;
            };
            // Q times the unit matrix is Q itself, which then serves as the reference for the
            // other three products.
            const Matrix<double> q = multiply(LeftSide, NoTranspose, unit_matrix<double>(n));
            EXPECT_LE(lack_of_orthogonality(q), 30.0);
            EXPECT_LE(difference(q * t.matrix() * adjoint(q), a), 30.0);
            EXPECT_LE(difference(multiply(LeftSide, Transpose, a), adjoint(q) * a), 30.0);
            EXPECT_LE(difference(multiply(RightSide, NoTranspose, a), a * q), 30.0);
            EXPECT_LE(difference(multiply(RightSide, Transpose, a), a * adjoint(q)), 30.0);
            EXPECT_EQ(packed, vectors);
        }
}

TEST(TridiagonalReduction, AnswersWithTheLengthOfWorkThatTheBlockSizesAskFor)
{
    std::vector<double> a(40 * 40), work(80);
    Tridiagonal t(40);
    Integer info;
    f08fef("L", 40, a.data(), 40, t.d.data(), t.e.data(), t.tau.data(), work.data(), 1, &info);
    // f08fef answers 1 to a length of 1, f08fef_f answers 1280 = 32 * 40 to a length of 79, and
    // f08fff answers 39 = n - 1 to that same length.
    EXPECT_EQ(work[0], 1.0);
    f08fef_f("L", 40, a.data(), 40, t.d.data(), t.e.data(), t.tau.data(), work.data(), 79, &info, 1);
    EXPECT_EQ(work[0], 1280.0);
    f08fff("U", 40, a.data(), 40, t.tau.data(), work.data(), 39, &info);
    EXPECT_EQ(work[0], 39.0);
}

TEST(TridiagonalReduction, RefusesArgumentsThatDontFitTogether)
{
    double a[16] = {}, d[4], e[4], t[4], w[4];
    using Info = Integer*;
    // The number is the place of the refused argument, counted from 1. A work length of 0 is the
    // ninth of f08fef_f; a stride of 2 is too short for order 3; f08fff gets 2 entries of work
    // where n - 1 is 3.
    expect_info("F08FEF/DSYTRD", 1, [&](Info info) { f08fef("x", 2, a, 4, d, e, t, w, 4, info); });
    expect_info("F08FEF/DSYTRD", 9, [&](Info info) { f08fef_f("U", 2, a, 4, d, e, t, w, 0, info, 1); });
    expect_info("F08FEZ/DSYTD2", 4, [&](Info info) { f08fez("U", 3, a, 2, d, e, t, info); });
    expect_info("F08FFF/DORGTR", 7, [&](Info info) { f08fff("U", 4, a, 4, t, w, 2, info); });
    expect_info("F08GEF/DSPTRD", 2, [&](Info info) { f08gef(UpperTriangle, -1, a, d, e, t, info); });
    expect_info("F08GGF/DOPMTR", 3,
                [&](Info info) { f08ggf(LeftSide, UpperTriangle, ConjugateTranspose, 2, 2, a, t, a, 4, w, info); });
    // A trailing dimension that covers the rows, but not the columns.
    expect_info("F08GGF/DOPMTR", 9,
                [&](Info info) { f08ggf(LeftSide, UpperTriangle, Transpose, 2, 4, a, t, a, 3, w, info); });
}
