// The symmetric eigenproblem by the kernels for tridiagonal matrices, in both storage orders.
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/symmetric_problems.hpp"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

// Solves symmetric eigenproblems with f02faf, which takes its array by rows, and with f02faf_f,
// which takes it by columns, and compares the results with the same bounds. solve() gives either
// one a fresh workspace and returns its outcome, 0 for success. triangle_of() spoils the triangle
// that must not be read, so a wrong access shows up in the results. Separate tests cover scaling
// near the ends of the number range and the refusal of bad input.
Integer solve(bool worker, const char* job, const char* uplo, Integer n, double* a, double* w, Integer lwork)
{
    // One element is kept even for lwork = 0, while the callee still receives the true lwork and
    // can refuse it.
    std::vector<double> work(std::max<Integer>(lwork, 1));
    Integer outcome = 1;
    if (worker) f02faf_f(job, uplo, n, a, std::max<Integer>(n, 1), w, work.data(), lwork, &outcome, 1, 1);
    else f02faf(job, uplo, n, a, std::max<Integer>(n, 1), w, work.data(), lwork, &outcome);
    return outcome;
}

// Keeps one triangle of the array.
Matrix<double> triangle_of(Matrix<double> a, bool upper)
{
    // The diagonal stays and the other triangle becomes NaN: with upper true, element (2,0) is
    // lost and (0,2) is kept.
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < a.rows; ++j)
            if (i != j && (j > i) != upper) a(i, j) = NAN;
    return a;
}

}  // namespace

TEST(TridiagonalKernelsDriver, SolvesEitherTriangleInEitherOrder)
{
    for (const bool worker : {false, true})
        for (const bool upper : {false, true})
            for (const Kind kind : all_kinds)
                for (const Integer n : {1, 2, 9, 130}) {
                    SCOPED_TRACE(std::to_string(worker) + std::to_string(upper) + " kind " + std::to_string(int(kind)) +
                                 ", n = " + std::to_string(n));
                    const auto a = symmetrised(test_matrix<double>(kind, n, n));
                    // The upper triangle of the column-major array is the lower one of its rows.
                    auto v = triangle_of(a, upper != worker), destroyed = v;
                    // The first call replaces v by the eigenvectors, so the run for eigenvalues
                    // alone starts from the copy in destroyed.
                    std::vector<double> w(n), values_only(n);
                    const char* const uplo = upper ? "Upper" : "l";

                    ASSERT_EQ(solve(worker, "V", uplo, n, v.data(), w.data(), 34 * n), 0);
                    // The worker leaves each vector in a column of column-major storage, which is
                    // a row of v; transposing puts both variants into the same form.
                    if (worker) v = adjoint(v);
                    EXPECT_TRUE(std::is_sorted(w.begin(), w.end()));
                    EXPECT_LE(eigenvector_error(a, v, w), 30.0);
                    EXPECT_LE(lack_of_orthogonality(v), 30.0);
                    // A vector is determined only up to its sign. The sign expected here makes the
                    // element of largest magnitude positive.
                    for (Integer j = 0; j < n; ++j) {
                        double largest = 0.0;
                        for (Integer i = 0; i < n; ++i)
                            if (std::fabs(v(i, j)) > std::fabs(largest)) largest = v(i, j);
                        EXPECT_GT(largest, 0.0);
                    }

                    // 3 * n is a sufficient workspace; for order 3 the failure test shows that 8
                    // elements are refused.
                    ASSERT_EQ(solve(worker, "n", uplo, n, destroyed.data(), values_only.data(), 3 * n), 0);
                    EXPECT_LE(distance(values_only, w), 30.0);
                }
}

TEST(TridiagonalKernelsDriver, ScalesExactly)
{
    // Equality is exact here, so scaling and undoing it must not round. 1e-310 is a subnormal
    // number, and 4 * 1e307 is still below the largest double.
    for (const double size : {1e-310, 1e-200, 0.25, 1.0, 1e200, 1e307}) {
        SCOPED_TRACE(size);
        std::vector<double> a = {2.0 * size, 0.0, 0.0, 0.0, size, 0.0, 0.0, 0.0, 4.0 * size}, w(3);
        ASSERT_EQ(solve(false, "N", "L", 3, a.data(), w.data(), 9), 0);
        EXPECT_EQ(w, (std::vector{size, 2.0 * size, 4.0 * size}));
    }
}

TEST(TridiagonalKernelsDriver, FindsTheScale)
{
    // The norm should land between 1 and rmax by a power of two: 4 * 0.25 = 1 and 0.3 * 4 = 1.2.
    // Norms already in the range, zero and NaN keep the scale 1, and extreme ones, infinity
    // included, stop at 2^1021 or 2^-1021.
    const struct {
        double norm, rmax, scale;
    } cases[] = {{4.0, 2.0, 0.25},
                 {0.3, 2.0, 4.0},
                 {1.5, 2.0, 1.0},
                 {0.0, 2.0, 1.0},
                 {1.0, 2.0, 1.0},
                 {0.5, 2.0, 4.0},
                 {1e-320, 2.0, 0x1p1021},
                 {1e300, 1e-300, 0x1p-1021},
                 {INFINITY, 2.0, 0x1p-1021},
                 {NAN, 2.0, 1.0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.norm);
        double scale;
        Boolean scaled;
        f02eaz(c.norm, 1.0, c.rmax, &scale, &scaled);
        EXPECT_EQ(scale, c.scale);
        EXPECT_EQ(scaled != 0, c.scale != 1.0);
    }
}

TEST(TridiagonalKernelsDriver, ReportsFailures)
{
    // Order 0 still needs a workspace of one element.
    std::vector<double> a(9), w(3);
    EXPECT_EQ(solve(false, "V", "U", 0, a.data(), w.data(), 1), 0);
    EXPECT_EQ(solve(false, "V", "U", 0, a.data(), w.data(), 0), 1);
    EXPECT_EQ(solve(false, "V", "U", 3, a.data(), w.data(), 8), 1);
    EXPECT_EQ(solve(true, "X", "Q", 3, a.data(), w.data(), 9), 1);

    // With ifail = -1 the report goes to standard output and the call returns. Both bad letters
    // must be counted, so checking cannot stop at the first.
    testing::internal::CaptureStdout();
    Integer ifail = -1;
    f02faf_f("X", "Q", 3, a.data(), 3, w.data(), a.data(), 9, &ifail, 1, 1);
    std::string report = testing::internal::GetCapturedStdout();
    EXPECT_EQ(ifail, 1);
    for (const char* text : {"JOB", "UPLO", " ** The input parameters contained  2 error(s)"})
        EXPECT_NE(report.find(text), std::string::npos) << report;

    // The NaN in row 1, column 0 lies in the lower triangle that is read.
    std::vector<double> infinite = {1.0, NAN, 1.0, NAN, 2.0, 1.0, 1.0, 1.0, 3.0};
    EXPECT_EQ(solve(false, "V", "L", 3, infinite.data(), w.data(), 9), 2);
}
