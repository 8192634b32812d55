/*
 * Turns a symmetric matrix into a tridiagonal one with the same eigenvalues, touching one triangle
 * only. Large matrices go through panels, whose reflections reach the remaining triangle together
 * as matrix products; the column by column reduction finishes what is left. The vectors stay in
 * the triangle, from which Q can then be formed in place or applied to another matrix. Upper
 * triangles are treated as lower ones walked backwards, so the helpers turn views round before
 * they call kernels.
 */
#include "linalg/factor/tridiagonal_reduction.hpp"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "linalg/factor/orthogonal_factor.hpp"
#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/view_products.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

Triangle<const double> read_only(const Triangle<double>& a)
{
    return {a.origin, a.pitch, a.growth, a.step, a.n, a.reach, a.upper};
}

// y := A x, along the memory whichever way the triangle goes.
void multiply(const LowerHalf& a, Strided<const double> x, Strided<double> y)
{
    const std::ptrdiff_t n = a.order();
    // Reversing the rows and columns of A together with x and y leaves the product the same.
    if (a.lines.step > 0) symmetric_product<double>(read_only(a.lines), 1.0, x, 0.0, y);
    else symmetric_product<double>(read_only(a.lines.reversed()), 1.0, x.reversed(n), 0.0, y.reversed(n));
}

// A := A - x y' - y x'
void subtract_both(const LowerHalf& a, Strided<const double> x, Strided<const double> y)
{
    const std::ptrdiff_t n = a.order();
    if (a.lines.step > 0) symmetric_rank_two_update<double>(a.lines, -1.0, x, y);
    else symmetric_rank_two_update<double>(a.lines.reversed(), -1.0, x.reversed(n), y.reversed(n));
}

// Completes w, which is A v so far: the reflection takes v w' + w v' from A.
void complete(std::ptrdiff_t n, double tau, Strided<const double> v, Strided<double> w)
{
    // With p = tau A v, w is p - tau/2 (p'v) v; the correction accounts for the term with v on
    // both sides. For A = 2, v = 1 and tau = 2, p is 4 and w is 0, so A stays 2, as a reflection
    // by -1 demands.
    scale(n, tau, w);
    axpy(n, -0.5 * tau * dot(n, w, v), v, w);
}

// A := A - V W' - W V'
void subtract_both(std::ptrdiff_t n, std::ptrdiff_t count, MatrixView<double> a, MatrixView<const double> v,
                   MatrixView<const double> w)
{
    const bool backwards = a.down < 0;
    if (backwards) {
        a = a.reversed(n, n);
        v = v.upside_down(n);
        w = w.upside_down(n);
    }
    // Reversal has turned the lower triangle into an upper one.
    const Region region = backwards ? upper_triangle : lower_triangle;
    subtract_products<double>({a, n, n, count, {v}, {w.transposed()}, region});
    subtract_products<double>({a, n, n, count, {w}, {v.transposed()}, region});
}

}  // namespace

// Neighbouring diagonal elements are down + across apart throughout, hence no growth. If the rows
// are not contiguous the columns are taken as lines, and those form an upper triangle.
LowerHalf::LowerHalf(std::ptrdiff_t n, const MatrixView<double>& a)
    : lines{a.first, a.down + a.across, 0, a.down > 0 ? 1 : -1, n, n, std::abs(a.across) != 1}, down(a.down)
{
}

LowerHalf LowerHalf::from(std::ptrdiff_t i) const
{
    // The pitch changes by growth from line to line: with pitch 4 and growth -1, the triangle from
    // 2 on starts with pitch 2.
    const std::ptrdiff_t n = lines.n - i;
    return {{lines.diagonal(i), lines.pitch + i * lines.growth, lines.growth, lines.step, n, n, lines.upper}, down};
}

void reduce_to_tridiagonal(const LowerHalf& a, const Tridiagonal& t)
{
    const std::ptrdiff_t n = a.order();
    if (n == 0) return;
    for (std::ptrdiff_t i = 0; i < n - 1; ++i) {
        const std::ptrdiff_t rest = n - 1 - i;
        const Strided<double> x = a.column(i);
        const double tau = make_reflector(rest, x[0], x + 1);
        t.e[i] = x[0];
        if (tau != 0.0) {
            // The parts of d and tau that are still to come hold the vectors.
            const Strided<double> v = t.d + (i + 1), w = t.tau + i;
            // Both places have exactly rest elements left. The copy takes the leading 1, so that
            // x[0] can keep the element of T.
            copy(rest, x, v);
            v[0] = 1.0;
            multiply(a.from(i + 1), v, w);
            complete(rest, tau, v, w);
            subtract_both(a.from(i + 1), v, w);
        }
        // Earlier steps have made this diagonal element final. tau[i] can be stored only now,
        // because its place was the first of w.
        t.d[i] = a.diagonal(i);
        t.tau[i] = tau;
    }
    t.d[n - 1] = a.diagonal(n - 1);
}

void reduce_tridiagonal_panel(std::ptrdiff_t n, std::ptrdiff_t count, const MatrixView<double>& a, Strided<double> e,
                              Strided<double> tau, const MatrixView<double>& w, std::optional<Strided<double>> scratch)
{
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const auto subtract = [&](const MatrixView<double>& left, const MatrixView<double>& right) {
            multiply<double>(NoTranspose, n - i, i, -1.0, left.from(i, 0), row(right, i, 0), 1.0, column(a, i, i));
        };
        // The panel leaves the columns to its right as they were, so column i first has to catch
        // up with the i reflections before it. The ones left in a make its rows complete for this.
        subtract(a, w);
        subtract(w, a);
        const std::ptrdiff_t rest = n - 1 - i, next = i + 1;
        if (rest == 0) return;

        const Strided<double> x = column(a, next, i), v = scratch ? *scratch + next : x;
        tau[i] = make_reflector(rest, x[0], x + 1);
        e[i] = std::exchange(x[0], 1.0);
        if (scratch) copy(rest, x, v);

        // inner borrows the top i places of this column of w, which no later step reads as part of
        // W.
        const Strided<double> w_i = column(w, next, i), inner = column(w, 0, i);
        // This product uses the triangle as it was before the panel; the two subtractions below
        // correct it for the earlier reflections, and only then may complete follow.
        multiply(LowerHalf(rest, a.from(next, next)), v, w_i);
        const auto subtract_reduced = [&](const MatrixView<double>& left, const MatrixView<double>& right) {
            multiply<double>(Transpose, rest, i, 1.0, right.from(next, 0), v, 0.0, inner);
            multiply<double>(NoTranspose, rest, i, -1.0, left.from(next, 0), inner, 1.0, w_i);
        };
        subtract_reduced(a, w);
        subtract_reduced(w, a);
        complete(rest, tau[i], v, w_i);
    }
}

void reduce_to_tridiagonal(std::ptrdiff_t n, const MatrixView<double>& a, const Tridiagonal& t, double* work,
                           std::ptrdiff_t room)
{
    // Matrices that fit into the cache gain nothing by panels.
    constexpr std::ptrdiff_t widest = 32, narrowest = 8, smallest_order = 512;
    // Room for fewer than 8 columns means no panels: with n = 1000, a room of 20000 gives 20
    // columns, but 5000 gives 5 and hence none.
    const std::ptrdiff_t count = n == 0 ? 0 : std::min(widest, room / n);
    std::ptrdiff_t i = 0;
    // For n = 1000 and 32 columns, 16 panels bring i to 512 and leave an order of 488 to the
    // unblocked reduction.
    for (; count >= narrowest && n - i > smallest_order; i += count) {
        const std::ptrdiff_t rest = n - i, next = i + count;
        // The columns of w go the same way as those of A.
        const MatrixView<double> w =
            a.down > 0 ? MatrixView<double>{work, 1, rest} : MatrixView<double>{work + rest - 1, -1, rest};

        reduce_tridiagonal_panel(rest, count, a.from(i, i), t.e + i, t.tau + i, w, t.d + i);
        // The first row of this part of V contains a one in the place of an e, so the update must
        // come before the loop that puts e back.
        subtract_both(rest - count, count, a.from(next, next), a.from(next, i), w.from(count, 0));
        for (std::ptrdiff_t j = i; j < next; ++j) {
            a(j + 1, j) = t.e[j];
            // Until here d served the panel as scratch, so the diagonal could not be stored
            // earlier.
            t.d[j] = a(j, j);
        }
    }
    reduce_to_tridiagonal(LowerHalf(n - i, a.from(i, i)), t.from(i));
}

void form_tridiagonal_factor(TriangleOption uplo, Integer n, const MatrixView<double>& given, Strided<const double> tau)
{
    if (n == 0) return;
    const bool lower = uplo == LowerTriangle;
    const MatrixView<double> a = lower ? given : given.reversed(n, n);

    // The first row and column are those of the unit matrix; the vectors move one column on.
    for (Integer i = 0; i < n; ++i) {
        // j descends so that each element is read before it is overwritten: in row 3, column 1
        // goes to column 2, then column 0 to column 1.
        for (Integer j = i - 1; j > 0; --j) a(i, j) = a(i, j - 1);
        a(i, 0) = a(0, i) = i == 0 ? 1.0 : 0.0;
    }
    form_orthogonal_factor<double>(n - 1, n - 1, n - 1, a.from(1, 1), lower ? tau : tau.reversed(n - 1));
}

void multiply_by_tridiagonal_factor(SideOption side, TransposeOption trans, const LowerHalf& a,
                                    Strided<const double> tau, std::ptrdiff_t m, std::ptrdiff_t n,
                                    const MatrixView<double>& c)
{
    // Q C needs the last reflector first, C Q the first one first; a transpose turns either order
    // round.
    const bool left = side == LeftSide, forward = left != (trans == NoTranspose);
    const std::ptrdiff_t count = a.order() - 1;
    for (std::ptrdiff_t step = 0; step < count; ++step) {
        const std::ptrdiff_t i = forward ? step : count - 1 - step, next = i + 1;
        const Strided<double> v = a.column(i);
        // v[0] is an element of T where the vector has its 1, so unit must live until the
        // reflector has been applied.
        const UnitElement unit(v[0]);
        // Reflector i leaves the first i + 1 rows or columns of C alone.
        if (left) apply_reflector<double>(side, m - next, n, v, tau[i], c.from(next, 0));
        else apply_reflector<double>(side, m, n - next, v, tau[i], c.from(0, next));
    }
}

}  // namespace xel
