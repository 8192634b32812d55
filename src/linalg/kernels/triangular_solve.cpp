#include <algorithm>

#include "frame/vector_unit.hpp"
#include "linalg/kernels/packed_elements.hpp"
#include "linalg/kernels/scratch.hpp"
#include "linalg/kernels/triangular_rows.hpp"

namespace xel {
namespace {

enum class Skip { nothing, zero_factors, zero_rows };

#define VECTOR_CODE "linalg/kernels/substitution.inc"
#include "frame/each_vector_unit.inc"

template <class T>
using SubtractRows = void(const T* a, std::ptrdiff_t across, bool conjugated, std::ptrdiff_t count, const double* x,
                          double* row);

template <class T, int columns, Skip skip>
SubtractRows<T>* fastest()
{
    const int width = vector_width();
    return width == 8 && columns % 8 == 0 ? widest::subtract_rows<T, columns, skip>
         : width >= 4                     ? wide::subtract_rows<T, columns, skip>
                                          : narrow::subtract_rows<T, columns, skip>;
}

template <class T, int columns>
SubtractRows<T>* fastest(Form form)
{
    return form == Form::rows     ? fastest<T, columns, Skip::zero_factors>()
         : form == Form::elements ? fastest<T, columns, Skip::zero_rows>()
                                  : fastest<T, columns, Skip::nothing>();
}

// x := x / t_ii, in the way that the form has it.
template <class T>
class Divisor {
public:
    Divisor(const RowProblem<T>& p, std::ptrdiff_t i)
        : unit_(p.unit),
          skips_zeros_(p.form == Form::elements),
          by_reciprocal_(p.form == Form::rows || (p.form == Form::dots && std::is_same_v<T, Complex>)),
          value_(unit_            ? one<T>
                 : by_reciprocal_ ? one<T> / p.diagonal(i)
                                  : p.diagonal(i))
    {
    }
    T operator()(T x) const
    {
        if (unit_ || (skips_zeros_ && x == T{})) return x;
        return by_reciprocal_ ? x * value_ : x / value_;
    }

private:
    bool unit_, skips_zeros_, by_reciprocal_;
    T value_;
};

// Solves for some columns at a time, whose rows are copied side by side. The blocks of a lower triangle always fit into
// the small panel.
constexpr std::ptrdiff_t panel_size = 32768, small_panel_size = 1024;
using Panel = Scratch<double, small_panel_size>;

// The zeros of a right-hand side are skipped, but not an element that the division made zero: its products with
// infinities count. They are subtracted from all rows below at once, since a zero or a NaN may come in any order.
template <class T>
[[gnu::cold]] void subtract_vanished(const RowProblem<T>& p, std::ptrdiff_t i, std::ptrdiff_t j, double* column,
                                     int width)
{
    const T x = p.b(i, j);
    for (std::ptrdiff_t row = i + 1; row < p.order; ++row) {
        double* const at = column + row * width * parts<T>;
        T sum;
        join(sum, at, width);
        split(sum - x * p.t(row, i), at, width);
    }
    for (std::ptrdiff_t row = p.order; row < p.order + p.following; ++row) p.b(row, j) -= x * p.t(row, i);
}

template <class T, int width>
[[gnu::noinline]] void solve_panels(const RowProblem<T>& p, double* panel)
{
    constexpr std::ptrdiff_t row_size = width * parts<T>;
    SubtractRows<T>* const subtract_rows = fastest<T, width>(p.form);
    for (std::ptrdiff_t j0 = 0; j0 < p.columns; j0 += width) {
        const int columns = std::min<std::ptrdiff_t>(width, p.columns - j0);
        for (std::ptrdiff_t i = 0; i < p.order; ++i)
            for (int j = 0; j < width; ++j) split(j < columns ? p.b(i, j0 + j) : T{}, panel + i * row_size + j, width);
        for (std::ptrdiff_t step = 0; step < p.order; ++step) {
            const std::ptrdiff_t i = p.lower ? step : p.order - 1 - step, first = p.lower ? 0 : i + 1;
            double* const row = panel + i * row_size;
            subtract_rows(&p.t(i, first), p.t.across, p.conjugated, step, panel + first * row_size, row);
            const Divisor<T> divided(p, i);
            for (int j = 0; j < columns; ++j) {
                T sum;
                join(sum, row + j, width);
                const T x = divided(sum);
                split(x, row + j, width);
                p.b(i, j0 + j) = x;
                if (p.form == Form::elements && x == T{} && sum != T{})
                    subtract_vanished(p, i, j0 + j, panel + j, width);
            }
        }
    }
}

// Solves in place, for an upper triangle that is too large to copy a panel. It is never of the form that skips
// elements.
template <class T>
void solve_directly(const RowProblem<T>& p)
{
    constexpr int width = 8;
    for (std::ptrdiff_t j0 = 0; j0 < p.columns; j0 += width) {
        const int columns = std::min<std::ptrdiff_t>(width, p.columns - j0);
        for (std::ptrdiff_t i = p.order - 1; i >= 0; --i) {
            T sum[width];
            for (int j = 0; j < columns; ++j) sum[j] = p.b(i, j0 + j);
            for (std::ptrdiff_t l = i + 1; l < p.order; ++l) {
                const T factor = p.coefficient(i, l);
                if (p.form == Form::rows && factor == T{}) continue;
                for (int j = 0; j < columns; ++j) sum[j] -= factor * p.b(l, j0 + j);
            }
            const Divisor<T> divided(p, i);
            for (int j = 0; j < columns; ++j) p.b(i, j0 + j) = divided(sum[j]);
        }
    }
}

template <class T>
void solve_block(const RowProblem<T>& p)
{
    constexpr std::ptrdiff_t widest = 32 / parts<T>;
    const std::ptrdiff_t column_size = p.order * parts<T>;
    Panel panel(std::min(panel_size, column_size * (p.columns > 8 ? widest : 8)));
    const std::ptrdiff_t columns = panel.size() / column_size;
    if (columns >= widest && p.columns > 8) solve_panels<T, widest>(p, panel.data());
    else if (columns >= 16 && p.columns > 8) solve_panels<T, 16>(p, panel.data());
    else if (columns >= 8) solve_panels<T, 8>(p, panel.data());
    else solve_directly(p);
}

// An upper triangle needs the rows next to the diagonal first, so one row can only follow another. A lower one needs
// them last: what the first half adds to the second is a product of matrices.
template <class T>
void solve(const RowProblem<T>& p)
{
    constexpr std::ptrdiff_t block = 32;
    if (!p.lower || p.order <= block) return solve_block(p);

    const std::ptrdiff_t half = (p.order / 2 + block - 1) / block * block, rest = p.order - half;
    RowProblem<T> first = p, second = p;
    first.order = half;
    first.following += rest;
    second.order = rest;
    second.t = p.t.from(half, half);
    second.b = p.b.from(half, 0);
    solve(first);
    Factor<T> coefficients{p.t.from(half, 0), p.conjugated, p.form == Form::rows},
        rows{p.b, false, p.form == Form::elements};
    subtract_products<T>({second.b, rest, p.columns, half, coefficients, rows});
    solve(second);
}

}  // namespace

template <class T>
void triangular_matrix_solve(SideOption side, const TriangularMatrix<T>& a, Integer m, Integer n, T alpha,
                             const MatrixView<T>& b)
{
    if (m == 0 || n == 0) return;
    if (alpha == T{}) return for_each_element(m, n, b, [](T& x) { x = T{}; });

    const RowProblem<T> p = as_rows(side, a, m, n, b, false);
    const auto scale = [&] { for_each_element(m, n, b, [alpha](T& x) { x = alpha * x; }); };
    const bool scale_solution = std::is_same_v<T, double> && p.form == Form::rows && a.trans != NoTranspose;
    if (!scale_solution && (alpha != one<T> || p.form == Form::dots)) scale();
    solve(p);
    if (scale_solution && alpha != one<T>) scale();
}

template void triangular_matrix_solve(SideOption, const TriangularMatrix<double>&, Integer, Integer, double,
                                      const MatrixView<double>&);
template void triangular_matrix_solve(SideOption, const TriangularMatrix<Complex>&, Integer, Integer, Complex,
                                      const MatrixView<Complex>&);

}  // namespace xel
