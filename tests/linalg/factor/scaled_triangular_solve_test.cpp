// Triangular systems with solutions beyond the range.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "xel/internal/f07.h"

using namespace xel::test;

namespace {

// A variable template holds the real kernel by default, and its specialisation the complex one.
// Both take their arguments in the same order.
template <class T>
constexpr auto solve = f07tgz;
template <>
constexpr auto solve<Complex> = f07tuz;

// The size of the elements beside the diagonal, of one element on it, and of the right-hand side.
struct Sizes {
    const char* what;
    double beside, pivot, b;
    bool scaled;  // the solution doesn't fit
};
constexpr Sizes all_sizes[] = {
    {"well-conditioned", 0.1, 1.0, 1.0, false},
    {"vanishing pivot", 1.0, 1e-305, 1.0, true},
    {"large elements", 1e307, 1e307, 1.0, false},
    {"large right-hand side", 1.0, 1.0, 1e307, true},
    {"large elements and a small pivot", 1e307, 1e-200, 1e100, true},
};

// Solves A x = scale b, where A may also be transposed, and checks x by its residual. A second
// call with the column sums of the first must give the same x.
template <class T>
void check_systems(const char* uplo, const char* trans, const char* diag)
{
    SCOPED_TRACE(std::string(uplo) + trans + diag);
    constexpr Integer n = 20;
    const bool upper = *uplo == 'U', unit = *diag == 'U';
    for (const Sizes& sizes : all_sizes) {
        SCOPED_TRACE(sizes.what);
        // With ones on the diagonal, not even a scale could hold the solution.
        if (unit && sizes.beside > 1.0) continue;
        Matrix<T> a = random_matrix<T>(n, n), b = random_matrix<T>(n, 1, 2);
        Matrix<T> scaled(n, n);  // what the test computes with
        // A power of two, so scaling by it is exact. For elements of 1e307 it is 2^-1019, which
        // brings them near 1 and lets the test multiply without overflow.
        const double down = std::ldexp(1.0, -std::ilogb(std::max(sizes.beside, 1.0)));
        for (Integer i = 0; i < n; ++i) {
            b(i, 0) = b(i, 0) * sizes.b;
            for (Integer j = 0; j < n; ++j) {
                a(i, j) = a(i, j) * (i == j ? 0.0 : sizes.beside);
                // Just the triangle named by uplo is copied. The other one in a keeps its random
                // numbers, which the solver must not use.
                if (upper ? i < j : i > j) scaled(i, j) = a(i, j) * down;
            }
            // The diagonal is ten times the size of its neighbours except in the middle, where the
            // pivot decides how large the solution grows. With 1e-200 and a right-hand side of
            // 1e100 it reaches about 1e300, and products with elements of 1e307 overflow.
            a(i, i) = number<T>(i == n / 2 ? sizes.pivot : 10.0 * sizes.beside);
            // With a unit diagonal the solver has to ignore what is stored there, so the test's
            // own matrix gets ones while a keeps its numbers.
            scaled(i, i) = (unit ? number<T>(1.0) : a(i, i)) * down;
        }
        // The adjoint followed by conjugation of each element is the plain transpose, which
        // differs from the adjoint for complex numbers.
        if (*trans == 'T') scaled = adjoint(scaled);
        if (*trans == 'T')
            for (T& x : scaled.elements) x = adjoint(x);
        if (*trans == 'C') scaled = adjoint(scaled);

        Matrix<T> x = b;
        // The call with "N" has to fill these in, and the one with "Y" relies on them. Starting
        // from -1, which no sum of sizes can be, shows whether they were written.
        std::vector<double> sums(n, -1.0);
        double scale = -1.0;
        Integer info = 7;
        solve<T>(uplo, trans, diag, "N", n, a.data(), n, x.data(), &scale, sums.data(), &info);
        EXPECT_EQ(info, 0);
        EXPECT_GT(scale, 0.0);
        EXPECT_LE(scale, 1.0);
        // A unit diagonal replaces the pivot, so the table's answer holds just for a stored one.
        if (!unit) {
            EXPECT_EQ(scale < 1.0, sizes.scaled);
        }

        Matrix<T> right = b;
        // Both sides of the equation carry the factor down, the matrix through scaled and the
        // right-hand side here.
        for (T& y : right.elements) y = y * scale * down;
        EXPECT_LE(residual(scaled, x, right), 30.0);

        // The sums come back as they were found, and serve again.
        const std::vector<double> found = sums;
        Matrix<T> again = b;
        solve<T>(uplo, trans, diag, "Y", n, a.data(), n, again.data(), &scale, sums.data(), &info);
        EXPECT_EQ(difference(again, x), 0.0);
        for (Integer j = 0; j < n; ++j) EXPECT_DOUBLE_EQ(sums[j], found[j]);
    }
}

}  // namespace

TEST(ScaledTriangularSolve, KeepsTheSolutionInRange)
{
    for (const char* uplo : {"Upper", "lower"})
        for (const char* trans : {"N", "T", "C"})
            for (const char* diag : {"N", "U"}) {
                check_systems<double>(uplo, trans, diag);
                check_systems<Complex>(uplo, trans, diag);
            }
}

// Each element is within the range, and so is the one before last; the next one isn't.
TEST(ScaledTriangularSolve, SeesGrowthThatComesLate)
{
    // By rows, an upper triangle with ones on the diagonal. Solved from the bottom, x[2] = 1, x[1]
    // is about -1e280 and x[0] about 1e560; the transposed system grows the same way from the top.
    const double a[] = {1, 1e280, 1e280, 0, 1, 1e280, 0, 0, 1};
    Complex z[9];
    for (int k = 0; k < 9; ++k) z[k] = {a[k], 0.0};
    for (const char* trans : {"N", "T"}) {
        const bool plain = *trans == 'N';
        double x[] = {1, 1, 1}, scale, sums[3];
        Complex y[] = {{1, 0}, {1, 0}, {1, 0}};
        Integer info;
        // The largest element of the solution is 1e560.
        const int last = plain ? 0 : 2;
        f07tgz("U", trans, "N", "N", 3, a, 3, x, &scale, sums, &info);
        EXPECT_EQ(info, 0);
        EXPECT_TRUE(std::isfinite(x[last]) && x[last] > 0.0) << x[last];
        EXPECT_LT(scale, 1e-250);
        // The ratio of the two large elements survives the scaling: x[1] is -1e-280 times the last
        // one.
        EXPECT_LE(std::fabs(x[1] + x[last] * 1e-280), 1e-295 * x[last]);
        f07tuz("U", trans, "N", "N", 3, z, 3, y, &scale, sums, &info);
        EXPECT_TRUE(std::isfinite(y[last].re) && y[last].re > 0.0) << y[last].re;
        EXPECT_LT(scale, 1e-250);
    }
}

TEST(ScaledTriangularSolve, FindsANullVectorOfASingularMatrix)
{
    // The zero in the middle of the diagonal makes the matrix singular. The solver then answers
    // scale = 0 and a solution of A x = 0: x[2] = 0, x[1] = 1 and x[0] = -3 / 2.
    const double a[] = {2, 3, 5, 0, 0, 7, 0, 0, 4};
    double x[] = {1, 1, 1}, scale, sums[3];
    Integer info;
    f07tgz("U", "N", "N", "N", 3, a, 3, x, &scale, sums, &info);
    EXPECT_EQ(info, 0);
    EXPECT_EQ(scale, 0.0);
    EXPECT_EQ(x[2], 0.0);
    EXPECT_EQ(2 * x[0] + 3 * x[1], 0.0);
    EXPECT_EQ(x[1], 1.0);

    // A NaN on the diagonal is neither zero nor small, and must reach the whole solution instead
    // of being scaled away.
    double with_nan[] = {1, 2, 0, NAN}, y[] = {1, 1};
    f07tgz("U", "N", "N", "N", 2, with_nan, 2, y, &scale, sums, &info);
    EXPECT_TRUE(std::isnan(y[0]) && std::isnan(y[1]));
}

TEST(ScaledTriangularSolve, RefusesIllegalArguments)
{
    double a[4]{}, x[2]{}, scale, sums[2];
    // As elsewhere, the number is the position of the argument: the fourth must be "Y" or "N", and
    // the seventh, the stride, must not be less than the order 2.
    expect_info("F07TGZ/DLATRS", 4, [&](Integer* i) { f07tgz("U", "N", "N", "x", 2, a, 2, x, &scale, sums, i); });
    expect_info("F07TGZ/DLATRS", 7, [&](Integer* i) { f07tgz("U", "N", "N", "Y", 2, a, 1, x, &scale, sums, i); });
}
