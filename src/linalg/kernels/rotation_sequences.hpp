// Sequences of plane rotations applied to the rows or to the columns of a matrix.
#pragma once

#include <cstddef>

#include "frame/complex.hpp"
#include "linalg/kernels/rotations.hpp"

namespace xel {

template <class S>
bool is_identity(const Rotation<S>& rotation)
{
    return rotation.c == 1.0 && rotation.s == S{};
}

// Rotation k, for k = k1, ..., k2 - 1, is (c[k-1], s[k-1]) and acts on the lines (k, k+1), (k1, k+1) or (k, k2) for a
// variable, top or bottom pivot. Lines count from 1. An identity still changes infinities, NaNs and negative zeros,
// unless it is skipped.
template <class S>
struct RotationSequence {
    PivotOption pivot;
    SequenceOption direction;
    Integer k1, k2;
    const double* c;
    const S* s;
    bool skip_identities;

    bool valid(std::ptrdiff_t lines) const
    {
        return k1 >= 1 && k1 < k2 && k2 <= lines &&
               (pivot == VariablePivot || pivot == TopPivot || pivot == BottomPivot) &&
               (direction == ForwardSequence || direction == BackwardSequence);
    }
};

// Applies the sequence to the rows or to the columns of a row-major matrix; nothing happens when it is not valid there.
template <class T, class S>
void rotate_rows(const RotationSequence<S>& sequence, std::ptrdiff_t rows, std::ptrdiff_t columns, T* a,
                 std::ptrdiff_t stride);
template <class T, class S>
void rotate_columns(const RotationSequence<S>& sequence, std::ptrdiff_t rows, std::ptrdiff_t columns, T* a,
                    std::ptrdiff_t stride);

// A real rotation treats the parts of complex rows alike.
inline void rotate_rows(const RotationSequence<double>& sequence, std::ptrdiff_t rows, std::ptrdiff_t columns,
                        Complex* a, std::ptrdiff_t stride)
{
    rotate_rows(sequence, rows, 2 * columns, reinterpret_cast<double*>(a), 2 * stride);
}

// The two sides of a row-major matrix. Only the right one skips identities.
template <class T, class S>
void rotate_matrix(SideOption side, PivotOption pivot, SequenceOption direction, Integer m, Integer n, Integer k1,
                   Integer k2, const double c[], const S s[], T a[], Integer tda)
{
    if (side == LeftSide) rotate_rows(RotationSequence<S>{pivot, direction, k1, k2, c, s, false}, m, n, a, tda);
    else if (side == RightSide) rotate_columns(RotationSequence<S>{pivot, direction, k1, k2, c, s, true}, m, n, a, tda);
}
// Applies the rotations to a column-major matrix, whose rows are the columns of its transpose.
inline void rotate_matrix_column_major(SideOption side, PivotOption pivot, SequenceOption direction, Integer m,
                                       Integer n, Integer k1, Integer k2, const double c[], const double s[],
                                       double a[], Integer lda)
{
    if (side == LeftSide) rotate_columns(RotationSequence<double>{pivot, direction, k1, k2, c, s, false}, n, m, a, lda);
    else if (side == RightSide)
        rotate_rows(RotationSequence<double>{pivot, direction, k1, k2, c, s, true}, n, m, a, lda);
}

}  // namespace xel
