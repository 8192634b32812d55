/*
 * Keeps a matrix R upper trapezoidal while its columns are turned, exchanged, moved or negated, or
 * a product v w' is added to it. In general a change first leaves elements just under the
 * diagonal, which are held in an array outside R, and restore then takes them away by rotations of
 * neighbouring rows. These leave R'R as it is, and turn_residuals applies them to the vectors that
 * belong to the rows. The arrays spike and below are shared working space, so their contents do
 * not outlast a call.
 */
#include "optim/dense_qp/hessian_factor.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "frame/machine.hpp"
#include "frame/simd.hpp"
#include "linalg/kernels/qr_updates.hpp"
#include "linalg/kernels/vectors.hpp"
#include "optim/dense_qp/length.hpp"

namespace xel::optim {

void HessianFactor::turn_residuals(std::ptrdiff_t k, double c, double s) const
{
    for (double* const residual : residuals)
        if (residual != nullptr) turn(Rotation<double>{c, s}, residual[k], residual[k + 1]);
    for (std::ptrdiff_t j = 0; j < more_count; ++j)
        turn(Rotation<double>{c, s}, more_residuals(k, j), more_residuals(k + 1, j));
}

// Takes the elements (k + 1, k), held in below_diagonal[k], away for k = first, ..., last - 1.
void HessianFactor::restore(double below_diagonal[], std::ptrdiff_t first, std::ptrdiff_t last)
{
    with_wide_vectors(columns - first >= 16, [&] {
        // k has to ascend, as rotation k changes the diagonal element k + 1 that the next step
        // needs. A diagonal 3 with 4 below it becomes an element of size 5.
        for (std::ptrdiff_t k = first; k < last; ++k) {
            if (below_diagonal[k] == 0.0) continue;
            const Rotation<double> rotation = turn_onto(r(k, k), below_diagonal[k]);
            rotate(columns - k - 1, rotation, &r(k, k) + 1, &r(k + 1, k) + 1);
            turn_residuals(k, rotation.c, rotation.s);
        }
    });
}

// Rotates the rows first, ..., last so that v keeps only its element first there. The elements that this creates under
// the diagonal are left in below.
void HessianFactor::reduce(double v[], std::ptrdiff_t first, std::ptrdiff_t last)
{
    with_wide_vectors(columns - first >= 16, [&] {
        // From the last row up, v[k] gathers all that was below it before it is turned onto v[k -
        // 1], and just one element per column appears under the diagonal.
        for (std::ptrdiff_t k = last - 1; k >= first; --k) {
            const Rotation<double> rotation = turn_onto(v[k], v[k + 1]);
            rotate(columns - k - 1, rotation, &r(k, k) + 1, &r(k + 1, k) + 1);
            // Row k + 1 holds zero in column k, so the rotation takes (r, 0) to (c r, -s r).
            below[k] = -rotation.s * r(k, k);
            r(k, k) *= rotation.c;
            turn_residuals(k, rotation.c, rotation.s);
        }
    });
}

double HessianFactor::size() const
{
    double size = 0.0;
    for (std::ptrdiff_t i = 0; i < rows; ++i) size = std::hypot(size, length(columns - i, &r(i, i)));
    return size;
}

Integer HessianFactor::count_independent(Integer count, double tolerance, double size) const
{
    constexpr double error_of_rotations = 100.0 * precision;  // of the factor's size, after many of them
    const double rounding_errors = std::min(tolerance, error_of_rotations) * size;
    double largest = 0.0;
    for (Integer k = 0; k < count; ++k) {
        const double left = std::fabs(r(k, k));
        largest = std::max(largest, left);
        if (left <= rounding_errors) return k;
        // The length of the column is computed only if the cheaper test holds. With tolerance
        // 1e-8, size 0 and diagonal elements 4 and 1e-9, a second column of length 1 is dependent
        // and one of length 1e-3 is not.
        if (left <= tolerance * largest && left <= tolerance * norm(k + 1, {&r(0, k), r.down})) return k;
    }
    return std::max<Integer>(count, 0);
}

void HessianFactor::turn_columns(const RotationSweep& sweep)
{
    const std::ptrdiff_t end = std::min(sweep.end, columns - 1);
    // From here on first < end, as clamp requires. With 3 rows, 6 columns and rotations 0 to 4,
    // corner is 2: only rotations 0 and 1 bring up elements under the diagonal.
    if (rows == 0 || sweep.first >= end) return;
    // Rotation k reaches below the diagonal when row k + 1 is there.
    const std::ptrdiff_t corner = std::clamp(rows - 1, sweep.first, end);

    const auto position = [](std::ptrdiff_t k) { return static_cast<Integer>(k + 1); };
    const auto turn_full_columns = [&] {
        rotate_columns(RotationSequence<double>{VariablePivot, sweep.ascending ? ForwardSequence : BackwardSequence,
                                                position(corner), position(end), sweep.c, sweep.s, true},
                       rows, columns, r.first, r.down);
    };
    const TriangularFactor<double> triangle(r, position(columns - 1), position(sweep.first), position(corner));
    const bool crosses_diagonal = sweep.first < corner;
    // Neighbouring rotations share a column, so the triangle comes first in an ascending sweep and
    // the full columns first in a descending one.
    if (sweep.ascending) {
        if (crosses_diagonal) columns_to_hessenberg(triangle, sweep.c, sweep.s, true);
        turn_full_columns();
        if (crosses_diagonal) restore(sweep.s, sweep.first, corner);
    } else {
        turn_full_columns();
        if (!crosses_diagonal) return;
        rotate_triangle_columns(triangle, sweep.c, sweep.s, Rotations::given);
        for (std::ptrdiff_t k = corner - 1; k >= sweep.first; --k) turn_residuals(k, sweep.c[k], sweep.s[k]);
    }
}

void HessianFactor::exchange_columns(std::ptrdiff_t i, std::ptrdiff_t j)
{
    if (i > j) std::swap(i, j);
    if (i == j || j >= columns) return;

    for (std::ptrdiff_t k = 0; k <= std::min(i, rows - 1); ++k) std::swap(r(k, i), r(k, j));
    const std::ptrdiff_t last = std::min(j, rows - 1);
    if (last <= i) return;

    // What column j held below row i is in the way in column i: it goes into the diagonal element.
    spike[i] = std::exchange(r(i, i), 0.0);
    for (std::ptrdiff_t k = i + 1; k <= last; ++k) spike[k] = std::exchange(r(k, j), 0.0);
    // As r(i, i) is zero now, reduce leaves zero in below[i], and restore can start at i + 1. For
    // i = 1 and j = 3 only below[2] remains to be removed.
    reduce(spike, i, last);
    r(i, i) = spike[i];
    restore(below, i + 1, last);
}

void HessianFactor::move_column(std::ptrdiff_t i, std::ptrdiff_t j)
{
    j = std::min(j, columns - 1);
    if (i >= j) return;
    const std::ptrdiff_t last = std::min(j, rows - 1);
    // Moved up one place, these diagonal elements lie under the diagonal. They are saved before
    // the copying overwrites them: for i = 1 and j = 3, r(2, 2) and r(3, 3).
    for (std::ptrdiff_t k = i; k < last; ++k) below[k] = r(k + 1, k + 1);
    for (std::ptrdiff_t k = 0; k < rows; ++k) {
        // Left of its diagonal element a row holds nothing.
        const std::ptrdiff_t start = std::max(i, k);
        if (start > j) break;
        double* const row = &r(k, 0);
        const double moved = k <= i ? row[i] : 0.0;
        std::copy(row + start + 1, row + j + 1, row + start);
        row[j] = moved;
    }
    restore(below, i, last);
}

void HessianFactor::negate_column(std::ptrdiff_t j)
{
    if (j >= columns) return;
    for (std::ptrdiff_t k = 0; k <= std::min(j, rows - 1); ++k) r(k, j) = -r(k, j);
}

void HessianFactor::add_product(double v[], const double w[])
{
    if (rows == 0) return;
    // This leaves of v only v[0], so v w' adds to row 0 alone. The addition must precede restore,
    // which mixes row 0 with the next.
    reduce(v, 0, rows - 1);
    axpy(columns, v[0], w, &r(0, 0));
    restore(below, 0, rows - 1);
}

}  // namespace xel::optim
