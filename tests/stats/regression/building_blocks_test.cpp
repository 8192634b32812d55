// Packed triangles, and the cells of a cross-classification.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/matrices.hpp"
#include "xel/internal/g02.h"
#include "xel/internal/g04.h"

using namespace xel::test;

namespace {

using Vector = std::vector<double>;

// Columns follow one another, each with just its part of the triangle. A 3 by 3 upper triangle
// gives (0,0), (0,1), (1,1), (0,2), (1,2), (2,2).
Vector packed(const Matrix<double>& a, bool upper)
{
    Vector ap;
    for (Integer j = 0; j < a.columns; ++j)
        for (Integer i = upper ? 0 : j; i < (upper ? j + 1 : a.rows); ++i) ap.push_back(a(i, j));
    return ap;
}
// The reverse of packed, which must visit the elements in the same order. The other triangle stays
// as Matrix creates it.
Matrix<double> unpacked(Integer n, const Vector& ap, bool upper)
{
    Matrix<double> a(n, n);
    const double* next = ap.data();
    for (Integer j = 0; j < n; ++j)
        for (Integer i = upper ? 0 : j; i < (upper ? j + 1 : n); ++i) a(i, j) = *next++;
    return a;
}

}  // namespace

TEST(PackedTriangle, ObeysItsIdentities)
{
    for (const Integer n : {1, 2, 7})
        for (const bool upper : {true, false})
            for (const bool unit : {false, true}) {
                SCOPED_TRACE(testing::Message() << n << upper << unit);
                const TriangleOption uplo = upper ? UpperTriangle : LowerTriangle;
                const DiagonalOption diag = unit ? UnitTriangular : NotUnitTriangular;
                const Vector a = packed(random_matrix<double>(n, n), upper);
                Matrix<double> full = unpacked(n, a, upper);
                // A unit triangle has ones on its diagonal whatever is stored there. The random
                // numbers stay in a, to show that they aren't used.
                for (Integer i = 0; i < n && unit; ++i) full(i, i) = 1.0;

                Vector inverse = a;
                g02aaz(uplo, diag, n, inverse.data());
                // The inverse is taken with its stored diagonal, so for a unit triangle g02aaz
                // must have written the ones there.
                EXPECT_LE(difference(full * unpacked(n, inverse, upper), unit_matrix<double>(n)), 1000.0);

                Vector square = a, same = a;
                g02aay(uplo, diag, n, square.data());
                EXPECT_LE(
                    difference(unpacked(n, square, upper), unpacked(n, packed(adjoint(full) * full, upper), upper)),
                    10.0);
                // Letters of either case must do, and the results agree to the last bit. The two
                // final ones are the lengths of the strings.
                g02aay_f(upper ? "U" : "l", unit ? "u" : "N", n, same.data(), 1, 1);
                EXPECT_EQ(same, square);

                Vector transposed(a.size());
                g02aax(uplo, n, a.data(), transposed.data());
                // Transposing only moves elements, so equality is exact; an upper triangle becomes
                // a lower one.
                EXPECT_EQ(transposed, packed(adjoint(unpacked(n, a, upper)), !upper));
            }
    double singular[] = {1.0, 2.0, 0.0};
    // The second diagonal element is 0, so there is no inverse, and both diagonal elements turn
    // into NaN.
    g02aaz(UpperTriangle, NotUnitTriangular, 2, singular);
    EXPECT_TRUE(std::isnan(singular[0]) && std::isnan(singular[2]));

    Vector a{11, 12, 22, 13, 23, 33, 0, 0, 0, 0, 0, 0};
    // The triangle is spread in place over columns four apart: 23 belongs at 4 + 2 = 6 and,
    // mirrored, at 8 + 1 = 9.
    g02aaw_f(3, 4, a.data());
    EXPECT_EQ(a[1] + a[2] * 100 + a[6] * 10000, 12 + 1300 + 230000);
    EXPECT_EQ(a[4] + a[8] * 100 + a[9] * 10000 + a[10], 12 + 1300 + 230000 + 33);
}

TEST(FactorCells, AreFoundBothWays)
{
    // Running products of 2, 3 and 4 levels.
    const Integer products[] = {2, 6, 24};
    for (const Boolean in_order : {TRUE, FALSE})
        for (Integer cell = 1; cell <= 24; ++cell) {
            Integer levels[3], index = cell, ierr = -1;
            g04cau(TRUE, in_order, products, 3, &index, levels, &ierr);
            ASSERT_EQ(ierr, 0);
            const Integer first = levels[in_order ? 0 : 2], last = levels[in_order ? 2 : 0];
            // The level called first changes fastest: cell 9 has levels 1, 2 and 2, as 1 + 2 * 1 +
            // 6 * 1 = 9.
            EXPECT_EQ(first + 2 * (levels[1] - 1) + 6 * (last - 1), cell);
            index = 0;
            g04cau(FALSE, in_order, products, 3, &index, levels, &ierr);
            EXPECT_EQ(ierr, 0);
            EXPECT_EQ(index, cell);
        }
    // Level 3 exceeds the first factor's two levels, and cell 25 the 24 there are.
    Integer levels[] = {3, 1, 1}, index = 25, ierr = 0;
    g04cau_f(FALSE, TRUE, products, 3, &index, levels, &ierr);
    EXPECT_EQ(ierr, 2);
    g04cau_f(TRUE, TRUE, products, 3, &index, levels, &ierr);
    EXPECT_EQ(ierr, 1);
}

TEST(BinomialCoefficient, TellsItsLimits)
{
    const struct {
        Integer k, n, result, flag;
    } cases[] = {{1, 9, 9, 0}, {9, 9, 1, 0}, {14, 29, 77558760, 0}, {0, 9, 0, 1}, {5, 4, 0, 1}, {20, 40, INT32_MAX, 2}};
    // 40 over 20 is about 1.4e11, too large for 32 bits, so the largest Integer stands in with
    // flag 2. Flag 1 marks a k outside 1 to n.
    for (const auto& c : cases) {
        Integer flag = -1;
        EXPECT_EQ(g02eaz(c.k, c.n, &flag), c.result) << c.n << " " << c.k;
        EXPECT_EQ(flag, c.flag);
    }
}
