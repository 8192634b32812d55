/*
 * Checks the helpers for eigenvalue tests against results found independently. Sorting is compared
 * with std::sort, ranking and norms with values worked out by hand. The transformation matrices
 * are checked by running balancing and elimination first and then confirming that T and its
 * inverse turn the original matrix into the reduced one.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/matrices.hpp"
#include "xel/internal/f01.h"
#include "xel/y90.h"

namespace {

using namespace xel::test;

TEST(SortOfTests, OrdersAnyNumberOfElements)
{
    // Starting at 0 covers the empty array. The comparison is exact, because sorting only moves
    // values.
    for (Integer n = 0; n < 140; ++n) {
        std::vector<double> x = random_matrix<double>(1, n, n + 1).elements, up = x, down = x;
        std::sort(x.begin(), x.end());
        y90tcc('a', up.data(), n);
        y90tcc('D', down.data(), n);
        EXPECT_EQ(up, x);
        std::reverse(x.begin(), x.end());
        EXPECT_EQ(down, x);
    }
}

TEST(SortOfTests, RanksBySize)
{
    // The moduli are 1, 1 and 5, so element 3 comes first, and the tie puts element 2 ahead of
    // element 1. This permutation is its own inverse, which is why perm and rank are expected to
    // be equal.
    const double re[] = {1.0, 0.0, 3.0}, im[] = {0.0, -1.0, 4.0};
    Integer perm[3], rank[3];
    y90tfc(3, re, im, perm, rank);
    EXPECT_EQ(std::vector(perm, perm + 3), (std::vector<Integer>{3, 2, 1}));
    EXPECT_EQ(std::vector(rank, rank + 3), (std::vector<Integer>{3, 2, 1}));
}

// T and its inverse take a matrix to what balancing and elimination made of it.
TEST(EliminationFactor, TurnsTheMatrixIntoItsHessenbergForm)
{
    const Integer n = 8;
    for (unsigned seed = 1; seed < 20; ++seed) {
        Matrix<double> a = random_matrix<double>(n, n, seed);
        // Isolated eigenvalues at both ends, scattered by a permutation, and rows of different sizes.
        const Integer order[] = {5, 2, 7, 0, 3, 6, 1, 4};
        Matrix<double> b(n, n);
        // Zeros below the diagonal in columns 0 and 1 and in rows 6 and 7 isolate two eigenvalues
        // at each end. What remains is rows 2 to 5, which is low = 3 and high = 6 counted from
        // one.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = 0; j < n; ++j)
                b(order[(i + seed) % n], order[(j + seed) % n]) =
                    j < i && (j < 2 || i > 5) ? 0.0 : a(i, j) * std::pow(10.0, i - j);
        Matrix<double> h = b, t(n, n), inverse(n, n), w(n, n);
        std::vector<double> d(n);
        std::vector<Integer> partner(n, -1000);
        Integer low, high;
        f01atc(n, 2, h.data(), n, &low, &high, d.data());
        EXPECT_TRUE(low == 3 && high == 6);
        f01akc(n, low, high, h.data(), n, partner.data());
        // Both calls read the multipliers that f01akc left in h below the first subdiagonal, so
        // they must run before h is cut down to its Hessenberg part.
        y90tdc(n, low, high, d.data(), partner.data(), h.data(), n, t.data(), n);
        y90tec(n, low, high, d.data(), partner.data(), h.data(), n, inverse.data(), n, w.data(), n);

        EXPECT_LT(difference(inverse * t, unit_matrix<double>(n)), 1e4);
        h = upper_part(h, -1);
        EXPECT_LT(difference(inverse * b * t, h), 1e4);
    }
}

TEST(NormsOfTests, MeasureTheStoredPart)
{
    const double a[] = {1.0, -2.0, 4.0, 8.0};
    // Read by rows this is {1, -2}, {4, 8}. Kind H mirrors the upper triangle, giving 1 + 4 + 4 +
    // 64 = 73 for the squares; kind e mirrors the lower one, giving 1 + 16 + 16 + 64 = 97 and a
    // column sum of 4 + 8 = 12. An unknown kind measures nothing and yields 0.
    const struct {
        char kind;
        double largest, column_sum, squares;
    } cases[] = {{'g', 8.0, 10.0, 85.0}, {'U', 8.0, 10.0, 69.0}, {'L', 8.0, 8.0, 81.0},
                 {'H', 8.0, 10.0, 73.0}, {'e', 8.0, 12.0, 97.0}, {'X', 0.0, 0.0, 0.0}};
    for (const auto& c : cases) {
        EXPECT_EQ(y90tgc('m', c.kind, 2, 2, a, 2), c.largest) << c.kind;
        EXPECT_EQ(y90tgc('1', c.kind, 2, 2, a, 2), c.column_sum) << c.kind;
        EXPECT_DOUBLE_EQ(y90tgc('F', c.kind, 2, 2, a, 2), std::sqrt(c.squares)) << c.kind;
    }
    // An unknown norm letter gives the largest double, but an empty matrix gives 0 even then.
    EXPECT_EQ(y90tgc('X', 'G', 2, 2, a, 2), std::numeric_limits<double>::max());
    EXPECT_EQ(y90tgc('X', 'G', 0, 2, a, 2), 0.0);
}

}  // namespace
