// Changes to a triangular factor by plane rotations. Rows and columns count from 0 here, and rotation k acts on the
// lines k and k + 1. What the rotations create below the diagonal is held beside the matrix, in the place of the sines.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/rotation_sequences.hpp"
#include "linalg/kernels/strided.hpp"

namespace xel {

// An upper triangular matrix of order n. An update changes the lines first, ..., last.
template <class T>
struct TriangularFactor {
    MatrixView<T> a;
    std::ptrdiff_t n, first, last;

    // k1 and k2 count from 1; they may be anything.
    TriangularFactor(MatrixView<T> a, Integer n, Integer k1, Integer k2)
        : a(a), n(n), first(std::max(k1, 0) - 1), last(std::max(k2, 0) - 1)
    {
    }
    bool valid() const { return first >= 0 && first < last && last < n; }

    T& operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return a(i, j); }
    // The elements from (i, j) on, to the right or down.
    Strided<T> row(std::ptrdiff_t i, std::ptrdiff_t j) const { return {&a(i, j), a.across}; }
    Strided<T> column(std::ptrdiff_t j, std::ptrdiff_t i = 0) const { return {&a(i, j), a.down}; }
};

template <class T>
void turn(std::ptrdiff_t n, Rotation<T> rotation, Strided<T> x, Strided<T> y)
{
    walk(n, x, y, [=](T& a, T& b) { turn(rotation, a, b); });
}

template <class T>
Rotation<T> store(Rotation<T> rotation, double& c, T& s)
{
    c = rotation.c;
    s = rotation.s;
    return rotation;
}

// Rotates the rows k and k + 1 to the right of column k.
template <class T>
void turn_rows(const TriangularFactor<T>& a, std::ptrdiff_t k, Rotation<T> rotation)
{
    turn(a.n - 1 - k, rotation, a.row(k, k + 1), a.row(k + 1, k + 1));
}

// Rotates the columns k and k + 1 in the rows top, ..., k. On columns, a complex rotation acts by its conjugate.
template <class T>
void turn_columns(const TriangularFactor<T>& a, std::ptrdiff_t k, std::ptrdiff_t top, Rotation<T> rotation)
{
    if constexpr (std::is_same_v<T, Complex>) rotation.s = conjugate(rotation.s);
    turn(k + 1 - top, rotation, a.column(k, top), a.column(k + 1, top));
}

enum class Rotations { given, generated };

// Calls step(k, top) for the column rotations of an update in their order; step has to turn the rows top, ..., k. The
// rows above them follow for several rotations at once, which saves reading a row for each one: before step, which may
// overwrite given rotations, or after it has generated them.
template <class T, class Step>
void along_columns(const TriangularFactor<T>& a, SequenceOption direction, Rotations rotations, const double c[],
                   const T s[], bool skip_identities, Step step)
{
    constexpr std::ptrdiff_t together = 32;
    const bool forward = direction == ForwardSequence;
    for (std::ptrdiff_t done = 0; done < a.last - a.first; done += together) {
        const std::ptrdiff_t count = std::min(together, a.last - a.first - done);
        const std::ptrdiff_t top = forward ? a.first + done : a.last - done - count;
        const auto turn_rows_above = [&] {
            const RotationSequence<T> sequence{
                VariablePivot,  direction, static_cast<Integer>(top + 1), static_cast<Integer>(top + count + 1), c, s,
                skip_identities};
            if (a.a.across == 1) rotate_columns(sequence, top, a.n, a.a.first, a.a.down);
            else rotate_rows(sequence, a.n, top, a.a.first, a.a.across);
        };
        if (rotations == Rotations::given) turn_rows_above();
        for (std::ptrdiff_t k = 0; k < count; ++k) step(forward ? top + k : top + count - 1 - k, top);
        if (rotations == Rotations::generated) turn_rows_above();
    }
}

// Rotates the rows k and last, which has a spike: its elements left of the diagonal, held in spike.
inline void turn_row_spike(const TriangularFactor<double>& a, std::ptrdiff_t k, Rotation<double> rotation,
                           double spike[])
{
    turn(a.last - 1 - k, rotation, a.row(k, k + 1), {spike + k + 1});
    turn(a.n - a.last, rotation, a.row(k, a.last), a.row(a.last, a.last));
}

// Rotates the columns first and k + 1 in the rows first + 1, ..., k. There the first column is a spike, held in spike:
// the element of row i is spike[i - 1].
inline void turn_column_spike(const TriangularFactor<double>& a, std::ptrdiff_t k, Rotation<double> rotation,
                              double spike[])
{
    turn(k - a.first, rotation, {spike + a.first}, a.column(k + 1, a.first + 1));
}

// The rotation of the columns k and k + 1 that takes below, left of the diagonal element in row k + 1, into that.
template <class T>
Rotation<T> annihilate_by_columns(const TriangularFactor<T>& a, std::ptrdiff_t k, T below)
{
    const Rotation<T> rotation = annihilate(a(k + 1, k + 1), below);
    return {rotation.c, -rotation.s};
}

// Rotates the columns of a triangle, first ones first; the elements created below the diagonal replace the sines.
inline void columns_to_hessenberg(const TriangularFactor<double>& a, const double c[], double s[], bool skip_identities)
{
    along_columns(a, ForwardSequence, Rotations::given, c, s, skip_identities,
                  [&](std::ptrdiff_t k, std::ptrdiff_t top) {
                      const Rotation<double> rotation{c[k], s[k]};
                      if (skip_identities && is_identity(rotation)) return;
                      turn_columns(a, k, top, rotation);
                      s[k] = rotation.s * a(k + 1, k + 1);
                      a(k + 1, k + 1) *= rotation.c;
                  });
}

// Takes the elements below the diagonal, held in s, away by rotations of the columns, last ones first.
inline void columns_from_hessenberg(const TriangularFactor<double>& a, double c[], double s[])
{
    along_columns(a, BackwardSequence, Rotations::generated, c, s, false, [&](std::ptrdiff_t k, std::ptrdiff_t top) {
        const Rotation<double> rotation = store(annihilate_by_columns(a, k, s[k]), c[k], s[k]);
        turn_columns(a, k, top, rotation);
    });
}

// Rotates the rows of a triangle, first ones first, and keeps its form by rotations of the columns, which replace the
// given ones. Either the given or the generated rotations are passed over where they are identities.
template <class T>
void rotate_triangle_rows(const TriangularFactor<T>& a, double c[], T s[], Rotations skipped)
{
    const bool skip_given = skipped == Rotations::given, skip_generated = !skip_given;
    along_columns(a, ForwardSequence, Rotations::generated, c, s, skip_generated,
                  [&](std::ptrdiff_t k, std::ptrdiff_t top) {
                      Rotation<T> rotation{c[k], s[k]};
                      if (!skip_given || !is_identity(rotation)) {
                          turn_rows(a, k, rotation);
                          const T below = -rotation.s * a(k, k);
                          a(k, k) *= rotation.c;
                          rotation = store(annihilate_by_columns(a, k, below), c[k], s[k]);
                      }
                      if (!skip_generated || !is_identity(rotation)) turn_columns(a, k, top, rotation);
                  });
}

// Rotates the columns of a triangle, last ones first, and keeps its form by rotations of the rows.
template <class T>
void rotate_triangle_columns(const TriangularFactor<T>& a, double c[], T s[], Rotations skipped)
{
    const bool skip_given = skipped == Rotations::given, skip_generated = !skip_given;
    along_columns(a, BackwardSequence, Rotations::given, c, s, skip_given, [&](std::ptrdiff_t k, std::ptrdiff_t top) {
        Rotation<T> rotation{c[k], s[k]};
        if (!skip_given || !is_identity(rotation)) {
            turn_columns(a, k, top, rotation);
            T below = rotation.s * a(k + 1, k + 1);
            a(k + 1, k + 1) *= rotation.c;
            rotation = store(annihilate(a(k, k), below), c[k], s[k]);
        }
        if (!skip_generated || !is_identity(rotation)) turn_rows(a, k, rotation);
    });
}

}  // namespace xel
