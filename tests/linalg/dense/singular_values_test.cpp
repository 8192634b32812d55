// Singular value decompositions of general and triangular matrices, and the bidiagonal form by rotations.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "support/error_record.hpp"
#include "support/matrices.hpp"
#include "xel/f02.h"
#include "xel/internal/f02.h"

using namespace xel::test;

namespace {

// Limit for the error measures of matrices.hpp. Where a test compares a plain relative deviation
// instead, it multiplies this limit by m * xel::precision itself.
constexpr double bound = 30.0;

// Lets a typed test written once call the real or the complex function. The general template has
// no body, so any other element type is refused by the compiler.
template <class T>
struct Functions;
template <>
struct Functions<double> {
    static constexpr auto general = f02wec;
    static constexpr auto triangular = f02wuc;
    static constexpr auto reduce = f02swc;
    static constexpr auto use_right_factor = f02sxc;
};
template <>
struct Functions<Complex> {
    static constexpr auto general = f02xec;
    static constexpr auto triangular = f02xuc;
    static constexpr auto reduce = f02uwc;
    static constexpr auto use_right_factor = f02uxc;
};

template <class T>
class SingularValues : public testing::Test {
};
using Elements = testing::Types<double, Complex>;
TYPED_TEST_SUITE(SingularValues, Elements);

// Sets the diagonal alone and so counts on a new Matrix being zero. The order is the length of d.
template <class T>
Matrix<T> diagonal(const std::vector<double>& d)
{
    const Integer n = static_cast<Integer>(d.size());
    Matrix<T> a(n, n);
    for (Integer i = 0; i < n; ++i) a(i, i) = number<T>(d[i]);
    return a;
}

// With k = min(m, n), q is m by k and p_adjoint k by n once decompose has gathered them, so q *
// diagonal(values) * p_adjoint has the shape of the matrix. A factor that wasn't asked for may be
// left without rows.
template <class T>
struct Decomposition {
    Matrix<T> q, p_adjoint, b;  // the factors, if wanted, and Q^H b
    std::vector<double> values;
    Matrix<T> a;  // as the function leaves it
};

// Arrays that shouldn't be looked at have no address.
template <class T>
Decomposition<T> decompose(const Matrix<T>& a, bool want_q, bool want_p, const Matrix<T>& b)
{
    const Integer m = a.rows, n = a.columns, k = std::min(m, n);
    // Only a factor that finds no room in a gets an array. Q overwrites a if m >= n, and P^H then
    // needs its own array only if Q is wanted too. For 7 x 5 with both wanted, q has no rows and
    // p_adjoint is 5 x 5; for 70 x 130, q is 70 x 70 and P^H comes out in a. The initialisers
    // follow the order of the members.
    Decomposition<T> s{{want_q && m < n ? m : 0, m}, {want_q && want_p && m >= n ? n : 0, n}, b, {}, a};
    s.values.resize(k);
    std::vector<double> e(k);
    Integer iter = 0, failinfo = 0;
    ErrorRecord fail;
    Functions<T>::general(m, n, s.a.data(), n, b.columns, s.b.data(), b.columns, want_q,
                          s.q.rows > 0 ? s.q.data() : nullptr, m, s.values.data(), want_p,
                          s.p_adjoint.rows > 0 ? s.p_adjoint.data() : nullptr, n, &iter, e.data(), &failinfo, &fail);
    EXPECT_EQ(fail.code, XE_NOERROR) << fail.message;
    // Holds for a 1 x 1 or a zero matrix too: the count of iterations is at least 1 there.
    EXPECT_GE(iter, 1);
    if (want_q && m >= n) s.q = s.a;
    // The cases in which P^H came out in a. If m > n, a has more rows than P^H, so only the first
    // k are taken: 5 of 7 for a 7 x 5 matrix.
    if (want_p && !(want_q && m >= n)) s.p_adjoint = block(s.a, k, n);
    return s;
}

// Compares position by position, so both lists must be in the same order. Going through diagonal
// matrices puts singular values under the same measure as the factors and products.
double distance(const std::vector<double>& a, const std::vector<double>& b)
{
    return difference(diagonal<double>(a), diagonal<double>(b));
}

void expect_sorted(const std::vector<double>& values)
{
    // The last value is compared with 0, which by way of the chain makes all of them nonnegative.
    // A NaN fails as well, because no comparison with it holds.
    for (std::size_t i = 0; i < values.size(); ++i) EXPECT_GE(values[i], i + 1 < values.size() ? values[i + 1] : 0.0);
}

// Besides the common kinds: a matrix of rank 3 at most, one at each end of the range, and one that reaches far.
template <class T>
std::vector<std::pair<std::string, Matrix<T>>> matrices(Integer m, Integer n)
{
    std::vector<std::pair<std::string, Matrix<T>>> all;
    for (const Kind kind : all_kinds) all.emplace_back("kind " + std::to_string(int(kind)), test_matrix<T>(kind, m, n));
    all.emplace_back("rank 3", random_matrix<T>(m, 3) * random_matrix<T>(3, n, 2));
    // The square of an element near 1e300 overflows and that of one near 1e-300 becomes zero, so
    // norms computed without scaling would fail on these two.
    for (const double factor : {1e-300, 1e300}) {
        all.emplace_back("times " + std::to_string(factor), random_matrix<T>(m, n));
        for (T& x : all.back().second.elements) x = x * factor;
    }
    // The products of its small rows vanish.
    all.emplace_back("uneven", random_matrix<T>(m, n));
    // Row m / 2 is of the order of 1e-80, whose square 1e-160 is still a number. A product with
    // another row is near 1e-330, below the smallest double of about 4.9e-324, and becomes zero.
    // With m = 1 the only row is the larger one.
    for (Integer i = 0; i < m; ++i)
        for (Integer j = 0; j < n; ++j)
            all.back().second(i, j) = all.back().second(i, j) * (i == m / 2 ? 1e-80 : 1e-250);
    // All its singular values are 0, yet the factors still have to be orthogonal.
    all.emplace_back("zero", Matrix<T>(m, n));
    return all;
}

}  // namespace

TYPED_TEST(SingularValues, FactorsAreOrthogonalAndRestoreTheMatrix)
{
    using T = TypeParam;
    // Shapes on both sides of m < n, since the factors come out in different arrays there, with
    // single rows and columns, nearly square ones and sizes up to 200.
    const std::pair<Integer, Integer> shapes[] = {{1, 1},  {1, 5},   {4, 1},    {2, 2},    {7, 5},    {16, 17},
                                                  {40, 9}, {33, 33}, {70, 130}, {130, 70}, {200, 200}};
    for (const auto& [m, n] : shapes)
        for (const auto& [name, a] : matrices<T>(m, n)) {
            SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n) + ", " + name);
            const Matrix<T> b = random_matrix<T>(m, 3);
            const auto s = decompose(a, true, true, b);
            expect_sorted(s.values);
            EXPECT_LE(lack_of_orthogonality(s.q), bound);
            EXPECT_LE(lack_of_orthogonality(adjoint(s.p_adjoint)), bound);
            EXPECT_LE(difference(s.q * diagonal<T>(s.values) * s.p_adjoint, a), bound);
            EXPECT_LE(difference(block(s.b, std::min(m, n), 3), adjoint(s.q) * b), bound);
            // If m > n, q has only n columns and the check above sees n rows of b, 9 of 40 for the
            // shape 40 x 9. The whole transformation keeps the norm of b, so comparing norms
            // covers the other rows too.
            EXPECT_LE(std::fabs(frobenius_norm(s.b) / frobenius_norm(b) - 1.0), bound * m * xel::precision);

            // What is wanted besides makes no difference.
            for (const auto& [want_q, want_p] : {std::pair{true, false}, {false, true}, {false, false}}) {
                const auto part = decompose(a, want_q, want_p, b);
                EXPECT_LE(distance(part.values, s.values), bound);
                EXPECT_LE(difference(part.b, s.b), bound);
                if (want_q) {
                    EXPECT_LE(difference(part.q, s.q), bound);
                }
                if (want_p) {
                    EXPECT_LE(difference(part.p_adjoint, s.p_adjoint), bound);
                }
            }
        }
}

TYPED_TEST(SingularValues, AreThoseOfKnownMatrices)
{
    using T = TypeParam;
    // Q D P^H with the factors of random matrices.
    for (const auto& [m, n] : {std::pair<Integer, Integer>{50, 50}, {90, 40}, {40, 90}}) {
        SCOPED_TRACE(std::to_string(m) + " x " + std::to_string(n));
        const Integer k = std::min(m, n);
        // Only the orthogonal factors of the two random matrices are used: left.q is m x k and
        // right.p_adjoint k x n. The right-hand sides have no columns.
        const auto left = decompose(random_matrix<T>(m, k), true, true, Matrix<T>(m, 0));
        const auto right = decompose(random_matrix<T>(k, n), true, true, Matrix<T>(k, 0));
        std::vector<double> values(k);
        // A value that occurs five times, then 0.5^5 = 0.03125 and on by halves, down to about
        // 1.8e-15 for k = 50. They are in descending order already, as the comparison by position
        // needs.
        for (Integer i = 0; i < k; ++i) values[i] = i < 5 ? 3.0 : std::pow(0.5, i);
        const Matrix<T> a = left.q * diagonal<T>(values) * right.p_adjoint;
        EXPECT_LE(distance(decompose(a, false, false, Matrix<T>(m, 0)).values, values), bound);
    }

    // The Hilbert matrix of order 5, from a computation with 50 digits.
    const double hilbert[] = {1.5670506910982307955, 0.20853421861101333591, 0.011407491623419806559,
                              0.00030589804015119172688, 3.2879287721718629571e-6};
    const auto s = decompose(hilbert_matrix<T>(5, 5), false, false, Matrix<T>(5, 0));
    EXPECT_LE(distance(s.values, {hilbert, hilbert + 5}), bound);
}

TYPED_TEST(SingularValues, OfTrianglesLeaveTheRestAlone)
{
    using T = TypeParam;
    for (const Integer n : {1, 2, 3, 30, 150})
        for (const bool want_q : {false, true})
            for (const bool want_p : {false, true}) {
                SCOPED_TRACE(std::to_string(n) + (want_q ? " Q" : "") + (want_p ? " P" : ""));
                const Matrix<T> full = random_matrix<T>(n, n), b = random_matrix<T>(n, 2), r = upper_part(full);
                // The function gets the full matrix, with random numbers below the diagonal, while
                // r is what it should see. If it used the lower part, its values would differ from
                // those of r.
                Matrix<T> a = full, q(n, n), c = b;
                std::vector<double> values(n), e(n);
                Integer iter, failinfo;
                ErrorRecord fail;
                Functions<T>::triangular(n, a.data(), n, 2, c.data(), 2, want_q, want_q ? q.data() : nullptr, n,
                                         values.data(), want_p, &iter, e.data(), &failinfo, &fail);
                ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
                EXPECT_LE(distance(values, decompose(r, false, false, b).values), bound);
                // Without P^H the part below the diagonal must come back bit for bit. With it, a
                // is overwritten as a whole by P^H, which can be checked against r only if Q is
                // there too; otherwise orthogonality has to do.
                if (!want_p) {
                    for (Integer i = 0; i < n; ++i)
                        for (Integer j = 0; j < i; ++j) ASSERT_EQ(a(i, j), full(i, j));
                } else if (want_q) {
                    EXPECT_LE(difference(q * diagonal<T>(values) * a, r), bound);
                } else {
                    EXPECT_LE(lack_of_orthogonality(a), bound);
                }
                if (want_q) {
                    EXPECT_LE(difference(c, adjoint(q) * b), bound);
                }
            }
}

TYPED_TEST(SingularValues, RotationsLeadToTheBidiagonalForm)
{
    using T = TypeParam;
    for (const Integer n : {1, 2, 3, 8, 70})
        for (const Kind kind : all_kinds) {
            SCOPED_TRACE(std::to_string(n) + ", kind " + std::to_string(int(kind)));
            const Matrix<T> r = upper_part(test_matrix<T>(kind, n, n)), b = random_matrix<T>(n, 3);
            Matrix<T> a = r, q(n, n), y = b;
            std::vector<double> d(n), e(n);
            ErrorRecord fail;
            Functions<T>::reduce(n, a.data(), n, d.data(), e.data(), 3, y.data(), 3, true, q.data(), n, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(lack_of_orthogonality(q), bound);
            EXPECT_LE(difference(y, adjoint(q) * b), bound);

            // After the reduction a keeps what describes the right factor. The copy p is needed
            // because use_right_factor is tried in two ways: with columns in z it applies P^H to
            // them, with none it writes P^H over the matrix.
            Matrix<T> z = b, p = a, bidiagonal = diagonal<T>(d);
            // Here e[i] stands to the right of d[i], so only the first n - 1 elements of e belong
            // to the form, and none if n = 1.
            for (Integer i = 0; i + 1 < n; ++i) bidiagonal(i, i + 1) = number<T>(e[i]);
            Functions<T>::use_right_factor(n, a.data(), n, 3, z.data(), 3, &fail);
            Functions<T>::use_right_factor(n, p.data(), n, 0, nullptr, 0, &fail);
            ASSERT_EQ(fail.code, XE_NOERROR) << fail.message;
            EXPECT_LE(lack_of_orthogonality(p), bound);
            EXPECT_LE(difference(z, p * b), bound);
            EXPECT_LE(difference(q * bidiagonal * p, r), bound);
        }
}

// Row 0 of this matrix is cleared by one rotation, whose tangent is 4/3, row 1 by none.
TEST(BidiagonalForm, KeepsTheTangentsInTheTriangle)
{
    double a[] = {1.0, 3.0, 4.0, 0.0, 2.0, 0.0, 0.0, 0.0, 5.0}, d[3], e[2];
    f02swc(3, a, 3, d, e, 0, nullptr, 0, false, nullptr, 0, nullptr);
    EXPECT_DOUBLE_EQ(a[2], 4.0 / 3.0);
    // The rotation of columns 1 and 2 takes (3, 4) to length sqrt(9 + 16) = 5. Either sign would
    // do, hence the absolute value. The cleared place a[2] is free to keep the tangent.
    EXPECT_DOUBLE_EQ(std::fabs(e[0]), 5.0);
    // The diagonal and the one above it are left in the triangle as well, identical to d and e.
    EXPECT_EQ(a[1], e[0]);
    EXPECT_EQ(a[4], d[1]);
}

TEST(SingularValuesOfColumns, AgreeWithThoseOfRows)
{
    constexpr Integer n = 12;
    const Matrix<double> r = upper_part(random_matrix<double>(n, n)), b = random_matrix<double>(n, 3);
    const auto by_columns = [](const Matrix<double>& a) { return stored(Order::by_columns, a); };
    std::vector<double> values(n), d(n), e(n), work(2 * n);

    // For q only the size and the stride of this copy matter, as its contents are overwritten.
    auto a = by_columns(r), q = by_columns(r), c = by_columns(b);
    Integer ifail = -1;
    f02wuf_f(n, a.data(), a.stride(), 3, c.data(), c.stride(), true, q.data(), q.stride(), values.data(), true,
             work.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    EXPECT_LE(difference(plain(q, n, n) * diagonal<double>(values) * plain(a, n, n), r), bound);
    EXPECT_LE(difference(plain(c, n, 3), adjoint(plain(q, n, n)) * b), bound);

    // The call above replaced a by P^T and c by Q^T b, so the reduction needs fresh copies. q is
    // output alone and can be used again.
    a = by_columns(r), c = by_columns(b);
    auto z = by_columns(b);
    f02swz_f(n, a.data(), a.stride(), d.data(), e.data(), 3, c.data(), c.stride(), true, q.data(), q.stride(), &ifail);
    EXPECT_EQ(ifail, 0);
    // The order matters: the first call applies the rotations kept in a to z, the second
    // overwrites them with P^T itself, which the checks below then take from a.
    f02sxz_f(n, a.data(), a.stride(), 3, z.data(), z.stride(), work.data(), &ifail);
    f02sxz_f(n, a.data(), a.stride(), 0, nullptr, 0, work.data(), &ifail);
    EXPECT_EQ(ifail, 0);
    Matrix<double> bidiagonal = diagonal<double>(d);
    for (Integer i = 0; i + 1 < n; ++i) bidiagonal(i, i + 1) = e[i];
    EXPECT_LE(difference(plain(q, n, n) * bidiagonal * plain(a, n, n), r), bound);
    EXPECT_LE(difference(plain(c, n, 3), adjoint(plain(q, n, n)) * b), bound);
    EXPECT_LE(difference(plain(z, n, 3), plain(a, n, n) * b), bound);

    ifail = 1;
    // A stride of 11 is too short for columns of 12 elements.
    f02wuf_f(n, a.data(), n - 1, 0, nullptr, 0, false, nullptr, 0, values.data(), true, work.data(), &ifail);
    EXPECT_EQ(ifail, -1);
}

TYPED_TEST(SingularValues, DontConvergeWithInfinitiesAndNans)
{
    using T = TypeParam;
    for (const double bad : {std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()})
        for (const auto& [m, n] : {std::pair<Integer, Integer>{4, 4}, {6, 3}, {3, 6}}) {
            Matrix<T> a = random_matrix<T>(m, n), q(m, m), p(n, n);
            // The last element belongs to the last row and the last column, so it takes part in
            // every shape.
            a(m - 1, n - 1) = number<T>(bad);
            std::vector<double> values(std::min(m, n)), e(values);
            Integer iter, failinfo = 0;
            ErrorRecord fail;
            Functions<T>::general(m, n, a.data(), n, 0, nullptr, 0, true, q.data(), m, values.data(), true, p.data(), n,
                                  &iter, e.data(), &failinfo, &fail);
            EXPECT_EQ(fail.code, XE_QR_NOT_CONV);
            // failinfo starts at 0, so the function must have set it. It names all min(m, n)
            // values, and each of them is NaN, so that none can be taken for a result.
            EXPECT_EQ(failinfo, std::min(m, n));
            for (const double value : values) EXPECT_TRUE(std::isnan(value));
        }
}

TYPED_TEST(SingularValues, RefuseWrongAndHugeSizes)
{
    // An m of 0 is answered before n is looked at, so the first case succeeds with n = -1. In the
    // last one a tdq of 0 passes because Q would go into a for m >= n, and only P^H needs a stride
    // of its own.
    const struct {
        Integer m, n, tda, ncolb, tdb, tdq, tdp, code;
        const char* says;
    } cases[] = {
        {0, -1, 0, 0, 0, 0, 0, XE_NOERROR, ""},
        {-1, 2, 2, 0, 0, 9, 9, XE_INT_ARG_LT, "m must not be less than 0"},
        {2, -1, 2, 0, 0, 9, 9, XE_INT_ARG_LT, "n must not be less than 0"},
        {2, 3, 2, 0, 0, 9, 9, XE_2_INT_ARG_LT, "tda"},
        {2, 3, 3, -1, 0, 9, 9, XE_INT_ARG_LT, "ncolb"},
        {2, 3, 3, 2, 1, 9, 9, XE_2_INT_ARG_LT, "tdb"},
        {2, 3, 3, 0, 0, 1, 9, XE_TDQ_LT_M, "tdq"},
        {3, 2, 2, 0, 0, 0, 1, XE_TDP_LT_N, std::is_same_v<TypeParam, double> ? "tdpt" : "tdph"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.says);
        ErrorRecord fail;
        // Every array is null: sizes and strides have to be judged before any element is touched.
        Functions<TypeParam>::general(c.m, c.n, nullptr, c.tda, c.ncolb, nullptr, c.tdb, true, nullptr, c.tdq, nullptr,
                                      true, nullptr, c.tdp, nullptr, nullptr, nullptr, &fail);
        EXPECT_EQ(fail.code, c.code);
        EXPECT_TRUE(fail.says(c.says)) << fail.message;
    }

    ErrorRecord fail;
    Functions<TypeParam>::triangular(3, nullptr, 3, 0, nullptr, 0, true, nullptr, 2, nullptr, true, nullptr, nullptr,
                                     nullptr, &fail);
    EXPECT_EQ(fail.code, XE_TDQ_LT_N);
    constexpr Integer huge = 2000000000;
    Integer iter, failinfo;
    // The matrix is null here too, so the function must give up at its own allocation, before it
    // reads an element.
    Functions<TypeParam>::triangular(huge, nullptr, huge, 0, nullptr, 0, false, nullptr, 0, nullptr, false, &iter,
                                     nullptr, &failinfo, &fail);
    EXPECT_EQ(fail.code, XE_ALLOC_FAIL);
    Functions<TypeParam>::reduce(3, nullptr, 2, nullptr, nullptr, 0, nullptr, 0, false, nullptr, 0, &fail);
    EXPECT_EQ(fail.code, XE_2_INT_ARG_LT);
}

TEST(LongMatrix, NeedsNoMemoryForItsLength)
{
    // A square array of order m would take 10^10 doubles, or 80 GB. The long factor has the shape
    // of the matrix and fits into its place: Q for the tall matrix, P^H for the wide one.
    constexpr Integer m = 100000, n = 10;
    const Matrix<double> a = random_matrix<double>(m, n), none(m, 0);
    const auto tall = decompose(a, true, true, none);
    EXPECT_LE(difference(tall.q * diagonal<double>(tall.values) * tall.p_adjoint, a), bound);
    const auto wide = decompose(adjoint(a), true, true, Matrix<double>(n, 0));
    EXPECT_LE(difference(wide.q * diagonal<double>(wide.values) * wide.p_adjoint, adjoint(a)), bound);
    EXPECT_LE(distance(wide.values, tall.values), bound);
}
