// Balancing and the reduction of general matrices to upper Hessenberg form, real and complex.
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/stored_matrix.hpp"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Gives the test templates one set of names for the real and the complex routines, chosen by the
// element type.
template <class T>
struct Kernels;
template <>
struct Kernels<double> {
    static constexpr auto balance = f08nhf;
    static constexpr auto undo = f08njf;
    static constexpr auto reduce = f08nef;
    static constexpr auto multiply = f08ngf;
    static constexpr auto panel = f08ney;
    static constexpr const char* adjoint = "T";
};
template <>
struct Kernels<Complex> {
    static constexpr auto balance = f08nvf;
    static constexpr auto undo = f08nwf;
    static constexpr auto reduce = f08nsf;
    static constexpr auto multiply = f08nuf;
    static constexpr auto panel = f08nsy;
    // The complex routine that multiplies by Q takes "C" for the adjoint and refuses "T", so the
    // letter has to depend on the type.
    static constexpr const char* adjoint = "C";
};

// Upper triangular outside of the rows and columns ilo to ihi.
template <class T>
Matrix<T> with_range(Matrix<T> a, Integer ilo, Integer ihi)
{
    // For ilo = 4 and ihi = 9 this clears what lies below the diagonal in columns 1 to 3 and in
    // rows 10 and beyond. The block of rows and columns 4 to 9 stays full.
    for (Integer i = 0; i < a.rows; ++i)
        for (Integer j = 0; j < i; ++j)
            if (j < ilo - 1 || i >= ihi) a(i, j) = T{};
    return a;
}

// Reduces a copy of the matrix with a workspace of room elements, then rebuilds Q from the stored
// reflectors to compare both Q H Q' with A and Q' A Q with H. Room must be at least n, because the
// multiplications use the same workspace and announce n elements of it.
template <class T>
void check_reduction(const Matrix<T>& a, Integer ilo, Integer ihi, Integer room)
{
    const Integer n = a.rows;
    SCOPED_TRACE(std::to_string(n) + ": " + std::to_string(ilo) + " to " + std::to_string(ihi));
    Matrix<T> h = a;
    // The one element beyond room is a guard: it has to keep its -7 through the reduction. For n =
    // 1 there are no reflectors, but tau still gets an element.
    std::vector<T> tau(std::max(n - 1, 1), number<T>(-7.0)), work(room + 1, number<T>(-7.0));
    Integer info = 7;
    Kernels<T>::reduce(n, ilo, ihi, h.data(), n, tau.data(), work.data(), room, &info);
    ASSERT_EQ(info, 0);
    EXPECT_EQ(work[0], number<T>(1.0));
    EXPECT_EQ(work[room], number<T>(-7.0));
    // Reflectors outside the range have to be trivial. With ilo = 5 and ihi = 43, tau(5) to
    // tau(42) are free and the others must be exactly zero.
    for (Integer i = 1; i < n; ++i) {
        if (i < ilo || i >= ihi) {
            EXPECT_EQ(tau[i - 1], T{}) << i;
        }
    }

    // The factor c is taken by value, so each call returns a fresh product and the calls can be
    // nested.
    const auto multiply = [&](const char* side, const char* trans, Matrix<T> c) {
        Kernels<T>::multiply(side, trans, n, n, ilo, ihi, h.data(), n, tau.data(), c.data(), n, work.data(), n, &info);
        EXPECT_EQ(info, 0);
        return c;
    };
    // Below the first subdiagonal h still holds the reflectors, so they are cut off before h is
    // used as a matrix.
    const Matrix<T> q = multiply("L", "N", unit_matrix<T>(n)), reduced = upper_part(h, -1);
    EXPECT_LE(lack_of_orthogonality(q), 30.0);
    EXPECT_LE(difference(q * reduced * adjoint(q), a), 30.0);
    EXPECT_LE(difference(multiply("R", "N", multiply("L", Kernels<T>::adjoint, a)), reduced), 30.0);
}

template <class T>
void check_reductions()
{
    for (const Kind kind : all_kinds)
        for (const Integer n : {1, 2, 3, 30, 200}) {
            SCOPED_TRACE(int(kind));
            check_reduction(test_matrix<T>(kind, n, n), 1, n, n);
        }
    // The ranges are a single row, where nothing is left to do, one inside the matrix, and one
    // touching either end.
    const Matrix<T> a = test_matrix<T>(Kind::random, 50, 50);
    for (const auto& [ilo, ihi] : {std::pair<Integer, Integer>{7, 7}, {5, 43}, {1, 20}, {20, 50}})
        check_reduction(with_range(a, ilo, ihi), ilo, ihi, 50);
}

}  // namespace

TEST(HessenbergReduction, IsASimilarityWithinItsRange)
{
    check_reductions<double>();
    check_reductions<Complex>();
    // The only call with more workspace than one vector: 33 times the order.
    check_reduction(with_range(test_matrix<double>(Kind::random, 200, 200), 4, 195), 4, 195, 33 * 200);
}

namespace {

// What a panel leaves is Q' A in its own columns, and A V T beside it.
template <class T>
void check_panel()
{
    constexpr Integer n = 12, count = 5;
    const Matrix<T> a = test_matrix<T>(Kind::random, n, n);
    Matrix<T> panel = a, t(count, count), y(n, count), v(n, count);
    std::vector<T> tau(count);
    // The panel starts at column 1. The leading dimension of t and y is their number of columns,
    // since the matrices are stored by rows.
    Kernels<T>::panel(n, 1, count, panel.data(), n, tau.data(), t.data(), count, y.data(), count);
    // The leading 1 of each reflector isn't stored, because its place at (j + 1, j) holds the
    // subdiagonal element of the reduced matrix. The first row of V is zero.
    for (Integer j = 0; j < count; ++j)
        for (Integer i = j + 1; i < n; ++i) v(i, j) = i == j + 1 ? number<T>(1.0) : panel(i, j);

    EXPECT_LE(difference(y, a * v * upper_part(t)), 30.0);
    // This builds Q = I - V T V' from the parts of the panel. What lies below the diagonal of t
    // isn't part of T and is left out.
    Matrix<T> q = unit_matrix<T>(n), change = v * upper_part(t) * adjoint(v);
    for (std::size_t k = 0; k < q.elements.size(); ++k) q.elements[k] -= change.elements[k];
    EXPECT_LE(lack_of_orthogonality(q), 30.0);
    const Matrix<T> similar = adjoint(q) * a * q;
    // In the columns of the panel the similarity is complete: down to the first subdiagonal the
    // elements come from the panel, and below that they must vanish. In column 0 these are rows 0
    // and 1, with zeros in rows 2 to 11.
    for (Integer j = 0; j < count; ++j)
        for (Integer i = 0; i < n; ++i)
            EXPECT_LE(size(similar(i, j) - (i <= j + 1 ? panel(i, j) : T{})), 1e-13) << i << ", " << j;
}

}  // namespace

TEST(HessenbergReduction, NeedsNoMoreWorkThanAVector)
{
    constexpr Integer n = 30;
    const Matrix<double> a = test_matrix<double>(Kind::random, n, n);
    const Matrix<Complex> b = test_matrix<Complex>(Kind::random, n, n);
    Matrix<double> h = a, other_h = a;
    Matrix<Complex> g = b, other_g = b;
    std::vector<double> tau(n), work(n);
    std::vector<Complex> scalars(n), complex_work(n);
    Integer info = 7;
    f08nef(n, 2, n, h.data(), n, tau.data(), work.data(), n, &info);
    f08nez(n, 2, n, other_h.data(), n, tau.data(), work.data(), &info);
    EXPECT_EQ(info, 0);
    f08nsf(n, 2, n, g.data(), n, scalars.data(), complex_work.data(), n, &info);
    f08nsz(n, 2, n, other_g.data(), n, scalars.data(), complex_work.data(), &info);
    EXPECT_EQ(info, 0);
    // With n elements of workspace the driver has to do the same operations as the unblocked
    // routine, so the results, reflectors included, agree bit for bit.
    EXPECT_EQ(h.elements, other_h.elements);
    EXPECT_EQ(g.elements, other_g.elements);
}

TEST(HessenbergReduction, HandsOutItsPanels)
{
    check_panel<double>();
    check_panel<Complex>();
}

namespace {

// The initial values can't be results of a successful call, so an output that was never written
// shows up.
struct Balanced {
    Integer ilo = -1, ihi = -1, info = 7;
    std::vector<double> scale;
};

// Overwrites a with the balanced matrix and returns what is needed to undo it.
template <class T>
Balanced balance(const char* job, Matrix<T>& a)
{
    Balanced b;
    b.scale.assign(a.rows, -7.0);
    // A leading dimension has to be at least 1, even for an empty matrix.
    Kernels<T>::balance(job, a.rows, a.data(), std::max(a.rows, 1), &b.ilo, &b.ihi, b.scale.data(), &b.info);
    EXPECT_EQ(b.info, 0);
    return b;
}

// The eigenvectors of a diagonal matrix, taken back, show by which X the balanced matrix is X^-1 A X.
template <class T>
void check_balancing(const char* job, const Matrix<T>& a)
{
    const Integer n = a.rows;
    SCOPED_TRACE(job);
    Matrix<T> balanced = a, right = unit_matrix<T>(n), left = right;
    const Balanced b = balance(job, balanced);
    Integer info = 7;
    // Applied to the unit matrix, "R" yields X itself and "L" yields the inverse of its adjoint.
    // Their product must then be the unit matrix, and adjoint(left) A right the balanced matrix.
    Kernels<T>::undo(job, "R", n, b.ilo, b.ihi, b.scale.data(), n, right.data(), n, &info);
    EXPECT_EQ(info, 0);
    Kernels<T>::undo(job, "L", n, b.ilo, b.ihi, b.scale.data(), n, left.data(), n, &info);
    EXPECT_EQ(info, 0);
    EXPECT_LE(difference(adjoint(left) * right, unit_matrix<T>(n)), 10.0);
    EXPECT_LE(difference(adjoint(left) * a * right, balanced), 10.0);
    // Only this job both isolates eigenvalues and scales, so only here are the zeros outside of
    // the range and similar row and column sums to be expected.
    if (*job == 'B') {
        EXPECT_EQ(with_range(balanced, b.ilo, b.ihi).elements, balanced.elements);
        EXPECT_GT(b.ilo, 1);
        EXPECT_LT(b.ihi, n);
        for (Integer i = b.ilo - 1; i < b.ihi; ++i) {
            double row = 0.0, column = 0.0;
            for (Integer j = b.ilo - 1; j < b.ihi; ++j) {
                // A diagonal scaling leaves the diagonal alone, so it says nothing about the
                // balance.
                if (i == j) continue;
                row += size(balanced(i, j));
                column += size(balanced(j, i));
            }
            EXPECT_LT(row, 20.0 * column);
            EXPECT_LT(column, 20.0 * row);
        }
    }
}

// Rows and columns 4 to 9 of 12 can't be isolated; all are badly scaled, and their order is mixed up.
template <class T>
Matrix<T> unbalanced()
{
    constexpr Integer n = 12;
    const Matrix<T> a = with_range(test_matrix<T>(Kind::random, n, n), 4, 9);
    Matrix<T> b(n, n);
    // Since 5 and 12 have no common factor, i * 5 % 12 is a permutation: rows 0, 1, 2, 3 go to 0,
    // 5, 10, 3. The row factors are 1, 1e9, 1e6 and 1e3 in turn, and the columns get their
    // reciprocals, so the eigenvalues don't change.
    for (Integer i = 0; i < n; ++i)
        for (Integer j = 0; j < n; ++j)
            b(i * 5 % n, j * 5 % n) = a(i, j) * std::pow(10.0, i * 7 % 4 * 3.0 - j * 7 % 4 * 3.0);
    return b;
}

}  // namespace

TEST(Balancing, IsASimilarityThatItsInverseTakesBack)
{
    for (const char* job : {"N", "P", "S", "B"}) {
        check_balancing(job, unbalanced<double>());
        check_balancing(job, unbalanced<Complex>());
    }
}

TEST(Balancing, IsTheSameInEitherStorageOrder)
{
    const Matrix<double> a = unbalanced<double>();
    Matrix<double> by_rows = a;
    StoredMatrix<double> by_columns = stored(Order::by_columns, a);
    const Balanced b = balance("B", by_rows);
    // The copy gives c.scale its length before the routine writes to it.
    Balanced c = b;
    f08nhf_f("Both", a.rows, by_columns.data(), by_columns.stride(), &c.ilo, &c.ihi, c.scale.data(), &c.info, 4);
    EXPECT_EQ(plain(by_columns, a.rows, a.rows).elements, by_rows.elements);
    EXPECT_EQ(c.scale, b.scale);
    EXPECT_EQ(c.ilo, b.ilo);
    EXPECT_EQ(c.ihi, b.ihi);
}

TEST(Balancing, KnowsTheSimpleCases)
{
    Matrix<double> nothing(0, 0), triangle = upper_part(test_matrix<double>(Kind::random, 3, 3)), skew(2, 2);
    const Balanced none = balance("B", nothing), isolated = balance("B", triangle);
    // For an empty matrix the range is empty, which is written as 1 to 0.
    EXPECT_EQ(none.ilo, 1);
    EXPECT_EQ(none.ihi, 0);
    EXPECT_EQ(isolated.ilo, 1);
    EXPECT_EQ(isolated.ihi, 1);
    // Each row was isolated in its own place, so the entries are row numbers and not factors.
    EXPECT_EQ(isolated.scale, (std::vector<double>{1.0, 2.0, 3.0}));

    skew.elements = {1.0, 1e6, 1e-6, 1.0};
    // Dividing row 1 by 1e6 and multiplying column 1 by it turns 1e6 and 1e-6 both into 1. The
    // factor isn't a power of two, so the elements are compared with a tolerance of a few units in
    // the last place.
    EXPECT_EQ(balance("S", skew).scale, (std::vector<double>{1e6, 1.0}));
    EXPECT_DOUBLE_EQ(skew(0, 1), 1.0);
    EXPECT_DOUBLE_EQ(skew(1, 0), 1.0);
}

// Sums that overflow and factors at the ends of the range must neither keep the search going nor spoil the matrix.
TEST(Balancing, EndsForElementsOfAnySize)
{
    const double infinity = INFINITY, nan = NAN;
    // In the first matrix the row sum 2e308 overflows. In the second and third the ideal factors
    // sqrt(1e300 / 1e-320) = 1e310 and 1e-314 lie outside the range of normal numbers.
    for (const std::vector<double>& elements : {std::vector<double>{0, 1e308, 1e308, 1, 0, 1, 1, 1, 0},
                                                {1, 1e300, 1e-320, 1},
                                                {1, 1e-320, 1e308, 1},
                                                {1, 5e-324, 5e-324, 1},
                                                {1, infinity, 1, 1},
                                                {1, nan, 1, 1}}) {
        const Integer n = elements.size() == 4 ? 2 : 3;
        Matrix<double> a(n, n);
        Matrix<Complex> z(n, n);
        a.elements = elements;
        // Purely imaginary elements of the same sizes have to lead to identical factors.
        for (std::size_t k = 0; k < elements.size(); ++k) z.elements[k] = {0.0, elements[k]};
        const Balanced b = balance("B", a), c = balance("B", z);
        EXPECT_EQ(b.scale, c.scale);
        // Undoing the balancing needs the factors and their reciprocals, so neither may be zero,
        // subnormal or infinite.
        for (const double scale : b.scale) EXPECT_TRUE(std::isnormal(scale) && std::isnormal(1.0 / scale)) << scale;
        for (std::size_t k = 0; k < elements.size(); ++k)
            EXPECT_EQ(std::isfinite(a.elements[k]), std::isfinite(elements[k])) << k;
    }
}

TEST(HessenbergReduction, RefusesArgumentsThatDontFitTogether)
{
    double a[16] = {}, t[4], w[4];
    Complex ca[16] = {}, ct[4], cw[4];
    Integer lo, hi;
    using Info = Integer*;
    // The number in each call is the position of the argument that has to be refused, counted from
    // 1.
    expect_info("F08NHF/DGEBAL", 1, [&](Info info) { f08nhf("x", 2, a, 4, &lo, &hi, t, info); });
    expect_info("F08NHF/DGEBAL", 4, [&](Info info) { f08nhf_f("S", 3, a, 2, &lo, &hi, t, info, 1); });
    expect_info("F08NVF/ZGEBAL", 2, [&](Info info) { f08nvf("S", -3, ca, 2, &lo, &hi, t, info); });
    expect_info("F08NJF/DGEBAK", 2, [&](Info info) { f08njf("S", "x", 3, 1, 3, t, 2, a, 4, info); });
    // The matrix has 3 rows and 4 columns and is stored by rows, so a leading dimension of 3 is
    // too small although it equals n.
    expect_info("F08NJF/DGEBAK", 9, [&](Info info) { f08njf("S", "L", 3, 1, 3, t, 4, a, 3, info); });
    expect_info("F08NWF/ZGEBAK", 5, [&](Info info) { f08nwf("S", "L", 3, 1, 4, t, 4, ca, 4, info); });
    expect_info("F08NEF/DGEHRD", 2, [&](Info info) { f08nef(3, 4, 4, a, 4, t, w, 4, info); });
    expect_info("F08NEF/DGEHRD", 8, [&](Info info) { f08nef(3, 1, 3, a, 4, t, w, 2, info); });
    expect_info("F08NSF/ZGEHRD", 8, [&](Info info) { f08nsf(3, 1, 3, ca, 4, ct, cw, 2, info); });
    expect_info("F08NEZ/DGEHD2", 3, [&](Info info) { f08nez(3, 2, 1, a, 4, t, w, info); });
    expect_info("F08NSZ/ZGEHD2", 5, [&](Info info) { f08nsz(3, 1, 3, ca, 2, ct, cw, info); });
    // From the left Q has order m = 3, so ihi = 4 is out of range.
    expect_info("F08NGF/DORMHR", 6, [&](Info info) { f08ngf("L", "N", 3, 2, 1, 4, a, 4, t, a, 4, w, 4, info); });
    // From the right the workspace has to hold a vector of m = 3 elements, not of n = 2.
    expect_info("F08NGF/DORMHR", 13, [&](Info info) { f08ngf("R", "T", 3, 2, 1, 2, a, 4, t, a, 4, w, 2, info); });
    expect_info("F08NUF/ZUNMHR", 2, [&](Info info) { f08nuf("L", "T", 3, 2, 1, 3, ca, 4, ct, ca, 4, cw, 4, info); });
    expect_info("F08NUF/ZUNMHR", 11, [&](Info info) { f08nuf("L", "C", 3, 2, 1, 3, ca, 4, ct, ca, 1, cw, 4, info); });
}
