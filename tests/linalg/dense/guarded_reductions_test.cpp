// Reductions by guarded reflections and by plane rotations, and the guarded arithmetic under them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/internal/f01.h"
#include "xel/internal/f04.h"

using namespace xel::test;

namespace {

// bound is in units of rounding error, as difference and its relatives return them. big and small
// are reciprocals of each other, so 1 / small does not overflow.
constexpr double bound = 30.0, big = 0x1p1022, small = 0x1p-1022;

// Runs the check on every kind of matrix in every shape. An ASSERT inside the check leaves only
// that call, and the loop goes on with the next matrix.
template <class Check>
void for_each_matrix(const std::vector<std::pair<Integer, Integer>>& shapes, Check check)
{
    for (const auto& [rows, columns] : shapes)
        for (const Kind kind : all_kinds) {
            SCOPED_TRACE(std::to_string(rows) + " x " + std::to_string(columns) + ", kind " +
                         std::to_string(int(kind)));
            check(test_matrix<double>(kind, rows, columns));
        }
}

// Rebuilds a rotation from its tangent, the one number that the reductions keep for it in the
// place of the element they removed.
struct Rotation {
    double c, s;

    explicit Rotation(double tangent)
    {
        // Below this root the square of the tangent vanishes beside 1, and above its reciprocal
        // the 1 vanishes beside the square. Between the two the full formula is needed.
        const double root = std::sqrt(xel::precision);
        f01lzw(tangent, &c, &s, root, 1.0 / root, big);
    }
    void rotate_rows(Matrix<double>& a, Integer p, Integer q) const { f01lzy(a.columns, c, s, &a(p, 0), &a(q, 0)); }
};

}  // namespace

TEST(GuardedReflections, ReduceToTheTriangle)
{
    for_each_matrix({{1, 1}, {3, 3}, {30, 7}, {180, 150}}, [](const Matrix<double>& a) {
        Matrix<double> factor = a, reduced = a;
        std::vector<double> zeta(a.columns);
        ErrorRecord fail;
        f01qac(a.rows, a.columns, a.elements.data(), a.columns, factor.data(), a.columns, zeta.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

        std::vector<double> u(a.rows), column(a.rows);
        // Replays the stored reflections on a copy of A. A square matrix needs one fewer than it
        // has columns, since nothing stands below its last diagonal element. They must run from
        // the first to the last, as each was built from the result of those before.
        for (Integer k = 0; k < std::min(a.columns, a.rows - 1); ++k)
            for (Integer j = 0; j < a.columns; ++j) {
                for (Integer i = k; i < a.rows; ++i) {
                    // Rows are contiguous here and columns are not, so both are copied out. At i =
                    // k this picks up the diagonal of R, while the leading element of the
                    // reflection is zeta[k], handed over separately.
                    u[i] = factor(i, k);
                    column[i] = reduced(i, j);
                }
                f01qaz(a.rows - k, &u[k], zeta[k], &column[k]);
                for (Integer i = k; i < a.rows; ++i) reduced(i, j) = column[i];
            }
        EXPECT_LE(difference(reduced, upper_part(factor)), bound);
        // This asks for zeta between 0 and 2, and NaN fails it too.
        for (Integer k = 0; k < a.columns; ++k) EXPECT_LE(std::fabs(zeta[k] - 1.0), 1.0);
    });
}

TEST(GuardedReflections, AreOrthogonalAtTheEdgesOfTheRange)
{
    // beta is the norm with the sign opposite to the first element, so that forming the vector
    // cancels no digits. The squares of 4.5e307 overflow and those of 3e-320 vanish, though the
    // norms themselves fit.
    const struct {
        std::vector<double> x;
        double beta;
    } cases[] = {
        {{3.0, 4.0}, -5.0},          {{-3.0, 4.0}, 5.0},
        {{0.0, 0.0, 0.0}, 0.0},      {{4.5e307, 6e307}, -7.5e307},
        {{-3e-320, 4e-320}, 5e-320}, {{1e308, 1e308, 1e308, 1e308}, -INFINITY},  // the norm itself is out of range
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.beta);
        const Integer n = c.x.size();
        std::vector<double> u = c.x;
        double zeta;
        f01qay(n, u.data(), FALSE, &zeta, small, std::sqrt(small), big);
        if (std::isinf(c.beta)) EXPECT_EQ(u[0], c.beta);
        else EXPECT_NEAR(u[0], c.beta, std::fabs(c.beta) * 1e-15 + 1e-323);

        u[0] = zeta;
        double square = 0.0;
        for (const double element : u) square += element * element;
        // I - u u' / zeta is orthogonal just when u'u = 2 zeta. For (3, 4) the vector is (1.6,
        // 0.8), and 2.56 + 0.64 = 3.2. Numbers near 3e-320 have only some 6000 steps above zero,
        // hence the wider tolerance.
        EXPECT_NEAR(square, 2.0 * zeta, c.beta == 5e-320 ? 1e-3 : 1e-15 * 4);
    }

    std::vector<double> x = {1e4, 1.0, 0.5};
    double zeta;
    // The tolerance 1e-3 acts relative to the first element: 1.0 and 0.5 lie below 1e-3 times 1e4
    // = 10, so they are cleared.
    f01qay(3, x.data(), FALSE, &zeta, 1e-3, std::sqrt(small), big);
    EXPECT_EQ(x[1], 0.0);
    EXPECT_EQ(x[2], 0.0);
}

TEST(PlaneRotations, ReduceToTheTriangleOnTheLeft)
{
    for_each_matrix({{1, 1}, {1, 3}, {9, 9}, {30, 50}}, [](const Matrix<double>& a) {
        Matrix<double> factor = a;
        std::vector<double> work(a.rows);
        ErrorRecord fail;
        f01qbc(a.rows, a.columns, a.elements.data(), a.columns, factor.data(), a.columns, work.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

        // The rotations act on columns of A. On the transpose they act on rows, which is what
        // rotate_rows can reach.
        Matrix<double> reduced = adjoint(a);
        // The rows are done from the last upwards, and within each the square part comes before
        // the columns beyond it. Rotations do not commute, so this order has to be that of the
        // reduction.
        for (Integer k = a.rows - 1; k >= 0; --k) {
            for (Integer j = k - 1; j >= 0; --j) Rotation(factor(k, j)).rotate_rows(reduced, k, j);
            for (Integer j = a.columns - 1; j >= a.rows; --j) Rotation(factor(k, j)).rotate_rows(reduced, k, j);
        }
        Matrix<double> r = upper_part(factor);
        // upper_part keeps the columns from a.rows onwards, where the factor holds tangents and R
        // has nothing. For 30 x 50 these are columns 30 to 49.
        for (Integer i = 0; i < a.rows; ++i) std::fill(&r(i, 0) + a.rows, &r(i, 0) + a.columns, 0.0);
        EXPECT_LE(difference(adjoint(reduced), r), bound);
    });
}

TEST(PlaneRotations, ReduceATriangleToABidiagonalMatrix)
{
    for_each_matrix({{2, 2}, {3, 3}, {8, 8}, {120, 120}}, [](const Matrix<double>& full) {
        const Matrix<double> a = upper_part(full);
        const Integer n = a.rows;
        // c starts with a full matrix and is reduced in place, while the result is compared with
        // the upper part alone. Elements below the diagonal must therefore have no influence.
        Matrix<double> c = full, q = unit_matrix<double>(n), p = q;
        std::vector<double> b(n, 1.0), d(n), e(n);
        ErrorRecord fail;
        f01lzc(n, c.data(), n, c.data(), n, TRUE, b.data(), TRUE, TRUE, q.data(), n, n, TRUE, p.data(), n, n, d.data(),
               e.data(), &fail);
        ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;

        // A = Q B P'
        Matrix<double> bidiagonal(n, n);
        for (Integer i = 0; i < n; ++i) {
            bidiagonal(i, i) = d[i];
            // e[i] stands above d[i], so e[0] has no place in the matrix.
            if (i > 0) bidiagonal(i - 1, i) = e[i];
        }
        EXPECT_LE(lack_of_orthogonality(q), bound);
        EXPECT_LE(lack_of_orthogonality(p), bound);
        // p already holds P', so it is multiplied as it stands.
        EXPECT_LE(difference(q * bidiagonal * p, a), bound);

        Matrix<double> ones(n, 1), turned(n, 1);
        std::fill(ones.elements.begin(), ones.elements.end(), 1.0);
        turned.elements = b;
        // b went in as ones and came out as Q' b, so Q must bring the ones back.
        EXPECT_LE(difference(q * turned, ones), bound);

        // The rotations that c keeps give the same factors.
        Matrix<double> stored_q = unit_matrix<double>(n), stored_p = stored_q;
        for (Integer j = 0; j + 2 < n; ++j)
            for (Integer k = n - 1; k > j + 1; --k) {
                // Tangents of the left rotations lie below the diagonal and those of the right
                // ones above it, at mirrored places. Each turns the neighbours k - 1 and k. For n
                // = 3 there is just one of either sort, at j = 0 and k = 2.
                Rotation(c(k, j)).rotate_rows(stored_q, k - 1, k);
                Rotation(c(j, k)).rotate_rows(stored_p, k - 1, k);
            }
        // Turning the rows of the unit matrix builds Q', hence the transpose here. p is P' itself
        // and needs none.
        EXPECT_LE(difference(adjoint(stored_q), q), bound);
        EXPECT_LE(difference(stored_p, p), bound);
    });
}

TEST(PlaneRotations, TouchOnlyWhatIsWanted)
{
    constexpr Integer n = 4;
    const Matrix<double> a = random_matrix<double>(n, n);
    Matrix<double> c(n, n);
    // The sevens mark what must stay: the triangle below the diagonal, as no tangents are wanted,
    // and e[0], which has no element to hold.
    std::fill(c.elements.begin(), c.elements.end(), 7.0);
    std::vector<double> d(n), e(n, 7.0);
    ErrorRecord fail;
    f01lzc(n, a.elements.data(), n, c.data(), n, FALSE, nullptr, FALSE, FALSE, nullptr, 0, 1, FALSE, nullptr, 0, 0,
           d.data(), e.data(), &fail);
    EXPECT_EQ(fail.code, XE_NOERROR);
    EXPECT_EQ(e[0], 7.0);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < i; ++j) EXPECT_EQ(c(i, j), 7.0);

    // The stride 3 is less than the order 4 and must be refused now that these vectors are wanted.
    f01lzc(n, a.elements.data(), n, c.data(), n, FALSE, nullptr, FALSE, TRUE, c.data(), 3, 1, FALSE, nullptr, 0, 0,
           d.data(), e.data(), &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
    EXPECT_TRUE(fail.says("tdy =  3")) << fail.message;
}

TEST(PlaneRotations, ComeFromTheirTangents)
{
    const double root = std::sqrt(xel::precision), fifth = std::sqrt(0.2);
    const struct {
        // At 1e300 the square would overflow, so c is 1 / tangent and s is 1. A tangent of big
        // stands for infinity and must give c = 0 exactly, although 1 / big could still be
        // represented.
        double tangent, c, s;
    } cases[] = {{0, 1, 0}, {1e-9, 1, 1e-9}, {1e300, 1e-300, 1}, {-2, fifth, -2 * fifth}, {-big, 0, -1}};
    for (const auto& expected : cases) {
        double c, s;
        f01lzw(expected.tangent, &c, &s, root, 1.0 / root, big);
        EXPECT_DOUBLE_EQ(c, expected.c);
        EXPECT_DOUBLE_EQ(s, expected.s);
    }
    EXPECT_EQ(f01lzz(2.0, 1e-320, small, big), 0.0);
    // The quotient is the second argument over the first. A divisor below small counts as zero,
    // and then the sign comes from the numerator alone, so the result here is +big. A quotient
    // that is too small becomes 0.
    EXPECT_EQ(f01lzz(-1e-320, 2.0, small, big), big);
    EXPECT_EQ(f01lzz(0.0, -0.5, small, big), -big);
    EXPECT_EQ(f01lzz(4.0, 3.0, small, big), 0.75);
    EXPECT_TRUE(std::isnan(f01lzz(0.0, NAN, small, big)));
}

// ---- Norms and triangular systems ----

TEST(GuardedArithmetic, KeepsNormsInRange)
{
    const double x[] = {3e300, 0.0, -4e300}, huge[] = {1e308, 1e308}, wrong[] = {1.0, NAN};
    EXPECT_DOUBLE_EQ(f04jgw(3, x), 5e300);
    // The norm is about 1.41e308, which a double can still hold but which exceeds big, so big is
    // returned.
    EXPECT_EQ(f04jgw(2, huge), big);
    EXPECT_TRUE(std::isnan(f04jgw(2, wrong)));

    // Scale 0 with sum 1 stands for an empty sum. The state goes from one routine to the other,
    // which must agree on its meaning.
    double scale = 0.0, sumsq = 1.0;
    f04jgt(2, x, &scale, &sumsq, 0.0, FALSE);
    f04jgt_f(1, x + 2, &scale, &sumsq, 0.0, FALSE);
    EXPECT_DOUBLE_EQ(f04jgu(scale, sumsq, big), 5e300);

    EXPECT_FALSE(f04jgx(1.0, 0.5, small));
    EXPECT_TRUE(f04jgx(1.0, 0.0, small));
    EXPECT_TRUE(f04jgx(1.0, 1e-310, small));
    EXPECT_FALSE(f04jgx(1e308, 2.0, small));
}

TEST(GuardedArithmetic, SolvesTrianglesAndMeasuresTheirInverses)
{
    for (const Integer n : {1, 4, 60}) {
        SCOPED_TRACE(n);
        // The lower triangle is never read.
        Matrix<double> r = random_matrix<double>(n, n);
        for (Integer i = 0; i < n; ++i) {
            r(i, i) = n + i;
            // Any read of the lower triangle would carry a NaN into the results.
            std::fill_n(&r(i, 0), i, NAN);
        }
        // The transpose stored by rows has the layout of r stored by columns, which the routines
        // ending in _f expect.
        const Matrix<double> turned = adjoint(r), upper = upper_part(r);
        Matrix<double> inverse(n, n);
        for (Integer k = 0; k < n; ++k) {
            std::vector<double> x(n), y(n);
            x[k] = y[k] = 1.0;
            Integer code = 0, pos = -1, ifail = -1;
            // Solves for the k-th unit vector, which gives column k of the inverse. Right-hand
            // side and solution are the same array, so solving in place is covered as well.
            f04jgy(n, r.data(), n, x.data(), x.data(), &pos, &code);
            f04jgy_f(n, turned.elements.data(), n, y.data(), y.data(), &ifail);
            EXPECT_EQ(code, XE_NOERROR);
            EXPECT_EQ(ifail, 0);
            for (Integer i = 0; i < n; ++i) {
                inverse(i, k) = x[i];
                EXPECT_NEAR(x[i], y[i], 1e-14);
            }
        }
        EXPECT_LE(difference(upper * inverse, unit_matrix<double>(n)), bound);

        std::vector<double> work(n);
        Integer code = 0;
        // The norm of the inverse has to agree with that of the inverse built column by column
        // above.
        EXPECT_NEAR(f04jgr(n, r.data(), n, work.data(), &code) / frobenius_norm(inverse), 1.0, 1e-13);
        EXPECT_NEAR(f04jgr_f(n, turned.elements.data(), n, work.data()) / frobenius_norm(inverse), 1.0, 1e-13);
        EXPECT_NEAR(f04jgs(n, r.data(), n, &code) / frobenius_norm(upper), 1.0, 1e-13);
        EXPECT_NEAR(f04jgs_f(n, turned.elements.data(), n) / frobenius_norm(upper), 1.0, 1e-13);
        EXPECT_EQ(code, XE_NOERROR);
    }
}

TEST(GuardedArithmetic, RefusesUnsafeQuotients)
{
    // The last row gives x[2] = 4 / 4 = 1. The second would then need (2 - 1) / pivot, which is
    // undefined for 0 and overflows for 1e-310.
    for (const double pivot : {0.0, 1e-310}) {
        const double r[] = {2.0, 1.0, 1.0, 0.0, pivot, 1.0, 0.0, 0.0, 4.0}, b[] = {1.0, 2.0, 4.0};
        const double turned[] = {2.0, 0.0, 0.0, 1.0, pivot, 0.0, 1.0, 1.0, 4.0};
        double x[3], work[3];
        Integer code = 0, pos = 0, ifail = 0;
        f04jgy(3, r, 3, b, x, &pos, &code);
        EXPECT_EQ(code, XE_SVD_NOT_CONV);
        // The second row is reported as 3, one more than its number counted from one, and the _f
        // routine reports the same. x[2] was solved before and stays valid.
        EXPECT_EQ(pos, 3);
        EXPECT_EQ(x[2], 1.0);
        f04jgy_f(3, turned, 3, b, x, &ifail);
        EXPECT_EQ(ifail, 3);
        EXPECT_EQ(f04jgr(3, r, 3, work, &code), big);
    }
}
