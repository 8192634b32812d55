// Matrices as their stored lines. A line is a row, or a column of a column-major matrix: that one is the transpose of
// the row-major matrix on the same memory, so its lines make the other triangle, and its products are transposed.
#pragma once

#include <algorithm>
#include <cstddef>
#include <type_traits>

#include "xel/types.h"

namespace xel {

constexpr TransposeOption other_transpose(TransposeOption trans)
{
    return trans == NoTranspose ? Transpose : NoTranspose;
}
constexpr TriangleOption other_triangle(TriangleOption uplo)
{
    return uplo == UpperTriangle ? LowerTriangle : UpperTriangle;
}

// The elements first, ..., first + count - 1 of a line; none for a count that is not positive.
struct Span {
    std::ptrdiff_t first, count;
};

// A full or a band matrix: element j of line i stands at origin[i * pitch + j].
template <class T>
struct Rectangle {
    T* origin;
    std::ptrdiff_t pitch;
    std::ptrdiff_t lines, length;  // of the whole matrix
    std::ptrdiff_t below, above;   // diagonals stored on either side of the main one

    bool is_full() const { return below == lines && above == length; }
    Span line(std::ptrdiff_t i) const
    {
        const std::ptrdiff_t first = std::max<std::ptrdiff_t>(0, i - below);
        return {first, std::min(length, i + above + 1) - first};
    }
    T* at(std::ptrdiff_t i, std::ptrdiff_t j) const { return origin + (i * pitch + j); }
};

// The distance of neighbours in memory, known when this compiles.
using UnitStep = std::integral_constant<std::ptrdiff_t, 1>;

// A triangle of order n in any storage: all that differs is where its diagonal elements stand, how far apart the
// elements of a line are, and how many it holds beside the diagonal.
template <class T>
struct Triangle {
    T* origin;                     // the first diagonal element
    std::ptrdiff_t pitch, growth;  // from diagonal element i to the next one: pitch + i * growth
    std::ptrdiff_t step;           // between neighbours in a line
    std::ptrdiff_t n, reach;
    bool upper;  // lines run from the diagonal on, not up to it

    // This matrix with the order of its rows and of its columns reversed, n > 0.
    Triangle reversed() const { return {diagonal(n - 1), -pitch - growth * (n - 2), growth, -step, n, reach, !upper}; }

    bool is_full() const { return reach == n; }
    bool is_packed() const { return growth != 0; }
    T* diagonal(std::ptrdiff_t i) const { return origin + (i * pitch + i * (i - 1) / 2 * growth); }
    // Loops name the step themselves, since it is constant in most.
    template <class Step>
    T* at(std::ptrdiff_t i, std::ptrdiff_t j, Step step) const
    {
        return diagonal(i) + (j - i) * step;
    }

    // What lines g, ..., g + size - 1 hold outside of their own columns: the same for all of them, unless the triangle
    // is a band and they are more than one.
    Span beyond(std::ptrdiff_t g, std::ptrdiff_t size) const
    {
        if (upper) return {g + size, std::min(n - g - size, reach)};
        const std::ptrdiff_t count = std::min(g, reach);
        return {g - count, count};
    }
    // Line i with its diagonal element.
    Span line(std::ptrdiff_t i) const
    {
        const auto [first, count] = beyond(i, 1);
        return {upper ? i : first, count + 1};
    }
};

// ---- The storage forms ----

template <class T>
Rectangle<T> full_matrix(Integer lines, Integer length, T* a, Integer stride)
{
    return {a, stride, lines, length, lines, length};
}
template <class T>
Rectangle<T> band_matrix(Integer lines, Integer length, Integer below, Integer above, T* a, Integer stride)
{
    return {a + below, stride - 1, lines, length, std::min(below, lines), std::min(above, length)};
}

template <class T>
Triangle<T> full_triangle(TriangleOption uplo, Integer n, T* a, Integer stride)
{
    return {a, std::ptrdiff_t{stride} + 1, 0, 1, n, n, uplo == UpperTriangle};
}
template <class T>
Triangle<T> packed_triangle(TriangleOption uplo, Integer n, T* a)
{
    if (uplo == UpperTriangle) return {a, n, -1, 1, n, n, true};
    return {a, 2, 1, 1, n, n, false};
}
template <class T>
Triangle<T> band_triangle(TriangleOption uplo, Integer n, Integer k, T* a, Integer stride)
{
    const bool upper = uplo == UpperTriangle;
    return {upper ? a : a + k, stride, 0, 1, n, std::min(k, n), upper};
}

// The columns of a row-major triangle as its lines.
template <class T>
Triangle<T> columns_of_triangle(TriangleOption uplo, Integer n, T* a, Integer stride)
{
    return {a, std::ptrdiff_t{stride} + 1, 0, stride, n, n, uplo != UpperTriangle};
}
// The columns of a triangular band as its lines, when the array holds a diagonal in each row, the highest one first.
template <class T>
Triangle<T> columns_of_diagonals(TriangleOption uplo, Integer n, Integer k, T* a, Integer stride)
{
    const bool upper = uplo == UpperTriangle;
    return {upper ? a + std::ptrdiff_t{k} * stride : a, 1, 0, stride, n, std::min(k, n), !upper};
}

}  // namespace xel
