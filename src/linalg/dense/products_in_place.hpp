// Products of a rectangular and a square matrix that take the place of the rectangular one.
#pragma once

#include <algorithm>
#include <cstddef>

#include "linalg/kernels/copies.hpp"
#include "linalg/kernels/matrix_product.hpp"

namespace xel {

// How many rows or columns are replaced at once. copy has room for that many.
inline constexpr std::ptrdiff_t lines_at_once = 64;

// A := A B, where A is m by n.
template <class T>
void multiply_from_right(Integer m, Integer n, const MatrixView<T>& a, const MatrixView<T>& b, T* copy)
{
    for (std::ptrdiff_t i = 0; i < m; i += lines_at_once) {
        const Integer rows = static_cast<Integer>(std::min(lines_at_once, m - i));
        copy_region(whole_matrix, rows, n, &a(i, 0), a.down, copy, n);
        general_matrix_product<T>(NoTranspose, NoTranspose, rows, n, n, one<T>, {copy, n}, b, T{}, a.from(i, 0));
    }
}

// A := B A, where A is m by n.
template <class T>
void multiply_from_left(Integer m, Integer n, const MatrixView<T>& a, const MatrixView<T>& b, T* copy)
{
    for (std::ptrdiff_t j = 0; j < n; j += lines_at_once) {
        const Integer columns = static_cast<Integer>(std::min(lines_at_once, n - j));
        copy_region(whole_matrix, m, columns, &a(0, j), a.down, copy, columns);
        general_matrix_product<T>(NoTranspose, NoTranspose, m, columns, m, one<T>, b, {copy, columns}, T{},
                                  a.from(0, j));
    }
}

}  // namespace xel
