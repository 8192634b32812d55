/*
 * Calls the routines beneath the sparse solvers directly, on inputs small enough to work out the
 * answers by hand. Several work by reverse communication: they return to ask for a product with
 * the matrix, the test forms it in its own arrays and calls again until the routine says it has
 * finished. What such a routine remembers between calls lies in the Xel_Sparse_Comm handed in, so
 * one record serves one computation from start to end. Indices inside the arrays count from 1, as
 * the expected values show.
 */
#include <gtest/gtest.h>

#include "linalg/sparse/problems.hpp"
#include "xel/internal/f11.h"

namespace xel::test {
namespace {

TEST(SparseWorkers, EstimateTheNormOfAMatrixFromItsProducts)
{
    // Returns the estimate together with the products asked for, in order. The caller starts with
    // idle TRUE and kase 0; the routine clears idle while it wants a product and sets it again
    // when norm_estimate is final.
    const auto estimate = [](const std::vector<Vector>& a, Integer norm) {
        const Integer n = static_cast<Integer>(a.size());
        Vector signs(n), x(n), v(n);
        Boolean idle = TRUE;
        Integer kase = 0;
        double norm_estimate = -1.0;
        Xel_Sparse_Comm comm;
        std::vector<Integer> requests;
        for (;;) {
            f11bby(&idle, &kase, norm, &norm_estimate, n, signs.data(), x.data(), v.data(), &comm);
            if (idle) return std::pair(norm_estimate, requests);
            requests.push_back(kase);
            // A kase of 1 asks for v = A x, another one for the product with the transpose, which
            // here just swaps the indices.
            for (Integer i = 0; i < n; ++i) {
                v[i] = 0.0;
                for (Integer j = 0; j < n; ++j) v[i] += (kase == 1 ? a[i][j] : a[j][i]) * x[j];
            }
        }
    };
    using Requests = std::vector<Integer>;
    // At order 1 a single product already gives the norm, |-3| = 3.
    EXPECT_EQ(estimate({{-3.0}}, 0), std::pair(3.0, Requests{1}));
    // The columns sum to 1, 4 and 2 in absolute value. Products with the matrix and its transpose
    // take turns.
    EXPECT_EQ(estimate({{1.0, 0.0, 0.0}, {0.0, -4.0, 0.0}, {0.0, 0.0, 2.0}}, 0),
              std::pair(4.0, (Requests{1, -1, 1, -1, 1})));
    // The largest sum of a column is 5, that of a row 9.
    const std::vector<Vector> a = {{2.0, 3.0, 4.0}, {0.0, 1.0, 0.0}, {1.0, 0.0, 1.0}};
    // Norm 0 takes the columns, with sums 3, 4 and 5; norm 1 takes the rows, with sums 9, 1 and 2.
    EXPECT_EQ(estimate(a, 0).first, 5.0);
    EXPECT_EQ(estimate(a, 1).first, 9.0);
    // The row norm is the column norm of the transpose, so the first request is for the transpose.
    EXPECT_EQ(estimate(a, 1).second[0], -1);
}

TEST(SparseWorkers, MeasureVectorsInAllNorms)
{
    const Vector x = {0.0, -3.0, 4.0}, w = {1.0, 2.0, -0.5};
    // Sum, maximum and Euclidean length of |x|, then the same for the products with w, which are
    // 0, -6 and -2: 6 + 2 = 8, 6, and the root of 36 + 4.
    const double want[] = {7.0, 4.0, 5.0, 8.0, 6.0, std::sqrt(40.0)};
    Xel_Sparse_Comm comm;
    for (Integer norm = 0; norm < 6; ++norm) {
        EXPECT_DOUBLE_EQ(f11bbu(norm, 3, x.data(), w.data(), &comm), want[norm]);
        EXPECT_EQ(f11bbu(norm, 0, x.data(), w.data(), &comm), 0.0);
        // The NaN stands between ordinary numbers because a maximum found by comparisons alone
        // could lose it.
        const Vector spoilt = {1.0, std::nan(""), 2.0};
        EXPECT_TRUE(std::isnan(f11bbu(norm, 3, spoilt.data(), w.data(), &comm)));
    }
    // Their squares are out of range.
    for (const double scale : {1e200, 1e-200}) {
        // The square of 3e200 overflows and that of 3e-200 becomes 0, so the length has to be
        // formed with scaling.
        const Vector extreme = {3.0 * scale, 4.0 * scale};
        EXPECT_DOUBLE_EQ(f11bbu(2, 2, extreme.data(), w.data(), &comm), 5.0 * scale);
    }
}

TEST(SparseWorkers, FollowTheSpectrumOfAGrowingMatrix)
{
    // The second difference on a line, whose eigenvalues are 2 - 2 cos(k pi / (n + 1)); and its negative.
    const double pi = 3.14159265358979323846;
    const Integer most = 40;
    for (const double sign : {1.0, -1.0}) {
        Vector d(most + 1), e2(most);
        Integer mode = -2, its = most;
        double sigmax, sigerr;
        Xel_Sparse_Comm comm;
        // The opening call, with a negative mode, takes the first diagonal element and the
        // tolerance. Later calls add a row, with its diagonal element and the -1 beside it, until
        // mode is 0.
        f11gbw(&mode, &its, 2.0 * sign, 1e-3, d.data(), e2.data(), &sigmax, &comm, &sigerr);
        EXPECT_EQ(mode, 2);
        EXPECT_EQ(its, 0);
        while (mode > 0) f11gbw(&mode, &its, 2.0 * sign, -1.0, d.data(), e2.data(), &sigmax, &comm, &sigerr);
        EXPECT_EQ(mode, 0);
        EXPECT_LE(sigerr, 1e-3);
        // The order reached is its + 1, so n + 1 in the formula is its + 2. For either sign the
        // largest magnitude is the same.
        EXPECT_NEAR(sigmax, 2.0 + 2.0 * std::cos(pi / (its + 2)), 1e-3);
        // f11gbt counts the eigenvalues below a point. They ascend with k, so just above the k-th
        // one the count must be k. The shift of 1e-6 is far smaller than the gaps at these orders.
        for (Integer k = 1; k <= its + 1; ++k) {
            const double eigenvalue = 2.0 * sign - 2.0 * std::cos(k * pi / (its + 2));
            EXPECT_EQ(f11gbt(its + 1, 1e-16, d.data(), e2.data(), eigenvalue + 1e-6), k);
        }
    }

    Integer mode = -1, its = 5;
    double sigmax, sigerr;
    Xel_Sparse_Comm comm;
    // With mode -1 the arrays may be null. For the matrix with 2 on the diagonal and 1 beside it,
    // the largest row sum and the largest eigenvalue are both 3.
    f11gbw(&mode, &its, 2.0, 0.0, nullptr, nullptr, &sigmax, &comm, &sigerr);
    f11gbw(&mode, &its, 2.0, 1.0, nullptr, nullptr, &sigmax, &comm, &sigerr);
    EXPECT_EQ(sigmax, 3.0);
    EXPECT_EQ(its, 0);
    EXPECT_EQ(mode, 1);

    // Of a matrix of zeros there is nothing to bisect.
    Vector d(4), e2(3);
    mode = -2;
    its = 3;
    f11gbw(&mode, &its, 0.0, 0.1, d.data(), e2.data(), &sigmax, &comm, &sigerr);
    while (mode > 0) f11gbw(&mode, &its, 0.0, 0.0, d.data(), e2.data(), &sigmax, &comm, &sigerr);
    EXPECT_EQ(sigmax, 0.0);
}

TEST(SparseWorkers, LinkEntriesAndFindTheirRows)
{
    // Key 2 occurs at entries 1, 3 and 4, so its chain runs 1, 3, 4 and ends in -2, the negated
    // key. Following a chain to its end thus tells the key. Keys 1 and 3 don't occur and get head
    // 0. f11jax builds the same links in place, over the keys.
    const std::vector<Integer> keys = {2, 4, 2, 2, 4};
    std::vector<Integer> head(4), next(5), tail(4), chain = keys, first(4), last(4);
    f11daz(5, keys.data(), 1, 4, head.data(), next.data(), tail.data());
    f11jax(5, 4, chain.data(), first.data(), last.data());
    EXPECT_EQ(next, (std::vector<Integer>{3, 5, 4, -2, -4}));
    EXPECT_EQ(head, (std::vector<Integer>{0, 1, 0, 2}));
    EXPECT_EQ(chain, next);
    EXPECT_EQ(first, head);
    EXPECT_EQ(last[1], 4);
    EXPECT_EQ(last[3], 5);

    // Row 2 is empty, so entry 3 is where both row 2 and row 3 start; it belongs to row 3.
    const Integer start[] = {1, 3, 3, 6};
    for (const auto& [entry, want] : {std::pair(1, 1), std::pair(2, 1), std::pair(3, 3), std::pair(5, 3)}) {
        Integer row = 0;
        f11dax(3, start, entry, &row);
        EXPECT_EQ(row, want);
    }
}

TEST(SparseWorkers, PutTheDiagonalFirst)
{
    Vector a = {1.0, 2.0, 3.0, 4.0, 0.0};
    std::vector<Integer> row = {2, 3, 1, 3, 0}, column = {1, 3, 1, 2, 0}, scratch(3);
    Integer count = 4, error;
    // Element (2, 2) is not stored, so five places are needed and four are refused. The next call
    // uses the same arrays, which must still hold the matrix.
    f11jaw(3, &count, a.data(), 4, row.data(), column.data(), 0.0, scratch.data(), &error);
    EXPECT_EQ(error, 1);
    f11jaw(3, &count, a.data(), 5, row.data(), column.data(), 1.0, scratch.data(), &error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(count, 5);
    // The 1.0 handed in adds the diagonal to itself: 3 becomes 6 and 2 becomes 4, while the added
    // element stays 0.
    const Vector diagonal = {6.0, 0.0, 4.0};
    for (Integer i = 0; i < 3; ++i) {
        EXPECT_EQ(row[i], i + 1);
        EXPECT_EQ(column[i], i + 1);
        EXPECT_EQ(a[i], diagonal[i]);
    }
    // The elements off the diagonal, 1 and 4, may come in either order.
    EXPECT_EQ(a[3] + a[4], 5.0);
}

TEST(SparseWorkers, SortByOneIndexAlone)
{
    Vector a = {1.0, 2.0, 3.0, 4.0};
    std::vector<Integer> row = {3, 1, 3, 2}, column = {2, 2, 1, 1}, start(4), scratch(3);
    Integer error = -1;
    // Sorts by column and keeps the order within a column. Column 3 is empty, so its start equals
    // the end, 5.
    f11zby(3, 4, a.data(), row.data(), column.data(), start.data(), scratch.data(), &error);
    EXPECT_EQ(error, 0);
    EXPECT_EQ(a, (Vector{3.0, 4.0, 1.0, 2.0}));
    EXPECT_EQ(start, (std::vector<Integer>{1, 3, 5, 5}));
    // Sorting by row afterwards keeps the column order within row 3, so the two calls together
    // sort by row and column.
    f11zbz(3, 4, a.data(), row.data(), column.data(), start.data(), scratch.data(), &error);
    EXPECT_EQ(a, (Vector{2.0, 4.0, 3.0, 1.0}));
    EXPECT_EQ(row, (std::vector<Integer>{1, 2, 3, 3}));
    EXPECT_EQ(column, (std::vector<Integer>{2, 1, 1, 2}));
}

// A method by itself is asked with the settings in the caller's hands.
TEST(SparseWorkers, MethodsWorkByThemselves)
{
    const SparseMatrix general = discretise({.sides = {5, 4, 1}, .wind = 0.5}),
                       symmetric = discretise({.sides = {5, 4, 1}}, true);
    struct Case {
        // The five methods share one signature. A null letter marks those for symmetric matrices,
        // which are set up by f11gac with the option.
        decltype(&f11bbz) method;
        const char* letter;
        Integer option;
    };
    for (const Case& c : {Case{f11bbz, "R", 0}, Case{f11bbt, "C", 0}, Case{f11bbp, "B", 0},
                          Case{f11gbz, nullptr, Xel_SparseSym_CG}, Case{f11gby, nullptr, Xel_SparseSym_Lanczos}}) {
        const SparseMatrix& matrix = c.letter ? general : symmetric;
        const Vector b = matrix.times(smooth_vector(20));
        Xel_Sparse_Comm comm;
        Integer length, error, isave[20], irevcm = 0, requests = 0;
        double rsave[20];
        if (c.letter) {
            f11baf(c.letter, "N", "I", "N", 1, 20, 4, 1e-9, 90, 8.0, 0.0, 0, &length, &comm, &error);
        } else {
            f11gac(c.option, Xel_SparseSym_NoPrec, Xel_SparseSym_NoBisect, Xel_SparseSym_InfNorm,
                   Xel_SparseSym_UnWeighted, Xel_SparseSym_TermLanczosCG, 20, 1e-9, 90, 8.0, 0.0, 0.0, 0, 0, &comm,
                   &error);
            length = comm.lwreq;
        }
        // Code 2 hands the settings out once after a setup, and a second try is refused. Code 4 is
        // refused until a method has run and code 3 has given its results back.
        f11baz(4, isave, rsave, &comm, &error);
        EXPECT_EQ(error, 1);
        f11baz(2, isave, rsave, &comm, &error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(rsave[0], 1e-9);
        f11baz(2, isave, rsave, &comm, &error);
        EXPECT_EQ(error, 1);

        Vector u(20, 0.0), v = b, work(length);
        Integer ending = 0;
        do {
            c.method(&irevcm, isave, rsave, u.data(), v.data(), work.data(), length, &comm, &ending);
            // The product must be formed before the next line changes irevcm, since 10 would no
            // longer be taken for a request.
            if (irevcm == 1) v = matrix.times(u);
            if (++requests == 8) irevcm *= 10;  // the next test shall be the last one
        } while (irevcm != 4 && requests < 100);
        EXPECT_EQ(ending, 4);
        // At the end v holds the residual, which has to agree with one computed afresh from u.
        EXPECT_NEAR(largest(v), matrix.residual(u, b), 1e-13);
        f11baz(3, isave, rsave, &comm, &error);
        f11baz(4, isave, rsave, &comm, &error);
        EXPECT_EQ(error, 0);
        EXPECT_EQ(isave[0], 3);
    }
}

}  // namespace
}  // namespace xel::test
