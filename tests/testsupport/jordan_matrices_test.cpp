// Matrices with given Jordan blocks: A X = X J with the J that was asked for.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "testsupport/spectra.hpp"
#include "xel/internal/y90.h"

namespace {

using namespace xel::test;

// The generated matrix a, its right and left vectors x and y, and the orthogonal or unitary w that
// leads from the Schur form to the full matrix.
template <class T>
struct Result {
    Matrix<T> a, x, y, w;
};

// Each call starts from the same seed and refills lambda, so calls that differ only in job
// describe the same matrix in two forms.
Result<Complex> complex_matrix(const char* job, std::vector<Complex>& lambda)
{
    const Integer n = 5, sizes[] = {2, 1, 2};
    Integer seed[4] = {1, 2, 3, 5};
    Result<Complex> r{{n, n}, {n, n}, {n, n}, {n, n}};
    Matrix<Complex> z(n, n);
    std::vector<Complex> d(n);
    // One eigenvalue per block on entry. The routine spreads them over the rows by block size, so
    // sizes 2, 1, 2 turn three values into five, the first and the third of them doubled.
    lambda = {{1.0, 1.0}, {-2.0, 0.0}, {3.0, -1.0}, {}, {}};
    y90ctc(job, "V", n, 3, sizes, lambda.data(), r.a.data(), n, 10.0, r.x.data(), n, r.y.data(), n, r.w.data(), n,
           d.data(), z.data(), n, seed);
    return r;
}

TEST(ComplexJordanBlocks, AreThoseAskedFor)
{
    std::vector<Complex> lambda;
    const auto full = complex_matrix("N", lambda), schur = complex_matrix("s", lambda);
    const Integer n = 5;
    Matrix<Complex> jordan(n, n);
    for (Integer i = 0; i < n; ++i) jordan(i, i) = lambda[i];
    // Ones stand above the diagonal only inside a block: rows 0 and 1, then rows 3 and 4. The
    // block of size 1 in row 2 has none.
    jordan(0, 1) = jordan(3, 4) = {1.0, 0.0};
    EXPECT_EQ(lambda[1], (Complex{1.0, 1.0}));
    EXPECT_EQ(lambda[2], (Complex{-2.0, 0.0}));

    for (const auto& r : {full, schur}) {
        EXPECT_LT(difference(r.a * r.x, r.x * jordan), 100.0);
        EXPECT_LT(difference(adjoint(r.y) * r.x, unit_matrix<Complex>(n)), 100.0);
    }
    // The first singular value is the reciprocal of the 10.0 passed for the vectors: 1 / 10 = 0.1.
    EXPECT_NEAR(singular_values(full.x).front(), 0.1, 1e-14);
    EXPECT_LT(difference(upper_part(schur.a), schur.a), 100.0);
    // W S W^H gives back the full matrix, which holds only because both jobs drew the same random
    // numbers.
    EXPECT_LT(difference(schur.w * schur.a * adjoint(schur.w), full.a), 100.0);
}

Result<double> real_matrix(const char* job, Integer last_seed, std::vector<double>& wr, std::vector<double>& wi,
                           std::vector<Integer>& pairs)
{
    // Size 2 is a real block of two rows, -2 a conjugate pair of order two with 2 * 2 = 4 rows,
    // and 1 a single row, so 2 + 4 + 1 = 7.
    const Integer n = 7, sizes[] = {0, 0, 2, -2, 1};  // empty blocks take no rows
    Integer seed[4] = {1, 2, 3, last_seed};
    Result<double> r{{n, n}, {n, n}, {n, n}, {n, n}};
    Matrix<double> z(n, n);
    std::vector<double> sv(n);
    // The first two eigenvalues, 8 + 6i and 9 + 7i, belong to empty blocks and must not appear in
    // the result.
    wr = {8.0, 9.0, 1.0, 4.0, -3.0, 0.0, 0.0};
    wi = {6.0, 7.0, 0.0, 2.0, 0.0, 0.0, 0.0};
    pairs.assign(3, 0);
    y90rtc(job, "V", n, 5, sizes, wr.data(), wi.data(), r.a.data(), n, 10.0, r.x.data(), n, r.y.data(), n, r.w.data(),
           n, sv.data(), pairs.data(), z.data(), n, seed);
    return r;
}

TEST(RealJordanBlocks, AreThoseAskedFor)
{
    for (Integer seed = 1; seed < 30; seed += 2) {
        std::vector<double> wr, wi;
        std::vector<Integer> pairs;
        const auto full = real_matrix("N", seed, wr, wi, pairs), schur = real_matrix("S", seed, wr, wi, pairs);
        EXPECT_EQ(wr, (std::vector<double>{1.0, 1.0, 4.0, 4.0, 4.0, 4.0, -3.0}));
        EXPECT_EQ(wi, (std::vector<double>{0.0, 0.0, 2.0, -2.0, 2.0, -2.0, 0.0}));
        // One-based first rows of the two by two blocks, at 3 and 5; the unused entry is zero.
        EXPECT_EQ(pairs, (std::vector<Integer>{3, 5, 0}));

        const Integer n = 7;
        Matrix<double> jordan(n, n), halves = unit_matrix<double>(n);
        for (Integer i = 0; i < n; ++i) jordan(i, i) = wr[i];
        // A coupled pair block has an identity of order two above its diagonal blocks, which puts
        // the ones two columns from the diagonal.
        jordan(0, 1) = jordan(2, 4) = jordan(3, 5) = 1.0;
        // For 4 + 2i the diagonal block is {4, 2}, {-2, 4}. A complex vector is kept as a real and
        // an imaginary column, and y^H x = 1 is shared equally between them, so each product is
        // 0.5.
        for (const Integer i : {2, 4}) {
            jordan(i, i + 1) = 2.0;
            jordan(i + 1, i) = -2.0;
            halves(i, i) = halves(i + 1, i + 1) = 0.5;
        }
        for (const auto& r : {full, schur}) {
            EXPECT_LT(difference(r.a * r.x, r.x * jordan), 100.0);
            EXPECT_LT(difference(adjoint(r.y) * r.x, halves), 100.0);
        }
        // The real Schur form is triangular apart from the two by two blocks, so one subdiagonal
        // is allowed. Within each block the diagonal elements agree and the lower element is
        // positive.
        EXPECT_LT(difference(upper_part(schur.a, -1), schur.a), 100.0);
        for (const Integer i : {2, 4}) {
            EXPECT_NEAR(schur.a(i, i), schur.a(i + 1, i + 1), 1e-13);
            EXPECT_GT(schur.a(i + 1, i), 0.0);
        }
        EXPECT_LT(difference(schur.w * schur.a * adjoint(schur.w), full.a), 100.0);
    }
}

TEST(RealPairs, CoupleNeighbours)
{
    // The pair is counted from one, so it couples rows 2 and 3 with the value e[1] = 3, which
    // gives the eigenvalues 2 + 3i and 2 - 3i.
    const Integer n = 4, pair = 2;
    const double eig[] = {5.0, 2.0, 2.0, -1.0}, e[] = {0.0, 3.0, 0.0}, range[] = {0.0, 1.0};
    Matrix<double> expected(n, n);
    for (Integer i = 0; i < n; ++i) expected(i, i) = eig[i];
    expected(1, 2) = 3.0;
    expected(2, 1) = -3.0;

    // With last = 0 the range from 1 to 0 is empty: the matrix must equal the expected one exactly
    // and the vectors keep a smallest singular value of 1. With last = 4, rows 2 to 4 are
    // transformed and the value becomes 1 / 50 = 0.02.
    for (const Integer last : {0, 4}) {
        Integer seed[4] = {1, 2, 3, 5};
        Matrix<double> a(n, n), x(n, n), y(n, n), p(n, n), q(n, n), w(n, n);
        std::vector<double> sv(n);
        y90rjc(n, last == 0 ? 1 : 2, last, 2, 50.0, range, eig, e, 1, &pair, a.data(), n, x.data(), n, y.data(), n,
               seed, sv.data(), p.data(), n, q.data(), n, w.data(), n);
        EXPECT_TRUE(last != 0 || difference(a, expected) == 0.0);
        EXPECT_LT(difference(a * x, x * expected), 100.0);
        // Here y is the inverse of x itself, not its adjoint as in the block tests above.
        EXPECT_LT(difference(x * y, unit_matrix<double>(n)), 500.0);
        EXPECT_NEAR(singular_values(x).front(), last == 0 ? 1.0 : 0.02, 1e-14);
    }
}

}  // namespace
