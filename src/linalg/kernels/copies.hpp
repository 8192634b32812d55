// Copies, fills and interchanges of row-major matrices. A column-major matrix is the transpose of a row-major one.
#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>

#include "frame/complex.hpp"
#include "linalg/kernels/matrix_view.hpp"
#include "linalg/kernels/region.hpp"

namespace xel {

template <class T>
void copy_region(Region region, std::ptrdiff_t rows, std::ptrdiff_t columns, const T* a, std::ptrdiff_t a_stride, T* b,
                 std::ptrdiff_t b_stride)
{
    if (columns < 1) return;
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        const std::ptrdiff_t first = region.first(i, columns);
        std::copy_n(a + i * a_stride + first, region.end(i, columns) - first, b + i * b_stride + first);
    }
}

// A diagonal that equals the fill is left as filled, so that a zero there has the sign of the others.
template <class T>
void fill_region(Region region, std::ptrdiff_t rows, std::ptrdiff_t columns, T fill, T diagonal, T* a,
                 std::ptrdiff_t stride)
{
    if (columns < 1) return;
    if (diagonal == fill) diagonal = fill;
    for (std::ptrdiff_t i = 0; i < rows; ++i) {
        T* const row = a + i * stride;
        const std::ptrdiff_t first = region.first(i, columns), end = region.end(i, columns);
        std::fill(row + first, row + end, fill);
        if (first <= i && i < end) row[i] = diagonal;
    }
}

// ---- From one storage order to the other: in square tiles, so that neither side is walked far apart for long ----

// Calls body(i, j) for each element, or for those below the diagonal.
template <class Body>
void for_each_in_tiles(std::ptrdiff_t rows, std::ptrdiff_t columns, bool below_diagonal, Body body)
{
    constexpr std::ptrdiff_t tile = 16;
    for (std::ptrdiff_t i0 = 0; i0 < rows; i0 += tile)
        for (std::ptrdiff_t j0 = 0; j0 < (below_diagonal ? std::min(i0 + 1, columns) : columns); j0 += tile)
            for (std::ptrdiff_t i = i0; i < std::min(i0 + tile, rows); ++i) {
                const std::ptrdiff_t end = std::min(j0 + tile, below_diagonal ? std::min(i, columns) : columns);
                for (std::ptrdiff_t j = j0; j < end; ++j) body(i, j);
            }
}

template <class T>
void copy_matrix(std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<const T>& a, const MatrixView<T>& b)
{
    for_each_in_tiles(rows, columns, false, [&](std::ptrdiff_t i, std::ptrdiff_t j) { b(i, j) = a(i, j); });
}

// A square matrix, in its place.
template <class T>
void transpose(std::ptrdiff_t n, const MatrixView<T>& a)
{
    for_each_in_tiles(n, n, true, [&](std::ptrdiff_t i, std::ptrdiff_t j) { std::swap(a(i, j), a(j, i)); });
}

// Interchanges rows (left side) or columns i and pivots[i] - 1 of a matrix whose lines have the given length, as a
// factorisation with pivots numbered from 1 records them. Transpose repeats its interchanges on the left side and
// takes them back on the right; NoTranspose does the opposite. Other options do nothing.
template <class T, class Pivot>
void permute(SideOption side, TransposeOption trans, std::ptrdiff_t n, const Pivot pivots[], std::ptrdiff_t length,
             T* b, std::ptrdiff_t stride)
{
    const bool rows = side == LeftSide;
    if (!(rows || side == RightSide) || !(trans == NoTranspose || trans == Transpose)) return;

    const bool forward = rows == (trans == Transpose);
    const auto interchange = [&](auto exchange) {
        for (std::ptrdiff_t step = 0; step < n; ++step) {
            const std::ptrdiff_t i = forward ? step : n - 1 - step;
            const std::ptrdiff_t pivot = static_cast<std::ptrdiff_t>(pivots[i]) - 1;
            if (pivot != i) exchange(i, pivot);
        }
    };
    if (rows) {
        if (length < 1) return;
        interchange([=](std::ptrdiff_t i, std::ptrdiff_t pivot) {
            std::swap_ranges(b + i * stride, b + i * stride + length, b + pivot * stride);
        });
    } else {
        for (std::ptrdiff_t r = 0; r < length; ++r) {
            T* const row = b + r * stride;
            interchange([=](std::ptrdiff_t i, std::ptrdiff_t pivot) { std::swap(row[i], row[pivot]); });
        }
    }
}

// Permutes the rows or columns of a column-major matrix, whose rows are the columns of its transpose.
template <class T, class Pivot>
void permute_column_major(SideOption side, TransposeOption trans, std::ptrdiff_t n, const Pivot pivots[],
                          std::ptrdiff_t length, T* b, std::ptrdiff_t stride)
{
    const SideOption other_side = side == LeftSide ? RightSide : side == RightSide ? LeftSide : side;
    const TransposeOption other_trans = trans == NoTranspose ? Transpose : trans == Transpose ? NoTranspose : trans;
    permute(other_side, other_trans, n, pivots, length, b, stride);
}

}  // namespace xel
