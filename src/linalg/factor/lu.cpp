/*
 * Splits a matrix into L and U by halving its columns recursively, down to panels of at most eight
 * that are eliminated directly, and solves systems with the factors. The row sizes must be
 * measured before factorise_lu, because each candidate for a pivot is weighed against the original
 * norm of its row. The recorded pivots carry the exchanges of one panel to the columns beside it,
 * and later to the right-hand sides in solve_lu. A step without a usable pivot ends the
 * elimination: its number travels up the recursion, and each level still completes the steps
 * before it.
 */
#include "linalg/factor/lu.hpp"

#include <type_traits>

#include "frame/workspace.hpp"
#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/scratch.hpp"
#include "linalg/kernels/spread_matrix.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Panels of this many columns are factorised column by column; all other work is done in products of matrices.
constexpr Integer panel_width = 8;

// One object serves the whole recursion, so a panel finds the row sizes and relative pivots that
// earlier panels left. Steps count from 0 in the arguments, but from 1 in pivots and in the
// returned failures.
template <class T, class Pivot>
struct Elimination {
    Integer rows;
    MatrixView<T> a;
    RowSizes<T> sizes;
    Pivot* pivots;
    T* side_by_side;  // room for the rows of a panel, where they lie so far apart that they compete for the cache
    double* relative_pivots;  // of the steps that are complete; NULL where there is no memory for them

    // A pivot that is small in its row is a rounding error, unless its column is as small: its unknown has another unit
    // than the others then. How large the column was is seen from what the earlier steps subtracted from it.
    bool is_usable(Integer first, Integer j, double relative, T pivot, const T above[]) const
    {
        if (sizes.accepts(relative, pivot)) return true;
        if constexpr (std::is_same_v<T, double>) {
            if (relative_pivots == nullptr || !std::isfinite(pivot)) return false;
            // An earlier step counts with its relative pivot times its element of U in this
            // column. In step 0 nothing has been subtracted yet, so however small a finite pivot
            // is, it passes unless its relative size is zero.
            double subtracted = 0.0;
            // U above the panel is read from a, where complete_rows has put it; the panel's own
            // part comes from above, since the panel may lie in the copy.
            for (Integer r = 0; r < first; ++r) subtracted += relative_pivots[r] * std::fabs(a(r, first + j));
            for (Integer r = 0; r < j; ++r) subtracted += relative_pivots[first + r] * std::fabs(above[r]);
            return relative > 64.0 * precision * subtracted;
        }
        return false;
    }

    // The copy has rows of panel_width elements, so a panel may not be wider. It is copied back
    // after a failure too, as the steps before the failure must reach a.
    Integer factorise_panel(Integer first, Integer end)
    {
        const Integer width = end - first;
        const MatrixView<T> in_place = a.from(first, first), panel{side_by_side, panel_width};
        if (side_by_side == nullptr) return factorise_panel(first, width, in_place);
        copy_matrix<T>(rows - first, width, in_place, panel);
        const Integer failed = factorise_panel(first, width, panel);
        copy_matrix<T>(rows - first, width, panel, in_place);
        return failed;
    }

    // Crout's method: a column of L, then a row of U. The steps before first are already in the panel, which starts
    // with the pivot of this step.
    Integer factorise_panel(Integer first, Integer width, const MatrixView<T>& panel)
    {
        for (Integer j = 0; j < width; ++j) {
            T above[panel_width];
            for (Integer r = 0; r < j; ++r) above[r] = panel(r, j);
            Integer pivot = j;
            // Starting from zero with a strict comparison lets the first of equal candidates win,
            // and neither zeros nor NaNs are chosen.
            double best = 0.0;
            for (Integer i = j; i < rows - first; ++i) {
                T sum = panel(i, j);
                for (Integer r = 0; r < j; ++r) sum -= panel(i, r) * above[r];
                panel(i, j) = sum;
                const double size = sizes.relative(first + i, sum);
                if (size > best) {
                    best = size;
                    pivot = i;
                }
            }
            // The size of the row that gives way moves to its new place. That of the pivot row is
            // overwritten, as its step is over.
            sizes.move(first + j, first + pivot);
            pivots[first + j] = first + pivot + 1;
            // A refused step leaves before the exchange, though its column already holds the
            // reduced sums.
            if (!is_usable(first, j, best, panel(pivot, j), above)) return first + j + 1;
            if (relative_pivots != nullptr) relative_pivots[first + j] = best;

            if (pivot != j) xel::exchange(width, row(panel, j, 0), row(panel, pivot, 0));
            // The row of U can be computed only after the exchange, since it needs the elements of
            // L from the pivot row.
            for (Integer k = j + 1; k < width; ++k)
                for (Integer r = 0; r < j; ++r) panel(j, k) -= panel(j, r) * panel(r, k);
            divide(width - j - 1, panel(j, j), Strided<T>(&panel(j, j) + panel.across, panel.across));
        }
        return 0;
    }

    // Applies the steps first, ..., end - 1 to their own rows in other columns, from column on.
    void complete_rows(Integer first, Integer end, Integer column, Integer columns)
    {
        // The exchanges go first, because L belongs to the rows in their final order. The view
        // starts at row 0, since pivots are row numbers of the whole matrix.
        exchange_rows<T, Pivot>(first, end, pivots, columns, a.from(0, column));
        triangular_matrix_solve<T>(LeftSide, {a.from(first, first), LowerTriangle, NoTranspose, NotUnitTriangular},
                                   end - first, columns, one<T>, a.from(first, column));
    }

    Integer factorise(Integer first, Integer end)
    {
        if (end - first <= panel_width) return factorise_panel(first, end);

        // Half the width is rounded up to whole panels: 20 columns are split into 16 and 4, 100
        // into 56 and 44.
        const Integer middle = first + ((end - first) / 2 + panel_width - 1) / panel_width * panel_width;
        Integer failed = factorise(first, middle);
        // A failure in step 13, counted from 1, leaves the steps 0 to 11 complete, so the end is
        // 12.
        complete_rows(first, failed == 0 ? middle : failed - 1, middle, end - middle);
        if (failed != 0) return failed;

        // The update stops at end; columns further right get theirs from the calling level, after
        // it has completed their rows of U.
        subtract_products<T>({a.from(middle, middle),
                              rows - middle,
                              end - middle,
                              middle - first,
                              {a.from(middle, first)},
                              {a.from(first, middle)}});
        failed = factorise(middle, end);
        // The right half exchanged rows in its own columns only, so the finished columns of L on
        // the left must follow.
        exchange_rows<T, Pivot>(middle, failed == 0 ? end : failed - 1, pivots, middle - first, a.from(0, first));
        return failed;
    }
};

}  // namespace

Integer RowSizes<double>::measure(Integer m, Integer n, const MatrixView<const double>& a)
{
    // The array holds the sums of squares first, and each is then replaced by its reciprocal norm.
    // After a row of zeros the later elements are still squares.
    double* const squares = reciprocal_norms_;
    std::fill_n(squares, m, 0.0);
    // With adjacent elements in a column, the sums of all rows grow together, so that memory is
    // read in order.
    if (a.down == 1) {
        for (Integer j = 0; j < n; ++j)
            for (Integer i = 0; i < m; ++i) squares[i] += a(i, j) * a(i, j);
    } else {
        for (Integer i = 0; i < m; ++i) {
            const Strided<const double> row(&a(i, 0), a.across);
            squares[i] = dot(n, row, row);
        }
    }
    for (Integer i = 0; i < m; ++i) {
        // A sum that overflowed, fell too low or became NaN is not used; norm computes the size of
        // that row anew.
        const bool in_range = squares[i] >= smallest && squares[i] <= largest_double;
        const double size = in_range ? std::sqrt(squares[i]) : norm(n, row(a, i, 0));
        if (size == 0.0) return i + 1;
        // The reciprocal of a norm such as 1e-310 overflows. Without the limit, a zero element
        // times infinity would give NaN.
        reciprocal_norms_[i] = std::min(1.0 / size, largest_double);
    }
    return 0;
}

Integer RowSizes<Complex>::measure(Integer m, Integer n, const MatrixView<const Complex>& a)
{
    for (Integer i = 0; i < m; ++i) {
        const Strided<const Complex> row(&a(i, 0), a.across);
        // No root is taken here, because relative compares squares.
        const auto sum_of_squares = [&](double scale) {
            double sum = 0.0;
            walk(n, row, [&](Complex z) {
                const Complex scaled = z * scale;
                sum += scaled.re * scaled.re + scaled.im * scaled.im;
            });
            return Row{scale, sum};
        };
        rows_[i] = sum_of_squares(1.0);
        if (rows_[i].squares >= smallest && rows_[i].squares <= largest_double) continue;

        const double size = norm(n, row);
        if (size == 0.0) return i + 1;
        // The scale brings the norm between 1 and 2: for 2^600, whose square overflows, it is
        // 2^-600. The limit -1022 keeps the scale itself finite when the norm is subnormal.
        rows_[i] = sum_of_squares(std::ldexp(1.0, -std::max(-1022, std::ilogb(size))));
    }
    return 0;
}

template <class T, class Pivot>
Integer factorise_lu(Integer m, Integer n, const MatrixView<T>& a, RowSizes<T> sizes, Pivot pivots[])
{
    // The copy is wanted only if there are more rows than a panel has columns; with a null pointer
    // the panels are factorised in place.
    const bool crowded = m > panel_width && spread_distance<T>(a.down) != a.down;
    const Workspace<T> side_by_side(crowded ? allocate<T>(m, panel_width) : nullptr);
    const Integer steps = std::min(m, n);
    // If this room is too small, the elimination gets NULL, and small pivots are judged by their
    // row alone.
    Scratch<double, 64> relative_pivots(std::is_same_v<T, double> ? steps : 0);
    Elimination<T, Pivot> elimination{
        m, a, sizes, pivots, side_by_side, relative_pivots.size() < steps ? nullptr : relative_pivots.data()};
    const Integer failed = elimination.factorise(0, steps);
    // A matrix with more columns than rows has columns that no panel covered; they still need
    // their part of U.
    if (steps < n) elimination.complete_rows(0, failed == 0 ? steps : failed - 1, steps, n - steps);
    return failed;
}

template <class T, class Pivot>
void exchange_rows(Integer first, Integer end, Strided<const Pivot> pivots, Integer columns, const MatrixView<T>& a,
                   SequenceOption order)
{
    const auto exchange = [&](Integer column, Integer count) {
        for (Integer step = first; step < end; ++step) {
            // Backwards, the steps 2, 3, 4 are taken as 4, 3, 2, which undoes what the forward
            // order did.
            const Integer i = order == ForwardSequence ? step : first + end - 1 - step;
            const auto pivot = static_cast<std::ptrdiff_t>(pivots[i]) - 1;
            if (pivot != i) xel::exchange(count, row(a, i, column), row(a, pivot, column));
        }
    };
    // The elements are walked along the memory.
    if (a.down < a.across) {
        for (Integer j = 0; j < columns; ++j) exchange(j, 1);
    } else {
        exchange(0, columns);
    }
}

template <class T, class Pivot>
void solve_lu(TransposeOption trans, Integer n, Integer columns, const MatrixView<const T>& factors,
              const Pivot pivots[], const MatrixView<T>& b)
{
    const TriangularMatrix<T> l{factors, LowerTriangle, trans, NotUnitTriangular},
        u{factors, UpperTriangle, trans, UnitTriangular};
    // As P A = L U, the rows of B are exchanged before L and U are solved. The transposed product
    // is U' L' P, so there the factors change places and the exchanges are undone last.
    if (trans == NoTranspose) {
        exchange_rows<T, Pivot>(0, n, pivots, columns, b);
        solve_columns(l, n, columns, b);
        solve_columns(u, n, columns, b);
    } else {
        solve_columns(u, n, columns, b);
        solve_columns(l, n, columns, b);
        exchange_rows<T, Pivot>(0, n, pivots, columns, b, BackwardSequence);
    }
}

// The header only declares these templates, so other sources can link just the combinations listed
// here.
template Integer factorise_lu(Integer, Integer, const MatrixView<double>&, RowSizes<double>, double[]);
template Integer factorise_lu(Integer, Integer, const MatrixView<double>&, RowSizes<double>, Integer[]);
template Integer factorise_lu(Integer, Integer, const MatrixView<Complex>&, RowSizes<Complex>, Integer[]);
template void exchange_rows(Integer, Integer, Strided<const double>, Integer, const MatrixView<double>&,
                            SequenceOption);
template void solve_lu(TransposeOption, Integer, Integer, const MatrixView<const double>&, const double[],
                       const MatrixView<double>&);
template void solve_lu(TransposeOption, Integer, Integer, const MatrixView<const double>&, const Integer[],
                       const MatrixView<double>&);
template void solve_lu(TransposeOption, Integer, Integer, const MatrixView<const Complex>&, const Integer[],
                       const MatrixView<Complex>&);

}  // namespace xel
