// The steps of the implicit QR algorithm on a real upper bidiagonal matrix with the diagonal d and the elements e above
// it. Positions count from 0.
#pragma once

#include <cmath>

#include "frame/machine.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel {

// Where a step leaves its rotations, if anybody wants them.
struct KeptRotations {
    double* c = nullptr;
    double* s = nullptr;

    void put(std::ptrdiff_t k, Rotation<double> rotation) const
    {
        if (c == nullptr) return;
        c[k] = rotation.c;
        s[k] = rotation.s;
    }
};

// The places for the rotations of a caller who may not want them, from position `first` on.
inline KeptRotations wanted(bool want, double c[], double s[], std::ptrdiff_t first = 0)
{
    return want ? KeptRotations{c + first, s + first} : KeptRotations{};
}

// Where a sweep stands at row i: the next rotation of columns takes (pivot, bulge) to (e[i-1], 0), and turns
// (diagonal, above), which stand in row i.
struct SweepFront {
    double pivot, bulge, diagonal, above;
};

// What a sweep leaves behind at row i.
struct SweptRow {
    Rotation<double> of_columns, of_rows;
    double left_above, diagonal;  // e[i-1] and d[i]
};

// Takes the front from row i to row i + 1, where `next` stands on the diagonal and next_above beside it. The first
// rotation of a sweep is given.
inline SweptRow advance_carefully(SweepFront& front, double next, double next_above, const Rotation<double>* given)
{
    auto [pivot, bulge, diagonal, above] = front;
    const Rotation<double> columns = given != nullptr ? *given : turn_onto(pivot, bulge);
    turn(columns, diagonal, above);
    const Rotation<double> rows = turn_onto(diagonal, columns.s * next);
    next *= columns.c;
    turn(rows, above, next);
    front = {above, rows.s * next_above, next, rows.c * next_above};
    return {columns, rows, pivot, diagonal};
}

// Does the same as advance_carefully, but doesn't wait for one rotation before the other is found: both are built from
// products that are divided by both radii at the end.
inline SweptRow advance(SweepFront& front, double next, double next_above, const Rotation<double>* given)
{
    const auto [pivot, bulge, diagonal, above] = front;
    const double x = pivot * diagonal + bulge * above, y = pivot * above - bulge * diagonal;
    const double fill = bulge * next, rest = pivot * next;
    const double square = pivot * pivot + bulge * bulge, both_squares = x * x + fill * fill;
    if (!is_safe(square) || !is_safe(both_squares)) [[unlikely]]
        return advance_carefully(front, next, next_above, given);

    const double radius = std::copysign(std::sqrt(square), given != nullptr ? 1.0 : pivot);
    const double both_radii = std::copysign(std::sqrt(both_squares), x);
    const double by_radius = radius * (1.0 / square), by_both = both_radii * (1.0 / both_squares);
    const double by_all = by_radius * by_both;
    const Rotation<double> columns{pivot * by_radius, bulge * by_radius}, rows{x * by_both, fill * by_both};
    front = {(x * y + fill * rest) * by_all, rows.s * next_above, (x * rest - fill * y) * by_all, rows.c * next_above};
    return {columns, rows, radius, both_radii * by_radius};
}

// One sweep over the rows and columns 0, ..., last, that begins with the rotation `first` of the first two columns.
// Rotation k acts on the columns (k, k + 1) or on the rows (k, k + 1).
inline void shifted_sweep(std::ptrdiff_t last, double d[], double e[], Rotation<double> first,
                          const KeptRotations& of_rows, const KeptRotations& of_columns)
{
    SweepFront front{first.c, first.s, d[0], e[0]};
    const Rotation<double>* given = &first;
    for (std::ptrdiff_t i = 0; i < last; ++i) {
        const SweptRow row = advance(front, d[i + 1], i + 1 < last ? e[i + 1] : 0.0, given);
        given = nullptr;
        of_columns.put(i, row.of_columns);
        of_rows.put(i, row.of_rows);
        if (i > 0) e[i - 1] = row.left_above;
        d[i] = row.diagonal;
    }
    e[last - 1] = front.pivot;
    d[last] = front.diagonal;
}

// A sweep with a shift of zero, which keeps the relative accuracy of small singular values: nothing is subtracted.
inline void unshifted_sweep(std::ptrdiff_t last, double d[], double e[], const KeptRotations& of_rows,
                            const KeptRotations& of_columns)
{
    Rotation<double> of_row{1.0, 0.0};
    double running = d[0];
    for (std::ptrdiff_t i = 0; i < last; ++i) {
        const double next = d[i + 1];
        const Rotation<double> of_column = turn_onto(running, e[i]);
        of_columns.put(i, of_column);
        if (i > 0) e[i - 1] = of_row.s * running;
        double diagonal = of_row.c * running;
        of_row = turn_onto(diagonal, of_column.s * next);
        of_rows.put(i, of_row);
        d[i] = diagonal;
        running = of_column.c * next;
    }
    e[last - 1] = of_row.s * running;
    d[last] = of_row.c * running;
}

// The squares of the singular values of (a b; 0 c) are the eigenvalues of a matrix whose last element is c^2. Returns
// how far c^2 lies above the one that is closer to it.
inline double distance_of_shift(double a, double b, double c)
{
    const double f = 0.5 * ((a - c) * (a + c) + b * b), p = c * b * (c * b);
    if (p == 0.0) return 0.0;
    const double root = std::sqrt(f * f + p);
    return p / (f > 0.0 ? f + root : f - root);
}

// (top^2 - shift) / top, where the shift lies that distance below bottom^2. A sweep begins with the rotation that takes
// this number and the first element above the diagonal to (r, 0).
inline double shifted_start(double top, double bottom, double distance)
{
    return distance / top + (1.0 - bottom / top) * (top + bottom);
}

}  // namespace xel
