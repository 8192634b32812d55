// Random sparse matrices keep their eigenvalues or singular values while they are filled.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "testsupport/spectra.hpp"
#include "xel/internal/y90.h"

namespace {

using namespace xel::test;

// The arguments and results of one build. The -1 in nnz and the -77 in a are marks that show
// whether a call has written anything. The seed moves on with the draws, so a later call on the
// same object continues the sequence.
struct SparseMatrix {
    Integer n, room, nnz = -1;
    double density, condition = 10.0;
    std::vector<double> a, d;
    std::vector<Integer> row, column;
    Integer seed[4] = {1, 2, 3, 5};

    SparseMatrix(std::vector<double> d, double density, Integer room)
        : n(static_cast<Integer>(d.size())), room(room), density(density), a(room, -77.0), d(d), row(room), column(room)
    {
    }
    // Density, nnz and condition go in by address and come back as what was reached. With a mode
    // other than 0 the values in d are replaced too, so tests compare with the member d and not
    // with what they passed in.
    void build_symmetric(Integer mode, double low = 1.0, double scale = 1.0)
    {
        const double range[] = {low, 2.0};
        std::vector<Integer> iw(3 * n + 1);
        std::vector<double> work(2 * n);
        y90ruc(mode, n, &density, &nnz, a.data(), row.data(), column.data(), room, d.data(), range, &condition, scale,
               1, seed, iw.data(), work.data());
    }
    // Unlike in the symmetric build, condition is passed by value here and keeps its old value.
    void build_general(Integer mode, const char* perm, Integer distribution = 2)
    {
        const double range[] = {1.0, 2.0};
        std::vector<Integer> iw(3 * n + 1);
        std::vector<double> work(2 * n);
        y90rvf(mode, perm, n, &density, &nnz, a.data(), row.data(), column.data(), room, d.data(), range, condition,
               1.0, distribution, seed, iw.data(), work.data());
    }
    // Rows and columns are counted from 1 in the entries and from 0 in the matrix. A symmetric
    // build stores one triangle, which is mirrored here; a diagonal entry is just written twice
    // with the same value.
    Matrix<double> full(bool symmetric) const
    {
        Matrix<double> m(n, n);
        for (Integer k = 0; k < nnz; ++k) {
            m(row[k] - 1, column[k] - 1) = a[k];
            if (symmetric) m(column[k] - 1, row[k] - 1) = a[k];
        }
        return m;
    }
    // Strictly ascending by row, then by column, so a position that occurs twice fails as well.
    // Fewer than two entries count as ascending.
    bool ascending() const
    {
        for (Integer k = 1; k < nnz; ++k)
            if (std::pair(row[k - 1], column[k - 1]) >= std::pair(row[k], column[k])) return false;
        return true;
    }
};

TEST(SparseMatrices, AreSymmetricWithTheirEigenvalues)
{
    const std::vector<double> repeated = {5, 5, 7, 9, 9, 9, -1}, single = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
    for (const auto& d : {repeated, single})
        for (const Integer mode : {0, 1, 2, 3, -2})
            for (const double density : {0.0, 40.0, 80.0, 100.0, 300.0}) {
                SCOPED_TRACE(testing::Message() << d.size() << " mode " << mode << " density " << density);
                // Room 60 holds the whole triangle of the larger matrix, 10 * 11 / 2 = 55 entries,
                // so lack of room can't keep the density down.
                SparseMatrix m(d, density, 60);
                m.build_symmetric(mode);
                std::vector<double> expected = m.d;
                std::sort(expected.begin(), expected.end());
                expect_near(eigenvalues(m.full(true)), expected, 1e-12);
                EXPECT_TRUE(m.ascending());
                // A request above 100 percent can at most fill the matrix.
                EXPECT_GE(m.density, std::min(density, 100.0));
                // An entry off the diagonal stands for two elements, one on it for one. With n =
                // 10 and nnz = 19 that makes 2 * 19 - 10 = 28 elements of 100, or 28 percent.
                EXPECT_DOUBLE_EQ(m.density, (2.0 * m.nnz - m.n) * 100.0 / (m.n * m.n));
                EXPECT_DOUBLE_EQ(m.condition, sorted_sizes(m.d).back() / sorted_sizes(m.d).front());
                // Holds trivially unless density and mode are both 0. Then ten different
                // eigenvalues need 10 diagonal and 9 other entries, while the repeated ones get by
                // with 7 and 4.
                EXPECT_TRUE(density != 0.0 || mode != 0 || m.nnz == (d == repeated ? 11 : 19)) << m.nnz;
            }
}

// What is built with few entries and filled later is what is filled at once.
TEST(SparseMatrices, AreFilledLaterToo)
{
    for (const bool symmetric : {true, false}) {
        const auto built = [=](double density) {
            SparseMatrix m({1, 2, 3, 5, 8, 13}, density, 40);
            if (symmetric) m.build_symmetric(0);
            else m.build_general(0, "R");
            return m;
        };
        // The sparse build leaves its seed where the filling starts to draw. Passing on that same
        // seed is what makes the later filling repeat the one done at once, down to the last bit.
        SparseMatrix found = built(0.0);
        const SparseMatrix expected = built(70.0);
        std::vector<Integer> iw(3 * found.n + 1);
        std::vector<double> work(2 * found.n);
        (symmetric ? y90ruz : y90rvw)(found.n, 70.0, &found.nnz, found.a.data(), found.row.data(), found.column.data(),
                                      found.room, found.seed, work.data(), iw.data());
        // Keeps the comparison below from passing merely because neither matrix was filled.
        EXPECT_GT(expected.nnz, 12);
        EXPECT_EQ(found.full(symmetric).elements, expected.full(symmetric).elements);
    }
}

TEST(SparseMatrices, AreDiagonalWhenAllEigenvaluesAreEqual)
{
    // A multiple of the identity stays the same under rotations, so no entry off the diagonal can
    // arise. Room for the diagonal alone is therefore enough, and 4 entries of 16 are the 25
    // percent expected below.
    SparseMatrix given({3, 3, 3, 3}, 50.0, 4), drawn({0, 0, 0}, 0.0, 3), single({4}, 100.0, 1);
    given.build_symmetric(0);
    // The range from 2 to 2 leaves 2 as the only value to draw.
    drawn.build_symmetric(1, 2.0);
    single.build_symmetric(0);
    EXPECT_EQ(given.nnz, 4) << "and can't be denser";
    EXPECT_EQ(given.density, 25.0);
    EXPECT_EQ(given.condition, 1.0);
    EXPECT_EQ(drawn.a, (std::vector<double>{2, 2, 2}));
    EXPECT_EQ(single.nnz, 1);
}

TEST(SparseMatrices, ScaleAllOfTheGivenEigenvalues)
{
    // Both lists are ascending, as the computed eigenvalues are, so the expected values need no
    // sorting.
    for (const std::vector<double>& d : {std::vector<double>{3, 5, 5, 5}, {4, 4, 4, 4}}) {
        SparseMatrix m(d, 60.0, 16);
        m.build_symmetric(0, 1.0, 2.0);
        std::vector<double> expected = d;
        for (double& x : expected) x *= 2.0;
        expect_near(eigenvalues(m.full(true)), expected, 1e-13);
    }
}

TEST(SparseMatrices, HaveTheirSingularValuesUnderEitherPermutation)
{
    for (const char* const perm : {"N", "r"})
        for (const Integer mode : {0, 1, 2})
            for (const double density : {0.0, 50.0, 100.0}) {
                // Room 64 is the full 8 by 8 matrix, which density 100 needs.
                SparseMatrix m({1, 2, 2, 3, 5, 8, 13, 0.5}, density, 64);
                m.build_general(mode, perm);
                expect_near(singular_values(m.full(false)), sorted_sizes(m.d), 1e-12);
                EXPECT_TRUE(m.ascending());
                EXPECT_GE(m.density, density);
            }
}

TEST(SparseMatrices, DrawSingularValuesWhoseSpreadIsTheWidthOfTheRange)
{
    // The zeros are only placeholders that mode 1 overwrites. Room 600 is two entries per row,
    // enough at density 0.
    SparseMatrix m(std::vector<double>(300), 0.0, 600);
    m.build_general(1, "N", 3);
    double variance = 0.0;
    // Taken about 1, the lower end of the range, and not about the mean of the sample, so a
    // shifted centre fails too. With 300 values the standard error is about 0.08, well within the
    // tolerance.
    for (const double x : m.d) variance += (x - 1.0) * (x - 1.0) / m.n;
    EXPECT_NEAR(variance, 1.0, 0.4) << "normal about 1 for the range from 1 to 2";
}

// The arrays end where the entries may: the sanitizer sees what goes beyond.
TEST(SparseMatrices, StayWithinTheirRoom)
{
    const std::vector<double> d = {1, 2, 3, 4, 5, 6, 7, 8};
    // A full matrix of order 8 takes 36 entries when symmetric and 64 when general, so filling has
    // to stop early in these cases. The eigenvalues and singular values must be right even then.
    for (const Integer room : {16, 20, 25}) {
        SparseMatrix symmetric(d, 100.0, room), general(d, 100.0, room);
        symmetric.build_symmetric(0);
        // Started after the symmetric build, so only the general one's output is compared. The
        // capture has to be read before another can begin.
        testing::internal::CaptureStdout();
        general.build_general(0, "N");
        EXPECT_EQ(testing::internal::GetCapturedStdout(), " Y90RVZ: IDIMA too small \n");
        expect_near(eigenvalues(symmetric.full(true)), d, 1e-13);
        expect_near(singular_values(general.full(false)), d, 1e-13);
    }
    // One entry less than 2 * 8 = 16 is refused at the start, with a message from another routine,
    // and nnz and a keep their marks.
    SparseMatrix none(d, 100.0, 15);
    testing::internal::CaptureStdout();
    none.build_general(0, "N");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), " Y90RVF: IDIMA too small \n");
    EXPECT_EQ(none.nnz, -1);
    EXPECT_EQ(none.a[0], -77.0);
}

TEST(SparseMatrices, CompareNumbers)
{
    const double one = 1.0, two = 2.0;
    EXPECT_EQ(compare_ruf(&one, &two), -1);
    EXPECT_EQ(compare_ruf(&two, &one), 1);
    EXPECT_EQ(compare_ruf(&two, &two), 0);
}

}  // namespace
