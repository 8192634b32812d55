// The QZ method: A x = lambda B x with general real matrices.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "support/schur_problems.hpp"
#include "xel/f02.h"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

using Real = Matrix<double>;

// Holds what one call of the solver gave back. Eigenvalue k is the quotient alpha[k] / beta[k],
// and column k of v is its vector. A complex pair at k and k + 1 shares two columns: the first has
// the real parts, the second the imaginary parts.
struct Solution {
    std::vector<Complex> alpha;
    std::vector<double> beta;
    Real v;
    std::vector<Integer> sweeps;
    ErrorRecord fail;

    // Divides without looking at beta, so a zero there gives infinities or NaN. Tests that expect
    // such eigenvalues look at alpha and beta themselves, or drop the entries with a comparison
    // that NaN fails.
    std::vector<Complex> eigenvalues() const
    {
        std::vector<Complex> lambda;
        for (std::size_t k = 0; k < beta.size(); ++k) lambda.push_back({alpha[k].re / beta[k], alpha[k].im / beta[k]});
        return lambda;
    }
};

// Through arrays with some room between their rows.
Solution solve(const Real& a, const Real& b, bool vectors = true, double tolerance = 0.0)
{
    const Integer n = a.rows;
    // The routine works in these copies, so a and b stay intact for the residuals. A vector of
    // length one has no element -7, nor can a count be -7, so places left unwritten stand out.
    StoredMatrix<double> sa = stored(Order::by_rows, a), sb = stored(Order::by_rows, b), sv(Order::by_rows, n, n, -7.0);
    Solution s{std::vector<Complex>(n), std::vector<double>(n), Real(n, n), std::vector<Integer>(n, -7), {}};
    // Without vectors the routine gets a null pointer and a stride of zero and has to accept both.
    // s.v then keeps the contents it was made with.
    f02bjc(n, sa.data(), sa.stride(), sb.data(), sb.stride(), tolerance, s.alpha.data(), s.beta.data(), vectors,
           vectors ? sv.data() : nullptr, vectors ? sv.stride() : 0, s.sweeps.data(), &s.fail);
    if (vectors) s.v = plain(sv, n, n);
    return s;
}

Real scaled(Real a, double factor)
{
    for (double& x : a.elements) x *= factor;
    return a;
}

// (beta A - alpha B) x in units of n times the precision and of the norms of both terms, for the worst vector. Checks
// the form of pairs and vectors on the way.
double worst_residual(Real a, Real b, const Solution& s)
{
    const Integer n = a.rows;
    // A zero matrix has norm 0. Dividing by 1 instead leaves it zero and keeps NaN out of the
    // residual.
    const auto unit = [](double norm) { return norm == 0.0 ? 1.0 : norm; };
    const double norm_a = unit(frobenius_norm(a)), norm_b = unit(frobenius_norm(b));
    // Divided, since the reciprocals may be out of range.
    for (double& x : a.elements) x /= norm_a;
    for (double& x : b.elements) x /= norm_b;

    double worst = 0.0;
    for (Integer j = 0; j < n; ++j) {
        const bool pair = s.alpha[j].im != 0.0;
        EXPECT_GE(s.beta[j], 0.0);
        // With A = norm_a A' and B = norm_b B', the pair that belongs to A' and B' is alpha /
        // norm_a and beta / norm_b. The quotient alone would not do, as beta may be zero.
        Complex alpha{s.alpha[j].re / norm_a, s.alpha[j].im / norm_a};
        // The pair is brought to length one, since only its direction matters: (3, 4) and (0.6,
        // 0.8) are the same eigenvalue. An indeterminate pair (0, 0) is divided by 1 and gives a
        // residual of zero for whatever vector comes with it.
        const double beta = s.beta[j] / norm_b, both = unit(std::hypot(size(alpha), beta));
        alpha = {alpha.re / both, alpha.im / both};

        double length = 0.0, largest = 0.0, residual = 0.0;
        // Reads column j + 1 only for a pair, so a real eigenvalue in the last column stays inside
        // the matrix.
        const auto x = [&](Integer i) { return Complex{s.v(i, j), pair ? s.v(i, j + 1) : 0.0}; };
        for (Integer i = 0; i < n; ++i) {
            Complex sum{};
            for (Integer k = 0; k < n; ++k) sum += (Complex{beta / both * a(i, k), 0.0} - alpha * b(i, k)) * x(k);
            // The norm is gathered by hypot, which does not square its arguments into overflow or
            // underflow.
            residual = std::hypot(residual, size(sum));
            length = std::hypot(length, size(x(i)));
            largest = std::max(largest, size(x(i)));
        }
        EXPECT_NEAR(length, 1.0, 1e-13 * n);
        if (!(residual <= worst)) worst = residual;
        if (!pair) continue;
        EXPECT_GT(s.alpha[j].im, 0.0);
        bool positive = false;
        // A complex vector is fixed only up to a factor of modulus one. The form asked for makes
        // an element of largest modulus real and positive. Its imaginary part must be exactly
        // zero, while the modulus may differ from the largest by rounding, as two elements can
        // tie.
        for (Integer i = 0; i < n; ++i) positive = positive || (x(i).im == 0.0 && x(i).re >= largest * (1.0 - 1e-13));
        EXPECT_TRUE(positive) << "column " << j;
        // Steps to the second member of the pair, which has no columns of its own, and the loop
        // then steps past it. A pair at j = 2 uses columns 2 and 3, and the next round starts at
        // 4.
        ++j;
        EXPECT_EQ(s.alpha[j], xel::conjugate(s.alpha[j - 1]));
        EXPECT_EQ(s.beta[j], s.beta[j - 1]);
    }
    return worst / (n * xel::precision);
}

// Every third column depends on the two before.
Real singular_matrix(Integer n)
{
    // For n = 10 the columns 2, 5 and 8 are sums, so the rank is at most 7 and infinite
    // eigenvalues appear. Orders 1 and 2 have no third column, and there the random matrix is
    // returned as it is.
    Real b = random_matrix<double>(n, n, 3);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 2; j < n; j += 3) b(i, j) = b(i, j - 1) + b(i, j - 2);
    return b;
}

}  // namespace

TEST(GeneralisedEigenproblem, HasSmallResidualsForEveryKindOfPencil)
{
    for (const Integer n : {1, 2, 3, 4, 10, 35, 67, 200})
        for (const Kind kind : all_kinds) {
            const Real a = test_matrix<double>(kind, n, n);
            for (const Kind other : all_kinds) {
                // At order 200 a kind is paired only with itself, which leaves one such solve for
                // each kind instead of one for each pair of kinds.
                if (n == 200 && other != kind) continue;
                SCOPED_TRACE(testing::Message() << "kinds " << int(kind) << ", " << int(other) << ", order " << n);
                // Not the same matrix twice.
                const Real b = adjoint(test_matrix<double>(other, n, n));
                const Solution s = solve(a, b);
                ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
                EXPECT_LE(worst_residual(a, b, s), 30.0);
            }
            SCOPED_TRACE(testing::Message() << "kind " << int(kind) << ", singular B, order " << n);
            const Real b = singular_matrix(n);
            const Solution s = solve(a, b);
            ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
            EXPECT_LE(worst_residual(a, b, s), 30.0);
        }
}

// Displacements beside rotations, or pascals beside micrometres.
TEST(GeneralisedEigenproblem, KeepsItsDigitsWhenUnitsDiffer)
{
    constexpr Integer n = 12;
    const Real a = random_matrix<double>(n, n, 5), b = random_matrix<double>(n, n, 6);
    const std::vector<Complex> expected = solve(a, b).eigenvalues();
    Real unlike_a = a, unlike_b = b;
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) {
            // The factor is a row part times a column part, from 2^-45 (i = 0, j = 3) to 2^60 (i =
            // 2, j = 0). Applied to both matrices it turns A x = lambda B x into D A E y = lambda
            // D B E y with x = E y, so the eigenvalues stay. Powers of two add no rounding errors.
            const double unit = std::ldexp(1.0, i % 3 * 30 - j % 4 * 15);
            unlike_a(i, j) *= unit;
            unlike_b(i, j) *= unit;
        }
    const Solution s = solve(unlike_a, unlike_b);
    ASSERT_EQ(s.fail.code, XE_NOERROR) << s.fail.message;
    for (const Complex lambda : s.eigenvalues()) {
        double nearest = INFINITY;
        // Distances are relative to each expected eigenvalue, so that small ones must be as
        // accurate as large ones.
        for (const Complex other : expected) nearest = std::min(nearest, size(lambda - other) / size(other));
        EXPECT_LE(nearest, 1e-12);
    }
    // Each equation is fulfilled in its own unit.
    for (Integer k = 0; k < n; ++k)
        for (Integer i = 0; i < n && s.alpha[k].im == 0.0; ++i) {
            // Only real vectors are checked, as a complex one would need two columns. The
            // yardstick is the sum of the absolute terms of this row. A norm of the whole matrix
            // would be ruled by the rows with factor 2^60 and hide errors in the others.
            double sum = 0.0, terms = 0.0;
            for (Integer j = 0; j < n; ++j) {
                const double in_a = s.beta[k] * unlike_a(i, j) * s.v(j, k);
                const double in_b = s.alpha[k].re * unlike_b(i, j) * s.v(j, k);
                sum += in_a - in_b;
                terms += std::fabs(in_a) + std::fabs(in_b);
            }
            EXPECT_LE(std::fabs(sum), 1e-12 * terms);
        }
}

TEST(GeneralisedEigenproblem, FindsKnownEigenvalues)
{
    // Linear finite elements for -u'' = lambda u.
    const Integer n = 80;
    Real a(n, n), b(n, n);
    std::vector<Complex> expected;
    for (Integer i = 0; i < n; ++i) {
        // The bounds cut the three diagonals off at the first and last row. Common factors of the
        // two matrices are left out, which scales the eigenvalues alone.
        for (Integer j = std::max(i - 1, 0); j < std::min(i + 2, n); ++j) {
            a(i, j) = i == j ? 2.0 : -1.0;
            b(i, j) = i == j ? 4.0 : 1.0;
        }
        // With c = cos(k pi / (n + 1)), k = i + 1, the matrices have the eigenvalues 2 - 2c and 4
        // + 2c for the same vector, and the quotient is (1 - c) / (2 + c).
        const double c = std::cos((i + 1) * xel::pi / (n + 1));
        expected.push_back({(1.0 - c) / (2.0 + c), 0.0});
    }
    EXPECT_LE(eigenvalue_distance(solve(a, b).eigenvalues(), expected), 1e-13);
    EXPECT_LE(eigenvalue_distance(solve(a, b, false).eigenvalues(), expected), 1e-13);
}

TEST(GeneralisedEigenproblem, SolvesThePencilOfMolerAndStewart)
{
    // Each of (1 +- sqrt(3) i) / 2 and infinity is a defective double eigenvalue, so that half of the digits are lost.
    Real a(6, 6), b(6, 6);
    a.elements = {50, -60, 50, -27, 6, 6, 38, -28, 27, -17, 5,  5, 27, -17, 27, -17, 5, 5,
                  27, -28, 38, -17, 5, 5, 27, -28, 27, -17, 16, 5, 27, -28, 27, -17, 5, 16};
    b.elements = {16, 5, 5, 5,  -6, 5, 5, 16, 5, 5, -6, 5,  5, 5, 16, 5, -6, 5,
                  5,  5, 5, 16, -6, 5, 5, 5,  5, 5, -6, 16, 6, 6, 6,  6, -5, 6};
    const Solution s = solve(a, b);
    ASSERT_EQ(s.fail.code, XE_NOERROR);
    EXPECT_LE(worst_residual(a, b, s), 30.0);
    std::vector<Complex> finite;
    // The double infinity may come out as a huge number, an infinity or NaN, and all of these fail
    // the comparison. Four finite values should be left.
    for (const Complex w : s.eigenvalues())
        if (size(w) < 1e6) finite.push_back(w);
    const Complex root{0.5, std::sqrt(0.75)};
    EXPECT_LE(eigenvalue_distance(finite, {root, root, xel::conjugate(root), xel::conjugate(root)}), 1e-6);
}

TEST(GeneralisedEigenproblem, TellsInfiniteAndIndeterminateEigenvalues)
{
    const Integer n = 5;
    Real shift(n, n);
    // Ones above the diagonal only: a power of this matrix is zero, so its eigenvalues are all 0
    // and those of the pencil are all infinite.
    for (Integer i = 0; i + 1 < n; ++i) shift(i, i + 1) = 1.0;
    const Solution infinite = solve(unit_matrix<double>(n), shift);
    EXPECT_EQ(infinite.fail.code, XE_NOERROR);
    // Compared exactly: beta must be a true zero, since a tiny remainder would pass for a large
    // finite eigenvalue.
    EXPECT_EQ(infinite.beta, std::vector<double>(n, 0.0));
    for (const Complex alpha : infinite.alpha) EXPECT_NEAR(std::fabs(alpha.re), 1.0, 1e-15);

    // Both matrices map the same vector to zero. Matrices of order 2 have no room for the stages' own numbers.
    const struct {
        std::vector<double> a, b;
    } cases[] = {{{1, 0, 2, 0}, {3, 0, 4, 0}},
                 {{0, 0, 1, 0}, {0, 0, 0, 0}},
                 {{0, 0, 0, 0}, {0, 0, 0, 0}},
                 {{1, 1, 1, 1}, {1, 1, 1, 1}}};
    for (const auto& c : cases) {
        Real a(2, 2), b(2, 2);
        a.elements = c.a;
        b.elements = c.b;
        const Solution s = solve(a, b);
        EXPECT_EQ(s.fail.code, XE_NOERROR);
        EXPECT_LE(worst_residual(a, b, s), 30.0);
        // One of the two pairs must vanish in both parts, which stands for 0 / 0. The minimum is
        // taken because its place among the two is left open.
        EXPECT_LE(std::min(size(s.alpha[0]) + s.beta[0], size(s.alpha[1]) + s.beta[1]), 1e-15);
    }
}

TEST(GeneralisedEigenproblem, FindsAFullSetForARepeatedEigenvalue)
{
    // The graph of a star has the eigenvalue 0, or infinity, n - 2 times.
    for (const Integer n : {4, 5, 12}) {
        SCOPED_TRACE(n);
        Real star(n, n);
        for (Integer i = 1; i < n; ++i) star(0, i) = star(i, 0) = 1.0;
        const Real unit = unit_matrix<double>(n);
        // A repeated eigenvalue must bring as many independent vectors as it has copies. Small
        // residuals would not show a lack, since the same vector returned twice has them too. With
        // the star as B the repeated eigenvalue is infinite, otherwise it is 0.
        for (const Solution& s : {solve(unit, star), solve(star, unit)}) EXPECT_GE(independence(s.v), 1e-3);
    }

    // A chain of springs whose ends have no mass.
    Real springs(3, 3), masses(3, 3);
    springs.elements = {6, -1, 0, -1, 5, -4, 0, -4, 9};
    // Only the middle has mass, so two eigenvalues are infinite. The ends follow it with x0 = x1 /
    // 6 and x2 = 4 x1 / 9, which leaves (5 - 1/6 - 16/9) / 3 = 55/54 as the finite one.
    masses(1, 1) = 3.0;
    EXPECT_GE(independence(solve(springs, masses).v), 0.1);

    // On the way a vector grows so much that it is scaled down to where its elements are as small as rounding errors.
    Real b(5, 5);
    b(0, 1) = b(1, 2) = b(3, 0) = 1e150;
    b(4, 3) = b(4, 4) = 1e100;
    b(2, 1) = 1.0;
    const Real unit = unit_matrix<double>(5);
    EXPECT_LE(worst_residual(unit, b, solve(unit, b)), 30.0);
}

TEST(GeneralisedEigenproblem, TellsSmallElementsFromRoundingErrors)
{
    // The second vector of this triangle is (1, 1e-10).
    Real a(3, 3);
    // For the eigenvalue 1e-30 the first row reads 1e-20 y = 1e-30 x, hence y = 1e-10 x. Both
    // numbers are far below the precision times the norm, which is 1, yet they must not be taken
    // for zero.
    a.elements = {0, 1e-20, 0, 0, 1e-30, 0, 0, 0, 1};
    const Solution s = solve(a, unit_matrix<double>(3));
    EXPECT_NEAR(s.v(1, 1) / s.v(0, 1) * 1e10, 1.0, 1e-14);

    // A slow decay feeds a fast one: x = lambda A x has the vector (1, 0, -1) for the slow one.
    a.elements = {-1e-14, 0, 0, 1e-14, -100, 0, 0, 100, 0};
    const Solution decay = solve(unit_matrix<double>(3), a);
    for (Integer k = 0; k < 3; ++k) {
        // The eigenvalues are about -1e14 for the slow decay and -0.01 for the fast one. Apart
        // from the slow one, the vectors have a first element of zero, because nothing feeds the
        // first quantity.
        const bool is_slow = decay.alpha[k].re / decay.beta[k] < -1e10;
        EXPECT_NEAR(decay.v(0, k), is_slow ? -decay.v(2, k) : 0.0, 1e-14);
    }
}

TEST(GeneralisedEigenproblem, KeepsVectorsOfCloseEigenvaluesFinite)
{
    // The elements of the vectors differ by factors of up to 1e8 in each of 60 rows.
    const Integer n = 60;
    Real a(n, n);
    for (Integer i = 0; i < n; ++i) {
        // For eigenvalue k, back substitution gives x(i) = x(i + 1) / ((k - i) 1e-8). Over the 59
        // steps of the last vector this grows to 1e472 / 59!, about 1e392, which is beyond the
        // range of a double unless the vector is scaled down on the way.
        a(i, i) = 1.0 + i * 1e-8;
        if (i + 1 < n) a(i, i + 1) = 1.0;
    }
    const Real b = unit_matrix<double>(n);
    const Solution s = solve(a, b);
    EXPECT_EQ(s.fail.code, XE_NOERROR);
    EXPECT_LE(worst_residual(a, b, s), 30.0);
}

TEST(GeneralisedEigenproblem, KeepsItsAccuracyAtTheEndsOfTheRange)
{
    const Integer n = 12;
    const Real a = random_matrix<double>(n, n, 1), b = random_matrix<double>(n, n, 2);
    const std::vector<Complex> expected = solve(a, b).eigenvalues();
    const struct {
        // Powers of two change only the exponents, except where an element becomes subnormal.
        // Squares of elements near 2^1018 or 2^-1010 are out of range, and so are plain sums of
        // squares.
        double a, b;
    } factors[] = {
        {0x1p-1000, 0x1p-1000}, {0x1p1018, 0x1p1018}, {0x1p-1010, 0x1p-300}, {0x1p1000, 0x1p300}, {0x1p-30, 0x1p30}};
    for (const auto& f : factors) {
        SCOPED_TRACE(testing::Message() << f.a << ", " << f.b);
        const Real sa = scaled(a, f.a), sb = scaled(b, f.b);
        const Solution s = solve(sa, sb);
        ASSERT_EQ(s.fail.code, XE_NOERROR);
        EXPECT_LE(worst_residual(sa, sb, s), 30.0);
        std::vector<Complex> found = s.eigenvalues();
        // The scaled pencil has eigenvalues f.a / f.b times the original ones. For 2^-1010 and
        // 2^-300 that is 2^-710: the division leads to 2^300 and the product back to 1, both
        // within range.
        for (Complex& w : found) w = {w.re / f.a * f.b, w.im / f.a * f.b};
        EXPECT_LE(eigenvalue_distance(found, expected), 1e-12);
    }
}

TEST(GeneralisedEigenproblem, ConvergesForOrdinaryPencils)
{
    Integer sweeps = 0;
    for (unsigned seed = 0; seed < 1000; ++seed) {
        const Solution s =
            solve(random_matrix<double>(12, 12, 2 * seed), random_matrix<double>(12, 12, 2 * seed + 1), false);
        ASSERT_EQ(s.fail.code, XE_NOERROR) << seed;
        for (const Integer k : s.sweeps) sweeps += k;
        // What is left once all other eigenvalues are split off needs no sweep. Since solve fills
        // the counts with -7, the zero must have been written.
        EXPECT_EQ(s.sweeps[0], 0);
    }
    // On average 25 sweeps for a pencil of order 12, or about two for an eigenvalue.
    EXPECT_LE(sweeps, 25 * 1000);
}

TEST(GeneralisedEigenproblem, ReturnsWhatWasFoundBeforeAFailure)
{
    // Nothing but zero is negligible, which a random matrix hardly ever reaches. The last five rows are done from the
    // start.
    const Integer n = 40;
    Real a = random_matrix<double>(n, n);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j)
            if (i >= n - 5 || j >= n - 5) a(i, j) = i == j ? i : 0.0;
    const Solution s = solve(a, unit_matrix<double>(n), true, std::numeric_limits<double>::denorm_min());
    ASSERT_EQ(s.fail.code, XE_ITERATIONS_QZ);
    // errnum counts from one and tells how far the work had come from the bottom. Rows above n - 5
    // were split off already, so it cannot be larger than that.
    EXPECT_GT(s.fail.errnum, 2);
    EXPECT_LE(s.fail.errnum, n - 5);
    EXPECT_TRUE(s.fail.says(("i = " + std::to_string(s.fail.errnum)).c_str())) << s.fail.message;
    // The entries behind the failure are valid results. The block is diagonal with B = I, so they
    // must be exact and in their old places.
    for (Integer k = n - 5; k < n; ++k) EXPECT_EQ(s.eigenvalues()[k], (Complex{double(k), 0.0}));

    for (const double bad : {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()})
        for (const Integer order : {1, 2, 20}) {
            Real broken = unit_matrix<double>(order);
            // At order 1 this is the only element, otherwise the upper right corner, which a scan
            // of the diagonal alone would miss. No eigenvalue is found, so errnum is the full
            // order and the results are NaN rather than stale numbers.
            broken(0, order - 1) = bad;
            for (const Solution& t :
                 {solve(broken, unit_matrix<double>(order)), solve(unit_matrix<double>(order), broken)}) {
                EXPECT_EQ(t.fail.code, XE_ITERATIONS_QZ);
                EXPECT_EQ(t.fail.errnum, order);
                EXPECT_TRUE(std::isnan(t.alpha[0].re) && std::isnan(t.beta[0]));
            }
        }
}

TEST(GeneralisedEigenproblem, ConsistsOfFourStages)
{
    const Integer n = 9;
    const Real a = random_matrix<double>(n, n, 1), b = random_matrix<double>(n, n, 2);
    const Solution expected = solve(a, b);
    // The stages overwrite h, t and v in turn, and each needs what the one before left there. They
    // must run in this order on the same arrays.
    Real h = a, t = b, v(n, n);
    std::vector<Integer> sweeps(n);
    std::vector<Complex> alpha(n);
    std::vector<double> beta(n);
    Integer ierr = -7;

    f02bjw(n, h.data(), n, t.data(), n, TRUE, v.data(), n);
    EXPECT_EQ(upper_part(h, -1).elements, h.elements);
    EXPECT_EQ(upper_part(t).elements, t.elements);
    EXPECT_LE(lack_of_orthogonality(v), 30.0);
    // Q' A V and Q' B V with the same Q.
    EXPECT_LE(difference(adjoint(h) * t, adjoint(v) * adjoint(a) * b * v), 30.0);

    f02bjx(n, h.data(), n, t.data(), n, 0.0, TRUE, v.data(), n, sweeps.data(), &ierr);
    EXPECT_EQ(ierr, 0);
    // No two neighbours below the diagonal may both be nonzero, so the blocks left on the diagonal
    // have order 1 or 2.
    for (Integer i = 2; i < n; ++i) EXPECT_TRUE(h(i, i - 1) == 0.0 || h(i - 1, i - 2) == 0.0);
    // The corner below the triangle is free, and this stage leaves there the size under which
    // elements of B count as zero. It is about the precision times the norm of B.
    const double negligible = t(n - 1, 0);
    EXPECT_NEAR(negligible / (xel::precision * frobenius_norm(b)), 1.0, 0.9);
    f02bjy(n, h.data(), n, t.data(), n, alpha.data(), beta.data(), TRUE, v.data(), n);
    EXPECT_EQ(t(n - 1, 0), negligible);
    // Q is not returned, but it cancels: (Q'AV)'(Q'BV) = V'A'BV. The corner of t is a message
    // between stages and not part of the matrix, hence upper_part.
    EXPECT_LE(difference(adjoint(h) * upper_part(t), adjoint(v) * adjoint(a) * b * v), 30.0);
    f02bjz(n, h.data(), n, t.data(), n, alpha.data(), beta.data(), v.data(), n);
    // Equality is exact, as the whole routine must do the same arithmetic in the same order. Its
    // wider row strides do not change the numbers.
    EXPECT_EQ(alpha, expected.alpha);
    EXPECT_EQ(beta, expected.beta);
    EXPECT_EQ(v.elements, expected.v.elements);
    EXPECT_EQ(sweeps, expected.sweeps);
}

TEST(GeneralisedEigenproblem, RefusesBadArguments)
{
    // One argument is wrong in each row but the last, where a stride of 0 is accepted because no
    // vectors are wanted.
    const struct {
        Integer n, tda, tdb, tdv;
        Boolean wantv;
        Integer code;
        const char* says;
    } cases[] = {
        {0, 2, 2, 2, TRUE, XE_INT_ARG_LT, "n must not be less than 1: n = 0"},
        {2, 1, 2, 2, TRUE, XE_2_INT_ARG_LT, "tda"},
        {2, 2, 1, 2, TRUE, XE_2_INT_ARG_LT, "tdb"},
        {2, 2, 2, 1, TRUE, XE_2_INT_ARG_LT, "tdv"},
        {2, 2, 2, 0, FALSE, XE_NOERROR, ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        double a[] = {1, 2, 3, 4}, b[] = {1, 0, 0, 1}, beta[2] = {-7, -7}, v[4];
        Complex alpha[2];
        Integer sweeps[2];
        ErrorRecord fail;
        f02bjc(c.n, a, c.tda, b, c.tdb, 0.0, alpha, beta, c.wantv, v, c.tdv, sweeps, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
        // beta keeps its -7 just when the call is refused, so the arguments must be checked before
        // any result is written.
        EXPECT_EQ(beta[0] == -7, c.code != XE_NOERROR);
    }
}
