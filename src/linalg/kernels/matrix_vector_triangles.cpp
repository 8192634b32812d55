// Products and solves with a triangular matrix. Lines are visited in the order in which every element of x is used
// before it is overwritten (products), or found before it is used (solves).
#include <functional>

#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_vector.hpp"

namespace xel {

namespace {

// Sums along the lines, four of them abreast:
//
//     for (i = 0; i < n; ++i) {  // or downwards
//         T sum = start(i);
//         for (j = 0; j < i; ++j) sum = combine(sum, a(i, j) * x[j]);  // or j = i + 1, ..., n - 1 in an upper triangle
//         x[i] = finish(i, sum);
//     }
template <class T, class Step, class X, class Start, class Combine, class Finish>
void sum_lines(const Triangle<const T>& a, Step step, X x, bool ascending, bool together, Start start, Combine combine,
               Finish finish)
{
    in_groups<4>(a.n, ascending, together && a.n >= 16 && a.is_full(), [&](auto size, std::ptrdiff_t g) {
        const Span beyond = a.beyond(g, size);
        Lines<size, const T, Step> lines{{}, step};
        Sums<size, T, Combine> work{{}, combine};
        for (int r = 0; r < size; ++r) {
            lines.first[r] = a.at(g + r, beyond.first, step);
            work.sum[r] = start(g + r);
        }
        // The group's own columns from, ..., end - 1: an upper line begins with them, a lower one ends with them.
        const auto add_inside = [&](int r, int from, int end) {
            for (int c = from; c < end; ++c) work.sum[r] = combine(work.sum[r], *a.at(g + r, g + c, step) * x[g + c]);
        };

        if (a.upper) {
            for (int r = 0; r < size; ++r) add_inside(r, r + 1, size);
        }
        work = walk(beyond.count, lines, work, x + beyond.first);
        for (int visited = 0; visited < size; ++visited) {
            const int r = ascending ? visited : size - 1 - visited;
            if (!a.upper) add_inside(r, 0, r);
            x[g + r] = finish(g + r, work.sum[r]);
        }
    });
}

// Multiples of the lines added to x, four of them in one pass:
//
//     for (i = 0; i < n; ++i)  // or downwards
//         if (visit(i, multiplier))  // this gives x[i] its own next value
//             for (j = 0; j < i; ++j) x[j] = term(x[j], a(i, j), multiplier);  // or j = i + 1, ..., n - 1
template <class T, class Step, class X, class Visit, class Term>
void spread_lines(const Triangle<const T>& a, Step step, X x, bool ascending, Visit visit, Term term)
{
    const bool together = a.n >= 16 && a.is_full();
    in_groups<4>(a.n, ascending, together, [&](auto size, std::ptrdiff_t g) {
        const Span beyond = a.beyond(g, size);
        Multiples multiples(x, step, together, term);
        for (int visited = 0; visited < size; ++visited) {
            const int r = ascending ? visited : size - 1 - visited;
            T multiplier;
            if (!visit(g + r, multiplier)) continue;
            // The group's own columns.
            for (int c = a.upper ? r + 1 : 0; c < (a.upper ? size : r); ++c)
                x[g + c] = term(x[g + c], *a.at(g + r, g + c, step), multiplier);
            multiples.add(multiplier, a.at(g + r, beyond.first, step), beyond);
        }
        multiples.finish();
    });
}

}  // namespace

template <class T>
[[gnu::flatten]] void triangular_product(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a,
                                         Strided<T> x)
{
    const auto multiply = [&, unit = diag == UnitTriangular](auto step, auto x) {
        if (trans == NoTranspose) {
            return sum_lines(
                a, step, x, a.upper, true, [&](std::ptrdiff_t i) { return unit ? x[i] : x[i] * *a.diagonal(i); },
                std::plus<T>{}, [](std::ptrdiff_t, T sum) { return sum; });
        }
        with_conjugation<T>(trans, [&](auto op) {
            const auto visit = [&](std::ptrdiff_t i, T& multiplier) {
                multiplier = x[i];
                if (equals(multiplier, 0.0)) return false;
                if (!unit) x[i] = multiplier * op(*a.diagonal(i));
                return true;
            };
            spread_lines(a, step, x, !a.upper, visit, [op](T x, T a, T multiplier) { return x + op(a) * multiplier; });
        });
    };
    on_memory(a.n, a.step, multiply, x);
}

template <class T>
[[gnu::flatten]] void triangular_solve(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a,
                                       Strided<T> x, ZeroTest zero_test)
{
    const auto solve = [&, unit = diag == UnitTriangular](auto step, auto x) {
        if (trans == NoTranspose) {
            // Sums run upwards, so in an upper triangle each begins with the element found last: one line at a time.
            return sum_lines(
                a, step, x, !a.upper, !a.upper, [&](std::ptrdiff_t i) { return x[i]; }, std::minus<T>{},
                [&](std::ptrdiff_t i, T sum) { return unit ? sum : sum / *a.diagonal(i); });
        }
        with_conjugation<T>(trans, [&](auto op) {
            const auto visit = [&](std::ptrdiff_t i, T& multiplier) {
                if (zero_test == ZeroTest::first && equals(x[i], 0.0)) return false;
                if (!unit) x[i] = x[i] / op(*a.diagonal(i));
                multiplier = x[i];
                return zero_test == ZeroTest::first || !equals(multiplier, 0.0);
            };
            spread_lines(a, step, x, a.upper, visit, [op](T x, T a, T multiplier) { return x - op(a) * multiplier; });
        });
    };
    on_memory(a.n, a.step, solve, x);
}

template <class T>
void triangular_product_by_columns(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a, Strided<T> x)
{
    if (a.n == 0) return;
    if (trans == NoTranspose) return triangular_product(Transpose, diag, a, x);
    if (a.upper) return triangular_product(NoTranspose, diag, a, x);
    triangular_product(NoTranspose, diag, a.reversed(), x.reversed(a.n));
}

template <class T>
void triangular_solve_by_columns(TransposeOption trans, DiagonalOption diag, const Triangle<const T>& a, Strided<T> x)
{
    if (a.n == 0) return;
    if (trans == NoTranspose) return triangular_solve(Transpose, diag, a, x);
    if (!a.upper) return triangular_solve(NoTranspose, diag, a, x);
    triangular_solve(NoTranspose, diag, a.reversed(), x.reversed(a.n));
}

template void triangular_product(TransposeOption, DiagonalOption, const Triangle<const double>&, Strided<double>);
template void triangular_product(TransposeOption, DiagonalOption, const Triangle<const Complex>&, Strided<Complex>);
template void triangular_solve(TransposeOption, DiagonalOption, const Triangle<const double>&, Strided<double>,
                               ZeroTest);
template void triangular_solve(TransposeOption, DiagonalOption, const Triangle<const Complex>&, Strided<Complex>,
                               ZeroTest);
template void triangular_product_by_columns(TransposeOption, DiagonalOption, const Triangle<const double>&,
                                            Strided<double>);
template void triangular_solve_by_columns(TransposeOption, DiagonalOption, const Triangle<const double>&,
                                          Strided<double>);

}  // namespace xel
