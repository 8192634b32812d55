#include "linalg/factor/lu.hpp"

#include "linalg/factor/triangular_systems.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {
namespace {

// Panels of this many columns are factorised column by column; all other work is done in products of matrices.
constexpr Integer panel_width = 8;

template <class T, class Pivot>
struct Elimination {
    Integer rows;
    MatrixView<T> a;
    RowSizes<T> sizes;
    Pivot* pivots;

    // Factorises a panel by Crout's method: a column of L, then a row of U. The steps before first are already in the
    // elements.
    Integer factorise_panel(Integer first, Integer end)
    {
        for (Integer j = first; j < end; ++j) {
            T above[panel_width];
            for (Integer r = first; r < j; ++r) above[r - first] = a(r, j);
            Integer pivot = j;
            double best = 0.0;
            for (Integer i = j; i < rows; ++i) {
                T sum = a(i, j);
                for (Integer r = first; r < j; ++r) sum -= a(i, r) * above[r - first];
                a(i, j) = sum;
                const double size = sizes.relative(i, sum);
                if (size > best) {
                    best = size;
                    pivot = i;
                }
            }
            sizes.move(j, pivot);
            pivots[j] = pivot + 1;
            if (!sizes.accepts(best, a(pivot, j))) return j + 1;

            exchange_rows<T, Pivot>(j, j + 1, pivots, end - first, a.from(0, first));
            for (Integer k = j + 1; k < end; ++k)
                for (Integer r = first; r < j; ++r) a(j, k) -= a(j, r) * a(r, k);
            divide(end - j - 1, a(j, j), Strided<T>(&a(j, j) + a.across, a.across));
        }
        return 0;
    }

    // Applies the steps first, ..., end - 1 to their own rows in other columns, from column on.
    void complete_rows(Integer first, Integer end, Integer column, Integer columns)
    {
        exchange_rows<T, Pivot>(first, end, pivots, columns, a.from(0, column));
        triangular_matrix_solve<T>(LeftSide, {a.from(first, first), LowerTriangle, NoTranspose, NotUnitTriangular},
                                   end - first, columns, one<T>, a.from(first, column));
    }

    Integer factorise(Integer first, Integer end)
    {
        if (end - first <= panel_width) return factorise_panel(first, end);

        const Integer middle = first + ((end - first) / 2 + panel_width - 1) / panel_width * panel_width;
        Integer failed = factorise(first, middle);
        complete_rows(first, failed == 0 ? middle : failed - 1, middle, end - middle);
        if (failed != 0) return failed;

        subtract_products<T>({a.from(middle, middle),
                              rows - middle,
                              end - middle,
                              middle - first,
                              {a.from(middle, first)},
                              {a.from(first, middle)}});
        failed = factorise(middle, end);
        exchange_rows<T, Pivot>(middle, failed == 0 ? end : failed - 1, pivots, middle - first, a.from(0, first));
        return failed;
    }
};

}  // namespace

Integer RowSizes<double>::measure(Integer m, Integer n, const MatrixView<const double>& a)
{
    double* const squares = reciprocal_norms_;
    std::fill_n(squares, m, 0.0);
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
        const bool in_range = squares[i] >= smallest && squares[i] <= largest_double;
        const double size = in_range ? std::sqrt(squares[i]) : norm(n, row(a, i, 0));
        if (size == 0.0) return i + 1;
        reciprocal_norms_[i] = std::min(1.0 / size, largest_double);
    }
    return 0;
}

Integer RowSizes<Complex>::measure(Integer m, Integer n, const MatrixView<const Complex>& a)
{
    for (Integer i = 0; i < m; ++i) {
        const Strided<const Complex> row(&a(i, 0), a.across);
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
        rows_[i] = sum_of_squares(std::ldexp(1.0, -std::max(-1022, std::ilogb(size))));
    }
    return 0;
}

template <class T, class Pivot>
Integer factorise_lu(Integer m, Integer n, const MatrixView<T>& a, RowSizes<T> sizes, Pivot pivots[])
{
    Elimination<T, Pivot> elimination{m, a, sizes, pivots};
    const Integer steps = std::min(m, n), failed = elimination.factorise(0, steps);
    if (steps < n) elimination.complete_rows(0, failed == 0 ? steps : failed - 1, steps, n - steps);
    return failed;
}

template <class T, class Pivot>
void exchange_rows(Integer first, Integer end, Strided<const Pivot> pivots, Integer columns, const MatrixView<T>& a,
                   SequenceOption order)
{
    const auto exchange = [&](Integer column, Integer count) {
        for (Integer step = first; step < end; ++step) {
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
