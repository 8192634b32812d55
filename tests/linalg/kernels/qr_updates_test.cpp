// Updates of a triangular factor: each is an orthogonal transformation of the whole matrix, which the returned
// rotations repeat with the options that the header names.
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

constexpr double not_a_number = std::numeric_limits<double>::quiet_NaN();
constexpr Integer n = 75;  // more rotations than are applied at a time
// One-based and inclusive; k1 to k2 stands for k2 - k1 rotations. The ranges cover the whole
// factor, a short and a longer inner block, and a single rotation at either end.
constexpr struct {
    Integer k1, k2;
} ranges[] = {{1, n}, {3, 9}, {20, 70}, {1, 2}, {n - 1, n}};

// Reproducible values of moderate size, without a pattern that could hide two swapped elements.
void set(double& x, Integer k) { x = std::sin(1.0 + k); }
void set(Complex& x, Integer k) { x = {std::sin(1.0 + k), std::cos(2.0 + 3.0 * k)}; }
double distance(double a, double b) { return std::fabs(a - b); }
double distance(Complex a, Complex b) { return std::hypot(a.re - b.re, a.im - b.im); }
// The reference for the updates: it applies the rotations to a full matrix packed row by row, so
// the stride equals the number of columns. The overloads let the templates below pick the real or
// the complex routine by element type.
void rotate(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer columns, Integer k1,
            Integer k2, const double* c, const double* s, double* a)
{
    f06qxc(side, pivot, direct, m, columns, k1, k2, c, s, a, columns);
}
// The cosines stay real for complex matrices; only the sines are complex.
void rotate(SideOption side, PivotOption pivot, SequenceOption direct, Integer m, Integer columns, Integer k1,
            Integer k2, const double* c, const Complex* s, Complex* a)
{
    f06txc(side, pivot, direct, m, columns, k1, k2, c, s, a, columns);
}

// What lies below the diagonal.
enum class Form { triangle, hessenberg, row_spike, column_spike };

// An upper triangle, what an update holds beside it, and the rotations. Nothing else of the array may be touched.
template <class T>
struct Factor {
    // One-based and inclusive, as the kernels take them. Rotation k lives at index k - 1 of c and
    // s.
    Integer k1, k2;
    StoredMatrix<T> a;
    std::vector<double> c;
    std::vector<T> s;

    // The whole array starts as NaNs and only the upper triangle is then filled, so whatever lies
    // below the diagonal shows if it is used or overwritten.
    Factor(Order order, Integer k1, Integer k2) : k1(k1), k2(k2), a(order, n, n, unused()), c(n), s(n)
    {
        for (Integer i = 0; i < n; ++i)
            for (Integer j = i; j < n; ++j) set(a(i, j), 11 * i + 5 * j);
        // Each pair satisfies c^2 + |s|^2 = 1. In the complex case the factors 0.6 and 0.8 spread
        // the sine over both components without changing its modulus.
        for (Integer k = 0; k < n; ++k) {
            const double t = 0.4 + 0.9 * k;
            c[k] = std::cos(t);
            if constexpr (std::is_same_v<T, Complex>) s[k] = {std::sin(t) * 0.6, std::sin(t) * 0.8};
            else s[k] = std::sin(t);
        }
        c[k1 - 1] = 1.0;  // an identity among them
        s[k1 - 1] = T{};
    }
    static T unused()
    {
        if constexpr (std::is_same_v<T, Complex>) return {not_a_number, not_a_number};
        else return not_a_number;
    }

    // The whole matrix, row by row.
    std::vector<T> whole(Form form)
    {
        // Starts as zeros, which stand for the places that the triangle leaves out. The array
        // itself holds NaNs there, so it could not be compared directly.
        std::vector<T> full(n * n);
        for (Integer i = 0; i < n; ++i)
            for (Integer j = i; j < n; ++j) full[i * n + j] = a(i, j);
        // An update keeps the elements outside the triangle in s. With k1 = 3 and k2 = 9, s[2] to
        // s[7] are the subdiagonal elements (4, 3) to (9, 8), or row 9 from column 3 to 8, or
        // column 3 from row 4 to 9, counted from one. For a plain triangle s is ignored.
        for (Integer k = k1; k < k2; ++k) {
            if (form == Form::hessenberg) full[k * n + k - 1] = s[k - 1];
            if (form == Form::row_spike) full[(k2 - 1) * n + k - 1] = s[k - 1];
            if (form == Form::column_spike) full[k * n + k1 - 1] = s[k - 1];
        }
        return full;
    }
};

template <class T>
void expect_near(const std::vector<T>& a, const std::vector<T>& b)
{
    // An assertion, not an expectation: it leaves the function before the loop could index past
    // the shorter vector.
    ASSERT_EQ(a.size(), b.size());
    double worst = 0.0;
    for (std::size_t k = 0; k < a.size(); ++k) {
        const double d = distance(a[k], b[k]);
        if (!(d <= worst)) worst = d;
    }
    // The bound is absolute, which suits matrices whose elements start out as sines and cosines.
    EXPECT_LE(worst, 1e-14);
}

// The options with which rotate reproduces an update on the full matrix.
struct Repeated {
    SideOption side;
    PivotOption pivot;
    SequenceOption direct;
};

}  // namespace

TEST(FactorUpdates, MoveBetweenTriangularHessenbergAndSpikedForm)
{
    // Each case pairs an update that leaves the triangular form with the one that restores it.
    // Both work from the same side with the same pivot, and the sequence runs in the opposite
    // direction on the way back.
    const struct {
        const char* name;
        SideOption side;
        Form form;
        // The cosines are only read here, but the sines are replaced by the elements that appear
        // outside the triangle.
        void (*create)(SideOption, Integer, Integer, Integer, const double*, double*, double*, Integer);
        Repeated creation;
        // Takes those elements in s and returns in c and s the rotations that remove them, hence
        // no const.
        void (*remove)(SideOption, Integer, Integer, Integer, double*, double*, double*, Integer);
        Repeated removal;
    } cases[] = {
        {"Hessenberg, rows",
         LeftSide,
         Form::hessenberg,
         f06qvc,
         {LeftSide, VariablePivot, BackwardSequence},
         f06qrc,
         {LeftSide, VariablePivot, ForwardSequence}},
        {"Hessenberg, columns",
         RightSide,
         Form::hessenberg,
         f06qvc,
         {RightSide, VariablePivot, ForwardSequence},
         f06qrc,
         {RightSide, VariablePivot, BackwardSequence}},
        {"row spike",
         LeftSide,
         Form::row_spike,
         f06qwc,
         {LeftSide, BottomPivot, BackwardSequence},
         f06qsc,
         {LeftSide, BottomPivot, ForwardSequence}},
        {"column spike",
         RightSide,
         Form::column_spike,
         f06qwc,
         {RightSide, TopPivot, ForwardSequence},
         f06qsc,
         {RightSide, TopPivot, BackwardSequence}},
    };
    for (const auto& t : cases)
        for (const auto [k1, k2] : ranges) {
            SCOPED_TRACE(testing::Message() << t.name << ", " << k1 << " to " << k2);
            Factor<double> r(Order::by_rows, k1, k2);
            std::vector<double> expected = r.whole(Form::triangle);
            // Must come before the update, which overwrites the sines that this call needs.
            rotate(t.creation.side, t.creation.pivot, t.creation.direct, n, n, k1, k2, r.c.data(), r.s.data(),
                   expected.data());
            t.create(t.side, n, k1, k2, r.c.data(), r.s.data(), r.a.data(), r.a.stride());
            expect_near(r.whole(t.form), expected);

            // From here on the order is reversed: the rotations are a result of this call, so the
            // reference can only be rotated afterwards. It carries on from the spiked or
            // Hessenberg matrix, not from the original triangle.
            t.remove(t.side, n, k1, k2, r.c.data(), r.s.data(), r.a.data(), r.a.stride());
            rotate(t.removal.side, t.removal.pivot, t.removal.direct, n, n, k1, k2, r.c.data(), r.s.data(),
                   expected.data());
            expect_near(r.whole(Form::triangle), expected);

            // Only the triangle is read and written.
            for (Integer i = 0; i < n; ++i)
                for (Integer j = 0; j < i; ++j) EXPECT_TRUE(std::isnan(r.a(i, j)));
        }
}

namespace {

// Rotations from one side would spoil the triangle; the update finds others for the opposite side
// that restore it, and returns them in c and s in place of the given ones.
template <class T, class Update>
void check_kept_triangle(const char* name, Order order, Update update)
{
    for (const SideOption side : {LeftSide, RightSide})
        for (const auto [k1, k2] : ranges) {
            SCOPED_TRACE(testing::Message() << name << ", side " << side << ", " << k1 << " to " << k2);
            Factor<T> r(order, k1, k2);
            std::vector<T> expected = r.whole(Form::triangle);
            // The same direction serves both sides: forward when the given rotations act from the
            // left, backward when they act from the right.
            const SequenceOption direct = side == LeftSide ? ForwardSequence : BackwardSequence;
            const SideOption other = side == LeftSide ? RightSide : LeftSide;
            // Uses the given rotations, so it has to precede the update; the second call to rotate
            // uses the ones that the update returned.
            rotate(side, VariablePivot, direct, n, n, k1, k2, r.c.data(), r.s.data(), expected.data());
            update(side, n, k1, k2, r.c.data(), r.s.data(), r.a.data(), r.a.stride());
            rotate(other, VariablePivot, direct, n, n, k1, k2, r.c.data(), r.s.data(), expected.data());
            expect_near(r.whole(Form::triangle), expected);
        }
}

}  // namespace

TEST(FactorUpdates, RotationsFromOneSideAreBalancedFromTheOther)
{
    check_kept_triangle<double>("f06qtc", Order::by_rows, f06qtc);
    // Turns the side into a letter, in either case, and appends its length. The array is stored by
    // columns here.
    check_kept_triangle<double>("f06qtf_f", Order::by_columns, [](SideOption side, auto... rest) {
        f06qtf_f(side == LeftSide ? "l" : "R", rest..., 1);
    });
    check_kept_triangle<Complex>("f06ttc", Order::by_rows, f06ttc);
}

TEST(FactorUpdates, CyclicPermutationsAreExact)
{
    for (const SideOption side : {LeftSide, RightSide})
        for (const auto [k1, k2] : ranges) {
            SCOPED_TRACE(testing::Message() << "side " << side << ", " << k1 << " to " << k2);
            // The copy is taken before either kernel runs, so that both start from the same
            // factor.
            Factor<double> r(Order::by_rows, k1, k2), same = r;
            const std::vector<double> before = r.whole(Form::triangle);
            std::vector<double> expected = before;
            // From the left, row k2 moves up to k1 and the rows between move down by one: with 3
            // to 9, row 9 becomes row 3 and row 3 becomes row 4. From the right, column k1 goes to
            // k2 and the others move one to the left. Either way one subdiagonal fills up, which
            // the kernel returns in s. Lines outside the range keep their copies from before.
            for (Integer line = 0; line < n; ++line)
                for (Integer k = k1; k <= k2; ++k)
                    if (side == LeftSide) expected[(k == k2 ? k1 - 1 : k) * n + line] = before[(k - 1) * n + line];
                    else expected[line * n + (k == k1 ? k2 : k - 1) - 1] = before[line * n + k - 1];
            f06qnc(side, n, k1, k2, r.s.data(), r.a.data(), r.a.stride());
            // Equality without a tolerance, since a permutation only moves elements.
            EXPECT_EQ(r.whole(Form::hessenberg), expected);
            // The variant that takes a letter has to agree with the other in the triangle and in
            // s.
            f06qnz(side == LeftSide ? "L" : "r", n, k1, k2, same.s.data(), same.a.data(), same.a.stride());
            EXPECT_TRUE(same.a == r.a && same.s == r.s);
        }
}

TEST(FactorUpdates, ARowJoinsTheFactor)
{
    Factor<double> r(Order::by_rows, 1, n);
    // The new row has increment 3 and NaNs in the gaps, so a kernel that ignores the increment
    // picks them up.
    std::vector<double> stacked = r.whole(Form::triangle), x(3 * n, not_a_number);
    for (Integer k = 0; k < n; ++k) {
        // One element is exactly zero, a special case among ordinary ones.
        x[3 * k] = k == 4 ? 0.0 : std::cos(3.0 * k);
        // The reference holds the scaled row as row n + 1 below the triangle, with the same factor
        // -2 that the kernel receives.
        stacked.push_back(-2.0 * x[3 * k]);
    }
    f06qqc(n, -2.0, x.data(), 3, r.a.data(), r.a.stride(), r.c.data(), r.s.data());
    // The rotations clear the added row, and the tangents stand for them.
    rotate(LeftSide, BottomPivot, ForwardSequence, n + 1, n, 1, n + 1, r.c.data(), r.s.data(), stacked.data());
    std::vector<double> expected = r.whole(Form::triangle);
    // Adds a row of zeros: after the rotations nothing may be left of the row that was appended.
    expected.resize(n * (n + 1));
    expect_near(stacked, expected);
    for (Integer k = 0; k < n; ++k) {
        double c, s;
        // The kernel has replaced the row by tangents. Recovering the cosine and sine from them
        // must give the very numbers it returned in c and s.
        f06bcc(x[3 * k], &c, &s);
        EXPECT_EQ(c, r.c[k]);
        EXPECT_EQ(s, r.s[k]);
    }

    const Factor<double> before = r;
    const std::vector<double> tangents = x;
    // With a factor of zero there is nothing to add, so the triangle and the row must stay as they
    // are. The row is compared as bytes because the NaNs in its gaps do not equal themselves.
    f06qqc(n, 0.0, x.data(), 3, r.a.data(), r.a.stride(), r.c.data(), r.s.data());
    EXPECT_TRUE(r.a == before.a && std::memcmp(x.data(), tangents.data(), x.size() * sizeof x[0]) == 0);
}

TEST(FactorUpdates, AReverseTriangleLosesAndRegainsItsForm)
{
    for (const auto [k1, k2] : ranges) {
        SCOPED_TRACE(testing::Message() << k1 << " to " << k2);
        Factor<double> r(Order::by_rows, k1, k2);
        // Row n-1-i of the array is row i of the triangle.
        StoredMatrix<double> reversed(Order::by_rows, n, n, not_a_number);
        // The triangle is turned upside down: its first row goes to the last row of the array. The
        // rest of the array keeps its NaNs.
        for (Integer i = 0; i < n; ++i)
            for (Integer j = i; j < n; ++j) reversed(n - 1 - i, j) = r.a(i, j);
        // Copies the triangle back into r so that whole can add the subdiagonal from r.s. It has
        // to run after every call to f06qzz, which works on the reversed array only.
        const auto read_back = [&] {
            for (Integer i = 0; i < n; ++i)
                for (Integer j = i; j < n; ++j) r.a(i, j) = reversed(n - 1 - i, j);
        };
        std::vector<double> expected = r.whole(Form::triangle);
        // Before the update, as the sines are about to be replaced by the subdiagonal.
        rotate(RightSide, VariablePivot, ForwardSequence, n, n, k1, k2, r.c.data(), r.s.data(), expected.data());
        f06qzz("c", n, k1, k2, r.c.data(), r.s.data(), reversed.data(), reversed.stride());
        read_back();
        expect_near(r.whole(Form::hessenberg), expected);

        // The option may be a whole word or a single letter in lower case. This call returns the
        // rotations that the next rotate repeats.
        f06qzz("Remove", n, k1, k2, r.c.data(), r.s.data(), reversed.data(), reversed.stride());
        read_back();
        rotate(RightSide, VariablePivot, BackwardSequence, n, n, k1, k2, r.c.data(), r.s.data(), expected.data());
        expect_near(r.whole(Form::triangle), expected);
    }
}

TEST(FactorUpdates, UnknownOptionsAndRangesChangeNothing)
{
    // In turn: a side that is no side, k1 below 1, an empty range, a reversed one, k2 beyond n,
    // and a matrix without rows.
    const struct {
        SideOption side;
        const char* letter;
        Integer n, k1, k2;
    } cases[] = {{BottomPivot, "x", n, 1, 3}, {LeftSide, "L", n, 0, 3},      {RightSide, "R", n, 3, 3},
                 {LeftSide, "L", n, 3, 2},    {RightSide, "R", n, 3, n + 1}, {LeftSide, "L", 0, 1, 2}};
    for (const auto& t : cases) {
        Factor<double> r(Order::by_rows, 1, 2);
        const Factor<double> before = r;
        double *const c = r.c.data(), *const s = r.s.data(), *const a = r.a.data();
        const Integer stride = r.a.stride();
        // Two loops, because the functions in this list may write to the cosines and those in the
        // next take them as const, which makes their pointer types differ.
        for (const auto update : {f06qrc, f06qsc, f06qtc}) update(t.side, t.n, t.k1, t.k2, c, s, a, stride);
        for (const auto update : {f06qvc, f06qwc}) update(t.side, t.n, t.k1, t.k2, c, s, a, stride);
        f06qnc(t.side, t.n, t.k1, t.k2, s, a, stride);
        f06qnz(t.letter, t.n, t.k1, t.k2, s, a, stride);
        f06qtf_f(t.letter, t.n, t.k1, t.k2, c, s, a, stride, 1);
        // Its letter names the operation, not a side, so the case of the unknown side passes an
        // unknown operation instead.
        f06qzz(t.side == BottomPivot ? "x" : "C", t.n, t.k1, t.k2, c, s, a, stride);
        // One comparison after all the calls is enough, as each of them must leave the triangle,
        // cosines and sines untouched.
        EXPECT_TRUE(r.a == before.a && r.c == before.c && r.s == before.s) << t.k1 << ' ' << t.k2;
    }
}
