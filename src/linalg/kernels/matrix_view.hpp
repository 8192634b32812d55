// A matrix in memory, whichever way it is stored: a column-major array is the transpose of the row-major one.
#pragma once

#include <cstddef>
#include <type_traits>

#include "linalg/kernels/strided.hpp"

namespace xel {

template <class T>
struct MatrixView {
    T* first;
    std::ptrdiff_t down;        // from one row to the next
    std::ptrdiff_t across = 1;  // from one column to the next

    T& operator()(std::ptrdiff_t i, std::ptrdiff_t j) const { return first[i * down + j * across]; }
    MatrixView from(std::ptrdiff_t i, std::ptrdiff_t j) const { return {first + i * down + j * across, down, across}; }
    MatrixView transposed() const { return {first, across, down}; }
    // The last row first.
    MatrixView upside_down(std::ptrdiff_t rows) const { return {first + (rows - 1) * down, -down, across}; }
    // The last row and the last column first.
    MatrixView reversed(std::ptrdiff_t rows, std::ptrdiff_t columns) const
    {
        return {first + (rows - 1) * down + (columns - 1) * across, -down, -across};
    }
    MatrixView reversed(std::ptrdiff_t order) const { return reversed(order, order); }
    operator MatrixView<const T>() const requires(!std::is_const_v<T>) { return {first, down, across}; }
};

// Row i from column j on, and column j from row i on.
template <class T>
Strided<T> row(const MatrixView<T>& a, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return {&a(i, j), a.across};
}
template <class T>
Strided<T> column(const MatrixView<T>& a, std::ptrdiff_t i, std::ptrdiff_t j)
{
    return {&a(i, j), a.down};
}

template <class T, class Body>
void for_each_element(std::ptrdiff_t rows, std::ptrdiff_t columns, const MatrixView<T>& a, Body body)
{
    // Along the memory.
    if (a.across > a.down) return for_each_element(columns, rows, a.transposed(), body);
    for (std::ptrdiff_t i = 0; i < rows; ++i)
        for (std::ptrdiff_t j = 0; j < columns; ++j) body(a(i, j));
}

}  // namespace xel
