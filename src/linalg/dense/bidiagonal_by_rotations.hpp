// The upper bidiagonal form B = Q^H R P of an upper triangular matrix R by plane rotations, which keep it triangular.
// Real matrices in either storage order, and complex ones with contiguous rows; lines count from 0.
//
// Rotations of P combine the columns k and k + 1, last ones first, to clear row j beyond its first two elements; the
// element in column k + 1 then holds the tangent. Rotations of Q restore the triangle.
#pragma once

#include <cstddef>
#include <utility>

#include "linalg/kernels/lines_abreast.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/product_sums.hpp"
#include "linalg/kernels/qr_updates.hpp"
#include "linalg/kernels/vectors.hpp"

namespace xel {

// The rotations that a reduction keeps: number k is (c[k], s[k]). The arrays have n - 1 elements.
template <class T>
struct RotationArrays {
    double* c;
    T* s;
};

// Turns the rows from the given one on by all rotations between them.
template <class T>
void turn_rows_from(SequenceOption direction, std::ptrdiff_t first, std::ptrdiff_t rows, std::ptrdiff_t columns,
                    const RotationArrays<T>& rotations, const MatrixView<T>& a)
{
    const RotationSequence<T> sequence{
        VariablePivot, direction, static_cast<Integer>(first + 1), static_cast<Integer>(rows), rotations.c,
        rotations.s,   false};
    if (a.across == 1) rotate_rows(sequence, rows, columns, a.first, a.down);
    else rotate_columns(sequence, columns, rows, a.first, a.across);
}

// Takes the rotations away from the places in row and column j where the cosines and sines of Q are kept.
template <class T>
void take_left_rotations(std::ptrdiff_t n, std::ptrdiff_t j, const MatrixView<T>& q, const RotationArrays<T>& rotations)
{
    for (std::ptrdiff_t k = j + 1; k < n - 1; ++k) {
        rotations.c[k] = real_part(std::exchange(q(j, k + 1), T{}));
        rotations.s[k] = -std::exchange(q(k + 1, j), T{});
    }
}
template <class T>
void keep_left_rotations(std::ptrdiff_t n, std::ptrdiff_t j, const RotationArrays<T>& rotations, const MatrixView<T>& q)
{
    for (std::ptrdiff_t k = j + 1; k < n - 1; ++k) {
        q(j, k + 1) = one<T> * rotations.c[k];
        q(k + 1, j) = rotations.s[k];
    }
}

// y := Q^H y. With want_q, the rotations of Q are kept in q.
template <class T>
void reduce_by_rotations(Integer n, const MatrixView<T>& a, const RotationArrays<T>& rotations, Integer columns,
                         const MatrixView<T>& y, bool want_q, const MatrixView<T>& q)
{
    for (std::ptrdiff_t j = 0; j < n - 2; ++j) {
        const std::ptrdiff_t next = j + 1;
        double* const c = rotations.c + next;
        T* const s = rotations.s + next;
        annihilate<T>(VariablePivot, BackwardSequence, n - 1 - next, a(j, next), {&a(j, next) + a.across, a.across}, c,
                      s);
        for (std::ptrdiff_t k = 0; k < n - 1 - next; ++k) s[k] = conjugate(s[k]);
        const Integer rest = static_cast<Integer>(n - next);
        rotate_triangle_columns(TriangularFactor<T>(a.from(next, next), rest, 1, rest), c, s, Rotations::given);
        if (columns > 0) turn_rows_from(BackwardSequence, next, n, columns, rotations, y);
        if (want_q) keep_left_rotations(n, j, rotations, q);
    }
}

// Forms Q from the rotations in q. The elements on the diagonal of q multiply the columns.
template <class T>
void form_left_factor(Integer n, const MatrixView<T>& q, const RotationArrays<T>& rotations)
{
    if (n > 1) q(n - 2, n - 1) = q(n - 1, n - 2) = T{};
    for (std::ptrdiff_t j = n - 3; j >= 0; --j) {
        const std::ptrdiff_t next = j + 1, rest = n - next;
        q(j, next) = q(next, j) = T{};
        take_left_rotations(n, j, q, rotations);
        turn_rows_from<T>(ForwardSequence, 0, rest, rest, {rotations.c + next, rotations.s + next}, q.from(next, next));
    }
}

// The rotations of P for row j, or their inverses.
template <class T>
void rebuild_right_rotations(Integer n, std::ptrdiff_t j, const MatrixView<T>& a, bool inverse,
                             const RotationArrays<T>& rotations)
{
    for (std::ptrdiff_t k = j + 1; k < n - 1; ++k) {
        const T tangent = conjugate(a(j, k + 1));
        const Rotation<T> rotation = rotation_of(inverse ? -tangent : tangent);
        rotations.c[k] = rotation.c;
        rotations.s[k] = rotation.s;
    }
}

// What the last step of the complex reduction multiplied column j + 1 by, as its conjugate; the real reduction has no
// such step.
inline double column_factor(const MatrixView<double>&, std::ptrdiff_t) { return 1.0; }
inline Complex column_factor(const MatrixView<Complex>& a, std::ptrdiff_t j) { return a(j, j + 1); }

// y := P^H y
template <class T>
void multiply_by_right_factor(Integer n, const MatrixView<T>& a, const RotationArrays<T>& rotations, Integer columns,
                              const MatrixView<T>& y)
{
    for (std::ptrdiff_t j = 0; j < n - 2; ++j) {
        rebuild_right_rotations(n, j, a, false, rotations);
        turn_rows_from(BackwardSequence, j + 1, n, columns, rotations, y);
    }
    for (std::ptrdiff_t j = 0; j < n - 1; ++j) scale(columns, column_factor(a, j), row(y, j + 1, 0));
}

// a := P^H
template <class T>
void form_right_factor(Integer n, const MatrixView<T>& a, const RotationArrays<T>& rotations)
{
    if (n > 1) {
        a(n - 1, n - 1) = column_factor(a, n - 2);
        a(n - 2, n - 1) = a(n - 1, n - 2) = T{};
    }
    for (std::ptrdiff_t j = n - 3; j >= 0; --j) {
        const std::ptrdiff_t next = j + 1, rest = n - next;
        rebuild_right_rotations(n, j, a, true, rotations);
        a(next, next) = column_factor(a, j);
        for (std::ptrdiff_t k = next; k < n; ++k) a(j, k) = a(k, j) = T{};

        const RotationSequence<T> sequence{VariablePivot,      ForwardSequence,    1,    static_cast<Integer>(rest),
                                           rotations.c + next, rotations.s + next, false};
        const MatrixView<T> inner = a.from(next, next);
        if (a.across == 1) rotate_columns(sequence, rest, rest, inner.first, inner.down);
        else rotate_rows(sequence, rest, rest, inner.first, inner.across);
    }
    a(0, 0) = one<T>;
}

}  // namespace xel
