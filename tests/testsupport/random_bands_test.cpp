// Random band and envelope matrices, unpacked and decomposed.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "testsupport/spectra.hpp"
#include "xel/internal/y90.h"

namespace {

using namespace xel::test;

// Draws random band and envelope matrices, unpacks them into full ones and checks these against
// the values that were asked for. Band matrices go through unpacked, which reads the storage by
// diagonals, and EnvelopeMatrix does the same for rows of varying length. Singular values,
// eigenvalues or determinants are then compared with what the generators were given or returned.
// Arrays are in part filled with this constant beforehand, so that an element which was not
// written can be told from one that was.
constexpr double untouched = 1e300;

// Element (i, j) of a band by diagonals; outside of the band 0.
Matrix<double> unpacked(Integer m, Integer n, Integer kl, Integer ku, const std::vector<double>& a, Integer stride)
{
    Matrix<double> full(m, n);
    // Row ku of the storage holds the main diagonal, with those above it in the rows before. With
    // ku = 2, element (3, 1) is in row 4, column 1.
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < n; ++j)
            if (i - j <= kl && j - i <= ku) full(i, j) = a[(ku + i - j) * stride + j];
    return full;
}

TEST(RandomBands, HaveTheirSingularValuesInEitherStorage)
{
    // Square, tall and wide matrices, some with a band on one side only, and at the end one whose
    // band covers the whole matrix.
    const Integer cases[][4] = {{8, 8, 3, 2}, {9, 5, 2, 1}, {5, 9, 1, 3}, {6, 6, 1, 0}, {6, 6, 0, 4}, {4, 4, 3, 3}};
    for (const auto& [m, n, kl, ku] : cases) {
        SCOPED_TRACE(testing::Message() << m << n << kl << ku);
        // Only the first min(m, n) values are used. The sign of -4 is lost in a singular value,
        // hence the comparison of sizes.
        const std::vector<double> d = {5.0, -4.0, 3.0, 2.0, 1.0, 0.5, 0.25, 0.0};
        // The stride is one more than n, so that mistaking one for the other would show.
        const Integer order = std::min(m, n), stride = n + 1, height = kl + ku + 1;
        // The generators change the seed, so each call needs its own copy for both to draw the
        // same matrix.
        Integer seed[4] = {1, 2, 3, 5}, same_seed[4] = {1, 2, 3, 5};
        std::vector<double> a(height * stride, untouched), columns(height * n, untouched);
        y90rbc(m, n, kl, ku, seed, d.data(), a.data(), stride);
        y90rbf(m, n, kl, ku, same_seed, d.data(), columns.data(), height);
        for (Integer j = 0; j < n; ++j)
            for (Integer r = 0; r < height; ++r) {
                // The matrix row that belongs to storage row r. For r = 0, j = 0 and ku = 3 it is
                // -3: such corners lie outside the matrix and must keep their filling, while
                // everything inside must be written.
                const Integer i = j + r - ku;
                EXPECT_EQ(a[r * stride + j], columns[j * height + r]);
                EXPECT_EQ(a[r * stride + j] == untouched, i < 0 || i >= m);
            }
        expect_near(singular_values(unpacked(m, n, kl, ku, a, stride)),
                    sorted_sizes(std::vector(d.begin(), d.begin() + order)), 1e-14);
    }
}

TEST(RandomBands, HaveTheirEigenvaluesInEitherTriangle)
{
    // In ascending order, since the list is compared unsorted, and with 2 as a double eigenvalue.
    const std::vector<double> d = {-3.0, -1.0, 0.5, 2.0, 2.0, 7.0};
    const Integer n = 6;
    // From a diagonal matrix, k = 0, to a full one, k = n - 1.
    for (const Integer k : {0, 1, 3, 5}) {
        Integer seed[4] = {1, 2, 3, 5}, same_seed[4] = {1, 2, 3, 5};
        std::vector<double> lower((k + 1) * n), upper((k + 1) * n);
        y90rec('L', n, k, seed, d.data(), lower.data(), n);
        y90rec('U', n, k, same_seed, d.data(), upper.data(), n);
        const Matrix<double> a = unpacked(n, n, k, 0, lower, n);
        EXPECT_EQ(difference(adjoint(unpacked(n, n, 0, k, upper, n)), a), 0.0);
        // The storage holds one triangle, which has to be completed to a symmetric matrix before
        // its eigenvalues are taken.
        expect_near(eigenvalues(symmetrised(adjoint(a))), d, 1e-14);
    }
}

TEST(RandomBands, OfTriangularKindKeepToTheirRanges)
{
    const double diagonal[] = {3.0, 6.0}, beside[] = {-1.0, 1.0};
    const Integer sizes[][2] = {{5, 5}, {6, 4}, {4, 6}};
    for (const char kind : {'L', 'U'})
        for (const auto& [m, n] : sizes) {
            // The band of three diagonals lies wholly on one side: kl = 2 and ku = 0 for L, the
            // reverse for U.
            const Integer kl = kind == 'L' ? 2 : 0, ku = 2 - kl;
            Integer seed[4] = {1, 2, 3, 5}, exponent;
            std::vector<double> a(3 * std::max(m, n)), d(n);
            double det, product = 1.0;
            y90rac(kind, 1, 1, m, n, 2, 2, a.data(), std::max(m, n), d.data(), diagonal, beside, 1.0, 1.0, &det,
                   &exponent, 2, seed);
            const Matrix<double> full = unpacked(m, n, kl, ku, a, std::max(m, n));
            for (Integer i = 0; i < m; ++i)
                for (Integer j = 0; j < n; ++j) {
                    const double x = full(i, j);
                    EXPECT_EQ(x, std::floor(x));
                    // Elements outside the band are unpacked as 0 and so pass as well.
                    EXPECT_TRUE(i == j ? x >= 3.0 && x <= 6.0 : std::fabs(x) <= 1.0);
                    if (i == j) product *= x;
                }
            // The determinant comes as a fraction and a power of 2. For a triangular matrix it is
            // the product of the diagonal, here of small integers and therefore exact; a matrix
            // that is not square reports 0.
            EXPECT_EQ(std::ldexp(det, exponent), m == n ? product : 0.0);
        }
}

// A symmetric matrix kept as the rows of its lower triangle, each from its first stored element up
// to the diagonal. The entries of start count from 1, and n * n elements are more than enough
// room, as row i has at most i + 1.
struct EnvelopeMatrix {
    std::vector<Integer> start, lengths;
    std::vector<double> elements, d;
    double diagonal_product;

    EnvelopeMatrix(Integer kind, Integer n, Integer k, Integer last_seed)
        : start(n + 1), lengths(n), elements(n * n, untouched), d(n)
    {
        const double range[] = {1.0, 4.0};
        Integer seed[4] = {1, 2, 3, last_seed}, exponent;
        std::vector<double> w(n), band((k + 1) * n);
        double det;
        y90rhc(2, kind, n, k, lengths.data(), elements.data(), d.data(), range, range, 8.0, 1.0, &det, &exponent, 1,
               seed, start.data(), w.data(), band.data(), n);
        diagonal_product = std::ldexp(det, exponent);
    }
    Matrix<double> full() const
    {
        const Integer n = static_cast<Integer>(lengths.size());
        Matrix<double> a(n, n);
        // The diagonal of row i is the last element before the next row, at start[i + 1] - 2 when
        // counted from 0, and k steps back from there lead to the left. If start[2] is 4 and row 1
        // has length 2, elements[2] is its diagonal and elements[1] its neighbour.
        for (Integer i = 0; i < n; ++i)
            for (Integer k = 0; k < lengths[i]; ++k) a(i, i - k) = a(i - k, i) = elements[start[i + 1] - 2 - k];
        return a;
    }
};

TEST(RandomEnvelopes, HaveTheirEigenvaluesWhicheverRowsAreTurned)
{
    for (const Integer n : {1, 2, 9})
        for (const Integer k : {0, 1, 3})
            for (Integer seed = 1; seed < 40; seed += 2) {
                // The band may not be wider than the order allows, so for n = 1 every k becomes 0.
                const EnvelopeMatrix a(0, n, std::min(k, n - 1), seed);
                expect_near(eigenvalues(a.full()), sorted_sizes(a.d), 1e-14);
            }
}

TEST(RandomEnvelopes, HaveRowsOfRandomLength)
{
    const EnvelopeMatrix diagonal(2, 5, 0, 1), a(1, 8, 3, 1);
    EXPECT_EQ(diagonal.lengths, std::vector<Integer>(5, 1));
    double product = 1.0;
    for (Integer i = 0; i < 8; ++i) {
        // A row has at least its diagonal and at most k + 1 = 4 elements, fewer near the top where
        // column 0 cuts it off.
        EXPECT_TRUE(a.lengths[i] >= 1 && a.lengths[i] <= std::min(4, i + 1));
        product *= a.full()(i, i);
    }
    EXPECT_EQ(a.diagonal_product, product);
    // The position just behind the last diagonal element must not have been written.
    EXPECT_EQ(a.elements[a.start[8] - 1], untouched);
}

}  // namespace
