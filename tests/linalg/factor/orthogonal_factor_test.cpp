// A = Q R, the Q of it, and products with that Q.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "support/matrices.hpp"
#include "support/refusal.hpp"
#include "support/stored_matrix.hpp"
#include "xel/internal/f07.h"
#include "xel/internal/f08.h"

using namespace xel::test;

namespace {

// Picks the kernels for an element type, so that the templated checks below run the real and the
// complex routines through the same code. The general template has no body, so an element type
// without a specialisation doesn't compile.
template <class T>
struct Kernels;
template <>
struct Kernels<double> {
    static constexpr auto factorise = f08aef, form = f08aff;
    static constexpr auto multiply = f08agf;
    static constexpr auto factorise_simply = f08aez;
    static constexpr auto form_simply = f08afz;
    static constexpr auto multiply_simply = f08agz;
    // The real kernels take a transpose and the complex ones a conjugate transpose. Neither takes
    // the other's letter, as the refusals of "C" and "T" at the end show.
    static constexpr const char* adjoint = "Transpose";
};
template <>
struct Kernels<Complex> {
    static constexpr auto factorise = f08asf, form = f08atf;
    static constexpr auto multiply = f08auf;
    static constexpr auto factorise_simply = f08asz;
    static constexpr auto form_simply = f08atz;
    static constexpr auto multiply_simply = f08auz;
    static constexpr const char* adjoint = "Conjugate transpose";
};

// A factorised matrix, with what the work array answers as checked by the way.
template <class T>
struct Factorised {
    // Members are initialised in the order of their declaration, so m and n must stand before k,
    // and k before tau, which takes its length from it. k isn't const because a test lowers it to
    // use fewer reflectors.
    Integer m, n, k = std::min(m, n);
    StoredMatrix<T> a;
    // One work array serves all three kernels: the factorisation needs n elements, forming Q one
    // for each column asked for, up to m, and a product one for each column or row of the other
    // matrix.
    std::vector<T> tau = std::vector<T>(k), work = std::vector<T>(std::max({m, n, 1}));
    Integer info = 7;

    explicit Factorised(const Matrix<T>& matrix) : m(matrix.rows), n(matrix.columns), a(stored(Order::by_rows, matrix))
    {
        // Leaves R on and above the diagonal of a, the reflector vectors below it with their
        // leading ones left out, and their scalars in tau. The methods below read all three, so
        // nothing may overwrite a afterwards.
        Kernels<T>::factorise(m, n, a.data(), a.stride(), tau.data(), work.data(), n, &info);
        EXPECT_EQ(info, 0);
        EXPECT_EQ(work[0], number<T>(n));
    }
    Matrix<T> r() { return upper_part(plain(a, m, n)); }
    // The first columns of Q.
    Matrix<T> q(Integer columns)
    {
        // The kernel overwrites the vectors with Q, so it works on a copy and the factorisation
        // stays usable for later calls.
        StoredMatrix<T> q = stored(Order::by_rows, Matrix<T>(m, columns));
        // Reflector j leaves the unit vectors before its own start alone, so the first columns of
        // Q depend on no more than that many reflectors. For a 5 x 2 matrix and 5 columns, k = 2
        // columns are copied and the kernel makes the other three.
        for (Integer i = 0; i < m; ++i)
            for (Integer j = 0; j < std::min(k, columns); ++j) q(i, j) = a(i, j);
        Kernels<T>::form(m, columns, std::min(k, columns), q.data(), q.stride(), tau.data(), work.data(), columns,
                         &info);
        EXPECT_EQ(info, 0);
        return plain(q, m, columns);
    }
    // Returns the product with Q, or with its adjoint unless itself is set, from the side given. C
    // is overwritten by the kernel, hence the copy. The first letter of side decides the length of
    // work: a column count from the left, a row count from the right.
    Matrix<T> multiplied(const char* side, bool itself, const Matrix<T>& matrix)
    {
        StoredMatrix<T> c = stored(Order::by_rows, matrix);
        Kernels<T>::multiply(side, itself ? "n" : Kernels<T>::adjoint, matrix.rows, matrix.columns, k, a.data(),
                             a.stride(), tau.data(), c.data(), c.stride(), work.data(),
                             *side == 'L' ? matrix.columns : matrix.rows, &info);
        EXPECT_EQ(info, 0);
        return plain(c, matrix.rows, matrix.columns);
    }
};

// Checks Q by itself, then Q R = A, then the four products that follow from it: those with Q or
// its adjoint from the left turn A into R and back, those from the right do the same with the
// adjoints of A and R.
template <class T>
void check_factorisation(Kind kind, Integer m, Integer n)
{
    SCOPED_TRACE("kind " + std::to_string(int(kind)) + ", " + std::to_string(m) + " x " + std::to_string(n));
    const Matrix<T> a = test_matrix<T>(kind, m, n);
    Factorised<T> f(a);
    // Q is taken in full, m x m, while R keeps the shape m x n of A. The product then fits for
    // wide and tall matrices alike.
    const Matrix<T> r = f.r(), q = f.q(m);

    EXPECT_LE(lack_of_orthogonality(q), 30.0);
    EXPECT_LE(difference(q * r, a), 30.0);
    EXPECT_LE(difference(f.multiplied("L", false, a), r), 30.0);
    EXPECT_LE(difference(f.multiplied("L", true, r), a), 30.0);
    EXPECT_LE(difference(f.multiplied("R", true, adjoint(a)), adjoint(r)), 30.0);
    EXPECT_LE(difference(f.multiplied("R", false, adjoint(r)), adjoint(a)), 30.0);
}

}  // namespace

TEST(OrthogonalFactor, RestoresTheMatrixFromTheFactors)
{
    // The sizes are square, wide and tall. With 100 x 260 there are 100 reflectors and R is a
    // trapezoid; with 300 x 3 there are just 3.
    for (const Kind kind : all_kinds)
        for (const auto& [m, n] :
             {std::pair<Integer, Integer>{1, 1}, {1, 4}, {5, 2}, {33, 33}, {100, 260}, {200, 130}, {300, 3}}) {
            check_factorisation<double>(kind, m, n);
            check_factorisation<Complex>(kind, m, n);
        }
}

namespace {

// Compares the kernels that take no length of work with those that do. The comparisons are exact,
// without a tolerance, so both must do the same arithmetic in the same order.
template <class T>
void check_simple_doors()
{
    constexpr Integer n = 40;
    const Matrix<T> a = test_matrix<T>(Kind::random, n, n);
    Factorised<T> f(a);
    Matrix<T> simple = a, c = a;
    std::vector<T> tau(n), work(n);
    Integer info = 7;
    Kernels<T>::factorise_simply(n, n, simple.data(), n, tau.data(), work.data(), &info);
    EXPECT_EQ(info, 0);
    EXPECT_EQ(simple.elements, plain(f.a, n, n).elements);
    EXPECT_EQ(tau, f.tau);
    // This product has to come before the forming of Q below, which overwrites the vectors in
    // simple that it needs.
    Kernels<T>::multiply_simply("R", "N", n, n, n, simple.data(), n, tau.data(), c.data(), n, work.data(), &info);
    EXPECT_EQ(info, 0);
    EXPECT_EQ(c.elements, f.multiplied("R", true, a).elements);
    Kernels<T>::form_simply(n, n, n, simple.data(), n, tau.data(), work.data(), &info);
    EXPECT_EQ(info, 0);
    EXPECT_EQ(simple.elements, f.q(n).elements);
}

}  // namespace

TEST(OrthogonalFactor, IsTheSameWithoutALengthOfWork)
{
    check_simple_doors<double>();
    check_simple_doors<Complex>();

    // The last column of a single reflector.
    double by_rows[] = {0.5, 0.0, 7.0}, by_columns[] = {0.5, 7.0};
    // The vector is (0.5, 1) with its 1 implied in the last place, so the 7 there must not count.
    // Its squared length is 1.25 and 2 / 1.25 = 1.6 makes H orthogonal. The last column of H is
    // (0, 1) - 1.6 (0.5, 1) = (-0.8, -0.6).
    const double tau = 1.6;
    Integer info;
    // With a stride of 2 by rows, the second row starts at element 2, which is why by_rows has an
    // element between the two that count. By columns they are neighbours.
    f08cfz(2, 1, 1, by_rows, 2, &tau, nullptr, &info);
    f08cfz_f(2, 1, 1, by_columns, 2, &tau, nullptr, &info);
    EXPECT_DOUBLE_EQ(by_columns[0], -0.8);
    EXPECT_DOUBLE_EQ(by_columns[1], -0.6);
    EXPECT_DOUBLE_EQ(by_rows[0], -0.8);
    EXPECT_DOUBLE_EQ(by_rows[2], -0.6);
}

TEST(OrthogonalFactor, MakesTheDiagonalOfRReal)
{
    Factorised<Complex> f(test_matrix<Complex>(Kind::random, 7, 7));
    // Exactly zero, not just small: each reflector is made to leave a real number on the diagonal.
    // That includes the seventh, which has a single element to work on.
    for (Integer i = 0; i < 7; ++i) EXPECT_EQ(f.a(i, i).im, 0.0);
}

// With the vectors and scalars of a factorisation in reverse, all of Q is reversed.
TEST(OrthogonalFactor, IsFormedFromEitherEndAndInEitherStorageOrder)
{
    // Each case is m, n, k with k <= n <= m. With k = 0 there are no reflectors and Q is the first
    // columns of the unit matrix.
    for (const auto& [m, n, k] :
         {std::array<Integer, 3>{1, 1, 1}, {6, 4, 0}, {6, 4, 3}, {150, 140, 129}, {200, 200, 200}}) {
        SCOPED_TRACE(m);
        // The factorised matrix needs a column even for k = 0. Setting k afterwards makes q()
        // leave that column's reflector out.
        Factorised<double> f(test_matrix<double>(Kind::random, m, std::max<Integer>(k, 1)));
        f.k = k;
        const Matrix<double> q = f.q(n);
        EXPECT_LE(lack_of_orthogonality(q), 30.0);

        // The first k scalars, last one first. For k = 0 tau still has one element; skipping it
        // from the back gives an empty range.
        std::vector<double> work(n), backwards(f.tau.rbegin() + (f.tau.size() - k), f.tau.rend());
        for (const Order order : {Order::by_rows, Order::by_columns})
            for (const bool reversed : {false, true}) {
                // This combination is what q() has already computed.
                if (order == Order::by_rows && !reversed) continue;
                StoredMatrix<double> a = stored(order, Matrix<double>(m, n));
                // Turning the matrix by half a circle puts the vectors into the last k columns,
                // each with its 1 at the lower end. With 6 x 4 and k = 3, element (0, 0) goes to
                // (5, 3) and column 0 stays free.
                for (Integer i = 0; i < m; ++i)
                    for (Integer j = 0; j < k; ++j) (reversed ? a(m - 1 - i, n - 1 - j) : a(i, j)) = f.a(i, j);
                const auto form = order == Order::by_rows ? f08cfy : reversed ? f08cfy_f : f08aff_f;
                Integer info = 7;
                form(m, n, k, a.data(), a.stride(), reversed ? backwards.data() : f.tau.data(), work.data(), n, &info);

                Matrix<double> result(m, n);
                // Turned back in the same way, the reversed result can be compared with q
                // directly.
                for (Integer i = 0; i < m; ++i)
                    for (Integer j = 0; j < n; ++j) result(i, j) = reversed ? a(m - 1 - i, n - 1 - j) : a(i, j);
                EXPECT_EQ(info, 0);
                EXPECT_LE(difference(result, q), 30.0);
            }
    }
}

TEST(OrthogonalFactor, AnswersWithTheLengthOfWorkThatTheBlockSizesAskFor)
{
    Integer info;
    std::vector<double> a(200 * 200), tau(200), work(32 * 200, -7.0);
    // Up to 128 the answer is n itself, but at least 1; for 200 it is 32 * 200 = 6400, although a
    // length of 200 was passed. The answer is thus what would be best, not what was given.
    for (const auto& [n, length] : {std::pair<Integer, double>{0, 1.0}, {128, 128.0}, {200, 6400.0}}) {
        f08aff_f(n, n, n, a.data(), 200, tau.data(), work.data(), 200, &info);
        EXPECT_EQ(work[0], length);
    }

    // The last argument chooses between reading the setting, 0, and writing it, 1. The old value
    // is read first so that it can be put back.
    Integer size = 32, before;
    f07zaz(1, "F08AEF", &before, 0);
    f07zaz(1, "F08AEF", &size, 1);
    f08aef(100, 80, a.data(), 200, tau.data(), work.data(), 80, &info);
    // The setting outlives the call, so leaving it at 32 would change what later factorisations
    // answer. The last check shows that 80 is back in place of 32 * 80 = 2560.
    f07zaz(1, "F08AEF", &before, 1);
    EXPECT_EQ(work[0], 2560.0);
    f08aef(100, 80, a.data(), 200, tau.data(), work.data(), 80, &info);
    EXPECT_EQ(work[0], 80.0);
}

TEST(OrthogonalFactor, RefusesArgumentsThatDontFitTogether)
{
    double a[16] = {}, t[4], w[4];
    Complex ca[16] = {}, ct[4], cw[4];
    using Info = Integer*;
    // The number expected is the position of the refused argument, counted from 1: here m is 1,
    // the stride 4 and the length of work 7.
    expect_info("F08AEF/DGEQRF", 1, [&](Info info) { f08aef(-1, 2, a, 4, t, w, 4, info); });
    // Rows of 2 elements would fit a stride of 3, but the stride must reach the number of rows as
    // well.
    expect_info("F08AEF/DGEQRF", 4, [&](Info info) { f08aef(4, 2, a, 3, t, w, 4, info); });
    expect_info("F08AEF/DGEQRF", 4, [&](Info info) { f08aef(2, 4, a, 3, t, w, 4, info); });  // rows would overlap
    expect_info("F08AEF/DGEQRF", 7, [&](Info info) { f08aef(2, 4, a, 4, t, w, 3, info); });
    expect_info("F08ASF/ZGEQRF", 4, [&](Info info) { f08asf(2, 4, ca, 3, ct, cw, 4, info); });
    expect_info("F08AEZ/DGEQR2", 2, [&](Info info) { f08aez(2, -1, a, 4, t, w, info); });
    expect_info("F08ASZ/ZGEQR2", 2, [&](Info info) { f08asz(2, -1, ca, 4, ct, cw, info); });
    // Q can't have more orthogonal columns than rows, and the next case has more reflectors than
    // columns.
    expect_info("F08AFF/DORGQR", 2, [&](Info info) { f08aff(2, 3, 1, a, 4, t, w, 4, info); });
    expect_info("F08AFF/DORGQR", 3, [&](Info info) { f08aff_f(3, 2, 3, a, 4, t, w, 4, info); });
    expect_info("F08AFZ/DORG2R", 5, [&](Info info) { f08afz(3, 2, 2, a, 2, t, w, info); });
    expect_info("F08CFY/DORGQL", 8, [&](Info info) { f08cfy(3, 2, 2, a, 4, t, w, 1, info); });
    expect_info("F08CFZ/DORG2L", 1, [&](Info info) { f08cfz_f(-3, 2, 2, a, 4, t, w, info); });
    expect_info("F08ATF/ZUNGQR", 8, [&](Info info) { f08atf(3, 2, 2, ca, 4, ct, cw, 1, info); });
    expect_info("F08ATZ/ZUNG2R", 3, [&](Info info) { f08atz(3, 2, 3, ca, 4, ct, cw, info); });
    expect_info("F08AGF/DORMQR", 1, [&](Info info) { f08agf("x", "N", 3, 2, 2, a, 4, t, a, 4, w, 4, info); });
    expect_info("F08AGF/DORMQR", 2, [&](Info info) { f08agf("L", "C", 3, 2, 2, a, 4, t, a, 4, w, 4, info); });
    // From the right, Q has the order of the columns, 2, so it can't consist of 3 reflectors. In
    // the next case work needs an element for each of the 3 rows.
    expect_info("F08AGF/DORMQR", 5, [&](Info info) { f08agf("R", "N", 3, 2, 3, a, 4, t, a, 4, w, 4, info); });
    expect_info("F08AGF/DORMQR", 12, [&](Info info) { f08agf("R", "N", 3, 2, 2, a, 4, t, a, 4, w, 2, info); });
    expect_info("F08AGZ/DORM2R", 10, [&](Info info) { f08agz("R", "N", 3, 2, 2, a, 4, t, a, 1, w, info); });
    expect_info("F08AUF/ZUNMQR", 2, [&](Info info) { f08auf("L", "T", 3, 2, 2, ca, 4, ct, ca, 4, cw, 4, info); });
    expect_info("F08AUZ/ZUNM2R", 7, [&](Info info) { f08auz("L", "C", 3, 2, 2, ca, 2, ct, ca, 4, cw, info); });
}
