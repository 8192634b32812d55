// The singular value decomposition of a bidiagonal matrix, and the steps of its QR sweeps.
#include <gtest/gtest.h>

#include <limits>
#include <string>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f02.h"
#include "xel/f06.h"
#include "xel/internal/f02.h"

namespace xel::test {
namespace {

// Checks the singular value decomposition of upper bidiagonal matrices and the single steps it is
// built from. Matrices of many shapes are generated, decomposed together with other matrices that
// are to be turned along, and multiplied back to the original. Further checks compare the values
// with closed forms and with the determinant, where relative accuracy counts even for tiny values.
// The last tests run the steps one at a time, turn their recorded rotations into matrices and
// check the equation that each step must satisfy.
constexpr double infinity = std::numeric_limits<double>::infinity(), nan = std::numeric_limits<double>::quiet_NaN();

// The n diagonal elements and the n - 1 elements above them. The routines overwrite both vectors,
// so tests keep a copy when they need the matrix again.
struct Bidiagonal {
    std::vector<double> d, e;

    template <class T = double>
    Matrix<T> full() const
    {
        const Integer n = static_cast<Integer>(d.size());
        Matrix<T> a(n, n);
        for (Integer i = 0; i < n; ++i) {
            a(i, i) = number<T>(d[i]);
            if (i + 1 < n) a(i, i + 1) = number<T>(e[i]);
        }
        return a;
    }
};

const std::string shapes[] = {"random", "falling", "rising", "hollow", "clustered", "split",    "singular",
                              "huge",   "tiny",    "wild",   "zero",   "nilpotent", "vanishing"};

// The generator is seeded with n, so a second call with the same arguments gives the same matrix.
// Tests use this to decompose one matrix in two ways.
Bidiagonal bidiagonal(const std::string& shape, Integer n)
{
    std::mt19937_64 bits(n);
    std::normal_distribution<double> normal;
    Bidiagonal b{std::vector<double>(n), std::vector<double>(n)};
    for (Integer i = 0; i < n; ++i) {
        double &d = b.d[i], &e = b.e[i];
        d = normal(bits);
        e = normal(bits);
        // Runs from 0 at the first row to 1 at the last; a single row would divide by zero and
        // gets 0.
        const double place = n > 1 ? i / (n - 1.0) : 0.0;
        double size = 1.0;
        if (shape == "falling") size = std::pow(10.0, -20.0 * place);
        if (shape == "rising") size = std::pow(10.0, 20.0 * place - 20.0);
        // The sizes are 1 at both ends and sink to 1e-20 in the middle, where place is 0.5.
        if (shape == "hollow") size = std::pow(10.0, 40.0 * std::fabs(place - 0.5) - 20.0);
        if (shape == "huge") size = 1e300;
        if (shape == "tiny") size = 1e-300;
        if (shape == "wild") size = std::pow(10.0, 30.0 * normal(bits));
        if (shape == "zero") size = 0.0;
        if (shape == "vanishing" && i >= n / 2) size = 1e-315;  // with hardly any digits left
        d *= size;
        e *= size;
        // Both d and e are used as drawn, so d becomes 1 plus a disturbance of about 1e-10 and the
        // singular values crowd together near 1.
        if (shape == "clustered") d = 1.0 + 1e-10 * d, e *= 1e-10;
        if (shape == "split" && i % 3 == 1) e = 0.0;
        if (shape == "singular" && i % 5 == 2) d = 0.0;
        if (shape == "nilpotent") d = 0.0;
    }
    // The loop fills as many e as d, but the last one has no column to stand in.
    b.e.pop_back();
    return b;
}

// The sizes are taken from the matrices, so one without rows and columns leaves its part of the
// work out. The Complex overload below lets the typed tests call both routines in the same way.
void svd(Integer n, double d[], double e[], Matrix<double>& b, Matrix<double>& y, Matrix<double>& z, XelError* fail)
{
    Integer iter, failinfo;
    f02syc(n, d, e, b.columns, b.data(), b.columns, y.rows, y.data(), n, z.columns, z.data(), z.columns, &iter,
           &failinfo, fail);
}
void svd(Integer n, double d[], double e[], Matrix<Complex>& b, Matrix<Complex>& y, Matrix<Complex>& z, XelError* fail)
{
    Integer iter, failinfo;
    f02uyc(n, d, e, b.columns, b.data(), b.columns, y.rows, y.data(), n, z.columns, z.data(), z.columns, &iter,
           &failinfo, fail);
}

// The largest relative difference, in units of n times the machine precision.
double relative_difference(const std::vector<double>& a, const std::vector<double>& b)
{
    double most = 0.0;
    // Equal elements are skipped, which keeps two zeros from giving 0 / 0. A value that should be
    // zero but isn't gives infinity and fails the test.
    for (std::size_t i = 0; i < a.size(); ++i)
        if (a[i] != b[i]) most = std::max(most, std::fabs(a[i] - b[i]) / std::fabs(b[i]));
    return most / (precision * a.size());
}

template <class T>
class BidiagonalSvd : public testing::Test {
};
using Elements = testing::Types<double, Complex>;
TYPED_TEST_SUITE(BidiagonalSvd, Elements);

TYPED_TEST(BidiagonalSvd, RestoresTheMatrixAndTurnsWhatGoesAlong)
{
    using T = TypeParam;
    for (const std::string& shape : shapes)
        for (const Integer n : {1, 2, 3, 4, 9, 33, 200}) {
            SCOPED_TRACE(shape + ", " + std::to_string(n));
            const Bidiagonal original = bidiagonal(shape, n);
            auto [d, e] = original;
            // Not unit matrices, so that a factor that comes out transposed shows.
            const Matrix<T> b0 = random_matrix<T>(n, 3), y0 = random_matrix<T>(n + 1, n, 2);
            // Since z starts as the unit matrix it ends as the right factor itself, while b and y
            // end as products with the left one.
            Matrix<T> b = b0, y = y0, z = unit_matrix<T>(n);
            ErrorRecord fail;
            svd(n, d.data(), e.data(), b, y, z, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR);
            // The values must come out in falling order and none may be negative.
            EXPECT_TRUE(std::is_sorted(d.rbegin(), d.rend()) && d.back() >= 0.0);
            EXPECT_LT(lack_of_orthogonality(z), 10.0);

            auto [again, rest] = original;
            Matrix<T> q = unit_matrix<T>(n), nothing(0, 0);
            // The second run turns only a unit matrix in the place of y, which yields the left
            // factor q. The values must be exactly the same, whichever matrices go along.
            svd(n, again.data(), rest.data(), nothing, q, nothing, &fail);
            EXPECT_EQ(again, d);
            EXPECT_LT(lack_of_orthogonality(q), 10.0);
            EXPECT_LT(difference(y, y0 * q), 10.0);
            EXPECT_LT(difference(b, adjoint(q) * b0), 10.0);
            // Scales the columns of q by the values, so that q * z is the product of all three
            // factors.
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < n; ++j) q(i, j) = q(i, j) * d[j];
            EXPECT_LT(difference(q * z, original.full<T>()), 10.0);
        }
}

TEST(BidiagonalSvd, ValuesAloneAreTheSame)
{
    for (const std::string& shape : shapes)
        for (const Integer n : {1, 2, 3, 4, 9, 33, 200, 500}) {
            SCOPED_TRACE(shape + ", " + std::to_string(n));
            auto [d, e] = bidiagonal(shape, n);
            auto [alone, rest] = bidiagonal(shape, n);
            // One column in b is enough to make the first call more than a computation of values
            // alone.
            Matrix<double> nothing(0, 0), b = random_matrix<double>(n, 1);
            ErrorRecord fail;
            svd(n, d.data(), e.data(), b, nothing, nothing, &fail);
            svd(n, alone.data(), rest.data(), nothing, nothing, nothing, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR);
            // However small they are.
            EXPECT_LT(relative_difference(alone, d), 10.0);
        }
}

TEST(BidiagonalSvd, ValuesHaveTheirClosedForms)
{
    for (const Integer n : {1, 2, 3, 10, 100, 1000}) {
        SCOPED_TRACE(n);
        // B B' is the second difference matrix but for one corner.
        std::vector<double> d(n, 1.0), e(n, -1.0), expected(n);
        // For n = 2 these are 2 cos(pi / 5) = 1.618 and 2 cos(2 pi / 5) = 0.618, whose product is
        // 1, the determinant. They fall with k and so match the order of the results.
        for (Integer k = 0; k < n; ++k) expected[k] = 2.0 * std::cos((k + 1) * pi / (2 * n + 1));
        Matrix<double> nothing(0, 0);
        svd(n, d.data(), e.data(), nothing, nothing, nothing, nullptr);
        EXPECT_LT(relative_difference(d, expected), 10.0);
    }
    // The product of the values is the determinant, which tells of the digits of the smallest one.
    for (const char* shape : {"falling", "rising", "hollow", "wild"})
        for (const Integer n : {2, 3, 8}) {
            SCOPED_TRACE(std::string(shape) + ", " + std::to_string(n));
            auto [d, e] = bidiagonal(shape, n);
            double ratio = 1.0;
            // Copied before the call, which replaces d by the singular values.
            const std::vector<double> diagonal = d;
            Matrix<double> nothing(0, 0);
            svd(n, d.data(), e.data(), nothing, nothing, nothing, nullptr);
            std::vector<double> logarithms;
            double sum = 0.0;
            for (Integer i = 0; i < n; ++i) {
                int a, b;
                // The product itself could leave the range of a double, so fractions and exponents
                // are gathered apart and joined only at the end, where the exponents nearly
                // cancel.
                ratio *= std::frexp(std::fabs(diagonal[i]), &a) / std::frexp(d[i], &b);
                sum += a - b;
            }
            // The ratio of the determinant to the product of the values must be 1 to within
            // rounding, even if the smallest value is many powers of ten below the largest.
            EXPECT_NEAR(std::ldexp(ratio, static_cast<int>(sum)), 1.0, 10.0 * n * precision);
        }
}

TEST(BidiagonalSvd, ColumnMajorMatricesTurnAsWell)
{
    const Integer n = 12;
    const Bidiagonal original = bidiagonal("random", n);
    auto [d, e] = original;
    const Matrix<double> b0 = random_matrix<double>(n, 4);
    // Both y and z start as unit matrices, so the two factors come out of one call.
    StoredMatrix<double> b = stored(Order::by_columns, b0), y = stored(Order::by_columns, unit_matrix<double>(n)),
                         z = y;
    double work[1];
    Integer ifail = 1;
    f02syz_f(n, d.data(), e.data(), 4, b.data(), b.stride(), n, y.data(), y.stride(), n, z.data(), z.stride(), work,
             &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_GT(work[0], 1.0);
    Matrix<double> q = plain(y, n, n);
    EXPECT_LT(difference(plain(b, n, 4), adjoint(q) * b0), 10.0);
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j) q(i, j) *= d[j];
    EXPECT_LT(difference(q * plain(z, n, n), original.full()), 10.0);

    // All faults are counted.
    testing::internal::CaptureStdout();
    ifail = -1;
    // The two faults are a leading dimension of 1 for the two rows of b and the -1 rows of y.
    f02syz_f(2, d.data(), e.data(), 1, b.data(), 1, -1, y.data(), 1, 0, z.data(), 0, work, &ifail);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("contained  2 error(s)"), std::string::npos);
    EXPECT_EQ(ifail, -1);
    ifail = 1;
    d[3] = nan;
    f02syz_f(n, d.data(), e.data(), 0, nullptr, 0, 0, nullptr, 0, 0, nullptr, 0, work, &ifail);
    // A NaN ends the iteration with ifail equal to n, here 12.
    EXPECT_EQ(ifail, n);
}

TEST(BidiagonalSvd, RefusesBadSizesAndEndsOnInfinitiesAndNaNs)
{
    // Nine elements are enough for each of the three matrices, which share this array as their
    // contents don't matter here.
    double d[] = {1.0, 2.0, 3.0}, e[] = {1.0, 1.0}, a[9] = {};
    Integer iter = 0, failinfo = 0;
    struct Sizes {
        Integer n, ncolb, tdb, nrowy, tdy, ncolz, tdz;
        const char* message;  // null: accepted
    };
    // Each refused case has one fault. In the fourth of them y has a single row, and its row
    // length of 2 is still too short for n = 3.
    for (const Sizes& s : {Sizes{0, 0, 0, 0, 0, 0, 0, nullptr}, Sizes{-1, 0, 0, 0, 0, 0, 0, "n must not"},
                           Sizes{3, -1, 0, 0, 0, 0, 0, "ncolb must not"}, Sizes{3, 2, 1, 0, 0, 0, 0, "tdb >= ncolb"},
                           Sizes{3, 0, 0, -1, 0, 0, 0, "nrowy must not"}, Sizes{3, 0, 0, 1, 2, 0, 0, "tdy >= n"},
                           Sizes{3, 0, 0, 0, 0, -1, 0, "ncolz must not"}, Sizes{3, 0, 0, 0, 0, 2, 1, "tdz >= ncolz"}}) {
        ErrorRecord fail;
        f02syc(s.n, d, e, s.ncolb, a, s.tdb, s.nrowy, a, s.tdy, s.ncolz, a, s.tdz, &iter, &failinfo, &fail);
        EXPECT_TRUE(s.message ? fail.says(s.message) : fail.code == XE_NOERROR) << fail.message;
    }
    for (const double bad : {nan, infinity, -infinity})
        for (double* const place : {&d[0], &d[2], &e[1]}) {
            // Puts the bad value in the first or last diagonal element or the last one above the
            // diagonal. Each must lead to an error with failinfo = n, not to endless sweeps.
            const double good = std::exchange(*place, bad);
            ErrorRecord fail;
            f02syc(3, d, e, 0, nullptr, 0, 3, a, 3, 0, nullptr, 0, &iter, &failinfo, &fail);
            EXPECT_EQ(fail.code, XE_QR_NOT_CONV);
            EXPECT_EQ(failinfo, 3);
            *place = good;
        }
}

// ---- The steps ----

constexpr Integer order = 6;

// The rotations as a matrix.
Matrix<double> factor(PivotOption pivot, SequenceOption direction, Integer k1, Integer k2, const double c[],
                      const double s[])
{
    // Applying the rotations to a unit matrix from the left gives their product as a matrix, which
    // can then be multiplied like the others.
    Matrix<double> a = unit_matrix<double>(order);
    f06qxc(LeftSide, pivot, direction, order, order, k1, k2, c, s, a.data(), order);
    return a;
}

struct Rotations {
    double c[order] = {}, s[order] = {};
};

TEST(BidiagonalSteps, NegligibleDiagonalElementsFreeTheirRowOrColumn)
{
    Bidiagonal b = bidiagonal("random", order);
    b.d[order - 1] = 0.0;
    Matrix<double> before = b.full();
    Rotations r;
    f02xus(order, b.d.data(), b.e.data(), TRUE, r.c, r.s);
    // The step must store an exact zero above the last diagonal element, which separates the last
    // column. Its rotations act from the right, so the new matrix times their product restores the
    // old one.
    EXPECT_EQ(b.e[order - 2], 0.0);
    EXPECT_LT(difference(b.full() * factor(BottomPivot, BackwardSequence, 1, order, r.c, r.s), before), 5.0);

    b = bidiagonal("random", order);
    b.d[1] = 0.0;
    before = b.full();
    // The first argument counts from 1, so 2 is the row of d[1]. These rotations act from the left
    // and clear e[1], the element beside the zero.
    f02xuw(2, order, b.d.data(), b.e.data(), TRUE, r.c, r.s);
    EXPECT_EQ(b.e[1], 0.0);
    EXPECT_LT(difference(factor(TopPivot, ForwardSequence, 2, order, r.c, r.s) * before, b.full()), 5.0);
}

TEST(BidiagonalSteps, SweepsKeepTheFormOfTheirBlock)
{
    // One pass starts from the rotation passed in, 0.6 and 0.8, whose squares add up to 1; the
    // other is the sweep with a zero shift.
    for (const Integer option : {Integer{Xel_Supplied}, Integer{0}}) {
        Bidiagonal b = bidiagonal("random", order), twin = b;
        // The block starts at row 2, so its link to row 1 must be zero for the whole matrix to
        // keep its form.
        b.e[0] = twin.e[0] = 0.0;
        const Matrix<double> before = b.full();
        Rotations left, right;
        f02xuv(option, 2, order, b.d.data(), b.e.data(), 0.6, 0.8, TRUE, left.c, left.s, TRUE, right.c, right.s);
        // The left rotations times the old matrix must equal the new matrix times the right ones.
        EXPECT_LT(difference(factor(VariablePivot, ForwardSequence, 2, order, left.c, left.s) * before,
                             b.full() * factor(VariablePivot, ForwardSequence, 2, order, right.c, right.s)),
                  5.0);
        f02xuv_f(option == Xel_Supplied ? "Non-zero" : "Zero", 2, order, twin.d.data(), twin.e.data(), 0.6, 0.8, FALSE,
                 nullptr, nullptr, FALSE, nullptr, nullptr, 8);
        // Leaving out the record of the rotations must not change a single bit of the result.
        EXPECT_EQ(twin.d, b.d);
        EXPECT_EQ(twin.e, b.e);
    }
}

TEST(BidiagonalSteps, ShiftsAreEigenvaluesOfTheLastBlock)
{
    const double d1 = 2.0, e1 = 0.5, dnm1 = 1.25, dn = 0.75, enm2 = 0.375, enm1 = 0.25;
    for (const Integer kind : {-2, -1, 1, 2}) {
        SCOPED_TRACE(kind);
        double c, s;
        f02xuu(kind, d1, e1, dnm1, dn, enm2, enm1, &c, &s);
        EXPECT_NEAR(c * c + s * s, 1.0, 1e-15);
        // The rotation is built from d1 * d1 - shift and d1 * e1, so their ratio c / s gives the
        // shift back.
        const double shift = d1 * (d1 - e1 * c / s);
        // (a x; x b), whose eigenvalue near b is also the smaller one here.
        const bool columns = kind > 0;
        // With a positive kind, a, b and x come from products of the last two columns, otherwise
        // from products of the last two rows. For the columns a = 1.703125, b = 0.625 and x =
        // 0.3125.
        const double a = dnm1 * dnm1 + (columns ? enm2 * enm2 : enm1 * enm1);
        const double b = dn * dn + (columns ? enm1 * enm1 : 0.0), x = enm1 * (columns ? dnm1 : dn);
        // This is the characteristic equation of the block. Both eigenvalues solve it, and the
        // check that follows picks the one below b.
        EXPECT_NEAR((a - shift) * (b - shift), x * x, 1e-14);
        EXPECT_LT(shift, b);
    }
    double c, s;
    f02xuu(-1, 0.0, e1, dnm1, dn, enm2, enm1, &c, &s);
    // A zero d1 gives the identity rotation and no division by zero.
    EXPECT_TRUE(c == 1.0 && s == 0.0);
    // Kind 0 uses no shift, so the rotation follows from d1 and e1 alone: 3 / 5 = 0.6.
    f02xuu(0, 3.0, 4.0, dnm1, dn, enm2, enm1, &c, &s);
    EXPECT_NEAR(c, 0.6, 1e-15);
}

TEST(BidiagonalSteps, SplitsAreFoundFromBelow)
{
    struct Case {
        double tol;
        std::vector<double> d, e;
        // The split counts from 1 and is 0 where nothing is negligible. With both e at eps it is
        // 2, the lower of the two places, and a negligible diagonal element in the last row gives
        // 3.
        Integer split;
        bool negl_diag;
    };
    const double eps = precision;
    // An element of eps is negligible with tol 0.0 and 1.5 but not with 1.0. In the case of zeros
    // throughout, the diagonal element at the bottom is reported before those above the diagonal.
    for (const Case& t : {Case{0.0, {1, 1, 1}, {1, 1}, 0, false}, Case{0.0, {0, 0, 0}, {0, 0}, 3, true},
                          Case{0.0, {1, 1, eps}, {1, 1}, 3, true}, Case{0.0, {1, 1, 1}, {eps, 1}, 1, false},
                          Case{0.0, {1, 1, 1}, {eps, eps}, 2, false}, Case{0.0, {eps, 1, 1}, {1, 1}, 1, true},
                          Case{0.0, {1, eps, 1}, {1, 1}, 2, true}, Case{0.0, {0}, {}, 1, true},
                          Case{0.0, {1e-3}, {}, 0, false}, Case{1.0, {1, 1, 1}, {eps, 1}, 0, false},
                          Case{1.5, {1, 1, 1}, {eps, 1}, 1, false}, Case{1.5, {1, eps, 1}, {1, 1}, 2, true}}) {
        Boolean negl_diag;
        Integer split;
        f02xut(t.tol, static_cast<Integer>(t.d.size()), t.d.data(), t.e.data(), &negl_diag, &split);
        EXPECT_EQ(split, t.split);
        EXPECT_EQ(negl_diag != FALSE, t.negl_diag);
    }
}

}  // namespace
}  // namespace xel::test
