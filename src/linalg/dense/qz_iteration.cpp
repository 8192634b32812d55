#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/machine.hpp"
#include "linalg/dense/qz.hpp"
#include "linalg/dense/turn_chain.hpp"
#include "linalg/kernels/norms.hpp"

namespace xel {
namespace {

class QzIteration {
public:
    QzIteration(const Pencil& pencil, double tolerance, Integer sweeps[])
        : p_(pencil), a_(pencil.a), b_(pencil.b), sweeps_(sweeps), end_(pencil.n)
    {
        const double relative = tolerance > 0.0 ? tolerance : precision;
        const auto threshold = [&](const MatrixView<double>& m, const Region& region) {
            const double norm = norm_of<double>(InfinityNorm, {m, p_.n, p_.n, region});
            return relative * (norm == 0.0 ? 1.0 : norm);
        };
        negligible_a_ = threshold(a_, upper_hessenberg);
        negligible_b_ = threshold(b_, upper_triangle);
    }

    double negligible_b() const { return negligible_b_; }

    Integer run()
    {
        std::fill_n(sweeps_, p_.n, 0);
        if (!std::isfinite(negligible_a_) || !std::isfinite(negligible_b_)) return static_cast<Integer>(p_.n);
        std::ptrdiff_t budget = 30 * p_.n;
        while (end_ > 2) {
            begin_ = find_block();
            begin_ = split_off_infinite(begin_);
            if (is_finished(begin_)) continue;
            if (budget == 0) return static_cast<Integer>(end_);
            if (sweep()) {
                ++sweeps_[end_ - 1];
                --budget;
            }
        }
        return 0;
    }

private:
    // The first row of the unreduced block that ends with the last row.
    std::ptrdiff_t find_block() const
    {
        for (std::ptrdiff_t l = end_ - 1; l > 0; --l) {
            if (!(std::fabs(a_(l, l - 1)) <= negligible_a_)) continue;
            a_(l, l - 1) = 0.0;
            return l;
        }
        return 0;
    }

    // A row whose diagonal element of B is negligible has an infinite eigenvalue. While there is one at the top of the
    // block from row on, it leaves the block. Returns the row that comes first then.
    std::ptrdiff_t split_off_infinite(std::ptrdiff_t row)
    {
        for (; row < end_ - 2 && std::fabs(b_(row, row)) <= negligible_b_; begin_ = ++row) {
            b_(row, row) = 0.0;
            const Turn<2> turn = reflection_of({a_(row, row), a_(row + 1, row)});
            turn_rows(turn, right_end() - row, a_.from(row, row));
            turn_rows(turn, right_end() - row, b_.from(row, row));
            if (row > 0) a_(row, row - 1) = -a_(row, row - 1);
            a_(row + 1, row) = 0.0;
        }
        return row;
    }

    // Whether the block that begins with this row has order 1 or 2, and so is finished; then the rows before it are
    // next.
    bool is_finished(std::ptrdiff_t row)
    {
        if (row < end_ - 2) return false;
        end_ = row;
        return true;
    }

    // ---- Shifts ----

    // Makes one sweep. Returns false when a block turned out to be finished instead.
    bool sweep()
    {
        const std::ptrdiff_t i = end_ - 2, j = end_ - 1;
        // Shifts that have nothing to do with the matrix end a cycle.
        if (sweeps_[j] == 10) return chase_pair({0.0, 1.0, 1.1605});

        // The eigenvalues of the last two rows and columns, times both diagonal elements of B, are centre +- sqrt(r).
        // r is written so that close eigenvalues keep their distance.
        const double bii = divisor(i), bjj = divisor(j), corner = a_(j, i) * b_(i, j);
        const double above = a_(i, i) * bjj, alone = a_(j, j) * bii;
        const double centre = 0.5 * (above + alone - corner), half = 0.5 * (above - alone);
        const double r =
            half * half + a_(j, i) * (a_(i, j) * bii * bjj - 0.5 * b_(i, j) * (above + alone - 0.5 * corner));
        if (r < 0.0) return chase_pair(start_for_pair(bii, bjj));

        // The shift is the one of both that is closer to the eigenvalue of the last row alone.
        const double upper = centre + std::sqrt(r), lower = centre - std::sqrt(r);
        const double shift = (std::fabs(lower - alone) < std::fabs(upper - alone) ? lower : upper) / (bii * bjj);

        const std::ptrdiff_t top = split_off_infinite(find_small_neighbours(shift));
        if (is_finished(top)) return false;
        if (top != begin_) a_(top, top - 1) = -a_(top, top - 1);
        const double start[] = {a_(top, top) / b_(top, top) - shift, a_(top + 1, top) / b_(top, top)};
        chase<2>(top, end_ - 1, start);
        return true;
    }

    // An element of B's diagonal to divide by.
    double divisor(std::ptrdiff_t i) const { return std::fabs(b_(i, i)) < negligible_b_ ? negligible_b_ : b_(i, i); }

    // A sweep may begin beneath a subdiagonal element whose product with the next one is negligible.
    std::ptrdiff_t find_small_neighbours(double shift) const
    {
        for (std::ptrdiff_t m = end_ - 3; m > begin_; --m) {
            const double shifted = std::fabs(b_(m, m)) > negligible_b_ ? a_(m, m) - shift * b_(m, m) : a_(m, m);
            if (std::fabs(a_(m, m - 1)) <= std::fabs(shifted / a_(m + 1, m)) * negligible_a_) return m;
        }
        return begin_;
    }

    struct Start {
        double u[3];
    };

    // The first column of the product of A B^-1 - s for the two shifts s of a conjugate pair, but for a factor.
    Start start_for_pair(double bii, double bjj) const
    {
        const std::ptrdiff_t l = begin_, i = end_ - 2, j = end_ - 1;
        const double bll = b_(l, l), next = divisor(l + 1);
        const double a11 = a_(l, l) / bll, a21 = a_(l + 1, l) / bll;
        const double a12 = a_(l, l + 1) / next, a22 = a_(l + 1, l + 1) / next, b12 = b_(l, l + 1) / next;
        const double a33 = a_(i, i) / bii - a11, a44 = a_(j, j) / bjj - a11, a43 = a_(j, i) / bii;
        const double a34 = a_(i, j) / bjj, b34 = b_(i, j) / bjj;
        return {{(a33 * a44 - a34 * a43 + a43 * b34 * a11) / a21 + a12 - a11 * b12,
                 a22 - a11 - a21 * b12 - a33 - a44 + a43 * b34, a_(l + 2, l + 1) / next}};
    }

    // ---- The sweep ----

    bool chase_pair(const Start& start)
    {
        chase<3>(begin_, end_ - 2, start.u);
        chase<2>(end_ - 2, end_ - 1, nullptr);
        return true;
    }

    // Steps first, ..., end - 1 of a sweep, which begins with the vector start or, without one, goes on. Some steps are
    // taken at once only where they depend on each other; the rest of the matrices gets them all together.
    template <int order>
    void chase(std::ptrdiff_t first, std::ptrdiff_t end, const double* start)
    {
        const std::ptrdiff_t top = p_.wants_vectors ? 0 : begin_, right = right_end();
        for (std::ptrdiff_t next; first < end; first = next) {
            next = std::min<std::ptrdiff_t>(first + TurnChain<order>::most, end);
            const std::ptrdiff_t near_end = next + order - 1;
            TurnChain<order> rows, columns;
            for (std::ptrdiff_t k = first; k < next; ++k)
                step(k, std::exchange(start, nullptr), first, near_end, rows, columns);

            turn_rows(rows, right - near_end, a_.from(first, near_end));
            turn_rows(rows, right - near_end, b_.from(first, near_end));
            turn_rows(columns, first - top, columns_from(a_, top, first));
            turn_rows(columns, first - top, columns_from(b_, top, first));
            turn_rows(columns, p_.v_rows(), columns_from(p_.v, 0, first));
        }
    }

    // Turns the rows from row k on, so that start, or column k - 1 of A, is cleared beneath its first element, and then
    // the columns, so that B becomes triangular again. Only rows from near_begin on and columns before near_end change.
    template <int order>
    void step(std::ptrdiff_t k, const double* start, std::ptrdiff_t near_begin, std::ptrdiff_t near_end,
              TurnChain<order>& rows, TurnChain<order>& columns) const
    {
        double u[order];
        for (int i = 0; i < order; ++i) u[i] = start != nullptr ? start[i] : a_(k + i, k - 1);
        if (is_zero(u)) {
            rows.add_identity();
            columns.add_identity();
            return;
        }
        const Turn<order> from_left = reflection_of(u);
        rows.add(from_left);
        turn_rows(from_left, near_end - k, a_.from(k, k));
        turn_rows(from_left, near_end - k, b_.from(k, k));
        if (start == nullptr) {
            turn_rows(from_left, 1, a_.from(k, k - 1));
            for (int i = 1; i < order; ++i) a_(k + i, k - 1) = 0.0;
        }

        const Turn<order> from_right = restore_triangle<order>(b_.from(k, k));
        columns.add(from_right);
        turn_rows(from_right, std::min(k + order + 1, end_) - near_begin, columns_from(a_, near_begin, k));
        turn_rows(from_right, k + order - near_begin, columns_from(b_, near_begin, k));
        for (int i = 1; i < order; ++i) std::fill_n(&b_(k + i, k), i, 0.0);
    }

    // The turn of the columns of a block that makes it upper triangular. It takes care of the last row first.
    template <int order>
    static Turn<order> restore_triangle(const MatrixView<double>& block)
    {
        if constexpr (order == 2) {
            return reflection_of({block(1, 1), block(1, 0)}).reversed();
        } else {
            Turn<3> turn = reflection_of({block(2, 2), block(2, 1), block(2, 0)}).reversed();
            double row[] = {block(1, 0), block(1, 1), block(1, 2)};
            turn_rows(turn, 1, {row, 1, 1});
            turn_rows(reflection_of({row[1], row[0]}).reversed(), 3, {&turn.at[0][0], 3});
            return turn;
        }
    }

    // The end of the columns that are turned: without vectors only the active part is kept up.
    std::ptrdiff_t right_end() const { return p_.wants_vectors ? p_.n : end_; }

    const Pencil& p_;
    const MatrixView<double> a_, b_;
    Integer* const sweeps_;
    double negligible_a_, negligible_b_;
    std::ptrdiff_t begin_ = 0, end_;  // the rows that are worked on
};

}  // namespace

Integer iterate_qz(const Pencil& pencil, double tolerance, Integer sweeps[])
{
    QzIteration iteration(pencil, tolerance, sweeps);
    const Integer unreduced = iteration.run();
    if (pencil.n > 1) pencil.negligible_b() = iteration.negligible_b();
    return unreduced;
}

}  // namespace xel
