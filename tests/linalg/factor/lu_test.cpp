// P A = L U with pivots chosen in relation to their rows, and the systems solved with it.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/stored_matrix.hpp"
#include "xel/internal/f07.h"

using namespace xel::test;

namespace {

// Holds a matrix together with its factorisation in one storage order, which is computed by the
// constructor. The other methods read the factors and pivots from here, so a test may also replace
// ipiv by exchanges of its own.
struct Factorised {
    Order order;
    // These have to be declared before steps and ipiv, because members are initialised in the
    // order of their declaration and both are computed from m and n.
    Integer m, n, steps = std::min(m, n), info = 7;
    StoredMatrix<double> a;
    std::vector<double> ipiv = std::vector<double>(m);

    Factorised(Order order, const Matrix<double>& matrix)
        : order(order), m(matrix.rows), n(matrix.columns), a(stored(order, matrix))
    {
        (order == Order::by_rows ? f07adg : f07ad0)(m, n, a.data(), a.stride(), ipiv.data(), &info);
    }
    // The pivots stay on the diagonal of L, while U has a diagonal of ones that isn't stored.
    // Multiplying with both diagonals taken from a would count the pivots twice.
    Matrix<double> l()
    {
        Matrix<double> l(m, steps);
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j <= std::min(i, steps - 1); ++j) l(i, j) = a(i, j);
        return l;
    }
    Matrix<double> u()
    {
        Matrix<double> u(steps, n);
        for (Integer i = 0; i < steps; ++i)
            for (Integer j = i; j < n; ++j) u(i, j) = i == j ? 1.0 : a(i, j);
        return u;
    }
    // Applies exchanges to a copy of the matrix. With first = 1, last = steps and step = 1 the
    // result is P A.
    Matrix<double> exchanged(const Matrix<double>& matrix, Integer first, Integer last, Integer step)
    {
        StoredMatrix<double> b = stored(order, matrix);
        (order == Order::by_rows ? f07adj : f07ad2)(matrix.columns, b.data(), b.stride(), first, last, ipiv.data(),
                                                    step);
        return plain(b, matrix.rows, matrix.columns);
    }
    // Solves with A or its transpose for every column of the matrix. This overwrites info, so the
    // outcome of the factorisation has to be checked first.
    Matrix<double> solved(bool transposed, const Matrix<double>& matrix)
    {
        StoredMatrix<double> b = stored(order, matrix);
        if (order == Order::by_rows)
            f07aeg(transposed ? Transpose : NoTranspose, n, matrix.columns, a.data(), a.stride(), ipiv.data(), b.data(),
                   b.stride(), &info);
        else
            f07ae0(transposed ? "t" : "No transpose", n, matrix.columns, a.data(), a.stride(), ipiv.data(), b.data(),
                   b.stride(), &info);
        EXPECT_EQ(info, 0);
        return plain(b, matrix.rows, matrix.columns);
    }
};

constexpr Order both_orders[] = {Order::by_rows, Order::by_columns};

}  // namespace

TEST(Lu, RestoresTheMatrixAndSolvesWithIt)
{
    for (const Order order : both_orders)
        for (const Kind kind : all_kinds)
            for (const auto& [m, n] :
                 {std::pair<Integer, Integer>{1, 1}, {2, 2}, {9, 9}, {40, 100}, {131, 130}, {200, 200}}) {
                SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", " + std::to_string(m) + " x " +
                             std::to_string(n));
                const Matrix<double> a = test_matrix<double>(kind, m, n);
                Factorised f(order, a);
                ASSERT_EQ(f.info, 0);
                EXPECT_LE(difference(f.l() * f.u(), f.exchanged(a, 1, f.steps, 1)), 30.0);
                // Only a square matrix can be solved with; the others end with the check of the
                // product.
                if (m != n) continue;
                for (const Integer columns : {1, 7}) {
                    const Matrix<double> b = random_matrix<double>(n, columns);
                    EXPECT_LE(residual(a, f.solved(false, b), b), 30.0);
                    EXPECT_LE(residual(adjoint(a), f.solved(true, b), b), 30.0);
                }
            }
}

// Neither the choice of the pivots nor U may depend on the size of a row, however large or small.
TEST(Lu, IgnoresPowersOfTwoInTheRows)
{
    constexpr Integer n = 50;
    const Matrix<double> a = random_matrix<double>(n, n);
    Matrix<double> scaled = a;
    // The rows are multiplied by 2^-560, 2^-280, 1, 2^280 and 2^560 in turn. At the extremes the
    // square of an element of ordinary size would underflow or overflow.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) scaled(i, j) = std::ldexp(a(i, j), (i % 5 - 2) * 280);
    for (const Order order : both_orders) {
        Factorised plain_rows(order, a), scaled_rows(order, scaled);
        ASSERT_EQ(scaled_rows.info, 0);
        EXPECT_EQ(scaled_rows.ipiv, plain_rows.ipiv);
        // A row factor passes into the same row of L, and U, with its diagonal of ones, never sees
        // it. Powers of two cause no rounding, so the comparison can be exact.
        EXPECT_EQ(scaled_rows.u().elements, plain_rows.u().elements);
    }
}

TEST(Lu, ReportsWhereAMatrixIsSingular)
{
    const double nan = NAN, infinity = INFINITY;
    // Here info is the step, counted from 1, at which no usable pivot was left. In the third case
    // the second column retains about 4e-16 after the first step, which isn't zero but has to
    // count as such.
    const struct {
        const char* what;
        std::vector<double> elements;
        Integer info;
    } cases[] = {
        {"a row of zeros", {1, 2, 3, 4, 5, 7, 0, 0, 0}, 3},
        {"dependent rows", {1, 2, 3, 2, 4, 6, 1, 0, 5}, 3},
        {"a column that rounding left over", {1, 1, 1, 1, 1 + 4e-16, 2, 1, 1, 3}, 2},
        {"a NaN", {1, 2, 3, 4, nan, 6, 7, 8, 10}, 3},
        {"an infinity", {1, 2, 3, 4, 5, 6, 7, infinity, 10}, 2},
    };
    for (const Order order : both_orders)
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what);
            Matrix<double> a(3, 3);
            a.elements = c.elements;
            EXPECT_EQ(Factorised(order, a).info, c.info);
        }
    // A failure in a late block is counted from the start, and the steps before it are complete.
    Matrix<double> a = random_matrix<double>(100, 100);
    // Column 71, counted from 1, depends on columns 4 and 51 before it, so the first 70 steps
    // succeed and the next finds nothing but rounding errors.
    for (Integer i = 0; i < 100; ++i) a(i, 70) = a(i, 3) - a(i, 50);
    Factorised f(Order::by_rows, a);
    EXPECT_EQ(f.info, 71);
    const Matrix<double> product = f.l() * f.u(), exchanged = f.exchanged(a, 1, 70, 1);
    // The first 70 rows are finished across all 100 columns, including those to the right of the
    // failure.
    for (Integer i = 0; i < 70; ++i)
        for (Integer j = 0; j < 100; ++j) EXPECT_NEAR(product(i, j), exchanged(i, j), 1e-11);
}

TEST(Lu, TakesTheFirstOfEqualPivotsInRelationToTheirRows)
{
    Matrix<double> a(2, 2);
    // The first column alone would favour 1 over 0.5. In relation to the largest elements of their
    // rows the candidates are 0.001 and 1, so row 2 is chosen.
    a.elements = {1, 1000, 0.5, 0.0001};
    EXPECT_EQ(Factorised(Order::by_rows, a).ipiv[0], 2.0);
    // 3 of 4 and 6 of 8 are the same proportion, so the first row stays although 6 is larger.
    a.elements = {3, 4, -6, 8};
    EXPECT_EQ(Factorised(Order::by_rows, a).ipiv[0], 1.0);
}

TEST(Lu, ExchangesRowsInEitherDirection)
{
    const Matrix<double> a = random_matrix<double>(5, 2);
    for (const Order order : both_orders) {
        // The factorisation of this zero matrix is of no interest; the object merely carries the
        // order and the exchanges set below.
        Factorised f(order, Matrix<double>(5, 5));
        f.ipiv = {0, 4, 0, 3, 0, 5};
        // Steps 2 to 4 exchange row i with row ipiv(2), ipiv(4), ipiv(6).
        const Matrix<double> b = f.exchanged(a, 2, 4, 2);
        // Rows 2 and 4 change places, row 3 stays, then rows 4 and 5 change places: 1 2 3 4 5
        // becomes 1 4 3 5 2, written here from 0.
        const Integer expected[] = {0, 3, 2, 4, 1};
        for (Integer i = 0; i < 5; ++i) EXPECT_EQ(b(i, 0), a(expected[i], 0));
        // Backwards, row i uses ipiv(1 + 2 (i - 1)): rows 3, 2, 1.
        f.ipiv = {2, 0, 3, 0, 5};
        const Matrix<double> c = f.exchanged(b, 1, 3, -2);
        // Row 3 is exchanged with 5, then 2 with 3, then 1 with 2: 1 2 3 4 5 becomes 5 1 2 4 3.
        // Another order of the steps would give another result.
        const Integer backwards[] = {4, 0, 1, 3, 2};
        for (Integer i = 0; i < 5; ++i) EXPECT_EQ(c(i, 1), b(backwards[i], 1));
    }
}

TEST(Lu, RefusesIllegalArguments)
{
    double a[9]{}, ipiv[3]{};
    expect_info("f07ad0", 1, [&](Integer* info) { f07ad0(-1, 3, a, 3, ipiv, info); });
    // Stored by columns, a matrix of 3 rows needs a stride of at least 3, even with a single
    // column.
    expect_info("f07ad0", 4, [&](Integer* info) { f07ad0(3, 1, a, 2, ipiv, info); });
    expect_info("f07ad1", 2, [&](Integer* info) { f07ad1(3, -1, a, 3, ipiv, info); });
    expect_info("f07ae0", 8, [&](Integer* info) { f07ae0("N", 3, 1, a, 3, ipiv, a, 2, info); });
    // The row-major ones say nothing.
    Integer info;
    // Stored by rows, it is the 3 columns that the stride of 2 can't hold. The position comes back
    // negative, in info alone.
    f07adg(1, 3, a, 2, ipiv, &info);
    EXPECT_EQ(info, -4);
    // The arrays are too small for order 5, so the refusal has to come before any element is
    // touched.
    f07aeg(NoTranspose, 5, 2, a, 5, ipiv, a, 1, &info);
    EXPECT_EQ(info, -8);
}
