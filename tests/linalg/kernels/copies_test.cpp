// Copies, fills and interchanges: which elements they touch, in every storage order.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "support/stored_matrix.hpp"
#include "xel/internal/f06.h"

using xel::test::Order;
using xel::test::StoredMatrix;

namespace {

// Fills the target before a copy, so that an element left out, or written without need, shows. The
// comparison of stored matrices must therefore take two NaN for equal.
constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();

void set(double& x, double value) { x = value; }
// The imaginary part differs from the real one, so that parts mixed up or left out show.
void set(Complex& x, double value) { x = {value, -2.0 * value}; }
template <class T>
T number(double value)
{
    T x;
    set(x, value);
    return x;
}

// The last kind is one that these functions don't know; holds() is then false everywhere, and
// nothing may be written. The letters come in both cases.
constexpr struct {
    MatrixKind kind;
    const char* letter;
} kinds[] = {{General, "g"}, {UpperTriangular, "U"}, {LowerTriangular, "l"}, {SymmetricUpper, "X"}};

bool holds(MatrixKind kind, Integer i, Integer j)
{
    return kind == General || (kind == UpperTriangular && i <= j) || (kind == LowerTriangular && i >= j);
}

// Tall, wide and square, then a single element and both kinds of empty matrix.
constexpr struct {
    Integer m, n;
} shapes[] = {{4, 2}, {2, 4}, {3, 3}, {1, 1}, {5, 0}, {0, 5}};

template <class T, class Copy>
void check_copy(Order order, Copy copy)
{
    for (const auto [m, n] : shapes)
        for (const auto [kind, letter] : kinds) {
            SCOPED_TRACE(testing::Message() << m << " by " << n << ' ' << letter);
            StoredMatrix<T> a(order, m, n, number<T>(-1.0)), b(order, m, n, number<T>(not_a_number));
            // The elements become 10 i + j, such as 21 at (2, 1), so a value copied to the wrong
            // place is recognised.
            for (Integer i = 0; i < m; ++i)
                for (Integer j = 0; j < n; ++j) a(i, j) = number<T>(10 * i + j);
            // Starts from the NaN of b, so whatever the kind leaves out must stay untouched.
            StoredMatrix<T> expected = b;
            for (Integer i = 0; i < m; ++i)
                for (Integer j = 0; j < n; ++j)
                    if (holds(kind, i, j)) expected(i, j) = a(i, j);
            copy(kind, letter, m, n, a.data(), a.stride(), b.data(), b.stride());
            EXPECT_TRUE(b == expected);
        }
}

template <class T, class Fill>
void check_fill(Order order, Fill fill)
{
    // A diagonal of -0.0 with a fill of 0.0 is stored as 0.0: the two compare equal, so the matrix
    // is filled with one value. A NaN diagonal compares equal to nothing and has to be set apart.
    constexpr struct {
        double fill, diagonal, stored_diagonal;
    } values[] = {{0.0, 1.0, 1.0}, {5.0, 5.0, 5.0}, {0.0, -0.0, 0.0}, {1.0, not_a_number, not_a_number}};
    for (const auto [m, n] : shapes)
        for (const auto [kind, letter] : kinds)
            for (const auto [off, diagonal, stored_diagonal] : values) {
                SCOPED_TRACE(testing::Message() << m << " by " << n << ' ' << letter << ' ' << off << ' ' << diagonal);
                StoredMatrix<T> a(order, m, n, number<T>(-7.0)), expected = a;
                for (Integer i = 0; i < m; ++i)
                    for (Integer j = 0; j < n; ++j)
                        if (holds(kind, i, j)) expected(i, j) = number<T>(i == j ? stored_diagonal : off);
                // A zero compares equal whatever its sign, in each part of a complex number.
                if constexpr (std::is_same_v<T, Complex>)
                    if (off == 0.0 && diagonal == 0.0)
                        for (Integer i = 0; i < std::min(m, n); ++i)
                            if (holds(kind, i, i)) expected(i, i) = number<T>(off);
                fill(kind, letter, m, n, number<T>(off), number<T>(diagonal), a.data(), a.stride());
                EXPECT_TRUE(a == expected);
            }
}

// Interchanges one by one, as the pivots of a factorisation say.
template <class T, class Pivot, class Permute>
void check_permutation(Order order, Permute permute)
{
    // Counted from 1. The repeated 5 makes the order matter: from first to last the pairs 0-1, 1-4
    // and 3-4 change places, and taken backwards the same pairs give another permutation.
    const std::vector<Pivot> pivots{Pivot(2.9), Pivot(5), Pivot(3), Pivot(5), Pivot(5)};  // a fraction is cut off
    const Integer n = static_cast<Integer>(pivots.size()), length = 3;
    for (const bool rows : {true, false})
        for (const bool first_to_last : {true, false}) {
            SCOPED_TRACE(testing::Message() << (rows ? "rows" : "columns") << (first_to_last ? " on" : " back"));
            StoredMatrix<T> b(order, rows ? n : length, rows ? length : n, number<T>(-1.0));
            for (Integer i = 0; i < n; ++i)
                for (Integer k = 0; k < length; ++k) (rows ? b(i, k) : b(k, i)) = number<T>(10 * i + k);
            const StoredMatrix<T> original = b;
            StoredMatrix<T> expected = b;
            for (Integer step = 0; step < n; ++step) {
                const Integer i = first_to_last ? step : n - 1 - step, pivot = static_cast<Integer>(pivots[i]) - 1;
                for (Integer k = 0; k < length; ++k)
                    if (rows) std::swap(expected(i, k), expected(pivot, k));
                    else std::swap(expected(k, i), expected(k, pivot));
            }
            const SideOption side = rows ? LeftSide : RightSide;
            // Rows from first to last and columns from last to first go with Transpose, the other
            // two cases with NoTranspose.
            const bool transpose = rows == first_to_last;
            permute(side, transpose ? Transpose : NoTranspose, n, pivots.data(), length, b.data(), b.stride());
            EXPECT_TRUE(b == expected);
            // Each interchange is its own inverse, so the same ones in the opposite order restore
            // the start.
            permute(side, transpose ? NoTranspose : Transpose, n, pivots.data(), length, b.data(), b.stride());
            EXPECT_TRUE(b == original) << "the opposite option takes it back";

            // b holds the original again, so these four calls pass if they leave it alone: a
            // transpose option and a side that aren't known, then a length of 0 and no
            // interchanges.
            permute(side, ConjugateTranspose, n, pivots.data(), length, b.data(), b.stride());
            permute(BottomPivot, Transpose, n, pivots.data(), length, b.data(), b.stride());
            permute(side, Transpose, n, pivots.data(), 0, b.data(), b.stride());
            permute(side, Transpose, 0, pivots.data(), length, b.data(), b.stride());
            EXPECT_TRUE(b == original) << "unknown options and empty matrices";
        }
}

}  // namespace

TEST(Copies, TakeTheWholeMatrixOrATriangle)
{
    // The functions by rows take the kind as an option, f06qff_f takes its letter, with a 1 for
    // the letter's length at the end. check_copy hands over both, and each lambda drops one.
    check_copy<double>(Order::by_rows, [](auto kind, auto, auto... rest) { f06qfc(kind, rest...); });
    check_copy<double>(Order::by_columns, [](auto, auto letter, auto... rest) { f06qff_f(letter, rest..., 1); });
    check_copy<Complex>(Order::by_rows, [](auto kind, auto, auto... rest) { f06tfc(kind, rest...); });
}

TEST(Fills, SetTheDiagonalApart)
{
    check_fill<double>(Order::by_rows, [](auto kind, auto, auto... rest) { f06qhc(kind, rest...); });
    check_fill<double>(Order::by_columns, [](auto, auto letter, auto... rest) { f06qhf_f(letter, rest..., 1); });
    check_fill<Complex>(Order::by_rows, [](auto kind, auto, auto... rest) { f06thc(kind, rest...); });
}

TEST(Permutations, InterchangeByPivotsAndTakeItBack)
{
    // f06qjc takes whole numbers as pivots; the functions after it take doubles and must cut 2.9
    // off to 2.
    check_permutation<double, Integer>(Order::by_rows, f06qjc);
    check_permutation<double, double>(Order::by_rows, f06qkc);
    check_permutation<Complex, double>(Order::by_rows, f06vkc);
    check_permutation<double, double>(Order::by_columns, f06qkf);
    // Turns the options into letters. Options that aren't known become B and C, so that they reach
    // the function as unknown letters too.
    check_permutation<double, double>(Order::by_columns, [](SideOption side, TransposeOption trans, auto... rest) {
        f06qkf_f(side == LeftSide    ? "l"
                 : side == RightSide ? "Right"
                                     : "B",
                 trans == NoTranspose ? "N"
                 : trans == Transpose ? "t"
                                      : "C",
                 rest..., 5, 1);
    });
}
