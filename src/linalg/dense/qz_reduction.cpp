#include <algorithm>

#include "linalg/dense/qz.hpp"
#include "linalg/dense/turn_chain.hpp"
#include "linalg/factor/orthogonal_factor.hpp"

namespace xel {
namespace {

// B := R and A := Q' A, where B = Q R.
void make_b_triangular(const Pencil& p)
{
    constexpr std::ptrdiff_t panel = 32;
    double scalars[panel];
    double* const tau = scalars;
    for (std::ptrdiff_t i = 0; i < p.n - 1; i += panel) {
        const std::ptrdiff_t rows = p.n - i, count = std::min(panel, rows), next = i + count;
        const MatrixView<double> vectors = p.b.from(i, i);
        factorise_qr<double>(rows, count, vectors, tau);
        const auto apply = [&](std::ptrdiff_t columns, const MatrixView<double>& c) {
            multiply_by_orthogonal_factor<double>(LeftSide, Transpose, rows, columns, count, vectors, tau, c);
        };
        if (next < p.n) apply(p.n - next, p.b.from(i, next));
        apply(p.n, p.a.from(i, 0));
        for (std::ptrdiff_t row = 1; row < rows; ++row) std::fill_n(&vectors(row, 0), std::min(row, count), 0.0);
    }
}

// Clears column k of A from below by turns of the rows (l, l + 1) for l = last, last - 1, ..., first. Each fills an
// element beneath the diagonal of B, which a turn of the same columns removes.
void clear_column(const Pencil& p, std::ptrdiff_t k, std::ptrdiff_t first, std::ptrdiff_t last)
{
    TurnChain<2> left, right;
    const std::ptrdiff_t end = last + 2;  // of the rows and columns that are turned
    for (std::ptrdiff_t l = last; l >= first; --l) {
        double &upper = p.a(l, k), &lower = p.a(l + 1, k);
        if (upper == 0.0 && lower == 0.0) {
            left.add_identity();
            right.add_identity();
            continue;
        }
        const Turn<2> rows = reflection_of({upper, lower});
        turn_rows(rows, 1, p.a.from(l, k));
        lower = 0.0;
        turn_rows(rows, end - l, p.b.from(l, l));
        left.add(rows.reversed());

        const Turn<2> columns = reflection_of({p.b(l + 1, l + 1), p.b(l + 1, l)});
        turn_rows(columns, l + 2 - first, columns_back_from(p.b, first, l + 1));
        p.b(l + 1, l) = 0.0;
        right.add(columns);
    }
    turn_rows(left, p.n - end, rows_back_from(p.b, end - 1, end));
    turn_rows(right, first, columns_back_from(p.b, 0, end - 1));
    turn_rows(left, p.n - k - 1, rows_back_from(p.a, end - 1, k + 1));
    turn_rows(right, p.n, columns_back_from(p.a, 0, end - 1));
    turn_rows(right, p.v_rows(), columns_back_from(p.v, 0, end - 1));
}

}  // namespace

void reduce_pencil(const Pencil& p)
{
    for (std::ptrdiff_t i = 0; i < p.v_rows(); ++i) {
        std::fill_n(&p.v(i, 0), p.n, 0.0);
        p.v(i, i) = 1.0;
    }
    make_b_triangular(p);
    for (std::ptrdiff_t k = 0; k < p.n - 2; ++k)
        for (std::ptrdiff_t end = p.n - 1; end > k + 1; end -= TurnChain<2>::most)
            clear_column(p, k, std::max(k + 1, end - TurnChain<2>::most), end - 1);
}

}  // namespace xel
