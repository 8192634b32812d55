// Sequences of plane rotations on a matrix: planes, order and formulas, on both sides and in every storage order.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <type_traits>
#include <vector>

#include "support/stored_matrix.hpp"
#include "xel/internal/f06.h"

using xel::test::Order;
using xel::test::StoredMatrix;

namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();

// The value depends on the index alone, so an element taken from the wrong row or column shows up
// as a wrong result. The overload follows the element type.
void set(double& x, Integer k) { x = std::sin(1.0 + k); }
void set(Complex& x, Integer k) { x = {std::sin(1.0 + k), std::cos(2.0 + 3.0 * k)}; }

// (x, y) := (c x + conj(s) y, c y - s x), written out.
void rotate(double c, double s, double& x, double& y)
{
    // The second line needs x as it was before the first one overwrote it.
    const double old = x;
    x = c * x + s * y;
    y = c * y - s * old;
}
void rotate(double c, Complex s, Complex& x, Complex& y)
{
    // The products are spelt out in real parts to fix the rounding, because the results are later
    // compared exactly.
    const Complex old = x;
    x.re = c * x.re + (s.re * y.re + s.im * y.im);
    x.im = c * x.im + (s.re * y.im - s.im * y.re);
    y.re = c * y.re - (s.re * old.re - s.im * old.im);
    y.im = c * y.im - (s.re * old.im + s.im * old.re);
}
void rotate(double c, double s, Complex& x, Complex& y)
{
    // A real sine does not mix the real and imaginary parts, so each part turns as a real pair.
    rotate(c, s, x.re, y.re);
    rotate(c, s, x.im, y.im);
}

template <class T, class S, class Kernel>
void check(const char* name, Order order, Kernel kernel)
{
    // Builds the expected matrix one rotation at a time with the plain rotate above, then asks the
    // kernel for the same and demands equality to the last bit. T is the type of the elements, S
    // that of the sines.
    SCOPED_TRACE(name);
    struct Case {
        // Planes count from 1. The last four cases must change nothing: k1 below 1, k2 equal to
        // k1, k2 past the edge of the matrix, and no rows.
        Integer m, n, k1, k2;
    };
    // The larger ones go beyond the numbers of lines that the kernels take at a time.
    const Case cases[] = {{3, 3, 1, 3}, {5, 4, 2, 4}, {37, 37, 1, 37}, {21, 37, 4, 20}, {2, 2, 1, 2},
                          {3, 4, 0, 3}, {4, 4, 2, 2}, {3, 3, 1, 4},    {0, 3, 1, 2}};
    for (const auto [m, n, k1, k2] : cases)
        for (const SideOption side : {LeftSide, RightSide, BottomPivot})
            for (const PivotOption pivot : {VariablePivot, TopPivot, BottomPivot, FixedPivot})
                for (const SequenceOption direct : {ForwardSequence, BackwardSequence, OneNorm}) {
                    SCOPED_TRACE(testing::Message() << m << " by " << n << ", " << k1 << " to " << k2 << ", options "
                                                    << side << ' ' << pivot << ' ' << direct);
                    const bool left = side == LeftSide;
                    std::vector<double> c(std::max<Integer>(k2, 1));
                    std::vector<S> s(c.size());
                    for (std::size_t k = 0; k < c.size(); ++k) {
                        // These pairs do not satisfy c * c + s * s = 1. Only the arithmetic is
                        // compared, so they need not.
                        c[k] = std::cos(0.7 * k);
                        set(s[k], static_cast<Integer>(k));
                    }
                    StoredMatrix<T> a(order, m, n, T{});
                    for (Integer i = 0; i < m; ++i)
                        for (Integer j = 0; j < n; ++j) set(a(i, j), 5 * i + 3 * j);

                    StoredMatrix<T> expected = a;
                    // Options outside their own group, such as BottomPivot given as a side, must
                    // also leave the matrix as it was.
                    const bool does_something = k1 >= 1 && k2 > k1 && m > 0 && side != BottomPivot &&
                                                k2 <= (left ? m : n) && pivot != FixedPivot && direct != OneNorm;
                    for (Integer step = k1; does_something && step < k2; ++step) {
                        // With k1 = 2 and k2 = 4, forward takes k = 2, 3 and backward k = 3, 2.
                        const Integer k = direct == ForwardSequence ? step : k1 + k2 - 1 - step;
                        // Zero-based lines of the plane. For k1 = 2, k2 = 4 and k = 2 they are 1
                        // and 2 for a variable or top pivot, 1 and 3 for a bottom one; for k = 3
                        // the top pivot gives 1 and 3.
                        const Integer p = (pivot == TopPivot ? k1 : k) - 1, q = (pivot == BottomPivot ? k2 : k + 1) - 1;
                        // Sines and cosines are indexed by k itself, so entries before k1 are
                        // present but unused.
                        S sine = s[k - 1];
                        // From the right the matrix meets the conjugate transpose of the rotation,
                        // which swaps s and conj(s) in the formulas.
                        if constexpr (std::is_same_v<S, Complex>)
                            if (!left) sine.im = -sine.im;
                        for (Integer line = 0; line < (left ? n : m); ++line)
                            if (left) rotate(c[k - 1], sine, expected(p, line), expected(q, line));
                            else rotate(c[k - 1], sine, expected(line, p), expected(line, q));
                    }
                    kernel(side, pivot, direct, m, n, k1, k2, c.data(), s.data(), a.data(), a.stride());
                    EXPECT_TRUE(a == expected);
                }

    // On the left an identity multiplies infinities by zero; on the right it is passed over.
    for (const PivotOption pivot : {VariablePivot, TopPivot, BottomPivot})
        for (const SequenceOption direct : {ForwardSequence, BackwardSequence}) {
            const double c[] = {1.0, 1.0};
            const S s[2] = {};
            StoredMatrix<T> a(order, 3, 3, T{});
            double infinite;
            set(a(1, 1), 1);
            // Only the first double of the element is replaced, so the same lines serve double and
            // Complex.
            std::memcpy(&infinite, &(a(1, 1)), sizeof infinite);
            infinite = infinity;
            std::memcpy(&(a(1, 1)), &infinite, sizeof infinite);
            const StoredMatrix<T> original = a;
            kernel(RightSide, pivot, direct, 3, 3, 1, 3, c, s, a.data(), a.stride());
            EXPECT_TRUE(a == original);
            kernel(LeftSide, pivot, direct, 3, 3, 1, 3, c, s, a.data(), a.stride());
            // Zero times infinity is NaN, which spreads along the column and makes the comparison
            // fail. Row 1 lies in at least one plane for each of the three pivots.
            EXPECT_FALSE(a == original);
        }
}

}  // namespace

TEST(RotationSequences, ActOnTheirPlanesInTheirOrder)
{
    check<double, double>("f06qxc", Order::by_rows, f06qxc);
    check<double, double>("f06qxf", Order::by_columns, f06qxf);
    check<double, double>("f06qxf_f", Order::by_columns, [](auto side, auto pivot, auto direct, auto... rest) {
        // The options go in as text, in capitals, small letters and whole words, to show that
        // these spellings are taken alike. The last branch of each choice carries the values that
        // must do nothing.
        f06qxf_f(side == LeftSide    ? "L"
                 : side == RightSide ? "right"
                                     : "B",
                 pivot == VariablePivot ? "v"
                 : pivot == TopPivot    ? "T"
                 : pivot == BottomPivot ? "b"
                                        : "F",
                 direct == ForwardSequence    ? "Forward"
                 : direct == BackwardSequence ? "b"
                                              : "O",
                 rest..., 5, 1, 7);
    });
    // Complex elements with real sines here, with complex sines in the next call.
    check<Complex, double>("f06vxc", Order::by_rows, f06vxc);
    check<Complex, Complex>("f06txc", Order::by_rows, f06txc);
}
