/*
 * Brings the active rows and columns of a matrix to upper Hessenberg form by reflectors from both
 * sides, in panels while much is left and column by column after that. For a panel,
 * reduce_hessenberg_panel changes no columns of a but its own, and leaves V beneath the
 * subdiagonal, with T and Y beside it. reduce_to_hessenberg then updates the columns to the right,
 * first by A - Y V^H and then by the block reflector from the left. The order matters, since Y is
 * formed from the matrix as it was before the panel.
 */
#include "linalg/factor/hessenberg_reduction.hpp"

#include <algorithm>
#include <type_traits>
#include <utility>

#include "linalg/factor/reflectors.hpp"
#include "linalg/factor/view_products.hpp"
#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/scratch.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Passes on the step between rows alone, so the elements of a row must be adjacent in a.
template <class T>
Triangle<const T> triangle(TriangleOption uplo, std::ptrdiff_t n, const MatrixView<T>& a)
{
    return full_triangle<const T>(uplo, n, a.first, a.down);
}

// b := (I - V T^H V^H) b for the first columns of a panel, whose vectors begin in row k. w is scratch.
template <class T>
void apply_to_column(std::ptrdiff_t n, std::ptrdiff_t columns, const MatrixView<T>& v, const MatrixView<T>& t,
                     Strided<T> w, Strided<T> b)
{
    const Triangle<const T> v_top = triangle(LowerTriangle, columns, v);
    const MatrixView<const T> v_below = v.from(columns, 0);
    const std::ptrdiff_t below = n - columns;

    copy(columns, b, w);
    // The unit diagonal is implied, because its places in a already hold subdiagonal elements of
    // H. With the next product, w becomes V^H b.
    triangular_product<T>(ConjugateTranspose, UnitTriangular, v_top, w);
    multiply<T>(ConjugateTranspose, below, columns, one<T>, v_below, b + columns, one<T>, w);
    triangular_product<T>(ConjugateTranspose, NotUnitTriangular, triangle(UpperTriangle, columns, t), w);
    // The lower part of b goes first, as the next line overwrites w with its product by the top of
    // V.
    multiply<T>(NoTranspose, below, columns, -one<T>, v_below, w, one<T>, b + columns);
    triangular_product<T>(NoTranspose, UnitTriangular, v_top, w);
    axpy(columns, -one<T>, w, b);
}

}  // namespace

template <class T>
void reduce_hessenberg_panel(std::ptrdiff_t n, std::ptrdiff_t k, std::ptrdiff_t count, const MatrixView<T>& a, T* tau,
                             const MatrixView<T>& t, const MatrixView<T>& y, std::optional<Strided<T>> scratch)
{
    // The element of H whose place is taken by the leading 1 of the newest vector, until the next
    // column has used that 1.
    T subdiagonal{};
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const std::ptrdiff_t unit = k + i, length = n - unit;
        const Strided<T> own = column(a, 0, i), b = scratch ? *scratch : own;
        if (scratch) copy(n, own, b);
        if (i > 0) {
            // Row unit - 1 of V, whose last element is the 1 with which the vector before begins.
            const Strided<T> row = column(t, 0, count - 1);
            for (std::ptrdiff_t l = 0; l < i; ++l) row[l] = conjugate(a(unit - 1, l));
            // The column gets the delayed updates of the i reflectors before it, from the right
            // here and from the left below. Y has n rows, so the part above row k is finished too.
            multiply<T>(NoTranspose, n, i, -one<T>, y, row, one<T>, b);
            apply_to_column(n - k, i, a.from(k, 0), t, row, b + k);
            a(unit - 1, i - 1) = subdiagonal;
        }

        tau[i] = make_reflector(length, b[unit], b + (unit + 1));
        subdiagonal = std::exchange(b[unit], one<T>);
        if (scratch) copy(n, b, own);

        const Strided<T> v = b + unit, y_i = column(y, 0, i), t_i = column(t, 0, i);
        // The columns from i + 1 on are still as they were before the panel, hence y_i = tau (A v
        // - Y V^H v). This needs t_i = V^H v as it is, before the last steps turn it into the new
        // column -tau T V^H v of T.
        multiply<T>(NoTranspose, n, length, one<T>, a.from(0, i + 1), v, T{}, y_i);
        multiply<T>(ConjugateTranspose, length, i, one<T>, a.from(unit, 0), v, T{}, t_i);
        multiply<T>(NoTranspose, n, i, -one<T>, y, t_i, one<T>, y_i);
        scale(n, tau[i], y_i);
        scale(i, -tau[i], t_i);
        triangular_product<T>(NoTranspose, NotUnitTriangular, triangle(UpperTriangle, i, t), t_i);
        t(i, i) = tau[i];
    }
    a(k + count - 1, count - 1) = subdiagonal;
}

template <class T>
void reduce_to_hessenberg(std::ptrdiff_t n, ActiveRange active, const MatrixView<T>& a, T* tau, T* work,
                          std::ptrdiff_t room)
{
    if (n == 0) return;
    // Panels pay when Y = A V T has enough columns; a caller with little room gets them here. Complex reflectors do
    // more work on each element, so that they are as fast one by one in matrices of some hundred rows.
    constexpr bool complex = std::is_same_v<T, Complex>;
    constexpr std::ptrdiff_t widest = 32, narrowest = complex ? 24 : 4, smallest_order = complex ? 1024 : 128;
    constexpr std::ptrdiff_t own_room = (1 << 17) / sizeof(T), least_room = 4096 / sizeof(T);
    const std::ptrdiff_t end = active.end;
    // Counted in columns of n elements: for doubles and n = 1000, own_room gives 16, so work is
    // used from 17 columns on. One of them is the scratch column, and the others hold Y.
    const bool enough = room / n > own_room / n, any_panel = end - active.first > smallest_order;
    Scratch<T, least_room> own(enough || !any_panel ? 0 : std::min(widest, own_room / n) * n);
    const std::ptrdiff_t count = std::min(widest, enough ? room / n - 1 : own.size() / n);

    std::ptrdiff_t i = active.first;
    // With 200 active rows of doubles, panels of 32 begin at 0, 64 and 32 columns, and the loop
    // below takes over at 96, where 104 rows are left.
    for (; count >= narrowest && end - i > smallest_order; i += count) {
        T storage[widest * widest];
        const MatrixView<T> t{storage, widest}, y{enough ? work + n : own.data(), 1, end};
        const std::ptrdiff_t next = i + count;
        reduce_hessenberg_panel<T>(end, i + 1, count, a.from(0, i), tau + i, t, y, work);
        {
            // Row next of V starts the product and holds the 1 of the last vector, in the place of
            // a subdiagonal element of H.
            const UnitElement unit(a(next, next - 1));
            subtract_products<T>({a.from(0, next), end, end - next, count, {y}, {a.from(next, i).transposed(), true}});
        }
        apply_reflector_block<T>(LeftSide, ConjugateTranspose, {end - i - 1, count, a.from(i + 1, i)}, t, end - i - 1,
                                 n - next, a.from(i + 1, next));
    }

    for (; i < end - 1; ++i) {
        const std::ptrdiff_t next = i + 1, length = end - next;
        const Strided<T> x = column(a, next, i), v = work;
        tau[i] = make_reflector(length, x[0], x + 1);
        copy(length, x, v);
        v[0] = one<T>;
        // Rows from end on are left out, which relies on zeros there in the active columns. The
        // left side reaches all columns up to n.
        apply_reflector<T>(RightSide, end, length, v, tau[i], a.from(0, next));
        apply_reflector<T>(LeftSide, length, n - next, v, conjugate(tau[i]), a.from(next, next));
    }
}

template void reduce_to_hessenberg(std::ptrdiff_t, ActiveRange, const MatrixView<double>&, double*, double*,
                                   std::ptrdiff_t);
template void reduce_to_hessenberg(std::ptrdiff_t, ActiveRange, const MatrixView<Complex>&, Complex*, Complex*,
                                   std::ptrdiff_t);
template void reduce_hessenberg_panel(std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t, const MatrixView<double>&,
                                      double*, const MatrixView<double>&, const MatrixView<double>&,
                                      std::optional<Strided<double>>);
template void reduce_hessenberg_panel(std::ptrdiff_t, std::ptrdiff_t, std::ptrdiff_t, const MatrixView<Complex>&,
                                      Complex*, const MatrixView<Complex>&, const MatrixView<Complex>&,
                                      std::optional<Strided<Complex>>);

}  // namespace xel
